#pragma once

#include "ProviderFramework/model/ManagedInstance.h"
#include "ProviderFramework/provider/IncludeFlags.h"
#include "ProviderFramework/util/OperationalStatus.h"

namespace TRV {

/// All ports, with the worst status of those that are included.
class TRV_EthernetCollection : public ManagedInstance {
  public:
    explicit TRV_EthernetCollection(Logger const& logger)
        : ManagedInstance(logger, "TRV_EthernetCollection") {}

    /// Gives new ports their include flags.
    void updateStatusFilter(CmpiManagedInstanceCollection const& instances, IncludeFlags const& flags) const;
    /// Rolls up the ports, as their last poll saw them.
    void manageDynamic(CmpiManagedInstanceCollection const& instances, bool policyChanged = false);
    /// Whether a change of an include flag waits for its alert; it then waits no longer.
    bool takePolicyChange() { return std::exchange(_policyChanged, false); }

  private:
    operationalStatus updateWorstEthernetPort(operationalStatus current, operationalStatus update) const;
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;

    operationalStatus _status = OPSTATUS_OK;
    bool _policyChanged = false;
};

}  // namespace TRV
