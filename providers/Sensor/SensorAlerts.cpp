/*
 * Builds the alert for a temperature sensor from its event and its present state. The event
 * decides whether thresholds are included, while the sensor's status separately selects the log
 * line and the SNMP trap.
 */
#include "SensorAlerts.h"

#include "SensorStatus.h"

namespace TRV {

AlertClass const SENSOR_ALERTS = {.name = "TRV_SensorIndication",
                                  .opening = "Creating Sensor Indication DB",
                                  .subject = "sensor",
                                  .oidCount = 6,
                                  .announced = true};

namespace {

/// A location as the MIB numbers it: one higher, but for a code that the MIB doesn't have.
uint32_t localeOf(int location) {
    // Location 22 becomes 9 instead of 23; others move up by one, so 3 becomes 4.
    constexpr int ODD_LOCATION = 22;
    constexpr uint32_t ITS_LOCALE = 9;
    return location == ODD_LOCATION ? ITS_LOCALE : static_cast<uint32_t>(location) + 1;
}

// The index counts from 0 but the OIDs from 1, so sensor 0 gets the suffix 1.
void addTrap(Alert& alert, SensorAlertSource const& source) {
    std::string const chassisOid = oid("6.2.6.8.1.1.2.0", source.index + 1);
    std::string const localeOid = oid("6.2.6.8.1.1.3.0", source.index + 1);
    uint32_t const locale = localeOf(source.location);

    switch (source.status) {
        case SENSOR_DEGRADED:
            alert.log = {"Sensor Temp Degraded trap..."};
            // This trap has a leading variable of its own, which moves chassis and locale to
            // varbind4 and varbind5; in the other two they are varbind3 and varbind4.
            alert.trap = Trap{6041,
                              12,
                              {{"varbind3", 3, oid("6.2.6.2")},
                               {"varbind4", 0, chassisOid},
                               {"varbind5", locale, localeOid}}};
            break;
        case SENSOR_FAILED:
            alert.log = {"Sensor Temp Failed trap..."};
            alert.trap = Trap{6040, 12, {{"varbind3", 0, chassisOid}, {"varbind4", locale, localeOid}}};
            break;
        case SENSOR_NORMAL:
            alert.log = {"Sensor Temp OK trap..."};
            alert.trap = Trap{6042, 8, {{"varbind3", 0, chassisOid}, {"varbind4", locale, localeOid}}};
            break;
        // Any other status leaves the alert without a trap or log line, but it is still returned.
        default:
            break;
    }
}

}  // namespace

Alert makeSensorAlert(SensorEvent event, SensorAlertSource const& source) {
    Alert alert = {.event = event, .description = source.label, .element = source.path};
    if (event == EVENT_TEMPERATURE_EXCEEDED) {
        alert.thresholds = {source.upperCritical, source.upperFatal};
    }
    addTrap(alert, source);
    return alert;
}

}  // namespace TRV
