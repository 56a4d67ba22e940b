#pragma once

#include "Cards.h"
#include "Identities.h"
#include "Ports.h"
#include "ProviderFramework/model/Association.h"
#include "SCSIProtocol.h"
#include "System.h"

namespace TRV {

using TRV_FCHBAGroupHostedCollection =
    Association<"TRV_FCHBAGroupHostedCollection", "Dependent", TRV_FCHBAGroupSystemSpecificCollection,
                "Antecedent", ComputerSystemEnd>;
using TRV_FCHBAConcreteIdentity = Association<"TRV_FCHBAConcreteIdentity", "SystemElement", ComputerSystemEnd,
                                              "SameElement", TRV_FCHBAComputerSystem>;
using TRV_FCHBAComputerSystemLogicalPortGroup =
    Association<"TRV_FCHBAComputerSystemLogicalPortGroup", "Antecedent", TRV_FCHBAComputerSystem, "Dependent",
                TRV_FCHBALogicalPortGroup>;
using TRV_FCHBAFCPortLogicalPortGroup = Association<"TRV_FCHBAFCPortLogicalPortGroup", "Collection",
                                                    TRV_FCHBALogicalPortGroup, "Member", TRV_FCHBAFCPort>;
using TRV_FCHBAFCPortGroupSystemSpecific =
    Association<"TRV_FCHBAFCPortGroupSystemSpecific", "Collection", TRV_FCHBAGroupSystemSpecificCollection,
                "Member", TRV_FCHBAFCPort>;
using TRV_FCHBASystemServiceAccessPoint =
    Association<"TRV_FCHBASystemServiceAccessPoint", "Antecedent", TRV_FCHBAComputerSystem, "Dependent",
                TRV_FCHBASCSIProtocolEndpoint>;

using TRV_FCHBAComputerSystemPortController =
    Association<"TRV_FCHBAComputerSystemPortController", "GroupComponent", TRV_FCHBAComputerSystem,
                "PartComponent", TRV_FCHBAPortController>;
using TRV_FCHBAPortControllerPCIDevice = Association<"TRV_FCHBAPortControllerPCIDevice", "SystemElement",
                                                     PCIDeviceEnd, "SameElement", TRV_FCHBAPortController>;
using TRV_FCHBAPhysicalPackagePortController =
    Association<"TRV_FCHBAPhysicalPackagePortController", "Dependent", TRV_FCHBAPortController, "Antecedent",
                TRV_FCHBAPhysicalPackage>;
using TRV_FCHBASystemPackaging = Association<"TRV_FCHBASystemPackaging", "Dependent", TRV_FCHBAComputerSystem,
                                             "Antecedent", TRV_FCHBAPhysicalPackage>;
using TRV_FCHBAProductPhysicalComponent =
    Association<"TRV_FCHBAProductPhysicalComponent", "GroupComponent", TRV_FCHBAProduct, "PartComponent",
                TRV_FCHBAPhysicalPackage>;
using TRV_FCHBAPhysicalElementLocation = Association<"TRV_FCHBAPhysicalElementLocation", "PhysicalLocation",
                                                     TRV_FCHBALocation, "Element", TRV_FCHBAPhysicalPackage>;

using TRV_FCHBASoftwareIdentityDrvPortController =
    Association<"TRV_FCHBASoftwareIdentityDrvPortController", "Dependent", TRV_FCHBAPortController,
                "Antecedent", TRV_FCHBASoftwareIdentityDrv>;
using TRV_FCHBAComputerSystemSoftwareIdentityDrv =
    Association<"TRV_FCHBAComputerSystemSoftwareIdentityDrv", "InstalledSoftware",
                TRV_FCHBASoftwareIdentityDrv, "System", TRV_FCHBAComputerSystem>;
using TRV_FCHBAPortControllerFirmwareIdentityFW =
    Association<"TRV_FCHBAPortControllerFirmwareIdentityFW", "Dependent", TRV_FCHBAPortController,
                "Antecedent", TRV_FCHBAFirmwareIdentityFW>;
using TRV_FCHBAPortControllerFirmwareIdentityBIOS =
    Association<"TRV_FCHBAPortControllerFirmwareIdentityBIOS", "Dependent", TRV_FCHBAPortController,
                "Antecedent", TRV_FCHBAFirmwareIdentityBIOS>;

using TRV_FCHBAPortControllerFCPort = Association<"TRV_FCHBAPortControllerFCPort", "Dependent",
                                                  TRV_FCHBAFCPort, "Antecedent", TRV_FCHBAPortController>;
using TRV_FCHBAComputerSystemFCPort = Association<"TRV_FCHBAComputerSystemFCPort", "GroupComponent",
                                                  TRV_FCHBAComputerSystem, "PartComponent", TRV_FCHBAFCPort>;
using TRV_FCHBAFCPortFCPortStatistics = Association<"TRV_FCHBAFCPortFCPortStatistics", "ManagedElement",
                                                    TRV_FCHBAFCPort, "Stats", TRV_FCHBAFCPortStatistics>;

using TRV_FCHBAComputerSystemSCSIProtocolController =
    Association<"TRV_FCHBAComputerSystemSCSIProtocolController", "GroupComponent", TRV_FCHBAComputerSystem,
                "PartComponent", TRV_FCHBASCSIProtocolController>;
using TRV_FCHBASCSIProtocolControllerFCPort =
    Association<"TRV_FCHBASCSIProtocolControllerFCPort", "Antecedent", TRV_FCHBASCSIProtocolController,
                "Dependent", TRV_FCHBAFCPort>;
using TRV_FCHBAFCPortSCSIProtocolEndpoint =
    Association<"TRV_FCHBAFCPortSCSIProtocolEndpoint", "Antecedent", TRV_FCHBAFCPort, "Dependent",
                TRV_FCHBASCSIProtocolEndpoint>;

}  // namespace TRV
