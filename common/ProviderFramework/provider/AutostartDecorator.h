#pragma once

#include <pthread.h>

#include <atomic>

#include "ProviderFramework/model/CmpiManagedInstance.h"
#include "ProviderFramework/provider/ForwardingProvider.h"

namespace TRV {

/// Answers for a plug-in's autostart instance, by which the executive finds it, and builds the provider
/// behind only when a request needs it.
class AutostartDecorator : public ForwardingProvider {
  public:
    AutostartDecorator(CmpiCpp::CmpiBroker const& broker, Logger& logger,
                       std::unique_ptr<CmpiManagedInstance> autostart, ProviderFactory factory);
    ~AutostartDecorator() override;

    CMPIBroker* getBroker() override;
    int unloadOK(CmpiCpp::CmpiContext const&) override;
    void cleanup(CmpiCpp::CmpiContext const&, bool terminating) override;

    void enumInstanceNames(CmpiCpp::CmpiContext const&, CmpiCpp::CmpiObjectPath const&,
                           CmpiCpp::CmpiObjectPathResult&) override;
    void enumInstances(CmpiCpp::CmpiContext const&, CmpiCpp::CmpiObjectPath const&, char const** properties,
                       CmpiCpp::CmpiInstanceResult&) override;
    void getInstance(CmpiCpp::CmpiContext const&, CmpiCpp::CmpiObjectPath const&, char const** properties,
                     CmpiCpp::CmpiInstanceResult&) override;

  private:
    /// Builds the provider on the first call that gets so far, and again after each failure.
    CmpiCpp::CmpiProvider* next() override;
    bool isAutostartClass(CmpiCpp::CmpiObjectPath const& path) const;

    CmpiCpp::CmpiBroker _broker;
    Logger _logger;
    ProviderFactory _factory;
    pthread_mutex_t _mutex = PTHREAD_MUTEX_INITIALIZER;  // guards the building
    /// Null until it is built, then the same for good; owned.
    std::atomic<CmpiCpp::CmpiProvider*> _provider{nullptr};
    std::unique_ptr<CmpiManagedInstance> _autostart;
};

}  // namespace TRV
