#pragma once

#include "ProviderFramework/model/Association.h"
#include "ProviderFramework/util/CimValues.h"
#include "TRV_MPCollection.h"
#include "TRV_MPConsolidatedStatusView.h"
#include "TRV_MPFirmware.h"
#include "TRV_ManagementController.h"
#include "TRV_ManagementProcessor.h"

namespace TRV {

using TRV_MPControllerMP = Association<"TRV_MPControllerMP", "GroupComponent", TRV_ManagementProcessor,
                                       "PartComponent", TRV_ManagementController, LogsCalls>;
using TRV_MPControllerPCIDevice = Association<"TRV_MPControllerPCIDevice", "SystemElement", PCIDeviceEnd,
                                              "SameElement", TRV_ManagementController, LogsCalls>;

// The owner can upgrade it; it is installed and current.
using TRV_MPElementFirmwareIdentity =
    Association<"TRV_MPElementFirmwareIdentity", "Antecedent", TRV_MPFirmware, "Dependent",
                TRV_ManagementProcessor, LogsCalls, Uint16<"UpgradeCondition", 3>,
                Uint16s<"ElementSoftwareStatus", SOFTWARE_INSTALLED, SOFTWARE_CURRENT>>;
using TRV_MPInstalledFirmwareIdentity =
    Association<"TRV_MPInstalledFirmwareIdentity", "System", TRV_ManagementProcessor, "InstalledSoftware",
                TRV_MPFirmware, LogsCalls>;

using TRV_MPComponentCS = Association<"TRV_MPComponentCS", "GroupComponent", ComputerSystemEnd,
                                      "PartComponent", TRV_ManagementProcessor, LogsCalls>;
using TRV_MPHostedCollection = Association<"TRV_MPHostedCollection", "Antecedent", ComputerSystemEnd,
                                           "Dependent", TRV_MPCollection, LogsCalls>;
using TRV_MPMemberOfCollection =
    Membership<Association<"TRV_MPMemberOfCollection", "Collection", TRV_MPCollection, "Member",
                           TRV_ManagementProcessor, LogsCalls>>;
using TRV_MPScopedConsolidatedStatusView =
    Association<"TRV_MPScopedConsolidatedStatusView", "Dependent", TRV_MPConsolidatedStatusView, "Antecedent",
                ComputerSystemEnd>;

}  // namespace TRV
