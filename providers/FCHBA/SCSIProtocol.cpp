/*
 * Shows a port in its SCSI role, as a protocol endpoint and as a controller. Both are identified
 * through the port's WWN, but under different system names: the endpoint uses the port's own ID,
 * the controller the host name. Only the endpoint has the adapter read again; the controller
 * reports the state of the last reading, whoever caused it.
 */
#include "SCSIProtocol.h"

namespace TRV {

void TRV_FCHBASCSIProtocolEndpoint::keys(KeyWriter& key) {
    key.text("SystemCreationClassName", CLASS_FCHBA_COMPUTER_SYSTEM)
        .creationClass()
        .text("SystemName", portId())
        .text("Name", port().portWWNtoString());
}

void TRV_FCHBASCSIProtocolEndpoint::properties(PropertyWriter& property) {
    constexpr uint16_t FIBRE_CHANNEL = 2;
    constexpr uint16_t INITIATOR = 2;

    // Comes first so that the names below are those of the port as just read.
    _adapter.updateAll();
    property.text("ElementName", "SCSI Protocol Endpoint")
        .enabledDefaultAndState()
        .keys({"CreationClassName"})
        .text("SystemName", portId())
        .text("Name", port().portWWNtoString())
        .keys({"SystemCreationClassName"})
        .uint16("ProtocolIFType", 57)
        .uint16("ConnectionType", FIBRE_CHANNEL)
        .uint16("Role", INITIATOR);
}

void TRV_FCHBASCSIProtocolController::keys(KeyWriter& key) {
    key.text("SystemCreationClassName", CLASS_FCHBA_COMPUTER_SYSTEM)
        .hostName("SystemName")
        .creationClass()
        .text("DeviceID", port().portWWNtoString());
}

void TRV_FCHBASCSIProtocolController::properties(PropertyWriter& property) {
    // The status is known only at run time, so a braced list of 16-bit values needs the cast; a
    // constant such as OPSTATUS_OK does without.
    property.text("ElementName", _adapter.getModelDescription())
        .enabledDefaultAndState()
        .keys({"CreationClassName", "DeviceID", "SystemCreationClassName", "SystemName"})
        .uint32("MaxUnitsControlled", 255)
        .uint16s("OperationalStatus", {static_cast<uint16_t>(getPortStatus().status)});
}

}  // namespace TRV
