/*
 * Checks the values that the provider's classes show. One test compares whole instances made from
 * the sample, one changes the sample case by case and looks at the properties that react, and one
 * changes it after the start to tell kept values from those read anew. All go through the fixture,
 * which prepares the input and whose manager lists the instances. The expected texts depend on the
 * order in which the elements write their properties.
 */
#include "SasTest.h"

namespace TRV {

namespace {

using Classes = SasTest;

/// "Name=value" of all properties in their order, each followed by "|". A reference shows its class, and a
/// number that is no uint16 its width.
std::string dump(CmpiCpp::CmpiInstance const& instance) {
    // Keeps apart equal numbers of different types: DeltaReservation is 0u8 in a volume, while
    // DeltaReservationMax is a plain 0 in the capabilities. A further number type needs an entry
    // here, or it reads like a uint16. The map is not const because operator[] below could insert.
    std::map<CMPIType, char const*> widths = {{CMPI_uint8, "u8"}, {CMPI_uint32, "u32"}, {CMPI_uint64, "u64"}};
    std::string all;
    // Goes by index and not by name, so a property that is added, dropped or moved changes the
    // text.
    for (uint32_t i = 0; i < instance.getPropertyCount(); ++i) {
        auto const [name, value] = instance.getPropertyAt(i);
        // A reference is cut down to its class name, so the expected text of an association does
        // not depend on the keys of its ends.
        all += name.str() + "=" +
               (value.getType() == CMPI_ref ? value.as<CmpiCpp::CmpiObjectPath>().getClassName().str()
                                            : value.str()) +
               (widths.contains(value.getType()) ? widths[value.getType()] : "") + "|";
    }
    return all;
}

// Compares one full instance per class with the unchanged sample. Pieces that several classes
// share are put together from the strings below, so a change to a shared routine needs one edit
// here.
TEST_F(Classes, OfTheSample) {
    EXPECT_EQ(120u, checkAll());

    // Has no closing "|", unlike the other pieces, because the pools go on with a suffix such as
    // ":Storage Pool". Whoever uses it has to add the bar.
    std::string const name = "ElementName=Orvane SH80 SAS HBA in Slot 2";
    // Comes right before the keys in most of the classes that have it, and for a volume before
    // DataRedundancy and the rest as well.
    std::string const enabled = "EnabledDefault=2|EnabledState=5|RequestedState=12|";
    // The part of the key that points to the array system. It follows the element's own
    // CreationClassName and its DeviceID or Name.
    std::string const scope = "SystemCreationClassName=TRV_SASArraySystem|SystemName=SH8X00452|";
    // A piece of its own because its place differs: the adapter's firmware has it before
    // IdentityInfoValue, the firmware of drives and enclosures after it.
    std::string const identity = "IdentityInfoType={CIM:SoftwareFamily, QZT:SoftwareCategory}|";
    // Closes both system classes. The serial number is the same in each, although one keeps a copy
    // and the other reads the record.
    std::string const serial =
        "IdentifyingDescriptions={Other Vendor Specific Name}|OtherIdentifyingInfo={SH8X00452}|";
    // One text fills four properties in the firmware of the adapter, of a drive and of an
    // enclosure; only that text differs between them.
    auto const firmware = [](std::string const& of) {
        return "Name=" + of + "|Caption=" + of + "|Description=" + of + "|ClassificationDescriptions={" + of +
               "}|Classifications={10}|";
    };
    // The last instance of each class: of the drives, that is the solid-state one.
    std::map<std::string, std::string> const classes = {
        {"ArraySystem",
         name + "|OperationalStatus={2}|" + enabled +
             "CreationClassName=TRV_SASArraySystem|Name=SH8X00452|NameFormat=Other|Dedicated={3, 15}|" +
             serial},
        {"ArrayController",
         name + "|OperationalStatus={2}|" + enabled +
             "CreationClassName=TRV_SASArrayController|Name=SH8X00452|NameFormat=Other|Dedicated={0}|" +
             serial},
        {"PortController", name + "|" + enabled +
                               "CreationClassName=TRV_SASPortController|DeviceID=SH8X00452|" + scope +
                               "ControllerType=1|OtherControllerType=SAS/SATA|"},
        {"DAPort", name + "|OperationalStatus={2}|" + enabled +
                       "CreationClassName=TRV_SASDAPort|DeviceID=SH8X00452|" + scope +
                       "UsageRestriction=2|PortType=82|"},
        {"SCSIProtocolEndpoint", name + "|" + enabled +
                                     "CreationClassName=TRV_SASSCSIProtocolEndpoint|Name=SH8X00452|" + scope +
                                     "ProtocolIFType=0|ConnectionType=1|OtherConnectionType=PCI|Role=4|"},
        {"SCSIProtocolController", name + "|OperationalStatus={2}|" + enabled +
                                       "CreationClassName=TRV_SASSCSIProtocolController|DeviceID=SH8X00452|" +
                                       scope + "MaxUnitsControlled=2u32|"},
        {"Firmware", "ElementName=Orvane SH80 SAS HBA|" + identity +
                         "IdentityInfoValue={QZT:Orvane SH80 SAS HBA, Storage "
                         "Controller}|TargetTypes={Orvane SH80 SAS HBA}|" +
                         firmware("HBA Firmware") +
                         "InstanceID=QZT:TRV_SASFirmware-SH8X00452|Manufacturer=Orvane|VersionString=1.23.4."
                         "0|IsEntity=false|"},
        {"Product",
         name +
             "|IdentifyingNumber=TRV_SASProduct-0|Name=Orvane SH80 SAS HBA|Vendor=Orvane|Version=1.23.4.0|"},
        {"PhysicalPackage",
         name +
             "|Description=Host Based RAID "
             "Controller|Name=SH8X00452|CreationClassName=TRV_SASPhysicalPackage|Manufacturer=Orvane|Model="
             "Orvane SH80 SAS HBA|PartNumber=N/A|SerialNumber=SH8X00452|Tag=SH8X00452|RemovalConditions=2|"},
        {"ArraySystemLocation",
         "Caption=Orvane SH80 SAS HBA in Slot 2|" + name +
             "|Description=Orvane SH80 SAS HBA in Slot "
             "2|Name=PCISLOT-2|PhysicalPosition=2|ElementLocationTag=2|ElementLocationTagDesc=23|"
             "LocationInformation={2}|LocationInfoDesc={3}|"},
        {"StorageVolume",
         "ElementName=Logical Volume 1 (RAID 1)|Name=Orvane SH80 SAS HBA SH8X00452 Logical Volume 1|" +
             enabled + "CreationClassName=TRV_SASStorageVolume|DeviceID=StorageVolume:1|" + scope +
             "DataRedundancy=2|DeltaReservation=0u8|ExtentStatus={2}|IsBasedOnUnderlyingRedundancy=false|"
             "NoSinglePointOfFailure=true|PackageRedundancy=1|Primordial=false|NameFormat=7|Deleteable=false|"
             "FaultTolerance=2|OperationalStatus={2}|OSName=/dev/"
             "sg0|BlockSize=512u64|NumberOfBlocks=285474816u64|ConsumableBlocks=285474816u64|"},
        {"StorageSetting",
         "ElementName=RAID "
         "1|InstanceID=HBA:SH8X00452-StorageVolume:1|ChangeableType=0|DataRedundancyGoal=2|DataRedundancyMax="
         "2|DataRedundancyMin=2|DeltaReservationGoal=0u8|DeltaReservationMax=0u8|DeltaReservationMin=0u8|"
         "NoSinglePointOfFailure=true|PackageRedundancyGoal=1|PackageRedundancyMax=1|PackageRedundancyMin="
         "1|"},
        {"StorageExtent", "ElementName=Port 1I Box 1 Bay 2|Name=F4000B19|OperationalStatus={2}|" + enabled +
                              "CreationClassName=TRV_SASStorageExtent|DeviceID=F4000B19|" + scope +
                              "BlockSize=512u64|ConsumableBlocks=781422768u64|NumberOfBlocks=781422768u64|"
                              "ExtentStatus={2}|OsName=/dev/sg3|"},
        // Three drives of 140,014 megabytes; one of 2,861,588 and one of 381,554.
        {"PrimordialPool", name + ":Primordial "
                                  "Pool|InstanceID=TRV_SASPrimordialPool-0|PoolID=SH8X00452|"
                                  "RemainingManagedSpace=0u64|TotalManagedSpace=440445960192u64|"},
        {"PrimordialPoolNoRaid", name +
                                     ":Primordial Pool(No "
                                     "Raid)|InstanceID=TRV_SASPrimordialPoolNoRaid-0|PoolID=SH8X00452:NORAID|"
                                     "RemainingManagedSpace=0u64|TotalManagedSpace=3400680865792u64|"},
        {"StoragePool", name + ":Storage "
                               "Pool|InstanceID=TRV_SASStoragePool-0|PoolID=SH8X00452:1|Primordial=false|"
                               "RemainingManagedSpace=0u64|TotalManagedSpace=440445960192u64|"},
        {"StorageCapabilities",
         name + "|InstanceID=TRV_SASStorageCapabilities-StoragePool-0|DeltaReservationDefault=0|"
                "DeltaReservationMax=0|DeltaReservationMin=0|ElementType=5|PackageRedundancyMin=0|"
                "DataRedundancyDefault=2|DataRedundancyMax=2|DataRedundancyMin=1|NoSinglePointOfFailure=true|"
                "NoSinglePointOfFailureDefault=true|PackageRedundancyDefault=2|PackageRedundancyMax=2|"},
        {"DiskDrive",
         "ElementName=Port 1I Box 1 Bay "
         "2|Name=5007ED9000E00001|SSDTotalPowerOnHours=5200u64|SSDPercentageEnduranceUsed=1250u64|"
         "SSDLifeRemaining=36400u64|SSDWearStatus=2|OperationalStatus={2}|" +
             enabled + "CreationClassName=TRV_SASDiskDrive|DeviceID=F4000B19|" + scope +
             "DriveConfiguration=4|DriveHasMNPData=false|DriveInterface=2|Description=SATA|DrivePlacement=1|"
             "NegotiatedDataWidth=0u32|NegotiatedSpeed=0u64|"},
        {"DiskDriveFirmware",
         "ElementName=OF400           |IdentityInfoValue={QZT:OF400           , Storage Device}|" + identity +
             firmware("Disk Drive Firmware") +
             "InstanceID=F4000B19|Manufacturer=ATA|VersionString=OC05|IsEntity=false|"},
        {"DiskPhysicalPackage",
         "ElementName=Port 1I Box 1 Bay 2|Description=SAS HBA Disk Drive Physical Package|Name=Port 1I Box 1 "
         "Bay 2|CreationClassName=TRV_SASDiskPhysicalPackage|Caption=Port 1I Box 1 Bay "
         "2|Manufacturer=ATA|Model=OF400           "
         "|PartNumber=N/A|SerialNumber=F4000B19|Tag=F4000B19|Version=N/"
         "A|HotSwappable=true|RemovalConditions=4|"},
        {"DiskDriveLocation",
         "Caption=Port 1I Box 1 Bay 2|Description=Port 1I Box 1 Bay 2|ElementName=Port 1I Box 1 Bay "
         "2|Name=TRV_SASDiskDriveLocation-0-6|ElementLocationTag=2|ElementLocationTagDesc=20|"
         "PhysicalPosition=Port:1I-Box:1-bay:2|"},
        {"DriveCage",
         "ElementName=Port 1I Box "
         "1|Name=SHELF0214|CreationClassName=TRV_SASDriveCage|Manufacturer=Orvane|Model=Disk Shelf "
         "4|PartNumber=N/A|Tag=TRV_SASDriveCage-0-1|SerialNumber=SHELF0214|Version=N/"
         "A|RemovalConditions=2|BackplaneSpeed=0|DriveBays=4u32|DuplexLocation=0|"},
        {"EnclosureFirmware",
         "ElementName=Disk Shelf 4|IdentityInfoValue={QZT:Disk Shelf 4, Storage Device}|" + identity +
             firmware("Storage Enclosure Firmware") +
             "InstanceID=SHELF0214|Manufacturer=Orvane|VersionString=2.08|MajorVersion=2|MinorVersion=8|"},
        {"StorageEnclosure",
         "ElementName=Port 1I Box 1|Name=Port 1I Box "
         "1|CreationClassName=TRV_SASStorageEnclosure|Manufacturer=Orvane|Model=Disk Shelf "
         "4|PartNumber=N/A|SerialNumber=SHELF0214|Tag=TRV_SASStorageEnclosure-0-1|Version=N/"
         "A|RemovalConditions=2|Location=0|"},
        {"StorageEnclosureProcessor",
         "ElementName=Port 1I Box 1|OperationalStatus={2, 32769, 32774, 32777}|" + enabled +
             "CreationClassName=TRV_SASStorageEnclosureProcessor|Name=TRV_SASStorageEnclosureProcessor-0-1|"
             "NameFormat=other|Dedicated={2}|IdentifyingDescriptions={Other Vendor Specific "
             "Name}|OtherDedicatedDescriptions={VAD}|OtherIdentifyingInfo={Orvane:SHELF0214}|"},
        {"StorageEnclosureLocation",
         "ElementName=Port 1I Box 1|Caption=Port 1I Box 1|Description=Port 1I Box "
         "1|Name=TRV_SASStorageEnclosureLocation-0-1|PhysicalPosition=Port:1I-Box:1|ElementLocationTag="
         "Unknown|ElementLocationTagDesc=19|"},
        {"StorageRedundancySet",
         "ElementName=Storage Redundancy "
         "Set|InstanceID=TRV_SASStorageRedundancySet-0-1|LoadBalanceAlgorithm=2|MaxNumberSupported=0u32|"
         "MinNumberSupported=0u32|RedundancyStatus=2|TypeOfSet={5}|"},
        {"StorageSpecificCollection",
         "Caption=SAS HBA Consolidated Status|Description=A consolidated OperationalStatus for all "
         "OrvaneSAS_ArraySystem instances|ElementName=SAS HBA Consolidated "
         "Status|InstanceID=TRV_SASStorageSpecificCollection-1|GroupOperationalStatus={2}|"
         "GroupStatusDescriptions={SAS HBA controllers and the attached storage are operating properly.}|"},

        // The associations that say more than their ends, or have roles of their own.
        {"FirmwareArraySystem",
         "Antecedent=TRV_SASFirmware|Dependent=TRV_SASArraySystem|ElementSoftwareStatus={2, 6}|"},
        {"SCSIProtocolControllerStorageVolume",
         "Antecedent=TRV_SASSCSIProtocolController|Dependent=TRV_SASStorageVolume|DeviceNumber=1|"
         "DeviceAccess=2|"},
        {"StoragePoolStorageVolume",
         "Antecedent=TRV_SASStoragePool|Dependent=TRV_SASStorageVolume|SpaceConsumed=146163105792u64|"},
        {"PrimordialPoolStoragePool",
         "Antecedent=TRV_SASPrimordialPool|Dependent=TRV_SASStoragePool|SpaceConsumed=440445960192u64|"},
        {"StorageVolumeStorageSetting",
         "ManagedElement=TRV_SASStorageVolume|SettingData=TRV_SASStorageSetting|IsCurrent=1|IsDefault=1|"},
        {"ArraySystemPortController", "SameElement=TRV_SASArraySystem|SystemElement=TRV_SASPortController|"},
        {"ArraySystemFirmware", "InstalledSoftware=TRV_SASFirmware|System=TRV_SASArraySystem|"},
        {"StorageEnclosureEnclosureLocation",
         "PhysicalLocation=TRV_SASStorageEnclosureLocation|Element=TRV_SASStorageEnclosure|"},
        {"StorageRedundancySetStorageExtent",
         "Collection=TRV_SASStorageRedundancySet|Member=TRV_SASStorageExtent|"},
        {"StorageSpecificCollectionArraySystem",
         "Member=TRV_SASArraySystem|Collection=TRV_SASStorageSpecificCollection|"},
        {"StorageGroupHostedCollection",
         "Antecedent=TRV_ComputerSystem|Dependent=TRV_SASStorageSpecificCollection|"},
    };
    // The names lack the TRV_SAS prefix, which is added for the query. They come in sorted order,
    // not as written above, and a name entered twice would silently keep only its first text.
    for (auto const& [className, expected] : classes) {
        auto const instances = manager.enumInstances(NAMESPACE, "TRV_SAS" + className);
        // An assertion and not an expectation, because back() on an empty list is undefined. It
        // ends the test at the first class without instances, whereas a wrong text below lets the
        // loop go on.
        ASSERT_FALSE(instances.empty()) << className;
        EXPECT_EQ(expected, dump(instances.back()));
    }
    // Each pool must point to the capabilities of its own kind. The pieces around the name matter:
    // "-PrimordialPool-0" is not found in an id that ends in "-PrimordialPoolNoRaid-0", so a
    // mix-up of the two is caught.
    for (std::string const pool : {"PrimordialPool", "PrimordialPoolNoRaid", "StoragePool"}) {
        EXPECT_THAT(text(only("TRV_SAS" + pool + "StorageCapabilities"), "Capabilities"),
                    testing::HasSubstr("-" + pool + "-0"));
    }
}

// Covers the values that depend on the input. Each case changes the sample, picks one instance and
// compares a few of its properties, joined by "|". A property that is not there reads "absent",
// which differs from an empty text.
TEST_F(Classes, PropertiesThatBranch) {
    // Says where to look: a class without its TRV_SAS prefix, the properties to read and, if the
    // first instance is not the right one, a key to find another.
    struct Shown {
        char const* className;
        // Their order is the order of the values in the expected text.
        std::vector<char const*> properties;
        /// The first instance that has this key, or else the first of all.
        char const* key = nullptr;
        // Read only when key is set, so the two must be given together.
        char const* value = nullptr;
    };
    // Used for the RAID levels. Level 10 gives 2, true, 1 and 3 after the name. A plain volume has
    // no FaultTolerance but still shows the other three, while a level that cannot be told from
    // the configuration leaves out all four. Both of these are named "No RAID".
    Shown const volume = {
        "StorageVolume",
        {"ElementName", "DataRedundancy", "NoSinglePointOfFailure", "PackageRedundancy", "FaultTolerance"}};
    // Read as a pair because one status drives both. Status 2 gives {3} and {11}, the rebuilding
    // extent; 1, 4 and 9 change only the first value and leave the extent at {2}.
    Shown const volumeStatus = {"StorageVolume", {"OperationalStatus", "ExtentStatus"}};
    // Status 1 gives 4, but status 2 leaves the property out, so a missing value is an expected
    // result here.
    Shown const redundancy = {"StorageRedundancySet", {"RedundancyStatus"}};
    // Follows the three branches of the redundancy. A RAID set with a single member gives 1, 0,
    // false and 1. Without RAID sets there are no members, which gives 2, 1, true and 2. The pool
    // of unassigned drives is found by its InstanceID and shows zeros even with the members of the
    // sample.
    Shown const capabilities = {
        "StorageCapabilities",
        {"DataRedundancyMax", "DataRedundancyMin", "NoSinglePointOfFailure", "PackageRedundancyDefault"}};
    // Puts the status next to the values for the carrier and for wear. A carrier value of 255 adds
    // a second status, 32775, and one of 0 drops the carrier's property. The wear values are
    // absent unless the drive is solid-state; one without further changes shows a life of
    // 4294967295, the largest 32-bit number.
    Shown const disk = {
        "DiskDrive",
        {"OperationalStatus", "GlimDriveCarrierAuthStatus", "SSDWearStatus", "SSDLifeRemaining"}};
    // Set against the disk cases with the same changes. A predicted failure gives {5} in both, but
    // the worn drive gives {5, 32774} as a disk and only {0} as an extent. OsName is absent and
    // not empty, since the extent leaves out empty names.
    Shown const extent = {"StorageExtent", {"OperationalStatus", "OsName"}};
    // Covers the role and the make of a drive. A spare turns DriveConfiguration from 2 to 3.
    // Speeds of 7200 and 15000 are shown, but 5400 is left out. A pulled drive is looked up by its
    // DeviceID and has the type Unknown and no speed.
    Shown const kind = {
        "DiskDrive",
        {"DriveConfiguration", "DriveInterface", "Description", "DrivePlacement", "DriveRotationalSpeed"}};
    // Position, tag and description change together. The first instance of the sample has no known
    // place and neither tag nor description; without RAID sets it shows a device number, tag 0 and
    // description 21. The full dump has the form with port, box and bay, with description 20.
    Shown const location = {"DiskDriveLocation",
                            {"PhysicalPosition", "ElementLocationTag", "ElementLocationTagDesc"}};
    // The text is shown as it is, while its parts are split only when they are numbers. The
    // sample's 2.08 gives 2 and 8, 0112 gives 112 without a minor part, and 1.0a gives neither. An
    // empty text leaves out all three.
    Shown const version = {"EnclosureFirmware", {"VersionString", "MajorVersion", "MinorVersion"}};
    // The first number is the status of the whole, and the next three belong to the fans, the
    // power supplies and the temperatures, in that order.
    Shown const processor = {"StorageEnclosureProcessor", {"OperationalStatus"}};
    // A drive at the end of its life. In the full dump 1250 used after 5200 hours goes with 36400
    // left, which fits 5200 * (10000 - 1250) / 1250. With 10000 used nothing remains, hence the 0
    // in the disk case.
    json const worn = {{"drives/first/solidState", true},
                       {"drives/first/enduranceUsed", 10000},
                       {"drives/first/powerOnHours", 9},
                       {"drives/first/endOfLife", true}};
    // Overwrites byte 8 of the drive's inquiry answer with zero. The firmware's texts are then
    // absent, in contrast to a pulled drive, whose package shows an empty manufacturer and model.
    json const nameless = {{"drives/first/answers/inquiry/bytes", {{"8", {0}}}}};
    // Sets all three kinds of parts at once, so no value of the sample mixes into the result. An
    // argument such as {6} becomes a JSON list with one entry. Going from {6}, {6}, {6} to {0},
    // {5}, {0} changes the number of the supplies from 32772 to 32773 and the overall status from
    // 0 to 2, while those of the fans and temperatures stay.
    auto const box = [](json const& fans, json const& supplies, json const& sensors) {
        return json{{"enclosures/shelf/fans", fans},
                    {"enclosures/shelf/powerSupplies", supplies},
                    {"enclosures/shelf/temperatures", sensors}};
    };

    // One row per branch. The order of the rows has no effect on the results, so a new one can go
    // next to those for the same class.
    struct {
        // Maps a path in the sample, its steps parted by slashes, to a new value. A null takes the
        // whole part away, as with raidSets, and an empty object leaves the sample as it is.
        json changes;
        Shown shown;
        // An empty text leaves nothing between the bars: "|512" is a volume with an empty OSName
        // and a BlockSize of 512.
        char const* expected;
    } const cases[] = {
        {{{"raidSets/0/raid", "0"}}, volume, "Logical Volume 1 (RAID 0)|1|false|0|1"},
        {{{"raidSets/0/raid", "10"}}, volume, "Logical Volume 1 (RAID 0+1)|2|true|1|3"},
        {{{"raidSets/0/raid", "5"}}, volume, "Logical Volume 1 (RAID 5)|1|true|1|5"},
        {{{"raidSets/0/raid", "15"}}, volume, "Logical Volume 1 (RAID 1+5)|2|true|1|6"},
        {{{"raidSets/0/raid", "volume"}}, volume, "Logical Volume 1 (No RAID)|1|false|0|absent"},
        {{{"answers/raidConfig/bytes", {{"32", {0}}}}},
         volume,
         "Logical Volume 1 (No RAID)|absent|absent|absent|absent"},
        {{{"answers/raidConfig/bytes", {{"32", {0}}}}},
         {"StorageSetting", {"DataRedundancyMin", "PackageRedundancyGoal", "DeltaReservationMax"}},
         "absent|absent|0"},
        {{{"raidSets/0/megabytes", 3145728}}, {"StorageVolume", {"NumberOfBlocks"}}, "6442450944"},
        {{{"raidSets/0/megabytes", 3145728}},
         {"StoragePoolStorageVolume", {"SpaceConsumed"}},
         "3298534883328"},
        {{{"raidSets/0/target", 9}}, {"StorageVolume", {"OSName", "BlockSize"}}, "|512"},
        {{{"raidSets/0/status", 1}}, volumeStatus, "{3}|{2}"},
        {{{"raidSets/0/status", 2}}, volumeStatus, "{3}|{11}"},
        {{{"raidSets/0/status", 4}}, volumeStatus, "{6}|{2}"},
        {{{"raidSets/0/status", 9}}, volumeStatus, "{0}|{2}"},
        {{{"raidSets/0/status", 1}}, redundancy, "4"},
        {{{"raidSets/0/status", 2}}, redundancy, "absent"},
        {{{"raidSets/0/members", {"first"}}}, capabilities, "1|0|false|1"},
        {{{"raidSets", nullptr}}, capabilities, "2|1|true|2"},
        {json::object(),
         {"StorageCapabilities", capabilities.properties, "InstanceID",
          "TRV_SASStorageCapabilities-PrimordialPoolNoRaid-0"},
         "0|0|false|0"},

        {{{"drives/first/predictiveFailure", true}}, disk, "{5}|1|absent|absent"},
        {{{"drives/first/failed", true}}, disk, "{6}|1|absent|absent"},
        {{{"carrier", 255}}, disk, "{3, 32775}|3|absent|absent"},
        {{{"carrier", 0}}, disk, "{2}|absent|absent|absent"},
        {worn, disk, "{5, 32774}|1|6|0"},
        {{{"drives/first/solidState", true}}, disk, "{2}|1|1|4294967295"},
        {{{"drives/first/predictiveFailure", true}}, extent, "{5}|absent"},
        {worn, extent, "{0}|absent"},
        {json::object(),
         {"StorageExtent", {"BlockSize", "NumberOfBlocks", "ConsumableBlocks"}, "Name", ARCHIVE},
         "512|absent|absent"},
        {json::object(), kind, "2|3|SAS|1|15000"},
        {{{"subsystemId", "5a17"},
          {"drives/first/rpm", 7200},
          {"raidSets/0/members", {"second"}},
          {"raidSets/0/spares", {"first"}}},
         kind,
         "3|3|SAS|2|7200"},
        {{{"subsystemId", "1"}, {"drives/first/rpm", 5400}}, kind, "2|3|SAS|0|absent"},
        {{{"drives/first/pulled", true}},
         {"DiskDrive", kind.properties, "DeviceID", FIRST},
         "2|0|Unknown|0|absent"},
        {{{"subsystemId", "1"}}, {"DiskPhysicalPackage", {"HotSwappable", "RemovalConditions"}}, "false|3"},
        {nameless,
         {"DiskDriveFirmware", {"ElementName", "IdentityInfoType", "Manufacturer", "VersionString"}},
         "absent|absent|absent|absent"},
        {{{"drives/first/pulled", true}},
         {"DiskPhysicalPackage", {"Manufacturer", "Model", "Name"}, "Tag", FIRST},
         "||Unknown (6)"},
        {json::object(), location, "Port:-Location:unknown|absent|absent"},
        {{{"raidSets", nullptr}}, location, "Port:2I-Device:0|0|21"},

        {{{"enclosures/shelf/firmware", "0112"}}, version, "0112|112|absent"},
        {{{"enclosures/shelf/firmware", "1.0a"}}, version, "1.0a|absent|absent"},
        {{{"enclosures/shelf/firmware", ""}}, version, "absent|absent|absent"},
        {{{"subsystemId", "1"}},
         {"StorageEnclosureLocation", {"ElementName", "PhysicalPosition"}},
         "Index 1 Box 1|Port:1-Box:1"},
        {box({6}, {6}, {6}), processor, "{0, 32768, 32772, 32776}"},
        {box({2}, {2}, {2}), processor, "{6, 32771, 32772, 32779}"},
        {box({3}, {3}, {3}), processor, "{3, 32770, 32775, 32778}"},
        {box({0}, {5}, {0}), processor, "{2, 32768, 32773, 32776}"},

        {{{"status", 2}}, {"ArrayController", {"OperationalStatus"}}, "{6}"},
        {{{"status", 2}}, {"DAPort", {"OperationalStatus"}}, "{6}"},
        {{{"status", 2}}, {"ArraySystem", {"OperationalStatus"}}, "{3}"},
        {{{"status", 7}}, {"SCSIProtocolController", {"OperationalStatus"}}, "{0}"},
        {{{"subsystemId", "1"}, {"pci/bus", 1}},
         {"ArraySystem", {"ElementName"}},
         "SAS HBA in Embedded Slot"},
        {{{"pci/bus", 99}},
         {"ArraySystemLocation", {"ElementName", "Name"}},
         "Orvane SH80 SAS HBA in Slot Unknown|PCISLOT-255"},
    };
    for (auto const& each : cases) {
        // Starts again from the sample for each case, so changes do not pile up. The case with
        // carrier 0 relies on it: it expects the healthy {2} right after cases with failing
        // drives.
        startWith(each.changes);
        std::string const className = std::string("TRV_SAS") + each.shown.className;
        // Without a key the first instance is taken, where the full dump takes the last. at()
        // throws on an empty list, so a class without instances fails the test and does not read
        // past the end.
        auto const instance = each.shown.key ? find(className.c_str(), each.shown.key, each.shown.value)
                                             : manager.enumInstances(NAMESPACE, className).at(0);
        // The message gives the class and the changes, since the line number is the same for all
        // cases.
        EXPECT_EQ(each.expected, values(instance, each.shown.properties)) << className << " " << each.changes;
    }
}

// Changes the input of a running provider, without a new start. Some elements copied values when
// they were made and others read the record at each call, and here the two sorts have to disagree.
TEST_F(Classes, KeepSomeValuesOfTheStart) {
    // The first change makes the slot unknown, and the second takes the only spare out of the RAID
    // set.
    eventsAfter({{"pci/bus", 99}, {"raidSets/0/spares", json::array()}});
    // The array system shows the name that it stored when it was made.
    EXPECT_THAT(text(only("TRV_SASArraySystem"), "ElementName"), testing::EndsWith("in Slot 2"));
    // The array controller builds its name at each call, so it follows the change at once.
    EXPECT_THAT(text(only("TRV_SASArrayController"), "ElementName"), testing::EndsWith("in Slot Unknown"));
    // Still three drives of 146,815,320,064 bytes, the spare among them.
    EXPECT_EQ("440445960192", text(only("TRV_SASStoragePool"), "TotalManagedSpace"));
    // Counted anew, with only the two members left: 2 * 146,815,320,064.
    EXPECT_EQ("293630640128", text(only("TRV_SASPrimordialPool"), "TotalManagedSpace"));
}

}  // namespace

}  // namespace TRV
