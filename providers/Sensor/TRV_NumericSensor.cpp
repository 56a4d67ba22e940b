#include "TRV_NumericSensor.h"

#include "ProviderFramework/util/TRVUtil.h"
#include "ProviderFramework/util/WholeNumber.h"
#include "SensorAlerts.h"

namespace TRV {

namespace {

using Data = SensorMRADataObject;

/// While root keeps this file there, every poll turns the sensors from normal to degraded or back.
constexpr char TEST_FILE[] = "/tmp/TRVSensor.test";

}  // namespace

void TRV_NumericSensor::manageDynamic(AlertQueue const& alerts) {
    int status = ask(*_data, &Data::getSensorStatus).value_or(SENSOR_NO_STATUS);
    if (status == SENSOR_NO_STATUS) {
        return;
    }
    _reading = ask(*_data, &Data::getCurrentReading).value_or(_reading);
    if (TRVUtil::FileExistsAsRootPerms(TEST_FILE)) {
        status = _status == SENSOR_NORMAL ? SENSOR_DEGRADED : SENSOR_NORMAL;
    }
    if (_status != SENSOR_NO_STATUS && status != _status && alerts.isEnabled()) {
        reportChange(status, alerts);
    }
    _status = status;
}

void TRV_NumericSensor::reportChange(int status, AlertQueue const& alerts) {
    SensorAlertSource const source = {
        .index = _index,
        .label = label(),
        .path = getPath().str(),
        .status = status,
        .location = location().code,
        .upperCritical = ask(*_data, &Data::getUpperCriticalThreshold).value_or(0),
        .upperFatal = ask(*_data, &Data::getUpperFatalThreshold).value_or(0),
    };
    alerts.add(
        makeSensorAlert(_status < status ? EVENT_TEMPERATURE_EXCEEDED : EVENT_TEMPERATURE_NORMAL, source));
}

std::string TRV_NumericSensor::label() const {
    std::string label;
    _data->getSensorLabel(label);
    return label;
}

TRV_NumericSensor::Location TRV_NumericSensor::location() const {
    Location location;
    _data->getSensorLocation(location.code, location.text);
    return location;
}

void TRV_NumericSensor::keys(KeyWriter& key) {
    key.system().creationClass().text("DeviceID", "TRV_NumericSensor:" + std::to_string(_index));
}

void TRV_NumericSensor::properties(PropertyWriter& property) {
    constexpr uint16_t TEMPERATURE = 2;
    constexpr uint16_t DEGREES_CELSIUS = 2;
    constexpr uint16_t UPPER_NON_CRITICAL = 1, UPPER_CRITICAL = 3, UPPER_FATAL = 5;
    std::string const title = "Temperature Sensor " + label();
    Location const place = location();
    operationalStatus const status = sensorStatusToOpStatus(_status);
    char const* const statusText = sensorStatusDescription(status);

    property.keys()
        .text({"Caption", "ElementName", "Name"}, title)
        .uint16("SensorType", TEMPERATURE)
        .uint16("BaseUnits", DEGREES_CELSIUS)
        .uint16("RateUnits", 0)
        .sint32("UnitModifier", 0)
        .uint16("NumericSensorType", place.code)
        .texts("PossibleStates", {"Normal", "Critical"});
    if (_data->checkThresholds() == 0) {
        auto const critical = wholeNumber(ask(*_data, &Data::getUpperCriticalThreshold));
        property.uint16s("SupportedThresholds", {UPPER_NON_CRITICAL, UPPER_CRITICAL, UPPER_FATAL})
            .sint32("UpperThresholdNonCritical", critical)
            .sint32("UpperThresholdCritical", critical)
            .sint32("UpperThresholdFatal", wholeNumber(ask(*_data, &Data::getUpperFatalThreshold)));
    }
    if (_status != SENSOR_NO_STATUS) {
        property.sint32("CurrentReading", wholeNumber(_reading));
    }
    property.uint16("HealthState", TRVUtil::opstatusToHealthState(status))
        .text("CurrentState", status == OPSTATUS_OK ? "Normal" : "Critical")
        .operationalStatus({static_cast<uint16_t>(status)}, {statusText})
        .text("Description",
              title + " detects for " + (place.code != 0 ? place.text : "Unknown") + ". " + statusText + ".")
        .enabledState();
}

}  // namespace TRV
