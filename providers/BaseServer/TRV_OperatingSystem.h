#pragma once

#include "CmpiCpp/CmpiBroker.h"
#include "ComputerSystemMRA/ComputerSystemMRA.h"
#include "ProviderFramework/model/Association.h"

namespace TRV {

class TRV_OperatingSystem : public ManagedInstance {
  public:
    TRV_OperatingSystem(Logger const& logger, ComputerSystemMRADataObject const& data)
        : ManagedInstance(logger, "TRV_OperatingSystem"), _data(data) {}

    /// Adds what only the host itself knows; false while it doesn't name its software.
    bool complete(CmpiCpp::CmpiContext const& context);

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;

    ComputerSystemMRADataObject _data;
};

using TRV_RunningOS = Association<"TRV_RunningOS", "Antecedent", "Dependent">;
using TRV_InstalledOS = Association<"TRV_InstalledOS", "PartComponent", "GroupComponent">;

}  // namespace TRV
