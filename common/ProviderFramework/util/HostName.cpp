/*
 * Remembers the host name for each thread: living objects form a chain through _outer, and get()
 * answers from the innermost or asks TRVUtil when there is none.
 */
#include "ProviderFramework/util/HostName.h"

#include "ProviderFramework/util/TRVUtil.h"

namespace TRV {

namespace {

thread_local HostName const* innermost = nullptr;

}  // namespace

// get() runs before innermost changes, so a nested object copies the outer one's name.
HostName::HostName() : _name(get()), _outer(innermost) {
    innermost = this;
}

HostName::~HostName() {
    // Relies on objects ending in reverse order, on the thread that made them.
    innermost = _outer;
}

std::string HostName::get() {
    return innermost != nullptr ? innermost->_name : TRVUtil::getHostName();
}

CmpiCpp::CmpiObjectPath onThisHost(CmpiCpp::CmpiObjectPath path) {
    path.setHost(HostName::get());
    return path;
}

}  // namespace TRV
