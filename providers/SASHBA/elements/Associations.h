/*
 * Declares, as types, the links that the provider publishes between its SAS instances. Each is an
 * Association whose arguments give the published class name, then the name and type of one end,
 * then those of the other. The short templates at the top fix the end names for a family, so that
 * an alias adds just its class name and the two types. Properties with fixed single values can be
 * passed as further arguments, as in TRV_SASStorageVolumeStorageSetting; an association that has
 * to compute a value or write a list is a class that overrides extras().
 */
#pragma once

#include "ProviderFramework/model/Association.h"
#include "ProviderFramework/util/CimValues.h"
#include "elements/Card.h"
#include "elements/Collections.h"
#include "elements/Disks.h"
#include "elements/Enclosures.h"
#include "elements/Pools.h"
#include "elements/Ports.h"
#include "elements/Systems.h"
#include "elements/Volumes.h"

namespace TRV {

// The first type is the one depended on. TRV_SASDAPortSCSIProtocolEndpoint, for instance, has the
// port as Antecedent and the endpoint as Dependent; swapping the types would publish the relation
// the wrong way round.
template <Literal Class, typename Antecedent, typename Dependent>
using CIM_Dependency = Association<Class, "Antecedent", Antecedent, "Dependent", Dependent>;
// The whole comes first and the part second. It serves for more than systems and their devices: a
// pool with its extents and a drive cage with its disk packages use the same pair of end names.
// What clients see as the class is the literal, not the name of this template.
template <Literal Class, typename Group, typename Part>
using CIM_SystemDevice = Association<Class, "GroupComponent", Group, "PartComponent", Part>;
// Here the member comes first and the collection second, the reverse of the group and part order
// above. The alias TRV_SASStorageSpecificCollectionArraySystem therefore lists the array system
// before the collection, although its name has them the other way.
template <Literal Class, typename Member, typename Collection>
using CIM_MemberOfCollection = Association<Class, "Member", Member, "Collection", Collection>;

// The place comes before the thing that is there: TRV_SASPhysicalPackageArraySystemLocation has
// the location as PhysicalLocation and the package as Element. Unlike the three templates above,
// this one and the next also pass LogsCalls.
template <Literal Class, typename Location, typename Element>
using SasElementLocation = Association<Class, "PhysicalLocation", Location, "Element", Element, LogsCalls>;
// The capabilities end has the same type for every pool, so an alias gives only its class name and
// the pool type. Each kind of pool needs an alias of its own because the type of an end is part of
// the association's type.
template <Literal Class, typename Pool>
using SasPoolCapabilities =
    Association<Class, "Capabilities", TRV_SASStorageCapabilities, "ManagedElement", Pool, LogsCalls>;

/// The firmware that an element runs.
template <Literal Class, typename Firmware, typename Element>
class SasElementFirmware : public CIM_Dependency<Class, Firmware, Element> {
    using Base = CIM_Dependency<Class, Firmware, Element>;

  public:
    using Base::Base;

  private:
    // Being private doesn't keep the base from calling it, since access is checked against the
    // declaration through which a virtual method is called.
    void extras(PropertyWriter& property) override {
        // The base depends on the template's parameters, so the compiler doesn't look into it for
        // a plain name. Without this-> the inherited _logger wouldn't be found.
        this->_logger.info("getInstance()");
        // One property with two entries: the firmware is both the current and an installed one. It
        // is a list, which is why it is written here and not passed as a Uint16 argument.
        property.uint16s("ElementSoftwareStatus", {SOFTWARE_CURRENT, SOFTWARE_INSTALLED});
    }
};

// Of an adapter

using TRV_SASArraySystemSCSIProtocolController =
    CIM_SystemDevice<"TRV_SASArraySystemSCSIProtocolController", TRV_SASArraySystem,
                     TRV_SASSCSIProtocolController>;
using TRV_SASArraySystemPortController =
    Association<"TRV_SASArraySystemPortController", "SameElement", TRV_SASArraySystem, "SystemElement",
                TRV_SASPortController, LogsCalls>;
using TRV_SASArraySystemDAPort =
    CIM_SystemDevice<"TRV_SASArraySystemDAPort", TRV_SASArraySystem, TRV_SASDAPort>;
using TRV_SASArraySystemPrimordialPool =
    CIM_SystemDevice<"TRV_SASArraySystemPrimordialPool", TRV_SASArraySystem, TRV_SASPrimordialPool>;
using TRV_SASArraySystemPrimordialPoolNoRaid =
    CIM_SystemDevice<"TRV_SASArraySystemPrimordialPoolNoRaid", TRV_SASArraySystem,
                     TRV_SASPrimordialPoolNoRaid>;
using TRV_SASArraySystemStoragePool =
    CIM_SystemDevice<"TRV_SASArraySystemStoragePool", TRV_SASArraySystem, TRV_SASStoragePool>;
// A class and not an alias, because SpaceConsumed has to be read from the storage pool at the
// Dependent end when the instance is written. Association is the base template's own name, visible
// in here through inheritance, so its constructors can be taken over without repeating the
// arguments.
class TRV_SASPrimordialPoolStoragePool
    : public CIM_Dependency<"TRV_SASPrimordialPoolStoragePool", TRV_SASPrimordialPool, TRV_SASStoragePool> {
  public:
    using Association::Association;

  private:
    // Writes the total managed space of the storage pool as the amount taken from the primordial
    // pool.
    void extras(PropertyWriter& property) override;
};
using TRV_SASComputerSystemArraySystem =
    Association<"TRV_SASComputerSystemArraySystem", "GroupComponent", ComputerSystemEnd, "PartComponent",
                TRV_SASArraySystem, LogsCalls>;
using TRV_SASArraySystemArrayController =
    CIM_SystemDevice<"TRV_SASArraySystemArrayController", TRV_SASArraySystem, TRV_SASArrayController>;
using TRV_SASProductPhysicalPackage =
    CIM_SystemDevice<"TRV_SASProductPhysicalPackage", TRV_SASProduct, TRV_SASPhysicalPackage>;
using TRV_SASArraySystemFirmware = Association<"TRV_SASArraySystemFirmware", "InstalledSoftware",
                                               TRV_SASFirmware, "System", TRV_SASArraySystem, LogsCalls>;
using TRV_SASFirmwareArraySystem =
    SasElementFirmware<"TRV_SASFirmwareArraySystem", TRV_SASFirmware, TRV_SASArraySystem>;
using TRV_SASDAPortSCSIProtocolEndpoint =
    CIM_Dependency<"TRV_SASDAPortSCSIProtocolEndpoint", TRV_SASDAPort, TRV_SASSCSIProtocolEndpoint>;
using TRV_SASPhysicalPackageArraySystem =
    CIM_Dependency<"TRV_SASPhysicalPackageArraySystem", TRV_SASPhysicalPackage, TRV_SASArraySystem>;
using TRV_SASPhysicalPackageArraySystemLocation =
    SasElementLocation<"TRV_SASPhysicalPackageArraySystemLocation", TRV_SASArraySystemLocation,
                       TRV_SASPhysicalPackage>;
using TRV_SASSCSIProtocolEndpointSCSIProtocolController =
    Association<"TRV_SASSCSIProtocolEndpointSCSIProtocolController", "AvailableSAP",
                TRV_SASSCSIProtocolEndpoint, "ManagedElement", TRV_SASSCSIProtocolController, LogsCalls>;
using TRV_SASPrimordialPoolStorageCapabilities =
    SasPoolCapabilities<"TRV_SASPrimordialPoolStorageCapabilities", TRV_SASPrimordialPool>;
using TRV_SASPrimordialPoolNoRaidStorageCapabilities =
    SasPoolCapabilities<"TRV_SASPrimordialPoolNoRaidStorageCapabilities", TRV_SASPrimordialPoolNoRaid>;
using TRV_SASStoragePoolStorageCapabilities =
    SasPoolCapabilities<"TRV_SASStoragePoolStorageCapabilities", TRV_SASStoragePool>;

// Of a logical drive

using TRV_SASStorageVolumeStorageSetting =
    Association<"TRV_SASStorageVolumeStorageSetting", "ManagedElement", TRV_SASStorageVolume, "SettingData",
                TRV_SASStorageSetting, LogsCalls, Uint16<"IsCurrent", 1>, Uint16<"IsDefault", 1>>;
using TRV_SASArraySystemStorageVolume =
    CIM_SystemDevice<"TRV_SASArraySystemStorageVolume", TRV_SASArraySystem, TRV_SASStorageVolume>;
// Besides the link itself this tells how the controller presents the volume: under which device
// number and with which access. The number differs from volume to volume, so it can't be a fixed
// argument.
class TRV_SASSCSIProtocolControllerStorageVolume
    : public CIM_Dependency<"TRV_SASSCSIProtocolControllerStorageVolume", TRV_SASSCSIProtocolController,
                            TRV_SASStorageVolume> {
  public:
    using Association::Association;

  private:
    // The access is the same for each volume, read and write, but it too is written only if the
    // volume can be had.
    void extras(PropertyWriter& property) override;
};
// The next step after TRV_SASPrimordialPoolStoragePool: there a storage pool draws on the
// primordial pool, here a volume draws on the storage pool. In both SpaceConsumed is measured at
// the Dependent end.
class TRV_SASStoragePoolStorageVolume
    : public CIM_Dependency<"TRV_SASStoragePoolStorageVolume", TRV_SASStoragePool, TRV_SASStorageVolume> {
  public:
    using Association::Association;

  private:
    // Takes the volume's size in bytes, so a volume of 1000 bytes is shown as consuming 1000.
    void extras(PropertyWriter& property) override;
};

// Of a box

using TRV_SASArraySystemStorageEnclosureProcessor =
    CIM_SystemDevice<"TRV_SASArraySystemStorageEnclosureProcessor", TRV_SASArraySystem,
                     TRV_SASStorageEnclosureProcessor>;
using TRV_SASStorageEnclosureDriveCage =
    CIM_SystemDevice<"TRV_SASStorageEnclosureDriveCage", TRV_SASStorageEnclosure, TRV_SASDriveCage>;
using TRV_SASStorageEnclosureEnclosureLocation =
    SasElementLocation<"TRV_SASStorageEnclosureEnclosureLocation", TRV_SASStorageEnclosureLocation,
                       TRV_SASStorageEnclosure>;
using TRV_SASStorageEnclosureProcessorEnclosureFirmware =
    SasElementFirmware<"TRV_SASStorageEnclosureProcessorEnclosureFirmware", TRV_SASEnclosureFirmware,
                       TRV_SASStorageEnclosureProcessor>;
using TRV_SASStorageEnclosureStorageEnclosureProcessor =
    CIM_Dependency<"TRV_SASStorageEnclosureStorageEnclosureProcessor", TRV_SASStorageEnclosure,
                   TRV_SASStorageEnclosureProcessor>;

// Of a physical drive

using TRV_SASArraySystemDiskDrive =
    CIM_SystemDevice<"TRV_SASArraySystemDiskDrive", TRV_SASArraySystem, TRV_SASDiskDrive>;
using TRV_SASArraySystemStorageExtent =
    CIM_SystemDevice<"TRV_SASArraySystemStorageExtent", TRV_SASArraySystem, TRV_SASStorageExtent>;
using TRV_SASDiskDriveDiskDriveFirmware =
    SasElementFirmware<"TRV_SASDiskDriveDiskDriveFirmware", TRV_SASDiskDriveFirmware, TRV_SASDiskDrive>;
using TRV_SASDiskPhysicalPackageDiskDrive =
    CIM_Dependency<"TRV_SASDiskPhysicalPackageDiskDrive", TRV_SASDiskPhysicalPackage, TRV_SASDiskDrive>;
using TRV_SASDiskPhysicalPackageDiskDriveLocation =
    SasElementLocation<"TRV_SASDiskPhysicalPackageDiskDriveLocation", TRV_SASDiskDriveLocation,
                       TRV_SASDiskPhysicalPackage>;
using TRV_SASPrimordialPoolNoRaidStorageExtent =
    CIM_SystemDevice<"TRV_SASPrimordialPoolNoRaidStorageExtent", TRV_SASPrimordialPoolNoRaid,
                     TRV_SASStorageExtent>;
using TRV_SASStoragePoolStorageExtent =
    CIM_SystemDevice<"TRV_SASStoragePoolStorageExtent", TRV_SASStoragePool, TRV_SASStorageExtent>;
using TRV_SASPrimordialPoolStorageExtent =
    CIM_SystemDevice<"TRV_SASPrimordialPoolStorageExtent", TRV_SASPrimordialPool, TRV_SASStorageExtent>;
using TRV_SASStorageExtentStorageVolume =
    CIM_Dependency<"TRV_SASStorageExtentStorageVolume", TRV_SASStorageExtent, TRV_SASStorageVolume>;
using TRV_SASStorageRedundancySetStorageExtent =
    Association<"TRV_SASStorageRedundancySetStorageExtent", "Collection", TRV_SASStorageRedundancySet,
                "Member", TRV_SASStorageExtent, LogsCalls>;
using TRV_SASSpareExtentStorageRedundancySet =
    CIM_Dependency<"TRV_SASSpareExtentStorageRedundancySet", TRV_SASStorageExtent,
                   TRV_SASStorageRedundancySet>;
using TRV_SASDriveCageDiskPhysicalPackage =
    CIM_SystemDevice<"TRV_SASDriveCageDiskPhysicalPackage", TRV_SASDriveCage, TRV_SASDiskPhysicalPackage>;

// Of the status collection

using TRV_SASStorageSpecificCollectionArraySystem =
    CIM_MemberOfCollection<"TRV_SASStorageSpecificCollectionArraySystem", TRV_SASArraySystem,
                           TRV_SASStorageSpecificCollection>;
using TRV_SASStorageGroupHostedCollection =
    Association<"TRV_SASStorageGroupHostedCollection", "Antecedent", ComputerSystemEnd, "Dependent",
                TRV_SASStorageSpecificCollection, LogsCalls>;

}  // namespace TRV
