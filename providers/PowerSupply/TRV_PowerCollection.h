#pragma once

#include "ProviderFramework/provider/FilteredCollection.h"
#include "TRV_PowerRedundancySet.h"

namespace TRV {

/// All that powers the server, with the worst condition of the members that are included.
class TRV_PowerCollection : public FilteredCollection<TRV_PowerSupply> {
  public:
    explicit TRV_PowerCollection(Logger const& logger)
        : FilteredCollection(logger, "TRV_PowerCollection", "powerSupply") {}

    /// Rolls up the supplies and redundancy sets.
    void manageDynamic(CmpiManagedInstanceCollection const& instances, bool policyChanged = false);
    /// Whether an include flag has changed since the last pass.
    bool getPolicyChanged() const { return _policyChanged; }

  private:
    void fold(TRV_PowerSupply const& supply);
    void fold(TRV_PowerRedundancySet& set);
    void raise(CollectionStatus status);
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;

    CollectionStatus _status = CollectionStatus::Ok;
};

}  // namespace TRV
