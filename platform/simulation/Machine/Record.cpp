/*
 * Reads typed values out of JSON objects in the loaded machine's description. A Record takes its
 * object once, at construction, and its lookups go through `read`, which checks the type before it
 * touches the result. RecordList makes a new Record for each index, so it sees changes made to the
 * description between two calls.
 */
#include "Machine/Record.h"

#include <algorithm>
#include <nlohmann/json.hpp>

#include "Machine/Machine.h"

namespace sim {

namespace {

// A null `values` is an empty record. The type is checked first because get_to throws on some
// wrong types and quietly converts others, say 2.5 to 2.
template <typename T>
int read(nlohmann::json const* values, char const* key, bool (*isType)(nlohmann::json const&), T& out) {
    if (values == nullptr) {
        return 1;
    }
    auto const value = values->find(key);
    if (value == values->end() || !isType(*value)) {
        return 1;
    }
    value->get_to(out);
    return 0;
}

// The range check keeps 256 or -1 from being cut to a byte; one such element fails the whole list.
bool isByte(nlohmann::json const& value) {
    return value.is_number_integer() && std::in_range<uint8_t>(value.get<int64_t>());
}

template <bool (*isElement)(nlohmann::json const&)>
bool isArrayOf(nlohmann::json const& value) {
    return value.is_array() && std::all_of(value.begin(), value.end(), isElement);
}

bool isText(nlohmann::json const& value) {
    return value.is_string();
}

}  // namespace

Record::Record(std::string const& pointer) {
    if (auto const machine = Machine::current()) {
        if (auto values = machine->get(pointer); values.is_object()) {
            _values = std::make_shared<nlohmann::json const>(std::move(values));
        }
    }
}

int Record::get(char const* key, std::string& out) const {
    return read(_values.get(), key, isText, out);
}

int Record::get(char const* key, bool& out) const {
    return read(
        _values.get(), key, [](nlohmann::json const& value) { return value.is_boolean(); }, out);
}

int Record::get(char const* key, float& out) const {
    return read(
        _values.get(), key, [](nlohmann::json const& value) { return value.is_number(); }, out);
}

int Record::get(char const* key, std::vector<std::string>& out) const {
    return read(_values.get(), key, isArrayOf<isText>, out);
}

int Record::get(char const* key, std::vector<uint8_t>& out) const {
    return read(_values.get(), key, isArrayOf<isByte>, out);
}

int Record::getInteger(char const* key, int64_t& out) const {
    return read(
        _values.get(), key, [](nlohmann::json const& value) { return value.is_number_integer(); }, out);
}

Snapshot snapshot(std::string const& pointer) {
    auto record = std::make_shared<Record const>(pointer);
    return record->empty() ? nullptr : record;
}

int RecordList::first(Record& out) {
    _next = 0;
    return next(out);
}

// The index moves on only after success, so another call at the end gives 2 again. Anything but an
// object, a null in the middle included, ends the list.
int RecordList::next(Record& out) {
    Record const record(_pointer + '/' + std::to_string(_next));
    if (record.empty()) {
        return 2;
    }
    _next++;
    out = record;
    return 0;
}

int RecordList::first(Snapshot& out) {
    _next = 0;
    return next(out);
}

int RecordList::next(Snapshot& out) {
    Record record;
    int const result = next(record);
    if (result == 0) {
        out = std::make_shared<Record const>(std::move(record));
    }
    return result;
}

}  // namespace sim
