/*
 * Follows the redundancy state of a group from poll to poll and turns its changes into log lines,
 * alerts and a collection status. manageDynamic() reads the state through the subclass, compares
 * it with the stored one and has reportChange() tell the difference before it stores the new one.
 * rollUp() and describe() answer from what the last poll left and don't read the group again.
 */
#include "ProviderFramework/provider/RedundancySet.h"

#include <utility>

namespace TRV {

// Only LOST is taken over from the start state. A group that starts as REDUCED is kept as FULL, so
// the first poll that reads 2 reports the reduction.
RedundancySet::RedundancySet(Logger const& logger, RedundancySetClass const& setClass,
                             std::optional<int32_t> startState)
    : ManagedInstance(logger, setClass.name),
      _class(setClass),
      _redundancyState(startState == LOST ? LOST : FULL),
      _bootedNonRedundant(startState == LOST) {}

void RedundancySet::manageDynamic(AlertQueue const& alerts) {
    _logger.info("manageDynamic()");
    auto const reading = readState();
    if (!reading) {
        return;
    }
    State const state{*reading};
    _logger.info("old status %d", _redundancyState);
    _logger.info("new status %d", state);
    _logger.info("%s %d", _class.startLine, _bootedNonRedundant);
    // An unknown state leaves the last known one in place: of the readings 3, 0, 3 the last sends
    // nothing.
    _isStateKnown = state >= FULL && state <= FAILED;
    if (_isStateKnown) {
        if (state != LOST) {
            _logger.info("setting bootedNonRedundant to false, no longer non-red");
            _bootedNonRedundant = false;
        } else if (_redundancyState != LOST) {
            _logger.info("setting bootedNonRedundant to false, changed to non-redun");
            _bootedNonRedundant = false;
        }
        if (state != _redundancyState) {
            reportChange(state, alerts);
            // Stored after the report, which needs the old state, and also while alerts are
            // disabled, so that a change from that time isn't sent later.
            _redundancyState = state;
        }
    }
    _logger.info("%s %d", _class.endLine, _bootedNonRedundant);
}

void RedundancySet::reportChange(State state, AlertQueue const& alerts) {
    if (state == FAILED) {
        _logger.info("%s", _class.failedLine);
    }
    if (!alerts.isEnabled()) {
        return;
    }
    auto const report = [&](char const* text, int event) {
        _logger.info("Send %s redundancy %s indication.", _class.subject, text);
        alerts.add(makeAlert(event));
    };
    // From LOST to REDUCED two alerts go out, restored and then reduced; from REDUCED to FULL none
    // does.
    if (_redundancyState == LOST && state != FAILED) {
        report("restored", _class.events.restored);
    }
    if (state == REDUCED) {
        report("reduced", _class.events.reduced);
    }
    if (state == LOST) {
        report("lost", _class.events.lost);
    }
    if (state == FAILED) {
        report("set failed", _class.events.failed);
    }
}

CollectionStatus RedundancySet::rollUp() {
    // Used up by the first call in whatever state: a set that is LOST then counts as Ok once, and
    // later as Degraded unless it booted that way.
    bool const isFirst = std::exchange(_firstRollup, false);
    switch (_redundancyState) {
        case REDUCED:
            return CollectionStatus::Degraded;
        case LOST:
            return isFirst || _bootedNonRedundant ? CollectionStatus::Ok : CollectionStatus::Degraded;
        case FAILED:
            return CollectionStatus::Failed;
        default:
            return CollectionStatus::Ok;
    }
}

void RedundancySet::describe(PropertyWriter& property, std::string const& title, char const* description,
                             std::optional<int> minNeeded, std::optional<int> maxSupported) const {
    constexpr uint16_t N_PLUS_1 = 3;
    property.keys()
        .text({"Caption", "ElementName"}, title)
        .text("Description", title + description)
        .uint32("MinNumberNeeded", minNeeded)
        .uint32("MaxNumberSupported", maxSupported)
        .uint16("LoadBalanceAlgorithm", 0)
        .uint16s("TypeOfSet", {N_PLUS_1})
        // The schema's states are the group's, with "unknown" and "other" in front.
        .uint16("RedundancyStatus", _isStateKnown ? _redundancyState + 1 : 0);
}

}  // namespace TRV
