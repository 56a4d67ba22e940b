#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "Logger/Logger.h"
#include "Physloc/TRVPhysloc.h"

namespace TRV {

/// A physical location as texts and their codes, one for one.
struct LocationLists {
    std::vector<std::string> texts;
    std::vector<uint16_t> codes;
};

inline constexpr char LOCATION_LISTS_INDEX[] =
    "lengths do not match for index arrays LocationInfo and LocationInfoDesc.";
inline constexpr char LOCATION_LISTS_INDEXED[] =
    "lengths do not match for indexed arrays LocationInfo and LocationInfoDesc.";
inline constexpr char LOCATION_LISTS_INDEXED_LOWER[] =
    "lengths do not match for indexed arrays locationInfo and LocationInfoDesc.";

/// Asks the location service. When it has no lists, `logged` goes to the log and 100 with `thrown` to the
/// client: classes differ in both texts.
template <typename Location>
LocationLists getLocationLists(Logger const& logger, Location const& location,
                               char const* thrown = LOCATION_LISTS_INDEX,
                               char const* logged = LOCATION_LISTS_INDEXED);

extern template LocationLists getLocationLists(Logger const&, physloc_t const&, char const*, char const*);
extern template LocationLists getLocationLists(Logger const&, std::string const&, char const*, char const*);

}  // namespace TRV
