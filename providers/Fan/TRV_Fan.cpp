/*
 * Turns polled status into alerts, a time of last change and the properties of the cooling device.
 * manageDynamic() compares the new reading with _status, reports the difference and only then
 * stores it, so the order of its steps matters. Speeds and group numbers are not stored but read
 * afresh on each request.
 */
#include "TRV_Fan.h"

#include "FanAlerts.h"
#include "ProviderFramework/util/WholeNumber.h"

namespace TRV {

bool TRV_Fan::manageDynamic(AlertQueue const& alerts) {
    auto const status = pollStatus();
    // An unreadable status counts as no change: nothing is reported or stored, and the fan is
    // shown.
    if (!status) {
        return true;
    }
    // Needs the old _status, so it comes before the update. Failed then removed sets it; further
    // polls that find the fan still removed keep it, and a different status clears it.
    _removedWhileFailed = *status == FAN_REMOVED && (_removedWhileFailed || _status == FAN_FAILED);
    if (*status != _status) {
        reportChange(*status, alerts);
        // Stored even when alerts are disabled, so a change from that time isn't reported later.
        _status = *status;
        _lastStateChange = time(nullptr);
    }
    _firstPoll = false;
    return _status != FAN_REMOVED;
}

void TRV_Fan::reportChange(fanStatusEnum status, AlertQueue const& alerts) {
    if (!alerts.isEnabled()) {
        return;
    }
    FanAlertSource const source = {
        .index = _number,
        .path = getPath().str(),
        .fanType = ask(_data, &FanMRADataObject::getFanType).value_or(FAN_CHASSIS),
        .inRedundancyGroup = ask(_data, &FanMRADataObject::getFanRedundancyGroupId).has_value(),
    };
    auto const report = [&](char const* text, FanEvent event) {
        _logger.info("Send fan %s indication", text);
        alerts.add(makeFanAlert(event, source));
    };
    // _status starts as FAN_OK, so a bay that is empty at the first poll looks like a removal;
    // _firstPoll keeps that quiet.
    if (status == FAN_REMOVED && !_firstPoll) {
        report("removed", EVENT_FAN_REMOVED);
    }
    // Not exclusive with the checks below: a failed fan put into an empty bay is reported as
    // inserted and then as failed.
    if (_status == FAN_REMOVED) {
        report("inserted", EVENT_FAN_INSERTED);
    }
    if (status == FAN_FAILED) {
        report("failed", EVENT_FAN_FAILED);
    }
    if (status == FAN_DEGRADED) {
        report("degraded", EVENT_FAN_DEGRADED);
    }
    // A working fan that follows a removed one is new, not repaired. Coming from an unknown status
    // does count as repaired.
    if (status == FAN_OK && _status != FAN_REMOVED) {
        report("repaired", EVENT_FAN_REPAIRED);
    }
}

int TRV_Fan::getRedundancyGroupId() const {
    return ask(_data, &FanMRADataObject::getFanRedundancyGroupId).value_or(0);
}

bool TRV_Fan::isInGroup(int group) const {
    constexpr int NO_GROUP = -1;
    return ask(_data, &FanMRADataObject::getFanRedundancyGroupId).value_or(NO_GROUP) == group;
}

void TRV_Fan::keys(KeyWriter& key) {
    key.creationClass().system().text("DeviceID", id());
}

void TRV_Fan::properties(PropertyWriter& property) {
    constexpr uint16_t ROTATIONS_PER_MINUTE = 0;
    constexpr uint16_t PERCENT = 1;
    auto const speed = ask(_data, &FanMRADataObject::getFanSpeed);
    auto const percent = wholeNumber(ask(_data, &FanMRADataObject::getFanPercentSpeed));

    property.keys({"DeviceID", "CreationClassName", "SystemCreationClassName", "SystemName"})
        .text({"Name", "Caption", "ElementName"}, title())
        .boolean("ActiveCooling", true)
        .enabledState()
        .uint16("FanType", fanType())
        .health(health())
        .text("Description", description())
        .lastStateChange(_lastStateChange)
        .boolean("VariableSpeed", ask(_data, &FanMRADataObject::fanSupportsVariableSpeed))
        .uint64("DesiredSpeed", speed);
    // The percentage wins here, whereas TRV_FanSpeedSensor prefers the rotations. With neither,
    // both properties are left out.
    if (percent) {
        property.uint64("CurrentSpeed", percent).uint16("CurrentSpeedUnits", PERCENT);
    } else if (speed) {
        property.uint64("CurrentSpeed", speed).uint16("CurrentSpeedUnits", ROTATIONS_PER_MINUTE);
    }
}

}  // namespace TRV
