#pragma once

#include <cstdint>
#include <vector>

/// What `getFirstData` and `getNextData` return.
enum MRAResult : int { MRA_FILLED = 0, MRA_END_OF_DATA = 2, MRA_WRONG_OBJECT = 3 };

/// An adapter's records, and the cursor behind its `getFirstData` and `getNextData`. At the end of the list
/// the caller's object stays as it was. One caller at a time walks it.
template <typename Record>
class DataList {
  public:
    int first(Record& out) {
        _cursor = 0;
        return next(out);
    }
    int next(Record& out) {
        if (_cursor >= records.size()) {
            return MRA_END_OF_DATA;
        }
        out = records[_cursor++];
        return MRA_FILLED;
    }

    /// The number, from 1, of the record that was handed out last.
    int32_t position() const { return static_cast<int32_t>(_cursor); }
    void rewind() { _cursor = 0; }
    void clear() {
        records.clear();
        rewind();
    }

    std::vector<Record> records;

  private:
    uint32_t _cursor = 0;
};
