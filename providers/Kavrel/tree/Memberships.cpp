#include <algorithm>

#include "tree/ControllerTree.h"

namespace TRV {

namespace {

bool isData(KavrelPhysicalDisk const& disk) {
    return disk.getConfiguration() == KavrelPhysicalDiskConfigEnum::Data;
}

bool isSpare(KavrelPhysicalDisk const& disk) {
    return disk.getConfiguration() == KavrelPhysicalDiskConfigEnum::Spare;
}

}  // namespace

template <typename Class, typename First, typename Second>
void ControllerTree::link(std::shared_ptr<First> const& first, std::shared_ptr<Second> const& second) {
    if (first == nullptr || second == nullptr) {
        return;
    }
    Link& link = _links[{first.get(), second.get(), typeid(Class)}];
    // One that went with an end may be met again: a new object can get the address of the old.
    if (link.association == nullptr || link.association->removed()) {
        link.association = add<Class>(first, second);
    }
    link.wanted = true;
}

void ControllerTree::linkMembers() {
    KavrelRecords const records = _controller->lastSeen();
    updateRedundancySets(*records.logicalDisks);
    for (auto& [ends, link] : _links) {
        link.wanted = false;
    }

    auto const cages = only<TRV_KQDriveCage>(_ofEnclosures);
    auto const packages = only<TRV_KQDiskPhysicalPackage>(_ofDisks);
    auto const extents = only<TRV_KQStorageExtent>(_ofDisks);
    ExtentsByID extentsByID;
    for (KavrelPhysicalDisk const& disk : *records.physicalDisks) {
        auto const& extent = extentsByID[disk.getId()] = find(extents, disk);
        if (isData(disk)) {
            link<TRV_KQStoragePoolStorageExtent>(_pool, extent);
        }
        for (auto const& cage : cages) {
            if (static_cast<int32_t>(cage->getEnclosureBoxNumber()) == disk.getEnclosureBoxNumber()) {
                link<TRV_KQDriveCageDiskPhysicalPackage>(find(packages, disk), cage);
            }
        }
    }
    auto const volumes = only<TRV_KQStorageVolume>(_ofVolumes);
    auto const sets = only<TRV_KQStorageRedundancySet>(_ofVolumes);
    for (KavrelLogicalDisk const& record : *records.logicalDisks) {
        linkVolume(record, find(volumes, record), find(sets, record), extentsByID);
    }

    Instances unwanted;
    for (auto const& [ends, link] : _links) {
        if (!link.wanted) {
            unwanted.push_back(link.association);
        }
    }
    if (!unwanted.empty()) {
        _instances.remove(unwanted);
        std::erase_if(_links, [](auto const& entry) { return !entry.second.wanted; });
    }
}

void ControllerTree::updateRedundancySets(KavrelLogicalDisks const& volumes) {
    auto const sets = only<TRV_KQStorageRedundancySet>(_ofVolumes);
    List<ControllerElement> gone;
    for (KavrelLogicalDisk const& volume : volumes) {
        auto const set = find(sets, volume);
        // A set outlasts a spare that is pulled, and then tells that the redundancy is lost.
        if (volume.spareDiskIDs.empty()) {
            if (set != nullptr && std::ranges::find(gone, set) == gone.end()) {
                gone.push_back(set);
            }
        } else if (set == nullptr && std::ranges::any_of(volume.getLastAllPhysicalDisks(), isSpare)) {
            add<TRV_KQStorageRedundancySet>(_number, volume, _controller);
        }
    }
    remove(gone);
}

void ControllerTree::linkVolume(KavrelLogicalDisk const& record,
                                std::shared_ptr<TRV_KQStorageVolume> const& volume,
                                std::shared_ptr<TRV_KQStorageRedundancySet> const& set,
                                ExtentsByID const& extents) {
    KavrelPhysicalDisks const& members = record.getLastAllPhysicalDisks();
    for (KavrelPhysicalDisk const& disk : members) {
        auto const& extent = extents.at(disk.getId());
        if (isData(disk)) {
            link<TRV_KQStorageExtentStorageVolume>(volume, extent);
            link<TRV_KQStorageRedundancySetStorageExtent>(set, extent);
        } else if (isSpare(disk)) {
            link<TRV_KQSpareExtentStorageRedundancySet>(set, extent);
            int32_t const replacedID = record.getReplacedDiskID(static_cast<uint32_t>(disk.getId()));
            auto const replaced = std::ranges::find(members, replacedID, &KavrelPhysicalDisk::getId);
            if (replaced != members.end() && isData(*replaced)) {
                link<TRV_KQSpareExtentStorageExtent>(extent, extents.at(replacedID));
            }
        }
    }
}

}  // namespace TRV
