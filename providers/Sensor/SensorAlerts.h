#pragma once

#include <string>

#include "ProviderFramework/alerts/AlertSender.h"

namespace TRV {

extern AlertClass const SENSOR_ALERTS;

enum SensorEvent { EVENT_TEMPERATURE_EXCEEDED = 1, EVENT_TEMPERATURE_NORMAL = 2 };

/// The sensor that an alert tells of.
struct SensorAlertSource {
    int index;  // from 0
    std::string label;
    std::string path;
    int status;  // the new one, which alone chooses the trap
    int location;
    float upperCritical;
    float upperFatal;
};

Alert makeSensorAlert(SensorEvent event, SensorAlertSource const& source);

}  // namespace TRV
