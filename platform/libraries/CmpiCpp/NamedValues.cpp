#include "CmpiCpp/NamedValues.h"

#include <algorithm>

#include "CmpiCpp/CmpiStatus.h"

namespace CmpiCpp {

CmpiData const* NamedValues::find(CmpiName const& name) const {
    auto const entry =
        std::find_if(_entries.begin(), _entries.end(), [&](Entry const& e) { return e.first == name; });
    return entry == _entries.end() ? nullptr : &entry->second;
}

void NamedValues::set(CmpiName name, CmpiData value) {
    for (auto& [present, old] : _entries) {
        if (present == name) {
            old = std::move(value);
            return;
        }
    }
    _entries.emplace_back(std::move(name), std::move(value));
}

CmpiData const& NamedValues::get(CmpiName const& name, int missing) const {
    if (auto const* const value = find(name))
        return *value;
    throw CmpiStatus(missing, name.str());
}

NamedValues::Entry const& NamedValues::at(uint32_t index, int missing) const {
    if (index >= _entries.size())
        throw CmpiStatus(missing, "index " + std::to_string(index));
    return _entries[index];
}

}  // namespace CmpiCpp
