#pragma once

#include "TRV_PowerRedundancySet.h"

namespace TRV {

/// All that powers the server, with the worst condition of the members that are included.
class TRV_PowerCollection : public ManagedInstance {
  public:
    explicit TRV_PowerCollection(Logger const& logger) : ManagedInstance(logger, "TRV_PowerCollection") {}

    /// Gives the supplies their include flags, also those that are absent now.
    void updateStatusFilter(CmpiManagedInstanceCollection const& instances, IncludeFlags const& flags) const;
    /// Rolls up the supplies and redundancy sets.
    void manageDynamic(CmpiManagedInstanceCollection const& instances, bool policyChanged = false);
    /// Whether an include flag has changed since the last pass.
    bool getPolicyChanged() const { return _policyChanged; }
    void clearPolicyChanged() { _policyChanged = false; }

  private:
    void fold(TRV_PowerSupply const& supply);
    void fold(TRV_PowerRedundancySet& set);
    void raise(CollectionStatus status);
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;

    CollectionStatus _status = CollectionStatus::Ok;
    bool _policyChanged = false;
};

}  // namespace TRV
