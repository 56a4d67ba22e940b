/*
 * A plug-in whose provider fails to build once and then works, with an interval and a stagger set
 * in its description. The flag that tells the first attempt from later ones lives outside the
 * class, because a constructor that throws leaves no object behind.
 */
#include <chrono>
#include <thread>

#include "CmpiCpp/CmpiStatus.h"
#include "ProviderFramework/provider/Plugin.h"

namespace {

bool failed = false;

/// Serves no indications, and can't be built the first time.
class PolledProvider : public CmpiCpp::CmpiInstanceProvider, public CmpiCpp::CmpiMethodProvider {
  public:
    PolledProvider(CmpiCpp::CmpiBroker const&, Logger& logger) {
        logger.info("building");
        // exchange() returns the old value, so only the first attempt gets false and throws; it
        // sets the flag in the same step.
        if (!std::exchange(failed, true)) {
            throw CmpiCpp::CmpiStatus(CMPI_RC_ERR_FAILED, "no hardware yet");
        }
        // Makes a successful build take noticeable time.
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
    }

    void enumInstances(CmpiCpp::CmpiContext const&, CmpiCpp::CmpiObjectPath const& path, char const**,
                       CmpiCpp::CmpiInstanceResult& result) override {
        // Echoes the requested path as the single instance.
        result.deliver(CmpiCpp::makeCmpiInstance(nullptr, path));
    }
    void invokeMethod(CmpiCpp::CmpiContext const&, CmpiCpp::CmpiObjectPath const&, CmpiCpp::CmpiName const&,
                      CmpiCpp::CmpiArgs const&, CmpiCpp::CmpiMethodResult& result) override {
        result.deliver(uint32_t{0});
    }
};

}  // namespace

TRV::Plugin const TRV::plugin = {
    .provider = "TRVPolled",
    .autostart = "TRV_AutoStartPolled",
    .interval = 30,
    .stagger = 4,
    .create = TRV::create<PolledProvider>,
};
