/*
 * Turns a fan or redundancy event into an alert. makeFanAlert() fills in the common fields and
 * leaves the choice of trap to makeTrap(), which goes by the event, the fan's type and whether it
 * belongs to a redundancy group.
 */
#include "FanAlerts.h"

namespace TRV {

AlertClass const FAN_ALERTS = {.name = "TRV_FanIndication",
                               .opening = "Creating Fan Indication DB",
                               .subject = "fan",
                               .oidCount = 5,
                               .announced = true};

namespace {

std::optional<Trap> makeTrap(FanEvent event, FanAlertSource const& source) {
    TrapVariable const chassis("tdyHeFltTolFanChassis", 0, oid("6.2.6.7.1.1.0", source.index));
    TrapVariable const fan("tdyHeFltTolFanIndex", source.index, oid("6.2.6.7.1.2.0", source.index));
    // Unlike the two above, this one does not depend on the source's index.
    TrapVariable const ownChassis("tdyHeFltTolFanChassis", 1, oid("6.2.6.2"));
    bool const ofProcessor = source.fanType == FAN_PROCESSOR;

    switch (event) {
        case EVENT_FAN_REMOVED:
            return Trap{6039, 12, {chassis, fan}};
        case EVENT_FAN_INSERTED:
            return Trap{6038, 8, {chassis, fan}};
        case EVENT_FAN_FAILED:
            // In a group the trap names the fan. Outside one it names only the chassis, and the
            // fan's type picks the trap: 6023 for a processor fan, otherwise 6020.
            return source.inRedundancyGroup ? Trap{6036, 16, {chassis, fan}}
                                            : Trap{ofProcessor ? 6023 : 6020, 16, {ownChassis}};
        case EVENT_FAN_REPAIRED:
            return Trap{ofProcessor ? 6024 : 6022, 8};
        case EVENT_REDUNDANCY_LOST:
        case EVENT_REDUNDANCY_SET_FAILED:
            return Trap{6037, 12, {chassis}};
        // Reduced or restored redundancy and a degraded fan still give an alert, but without a
        // trap.
        default:
            return std::nullopt;
    }
}

}  // namespace

Alert makeFanAlert(FanEvent event, FanAlertSource const& source) {
    return {.event = event,
            .description = std::to_string(source.index),
            .element = source.path,
            .trap = makeTrap(event, source),
            // The set's own alerts tell of a repair in a group.
            .withheld = event == EVENT_FAN_REPAIRED && source.inRedundancyGroup};
}

}  // namespace TRV
