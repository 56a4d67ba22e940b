// Operations on the lists of records, and on their texts.
#pragma once

#include "ManagedResourceAdapters/SasHbaMRA/Csmi.h"
#include "ManagedResourceAdapters/SasHbaMRA/SasRecords.h"

// ---- Inserting, before the first record whose number isn't smaller. The result is the new head.

SasHbaRecord* InsertHba(SasHbaRecord* head, SasHbaRecord*);
SasLogDrvRecord* InsertLogDrv(SasLogDrvRecord* head, SasLogDrvRecord*);
SasPhyDrvRecord* InsertPhyDrv(SasPhyDrvRecord* head, SasPhyDrvRecord*);
SasTapeDrvRecord* InsertTapeDrv(SasTapeDrvRecord* head, SasTapeDrvRecord*);
/// Into the box table as well.
SasBoxRecord* InsertBox(SasBoxRecord* head, SasBoxRecord*);
/// At the end. If its address is listed already, the record is freed instead.
SasExpanderRecord* InsertExpander(SasExpanderRecord** head, SasExpanderRecord*);
/// -1 when the list is full.
int InsertItemInList(SasDriveList*, uint32_t capacity, uint32_t number);

// ---- Unlinking. The result is the record, or null when it isn't listed.

SasHbaRecord* RemoveHbaByIndex(SasListRoot*, uint32_t hbaIndex);
SasHbaRecord* RemoveHbaBySlot(SasHbaRecord** head, uint8_t slot);
SasLogDrvRecord* RemoveLogDrv(SasLogDrvRecord** head, SasLogDrvRecord*);
SasPhyDrvRecord* RemovePhyDrv(SasPhyDrvRecord** head, SasPhyDrvRecord*);
SasBoxRecord* RemoveBox(SasBoxRecord** head, SasBoxRecord*);
SasExpanderRecord* RemoveExpander(SasExpanderRecord** head, SasExpanderRecord*);

// ---- Finding the first that matches, or null

SasLogDrvRecord* FindLogDrv(SasLogDrvRecord* head, uint8_t number);
SasPhyDrvRecord* FindPhyDrv(SasPhyDrvRecord* head, uint32_t number);
SasTapeDrvRecord* FindTapeDrvByIndex(SasTapeDrvRecord* head, uint32_t number);
SasBoxRecord* FindBoxByIndex(SasBoxRecord* head, uint8_t number);
SasPhyDrvRecord* FindPhyDrvByPosition(SasPhyDrvRecord* head, SasPosition const*);
SasExpanderRecord* FindExpanderByPosition(SasExpanderRecord* head, SasPosition const*);
SasPhyDrvRecord* FindPhyDrvBySasAddress(SasPhyDrvRecord* head, SasAddress const&);
SasExpanderRecord* FindExpanderBySasAddress(SasExpanderRecord* head, SasAddress const&);
SasBoxRecord* FindBoxBySasAddress(SasBoxRecord* head, SasAddress const&);
/// By address where both have one, else by serial number. A SATA drive's address is only that of its phy.
SasPhyDrvRecord* FindPhyDrvByName(SasPhyDrvRecord* head, SasAddress const&, char const* serial,
                                  size_t length);
SasPhyDrvRecord* FindPhyDrvByConfig(SasPhyDrvRecord* head, CsmiRaidDrive const*);
/// The number on its port for a further box.
uint8_t FindNextBoxNumber(SasBoxRecord* head, char const* portText);
/// Of the logical drives without a device node, the one with the lowest first member.
SasLogDrvRecord* FindLowestPhy(SasHbaRecord*);

// ---- Freeing

int FreeSasList(SasListRoot*);
/// With its handle and its lists.
int FreeHbaData(SasHbaRecord*);
int FreeHbaByIndex(SasListRoot*, uint32_t hbaIndex);
int FreeLogDrvList(SasLogDrvRecord* head);
int FreePhysDrvList(SasPhyDrvRecord* head);
int FreeExpanderList(SasExpanderRecord* head);
int FreeBoxList(SasBoxRecord* head);

/// Takes one record out of the adapter's list and frees it.
void DiscardRecord(SasHbaRecord*, SasLogDrvRecord*);
void DiscardRecord(SasHbaRecord*, SasPhyDrvRecord*);
void DiscardRecord(SasHbaRecord*, SasBoxRecord*);

// ---- Clearing what an update finds out anew

void ClearPhyDrvStatus(SasHbaRecord*);
void ClearPhyDriveMapping(SasHbaRecord*);
void ClearLogicalDriveMapping(SasHbaRecord*);
void ClearBoxExplored(SasHbaRecord*);
void ClearExpanderStatus(SasHbaRecord*);
void SetTapeDrivesOffline(SasHbaRecord*);

// ---- The table of all adapters' boxes, ordered by adapter and box number. A box knows its index there.

int BoxInsertInstance(SasBoxRecord*);
int BoxRemoveInstance(SasBoxRecord*);

// ---- Texts. The result is the text that was written.

/// The text has room for two digits a byte and the terminator.
char* HexArrayToString(char* text, uint8_t const* bytes, size_t count);
/// Drops every blank, not just leading ones.
char* RemoveLeadingBlanks(char* text, size_t size, char const* source, size_t length);
char* RemoveTrailingBlanks(char* text);
