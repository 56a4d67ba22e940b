#pragma once

#include <cstddef>
#include <cstdint>

// What the memory event service hands out. A "board" is a unit (a processor, or a board of one) in every
// layout but the first. Sizes are in the unit in which SMBIOS gives those of the DIMMs.

enum MemoryLayout : uint8_t {
    /// On memory boards or on the system board.
    LAYOUT_BOARDS = 0,
    LAYOUT_PROCESSORS = 1,
    LAYOUT_PROCESSOR_BOARDS = 2,
    /// On processors or their boards, with DIMM numbers that are counted across all of them.
    LAYOUT_COUNTED_ACROSS = 3,
};

enum MemorySubsystemStatus : uint32_t {
    RESMEM_MIRROR_FULL = 5,
    RESMEM_MIRROR_PARTIAL = 6,
    RESMEM_SPARE_READY = 7,
    RESMEM_SPARE_IN_USE = 8,
    /// Also without any protection.
    RESMEM_ECC_OK = 11,
    RESMEM_ECC_DEGRADED = 12,
    RESMEM_LOCKSTEP_OK = 13,
    RESMEM_LOCKSTEP_DEGRADED = 14,
};

enum MemoryBoardStatus : uint32_t {
    BOARD_MEMORY_ERROR = 1,
    BOARD_NORMAL = 6,
    BOARD_ONLINE_SPARE = 7,
    BOARD_MIRRORED = 8,
    BOARD_MIRROR_ENGAGED = 9,
    BOARD_MODE_6 = 10,
    BOARD_LOCKSTEP = 12,
    BOARD_LOCKSTEP_ERROR = 13,
};

enum MemoryBoardState : uint32_t {
    /// Also that of a board about which nobody asked.
    BOARD_STATE_NONE = 0,
    /// Units only.
    BOARD_STATE_WITHOUT_DIMMS = 1,
    BOARD_STATE_IN_ORDER = 2,
    BOARD_STATE_OTHER = 3,
};

enum MemoryDimmStatus : uint32_t { DIMM_ABSENT = 0, DIMM_NOT_IN_USE = 1, DIMM_IN_USE = 2, DIMM_DEGRADED = 9 };

constexpr size_t spdSize = 256;

struct _RESMEM_STATUS {
    uint32_t subsystemStatus;
    uint32_t memorySpeed;
    uint32_t availableMemory;
    uint32_t redundantMemory;
    uint32_t totalMemory;
};

struct _RESMEM_CONFIG {
    uint32_t dimmsPerBoard;
    uint32_t boardCount;
    uint32_t capabilityBit2or3;
    uint32_t raidSupported;
    uint32_t onlineSpareSupported;
    uint32_t mirrorSupportedAlt1;
    uint32_t raidConfigured;
    uint32_t onlineSpareConfigured;
    uint32_t mirrorConfiguredAlt1;
    uint32_t capabilityBit3;
    uint32_t advancedEccSupported;
    uint32_t advancedEccConfigured;
    uint32_t mirrorSupportedAlt2;
    uint32_t mirrorConfiguredAlt2;
    uint32_t mirrorSupported;
    uint32_t mirrorConfigured;
    uint32_t lockstepSupported;
    uint32_t lockstepConfigured;
    uint8_t memoryLayout;
};

struct _RESMEM_CART_STATUS {
    int32_t boardNumber;
    uint32_t boardState;
    uint32_t hotRemovable;
    uint32_t boardStatus;
    uint32_t locked;
};

struct _RESMEM_CARTRIDGE_CONFIG {
    int32_t boardNumber;
    uint32_t processorNumber;
    uint32_t dimmSockets;
    uint32_t availableMemory;
    uint32_t redundantMemory;
    uint32_t totalMemory;
};

struct _RESMEM_DIMM_STATUS {
    int32_t boardNumber;
    int32_t dimmNumber;
    uint32_t deviceSet;
    uint32_t dimmStatus;
};

struct _RESMEM_DIMM_CONFIG {
    int32_t boardNumber;
    uint32_t processorNumber;
    int32_t dimmNumber;
    uint32_t present;
    /// This and the memory type are SMBIOS codes.
    uint32_t formFactor;
    uint32_t memoryType;
    uint32_t size;
    uint32_t speed;
    uint32_t configuredSpeed;
    uint32_t spdInfoBanks;
    uint32_t dataWidth;
    uint32_t totalWidth;
    uint32_t spdInfoWidth;
    uint32_t spdInfoTiming;
    /// Always empty.
    char partNumber[32];
    uint32_t spdValid;
    uint8_t spd[spdSize];
    char deviceLocator[64];
    char serialNumber[32];
    char manufacturer[32];
    uint32_t interleavePosition;
    uint32_t partitionRowPosition;
};
