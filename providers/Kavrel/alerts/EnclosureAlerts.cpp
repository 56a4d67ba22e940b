/*
 * Turns an enclosure's fan, power supply and temperature statuses into alerts, each carrying an
 * SNMP trap. Three free functions map one status apiece to an event number, trap flags and a
 * status number, and give no alert for a status without a case. They hand those numbers to a
 * helper class, which adds the enclosure's path, location, serial number and model and builds the
 * trap's variables. No state is kept between calls, and the status is not compared with an earlier
 * one here.
 */
#include <utility>

#include "Naming.h"
#include "alerts/KavrelAlerts.h"

namespace TRV {

namespace {

// Numbers are unique across the three kinds: 1 to 3 for power, 4 to 6 for fans, 7 to 9 for
// temperature. The enum is unscoped because a value has to convert implicitly when it is stored in
// an Alert, which cannot know this local type.
enum EnclosureEvent {
    EVENT_POWER_NOT_REDUNDANT = 1,
    EVENT_POWER_REDUNDANT = 2,
    EVENT_POWER_DEGRADED = 3,
    EVENT_FANS_OK = 4,
    EVENT_FANS_DEGRADED = 5,
    EVENT_FAN_FAILED = 6,
    EVENT_TEMPERATURE_OK = 7,
    EVENT_TEMPERATURE_WARNING = 8,
    EVENT_TEMPERATURE_CRITICAL = 9
};

// Temperature has a trap number for each state. Fans and power have one each, so there the state
// shows only in the flags and the status variable.
constexpr int32_t TRAP_TEMPERATURE_CRITICAL = 8009;
constexpr int32_t TRAP_TEMPERATURE_WARNING = 8010;
constexpr int32_t TRAP_TEMPERATURE_OK = 8011;
constexpr int32_t TRAP_FANS = 8029;
constexpr int32_t TRAP_POWER = 8031;

// Where the statuses stand in the table of enclosures.
constexpr int COLUMN_FANS = 7;
constexpr int COLUMN_TEMPERATURE = 9;
constexpr int COLUMN_POWER = 11;

// Holds references only, so it must not outlive the source and the enclosure. The functions below
// keep it as a local for one call.
class EnclosureAlert {
  public:
    EnclosureAlert(AlertSource const& source, KavrelEnclosure const& enclosure)
        : _source(source), _enclosure(enclosure) {}

    Alert ofFans(EnclosureEvent event, int32_t flags, int status) const {
        return make(event, {TRAP_FANS, flags, variables(status, COLUMN_FANS)});
    }
    Alert ofPower(EnclosureEvent event, int32_t flags, int status) const {
        return make(event, {TRAP_POWER, flags, variables(status, COLUMN_POWER)});
    }
    // Takes the trap number from the caller, since it differs by state, and sends the status as
    // the only variable.
    Alert ofTemperature(EnclosureEvent event, int32_t trap, int32_t flags, int status) const {
        return make(event, {trap, flags, {{"tdySAEncTempTrapStatus", status, column(COLUMN_TEMPERATURE)}}});
    }

  private:
    // A box number of 0 gives index 1. The same value ends each OID and is sent as
    // tdySsBoxBusIndex, so the two must stay in step.
    uint32_t index() const { return _enclosure.getEnclosureBoxNumber() + 1; }
    std::string column(int number) const { return oid("8.2.1.1", number, _source.number, index()); }
    std::string location() const { return pathsToUserStr(_enclosure.getLastAllPhysicalPaths(), -1); }

    // Only the status column differs between fans (7) and power (11); the other columns are the
    // same for both.
    std::vector<TrapVariable> variables(int status, int statusColumn) const {
        return {{"tdySsBoxCntlrHwLocation", describeController(_source.lastSeen), column(18)},
                {"tdySsBoxCntlrIndex", _source.number, column(1)},
                {"tdySsBoxBusIndex", index(), column(2)},
                {"tdySsBoxVendor", _enclosure.getManufacturer(), column(6)},
                {"tdySsBoxModel", _enclosure.getModel(), column(4)},
                {"tdySsBoxSerialNumber", _enclosure.getSerialNumber(), column(17)},
                {"tdySsBoxFanorPowerSupplyStatus", status, column(statusColumn)},
                {"tdySsBoxLocationString", location(), column(23)}};
    }

    // The trap comes by value and is moved on, which saves a copy of its variables.
    Alert make(EnclosureEvent event, Trap trap) const {
        return {.event = event,
                .element = getStorageEnclosureProcessorPath(_source.number, _enclosure).str(),
                .logicalLocation = location(),
                .serialNumber = labelled("Kavrel Enclosure:", _enclosure.getSerialNumber()),
                .model = _enclosure.getModel(),
                .trap = std::move(trap),
                .log = {"Kavrel Enclosure - populating SNMP trap info"}};
    }

    AlertSource const& _source;
    KavrelEnclosure const& _enclosure;
};

}  // namespace

std::optional<Alert> makeEnclosureFanAlert(AlertSource const& source, KavrelEnclosure const& enclosure) {
    EnclosureAlert const alert(source, enclosure);
    // The status numbers do not rise with severity as the flags do: degraded is 5 with flags 12,
    // failed is 3 with flags 16.
    switch (enclosure.getFanStatus()) {
        case EnclosureFanStatusTypeEnum::OK:
            return alert.ofFans(EVENT_FANS_OK, TRAP_NORMAL, 2);
        case EnclosureFanStatusTypeEnum::Degraded:
            return alert.ofFans(EVENT_FANS_DEGRADED, TRAP_DEGRADED, 5);
        case EnclosureFanStatusTypeEnum::Failed:
            return alert.ofFans(EVENT_FAN_FAILED, TRAP_FAILED, 3);
        default:
            return std::nullopt;
    }
}

std::optional<Alert> makeEnclosurePowerAlert(AlertSource const& source, KavrelEnclosure const& enclosure) {
    EnclosureAlert const alert(source, enclosure);
    switch (enclosure.getPowerSupplyStatus()) {
        case EnclosurePowerSupplyStatusTypeEnum::NonRedundant:
            return alert.ofPower(EVENT_POWER_NOT_REDUNDANT, TRAP_DEGRADED, 3);
        case EnclosurePowerSupplyStatusTypeEnum::Redundant:
            return alert.ofPower(EVENT_POWER_REDUNDANT, TRAP_NORMAL, 2);
        // Sends the same trap as NonRedundant, with flags 12 and status 3; only the event number
        // tells them apart, 3 against 1.
        case EnclosurePowerSupplyStatusTypeEnum::RedundantDegraded:
            return alert.ofPower(EVENT_POWER_DEGRADED, TRAP_DEGRADED, 3);
        default:
            return std::nullopt;
    }
}

std::optional<Alert> makeEnclosureTemperatureAlert(AlertSource const& source,
                                                   KavrelEnclosure const& enclosure) {
    EnclosureAlert const alert(source, enclosure);
    switch (enclosure.getTempSensorStatus()) {
        case EnclosureTempSensorStatusTypeEnum::OK:
            return alert.ofTemperature(EVENT_TEMPERATURE_OK, TRAP_TEMPERATURE_OK, TRAP_NORMAL, 2);
        case EnclosureTempSensorStatusTypeEnum::Warning:
            return alert.ofTemperature(EVENT_TEMPERATURE_WARNING, TRAP_TEMPERATURE_WARNING, TRAP_DEGRADED, 3);
        case EnclosureTempSensorStatusTypeEnum::Critical:
            return alert.ofTemperature(EVENT_TEMPERATURE_CRITICAL, TRAP_TEMPERATURE_CRITICAL, TRAP_FAILED, 4);
        default:
            return std::nullopt;
    }
}

}  // namespace TRV
