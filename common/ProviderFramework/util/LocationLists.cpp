/*
 * Asks the location service for both lists in one call and turns a non-zero result into a log line
 * and an exception, so callers never see half-filled lists.
 */
#include "ProviderFramework/util/LocationLists.h"

#include "CmpiCpp/CmpiStatus.h"

namespace TRV {

template <typename Location>
LocationLists getLocationLists(Logger const& logger, Location const& location, char const* thrown,
                               char const* logged) {
    LocationLists lists;
    if (TRVPhysloc::createLocationInfoVectors(location, &lists.texts, &lists.codes) != 0) {
        logger.error("%s", logged);
        throw CmpiCpp::CmpiStatus(CMPI_RC_ERROR_SYSTEM, thrown);
    }
    return lists;
}

// The template's body is visible in this source file only, so a further location type needs its
// instantiation here and its extern line in the header, or callers won't link.
template LocationLists getLocationLists(Logger const&, physloc_t const&, char const*, char const*);
template LocationLists getLocationLists(Logger const&, std::string const&, char const*, char const*);

}  // namespace TRV
