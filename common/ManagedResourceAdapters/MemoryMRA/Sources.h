#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "Brivo/brivo.h"
#include "ManagedResourceAdapters/Fru.h"
#include "ManagedResourceAdapters/MemoryMRA/Locations.h"
#include "ManagedResourceAdapters/MemoryMRA/MemoryMRA.h"
#include "ManagedResourceInterfaces/ResMem/ResMemory.h"

// What the adapters' sources share. Not for the library's users.

// Filling the data objects.

/// Whether there was something to set: 0 and the empty text are nothing.
template <typename Object, typename Value>
bool setIfKnown(Object& object, void (Object::*setter)(Value const&),
                std::type_identity_t<Value> const& value) {
    if (value == Value()) {
        return false;
    }
    (object.*setter)(value);
    return true;
}

template <typename Object>
void setCondition(Object& object, MemoryCondition const& condition) {
    object.setHealthState(condition.healthState);
    object.setOperationalStatus(condition.operationalStatus);
    object.setStatusDescriptions(condition.statusDescriptions);
}

/// Nothing tells of a slot that isn't in order.
template <typename Object>
void describeSlot(Object& object, physloc_t const& location, char const* description) {
    constexpr uint16_t otherLayout = 1;
    object.setConnectorLayout(otherLayout);
    object.setSlotHealthState(MEMORY_HEALTH_OK);
    object.setSlotOperationalStatus({MEMORY_OK});
    object.setSlotStatusDescriptions({description});
    if (!physloc::isNull(location)) {
        object.setSlotPhysLoc(location);
    }
}

template <typename Object>
bool findAt(std::vector<Object>& objects, physloc_t const& location, Object** found) {
    for (Object& object : objects) {
        if (physloc_t own{}; object.getSlotPhysLoc(own) == 0 && physloc::same(own, location)) {
            *found = &object;
            return true;
        }
    }
    return false;
}

constexpr char missingDimmText[] =
    "MemoryBoardSlotMRA: calling _addMemoryModule for missing Dimm, then going to next Dimm...";

/// All of the board's memory is available.
void setMemory(MemoryMRAMemBoardSlotObject& board, uint64_t megabytes);

// SMBIOS codes as those of CIM.

constexpr uint16_t memoryTypeDdr2 = 21;
constexpr uint16_t memoryTypeDdr3 = 24;
uint16_t storedFormFactor(unsigned formFactor);
uint16_t storedMemoryType(unsigned memoryType);
/// Whether a device of this stored form factor counts as a DIMM.
bool isDimm(uint16_t formFactor);
/// In nanoseconds, at least 1; 0 when the speed is unknown.
uint32_t cycleTime(uint32_t megahertz);

// SMBIOS.

bool hasExtendedSize(DmiMemoryDevice const& device);
/// The size word as it stands, or the megabytes to which it refers.
uint32_t sizeOf(DmiMemoryDevice const& device);
bool holdsDimm(DmiMemoryDevice const& device);
MemoryModuleFacts factsOf(DmiMemoryDevice const& device, physloc_t const& location, std::string bankLabel);
/// Null when none names the device.
DmiQZTDIMMLocation const* locationOf(DmiMemoryDevice const& device,
                                     std::vector<DmiQZTDIMMLocation*> const& locations);
void setPositions(MemoryMRAMemModuleSlotObject& module, DmiMemoryDevice const& device,
                  std::vector<DmiMemoryDeviceMappedAddress*> const& mappings);

/// The memory structures of a scan of its own.
class MemoryStructures {
  public:
    /// A failure is logged.
    explicit MemoryStructures(Logger const& logger);

    bool wereRead = false;
    std::vector<DmiPhysMemoryArray*> arrays;
    std::vector<DmiMemoryDeviceMappedAddress*> mappings;
    std::vector<DmiQZTDIMMLocation*> locations;
    /// None when the array isn't system memory.
    std::vector<DmiMemoryDevice*> systemDevicesOf(DmiPhysMemoryArray const& array) const;

  private:
    SmBios _smBios;
    std::vector<DmiMemoryDevice*> _devices;
};

/// By the kernel's name for the machine, which is logged.
bool isX86(Logger const& logger);

// The service.

template <typename Record, typename... Keys>
bool readRecord(Record& record, Keys... keys) {
    return gResMemMRI && gResMemMRI->MemoryGeneric(record, keys...);
}

/// False also when it has no sockets.
bool readConfiguration(_RESMEM_CONFIG& configuration);

// The BMC.

/// 0, or 1 when the connection can't be opened. The reference is taken all the same.
int _acquireBMCConnection();
int _releaseBMCConnection();
/// Takes a reference, which the adapter's destructor drops, and hands out the connection. False, and an error
/// in the log, when there is none.
bool withBmc(Logger const& logger, std::function<void(BMC_t&)> const& use);

bool isCellular(BMC_t const& bmc);
bool lacksBoardNumbers(BMC_t const& bmc);

struct CellDimm {
    uint8_t number;
    /// Nothing when it isn't sized.
    std::optional<uint32_t> megabytes;
};
struct Cell {
    physloc_t location;
    std::vector<CellDimm> dimms;

    uint64_t megabytes() const;
};
/// The cells of this partition that can be read. Inside `withBmc` only.
std::vector<Cell> ownCells(BMC_t& bmc, Logger const& logger);

enum FruEntity : uint8_t { ENTITY_MEMORY_BOARD = 0x08, ENTITY_DIMM = 0x20 };
enum SpdFormat : uint8_t { SPD_DDR_OR_DDR2 = 2, SPD_DDR3 = 3 };

inline bool locatesFru(BMC_SDR const& record, FruEntity entity) {
    return record.recordType == BMC_SDR_FRU_LOCATOR && record.entity.id == entity;
}
