#pragma once

#include "ProviderFramework/model/CmpiManagedInstanceCollection.h"
#include "ProviderFramework/model/ManagedInstance.h"

namespace TRV {

class TRV_Fan;
class TRV_FanRedundancySet;

/// All that cools the server, with the worst condition of its members.
class TRV_FanCollection : public ManagedInstance {
  public:
    explicit TRV_FanCollection(Logger const& logger) : ManagedInstance(logger, "TRV_FanCollection") {}

    /// Rolls up the fans and redundancy sets.
    void manageDynamic(CmpiManagedInstanceCollection const& instances);

  private:
    /// In the order of severity, numbered as in the log.
    enum class Status { Ok = 0, Degraded = 2, Failed = 3 };

    static Status statusOf(TRV_Fan const& fan);
    static Status statusOf(TRV_FanRedundancySet const& set);
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;

    Status _status = Status::Ok;
};

}  // namespace TRV
