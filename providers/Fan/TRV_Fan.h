#pragma once

#include <ctime>

#include "FanPart.h"
#include "ProviderFramework/provider/AlertQueue.h"

namespace TRV {

/// A fan as the device that cools.
class TRV_Fan : public FanStatusPart {
  public:
    TRV_Fan(Logger const& logger, int number, FanMRADataObject const& data)
        : FanStatusPart(logger, "TRV_Fan", number, data) {}

    /// Polls the fan and reports what has happened to it. Whether there is one to show.
    bool manageDynamic(AlertQueue const& alerts);

    fanStatusEnum getStatus() const { return _status; }
    bool removedWhileFailed() const { return _removedWhileFailed; }
    /// 0 for a fan in no group.
    int getRedundancyGroupId() const;
    /// A fan in no group isn't in group 0.
    bool isInGroup(int group) const;

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
    void reportChange(fanStatusEnum status, AlertQueue const& alerts);

    bool _firstPoll = true;
    bool _removedWhileFailed = false;
    time_t _lastStateChange = 0;
};

}  // namespace TRV
