#pragma once

#include "ProviderFramework/model/Association.h"

namespace TRV {

using TRV_RealizesFan = Association<"TRV_RealizesFan", "Dependent", "Antecedent">;
using TRV_FanElementLocation = Association<"TRV_FanElementLocation", "PhysicalLocation", "Element">;
using TRV_FanInSlot = Association<"TRV_FanInSlot", "Dependent", "Antecedent">;
using TRV_AssociatedFanSensor = Association<"TRV_AssociatedFanSensor", "Antecedent", "Dependent">;

using TRV_SystemFan = Association<"TRV_SystemFan", "GroupComponent", "PartComponent">;
using TRV_SystemPhysicalFan = Association<"TRV_SystemPhysicalFan", "GroupComponent", "PartComponent">;
using TRV_SystemFanSlot = Association<"TRV_SystemFanSlot", "GroupComponent", "PartComponent">;
using TRV_SystemFanSensor = Association<"TRV_SystemFanSensor", "GroupComponent", "PartComponent">;

using TRV_HostedFanRedundancySet = Association<"TRV_HostedFanRedundancySet", "OwningElement", "OwnedElement">;
using TRV_MemberOfFanRedundancy = Association<"TRV_MemberOfFanRedundancy", "Member", "Collection">;
using TRV_HostedFanCollection = Association<"TRV_HostedFanCollection", "Antecedent", "Dependent">;
using TRV_MemberOfFanCollection = Association<"TRV_MemberOfFanCollection", "Member", "Collection">;

}  // namespace TRV
