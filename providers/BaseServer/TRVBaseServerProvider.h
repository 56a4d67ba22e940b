#pragma once

#include <atomic>
#include <string>
#include <vector>

#include "BaseServerAlerts.h"
#include "GroupStatus.h"
#include "ProviderFramework/provider/IndicationSwitch.h"
#include "ProviderFramework/provider/ManagedProvider.h"

namespace TRV {

/// Stands for the server as a whole: publishes it and its software, gathers its health from all other
/// providers and sends its own alerts.
class TRVBaseServerProvider : public PolledProvider, public IndicationSwitch {
  public:
    TRVBaseServerProvider(CmpiCpp::CmpiBroker const& broker, Logger const& logger);
    ~TRVBaseServerProvider() override;

    void enumInstances(CmpiCpp::CmpiContext const&, CmpiCpp::CmpiObjectPath const&, char const** properties,
                       CmpiCpp::CmpiInstanceResult&) override;
    void getInstance(CmpiCpp::CmpiContext const&, CmpiCpp::CmpiObjectPath const&, char const** properties,
                     CmpiCpp::CmpiInstanceResult&) override;
    void invokeMethod(CmpiCpp::CmpiContext const&, CmpiCpp::CmpiObjectPath const&, CmpiCpp::CmpiName const&,
                      CmpiCpp::CmpiArgs const& in, CmpiCpp::CmpiMethodResult&) override;
    void activateFilter(CmpiCpp::CmpiContext const&, CMPISelectExp const*, std::string const& className,
                        CmpiCpp::CmpiObjectPath const& classPath, bool firstActivation) override;
    void cleanup(CmpiCpp::CmpiContext const&, bool terminating) override;

  private:
    void prepare(CmpiCpp::CmpiContext const&) override;
    void addServer(CmpiCpp::CmpiContext const&);
    void addFirmware();

    uint32_t refresh(CmpiCpp::CmpiContext const&, Outbox&) override;

    void postStatus(CmpiCpp::CmpiArgs const& in);
    /// 0 when the event will be sent, 3 when another still waits.
    uint32_t queueTestEvent(CmpiCpp::CmpiArgs const& in);

    GroupStatus _groupStatus;
    AlertSender const _sender;
    bool _hypervisorKnown = false;
    bool _startReported = false;
    std::vector<Alert> _lastStart;   // not sent yet
    std::atomic<int> _testEvent{0};  // 0 for none
};

}  // namespace TRV
