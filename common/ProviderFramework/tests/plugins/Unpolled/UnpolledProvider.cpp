/*
 * A plug-in without an interval, whose provider throws on the first attempt to build it and
 * succeeds from the second on.
 */
#include <stdexcept>
#include <utility>

#include "ProviderFramework/provider/Plugin.h"

namespace {

bool failed = false;

class UnpolledProvider : public CmpiCpp::CmpiInstanceProvider {
  public:
    UnpolledProvider(CmpiCpp::CmpiBroker const&, Logger&) {
        if (!std::exchange(failed, true)) {
            // A plain standard exception, not a CmpiStatus.
            throw std::runtime_error("no hardware yet");
        }
    }
};

}  // namespace

TRV::Plugin const TRV::plugin = {
    .provider = "TRVUnpolled",
    .logProcessId = true,
    .create = TRV::create<UnpolledProvider>,
};
