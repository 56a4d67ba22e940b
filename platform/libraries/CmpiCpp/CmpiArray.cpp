/*
 * Implements an array as a type and a vector of CmpiData in a shared Rep. Reads go straight to the
 * Rep, while the one write goes through own(), so that copies stay independent.
 */
#include "CmpiCpp/CmpiArray.h"

#include <vector>

#include "CmpiCpp/CmpiStatus.h"

namespace CmpiCpp {

struct CmpiArray::Rep : SharedValue {
    Rep(uint32_t size, CMPIType type) : type(type), elements(size, CmpiData::null(type)) {}
    CMPIType type;
    std::vector<CmpiData> elements;
};

uint32_t CmpiArray::getSize() const {
    return static_cast<uint32_t>(_rep->elements.size());
}

CMPIType CmpiArray::getType() const {
    return _rep->type;
}

void CmpiArray::setElementAt(uint32_t index, CmpiData value) {
    if (index >= getSize())
        throw CmpiStatus(CMPI_RC_ERR_INVALID_PARAMETER, "index " + std::to_string(index));
    // The data of an array carries its element type and a separate flag, so the type alone would
    // let an array in. A null of the right type passes and clears the element.
    if (value.getType() != getType() || value.isArray())
        throw CmpiStatus(CMPI_RC_ERR_TYPE_MISMATCH, CmpiData::typeToString(value.getType()) +
                                                        " in array of " + CmpiData::typeToString(getType()));
    _rep.own().elements[index] = std::move(value);
}

CmpiData CmpiArray::getElementAt(uint32_t index) const {
    if (index >= getSize())
        throw CmpiStatus(CMPI_RC_ERR_INVALID_PARAMETER, "index " + std::to_string(index));
    return _rep->elements[index];
}

// Two arrays without elements still differ if their types do.
bool operator==(CmpiArray const& a, CmpiArray const& b) {
    return a._rep->type == b._rep->type && a._rep->elements == b._rep->elements;
}

CmpiArray makeCmpiArray(CmpiBroker const&, uint32_t size, CMPIType type) {
    return CmpiArray(SharedPointer(new CmpiArray::Rep(size, type)));
}

}  // namespace CmpiCpp
