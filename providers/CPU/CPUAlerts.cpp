/*
 * Leads from a processor's status to an alert in two steps: eventOf picks the event, if there is
 * one, and makeCPUAlert fills in the alert for it. CPU_ALERTS holds the settings that the provider
 * gives to its AlertSender.
 */
#include "CPUAlerts.h"

#include "PhysicalLocation.h"

namespace TRV {

AlertClass const CPU_ALERTS = {.name = "TRV_CPUIndication",
                               .opening = "Creating CPU Indication DB",
                               .subject = "cpu",
                               .oidCount = 5,
                               .announced = true};

std::optional<CPUEvent> eventOf(operationalStatus status) {
    switch (status) {
        case OPSTATUS_ERROR:
            return EVENT_CPU_FAILED;
        case OPSTATUS_STOPPED:
            return EVENT_CPU_DISABLED;
        case OPSTATUS_PREDICTED_FAILURE:
            return EVENT_CPU_FAILING;
        // OPSTATUS_OK, OPSTATUS_UNKNOWN and OPSTATUS_DEGRADED end here, so they raise no alert.
        default:
            return std::nullopt;
    }
}

Alert makeCPUAlert(CPUEvent event, uint32_t processor, std::string const& path, physloc_t const& location) {
    Alert alert = {.event = event, .description = std::to_string(processor), .element = path};
    // Only a predicted failure gets a trap; the alerts for the other two events go without one.
    if (event == EVENT_CPU_FAILING) {
        // Those who receive the trap expect the socket as its slot.
        TrapVariable const slot("tdySeCpuSlot", location.byte[physloc::CPU_SOCKET],
                                oid("1.2.2.1.1.2", processor));
        TrapVariable const socket("tdySeCpuSocketNumber", 0, oid("1.2.2.1.1.9", processor));
        alert.trap = Trap{1001, 12, {slot, socket}};
    }
    return alert;
}

}  // namespace TRV
