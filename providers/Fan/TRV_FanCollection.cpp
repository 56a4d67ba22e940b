#include "TRV_FanCollection.h"

#include <algorithm>

#include "TRV_Fan.h"
#include "TRV_FanRedundancySet.h"

namespace TRV {

void TRV_FanCollection::manageDynamic(CmpiManagedInstanceCollection const& instances) {
    _logger.info("manageDynamic()");
    Status worst = Status::Ok;
    instances.each<TRV_Fan>([&](auto const& fan) { worst = std::max(worst, statusOf(*fan)); });
    _logger.info("status returned by worst fan in set: %d", static_cast<int>(worst));
    instances.each<TRV_FanRedundancySet>([&](auto const& set) {
        worst = std::max(worst, statusOf(*set));
        set->clearFirstRollup();
    });
    _status = worst;
}

TRV_FanCollection::Status TRV_FanCollection::statusOf(TRV_Fan const& fan) {
    bool const isInGroup = fan.getRedundancyGroupId() > 0;
    switch (fan.getStatus()) {
        case FAN_DEGRADED:
            return Status::Degraded;
        case FAN_FAILED:
            // The others of a group stand in; whether they still can, its redundancy set says.
            return isInGroup ? Status::Degraded : Status::Failed;
        case FAN_REMOVED:
            return isInGroup && fan.removedWhileFailed() ? Status::Degraded : Status::Ok;
        default:
            return Status::Ok;
    }
}

TRV_FanCollection::Status TRV_FanCollection::statusOf(TRV_FanRedundancySet const& set) {
    switch (set.getRedundancyState()) {
        case FAN_REDUNDANCY_REDUCED:
            return Status::Degraded;
        case FAN_REDUNDANCY_LOST:
            return set.firstRollup() || set.bootedNonRedundant() ? Status::Ok : Status::Degraded;
        case FAN_REDUNDANCY_FAILED:
            return Status::Failed;
        default:
            return Status::Ok;
    }
}

void TRV_FanCollection::keys(KeyWriter& key) {
    key.text("InstanceID", uniqueId(BMC_physloc_NULL, 1));
}

void TRV_FanCollection::properties(PropertyWriter& property) {
    uint16_t status = 2;
    std::string text = "Fans are operating properly";
    if (_status == Status::Degraded) {
        status = 3;
        text = "Fans are degraded";
    } else if (_status == Status::Failed) {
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
