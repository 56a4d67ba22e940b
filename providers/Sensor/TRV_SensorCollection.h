#pragma once

#include <vector>

#include "ProviderFramework/model/ManagedInstance.h"
#include "ProviderFramework/util/OperationalStatus.h"

namespace TRV {

/// All temperature sensors, with the worst status among them.
class TRV_SensorCollection : public ManagedInstance {
  public:
    explicit TRV_SensorCollection(Logger const& logger) : ManagedInstance(logger, "TRV_SensorCollection") {}

    /// Rolls up the statuses of the sensors.
    void manageDynamic(std::vector<operationalStatus> const& statuses);

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;

    operationalStatus _status = OPSTATUS_OK;
};

}  // namespace TRV
