#pragma once

#include "FanMRA/FanMRA.h"
#include "ProviderFramework/model/ManagedInstance.h"
#include "ProviderFramework/provider/AlertQueue.h"

namespace TRV {

/// A group of fans that stand in for each other.
class TRV_FanRedundancySet : public ManagedInstance {
  public:
    TRV_FanRedundancySet(Logger const& logger, int index, FanMRARedundancyDataObject const& data);

    /// Polls the group and reports what has happened to it.
    void manageDynamic(AlertQueue const& alerts);

    fanRedundancyStateEnum getRedundancyState() const { return _redundancyState; }
    /// Whether the group has been without redundancy since the start: it may be meant to be.
    bool bootedNonRedundant() const { return _bootedNonRedundant; }
    /// Whether the collection hasn't taken the set into account yet.
    bool firstRollup() const { return _firstRollup; }
    void clearFirstRollup() { _firstRollup = false; }

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
    void reportChange(fanRedundancyStateEnum state, AlertQueue const& alerts);
    int groupId() const;

    int const _index;
    FanMRARedundancyDataObject const _data;
    fanRedundancyStateEnum _redundancyState = FAN_REDUNDANCY_FULL;
    bool _isStateKnown = true;
    bool _bootedNonRedundant = false;
    bool _firstRollup = true;
};

}  // namespace TRV
