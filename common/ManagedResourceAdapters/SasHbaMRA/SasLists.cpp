/*
 * Keeps records in singly linked lists chained through their `next` fields. Private templates do
 * the linking, searching and freeing, and the public functions wrap them for each record type.
 * Inserting may change the head, so the caller must store the returned one; unlinking rewrites the
 * head through a pointer. Boxes are also entered in one table shared by all adapters, which
 * `InsertBox` fills and `freeAll` clears, so a listed box must not be released with a bare
 * `SasFreeMemory`.
 */
#include "ManagedResourceAdapters/SasHbaMRA/SasLists.h"

#include <strings.h>

#include <cstring>

#include "ManagedResourceAdapters/SasHbaMRA/Support.h"

using namespace sas;

namespace {

// These overloads choose the field that orders a list. Expanders have none: they are appended, not
// sorted.
uint32_t numberOf(SasHbaRecord const& hba) {
    return hba.hbaIndex;
}
uint32_t numberOf(SasLogDrvRecord const& logDrv) {
    return logDrv.logDrvNumber;
}
uint32_t numberOf(SasPhyDrvRecord const& drive) {
    return drive.driveIndex;
}
uint32_t numberOf(SasTapeDrvRecord const& tape) {
    return tape.tapeIndex;
}
uint32_t numberOf(SasBoxRecord const& box) {
    return box.boxNumber;
}

/// The record whose `next` is the given one; with null, the last.
template <typename Record>
Record* recordBefore(Record* head, Record const* record) {
    // The head has no predecessor, so for it, as for an empty list, the result is null.
    return SasList(head).find([&](Record const& each) { return each.next == record; });
}

// `following` must be null or in the list, as its predecessor is used unchecked. Null appends; in
// an empty list it equals the head, and the record becomes the new head.
template <typename Record>
Record* insertBefore(Record* head, Record* record, Record* following) {
    record->next = following;
    if (following == head) {
        return record;
    }
    recordBefore(head, following)->next = record;
    return head;
}

template <typename Record>
Record* insert(Record* head, Record* record) {
    // Into 2, 4, 7 a 5 goes before the 7. For a 9 nothing is found, and the resulting null makes
    // `insertBefore` append it.
    auto const follows = [&](Record const& each) { return numberOf(each) >= numberOf(*record); };
    return insertBefore(head, record, SasList(head).find(follows));
}

template <typename Record>
Record* unlink(Record** head, Record* record) {
    // A null must stop here: `recordBefore` would take it for the end of the list and find the
    // last record.
    if (!record) {
        return nullptr;
    }
    if (record == *head) {
        *head = record->next;
    } else if (Record* const before = recordBefore(*head, record)) {
        before->next = record->next;
    } else {
        return nullptr;
    }
    // `discard` hands the result to `freeAll`, which follows `next`; a link left in place would
    // free the rest of the list too.
    record->next = nullptr;
    return record;
}

template <typename Record>
Record* findByNumber(Record* head, uint32_t number) {
    return SasList(head).find([&](Record const& each) { return numberOf(each) == number; });
}

template <typename Record>
Record* findByAddress(Record* head, SasAddress const& address) {
    return SasList(head).find([&](Record const& each) { return each.sasAddress == address; });
}

template <typename Record>
int freeAll(Record* head) {
    for (Record* const record : SasList(head)) {
        // The table holds plain pointers, so a box has to leave it before its memory goes.
        if constexpr (std::is_same_v<Record, SasBoxRecord>) {
            BoxRemoveInstance(record);
        }
        SasFreeMemory(record);
    }
    return 0;
}

/// The result is the new head.
template <typename Record>
Record* discard(Record* head, Record* record) {
    // A record that isn't in this list is not freed, since `unlink` then yields null and `freeAll`
    // has nothing to walk.
    freeAll(unlink(&head, record));
    return head;
}

}  // namespace

SasDriveList SasLogDrvRecord::members() const {
    // The count is copied as it is; `SasDriveList::end` limits it to the capacity.
    SasDriveList list{memberCount};
    for (uint32_t i = 0; i < SasDriveList::capacity; i++) {
        list.numbers[i] = memberDrives[i];
    }
    return list;
}

SasDriveList SasLogDrvRecord::spares() const {
    SasDriveList list{spareCount};
    for (uint32_t i = 0; i < SasDriveList::capacity; i++) {
        list.numbers[i] = spareDrives[i];
    }
    return list;
}

// ---- Inserting

SasHbaRecord* InsertHba(SasHbaRecord* head, SasHbaRecord* hba) {
    return insert(head, hba);
}
SasLogDrvRecord* InsertLogDrv(SasLogDrvRecord* head, SasLogDrvRecord* logDrv) {
    return insert(head, logDrv);
}
SasPhyDrvRecord* InsertPhyDrv(SasPhyDrvRecord* head, SasPhyDrvRecord* drive) {
    return insert(head, drive);
}
SasTapeDrvRecord* InsertTapeDrv(SasTapeDrvRecord* head, SasTapeDrvRecord* tape) {
    return insert(head, tape);
}

SasBoxRecord* InsertBox(SasBoxRecord* head, SasBoxRecord* box) {
    // The table sorts by adapter and box number, so both must be set by now. A full table doesn't
    // keep the box out of the list.
    BoxInsertInstance(box);
    return insert(head, box);
}

SasExpanderRecord* InsertExpander(SasExpanderRecord** head, SasExpanderRecord* expander) {
    // The result is the head in either case and doesn't tell whether the record was kept, so the
    // caller must not use its own pointer afterwards.
    if (findByAddress(*head, expander->sasAddress)) {
        SasFreeMemory(expander);
    } else {
        *head = insertBefore<SasExpanderRecord>(*head, expander, nullptr);
    }
    return *head;
}

int InsertItemInList(SasDriveList* list, uint32_t capacity, uint32_t number) {
    if (list->count >= std::min(capacity, SasDriveList::capacity)) {
        return sasFailed;
    }
    uint32_t place = list->count++;
    // Larger numbers move up one place: a 4 put into 2, 5, 9 shifts 9 and 5 and lands at index 1.
    // An equal number stays in front, so duplicates are kept.
    for (; place > 0 && list->numbers[place - 1] > number; place--) {
        list->numbers[place] = list->numbers[place - 1];
    }
    list->numbers[place] = number;
    return 0;
}

// ---- Unlinking

SasHbaRecord* RemoveHbaByIndex(SasListRoot* root, uint32_t hbaIndex) {
    // The root is packed, so a local copy of the head is passed by address and then written back.
    SasHbaRecord* head = root->hbaList;
    SasHbaRecord* const removed = unlink(&head, findByNumber(head, hbaIndex));
    root->hbaList = head;
    return removed;
}

SasHbaRecord* RemoveHbaBySlot(SasHbaRecord** head, uint8_t slot) {
    return unlink(head, SasList(*head).find([&](SasHbaRecord const& hba) { return hba.slotNumber == slot; }));
}

SasLogDrvRecord* RemoveLogDrv(SasLogDrvRecord** head, SasLogDrvRecord* logDrv) {
    return unlink(head, logDrv);
}
SasPhyDrvRecord* RemovePhyDrv(SasPhyDrvRecord** head, SasPhyDrvRecord* drive) {
    return unlink(head, drive);
}
// Only unlinks: the box stays in the box table until `BoxRemoveInstance` or `freeAll` takes it
// out.
SasBoxRecord* RemoveBox(SasBoxRecord** head, SasBoxRecord* box) {
    return unlink(head, box);
}
SasExpanderRecord* RemoveExpander(SasExpanderRecord** head, SasExpanderRecord* expander) {
    return unlink(head, expander);
}

// ---- Finding

SasLogDrvRecord* FindLogDrv(SasLogDrvRecord* head, uint8_t number) {
    return findByNumber(head, number);
}
SasPhyDrvRecord* FindPhyDrv(SasPhyDrvRecord* head, uint32_t number) {
    return findByNumber(head, number);
}
SasTapeDrvRecord* FindTapeDrvByIndex(SasTapeDrvRecord* head, uint32_t number) {
    return findByNumber(head, number);
}
SasBoxRecord* FindBoxByIndex(SasBoxRecord* head, uint8_t number) {
    return findByNumber(head, number);
}

SasPhyDrvRecord* FindPhyDrvByPosition(SasPhyDrvRecord* head, SasPosition const* position) {
    // A null position matches no drive.
    return SasList(head).find(
        [&](SasPhyDrvRecord const& drive) { return position && drive.position() == *position; });
}

SasExpanderRecord* FindExpanderByPosition(SasExpanderRecord* head, SasPosition const* position) {
    return SasList(head).find(
        [&](SasExpanderRecord const& expander) { return position && expander.position == *position; });
}

SasPhyDrvRecord* FindPhyDrvBySasAddress(SasPhyDrvRecord* head, SasAddress const& address) {
    return findByAddress(head, address);
}
SasExpanderRecord* FindExpanderBySasAddress(SasExpanderRecord* head, SasAddress const& address) {
    return findByAddress(head, address);
}
SasBoxRecord* FindBoxBySasAddress(SasBoxRecord* head, SasAddress const& address) {
    return findByAddress(head, address);
}

SasPhyDrvRecord* FindPhyDrvByName(SasPhyDrvRecord* head, SasAddress const& address, char const* serial,
                                  size_t length) {
    constexpr size_t comparedCharacters = 16;
    constexpr SasAddress none{};
    char stripped[sizeof(SasPhyDrvRecord::serialNumber)];
    RemoveLeadingBlanks(stripped, sizeof(stripped), serial, length);
    // The choice is made anew for each drive. Where addresses can be compared they decide alone,
    // so an equal serial number doesn't rescue a different address. Otherwise the first 16
    // characters count, in either case of letters.
    return SasList(head).find([&](SasPhyDrvRecord const& drive) {
        if (address != none && drive.sasAddress != none && drive.interfaceCode != SasInterface::Sata) {
            return drive.sasAddress == address;
        }
        return strncasecmp(stripped, drive.serialNumber, comparedCharacters) == 0;
    });
}

SasPhyDrvRecord* FindPhyDrvByConfig(SasPhyDrvRecord* head, CsmiRaidDrive const* entry) {
    return FindPhyDrvByName(head, entry->sasAddress, entry->serialNumber, sizeof(entry->serialNumber));
}

// Gaps are not filled: with boxes 1 and 3 on the port the result is 4, and without any it is 1.
uint8_t FindNextBoxNumber(SasBoxRecord* head, char const* portText) {
    uint8_t largest = 0;
    for (SasBoxRecord const* box = head; box; box = box->next) {
        if (strcasecmp(box->portText, portText) == 0 && box->numberOnPort > largest) {
            largest = box->numberOnPort;
        }
    }
    return static_cast<uint8_t>(largest + 1);
}

// Once the caller has named the result's device, the next call passes over it and yields the next
// one. Of equals the earlier in the list wins.
SasLogDrvRecord* FindLowestPhy(SasHbaRecord* hba) {
    SasLogDrvRecord* lowest = nullptr;
    for (SasLogDrvRecord* const logDrv : SasList(hba->logDrvList)) {
        if (logDrv->osDeviceName[0] == '\0' &&
            (!lowest || logDrv->memberDrives[0] < lowest->memberDrives[0])) {
            lowest = logDrv;
        }
    }
    return lowest;
}

// ---- Freeing

int FreeSasList(SasListRoot* root) {
    for (SasHbaRecord* const hba : SasList(root->hbaList)) {
        FreeHbaData(hba);
    }
    // The adapters are gone, so an emptied root makes a second call harmless.
    root->hbaList = nullptr;
    return 0;
}

// The adapter must be out of the root's list already. Its own record goes last, because the heads
// of its lists are read from it.
int FreeHbaData(SasHbaRecord* hba) {
    if (!hba) {
        return sasFailed;
    }
    CloseSasHandle(hba->handle);
    FreeLogDrvList(hba->logDrvList);
    FreePhysDrvList(hba->phyDrvList);
    FreeBoxList(hba->boxList);
    FreeExpanderList(hba->expanderList);
    freeAll(hba->tapeDrvList);
    SasFreeMemory(hba);
    return 0;
}

// An index that isn't listed gives `sasFailed`, by way of the null that `FreeHbaData` rejects.
int FreeHbaByIndex(SasListRoot* root, uint32_t hbaIndex) {
    return FreeHbaData(RemoveHbaByIndex(root, hbaIndex));
}
// This and the following functions leave the caller's head pointer as it was, so it must be reset
// if the adapter lives on.
int FreeLogDrvList(SasLogDrvRecord* head) {
    return freeAll(head);
}
int FreePhysDrvList(SasPhyDrvRecord* head) {
    return freeAll(head);
}
int FreeExpanderList(SasExpanderRecord* head) {
    return freeAll(head);
}
int FreeBoxList(SasBoxRecord* head) {
    return freeAll(head);
}

void DiscardRecord(SasHbaRecord* hba, SasLogDrvRecord* logDrv) {
    hba->logDrvList = discard(hba->logDrvList, logDrv);
}
void DiscardRecord(SasHbaRecord* hba, SasPhyDrvRecord* drive) {
    hba->phyDrvList = discard(hba->phyDrvList, drive);
}
void DiscardRecord(SasHbaRecord* hba, SasBoxRecord* box) {
    hba->boxList = discard(hba->boxList, box);
}

// ---- Clearing

void ClearPhyDrvStatus(SasHbaRecord* hba) {
    for (SasPhyDrvRecord* const drive : SasList(hba->phyDrvList)) {
        drive->seen = false;
        drive->refreshed = false;
        drive->bay = 0;
    }
}

// Drives that no RAID set claims afterwards simply remain unassigned. `usageInSet` keeps what a
// set last said.
void ClearPhyDriveMapping(SasHbaRecord* hba) {
    for (SasPhyDrvRecord* const drive : SasList(hba->phyDrvList)) {
        drive->usage = SasDriveUsage::Unassigned;
    }
}

void ClearLogicalDriveMapping(SasHbaRecord* hba) {
    for (SasLogDrvRecord* const logDrv : SasList(hba->logDrvList)) {
        setText(logDrv->osDeviceName, "");
    }
}

void ClearBoxExplored(SasHbaRecord* hba) {
    for (SasBoxRecord* const box : SasList(hba->boxList)) {
        box->reserved757 = 0;
        box->explored = false;
    }
}

void ClearExpanderStatus(SasHbaRecord* hba) {
    for (SasExpanderRecord* const expander : SasList(hba->expanderList)) {
        expander->explored = false;
    }
}

// Each tape drive counts as gone until it is found again, so whoever finds it has to restore all
// three fields.
void SetTapeDrivesOffline(SasHbaRecord* hba) {
    for (SasTapeDrvRecord* const tape : SasList(hba->tapeDrvList)) {
        tape->present = false;
        tape->status = SasTapeStatus::Offline;
        tape->condition = SasCondition::Failed;
    }
}

// ---- The box table

namespace {

// The first `used` entries are valid and sorted, and each box's `tableIndex` equals its place.
// Iteration covers only those entries.
struct BoxTable {
    std::array<SasBoxRecord*, 128> entries;
    uint8_t used;
    uint8_t marked;

    auto begin() { return entries.begin(); }
    auto end() { return entries.begin() + used; }
    void renumber() {
        for (uint8_t i = 0; i < used; i++) {
            entries[i]->tableIndex = i;
        }
    }
} boxTable;

}  // namespace

int BoxInsertInstance(SasBoxRecord* box) {
    // Must come first, as the shift below writes one place beyond the used entries.
    if (boxTable.used == boxTable.entries.size()) {
        std::fputs("rlasasd: Storage Box Array Full\n", stderr);
        return sasFailed;
    }
    // Finds the first entry that sorts after the box, by adapter and then by number: adapter 1's
    // box 2 goes between its boxes 1 and 3.
    auto const place = std::ranges::find_if(boxTable, [&](SasBoxRecord const* entry) {
        return entry->hbaIndex != box->hbaIndex ? entry->hbaIndex > box->hbaIndex
                                                : entry->boxNumber > box->boxNumber;
    });
    // Moves from the back so that no entry is overwritten before it is copied. `used` is raised
    // only afterwards, because `end()` must still mean the old end here.
    std::move_backward(place, boxTable.end(), boxTable.end() + 1);
    *place = box;
    boxTable.used++;
    boxTable.renumber();
    return 0;
}

int BoxRemoveInstance(SasBoxRecord* box) {
    // By the record, not by its numbers: a box of another root may have the same, and would be left dangling.
    auto const place = std::ranges::find(boxTable, box);
    if (place == boxTable.end()) {
        std::fputs("rlasasd:Error Deleting storbox entry\n", stderr);
        return sasFailed;
    }
    // Closes the gap. The last pointer stays behind in its old place, but lowering `used` puts it
    // out of reach of the loops.
    std::move(place + 1, boxTable.end(), place);
    boxTable.used--;
    boxTable.renumber();
    // Keeps `marked` in step when a marked box leaves.
    if (box->tableMark) {
        box->tableMark = false;
        boxTable.marked--;
    }
    return 0;
}

// ---- Texts

char* HexArrayToString(char* text, uint8_t const* bytes, size_t count) {
    // Makes the text empty when there are no bytes.
    text[0] = '\0';
    for (size_t i = 0; i < count; i++) {
        // Each pass writes two digits and a terminator, which the next pass overwrites: 0x5A, 0x0F
        // become "5A0F".
        std::snprintf(text + 2 * i, sizeof("FF"), "%02X", bytes[i]);
    }
    return text;
}

char* RemoveLeadingBlanks(char* text, size_t size, char const* source, size_t length) {
    if (size == 0) {
        return text;
    }
    size_t written = 0;
    for (char const character : textIn(source, length)) {
        // One place is kept for the terminator, and what doesn't fit is dropped: " AB 12" becomes
        // "AB12", or "AB1" with a size of 4.
        if (character != ' ' && written < size - 1) {
            text[written++] = character;
        }
    }
    text[written] = '\0';
    return text;
}

char* RemoveTrailingBlanks(char* text) {
    // Zeroes the whole blank tail, not just its first character.
    std::fill(text + withoutTrailingBlanks(text).size(), text + std::strlen(text), '\0');
    return text;
}
