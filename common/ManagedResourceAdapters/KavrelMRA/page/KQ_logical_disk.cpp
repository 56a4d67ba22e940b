#include "ManagedResourceAdapters/KavrelMRA/page/KQ_logical_disk.h"

#include <algorithm>
#include <climits>
#include <cstdlib>

#include "ManagedResourceAdapters/KavrelMRA/page/KavrelControllerPrivateData.h"

using namespace kavrel;

namespace {

enum State : uint8_t { Working = 0, Broken = 1, Unconfigured = 2, Rebuild = 5, Expansion = 10, Erasure = 15 };
constexpr uint8_t spareAvailable = 0x20;
constexpr uint8_t seeEraseProgress = 0x80;

using Status = KavrelLogicalDiskStatusEnum;
constexpr Status statusOfState[] = {
    Status::OK,
    Status::Failed,
    Status::NotConfigured,
    Status::InterimRecovery,
    Status::ReadyForRecovery,
    Status::Recovering,
    Status::WrongDeviceReplaced,
    Status::BadDriveConnection,
    Status::Overheating,
    Status::WasOverheating,
    Status::Expanding,
    Status::NotYetAvailable,
    Status::QueuedForExpansion,
    Status::SCSIIDConflict,
    Status::Ejected,
    Status::EraseInProgress,
};

using Tolerance = KavrelLogicalToleranceEnum;
constexpr int anyVariant = -1;
struct RaidLevel {
    uint16_t faultTolerance;
    int variant;
    Tolerance tolerance;
};
constexpr RaidLevel raidLevels[] = {
    {0, anyVariant, Tolerance::RAID0},  {1, 2, Tolerance::RAID4},
    {1, 3, Tolerance::RAID4},           {2, anyVariant, Tolerance::RAID1},
    {3, 2, Tolerance::RAID5},           {3, 3, Tolerance::RAID5},
    {3, 4, Tolerance::RAID50},          {3, 5, Tolerance::RAID50},
    {3, 7, Tolerance::RAID50},          {3, 16, Tolerance::RAID50},
    {4, anyVariant, Tolerance::RAID51}, {5, 2, Tolerance::RAID6},
    {5, 7, Tolerance::RAID60},          {128, anyVariant, Tolerance::RAIDRAM},
};

}  // namespace

/// Of the data and spare drives that are there.
struct KQ_logical_disk::PathCounts {
    size_t all = 0;
    size_t inError = 0;
    size_t fewest = SIZE_MAX;
    size_t fewestGood = SIZE_MAX;
};

Presence KQ_logical_disk::update_all(Link const& link, KQ_logical_disk const* previous) {
    if (!do_identify_logical_drive_status(link)) {
        return Presence::Unanswered;
    }
    if (_status->state == Unconfigured) {
        return Presence::Vacant;
    }
    if (!do_sense_configuration(link) || !do_identify_logical_drive(link, previous) ||
        !do_get_parity_group_data(link, previous)) {
        return Presence::Unanswered;
    }
    _osName = previous ? previous->_osName : readOSName(link);
    return Presence::Present;
}

bool KQ_logical_disk::do_identify_logical_drive_status(Link const& link) {
    bmic_identify_logical_drive_status_t* reply = nullptr;
    uint32_t size = 0;
    Outcome const outcome = link.send(bmic_identify_logical_drive_status_alloc, _number, &reply, &size);
    _status.reset(reply, std::free);
    return outcome.completed();
}

bool KQ_logical_disk::do_sense_configuration(Link const& link) {
    if (!link.send(bmic_sense_configuration, _number, &_configuration).completed()) {
        return false;
    }
    auto const walk = [this](auto next) {
        Drives drives;
        for (int drive = (this->*next)(-1); drive >= 0; drive = (this->*next)(drive)) {
            drives.push_back(static_cast<uint32_t>(drive));
        }
        return drives;
    };
    _dataDrives = walk(&KQ_logical_disk::next_data_disk_index);
    _spareDrives = walk(&KQ_logical_disk::next_spare_disk_index);
    return true;
}

bool KQ_logical_disk::do_identify_logical_drive(Link const& link, KQ_logical_disk const* previous) {
    if (previous) {
        _identity = previous->_identity;
        return true;
    }
    return link.send(bmic_identify_logical_drive, _number, &_identity).completed();
}

bool KQ_logical_disk::do_get_parity_group_data(Link const& link, KQ_logical_disk const* previous) {
    if (!hasParityGroups()) {
        return true;
    }
    if (previous) {
        _parityGroups = previous->_parityGroups;
        return true;
    }
    void* reply = nullptr;
    uint16_t size = 0;
    Outcome const outcome =
        link.send(bmic_allocate_and_get_mirror_drive_pairs_and_parity_drive_groups, _number, &reply, &size);
    std::unique_ptr<uint8_t, decltype(&std::free)> const bytes(static_cast<uint8_t*>(reply), std::free);
    if (!outcome.completed()) {
        return false;
    }
    _parityGroups.assign(bytes.get(), bytes.get() + size);
    return true;
}

std::string KQ_logical_disk::readOSName(Link const& link) const {
    char name[PATH_MAX + 1] = "Unknown";
    bmic_logical_drive_os_name(link.fd, link.deviceNode, link.lun, _number, name);
    return boundedText(name);
}

Drives KQ_logical_disk::allDrives() const {
    Drives drives = _dataDrives;
    drives.insert(drives.end(), _spareDrives.begin(), _spareDrives.end());
    return drives;
}

int KQ_logical_disk::next_data_disk_index(int after) const {
    bmic_drive_bitmap_t const bitmap = bitmapOf(bmic_get_data_disk_bitmap, _configuration);
    return bmic_next_disk(&bitmap, after);
}

int KQ_logical_disk::next_spare_disk_index(int after) const {
    bmic_drive_bitmap_t const bitmap = bitmapOf(bmic_get_spare_disk_bitmap, _configuration);
    return bmic_next_disk(&bitmap, after);
}

bmic_drive_bitmap_t KQ_logical_disk::get_rebuilding_drive_bitmap() const {
    return bitmapOf(bmic_get_rebuilding_disk_bitmap, *_status);
}

int KQ_logical_disk::getReplacedDriveID(uint32_t spare) const {
    return bmic_replaced_phy_drive(_status.get(), static_cast<int>(spare));
}

uint64_t KQ_logical_disk::blocksPerDrive() const {
    return valueOf(_configuration.blocks_per_drive, valueOf(_configuration.wide_blocks_per_drive));
}

uint64_t KQ_logical_disk::highestBlockUsed() const {
    bool const wide = valueOf(_configuration.blocks_per_drive) == BMIC_SEE_64_BIT_FIELD;
    uint64_t const end =
        (wide ? valueOf(_configuration.wide_first_block) : narrowFirstBlock()) + blocksPerDrive();
    return end == 0 ? 0 : end - 1;
}

std::string KQ_logical_disk::getSerialNumber() const {
    constexpr char digits[] = "0123456789abcdef";
    std::string text;
    for (uint8_t const byte : _identity.unique_id) {
        text += {digits[byte >> 4], digits[byte & 0x0F]};
    }
    return text;
}

KavrelLogicalDisk KQ_logical_disk::record(Page const& page) const {
    KavrelLogicalDisk volume;
    volume.dataDiskIDs = _dataDrives;
    volume.spareDiskIDs = _spareDrives;
    for (uint32_t const spare : _spareDrives) {
        volume.replacedDiskIDs.push_back(static_cast<uint32_t>(getReplacedDriveID(spare)));
    }
    volume.setBMICDriveToParityGroupTuples(getBMICDriveToParityGroupTuples());

    volume.setLogicalVolumeNumber(static_cast<uint32_t>(_number));
    volume.setSerialNumber(getSerialNumber());
    volume.setDriveLabel(boundedText(_identity.label));
    volume.setOSName(_osName);

    volume.setBlockSize(valueOf(_identity.block_size));
    volume.setTotalBlocks(valueOf(_identity.blocks, _identity.blocks_low, _identity.blocks_high));
    volume.setStripeSize(bmic_compute_stripe_size_in_blocks(&_configuration) * volume.getBlockSize());
    volume.setConsumedPhysicalBytes(getConsumedPhysicalBytes());
    volume.setTolerance(getTolerance());

    volume.setStatus(getStatus(page));
    volume.setMultiPathAccess(getMultiPathAccess(page));
    volume.setPercentComplete(getPercentComplete());
    volume.setAtLeastOneSpareAvailable(hasAll(_status->spare_flags, spareAvailable));
    volume.setAcceleratorStatus(_acceleratorStatus);
    return volume;
}

bool KQ_logical_disk::hasParityGroups() const {
    Tolerance const tolerance = getTolerance();
    return (tolerance == Tolerance::RAID50 || tolerance == Tolerance::RAID60) &&
           bmic_logical_drive_has_mirror_info(&_configuration) != 0;
}

Tolerance KQ_logical_disk::getTolerance() const {
    constexpr size_t drivesOfOneMirror = 2;
    auto const* const level = std::ranges::find_if(raidLevels, [this](RaidLevel const& row) {
        return row.faultTolerance == valueOf(_configuration.fault_tolerance) &&
               (row.variant == anyVariant || row.variant == _configuration.raid_variant);
    });
    if (level == std::end(raidLevels)) {
        return Tolerance::Unknown;
    }
    return level->tolerance == Tolerance::RAID1 && _dataDrives.size() > drivesOfOneMirror ? Tolerance::RAID10
                                                                                          : level->tolerance;
}

KQ_logical_disk::PathCounts KQ_logical_disk::countPaths(Page const& page) const {
    using enum KavrelPhysicalPathStatusEnum;
    PathCounts counts;
    for (uint32_t const number : allDrives()) {
        if (KQ_physical_disk const* const drive = page.lastKnownPhysicalDisk(number)) {
            KavrelPhysicalPaths const paths = drive->getPaths();
            auto const count = [&](KavrelPhysicalPathStatusEnum status) {
                return static_cast<size_t>(std::ranges::count(paths, status, &KavrelPhysicalPath::getStatus));
            };
            counts.all += paths.size();
            counts.inError += count(Error);
            counts.fewest = std::min(counts.fewest, paths.size());
            counts.fewestGood = std::min(counts.fewestGood, count(Active) + count(Passive));
        }
    }
    return counts;
}

size_t KQ_logical_disk::physPathsInErrorCount(Page const& page) const {
    return countPaths(page).inError;
}

bool KQ_logical_disk::allPhysPathsFailed(Page const& page) const {
    PathCounts const paths = countPaths(page);
    return paths.inError == paths.all;
}

Status KQ_logical_disk::getStatus(Page const& page) const {
    uint16_t const erase = page.get_logical_drive_erase_status(_number);
    bool const erasing = erase == EraseQueued || erase == EraseRunning;
    uint8_t const state = _status->state;
    if (state == Working) {
        if (erasing && hasAll(_status->erase_flags, seeEraseProgress)) {
            return Status::EraseInProgress;
        }
        if (physPathsInErrorCount(page) > 0) {
            return Status::PathInError;
        }
    } else if (state == Broken) {
        if (erasing) {
            return Status::EraseInProgress;
        }
        if ((erase & EraseStateBits) == EraseDone) {
            return Status::EraseCompleted;
        }
        if (allPhysPathsFailed(page)) {
            return Status::AllPathsFailed;
        }
    }
    return state < std::size(statusOfState) ? statusOfState[state] : Status::Unknown;
}

KavrelLogicalDriveMultiPathAccess KQ_logical_disk::getMultiPathAccess(Page const& page) const {
    using enum KavrelLogicalDriveMultiPathAccess;
    if (!page.multiPathSupported()) {
        return NotSupported;
    }
    PathCounts const paths = countPaths(page);
    if (paths.fewest <= 1) {
        return NotConfigured;
    }
    return paths.fewestGood <= 1 ? NonRedundant : Redundant;
}

uint64_t KQ_logical_disk::getConsumedPhysicalBytes() const {
    return blocksPerDrive() * _memberBlockSize * (_dataDrives.size() + _spareDrives.size());
}

int32_t KQ_logical_disk::getPercentComplete() const {
    constexpr uint64_t whole = 100;
    uint8_t const state = _status->state;
    uint64_t const total = blocksPerDrive();
    if ((state != Rebuild && state != Expansion && state != Erasure) || total == 0) {
        return -1;
    }
    uint64_t const remaining = std::min(
        total,
        valueOf(_status->blocks_remaining, _status->blocks_remaining_low, _status->blocks_remaining_high));
    return static_cast<int32_t>(whole - remaining * whole / total);
}

std::vector<BMIC_drive_to_parity_group_tuple> KQ_logical_disk::getBMICDriveToParityGroupTuples() const {
    std::vector<BMIC_drive_to_parity_group_tuple> tuples;
    if (_parityGroups.empty()) {
        return tuples;
    }
    for (uint32_t const drive : _dataDrives) {
        uint16_t group = 0;
        if (bmic_get_mirror_drive_pair_or_drive_group(_parityGroups.data(),
                                                      static_cast<unsigned>(_parityGroups.size()),
                                                      static_cast<int>(drive), &group) == 0) {
            tuples.push_back({static_cast<uint16_t>(drive), group});
        }
    }
    return tuples;
}
