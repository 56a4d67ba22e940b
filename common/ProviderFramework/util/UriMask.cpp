#include "ProviderFramework/util/UriMask.h"

#include <string_view>

namespace TRV {

std::string maskUriCredentials(std::string const& text) {
    // People don't escape their passwords, so no character but the last "@" can be trusted to end one.
    constexpr std::string_view SCHEME_END = "://";
    size_t const scheme = text.find(SCHEME_END);
    size_t const at = text.rfind('@');
    if (scheme == std::string::npos || at == std::string::npos || at < scheme) {
        return text;
    }
    return text.substr(0, scheme + SCHEME_END.size()) + "***" + text.substr(at);
}

}  // namespace TRV
