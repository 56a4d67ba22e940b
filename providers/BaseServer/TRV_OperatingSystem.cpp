/*
 * Publishes the operating system that runs on the server. The data object gives the basic values,
 * and complete() adds to the same data what the hypervisor tells of itself, after which keys() and
 * properties() read the result.
 */
#include "TRV_OperatingSystem.h"

#include "HypervisorIdentity.h"
#include "ProviderFramework/util/CimValues.h"
#include "ProviderFramework/util/HostOS.h"

namespace TRV {

using Data = ComputerSystemMRADataObject;

// May be called again until it succeeds; the instance can be served before that, with Caption and
// LastBootUpTime left out. A false result doesn't mean that nothing was learned: a start time
// without a name is still kept.
bool TRV_OperatingSystem::complete(CmpiCpp::CmpiContext const& context) {
    return readHypervisorIdentity(context, _logger, _data);
}

// A key needs a value, so an unknown name becomes "undefined" in the path.
void TRV_OperatingSystem::keys(KeyWriter& key) {
    key.creationClass()
        .text("CSCreationClassName", CLASS_COMPUTER_SYSTEM)
        .hostName("CSName")
        .text("Name", ask(_data, &Data::getHostOSName).value_or("undefined"));
}

void TRV_OperatingSystem::properties(PropertyWriter& property) {
    property.keys({"CSName", "CreationClassName"})
        .text({"Name", "ElementName"}, ask(_data, &Data::getHostOSName))
        .keys({"CSCreationClassName"})
        .uint16("OSType", getCimOSType(_data))
        .uint16("EnabledState", STATE_ENABLED)
        .uint16("RequestedState", REQUESTED_UNKNOWN)
        .text("Status", "OK")
        .uint16("HealthState", HEALTH_OK)
        .uint16("PrimaryStatus", 1)
        .operationalStatus({2}, {"Operating System is operating properly"})
        .text("Description", ask(_data, &Data::getHostOSDescription))
        .text("Version", ask(_data, &Data::getHostOSVersion))
        .text("Caption", ask(_data, &Data::getHostOSCaption))
        .dateTime("LastBootUpTime", ask(_data, &Data::getLastBootUpTime))
        .text("OtherTypeDescription", ask(_data, &Data::getOtherTypeDescription))
        .dateTime("LocalDateTime", time(nullptr));
}

}  // namespace TRV
