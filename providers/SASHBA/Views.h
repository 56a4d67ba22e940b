// What the provider knows of each of the library's records: its number, and the instances made of it. After
// an update a view's record may be freed; only the number tells whether it is still there.
#pragma once

#include <memory>
#include <set>
#include <vector>

#include "Announced.h"
#include "ProviderFramework/model/CmpiManagedInstanceCollection.h"
#include "elements/Associations.h"

namespace TRV {

template <typename Record>
struct SasView {
    SasView(Logger const& logger, char const* name, Record* record) : record(record) {
        announced(logger, name);
    }

    Record* record;
    /// Those that read the record; their associations go with them. An adapter's never go.
    CmpiManagedInstanceCollection::Instances instances;
};

struct SASLogicalDrives : SasView<SasLogDrvRecord> {
    SASLogicalDrives(Logger const& logger, SasLogDrvRecord* record)
        : SasView(logger, "SASLogicalDrives", record), logDrvNumber(record->logDrvNumber) {}

    uint32_t logDrvNumber;
    std::shared_ptr<TRV_SASStorageVolume> volume;
    /// Null without spares.
    std::shared_ptr<TRV_SASStorageRedundancySet> redundancySet;
};

struct SASStorageBox : SasView<SasBoxRecord> {
    SASStorageBox(Logger const& logger, SasBoxRecord* record)
        : SasView(logger, "SASStorageBox", record),
          boxNumber(record->boxNumber),
          sasAddress(record->sasAddress) {}

    uint32_t boxNumber;
    SasAddress sasAddress;
    std::shared_ptr<TRV_SASDriveCage> driveCage;
    std::shared_ptr<TRV_SASStorageEnclosureProcessor> enclosureProcessor;
};

struct TRV_SASPhyscialDisk : SasView<SasPhyDrvRecord> {
    TRV_SASPhyscialDisk(Logger const& logger, SasPhyDrvRecord* record)
        : SasView(logger, "TRV_SASPhyscialDisk", record), driveIndex(record->driveIndex) {}

    uint32_t driveIndex;
    std::shared_ptr<TRV_SASDiskDrive> diskDrive;
    std::shared_ptr<TRV_SASStorageExtent> extent;
    std::shared_ptr<TRV_SASDiskPhysicalPackage> package;
    /// The cage that it was last linked to, and that link. Both go with their box.
    std::weak_ptr<TRV_SASDriveCage> cage;
    std::weak_ptr<TRV_SASDriveCageDiskPhysicalPackage> cageLink;
};

struct SASHBA : SasView<SasHbaRecord> {
    SASHBA(Logger const& logger, SasHbaRecord* record)
        : SasView(logger, "SASHBA", record), hbaIndex(record->hbaIndex) {}

    uint32_t hbaIndex;
    std::shared_ptr<TRV_SASArraySystem> arraySystem;
    std::shared_ptr<TRV_SASArrayController> arrayController;
    std::shared_ptr<TRV_SASSCSIProtocolController> scsiProtocolController;
    std::shared_ptr<TRV_SASPrimordialPool> primordialPool;
    std::shared_ptr<TRV_SASPrimordialPoolNoRaid> noRaidPool;
    std::shared_ptr<TRV_SASStoragePool> storagePool;

    /// In the order of their numbers.
    std::vector<SASLogicalDrives> logicalDrives;
    std::vector<SASStorageBox> storageBoxes;
    std::vector<TRV_SASPhyscialDisk> physicalDisks;

    /// What has lost its record and may come back. A box does so under a new number.
    std::set<uint32_t> retiredLogicalDrives;
    std::set<SasAddress> retiredBoxes;
};

}  // namespace TRV
