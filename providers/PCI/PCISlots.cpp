/*
 * Turns the data of one adapter slot into the keys and properties of two instances, the slot
 * itself and its location. Values are read through ask when an instance is written, and a value
 * that can't be read is replaced by a fallback or leaves its property out. The location and the
 * slot's number together form the identity of both instances.
 */
#include "PCISlots.h"

#include "PhysicalLocation.h"
#include "Physloc/TRVPhysloc.h"
#include "ProviderFramework/util/LocationLists.h"

namespace TRV {

using Data = PCISlotMRADataObject;

physloc_t PCISlotPart::location() const {
    return ask(_data, &Data::getPhysLoc).value_or(BMC_physloc_NULL);
}

std::string TRV_PCISlot::_getCaption() const {
    auto const known = ask(_data, &Data::getPhysLoc);
    return known ? "PCI " + TRVPhysloc::physlocToHWLocation(*known)
                 : "PCI Slot Unknown [instance id:" + std::to_string(_number) + "]";
}

void TRV_PCISlot::keys(KeyWriter& key) {
    key.text("Tag", id()).creationClass();
}

void TRV_PCISlot::properties(PropertyWriter& property) {
    constexpr uint16_t LAYOUT_SLOT = 7;
    constexpr int32_t CONNECTOR_OTHER = 1;

    // Without a location the number stays NONE, so Number and the two messages below show 255.
    int slot = physloc::NONE;
    if (auto const known = ask(_data, &Data::getPhysLoc)) {
        slot = known->byte[physloc::SLOT];
    } else {
        _logger.warn("Couldn't determine PCI slot number for TRV_PCISlot instance %d", _number);
    }
    // An unreadable state is published as on, and only the log tells it from a real one.
    auto const poweredOn = ask(_data, &Data::getPoweredOn);
    if (!poweredOn) {
        _logger.info("Couldn't determine power state for slot %d assuming 'On'", slot);
    }
    auto const hotPlug = ask(_data, &Data::getSupportsHotPlug);
    if (!hotPlug) {
        _logger.info("Couldn't determine if slot %d supports hot plug. Assuming 'false'", slot);
    }
    auto const pinout = ask(_data, &Data::getConnectorPinout);

    property.text({"Caption", "Name", "Description", "ElementName"}, _getCaption())
        .keys({"CreationClassName", "Tag"})
        .uint16("Number", slot)
        .boolean("PoweredOn", poweredOn.value_or(true))
        .uint16("ConnectorLayout", LAYOUT_SLOT)
        .text("ConnectorPinout", pinout);
    // The type is cut to its low 16 bits when published, so 65579 becomes 43, while the comparison
    // below uses the full value.
    if (auto const type = ask(_data, &Data::getConnectorType)) {
        property.uint16s("ConnectorType", {static_cast<uint16_t>(*type)});
        if (*type == CONNECTOR_OTHER) {
            property.text("ConnectorDescription", pinout);
        }
    }
    property.boolean("SupportsHotPlug", hotPlug.value_or(false))
        .texts("VendorCompatibilityStrings", {"QZT:PCISlot"});
}

// Slots without a location share the null position, so the number inside id() has to tell them
// apart.
void TRV_PCISlotLocation::keys(KeyWriter& key) {
    key.text("PhysicalPosition", physloc::positionText(location())).text("Name", id());
}

void TRV_PCISlotLocation::properties(PropertyWriter& property) {
    property.keys({"Name", "PhysicalPosition"})
        .text({"Caption", "ElementName", "Description", "ElementLocationTag"},
              "PCI Slot Location " + TRVPhysloc::physlocToHWLocation(location()))
        .uint16("ElementLocationTagDesc", 0)
        .location(getLocationLists(_logger, location(), LOCATION_LISTS_INDEXED));
}

}  // namespace TRV
