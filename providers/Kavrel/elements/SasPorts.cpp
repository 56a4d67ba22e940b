/*
 * Writes the keys and properties of both ends of a SAS connection: the controller's port with its
 * initiator, and a disk's port on a path with its target. A port and its endpoint build their keys
 * from the same text, portKey on the controller's side and pathKey on the disk's. The status
 * values are fixed, so only keys and names tell two instances of a class apart.
 */
#include "elements/SasPorts.h"

#include "ProviderFramework/util/CimValues.h"

namespace TRV {

namespace {

constexpr uint16_t PORT_TYPE_SAS = 94;
constexpr uint16_t PROTOCOL_OTHER = 1;

enum class Role : uint16_t { Initiator = 2, Target = 3 };

// Ports and endpoints are always OK: whether a path works, its association says.

void describeEndpoint(PropertyWriter& property, std::string const& port, Role role) {
    property.keys()
        .text({"ElementName", "Caption"}, "Protocol Endpoint for " + port)
        .uint16("ProtocolIFType", PROTOCOL_OTHER)
        .text("OtherTypeDescription", "SCSI")
        .uint16("Role", role)
        .healthState(HEALTH_OK, {OPSTATUS_OK}, {"Endpoint is operating properly"})
        .enabledDefaultAndState();
}

}  // namespace

std::string InitiatorElement::portKey() const {
    // The serial number keeps equal port names on two controllers apart, as in "BKA80X00317:1I". A
    // change to this text changes the keys of port and endpoint alike.
    return lastData()->getControllerSerialNumber() + ":" + _port;
}

void TRV_KQISASPort::keys(KeyWriter& key) {
    deviceKeys(key, portKey());
}

void TRV_KQISASPort::properties(PropertyWriter& property) {
    property.keys()
        .uint16("PortType", PORT_TYPE_SAS)
        .text({"ElementName", "Caption"}, "Port:" + getPort())
        .uint16s("OperationalStatus", {OPSTATUS_OK})
        .uint16("HealthState", HEALTH_OK)
        .texts("StatusDescriptions", {"Controller port is operating properly"})
        .enabledDefaultAndState()
        .uint16("UsageRestriction", USAGE_NOT_RESTRICTED);
}

void TRV_KQISASSCSIProtocolEndpoint::keys(KeyWriter& key) {
    endpointKeys(key, portKey());
}

void TRV_KQISASSCSIProtocolEndpoint::properties(PropertyWriter& property) {
    // Port "1I" ends up as "Protocol Endpoint for Port:1I".
    describeEndpoint(property, "Port:" + getPort(), Role::Initiator);
}

void TRV_KQTSASPort::keys(KeyWriter& key) {
    deviceKeys(key, pathKey());
}

void TRV_KQTSASPort::properties(PropertyWriter& property) {
    property.keys()
        .uint16("PortType", PORT_TYPE_SAS)
        .text({"ElementName", "Caption"}, std::to_string(getPathIndex()))
        .healthState(HEALTH_OK, {OPSTATUS_OK}, {"Target port is operating properly"})
        .enabledDefaultAndState()
        .uint16("UsageRestriction", USAGE_NOT_RESTRICTED);
}

void TRV_KQTSASSCSIProtocolEndpoint::keys(KeyWriter& key) {
    endpointKeys(key, pathKey());
}

void TRV_KQTSASSCSIProtocolEndpoint::properties(PropertyWriter& property) {
    // A target has only its path's index for a name, so index 0 gives "Protocol Endpoint for 0".
    describeEndpoint(property, std::to_string(getPathIndex()), Role::Target);
}

}  // namespace TRV
