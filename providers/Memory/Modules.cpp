/*
 * Writes the properties of a DIMM, of its socket and of the socket's location. All three read the
 * same kind of data object, but the DIMM reports the health of the module and the socket that of
 * the slot. Values that can't be read mostly get a stand-by text or 0.
 */
#include "Modules.h"

#include "ProviderFramework/util/LocationLists.h"

namespace TRV {

void TRV_MemoryModule::properties(PropertyWriter& property) {
    constexpr uint16_t DIMM = 8;
    constexpr char const* UNAVAILABLE = "unavailable";

    property.keys()
        .text({"Name", "Caption", "Description", "ElementName"}, buildName())
        .uint16("FormFactor", DIMM);
    // Speed and MaxMemorySpeed exclude each other: the one not in use is 0, and IsSpeedInMhz tells
    // which one counts. The maximum in megahertz is preferred; getSpeed() is asked when there is
    // none.
    if (auto const megahertz = ask(_data, &ModuleData::getMaxMemSpeed)) {
        property.uint32("MaxMemorySpeed", megahertz).boolean("IsSpeedInMhz", true).uint32("Speed", 0);
    } else {
        property.uint32("Speed", ask(_data, &ModuleData::getSpeed).value_or(0))
            .boolean("IsSpeedInMhz", false)
            .uint32("MaxMemorySpeed", 0);
    }
    // Model and SKU are not asked for at all and are the same for each module. The shift turns the
    // capacity from megabytes into bytes: 1024 becomes 1073741824.
    property.text("BankLabel", ask(_data, &ModuleData::getBankLabel).value_or(UNAVAILABLE))
        .text("Model", UNAVAILABLE)
        .text("SerialNumber", ask(_data, &ModuleData::getSerialNumber).value_or(UNAVAILABLE))
        .text("PartNumber", ask(_data, &ModuleData::getPartNumber).value_or(UNAVAILABLE))
        .text("Manufacturer", ask(_data, &ModuleData::getManufacturer).value_or(UNAVAILABLE))
        .uint32("InterleavePosition", ask(_data, &ModuleData::getInterleavePosition))
        .uint32("PositionInRow", ask(_data, &ModuleData::getPositionInRow))
        .text("SKU", UNAVAILABLE)
        .uint64("Capacity", ask(_data, &ModuleData::getCapacity).value_or(0) << 20)
        .uint16("DataWidth", ask(_data, &ModuleData::getDataWidth).value_or(0))
        .uint16("TotalWidth", ask(_data, &ModuleData::getTotalWidth).value_or(0))
        .uint16("RemovalConditions",
                ask(_data, &ModuleData::getRemovalConditions).value_or(removalConditions::Unknown))
        .uint8s("Spd", ask(_data, &ModuleData::getSpd))
        .uint16("MemoryType", ask(_data, &ModuleData::getMemoryType).value_or(0));
    Condition::of(_data).write(property, _logger);
}

void TRV_MemoryModuleSlot::properties(PropertyWriter& property) {
    std::string const name = buildName();
    property.keys()
        .text({"Name", "Caption", "ElementName", "Description"}, name)
        .uint16("Number", ask(_data, &ModuleData::getSocketNumber))
        .uint16("ConnectorGender", CONNECTOR_FEMALE)
        .uint16("ConnectorLayout", CONNECTOR_OTHER)
        .text("ConnectorDescription", name);
    // The health of the slot, which is read apart from that of the module in it.
    Condition::ofSlot(_data).write(property, _logger);
}

void TRV_MemoryModuleSlotLocation::properties(PropertyWriter& property) {
    constexpr uint16_t OF_SOCKET = 8;
    // Names and position come from the slot's location, so they don't depend on the module's own.
    locationProperties(property, "Memory Module Socket Location ", OF_SOCKET);
    property.location(getLocationLists(_logger, slotLocation()));
}

}  // namespace TRV
