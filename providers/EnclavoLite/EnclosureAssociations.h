#pragma once

#include "EnclosureParts.h"
#include "ProviderFramework/model/Association.h"
#include "ProviderFramework/util/CimValues.h"

namespace TRV {

using LogsGets = Logs<LogStyle::Gets>;

using TRV_BladeEnclosureGroupHostedCollection =
    Association<"TRV_BladeEnclosureGroupHostedCollection", "Antecedent", ComputerSystemEnd, "Dependent",
                TRV_BladeEnclosureCollection, LogsGets>;
using TRV_BladeCSElementLocation = Association<"TRV_BladeCSElementLocation", "Element", ComputerSystemEnd,
                                               "PhysicalLocation", TRV_BladeCSLocation, LogsGets>;
using TRV_EnclavoComponent = Association<"TRV_EnclavoComponent", "GroupComponent", TRV_BladeEnclosureCS,
                                         "PartComponent", ComputerSystemEnd, LogsGets>;
using TRV_MemberOfBladeEnclosureCollection =
    Association<"TRV_MemberOfBladeEnclosureCollection", "Collection", TRV_BladeEnclosureCollection, "Member",
                TRV_BladeEnclosureCS, LogsGets>;
/// The owner can upgrade the firmware (3), which is installed (6) and current (2).
using TRV_BladeEnclosureElementFWIdentity =
    Association<"TRV_BladeEnclosureElementFWIdentity", "Antecedent", TRV_BladeEnclosureFW, "Dependent",
                TRV_BladeEnclosureCS, LogsGets, Uint16<"UpgradeCondition", 3>,
                Uint16s<"ElementSoftwareStatus", SOFTWARE_INSTALLED, SOFTWARE_CURRENT>>;
using TRV_BladeEnclosureInstalledFWIdentity =
    Association<"TRV_BladeEnclosureInstalledFWIdentity", "System", TRV_BladeEnclosureCS, "InstalledSoftware",
                TRV_BladeEnclosureFW, LogsGets>;

}  // namespace TRV
