// Reads SAS adapters with their volumes, drives, expanders, enclosures and tapes into lists of records.
//
// The library has no locks: one caller at a time. An update frees the records of what it no longer finds, so
// after it a pointer to any record but an adapter's must be looked up again. No update frees a record and
// makes another under its number, so a number that is still listed stands for the same record.
#pragma once

#include "ManagedResourceAdapters/SasHbaMRA/Probing.h"
#include "ManagedResourceAdapters/SasHbaMRA/SasLists.h"
#include "ManagedResourceAdapters/SasHbaMRA/SasRecords.h"

/// Lists the adapters, with nothing behind them yet; those that the root has already keep their records. The
/// result is 0, or the failure of the last one tried. `FreeSasList` ends it all.
int CreateSasLists(SasListRoot*);
/// Refreshes all records. Always 0.
int UpdateSasData(SasListRoot*);

// ---- The steps of both

int CreateSasHbaList(SasListRoot*);
SasHbaRecord* UpdateSasHbaData(SasHbaRecord*);
/// Reads the adapter's own data, and clears the marks that the following steps set.
void UpdateHba(SasHbaRecord*);
int ProcessPhyInfo(SasHbaRecord*);
void ProcessPhyDevice(SasHbaRecord*, CsmiPhyEntry const*, SasPosition, bool behindExpander);

/// The drive is the one that was known at the position, or null.
int ProcessDiskDriveInfo(SasPhyDrvRecord*, SasHbaRecord*, CsmiPhyEntry const*, SasPosition,
                         SasInquiryData const&, bool behindExpander);
/// A listed record with no more than its numbers; null when memory runs out.
SasPhyDrvRecord* NewPhyDrv(SasHbaRecord*);
void UpdatePhyDrvData(SasHbaRecord*, SasPhyDrvRecord*, CsmiPhyEntry const*);
void UpdateHBAPollCycles(SasHbaRecord*, SasPhyDrvRecord*);
void FinishPhyDrvStatus(SasHbaRecord*, SasPhyDrvRecord*);
void SetPhyDrvCondition(SasHbaRecord*, SasPhyDrvRecord*);
/// Marks the drive missing, or frees an unassigned one that an earlier update has marked.
void TestAndRemoveDrive(SasHbaRecord*, SasPhyDrvRecord*);
void UpdatePhyDrvLocationInfo(SasHbaRecord*);
int ProcessTapeDriveInfo(SasHbaRecord*, CsmiPhyEntry const*, SasPosition, SasInquiryData const&);

/// Reads the RAID sets, and ends the update: what it hasn't found is marked or freed. A set that doesn't
/// answer stays as it was, but for a drive that the phys, if they were read, no longer lead to.
int CreateSasLogDrvList(SasHbaRecord*, bool physRead);
/// The request had room for so many drives.
void UpdateLogDrvData(SasHbaRecord*, SasLogDrvRecord*, CsmiRaidConfig const*, uint32_t room);

void DefaultBox(SasHbaRecord*, SasBoxRecord*);
/// Listed; null when memory runs out.
SasBoxRecord* NewBox(SasHbaRecord*, CsmiPhyEntry const*, SasPosition);
int ProcessBox(SasHbaRecord*, CsmiPhyEntry const*, SasPosition);
void UpdateBoxModelRev(SasBoxRecord*, char const* vendor, char const* product, char const* revision);
/// Without the phys no box was looked for, so an ordinary one stays: discarding it would heal its faults.
void RemoveUnexploredBoxes(SasHbaRecord*, bool physRead);
