#include "TRV_SystemFirmware.h"

namespace TRV {

using Data = SFWMRADataObject;

void TRV_SystemFirmware::keys(KeyWriter& key) {
    key.text("InstanceID", "QZT:TRV_SystemFirmware:" + std::to_string(_number));
}

void TRV_SystemFirmware::properties(PropertyWriter& property) {
    property.keys()
        .uint16("HealthState", 5)
        .text("Manufacturer", "Orvane")
        .boolean("IsEntity", true)
        .uint16s("Classifications", {11})
        .texts("ClassificationDescriptions", {"System Firmware"})
        .operationalStatus({2}, {"System Firmware Status: OK"})
        .text("Caption", ask(_data, &Data::getSFWCaption))
        .text({"Name", "ElementName", "Description"}, ask(_data, &Data::getSFWElementName))
        .version(ask(_data, &Data::getSFWVersion));
    if (auto const identity = ask(_data, &Data::getSFWIdentityInfo)) {
        property.texts("IdentityInfoValue", {*identity}).texts("IdentityInfoType", {"CIM:SoftwareFamily"});
    }
    property.dateTime("ReleaseDate", ask(_data, &Data::getSFWReleaseDate));
}

void TRV_SystemElementFirmwareIdentity::extras(PropertyWriter& property) {
    constexpr uint16_t INSTALLED = 6;
    constexpr uint16_t CURRENT = 2;
    constexpr uint16_t FALLBACK = 4;
    property.uint16("UpgradeCondition", 3)
        .uint16s("ElementSoftwareStatus", {INSTALLED, _isActive ? CURRENT : FALLBACK});
}

}  // namespace TRV
