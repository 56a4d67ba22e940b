#include "CallerCheck.h"

#include <optional>

#include "Arguments.h"
#include "CmpiCpp/CmpiMBService.h"
#include "CmpiCpp/Handles.h"
#include "ProviderFramework/util/TRVUtil.h"

namespace TRV {

using CmpiCpp::CmpiContext;
using CmpiCpp::CmpiData;
using CmpiCpp::CmpiStatus;

namespace {

constexpr uint16_t PERMISSION_GRANTED = 5;

std::optional<std::string> principalOf(CmpiContext const& request) {
    CMPIContext const* const context = request.toCMPI();
    CMPIStatus status{CMPI_RC_ERR_FAILED, nullptr};
    CMPIData const entry = context->ft->getEntry(context, "CMPIPrincipal", &status);
    if (status.rc != CMPI_RC_OK) {
        return std::nullopt;
    }
    try {
        return CmpiCpp::takeData(entry).as<std::string>();
    } catch (CmpiStatus const&) {
        return std::nullopt;
    }
}

uint16_t askHost(Logger const& logger, CmpiContext const& request, std::string const& user) {
    CMPIBroker const* const broker = TRVUtil::getBroker();
    auto service = CmpiCpp::makeCmpiObjectPath(broker, "root/cimv2", "VMware_UserAuthorizationService",
                                               TRVUtil::getHostName());
    service.addKey("Name", "VMware:UserAuthorizationService");
    auto in = CmpiCpp::makeCmpiArgs(broker);
    auto out = CmpiCpp::makeCmpiArgs(broker);
    in.addArg("User", user);

    logger.info("invoking VMware method");
    CmpiData const answer =
        CmpiCpp::CmpiMBService(broker, logger).invokeMethod(request, service, "CheckPermissions", in, out);
    logger.info("After invoking VMware method");
    logger.info("After invoking VMware method, methodResult type = %d; methodResult value = %s",
                answer.getType(), answer.str().c_str());
    auto const value = answer.as<uint16_t>();
    logger.info("Result value as uint16 = %d", value);
    return value;
}

bool isPermitted(Logger const& logger, CmpiContext const& request, std::string const& user) {
    try {
        if (askHost(logger, request, user) == PERMISSION_GRANTED) {
            return true;
        }
        logger.error("permission denied");
    } catch (CmpiStatus const& failure) {
        logger.error("CIM exception validating user permissions: %s", failure.str().c_str());
    } catch (...) {
        logger.error("unknown exception validating user permissions");
    }
    return false;
}

}  // namespace

void checkCaller(Logger const& logger, CmpiContext const& request) {
    logger.info("Getting username");
    auto const user = principalOf(request);
    if (!user) {
        refuse(logger, CMPI_RC_ERR_FAILED, "Error determining caller user name.");
    }
    logger.info("Getting user permissions");
    if (!isPermitted(logger, request, *user)) {
        throw CmpiStatus(CMPI_RC_ERR_ACCESS_DENIED);
    }
    logger.info("Permission granted");
}

}  // namespace TRV
