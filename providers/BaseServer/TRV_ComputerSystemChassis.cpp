/*
 * Fills in the properties of the server's chassis from the data object copied at construction.
 * Health, status and power are constants here; identity, type and firmware-related values are
 * asked from the data, and what it can't tell is left out.
 */
#include "TRV_ComputerSystemChassis.h"

#include "ProviderFramework/util/CimValues.h"

namespace TRV {

using Data = ComputerSystemMRADataObject;

void TRV_ComputerSystemChassis::properties(PropertyWriter& property) {
    // Compared with an optional, so an unknown type counts as not rack mounted: 17 gives
    // RackMountable 1, all else 2.
    constexpr int RACK_MOUNT = 17;
    auto const product = ask(_data, &Data::getSystemProductName);
    // getChassisType exists for a number and for a text; the template arguments choose which one
    // is meant. The number is used here, the text for ChassisTypeDescription.
    auto const type = ask<Data, Data, int>(_data, &Data::getChassisType);
    // For properties that are arrays but have at most one value here. An empty text is treated
    // like a missing one: "V1" is published as {V1}, while "" leaves the property out.
    auto const addList = [&](char const* name, std::optional<std::string> const& text) {
        if (text && !text->empty()) {
            property.texts(name, {*text});
        }
    };

    // Without a product name ElementName falls back to the class name, but Name and Model are left
    // out.
    property.text({"Caption", "Description"}, "Physical Package for this system")
        .text("ElementName", product.value_or(CLASS_CHASSIS))
        .text("Name", product)
        .operationalStatus({2}, {"System is Functional"})
        .text("Status", "OK")
        .uint16("HealthState", HEALTH_OK)
        .keys({"Tag"})
        .text("UserTracking", ask(_data, &Data::getSystemAssetTag))
        .keys({"CreationClassName"})
        .text("Manufacturer", ask(_data, &Data::getManufacturer))
        .text("Model", product)
        .text("ProductID", ask(_data, &Data::getSystemProductID))
        .text("SerialNumber", ask(_data, &Data::getSystemSerialNumber));
    addList("VirtualSerialNumber", ask(_data, &Data::getSystemVirtualSerialNumber));
    addList("VirtualUUID", ask(_data, &Data::getSystemVirtualUUID));
    property.uint16("TPMModule", ask(_data, &Data::getTPMStatus))
        .text("Version", ask(_data, &Data::getSystemHWVersion))
        .boolean("PoweredOn", true)
        .uint16("RemovalConditions", REMOVAL_NOT_APPLICABLE)
        .uint16("PackageType", PACKAGE_CHASSIS)
        .uint16("ChassisPackageType", type)
        .text("ChassisTypeDescription", ask<Data, Data, std::string>(_data, &Data::getChassisType))
        .uint16("RackMountable", type == RACK_MOUNT ? 1 : 2);
}

}  // namespace TRV
