#include "TRV_PowerCollection.h"

namespace TRV {

namespace {

CollectionStatus statusOf(TRV_PowerSupply const& supply, bool isInGroup) {
    switch (supply.getStatus()) {
        case PS_DEGRADED:
            return CollectionStatus::Degraded;
        case PS_FAILED:
        case PS_INPUT_LOST:
            // The others of a group stand in; whether they still can, its redundancy set says.
            return isInGroup ? CollectionStatus::Degraded : CollectionStatus::Failed;
        case PS_NOT_PRESENT:
            return isInGroup && supply.getFailedWhenRemoved() ? CollectionStatus::Degraded
                                                              : CollectionStatus::Ok;
        default:
            return CollectionStatus::Ok;
    }
}

struct GroupStatus {
    uint16_t code;
    char const* text;
};

GroupStatus groupStatusOf(CollectionStatus status) {
    switch (status) {
        case CollectionStatus::Ok:
            return {2, "Power supplies are operating properly"};
        case CollectionStatus::Degraded:
            return {3, "Power supplies are degraded"};
        case CollectionStatus::Failed:
            return {6, "Power supplies have failed"};
    }
    return {0, "Unknown status for power supplies"};
}

}  // namespace

void TRV_PowerCollection::manageDynamic(CmpiManagedInstanceCollection const& instances, bool policyChanged) {
    _logger.info("manageDynamic()");
    _logger.info("current collection status: %d", static_cast<int>(_status));
    _status = CollectionStatus::Ok;
    instances.each<TRV_PowerSupply>([&](auto const& supply) { fold(*supply); });
    instances.each<TRV_PowerRedundancySet>([&](auto const& set) { fold(*set); });
    if (policyChanged) {
        _logger.info("setting policy changed flag");
        _policyChanged = true;
    }
    _logger.info("new collection status: %d", static_cast<int>(_status));
}

void TRV_PowerCollection::fold(TRV_PowerSupply const& supply) {
    _logger.info("this powerSupply->_included is: %d", supply.isIncluded());
    if (!supply.isIncluded()) {
        return;
    }
    bool const isInGroup = supply.getRedundancyGroupId() != TRV_PowerSupply::NO_GROUP;
    raise(statusOf(supply, isInGroup));
    if (isInGroup) {
        _logger.info("status returned by worst power in set: %d", static_cast<int>(_status));
    }
}

void TRV_PowerCollection::fold(TRV_PowerRedundancySet& set) {
    if (!set.isIncluded()) {
        return;
    }
    _logger.info("firststate: %d", set.firstRollup());
    _logger.info("bootedNonRedundant: %d", set.bootedNonRedundant());
    raise(set.rollUp());
    _logger.info("redundancystate: %d", set.getRedundancyState());
    _logger.info("status returned by worst redun: %d", static_cast<int>(_status));
}

void TRV_PowerCollection::raise(CollectionStatus status) {
    if (status > _status) {
        // The members' own alerts tell of it: the collection has none.
        _logger.info("send collection state change indication");
        _status = status;
    }
}

void TRV_PowerCollection::keys(KeyWriter& key) {
    key.text("InstanceID", "QZT:TRV_PowerCollection:1");
}

void TRV_PowerCollection::properties(PropertyWriter& property) {
    GroupStatus const status = groupStatusOf(_status);
    std::string const purpose =
        "This is a collection of all devices including power supplies that provide power.";

    property.keys()
        .text({"Caption", "ElementName"}, "Power Collection")
        .uint16s("GroupOperationalStatus", {status.code})
        .texts("GroupStatusDescriptions", {status.text})
        .text("Description", purpose + status.text);
}

}  // namespace TRV
