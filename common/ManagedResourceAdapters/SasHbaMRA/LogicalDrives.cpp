/*
 * Reads the RAID sets of an adapter into its list of logical drives and lets them settle the
 * status and usage of the physical drives. CreateSasLogDrvList drives a scan: readRaidSets asks
 * for each set, UpdateLogDrvData copies the answer and marks the drives it names as seen, and
 * keepDrives does the same from memory for sets that gave no answer. Only then may
 * removeUnseenDrives drop the rest. What one scan leaves in the records (silent, raidSets,
 * statusInSet, usageInSet, answeredWithSet) is what the next one falls back on.
 */
#include <bitset>

#include "ManagedResourceAdapters/SasHbaMRA/Models.h"
#include "ManagedResourceAdapters/SasHbaMRA/SasHbaMRA.h"
#include "ManagedResourceAdapters/SasHbaMRA/Support.h"

using namespace sas;

namespace {

// Indexes run from 0 to 253 and drive numbers from 1 to 254, so that both, and the loop counter
// that ends at 254, fit in a uint8_t.
constexpr uint8_t maxRaidSets = 254;

constexpr std::pair<CsmiRaidConfig::Type, SasRaidLevel> raidLevels[] = {
    {CsmiRaidConfig::raid0, SasRaidLevel::Raid0},   {CsmiRaidConfig::raid1, SasRaidLevel::Raid1},
    {CsmiRaidConfig::raid10, SasRaidLevel::Raid10}, {CsmiRaidConfig::raid5, SasRaidLevel::Raid5},
    {CsmiRaidConfig::raid15, SasRaidLevel::Raid15}, {CsmiRaidConfig::volume, SasRaidLevel::Volume},
};

struct State {
    SasLogDrvStatus status;
    SasCondition condition;
};
// The condition is coarser than the status: a rebuilding set counts as degraded and an offline one
// as failed. A status missing here becomes Other in both.
constexpr std::pair<CsmiRaidConfig::Status, State> states[] = {
    {CsmiRaidConfig::ok, {SasLogDrvStatus::Ok, SasCondition::Ok}},
    {CsmiRaidConfig::degraded, {SasLogDrvStatus::Degraded, SasCondition::Degraded}},
    {CsmiRaidConfig::rebuilding, {SasLogDrvStatus::Rebuilding, SasCondition::Degraded}},
    {CsmiRaidConfig::failed, {SasLogDrvStatus::Failed, SasCondition::Failed}},
    {CsmiRaidConfig::offline, {SasLogDrvStatus::Offline, SasCondition::Failed}},
};

// A drive being rebuilt works itself, so it is Ok; the set's own state shows the rebuild.
constexpr std::pair<CsmiRaidDrive::Status, SasDriveStatus> driveStatuses[] = {
    {CsmiRaidDrive::ok, SasDriveStatus::Ok},
    {CsmiRaidDrive::rebuilding, SasDriveStatus::Ok},
    {CsmiRaidDrive::failed, SasDriveStatus::Failed},
    {CsmiRaidDrive::degraded, SasDriveStatus::PredictiveFailure},
};

// Any other usage becomes Unassigned, yet UpdateLogDrvData still lists such a drive among the
// members, since only Spare goes to the spares.
constexpr std::pair<CsmiRaidDrive::Usage, SasDriveUsage> usages[] = {
    {CsmiRaidDrive::member, SasDriveUsage::Member},
    {CsmiRaidDrive::spare, SasDriveUsage::Spare},
};

/// A record for a drive that only the configuration tells of.
SasPhyDrvRecord* newAbsentDrive(SasHbaRecord* hba, CsmiRaidDrive const& entry) {
    SasPhyDrvRecord* const drive = NewPhyDrv(hba);
    if (!drive) {
        return nullptr;
    }
    drive->locationUnknown = true;
    setText(drive->modelText, textIn(entry.model));
    setText(drive->firmwareRevision, textIn(entry.firmware));
    RemoveLeadingBlanks(drive->serialNumber, sizeof(drive->serialNumber), entry.serialNumber,
                        sizeof(entry.serialNumber));
    drive->sasAddress = entry.sasAddress;
    setText(drive->sasAddressText, entry.sasAddress);
    // Known models name their drives by port, even one whose phy isn't known; on a generic adapter
    // the name comes from the configuration.
    drive->packageCode = HasPortNames(hba->modelCode) ? SasNaming::ByPort : SasNaming::FromRaidConfiguration;
    // The configuration tells nothing of the following, so each is set to its explicit unknown or
    // other value.
    drive->placementCode = SasPlacement::Unknown;
    drive->interfaceCode = SasInterface::Other;
    drive->ssdInfoCode = SasSolidState::Unknown;
    ForgetSSDWear(drive);
    drive->carrierAuthStatus = SasCarrierStatus::Unknown;
    return drive;
}

// Reuses the record of an earlier scan, so that its silent flag survives. A new one belongs to the
// adapter's list once inserted; the result is null when memory is short.
SasLogDrvRecord* findOrAddLogDrv(SasHbaRecord* hba, uint8_t number) {
    if (SasLogDrvRecord* const listed = FindLogDrv(hba->logDrvList, number)) {
        return listed;
    }
    auto* const logDrv = allocate<SasLogDrvRecord>();
    if (logDrv) {
        logDrv->hbaIndex = hba->hbaIndex;
        logDrv->logDrvNumber = number;
        hba->logDrvList = InsertLogDrv(hba->logDrvList, logDrv);
    }
    return logDrv;
}

/// By the logical drives' numbers. The sets' indexes may have gaps.
using RaidSets = std::bitset<maxRaidSets + 1>;

/// A deleted set refuses the request just as an unreadable one may: only the adapter's count tells them
/// apart.
void removeDeletedSets(SasHbaRecord* hba, RaidSets const& answered, uint32_t counted) {
    // Counts only the sets that answered last time and don't now.
    uint32_t fallenSilent = 0;
    for (SasLogDrvRecord const* logDrv : SasList(hba->logDrvList)) {
        fallenSilent += !answered[logDrv->logDrvNumber] && !logDrv->silent;
    }
    // True if the adapter's count dropped by at least as many sets as have just gone silent. With
    // 3 sets before, 2 counted now and one newly silent, 3 >= 2 + 1 and the set was deleted; with
    // 3 still counted, 3 >= 4 fails and it is merely unreadable. The 64-bit sum can't wrap.
    bool const countFell = hba->raidSets >= uint64_t{counted} + fallenSilent;
    for (SasLogDrvRecord* const logDrv : SasList(hba->logDrvList)) {
        bool const silent = !answered[logDrv->logDrvNumber];
        // If as many sets answered as were counted, none of the silent ones can exist any more.
        // Otherwise a falling count condemns only the newly silent: one that was silent before may
        // still be there.
        if (silent && (answered.count() >= counted || (countFell && !logDrv->silent))) {
            DiscardRecord(hba, logDrv);
        } else {
            logDrv->silent = silent;
        }
    }
    hba->raidSets = counted;
}

// Fails only if the adapter's summary can't be read or memory is short, and then leaves the list
// and raidSets as they were. A single set that refuses is skipped and left to removeDeletedSets.
int readRaidSets(SasHbaRecord* hba) {
    CsmiRaidInfo info{};
    if (int const result = CsmiSasGetRaidInfo(hba->handle, &info)) {
        return result;
    }
    Owned<CsmiRaidConfig> const config(allocate<CsmiRaidConfig>());
    if (!config) {
        return sasFailed;
    }
    // An adapter that reports 0 drives per set still gets room for one entry, and a number above
    // maxDrives is cut to the size of the buffer.
    uint32_t const room = std::clamp<uint32_t>(info.maxDrivesPerSet, 1, CsmiRaidConfig::maxDrives);
    uint32_t const size = CsmiRaidConfig::sizeFor(room);
    RaidSets answered;
    // Stops once as many sets have answered as were counted. With two sets at indexes 0 and 2,
    // index 1 refuses, 2 answers and the loop ends, giving the numbers 1 and 3.
    for (uint8_t index = 0; index < maxRaidSets && answered.count() < info.raidSets; index++) {
        // The buffer is reused, so nothing of the previous set may remain in it.
        std::fill_n(reinterpret_cast<uint8_t*>(config.get()), size, 0);
        config->raidSetIndex = index;
        if (CsmiSasGetRaidConfig(hba->handle, config.get(), size) != 0) {
            continue;
        }
        auto const number = static_cast<uint8_t>(index + 1);
        // Noted before the record is sought, so that a shortage of memory doesn't make an existing
        // set look deleted.
        answered[number] = true;
        if (SasLogDrvRecord* const logDrv = findOrAddLogDrv(hba, number)) {
            UpdateLogDrvData(hba, logDrv, config.get(), room);
        }
    }
    removeDeletedSets(hba, answered, info.raidSets);
    return 0;
}

void setStatus(SasHbaRecord* hba, SasPhyDrvRecord* drive, SasDriveStatus status) {
    drive->status = status;
    FinishPhyDrvStatus(hba, drive);
    SetPhyDrvCondition(hba, drive);
}

/// For the drives of a set that doesn't answer, its last word holds: a failed one may well answer INQUIRY.
void keepDrives(SasHbaRecord* hba, SasDriveList const& drives, bool physRead) {
    for (uint32_t const number : drives) {
        SasPhyDrvRecord* const drive = FindPhyDrv(hba->phyDrvList, number);
        // A zero statusInSet means that no set has reported on this drive yet, so there is no last
        // word to keep.
        if (!drive || drive->statusInSet == SasDriveStatus{}) {
            continue;
        }
        if (physRead) {
            // A drive that was there when its set last answered but wasn't refreshed now has been
            // pulled. One that was already absent then keeps the status the set gave it.
            bool const pulled = drive->answeredWithSet && !drive->refreshed;
            setStatus(hba, drive, pulled ? SasDriveStatus::Failed : drive->statusInSet);
        }
        drive->usage = drive->usageInSet;
        // Also for a pulled drive: its record must outlive removeUnseenDrives to show the failure.
        drive->seen = true;
    }
}

void removeUnseenDrives(SasHbaRecord* hba) {
    for (SasPhyDrvRecord* const drive : SasList(hba->phyDrvList)) {
        if (drive->seen) {
            continue;
        }
        if (drive->usage == SasDriveUsage::Unassigned) {
            TestAndRemoveDrive(hba, drive);
        } else {
            DiscardRecord(hba, drive);
        }
    }
}

}  // namespace

// The order matters: sets first, then the drives of those that didn't answer, then the removal of
// what neither named. The clean-up runs even if the sets can't be read, and the result still
// reports that failure.
int CreateSasLogDrvList(SasHbaRecord* hba, bool physRead) {
    ClearPhyDriveMapping(hba);
    int const result = readRaidSets(hba);
    for (SasLogDrvRecord const* logDrv : SasList(hba->logDrvList)) {
        if (result != 0 || logDrv->silent) {
            keepDrives(hba, logDrv->members(), physRead);
            keepDrives(hba, logDrv->spares(), physRead);
        }
    }
    // An adapter that no longer tells of its phys nor of its sets has said nothing of its drives.
    if (physRead || result == 0 || !hba->logDrvList) {
        removeUnseenDrives(hba);
    }
    if (result == 0) {
        SasGetLogicalDriveMapping(hba);
    }
    RemoveUnexploredBoxes(hba, physRead);
    UpdatePhyDrvLocationInfo(hba);
    return result;
}

// The room is the number of entries the caller's buffer was sent with; entries beyond it must not
// be read, whatever driveCount says.
void UpdateLogDrvData(SasHbaRecord* hba, SasLogDrvRecord* logDrv, CsmiRaidConfig const* config,
                      uint32_t room) {
    bool const rebuilding = config->status == CsmiRaidConfig::rebuilding;
    State const state = lookUp(states, config->status, {SasLogDrvStatus::Other, SasCondition::Other});
    logDrv->status = state.status;
    logDrv->condition = state.condition;
    logDrv->raidLevelCode = lookUp(raidLevels, config->raidType, SasRaidLevel::Other);
    logDrv->capacityMB = config->capacityMB;
    logDrv->stripeSize = config->stripeSize;
    // The information byte is taken as a percentage only while the set rebuilds.
    logDrv->rebuildPercent = rebuilding ? config->information : SasLogDrvRecord::notRebuilding;
    logDrv->rebuildDriveIndex = SasLogDrvRecord::noDrive;
    setText(logDrv->hbaSlotText, hba->slotText);

    SasDriveList members;
    SasDriveList spares;
    for (CsmiRaidDrive const& entry :
         std::span(config->drives, std::min<uint32_t>(config->driveCount, room))) {
        SasPhyDrvRecord* const listed = FindPhyDrvByConfig(hba->phyDrvList, &entry);
        SasPhyDrvRecord* const drive = listed ? listed : newAbsentDrive(hba, entry);
        if (!drive) {
            // Without memory for a record the drive is missing from the lists and counts of the
            // set.
            continue;
        }
        drive->statusInSet = lookUp(driveStatuses, entry.status, SasDriveStatus::Other);
        setStatus(hba, drive, drive->statusInSet);
        drive->usage = drive->usageInSet = lookUp(usages, entry.usage, SasDriveUsage::Unassigned);
        // Remembers whether the drive itself was there, for keepDrives to compare in a later scan.
        drive->answeredWithSet = drive->refreshed;
        drive->seen = true;
        InsertItemInList(drive->usage == SasDriveUsage::Spare ? &spares : &members, SasDriveList::capacity,
                         drive->driveIndex);
        // A set that is rebuilding works on the first of such drives.
        if (entry.status == CsmiRaidDrive::rebuilding &&
            (!rebuilding || logDrv->rebuildDriveIndex == SasLogDrvRecord::noDrive)) {
            // If the set isn't rebuilding, each such drive replaces the one before, so the last
            // one stays.
            logDrv->rebuildDriveIndex = static_cast<int32_t>(drive->driveIndex);
        }
    }
    logDrv->memberCount = members.count;
    logDrv->spareCount = spares.count;
    // Copies the full capacity, not just the counted part, so that no numbers of an earlier,
    // larger set remain.
    for (uint32_t i = 0; i < SasDriveList::capacity; i++) {
        logDrv->memberDrives[i] = members.numbers[i];
        logDrv->spareDrives[i] = spares.numbers[i];
    }
}
