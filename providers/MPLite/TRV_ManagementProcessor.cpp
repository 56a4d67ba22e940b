#include "TRV_ManagementProcessor.h"

#include <utility>

#include "MPAlerts.h"
#include "ProviderFramework/util/CimValues.h"

namespace TRV {

using Data = MPMRADataObject;

TRV_ManagementProcessor::TRV_ManagementProcessor(Logger const& logger, int number, Data const& data,
                                                 MPMRA& adapter)
    : MPPart(logger, "TRV_ManagementProcessor", number, data, adapter), Includable(number) {}

TRV_ManagementProcessor::Alarms TRV_ManagementProcessor::alarms() const {
    return {ask(_data, &Data::getMPHackerAttemptThresholdExceeded).value_or(false),
            ask(_data, &Data::getMPSelfTestError).value_or(0),
            ask(_data, &Data::getMPInterfaceError).value_or(false)};
}

void TRV_ManagementProcessor::manageDynamic(AlertQueue const& alerts) {
    if (!alerts.isEnabled()) {
        return;
    }
    // The first pass reports what stood at the start as new.
    if (!std::exchange(_firstPass, false) && _adapter.getUpdatedMPStatus(&_data) != 0) {
        return;
    }
    Alarms const now = alarms();
    Alarms const before = std::exchange(_alarms, now);
    if (now.failedLogins && !before.failedLogins) {
        alerts.add(makeProcessorAlert(EVENT_MP_FAILED_LOGINS,
                                      ask(_data, &Data::getMPHackerAttemptThreshold).value_or(0)));
    }
    if (now.selfTestErrors != 0 && before.selfTestErrors == 0) {
        alerts.add(makeProcessorAlert(EVENT_MP_SELF_TEST_ERROR, now.selfTestErrors));
    }
    // One missing answer is no error yet: the processor may be starting anew.
    if (now.interfaceError && before.interfaceError) {
        alerts.add(makeProcessorAlert(EVENT_MP_INTERFACE_ERROR));
    }
}

void TRV_ManagementProcessor::keys(KeyWriter& key) {
    key.creationClass().text("Name", id());
}

void TRV_ManagementProcessor::properties(PropertyWriter& property) {
    constexpr uint16_t RESET_ENABLED = 4;
    Condition const condition = readCondition();

    std::vector<uint16_t> statuses = {static_cast<uint16_t>(condition.status.code)};
    std::vector<std::string> descriptions = {std::string("Management Processor Status: ") +
                                             condition.status.text};
    if (condition.enabled != MP_DISABLED) {
        statuses.push_back(condition.nicStatus);
        descriptions.push_back(std::string("Management Processor NIC Status: ") + condition.nicText);
    }

    property.text("Caption", caption(condition.enabled))
        .text("Description", "Orvane Management Processor - " + productName())
        .text("ElementName", caption(condition.enabled))
        .uint16("HealthState", condition.status.healthState)
        .enabledState(condition.enabled)
        .keys()
        .uint16("ResetCapability", RESET_ENABLED)
        .uint16("ControllerType", ask(_data, &Data::getMPType).value_or(MP_TYPE_NONE))
        .operationalStatus(statuses, descriptions)
        .uint16s("Dedicated", {DEDICATED_MANAGEMENT})
        .uint32("HardwareVersion", ask(_data, &Data::getMPHWVer))
        .text("UniqueIdentifier", ask(_data, &Data::getMPUID));
    networkProperties(property);
    property.uint16s("NICCondition", {static_cast<uint16_t>(condition.nicCondition)})
        .uint16("ActiveLicense", ask(_data, &Data::getMPLicense));
}

void TRV_ManagementProcessor::networkProperties(PropertyWriter& property) const {
    std::vector<std::string> gateways;
    for (auto const getter : {&Data::getMPIPv4GatewayAddr, &Data::getMPIPv6GatewayAddr}) {
        if (auto const gateway = ask(_data, getter)) {
            gateways.push_back(*gateway);
        }
    }
    property.text("HostName", ask(_data, &Data::getMPHostName))
        .text("IPv6Address", ask(_data, &Data::getMPIPv6Addr))
        .uint16("IPv6SubnetPrefixLength", ask(_data, &Data::getMPIPv6SubnetPrefixLength))
        .text({"IPAddress", "IPv4Address"}, ask(_data, &Data::getMPIPv4Addr))
        .text("IPv4SubnetMask", ask(_data, &Data::getMPIPv4SubnetMask))
        .text("PermanentAddress", ask(_data, &Data::getMPPermanentAddr))
        .texts("GatewayIPAddresses", unlessEmpty(gateways))
        .text("URL", ask(_data, &Data::getMPURL));
    if (auto const protocols = ask(_data, &Data::getMPProtocols)) {
        property.uint16s("SupportedProtocols", std::vector<uint16_t>(protocols->begin(), protocols->end()));
    }
}

}  // namespace TRV
