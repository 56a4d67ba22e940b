#include "ManagedResourceAdapters/KavrelMRA/page/KQ_enclosure.h"

#include <algorithm>

using namespace kavrel;

namespace {

enum Part : uint8_t { Fan = 0x01, TemperatureSensor = 0x02, RedundantPowerSupply = 0x08 };
enum Temperature : uint8_t { TemperatureWarning = 0x01, TemperatureCritical = 0x02 };

}  // namespace

Presence KQ_enclosure::update_all(Link const& link) {
    bmic_bus_selector_t selector{};
    bmic_sense_bus_parameters_init_sas_box_index(&selector, _boxIndex);
    if (!link.send(bmic_sense_bus_parameters, selector, &_parameters).completed()) {
        return Presence::Unanswered;
    }
    return _parameters.bays != 0 ? Presence::Present : Presence::Vacant;
}

KavrelEnclosure KQ_enclosure::record() const {
    KavrelEnclosure enclosure;
    enclosure.setFWVersion(boundedText(_parameters.firmware));
    enclosure.setManufacturer(boundedText(_parameters.vendor));
    enclosure.setModel(boundedText(_parameters.model));
    enclosure.setSerialNumber(getSerialNumber());
    enclosure.setBoxNumber(_parameters.box);
    enclosure.setEnclosureBoxNumber(_boxIndex);
    enclosure.setDriveBays(_parameters.bays);
    enclosure.setKQPorts({boundedText(_parameters.port)});
    enclosure.setFanStatus(getFanStatus());
    enclosure.setPowerSupplyStatus(getPowerSupplyStatus());
    enclosure.setTempSensorStatus(getTempSensorStatus());
    enclosure.setPaths(pathsOf(_parameters));
    return enclosure;
}

EnclosureFanStatusTypeEnum KQ_enclosure::getFanStatus() const {
    using enum EnclosureFanStatusTypeEnum;
    if (!hasAll(_parameters.installed, Fan)) {
        return NotDetected;
    }
    if (hasAll(_parameters.failures, Fan)) {
        return Failed;
    }
    return hasAll(_parameters.degraded, Fan) ? Degraded : OK;
}

EnclosurePowerSupplyStatusTypeEnum KQ_enclosure::getPowerSupplyStatus() const {
    using enum EnclosurePowerSupplyStatusTypeEnum;
    if (!hasAll(_parameters.installed, RedundantPowerSupply)) {
        return NonRedundant;
    }
    return hasAll(_parameters.failures, RedundantPowerSupply) ? RedundantDegraded : Redundant;
}

EnclosureTempSensorStatusTypeEnum KQ_enclosure::getTempSensorStatus() const {
    using enum EnclosureTempSensorStatusTypeEnum;
    if (!hasAll(_parameters.installed, TemperatureSensor)) {
        return NotDetected;
    }
    if (hasAll(_parameters.temperature, TemperatureWarning)) {
        return Warning;
    }
    return hasAll(_parameters.temperature, TemperatureCritical) ? Critical : OK;
}

std::string KQ_enclosure::getSerialNumber() const {
    std::string text;
    std::ranges::copy_if(_parameters.serial_number, std::back_inserter(text), [](char c) {
        return (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z') || (c >= '0' && c <= '9');
    });
    return text;
}
