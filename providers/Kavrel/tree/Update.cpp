#include <algorithm>
#include <functional>
#include <string_view>

#include "LookUp.h"
#include "tree/ControllerTree.h"

namespace TRV {

namespace {

/// What the log calls an object that is removed.
char const* wordFor(std::string_view className) {
    constexpr std::pair<std::string_view, char const*> WORDS[] = {
        {"TRV_KQDriveCage", "drive cage"},
        {"TRV_KQDriveCageLocation", "drive cage location"},
        {"TRV_KQStorageEnclosure", "enclosure"},
        {"TRV_KQStorageEnclosureLocation", "enclosure location"},
        {"TRV_KQStorageEnclosureProcessor", "enclosure processor"},
        {"TRV_KQEnclosureFirmware", "enclosure processor firmware"},
        {"TRV_KQDiskDrive", "disk"},
        {"TRV_KQDiskDriveFirmware", "disk firmware"},
        {"TRV_KQGlimDriveCarrierAppFirmware", "disk carrier application firmware"},
        {"TRV_KQGlimDriveCarrierBootldrFirmware", "disk carrier bootloader firmware"},
        {"TRV_KQDiskDriveLocation", "disk location"},
        {"TRV_KQDiskPhysicalPackage", "disk package"},
        {"TRV_KQMediaAccessStatData", "disk statistics"},
        {"TRV_KQTSASPort", "disk TSASPort"},
        {"TRV_KQTSASSCSIProtocolEndpoint", "disk TSASSCSIProtocolEndpoint"},
        {"TRV_KQStorageExtent", "extent"},
        {"TRV_KQStorageVolume", "volume"},
        {"TRV_KQStorageSetting", "setting"},
        {"TRV_KQStorageRedundancySet", "redundancy set"},
    };
    return lookUp(WORDS, className, "instance");
}

template <typename Record>
bool any(ArrayChanges::Elements<Record> const& elements) {
    return !elements.added.empty() || !elements.removed.empty();
}

}  // namespace

void ControllerTree::update(ArrayAlerts const& alerts) {
    _logger.info("handling controller");
    // Even when a real record has just come: against the empty one, all that is well would have recovered.
    if (_isPlaceholder) {
        return;
    }
    _logger.info("found storage pool");
    ArrayChanges const changes = _arrayController->manageDynamic(alerts);
    _logger.info("returned from manage dynamic");
    logChanges(changes);

    if (any(changes.enclosures) || any(changes.volumes) || any(changes.disks)) {
        addAndRemove(changes);
    }
    addGainedPaths(changes.disksWithOtherPaths);
    addGainedStatistics(changes.disksWithOtherMNPData);
    // A volume can get other members while no record says that it has changed.
    if (changes.refreshed) {
        linkMembers();
    }
}

void ControllerTree::logChanges(ArrayChanges const& changes) const {
    KavrelRecords const now = _controller->lastSeen();
    std::pair<char const*, size_t> const numbers[] = {
        {"current enclosures", now.enclosures->size()},
        {"new enclosures", changes.enclosures.added.size()},
        {"removed enclosures", changes.enclosures.removed.size()},
        {"path change enclosures", changes.enclosuresWithOtherPaths},
        {"current logical disks", now.logicalDisks->size()},
        {"new logical disks", changes.volumes.added.size()},
        {"removed logical disks", changes.volumes.removed.size()},
        {"current physical disks", now.physicalDisks->size()},
        {"new physical disks", changes.disks.added.size()},
        {"removed physical disks", changes.disks.removed.size()},
        {"config changed physical disks", changes.disksWithOtherConfiguration},
        {"spare state change physical disks", changes.disksWithOtherSpareState},
        {"path change physical disks", changes.disksWithOtherPaths.size()},
    };
    for (auto const& [what, number] : numbers) {
        _logger.info("number of %s %zu:", what, number);
    }
}

void ControllerTree::addAndRemove(ArrayChanges const& changes) {
    // What the new objects are tied to.
    for (char const* what : {"kqArraySystem", "kqPhysicalPackage", "SCSI protocol controller"}) {
        _logger.info("found %s", what);
    }
    for (size_t i = 0; i < _initiators.size(); ++i) {
        _logger.info("found initiator protocol endpoint");
    }

    // The old objects go first: an enclosure that is exchanged has the same keys as its successor.
    List<ControllerElement> gone;
    auto const search = [&](auto const& family, auto const& records) {
        for (auto const& element : family) {
            if (std::ranges::any_of(
                    records, [&](auto const& record) { return element->standsFor(_number, record); })) {
                gone.push_back(element);
            }
        }
    };
    search(_ofEnclosures, changes.enclosures.removed);
    search(_ofDisks, changes.disks.removed);
    search(_ofVolumes, changes.volumes.removed);
    remove(gone);

    unsigned const sizeBefore = _instances.size();
    _logger.info("calling createEnclosure");
    _createAllEnclosureInstances(changes.enclosures.added);
    _logger.info("return from create enclosures");
    _logger.info("calling createPhysical");
    _createAllPhysicalDiskInstances(changes.disks.added);
    _logger.info("return from create physical");
    _logger.info("calling createLogical");
    _createAllLogicalDiskInstances(changes.volumes.added);
    _logger.info("return from create logical");
    _logger.info("adding instances %u:", _instances.size() - sizeBefore);
}

void ControllerTree::remove(List<ControllerElement> const& elements) {
    if (elements.empty()) {
        return;
    }
    for (auto const& element : elements) {
        _logger.info("found %s to remove", wordFor(element->className()));
    }
    Instances const removed = _instances.remove({elements.begin(), elements.end()});
    auto const logRemoved = [&](char const* what, size_t number) {
        _logger.info("removing %s %zu:", what, number);
        for (size_t i = 0; i < number; ++i) {
            _logger.info("removing instance %zu:", i);
            _logger.info("removed instance %zu:", i);
        }
    };
    logRemoved("association instances", removed.size() - elements.size());
    logRemoved("instances", elements.size());

    auto const isRemoved = std::mem_fn(&CmpiManagedInstance::removed);
    std::erase_if(_ofEnclosures, isRemoved);
    std::erase_if(_ofDisks, isRemoved);
    std::erase_if(_ofVolumes, isRemoved);
}

void ControllerTree::addGainedPaths(KavrelPhysicalDisks const& disks) {
    if (disks.empty()) {
        return;
    }
    auto const drives = only<TRV_KQDiskDrive>(_ofDisks);
    auto const extents = only<TRV_KQStorageExtent>(_ofDisks);
    for (size_t i = 0; i < disks.size(); ++i) {
        KavrelPhysicalDisk const& disk = disks[i];
        KavrelPhysicalPaths gained;
        findNewKQPhysicalPaths(disk.getLastAllPhysicalPaths(), disk.getPaths(), gained);
        _logger.info("previous paths for physical %zu: %zu", i, disk.getLastAllPhysicalPaths().size());
        _logger.info("current paths for physical %zu: %zu", i, disk.getPaths().size());
        _logger.info("new paths for physical %zu: %zu", i, gained.size());

        auto const drive = find(drives, disk);
        auto const extent = find(extents, disk);
        if (drive == nullptr || extent == nullptr) {
            continue;
        }
        for (KavrelPhysicalPath const& path : gained) {
            // The objects of a path that vanished have stayed, and serve again when it comes back.
            List<DiskElement> own;
            std::ranges::copy_if(_ofDisks, std::back_inserter(own),
                                 [&](auto const& element) { return element->standsFor(_number, disk); });
            auto const ports = only<TRV_KQTSASPort>(own);
            if (std::ranges::find(ports, path.getPort(), &DiskPathElement::getPort) != ports.end()) {
                continue;
            }
            int index = 0;
            while (std::ranges::find(ports, index, &DiskPathElement::getPathIndex) != ports.end()) {
                ++index;
            }
            if (std::ranges::find(_initiators, path.getPort(), &InitiatorElement::getPort) !=
                _initiators.end()) {
                _logger.info("found IPE to associate");
            }
            _logger.info("found SE to associate");
            _logger.info("found disk drive to associate");
            addPath(disk, path, index, drive, extent);
        }
    }
}

void ControllerTree::addGainedStatistics(KavrelPhysicalDisks const& disks) {
    for (KavrelPhysicalDisk const& disk : disks) {
        auto const drive = find(only<TRV_KQDiskDrive>(_ofDisks), disk);
        if (drive != nullptr && find(only<TRV_KQMediaAccessStatData>(_ofDisks), disk) == nullptr) {
            addStatistics(disk, drive);
        }
    }
}

void ControllerTree::manageRedundancySets(bool indicationsEnabled) const {
    for (auto const& set : only<TRV_KQStorageRedundancySet>(_ofVolumes)) {
        set->manageDynamic(indicationsEnabled);
    }
}

}  // namespace TRV
