#pragma once

#include "ProviderFramework/util/OperationalStatus.h"

namespace TRV {

/// The adapter's codes that have a meaning here; it may give others. The higher one counts as the worse.
enum SensorStatus : int { SENSOR_NO_STATUS = 0, SENSOR_NORMAL = 1, SENSOR_DEGRADED = 4, SENSOR_FAILED = 5 };

constexpr operationalStatus sensorStatusToOpStatus(int status) {
    constexpr int HARMLESS = 3;
    return status == SENSOR_NO_STATUS || status == SENSOR_NORMAL || status == HARMLESS ? OPSTATUS_OK
                                                                                       : OPSTATUS_ERROR;
}

constexpr char const* sensorStatusDescription(operationalStatus status) {
    return status == OPSTATUS_OK ? "Temperature reported by the sensor is within normal operating range"
                                 : "Temperature reported by the sensor has exceeded its threshold and the "
                                   "system will gracefully shut down, if that action has been enabled";
}

constexpr char const* collectionStatusDescription(operationalStatus status) {
    return status == OPSTATUS_OK
               ? "Temperatures reported by the sensors are operating within normal operating range"
               : "Temperatures reported by the sensors have exceeded their threshold and the system will "
                 "gracefully shut down, if that action has been enabled";
}

}  // namespace TRV
