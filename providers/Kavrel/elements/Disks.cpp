#include "elements/Disks.h"

#include "Naming.h"
#include "ProviderFramework/util/CimValues.h"

namespace TRV {

namespace {

using Status = KavrelPhysicalDiskStatusEnum;

constexpr char OPERATING[] = "Physical Disk is operating properly";
constexpr char PREDICTED_TO_FAIL[] = "Physical Disk is predicted to fail.";
constexpr char HAS_FAILED[] = "Physical Disk has failed.";

constexpr uint16_t code(Status status) {
    return static_cast<uint16_t>(status);
}

char const* extendedStatusText(Status status) {
    constexpr char const* texts[] = {
        "Physical Disk has secure erase queued.",
        "Physical Disk has secure erase in progress.",
        "Physical Disk has completed secure erase.",
        "Physical Disk has had a failure on one of its paths.",
    };
    auto const index = static_cast<size_t>(static_cast<int32_t>(status) - FIRST_VENDOR_STATUS);
    return index < std::size(texts) ? texts[index] : "Physical Disk has unknown extended status.";
}

PropertyWriter& unknownHealth(PropertyWriter& property) {
    return property.healthState(HEALTH_UNKNOWN, {OPSTATUS_UNKNOWN}, {"Physical Disk Unknown"});
}

PropertyWriter& extentHealth(PropertyWriter& property, Status status) {
    switch (status) {
        case Status::OK:
            return property.healthState(HEALTH_OK, {OPSTATUS_OK}, {OPERATING});
        case Status::Rebuilding:
            return property.healthState(HEALTH_OK, {OPSTATUS_OK, code(status)},
                                        {OPERATING, "Physical Disk data is being rebuilt."});
        case Status::PredictiveFailure:
            return property.healthState(HEALTH_DEGRADED, {OPSTATUS_PREDICTED_FAILURE}, {PREDICTED_TO_FAIL});
        case Status::Failed:
            return property.healthState(HEALTH_CRITICAL_FAILURE, {OPSTATUS_ERROR}, {HAS_FAILED});
        case Status::FailedWithPaths:
            return property.healthState(HEALTH_CRITICAL_FAILURE, {OPSTATUS_ERROR, code(Status::PathInError)},
                                        {HAS_FAILED, "Physical Disk has had a failure on all of its paths."});
        default:
            break;
    }
    if (static_cast<int32_t>(status) < FIRST_VENDOR_STATUS) {
        return unknownHealth(property);
    }
    return property.healthState(HEALTH_DEGRADED, {OPSTATUS_DEGRADED, code(status)},
                                {"Physical Disk is degraded.", extendedStatusText(status)});
}

/// The extent's, but that a drive knows wear and authentication, and no status beyond them.
PropertyWriter& driveHealth(PropertyWriter& property, KavrelPhysicalDisk const& disk, bool authenticates) {
    Status const status = disk.getStatus();
    if (status == Status::SSDWearOut && disk.getSupportsGasGauge()) {
        return property.healthState(HEALTH_DEGRADED, {OPSTATUS_PREDICTED_FAILURE, code(status)},
                                    {PREDICTED_TO_FAIL, "A Solid State wear out has occurred."});
    }
    if (status == Status::NotAuthenticated && authenticates) {
        return property.healthState(
            HEALTH_DEGRADED, {OPSTATUS_DEGRADED, code(status)},
            {"Physical Disk has Degraded.",
             "The physical drive was not able to be authenticated and could not be validated."});
    }
    return status >= Status::SSDWearOut ? unknownHealth(property) : extentHealth(property, status);
}

constexpr struct {
    char const* name;
    uint64_t KavrelDiskStats::*value;
} COUNTERS[] = {
    {"AbortedCommands", &KavrelDiskStats::abortedCommands},
    {"BadTargetErrors", &KavrelDiskStats::badTargetErrors},
    {"ECCRecoveredReadErrors", &KavrelDiskStats::eccRecoveredReadErrors},
    {"FormatErrors", &KavrelDiskStats::formatErrors},
    {"HardReadErrors", &KavrelDiskStats::hardReadErrors},
    {"HardWriteErrors", &KavrelDiskStats::hardWriteErrors},
    {"HardwareErrors", &KavrelDiskStats::hardwareErrors},
    {"HotPlugCount", &KavrelDiskStats::hotPlugCount},
    {"MediaFailures", &KavrelDiskStats::mediaFailures},
    {"NotReadyErrors", &KavrelDiskStats::notReadyErrors},
    {"OtherTimeOuts", &KavrelDiskStats::otherTimeOuts},
    {"SCSIBusFaults", &KavrelDiskStats::scsiBusFaults},
    {"SectorsRead", &KavrelDiskStats::sectorsRead},
    {"SectorsWritten", &KavrelDiskStats::sectorsWritten},
    {"SeekCount", &KavrelDiskStats::seekCount},
    {"SeekErrors", &KavrelDiskStats::seekErrors},
    {"SpinUpErrors", &KavrelDiskStats::spinUpErrors},
    {"DRQTimeOuts", &KavrelDiskStats::drqTimeOuts},
    {"RetryRecoveredReadErrors", &KavrelDiskStats::retryRecoveredReadErrors},
    {"RetryRecoveredWriteErrors", &KavrelDiskStats::retryRecoveredWriteErrors},
    {"FailedReadRecovers", &KavrelDiskStats::failedReadRecovers},
    {"FailedWriteRecovers", &KavrelDiskStats::failedWriteRecovers},
    {"ServiceHours", &KavrelDiskStats::serviceHours},
};

}  // namespace

void TRV_KQDiskDrive::keys(KeyWriter& key) {
    storageKeys(key, diskKey());
}

void TRV_KQDiskDrive::properties(PropertyWriter& property) {
    auto const disk = lastDisk(MISS_WITHOUT_BLANK);
    bool const authenticates = getController()->getSupportsGlimCarrierAuthentication();
    property.keys().text("Name", getSerialNumber()).text("ElementName", placeOf(*disk));
    driveHealth(property, *disk, authenticates).enabledDefaultAndState();
    if (disk->getSupportsGasGauge()) {
        property.uint64("SSDTotalPowerOnHours", disk->getTotalPowerOnHours())
            .uint64("SSDPercentageEnduranceUsed", disk->getPercentEnduranceUsed())
            .uint64("SSDLifeRemaining", disk->getLifeRemaining())
            .uint16("SSDWearStatus", disk->getSSDWearStatus());
    } else {
        property.uint64("TotalPowerOnHours", disk->getTotalPowerOnHours());
    }
    property.uint16("DriveConfiguration", disk->getConfiguration())
        .boolean("DriveHasMNPData", disk->hasMNPData())
        .uint16("DriveInterface", disk->getInterface())
        .uint16("DrivePlacement", disk->getPlacement())
        .uint32("DriveRotationalSpeed", disk->getDriveRotationalSpeed())
        .uint32("NegotiatedDataWidth", disk->getNegotiatedWidth())
        .uint64("NegotiatedSpeed", disk->getNegotiatedSpeed());
    if (authenticates) {
        property.uint16("GlimDriveCarrierAuthStatus", disk->getGlimCarrierAuthStatus());
        if (disk->getGlimCarrierAuthStatus() == KavrelPhysicalDiskAuthStatusEnum::Other) {
            property.text("OtherGlimDriveCarrierAuthStatus",
                          KavrelPhysicalDisk::getGlimCarrierOtherAuthStatus());
        }
    }
}

uint32_t TRV_KQDiskDrive::invokeMethod(CmpiCpp::CmpiName const& method, CmpiCpp::CmpiArgs const& in) {
    return identify(method, in, [this](uint32_t duration) {
        auto const disk = findDisk();
        if (!disk) {
            _logger.error(
                "invokeMethod,findPhysicalDiskInVector could not find drive based on serial # or location");
            return -1;
        }
        return getController()->identifyPhysicalDisks({*disk}, duration);
    });
}

void TRV_KQStorageExtent::keys(KeyWriter& key) {
    storageKeys(key, keyOnController());
}

void TRV_KQStorageExtent::properties(PropertyWriter& property) {
    auto const disk = lastDisk();
    property.keys().text("Name", getSerialNumber()).text("ElementName", placeOf(*disk));
    extentHealth(property, disk->getStatus())
        .uint16s("ExtentStatus",
                 {disk->getStatus() == Status::Rebuilding ? EXTENT_REBUILD : EXTENT_NOT_APPLICABLE})
        .enabledDefaultAndState()
        .uint64("BlockSize", disk->getBlockSize())
        .uint64("ConsumableBlocks", disk->getTotalBlocks())
        .uint64("NumberOfBlocks", disk->getTotalBlocks())
        .boolean("Primordial", true)
        .uint64("TotalPowerOnHours", disk->getTotalPowerOnHours());
}

void TRV_KQDiskPhysicalPackage::keys(KeyWriter& key) {
    key.creationClass().text("Tag", classId(diskKey()));
}

void TRV_KQDiskPhysicalPackage::properties(PropertyWriter& property) {
    auto const disk = lastDisk();
    property.keys()
        .text("SerialNumber", unlessEmpty(disk->getSerialNumber()))
        .text({"ElementName", "Name"}, placeOf(*disk))
        .text("Manufacturer", unlessEmpty(disk->getManufacturer()))
        .text("Model", unlessEmpty(disk->getModel()))
        .boolean("HotSwappable", disk->getIsHotSwappable())
        .removalConditions(disk->getIsHotSwappable());
    describePackage(property, "Kavrel Disk Drive Physical Package");
}

void TRV_KQDiskDriveLocation::keys(KeyWriter& key) {
    key.text("Name", className())
        .text("PhysicalPosition",
              getSerialNumber().empty() ? diskKey() : removeWhitespace(getSerialNumber()));
}

void TRV_KQDiskDriveLocation::properties(PropertyWriter& property) {
    auto const disk = lastDisk();
    property.keys()
        .text({"Caption", "Description", "ElementName"},
              lastData()->getModel() + " Physical Drive - " + placeOf(*disk))
        .text("ElementLocationTag", std::to_string(disk->getBay()))
        .uint16("ElementLocationTagDesc", LOCATION_BAY);
}

void TRV_KQMediaAccessStatData::keys(KeyWriter& key) {
    key.text("InstanceID", classId(keyOnController()));
}

void TRV_KQMediaAccessStatData::properties(PropertyWriter& property) {
    auto const disk = lastDisk(MISS_WITHOUT_BLANK);
    property.keys().interval("SampleInterval", 0).text("ElementName", placeOf(*disk));
    // The object outlasts the statistics, and the record's counters mean nothing without them.
    if (!disk->hasMNPData()) {
        return;
    }
    for (auto const& counter : COUNTERS) {
        if (uint64_t const value = disk->getDiskStatistics().*counter.value;
            value != KavrelDiskStats::notReported) {
            property.uint64(counter.name, value);
        }
    }
}

}  // namespace TRV
