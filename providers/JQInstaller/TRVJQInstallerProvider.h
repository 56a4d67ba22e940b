#pragma once

#include <memory>
#include <mutex>
#include <optional>
#include <string>

#include "ProviderFramework/alerts/AlertSender.h"
#include "ProviderFramework/provider/IndicationSwitch.h"
#include "ProviderFramework/provider/ManagedProvider.h"

namespace TRV {

/// Lets an authorised administrator install an update package, one at a time, and follow the job.
class TRVJQInstallerProvider : public PolledProvider, public IndicationSwitch {
  public:
    TRVJQInstallerProvider(CmpiCpp::CmpiBroker const& broker, Logger const& logger);
    ~TRVJQInstallerProvider() override;

    void invokeMethod(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                      CmpiCpp::CmpiName const& method, CmpiCpp::CmpiArgs const& in,
                      CmpiCpp::CmpiMethodResult& result) override;

  private:
    void _cmpiManagedInstanceFactory();
    uint32_t refresh(CmpiCpp::CmpiContext const& context, Outbox& outbox) override;

    void install(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                 CmpiCpp::CmpiArgs const& in, CmpiCpp::CmpiMethodResult& result);
    /// `kind` and `call` are what the refusals call the class and the method.
    template <typename Target>
    void requireClass(CmpiCpp::CmpiObjectPath const& path, std::string const& kind,
                      std::string const& call) const;
    template <typename Target>
    std::shared_ptr<Target> find(CmpiCpp::CmpiObjectPath const& path, std::string const& kind,
                                 std::string const& call) const;

    AlertSender const _sender;
    bool _jobActive = false;
    /// All job threads attach with this one.
    std::optional<CmpiCpp::CmpiContext> _threadContext;
    std::once_flag _threadContextPrepared;
};

}  // namespace TRV
