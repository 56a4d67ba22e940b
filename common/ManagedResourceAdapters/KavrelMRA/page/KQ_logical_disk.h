#pragma once

#include <memory>

#include "ManagedResourceAdapters/KavrelMRA/page/Bmic.h"
#include "ManagedResourceAdapters/KavrelMRA/records/KavrelLogicalDisk.h"

class KavrelControllerPrivateData;

/// What a controller tells of one logical drive. The page that holds it knows the rest.
class KQ_logical_disk {
  public:
    using Page = KavrelControllerPrivateData;

    explicit KQ_logical_disk(int number) : _number(number) {}

    /// Reads status and configuration, and the rest unless there is a previous record to take it from. The
    /// record is of no use unless the drive is present.
    kavrel::Presence update_all(kavrel::Link const&, KQ_logical_disk const* previous);

    kavrel::Drives const& dataDrives() const { return _dataDrives; }
    kavrel::Drives const& spareDrives() const { return _spareDrives; }
    /// The data drives, then the spares.
    kavrel::Drives allDrives() const;
    /// The next drive number above this one, or -1. A walk starts with -1.
    int next_data_disk_index(int after) const;
    int next_spare_disk_index(int after) const;
    bmic_drive_bitmap_t get_rebuilding_drive_bitmap() const;
    bmic_identify_logical_drive_status_t const& getLogicalDriveStatus() const { return *_status; }

    void setAcceleratorStatus(KavrelAcceleratorStatusEnum value) { _acceleratorStatus = value; }
    void setPhysicalDiskBlockSize(uint32_t value) { _memberBlockSize = value; }

    /// Enough to order the logical drives of an array.
    uint32_t narrowFirstBlock() const { return kavrel::valueOf(_configuration.first_block); }
    /// The same on each of its drives; 0 when it has no blocks.
    uint64_t highestBlockUsed() const;
    std::string getSerialNumber() const;

    /// Whether it is deleteable depends on its array, and is left to the page.
    KavrelLogicalDisk record(Page const&) const;

  private:
    struct PathCounts;

    bool do_identify_logical_drive_status(kavrel::Link const&);
    bool do_sense_configuration(kavrel::Link const&);
    bool do_identify_logical_drive(kavrel::Link const&, KQ_logical_disk const* previous);
    bool do_get_parity_group_data(kavrel::Link const&, KQ_logical_disk const* previous);
    std::string readOSName(kavrel::Link const&) const;

    bool hasParityGroups() const;
    KavrelLogicalToleranceEnum getTolerance() const;
    PathCounts countPaths(Page const&) const;
    size_t physPathsInErrorCount(Page const&) const;
    /// True without any path, too.
    bool allPhysPathsFailed(Page const&) const;
    KavrelLogicalDiskStatusEnum getStatus(Page const&) const;
    KavrelLogicalDriveMultiPathAccess getMultiPathAccess(Page const&) const;
    /// The drive that the spare stands in for, or -1.
    int getReplacedDriveID(uint32_t spare) const;
    uint64_t blocksPerDrive() const;
    uint64_t getConsumedPhysicalBytes() const;
    int32_t getPercentComplete() const;
    std::vector<BMIC_drive_to_parity_group_tuple> getBMICDriveToParityGroupTuples() const;

    int _number;
    /// The controller decides its length. Copies of the record share it.
    std::shared_ptr<bmic_identify_logical_drive_status_t const> _status;
    bmic_sense_configuration_t _configuration{};
    kavrel::Drives _dataDrives;
    kavrel::Drives _spareDrives;
    bmic_identify_logical_drive_t _identity{};
    std::vector<uint8_t> _parityGroups;
    std::string _osName;
    KavrelAcceleratorStatusEnum _acceleratorStatus{};
    uint32_t _memberBlockSize = 0;
};
