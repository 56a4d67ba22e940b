#pragma once

#include <optional>
#include <string>

#include "ManagedResourceAdapters/KavrelMRA/KavrelController.h"
#include "ProviderFramework/alerts/AlertSender.h"

namespace TRV {

/// One sender for each of the plug-in's indication classes.
struct KavrelSenders {
    explicit KavrelSenders(Logger const& logger);

    AlertSender const cache;  // of the battery and the heartbeat too
    AlertSender const controller;
    AlertSender const drive;
    AlertSender const volume;
    AlertSender const enclosure;
    AlertSender const temperature;
};

/// The controller that an alert comes from, with the record that its instances are named after.
struct AlertSource {
    int number;
    KavrelControllerData const& lastSeen;
};

/// "Kavrel A80 in Slot 1"
std::string describeController(KavrelControllerData const& data);
/// A text with its label in front; an empty one stays empty, so that it isn't sent.
std::string labelled(char const* label, std::string const& text);

// Each makes the alert for the status that the record has, and none when that status has no event. `before`
// is the record as it was seen last; null stands for a fault that is older than the provider.

Alert makeHeartbeat();
std::optional<Alert> makeCacheAlert(AlertSource const& source, KavrelControllerData const& data);
std::optional<Alert> makeBatteryAlert(AlertSource const& source, KavrelControllerData const& data);
std::optional<Alert> makeControllerAlert(AlertSource const& source, KavrelControllerData const& data,
                                         controllerOperationalStatusEnum status);

std::optional<Alert> makeDriveAlert(AlertSource const& source, KavrelPhysicalDisk const& disk,
                                    KavrelPhysicalDisk const* before);
std::optional<Alert> makeWearAlert(AlertSource const& source, KavrelPhysicalDisk const& disk,
                                   KavrelPhysicalDisk const* before);
std::optional<Alert> makeVolumeAlert(AlertSource const& source, KavrelLogicalDisk const& volume,
                                     KavrelLogicalDisk const* before);

std::optional<Alert> makeEnclosureFanAlert(AlertSource const& source, KavrelEnclosure const& enclosure);
std::optional<Alert> makeEnclosurePowerAlert(AlertSource const& source, KavrelEnclosure const& enclosure);
std::optional<Alert> makeEnclosureTemperatureAlert(AlertSource const& source,
                                                   KavrelEnclosure const& enclosure);

// A trap's flags.
inline constexpr int32_t TRAP_NORMAL = 8;
inline constexpr int32_t TRAP_DEGRADED = 12;
inline constexpr int32_t TRAP_FAILED = 16;

// The types of an alert's variables.
inline constexpr uint16_t VARIABLE_TEXT = 1;
inline constexpr uint16_t VARIABLE_UINT16 = 4;
inline constexpr uint16_t VARIABLE_UINT32 = 5;

}  // namespace TRV
