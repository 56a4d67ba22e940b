#pragma once

#include "ProviderFramework/model/Association.h"
#include "TRV_Fan.h"
#include "TRV_FanCollection.h"
#include "TRV_FanLocation.h"
#include "TRV_FanModule.h"
#include "TRV_FanRedundancySet.h"
#include "TRV_FanSlot.h"
#include "TRV_FanSpeedSensor.h"

namespace TRV {

using TRV_RealizesFan = Association<"TRV_RealizesFan", "Dependent", TRV_Fan, "Antecedent", TRV_FanModule>;
using TRV_FanElementLocation =
    Association<"TRV_FanElementLocation", "PhysicalLocation", TRV_FanLocation, "Element", TRV_FanModule>;
using TRV_FanInSlot = Association<"TRV_FanInSlot", "Dependent", TRV_FanModule, "Antecedent", TRV_FanSlot>;
using TRV_AssociatedFanSensor =
    Association<"TRV_AssociatedFanSensor", "Antecedent", TRV_FanSpeedSensor, "Dependent", TRV_Fan>;

using TRV_SystemFan =
    Association<"TRV_SystemFan", "GroupComponent", ComputerSystemEnd, "PartComponent", TRV_Fan>;
using TRV_SystemPhysicalFan =
    Association<"TRV_SystemPhysicalFan", "GroupComponent", ChassisEnd, "PartComponent", TRV_FanModule>;
using TRV_SystemFanSlot =
    Association<"TRV_SystemFanSlot", "GroupComponent", ChassisEnd, "PartComponent", TRV_FanSlot>;
using TRV_SystemFanSensor = Association<"TRV_SystemFanSensor", "GroupComponent", ComputerSystemEnd,
                                        "PartComponent", TRV_FanSpeedSensor>;

using TRV_HostedFanRedundancySet = Association<"TRV_HostedFanRedundancySet", "OwningElement",
                                               ComputerSystemEnd, "OwnedElement", TRV_FanRedundancySet>;
using TRV_MemberOfFanRedundancy =
    Association<"TRV_MemberOfFanRedundancy", "Member", TRV_Fan, "Collection", TRV_FanRedundancySet>;
using TRV_HostedFanCollection =
    Association<"TRV_HostedFanCollection", "Antecedent", ComputerSystemEnd, "Dependent", TRV_FanCollection>;
using TRV_MemberOfFanCollection =
    Association<"TRV_MemberOfFanCollection", "Member", TRV_Fan, "Collection", TRV_FanCollection>;

}  // namespace TRV
