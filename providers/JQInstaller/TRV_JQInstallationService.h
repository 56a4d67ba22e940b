#pragma once

#include <cstdint>
#include <memory>

#include "ProviderFramework/model/CmpiManagedInstanceCollection.h"
#include "ProviderFramework/model/ManagedInstance.h"

namespace TRV {

class TRV_JQInstallerConcreteJob;

/// Takes requests to install a package and makes a job of each.
class TRV_JQInstallationService : public ManagedInstance,
                                  public std::enable_shared_from_this<TRV_JQInstallationService> {
  public:
    static constexpr char CLASS_NAME[] = "TRV_JQInstallationService";

    explicit TRV_JQInstallationService(Logger const& logger) : ManagedInstance(logger, CLASS_NAME) {}

    /// Answers the caller, starts the job and returns it with its two associations; or throws the refusal. No
    /// other job may be running.
    CmpiManagedInstanceCollection::Instances InstallFromURI(CmpiCpp::CmpiArgs const& in,
                                                            CmpiCpp::CmpiContext const& threadContext,
                                                            CmpiCpp::CmpiMethodResult& result);

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;

    uint32_t _jobCounter = 0;
    std::weak_ptr<TRV_JQInstallerConcreteJob> _latestJob;
};

/// The actions, install options and URI schemes that the service offers.
class TRV_JQInstallationServiceCapabilities : public ManagedInstance {
  public:
    explicit TRV_JQInstallationServiceCapabilities(Logger const& logger)
        : ManagedInstance(logger, "TRV_JQInstallationServiceCapabilities") {}

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
};

}  // namespace TRV
