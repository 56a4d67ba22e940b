/*
 * Turns the enclosure data that each part holds into CIM keys and properties. Values are read
 * through ask(), whose result may be empty: an empty one leaves its property out, while keys and
 * combined texts use a substitute, so a blade that tells little still gets complete paths. The
 * parts share the caption and status of their base class, except that the firmware reports a fixed
 * status. The order of the chained calls is the order in which clients see the properties.
 */
#include "EnclosureParts.h"

#include "ProviderFramework/util/CimValues.h"
#include "ProviderFramework/util/HostName.h"
#include "ProviderFramework/util/TRVUtil.h"

namespace TRV {

namespace {

using Data = BladeMRADataObject;

constexpr char UNKNOWN[] = "Unknown";

}  // namespace

// The default suffix suits classes with a single object; a second object would get the same id.
std::string EnclosurePart::id(std::string const& suffix) const {
    return "QZT:" + std::string(className()) + ":" + suffix;
}

// The name North gives "Orvane Enclavo enclosure North"; without a name the text ends with no
// trailing space.
std::string EnclosurePart::enclosureCaption() const {
    auto const name = ask(_data, &Data::getEnclosureName);
    return "Orvane Enclavo enclosure" + (name ? " " + *name : "");
}

operationalStatus EnclosurePart::status() const {
    return ask(_data, &Data::getEnclosureOpStatus).value_or(OPSTATUS_UNKNOWN);
}

std::string EnclosurePart::statusDescription() const {
    return "Server Blade Enclosure and Tresselor status: " + opstatusToString(status());
}

// A key cannot be left out, so a missing DNS name becomes "Unknown".
void TRV_BladeEnclosureCS::keys(KeyWriter& key) {
    key.creationClass().text("Name", ask(_data, &Data::getEnclosureDNS).value_or(UNKNOWN));
}

void TRV_BladeEnclosureCS::properties(PropertyWriter& property) {
    // Both stay optional because they are used twice. As properties of their own they are left out
    // when missing, but in OtherIdentifyingInfo they become "Unknown", since its entries match
    // those of IdentifyingDescriptions by position.
    auto const productId = ask(_data, &Data::getEnclosureProdID);
    auto const serialNumber = ask(_data, &Data::getEnclosureSerial);
    std::string const model = ask(_data, &Data::getEnclosureModel).value_or(UNKNOWN);

    // keys() with a list writes only the named keys at that place, which lets CreationClassName
    // and Name stand apart; without a list, as in the other classes, it writes them all.
    property.text("EnclosureName", ask(_data, &Data::getEnclosureName))
        .text({"Caption", "Description", "ElementName"}, enclosureCaption())
        .operationalStatus({static_cast<uint16_t>(status())}, {statusDescription()})
        .uint16("HealthState", TRVUtil::opstatusToHealthState(status()))
        .enabledState()
        .keys({"CreationClassName"})
        .uint16s("Dedicated", {DEDICATED_OTHER})
        .texts("OtherDedicatedDescriptions", {"Modular"})
        .text("ProductID", productId)
        .text("SerialNumber", serialNumber)
        .texts("IdentifyingDescriptions", {"QZT:ProductID", "CIM:Model:SerialNumber"})
        .texts("OtherIdentifyingInfo",
               {productId.value_or(UNKNOWN), model + ":" + serialNumber.value_or(UNKNOWN)})
        .keys({"Name"})
        .text("NameFormat", "DNSName");
    if (auto const address = ask(_data, &Data::getEnclosureIP)) {
        property.text("ManagementIPAddress", address).text("ManagementURL", "https://" + *address);
    }
    property.text("RackName", ask(_data, &Data::getRackName)).text("RackUID", ask(_data, &Data::getRackUUID));
}

void TRV_BladeEnclosureFW::keys(KeyWriter& key) {
    key.text("InstanceID", id());
}

void TRV_BladeEnclosureFW::properties(PropertyWriter& property) {
    std::string const caption = "Server Blade Enclosure Firmware";

    // The status is fixed at OK and does not follow the enclosure: when that is degraded (3), this
    // stays 2.
    property.text("Caption", caption)
        .text("Description", "Orvane " + caption)
        .text("ElementName", "VQ")
        .text("Name", enclosureCaption())
        .operationalStatus({OPSTATUS_OK}, {caption + " status: " + opstatusToString(OPSTATUS_OK)})
        .uint16("HealthState", TRVUtil::opstatusToHealthState(OPSTATUS_OK))
        .keys()
        .text("Manufacturer", "Orvanetics")
        .texts("IdentityInfoValue", {"QZT:VQ"})
        .texts("IdentityInfoType", {"CIM:SoftwareFamily"})
        .uint16s("Classifications", {CLASSIFICATION_FIRMWARE})
        .texts("ClassificationDescriptions", {"Orvane " + caption})
        .version(ask(_data, &Data::getEnclosureFWVer));
}

void TRV_BladeEnclosureCollection::keys(KeyWriter& key) {
    key.text("InstanceID", id());
}

void TRV_BladeEnclosureCollection::properties(PropertyWriter& property) {
    constexpr char CAPTION[] = "Server Blade Enclosure Collection";

    // The group has a single member, so its list holds just that member's status and needs no
    // search for the worst.
    property.text("Description", "A collection of server blade enclosures with group aggregate status")
        .text("ElementName", CAPTION)
        .keys()
        .text("Caption", CAPTION)
        .uint16s("GroupOperationalStatus", {static_cast<uint16_t>(status())})
        .texts("GroupStatusDescriptions", {statusDescription()});
}

std::string TRV_BladeCSLocation::bay() const {
    return ask(_data, &Data::getBladeBay).value_or(UNKNOWN);
}

void TRV_BladeCSLocation::keys(KeyWriter& key) {
    // Bay 7 gives the Name "QZT:TRV_BladeCSLocation:7" and the position "7".
    key.text("Name", id(bay())).text("PhysicalPosition", bay());
}

void TRV_BladeCSLocation::properties(PropertyWriter& property) {
    constexpr uint16_t TAG_IS_HOST_NAME = 24;
    constexpr uint16_t INFORMATION_IS_BAY = 14;

    property.text({"Description", "ElementName", "Caption"}, "Blade Computer System Bay Location " + bay())
        .keys()
        .text("ElementLocationTag", HostName::get())
        .uint16("ElementLocationTagDesc", TAG_IS_HOST_NAME)
        .texts("LocationInformation", {bay()})
        .uint16s("LocationInfoDesc", {INFORMATION_IS_BAY});
}

}  // namespace TRV
