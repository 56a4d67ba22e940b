#pragma once

#include <cstdint>
#include <utility>

#include "CmpiCpp/CmpiBroker.h"
#include "CmpiCpp/CmpiData.h"
#include "CmpiCpp/CmpiName.h"
#include "CmpiCpp/NamedValues.h"

namespace CmpiCpp {

/// The arguments of a method call, in order.
class CmpiArgs {
  public:
    /// An argument that is there already gets the new value and keeps its place.
    void addArg(CmpiName name, CmpiData value);
    /// Throws 12 when there is no such argument.
    CmpiData getArg(CmpiName const& name) const;
    /// Throws 12 past the end.
    std::pair<CmpiName, CmpiData> getArgAt(uint32_t index) const;
    uint32_t getArgCount() const { return _args.size(); }

    CMPIArgs* toCMPI() { return reinterpret_cast<CMPIArgs*>(this); }
    CMPIArgs const* toCMPI() const { return reinterpret_cast<CMPIArgs const*>(this); }

  private:
    friend CmpiArgs makeCmpiArgs(CmpiBroker const&);
    CmpiArgs() = default;
    NamedValues _args;
};

CmpiArgs makeCmpiArgs(CmpiBroker const& broker);

}  // namespace CmpiCpp
