#pragma once

#include "AccessPoints.h"
#include "AdapterClasses.h"
#include "ProviderFramework/model/Association.h"
#include "ProviderFramework/util/CimValues.h"
#include "TRV_EthernetCollection.h"
#include "TRV_EthernetPort.h"

namespace TRV {

using CurrentAndInstalled = Uint16s<"ElementSoftwareStatus", SOFTWARE_CURRENT, SOFTWARE_INSTALLED>;

using TRV_EthernetElementFirmwareIdentity =
    Association<"TRV_EthernetElementFirmwareIdentity", "Dependent", TRV_EthernetPortController, "Antecedent",
                TRV_EthernetPortControllerFirmwareIdentity, CurrentAndInstalled>;
using TRV_EthernetElementSoftwareIdentity =
    Association<"TRV_EthernetElementSoftwareIdentity", "Dependent", TRV_EthernetPortController, "Antecedent",
                TRV_EthernetPortControllerSoftwareIdentity, CurrentAndInstalled>;
using TRV_EthernetControllerPhysicalPackageEthernetControllerLocation =
    Association<"TRV_EthernetControllerPhysicalPackageEthernetControllerLocation", "Element",
                TRV_EthernetPortControllerPhysicalPackage, "PhysicalLocation", TRV_EthernetControllerLocation,
                CxtorFirst>;
using TRV_EthernetControllerPhysicalPackageEthernetController =
    Association<"TRV_EthernetControllerPhysicalPackageEthernetController", "Antecedent",
                TRV_EthernetPortControllerPhysicalPackage, "Dependent", TRV_EthernetPortController,
                CxtorFirst>;

using TRV_EthernetPortControllerPCIDevice =
    Association<"TRV_EthernetPortControllerPCIDevice", "SameElement", TRV_EthernetPortController,
                "SystemElement", PCIDeviceEnd, CxtorFirst>;
using TRV_EthernetPortControllerEthernetPort =
    Association<"TRV_EthernetPortControllerEthernetPort", "Antecedent", TRV_EthernetPortController,
                "Dependent", TRV_EthernetPort, CxtorFirst>;
using TRV_EthernetDevice = Association<"TRV_EthernetDevice", "GroupComponent", ComputerSystemEnd,
                                       "PartComponent", TRV_EthernetPort, CxtorFirst>;
using TRV_EthernetPortStatisticalData =
    Association<"TRV_EthernetPortStatisticalData", "ManagedElement", TRV_EthernetPort, "Stats",
                TRV_EthernetStatistics, CxtorFirst>;

using TRV_EthernetLANHostedAccessPoint =
    Association<"TRV_EthernetLANHostedAccessPoint", "Antecedent", ComputerSystemEnd, "Dependent",
                TRV_EthernetLANEndpoint, CxtorFirst>;
using TRV_EthernetPortToLANEndpoint =
    Association<"TRV_EthernetPortToLANEndpoint", "Antecedent", TRV_EthernetPort, "Dependent",
                TRV_EthernetLANEndpoint, CxtorFirst>;
using TRV_IPBindsToEthernetLANEndpoint =
    Association<"TRV_IPBindsToEthernetLANEndpoint", "Antecedent", TRV_EthernetLANEndpoint, "Dependent",
                TRV_IPProtocolEndpoint, Uint16<"FrameType", 1>, CxtorFirst>;
using TRV_EthIPHostedAccessPoint = Association<"TRV_EthIPHostedAccessPoint", "Antecedent", ComputerSystemEnd,
                                               "Dependent", TRV_IPProtocolEndpoint, CxtorFirst>;
using TRV_EthernetRemoteAccessAvailableToIPEndpoint =
    Association<"TRV_EthernetRemoteAccessAvailableToIPEndpoint", "Antecedent",
                TRV_EthernetRemoteServiceAccessPoint, "Dependent", TRV_IPProtocolEndpoint,
                Boolean<"IsDefault", true>, Uint16<"OrderOfAccess", 0>, CxtorFirst>;
using TRV_EthernetRemoteServiceHostedAccessPoint =
    Association<"TRV_EthernetRemoteServiceHostedAccessPoint", "Antecedent", ComputerSystemEnd, "Dependent",
                TRV_EthernetRemoteServiceAccessPoint, CxtorFirst>;

using TRV_EthernetGroupHostedCollection = Association<"TRV_EthernetGroupHostedCollection", "Antecedent",
                                                      ComputerSystemEnd, "Dependent", TRV_EthernetCollection>;
using TRV_EthernetMemberOfCollection =
    Membership<Association<"TRV_EthernetMemberOfCollection", "Member", TRV_EthernetPort, "Collection",
                           TRV_EthernetCollection>>;

}  // namespace TRV
