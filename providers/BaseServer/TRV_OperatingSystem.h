/*
 * Declares the operating system instance and the two associations, running and installed, that tie
 * it to the computer system. Since both have the same ends, a walk from the server meets the
 * operating system twice.
 */
#pragma once

#include "CmpiCpp/CmpiBroker.h"
#include "ComputerSystemMRA/ComputerSystemMRA.h"
#include "ProviderFramework/model/Association.h"
#include "TRV_ComputerSystem.h"

namespace TRV {

class TRV_OperatingSystem : public ManagedInstance {
  public:
    // Copies the data, so what complete() adds stays with this instance.
    TRV_OperatingSystem(Logger const& logger, ComputerSystemMRADataObject const& data)
        : ManagedInstance(logger, "TRV_OperatingSystem"), _data(data) {}

    /// Adds what only the host itself knows; false while it doesn't name its software.
    bool complete(CmpiCpp::CmpiContext const& context);

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;

    // Not const, because complete() fills it in after construction.
    ComputerSystemMRADataObject _data;
};

using TRV_RunningOS =
    Association<"TRV_RunningOS", "Antecedent", TRV_OperatingSystem, "Dependent", TRV_ComputerSystem>;
using TRV_InstalledOS = Association<"TRV_InstalledOS", "PartComponent", TRV_OperatingSystem, "GroupComponent",
                                    TRV_ComputerSystem>;

}  // namespace TRV
