/*
 * Describes a physical drive through four instances: the drive itself, its firmware, its package
 * and its location. All of them read the drive's record when asked, and the helpers at the top
 * turn the library's codes into CIM numbers and texts. Vendor and model come from
 * splitSasDiskModel(), and port, box, bay or device from parseSasDiskLocation(); both are called
 * anew each time, since the record may by then describe a replacement drive.
 */
#include "elements/Disks.h"

#include "ProviderFramework/util/CimValues.h"

namespace TRV {

namespace {

// Wear and carrier problems give two values, a standard status and then the maker's own number
// that tells the cause. They are handled here because statusOf() doesn't consider them; every
// other status gives the single value from there.
std::vector<uint16_t> statusesOf(SasDriveStatus status) {
    constexpr uint16_t VENDOR_WEAR_OUT = 32774;
    constexpr uint16_t VENDOR_NOT_AUTHENTICATED = 32775;
    switch (status) {
        case SasDriveStatus::WearOut:
            return {OPSTATUS_PREDICTED_FAILURE, VENDOR_WEAR_OUT};
        case SasDriveStatus::NotAuthenticated:
            return {OPSTATUS_DEGRADED, VENDOR_NOT_AUTHENTICATED};
        default:
            return {static_cast<uint16_t>(statusOf(status))};
    }
}

// A usage that isn't listed is written as 0 by the lookup in properties().
constexpr std::pair<SasDriveUsage, uint16_t> CONFIGURATIONS[] = {
    {SasDriveUsage::Member, 2}, {SasDriveUsage::Spare, 3}, {SasDriveUsage::Unassigned, 4}};

// Code and name are kept together so that one lookup yields both, and DriveInterface can't
// disagree with Description.
struct Interface {
    uint16_t code;
    char const* name;
};
constexpr std::pair<SasInterface, Interface> INTERFACES[] = {{SasInterface::Sas, {3, "SAS"}},
                                                             {SasInterface::Sata, {2, "SATA"}}};

// Other speed codes have no entry and give nullopt, so no false number of revolutions is written
// for them.
constexpr std::pair<SasDriveSpeed, std::optional<uint32_t>> SPEEDS[] = {
    {SasDriveSpeed::Rpm7200, 7200}, {SasDriveSpeed::Rpm10000, 10000}, {SasDriveSpeed::Rpm15000, 15000}};

// Port "1I", box "1" and bay "4" give "Port:1I-Box:1-bay:4". Outside a bay, device "5" gives
// "Port:1I-Device:5", and an empty device gives "Port:1I-Location:unknown". The result is part of
// a key, so a change of the wording changes the identity of the location.
std::string positionOf(SasLocation const& location) {
    std::string const port = "Port:" + location.port;
    if (location.isInBay()) {
        return port + "-Box:" + location.box + "-bay:" + location.bay;
    }
    return port + (location.device.empty() ? "-Location:unknown" : "-Device:" + location.device);
}

}  // namespace

void TRV_SASDiskDrive::keys(KeyWriter& key) {
    scopedKeys(key, "DeviceID", getSasDiskSerialNumber(_drive));
}

void TRV_SASDiskDrive::properties(PropertyWriter& property) {
    property.text("ElementName", _drive.locationText).text("Name", _drive.sasAddressText);
    // The wear figures are written just for drives that the library reports as solid state; for
    // others the properties are left out, not set to zero. The casts take each counter as an
    // unsigned 32-bit number before it is widened, so none can exceed 4294967295.
    if (_drive.ssdInfoCode == SasSolidState::Yes) {
        property.uint64("SSDTotalPowerOnHours", static_cast<uint32_t>(_drive.ssdPowerOnHours))
            .uint64("SSDPercentageEnduranceUsed", static_cast<uint32_t>(_drive.ssdEnduranceUsedPercent))
            .uint64("SSDLifeRemaining", static_cast<uint32_t>(_drive.ssdLifeRemaining))
            .uint16("SSDWearStatus", _drive.ssdWearStatus);
    }
    // Without a carrier there is nothing to authenticate, and the property is left out.
    if (_drive.carrierAuthStatus != SasCarrierStatus::NoCarrier) {
        property.uint16("GlimDriveCarrierAuthStatus", _drive.carrierAuthStatus);
    }
    Interface const interface = lookUp(INTERFACES, _drive.interfaceCode, {0, "Unknown"});
    property.uint16s("OperationalStatus", statusesOf(_drive.status))
        .enabledDefaultAndState()
        .keys()
        .uint16("DriveConfiguration", lookUp(CONFIGURATIONS, _drive.usage, 0))
        .boolean("DriveHasMNPData", false)
        .uint16("DriveInterface", interface.code)
        .text("Description", interface.name)
        .uint16("DrivePlacement", placementOf(_drive.placementCode))
        .uint32("DriveRotationalSpeed", lookUp(SPEEDS, _drive.speedCode, std::nullopt))
        .uint32("NegotiatedDataWidth", 0)
        .uint64("NegotiatedSpeed", 0);
}

TRV_SASDiskDriveFirmware::TRV_SASDiskDriveFirmware(Logger const& logger, SasHbaRecord const& hba,
                                                   SasPhyDrvRecord const& drive)
    : SasPhyDrvElement(logger, "TRV_SASDiskDriveFirmware", hba, drive) {
    // Used for the log message alone; properties() splits the record again. The local keeps both
    // strings alive while the logger reads their c_str() pointers.
    SasDiskModel const make = splitSasDiskModel(drive);
    _logger.info("disk vendor %s model %s", make.vendor.c_str(), make.model.c_str());
}

void TRV_SASDiskDriveFirmware::keys(KeyWriter& key) {
    key.text("InstanceID", getSasDiskSerialNumber(_drive));
}

void TRV_SASDiskDriveFirmware::properties(PropertyWriter& property) {
    SasDiskModel const make = splitSasDiskModel(_drive);
    // This writes ElementName and the identity values, but nothing if the model is empty. The rest
    // of the description below is written either way.
    identifyDeviceFirmware(property, make.model);
    describeFirmware(property, "Disk Drive Firmware")
        .keys()
        .text("Manufacturer", unlessEmpty(make.vendor))
        .text("VersionString", unlessEmpty<std::string_view>(_drive.firmwareRevision))
        .boolean("IsEntity", false);
}

void TRV_SASDiskPhysicalPackage::keys(KeyWriter& key) {
    // The Tag is the record's serialNumber field itself, while the drive and its firmware use the
    // result of getSasDiskSerialNumber().
    key.creationClass().text("Tag", _drive.serialNumber);
}

void TRV_SASDiskPhysicalPackage::properties(PropertyWriter& property) {
    SasDiskModel const make = splitSasDiskModel(_drive);
    // Only on the maker's own adapters, which are those with named ports.
    bool const hotSwappable = _drive.packageCode == SasNaming::ByPort;
    property.text("ElementName", _drive.locationText)
        .text("Description", "SAS HBA Disk Drive Physical Package")
        .text("Name", _drive.locationText)
        .keys({"CreationClassName"})
        .text("Caption", _drive.locationText);
    // Both removal properties derive from the same flag, so they can't contradict each other.
    describeMake(property, make.vendor, make.model)
        .text({"SerialNumber", "Tag"}, _drive.serialNumber)
        .text("Version", NOT_AVAILABLE)
        .boolean("HotSwappable", hotSwappable)
        .uint16("RemovalConditions", hotSwappable ? REMOVABLE_WHEN_ON_OR_OFF : REMOVABLE_WHEN_OFF);
}

void TRV_SASDiskDriveLocation::keys(KeyWriter& key) {
    // Adapter 0 and drive index 5 give the Name "TRV_SASDiskDriveLocation-0-5".
    key.text("Name", numberedId({_drive.hbaIndex, _drive.driveIndex}))
        .text("PhysicalPosition", positionOf(parseSasDiskLocation(_drive)));
}

void TRV_SASDiskDriveLocation::properties(PropertyWriter& property) {
    constexpr uint16_t TAG_IS_DEVICE = 21;
    SasLocation const location = parseSasDiskLocation(_drive);
    property.text({"Caption", "Description", "ElementName"}, _drive.locationText).keys({"Name"});
    // The bay is tested before the device, as in positionOf(), so tag and PhysicalPosition name
    // the same place. With neither, both tag properties are left out.
    if (location.isInBay()) {
        property.text("ElementLocationTag", location.bay).uint16("ElementLocationTagDesc", LOCATION_BAY);
    } else if (!location.device.empty()) {
        property.text("ElementLocationTag", location.device).uint16("ElementLocationTagDesc", TAG_IS_DEVICE);
    }
    property.keys({"PhysicalPosition"});
}

}  // namespace TRV
