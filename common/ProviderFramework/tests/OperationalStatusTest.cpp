/*
 * Checks how operational states are merged, named and turned into health values, with plain
 * integers cast to the enumeration so that values outside it can be tried too. Merging goes by
 * rank and not by number: 3 replaces 10, and 0 replaces 1.
 */
#include <gtest/gtest.h>

#include "ProviderFramework/util/OperationalStatus.h"
#include "ProviderFramework/util/TRVUtil.h"

namespace {

using TRV::operationalStatus;

operationalStatus status(int value) {
    return static_cast<operationalStatus>(value);
}

TEST(OperationalStatus, UpdateWorstKeepsTheMoreSevere) {
    // A start value that gives way to whatever comes first, even to 1, the lowest of the ranks
    // below.
    constexpr int UNFOLDED = 4;
    // Rows: the current value; columns: a candidate of each rank.
    constexpr int CANDIDATES[] = {1, 0, 2, 10, 3, 6, 7};
    constexpr struct {
        int current;
        int results[7];
    } ROWS[] = {
        {UNFOLDED, {1, 0, 2, 10, 3, 6, 7}}, {1, {1, 0, 2, 10, 3, 6, 7}},     {0, {0, 0, 2, 10, 3, 6, 7}},
        {2, {2, 2, 2, 10, 3, 6, 7}},        {10, {10, 10, 10, 10, 3, 6, 7}}, {3, {3, 3, 3, 3, 3, 6, 7}},
        {6, {6, 6, 6, 6, 6, 6, 7}},         {7, {7, 7, 7, 7, 7, 7, 7}},
    };
    for (auto const& row : ROWS) {
        for (int i = 0; i < 7; ++i) {
            EXPECT_EQ(TRV::updateWorst(status(row.current), status(CANDIDATES[i])), row.results[i])
                << row.current << " and " << CANDIDATES[i];
        }
    }
}

TEST(OperationalStatus, ValuesHaveTextHealthAndRank) {
    constexpr struct {
        int value;
        char const* text;
        int health;
        int folded;
    } CASES[] = {
        {-1, "Unknown operationalStatus value -1", 0, 2},
        {5, "Predicted failure", 20, 6},
        {10, "Stopped", 10, 10},
        {12, "No contact", 0, 0},
        {13, "Lost communication", 30, 7},
        {15, "Dormant", 5, 1},
        {17, "Complete", 5, 2},
        {19, "Unknown operationalStatus value 19", 0, 2},
    };
    for (auto const& test : CASES) {
        SCOPED_TRACE(test.value);
        EXPECT_EQ(TRV::opstatusToString(status(test.value)), test.text);
        EXPECT_EQ(TRV::TRVUtil::opstatusToHealthState(status(test.value)), test.health);
        // Starting from -1 shows what a value is folded to: 13 comes out as 7 and 15 as 1, while
        // the unknown 19 comes out as 2.
        EXPECT_EQ(TRV::updateWorst(status(-1), status(test.value)), test.folded);
    }
    // 18 is the last number taken over as it is; 19 already becomes unknown.
    EXPECT_EQ(TRV::opstatusFromUint16(18), TRV::OPSTATUS_POWER_MODE);
    EXPECT_EQ(TRV::opstatusFromUint16(19), TRV::OPSTATUS_UNKNOWN);
}

}  // namespace
