/*
 * Boils the statuses of the array systems down to one group status and publishes it with a
 * matching sentence. manageDynamic has to run for the published value to follow the arrays: it
 * stores the worst status found, and properties only reads what was stored. With no array systems
 * the group is OK.
 */
#include "elements/TRV_KQStorageSpecificCollection.h"

#include "TRV_KQArraySystem.h"

namespace TRV {

namespace {

/// An array of which nothing is known counts as failed.
operationalStatus groupStatusOf(int arrayStatus) {
    if (arrayStatus == OPSTATUS_OK) {
        return OPSTATUS_OK;
    }
    // Whatever is neither OK nor degraded ends as an error, so describe needs no more than three
    // cases.
    return arrayStatus == OPSTATUS_DEGRADED ? OPSTATUS_DEGRADED : OPSTATUS_ERROR;
}

char const* describe(operationalStatus status) {
    switch (status) {
        case OPSTATUS_OK:
            return "Storage Arrays are operating properly";
        case OPSTATUS_DEGRADED:
            return "One or more of the Array Controllers are not OK but not failed, "
                   "one or more of the Storage Enclosures are not OK but not failed, "
                   "one or more of the physical drives are not OK or "
                   "one or more of the logical drives are not OK but not failed";
        default:
            return "One or more of the Array Controllers have failed, "
                   "one or more of the Storage Enclosures have failed, "
                   "one or more of the logical drives have failed";
    }
}

}  // namespace

void TRV_KQStorageSpecificCollection::manageDynamic(
    bool indicationsEnabled, std::vector<std::shared_ptr<TRV_KQArraySystem>> const& arraySystems) {
    ArrayElement::manageDynamic(indicationsEnabled);
    // Starting from OK, a single degraded array among good ones is enough to make the group
    // degraded.
    operationalStatus worst = OPSTATUS_OK;
    for (auto const& arraySystem : arraySystems) {
        worst = updateWorst(worst, groupStatusOf(arraySystem->getArrayStatus()));
    }
    if (worst == _status) {
        return;
    }
    // The stored status starts as OK, so the first change is bound to lead away from OK and the
    // text can say "bad" without naming an old value.
    if (_firstChange) {
        _logger.info("Controller Operational Status bad, %d", worst);
        if (indicationsEnabled) {
            _logger.info("Send Controller Operational Status bad, %d", worst);
        }
    } else {
        _logger.info("Controller Operational Status change, Old: %d New: %d", _status, worst);
        if (indicationsEnabled) {
            _logger.info("Send Controller Operational Status change, Old: %d New: %d", _status, worst);
        }
    }
    _firstChange = false;
    _status = worst;
}

void TRV_KQStorageSpecificCollection::keys(KeyWriter& key) {
    key.text("InstanceID", classId("1"));
}

void TRV_KQStorageSpecificCollection::properties(PropertyWriter& property) {
    property.keys()
        .text({"Caption", "Description", "ElementName"}, "Storage Array Consolidated Status")
        .uint16s("GroupOperationalStatus", {static_cast<uint16_t>(_status)})
        .texts("GroupStatusDescriptions", {describe(_status)});
}

}  // namespace TRV
