/*
 * Describes a logical disk in three ways: as the volume itself, as the setting that states its
 * RAID level, and as the set that tells whether a spare is left. Volume and setting take their
 * redundancy values from the same helpers, so the two agree. Both read the volume last seen, while
 * Identify and the spare check call findVolume and must cope with an empty result. The redundancy
 * set publishes a stored status, which only its manageDynamic updates.
 */
#include "elements/Volumes.h"

#include <optional>

#include "ProviderFramework/util/CimValues.h"

namespace TRV {

namespace {

using Status = KavrelLogicalDiskStatusEnum;
using Tolerance = KavrelLogicalToleranceEnum;

constexpr uint16_t NAME_FORMAT_VPD83_NAA6 = 2;
constexpr uint16_t NOT_CHANGEABLE = 0;

// Both values empty means that nothing is stated for the RAID level. That is not the same as zero:
// RAID 0 has one copy and a definite 0 disks that may fail.
struct Redundancy {
    /// Copies of the data.
    std::optional<uint16_t> data;
    /// Disks that may fail.
    std::optional<uint16_t> package;
};

// RAID 5 gives {1, 1}: parity is no second copy of the data, yet one disk may fail. RAID 1 gives
// {2, 1}, as the mirror is a second copy.
Redundancy redundancyOf(Tolerance tolerance) {
    switch (tolerance) {
        case Tolerance::RAID0:
            return {1, 0};
        case Tolerance::RAID1:
        case Tolerance::RAID10:
        case Tolerance::RAID51:
            return {2, 1};
        case Tolerance::RAID4:
        case Tolerance::RAID5:
            return {1, 1};
        case Tolerance::RAID6:
        case Tolerance::RAID50:
        case Tolerance::RAID60:
            return {1, 2};
        default:
            return {};
    }
}

// Relies on the order of the enumerators: a level whose value lies above that of RAID0 counts as
// redundant, even if redundancyOf has no values for it.
bool hasNoSinglePointOfFailure(Tolerance tolerance) {
    return tolerance > Tolerance::RAID0;
}

PropertyWriter& health(PropertyWriter& property, Status status) {
    constexpr char const* failed = "Logical Disk has failed.";
    switch (status) {
        case Status::OK:
            return property.healthState(HEALTH_OK, {OPSTATUS_OK}, {"Logical Disk is operating properly"});
        case Status::Failed:
            return property.healthState(HEALTH_CRITICAL_FAILURE, {OPSTATUS_ERROR}, {failed});
        case Status::AllPathsFailed:
            // The second value is the vendor status for a path in error, not the status at hand.
            return property.healthState(
                HEALTH_CRITICAL_FAILURE, {OPSTATUS_ERROR, static_cast<uint16_t>(Status::PathInError)},
                {failed, "Logical Disk has had a failure on all of the paths to its physical drives."});
        default:
            break;
    }
    // What the switch leaves over is sorted by number alone. Below the vendor range the status is
    // unknown; from its first value on, the volume is degraded and the value itself goes out as
    // the second operational status.
    if (static_cast<int32_t>(status) < FIRST_VENDOR_STATUS) {
        return property.healthState(HEALTH_UNKNOWN, {OPSTATUS_UNKNOWN}, {"Logical Disk Unknown"});
    }
    return property.healthState(HEALTH_DEGRADED, {OPSTATUS_DEGRADED, static_cast<uint16_t>(status)},
                                {"Logical Disk is degraded", std::string("Logical Disk Extended Status: ") +
                                                                 KavrelLogicalDisk::statusToStr(status)});
}

bool isInRecovery(Status status) {
    return status == Status::InterimRecovery || status == Status::ReadyForRecovery ||
           status == Status::Recovering;
}

}  // namespace

void TRV_KQStorageVolume::keys(KeyWriter& key) {
    storageKeys(key, getSerialNumber());
}

void TRV_KQStorageVolume::properties(PropertyWriter& property) {
    // Fetched once for all properties, so that they describe the same state of the volume.
    auto const volume = lastVolume();
    Tolerance const tolerance = volume->getTolerance();
    Redundancy const redundancy = redundancyOf(tolerance);
    property.keys()
        .text("Name", volume->getSerialNumber())
        .uint16("NameFormat", NAME_FORMAT_VPD83_NAA6)
        .uint64("ConsumableBlocks", 0)
        .uint64("BlockSize", volume->getBlockSize())
        .uint8("DeltaReservation", 0)
        .uint64("NumberOfBlocks", volume->getTotalBlocks())
        .boolean("IsBasedOnUnderlyingRedundancy", false)
        .uint16("FaultTolerance", tolerance)
        .text("ElementName", "Logical Volume " + std::to_string(volume->getLogicalVolumeNumber() + 1) + " (" +
                                 KavrelLogicalDisk::toleranceToStr(tolerance) + ")")
        .boolean("NoSinglePointOfFailure", hasNoSinglePointOfFailure(tolerance))
        .uint16("DataRedundancy", redundancy.data)
        .uint16("PackageRedundancy", redundancy.package);
    health(property, volume->getStatus())
        .enabledDefaultAndState()
        .uint16s("ExtentStatus", {isInRecovery(volume->getStatus()) ? EXTENT_REBUILD : EXTENT_NOT_APPLICABLE})
        .text("OSName", unlessEmpty(volume->getOSName()))
        .uint32("StripeSize", volume->getStripeSize())
        .uint16("Accelerator", volume->getAcceleratorStatus())
        .boolean("Deleteable", volume->getDeleteable());
    // Zero leaves the property out, so it is there only once there is progress to show.
    if (volume->getPercentComplete() > 0) {
        property.uint16("PercentComplete", volume->getPercentComplete());
    }
    // Needed for the log line only; no property depends on it.
    long const index = findLogicalDiskInVector(getSerialNumber(), *getController()->lastSeen().logicalDisks);
    _logger.info("logical volume instance %ld last physicals %d", index,
                 static_cast<int>(volume->getLastAllPhysicalDisks().size()));
}

uint32_t TRV_KQStorageVolume::invokeMethod(CmpiCpp::CmpiName const& method, CmpiCpp::CmpiArgs const& in) {
    // The volume is looked up inside the callback, so the disks that blink are those it has when
    // the request is carried out. A volume that is gone gives -1.
    return identify(method, in, [this](uint32_t duration) {
        auto const volume = findVolume();
        if (!volume) {
            return -1;
        }
        return getController()->identifyPhysicalDisks(
            volume->logicalToAllPhysicals(*getController()->current().physicalDisks), duration);
    });
}

void TRV_KQStorageSetting::keys(KeyWriter& key) {
    key.text("InstanceID", classId(getSerialNumber()));
}

void TRV_KQStorageSetting::properties(PropertyWriter& property) {
    Tolerance const tolerance = lastVolume()->getTolerance();
    Redundancy const redundancy = redundancyOf(tolerance);
    // Goal, maximum and minimum are the same number, as fits a setting that cannot be changed:
    // RAID 6 has 2 for all three package values.
    property.keys()
        .uint16("ChangeableType", NOT_CHANGEABLE)
        .uint8("DeltaReservationGoal", 0)
        .uint8("DeltaReservationMax", 0)
        .uint8("DeltaReservationMin", 0)
        .text("ElementName", KavrelLogicalDisk::toleranceToStr(tolerance))
        .boolean("NoSinglePointOfFailure", hasNoSinglePointOfFailure(tolerance))
        .uint16("DataRedundancyGoal", redundancy.data)
        .uint16("DataRedundancyMax", redundancy.data)
        .uint16("DataRedundancyMin", redundancy.data)
        .uint16("PackageRedundancyGoal", redundancy.package)
        .uint16("PackageRedundancyMax", redundancy.package)
        .uint16("PackageRedundancyMin", redundancy.package);
}

void TRV_KQStorageRedundancySet::manageDynamic(bool indicationsEnabled) {
    VolumeElement::manageDynamic(indicationsEnabled);
    auto const volume = findVolume();
    // A volume that cannot be found counts as one without a spare. The stored status starts as
    // fully redundant, so a volume without a spare logs a change from 2 to 4 on the first run;
    // after that the log stays quiet until the answer changes.
    RedundancyStatus const status =
        volume && volume->getAtLeastOneSpareAvailable() ? FullyRedundant : RedundancyLost;
    if (status != _status) {
        _logger.info("Redundancy State change, Old: %d New: %d", _status, status);
        if (indicationsEnabled) {
            _logger.info("Send Redundancy State change, Old: %d New: %d", _status, status);
        }
        _status = status;
    }
}

void TRV_KQStorageRedundancySet::keys(KeyWriter& key) {
    key.text("InstanceID", classId(getSerialNumber()));
}

void TRV_KQStorageRedundancySet::properties(PropertyWriter& property) {
    property.keys()
        .text("ElementName", "Storage Redundancy Set")
        .uint16("RedundancyStatus", _status)
        .uint16("LoadBalanceAlgorithm", NO_LOAD_BALANCING)
        .uint32("MinNumberNeeded", 0)
        .uint32("MaxNumberSupported", 0)
        .uint16s("TypeOfSet", {TYPE_OF_SET_LIMITED_SPARING});
}

}  // namespace TRV
