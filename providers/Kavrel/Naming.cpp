/*
 * Builds the names, captions, keys and CMPI object paths that identify a controller and its
 * volumes, disks and enclosures. The path functions work out their key values first and hand them
 * to makePath, which adds the broker, the namespace and the host name. Controller, volume and disk
 * paths carry the array system name, so a change in how that name is chosen changes them together.
 * Enclosure paths rest on the controller number and the box number instead. Nothing is kept here
 * between calls.
 */
#include "Naming.h"

#include <initializer_list>
#include <string_view>
#include <utility>

#include "PhysicalLocation.h"
#include "Physloc/TRVPhysloc.h"
#include "ProviderFramework/util/HostName.h"
#include "ProviderFramework/util/Names.h"
#include "ProviderFramework/util/TRVUtil.h"

namespace TRV {

using CmpiCpp::CmpiObjectPath;

namespace {

// The words bring their own trailing space, since the location follows them directly. ofExternal
// counts only for an external location; one that is neither external nor in a PCI slot gets no
// words.
std::string caption(physloc_t const& location, char const* ofExternal) {
    int const kind = physloc::kindOf(location);
    char const* const words = kind == physloc::PCI_SLOT ? "in " : kind == physloc::EXTERNAL ? ofExternal : "";
    return std::string("Kavrel ") + words + TRVPhysloc::physlocToHWLocation(location);
}

// The values are views, often of temporary strings in the caller's braces. Those live until the
// call's full expression ends, so the keys have to be added here and the list must not be kept.
CmpiObjectPath makePath(char const* className,
                        std::initializer_list<std::pair<char const*, std::string_view>> keys) {
    auto path = CmpiCpp::makeCmpiObjectPath(TRVUtil::getBroker(), NAMESPACE, className, HostName::get());
    for (auto const& [name, value] : keys) {
        path.addKey(name, value);
    }
    return path;
}

// className serves both as the path's class and as its CreationClassName, so the two can't drift
// apart.
CmpiObjectPath makeDevicePath(char const* className, KavrelControllerData const& data, int controllerNumber,
                              std::string const& deviceID) {
    return makePath(className, {{"SystemCreationClassName", CLASS_ARRAY_SYSTEM},
                                {"CreationClassName", className},
                                {"SystemName", getArraySystemName(data, controllerNumber)},
                                {"DeviceID", deviceID}});
}

}  // namespace

// Inner whitespace goes too, not just that at the ends: "AB 12 " becomes "AB12".
std::string removeWhitespace(std::string const& text) {
    constexpr std::string_view WHITESPACE = " \t\n\v\f\r";
    std::string result = text;
    std::erase_if(result,
                  [&](char character) { return WHITESPACE.find(character) != std::string_view::npos; });
    return result;
}

bool isPhyslocNull(physloc_t const& location) {
    return physloc::isNull(location);
}

std::string getArraySystemName(KavrelControllerData const& data, int controllerNumber) {
    std::string const serialNumber = data.getControllerSerialNumber();
    return serialNumber.empty() ? getControllerLocationName(data, controllerNumber) : serialNumber;
}

std::string getControllerLocationName(KavrelControllerData const& data, int controllerNumber) {
    physloc_t const location = data.getPhysloc();
    // A null location counts as external here, and whatever is neither in a slot nor null as
    // embedded.
    char const* const prefix = physloc::isPCISlot(location) ? "PCISLOT-"
                               : isPhyslocNull(location)    ? "EXTERNAL-"
                                                            : "EMBEDDED-";
    std::string const id = TRVPhysloc::physlocToUniqueID("bogus", location, controllerNumber);
    size_t const colon = id.rfind(':');
    // Only the part after the last colon is kept, so an id ending in ":7" gives "PCISLOT-7" for a
    // slot. An id without a colon is kept whole.
    return prefix + (colon == std::string::npos ? id : id.substr(colon + 1));
}

std::string getControllerCaption(KavrelControllerData const& data) {
    return caption(data.getPhysloc(), "External ");
}

std::string getPlainControllerCaption(KavrelControllerData const& data) {
    return caption(data.getPhysloc(), "");
}

std::string getDiskKey(int controllerNumber, std::string const& model, std::string const& serialNumber,
                       int32_t enclosureBoxNumber, int32_t bay) {
    // Stripped before the test, so a serial number of nothing but blanks counts as missing.
    // Controller 1, box 2, bay 5 then gives "1-2:5", while model "AB 100" with serial " X9 " gives
    // "AB100-X9". The second form holds no position, so it stays the same when the disk moves to
    // another bay.
    std::string const serial = removeWhitespace(serialNumber);
    if (serial.empty()) {
        return std::to_string(controllerNumber) + "-" + std::to_string(enclosureBoxNumber) + ":" +
               std::to_string(bay);
    }
    return removeWhitespace(model) + "-" + serial;
}

std::string getDiskKey(int controllerNumber, KavrelPhysicalDisk const& disk) {
    return getDiskKey(controllerNumber, disk.getModel(), disk.getSerialNumber(), disk.getEnclosureBoxNumber(),
                      disk.getBay());
}

std::string getEnclosureKey(int controllerNumber, uint32_t enclosureBoxNumber) {
    return std::to_string(controllerNumber) + "-" + std::to_string(enclosureBoxNumber);
}

bool isSameDisk(KavrelPhysicalDisk const& disk, std::string const& serialNumber, int32_t enclosureBoxNumber,
                int32_t bay) {
    // Serial numbers are compared as they stand, whitespace included, so pass one as the record
    // has it and not one cut from a disk key. Past the first test both are equal, so an empty
    // argument means that the disk has none either and box and bay decide.
    return serialNumber == disk.getSerialNumber() &&
           (!serialNumber.empty() ||
            (enclosureBoxNumber == disk.getEnclosureBoxNumber() && bay == disk.getBay()));
}

CmpiObjectPath getArrayControllerPath(KavrelControllerData const& data, int controllerNumber) {
    // Name is the same string that device paths carry as SystemName, which ties the devices to
    // their controller.
    return makePath(CLASS_ARRAY_CONTROLLER, {{"CreationClassName", CLASS_ARRAY_CONTROLLER},
                                             {"Name", getArraySystemName(data, controllerNumber)}});
}

CmpiObjectPath getStorageVolumePath(KavrelControllerData const& data, int controllerNumber,
                                    KavrelLogicalDisk const& volume) {
    return makeDevicePath(CLASS_STORAGE_VOLUME, data, controllerNumber, volume.getSerialNumber());
}

CmpiObjectPath getDiskDrivePath(KavrelControllerData const& data, int controllerNumber,
                                KavrelPhysicalDisk const& disk) {
    return makeDevicePath(CLASS_DISK_DRIVE, data, controllerNumber, getDiskKey(controllerNumber, disk));
}

CmpiObjectPath getStorageEnclosurePath(int controllerNumber, KavrelEnclosure const& enclosure) {
    return makePath(CLASS_STORAGE_ENCLOSURE,
                    {{"CreationClassName", CLASS_STORAGE_ENCLOSURE},
                     {"Tag", getEnclosureKey(controllerNumber, enclosure.getEnclosureBoxNumber())}});
}

// Has the same key value as the enclosure's own path, but under Name instead of Tag.
CmpiObjectPath getStorageEnclosureProcessorPath(int controllerNumber, KavrelEnclosure const& enclosure) {
    return makePath(CLASS_STORAGE_ENCLOSURE_PROCESSOR,
                    {{"CreationClassName", CLASS_STORAGE_ENCLOSURE_PROCESSOR},
                     {"Name", getEnclosureKey(controllerNumber, enclosure.getEnclosureBoxNumber())}});
}

PCIDeviceEnd getControllerPCIDevice(KavrelControllerData const& data) {
    KavrelControllerPCIInfo const& pci = data.getPCIInfo();
    // The four numbers go in by position, so their order matters.
    return PCIDeviceEnd({pci.domain, pci.bus, pci.device, pci.function});
}

}  // namespace TRV
