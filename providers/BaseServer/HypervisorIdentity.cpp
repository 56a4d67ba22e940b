#include "HypervisorIdentity.h"

#include "CmpiCpp/CmpiMBService.h"
#include "CmpiCpp/CmpiStatus.h"
#include "ComputerSystemMRA/ComputerSystemMRA.h"
#include "ProviderFramework/util/TRVUtil.h"

namespace TRV {

namespace {

struct HypervisorIdentity {
    std::string caption;
    std::string bootTime;
};

/// Empty when the host doesn't tell.
std::string readText(CmpiCpp::CmpiInstance const& identity, char const* property) {
    try {
        return identity.getProperty(property).as<std::string>();
    } catch (CmpiCpp::CmpiStatus const&) {
        return "";
    }
}

/// The software that runs, not the one kept to fall back on.
HypervisorIdentity findRunning(CmpiCpp::CmpiContext const& context, Logger const& logger) {
    CmpiCpp::CmpiBroker const broker(TRVUtil::getBroker());
    auto const path = CmpiCpp::makeCmpiObjectPath(broker, "root/cimv2", "VMware_HypervisorSoftwareIdentity");
    try {
        auto identities = CmpiCpp::CmpiMBService(broker, logger).enumInstances(context, path);
        while (identities.hasNext()) {
            auto const identity = identities.getNext().as<CmpiCpp::CmpiInstance>();
            auto const caption = readText(identity, "ElementName");
            if (caption.find("Alt Boot Bank") == std::string::npos) {
                auto const bootTime = readText(identity, "LastStartTime");
                logger.info("VMware Caption: %s, Last Boot Up Time: %s", caption.c_str(), bootTime.c_str());
                return {caption, bootTime};
            }
        }
    } catch (...) {
        // The host may not be ready yet.
    }
    return {};
}

}  // namespace

bool readHypervisorIdentity(CmpiCpp::CmpiContext const& context, Logger const& logger,
                            ComputerSystemMRADataObject& data) {
    auto const [caption, bootTime] = findRunning(context, logger);
    if (!caption.empty()) {
        data.setHostOSCaption(caption);
    }
    try {
        auto const time = CmpiCpp::makeCmpiDateTime(TRVUtil::getBroker(), bootTime);
        data.setLastBootUpTime(static_cast<long>(time.getTimeT()));
    } catch (CmpiCpp::CmpiStatus const&) {
        // Without a readable time the property is left out.
    }
    return !caption.empty();
}

}  // namespace TRV
