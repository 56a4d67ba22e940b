#pragma once

#include <cstdint>
#include <string>

#include "ProviderFramework/alerts/AlertSender.h"

namespace TRV {

extern AlertClass const POWER_ALERTS;

enum PowerEvent {
    EVENT_SUPPLY_REMOVED = 1,
    EVENT_SUPPLY_INSERTED = 2,
    EVENT_SUPPLY_FAILED = 3,
    EVENT_SUPPLY_REPAIRED = 4,
    EVENT_POWER_REDUNDANCY_REDUCED = 5,
    EVENT_POWER_REDUNDANCY_LOST = 6,
    EVENT_POWER_REDUNDANCY_RESTORED = 8,
    EVENT_SUPPLY_INPUT_LOST = 9,
    EVENT_SUPPLY_DEGRADED = 20,
    EVENT_POWER_REDUNDANCY_SET_FAILED = 21,
    EVENT_POWER_POLICY_CHANGED = 201
};

/// What an alert tells of: a supply, or a redundancy set, which has no more than a number and a path.
struct PowerAlertSource {
    int32_t number;
    std::string path;
    std::string serialNumber = {};
    std::string partNumber = {};
};

Alert makePowerAlert(Logger& logger, int event, PowerAlertSource const& source);

}  // namespace TRV
