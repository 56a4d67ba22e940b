#include "elements/Firmware.h"

#include <algorithm>

#include "Naming.h"
#include "ProviderFramework/util/CimValues.h"

namespace TRV {

namespace {

constexpr char STORAGE_DEVICE[] = "Storage Device";

void firmwareKey(KeyWriter& key, std::string const& classId) {
    key.text("InstanceID", "QZT:" + classId);
}

PropertyWriter& classify(PropertyWriter& property, char const* caption) {
    return property.uint16s("Classifications", {CLASSIFICATION_FIRMWARE})
        .texts("ClassificationDescriptions", {caption});
}

PropertyWriter& statusOk(PropertyWriter& property, std::string const& name) {
    return property.operationalStatus({OPSTATUS_OK}, {name + " Status: OK"}).uint16("HealthState", HEALTH_OK);
}

void identity(PropertyWriter& property, std::string const& model, char const* category) {
    property.texts("IdentityInfoType", {"CIM:SoftwareFamily", "QZT:SoftwareCategory"})
        .texts("IdentityInfoValue", {"QZT:" + model, category});
}

/// A carrier that is no longer authenticated has the revision -1.
void carrierVersion(PropertyWriter& property, int32_t revision) {
    int32_t const known = std::max(revision, 0);
    property.uint16("MajorVersion", known).text("VersionString", std::to_string(known));
}

}  // namespace

void TRV_KQFirmware::keys(KeyWriter& key) {
    firmwareKey(key, classId(std::to_string(getControllerNumber())));
}

void TRV_KQFirmware::properties(PropertyWriter& property) {
    constexpr char const* caption = "Array Controller Firmware";
    auto const data = lastData();
    property.keys()
        .text({"Caption", "Name", "Description"}, caption)
        .boolean("IsEntity", true)
        .text("Manufacturer", data->getManufacturer());
    classify(property, caption);
    statusOk(property, "Array Firmware")
        .version(data->getFWVersion())
        .text("ElementName", data->getModel())
        .texts("TargetTypes", {data->getModel()});
    identity(property, data->getModel(), "Storage Controller");
}

void TRV_KQEnclosureFirmware::keys(KeyWriter& key) {
    firmwareKey(key, classId(enclosureKey()));
}

void TRV_KQEnclosureFirmware::properties(PropertyWriter& property) {
    constexpr char const* caption = "Storage Enclosure Processor Firmware";
    auto const enclosure = lastEnclosure();
    property.keys()
        .text({"Caption", "Name", "Description"}, caption)
        .text("Manufacturer", unlessEmpty(enclosure->getManufacturer()));
    classify(property, caption).version(unlessEmpty(enclosure->getFWVersion())).boolean("IsEntity", true);
    if (std::string const& model = enclosure->getModel(); !model.empty()) {
        property.text("ElementName", model).texts("TargetTypes", {model});
        identity(property, model, STORAGE_DEVICE);
    }
}

void DiskFirmware::keys(KeyWriter& key) {
    firmwareKey(key, classId(removeWhitespace(getSerialNumber())));
}

void DiskFirmware::properties(PropertyWriter& property) {
    auto const disk = lastDisk(MISS_BY_SERIAL_NUMBER);
    property.keys()
        .text({"Caption", "ElementName", "Name", "Description"}, _caption)
        .boolean("IsEntity", true)
        .text("Manufacturer", unlessEmpty(disk->getManufacturer()));
    classify(property, _caption);
    statusOk(property, _caption);
    version(property, *disk);
    property.texts("TargetTypes", {disk->getModel()});
    if (!disk->getModel().empty()) {
        identity(property, disk->getModel(), STORAGE_DEVICE);
    }
}

void TRV_KQDiskDriveFirmware::version(PropertyWriter& property, KavrelPhysicalDisk const& disk) const {
    property.version(unlessEmpty(disk.getFirmWareRevision()));
}

void TRV_KQGlimDriveCarrierAppFirmware::version(PropertyWriter& property,
                                                KavrelPhysicalDisk const& disk) const {
    carrierVersion(property, disk.getGlimCarrierAppFWRev());
}

void TRV_KQGlimDriveCarrierBootldrFirmware::version(PropertyWriter& property,
                                                    KavrelPhysicalDisk const& disk) const {
    carrierVersion(property, disk.getGlimCarrierBootLoaderFWRev());
}

}  // namespace TRV
