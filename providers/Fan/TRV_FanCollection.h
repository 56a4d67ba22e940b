#pragma once

#include "ProviderFramework/model/CmpiManagedInstanceCollection.h"
#include "ProviderFramework/model/ManagedInstance.h"
#include "ProviderFramework/provider/RedundancySet.h"

namespace TRV {

class TRV_Fan;

/// All that cools the server, with the worst condition of its members.
class TRV_FanCollection : public ManagedInstance {
  public:
    explicit TRV_FanCollection(Logger const& logger) : ManagedInstance(logger, "TRV_FanCollection") {}

    /// Rolls up the fans and redundancy sets.
    void manageDynamic(CmpiManagedInstanceCollection const& instances);

  private:
    static CollectionStatus statusOf(TRV_Fan const& fan);
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;

    CollectionStatus _status = CollectionStatus::Ok;
};

}  // namespace TRV
