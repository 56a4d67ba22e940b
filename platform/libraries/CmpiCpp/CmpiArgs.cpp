/*
 * Keeps a call's arguments in a NamedValues, to which each lookup also passes the error code for
 * an argument that isn't there.
 */
#include "CmpiCpp/CmpiArgs.h"

namespace CmpiCpp {

void CmpiArgs::addArg(CmpiName name, CmpiData value) {
    _args.set(std::move(name), std::move(value));
}

CmpiData CmpiArgs::getArg(CmpiName const& name) const {
    return _args.get(name, CMPI_RC_ERR_NO_SUCH_PROPERTY);
}

std::pair<CmpiName, CmpiData> CmpiArgs::getArgAt(uint32_t index) const {
    return _args.at(index, CMPI_RC_ERR_NO_SUCH_PROPERTY);
}

CmpiArgs makeCmpiArgs(CmpiBroker const&) {
    return {};
}

}  // namespace CmpiCpp
