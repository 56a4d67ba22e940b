/*
 * Describes a storage enclosure through its drive cage, firmware, enclosure, processor and
 * location. Each instance reads the box record when asked and translates its codes through small
 * tables, with a fallback for codes that aren't listed. Several keys use the same boxKey(), so the
 * class name has to tell those instances apart. The processor carries the health of the box: its
 * general condition followed by the states of fans, power and temperature.
 */
#include "elements/Enclosures.h"

#include "ProviderFramework/util/CimValues.h"

namespace TRV {

namespace {

// The maker's own values of OperationalStatus.
constexpr uint16_t FAN_UNKNOWN = 32768;
// Fans, power and temperature use separate ranges, 32768 to 32771, 32772 to 32775 and 32776 to
// 32779, so a value shows by itself which part it is about. New values mustn't overlap them.
constexpr std::pair<SasFanStatus, uint16_t> FAN_STATUSES[] = {
    {SasFanStatus::Ok, 32769}, {SasFanStatus::Degraded, 32770}, {SasFanStatus::Failed, 32771}};
constexpr uint16_t POWER_UNKNOWN = 32772;
// This table and the one for temperature share an enum but not the same entries: NotInstalled is
// listed just here, and Failed just there. A state without an entry gives the unknown value of its
// part.
constexpr std::pair<SasBoxPartStatus, uint16_t> POWER_STATUSES[] = {{SasBoxPartStatus::NotInstalled, 32773},
                                                                    {SasBoxPartStatus::Ok, 32774},
                                                                    {SasBoxPartStatus::Degraded, 32775}};
constexpr uint16_t TEMPERATURE_UNKNOWN = 32776;
constexpr std::pair<SasBoxPartStatus, uint16_t> TEMPERATURE_STATUSES[] = {
    {SasBoxPartStatus::Ok, 32777}, {SasBoxPartStatus::Degraded, 32778}, {SasBoxPartStatus::Failed, 32779}};

}  // namespace

void TRV_SASDriveCage::keys(KeyWriter& key) {
    key.creationClass().text("Tag", boxKey());
}

void TRV_SASDriveCage::properties(PropertyWriter& property) {
    // Code 1 gives a real 0, while an unlisted code gives nullopt, so the two cases stay distinct.
    constexpr std::pair<uint8_t, std::optional<uint16_t>> BACKPLANE_SPEEDS[] = {{1, 0}, {2, 2}, {3, 3}};
    // Codes 3 and 4 become 1 and 2; any other becomes 0.
    constexpr std::pair<uint8_t, uint16_t> DUPLEX_LOCATIONS[] = {{3, 1}, {4, 2}};
    property.text("ElementName", _box.locationText)
        .text("Name", _box.serialNumber)
        .keys({"CreationClassName"});
    // The keys are placed in two steps, CreationClassName before the make and Tag after it.
    describeMake(property, _box.vendorId, _box.productId)
        .keys({"Tag"})
        .text("SerialNumber", _box.serialNumber)
        .text("Version", NOT_AVAILABLE)
        .uint16("RemovalConditions", REMOVAL_NOT_APPLICABLE)
        .uint16("BackplaneSpeed", lookUp(BACKPLANE_SPEEDS, _box.backplaneSpeedCode, std::nullopt))
        .uint32("DriveBays", _box.driveBays)
        .uint16("DuplexLocation", lookUp(DUPLEX_LOCATIONS, _box.duplexCode, 0));
}

void TRV_SASEnclosureFirmware::keys(KeyWriter& key) {
    // The serial number stands alone here, without a class name or boxKey().
    key.text("InstanceID", _box.serialNumber);
}

void TRV_SASEnclosureFirmware::properties(PropertyWriter& property) {
    // Without a product ID this writes no ElementName and no identity, yet the firmware is still
    // described below.
    identifyDeviceFirmware(property, _box.productId);
    describeFirmware(property, "Storage Enclosure Firmware")
        .keys()
        .text("Manufacturer", _box.vendorId)
        .version(unlessEmpty<std::string_view>(_box.firmwareRevision));
}

void TRV_SASStorageEnclosure::keys(KeyWriter& key) {
    // The drive cage has the same Tag, and CreationClassName keeps the two keys apart.
    key.creationClass().text("Tag", boxKey());
}

void TRV_SASStorageEnclosure::properties(PropertyWriter& property) {
    property.text({"ElementName", "Name"}, _box.locationText).keys({"CreationClassName"});
    describeMake(property, _box.vendorId, _box.productId)
        .text("SerialNumber", _box.serialNumber)
        .keys({"Tag"})
        .text("Version", NOT_AVAILABLE)
        .uint16("RemovalConditions", REMOVAL_NOT_APPLICABLE)
        .uint16("Location", placementOf(_box.placementCode));
}

void TRV_SASStorageEnclosureProcessor::keys(KeyWriter& key) {
    key.creationClass().text("Name", boxKey());
}

void TRV_SASStorageEnclosureProcessor::properties(PropertyWriter& property) {
    // OperationalStatus has exactly four values in a fixed order: condition, fans, power,
    // temperature. A healthy box gives OPSTATUS_OK, 32769, 32774 and 32777. OtherIdentifyingInfo
    // joins vendor and serial number, as in "ABC:123", and the entry at the same index of
    // IdentifyingDescriptions says what kind of name that is.
    property.text("ElementName", _box.locationText)
        .uint16s("OperationalStatus",
                 {static_cast<uint16_t>(statusOf(_box.condition)),
                  lookUp(FAN_STATUSES, _box.fanStatus, FAN_UNKNOWN),
                  lookUp(POWER_STATUSES, _box.powerStatus, POWER_UNKNOWN),
                  lookUp(TEMPERATURE_STATUSES, _box.temperatureStatus, TEMPERATURE_UNKNOWN)})
        .enabledDefaultAndState()
        .keys()
        .text("NameFormat", "other")
        .uint16s("Dedicated", {DEDICATED_OTHER})
        .texts("IdentifyingDescriptions", {VENDOR_SPECIFIC_NAME})
        .texts("OtherDedicatedDescriptions", {"VAD"})
        .texts("OtherIdentifyingInfo", {std::string(_box.vendorId) + ":" + _box.serialNumber});
}

void TRV_SASStorageEnclosureLocation::keys(KeyWriter& key) {
    SasLocation const location = parseSasBoxLocation(_box);
    // Port "1E" and box "2" give "Port:1E-Box:2", the same form that a drive's position has before
    // its bay.
    key.text("Name", boxKey()).text("PhysicalPosition", "Port:" + location.port + "-Box:" + location.box);
}

void TRV_SASStorageEnclosureLocation::properties(PropertyWriter& property) {
    // The location tag needs words, so this table stands beside placementOf(), which gives numbers
    // for the same codes.
    constexpr std::pair<SasPlacement, char const*> PLACEMENTS[] = {{SasPlacement::Internal, "Internal"},
                                                                   {SasPlacement::External, "External"}};
    property.text({"ElementName", "Caption", "Description"}, _box.locationText)
        .keys()
        .text("ElementLocationTag", lookUp(PLACEMENTS, _box.placementCode, "Unknown"))
        .uint16("ElementLocationTagDesc", LOCATION_OF_ENCLOSURE);
}

}  // namespace TRV
