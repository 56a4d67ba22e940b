/*
 * Declares the polled provider that owns the fan and redundancy data sources and the sender of its
 * alerts.
 */
#pragma once

#include <memory>

#include "FanMRA/FanMRA.h"
#include "ProviderFramework/alerts/AlertSender.h"
#include "ProviderFramework/provider/IndicationSwitch.h"
#include "ProviderFramework/provider/ManagedProvider.h"

namespace TRV {

/// Publishes the fans and their redundancy groups, and tells of what happens to them.
class TRVFanProvider : public PolledProvider, public IndicationSwitch {
  public:
    TRVFanProvider(CmpiCpp::CmpiBroker const& broker, Logger const& logger);
    ~TRVFanProvider() override;

  private:
    void addFan(int number, FanMRADataObject const& data);
    void addRedundancySet(int number, FanMRARedundancyDataObject const& data);
    void addCollection();
    uint32_t refresh(CmpiCpp::CmpiContext const& context, Outbox& outbox) override;

    // Members are initialized in the order they are declared here, after the base classes, so the
    // constructor can already use _logger for these three and all three in its body.
    AlertSender const _sender;
    std::unique_ptr<FanMRA> const _fanMRA;
    std::unique_ptr<FanRedundancyMRA> const _fanRedundancyMRA;
};

}  // namespace TRV
