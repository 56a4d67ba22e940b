/*
 * Describes the place of a fan by position and printed label, both read anew from the fan's data
 * on each request. It stores no status of its own, so a poll merely asks whether the fan is there.
 */
#include "TRV_FanLocation.h"

#include "PhysicalLocation.h"
#include "ProviderFramework/util/LocationLists.h"

namespace TRV {

bool TRV_FanLocation::manageDynamic() const {
    _logger.info("manageDynamic()");
    return isPresent();
}

void TRV_FanLocation::keys(KeyWriter& key) {
    // An unreadable location falls back to BMC_physloc_NULL, for which the position reads
    // "Unknown".
    key.text("PhysicalPosition", physloc::positionText(location())).text("Name", id());
}

void TRV_FanLocation::properties(PropertyWriter& property) {
    property.keys()
        .text({"Caption", "ElementName"}, title())
        .text("ElementLocationTag", locationText())
        .uint16("ElementLocationTagDesc", 0)
        .text("Description", "The location of the fan " + fanName() + ". Please refer to fan position " +
                                 locationText() + " printed on the system.")
        .location(getLocationLists(_logger, location()));
}

}  // namespace TRV
