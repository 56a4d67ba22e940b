/*
 * Declares the suite as a software instance, along with the association that shows it as installed
 * on the computer system.
 */
#pragma once

#include "ProviderFramework/model/Association.h"
#include "TRV_ComputerSystem.h"

namespace TRV {

/// The suite as installed software.
class TRV_TRVSoftwareIdentity : public ManagedInstance {
  public:
    /// `osType` as CIM numbers it.
    TRV_TRVSoftwareIdentity(Logger const& logger, uint16_t osType)
        : ManagedInstance(logger, "TRV_TRVSoftwareIdentity"), _osType(osType) {}

  private:
    // The key is constant, so there can be one such instance per namespace.
    void keys(KeyWriter& key) override { key.text("InstanceID", "QZT:TRV_TRVSoftwareIdentity-1"); }
    void properties(PropertyWriter& property) override;

    // Handed in rather than looked up, which keeps this class free of the server's data object.
    uint16_t const _osType;
};

using TRV_TRVInstalledSoftwareIdentity = Association<"TRV_TRVInstalledSoftwareIdentity", "InstalledSoftware",
                                                     TRV_TRVSoftwareIdentity, "System", TRV_ComputerSystem>;

}  // namespace TRV
