/*
 * Fills in the adapter as a controller, a port, a protocol endpoint and a protocol controller.
 * They start with the same run of name, status, enabled state and keys, and then chain their own
 * few values onto the writer that comes back.
 */
#include "elements/Ports.h"

#include "ProviderFramework/util/CimValues.h"

namespace TRV {

namespace {

// Used for ControllerType and ConnectionType, each time followed by the text property that says
// what the other type is.
constexpr uint16_t TYPE_OTHER = 1;

}  // namespace

void SasHostDevice::keys(KeyWriter& key) {
    scopedKeys(key, "DeviceID", _hba.serialNumber);
}

// The status has to be written between the name and the enabled state, as the class tests compare
// properties in order. With Status::Hidden it is left out altogether, not written as unknown.
PropertyWriter& SasHostDevice::describe(PropertyWriter& property, Status status) const {
    property.text("ElementName", makeSasHbaName(_hba));
    if (status == Status::Shown) {
        showStatus(property, controllerStatusOf(_hba));
    }
    return property.enabledDefaultAndState().keys();
}

void TRV_SASPortController::properties(PropertyWriter& property) {
    describe(property, Status::Hidden)
        .uint16("ControllerType", TYPE_OTHER)
        .text("OtherControllerType", "SAS/SATA");
}

void TRV_SASDAPort::properties(PropertyWriter& property) {
    constexpr uint16_t PORT_TYPE = 82;
    describe(property, Status::Shown)
        .uint16("UsageRestriction", USAGE_FRONT_END_ONLY)
        .uint16("PortType", PORT_TYPE);
}

// The endpoint is keyed by Name where the base class uses DeviceID; the value is the serial number
// in both.
void TRV_SASSCSIProtocolEndpoint::keys(KeyWriter& key) {
    scopedKeys(key, "Name", _hba.serialNumber);
}

void TRV_SASSCSIProtocolEndpoint::properties(PropertyWriter& property) {
    constexpr uint16_t INITIATOR_AND_TARGET = 4;
    describe(property, Status::Hidden)
        .uint16("ProtocolIFType", 0)
        .uint16("ConnectionType", TYPE_OTHER)
        .text("OtherConnectionType", "PCI")
        .uint16("Role", INITIATOR_AND_TARGET);
}

void TRV_SASSCSIProtocolController::properties(PropertyWriter& property) {
    describe(property, Status::Shown).uint32("MaxUnitsControlled", 2);
}

}  // namespace TRV
