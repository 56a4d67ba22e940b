#pragma once

#include <nlohmann/json_fwd.hpp>

#include "Brivo/physloc.h"

namespace brivo {

/// Where a thing of the machine's description is: at its "physloc", a list of bytes, or in its PCI "slot", 0
/// being the system board.
physloc_t describedLocation(nlohmann::json const& thing);

}  // namespace brivo
