#include "TRVExecutiveProvider.h"

#include "CmpiCpp/CmpiStatus.h"
#include "ProviderFramework/provider/Plugin.h"
#include "ProviderFramework/util/TRVUtil.h"
#include "TRV_ExecutiveStatus.h"

namespace TRV {

using CmpiCpp::CmpiContext;
using CmpiCpp::CmpiObjectPath;

Plugin const plugin = {
    .provider = "TRVExecutive",
    .create = create<TRVExecutiveProvider>,
};

TRVExecutiveProvider::TRVExecutiveProvider(CmpiCpp::CmpiBroker const& broker, Logger const& logger)
    : _logger(logger), _executive(logger), _instances(logger) {
    TRVUtil::setBroker(broker);
    _logger.info("cxtor()");
    _instances.createInstance(std::make_shared<TRV_ExecutiveStatus>(logger, _executive));
}

TRVExecutiveProvider::~TRVExecutiveProvider() {
    _logger.info("dxtor()");
}

void TRVExecutiveProvider::checkStart(CmpiContext const& context, CmpiObjectPath const& path) {
    auto const& name = path.getClassName();
    if (name == "TRV_AutoStartPrimoraInterop" || name == "TRV_AutoStartPrimoraRootInterop") {
        enableIndications(context);
    }
}

void TRVExecutiveProvider::enumInstanceNames(CmpiContext const& context, CmpiObjectPath const& path,
                                             CmpiCpp::CmpiObjectPathResult& result) {
    checkStart(context, path);
    _instances.enumInstanceNames(result, context, path);
}

void TRVExecutiveProvider::enumInstances(CmpiContext const& context, CmpiObjectPath const& path,
                                         char const** properties, CmpiCpp::CmpiInstanceResult& result) {
    checkStart(context, path);
    _instances.enumInstances(result, context, path, properties);
}

void TRVExecutiveProvider::getInstance(CmpiContext const& context, CmpiObjectPath const& path,
                                       char const** properties, CmpiCpp::CmpiInstanceResult& result) {
    checkStart(context, path);
    if (!_instances.getInstance(result, context, path, properties)) {
        throw CmpiCpp::CmpiStatus(CMPI_RC_ERR_NOT_FOUND);
    }
}

void TRVExecutiveProvider::enableIndications(CmpiContext const& context) {
    if (!_executive.isRunning()) {
        _executive.start(context);
    }
}

CMPIBroker* TRVExecutiveProvider::getBroker() {
    return TRVUtil::getBroker();
}

int TRVExecutiveProvider::unloadOK(CmpiContext const&) {
    return 2;  // never
}

void TRVExecutiveProvider::cleanup(CmpiContext const&, bool) {
    _executive.stop();
}

}  // namespace TRV
