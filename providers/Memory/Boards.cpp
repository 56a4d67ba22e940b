#include "Boards.h"

#include "ManagedResourceAdapters/MemoryMRA/MemoryMRA.h"
#include "ProviderFramework/util/LocationLists.h"

namespace TRV {

std::string TRV_MemoryBoard::buildName() const {
    return !location() && _instanceId == 0 ? onProcessor("Physical Memory System Mainboard")
                                           : title("Physical Memory ", "Physical Memory Board");
}

void TRV_MemoryBoard::properties(PropertyWriter& property) {
    property.keys()
        .text({"Name", "Caption", "ElementName", "Description"}, buildName())
        .texts("VendorCompatibilityStrings", {"QZT:MemoryBoard"})
        .boolean("HostingBoard", ask(_data, &BoardData::getHostingBoard).value_or(false))
        .uint16("Locked", ask(_data, &BoardData::getLocked).value_or(1))
        .sint32("NumberOfSockets", ask(_data, &BoardData::getNumberOfSockets))
        .uint16("RemovalConditions",
                ask(_data, &BoardData::getRemovalConditions).value_or(removalConditions::Unknown))
        .uint16("PackageType", ask(_data, &BoardData::getPackageType).value_or(packageType::Unknown))
        .sint32("TotalMemory", ask(_data, &BoardData::getTotalMemory).value_or(-1))
        .sint32("AvailableMemory", ask(_data, &BoardData::getAvailableMemory).value_or(-1));
    Condition::of(_data).write(property, _logger, "MemoryBoardMRADataObject");
}

void TRV_MemoryBoardSlot::properties(PropertyWriter& property) {
    auto const number = ask(_data, &BoardData::getNumber);
    std::string const name = buildName();

    property.keys({"CreationClassName"})
        .uint16("Number", number.value_or(0))
        .keys({"Tag"})
        .text({"Name", "Caption", "ElementName", "Description"}, name);
    if (!number) {
        property.uint16s("ConnectorType", {CONNECTOR_OTHER}).text("OtherTypeDescription", name);
    }
    property.uint16("ConnectorLayout", ask(_data, &BoardData::getConnectorLayout).value_or(CONNECTOR_OTHER))
        .uint16("ConnectorGender", CONNECTOR_FEMALE)
        .text("ConnectorDescription", name)
        .boolean("SupportsHotPlug", false)
        .text("OtherIdentifyingInfo", name);
    Condition::ofSlot(_data).write(property, _logger, "MemoryMRAMemBoardSlotObject");
}

void TRV_MemoryBoardSlotLocation::properties(PropertyWriter& property) {
    constexpr uint16_t OF_BOARD = 9;
    constexpr uint16_t OF_PROCESSOR = 13;
    locationProperties(property, "Memory Board Slot Location ",
                       gMem_UseProcessorNumbers() != 0 ? OF_PROCESSOR : OF_BOARD);
    property.location(
        getLocationLists(_logger, slotLocation(), LOCATION_LISTS_INDEXED, LOCATION_LISTS_INDEXED_LOWER));
}

}  // namespace TRV
