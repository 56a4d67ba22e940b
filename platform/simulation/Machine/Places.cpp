/*
 * Tells simulated paths from real ones by two tables of prefixes, where the exceptions win.
 */
#include "Machine/Places.h"

#include <algorithm>

namespace sim {
namespace {

bool lies(std::string_view path, Place const& place) {
    if (place.path.ends_with('*')) {
        return path.starts_with(place.path.substr(0, place.path.size() - 1));
    }
    // The match must end at a whole name: "/etc/vmware2" isn't below "/etc/vmware".
    return path.starts_with(place.path) &&
           (path.size() == place.path.size() || path[place.path.size()] == '/');
}

}  // namespace

bool isClaimed(std::string_view path) {
    auto const holds = [&](Place const& place) { return lies(path, place); };
    return std::ranges::any_of(places, holds) && std::ranges::none_of(ownPlaces, holds);
}

}  // namespace sim
