/*
 * Selects from the static rows those that fit one indication class and this kind of machine, and
 * answers lookups by event id from that selection. The constructor does the whole selection, so a
 * lookup touches neither uname nor the rows. If nothing was selected, a single placeholder record
 * is stored instead.
 */
#include "ProviderFramework/alerts/IndicationDB.h"

#include <sys/utsname.h>

#include <algorithm>
#include <string_view>

#include "Announced.h"
#include "ProviderFramework/alerts/IndicationRows.h"

namespace TRV {

// Several neighbouring parameters share a type, so two arguments in the wrong order would still
// compile; the call in the IndicationDB constructor has to follow this order exactly.
IndDBRec::IndDBRec(std::string const& className, int id, std::string const& providerName,
                   std::string const& eventID, int perceivedSeverity, std::string const& description,
                   std::string const& summary, unsigned int eventCategory, unsigned int eventSubCategory,
                   std::string const& otherEventCategory, unsigned short alertType,
                   std::string const& reservedText1, std::string const& reservedText2,
                   unsigned short probableCause, std::string const& probableCauseDescription,
                   std::string const& recommendedActions)
    : _className(className),
      _id(id),
      _providerName(providerName),
      _eventID(eventID),
      _perceivedSeverity(perceivedSeverity),
      _description(description),
      _summary(summary),
      _eventCategory(eventCategory),
      _eventSubCategory(eventSubCategory),
      _otherEventCategory(otherEventCategory),
      _alertType(alertType),
      _reservedText1(reservedText1),
      _reservedText2(reservedText2),
      _probableCause(probableCause),
      _probableCauseDescription(probableCauseDescription),
      _recommendedActions(recommendedActions) {}

IndicationDB::IndicationDB(Logger const& logger, std::string const& className)
    : _logger(announced(logger, "IndicationDB")) {
    utsname system{};
    if (uname(&system) != 0) {
        _logger.info("making empty DB for failed uname");
    } else {
        bool const ia64 = std::string_view(system.machine) == "ia64";
        _logger.info(ia64 ? "making DB for stalwart" : "making DB for non-stalwart");
        for (auto const& row : INDICATION_ROWS) {
            // A row is dropped when it is meant for the opposite kind of machine. On ia64 the rows
            // marked Other go, and those marked All or Ia64 stay; elsewhere the rows marked Ia64
            // go.
            if (className == row.className && row.machines != (ia64 ? Machines::Other : Machines::Ia64)) {
                make({className, row.id, row.providerName, row.eventID, row.severity, row.description,
                      row.summary, row.category, row.subCategory, row.otherCategory, row.alertType, "", "",
                      row.probableCause, row.probableCauseDescription, row.recommendedAction});
            }
        }
        // Reached only after a successful uname, so the log tells an unmatched class apart from a
        // failed system call.
        if (_records.empty()) {
            _logger.info("making empty DB for unrecognized provider name %s", className.c_str());
        }
    }
    // Covers both the failed uname and the class without rows. The placeholder has id 0, so a
    // lookup of event 0 finds it and other ids still report no record.
    if (_records.empty()) {
        make({"NONE", 0, "NONE", "NONE", 2, "", "", 0, 0, "", 5, "", "", 0, "", ""});
    }
}

IndicationDB::~IndicationDB() {
    _logger.info("dxtor()");
}

// Searches from the front and compares ids only, so if two records share an id, the one stored
// first is returned.
int IndicationDB::getRecord(int eventId, IndDBRec& out) const {
    _logger.info("getRecord for event %d", eventId);
    auto const found = std::find_if(_records.begin(), _records.end(),
                                    [eventId](IndDBRec const& record) { return record._id == eventId; });
    if (found == _records.end()) {
        _logger.info("No record found.");
        return 4;
    }
    _logger.info("Found record");
    out = *found;
    return 0;
}

}  // namespace TRV
