/*
 * Publishes one firmware image and, in the association to the server, whether it is the one in
 * use. Health and status are constants; the rest comes from the data object given for that image.
 */
#include "TRV_SystemFirmware.h"

#include "ProviderFramework/util/CimValues.h"

namespace TRV {

using Data = SFWMRADataObject;

// The second image gets "QZT:TRV_SystemFirmware:2".
void TRV_SystemFirmware::keys(KeyWriter& key) {
    key.text("InstanceID", "QZT:TRV_SystemFirmware:" + std::to_string(_number));
}

// The version text is split into numbers: "2011" gives MajorVersion 2011 and no MinorVersion,
// "2x.1" gives no MajorVersion.
void TRV_SystemFirmware::properties(PropertyWriter& property) {
    property.keys()
        .uint16("HealthState", HEALTH_OK)
        .text("Manufacturer", "Orvane")
        .boolean("IsEntity", true)
        .uint16s("Classifications", {CLASSIFICATION_BIOS})
        .texts("ClassificationDescriptions", {"System Firmware"})
        .operationalStatus({2}, {"System Firmware Status: OK"})
        .text("Caption", ask(_data, &Data::getSFWCaption))
        .text({"Name", "ElementName", "Description"}, ask(_data, &Data::getSFWElementName))
        .version(ask(_data, &Data::getSFWVersion));
    // Value and type belong together by position, so both lists are written or neither.
    if (auto const identity = ask(_data, &Data::getSFWIdentityInfo)) {
        property.texts("IdentityInfoValue", {*identity}).texts("IdentityInfoType", {"CIM:SoftwareFamily"});
    }
    property.dateTime("ReleaseDate", ask(_data, &Data::getSFWReleaseDate));
}

// The active image reports {6, 2}, another {6, 4}.
void TRV_SystemElementFirmwareIdentity::extras(PropertyWriter& property) {
    property.uint16("UpgradeCondition", 3)
        .uint16s("ElementSoftwareStatus",
                 {SOFTWARE_INSTALLED, _isActive ? SOFTWARE_CURRENT : SOFTWARE_FALLBACK});
}

}  // namespace TRV
