#include "elements/Enclosures.h"

#include <optional>

#include "ProviderFramework/util/CimValues.h"

namespace TRV {

namespace {

// Kinds of location, in ElementLocationTagDesc and LocationInfoDesc.
constexpr uint16_t LOCATION_PORT = 13;
constexpr uint16_t LOCATION_OF_CAGE = 22;

std::string_view orNotAvailable(std::string const& text) {
    return text.empty() ? std::string_view(NOT_AVAILABLE) : text;
}

/// "Port: 1I Box: 1"
std::string placeOf(KavrelEnclosure const& enclosure) {
    constexpr int32_t NO_BAY = -1;
    return pathsToUserStr(enclosure.getPaths(), NO_BAY);
}

struct Attachment {
    uint16_t code;
    char const* name;
};

/// The letters of the ports tell; one internal port is enough.
Attachment attachmentOf(KavrelEnclosure const& enclosure) {
    std::string const ports = pathsToPortStr(enclosure.getPaths());
    if (ports.find('I') != std::string::npos) {
        return {1, "Internal"};
    }
    if (ports.find_first_of("EX") != std::string::npos) {
        return {2, "External"};
    }
    return {0, "Unknown"};
}

uint16_t healthOf(EnclosureStatusTypeEnum status) {
    switch (status) {
        case EnclosureStatusTypeEnum::OK:
            return HEALTH_OK;
        case EnclosureStatusTypeEnum::Degraded:
            return HEALTH_DEGRADED;
        case EnclosureStatusTypeEnum::Error:
            return HEALTH_MAJOR_FAILURE;
        default:
            return HEALTH_UNKNOWN;
    }
}

std::optional<char const*> duplexText(CageDuplexLocationTypeEnum location) {
    switch (location) {
        case CageDuplexLocationTypeEnum::None:
            return "Non Duplex";
        case CageDuplexLocationTypeEnum::Top:
            return "Duplex Top";
        case CageDuplexLocationTypeEnum::Bottom:
            return "Duplex Bottom";
        default:
            return std::nullopt;
    }
}

}  // namespace

void TRV_KQStorageEnclosure::keys(KeyWriter& key) {
    key.creationClass().text("Tag", enclosureKey());
}

void TRV_KQStorageEnclosure::properties(PropertyWriter& property) {
    auto const enclosure = lastEnclosure();
    property.keys()
        .text("SerialNumber", orNotAvailable(enclosure->getSerialNumber()))
        .text({"ElementName", "Name"}, placeOf(*enclosure))
        .text("Manufacturer", orNotAvailable(enclosure->getManufacturer()))
        .text("Model", orNotAvailable(enclosure->getModel()));
    describePackage(property, "Kavrel Enclosure Physical Package")
        .uint16("RemovalConditions", REMOVAL_NOT_APPLICABLE)
        .uint16("Location", attachmentOf(*enclosure).code);
}

void TRV_KQStorageEnclosureLocation::keys(KeyWriter& key) {
    key.text("Name", className()).text("PhysicalPosition", enclosureKey());
}

void TRV_KQStorageEnclosureLocation::properties(PropertyWriter& property) {
    auto const enclosure = lastEnclosure();
    property.keys()
        .text({"Caption", "Description", "ElementName"}, placeOf(*enclosure))
        .text("ElementLocationTag", attachmentOf(*enclosure).name)
        .uint16("ElementLocationTagDesc", LOCATION_OF_ENCLOSURE);
}

void TRV_KQStorageEnclosureProcessor::keys(KeyWriter& key) {
    key.creationClass().text("Name", enclosureKey());
}

void TRV_KQStorageEnclosureProcessor::properties(PropertyWriter& property) {
    auto const enclosure = lastEnclosure();
    property.keys()
        .text("NameFormat", "Other")
        .text("ElementName", placeOf(*enclosure))
        .texts("IdentifyingDescriptions", {"Other Vendor Specific Name"})
        .texts("OtherIdentifyingInfo",
               {pathsToPortStr(enclosure->getPaths()) + ":" + std::to_string(enclosure->getBoxNumber())})
        .uint16("HealthState", healthOf(enclosure->getOverallStatus()))
        .uint16s("OperationalStatus", {static_cast<uint16_t>(enclosure->getOverallStatus()),
                                       static_cast<uint16_t>(enclosure->getFanStatus()),
                                       static_cast<uint16_t>(enclosure->getPowerSupplyStatus()),
                                       static_cast<uint16_t>(enclosure->getTempSensorStatus())})
        .enabledDefaultAndState()
        .uint16s("Dedicated", {DEDICATED_OTHER})
        .texts("OtherDedicatedDescriptions", {"VAD"});
}

void TRV_KQDriveCage::keys(KeyWriter& key) {
    key.creationClass().text("Tag", classId(enclosureKey()));
}

void TRV_KQDriveCage::properties(PropertyWriter& property) {
    auto const enclosure = lastEnclosure();
    property.keys()
        .text({"SerialNumber", "Name"}, orNotAvailable(enclosure->getSerialNumber()))
        .text("ElementName", "Port: " + pathsToPortStr(enclosure->getPaths()))
        .text("Manufacturer", unlessEmpty(enclosure->getManufacturer()))
        .text("Model", unlessEmpty(enclosure->getModel()));
    describePackage(property, "Kavrel Drive Cage")
        .uint16("RemovalConditions", REMOVAL_NOT_APPLICABLE)
        .uint16("BackplaneSpeed", enclosure->getBackplaneSpeed())
        .uint32("DriveBays", enclosure->getDriveBays())
        .uint16("DuplexLocation", enclosure->getDuplexLocation());
}

void TRV_KQDriveCageLocation::keys(KeyWriter& key) {
    key.text("Name", className()).text("PhysicalPosition", enclosureKey());
}

void TRV_KQDriveCageLocation::properties(PropertyWriter& property) {
    auto const enclosure = lastEnclosure();
    // The ports as of this object's making.
    std::vector<std::string> ports;
    for (KavrelPhysicalPath const& path : getPaths()) {
        ports.push_back(path.getPort());
    }
    property.keys()
        .text({"Caption", "Description", "ElementName"}, "Drive Cage")
        .text("ElementLocationTag", duplexText(enclosure->getDuplexLocation()))
        .uint16("ElementLocationTagDesc", LOCATION_OF_CAGE)
        .texts("LocationInformation", ports)
        .uint16s("LocationInfoDesc", std::vector<uint16_t>(ports.size(), LOCATION_PORT));
}

}  // namespace TRV
