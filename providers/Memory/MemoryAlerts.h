#pragma once

#include <string>

#include "ManagedResourceAdapters/MemoryMRA/DataObjects.h"
#include "ProviderFramework/alerts/AlertSender.h"

namespace TRV {

extern AlertClass const TRV_MemoryIndication;

enum MemoryEvent {
    EVENT_MODULE_FAILED = 1,
    EVENT_BOARD_ERROR = 2,
    EVENT_REDUNDANCY_DEGRADED = 3,
    EVENT_REDUNDANCY_RESTORED = 4,
};

/// What an alert tells of.
struct MemoryAlertSource {
    MemoryEvent event;
    std::string path;
    std::string text;
    /// With no value, unless a module has failed.
    MemoryMRAMemModuleSlotObject module = {};
};

Alert makeMemoryAlert(Logger& logger, MemoryAlertSource const& source);

}  // namespace TRV
