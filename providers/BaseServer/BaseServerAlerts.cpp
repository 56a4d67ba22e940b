#include "BaseServerAlerts.h"

#include "ComputerSystemMRA/ComputerSystemMRA.h"

namespace TRV {

AlertClass const BASE_SERVER_ALERTS = {
    .name = "TRV_BaseServerIndication",
    .opening = "Creating BaseServer Indication DB",
    .subject = "base server",
    .oidCount = 3,
    .hostFirst = true,
    .announced = true,
};

namespace {

constexpr int32_t NO_TRAP = 0;
constexpr struct {
    shutdownCauseEnum cause;
    int event;
    int32_t trap;
} SHUTDOWNS[] = {
    {SHUTDOWN_CAUSE_AUTOMATIC_RECOVERY, 200, 6025},
    {SHUTDOWN_CAUSE_THERMAL, 201, 6026},
    {SHUTDOWN_CAUSE_FAN_FAILURE, 203, NO_TRAP},
    {SHUTDOWN_CAUSE_VRM_FAILURE, 204, NO_TRAP},
};
constexpr int EVENT_POST_ERRORS = 202;
constexpr int32_t TRAP_POST_ERRORS = 6027;

Alert makeLastStartAlert(int event, int32_t trap) {
    Alert alert = makeAlert(event);
    alert.numbered = false;
    if (trap != NO_TRAP) {
        alert.trap = {.number = trap, .flags = 8};
    }
    return alert;
}

/// Each error's code and text. The server may report fewer texts than codes.
std::vector<AlertVariable> listPostErrors(ComputerSystemMRADataObject const& data) {
    std::vector<unsigned char> codes;
    std::vector<std::string> messages;
    data.getPostErrorCodes(codes);
    data.getPostErrorMessages(messages);
    messages.resize(codes.size());
    std::vector<AlertVariable> variables;
    for (size_t i = 0; i < codes.size(); ++i) {
        variables.push_back({"POST Error Code", 3, std::to_string(codes[i])});
        variables.push_back({"POST Error String", 1, messages[i]});
    }
    return variables;
}

}  // namespace

Alert makeAlert(int event) {
    return {
        .event = event,
        .element = "",
        .numbered = true,
        .log = {"Sending indication " + std::to_string(event)},
    };
}

std::vector<Alert> makeLastStartAlerts(ComputerSystemMRADataObject const& data, Logger const& logger) {
    std::vector<Alert> alerts;
    shutdownCauseEnum cause = SHUTDOWN_CAUSE_NONE;
    data.getShutdownCause(cause);
    for (auto const& shutdown : SHUTDOWNS) {
        if (shutdown.cause == cause) {
            alerts.push_back(makeLastStartAlert(shutdown.event, shutdown.trap));
        }
    }
    bool postErrors = false;
    data.getPostErrOccurred(postErrors);
    if (postErrors) {
        logger.info("Getting post error information");
        alerts.push_back(makeLastStartAlert(EVENT_POST_ERRORS, TRAP_POST_ERRORS));
        alerts.back().variables = listPostErrors(data);
    }
    return alerts;
}

}  // namespace TRV
