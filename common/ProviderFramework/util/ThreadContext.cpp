/*
 * Prepares an object manager context from that of a request and attaches a thread with it. The
 * context must be prepared first, since attaching takes it as input. Both steps use the shared
 * broker, so TRVUtil::setBroker must have run before.
 */
#include "ProviderFramework/util/ThreadContext.h"

#include <cerrno>
#include <system_error>

#include "ProviderFramework/util/TRVUtil.h"

namespace TRV {

using CmpiCpp::CmpiContext;

CmpiContext prepareThreadContext(CmpiContext const& request) {
    CMPIBroker const* const broker = TRVUtil::getBroker();
    CMPIContext* const context = broker->bft->prepareAttachThread(broker, request.toCMPI());
    // The function has no status argument, so null is the only sign of failure; it reaches the
    // caller as ENOMEM.
    if (context == nullptr) {
        throw std::system_error(ENOMEM, std::generic_category());
    }
    CMPIValue value{};
    value.boolean = true;
    context->ft->addEntry(context, "trvexecutive", &value, CMPI_boolean);
    return CmpiContext(context);
}

bool attachThread(CmpiContext const& prepared) {
    CMPIBroker const* const broker = TRVUtil::getBroker();
    return broker->bft->attachThread(broker, prepared.toCMPI()).rc == CMPI_RC_OK;
}

}  // namespace TRV
