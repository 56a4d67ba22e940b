#include "CmpiCpp/CmpiMBService.h"

#include "CmpiCpp/CmpiStatus.h"
#include "CmpiCpp/Handles.h"

namespace CmpiCpp {

CmpiData CmpiEnumeration::getNext() {
    if (!hasNext())
        throw CmpiStatus(CMPI_RC_ERROR_SYSTEM, "end of enumeration");
    return _instances[_next++];
}

void CmpiMBService::check(char const* call, CMPIStatus const& status) const {
    if (status.rc != CMPI_RC_OK)
        _logger.info("%s failed: %d %s", call, status.rc, status.msg != nullptr ? status.msg : "");
    throwIfFailed(status);
}

CmpiEnumeration CmpiMBService::enumInstances(CmpiContext const& context, CmpiObjectPath const& path,
                                             char const** properties) {
    auto const* const broker = brokerOf(_broker);
    CMPIStatus status = {CMPI_RC_OK, nullptr};
    auto* const answer = broker->bft->enumerateInstances(broker, context.toCMPI(),
                                                         handleOf<CMPIObjectPath>(path), properties, &status);
    check("enumInstances", status);
    return take(answer);
}

CmpiInstance CmpiMBService::getInstance(CmpiContext const& context, CmpiObjectPath const& path,
                                        char const** properties) {
    auto const* const broker = brokerOf(_broker);
    CMPIStatus status = {CMPI_RC_OK, nullptr};
    auto* const answer = broker->bft->getInstance(broker, context.toCMPI(), handleOf<CMPIObjectPath>(path),
                                                  properties, &status);
    check("getInstance", status);
    return take(answer);
}

CmpiData CmpiMBService::invokeMethod(CmpiContext const& context, CmpiObjectPath const& path,
                                     CmpiName const& method, CmpiArgs const& in, CmpiArgs& out) {
    auto const* const broker = brokerOf(_broker);
    CMPIStatus status = {CMPI_RC_OK, nullptr};
    auto const answer = broker->bft->invokeMethod(broker, context.toCMPI(), handleOf<CMPIObjectPath>(path),
                                                  method.c_str(), in.toCMPI(), out.toCMPI(), &status);
    check("invokeMethod", status);
    return takeData(answer);
}

CmpiObjectPath CmpiMBService::createInstance(CmpiContext const& context, CmpiInstance const& instance) {
    auto const* const broker = brokerOf(_broker);
    CMPIStatus status = {CMPI_RC_OK, nullptr};
    auto* const answer =
        broker->bft->createInstance(broker, context.toCMPI(), handleOf<CMPIObjectPath>(instance.getPath()),
                                    handleOf<CMPIInstance>(instance), &status);
    check("createInstance", status);
    return take(answer);
}

void CmpiMBService::deliverIndication(CmpiContext const& context, CmpiName const& nameSpace,
                                      CmpiInstance const& instance) {
    auto const* const broker = brokerOf(_broker);
    check("deliverIndication", broker->bft->deliverIndication(broker, context.toCMPI(), nameSpace.c_str(),
                                                              handleOf<CMPIInstance>(instance)));
}

}  // namespace CmpiCpp
