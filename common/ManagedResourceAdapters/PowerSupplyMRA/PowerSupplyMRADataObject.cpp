#include "ManagedResourceAdapters/PowerSupplyMRA/PowerSupplyMRADataObject.h"

#include <cerrno>
#include <cstdio>
#include <optional>

#include "MakerIds.h"
#include "ManagedResourceAdapters/Fru.h"
#include "ManagedResourceAdapters/PowerSupplyMRA/Discovery.h"
#include "ManagedResourceAdapters/PowerSupplyMRA/PowerRegisters.h"
#include "ManagedResourceAdapters/PowerSupplyMRA/SensorRecords.h"

namespace {

/// Holds when any of the bits is set.
template <typename Result>
struct Rule {
    uint16_t bits;
    Result result;
};

template <typename Result, size_t size>
std::optional<Result> firstThatHolds(Rule<Result> const (&rules)[size], uint16_t bits) {
    for (Rule<Result> const& rule : rules) {
        if ((bits & rule.bits) != 0) {
            return rule.result;
        }
    }
    return std::nullopt;
}

constexpr uint16_t PRESENT = 0x01;
constexpr Rule<powerSupplyStatusEnum> SUPPLY_STATES[] = {
    {0x08, PS_INPUT_LOST},
    {0x04, PS_PREDICTIVE_FAILURE},
    {0x72, PS_FAILED},  // failure, input out of range in two forms, configuration error
};

constexpr uint16_t FULLY_REDUNDANT = 0x01;
constexpr Rule<powerSupplyRedundancyStateEnum> REDUNDANCY_STATES[] = {
    {0x20, PS_REDUNDANCY_INSUFFICIENT},
    {0x1A, PS_REDUNDANCY_LOST},
    {0xC4, PS_REDUNDANCY_DEGRADED},
};

constexpr Rule<powerSupplyExtendedStatusEnum> FIRST_REGISTER[] = {
    {0x10, PS_EXTENDED_INPUT_LOSS},   {0x01, PS_EXTENDED_ERROR},        {0xC0, PS_EXTENDED_FAN_FAILURE},
    {0x02, PS_EXTENDED_OVER_VOLTAGE}, {0x04, PS_EXTENDED_OVER_CURRENT}, {0x08, PS_EXTENDED_OVER_TEMPERATURE},
};
constexpr Rule<powerSupplyExtendedStatusEnum> SECOND_REGISTER[] = {
    {0x01, PS_EXTENDED_INPUT_VOLTAGE_HIGH},     {0x02, PS_EXTENDED_INPUT_VOLTAGE_LOW},
    {0x04, PS_EXTENDED_OUTPUT_VOLTAGE_HIGH},    {0x08, PS_EXTENDED_OUTPUT_VOLTAGE_LOW},
    {0x10, PS_EXTENDED_INLET_TEMPERATURE_HIGH}, {0x20, PS_EXTENDED_INTERNAL_TEMPERATURE_HIGH},
    {0x40, PS_EXTENDED_AUXILIARY_VOLTAGE_HIGH}, {0x80, PS_EXTENDED_AUXILIARY_VOLTAGE_LOW},
};

/// One sensor on the shared connection, which is this thread's while the object lives.
class Sensor {
  public:
    explicit Sensor(int32_t index) : _use(powerConnection), _record(find(_use.get(), index)) {}

    /// Whether it is a sensor of one of the maker's controllers of these kinds.
    bool isOnKind(uint8_t first, uint8_t last) const {
        BMC_t const* const bmc = _use.get();
        return _record != nullptr && bmc->manufacturerId == makerManufacturerId &&
               bmc->controllerKind >= first && bmc->controllerKind <= last;
    }
    /// Logs a failure, and returns its code.
    int read(Logger const& log, BMC_reading& reading) const {
        int const result = _record != nullptr ? BMC_sensor_read(_use.get(), _record, &reading) : -ENODEV;
        if (result != 0) {
            log.error("_read_sensor: BMC_sensor_read() return %d\n", result);
        }
        return result;
    }

    // Only after one of the above has succeeded.
    BMC_SDR const& record() const { return *_record; }
    bool hasInventory() const { return Fru(*_use.get(), _record->entity).result == 0; }

  private:
    static BMC_SDR const* find(BMC_t const* bmc, int32_t index) {
        return bmc != nullptr && static_cast<uint32_t>(index) < bmc->sensorCount ? bmc->sensors[index]
                                                                                 : nullptr;
    }

    SharedBmc::Use const _use;
    BMC_SDR const* const _record;
};

void warnOfStates(Logger const& log, uint16_t states, BMC_SDR const& sensor, int line) {
    log.warn("Unexpected MaskedStates value 0x%X for sensor # 0x%02X, at %s:%d\n", states,
             sensor.sensorNumber, __FILE_NAME__, line);
}

powerSupplyStatusEnum statusOf(uint16_t states, bool hasInventory) {
    if (!hasInventory && (states & PRESENT) == 0) {
        return PS_NOT_PRESENT;
    }
    return firstThatHolds(SUPPLY_STATES, states)
        .value_or(hasInventory || states == PRESENT ? PS_OK : PS_STATUS_UNKNOWN);
}

bool hasNumericReading(BMC_SDR const& sensor) {
    constexpr uint8_t NO_NUMBER = 0xC0;
    bool const converts =
        sensor.recordType == BMC_SDR_FULL && (sensor.factors[0] != 0 || sensor.factors[1] != 0);
    return sensor.recordType <= BMC_SDR_COMPACT && (sensor.unitsFlags & NO_NUMBER) != NO_NUMBER &&
           (sensor.eventType == READING_THRESHOLD || converts);
}

/// A converted reading may be negative, or no number at all.
uint32_t wholeWatts(float value) {
    if (value >= static_cast<float>(UINT32_MAX)) {
        return UINT32_MAX;
    }
    return value > 0 ? static_cast<uint32_t>(value) : 0;
}

std::optional<StatusRegisters> statusRegistersOf(int32_t sdrIndex) {
    Sensor const sensor(sdrIndex);
    if (!sensor.isOnKind(0x11, 0x13) || sensor.record().extension == nullptr) {
        return std::nullopt;
    }
    return OemExtension(sensor.record()).statusRegisters();
}

}  // namespace

int PowerSupplyMRADataObject::getPhysLocStr(std::string& out) const {
    auto const& byte = _data.physLoc.byte;
    char text[24];
    std::snprintf(text, sizeof text, "%02X-%02X-%02X-%02X-%02X-%02X-%02X-%02X", byte[7], byte[6], byte[5],
                  byte[4], byte[3], byte[2], byte[1], byte[0]);
    out = text;
    return 0;
}

int PowerSupplyMRADataObject::getPowerSupplyStatus(powerSupplyStatusEnum& out) {
    readStatus();
    return giveUnlessEmpty(_data.status, out);
}

int PowerSupplyMRADataObject::getPowerSupplyTotalOutputPower(unsigned int& out) {
    readStatus();
    return give(_data.totalOutputPower, out, _data.powerUnknown);
}

int PowerSupplyMRADataObject::getPowerSupplyExtendedStatus(powerSupplyExtendedStatusEnum& out) {
    readExtendedStatus();
    return give(_data.extendedStatus, out);
}

void PowerSupplyMRADataObject::readStatus() {
    Sensor const sensor(_data.sdrIndex);
    // These controllers tell a supply's presence by its inventory.
    bool const hasInventory = sensor.isOnKind(0x30, 0x33) && sensor.hasInventory();
    BMC_reading reading = {};
    if (int const result = sensor.read(_log, reading); result != 0) {
        setStatus(result == BMC_NO_READING ? statusOf(0, hasInventory) : PS_STATUS_UNKNOWN);
        _data.powerUnknown = true;
        _data.totalOutputPower = 0;
        return;
    }
    setStatus(statusOf(reading.states, hasInventory));
    if (_data.status == PS_STATUS_UNKNOWN) {
        warnOfStates(_log, reading.states, sensor.record(), __LINE__);
    }
    if (hasNumericReading(sensor.record())) {
        _data.powerUnknown = false;
        _data.totalOutputPower = wholeWatts(reading.value);
    }
}

void PowerSupplyMRADataObject::setStatus(powerSupplyStatusEnum status) {
    // Else the old cause would name the next failure of a supply whose registers don't answer.
    if (status != _data.status && (status == PS_OK || status == PS_NOT_PRESENT)) {
        _data.extendedStatus = PS_EXTENDED_NONE;
    }
    _data.status = status;
}

void PowerSupplyMRADataObject::readExtendedStatus() {
    // The channel is slow, and needs nothing more of the BMC's connection.
    auto const registers = statusRegistersOf(_data.sdrIndex);
    if (!registers) {
        return;
    }
    _log.info("Getting extended status for power supply");
    uint16_t first = 0;
    uint16_t second = 0;
    if (rd_brennock_reg(_log, registers->device, registers->bus, registers->first, first) &&
        rd_brennock_reg(_log, registers->device, registers->bus, registers->second, second)) {
        _data.extendedStatus =
            firstThatHolds(FIRST_REGISTER, first)
                .value_or(firstThatHolds(SECOND_REGISTER, second).value_or(PS_EXTENDED_NONE));
    }
}

int PowerSupplyMRARedundancyDataObject::getPowerSupplyRedundancyState(powerSupplyRedundancyStateEnum& out) {
    _data.redundancyState = readState();
    return giveUnlessEmpty(_data.redundancyState, out);
}

powerSupplyRedundancyStateEnum PowerSupplyMRARedundancyDataObject::readState() const {
    Sensor const sensor(_data.sdrIndex);
    BMC_reading reading = {};
    if (sensor.read(_log, reading) != 0) {
        return PS_REDUNDANCY_UNKNOWN;
    }
    if (sensor.record().eventType != READING_REDUNDANCY) {
        _log.warn("Unexpected Event Reading Type 0x%X: MaskedStates=0x%X, at %s:%d\n",
                  sensor.record().eventType, reading.states, __FILE_NAME__, __LINE__);
        return PS_REDUNDANCY_UNKNOWN;
    }
    if (reading.states == FULLY_REDUNDANT) {
        return PS_REDUNDANCY_FULL;
    }
    auto const state = firstThatHolds(REDUNDANCY_STATES, reading.states);
    if (!state) {
        warnOfStates(_log, reading.states, sensor.record(), __LINE__);
    }
    return state.value_or(PS_REDUNDANCY_UNKNOWN);
}
