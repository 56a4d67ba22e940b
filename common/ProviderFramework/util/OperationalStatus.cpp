/*
 * Answers questions about a status from one table whose index is the status number: its text, its
 * health state and the coarser status it counts as in a roll-up. Look-ups share one bounds check,
 * and each caller chooses its own answer for a number outside the table. A roll-up folds the new
 * member's status first and then compares ranks, so a running value that starts as a ranked status
 * stays one.
 */
#include "ProviderFramework/util/OperationalStatus.h"

#include <algorithm>
#include <iterator>

#include "ProviderFramework/util/TRVUtil.h"

namespace TRV {

namespace {

struct Entry {
    char const* text;
    int healthState;
    operationalStatus folded;  // what the status counts as in a roll-up
};

// Indexed by operationalStatus.
constexpr Entry ENTRIES[] = {
    {"Unknown", 0, OPSTATUS_UNKNOWN},
    {"Other", 0, OPSTATUS_OTHER},
    {"OK", 5, OPSTATUS_OK},
    {"Degraded", 10, OPSTATUS_DEGRADED},
    {"Stressed", 10, OPSTATUS_DEGRADED},
    {"Predicted failure", 20, OPSTATUS_ERROR},
    {"Error", 20, OPSTATUS_ERROR},
    {"Non-recoverable error", 30, OPSTATUS_NON_RECOVERABLE_ERROR},
    {"Starting", 5, OPSTATUS_OTHER},
    {"Stopping", 5, OPSTATUS_OTHER},
    {"Stopped", 10, OPSTATUS_STOPPED},
    {"In service", 10, OPSTATUS_STOPPED},
    {"No contact", 0, OPSTATUS_UNKNOWN},
    {"Lost communication", 30, OPSTATUS_NON_RECOVERABLE_ERROR},
    {"Aborted", 20, OPSTATUS_ERROR},
    {"Dormant", 5, OPSTATUS_OTHER},
    {"Supporting entity in error", 20, OPSTATUS_ERROR},
    {"Complete", 5, OPSTATUS_OK},
    {"Power mode", 5, OPSTATUS_OTHER},
};

// Widened to a signed type, so a negative status fails the first test. The 19 entries let 0 to 18
// pass; callers must handle null for the rest.
Entry const* find(operationalStatus status) {
    auto const index = static_cast<int64_t>(status);
    return index >= 0 && index < std::ssize(ENTRIES) ? &ENTRIES[index] : nullptr;
}

/// Severity in a roll-up; a status that is not what others fold to ranks lowest.
int rank(operationalStatus status) {
    // The position is the rank, from 0 for Other to 6 for Non-recoverable error. A new value in
    // the table's folded column must be added here too, or it ranks -1 and never displaces a
    // ranked status.
    constexpr operationalStatus ORDER[] = {
        OPSTATUS_OTHER,
        OPSTATUS_UNKNOWN,
        OPSTATUS_OK,
        OPSTATUS_STOPPED,
        OPSTATUS_DEGRADED,
        OPSTATUS_ERROR,
        OPSTATUS_NON_RECOVERABLE_ERROR,
    };
    auto const found = std::find(std::begin(ORDER), std::end(ORDER), status);
    return found == std::end(ORDER) ? -1 : static_cast<int>(found - std::begin(ORDER));
}

}  // namespace

std::string opstatusToString(operationalStatus status) {
    Entry const* const entry = find(status);
    return entry != nullptr ? entry->text : "Unknown operationalStatus value " + std::to_string(status);
}

operationalStatus opstatusFromUint16(uint16_t value) {
    auto const status = static_cast<operationalStatus>(value);
    return find(status) != nullptr ? status : OPSTATUS_UNKNOWN;
}

// With current OK (rank 2), a Stressed candidate folds to Degraded (rank 4) and wins, while a
// Starting one folds to Other (rank 0) and leaves OK. A candidate outside the table counts as OK.
operationalStatus updateWorst(operationalStatus current, operationalStatus candidate) {
    Entry const* const entry = find(candidate);
    operationalStatus const folded = entry != nullptr ? entry->folded : OPSTATUS_OK;
    return rank(current) > rank(folded) ? current : folded;
}

int TRVUtil::opstatusToHealthState(operationalStatus status) {
    Entry const* const entry = find(status);
    return entry != nullptr ? entry->healthState : 0;
}

int TRVUtil::orvaneLogToCIMSeverity(orvanelogAlertLevel level) {
    // The index is the alert level: 0 gives 4, 2 gives 2 and 7 gives 6. Levels outside 0 to 7 give
    // 0, as do 4 and 6.
    constexpr int SEVERITIES[] = {4, 5, 2, 3, 0, 6, 0, 6};
    auto const index = static_cast<int64_t>(level);
    return index >= 0 && index < std::ssize(SEVERITIES) ? SEVERITIES[index] : 0;
}

}  // namespace TRV
