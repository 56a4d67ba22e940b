#pragma once

#include <ctime>

#include "PowerSupplyPart.h"
#include "ProviderFramework/provider/AlertQueue.h"
#include "ProviderFramework/provider/IncludeFlags.h"

namespace TRV {

/// A supply as the device that gives power. While it is excluded it sends no alerts.
class TRV_PowerSupply : public PowerSupplyStatusPart, public Includable {
  public:
    static constexpr int NO_GROUP = -1;

    TRV_PowerSupply(Logger const& logger, int number, Data const& data)
        : PowerSupplyStatusPart(logger, "TRV_PowerSupply", number, data), Includable(number) {}

    /// Polls the supply and reports what has happened to it. Whether there is one to show.
    bool manageDynamic(AlertQueue const& alerts);

    powerSupplyStatusEnum getStatus() const { return _status; }
    bool getFailedWhenRemoved() const { return _failedWhenRemoved; }
    /// Every id from 0 is a group.
    int getRedundancyGroupId() const;
    std::string getSerialNumber() const;
    std::string getPartNumber() const;

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
    void reportChange(powerSupplyStatusEnum status, AlertQueue const& alerts);
    powerSupplyExtendedStatusEnum readExtendedStatus();

    bool _firstPoll = true;
    bool _failedWhenRemoved = false;
    time_t _timeOfLastStateChange = 0;
};

}  // namespace TRV
