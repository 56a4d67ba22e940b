#pragma once

#include "MPPart.h"
#include "ProviderFramework/provider/IncludeFlags.h"

namespace TRV {

/// All management processors, with the worst status of those that are included.
class TRV_MPCollection : public ManagedInstance {
  public:
    TRV_MPCollection(Logger const& logger, MPStatus const& status)
        : ManagedInstance(logger, "TRV_MPCollection", LogStyle::Calls), _status(status) {}

    /// Gives the processors their include flags.
    void updateStatusFilter(CmpiManagedInstanceCollection const& instances, IncludeFlags const& flags) const;
    void resetStatus() { _status = MP_STATUS_OK; }
    /// Raises the status to that of the worst included processor.
    void manageDynamic(CmpiManagedInstanceCollection const& instances, bool policyChanged = false);

    MPStatus const& getStatus() const { return _status; }
    /// Whether the change of an include flag waits for its alert.
    bool isPolicyChanged() const { return _policyChanged; }
    void clearPolicyChanged() { _policyChanged = false; }

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;

    MPStatus _status;
    bool _policyChanged = false;
};

}  // namespace TRV
