#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <optional>
#include <set>
#include <span>

#include "ManagedResourceInterfaces/ResMem/Records.h"

/// What the memory event service keeps.
namespace resmem {

// Where the tables end. The numbers come from SMBIOS and may be larger.
constexpr unsigned lastBoard = 9;
constexpr unsigned lastUnit = 32;
constexpr unsigned lastDimm = 32;

/// As the number of a board, a processor or a DIMM.
constexpr uint8_t none = 255;

struct Dimm {
    uint32_t size;
    uint16_t speed;
    uint16_t configuredSpeed;
    uint16_t dataWidth;
    uint16_t totalWidth;
    uint8_t deviceSet;
    uint8_t formFactor;
    uint8_t memoryType;
    bool inUse;
    bool present;
    bool spdValid;
    uint8_t spd[spdSize];
    uint32_t status;
    char deviceLocator[64];
    char serialNumber[32];
    char manufacturer[32];
    uint8_t interleavePosition;
    uint8_t partitionRowPosition;
    uint8_t number;
    /// The unit's number, and that of its processor when it is a board.
    uint8_t firstNumber;
    uint8_t secondNumber;
    /// The ROM's last answer; nothing until it has given one.
    std::optional<uint32_t> moduleFlags;
};

struct Amounts {
    uint32_t total;
    uint32_t redundant;
    uint32_t available;
};

/// What holds DIMM sockets: a board or a unit.
struct Holder {
    Amounts memory;
    uint32_t status;
    uint32_t state;
    uint64_t capacity;
    /// The entries of `dimms` whose sockets SMBIOS lists. Without any, the server has no such board or unit.
    std::set<unsigned> sockets;
    std::array<Dimm, lastDimm + 1> dimms;

    // Boards only.
    bool answered;
    bool present;
    uint32_t mirrorKey;
    uint32_t hotRemovable;
    uint32_t locked;

    // Units only.
    uint8_t processorNumber;
};

struct Capabilities {
    bool onlineSpare;
    bool mirroring;
    bool lockstep;
    // Only their bits in the driver's answer are known of these.
    bool bit1;
    bool bit2;
    bool bit3;
    bool bit4;
    bool bit5;
};

struct ProtectionModes {
    bool valid;
    bool onlineSpare;
    bool mirrored;
    bool advancedEcc;
    bool mode6;
    bool lockstep;
};

}  // namespace resmem
