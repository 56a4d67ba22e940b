#include "TRV_FanRedundancySet.h"

#include "FanAlerts.h"

namespace TRV {

TRV_FanRedundancySet::TRV_FanRedundancySet(Logger const& logger, int index,
                                           FanMRARedundancyDataObject const& data)
    : ManagedInstance(logger, "TRV_FanRedundancySet"), _index(index), _data(data) {
    if (ask(_data, &FanMRARedundancyDataObject::getFanRedundancyState) == FAN_REDUNDANCY_LOST) {
        _redundancyState = FAN_REDUNDANCY_LOST;
        _bootedNonRedundant = true;
    }
}

void TRV_FanRedundancySet::manageDynamic(AlertQueue const& alerts) {
    _logger.info("manageDynamic()");
    auto const state = ask(_data, &FanMRARedundancyDataObject::getFanRedundancyState);
    if (!state) {
        return;
    }
    _logger.info("old status %d", _redundancyState);
    _logger.info("new status %d", *state);
    _logger.info("_bootedNonRedundant start %d", _bootedNonRedundant);
    _isStateKnown = *state >= FAN_REDUNDANCY_FULL && *state <= FAN_REDUNDANCY_FAILED;
    if (_isStateKnown) {
        if (*state != FAN_REDUNDANCY_LOST) {
            _logger.info("setting bootedNonRedundant to false, no longer non-red");
            _bootedNonRedundant = false;
        } else if (_redundancyState != FAN_REDUNDANCY_LOST) {
            _logger.info("setting bootedNonRedundant to false, changed to non-redun");
            _bootedNonRedundant = false;
        }
        if (*state != _redundancyState) {
            reportChange(*state, alerts);
            _redundancyState = *state;
        }
    }
    _logger.info("_bootedNonRedundant end %d", _bootedNonRedundant);
}

void TRV_FanRedundancySet::reportChange(fanRedundancyStateEnum state, AlertQueue const& alerts) {
    if (state == FAN_REDUNDANCY_FAILED) {
        _logger.info("send redundancy set failed indication");
    }
    if (!alerts.isEnabled()) {
        return;
    }
    auto const report = [&](char const* text, FanEvent event) {
        _logger.info("Send fan redundancy %s indication.", text);
        alerts.add(makeFanAlert(event, {.index = _index, .path = getPath().str()}));
    };
    if (_redundancyState == FAN_REDUNDANCY_LOST && state != FAN_REDUNDANCY_FAILED) {
        report("restored", EVENT_REDUNDANCY_RESTORED);
    }
    if (state == FAN_REDUNDANCY_REDUCED) {
        report("reduced", EVENT_REDUNDANCY_REDUCED);
    }
    if (state == FAN_REDUNDANCY_LOST) {
        report("lost", EVENT_REDUNDANCY_LOST);
    }
    if (state == FAN_REDUNDANCY_FAILED) {
        report("set failed", EVENT_REDUNDANCY_SET_FAILED);
    }
}

int TRV_FanRedundancySet::groupId() const {
    return ask(_data, &FanMRARedundancyDataObject::getFanRedundancyGroupId).value_or(_index);
}

void TRV_FanRedundancySet::keys(KeyWriter& key) {
    key.text("InstanceID", uniqueId(BMC_physloc_NULL, groupId()));
}

void TRV_FanRedundancySet::properties(PropertyWriter& property) {
    constexpr uint16_t N_PLUS_1 = 3;
    std::string const title = "Cooling Redundancy Set " + std::to_string(groupId());

    property.keys()
        .text({"Caption", "ElementName"}, title)
        .text("Description",
              title + " is a collection of fault tolerant fans that provide redundant cooling.")
        .uint32("MinNumberNeeded",
                ask(_data, &FanMRARedundancyDataObject::getFanMinRequiredForRedundancyToRun))
        .uint32("MaxNumberSupported",
                ask(_data, &FanMRARedundancyDataObject::getFanMaxSupportedForRedundancy))
        .uint16("LoadBalanceAlgorithm", 0)
        .uint16s("TypeOfSet", {N_PLUS_1})
        // The schema's states are the group's, with "unknown" and "other" in front.
        .uint16("RedundancyStatus", _isStateKnown ? _redundancyState + 1 : 0);
}

}  // namespace TRV
