#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "Brivo/physloc.h"
#include "ManagedResourceAdapters/MemoryMRA/Property.h"

// What the memory adapters fill. They are values: a copy is equal in every property, null ones included. A
// getter returns 0 with the value, or 1 with its argument untouched. Sizes are in megabytes.

namespace TRV {

// The codes of the CIM properties.
enum class packageType : uint16_t { Unknown = 0, ModuleOrCard = 9 };
enum class removalConditions : uint16_t { Unknown = 0, NotApplicable = 2, WhenOff = 3, WhenOnOrOff = 4 };

}  // namespace TRV

/// The codes of OperationalStatus and HealthState that memory has.
enum MemoryStatusCode : uint16_t {
    MEMORY_UNKNOWN = 0,
    MEMORY_OK = 2,
    MEMORY_DEGRADED = 3,
    MEMORY_PREDICTIVE_FAILURE = 5,
    MEMORY_ERROR = 6,
    MEMORY_DORMANT = 15,
};
enum MemoryHealthCode : uint16_t {
    MEMORY_HEALTH_UNKNOWN = 0,
    MEMORY_HEALTH_OK = 5,
    MEMORY_HEALTH_DEGRADED = 10,
    MEMORY_HEALTH_MAJOR_FAILURE = 20,
};
enum MemoryRedundancyCode : uint16_t { MEMORY_FULLY_REDUNDANT = 2, MEMORY_DEGRADED_REDUNDANCY = 3 };

/// The status of the DIMMs so far with that of one more. Degraded stays; what is neither that nor OK is
/// unknown from the next DIMM on.
constexpr uint16_t foldModuleStatus(uint16_t soFar, uint16_t next) {
    if (soFar == MEMORY_OK) {
        return next;
    }
    bool const degraded = soFar == MEMORY_DEGRADED || (soFar == MEMORY_UNKNOWN && next == MEMORY_DEGRADED);
    return degraded ? MEMORY_DEGRADED : MEMORY_UNKNOWN;
}

struct MemoryCondition {
    uint16_t healthState;
    std::vector<uint16_t> operationalStatus;
    std::vector<std::string> statusDescriptions;
};

/// What a source knows of a socket. Without a capacity it is empty, and only its location and label count.
struct MemoryModuleFacts {
    physloc_t location;
    std::string bankLabel = {};
    uint64_t capacity = 0;
    uint16_t memoryType = 0;
    uint16_t formFactor = 0;
    uint16_t dataWidth = 0;
    uint16_t totalWidth = 0;
    std::string manufacturer = {};
    std::string partNumber = {};
    std::string serialNumber = {};
    MemoryCondition condition = {MEMORY_HEALTH_OK, {MEMORY_OK}, {"Memory module status: OK"}};
};

/// A DIMM socket, and the DIMM in it if there is one.
class MemoryMRAMemModuleSlotObject {
  public:
    MemoryMRAMemModuleSlotObject() = default;
    explicit MemoryMRAMemModuleSlotObject(Logger& logger) : _logger(logger, "MemoryMRAMemModuleSlotObject") {}

    /// The socket's location as that of its module.
    int getPhysLoc(physloc_t& location) const;
    int getPhysLoc(std::string& text) const;
    int getSlotPhysLoc(std::string& text) const;
    int getSocketNumber(unsigned short& number) const;
    void setSocketNumber(unsigned short number);
    /// The number of the board that holds the socket.
    int getSlotNumber(unsigned char& number) const;
    void setSlotNumber(unsigned char number);
    int isPopulated(bool& populated) const;
    /// To the standard output.
    void logData() const;

  private:
    OwnLogger _logger;
    MEMORY_PROPERTY(BankLabel, std::string)
    MEMORY_PROPERTY(Capacity, uint64_t)
    MEMORY_PROPERTY(DataWidth, uint16_t)
    MEMORY_PROPERTY(FormFactor, uint16_t)
    MEMORY_PROPERTY(HealthState, uint16_t)
    MEMORY_PROPERTY(InterleavePosition, uint32_t)
    MEMORY_PROPERTY(Manufacturer, std::string)
    MEMORY_PROPERTY(MemoryType, uint16_t)
    MEMORY_PROPERTY(OperationalStatus, std::vector<uint16_t>)
    MEMORY_PROPERTY(PartNumber, std::string)
    MEMORY_PROPERTY(PositionInRow, uint32_t)
    MEMORY_PROPERTY(RemovalConditions, TRV::removalConditions)
    MEMORY_PROPERTY(SerialNumber, std::string)
    MEMORY_PROPERTY(Spd, std::vector<uint8_t>)
    /// The cycle time in nanoseconds; the next two are in MHz.
    MEMORY_PROPERTY(Speed, uint32_t)
    MEMORY_PROPERTY(MaxMemSpeed, uint32_t)
    MEMORY_PROPERTY(ConfiguredSpeed, uint32_t)
    MEMORY_PROPERTY(StatusDescriptions, std::vector<std::string>)
    MEMORY_PROPERTY(TotalWidth, uint16_t)
    MEMORY_PROPERTY(ProcNumber, uint8_t)
    MEMORY_PROPERTY(ConnectorLayout, uint16_t)
    MEMORY_PROPERTY(SlotHealthState, uint16_t)
    MEMORY_PROPERTY(SlotOperationalStatus, std::vector<uint16_t>)
    MEMORY_PROPERTY(SlotStatusDescriptions, std::vector<std::string>)
    MEMORY_PROPERTY(SlotPhysLoc, physloc_t)
};

/// A memory board, or the memory of one processor, with its slot and its sockets.
class MemoryMRAMemBoardSlotObject {
  public:
    MemoryMRAMemBoardSlotObject() = default;
    explicit MemoryMRAMemBoardSlotObject(Logger& logger) : _logger(logger, "MemoryMRAMemBoardSlotObject") {}

    /// The slot's location as that of its board.
    int getPhysLoc(physloc_t& location) const;
    int getPhysLoc(std::string& text) const;
    int getSlotPhysLoc(std::string& text) const;
    int getNumber(unsigned short& number) const;
    /// 255, which is no board, changes nothing.
    void setNumber(unsigned short number);
    int getNumberOfSockets(int& count) const;
    /// To the standard output, with all sockets.
    void logData() const;

    // For the adapter. A pointer to a socket holds until the next one is added.
    MemoryMRAMemModuleSlotObject* _addMemoryModule(MemoryModuleFacts const& facts);
    /// Whatever kind of location it is.
    bool _getDIMMSocketPtr(physloc_t location, MemoryMRAMemModuleSlotObject** found);
    /// Writes the number of the blade, or else the cabinet, into the locations of the board and its sockets.
    void _physlocAddBladeOrCabInfo(bool blade, unsigned char number);

    std::vector<MemoryMRAMemModuleSlotObject> _memoryModules;

  private:
    OwnLogger _logger;
    MEMORY_PROPERTY(ConnectorLayout, uint16_t)
    MEMORY_PROPERTY(SlotHealthState, uint16_t)
    MEMORY_PROPERTY(SlotOperationalStatus, std::vector<uint16_t>)
    MEMORY_PROPERTY(SlotStatusDescriptions, std::vector<std::string>)
    MEMORY_PROPERTY(SlotPhysLoc, physloc_t)
    MEMORY_PROPERTY(AvailableMemory, int32_t)
    MEMORY_PROPERTY(HealthState, uint16_t)
    MEMORY_PROPERTY(HostingBoard, bool)
    MEMORY_PROPERTY(Locked, uint16_t)
    MEMORY_PROPERTY(OperationalStatus, std::vector<uint16_t>)
    MEMORY_PROPERTY(PackageType, TRV::packageType)
    MEMORY_PROPERTY(PartNumber, std::string)
    MEMORY_PROPERTY(RemovalConditions, TRV::removalConditions)
    MEMORY_PROPERTY(SerialNumber, std::string)
    MEMORY_PROPERTY(ProcNumber, uint8_t)
    MEMORY_PROPERTY(StatusDescriptions, std::vector<std::string>)
    MEMORY_PROPERTY(TotalMemory, int32_t)
};

/// How the memory is protected.
class MemoryMRARedundancySetObject {
  public:
    MemoryMRARedundancySetObject() = default;
    explicit MemoryMRARedundancySetObject(Logger& logger) : _logger(logger, "MemoryMRARedundancySetObject") {}

    void logData() const {}

  private:
    OwnLogger _logger;
    MEMORY_PROPERTY(AvailableMemory, uint32_t)
    MEMORY_PROPERTY(ConfigurationsAvailable, std::vector<std::string>)
    MEMORY_PROPERTY(CurrentConfiguration, std::string)
    MEMORY_PROPERTY(OperatingSpeed, uint32_t)
    MEMORY_PROPERTY(OtherTypeOfSet, std::vector<std::string>)
    MEMORY_PROPERTY(RedundancyStatus, uint16_t)
    MEMORY_PROPERTY(TargetConfiguration, std::string)
    MEMORY_PROPERTY(TotalMemory, uint32_t)
    MEMORY_PROPERTY(TypeOfSet, std::vector<uint16_t>)
};

/// The system's memory as a whole. Its blocks are bytes, its addresses count kilobytes.
class MemoryMRAOsMemoryObject {
  public:
    MemoryMRAOsMemoryObject() = default;
    explicit MemoryMRAOsMemoryObject(Logger& logger) : _logger(logger, "MemoryMRAOsMemoryObject") {}

    void logData() const {}

  private:
    OwnLogger _logger;
    MEMORY_PROPERTY(Access, uint16_t)
    MEMORY_PROPERTY(BlockSize, uint64_t)
    MEMORY_PROPERTY(ConsumableBlocks, uint64_t)
    MEMORY_PROPERTY(EndingAddress, uint64_t)
    MEMORY_PROPERTY(HealthState, uint16_t)
    MEMORY_PROPERTY(NumberOfBlocks, uint64_t)
    MEMORY_PROPERTY(OperationalStatus, std::vector<uint16_t>)
    MEMORY_PROPERTY(Primordial, bool)
    MEMORY_PROPERTY(Purpose, std::string)
    MEMORY_PROPERTY(SequentialAccess, bool)
    MEMORY_PROPERTY(StartingAddress, uint64_t)
    MEMORY_PROPERTY(StatusDescriptions, std::vector<std::string>)
    MEMORY_PROPERTY(Volatile, bool)
};
