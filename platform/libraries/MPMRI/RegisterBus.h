#pragma once

#include <cstdint>
#include <span>

namespace sim {
class Machine;
}

namespace mpmri {

inline constexpr uint16_t READ_REGISTER = 114;

/// Answers the command that reads a register on one of the management processor's buses.
bool readRegister(sim::Machine& machine, std::span<uint8_t const> request, std::span<uint8_t> response);

}  // namespace mpmri
