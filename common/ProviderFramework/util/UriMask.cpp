#include "ProviderFramework/util/UriMask.h"

#include <algorithm>

namespace TRV {

std::string maskUriCredentials(std::string const& text) {
    std::string masked;
    size_t done = 0;
    for (size_t scheme = 0; (scheme = text.find("://", done)) != std::string::npos;) {
        size_t const begin = scheme + 3;
        size_t const end = std::min(text.find_first_of("/?# \t\r\n", begin), text.size());
        masked.append(text, done, begin - done);
        // A password may hold an "@" itself: the last one ends it.
        size_t const at = text.substr(begin, end - begin).rfind('@');
        if (at == std::string::npos) {
            done = begin;
        } else {
            masked += "***";
            done = begin + at;
        }
    }
    return masked.append(text, done, std::string::npos);
}

}  // namespace TRV
