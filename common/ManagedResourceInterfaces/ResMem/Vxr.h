#pragma once

#include <cstdint>

// What the system ROM's memory services take and give, through the driver or the management processor.

/// The argument of the driver's one ioctl.
struct _CMN_REGISTERS {
    /// The call's number stands in the first, its parameters in the second.
    uint32_t reg[6];
    uint16_t word[2];
    uint32_t flags;
};
constexpr uint32_t vxrCallFailed = 1;

enum MemoryModuleFlag : uint32_t {
    MEMORY_MODULE_DATA_PRESENT = 0x01,
    MEMORY_MODULE_DATA_DEGRADED = 0x02,
    MEMORY_MODULE_DATA_FAILED = 0x04,
    MEMORY_MODULE_DATA_IN_USE = 0x08,
    MEMORY_MODULE_DATA_REDUNDANT = 0x10,
};

struct _MODULEDATA {
    uint32_t flags;
    uint8_t a;
    uint8_t b;
    uint8_t c;
};

struct _BOARDSTATUS {
    uint32_t state;
    uint8_t flags[4];
    /// Equal on boards that mirror each other. Only the integrated VXR tells it.
    uint32_t mirrorKey;
};

struct _SPDREADDATA {
    /// 0: the byte was read.
    uint32_t status;
    uint8_t byte;
};

/// In the masks of this and the next, bit n - 1 stands for board n.
struct _SRESILIENCYGROUPS {
    uint8_t masks[4];
};

struct _SRESILIENCYGROUPS32 {
    uint32_t mask;
    uint8_t group;
    uint8_t highestGroup;
};

struct _EVENT_SPDBYTEUPDATE_DATA {
    uint8_t dimm;
    uint8_t board;
    uint8_t ignored[2];
    uint8_t offset;
    uint8_t operation;
    uint8_t value;
    uint8_t orValue;
};
static_assert(sizeof(_EVENT_SPDBYTEUPDATE_DATA) == 8);
