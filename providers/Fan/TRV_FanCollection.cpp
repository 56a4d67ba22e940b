/*
 * Condenses the fans and redundancy sets into one status, the worst that one of them contributes.
 * manageDynamic() stores it and properties() translates it, so the fans and sets must have been
 * polled before.
 */
#include "TRV_FanCollection.h"

#include <algorithm>

#include "TRV_Fan.h"
#include "TRV_FanRedundancySet.h"

namespace TRV {

void TRV_FanCollection::manageDynamic(CmpiManagedInstanceCollection const& instances) {
    _logger.info("manageDynamic()");
    // std::max picks the worst only as long as the enumerators of CollectionStatus rise with
    // severity.
    CollectionStatus worst = CollectionStatus::Ok;
    instances.each<TRV_Fan>([&](auto const& fan) { worst = std::max(worst, statusOf(*fan)); });
    _logger.info("status returned by worst fan in set: %d", static_cast<int>(worst));
    instances.each<TRV_FanRedundancySet>([&](auto const& set) { worst = std::max(worst, set->rollUp()); });
    _status = worst;
}

// Group numbers of 0 and below count as no group. A failed fan makes the collection Failed on its
// own but only Degraded in a group; if that fan is then pulled, a group stays Degraded while a
// single fan no longer counts.
CollectionStatus TRV_FanCollection::statusOf(TRV_Fan const& fan) {
    bool const isInGroup = fan.getRedundancyGroupId() > 0;
    switch (fan.getStatus()) {
        case FAN_DEGRADED:
            return CollectionStatus::Degraded;
        case FAN_FAILED:
            // The others of a group stand in; whether they still can, its redundancy set says.
            return isInGroup ? CollectionStatus::Degraded : CollectionStatus::Failed;
        case FAN_REMOVED:
            return isInGroup && fan.removedWhileFailed() ? CollectionStatus::Degraded : CollectionStatus::Ok;
        // An unknown status counts as Ok here, although the fan itself shows it as unknown.
        default:
            return CollectionStatus::Ok;
    }
}

void TRV_FanCollection::keys(KeyWriter& key) {
    // There is one collection per provider, so a fixed number will do.
    key.text("InstanceID", uniqueId(BMC_physloc_NULL, 1));
}

void TRV_FanCollection::properties(PropertyWriter& property) {
    uint16_t status = 2;
    std::string text = "Fans are operating properly";
    if (_status == CollectionStatus::Degraded) {
        status = 3;
        text = "Fans are degraded";
    } else if (_status == CollectionStatus::Failed) {
        status = 6;
        text = "Fans have failed";
    }
    property.keys()
        .text({"Caption", "ElementName"}, "Cooling Collection")
        .uint16s("GroupOperationalStatus", {status})
        .texts("GroupStatusDescriptions", {text})
        .text("Description",
              "This is a collection of all devices including fans that provide cooling. " + text);
}

}  // namespace TRV
