/*
 * Declares the associations between the plug-in's elements, grouped by the part of the hardware
 * that they describe. Most are plain aliases of one template, which takes the CIM class name, then
 * a role and an element type for each end, and then any properties with fixed values. A class is
 * derived only where an association must log, carry a number of its own or compute properties, and
 * the computing is done in an override of extras. One association has three ends and builds on a
 * different base.
 */
#pragma once

#include "ProviderFramework/model/Association.h"
#include "ProviderFramework/util/CimValues.h"
#include "elements/ControllerPackages.h"
#include "elements/ControllerPorts.h"
#include "elements/Disks.h"
#include "elements/Enclosures.h"
#include "elements/Firmware.h"
#include "elements/Pools.h"
#include "elements/SasPorts.h"
#include "elements/TRV_KQStorageSpecificCollection.h"
#include "elements/Volumes.h"

namespace TRV {

// A declaration is enough for this type and the next, because they are only named as template
// arguments in aliases, and an alias does not instantiate the template. A class derived here from
// an Association with one of them as an end would instantiate it at once, while the type is still
// incomplete, so such a class may need the full definition first.
class TRV_KQArrayController;
// Stands at one end of many of the aliases below, mostly as GroupComponent, Antecedent or System,
// but also as Dependent, Member, PartComponent or SameElement. The role does not follow from the
// type, so look at the string in front of it before adding or changing an association.
class TRV_KQArraySystem;

/// The firmware that an element runs: current and installed, and the owner's to upgrade.
template <Literal Class, typename Element, typename Firmware>
using ElementFirmware = Association<Class, "Dependent", Element, "Antecedent", Firmware,
                                    Uint16s<"ElementSoftwareStatus", SOFTWARE_CURRENT, SOFTWARE_INSTALLED>,
                                    Uint16<"UpgradeCondition", 3>>;

// The array system and its controller

using TRV_KQComputerSystemArraySystem = Association<"TRV_KQComputerSystemArraySystem", "GroupComponent",
                                                    ComputerSystemEnd, "PartComponent", TRV_KQArraySystem>;
using TRV_KQArraySystemArrayController =
    Association<"TRV_KQArraySystemArrayController", "GroupComponent", TRV_KQArraySystem, "PartComponent",
                TRV_KQArrayController>;
using TRV_KQFirmwareArraySystem =
    ElementFirmware<"TRV_KQFirmwareArraySystem", TRV_KQArraySystem, TRV_KQFirmware>;
using TRV_KQArraySystemFirmware = Association<"TRV_KQArraySystemFirmware", "System", TRV_KQArraySystem,
                                              "InstalledSoftware", TRV_KQFirmware>;
using TRV_KQStorageSpecificCollectionArraySystem =
    Association<"TRV_KQStorageSpecificCollectionArraySystem", "Member", TRV_KQArraySystem, "Collection",
                TRV_KQStorageSpecificCollection>;
using TRV_KQStorageGroupHostedCollection =
    Association<"TRV_KQStorageGroupHostedCollection", "Antecedent", ComputerSystemEnd, "Dependent",
                TRV_KQStorageSpecificCollection>;

// The controller's packages and where they are

using TRV_KQPhysicalPackageArraySystem = Association<"TRV_KQPhysicalPackageArraySystem", "Dependent",
                                                     TRV_KQArraySystem, "Antecedent", TRV_KQPhysicalPackage>;
using TRV_KQProductPhysicalPackage = Association<"TRV_KQProductPhysicalPackage", "GroupComponent",
                                                 TRV_KQProduct, "PartComponent", TRV_KQPhysicalPackage>;
using TRV_KQPhysicalPackageArraySystemLocation =
    Association<"TRV_KQPhysicalPackageArraySystemLocation", "PhysicalLocation", TRV_KQArraySystemLocation,
                "Element", TRV_KQPhysicalPackage>;
using TRV_KQArrayControllerPhysicalPackageArrayController =
    Association<"TRV_KQArrayControllerPhysicalPackageArrayController", "Dependent", TRV_KQArrayController,
                "Antecedent", TRV_KQArrayControllerPhysicalPackage>;
using TRV_KQPhysicalPackageArrayControllerPhysicalPackage =
    Association<"TRV_KQPhysicalPackageArrayControllerPhysicalPackage", "PartComponent",
                TRV_KQArrayControllerPhysicalPackage, "GroupComponent", TRV_KQPhysicalPackage>;
using TRV_KQArrayControllerPhysicalPackageArrayControllerLocation =
    Association<"TRV_KQArrayControllerPhysicalPackageArrayControllerLocation", "PhysicalLocation",
                TRV_KQArrayControllerLocation, "Element", TRV_KQArrayControllerPhysicalPackage>;

// The controller as the host sees it

using TRV_KQArraySystemPortController = Association<"TRV_KQArraySystemPortController", "SameElement",
                                                    TRV_KQArraySystem, "SystemElement", TRV_KQPortController>;
using TRV_KQPhysicalPackagePortController =
    Association<"TRV_KQPhysicalPackagePortController", "Dependent", TRV_KQPortController, "Antecedent",
                TRV_KQPhysicalPackage>;
using TRV_KQComputerSystemPortController =
    Association<"TRV_KQComputerSystemPortController", "GroupComponent", ComputerSystemEnd, "PartComponent",
                TRV_KQPortController>;
using TRV_KQArraySystemDAPort = Association<"TRV_KQArraySystemDAPort", "GroupComponent", TRV_KQArraySystem,
                                            "PartComponent", TRV_KQDAPort>;
using TRV_KQArraySystemSCSIProtocolEndpoint =
    Association<"TRV_KQArraySystemSCSIProtocolEndpoint", "Antecedent", TRV_KQArraySystem, "Dependent",
                TRV_KQSCSIProtocolEndpoint>;
using TRV_KQDAPortSCSIProtocolEndpoint = Association<"TRV_KQDAPortSCSIProtocolEndpoint", "Dependent",
                                                     TRV_KQSCSIProtocolEndpoint, "Antecedent", TRV_KQDAPort>;
using TRV_KQArraySystemSCSIProtocolController =
    Association<"TRV_KQArraySystemSCSIProtocolController", "GroupComponent", TRV_KQArraySystem,
                "PartComponent", TRV_KQSCSIProtocolController>;
using TRV_KQSCSIProtocolEndpointSCSIProtocolController =
    Association<"TRV_KQSCSIProtocolEndpointSCSIProtocolController", "AvailableSAP",
                TRV_KQSCSIProtocolEndpoint, "ManagedElement", TRV_KQSCSIProtocolController>;

// A class rather than an alias only because its constructor writes a log line; it has the same two
// ends and adds no properties. The roles differ from those of TRV_KQArraySystemPortController
// above: there the port controller is the SystemElement, here it is the SameElement and the PCI
// device is the SystemElement.
class TRV_KQPortControllerPCIDevice : public Association<"TRV_KQPortControllerPCIDevice", "SystemElement",
                                                         PCIDeviceEnd, "SameElement", TRV_KQPortController> {
  public:
    // The ends are passed in the order in which the template names them, here the device first and
    // the port controller second. The two End types differ, and exchanging the template's pairs
    // would mean exchanging these parameters and the arguments for the base as well.
    TRV_KQPortControllerPCIDevice(Logger const& logger, End<PCIDeviceEnd> const& device,
                                  End<TRV_KQPortController> const& portController);
};

// Pools

using TRV_KQPrimordialPoolStorageCapabilities =
    Association<"TRV_KQPrimordialPoolStorageCapabilities", "ManagedElement", TRV_KQPrimordialPool,
                "Capabilities", TRV_KQStorageCapabilities>;
using TRV_KQArraySystemPrimordialPool = Association<"TRV_KQArraySystemPrimordialPool", "GroupComponent",
                                                    TRV_KQArraySystem, "PartComponent", TRV_KQPrimordialPool>;
using TRV_KQStoragePoolStorageCapabilities =
    Association<"TRV_KQStoragePoolStorageCapabilities", "ManagedElement", TRV_KQStoragePool, "Capabilities",
                TRV_KQStorageCapabilities>;
using TRV_KQArraySystemStoragePool = Association<"TRV_KQArraySystemStoragePool", "GroupComponent",
                                                 TRV_KQArraySystem, "PartComponent", TRV_KQStoragePool>;
using TRV_KQStoragePoolStorageExtent = Association<"TRV_KQStoragePoolStorageExtent", "GroupComponent",
                                                   TRV_KQStoragePool, "PartComponent", TRV_KQStorageExtent>;

/// With the space that is taken on all of the controller's disks.
class TRV_KQPrimordialPoolStoragePool
    : public Association<"TRV_KQPrimordialPoolStoragePool", "Dependent", TRV_KQStoragePool, "Antecedent",
                         TRV_KQPrimordialPool> {
  public:
    using Association::Association;

  private:
    // Adds SpaceConsumed, the total space of the controller's disks less what remains on them:
    // with 1000 in total and 400 remaining it is 600. The figure is worked out anew at each call
    // from the record that the controller has at that time, so nothing needs updating here when
    // disks change. If the pool's end yields no object, the property is not written. The
    // primordial pool at the other end is not consulted.
    void extras(PropertyWriter& property) override;
};

/// With the space that all of the controller's volumes take.
class TRV_KQStoragePoolStorageVolume
    : public Association<"TRV_KQStoragePoolStorageVolume", "Antecedent", TRV_KQStoragePool, "Dependent",
                         TRV_KQStorageVolume> {
  public:
    using Association::Association;

  private:
    // Adds SpaceConsumed as the sum of the physical bytes that the controller's volumes consume.
    // It is a figure for the whole pool and not for the volume at the Dependent end, so all
    // associations of one pool show the same value while the record stays the same. Adding them up
    // over the volumes would count the space once for each volume. As with the primordial pool,
    // the property is left out when the pool's end yields no object.
    void extras(PropertyWriter& property) override;
};

// Volumes, their members and their spares

using TRV_KQArraySystemStorageVolume = Association<"TRV_KQArraySystemStorageVolume", "GroupComponent",
                                                   TRV_KQArraySystem, "PartComponent", TRV_KQStorageVolume>;
using TRV_KQStorageVolumeStorageSetting =
    Association<"TRV_KQStorageVolumeStorageSetting", "ManagedElement", TRV_KQStorageVolume, "SettingData",
                TRV_KQStorageSetting, Uint16<"IsCurrent", 1>, Uint16<"IsDefault", 1>>;
using TRV_KQStorageExtentStorageVolume = Association<"TRV_KQStorageExtentStorageVolume", "Dependent",
                                                     TRV_KQStorageVolume, "Antecedent", TRV_KQStorageExtent>;
using TRV_KQStorageRedundancySetStorageExtent =
    Association<"TRV_KQStorageRedundancySetStorageExtent", "Collection", TRV_KQStorageRedundancySet, "Member",
                TRV_KQStorageExtent>;
using TRV_KQSpareExtentStorageRedundancySet =
    Association<"TRV_KQSpareExtentStorageRedundancySet", "Dependent", TRV_KQStorageRedundancySet,
                "Antecedent", TRV_KQStorageExtent>;
/// A spare, and the disk that it stands in for.
using TRV_KQSpareExtentStorageExtent = Association<"TRV_KQSpareExtentStorageExtent", "Antecedent",
                                                   TRV_KQStorageExtent, "Dependent", TRV_KQStorageExtent>;

// Ties a volume to the protocol controller through which it is reached, and carries the device
// number that the volume has there. The number belongs to the pairing and is not asked of either
// end, which is why the class has a member and a constructor of its own where the two pool
// associations above inherit theirs.
class TRV_KQSCSIProtocolControllerStorageVolume
    : public Association<"TRV_KQSCSIProtocolControllerStorageVolume", "Dependent", TRV_KQStorageVolume,
                         "Antecedent", TRV_KQSCSIProtocolController> {
  public:
    // The volume comes first, as the template names the Dependent end first. The caller supplies
    // the device number, which is neither checked here nor compared with that of another volume.
    TRV_KQSCSIProtocolControllerStorageVolume(Logger const& logger, End<TRV_KQStorageVolume> const& volume,
                                              End<TRV_KQSCSIProtocolController> const& protocolController,
                                              uint32_t deviceNumber)
        : Association(logger, volume, protocolController), _deviceNumber(deviceNumber) {}

  private:
    // Writes the device number as text and the access as read and write for every volume. Unlike
    // the pool associations it needs neither end, so both properties are written in any case.
    void extras(PropertyWriter& property) override;

    // Fixed for the life of the object: a volume whose number changes needs a new association.
    // Being const, it also rules out assigning one such object to another.
    uint32_t const _deviceNumber;
};

// Disks

using TRV_KQArraySystemDiskDrive = Association<"TRV_KQArraySystemDiskDrive", "GroupComponent",
                                               TRV_KQArraySystem, "PartComponent", TRV_KQDiskDrive>;
using TRV_KQArraySystemStorageExtent = Association<"TRV_KQArraySystemStorageExtent", "GroupComponent",
                                                   TRV_KQArraySystem, "PartComponent", TRV_KQStorageExtent>;
using TRV_KQDiskDriveStorageExtent = Association<"TRV_KQDiskDriveStorageExtent", "Antecedent",
                                                 TRV_KQDiskDrive, "Dependent", TRV_KQStorageExtent>;
using TRV_KQDiskDriveDiskDriveFirmware =
    ElementFirmware<"TRV_KQDiskDriveDiskDriveFirmware", TRV_KQDiskDrive, TRV_KQDiskDriveFirmware>;
using TRV_KQDiskPhysicalPackageDiskDrive =
    Association<"TRV_KQDiskPhysicalPackageDiskDrive", "Dependent", TRV_KQDiskDrive, "Antecedent",
                TRV_KQDiskPhysicalPackage>;
using TRV_KQDiskPhysicalPackageDiskDriveLocation =
    Association<"TRV_KQDiskPhysicalPackageDiskDriveLocation", "PhysicalLocation", TRV_KQDiskDriveLocation,
                "Element", TRV_KQDiskPhysicalPackage>;
using TRV_KQDriveCageDiskPhysicalPackage =
    Association<"TRV_KQDriveCageDiskPhysicalPackage", "PartComponent", TRV_KQDiskPhysicalPackage,
                "GroupComponent", TRV_KQDriveCage>;
using TRV_KQDiskDriveMediaAccessStatData = Association<"TRV_KQDiskDriveMediaAccessStatData", "ManagedElement",
                                                       TRV_KQDiskDrive, "Stats", TRV_KQMediaAccessStatData>;
using TRV_KQGlimDrvCarrierAppElementFirmwareIdentity =
    ElementFirmware<"TRV_KQGlimDrvCarrierAppElementFirmwareIdentity", TRV_KQDiskDrive,
                    TRV_KQGlimDriveCarrierAppFirmware>;
using TRV_KQGlimDrvCarrierAppInstalledFirmwareIdentity =
    Association<"TRV_KQGlimDrvCarrierAppInstalledFirmwareIdentity", "System", TRV_KQArraySystem,
                "InstalledSoftware", TRV_KQGlimDriveCarrierAppFirmware>;
using TRV_KQGlimDrvCarrierBootldrElementFirmwareIdentity =
    ElementFirmware<"TRV_KQGlimDrvCarrierBootldrElementFirmwareIdentity", TRV_KQDiskDrive,
                    TRV_KQGlimDriveCarrierBootldrFirmware>;
using TRV_KQGlimDrvCarrierBootldrInstalledFirmwareIdentity =
    Association<"TRV_KQGlimDrvCarrierBootldrInstalledFirmwareIdentity", "System", TRV_KQArraySystem,
                "InstalledSoftware", TRV_KQGlimDriveCarrierBootldrFirmware>;

// SAS wiring

using TRV_KQArraySystemTSASPort = Association<"TRV_KQArraySystemTSASPort", "GroupComponent",
                                              TRV_KQArraySystem, "PartComponent", TRV_KQTSASPort>;
using TRV_KQArraySystemTSASSCSIProtocolEndpoint =
    Association<"TRV_KQArraySystemTSASSCSIProtocolEndpoint", "Antecedent", TRV_KQArraySystem, "Dependent",
                TRV_KQTSASSCSIProtocolEndpoint>;
using TRV_KQTSASPortTSASSCSIProtocolEndpoint =
    Association<"TRV_KQTSASPortTSASSCSIProtocolEndpoint", "Dependent", TRV_KQTSASSCSIProtocolEndpoint,
                "Antecedent", TRV_KQTSASPort>;
using TRV_KQDiskDriveTSASSCSIProtocolEndpoint =
    Association<"TRV_KQDiskDriveTSASSCSIProtocolEndpoint", "AvailableSAP", TRV_KQTSASSCSIProtocolEndpoint,
                "ManagedElement", TRV_KQDiskDrive>;
using TRV_KQArraySystemISASPort = Association<"TRV_KQArraySystemISASPort", "GroupComponent",
                                              TRV_KQArraySystem, "PartComponent", TRV_KQISASPort>;
using TRV_KQArraySystemISASSCSIProtocolEndpoint =
    Association<"TRV_KQArraySystemISASSCSIProtocolEndpoint", "Antecedent", TRV_KQArraySystem, "Dependent",
                TRV_KQISASSCSIProtocolEndpoint>;
using TRV_KQISASPortISASSCSIProtocolEndpoint =
    Association<"TRV_KQISASPortISASSCSIProtocolEndpoint", "Dependent", TRV_KQISASSCSIProtocolEndpoint,
                "Antecedent", TRV_KQISASPort>;
using TRV_KQPortControllerISASPort = Association<"TRV_KQPortControllerISASPort", "Dependent", TRV_KQISASPort,
                                                 "Antecedent", TRV_KQPortController>;

/// One path from a port of the controller to a disk, with its state.
class TRV_KQSCSIInitiatorTargetLogicalUnitPath : public ManagedMultiAssociation {
  public:
    // Hands the base three ends with the role names Initiator, Target and LogicalUnit, together
    // with the class name, which the two-ended associations give as a template argument instead.
    // The three element types all differ, and extras relies on that when it asks for an end by its
    // type alone.
    TRV_KQSCSIInitiatorTargetLogicalUnitPath(Logger const& logger,
                                             End<TRV_KQISASSCSIProtocolEndpoint> const& initiator,
                                             End<TRV_KQTSASSCSIProtocolEndpoint> const& target,
                                             End<TRV_KQStorageExtent> const& logicalUnit);

  private:
    // Adds State, found by looking for the target's port among the paths in the disk's last
    // record. A port that is no longer listed gives Unknown, since this object can outlive the
    // path. A listed path gives its own status, except that NotConfigured is replaced by Error or
    // Active according to the disk: with a disk in Failed it becomes Error. If the target or the
    // logical unit yields no object, State is not written. The logical unit has to have a last
    // disk, as it is dereferenced without a test.
    void extras(PropertyWriter& property) override;
};

// Enclosures

using TRV_KQPhysicalPackageStorageEnclosure =
    Association<"TRV_KQPhysicalPackageStorageEnclosure", "PartComponent", TRV_KQStorageEnclosure,
                "GroupComponent", TRV_KQPhysicalPackage>;
using TRV_KQStorageEnclosureEnclosureLocation =
    Association<"TRV_KQStorageEnclosureEnclosureLocation", "PhysicalLocation", TRV_KQStorageEnclosureLocation,
                "Element", TRV_KQStorageEnclosure>;
using TRV_KQStorageEnclosureStorageEnclosureProcessor =
    Association<"TRV_KQStorageEnclosureStorageEnclosureProcessor", "Dependent",
                TRV_KQStorageEnclosureProcessor, "Antecedent", TRV_KQStorageEnclosure>;
using TRV_KQArraySystemStorageEnclosureProcessor =
    Association<"TRV_KQArraySystemStorageEnclosureProcessor", "GroupComponent", TRV_KQArraySystem,
                "PartComponent", TRV_KQStorageEnclosureProcessor>;
using TRV_KQStorageEnclosureProcessorEnclosureFirmware =
    ElementFirmware<"TRV_KQStorageEnclosureProcessorEnclosureFirmware", TRV_KQStorageEnclosureProcessor,
                    TRV_KQEnclosureFirmware>;
using TRV_KQDriveCageDriveCageLocation = Association<"TRV_KQDriveCageDriveCageLocation", "PhysicalLocation",
                                                     TRV_KQDriveCageLocation, "Element", TRV_KQDriveCage>;
using TRV_KQStorageEnclosureDriveCage =
    Association<"TRV_KQStorageEnclosureDriveCage", "PartComponent", TRV_KQDriveCage, "GroupComponent",
                TRV_KQStorageEnclosure>;

}  // namespace TRV
