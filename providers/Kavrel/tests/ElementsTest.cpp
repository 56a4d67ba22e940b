// What a client sees of the sample machine's array.

#include <gmock/gmock.h>

#include <algorithm>
#include <sstream>

#include "KavrelTest.h"

namespace TRV {

namespace {

using CmpiCpp::CmpiData;
using CmpiCpp::CmpiInstance;
using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::UnorderedElementsAre;
using Texts = std::vector<std::string>;

// The sample volume that the tests look at most closely. The same text is its DeviceID and its
// Name, and it ends the InstanceID of its storage setting and of its redundancy set, so one
// constant finds all three.
std::string const VOLUME = "4b413830583030333137000000000002";

// Groups of properties that many classes have.
std::string const SYSTEM = "*SystemCreationClassName=TRV_KQArraySystem; *SystemName=KA80X00317;";
// Like the other shared groups it ends with a semicolon, so that more properties can follow
// directly. The order inside a group matters, because expectInstance compares properties in
// sequence.
std::string const ENABLED = "uint16 EnabledDefault=2; uint16 EnabledState=5; uint16 RequestedState=12;";
// For packages without a part number or version: the properties are expected with the text N/A,
// not left out.
std::string const NO_PART = "PartNumber=N/A; Version=N/A;";

// The keys come in the order CreationClassName, SystemCreationClassName, SystemName, and then the
// one the caller gives. That last key must bring its own star and semicolon, as in
// "*DeviceID=KA80X00317;". Ports, endpoints and controllers have this order; disks, extents and
// volumes need storage() instead.
std::string device(std::string const& className, std::string const& lastKey) {
    return "*CreationClassName=" + className + ";" + SYSTEM + lastKey;
}
// Differs from device() in the key order: SystemCreationClassName stands before CreationClassName.
// Since the comparison is ordered, and a star depends on the position in the path, the two helpers
// can't replace each other. The deviceId is the bare value, without name, star or semicolon.
std::string storage(std::string const& className, std::string const& deviceId) {
    return "*SystemCreationClassName=TRV_KQArraySystem; *CreationClassName=" + className +
           "; *SystemName=KA80X00317; *DeviceID=" + deviceId + ";";
}
// Healthy status in the order HealthState, OperationalStatus, StatusDescriptions. Classes that
// publish the same three in another order, such as the firmware classes and TRV_KQISASPort, can't
// use it.
std::string ok(std::string const& what) {
    return "uint16 HealthState=5; uint16 OperationalStatus={2}; StatusDescriptions={" + what +
           " is operating properly};";
}
// Gives several properties the same text, in the order of the names: all({"Caption", "Name"}, "X")
// is "Caption=X;Name=X;". An empty list gives an empty string.
std::string all(std::initializer_list<char const*> names, std::string const& value) {
    std::string properties;
    for (char const* const name : names) {
        // The parentheses make a std::string of the right side first. Without them the name and
        // "=" would be two plain character pointers, which can't be added.
        properties += name + ("=" + value + ";");
    }
    return properties;
}
// The commas and braces of an array value are left alone by split(), which cuts at semicolons
// only, so an array remains one part.
std::string classified(std::string const& caption) {
    return "uint16 Classifications={10}; ClassificationDescriptions={" + caption + "};";
}
// IdentityInfoType and IdentityInfoValue are parallel arrays: the first value, "QZT:" and the
// model, belongs to CIM:SoftwareFamily, and the category belongs to QZT:SoftwareCategory.
std::string identity(std::string const& model, std::string const& category) {
    return "TargetTypes={" + model + "}; IdentityInfoType={CIM:SoftwareFamily, QZT:SoftwareCategory};" +
           "IdentityInfoValue={QZT:" + model + ", " + category + "};";
}
// Firmware has HealthState after the descriptions and words them as "Status: OK", so ok() doesn't
// fit. The name need not be the caption: the controller's firmware has the caption "Array
// Controller Firmware" but reports its status as "Array Firmware".
std::string firmwareOk(std::string const& name) {
    return "uint16 OperationalStatus={2}; StatusDescriptions={" + name +
           " Status: OK}; uint16 HealthState=5;";
}
// Describes firmware of one particular disk, the solid state disk with serial number F2000B02 and
// model OF200. The version is passed as finished properties, since one class has just a
// VersionString and the carrier classes have a MajorVersion before it. It must end with a
// semicolon, because identity() follows at once.
std::string diskFirmware(std::string const& className, std::string const& caption,
                         std::string const& version) {
    // The two blanks after Orvane belong to the expected value. split() drops blanks at the start
    // of a part but keeps those at its end.
    return "*InstanceID=QZT:" + className + "-F2000B02;" +
           all({"Caption", "ElementName", "Name", "Description"}, caption) +
           "boolean IsEntity=true; Manufacturer=Orvane  ;" + classified(caption) + firmwareOk(caption) +
           version + identity("OF200", "Storage Device");
}

/// "uint16 Role=3" for each property in order. Texts have no type; keys that stand in the order of the path
/// have a star.
Texts listed(CmpiInstance const& instance) {
    // Walks through the properties once and keeps in keys how many of the path's keys have been
    // met so far. Keys need not come first: TRV_KQProduct has ElementName before its first key.
    Texts properties;
    uint32_t keys = 0;
    for (uint32_t i = 0; i < instance.getPropertyCount(); ++i) {
        auto const [name, value] = instance.getPropertyAt(i);
        // The array bit is taken off so that an array is shown with the type of its elements. An
        // array of uint16 reads "uint16 OperationalStatus={2}", with the braces coming from the
        // value.
        std::string const type = CmpiData::typeToString(value.getType() & ~CMPI_ARRAY);
        // Compares with the next expected key only. If a key property comes too early, it gets no
        // star and the counter stays, so a wrong order shows up as missing stars. The bound on the
        // left must be tested first, or getKeyAt would be asked for a key past the last one.
        bool const isKey =
            keys < instance.getPath().getKeyCount() && instance.getPath().getKeyAt(keys).first == name;
        keys += isKey ? 1 : 0;
        properties.push_back((isKey ? "*" : "") + (type == "string" ? "" : type + " ") + name.str() + "=" +
                             value.str());
    }
    return properties;
}

// Takes a description apart into the form that listed() produces, so that both can be compared
// element by element. A semicolon can't be part of a value here.
Texts split(std::string const& properties) {
    Texts parts;
    std::istringstream stream(properties);
    // std::ws skips the blanks before each part, so "a; b" and "a;b" give the same result. After a
    // final semicolon it reaches the end of the stream and getline fails, so "a;b;" gives two
    // parts and no empty third one.
    for (std::string part; std::getline(stream >> std::ws, part, ';');) {
        parts.push_back(part);
    }
    return parts;
}

// Adds to KavrelTest the means to compare whole instances as texts. They read through manager, as
// a client would, and find their instance by a property value instead of by position.
class ElementsTest : public KavrelTest {
  protected:
    /// The instance that has the last key of the description must be just so.
    void expectInstance(char const* className, std::string const& description) {
        // A test calls this for many classes in a row; the trace names the class in the failure
        // message.
        SCOPED_TRACE(className);
        Texts const expected = split(description);
        // Searches from the back for the last part with a star, as that key tells instances of one
        // class apart while earlier ones, such as SystemName, are shared. The result is
        // dereferenced without a check, so a description must have at least one key.
        auto const lastKey = *std::find_if(expected.rbegin(), expected.rend(),
                                           [](auto const& part) { return part[0] == '*'; });
        // Cuts at the first equals sign. For "*Tag=1-0" equals is 4, so the name is the 3
        // characters after the star, "Tag", and the value is "1-0".
        size_t const equals = lastKey.find('=');
        // The match is strict: same properties, same order, same types, same stars. A property
        // that is published in addition fails the test just as a missing one does.
        EXPECT_THAT(
            listed(find(className, lastKey.substr(1, equals - 1).c_str(), lastKey.substr(equals + 1))),
            testing::ElementsAreArray(expected));
    }
    /// For each association of the class what it has beside its ends.
    Texts extrasOf(std::string const& className) {
        // Gives one text per association, so the length of the result is also the number of
        // associations. One with nothing beside its ends contributes an empty text.
        Texts extras;
        for (auto const& association : manager.enumInstances(NAMESPACE, className)) {
            Texts const properties = listed(association);
            std::string own;
            // Relies on the ends being the keys and standing before the other properties. With two
            // ends, the association's own properties start at index 2.
            for (size_t i = association.getPath().getKeyCount(); i < properties.size(); ++i) {
                own += (own.empty() ? "" : "; ") + properties[i];
            }
            extras.push_back(own);
        }
        return extras;
    }
    // Bays count from 1, while the drives of the machine's description count from 0: driveInBay(6)
    // is the drive that changeDrive(5, ...) changes.
    CmpiInstance driveInBay(int bay) {
        return find("TRV_KQDiskDrive", "ElementName", "Port: 1I Box: 1 Bay: " + std::to_string(bay));
    }
    // Changes one value of one drive, so drive 3 and key "working" address "/drives/3/working".
    // Tests that need several changes at the same moment pass them to changeAndPoll together
    // instead.
    void changeDrive(int drive, char const* key, json const& value) {
        changeAndPoll({{"/drives/" + std::to_string(drive) + "/" + key, value}});
    }
    /// "1I:2" for each path to the first drive.
    Texts pathStates() {
        // Starts from the disk's storage extent, which is the LogicalUnit end of the path
        // associations, and asks for references of that class only. The extent is found by the
        // serial number S3000A41.
        Texts states;
        for (auto const& path :
             manager.references(find("TRV_KQStorageExtent", "Name", "S3000A41").getPath(),
                                {"", "TRV_KQSCSIInitiatorTargetLogicalUnitPath", "", ""})) {
            // The initiator is an endpoint whose Name is the controller's serial number, a colon
            // and the port, such as "KA80X00317:1I".
            std::string const initiator =
                path.getProperty("Initiator").as<CmpiCpp::CmpiObjectPath>().getKey("Name").str();
            // Keeps what follows the colon, so the name above with State 2 gives "1I:2". Without a
            // colon find() returns npos, and npos + 1 wraps to 0, which keeps the whole name.
            states.push_back(initiator.substr(initiator.find(':') + 1) + ":" + text(path, "State"));
        }
        return states;
    }
};

// Checks numbers, not contents: the classes registered with the manager are the starting point,
// and the table says how many instances of each the healthy machine has.
TEST_F(ElementsTest, PublishesEveryElementAndAssociation) {
    EXPECT_THAT(problems(), IsEmpty());

    // Whatever isn't listed is there once.
    struct {
        // Class names stand without the TRV_KQ prefix. The two rows with 7 keep elements and
        // associations apart; the search goes by name, so a number may occur in several rows. A
        // misspelt name matches nothing, and then the real class is expected once.
        size_t count;
        Texts classes;
    } const counts[] = {
        {0, {"SpareExtentStorageExtent"}},
        {2,
         {"StorageCapabilities", "ISASPort", "ISASSCSIProtocolEndpoint", "ArraySystemISASPort",
          "ArraySystemISASSCSIProtocolEndpoint", "ISASPortISASSCSIProtocolEndpoint", "PortControllerISASPort",
          "StorageRedundancySet", "SpareExtentStorageRedundancySet"}},
        {3,
         {"StorageVolume", "StorageSetting", "ArraySystemStorageVolume",
          "SCSIProtocolControllerStorageVolume", "StorageVolumeStorageSetting", "StoragePoolStorageVolume"}},
        {5, {"StoragePoolStorageExtent"}},
        {6, {"StorageRedundancySetStorageExtent"}},
        {7,
         {"DiskDrive", "StorageExtent", "DiskPhysicalPackage", "DiskDriveLocation", "MediaAccessStatData",
          "DiskDriveFirmware", "GlimDriveCarrierAppFirmware", "GlimDriveCarrierBootldrFirmware", "TSASPort",
          "TSASSCSIProtocolEndpoint", "SCSIInitiatorTargetLogicalUnitPath"}},
        {7,
         {"ArraySystemDiskDrive", "ArraySystemStorageExtent", "DiskDriveStorageExtent",
          "DiskDriveDiskDriveFirmware", "DiskPhysicalPackageDiskDrive",
          "DiskPhysicalPackageDiskDriveLocation", "DriveCageDiskPhysicalPackage",
          "DiskDriveMediaAccessStatData", "GlimDrvCarrierAppElementFirmwareIdentity",
          "GlimDrvCarrierAppInstalledFirmwareIdentity", "GlimDrvCarrierBootldrElementFirmwareIdentity",
          "GlimDrvCarrierBootldrInstalledFirmwareIdentity", "ArraySystemTSASPort",
          "ArraySystemTSASSCSIProtocolEndpoint", "TSASPortTSASSCSIProtocolEndpoint",
          "DiskDriveTSASSCSIProtocolEndpoint"}},
        {8, {"StorageExtentStorageVolume"}},
    };
    std::string const prefix = "TRV_KQ";
    size_t classes = 0;
    // Classes without the prefix are passed over and not counted below.
    for (auto const& entry : manager.classes()) {
        if (entry.name.starts_with(prefix)) {
            // The default of one instance holds unless a row names the class.
            size_t expected = 1;
            for (auto const& row : counts) {
                if (std::ranges::count(row.classes, entry.name.substr(prefix.size())) != 0) {
                    expected = row.count;
                }
            }
            EXPECT_EQ(expected, count(entry.name)) << entry.name;
            ++classes;
        }
    }
    // With the array system, the array controller and an association of each.
    EXPECT_EQ(35u + 61 + 4, classes);
}

// The order of the roles is part of an association's path.
TEST_F(ElementsTest, EachRoleHasItsPlaceAndItsEnd) {
    // Each entry has the roles in path order with the class at each end. An end outside this
    // provider's prefix keeps its full name, such as TRV_ComputerSystem. The order isn't uniform:
    // some associations name Dependent first, others Antecedent.
    std::pair<char const*, char const*> const associations[] = {
        {"PhysicalPackageArraySystem", "Dependent=ArraySystem Antecedent=PhysicalPackage"},
        {"FirmwareArraySystem", "Dependent=ArraySystem Antecedent=Firmware"},
        {"ArraySystemFirmware", "System=ArraySystem InstalledSoftware=Firmware"},
        {"PortControllerPCIDevice", "SystemElement=TRV_PCIDevice SameElement=PortController"},
        {"ArraySystemPortController", "SameElement=ArraySystem SystemElement=PortController"},
        {"PhysicalPackagePortController", "Dependent=PortController Antecedent=PhysicalPackage"},
        {"ComputerSystemPortController", "GroupComponent=TRV_ComputerSystem PartComponent=PortController"},
        {"ProductPhysicalPackage", "GroupComponent=Product PartComponent=PhysicalPackage"},
        {"PhysicalPackageArraySystemLocation",
         "PhysicalLocation=ArraySystemLocation Element=PhysicalPackage"},
        {"ArrayControllerPhysicalPackageArrayController",
         "Dependent=ArrayController Antecedent=ArrayControllerPhysicalPackage"},
        {"PhysicalPackageArrayControllerPhysicalPackage",
         "PartComponent=ArrayControllerPhysicalPackage GroupComponent=PhysicalPackage"},
        {"ArrayControllerPhysicalPackageArrayControllerLocation",
         "PhysicalLocation=ArrayControllerLocation Element=ArrayControllerPhysicalPackage"},
        {"ArraySystemDAPort", "GroupComponent=ArraySystem PartComponent=DAPort"},
        {"ArraySystemSCSIProtocolEndpoint", "Antecedent=ArraySystem Dependent=SCSIProtocolEndpoint"},
        {"DAPortSCSIProtocolEndpoint", "Dependent=SCSIProtocolEndpoint Antecedent=DAPort"},
        {"ArraySystemSCSIProtocolController",
         "GroupComponent=ArraySystem PartComponent=SCSIProtocolController"},
        {"SCSIProtocolEndpointSCSIProtocolController",
         "AvailableSAP=SCSIProtocolEndpoint ManagedElement=SCSIProtocolController"},
        {"PrimordialPoolStorageCapabilities",
         "ManagedElement=PrimordialPool Capabilities=StorageCapabilities"},
        {"ArraySystemPrimordialPool", "GroupComponent=ArraySystem PartComponent=PrimordialPool"},
        {"StoragePoolStorageCapabilities", "ManagedElement=StoragePool Capabilities=StorageCapabilities"},
        {"ArraySystemStoragePool", "GroupComponent=ArraySystem PartComponent=StoragePool"},
        {"PrimordialPoolStoragePool", "Dependent=StoragePool Antecedent=PrimordialPool"},
        {"ArraySystemStorageVolume", "GroupComponent=ArraySystem PartComponent=StorageVolume"},
        {"SCSIProtocolControllerStorageVolume", "Dependent=StorageVolume Antecedent=SCSIProtocolController"},
        {"StorageVolumeStorageSetting", "ManagedElement=StorageVolume SettingData=StorageSetting"},
        {"StoragePoolStorageVolume", "Antecedent=StoragePool Dependent=StorageVolume"},
        {"StoragePoolStorageExtent", "GroupComponent=StoragePool PartComponent=StorageExtent"},
        {"StorageSpecificCollectionArraySystem", "Member=ArraySystem Collection=StorageSpecificCollection"},
        {"StorageGroupHostedCollection", "Antecedent=TRV_ComputerSystem Dependent=StorageSpecificCollection"},
        {"ArraySystemDiskDrive", "GroupComponent=ArraySystem PartComponent=DiskDrive"},
        {"ArraySystemStorageExtent", "GroupComponent=ArraySystem PartComponent=StorageExtent"},
        {"DiskDriveStorageExtent", "Antecedent=DiskDrive Dependent=StorageExtent"},
        {"DiskDriveDiskDriveFirmware", "Dependent=DiskDrive Antecedent=DiskDriveFirmware"},
        {"DiskPhysicalPackageDiskDrive", "Dependent=DiskDrive Antecedent=DiskPhysicalPackage"},
        {"DiskPhysicalPackageDiskDriveLocation",
         "PhysicalLocation=DiskDriveLocation Element=DiskPhysicalPackage"},
        {"DriveCageDiskPhysicalPackage", "PartComponent=DiskPhysicalPackage GroupComponent=DriveCage"},
        {"DiskDriveMediaAccessStatData", "ManagedElement=DiskDrive Stats=MediaAccessStatData"},
        {"GlimDrvCarrierAppElementFirmwareIdentity",
         "Dependent=DiskDrive Antecedent=GlimDriveCarrierAppFirmware"},
        {"GlimDrvCarrierAppInstalledFirmwareIdentity",
         "System=ArraySystem InstalledSoftware=GlimDriveCarrierAppFirmware"},
        {"GlimDrvCarrierBootldrElementFirmwareIdentity",
         "Dependent=DiskDrive Antecedent=GlimDriveCarrierBootldrFirmware"},
        {"GlimDrvCarrierBootldrInstalledFirmwareIdentity",
         "System=ArraySystem InstalledSoftware=GlimDriveCarrierBootldrFirmware"},
        {"ArraySystemTSASPort", "GroupComponent=ArraySystem PartComponent=TSASPort"},
        {"ArraySystemTSASSCSIProtocolEndpoint", "Antecedent=ArraySystem Dependent=TSASSCSIProtocolEndpoint"},
        {"TSASPortTSASSCSIProtocolEndpoint", "Dependent=TSASSCSIProtocolEndpoint Antecedent=TSASPort"},
        {"DiskDriveTSASSCSIProtocolEndpoint",
         "AvailableSAP=TSASSCSIProtocolEndpoint ManagedElement=DiskDrive"},
        {"ArraySystemISASPort", "GroupComponent=ArraySystem PartComponent=ISASPort"},
        {"ArraySystemISASSCSIProtocolEndpoint", "Antecedent=ArraySystem Dependent=ISASSCSIProtocolEndpoint"},
        {"ISASPortISASSCSIProtocolEndpoint", "Dependent=ISASSCSIProtocolEndpoint Antecedent=ISASPort"},
        {"PortControllerISASPort", "Dependent=ISASPort Antecedent=PortController"},
        {"PhysicalPackageStorageEnclosure", "PartComponent=StorageEnclosure GroupComponent=PhysicalPackage"},
        {"StorageEnclosureEnclosureLocation",
         "PhysicalLocation=StorageEnclosureLocation Element=StorageEnclosure"},
        {"StorageEnclosureStorageEnclosureProcessor",
         "Dependent=StorageEnclosureProcessor Antecedent=StorageEnclosure"},
        {"ArraySystemStorageEnclosureProcessor",
         "GroupComponent=ArraySystem PartComponent=StorageEnclosureProcessor"},
        {"StorageEnclosureProcessorEnclosureFirmware",
         "Dependent=StorageEnclosureProcessor Antecedent=EnclosureFirmware"},
        {"DriveCageDriveCageLocation", "PhysicalLocation=DriveCageLocation Element=DriveCage"},
        {"StorageEnclosureDriveCage", "PartComponent=DriveCage GroupComponent=StorageEnclosure"},
        {"StorageExtentStorageVolume", "Dependent=StorageVolume Antecedent=StorageExtent"},
        {"StorageRedundancySetStorageExtent", "Collection=StorageRedundancySet Member=StorageExtent"},
        {"SpareExtentStorageRedundancySet", "Dependent=StorageRedundancySet Antecedent=StorageExtent"},
        {"SpareExtentStorageExtent", "Antecedent=StorageExtent Dependent=StorageExtent"},
        {"SCSIInitiatorTargetLogicalUnitPath",
         "Initiator=ISASSCSIProtocolEndpoint Target=TSASSCSIProtocolEndpoint LogicalUnit=StorageExtent"},
    };
    // A spare stands in, so that there is one of each.
    changeDrive(3, "working", false);
    std::string const prefix = "TRV_KQ";
    for (auto const& [name, expected] : associations) {
        // The first path stands for its class here; the number of associations is checked by
        // PublishesEveryElementAndAssociation.
        auto const path = manager.enumInstanceNames(NAMESPACE, prefix + name).at(0);
        std::string roles;
        for (uint32_t i = 0; i < path.getKeyCount(); ++i) {
            // The keys of an association are references, so the class at an end is read from the
            // object path inside the key's value.
            auto const [role, value] = path.getKeyAt(i);
            std::string const end = value.as<CmpiCpp::CmpiObjectPath>().getClassName().str();
            // Cuts the prefix where there is one, by starting at its length or else at 0:
            // TRV_KQArraySystem becomes ArraySystem, while TRV_PCIDevice stays whole.
            roles += (i == 0 ? "" : " ") + role.str() + "=" +
                     end.substr(end.starts_with(prefix) ? prefix.size() : 0);
        }
        EXPECT_EQ(expected, roles) << name;
    }
}

// Version is a key of TRV_KQProduct, so new firmware gives the product another path. The
// associations must lead to the new path and no longer answer for the old one.
TEST_F(ElementsTest, AssociationsFollowAProductToItsNewFirmware) {
    // Has to be taken before the change, since afterwards the product is found under its new path
    // only.
    auto const before = only("TRV_KQProduct").getPath();
    changeAndPoll({{"/firmware", "2.15"}});
    auto const products = manager.associators(only("TRV_KQPhysicalPackage").getPath(),
                                              {"TRV_KQProductPhysicalPackage", "", "", ""});
    // An assertion that ends the test, because the next lines use products[0].
    ASSERT_EQ(1u, products.size());
    EXPECT_EQ("2.15", products[0].getPath().getKey("Version").str());
    // An empty filter asks for whatever is associated. The product has one partner, the physical
    // package, so the way back works with the new path too.
    EXPECT_EQ(1u, manager.associators(products[0].getPath(), {}).size());
    // The old path must find nothing, so no association may still hold the key with version 2.14.
    EXPECT_THAT(manager.associators(before, {}), IsEmpty());
}

// Covers what exists once per controller. The shared pieces are put together in a different order
// for each class, because the order of the properties is part of what is checked.
TEST_F(ElementsTest, TheController) {
    std::string const name = "ElementName=Kavrel in Slot 1;";
    std::string const serial = all({"SerialNumber", "Name"}, "KA80X00317");
    // Has no semicolon at its end, so it can only come last. The blanks after Orvane are part of
    // this value, whereas the product's Vendor key has none.
    std::string const make = "Manufacturer=Orvane  ; Model=Kavrel A80;" + NO_PART +
                             "Description=Host Based RAID Controller; uint16 RemovalConditions=2";
    std::string const place = all({"Caption", "Description", "ElementName"}, "Kavrel in Slot 1") +
                              "ElementLocationTag=Slot 1; uint16 ElementLocationTagDesc=23;";
    expectInstance("TRV_KQPhysicalPackage",
                   "*CreationClassName=TRV_KQPhysicalPackage; *Tag=KA80X00317;" + name + serial + make);
    // Same values as TRV_KQPhysicalPackage, but the serial number comes before the element name.
    expectInstance(
        "TRV_KQArrayControllerPhysicalPackage",
        "*CreationClassName=TRV_KQArrayControllerPhysicalPackage; *Tag=KA80X00317;" + serial + name + make);
    // A description whose first property isn't a key. It is looked up by Version, its last key.
    expectInstance(
        "TRV_KQProduct",
        name + "*IdentifyingNumber=TRV_KQProduct-1; *Name=Kavrel A80; *Vendor=Orvane; *Version=2.14");
    expectInstance("TRV_KQArraySystemLocation", "*Name=PCISLOT-Slot1-1; *PhysicalPosition=1;" + place +
                                                    "uint16 LocationInfoDesc={3}; LocationInformation={1}");
    // Shares its Name key with TRV_KQArraySystemLocation; the PhysicalPosition differs, "Slot 1"
    // here and the bare 1 there. The two location properties also come in reverse order.
    expectInstance("TRV_KQArrayControllerLocation",
                   "*Name=PCISLOT-Slot1-1; *PhysicalPosition=Slot 1;" + place +
                       "LocationInformation={Slot 1}; uint16 LocationInfoDesc={1}");

    std::string const id = "*DeviceID=KA80X00317;";
    expectInstance("TRV_KQPortController", device("TRV_KQPortController", name + id) + ok("Port controller") +
                                               ENABLED +
                                               "uint16 ControllerType=1; OtherControllerType=SAS/SATA");
    expectInstance("TRV_KQDAPort", device("TRV_KQDAPort", id) + name + "uint16 PortType=82;" +
                                       ok("Array port") + ENABLED + "uint16 UsageRestriction=2");
    expectInstance("TRV_KQSCSIProtocolEndpoint",
                   device("TRV_KQSCSIProtocolEndpoint", "*Name=KA80X00317;") + name +
                       "uint16 ProtocolIFType=1; OtherTypeDescription=SCSI; uint16 ConnectionType=1;"
                       "OtherConnectionType=PCI; uint16 Role=3;" +
                       ok("Endpoint") + ENABLED);
    expectInstance("TRV_KQSCSIProtocolController", device("TRV_KQSCSIProtocolController", id) + name +
                                                       "uint32 MaxUnitsControlled=32;" +
                                                       ok("Array protocol controller") + ENABLED);

    std::string const firmware = "Array Controller Firmware";
    // The version text 2.14 must also be split into MajorVersion 2 and MinorVersion 14.
    expectInstance("TRV_KQFirmware", "*InstanceID=QZT:TRV_KQFirmware-1;" +
                                         all({"Caption", "Name", "Description"}, firmware) +
                                         "boolean IsEntity=true; Manufacturer=Orvane  ;" +
                                         classified(firmware) + firmwareOk("Array Firmware") +
                                         "VersionString=2.14; uint16 MajorVersion=2; uint16 MinorVersion=14;"
                                         "ElementName=Kavrel A80;" +
                                         identity("Kavrel A80", "Storage Controller"));
    // On a healthy machine the group has status 2 and one sentence.
    // TheCollectionHasTheWorstOfTheArrays follows the same two properties through failures.
    expectInstance("TRV_KQStorageSpecificCollection",
                   "*InstanceID=TRV_KQStorageSpecificCollection-1;" +
                       all({"Caption", "Description", "ElementName"}, "Storage Array Consolidated Status") +
                       "uint16 GroupOperationalStatus={2};"
                       "GroupStatusDescriptions={Storage Arrays are operating properly}");
}

// Derives the expected space from block counts instead of stating it, so that the reserve and the
// sums can be followed.
TEST_F(ElementsTest, PoolsAndVolumes) {
    // RESERVED is in blocks and is taken from each of the seven disks, whether or not a volume
    // uses it. A mirrored disk is then exactly full: 585937500 - 65536 = 585871964, the number
    // used in IN_VOLUMES.
    constexpr uint64_t BLOCK = 512, RESERVED = 65536;
    constexpr uint64_t MIRRORED = 585937500, STRIPED = 1172123568, SOLID_STATE = 390721968;
    // Seven disks: 6251091240 blocks of 512 bytes, which is 3200558714880 bytes.
    constexpr uint64_t TOTAL = (2 * MIRRORED + 4 * STRIPED + SOLID_STATE) * BLOCK;
    // The uint64_t conversion comes before the multiplication because 4 * 1172000000 = 4688000000
    // doesn't fit into a 32 bit int. The sum inside the braces still does. The result is
    // 3000188891136 bytes.
    constexpr uint64_t IN_VOLUMES = (2 * uint64_t{585871964} + 4 * uint64_t{700000000 + 472000000}) * BLOCK;
    // The reserve adds 7 * 65536 * 512 = 234881024 bytes, which makes 3000423772160 taken and
    // 200134942720 remaining.
    constexpr uint64_t TAKEN = IN_VOLUMES + 7 * RESERVED * BLOCK;
    // Both pools must report the same total and the same remainder, so they share this text.
    std::string const space = "uint64 TotalManagedSpace=" + std::to_string(TOTAL) +
                              "; uint64 RemainingManagedSpace=" + std::to_string(TOTAL - TAKEN);
    expectInstance("TRV_KQPrimordialPool",
                   "*InstanceID=TRV_KQPrimordialPool-1; ElementName=Kavrel in Slot 1: Primordial Pool;"
                   "PoolID=KA80X00317;" +
                       space);
    expectInstance("TRV_KQStoragePool",
                   "*InstanceID=TRV_KQStoragePool-1-1; ElementName=Kavrel in Slot 1: Array 1;"
                   "PoolID=KA80X00317:1;" +
                       space);
    // Between the pools the reserve counts as consumed; between the pool and its volumes, checked
    // next, it doesn't.
    EXPECT_THAT(extrasOf("TRV_KQPrimordialPoolStoragePool"),
                ElementsAre("uint64 SpaceConsumed=" + std::to_string(TAKEN)));
    // Each of the three volumes has the sum over all volumes here, not its own share.
    EXPECT_EQ(Texts(3, "uint64 SpaceConsumed=" + std::to_string(IN_VOLUMES)),
              extrasOf("TRV_KQStoragePoolStorageVolume"));

    std::string const capabilities =
        "uint16 ElementType=5; uint16 DeltaReservationDefault=0; uint16 DeltaReservationMax=0;"
        "uint16 DeltaReservationMin=0; uint16 DataRedundancyDefault=1; uint16 DataRedundancyMax=1;"
        "uint16 DataRedundancyMin=1; boolean NoSinglePointOfFailure=true;"
        "boolean NoSinglePointOfFailureDefault=true; uint16 PackageRedundancyDefault=2;"
        "uint16 PackageRedundancyMax=2; uint16 PackageRedundancyMin=0";
    // The capabilities of the primordial pool and of the array's pool differ in InstanceID and
    // ElementName only. The suffix -1 is the controller, -1-1 its first array.
    expectInstance("TRV_KQStorageCapabilities",
                   "*InstanceID=TRV_KQStorageCapabilities-1; ElementName=Kavrel in Slot 1;" + capabilities);
    expectInstance(
        "TRV_KQStorageCapabilities",
        "*InstanceID=TRV_KQStorageCapabilities-1-1; ElementName=Kavrel in Slot 1: Array 1;" + capabilities);

    // The caption counts volumes from 1 and the device name from 0: Logical Volume 2 is
    // /dev/kvdrv/c0d1.
    expectInstance("TRV_KQStorageVolume",
                   storage("TRV_KQStorageVolume", VOLUME) + "Name=" + VOLUME +
                       "; uint16 NameFormat=2; uint64 ConsumableBlocks=0; uint64 BlockSize=512;"
                       "uint8 DeltaReservation=0; uint64 NumberOfBlocks=1400000000;"
                       "boolean IsBasedOnUnderlyingRedundancy=false; uint16 FaultTolerance=5;"
                       "ElementName=Logical Volume 2 (RAID 5); boolean NoSinglePointOfFailure=true;"
                       "uint16 DataRedundancy=1; uint16 PackageRedundancy=1;" +
                       ok("Logical Disk") + ENABLED +
                       "uint16 ExtentStatus={2}; OSName=/dev/kvdrv/c0d1; uint32 StripeSize=262144;"
                       "uint16 Accelerator=1; boolean Deleteable=false");
    // Goal, maximum and minimum of each redundancy are the same, and equal what the volume itself
    // reports: 1 for data and 1 for packages.
    expectInstance("TRV_KQStorageSetting",
                   "*InstanceID=TRV_KQStorageSetting-" + VOLUME +
                       "; uint16 ChangeableType=0; uint8 DeltaReservationGoal=0; uint8 DeltaReservationMax=0;"
                       "uint8 DeltaReservationMin=0; ElementName=RAID 5; boolean NoSinglePointOfFailure=true;"
                       "uint16 DataRedundancyGoal=1; uint16 DataRedundancyMax=1; uint16 DataRedundancyMin=1;"
                       "uint16 PackageRedundancyGoal=1; uint16 PackageRedundancyMax=1;"
                       "uint16 PackageRedundancyMin=1");
    expectInstance("TRV_KQStorageRedundancySet",
                   "*InstanceID=TRV_KQStorageRedundancySet-" + VOLUME +
                       "; ElementName=Storage Redundancy Set; uint16 RedundancyStatus=2;"
                       "uint16 LoadBalanceAlgorithm=2; uint32 MinNumberNeeded=0; uint32 MaxNumberSupported=0;"
                       "uint16 TypeOfSet={5}");
    // ElementsAre also checks the order, so the associations must come with rising device numbers.
    // DeviceNumber has no type in front because it is a text.
    EXPECT_THAT(extrasOf("TRV_KQSCSIProtocolControllerStorageVolume"),
                ElementsAre("uint16 DeviceAccess=2; DeviceNumber=0", "uint16 DeviceAccess=2; DeviceNumber=1",
                            "uint16 DeviceAccess=2; DeviceNumber=2"));
    EXPECT_EQ(Texts(3, "uint16 IsCurrent=1; uint16 IsDefault=1"),
              extrasOf("TRV_KQStorageVolumeStorageSetting"));
}

// Follows one disk, the one in bay 6, through the classes that describe it. The serial number
// F2000B02 ties them together, alone or after the model as OF200-F2000B02.
TEST_F(ElementsTest, TheSolidStateDisk) {
    std::string const place = "Port: 1I Box: 1 Bay: 6";
    std::string const names = "Name=F2000B02; ElementName=" + place + ";";
    // The solid state figures appear on the drive under names that start with SSD. A hard disk has
    // none of these, as the end of this test shows.
    expectInstance("TRV_KQDiskDrive",
                   storage("TRV_KQDiskDrive", "OF200-F2000B02") + names + ok("Physical Disk") + ENABLED +
                       "uint64 SSDTotalPowerOnHours=3411; uint64 SSDPercentageEnduranceUsed=3;"
                       "uint64 SSDLifeRemaining=4413; uint16 SSDWearStatus=1; uint16 DriveConfiguration=1;"
                       "boolean DriveHasMNPData=true; uint16 DriveInterface=3; uint16 DrivePlacement=1;"
                       "uint32 DriveRotationalSpeed=0; uint32 NegotiatedDataWidth=1;"
                       "uint64 NegotiatedSpeed=6000000000; uint16 GlimDriveCarrierAuthStatus=2");
    // Has the same DeviceID as the drive, so the two are told apart by their class. ExtentStatus
    // stands between the status and the enabled group here.
    expectInstance(
        "TRV_KQStorageExtent",
        storage("TRV_KQStorageExtent", "OF200-F2000B02") + names + ok("Physical Disk") +
            "uint16 ExtentStatus={2};" + ENABLED +
            "uint64 BlockSize=512; uint64 ConsumableBlocks=390721968;"
            "uint64 NumberOfBlocks=390721968; boolean Primordial=true; uint64 TotalPowerOnHours=3411");
    expectInstance("TRV_KQDiskPhysicalPackage",
                   "*CreationClassName=TRV_KQDiskPhysicalPackage;"
                   "*Tag=TRV_KQDiskPhysicalPackage-OF200-F2000B02; SerialNumber=F2000B02;" +
                       all({"ElementName", "Name"}, place) +
                       "Manufacturer=Orvane  ; Model=OF200; boolean HotSwappable=true;"
                       "uint16 RemovalConditions=4;" +
                       NO_PART + "Description=Kavrel Disk Drive Physical Package");
    expectInstance("TRV_KQDiskDriveLocation", "*Name=TRV_KQDiskDriveLocation; *PhysicalPosition=F2000B02;" +
                                                  all({"Caption", "Description", "ElementName"},
                                                      "Kavrel A80 Physical Drive - " + place) +
                                                  "ElementLocationTag=6; uint16 ElementLocationTagDesc=20");
    // Disk firmware has a free text version, OC02, and therefore no MajorVersion, unlike the two
    // kinds of carrier firmware below.
    expectInstance("TRV_KQDiskDriveFirmware",
                   diskFirmware("TRV_KQDiskDriveFirmware", "Disk Drive Firmware", "VersionString=OC02;"));
    expectInstance(
        "TRV_KQGlimDriveCarrierAppFirmware",
        diskFirmware("TRV_KQGlimDriveCarrierAppFirmware", "Glim Drive Carrier Application Firmware",
                     "uint16 MajorVersion=11; VersionString=11;"));
    expectInstance(
        "TRV_KQGlimDriveCarrierBootldrFirmware",
        diskFirmware("TRV_KQGlimDriveCarrierBootldrFirmware", "Glim Drive Carrier Bootloader Firmware",
                     "uint16 MajorVersion=6; VersionString=6;"));

    Texts const statistics = listed(find("TRV_KQMediaAccessStatData", "ElementName", place));
    // Three describing properties and 23 counters. This must end the test on failure, since the
    // lines below take the first four entries and the last one.
    ASSERT_EQ(3u + 23, statistics.size());
    // The first three entries are the describing ones, which remain even when the counters can't
    // be read; the fourth is the first counter. See CountersThatCannotBeReadAreLeftOut.
    EXPECT_THAT(Texts(statistics.begin(), statistics.begin() + 4),
                ElementsAre("*InstanceID=TRV_KQMediaAccessStatData-OF200-F2000B02",
                            "datetime SampleInterval=00000000000000.000000:000", "ElementName=" + place,
                            "uint64 AbortedCommands=0"));
    EXPECT_EQ("uint64 ServiceHours=3411", statistics.back());

    // The counterpart: a hard disk must not have the solid state properties at all, not even with
    // zeros.
    Texts const hardDisk = listed(driveInBay(1));
    // The number is 2^64 - 1, the largest uint64, so the property is present on this disk without
    // a real count of hours.
    EXPECT_THAT(hardDisk, Contains("uint64 TotalPowerOnHours=18446744073709551615"));
    EXPECT_THAT(hardDisk, testing::Not(Contains(testing::HasSubstr("SSD"))));
}

// Covers the enclosure, its processor, its cage and the locations. Their keys use the identifier
// 1-0, with the class name in front of it for the cage and the firmware.
TEST_F(ElementsTest, TheEnclosure) {
    std::string const place = "Port: 1I Box: 1";
    // Unlike the controller's and the disks' manufacturer, this one has no blanks at its end.
    std::string const make = "Manufacturer=Orvane; Model=Drive Cage;" + NO_PART;
    expectInstance("TRV_KQStorageEnclosure",
                   "*CreationClassName=TRV_KQStorageEnclosure; *Tag=1-0; SerialNumber=CAGE0107;" +
                       all({"ElementName", "Name"}, place) + make +
                       "Description=Kavrel Enclosure Physical Package; uint16 RemovalConditions=2;"
                       "uint16 Location=1");
    // Even in good health the processor has four operational status values and no descriptions, so
    // ok() doesn't fit.
    expectInstance("TRV_KQStorageEnclosureProcessor",
                   "*CreationClassName=TRV_KQStorageEnclosureProcessor; *Name=1-0; NameFormat=Other;"
                   "ElementName=Port: 1I Box: 1; IdentifyingDescriptions={Other Vendor Specific Name};"
                   "OtherIdentifyingInfo={1I:1}; uint16 HealthState=5;"
                   "uint16 OperationalStatus={2, 32769, 32774, 32777};" +
                       ENABLED + "uint16 Dedicated={2}; OtherDedicatedDescriptions={VAD}");
    expectInstance("TRV_KQStorageEnclosureLocation",
                   "*Name=TRV_KQStorageEnclosureLocation; *PhysicalPosition=1-0;" +
                       all({"Caption", "Description", "ElementName"}, place) +
                       "ElementLocationTag=Internal; uint16 ElementLocationTagDesc=19");
    expectInstance("TRV_KQDriveCage",
                   "*CreationClassName=TRV_KQDriveCage; *Tag=TRV_KQDriveCage-1-0; SerialNumber=CAGE0107;"
                   "Name=CAGE0107; ElementName=Port: 1I;" +
                       make +
                       "Description=Kavrel Drive Cage; uint16 RemovalConditions=2; uint16 BackplaneSpeed=0;"
                       "uint32 DriveBays=8; uint16 DuplexLocation=0");
    expectInstance("TRV_KQDriveCageLocation",
                   "*Name=TRV_KQDriveCageLocation; *PhysicalPosition=1-0;" +
                       all({"Caption", "Description", "ElementName"}, "Drive Cage") +
                       "ElementLocationTag=Non Duplex; uint16 ElementLocationTagDesc=22;"
                       "LocationInformation={1I}; uint16 LocationInfoDesc={13}");
    std::string const firmware = "Storage Enclosure Processor Firmware";
    // The minor version is a number, so the "06" in 1.06 becomes 6. IsEntity comes after the
    // versions here, whereas the other firmware classes have it before the manufacturer.
    expectInstance("TRV_KQEnclosureFirmware",
                   "*InstanceID=QZT:TRV_KQEnclosureFirmware-1-0;" +
                       all({"Caption", "Name", "Description"}, firmware) + "Manufacturer=Orvane;" +
                       classified(firmware) +
                       "VersionString=1.06; uint16 MajorVersion=1; uint16 MinorVersion=6;"
                       "boolean IsEntity=true; ElementName=Drive Cage;" +
                       identity("Drive Cage", "Storage Device"));
}

// Compares the initiator side, at the controller's port 2I, with the target side, at the disk.
// Initiator endpoints have Role 2, target endpoints Role 3.
TEST_F(ElementsTest, SasPortsAndEndpoints) {
    std::string const scsi = "uint16 ProtocolIFType=1; OtherTypeDescription=SCSI;";
    // Status and health are spelled out because this class has OperationalStatus before
    // HealthState. The DeviceID joins the controller's serial number and the port with a colon,
    // which is what pathStates() cuts apart.
    expectInstance("TRV_KQISASPort", device("TRV_KQISASPort", "*DeviceID=KA80X00317:2I;") +
                                         "uint16 PortType=94; ElementName=Port:2I; Caption=Port:2I;"
                                         "uint16 OperationalStatus={2}; uint16 HealthState=5;"
                                         "StatusDescriptions={Controller port is operating properly};" +
                                         ENABLED + "uint16 UsageRestriction=4");
    expectInstance("TRV_KQISASSCSIProtocolEndpoint",
                   device("TRV_KQISASSCSIProtocolEndpoint", "*Name=KA80X00317:2I;") +
                       all({"ElementName", "Caption"}, "Protocol Endpoint for Port:2I") + scsi +
                       "uint16 Role=2;" + ok("Endpoint") + ENABLED);
    // The port of the disk has the number 0 after the colon, and that alone is its ElementName and
    // Caption.
    expectInstance("TRV_KQTSASPort", device("TRV_KQTSASPort", "*DeviceID=OF200-F2000B02:0;") +
                                         "uint16 PortType=94; ElementName=0; Caption=0;" + ok("Target port") +
                                         ENABLED + "uint16 UsageRestriction=4");
    expectInstance("TRV_KQTSASSCSIProtocolEndpoint",
                   device("TRV_KQTSASSCSIProtocolEndpoint", "*Name=OF200-F2000B02:0;") +
                       all({"ElementName", "Caption"}, "Protocol Endpoint for 0") + scsi + "uint16 Role=3;" +
                       ok("Endpoint") + ENABLED);
    // One path for each of the seven disks, all in state 2.
    EXPECT_EQ(Texts(7, "uint32 State=2"), extrasOf("TRV_KQSCSIInitiatorTargetLogicalUnitPath"));
}

TEST_F(ElementsTest, AllFirmwareIsCurrent) {
    // Asks for the CIM base class, which gathers the associations of several of this provider's
    // classes in one call.
    Texts const extras = extrasOf("CIM_ElementSoftwareIdentity");
    // One for the controller's firmware, one for the enclosure's, and three for each of the seven
    // disks: its own, the carrier application and the carrier bootloader. That makes 23, all with
    // the same status.
    EXPECT_EQ(Texts(1 + 1 + 3 * 7, "uint16 ElementSoftwareStatus={2, 6}; uint16 UpgradeCondition=3"), extras);
}

TEST_F(ElementsTest, ASpareStandsIn) {
    // Both changes go in together, so the volume is seen with a failed disk and a rebuild in
    // progress at once. Index 1 is the volume VOLUME, and index 3 the disk S6000C19.
    changeAndPoll({{"/drives/3/working", false}, {"/volumes/1/progress", 37}});

    auto const standIn = manager.enumInstances(NAMESPACE, "TRV_KQSpareExtentStorageExtent").at(0);
    EXPECT_EQ(1u, count("TRV_KQSpareExtentStorageExtent"));
    // Follows the reference in the given role to the instance it names, which also shows that the
    // end of the association exists.
    auto const extent = [&](char const* role) {
        return manager.getInstance(standIn.getProperty(role).as<CmpiCpp::CmpiObjectPath>());
    };
    // The Antecedent is the spare that takes over, the Dependent the disk it replaces. Both ends
    // are storage extents, so their roles alone tell them apart. Only the properties that the
    // failure affects are compared.
    EXPECT_THAT(listed(extent("Antecedent")),
                testing::IsSupersetOf(
                    {"Name=S6000C31", "uint16 OperationalStatus={2, 32773}", "uint16 ExtentStatus={11}"}));
    EXPECT_THAT(listed(extent("Dependent")),
                testing::IsSupersetOf({"Name=S6000C19", "uint16 OperationalStatus={6}"}));
    // The 37 set as the volume's progress above comes back as PercentComplete. The healthy volume
    // in PoolsAndVolumes doesn't have this property.
    EXPECT_THAT(listed(find("TRV_KQStorageVolume", "Name", VOLUME)),
                testing::IsSupersetOf({"uint16 OperationalStatus={3, 32777}", "uint16 PercentComplete=37"}));
    EXPECT_EQ("4",
              text(find("TRV_KQStorageRedundancySet", "InstanceID", "TRV_KQStorageRedundancySet-" + VOLUME),
                   "RedundancyStatus"));

    // The association lives only as long as the spare is in use: once the disk works again it must
    // be gone.
    changeDrive(3, "working", true);
    EXPECT_EQ(0u, count("TRV_KQSpareExtentStorageExtent"));
}

TEST_F(ElementsTest, TheCollectionHasTheWorstOfTheArrays) {
    // Reads the collection afresh on each call and joins both properties, giving "{2}{...}".
    // Status and sentence are thus checked against each other in one comparison.
    auto const group = [&] {
        auto const collection = only("TRV_KQStorageSpecificCollection");
        return text(collection, "GroupOperationalStatus") + text(collection, "GroupStatusDescriptions");
    };
    std::string const failed =
        "{6}{One or more of the Array Controllers have failed, one or more of the Storage Enclosures have "
        "failed, one or more of the logical drives have failed}";
    // A copy taken before the first change. It is needed further down to undo a whole series of
    // changes at once.
    json const healthy = machine->get("/arrays/0");
    // One failed drive degrades the group to 3. The description then also names physical drives,
    // which the text for failed arrays doesn't.
    changeDrive(0, "working", false);
    EXPECT_EQ(
        "{3}{One or more of the Array Controllers are not OK but not failed, one or more of the Storage "
        "Enclosures are not OK but not failed, one or more of the physical drives are not OK or one or more "
        "of the logical drives are not OK but not failed}",
        group());
    EXPECT_THAT(log.texts(), Contains("Controller Operational Status bad, 3"));
    // With drives 0 and 1 both down a logical drive has failed, and the group goes from 3 to 6.
    changeDrive(1, "working", false);
    EXPECT_EQ(failed, group());
    // The log isn't cleared in between, so this searches among the earlier messages. A first bad
    // status is logged as "bad", a later one as a change with the old and the new value.
    EXPECT_THAT(log.texts(), Contains("Controller Operational Status change, Old: 3 New: 6"));

    changeAndPoll({{"/drives/0/working", true}, {"/drives/1/working", true}});
    EXPECT_EQ("{2}{Storage Arrays are operating properly}", group());

    constexpr int NO_KNOWN_STATE = 99;
    // A state the provider doesn't know gives the array system status 0, which is numerically the
    // lowest, yet the group must count it as failed. So the worst status can't be found by
    // comparing numbers alone.
    changeAndPoll({{"/volumes/0/state", NO_KNOWN_STATE}});
    EXPECT_EQ("{0}", text(only("TRV_KQArraySystem"), "OperationalStatus"));
    EXPECT_EQ(failed, group());

    // In the healthy description the first volume's state is 0. State 3 leads to group status 3
    // and state 1 to group status 6.
    struct Case {
        int firstVolumeState;
        int secondVolumeState;
        std::string status;
    };
    // The empty path stands for the whole description, so the copy replaces everything, including
    // the unknown state.
    restartWith({{"", healthy}});
    addSecondController();
    // The cases come in both orders, 3 with 1 and 1 with 3, so that neither the first nor the last
    // controller may simply decide. The last case has two good arrays and must bring the group
    // back to 2.
    for (auto const& [first, second, status] :
         {Case{0, 3, "3"}, Case{3, 1, "6"}, Case{1, 3, "6"}, Case{3, 0, "3"}, Case{0, 0, "2"}}) {
        SCOPED_TRACE(testing::Message() << first << " and " << second);
        // The first controller is changed without a poll, so that both states are in place when
        // changeAndPoll runs for the second.
        change({{"/volumes/0/state", first}}, 0);
        changeAndPoll({{"/volumes/0/state", second}}, 1);
        EXPECT_EQ("{" + status + "}",
                  text(only("TRV_KQStorageSpecificCollection"), "GroupOperationalStatus"));
        // Looks at the latest post only. The second and third case both end in 6, so this can't
        // tell whether the third one posted again.
        EXPECT_EQ("PostStatus TRV_KQStorageSpecificCollection " + status, baseServer->posts.back());
    }
}

TEST_F(ElementsTest, ACarrierFailsItsAuthentication) {
    // The value 2 set here isn't the published one: GlimDriveCarrierAuthStatus becomes 3, while a
    // healthy carrier has 2, as TheSolidStateDisk shows.
    changeDrive(5, "carrierAuthentication", 2);
    char const* const descriptions =
        "StatusDescriptions={Physical Disk has Degraded., The physical drive was not able to be "
        "authenticated and could not be validated.}";
    // The drive itself is reported as degraded, and an additional property explains the
    // authentication status in words.
    EXPECT_THAT(listed(driveInBay(6)),
                testing::IsSupersetOf({"uint16 HealthState=10", "uint16 OperationalStatus={3, 32775}",
                                       descriptions, "uint16 GlimDriveCarrierAuthStatus=3",
                                       "OtherGlimDriveCarrierAuthStatus=Internal Command Failure"}));
    // The carrier's firmware must stay published with version 0 instead of disappearing, so
    // clients still find the instance under the same InstanceID.
    expectInstance(
        "TRV_KQGlimDriveCarrierAppFirmware",
        diskFirmware("TRV_KQGlimDriveCarrierAppFirmware", "Glim Drive Carrier Application Firmware",
                     "uint16 MajorVersion=0; VersionString=0;"));
}

// Disks without a usable serial number must still have distinct identifiers, and each must lead to
// its own statistics.
TEST_F(ElementsTest, EachDiskFindsItsOwnDataWhateverItsSerialNumber) {
    // One serial number with blanks inside and in front, two empty ones, and two of blanks with
    // different lengths.
    Texts const serialNumbers = {"  AB 12", "", "", "    ", "  "};
    Settings settings;
    // The same model everywhere leaves the serial number as the only thing that could tell the
    // disks apart. The count of sectors marks whose data is whose: drive 2 gets 102.
    for (size_t drive = 0; drive < serialNumbers.size(); ++drive) {
        settings.emplace_back("/drives/" + std::to_string(drive) + "/serialNumber", serialNumbers[drive]);
        settings.emplace_back("/drives/" + std::to_string(drive) + "/sectorsRead", 100 + drive);
        settings.emplace_back("/drives/" + std::to_string(drive) + "/model", "M0");
    }
    restartWith(settings);
    EXPECT_THAT(problems(), IsEmpty());
    // Four of the seven disks now have no serial number, and these have no firmware instance. The
    // first disk and the two unchanged ones remain.
    EXPECT_EQ(3u, count("TRV_KQDiskDriveFirmware"));
    int bay = 0;
    // Blanks are taken out, so "  AB 12" with model M0 gives M0-AB12. Where nothing is left, the
    // identifier is made from the place instead: 1-0:2 for bay 2.
    for (char const* const id : {"M0-AB12", "1-0:2", "1-0:3", "1-0:4", "1-0:5"}) {
        auto const drive = driveInBay(++bay);
        EXPECT_EQ(id, text(drive, "DeviceID"));
        // Goes through the association instead of searching by name, since a mix-up of identifiers
        // would show in this link.
        auto const statistics =
            manager.associators(drive.getPath(), {"TRV_KQDiskDriveMediaAccessStatData", "", "", ""});
        ASSERT_EQ(1u, statistics.size());
        // Bay is one more than the drive's index, so 100 + drive is 99 + bay: bay 3 is drive 2
        // with 102 sectors.
        EXPECT_EQ(std::to_string(99 + bay), text(statistics[0], "SectorsRead"));
    }
}

TEST_F(ElementsTest, CountersThatCannotBeReadAreLeftOut) {
    // Looks the instance up again on each call, because the values change with the polls in
    // between.
    auto const statistics = [&] {
        return find("TRV_KQMediaAccessStatData", "ElementName", "Port: 1I Box: 1 Bay: 6");
    };
    changeAndPoll({{"/drives/5/hardReadErrors", 500}});
    EXPECT_EQ("500", text(statistics(), "HardReadErrors"));

    // Taken after the error count was set, so putting it back also restores the 500.
    json const answering = machine->get("/arrays/0/drives/5");
    // Two ways for the counters to be unavailable: the disk doesn't work at all, or it works but
    // its answer to the statistics request has a bad status. Both must look the same to a client.
    for (auto const& fault :
         Settings{{"/drives/5/working", false}, {"/drives/5/answers/senseStatistics/status", 4}}) {
        SCOPED_TRACE(fault.first);
        changeAndPoll({fault});
        EXPECT_EQ("false", text(driveInBay(6), "DriveHasMNPData"));
        // Just the describing properties are left. The counters are missing rather than 0, which a
        // client could take for a real count.
        EXPECT_THAT(listed(statistics()), ElementsAre("*InstanceID=TRV_KQMediaAccessStatData-OF200-F2000B02",
                                                      "datetime SampleInterval=00000000000000.000000:000",
                                                      "ElementName=Port: 1I Box: 1 Bay: 6"));

        // Replaces the whole drive, which removes the fault wherever it was set. The second round
        // thus starts with a disk that answers.
        changeAndPoll({{"/drives/5", answering}});
        EXPECT_EQ("500", text(statistics(), "HardReadErrors"));
    }
}

// Return values: 0 for success, 17 for a request that isn't accepted, and 2 when the command
// itself fails.
TEST_F(ElementsTest, IdentifyMakesDrivesBlink) {
    auto const drive = driveInBay(6).getPath();
    auto const volume = find("TRV_KQStorageVolume", "Name", VOLUME).getPath();
    for (auto const& path : {drive, volume}) {
        // Cleared for each path, or the warning from the drive's round would still be there in the
        // volume's.
        log.clear();
        EXPECT_EQ("17", identify(path, uint32_t{5}, "Reset"));
        EXPECT_EQ("17", identify(path, uint16_t{5}));
        // The two refusals above must not log a warning, which ties the one checked below to the
        // missing argument.
        EXPECT_THAT(log.texts(Logger::Level::Warn), IsEmpty());
        EXPECT_EQ("17",
                  manager.invokeMethod(path, "Identify", CmpiCpp::makeCmpiArgs(nullptr)).returnValue.str());
        EXPECT_THAT(log.texts(Logger::Level::Warn),
                    ElementsAre(":invokeMethod Identify, failed to extract Duration arg"));
    }
    // An extent stands for the same disk but can't be identified. The next line shows that none of
    // the refused calls made a drive blink.
    EXPECT_EQ("17", identify(find("TRV_KQStorageExtent", "Name", "F2000B02").getPath()));
    EXPECT_EQ("null", blinking());

    EXPECT_EQ("0", identify(drive));
    // The drive in bay 6 has index 5.
    EXPECT_EQ("[5]", blinking());
    EXPECT_EQ("0", identify(volume));
    // A volume makes a group of drives blink. The new selection replaces the old one, so 5 is no
    // longer in it.
    EXPECT_EQ("[2,3,4,6]", blinking());

    // The request is valid now, but the command to the controller fails, so the result is 2 and
    // not 17.
    change({{"/answers/blinkPhysicalDrives/errno", EIO}});
    EXPECT_EQ("2", identify(drive));
    EXPECT_EQ("2", identify(volume));
}

// With one path there is nothing to compare it with, so its state follows the disk: 2 while the
// disk works, 5 when it doesn't. A predicted failure doesn't count; it stays set to the end, and
// the last check still expects 2.
TEST_F(ElementsTest, ASinglePathIsAsGoodAsItsDisk) {
    changeDrive(0, "predictiveFailure", true);
    EXPECT_THAT(pathStates(), ElementsAre("1I:2"));
    changeDrive(0, "working", false);
    EXPECT_THAT(pathStates(), ElementsAre("1I:5"));
    changeDrive(0, "working", true);
    EXPECT_THAT(pathStates(), ElementsAre("1I:2"));
}

TEST_F(ElementsTest, PathsAreGainedFailAndVanish) {
    json const first = {{"port", "1I"}, {"box", 1}};
    json const second = {{"port", "2I"}, {"box", 1}};
    // A copy of the first path with a mark added, so port and box stay the same and it is
    // recognised as the same path.
    json failed = first;
    failed["failed"] = true;

    // A second path appears while the first is in use: the first keeps state 2 and the other gets
    // 3.
    changeDrive(0, "paths", json::array({first, second}));
    EXPECT_THAT(pathStates(), UnorderedElementsAre("1I:2", "2I:3"));
    // The first path fails and the second becomes active in one step, so the states change to 5
    // and 2.
    changeAndPoll({{"/drives/0/paths", json::array({failed, second})}, {"/drives/0/activePath", 1}});
    EXPECT_THAT(pathStates(), UnorderedElementsAre("1I:5", "2I:2"));
    // The active path is an index into the list. The second path is the only entry left, so its
    // index is now 0.
    changeAndPoll({{"/drives/0/paths", json::array({second})}, {"/drives/0/activePath", 0}});
    // A path that is no longer reported isn't removed from the associations; it stays with state
    // 0, which sets it apart from the failed one with 5.
    EXPECT_THAT(pathStates(), UnorderedElementsAre("1I:0", "2I:2"));
    EXPECT_THAT(problems(), IsEmpty());
}

}  // namespace

}  // namespace TRV
