/*
 * Fills in the pools of one adapter and the capabilities that go with them. A pool's space is the
 * sum of the capacities of drives picked by usage, and one shared routine writes it with the
 * suffixes that set the pools apart. The two primordial pools add up their drives at each call,
 * while the storage pool gives the figure taken when it was made. The capabilities follow from the
 * kind of pool and the number of member drives.
 */
#include "elements/Pools.h"

#include "ProviderFramework/util/CimValues.h"

namespace TRV {

void SasPool::keys(KeyWriter& key) {
    key.text("InstanceID", numberedId({_hba.hbaIndex}));
}

// Adds up in 64 bits, with a megabyte as 1,048,576 bytes: three drives of 140,014 megabytes make
// 440,445,960,192. Without a matching drive the sum is 0.
uint64_t SasPool::spaceOf(SasDriveUsage usage) const {
    uint64_t bytes = 0;
    for (SasPhyDrvRecord const* drive : SasList(_hba.phyDrvList)) {
        bytes += drive->usage == usage ? bytesOf(drive->capacityMB) : 0;
    }
    return bytes;
}

uint64_t SasPool::configuredSpace() const {
    return spaceOf(SasDriveUsage::Member) + spaceOf(SasDriveUsage::Spare);
}

// The keys go between the name and the PoolID, the order that the class tests compare. An empty
// primordial leaves that property out. The serial number is the same for all pools of an adapter,
// so idSuffix has to differ from pool to pool.
void SasPool::describe(PropertyWriter& property, char const* nameSuffix, char const* idSuffix,
                       std::optional<bool> primordial, uint64_t totalSpace) const {
    property.text("ElementName", makeSasHbaName(_hba) + nameSuffix)
        .keys()
        .text("PoolID", std::string(_hba.serialNumber) + idSuffix)
        .boolean("Primordial", primordial)
        .uint64("RemainingManagedSpace", 0)
        .uint64("TotalManagedSpace", totalSpace);
}

void TRV_SASPrimordialPool::properties(PropertyWriter& property) {
    describe(property, ":Primordial Pool", "", std::nullopt, configuredSpace());
}

void TRV_SASPrimordialPoolNoRaid::properties(PropertyWriter& property) {
    describe(property, ":Primordial Pool(No Raid)", ":NORAID", std::nullopt,
             spaceOf(SasDriveUsage::Unassigned));
}

void TRV_SASStoragePool::properties(PropertyWriter& property) {
    describe(property, ":Storage Pool", ":1", false, _totalManagedSpace);
}

std::string TRV_SASStorageCapabilities::_makeInstanceID() const {
    // Each kind needs its own row, since the class name and the adapter's index are the same for
    // all capabilities of one adapter. The dashes belong to the rows, as in
    // TRV_SASStorageCapabilities-StoragePool-0.
    constexpr std::pair<PoolKind, char const*> POOLS[] = {
        {PoolKind::Primordial, "-PrimordialPool-"},
        {PoolKind::PrimordialNoRaid, "-PrimordialPoolNoRaid-"},
        {PoolKind::Storage, "-StoragePool-"},
    };
    return std::string(className()) + lookUp(POOLS, _poolKind, "") + std::to_string(_hba.hbaIndex);
}

void TRV_SASStorageCapabilities::keys(KeyWriter& key) {
    key.text("InstanceID", _makeInstanceID());
}

void TRV_SASStorageCapabilities::properties(PropertyWriter& property) {
    struct Redundancy {
        uint16_t most;
        uint16_t leastOfData;
        bool noSinglePointOfFailure;
    };
    constexpr Redundancy NO_RAID = {0, 0, false};
    constexpr Redundancy ONE_MEMBER = {1, 0, false};
    constexpr Redundancy REDUNDANT = {2, 1, true};

    // Spares are left out here, although they count towards configuredSpace().
    int members = 0;
    for (SasPhyDrvRecord const* drive : SasList(_hba.phyDrvList)) {
        members += drive->usage == SasDriveUsage::Member;
    }
    // The kind is tested first, so the pool of unassigned drives shows no redundancy however many
    // members there are. Exactly one member gives 1, 0 and false. No members at all gives the same
    // as two or more: 2, 1 and true.
    Redundancy const redundancy = _poolKind == PoolKind::PrimordialNoRaid ? NO_RAID
                                  : members == 1                          ? ONE_MEMBER
                                                                          : REDUNDANT;
    property.text("ElementName", makeSasHbaName(_hba))
        .keys()
        .uint16("DeltaReservationDefault", 0)
        .uint16("DeltaReservationMax", 0)
        .uint16("DeltaReservationMin", 0)
        .uint16("ElementType", ELEMENT_TYPE_STORAGE_POOL)
        .uint16("PackageRedundancyMin", 0)
        .uint16("DataRedundancyDefault", redundancy.most)
        .uint16("DataRedundancyMax", redundancy.most)
        .uint16("DataRedundancyMin", redundancy.leastOfData)
        .boolean("NoSinglePointOfFailure", redundancy.noSinglePointOfFailure)
        .boolean("NoSinglePointOfFailureDefault", redundancy.noSinglePointOfFailure)
        .uint16("PackageRedundancyDefault", redundancy.most)
        .uint16("PackageRedundancyMax", redundancy.most);
}

}  // namespace TRV
