#pragma once

#include <cstdint>

class ComputerSystemMRADataObject;

namespace TRV {

/// The server's operating system as CIM numbers it (OSType); 0 when it isn't known.
uint16_t getCimOSType(ComputerSystemMRADataObject const& data);

}  // namespace TRV
