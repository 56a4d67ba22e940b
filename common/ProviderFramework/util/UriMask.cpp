#include "ProviderFramework/util/UriMask.h"

#include <string_view>

namespace TRV {

std::string maskUriCredentials(std::string const& text) {
    // People don't escape their passwords, so no character but the last "@" can be trusted to end one.
    constexpr std::string_view SCHEME_END = "://";
    size_t const scheme = text.find(SCHEME_END);
    size_t const at = text.rfind('@');
    if (at == std::string::npos || text.find(':') > at) {
        return text;
    }
    // In a mistyped URI nothing tells where the user name begins.
    size_t const kept = scheme < at ? scheme + SCHEME_END.size() : 0;
    return text.substr(0, kept) + "***" + text.substr(at);
}

}  // namespace TRV
