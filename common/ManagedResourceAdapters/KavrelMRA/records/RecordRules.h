#pragma once

#include <algorithm>
#include <cstdint>
#include <initializer_list>
#include <iterator>
#include <utility>
#include <vector>

#include "LookUp.h"

inline void setBits(uint32_t& mask, uint32_t bits) {
    mask |= bits;
}

/// What the value records' sources share: display texts, change masks and searches.
namespace kavrel {

template <typename Enum, size_t rows>
char const* textOf(Enum value, std::pair<Enum, char const*> const (&texts)[rows],
                   char const* otherwise = "Unknown") {
    return lookUp(texts, value, otherwise);
}

/// The text of an enumeration that counts from 0.
template <typename Enum>
char const* nthText(Enum value, std::initializer_list<char const*> texts, char const* otherwise = "Unknown") {
    auto const index = static_cast<size_t>(value);
    return index < texts.size() ? texts.begin()[index] : otherwise;
}

struct Change {
    uint32_t bits;
    bool happened;
};

inline uint32_t maskOf(std::initializer_list<Change> changes) {
    uint32_t mask = 0;
    for (Change const& change : changes) {
        setBits(mask, change.happened ? change.bits : 0);
    }
    return mask;
}

/// The index of the first match, or -1.
template <typename Record, typename Matches>
int32_t indexOf(std::vector<Record> const& records, Matches const& matches) {
    auto const found = std::find_if(records.begin(), records.end(), matches);
    return found == records.end() ? -1 : static_cast<int32_t>(found - records.begin());
}

/// The records that the others lack. The current ones against the last seen are new; the reverse are removed.
template <typename Record, typename IsIn>
std::vector<Record> lackingIn(std::vector<Record> const& others, std::vector<Record> const& records,
                              IsIn const& isIn) {
    std::vector<Record> result;
    std::ranges::remove_copy_if(records, std::back_inserter(result),
                                [&](Record const& record) { return isIn(record, others); });
    return result;
}

/// The records, each with its present paths as the last seen ones.
template <typename Records>
Records withPathsSeen(Records records) {
    for (auto& record : records) {
        record.setLastAllPhysicalPaths(record.getPaths());
    }
    return records;
}

}  // namespace kavrel
