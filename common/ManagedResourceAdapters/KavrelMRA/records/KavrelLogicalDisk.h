#pragma once

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

#include "ManagedResourceAdapters/KavrelMRA/records/ClassLog.h"
#include "ManagedResourceAdapters/KavrelMRA/records/KavrelPhysicalDisk.h"

enum class KavrelLogicalDiskStatusEnum : int32_t {
    Unknown = 0,
    Other = 1,
    OK = 2,
    Failed = 3,
    /// Failed, and so have all paths to its drives.
    AllPathsFailed = 4,
    BadDriveConnection = 0x8000,
    Expanding = 0x8001,
    Overheating = 0x8002,
    WasOverheating = 0x8003,
    InterimRecovery = 0x8004,
    NotConfigured = 0x8005,
    NotYetAvailable = 0x8006,
    QueuedForExpansion = 0x8007,
    ReadyForRecovery = 0x8008,
    Recovering = 0x8009,
    WrongDeviceReplaced = 0x800A,
    EraseInProgress = 0x800B,
    EraseCompleted = 0x800C,
    PathInError = 0x800D,
    SCSIIDConflict = 0x800E,
    Ejected = 0x800F,
};
enum class KavrelLogicalToleranceEnum : int32_t {
    Unknown = 0,
    RAID0 = 1,
    RAID1 = 2,
    RAID10 = 3,
    RAID4 = 4,
    RAID5 = 5,
    RAID51 = 6,
    RAID6 = 7,
    RAID50 = 8,
    RAID60 = 9,
    RAIDRAM = 10,
    NoRAID = 11,
};
enum class KavrelLogicalDriveMultiPathAccess : int32_t {
    Unknown,
    NotSupported,
    NotConfigured,
    Redundant,
    NonRedundant
};
enum class KavrelAcceleratorStatusEnum : int32_t { Unknown, Enabled, Disabled };

struct BMIC_drive_to_parity_group_tuple {
    uint16_t drive;
    uint16_t group;
};

/// One logical drive (volume) of a controller.
class KavrelLogicalDisk {
  public:
    KavrelLogicalDisk() = default;
    explicit KavrelLogicalDisk(Logger const& logger) : _log(logger, "KavrelLogicalDisk") {}

    /// The bits of `compare`.
    enum Changed : uint32_t {
        NoMatch = 1,
        TotalBlocksChanged = 2,
        DriveLabelChanged = 4,
        ToleranceChanged = 8,
        StatusChanged = 16,
    };
    /// Compares with the last seen volume of this serial number, and tells its index if there is one.
    uint32_t compare(std::vector<KavrelLogicalDisk> const& lastSeen, uint32_t& index) const;
    bool _logicalKQdiskInVector(std::vector<KavrelLogicalDisk> const&) const;

    std::vector<uint32_t> dataDiskIDs;
    std::vector<uint32_t> spareDiskIDs;
    /// For each spare the drive that it stands in for, or all ones.
    std::vector<uint32_t> replacedDiskIDs;
    /// The spare that stands in for the drive, or -1.
    int32_t getSpareDiskID(uint32_t replacedID) const;
    /// The drive that the spare stands in for, or -1.
    int32_t getReplacedDiskID(uint32_t spareID) const;

    /// These pick the volume's drives from all of its controller. A drive that isn't there is left out.
    KavrelPhysicalDisks logicalToDatas(KavrelPhysicalDisks const& all) const;
    KavrelPhysicalDisks logicalToSpares(KavrelPhysicalDisks const& all) const;
    KavrelPhysicalDisks logicalToAllPhysicals(KavrelPhysicalDisks const& all) const;
    KavrelPhysicalDisks getPhysicalDisksInParityGroup(uint16_t group, KavrelPhysicalDisks const& all) const;
    std::vector<uint16_t> getParityGroupIDs() const;
    void setBMICDriveToParityGroupTuples(std::vector<BMIC_drive_to_parity_group_tuple> value) {
        _bmicDriveToParityGroupTuples = std::move(value);
    }
    std::vector<KavrelPhysicalDisk> const& getLastAllPhysicalDisks() const { return _lastAllPhysicalDisks; }
    void setLastAllPhysicalDisks(std::vector<KavrelPhysicalDisk> value) {
        _lastAllPhysicalDisks = std::move(value);
    }

    uint32_t getLogicalVolumeNumber() const { return _logicalVolumeNumber; }
    void setLogicalVolumeNumber(uint32_t value) { _logicalVolumeNumber = value; }
    std::string const& getSerialNumber() const { return _serialNumber; }
    void setSerialNumber(std::string value) { _serialNumber = std::move(value); }
    std::string const& getDriveLabel() const { return _driveLabel; }
    void setDriveLabel(std::string value) { _driveLabel = std::move(value); }
    std::string const& getOSName() const { return _osName; }
    void setOSName(std::string value) { _osName = std::move(value); }

    uint32_t getBlockSize() const { return _blockSize; }
    void setBlockSize(uint32_t value) { _blockSize = value; }
    uint64_t getTotalBlocks() const { return _totalBlocks; }
    void setTotalBlocks(uint64_t value) { _totalBlocks = value; }
    /// Bytes.
    uint64_t getStripeSize() const { return _stripeSize; }
    void setStripeSize(uint64_t value) { _stripeSize = value; }
    uint64_t getConsumedPhysicalBytes() const { return _consumedPhysicalBytes; }
    void setConsumedPhysicalBytes(uint64_t value) { _consumedPhysicalBytes = value; }
    KavrelLogicalToleranceEnum getTolerance() const { return _tolerance; }
    void setTolerance(KavrelLogicalToleranceEnum value) { _tolerance = value; }

    KavrelLogicalDiskStatusEnum getStatus() const { return _status; }
    void setStatus(KavrelLogicalDiskStatusEnum value) { _status = value; }
    /// Of a rebuild, expansion or erase; -1 when none runs.
    int32_t getPercentComplete() const { return _percentComplete; }
    void setPercentComplete(int32_t value) { _percentComplete = value; }
    bool getAtLeastOneSpareAvailable() const { return _atLeastOneSpareAvailable; }
    void setAtLeastOneSpareAvailable(bool value) { _atLeastOneSpareAvailable = value; }
    bool getDeleteable() const { return _deleteable; }
    void setDeleteable(bool value) { _deleteable = value; }
    KavrelAcceleratorStatusEnum getAcceleratorStatus() const { return _acceleratorStatus; }
    void setAcceleratorStatus(KavrelAcceleratorStatusEnum value) { _acceleratorStatus = value; }
    KavrelLogicalDriveMultiPathAccess getMultiPathAccess() const { return _multiPathAccess; }
    void setMultiPathAccess(KavrelLogicalDriveMultiPathAccess value) { _multiPathAccess = value; }

    static char const* statusToStr(KavrelLogicalDiskStatusEnum);
    static char const* toleranceToStr(KavrelLogicalToleranceEnum);
    static char const* multiPathAccessToStr(KavrelLogicalDriveMultiPathAccess);
    static std::string acceleratorStatusToStr(KavrelAcceleratorStatusEnum);

  private:
    kavrel::RecordLog _log;
    std::vector<BMIC_drive_to_parity_group_tuple> _bmicDriveToParityGroupTuples;
    std::vector<KavrelPhysicalDisk> _lastAllPhysicalDisks;
    uint32_t _logicalVolumeNumber = 0;
    std::string _serialNumber;
    std::string _driveLabel = "Undefined";
    std::string _osName;
    uint32_t _blockSize = 0;
    uint64_t _totalBlocks = 0;
    uint64_t _stripeSize = 0;
    uint64_t _consumedPhysicalBytes = 0;
    KavrelLogicalToleranceEnum _tolerance{};
    KavrelLogicalDiskStatusEnum _status{};
    int32_t _percentComplete = -1;
    bool _atLeastOneSpareAvailable = false;
    bool _deleteable = false;
    KavrelAcceleratorStatusEnum _acceleratorStatus{};
    KavrelLogicalDriveMultiPathAccess _multiPathAccess{};
};

using KavrelLogicalDisks = std::vector<KavrelLogicalDisk>;

/// The index of the first volume with the serial number, or -1.
int32_t findLogicalDiskInVector(std::string const& serialNumber, KavrelLogicalDisks const&);
KavrelLogicalDisks findNewKQLogicalDisks(KavrelLogicalDisks const& lastSeen,
                                         KavrelLogicalDisks const& current);
KavrelLogicalDisks findRemovedKQLogicalDisks(KavrelLogicalDisks const& lastSeen,
                                             KavrelLogicalDisks const& current);
/// The volumes, each with its present disks as the last seen ones.
KavrelLogicalDisks withMembersSeen(KavrelLogicalDisks volumes, KavrelPhysicalDisks const& all);
