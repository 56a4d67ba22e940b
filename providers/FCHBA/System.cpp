/*
 * Describes what stands above the single ports: the Fibre Channel system, the collection for the
 * server's health and the port group of a node WWN. The first two share a roll-up that asks each
 * port for its status at every request and has no adapter read again. They get their ports through
 * setPorts() after construction and until then report the status meant for an empty list.
 */
#include "System.h"

#include "ProviderFramework/util/CimValues.h"
#include "ProviderFramework/util/TRVUtil.h"

namespace TRV {

operationalStatus PortRollUp::worstStatus(operationalStatus withoutPorts) const {
    // With ports, the start value is OK and withoutPorts plays no part. Ports in states 2 and 6
    // bring in OK and then STOPPED, each compared with the worst so far.
    operationalStatus worst = _ports.empty() ? withoutPorts : OPSTATUS_OK;
    for (auto const& port : _ports) {
        worst = updateWorst(worst, port->getPortStatus().status);
    }
    return worst;
}

// The base class is built first, so _logger can already be used for the UUID. The name is read
// once and stays the same for the object's life.
TRV_FCHBAComputerSystem::TRV_FCHBAComputerSystem(Logger const& logger)
    : PortRollUp(logger, CLASS_FCHBA_COMPUTER_SYSTEM), _name(TRVUtil::getSystemUUID(_logger)) {}

void TRV_FCHBAComputerSystem::keys(KeyWriter& key) {
    key.text("Name", _name).creationClass();
}

void TRV_FCHBAComputerSystem::properties(PropertyWriter& property) {
    // Without ports there is nothing to judge by, so the system is Unknown, while the collection
    // below passes OK for the same case.
    auto const status = worstStatus(OPSTATUS_UNKNOWN);
    property.text({"Caption", "ElementName"}, "Fibre Channel System")
        .keys()
        .text("NameFormat", "Other")
        .enabledDefaultAndState()
        .uint16s("Dedicated", {NOT_DEDICATED})
        .texts("OtherIdentifyingInfo", {_name})
        .texts("IdentifyingDescriptions", {"QZT:GUID"})
        .operationalStatus({static_cast<uint16_t>(status)}, {opstatusToString(status)});
}

void TRV_FCHBAGroupSystemSpecificCollection::keys(KeyWriter& key) {
    key.text("InstanceID", "QZT:TRV_FCHBAGroupSystemSpecificCollection");
}

void TRV_FCHBAGroupSystemSpecificCollection::properties(PropertyWriter& property) {
    constexpr char TITLE[] = "FC HBA Consolidated Status";
    auto const status = worstStatus(OPSTATUS_OK);
    property.text("Caption", TITLE)
        .text("Description", "Consolidated status for Orvane FC HBAs")
        .text("ElementName", TITLE)
        .keys()
        .uint16s("GroupOperationalStatus", {static_cast<uint16_t>(status)})
        .texts("GroupStatusDescriptions", {opstatusToString(status)});
}

// The node WWN is the whole identity, so a second group for the same WWN would have the same
// InstanceID.
void TRV_FCHBALogicalPortGroup::keys(KeyWriter& key) {
    key.text("InstanceID", "QZT:" + nodeWWN());
}

void TRV_FCHBALogicalPortGroup::properties(PropertyWriter& property) {
    property.text("Description", "Grouping of all FC Ports for this HBA")
        .text({"Caption", "ElementName"}, "Logical Port Group")
        .keys()
        .text("Name", nodeWWN())
        .text("NameFormat", "WWN");
}

}  // namespace TRV
