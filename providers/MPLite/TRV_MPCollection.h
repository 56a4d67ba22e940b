#pragma once

#include "MPPart.h"
#include "ProviderFramework/provider/FilteredCollection.h"
#include "TRV_ManagementProcessor.h"

namespace TRV {

/// All management processors, with the worst status of those that are included.
class TRV_MPCollection : public FilteredCollection<TRV_ManagementProcessor> {
  public:
    TRV_MPCollection(Logger const& logger, MPStatus const& status)
        : FilteredCollection(logger, "TRV_MPCollection", "ManagementProcessor", LogStyle::Calls),
          _status(status) {}

    void resetStatus() { _status = MP_STATUS_OK; }
    /// Raises the status to that of the worst included processor.
    void manageDynamic(CmpiManagedInstanceCollection const& instances, bool policyChanged = false);

    MPStatus const& getStatus() const { return _status; }

  private:
    void logFound(TRV_ManagementProcessor& processor) const override;
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;

    MPStatus _status;
};

}  // namespace TRV
