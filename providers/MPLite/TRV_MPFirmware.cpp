#include "TRV_MPFirmware.h"

#include "ProviderFramework/util/CimValues.h"

namespace TRV {

void TRV_MPFirmware::keys(KeyWriter& key) {
    key.text("InstanceID", id());
}

void TRV_MPFirmware::properties(PropertyWriter& property) {
    std::string const title = "Management Processor Firmware";
    std::string family;
    _data.getMPFirmwareFamily(family);

    property.text("Caption", title)
        .text("Description", "Orvane " + title)
        .text("ElementName", family)
        .text("Name", productName())
        .uint16("HealthState", MP_STATUS_OK.healthState)
        .keys()
        .text("Manufacturer", "Orvanetics")
        .texts("IdentityInfoValue", {"QZT:" + family})
        .texts("IdentityInfoType", {"CIM:SoftwareFamily"})
        .operationalStatus({OPSTATUS_OK}, {title + " Status: OK"});
    if (_adapter.getUpdatedMPFW(&_data) == 0) {
        property.version(ask(_data, &MPMRADataObject::getMPFWVer))
            .dateTime("ReleaseDate", ask(_data, &MPMRADataObject::getMPDate));
    }
    property.uint16s("Classifications", {CLASSIFICATION_FIRMWARE})
        .texts("ClassificationDescriptions", {"Orvane " + title});
}

}  // namespace TRV
