/*
 * Describes one processor as two physical things, the package and the place it sits in, both from
 * the same data object. The location links them: it is part of the package's Tag, and the socket
 * is keyed by it. In both classes keys writes what identifies the instance and properties the
 * rest.
 */
#include "Chips.h"

#include "ProviderFramework/util/CimValues.h"
#include "ProviderFramework/util/LocationLists.h"

namespace TRV {

using Data = CPUMRADataObject;

void TRV_ProcessorChip::keys(KeyWriter& key) {
    // A missing name becomes empty text while the blanks and brackets stay, so a Tag can still be
    // built.
    key.creationClass().text("Tag", get(&Data::getManufacturer).value_or("") + " " +
                                        get(&Data::getFamilyDescription).value_or("") + " (" +
                                        locationText() + ")");
}

void TRV_ProcessorChip::properties(PropertyWriter& property) {
    // Model 6 with stepping 2 makes Version "Model 6 Stepping 2"; with both missing it is "Model 0
    // Stepping 0".
    std::string const model = "Model " + get<std::string>(&Data::getModel).value_or("0");
    std::string const stepping = "Stepping " + get<std::string>(&Data::getStepping).value_or("0");

    property.text({"Caption", "Name", "ElementName"}, title());
    writeStatus(property);
    property.keys({"Tag"})
        .text("Manufacturer", get(&Data::getManufacturer))
        .text("Description", description())
        .text("Model", model)
        .text("Version", model + " " + stepping)
        .text("ProcessorChipRevision", stepping)
        .text("FirmwareRevision", get(&Data::getFirmwareVersion))
        .keys({"CreationClassName"})
        .boolean("PoweredOn", status() == OPSTATUS_OK)
        .boolean("CanBeFRUed", true)
        .uint16("RemovalConditions", REMOVABLE_WHEN_OFF);
}

// Takes the lists by value because it may reorder them. Texts A and B with the codes 7 and 0 give
// "B:A", with 7 and 3 "A:B". No texts give an empty string.
std::string joinPosition(LocationLists lists) {
    // Both sizes are tested before index 1 is read, since nothing here makes the two lists equally
    // long.
    if (lists.texts.size() >= 2 && lists.codes.size() >= 2 && lists.codes[1] == 0) {
        std::swap(lists.texts[0], lists.texts[1]);
    }
    std::string position;
    char const* separator = "";
    for (std::string const& text : lists.texts) {
        position += separator + text;
        separator = ":";
    }
    return position;
}

std::string TRV_ProcessorLocation::_buildPhysicalPosition() const {
    // Asks for the location directly, because location() would hide a missing one behind
    // BMC_physloc_NULL. Without a location the processor number is the position.
    auto const place = get<physloc_t>(&Data::getPhysLoc);
    if (!place) {
        return std::to_string(number());
    }
    // The path must not fail: it is made of whatever the lists hold.
    LocationLists lists;
    TRVPhysloc::createLocationInfoVectors(*place, &lists.texts, &lists.codes);
    return joinPosition(std::move(lists));
}

void TRV_ProcessorLocation::keys(KeyWriter& key) {
    key.text("Name", uniqueId(location(), static_cast<int>(number())))
        .text("PhysicalPosition", _buildPhysicalPosition());
}

void TRV_ProcessorLocation::properties(PropertyWriter& property) {
    property.keys()
        .text({"Caption", "ElementName"}, title())
        .text("ElementLocationTag", locationText())
        .uint16("ElementLocationTagDesc", 14)
        .text("Description", description())
        .location(getLocationLists(_logger, location()));
}

}  // namespace TRV
