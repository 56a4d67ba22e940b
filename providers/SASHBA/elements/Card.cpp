/*
 * Describes an adapter as hardware through four CIM instances: its firmware, its product, its
 * physical package and its PCI slot. Each class writes what identifies it in keys(), and its
 * properties() calls property.keys() to place those values among the others. Model and display
 * names are the copies held by the base class, while serial number, firmware version and slot are
 * read from the adapter's record at each call.
 */
#include "elements/Card.h"

#include "ProviderFramework/util/CimValues.h"

namespace TRV {

void TRV_SASFirmware::keys(KeyWriter& key) {
    key.text("InstanceID", "QZT:" + std::string(className()) + "-" + _hba.serialNumber);
}

void TRV_SASFirmware::properties(PropertyWriter& property) {
    // describeFirmware() writes Name, Caption and Description but no ElementName, so the model
    // name is written here.
    property.text("ElementName", _modelName)
        .texts("IdentityInfoType", {"CIM:SoftwareFamily", "QZT:SoftwareCategory"})
        .texts("IdentityInfoValue", {"QZT:" + _modelName, "Storage Controller"})
        .texts("TargetTypes", {_modelName});
    describeFirmware(property, "HBA Firmware")
        .keys()
        .text("Manufacturer", SAS_MANUFACTURER)
        .text("VersionString", _hba.firmwareVersion)
        .boolean("IsEntity", false);
}

void TRV_SASProduct::keys(KeyWriter& key) {
    // Adapter index 0 gives "TRV_SASProduct-0".
    key.text("IdentifyingNumber", numberedId({_hba.hbaIndex}))
        .text("Name", _modelName)
        .text("Vendor", SAS_MANUFACTURER)
        .text("Version", _hba.firmwareVersion);
}

void TRV_SASProduct::properties(PropertyWriter& property) {
    property.text("ElementName", _name).keys();
}

void TRV_SASPhysicalPackage::keys(KeyWriter& key) {
    key.creationClass().text("Tag", _hba.serialNumber);
}

void TRV_SASPhysicalPackage::properties(PropertyWriter& property) {
    property.text("ElementName", _name)
        .text("Description", "Host Based RAID Controller")
        .text("Name", _hba.serialNumber)
        .keys({"CreationClassName"});
    // Tag is written here along with SerialNumber, which is why keys() above names
    // CreationClassName alone. It must stay the value that the key method uses.
    describeMake(property, SAS_MANUFACTURER, _modelName)
        .text({"SerialNumber", "Tag"}, _hba.serialNumber)
        .uint16("RemovalConditions", REMOVAL_NOT_APPLICABLE);
}

void TRV_SASArraySystemLocation::keys(KeyWriter& key) {
    // Slot 3 gives the Name "PCISLOT-3" and the PhysicalPosition "3".
    std::string const slot = std::to_string(_hba.slotNumber);
    key.text("Name", "PCISLOT-" + slot).text("PhysicalPosition", slot);
}

void TRV_SASArraySystemLocation::properties(PropertyWriter& property) {
    constexpr uint16_t INFORMATION_IS_SLOT = 3;
    std::string const slot = std::to_string(_hba.slotNumber);
    property.text({"Caption", "ElementName", "Description"}, _name)
        .keys()
        .text("ElementLocationTag", slot)
        .uint16("ElementLocationTagDesc", LOCATION_OF_CONTROLLER)
        .texts("LocationInformation", {slot})
        .uint16s("LocationInfoDesc", {INFORMATION_IS_SLOT});
}

}  // namespace TRV
