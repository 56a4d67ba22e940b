/*
 * Describes the bay rather than the fan in it, so its health is constant and doesn't follow the
 * fan's status.
 */
#include "TRV_FanSlot.h"

namespace TRV {

void TRV_FanSlot::keys(KeyWriter& key) {
    key.creationClass().text("Tag", id());
}

void TRV_FanSlot::properties(PropertyWriter& property) {
    auto const location = ask(_data, &FanMRADataObject::getPhysLoc);

    // Without a readable location the slot goes by the number of its fan.
    property.keys({"CreationClassName"})
        .uint16("Number", location ? location->byte[2] : _number)
        .keys({"Tag"})
        .text({"Name", "Description", "Caption", "ElementName"}, title())
        .health({2, "Fan slot is operating properly", 5, "OK"})
        .uint16("ConnectorLayout", 6);
}

}  // namespace TRV
