#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "ManagedResourceAdapters/AbstractMRADataObject.h"
#include "ManagedResourceAdapters/DataList.h"
#include "ManagedResourceAdapters/MemoryMRA/DataObjects.h"
#include "ProviderFramework/util/LocationService.h"

class ResMemory;
struct BMC_t;

// The library's state has no lock: loading, the making of adapters and the reading of flags take turns under
// the provider's.

extern Logger& gMemoryMRAlog;
/// The one memory event service, between loading and unloading.
extern ResMemory* gResMemMRI;
/// Both tell whether the service can ask the ROM. Without that, the adapters read SMBIOS and the BMC.
extern uint8_t gSystemIsAMP;
extern uint8_t gVXRDriverIsLoaded;
/// Known once an adapter has needed the BMC.
extern uint8_t gIs_KX410t_KX420t;
/// Not 0 when the boards of the last list are processors.
extern uint8_t gUseProcessorNumbers;

/// Starts the service, after ending an earlier one. 0, or 255 when it couldn't be made.
uint8_t memoryMRA_LoadMRI();
void memoryMRA_UnloadMRI();
/// Whether the service has found a memory error since the last call.
bool gIsMemoryUpdated();
uint8_t gMem_UseProcessorNumbers();

/// The codes of TypeOfSet.
enum MemoryProtectionMode : uint16_t {
    PROTECTION_UNKNOWN = 0,
    /// Lockstep too.
    PROTECTION_ADVANCED_ECC = 1,
    PROTECTION_RAID = 2,
    PROTECTION_MIRRORED = 3,
    PROTECTION_ONLINE_SPARE = 4,
};
std::string GetAMPModeStringFromTOS(unsigned short mode);

// Each adapter builds its list when it is made. `getFirstData` and `getNextData` return 0 with an object and
// 2 at the end; the builders return whether the list has anything.

/// The memory boards with their sockets and DIMMs.
class MemoryBoardSlotMRA {
  public:
    explicit MemoryBoardSlotMRA(Logger& logger);
    ~MemoryBoardSlotMRA();

    int getFirstData(bool, MemoryMRAMemBoardSlotObject& board);
    int getNextData(bool, MemoryMRAMemBoardSlotObject& board);
    unsigned GetCount() const { return static_cast<unsigned>(_memBoardSlots.records.size()); }
    MemoryMRAMemBoardSlotObject* operator[](unsigned index) { return &_memBoardSlots.records[index]; }
    int commitSet(AbstractMRADataObject&) { return 0; }
    bool RebuildList();

  private:
    // One file each in boards/.
    bool RebuildListVXR();
    bool RebuildListNonVXRx86();
    bool RebuildListNonVXR();
    /// Adds to the list that is there.
    bool RebuildListBMC();
    class BmcMerge;

    void _addServiceSockets(MemoryMRAMemBoardSlotObject& board, int number);
    void _addSmBiosBoards();
    bool _logSize() const;

    // A pointer to a board holds until the next one is added.
    MemoryMRAMemBoardSlotObject* _addMemoryBoard(
        physloc_t location, bool hostingBoard,
        MemoryCondition const& condition = {MEMORY_HEALTH_OK, {MEMORY_OK}, {"Memory board status: OK"}});
    /// Whatever kind of location it is.
    bool _getBoardPtr(physloc_t location, MemoryMRAMemBoardSlotObject** found);

    Logger _logger;
    DataList<MemoryMRAMemBoardSlotObject> _memBoardSlots;
    TRV::LocationService const _locations{TRV::LocationService::PROCESSORS_AND_MEMORY};
};

/// How the memory is protected: one set, or none without the service.
class MemoryRedundancySetMRA {
  public:
    explicit MemoryRedundancySetMRA(Logger& logger);

    int getFirstData(bool, MemoryMRARedundancySetObject& set);
    int getNextData(bool, MemoryMRARedundancySetObject& set);
    unsigned GetCount() const { return static_cast<unsigned>(_sets.records.size()); }
    MemoryMRARedundancySetObject* operator[](unsigned index) { return &_sets.records[index]; }
    int commitSet(AbstractMRADataObject&) { return 0; }
    bool RebuildList();

  private:
    bool RebuildListVXR();
    bool RebuildListNonVXR();

    DataList<MemoryMRARedundancySetObject> _sets;
    Logger _logger;
};

/// The system's memory as a whole: one object, or none when no source can be read.
class MemoryOsMemoryMRA {
  public:
    explicit MemoryOsMemoryMRA(Logger& logger);
    ~MemoryOsMemoryMRA();
    MemoryOsMemoryMRA(MemoryOsMemoryMRA const&) = delete;
    MemoryOsMemoryMRA& operator=(MemoryOsMemoryMRA const&) = delete;

    int getFirstData(bool, MemoryMRAOsMemoryObject& memory);
    int getNextData(bool, MemoryMRAOsMemoryObject& memory);
    int commitSet(AbstractMRADataObject&) { return 0; }
    bool RebuildList();

  private:
    bool RebuildListVXR();
    bool RebuildListNonVXR();
    /// Replaces what the list has.
    bool RebuildListBMC();
    uint64_t _megabytesOfFrus(BMC_t& bmc) const;
    void _add(uint64_t bytes, uint64_t endingAddress, uint16_t status = MEMORY_OK);

    DataList<MemoryMRAOsMemoryObject> _memory;
    Logger _logger;
};
