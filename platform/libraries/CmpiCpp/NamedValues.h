#pragma once

#include <cstdint>
#include <utility>
#include <vector>

#include "CmpiCpp/CmpiData.h"
#include "CmpiCpp/CmpiName.h"

namespace CmpiCpp {

/// Values by name: keys, properties or arguments, in the order of first addition.
class NamedValues {
  public:
    using Entry = std::pair<CmpiName, CmpiData>;

    void set(CmpiName name, CmpiData value);
    /// Null when there is none.
    CmpiData const* find(CmpiName const& name) const;
    /// Both throw the given code when there is none.
    CmpiData const& get(CmpiName const& name, int missing) const;
    Entry const& at(uint32_t index, int missing) const;

    uint32_t size() const { return static_cast<uint32_t>(_entries.size()); }
    Entry const& operator[](uint32_t index) const { return _entries[index]; }

    friend bool operator==(NamedValues const&, NamedValues const&) = default;

  private:
    std::vector<Entry> _entries;
};

}  // namespace CmpiCpp
