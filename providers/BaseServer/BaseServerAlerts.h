#pragma once

#include <vector>

#include "ProviderFramework/alerts/AlertSender.h"

class ComputerSystemMRADataObject;

namespace TRV {

extern AlertClass const BASE_SERVER_ALERTS;

enum BaseServerEvent {
    EVENT_STARTED = 1,
    EVENT_STOPPED = 2,
    EVENT_TEST_INFORMATION = 101,
    EVENT_TEST_CRITICAL = 103,
};

/// The alert of one of the events above or of a heartbeat.
Alert makeAlert(int event);
/// Why the server last went down and what its last start found wrong.
std::vector<Alert> makeLastStartAlerts(ComputerSystemMRADataObject const& data, Logger const& logger);

}  // namespace TRV
