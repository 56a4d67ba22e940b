#pragma once

#include "PowerSupplyHardware.h"
#include "ProviderFramework/model/Association.h"
#include "ProviderFramework/util/CimValues.h"
#include "TRV_PowerCollection.h"
#include "TRV_PowerControllerFirmware.h"
#include "TRV_PowerRedundancySet.h"
#include "TRV_PowerSupply.h"

namespace TRV {

using TRV_RealizesPowerSupply =
    Association<"TRV_RealizesPowerSupply", "Dependent", TRV_PowerSupply, "Antecedent", TRV_PowerSupplyModule>;
using TRV_PowerSupplyElementLocation = Association<"TRV_PowerSupplyElementLocation", "PhysicalLocation",
                                                   TRV_PowerSupplyLocation, "Element", TRV_PowerSupplyModule>;
using TRV_PowerSupplyInSlot = Association<"TRV_PowerSupplyInSlot", "Dependent", TRV_PowerSupplyModule,
                                          "Antecedent", TRV_PowerSupplySlot>;
using TRV_AssociatedPowerMeter =
    Association<"TRV_AssociatedPowerMeter", "Antecedent", TRV_PowerMeter, "Dependent", TRV_PowerSupply>;

using TRV_SystemPowerSupply = Association<"TRV_SystemPowerSupply", "GroupComponent", ComputerSystemEnd,
                                          "PartComponent", TRV_PowerSupply>;
using TRV_SystemPhysicalPowerSupply = Association<"TRV_SystemPhysicalPowerSupply", "GroupComponent",
                                                  ChassisEnd, "PartComponent", TRV_PowerSupplyModule>;
using TRV_SystemPowerSupplySlot = Association<"TRV_SystemPowerSupplySlot", "GroupComponent", ChassisEnd,
                                              "PartComponent", TRV_PowerSupplySlot>;
using TRV_SystemPowerMeter =
    Association<"TRV_SystemPowerMeter", "GroupComponent", ComputerSystemEnd, "PartComponent", TRV_PowerMeter>;

using TRV_HostedPowerRedundancySet = Association<"TRV_HostedPowerRedundancySet", "OwningElement",
                                                 ComputerSystemEnd, "OwnedElement", TRV_PowerRedundancySet>;
using TRV_MemberOfPowerRedundancy =
    Membership<Association<"TRV_MemberOfPowerRedundancy", "Member", TRV_PowerSupply, "Collection",
                           TRV_PowerRedundancySet>>;
using TRV_HostedPowerCollection = Association<"TRV_HostedPowerCollection", "Antecedent", ComputerSystemEnd,
                                              "Dependent", TRV_PowerCollection>;
using TRV_MemberOfPowerCollection = Membership<
    Association<"TRV_MemberOfPowerCollection", "Member", TRV_PowerSupply, "Collection", TRV_PowerCollection>>;

// The owner can upgrade it; it is current and installed.
using TRV_PowerControllerElementFirmwareIdentity =
    Association<"TRV_PowerControllerElementFirmwareIdentity", "Antecedent", TRV_PowerControllerFirmware,
                "Dependent", ComputerSystemEnd, Uint16<"UpgradeCondition", 3>,
                Uint16s<"ElementSoftwareStatus", SOFTWARE_CURRENT, SOFTWARE_INSTALLED>>;
using TRV_PowerControllerInstalledFirmwareIdentity =
    Association<"TRV_PowerControllerInstalledFirmwareIdentity", "System", ComputerSystemEnd,
                "InstalledSoftware", TRV_PowerControllerFirmware>;

}  // namespace TRV
