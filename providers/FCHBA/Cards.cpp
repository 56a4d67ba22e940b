/*
 * Describes the hardware side of an adapter: its port controller, the card, the card as a product
 * and the slot. Each class writes its identifying values in keys() and its full set in
 * properties(), where the keys(...) calls set the place of the key values among the others. The
 * values come from the adapter as it was last read; nothing here has it read again.
 */
#include "Cards.h"

#include "ProviderFramework/util/CimValues.h"
#include "ProviderFramework/util/LocationLists.h"

namespace TRV {

void TRV_FCHBAPortController::keys(KeyWriter& key) {
    key.text("SystemCreationClassName", CLASS_FCHBA_COMPUTER_SYSTEM)
        .hostName("SystemName")
        .creationClass()
        .text("DeviceID", longId());
}

void TRV_FCHBAPortController::properties(PropertyWriter& property) {
    // This number belongs to ControllerType. The SCSI endpoint's ConnectionType uses 2 for Fibre
    // Channel, so the two constants can't be merged.
    constexpr uint16_t FIBRE_CHANNEL = 4;
    property.text({"Caption", "Description"}, "Fibre Channel Port Controller")
        .text("ElementName", _adapter.getModelDescription())
        .text("Name", _adapter.nodeWWNtoString())
        .enabledDefaultAndState()
        .keys({"CreationClassName", "DeviceID", "SystemCreationClassName", "SystemName"})
        .uint16("ControllerType", FIBRE_CHANNEL);
}

// The tag leaves out the serial number that the controller's DeviceID has: the second adapter of a
// card gets "WWN:2" here and "WWN:SERIAL:2" there.
void TRV_FCHBAPhysicalPackage::keys(KeyWriter& key) {
    key.text("Tag", shortId()).creationClass();
}

void TRV_FCHBAPhysicalPackage::properties(PropertyWriter& property) {
    property.text("ElementName", _adapter.getModelDescription())
        .text("Name", _adapter.nodeWWNtoString())
        .uint16s("OperationalStatus", {OPSTATUS_OK})
        .keys({"CreationClassName"})
        .text("Manufacturer", _adapter.getManufacturer())
        .text("Model", _adapter.getModel())
        .text("Caption", _adapter.getName())
        .text("OtherIdentifyingInfo", slotText())
        .text("SerialNumber", _adapter.getSerialNumber())
        .keys({"Tag"})
        .text("Version", _adapter.getHardwareVersion())
        .uint16("RemovalConditions", REMOVAL_NOT_APPLICABLE);
}

void TRV_FCHBAProduct::keys(KeyWriter& key) {
    key.text("Name", shortId())
        .text("IdentifyingNumber", _adapter.getSerialNumber())
        .text("Vendor", _adapter.getManufacturer())
        .text("Version", _adapter.getFWVersion());
}

void TRV_FCHBAProduct::properties(PropertyWriter& property) {
    property.text("ElementName", _adapter.getModelDescription())
        .keys({"IdentifyingNumber", "Name", "Vendor", "Version"});
}

// The slot is part of the key, so a card that moves to another slot gets another path.
void TRV_FCHBALocation::keys(KeyWriter& key) {
    key.text("Name", longId()).text("PhysicalPosition", slotText());
}

void TRV_FCHBALocation::properties(PropertyWriter& property) {
    property.keys()
        .text("ElementLocationTag", slotText())
        .uint16("ElementLocationTagDesc", 1)
        .location(getLocationLists(_logger, _adapter.getPhysloc(), LOCATION_LISTS_INDEXED));
}

}  // namespace TRV
