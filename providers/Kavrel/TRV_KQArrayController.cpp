/*
 * Publishes a controller with its health, cache, battery and port figures, and looks for changes
 * in its hardware. A pass runs through manageDynamic: the base class goes first, then a
 * ChangeDetector made for that pass does the comparing, and the changes it finds among the
 * elements go back to the caller. Keys and properties are written from last data and take no part
 * in the detection. The one piece of state kept here is a flag that marks the first pass.
 */
#include "TRV_KQArrayController.h"

#include <utility>

#include "Naming.h"
#include "ProviderFramework/util/CimValues.h"

namespace TRV {

namespace {

// Writes the three health properties in one go, so that a status can't be published with the
// health state or description of another.
void writeHealth(PropertyWriter& property, controllerOperationalStatusEnum status) {
    auto const write = [&](uint16_t operationalStatus, uint16_t healthState, char const* description) {
        property.uint16s("OperationalStatus", {operationalStatus})
            .uint16("HealthState", healthState)
            .texts("StatusDescriptions", {description});
    };
    switch (status) {
        case controllerOperationalStatusEnum::OK:
            return write(OPSTATUS_OK, HEALTH_OK, "Array controller is operating properly");
        case controllerOperationalStatusEnum::Degraded:
            return write(OPSTATUS_DEGRADED, HEALTH_DEGRADED, "Array controller Degraded");
        case controllerOperationalStatusEnum::Error:
            return write(OPSTATUS_ERROR, HEALTH_MAJOR_FAILURE, "Array controller Failed");
        // Catches Removed as well as values without a case of their own.
        default:
            return write(OPSTATUS_UNKNOWN, HEALTH_UNKNOWN, "Array controller Unknown");
    }
}

}  // namespace

TRV_KQArrayController::TRV_KQArrayController(Logger const& logger, int controllerNumber,
                                             KavrelController* controller)
    : ControllerElement(logger, CLASS_ARRAY_CONTROLLER, controllerNumber, controller) {}

ArrayChanges TRV_KQArrayController::manageDynamic(ArrayAlerts const& alerts) {
    ControllerElement::manageDynamic(alerts.enabled);
    ChangeDetector const detector(_logger, getControllerNumber(), *getController(), alerts);
    // std::exchange clears the flag and returns its old value, so the check for what was wrong
    // beforehand runs once per object. An object built anew starts with the flag set and runs it
    // again.
    if (std::exchange(_firstCall, false)) {
        detector.checkFirstStatus();
    }
    _logger.info("after first_status check");
    detector.checkController();
    _logger.info("after controller check");
    ArrayChanges changes = detector.checkElements();
    _logger.info("return manageDynamic");
    return changes;
}

// TRV_KQArraySystem writes the same Name for the same controller, so the creation class has to
// tell the two apart.
void TRV_KQArrayController::keys(KeyWriter& key) {
    key.creationClass().text("Name", arraySystemName());
}

void TRV_KQArrayController::properties(PropertyWriter& property) {
    // Fetched once, so that the values below come from a single record.
    auto const data = lastData();
    std::string const caption = getPlainControllerCaption(*data);

    property.keys({"CreationClassName"})
        .text("ElementName", caption)
        .keys({"Name"})
        .text("NameFormat", "Other")
        .texts("OtherIdentifyingInfo", {caption})
        .texts("IdentifyingDescriptions", {"Other Vendor Specific Name"});
    writeHealth(property, data->getControllerOperationalStatus());
    property.enabledDefaultAndState()
        .uint16s("Dedicated", {NOT_DEDICATED})
        .uint16("QDVSupported", data->getQDVSupportedType())
        .uint16("RebuildPriority", data->getRebuildPriority())
        .uint16("BatteryStatus", data->getBatteryStatus())
        .uint16("CacheBoardPresent", data->getCacheBoardPresent())
        .uint16("CacheHasBattery", data->getCacheHasBattery())
        .uint32("CacheParityReadErrors", data->getCacheParityReadErrors())
        .uint32("CacheParityWriteErrors", data->getCacheParityWriteErrors())
        .uint16("CacheReadPercent", data->getCacheReadPercent())
        .uint16("CacheWritePercent", data->getCacheWritePercent())
        .text("CacheSerialNumber", data->getCacheSerialNumber())
        .uint32("CacheSizeTotal", data->getCacheSizeInBytes())
        .uint16("ExpandPriority", data->getExpandPriority())
        .uint16("NumberOfPorts", data->getNumberOfSASPorts())
        .uint16("NumberOfInternalPorts", data->getNumberOfSASInternalPorts())
        .uint16("NumberOfExternalPorts", data->getNumberOfSASExternalPorts())
        .uint16("AcceleratorBackupPowerSource", data->getCacheBackupPowerSource())
        .uint16("CacheStatus", data->getCacheStatus())
        .uint16("CacheState", data->getCacheState())
        .uint16("ControllerStatus", data->getControllerStatus());
}

}  // namespace TRV
