/*
 * Builds a physical location from a JSON description, and hands locations out like a getter, with
 * the null location standing for "none".
 */
#include "Brivo/DescribedLocation.h"

#include <algorithm>
#include <cstring>
#include <nlohmann/json.hpp>

namespace brivo {

physloc_t describedLocation(nlohmann::json const& thing) {
    physloc_t location = BMC_physloc_NULL;
    if (auto const bytes = thing.find("physloc"); bytes != thing.end()) {
        // A longer list is cut off; after a shorter one the remaining bytes stay as in the null
        // location.
        std::copy_n(bytes->begin(), std::min(bytes->size(), sizeof location.byte), location.byte);
    } else if (auto const slot = thing.find("slot"); slot != thing.end()) {
        // Slot 3 gives 0x75 and a 3 in byte 2, slot 0 gives 0x78 and a 0.
        location.byte[0] = *slot == 0 ? 0x78 : 0x75;
        location.byte[2] = slot->get<uint8_t>();
    }
    return location;
}

int getLocation(physloc_t const& location, physloc_t& out) {
    if (std::memcmp(&location, &BMC_physloc_NULL, sizeof location) == 0) {
        return 1;
    }
    out = location;
    return 0;
}

}  // namespace brivo
