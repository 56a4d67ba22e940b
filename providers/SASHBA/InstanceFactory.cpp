/*
 * Turns the record lists of the SAS adapters into published instances and the associations that
 * join them. For each adapter it creates the instances of the adapter itself, then its logical
 * drives, its storage boxes and last its physical drives, since a drive is linked to volumes and
 * cages that must already exist. SASHBA and its views of drives and boxes keep those instances
 * that later steps need as ends of associations. A single collection that joins all the adapters
 * closes the work.
 */
#include <algorithm>

#include "TRVSASHBAProvider.h"

namespace TRV {

namespace {

/// The first logical drive that has the drive in the list, or null.
SASLogicalDrives const* findLogDrv(SASHBA const& hba, SasDriveList (SasLogDrvRecord::*list)() const,
                                   uint32_t driveIndex) {
    // The list is passed as a member function, so members and spares share one search. The result
    // points into hba.logicalDrives; callers compare its address at once and don't keep it.
    auto const found = std::ranges::find_if(hba.logicalDrives, [&](SASLogicalDrives const& logDrv) {
        return (logDrv.record->*list)().contains(driveIndex);
    });
    return found == hba.logicalDrives.end() ? nullptr : &*found;
}

// The logical drives are sorted by number, so a physical drive listed in several counts for the
// one with the lowest number.
SASLogicalDrives const* _findLogDrvByMember(SASHBA const& hba, uint32_t driveIndex) {
    return findLogDrv(hba, &SasLogDrvRecord::members, driveIndex);
}

SASLogicalDrives const* _findLogDrvBySpare(SASHBA const& hba, uint32_t driveIndex) {
    return findLogDrv(hba, &SasLogDrvRecord::spares, driveIndex);
}

/// For a drive in no box, a number that no box has.
uint32_t boxNumberOf(SasPhyDrvRecord const& drive) {
    // The subtraction is unsigned, so an id below inBox wraps round: one less gives 4294967295.
    // _findStorageBox then finds nothing and _linkToBox leaves the drive without a cage.
    return drive.boxId - SasPosition::inBox;
}

SASStorageBox const* _findStorageBox(SASHBA const& hba, uint32_t boxNumber) {
    auto const found = std::ranges::find(hba.storageBoxes, boxNumber, &SASStorageBox::boxNumber);
    return found == hba.storageBoxes.end() ? nullptr : &*found;
}

}  // namespace

// For what belongs to one drive or box: the instance is built from the adapter's record and the
// view's, and is listed in the view as well as published. Both record pointers are dereferenced,
// so they must be set.
template <typename Instance, typename View>
std::shared_ptr<Instance> TRVSASHBAProvider::addFor(SASHBA const& hba, View& view) {
    // The view has it first: whatever fails, nothing is published that could outlive the record.
    auto const instance = std::make_shared<Instance>(_logger, *hba.record, *view.record);
    view.instances.push_back(instance);
    _instances.createInstance(instance);
    return instance;
}

void TRVSASHBAProvider::_cmpiManagedInstanceFactory() {
    _logger.info("_cmpiManagedInstanceFactory");
    CreateSasLists(&_sasRoot);
    // No adapters, so nothing is published, not even the collection. This also guarantees that
    // _hbas has a front() further down.
    if (_sasRoot.hbaList == nullptr) {
        return;
    }
    // Switched on for this one update and off again straight after, so later updates run without
    // it.
    _sasRoot.resolveLocations = 1;
    UpdateSasData(&_sasRoot);
    _sasRoot.resolveLocations = 0;

    for (SasHbaRecord* const record : SasList(_sasRoot.hbaList)) {
        // The reference is used only within this round, before _hbas grows again.
        SASHBA& hba = _hbas.emplace_back(_logger, record);
        _createHbaInstances(hba);
        // The order of these three loops matters: _createPhyDrvInstances looks through the logical
        // drives and boxes created before it, and would find none to link if it ran first.
        for (SasLogDrvRecord* const logDrv : SasList(record->logDrvList)) {
            _createLogDrvInstances(hba, logDrv);
        }
        for (SasBoxRecord* const box : SasList(record->boxList)) {
            _createEnclosureInstances(hba, box);
        }
        for (SasPhyDrvRecord* const drive : SasList(record->phyDrvList)) {
            _createPhyDrvInstances(hba, drive);
        }
    }

    // One collection serves all adapters. It is built from the record of the first, and the loop
    // then ties the array system of each adapter to it.
    auto const collection = add<TRV_SASStorageSpecificCollection>(_hbas.front().record);
    for (SASHBA const& hba : _hbas) {
        add<TRV_SASStorageSpecificCollectionArraySystem>(hba.arraySystem, collection);
    }
    add<TRV_SASStorageGroupHostedCollection>(ComputerSystemEnd(), collection);
}

// Must run before the other create methods for the same adapter, because they use the array
// system, pools and protocol controller that it stores in hba. What only this method needs stays
// in local variables.
void TRVSASHBAProvider::_createHbaInstances(SASHBA& hba) {
    SasHbaRecord const& record = *hba.record;
    _logger.info("_createHbaInstances: HBA index %d, model %d", hba.hbaIndex, record.modelCode);

    auto const system = hba.arraySystem = add<TRV_SASArraySystem>(record);
    hba.arrayController = add<TRV_SASArrayController>(record);
    auto const package = add<TRV_SASPhysicalPackage>(record);
    auto const portController = add<TRV_SASPortController>(record);
    auto const port = add<TRV_SASDAPort>(record);
    auto const firmware = add<TRV_SASFirmware>(record);
    hba.primordialPool = add<TRV_SASPrimordialPool>(record);
    // The three capabilities share a class and differ only in their PoolKind, which has to match
    // the pool they are joined to below.
    auto const primordialCapabilities = add<TRV_SASStorageCapabilities>(record, PoolKind::Primordial);
    hba.noRaidPool = add<TRV_SASPrimordialPoolNoRaid>(record);
    auto const noRaidCapabilities = add<TRV_SASStorageCapabilities>(record, PoolKind::PrimordialNoRaid);
    hba.storagePool = add<TRV_SASStoragePool>(record);
    auto const storageCapabilities = add<TRV_SASStorageCapabilities>(record, PoolKind::Storage);
    auto const endpoint = add<TRV_SASSCSIProtocolEndpoint>(record);
    hba.scsiProtocolController = add<TRV_SASSCSIProtocolController>(record);
    auto const location = add<TRV_SASArraySystemLocation>(record);
    auto const product = add<TRV_SASProduct>(record);

    // Associations come after all their ends. The order of the arguments belongs to the class: the
    // system is first in most of these, but second after the firmware and the package.
    add<TRV_SASArraySystemSCSIProtocolController>(system, hba.scsiProtocolController);
    add<TRV_SASArraySystemPortController>(system, portController);
    add<TRV_SASArraySystemDAPort>(system, port);
    add<TRV_SASArraySystemPrimordialPool>(system, hba.primordialPool);
    add<TRV_SASArraySystemPrimordialPoolNoRaid>(system, hba.noRaidPool);
    add<TRV_SASArraySystemStoragePool>(system, hba.storagePool);
    add<TRV_SASPrimordialPoolStoragePool>(hba.primordialPool, hba.storagePool);
    add<TRV_SASComputerSystemArraySystem>(ComputerSystemEnd(), system);
    add<TRV_SASArraySystemArrayController>(system, hba.arrayController);
    add<TRV_SASProductPhysicalPackage>(product, package);
    add<TRV_SASArraySystemFirmware>(firmware, system);
    add<TRV_SASFirmwareArraySystem>(firmware, system);
    add<TRV_SASDAPortSCSIProtocolEndpoint>(port, endpoint);
    add<TRV_SASPhysicalPackageArraySystem>(package, system);
    add<TRV_SASPhysicalPackageArraySystemLocation>(location, package);
    add<TRV_SASSCSIProtocolEndpointSCSIProtocolController>(endpoint, hba.scsiProtocolController);
    add<TRV_SASPrimordialPoolStorageCapabilities>(primordialCapabilities, hba.primordialPool);
    add<TRV_SASPrimordialPoolNoRaidStorageCapabilities>(noRaidCapabilities, hba.noRaidPool);
    add<TRV_SASStoragePoolStorageCapabilities>(storageCapabilities, hba.storagePool);
}

// Needs the adapter's instances in hba. The returned reference is to the new element of
// hba.logicalDrives.
SASLogicalDrives const& TRVSASHBAProvider::_createLogDrvInstances(SASHBA& hba, SasLogDrvRecord* record) {
    uint32_t const number = record->logDrvNumber;
    // Keeps the list sorted by number whatever order the records come in: after 0 and 2, number 1
    // is put between them. The search relies on that order, so nothing may be appended without it.
    auto const place =
        std::ranges::lower_bound(hba.logicalDrives, number, {}, &SASLogicalDrives::logDrvNumber);
    SASLogicalDrives& logDrv = *hba.logicalDrives.emplace(place, _logger, record);
    _logger.info("_createLogDrvInstances: HBA index %d, Log Drv index %d", hba.hbaIndex, number);

    logDrv.volume = addFor<TRV_SASStorageVolume>(hba, logDrv);
    auto const setting = addFor<TRV_SASStorageSetting>(hba, logDrv);
    // Without spares redundancySet stays null, and _linkToLogDrv tests it before it makes a link
    // to the set.
    if (record->spareCount != 0) {
        logDrv.redundancySet = addFor<TRV_SASStorageRedundancySet>(hba, logDrv);
        _logger.info("log drive %d created a redundancy set instance...", number);
    } else {
        _logger.info("log drive %d doesn't have spare, NO redundancy set instance...", number);
    }

    add<TRV_SASStorageVolumeStorageSetting>(logDrv.volume, setting);
    add<TRV_SASArraySystemStorageVolume>(hba.arraySystem, logDrv.volume);
    add<TRV_SASSCSIProtocolControllerStorageVolume>(hba.scsiProtocolController, logDrv.volume);
    add<TRV_SASStoragePoolStorageVolume>(hba.storagePool, logDrv.volume);
    return logDrv;
}

// Boxes are kept in the order of their records, as _findStorageBox searches them by number from
// the front.
void TRVSASHBAProvider::_createEnclosureInstances(SASHBA& hba, SasBoxRecord* record) {
    SASStorageBox& box = hba.storageBoxes.emplace_back(_logger, record);
    _logger.info("_createEnclosureInstances: HBA index %d, Storage Box index %d", hba.hbaIndex,
                 box.boxNumber);

    // The cage is kept in the box because _linkToBox needs it as the end of the link to each drive
    // inside.
    box.driveCage = addFor<TRV_SASDriveCage>(hba, box);
    auto const firmware = addFor<TRV_SASEnclosureFirmware>(hba, box);
    auto const enclosure = addFor<TRV_SASStorageEnclosure>(hba, box);
    box.enclosureProcessor = addFor<TRV_SASStorageEnclosureProcessor>(hba, box);
    auto const location = addFor<TRV_SASStorageEnclosureLocation>(hba, box);

    add<TRV_SASArraySystemStorageEnclosureProcessor>(hba.arraySystem, box.enclosureProcessor);
    add<TRV_SASStorageEnclosureDriveCage>(enclosure, box.driveCage);
    add<TRV_SASStorageEnclosureEnclosureLocation>(location, enclosure);
    add<TRV_SASStorageEnclosureProcessorEnclosureFirmware>(firmware, box.enclosureProcessor);
    add<TRV_SASStorageEnclosureStorageEnclosureProcessor>(enclosure, box.enclosureProcessor);
}

// Expects the logical drives and boxes of the adapter to be there already, and links the new drive
// to them at the end.
void TRVSASHBAProvider::_createPhyDrvInstances(SASHBA& hba, SasPhyDrvRecord* record) {
    TRV_SASPhyscialDisk& disk = hba.physicalDisks.emplace_back(_logger, record);
    _logger.info("_createPhyDrvInstances: HBA index %d, Phy Drv index %d, Box index %d", hba.hbaIndex,
                 disk.driveIndex, boxNumberOf(*record));

    disk.diskDrive = addFor<TRV_SASDiskDrive>(hba, disk);
    disk.extent = addFor<TRV_SASStorageExtent>(hba, disk);
    auto const firmware = addFor<TRV_SASDiskDriveFirmware>(hba, disk);
    disk.package = addFor<TRV_SASDiskPhysicalPackage>(hba, disk);
    auto const location = addFor<TRV_SASDiskDriveLocation>(hba, disk);

    add<TRV_SASArraySystemDiskDrive>(hba.arraySystem, disk.diskDrive);
    add<TRV_SASArraySystemStorageExtent>(hba.arraySystem, disk.extent);
    add<TRV_SASDiskDriveDiskDriveFirmware>(firmware, disk.diskDrive);
    add<TRV_SASDiskPhysicalPackageDiskDrive>(disk.package, disk.diskDrive);
    add<TRV_SASDiskPhysicalPackageDiskDriveLocation>(location, disk.package);
    // An unassigned drive gives its extent to the pool without RAID only. Members, spares and any
    // other usage go into both the storage pool and the primordial pool.
    if (record->usage == SasDriveUsage::Unassigned) {
        add<TRV_SASPrimordialPoolNoRaidStorageExtent>(hba.noRaidPool, disk.extent);
    } else {
        add<TRV_SASStoragePoolStorageExtent>(hba.storagePool, disk.extent);
        add<TRV_SASPrimordialPoolStorageExtent>(hba.primordialPool, disk.extent);
    }
    // Each logical drive is offered, and _linkToLogDrv picks the one that fits, so a drive gets at
    // most one link as a member or spare.
    for (SASLogicalDrives const& logDrv : hba.logicalDrives) {
        _linkToLogDrv(hba, disk, logDrv);
    }
    _linkToBox(hba, disk);
}

void TRVSASHBAProvider::_linkToLogDrv(SASHBA const& hba, TRV_SASPhyscialDisk const& disk,
                                      SASLogicalDrives const& logDrv) {
    SasDriveUsage const usage = disk.record->usage;
    // The usage alone doesn't tell which logical drive it is, so the search must lead back to this
    // very one. If drives 0 and 1 both list the disk, the call for 1 finds 0 and adds nothing.
    if (usage == SasDriveUsage::Member && _findLogDrvByMember(hba, disk.driveIndex) == &logDrv) {
        add<TRV_SASStorageExtentStorageVolume>(disk.extent, logDrv.volume);
        // Members are tied to the redundancy set only where spares have made one.
        if (logDrv.redundancySet) {
            add<TRV_SASStorageRedundancySetStorageExtent>(logDrv.redundancySet, disk.extent);
            _logger.info("log drive %d created an TRV_SASStorageRedundancySetStorageExtent instance",
                         logDrv.logDrvNumber);
        }
    } else if (usage == SasDriveUsage::Spare && logDrv.redundancySet &&
               _findLogDrvBySpare(hba, disk.driveIndex) == &logDrv) {
        // A spare is linked to the set and not to the volume, so a logical drive without a set
        // gets no link for it.
        add<TRV_SASSpareExtentStorageRedundancySet>(disk.extent, logDrv.redundancySet);
        _logger.info("log drive %d created an TRV_SASSpareExtentStorageRedundancySet instance",
                     logDrv.logDrvNumber);
    }
}

// Can be called again for a drive that is already linked: it does nothing if the cage is the same,
// and moves the link if it is another.
void TRVSASHBAProvider::_linkToBox(SASHBA const& hba, TRV_SASPhyscialDisk& disk) {
    SASStorageBox const* const box = _findStorageBox(hba, boxNumberOf(*disk.record));
    // The cage is held weakly. Before the first link, or when the old cage is gone, lock() gives
    // null, which differs from the box's cage, and the link is made.
    if (box == nullptr || disk.cage.lock() == box->driveCage) {
        return;
    }
    // The old link goes first, so that the drive is never published in two cages. On the first
    // call there is none to remove.
    if (auto const former = disk.cageLink.lock()) {
        _instances.remove({former});
    }
    // Both are remembered as weak references, so the disk doesn't keep a removed link or cage
    // alive.
    disk.cageLink = add<TRV_SASDriveCageDiskPhysicalPackage>(box->driveCage, disk.package);
    disk.cage = box->driveCage;
}

}  // namespace TRV
