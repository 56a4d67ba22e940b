#pragma once

#include <cstdint>

#include "PhysicalLocation.h"

/// How a `physloc_t` names memory.
namespace memloc {

enum Byte : unsigned {
    /// The last of three hexadecimal digits; `SOCKET` then has the first two.
    SOCKET_DIGIT = 1,
    SOCKET = 2,
    BOARD = 3,
    /// Or the cell.
    BLADE = 4,
    CABINET = 7,
};

/// A byte that says nothing.
constexpr uint8_t none = physloc::NONE;

/// The low four bits of the first byte.
enum Kind : uint8_t { MEMORY_BOARD = 2, MEMORY_MODULE = 4, DIMM_SOCKET = 9, BOARD_SLOT = 0xA };

/// With the high four bits as they are.
inline physloc_t asKind(physloc_t location, Kind kind) {
    location.byte[physloc::KIND] = (location.byte[physloc::KIND] & 0xF0) | kind;
    return location;
}

/// With the high four bits of the locations that the suite makes itself.
inline physloc_t asOwn(physloc_t location, Kind kind) {
    location.byte[physloc::KIND] = 0x70 | kind;
    return location;
}

inline physloc_t boardSlot(int board) {
    return asOwn({{0, none, none, static_cast<uint8_t>(board), none, none, none, none}}, BOARD_SLOT);
}

inline physloc_t dimmSocket(int board, int socket) {
    physloc_t location = asOwn(boardSlot(board), DIMM_SOCKET);
    location.byte[SOCKET] = static_cast<uint8_t>(socket);
    return location;
}

}  // namespace memloc
