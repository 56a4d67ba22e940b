/*
 * Copies out the runs of characters between separators, skipping any number of separators in a
 * row: "1..2" cut at "." gives "1" and "2".
 */
#include "ProviderFramework/util/Split.h"

#include <algorithm>

namespace TRV {

std::vector<std::string> split(std::string_view text, std::string_view separators) {
    std::vector<std::string> parts;
    size_t begin = 0;
    while ((begin = text.find_first_not_of(separators, begin)) != std::string_view::npos) {
        // After the last part the search gives npos; the minimum turns that into the text's end,
        // where the loop then stops.
        size_t const end = std::min(text.find_first_of(separators, begin), text.size());
        parts.emplace_back(text.substr(begin, end - begin));
        begin = end;
    }
    return parts;
}

}  // namespace TRV
