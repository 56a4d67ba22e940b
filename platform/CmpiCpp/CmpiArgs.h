#pragma once

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

#include "CmpiCpp/CmpiBroker.h"
#include "CmpiCpp/CmpiData.h"
#include "CmpiCpp/CmpiName.h"

namespace CmpiCpp {

/// The arguments of a method call, in order.
class CmpiArgs {
  public:
    void addArg(CmpiName const& name, CmpiData const& value);
    /// Throws 12 when there is no such argument.
    CmpiData getArg(CmpiName const& name) const;
    /// Throws 12 past the end.
    std::pair<CmpiName, CmpiData> getArgAt(uint32_t index) const;
    uint32_t getArgCount() const { return static_cast<uint32_t>(_args.size()); }

    CMPIArgs* toCMPI() { return reinterpret_cast<CMPIArgs*>(this); }
    CMPIArgs const* toCMPI() const { return reinterpret_cast<CMPIArgs const*>(this); }

  private:
    friend CmpiArgs makeCmpiArgs(CmpiBroker const&);
    CmpiArgs() = default;
    std::vector<std::pair<CmpiName, CmpiData>> _args;
};

CmpiArgs makeCmpiArgs(CmpiBroker const& broker);

}  // namespace CmpiCpp
