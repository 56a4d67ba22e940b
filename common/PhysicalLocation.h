#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>
#include <string>

#include "Brivo/physloc.h"

/// How a `physloc_t` is read. What only memory has stands in MemoryMRA/Locations.h.
namespace physloc {

enum Byte : size_t {
    KIND = 0,
    SUBSLOT = 1,
    /// The number of a card's slot.
    SLOT = 2,
    /// For a processor: its socket, and the slot of the board that has it.
    CPU_SOCKET = 2,
    CPU_SLOT = 3,
};

/// A byte that says nothing.
inline constexpr uint8_t NONE = 0xFF;

/// The low four bits of the first byte.
enum Kind : uint8_t { EXTERNAL = 0, PCI_SLOT = 5, EMBEDDED = 8 };

inline uint8_t kindOf(physloc_t const& location) {
    return location.byte[KIND] & 0x0F;
}

inline bool isPCISlot(physloc_t const& location) {
    return kindOf(location) == PCI_SLOT;
}

inline bool same(physloc_t const& one, physloc_t const& other) {
    return std::memcmp(one.byte, other.byte, sizeof one.byte) == 0;
}

inline bool isNull(physloc_t const& location) {
    return same(location, BMC_physloc_NULL);
}

/// As it stands in PhysicalPosition.
inline std::string positionText(physloc_t const& location) {
    char text[24];
    BMC_physloc_to_str(&location, text);
    return text;
}

}  // namespace physloc
