#pragma once

#include <cstdint>
#include <string>

#include "CmpiCpp/CmpiObjectPath.h"
#include "ManagedResourceAdapters/KavrelMRA/KavrelController.h"
#include "ProviderFramework/model/AssociationEnd.h"

// How the plug-in names things. Classes and alerts share these, so that an alert leads to its instance.

namespace TRV {

inline constexpr char CLASS_ARRAY_SYSTEM[] = "TRV_KQArraySystem";
inline constexpr char CLASS_ARRAY_CONTROLLER[] = "TRV_KQArrayController";
inline constexpr char CLASS_STORAGE_VOLUME[] = "TRV_KQStorageVolume";
inline constexpr char CLASS_DISK_DRIVE[] = "TRV_KQDiskDrive";
inline constexpr char CLASS_STORAGE_ENCLOSURE[] = "TRV_KQStorageEnclosure";
inline constexpr char CLASS_STORAGE_ENCLOSURE_PROCESSOR[] = "TRV_KQStorageEnclosureProcessor";

std::string removeWhitespace(std::string const& text);
bool isPhyslocNull(physloc_t const& location);

/// The controller's serial number or, without one, its location name.
std::string getArraySystemName(KavrelControllerData const& data, int controllerNumber);
/// "PCISLOT-", "EXTERNAL-" or "EMBEDDED-", and a word for the location.
std::string getControllerLocationName(KavrelControllerData const& data, int controllerNumber);
/// "Kavrel in Slot 1", "Kavrel External …" or "Kavrel …".
std::string getControllerCaption(KavrelControllerData const& data);
/// The same for the classes that have no word for an external controller.
std::string getPlainControllerCaption(KavrelControllerData const& data);

/// "MODEL-SERIAL" or, without a serial number, "CONTROLLER-BOX:BAY".
std::string getDiskKey(int controllerNumber, std::string const& model, std::string const& serialNumber,
                       int32_t enclosureBoxNumber, int32_t bay);
std::string getDiskKey(int controllerNumber, KavrelPhysicalDisk const& disk);
/// "CONTROLLER-BOX"
std::string getEnclosureKey(int controllerNumber, uint32_t enclosureBoxNumber);

/// By serial number. Without one, only a disk that has none either, in the same bay.
bool isSameDisk(KavrelPhysicalDisk const& disk, std::string const& serialNumber, int32_t enclosureBoxNumber,
                int32_t bay);

CmpiCpp::CmpiObjectPath getArrayControllerPath(KavrelControllerData const& data, int controllerNumber);
CmpiCpp::CmpiObjectPath getStorageVolumePath(KavrelControllerData const& data, int controllerNumber,
                                             KavrelLogicalDisk const& volume);
CmpiCpp::CmpiObjectPath getDiskDrivePath(KavrelControllerData const& data, int controllerNumber,
                                         KavrelPhysicalDisk const& disk);
CmpiCpp::CmpiObjectPath getStorageEnclosurePath(int controllerNumber, KavrelEnclosure const& enclosure);
CmpiCpp::CmpiObjectPath getStorageEnclosureProcessorPath(int controllerNumber,
                                                         KavrelEnclosure const& enclosure);
/// The controller as the PCI plug-in publishes it.
PCIDeviceEnd getControllerPCIDevice(KavrelControllerData const& data);

}  // namespace TRV
