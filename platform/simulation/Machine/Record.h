#pragma once

#include <cstdint>
#include <memory>
#include <nlohmann/json_fwd.hpp>
#include <string>
#include <type_traits>
#include <utility>
#include <vector>

namespace sim {

/// One object of the machine's description, as a data object of a stand-in library keeps it. Copies share it.
class Record {
  public:
    Record() = default;
    /// Reads the loaded machine's object at the JSON pointer; empty when there is none.
    explicit Record(std::string const& pointer);

    bool empty() const { return _values == nullptr; }

    /// 0 and the value. 1 when the record has none of this type; `out` is then untouched.
    int get(char const* key, std::string& out) const;
    int get(char const* key, bool& out) const;
    int get(char const* key, float& out) const;
    int get(char const* key, std::vector<std::string>& out) const;
    int get(char const* key, std::vector<uint8_t>& out) const;

    template <typename Number>
    requires std::is_integral_v<Number> || std::is_enum_v<Number>
    int get(char const* key, Number& out) const {
        int64_t value = 0;
        if (getInteger(key, value) != 0 || !fits<Number>(value)) {
            return 1;
        }
        out = static_cast<Number>(value);
        return 0;
    }

  private:
    template <typename Number>
    static constexpr bool fits(int64_t value) {
        if constexpr (std::is_enum_v<Number>) {
            return std::in_range<std::underlying_type_t<Number>>(value);
        } else {
            return std::in_range<Number>(value);
        }
    }
    int getInteger(char const* key, int64_t& out) const;

    std::shared_ptr<nlohmann::json const> _values;
};

/// How a stand-in's data object holds its record: the stand-in's header then needs no more than the class's
/// name, and the suite, which includes that header, knows nothing of the simulation. Null for none.
using Snapshot = std::shared_ptr<Record const>;

/// The loaded machine's object at the JSON pointer as it is now.
Snapshot snapshot(std::string const& pointer);

/// As Record::get.
template <typename Value>
int get(Snapshot const& record, char const* key, Value& out) {
    return record ? record->get(key, out) : 1;
}

/// Hands out the objects of a list in the machine's description one after the other, as adapters do: 0 and
/// the record, or 2 at the end, which leaves `out` untouched.
class RecordList {
  public:
    /// The list at the JSON pointer.
    explicit RecordList(std::string pointer) : _pointer(std::move(pointer)) {}

    int first(Record& out);
    int next(Record& out);
    int first(Snapshot& out);
    int next(Snapshot& out);

  private:
    std::string const _pointer;
    uint32_t _next = 0;
};

}  // namespace sim
