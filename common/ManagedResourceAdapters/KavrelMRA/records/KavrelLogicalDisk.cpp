#include "ManagedResourceAdapters/KavrelMRA/records/KavrelLogicalDisk.h"

#include <functional>

#include "ManagedResourceAdapters/KavrelMRA/records/RecordRules.h"

namespace {

/// What stands in `values` where `keys` first holds the key, or -1.
int32_t counterpart(uint32_t key, std::vector<uint32_t> const& keys, std::vector<uint32_t> const& values) {
    auto const index = static_cast<size_t>(std::ranges::find(keys, key) - keys.begin());
    return index < std::min(keys.size(), values.size()) ? static_cast<int32_t>(values[index]) : -1;
}

KavrelPhysicalDisks disksWith(std::vector<uint32_t> const& ids, KavrelPhysicalDisks const& all) {
    KavrelPhysicalDisks disks;
    for (uint32_t const id : ids) {
        std::ranges::copy_if(all, std::back_inserter(disks), [id](KavrelPhysicalDisk const& disk) {
            return static_cast<uint32_t>(disk.getId()) == id;
        });
    }
    return disks;
}

}  // namespace

uint32_t KavrelLogicalDisk::compare(KavrelLogicalDisks const& lastSeen, uint32_t& index) const {
    int32_t const found = findLogicalDiskInVector(_serialNumber, lastSeen);
    if (found < 0) {
        return NoMatch;
    }
    index = static_cast<uint32_t>(found);
    KavrelLogicalDisk const& last = lastSeen[index];
    return kavrel::maskOf({
        {TotalBlocksChanged, _totalBlocks != last._totalBlocks},
        {DriveLabelChanged, _driveLabel != last._driveLabel},
        {ToleranceChanged, _tolerance != last._tolerance},
        {StatusChanged, _status != last._status},
    });
}

bool KavrelLogicalDisk::_logicalKQdiskInVector(KavrelLogicalDisks const& volumes) const {
    return findLogicalDiskInVector(_serialNumber, volumes) >= 0;
}

int32_t KavrelLogicalDisk::getSpareDiskID(uint32_t replacedID) const {
    return counterpart(replacedID, replacedDiskIDs, spareDiskIDs);
}

int32_t KavrelLogicalDisk::getReplacedDiskID(uint32_t spareID) const {
    return counterpart(spareID, spareDiskIDs, replacedDiskIDs);
}

KavrelPhysicalDisks KavrelLogicalDisk::logicalToDatas(KavrelPhysicalDisks const& all) const {
    return disksWith(dataDiskIDs, all);
}

KavrelPhysicalDisks KavrelLogicalDisk::logicalToSpares(KavrelPhysicalDisks const& all) const {
    return disksWith(spareDiskIDs, all);
}

KavrelPhysicalDisks KavrelLogicalDisk::logicalToAllPhysicals(KavrelPhysicalDisks const& all) const {
    std::vector<uint32_t> ids = dataDiskIDs;
    ids.insert(ids.end(), spareDiskIDs.begin(), spareDiskIDs.end());
    return disksWith(ids, all);
}

KavrelPhysicalDisks KavrelLogicalDisk::getPhysicalDisksInParityGroup(uint16_t group,
                                                                     KavrelPhysicalDisks const& all) const {
    KavrelPhysicalDisks const datas = logicalToDatas(all);
    KavrelPhysicalDisks disks;
    for (BMIC_drive_to_parity_group_tuple const& tuple : _bmicDriveToParityGroupTuples) {
        auto const disk = std::ranges::find(datas, int32_t{tuple.drive}, &KavrelPhysicalDisk::id);
        if (tuple.group == group && disk != datas.end()) {
            disks.push_back(*disk);
        }
    }
    return disks;
}

std::vector<uint16_t> KavrelLogicalDisk::getParityGroupIDs() const {
    std::vector<uint16_t> groups;
    for (BMIC_drive_to_parity_group_tuple const& tuple : _bmicDriveToParityGroupTuples) {
        if (std::ranges::find(groups, tuple.group) == groups.end()) {
            groups.push_back(tuple.group);
        }
    }
    return groups;
}

char const* KavrelLogicalDisk::statusToStr(KavrelLogicalDiskStatusEnum value) {
    using enum KavrelLogicalDiskStatusEnum;
    return kavrel::textOf(value,
                          {
                              {Unknown, "Unknown"},
                              {Other, "Other"},
                              {OK, "Ok"},
                              {Failed, "Failed"},
                              {AllPathsFailed, "Failed"},
                              {BadDriveConnection, "Bad Drive Connection"},
                              {Expanding, "Currently Expanding"},
                              {Overheating, "Overheating"},
                              {WasOverheating, "Was Overheating"},
                              {InterimRecovery, "Interim Recovery"},
                              {NotConfigured, "Not Configured"},
                              {NotYetAvailable, "Not Yet Available"},
                              {QueuedForExpansion, "Queued for Expansion"},
                              {ReadyForRecovery, "Ready for Recovery"},
                              {Recovering, "Currently Recovering"},
                              {WrongDeviceReplaced, "Wrong Device Replaced"},
                              {EraseInProgress, "Erase in Progress"},
                              {EraseCompleted, "Erase Completed"},
                              {PathInError, "Path In Error"},
                              {SCSIIDConflict, "SCSI ID Conflict"},
                              {Ejected, "Ejected"},
                          },
                          "illegal value");
}

char const* KavrelLogicalDisk::toleranceToStr(KavrelLogicalToleranceEnum value) {
    return kavrel::nthText(value,
                           {"Unknown", "RAID 0", "RAID 1", "RAID 1 + 0", "RAID 4", "RAID 5", "RAID 5 + 1",
                            "RAID 6", "RAID 50", "RAID 60", "RAID RAM", "No RAID"},
                           "illegal tolerance value");
}

char const* KavrelLogicalDisk::multiPathAccessToStr(KavrelLogicalDriveMultiPathAccess value) {
    return kavrel::nthText(value,
                           {"Unknown", "Not supported", "Not configured", "Redundant", "Non-redundant"});
}

std::string KavrelLogicalDisk::acceleratorStatusToStr(KavrelAcceleratorStatusEnum value) {
    return kavrel::nthText(value, {"Unknown", "Enabled", "Disabled"});
}

int32_t findLogicalDiskInVector(std::string const& serialNumber, KavrelLogicalDisks const& volumes) {
    return kavrel::indexOf(
        volumes, [&](KavrelLogicalDisk const& volume) { return volume.getSerialNumber() == serialNumber; });
}

KavrelLogicalDisks findNewKQLogicalDisks(KavrelLogicalDisks const& lastSeen,
                                         KavrelLogicalDisks const& current) {
    return kavrel::lackingIn(lastSeen, current, std::mem_fn(&KavrelLogicalDisk::_logicalKQdiskInVector));
}

KavrelLogicalDisks findRemovedKQLogicalDisks(KavrelLogicalDisks const& lastSeen,
                                             KavrelLogicalDisks const& current) {
    return kavrel::lackingIn(current, lastSeen, std::mem_fn(&KavrelLogicalDisk::_logicalKQdiskInVector));
}

KavrelLogicalDisks withMembersSeen(KavrelLogicalDisks volumes, KavrelPhysicalDisks const& all) {
    for (KavrelLogicalDisk& volume : volumes) {
        volume.setLastAllPhysicalDisks(volume.logicalToAllPhysicals(all));
    }
    return volumes;
}
