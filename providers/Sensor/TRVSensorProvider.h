#pragma once

#include <memory>

#include "ProviderFramework/alerts/AlertSender.h"
#include "ProviderFramework/provider/IndicationSwitch.h"
#include "ProviderFramework/provider/ManagedProvider.h"
#include "SensorMRA/SensorMRA.h"

namespace TRV {

/// Publishes the temperature sensors, and warns when the server runs hot.
class TRVSensorProvider : public PolledProvider, public IndicationSwitch {
  public:
    TRVSensorProvider(CmpiCpp::CmpiBroker const& broker, Logger const& logger);
    ~TRVSensorProvider() override;

  private:
    void _cmpiManagedInstanceFactory();
    uint32_t refresh(CmpiCpp::CmpiContext const& context, Outbox& outbox) override;

    AlertSender const _sender;
    std::unique_ptr<SensorMRA> const _sensorMRA;
};

}  // namespace TRV
