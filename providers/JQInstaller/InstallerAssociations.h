#pragma once

#include "ProviderFramework/model/Association.h"
#include "TRV_JQInstallationService.h"
#include "TRV_JQInstallerConcreteJob.h"

namespace TRV {

using TRV_JQInstallerHostedService = Association<"TRV_JQInstallerHostedService", "Antecedent",
                                                 ComputerSystemEnd, "Dependent", TRV_JQInstallationService>;
using TRV_JQInstallerElementCapabilities =
    Association<"TRV_JQInstallerElementCapabilities", "ManagedElement", TRV_JQInstallationService,
                "Capabilities", TRV_JQInstallationServiceCapabilities, Uint16s<"Characteristics", 2, 3>>;

using TRV_JQInstallerJobHostedDependency =
    Association<"TRV_JQInstallerJobHostedDependency", "Antecedent", TRV_JQInstallationService, "Dependent",
                TRV_JQInstallerConcreteJob>;
using TRV_JQInstallerOwningJobElement =
    Association<"TRV_JQInstallerOwningJobElement", "OwningElement", TRV_JQInstallationService, "OwnedElement",
                TRV_JQInstallerConcreteJob>;

}  // namespace TRV
