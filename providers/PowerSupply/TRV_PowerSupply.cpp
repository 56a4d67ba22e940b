#include "TRV_PowerSupply.h"

#include "PowerAlerts.h"

namespace TRV {

namespace {

/// The second element of OperationalStatus and of StatusDescriptions.
struct Cause {
    powerSupplyExtendedStatusEnum extended;
    uint16_t operationalStatus;
    char const* description;
};

constexpr Cause NO_CAUSE = {PS_EXTENDED_NONE, 2, "No Extended Status"};
constexpr Cause PREDICTED = {PS_EXTENDED_NONE, 5, "Extended Status predictive failure detected"};
constexpr Cause CAUSES[] = {
    {PS_EXTENDED_ERROR, 32768, "Extended Status Error"},
    {PS_EXTENDED_OVER_VOLTAGE, 32769, "Extended Status OverVoltage"},
    {PS_EXTENDED_OVER_CURRENT, 32770, "Extended Status OverCurrent"},
    {PS_EXTENDED_OVER_TEMPERATURE, 32771, "Extended Status OverTemp"},
    {PS_EXTENDED_INPUT_LOSS, 32772, "Extended Status InputLoss"},
    {PS_EXTENDED_FAN_FAILURE, 32773, "Extended Status FanFailure"},
    {PS_EXTENDED_INPUT_VOLTAGE_HIGH, 32774, "Extended Status VoltageInHigh"},
    {PS_EXTENDED_INPUT_VOLTAGE_LOW, 32775, "Extended Status VoltageInLow"},
    {PS_EXTENDED_OUTPUT_VOLTAGE_HIGH, 32776, "Extended Status VoltageOutHigh"},
    {PS_EXTENDED_OUTPUT_VOLTAGE_LOW, 32777, "Extended Status VoltageOutLow"},
    {PS_EXTENDED_INLET_TEMPERATURE_HIGH, 32778, "Extended Status InletTempHigh"},
    {PS_EXTENDED_INTERNAL_TEMPERATURE_HIGH, 32779, "Extended Status InternalTempHigh"},
    {PS_EXTENDED_AUXILIARY_VOLTAGE_HIGH, 32780, "Extended Status VauxHigh"},
    {PS_EXTENDED_AUXILIARY_VOLTAGE_LOW, 32781, "Extended Status VauxLow"},
};

/// Where the registers tell nothing, the status may.
Cause const& causeOf(powerSupplyExtendedStatusEnum extended, powerSupplyStatusEnum status) {
    if (extended == PS_EXTENDED_NONE && status == PS_INPUT_LOST) {
        extended = PS_EXTENDED_INPUT_LOSS;
    }
    for (Cause const& cause : CAUSES) {
        if (cause.extended == extended) {
            return cause;
        }
    }
    return status == PS_PREDICTIVE_FAILURE ? PREDICTED : NO_CAUSE;
}

}  // namespace

bool TRV_PowerSupply::manageDynamic(AlertQueue const& alerts) {
    _logger.info("manageDynamic()");
    _logger.info("indicationsEnabled: %d", alerts.isEnabled());
    auto const status = pollStatus();
    if (!status) {
        return true;
    }
    _failedWhenRemoved = *status == PS_NOT_PRESENT && (_failedWhenRemoved || _status == PS_FAILED);
    if (*status != _status) {
        if (*status == PS_NOT_PRESENT) {
            _logger.info("%s now invisible", getPath().str().c_str());
        }
        if (!isIncluded()) {
            _logger.info("PowerSupply Status filter Included prop is false. No Indications sent.");
        } else if (alerts.isEnabled()) {
            reportChange(*status, alerts);
        }
        _status = *status;
        _timeOfLastStateChange = time(nullptr);
    }
    _firstPoll = false;
    return _status != PS_NOT_PRESENT;
}

void TRV_PowerSupply::reportChange(powerSupplyStatusEnum status, AlertQueue const& alerts) {
    PowerAlertSource const source = {_number, getPath().str(), getSerialNumber(), getPartNumber()};
    auto const report = [&](char const* text, PowerEvent event) {
        _logger.info("Send power supply %s indication", text);
        alerts.add(makePowerAlert(_logger, event, source));
    };
    if (_status == PS_NOT_PRESENT) {
        report("inserted", EVENT_SUPPLY_INSERTED);
    }
    if (status == PS_NOT_PRESENT && !_firstPoll) {
        report("removed", EVENT_SUPPLY_REMOVED);
    } else if (status == PS_INPUT_LOST ||
               (status == PS_FAILED && readExtendedStatus() == PS_EXTENDED_INPUT_LOSS)) {
        report("ac input lost", EVENT_SUPPLY_INPUT_LOST);
    } else if (status == PS_FAILED) {
        report("failed", EVENT_SUPPLY_FAILED);
    } else if (status == PS_DEGRADED) {
        report("degraded", EVENT_SUPPLY_DEGRADED);
    } else if (status == PS_OK && _status != PS_NOT_PRESENT) {
        report("repaired", EVENT_SUPPLY_REPAIRED);
    }
}

powerSupplyExtendedStatusEnum TRV_PowerSupply::readExtendedStatus() {
    return ask(_data, &Data::getPowerSupplyExtendedStatus).value_or(PS_EXTENDED_NONE);
}

int TRV_PowerSupply::getRedundancyGroupId() const {
    return ask(_data, &Data::getPowerSupplyRedundancyGroupId).value_or(NO_GROUP);
}

std::string TRV_PowerSupply::getSerialNumber() const {
    return ask(_data, &Data::getPowerSupplySerialNumber).value_or("");
}

std::string TRV_PowerSupply::getPartNumber() const {
    return ask(_data, &Data::getPowerSupplyPartNumber).value_or("");
}

void TRV_PowerSupply::keys(KeyWriter& key) {
    key.creationClass().system().text("DeviceID", id());
}

void TRV_PowerSupply::properties(PropertyWriter& property) {
    constexpr uint32_t MILLIWATTS = 1000;
    Health const& health = healthOf(_status);
    Cause const& cause = causeOf(readExtendedStatus(), _status);

    property.keys()
        .text({"Name", "Caption", "ElementName"}, label())
        .enabledState()
        .uint16("PowerSupplyType", supplyType())
        .uint16("HealthState", health.healthState)
        .text("Status", health.status)
        .operationalStatus({health.operationalStatus, cause.operationalStatus},
                           {health.description, cause.description})
        .text("Description", description(health))
        .lastStateChange(_timeOfLastStateChange)
        .uint32("TotalOutputPower",
                ask(_data, &Data::getPowerSupplyTotalOutputPower).value_or(0) * MILLIWATTS);
}

}  // namespace TRV
