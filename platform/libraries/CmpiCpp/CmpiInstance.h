#pragma once

#include <cstdint>
#include <utility>

#include "CmpiCpp/CmpiArray.h"
#include "CmpiCpp/CmpiDateTime.h"
#include "CmpiCpp/CmpiObjectPath.h"
#include "CmpiCpp/SharedValue.h"

namespace CmpiCpp {

/// An instance: its path and its properties. Copies are independent and cheap.
class CmpiInstance {
  public:
    /// A property that is there already gets the new value and keeps its place.
    void addProperty(CmpiName name, CmpiData value);
    /// Throws 6 when there is no such property.
    CmpiData getProperty(CmpiName const& name) const;
    /// Properties in the order of addition.
    std::pair<CmpiName, CmpiData> getPropertyAt(uint32_t index) const;
    uint32_t getPropertyCount() const;

    CmpiObjectPath const& getPath() const;
    CmpiName const& getClassName() const { return getPath().getClassName(); }

    friend bool operator==(CmpiInstance const&, CmpiInstance const&);

  private:
    friend CmpiInstance makeCmpiInstance(CmpiBroker const&, CmpiObjectPath const&);
    struct Rep;
    explicit CmpiInstance(SharedPointer<Rep> const& rep) : _rep(rep) {}
    SharedPointer<Rep> _rep;
};

/// An instance that carries the path; the path's keys become properties only when they are added.
CmpiInstance makeCmpiInstance(CmpiBroker const& broker, CmpiObjectPath const& path);

}  // namespace CmpiCpp
