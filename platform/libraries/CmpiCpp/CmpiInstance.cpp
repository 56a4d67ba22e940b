#include "CmpiCpp/CmpiInstance.h"

#include "CmpiCpp/NamedValues.h"

namespace CmpiCpp {

struct CmpiInstance::Rep : SharedValue {
    explicit Rep(CmpiObjectPath const& path) : path(path) {}
    CmpiObjectPath path;
    NamedValues properties;
};

void CmpiInstance::addProperty(CmpiName name, CmpiData value) {
    _rep.own().properties.set(std::move(name), std::move(value));
}

CmpiData CmpiInstance::getProperty(CmpiName const& name) const {
    return _rep->properties.get(name, CMPI_RC_ERR_NOT_FOUND);
}

std::pair<CmpiName, CmpiData> CmpiInstance::getPropertyAt(uint32_t index) const {
    return _rep->properties.at(index, CMPI_RC_ERR_NOT_FOUND);
}

uint32_t CmpiInstance::getPropertyCount() const {
    return _rep->properties.size();
}

CmpiObjectPath const& CmpiInstance::getPath() const {
    return _rep->path;
}

bool operator==(CmpiInstance const& a, CmpiInstance const& b) {
    return a._rep->path == b._rep->path && a._rep->properties == b._rep->properties;
}

CmpiInstance makeCmpiInstance(CmpiBroker const&, CmpiObjectPath const& path) {
    return CmpiInstance(SharedPointer(new CmpiInstance::Rep(path)));
}

}  // namespace CmpiCpp
