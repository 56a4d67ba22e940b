#include "elements/ControllerPackages.h"

#include "Naming.h"
#include "PhysicalLocation.h"
#include "ProviderFramework/util/CimValues.h"
#include "ProviderFramework/util/LocationLists.h"

namespace TRV {

namespace {

// Kinds of location, in ElementLocationTagDesc and LocationInfoDesc.
constexpr uint16_t LOCATION_BY_NUMBER = 3;

void serialNumberAndName(PropertyWriter& property, KavrelControllerData const& data) {
    std::string const serialNumber = data.getControllerSerialNumber();
    // The adapter makes one up for a controller that has none.
    if (serialNumber.find("NoSerialNum") == std::string::npos) {
        property.text("SerialNumber", serialNumber);
    }
    property.text("Name", serialNumber);
}

void makeAndModel(PropertyWriter& property, KavrelControllerData const& data) {
    property.text("Manufacturer", data.getManufacturer()).text("Model", data.getModel());
    describePackage(property, "Host Based RAID Controller")
        .uint16("RemovalConditions", REMOVAL_NOT_APPLICABLE);
}

PropertyWriter& describeLocation(PropertyWriter& property, KavrelControllerData const& data) {
    return property.keys()
        .text({"Caption", "Description", "ElementName"}, getControllerCaption(data))
        .text("ElementLocationTag", TRVPhysloc::physlocToHWLocation(data.getPhysloc()));
}

}  // namespace

void ControllerPackage::keys(KeyWriter& key) {
    key.creationClass().text("Tag", arraySystemName());
}

void TRV_KQPhysicalPackage::properties(PropertyWriter& property) {
    auto const data = lastData();
    property.keys().text("ElementName", getPlainControllerCaption(*data));
    serialNumberAndName(property, *data);
    makeAndModel(property, *data);
}

void TRV_KQArrayControllerPhysicalPackage::properties(PropertyWriter& property) {
    auto const data = lastData();
    serialNumberAndName(property.keys(), *data);
    property.text("ElementName", getPlainControllerCaption(*data));
    makeAndModel(property, *data);
}

void TRV_KQProduct::keys(KeyWriter& key) {
    auto const data = lastData();
    key.text("IdentifyingNumber", classId(std::to_string(getControllerNumber())))
        .text("Name", data->getModel())
        .text("Vendor", "Orvane")
        .text("Version", data->getFWVersion());
}

void TRV_KQProduct::properties(PropertyWriter& property) {
    property.text("ElementName", getPlainControllerCaption(*lastData())).keys();
}

void TRV_KQArraySystemLocation::keys(KeyWriter& key) {
    auto const data = lastData();
    int const position =
        physloc::isPCISlot(data->getPhysloc()) ? data->getPCISlotNumber() : getControllerNumber();
    key.text("Name", getControllerLocationName(*data, getControllerNumber()))
        .text("PhysicalPosition", std::to_string(position));
}

void TRV_KQArraySystemLocation::properties(PropertyWriter& property) {
    auto const data = lastData();
    physloc_t const location = data->getPhysloc();
    auto lists = getLocationLists(_logger, location, LOCATION_LISTS_INDEXED, LOCATION_LISTS_INDEXED_LOWER);
    if (!lists.texts.empty()) {
        lists.codes.at(0) = LOCATION_BY_NUMBER;
        if (!physloc::isPCISlot(location)) {
            lists.texts[0] = std::to_string(0);
        }
    }
    describeLocation(property, *data)
        .uint16("ElementLocationTagDesc",
                isPhyslocNull(location) ? LOCATION_BY_NUMBER : LOCATION_OF_CONTROLLER)
        .uint16s("LocationInfoDesc", lists.codes)
        .texts("LocationInformation", lists.texts);
}

void TRV_KQArrayControllerLocation::keys(KeyWriter& key) {
    auto const data = lastData();
    key.text("Name", getControllerLocationName(*data, getControllerNumber()))
        .text("PhysicalPosition", physloc::positionText(data->getPhysloc()));
}

void TRV_KQArrayControllerLocation::properties(PropertyWriter& property) {
    auto const data = lastData();
    describeLocation(property, *data)
        .uint16("ElementLocationTagDesc", LOCATION_OF_CONTROLLER)
        .location(getLocationLists(_logger, physloc::positionText(data->getPhysloc())));
}

}  // namespace TRV
