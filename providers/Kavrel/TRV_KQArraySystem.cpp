/*
 * Publishes the array that a controller forms and sums up the health of its parts in one status
 * and description. manageDynamic has rollUp work the health out from the last-seen records and
 * stores it in _health when the status differs; properties and the getters read it from there.
 * What is published is therefore as of the last pass, and reads OK before the first one.
 */
#include "TRV_KQArraySystem.h"

#include "Naming.h"
#include "ProviderFramework/util/CimValues.h"

namespace TRV {

namespace {

uint16_t healthStateOf(operationalStatus status) {
    switch (status) {
        case OPSTATUS_OK:
            return HEALTH_OK;
        case OPSTATUS_DEGRADED:
            return HEALTH_DEGRADED;
        case OPSTATUS_ERROR:
            return HEALTH_MAJOR_FAILURE;
        default:
            return HEALTH_UNKNOWN;
    }
}

}  // namespace

TRV_KQArraySystem::TRV_KQArraySystem(Logger const& logger, int controllerNumber, KavrelController* controller)
    : ControllerElement(logger, CLASS_ARRAY_SYSTEM, controllerNumber, controller) {}

// Goes through controller, volumes, enclosures and disks in this order, which decides whose
// description is kept. With a failed volume, an enclosure in error and a bad disk, the result is
// an error with "Storage Enclosure Failure": the enclosure overwrites the volume, and the disk
// changes nothing.
TRV_KQArraySystem::ArrayHealth TRV_KQArraySystem::rollUp(KavrelRecords const& records) {
    // The last failure gives the description, or else the first problem.
    ArrayHealth health;
    auto const fail = [&](char const* description) { health = {OPSTATUS_ERROR, description}; };
    // Replaces OK or unknown only, so that an error is not lowered and an earlier degraded
    // description stays.
    auto const degrade = [&](char const* description) {
        if (health.status == OPSTATUS_OK || health.status == OPSTATUS_UNKNOWN) {
            health = {OPSTATUS_DEGRADED, description};
        }
    };

    using ControllerStatus = controllerOperationalStatusEnum;
    ControllerStatus const controller = records.data->getControllerOperationalStatus();
    // A removed controller adds no problem of its own; a status other than OK, Degraded and
    // Removed counts as a failure.
    if (controller == ControllerStatus::Degraded) {
        degrade("Controller Non-Failure Problem");
    } else if (controller != ControllerStatus::OK && controller != ControllerStatus::Removed) {
        fail("Controller Failure");
    }
    // Relies on the numeric order of the enum: values above Failed degrade the array, while those
    // below it, other than OK, make it unknown if nothing else was found so far.
    for (KavrelLogicalDisk const& volume : *records.logicalDisks) {
        if (volume.getStatus() == KavrelLogicalDiskStatusEnum::Failed) {
            fail("Logical Drive Failure");
        } else if (volume.getStatus() > KavrelLogicalDiskStatusEnum::Failed) {
            degrade("Logical Drive Non-Failure Problem");
        } else if (volume.getStatus() != KavrelLogicalDiskStatusEnum::OK && health.status == OPSTATUS_OK) {
            health = {OPSTATUS_UNKNOWN, "Array status is Unknown"};
        }
    }
    for (KavrelEnclosure const& enclosure : *records.enclosures) {
        if (enclosure.getOverallStatus() == EnclosureStatusTypeEnum::Error) {
            fail("Storage Enclosure Failure");
        } else if (enclosure.getOverallStatus() != EnclosureStatusTypeEnum::OK) {
            degrade("Storage Enclosure Non-Failure Problem");
        }
    }
    for (KavrelPhysicalDisk const& disk : *records.physicalDisks) {
        // A rebuilding disk counts as in order, and no disk status takes the array beyond
        // degraded.
        if (disk.getStatus() != KavrelPhysicalDiskStatusEnum::OK &&
            disk.getStatus() != KavrelPhysicalDiskStatusEnum::Rebuilding) {
            degrade("Physical Drive Non-Failure Problem");
        }
    }
    return health;
}

void TRV_KQArraySystem::manageDynamic(bool indicationsEnabled) {
    ControllerElement::manageDynamic(indicationsEnabled);
    ArrayHealth const health = rollUp(getController()->lastSeen());
    if (health.status == _health.status) {
        return;
    }
    _logger.info("Array System status changed. Old: %d New %d", _health.status, health.status);
    if (indicationsEnabled) {
        _logger.info("Send Array System Status changed indication");
    }
    // Stored last, since the log line above needs the old status.
    _health = health;
}

uint32_t TRV_KQArraySystem::invokeMethod(CmpiCpp::CmpiName const& method, CmpiCpp::CmpiArgs const& in) {
    return identify(method, in,
                    [&](uint32_t duration) { return getController()->identifyAllPhysicalDisks(duration); });
}

void TRV_KQArraySystem::keys(KeyWriter& key) {
    key.creationClass().text("Name", arraySystemName());
}

void TRV_KQArraySystem::properties(PropertyWriter& property) {
    property.keys({"CreationClassName"})
        .text("ElementName", getControllerCaption(*lastData()))
        .keys({"Name"})
        .text("NameFormat", "Other")
        .texts("OtherIdentifyingInfo", {arraySystemName()})
        .texts("IdentifyingDescriptions", {"Other Vendor Specific Name"})
        .uint16s("OperationalStatus", {static_cast<uint16_t>(_health.status)})
        .uint16("HealthState", healthStateOf(_health.status))
        .texts("StatusDescriptions", {_health.description})
        .enabledDefaultAndState()
        .uint16s("Dedicated", {DEDICATED_STORAGE, DEDICATED_BLOCK_SERVER});
}

}  // namespace TRV
