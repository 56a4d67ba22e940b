/*
 * Defines the fan events and the source they concern, from which makeFanAlert() builds one alert.
 */
#pragma once

#include <cstdint>
#include <string>

#include "FanMRA/FanMRA.h"
#include "ProviderFramework/alerts/AlertSender.h"

namespace TRV {

extern AlertClass const FAN_ALERTS;

// The values are passed on in the alert, so keep them as they are, with the gap at 7.
enum FanEvent {
    EVENT_FAN_REMOVED = 1,
    EVENT_FAN_INSERTED = 2,
    EVENT_FAN_FAILED = 3,
    EVENT_FAN_REPAIRED = 4,
    EVENT_REDUNDANCY_REDUCED = 5,
    EVENT_REDUNDANCY_LOST = 6,
    EVENT_REDUNDANCY_RESTORED = 8,
    EVENT_FAN_DEGRADED = 9,
    EVENT_REDUNDANCY_SET_FAILED = 10
};

/// What an alert tells of: a fan or a redundancy set.
struct FanAlertSource {
    int32_t index;
    std::string path;
    fanTypeEnum fanType = FAN_CHASSIS;
    // Decides the trap for a failure and withholds the alert for a repair.
    bool inRedundancyGroup = true;
};

Alert makeFanAlert(FanEvent event, FanAlertSource const& source);

}  // namespace TRV
