/*
 * Writes the keys and properties of PCI devices and cards from what the data objects report. For a
 * device, address() asks for the PCI address and label() turns it into the text that both the
 * DeviceID and the captions use. For a card, title() plays that part in the key and the names.
 * Values the data object can't give go through ask() as optionals.
 */
#include "PCIDevices.h"

#include <algorithm>
#include <iterator>
#include <vector>

#include "ProviderFramework/util/CimValues.h"
#include "ProviderFramework/util/TRVUtil.h"

namespace TRV {

// The tuple counts just when the call returns 0. Failure has to be told apart by nullopt, because
// an address of all zeros is a valid one.
std::optional<pcidev_t> TRV_PCIDevice::address() const {
    pcidev_t at{};
    return _data.getPCITuple(at.segment, at.bus, at.device, at.function) == 0 ? std::optional(at)
                                                                              : std::nullopt;
}

// Without an address the device's number takes its place, so a device numbered 7 gets the DeviceID
// "QZT:TRV_PCIDevice:7".
std::string TRV_PCIDevice::label() const {
    auto const at = address();
    return at ? TRVUtil::getPCIAddressText(*at) : std::to_string(_number);
}

void TRV_PCIDevice::keys(KeyWriter& key) {
    key.creationClass().system().text("DeviceID", "QZT:TRV_PCIDevice:" + label());
}

void TRV_PCIDevice::properties(PropertyWriter& property) {
    using Data = PCIDeviceMRADataObject;
    std::string const name = ask(_data, &Data::getName).value_or("");

    property.keys({"CreationClassName", "SystemName", "SystemCreationClassName"});
    // The four parts of the address are published together or not at all.
    if (auto const at = address()) {
        property.uint16("DomainNumber", at->segment)
            .uint8("BusNumber", at->bus)
            .uint8("DeviceNumber", at->device)
            .uint8("FunctionNumber", at->function);
    }
    property.keys({"DeviceID"})
        .text({"Name", "ElementName"}, name)
        .text({"Caption", "Description"}, label() + "- " + name)
        .enabledDefaultAndState()
        .uint16("PCIDeviceID", ask(_data, &Data::getDeviceId))
        .uint16("VendorID", ask(_data, &Data::getVendorId))
        .uint8("ClassCode", ask(_data, &Data::getClassCode))
        .uint8("SubClassCode", ask(_data, &Data::getSubClassCode))
        .uint8("Revision", ask(_data, &Data::getRevision))
        .uint8("CacheLineSize", ask(_data, &Data::getCacheLineSize))
        .uint16("SubsystemID", ask(_data, &Data::getSubsystemId))
        .uint16("SubsystemVendorID", ask(_data, &Data::getSubsystemVendorId));

    // Both lists are filled in the same pass, so a code and its description share an index. With
    // no capabilities, neither property is set.
    std::vector<uint16_t> codes;
    std::vector<std::string> descriptions;
    for (PCICtrlCapabilityEnum const capability : _data.getCapabilities()) {
        codes.push_back(capability);
        descriptions.push_back(Data::CapabilityToString(capability));
    }
    if (!codes.empty()) {
        property.uint16s("Capabilities", codes).texts("CapabilityDescriptions", descriptions);
    }
}

bool TRV_PCICard::isAt(physloc_t const& location) const {
    // The slot's number and where the slot is; the other bytes may differ among the functions of a card.
    constexpr size_t POSITION[] = {2, 5, 6, 7};
    return std::all_of(std::begin(POSITION), std::end(POSITION),
                       [&](size_t byte) { return location.byte[byte] == _location.byte[byte]; });
}

// The title is the card's whole identity besides its class, and properties() writes the same text
// as Tag. The two must stay equal, and cards with equal titles would share a key.
void TRV_PCICard::keys(KeyWriter& key) {
    key.creationClass().text("Tag", title());
}

void TRV_PCICard::properties(PropertyWriter& property) {
    property.keys({"CreationClassName"})
        .text({"Name", "Caption", "ElementName", "Description", "Tag"}, title())
        .uint16("RemovalConditions", REMOVAL_NOT_APPLICABLE)
        .uint16("PackageType", PACKAGE_MODULE_OR_CARD)
        .texts("VendorCompatibilityStrings", {"QZT:PCICard"})
        .boolean("HostingBoard", false);
}

}  // namespace TRV
