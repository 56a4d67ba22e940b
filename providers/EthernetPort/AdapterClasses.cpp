/*
 * Describes one network adapter from several sides: as a controller device, as a physical package,
 * as a place in the machine, and as the driver and firmware that belong to it. The classes share
 * no changing state; each reads its own constant copy of the adapter through ask() and decides
 * what an absent value becomes. The physical location drives both the package type and the
 * location's name, and the two software classes share their key and identity lists through
 * AdapterSoftware.
 */
#include "AdapterClasses.h"

#include <cstdio>
#include <sstream>

#include "PhysicalLocation.h"
#include "ProviderFramework/util/CimValues.h"
#include "ProviderFramework/util/LocationLists.h"

namespace TRV {

namespace {

// Reads the integer at the start of a version text: "12.3" gives 12, while "A1" gives nothing.
// Missing text is read as an empty stream, so it fails the same way, as does a number too large
// for int.
std::optional<int> leadingNumber(std::optional<std::string> const& text) {
    std::istringstream stream(text.value_or(""));
    int number = 0;
    return stream >> number ? std::optional(number) : std::nullopt;
}

}  // namespace

void TRV_EthernetPortController::keys(KeyWriter& key) {
    key.creationClass().system().text("DeviceID", id());
}

void TRV_EthernetPortController::properties(PropertyWriter& property) {
    // The first port speaks for the whole controller. The empty check must stay, because front()
    // on an empty container is undefined.
    auto const type =
        _adapter._ports.empty() ? std::nullopt : ask(_adapter._ports.front(), &EthernetPort::getPortLinkType);
    auto const status = ask(_adapter, &Adapter::getAdapterStatus).value_or(OPSTATUS_UNKNOWN);

    systemKeys(property)
        .keys({"DeviceID"})
        .text({"Name", "Caption", "Description", "ElementName"}, "Ethernet Controller " + number())
        .uint16("ControllerType", type.value_or(ETH_LINK_UNKNOWN))
        .uint16("ControllerVersion", leadingNumber(ask(_adapter, &Adapter::getHardwareVersion)))
        .uint16("HealthState", HEALTH_OK)
        .texts("StatusDescriptions", {"Ethernet Controller Status: OK"})
        .uint16s("OperationalStatus", {static_cast<uint16_t>(status)});
}

void TRV_EthernetPortControllerPhysicalPackage::keys(KeyWriter& key) {
    key.creationClass().text("Tag", id());
}

void TRV_EthernetPortControllerPhysicalPackage::properties(PropertyWriter& property) {
    constexpr char TITLE[] = "Ethernet Controller Package";
    auto const model = ask(_adapter, &Adapter::getModel);
    // Stays unknown when the adapter has no location. A PCI slot makes it a card, which also sets
    // CanBeFRUed; a known location of another kind makes it PACKAGE_OTHER.
    uint16_t type = PACKAGE_UNKNOWN;
    if (auto const place = location()) {
        type = physloc::isPCISlot(*place) ? PACKAGE_MODULE_OR_CARD : PACKAGE_OTHER;
    }

    property.keys({"CreationClassName"})
        .text("ElementName", TITLE)
        .keys({"Tag"})
        .text("Name", TITLE)
        .text("Manufacturer", ask(_adapter, &Adapter::getManufacturer).value_or(""))
        .text("Version", ask(_adapter, &Adapter::getHardwareVersion))
        .text({"Caption", "Description"},
              model ? "Controller (" + portCount() + "-port): " + *model : portCount() + " Port Controller")
        .healthState(HEALTH_OK, {OPSTATUS_OK}, {"Ethernet Controller Package Status: OK"})
        .boolean("CanBeFRUed", type == PACKAGE_MODULE_OR_CARD)
        .uint16("PackageType", type);
    // The free text explains PACKAGE_OTHER, so it is written for that type alone.
    if (type == PACKAGE_OTHER) {
        property.text("OtherPackageType", "Embedded Controller");
    }
}

// Sorts the location into a name, a caption prefix and a tag description. Where the location is
// missing or of another kind, the prefix stays empty and the tag description stays unset. Only a
// missing location puts the running number in the name, as in "UNKNOWN-3".
TRV_EthernetControllerLocation::Kind TRV_EthernetControllerLocation::kind() const {
    auto const place = location();
    if (!place) {
        return {"UNKNOWN-" + number()};
    }
    switch (physloc::kindOf(*place)) {
        case physloc::PCI_SLOT:
            return {"PCISLOT", "Ethernet Controller in ", LOCATION_OF_CONTROLLER};
        case physloc::EMBEDDED:
            return {"EMBEDDED ETHERNET", "", 18};
        default:
            return {"UNKNOWN PHYSICAL LOCATION"};
    }
}

void TRV_EthernetControllerLocation::keys(KeyWriter& key) {
    // The name alone doesn't tell two controllers apart when both sit in slots, as each is called
    // "PCISLOT"; the physical position has to do that. Its fallback holds the running number for
    // the same reason.
    key.text("Name", kind().name)
        .text("PhysicalPosition", ask(_adapter, &Adapter::getPhysLocStr).value_or("unknown-" + number()));
}

void TRV_EthernetControllerLocation::properties(PropertyWriter& property) {
    Kind const own = kind();
    // The null location stands in for a missing one, so that the tag and the lists below can still
    // be requested.
    physloc_t const place = location().value_or(BMC_physloc_NULL);
    std::string const tag = TRVPhysloc::physlocToHWLocation(place);
    // The product text comes from the last port, whereas the controller takes its link type from
    // the first. An adapter without ports leaves the text after the colon empty.
    auto const product = _adapter._ports.empty()
                             ? std::nullopt
                             : ask(_adapter._ports.back(), &EthernetPort::getPortPciProductStr);
    auto const lists = getLocationLists(_logger, place, LOCATION_LISTS_INDEXED, LOCATION_LISTS_INDEXED_LOWER);

    property.uint16("ElementLocationTagDesc", own.tagDescription)
        .text({"Caption", "Description"}, own.prefix + tag)
        .text("ElementLocationTag", tag)
        .text("ElementName", portCount() + " port controller: " + product.value_or(""))
        .uint16s("LocationInfoDesc", lists.codes)
        .texts("LocationInformation", lists.texts)
        .keys();
}

// The id contains the class name as well as the number, so driver 2 and firmware 2 of the same
// adapter get different InstanceIDs.
void AdapterSoftware::keys(KeyWriter& key) {
    key.text("InstanceID", id());
}

// The two lists are read by position: the model answers the software family, the category answers
// the software category. Keep their order and length equal. A missing or empty model becomes
// "QZT:Unknown".
void AdapterSoftware::writeIdentityInfo(PropertyWriter& property, char const* category) const {
    auto const model = unlessEmpty(ask(_adapter, &Adapter::getModel).value_or(""));
    property.texts("IdentityInfoType", {"CIM:SoftwareFamily", "QZT:SoftwareCategory"})
        .texts("IdentityInfoValue", {"QZT:" + model.value_or("Unknown"), category});
}

void TRV_EthernetPortControllerSoftwareIdentity::properties(PropertyWriter& property) {
    std::string const title = "Ethernet Port Controller Driver";

    property.text({"Caption", "ElementName"}, title)
        .texts("ClassificationDescriptions", {title})
        .uint16s("Classifications", {CLASSIFICATION_DRIVER})
        .text("Name", ask(_adapter, &Adapter::getDriverName));
    // Without a model there is no Description, rather than one that starts with a blank.
    if (auto const model = ask(_adapter, &Adapter::getModel)) {
        property.text("Description", *model + " Device Driver");
    }
    property.keys()
        .text("Manufacturer", ask(_adapter, &Adapter::getManufacturer))
        .text("VersionString", ask(_adapter, &Adapter::getDriverVersion));
    writeIdentityInfo(property, "Network");
}

void TRV_EthernetPortControllerFirmwareIdentity::properties(PropertyWriter& property) {
    std::string const title = "Ethernet Port Controller Firmware";
    // Sized by the longest result, two ids of eight hex digits with a colon, and sizeof counts the
    // closing null too. The ids are printed without leading zeros, so 0x12 and 0xab give "12:ab";
    // missing ids give "0:0".
    char pciIds[sizeof "ffffffff:ffffffff"];
    std::snprintf(pciIds, sizeof pciIds, "%x:%x", ask(_adapter, &Adapter::getVendorId).value_or(0),
                  ask(_adapter, &Adapter::getDeviceId).value_or(0));

    property.text("Caption", title)
        .texts("ClassificationDescriptions", {title})
        .uint16s("Classifications", {CLASSIFICATION_FIRMWARE});
    if (auto const model = ask(_adapter, &Adapter::getModel)) {
        property.text({"Name", "Description"}, title + " details for " + *model);
    }
    property.keys().text("ElementName", pciIds).texts("TargetTypes", {""});
    writeIdentityInfo(property, "NIC");
    property.text("Manufacturer", ask(_adapter, &Adapter::getManufacturer))
        .text("VersionString", ask(_adapter, &Adapter::getFirmwareVersion));
}

}  // namespace TRV
