#pragma once

#include <cstdint>

#include "CmpiCpp/CmpiBroker.h"
#include "CmpiCpp/CmpiData.h"
#include "CmpiCpp/SharedValue.h"

namespace CmpiCpp {

/// A fixed number of values of one CIM type. Elements that are never set are null. Copies are independent.
class CmpiArray {
  public:
    uint32_t getSize() const;
    CMPIType getType() const;

    /// Throws 4 past the end and 13 for a value of another type.
    void setElementAt(uint32_t index, CmpiData value);
    CmpiData getElementAt(uint32_t index) const;

    friend bool operator==(CmpiArray const&, CmpiArray const&);

  private:
    friend CmpiArray makeCmpiArray(CmpiBroker const&, uint32_t, CMPIType);
    struct Rep;
    explicit CmpiArray(SharedPointer<Rep> const& rep) : _rep(rep) {}
    SharedPointer<Rep> _rep;
};

CmpiArray makeCmpiArray(CmpiBroker const& broker, uint32_t size, CMPIType type);

}  // namespace CmpiCpp
