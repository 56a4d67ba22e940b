/*
 * Fills in the logical volumes, their settings and the blocks of single drives. A volume and its
 * setting both take their redundancy from getSasRaidLevel() on the same record, so the two agree.
 * Sizes of a volume are worked out from its capacity in megabytes, while a drive's extent gives
 * the block counts of its own record and leaves out what is empty.
 */
#include "elements/Volumes.h"

namespace TRV {

namespace {

/// A setting asks for exactly what its volume has.
template <typename Write>
void goalMaxAndMin(std::string const& name, Write const& write) {
    // The order is the one in which the properties appear, and the tests compare it:
    // DataRedundancyGoal, DataRedundancyMax, DataRedundancyMin.
    for (char const* const limit : {"Goal", "Max", "Min"}) {
        // The joined name is a temporary that lives until write returns, so write must not keep
        // the pointer.
        write((name + limit).c_str());
    }
}

}  // namespace

void TRV_SASStorageVolume::keys(KeyWriter& key) {
    scopedKeys(key, "DeviceID", makeSasStorageVolumeId(_logDrv));
}

void TRV_SASStorageVolume::properties(PropertyWriter& property) {
    constexpr uint16_t NAME_OF_VENDOR_MODEL_AND_SERIAL_NUMBER = 7;
    constexpr uint64_t BLOCK_SIZE = 512;
    RaidLevel const level = getSasRaidLevel(_logDrv);
    std::string const name = makeSasLogicalVolumeName(_logDrv);
    // Only the rebuilding status changes ExtentStatus; a failed or degraded volume shows it in
    // OperationalStatus alone.
    bool const rebuilding = _logDrv.status == SasLogDrvStatus::Rebuilding;
    property.text("ElementName", name + " (" + level.name + ")")
        .text("Name", getSasHbaModelName(_hba) + " " + _hba.serialNumber + " " + name)
        .enabledDefaultAndState()
        .keys()
        .uint16("DataRedundancy", level.dataRedundancy)
        .uint8("DeltaReservation", 0)
        .uint16s("ExtentStatus", {rebuilding ? EXTENT_REBUILD : EXTENT_NOT_APPLICABLE})
        .boolean("IsBasedOnUnderlyingRedundancy", false)
        .boolean("NoSinglePointOfFailure", level.noSinglePointOfFailure)
        .uint16("PackageRedundancy", level.packageRedundancy)
        .boolean("Primordial", false)
        .uint16("NameFormat", NAME_OF_VENDOR_MODEL_AND_SERIAL_NUMBER)
        .boolean("Deleteable", false)
        .uint16("FaultTolerance", level.faultTolerance);
    // OSName is written even when it is empty, unlike the OsName of an extent. The block count is
    // the size divided by 512: 139,392 megabytes are 146,163,105,792 bytes and so 285,474,816
    // blocks.
    showStatus(property, statusOf(_logDrv.condition))
        .text("OSName", _logDrv.osDeviceName)
        .uint64("BlockSize", BLOCK_SIZE)
        .uint64("NumberOfBlocks", getSizeInBytes() / BLOCK_SIZE)
        .uint64("ConsumableBlocks", getSizeInBytes() / BLOCK_SIZE);
}

void TRV_SASStorageSetting::keys(KeyWriter& key) {
    // Holds the system's name as well as the volume's id, because a volume id such as
    // StorageVolume:1 can occur at more than one adapter.
    key.text("InstanceID", "HBA:" + getSasSystemName(_hba) + "-" + makeSasStorageVolumeId(_logDrv));
}

void TRV_SASStorageSetting::properties(PropertyWriter& property) {
    RaidLevel const level = getSasRaidLevel(_logDrv);
    property.text("ElementName", getSasRaidLevelName(_logDrv)).keys().uint16("ChangeableType", 0);
    goalMaxAndMin("DataRedundancy", [&](char const* name) { property.uint16(name, level.dataRedundancy); });
    // Needs the uint8 writer, the type that DeltaReservation has in the volume too.
    goalMaxAndMin("DeltaReservation", [&](char const* name) { property.uint8(name, 0); });
    property.boolean("NoSinglePointOfFailure", level.noSinglePointOfFailure);
    goalMaxAndMin("PackageRedundancy",
                  [&](char const* name) { property.uint16(name, level.packageRedundancy); });
}

void TRV_SASStorageExtent::keys(KeyWriter& key) {
    scopedKeys(key, "DeviceID", getSasDiskSerialNumber(_drive));
}

void TRV_SASStorageExtent::properties(PropertyWriter& property) {
    property.text("ElementName", _drive.locationText).text("Name", _drive.serialNumber);
    // Goes by the drive's status alone. A worn solid-state drive can thus show another status here
    // than as a disk drive.
    showStatus(property, statusOf(_drive.status))
        .enabledDefaultAndState()
        .keys()
        .uint64("BlockSize", unlessEmpty(_drive.blockSize))
        .uint64("ConsumableBlocks", unlessEmpty(_drive.numberOfBlocks))
        .uint64("NumberOfBlocks", unlessEmpty(_drive.numberOfBlocks))
        .uint16s("ExtentStatus", {EXTENT_NOT_APPLICABLE})
        .text("OsName", unlessEmpty<std::string_view>(_drive.osDeviceName));
}

}  // namespace TRV
