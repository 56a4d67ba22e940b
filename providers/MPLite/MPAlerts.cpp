#include "MPAlerts.h"

namespace TRV {

AlertClass const MP_ALERTS = {.name = "TRV_MPIndication",
                              .opening = "Creating TRV_MPIndication Indication DB",
                              .subject = nullptr,
                              .oidCount = 4,
                              .marksNoTrap = false};

namespace {

Alert makeAlert(int event) {
    return {.event = event, .announcement = "sendIndication Event: " + std::to_string(event)};
}

std::optional<Trap> makeTrap(MPEvent event, uint32_t value) {
    switch (event) {
        case EVENT_MP_FAILED_LOGINS:
            return Trap{9003, 8, {{"varbind3", value, oid("9.2.2.14")}}};
        case EVENT_MP_SELF_TEST_ERROR:
            return Trap{9005, 8, {{"varbind3", value, oid("9.2.2.9")}}};
        case EVENT_MP_INTERFACE_ERROR:
            return Trap{9006, 8};
        default:
            return std::nullopt;
    }
}

}  // namespace

Alert makeCollectionAlert(MPEvent event, std::string const& element, std::string const& text) {
    Alert alert = makeAlert(event);
    alert.element = element;
    alert.description = text.empty() ? "" : "(" + text + ")";
    return alert;
}

Alert makeProcessorAlert(MPEvent event, uint32_t value) {
    Alert alert = makeAlert(event);
    alert.element = "";
    alert.trap = makeTrap(event, value);
    return alert;
}

Alert makeMPHeartbeat() {
    return makeAlert(EVENT_HEARTBEAT);
}

}  // namespace TRV
