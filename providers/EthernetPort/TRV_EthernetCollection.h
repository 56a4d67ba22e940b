#pragma once

#include "ProviderFramework/provider/FilteredCollection.h"
#include "ProviderFramework/util/OperationalStatus.h"
#include "TRV_EthernetPort.h"

namespace TRV {

/// All ports, with the worst status of those that are included.
class TRV_EthernetCollection : public FilteredCollection<TRV_EthernetPort> {
  public:
    explicit TRV_EthernetCollection(Logger const& logger)
        : FilteredCollection(logger, "TRV_EthernetCollection", "ethPort") {}

    /// Rolls up the ports, as their last poll saw them.
    void manageDynamic(CmpiManagedInstanceCollection const& instances, bool policyChanged = false);

  private:
    operationalStatus updateWorstEthernetPort(operationalStatus current, operationalStatus update) const;
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;

    operationalStatus _status = OPSTATUS_OK;
};

}  // namespace TRV
