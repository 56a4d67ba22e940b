#pragma once

#include <nlohmann/json_fwd.hpp>

#include "Brivo/physloc.h"

namespace brivo {

/// Where a thing of the machine's description is: at its "physloc", a list of bytes, or in its PCI "slot", 0
/// being the system board.
physloc_t describedLocation(nlohmann::json const& thing);

/// As an adapter's getter: 0 and the location, or 1 when it is the null one.
int getLocation(physloc_t const& location, physloc_t& out);

}  // namespace brivo
