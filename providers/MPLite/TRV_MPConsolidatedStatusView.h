#pragma once

#include <memory>
#include <vector>

#include "TRV_MPCollection.h"
#include "TRV_ManagementProcessor.h"

namespace TRV {

/// The collection's status beside that of each member, and the source of the alerts that tell of its changes.
class TRV_MPConsolidatedStatusView : public ManagedInstance {
  public:
    /// The collection and all processors are among the instances already.
    TRV_MPConsolidatedStatusView(Logger const& logger, CmpiManagedInstanceCollection const& instances)
        : ManagedInstance(logger, "TRV_MPConsolidatedStatusView"),
          _group(instances.first<TRV_MPCollection>()),
          _members(instances.all<TRV_ManagementProcessor>()) {}

    /// Reports a change of the status that the collection has rolled up.
    void manageDynamic(AlertQueue const& alerts);

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
    void reportChange(operationalStatus status, AlertQueue const& alerts);

    std::shared_ptr<TRV_MPCollection> const _group;
    std::vector<std::shared_ptr<TRV_ManagementProcessor>> const _members;
    operationalStatus _lastStatus = OPSTATUS_UNKNOWN;
    bool _firstPass = true;
};

}  // namespace TRV
