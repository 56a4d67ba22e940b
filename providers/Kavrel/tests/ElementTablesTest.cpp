// The classes on records that are made up: most of these states no simulated controller has.

#include <gmock/gmock.h>

#include "ProviderFramework/testing/PluginTest.h"
#include "ProviderFramework/util/TRVUtil.h"
#include "elements/Associations.h"

namespace TRV {

namespace {

using CmpiCpp::CmpiInstance;
using testing::ElementsAre;
using testing::IsEmpty;

constexpr int CONTROLLER = 2;
constexpr uint64_t ALL_ONES = UINT64_MAX;

/// "5; {2}; absent"
std::string values(CmpiInstance const& instance, std::initializer_list<char const*> properties) {
    std::string all;
    char const* separator = "";
    for (char const* const property : properties) {
        all += std::exchange(separator, "; ") + text(instance, property);
    }
    return all;
}

std::string health(CmpiInstance const& instance) {
    return values(instance, {"HealthState", "OperationalStatus", "StatusDescriptions"});
}

KavrelPhysicalPaths pathsThrough(std::vector<std::string> const& ports) {
    KavrelPhysicalPaths paths;
    for (std::string const& port : ports) {
        paths.emplace_back(port, 4, KavrelPhysicalPathStatusEnum::Active);
    }
    return paths;
}

class ElementTablesTest : public testing::Test {
  protected:
    ElementTablesTest() {
        TRVUtil::setBroker(manager.broker());
        data.setControllerSerialNumber("KA 80");
        volume.setSerialNumber("0a0b");
        disk.setSerialNumber("S1");
        disk.setModel("M");
        disk.setEnclosureBoxNumber(1);
        disk.setBay(7);
        disk.setPaths(pathsThrough({"1I"}));
        enclosure.setEnclosureBoxNumber(3);
        enclosure.setBoxNumber(4);
    }

    /// Makes the records the last seen ones.
    void store() {
        controller.setLastKQData(data);
        controller.setLastLogicalDisks(KavrelLogicalDisks{volume});
        controller.setLastAllPhysicalDisks(KavrelPhysicalDisks{disk});
        controller.setLastAllEnclosures(KavrelEnclosures{enclosure});
    }
    template <typename Class, typename... Records>
    std::shared_ptr<Class> make(Records const&... records) {
        return std::make_shared<Class>(logger, CONTROLLER, records..., &controller);
    }
    template <typename Class, typename... Records>
    CmpiInstance show(Records const&... records) {
        store();
        return make<Class>(records...)->getInstance();
    }

    LogCapture log;
    sim::ObjectManager manager;
    Logger logger{"TRVKavrel"};
    KavrelController controller;
    KavrelControllerData data;
    KavrelLogicalDisk volume;
    KavrelPhysicalDisk disk;
    KavrelEnclosure enclosure;
};

TEST_F(ElementTablesTest, TellsWhereTheControllerIs) {
    auto const at = [](uint8_t kind, uint8_t number) {
        physloc_t location = BMC_physloc_NULL;
        location.byte[0] = kind;
        location.byte[2] = number;
        return location;
    };
    struct {
        physloc_t place;
        char const *plain, *full, *capabilities, *portType, *location;
    } const cases[] = {
        {at(0x75, 3), "Kavrel in Slot 3", "Kavrel in Slot 3", "Kavrel in Slot 3", "82",
         "3; Slot 3; 23; {3}; {3}"},
        {at(0x75, 0), "Kavrel in Slot 0", "Kavrel in Slot 0", "Kavrel Embedded 2", "81",
         "0; Slot 0; 23; {3}; {0}"},
        {at(0x70, 6), "Kavrel Enclosure 6", "Kavrel External Enclosure 6", "Kavrel Embedded 2", "81",
         "2; Enclosure 6; 23; {3}; {0}"},
        {at(0x78, 0), "Kavrel Embedded Device", "Kavrel Embedded Device", "Kavrel Embedded 2", "81",
         "2; Embedded Device; 23; {3}; {0}"},
        {BMC_physloc_NULL, "Kavrel Unknown", "Kavrel Unknown", "Kavrel External 2", "1",
         "2; Unknown; 3; {3}; {0}"},
    };
    for (auto const& row : cases) {
        SCOPED_TRACE(row.full);
        data.setPhysloc(row.place);
        for (auto const& instance :
             {show<TRV_KQPhysicalPackage>(), show<TRV_KQArrayControllerPhysicalPackage>(),
              show<TRV_KQProduct>(), show<TRV_KQPortController>(), show<TRV_KQSCSIProtocolEndpoint>()}) {
            EXPECT_EQ(row.plain, text(instance, "ElementName")) << instance.getClassName().str();
        }
        for (auto const& instance : {show<TRV_KQArraySystemLocation>(), show<TRV_KQArrayControllerLocation>(),
                                     show<TRV_KQDAPort>(), show<TRV_KQSCSIProtocolController>()}) {
            EXPECT_EQ(row.full, text(instance, "ElementName")) << instance.getClassName().str();
        }
        EXPECT_EQ(row.full + std::string(": Primordial Pool"),
                  text(show<TRV_KQPrimordialPool>(), "ElementName"));
        EXPECT_EQ(row.full + std::string(": Array 1"), text(show<TRV_KQStoragePool>("1"), "ElementName"));
        EXPECT_EQ(row.capabilities, text(show<TRV_KQStorageCapabilities>(""), "ElementName"));
        EXPECT_EQ(row.portType, text(show<TRV_KQDAPort>(), "PortType"));
        EXPECT_EQ(row.location, values(show<TRV_KQArraySystemLocation>(),
                                       {"PhysicalPosition", "ElementLocationTag", "ElementLocationTagDesc",
                                        "LocationInfoDesc", "LocationInformation"}));
        EXPECT_EQ("23", text(show<TRV_KQArrayControllerLocation>(), "ElementLocationTagDesc"));
    }
}

TEST_F(ElementTablesTest, PathsFollowTheControllersRecord) {
    auto const package = make<TRV_KQPhysicalPackage>();
    auto const drive = make<TRV_KQDiskDrive>(disk);
    store();
    EXPECT_EQ("KA80; KA80; KA80", values(package->getInstance(), {"Tag", "Name", "SerialNumber"}));
    data.setControllerSerialNumber("NoSerialNum0000050000");
    store();
    EXPECT_EQ("NoSerialNum0000050000; NoSerialNum0000050000; absent",
              values(package->getInstance(), {"Tag", "Name", "SerialNumber"}));
    EXPECT_EQ("NoSerialNum0000050000", drive->getPath().getKey("SystemName").str());
}

TEST_F(ElementTablesTest, PortsHaveTheControllersStatusAndBus) {
    struct {
        int value;
        char const *portController, *port, *bus;
    } const cases[] = {
        {0, "0; {0}; {Port controller Unknown}", "0; {0}; {Array port Unknown}", "Unknown"},
        {1, "5; {2}; {Port controller is operating properly}", "0; {0}; {Array port Unknown}", "SCSI"},
        {2, "10; {3}; {Port controller Degraded}", "5; {2}; {Array port is operating properly}", "SAS/SATA"},
        {3, "20; {6}; {Port controller Failed}", "20; {6}; {Array port Failed}", "SAS/SATA"},
        {4, "0; {0}; {Port controller Unknown}", "0; {0}; {Array port Unknown}", "Unknown"},
    };
    for (auto const& row : cases) {
        SCOPED_TRACE(row.value);
        data.setControllerOperationalStatus(controllerOperationalStatusEnum{row.value});
        data.setControllerStatus(controllerStatusEnum{row.value});
        data.setControllerType(controllerTypeEnum{row.value});
        EXPECT_EQ(row.portController, health(show<TRV_KQPortController>()));
        EXPECT_EQ(row.port, health(show<TRV_KQDAPort>()));
        EXPECT_EQ(row.bus, text(show<TRV_KQPortController>(), "OtherControllerType"));
    }
}

TEST_F(ElementTablesTest, VolumeStatus) {
    std::string const degraded = "; {Logical Disk is degraded, Logical Disk Extended Status: ";
    struct {
        int status;
        std::string health;
        char const* extent = "{2}";
    } const cases[] = {
        {2, "5; {2}; {Logical Disk is operating properly}"},
        {3, "25; {6}; {Logical Disk has failed.}"},
        {4,
         "25; {6, 32781}; {Logical Disk has failed., Logical Disk has had a failure on all of the paths to "
         "its physical drives.}"},
        {-1, "0; {0}; {Logical Disk Unknown}"},
        {1, "0; {0}; {Logical Disk Unknown}"},
        {32767, "0; {0}; {Logical Disk Unknown}"},
        {32768, "10; {3, 32768}" + degraded + "Bad Drive Connection}"},
        {32769, "10; {3, 32769}" + degraded + "Currently Expanding}"},
        {32772, "10; {3, 32772}" + degraded + "Interim Recovery}", "{11}"},
        {32776, "10; {3, 32776}" + degraded + "Ready for Recovery}", "{11}"},
        {32777, "10; {3, 32777}" + degraded + "Currently Recovering}", "{11}"},
        {32784, "10; {3, 32784}" + degraded + "illegal value}"},
    };
    for (auto const& row : cases) {
        volume.setStatus(KavrelLogicalDiskStatusEnum{row.status});
        auto const instance = show<TRV_KQStorageVolume>(volume);
        EXPECT_EQ(row.health, health(instance)) << row.status;
        EXPECT_EQ(row.extent, text(instance, "ExtentStatus")) << row.status;
    }
    volume.setPercentComplete(0);
    EXPECT_EQ("absent; absent", values(show<TRV_KQStorageVolume>(volume), {"PercentComplete", "OSName"}));
}

TEST_F(ElementTablesTest, RaidLevels) {
    struct {
        int tolerance;
        std::string name, redundancy;
    } const cases[] = {
        {0, "Unknown", "false; absent; absent"},
        {1, "RAID 0", "false; 1; 0"},
        {2, "RAID 1", "true; 2; 1"},
        {3, "RAID 1 + 0", "true; 2; 1"},
        {4, "RAID 4", "true; 1; 1"},
        {5, "RAID 5", "true; 1; 1"},
        {6, "RAID 5 + 1", "true; 2; 1"},
        {7, "RAID 6", "true; 1; 2"},
        {8, "RAID 50", "true; 1; 2"},
        {9, "RAID 60", "true; 1; 2"},
        {10, "RAID RAM", "true; absent; absent"},
        {11, "No RAID", "true; absent; absent"},
        {12, "illegal tolerance value", "true; absent; absent"},
        {-1, "illegal tolerance value", "false; absent; absent"},
    };
    for (auto const& row : cases) {
        SCOPED_TRACE(row.tolerance);
        volume.setTolerance(KavrelLogicalToleranceEnum{row.tolerance});
        EXPECT_EQ("Logical Volume 1 (" + row.name + "); " + row.redundancy,
                  values(show<TRV_KQStorageVolume>(volume),
                         {"ElementName", "NoSinglePointOfFailure", "DataRedundancy", "PackageRedundancy"}));
        auto const setting = show<TRV_KQStorageSetting>(volume);
        EXPECT_EQ(row.name, text(setting, "ElementName"));
        for (std::string const bound : {"Goal", "Max", "Min"}) {
            EXPECT_EQ(row.redundancy,
                      values(setting, {"NoSinglePointOfFailure", ("DataRedundancy" + bound).c_str(),
                                       ("PackageRedundancy" + bound).c_str()}));
        }
    }
}

TEST_F(ElementTablesTest, RedundancyIsLostWithTheLastSpareOrTheVolume) {
    auto const set = make<TRV_KQStorageRedundancySet>(volume);
    auto const status = [&] { return text(set->getInstance(), "RedundancyStatus"); };
    store();
    EXPECT_EQ("2", status());
    log.clear();
    set->manageDynamic(true);
    set->manageDynamic(false);
    EXPECT_THAT(log.texts(), ElementsAre("manageDynamic()", "indications enabled",
                                         "Redundancy State change, Old: 2 New: 4",
                                         "Send Redundancy State change, Old: 2 New: 4", "manageDynamic()"));
    EXPECT_EQ("4", status());

    volume.setAtLeastOneSpareAvailable(true);
    store();
    set->manageDynamic(false);
    EXPECT_EQ("2", status());
    controller.setLastLogicalDisks(KavrelLogicalDisks());
    set->manageDynamic(false);
    EXPECT_EQ("4", status());
}

TEST_F(ElementTablesTest, CapabilitiesCountTheDataDisks) {
    KavrelPhysicalDisks disks(2);
    disks[0].setConfiguration(KavrelPhysicalDiskConfigEnum::Spare);
    disks[1].setConfiguration(KavrelPhysicalDiskConfigEnum::Unconfigured);
    disk.setConfiguration(KavrelPhysicalDiskConfigEnum::Data);
    for (char const* const expected : {"2; false; 0", "1; false; 0", "2; true; 1", "1; true; 1", "2; true; 2",
                                       "1; true; 2", "2; true; 2"}) {
        SCOPED_TRACE(disks.size() - 2);
        controller.setLastAllPhysicalDisks(disks);
        auto const instance = make<TRV_KQStorageCapabilities>("1")->getInstance();
        EXPECT_EQ(expected, values(instance, {"DataRedundancyDefault", "NoSinglePointOfFailureDefault",
                                              "PackageRedundancyDefault"}));
        EXPECT_EQ(expected,
                  values(instance, {"DataRedundancyMax", "NoSinglePointOfFailure", "PackageRedundancyMax"}));
        disks.push_back(disk);
    }
}

TEST_F(ElementTablesTest, OnlyTheRemainingSpaceOfAPoolIsCurrent) {
    disk.setBlockSize(4096);
    disk.setTotalBlocks(5'000'000'000);
    disk.setRemainingBlocks(1'000'000'000);
    store();
    auto const pool = make<TRV_KQStoragePool>("1");
    auto const primordial = make<TRV_KQPrimordialPool>();
    // This controller was never read: it has no current disks.
    EXPECT_EQ("20480000000000; 0",
              values(pool->getInstance(), {"TotalManagedSpace", "RemainingManagedSpace"}));
    EXPECT_EQ("16384000000000",
              text(TRV_KQPrimordialPoolStoragePool(logger, pool, primordial).getInstance(), "SpaceConsumed"));
}

TEST_F(ElementTablesTest, DriveAndExtentStatus) {
    std::string const unknown = "0; {0}; {Physical Disk Unknown}";
    auto const degraded = [](std::string const& status, char const* why) {
        return "10; {3, " + status + "}; {Physical Disk is degraded., Physical Disk has " + why + ".}";
    };
    struct {
        int status;
        std::string extent;
        std::string drive = extent;
        bool gauge = false;
    } const cases[] = {
        {1, "5; {2}; {Physical Disk is operating properly}"},
        {2, "10; {5}; {Physical Disk is predicted to fail.}"},
        {3, "25; {6}; {Physical Disk has failed.}"},
        {4,
         "25; {6, 32771}; {Physical Disk has failed., Physical Disk has had a failure on all of its paths.}"},
        {0, unknown},
        {-1, unknown},
        {32767, unknown},
        {32768, degraded("32768", "secure erase queued")},
        {32769, degraded("32769", "secure erase in progress")},
        {32770, degraded("32770", "completed secure erase")},
        {32771, degraded("32771", "had a failure on one of its paths")},
        {32772, degraded("32772", "unknown extended status")},
        {32773, "5; {2, 32773}; {Physical Disk is operating properly, Physical Disk data is being rebuilt.}"},
        {32774, degraded("32774", "unknown extended status"), unknown},
        {32774, degraded("32774", "unknown extended status"),
         "10; {5, 32774}; {Physical Disk is predicted to fail., A Solid State wear out has occurred.}", true},
        // The controller doesn't authenticate carriers.
        {32775, degraded("32775", "unknown extended status"), unknown, true},
        {32776, degraded("32776", "unknown extended status"), unknown, true},
    };
    for (auto const& row : cases) {
        SCOPED_TRACE(row.status);
        disk.setStatus(KavrelPhysicalDiskStatusEnum{row.status});
        disk.setSupportsGasGauge(row.gauge);
        auto const extent = show<TRV_KQStorageExtent>(disk);
        EXPECT_EQ(row.extent, health(extent));
        EXPECT_EQ(row.status == 32773 ? "{11}" : "{2}", text(extent, "ExtentStatus"));
        EXPECT_EQ(row.drive, health(show<TRV_KQDiskDrive>(disk)));
    }
}

TEST_F(ElementTablesTest, WhatADiskDoesNotSayIsLeftOut) {
    disk.setManufacturer("");
    disk.setModel("");
    disk.setFirmWareRevision("");
    disk.setIsHotSwappable(false);
    disk.setSupportsGasGauge(true);
    KavrelDiskStats statistics;
    statistics.abortedCommands = ALL_ONES;
    statistics.sectorsRead = ALL_ONES - 1;
    statistics.serviceHours = ALL_ONES;
    disk.setHasMNPData(true);
    disk.setDiskStatistics(statistics);

    EXPECT_EQ(
        "-S1; 18446744073709551615; absent",
        values(show<TRV_KQDiskDrive>(disk), {"DeviceID", "SSDLifeRemaining", "GlimDriveCarrierAuthStatus"}));
    EXPECT_EQ("absent; absent; false; 3",
              values(show<TRV_KQDiskPhysicalPackage>(disk),
                     {"Manufacturer", "Model", "HotSwappable", "RemovalConditions"}));
    EXPECT_EQ("absent; absent; {}; absent; absent",
              values(show<TRV_KQDiskDriveFirmware>(disk), {"Manufacturer", "VersionString", "TargetTypes",
                                                           "IdentityInfoType", "IdentityInfoValue"}));
    EXPECT_EQ("absent; 0; 18446744073709551614; absent",
              values(show<TRV_KQMediaAccessStatData>(disk),
                     {"AbortedCommands", "BadTargetErrors", "SectorsRead", "ServiceHours"}));
}

TEST_F(ElementTablesTest, EachCounterHasItsName) {
    disk.setHasMNPData(true);
    disk.setDiskStatistics(
        {1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16, 17, 18, 19, 20, 21, 22, 23});
    auto const instance = show<TRV_KQMediaAccessStatData>(disk);
    int field = 0;
    for (char const* const name : {"AbortedCommands",
                                   "BadTargetErrors",
                                   "ECCRecoveredReadErrors",
                                   "FormatErrors",
                                   "HardReadErrors",
                                   "HardWriteErrors",
                                   "HardwareErrors",
                                   "HotPlugCount",
                                   "MediaFailures",
                                   "NotReadyErrors",
                                   "OtherTimeOuts",
                                   "SCSIBusFaults",
                                   "SectorsRead",
                                   "SectorsWritten",
                                   "SeekCount",
                                   "SeekErrors",
                                   "SpinUpErrors",
                                   "DRQTimeOuts",
                                   "RetryRecoveredReadErrors",
                                   "RetryRecoveredWriteErrors",
                                   "FailedReadRecovers",
                                   "FailedWriteRecovers",
                                   "ServiceHours"}) {
        EXPECT_EQ(std::to_string(++field), text(instance, name)) << name;
    }
}

TEST_F(ElementTablesTest, DiskKeys) {
    auto const keys = [&] {
        return std::vector<std::string>{
            text(show<TRV_KQDiskDrive>(disk), "DeviceID"),
            text(show<TRV_KQStorageExtent>(disk), "DeviceID"),
            text(show<TRV_KQDiskPhysicalPackage>(disk), "Tag"),
            text(show<TRV_KQDiskDriveLocation>(disk), "PhysicalPosition"),
            text(show<TRV_KQMediaAccessStatData>(disk), "InstanceID"),
            text(show<TRV_KQTSASPort>(disk, disk.getPaths()[0], 1), "DeviceID"),
            text(show<TRV_KQTSASSCSIProtocolEndpoint>(disk, disk.getPaths()[0], 1), "Name")};
    };
    disk.setModel("DISK X");
    disk.setSerialNumber("  AB 12");
    EXPECT_THAT(keys(),
                ElementsAre("DISKX-AB12", "DISKX-AB12", "TRV_KQDiskPhysicalPackage-DISKX-AB12", "AB12",
                            "TRV_KQMediaAccessStatData-DISKX-AB12", "DISKX-AB12:1", "DISKX-AB12:1"));
    EXPECT_EQ("  AB 12", text(show<TRV_KQDiskDrive>(disk), "Name"));
    EXPECT_EQ("QZT:TRV_KQDiskDriveFirmware-AB12", text(show<TRV_KQDiskDriveFirmware>(disk), "InstanceID"));

    disk.setSerialNumber("");
    EXPECT_THAT(keys(), ElementsAre("2-1:7", "1:7", "TRV_KQDiskPhysicalPackage-2-1:7", "2-1:7",
                                    "TRV_KQMediaAccessStatData-1:7", "1I:1:7:1", "1I:1:7:1"));
    EXPECT_EQ("absent", text(show<TRV_KQDiskPhysicalPackage>(disk), "SerialNumber"));
}

TEST_F(ElementTablesTest, TextsFollowWhatIsMoved) {
    auto const drive = make<TRV_KQDiskDrive>(disk);
    auto const location = make<TRV_KQDiskDriveLocation>(disk);
    auto const cage = make<TRV_KQDriveCage>(enclosure);
    auto const processor = make<TRV_KQStorageEnclosureProcessor>(enclosure);
    data.setModel("A80");
    disk.setBay(2);
    disk.setPaths(pathsThrough({"2I", "1E"}));
    enclosure.setBoxNumber(5);
    enclosure.setPaths(disk.getPaths());
    store();
    std::string const place = "Port: 2I Box: 4 Bay: 2,Port: 1E Box: 4 Bay: 2";
    EXPECT_EQ("M-S1; " + place, values(drive->getInstance(), {"DeviceID", "ElementName"}));
    EXPECT_EQ("S1; A80 Physical Drive - " + place + "; 2",
              values(location->getInstance(), {"PhysicalPosition", "Caption", "ElementLocationTag"}));
    EXPECT_EQ("TRV_KQDriveCage-2-3; Port: 2I,1E", values(cage->getInstance(), {"Tag", "ElementName"}));
    EXPECT_EQ("2-3; {2I,1E:5}", values(processor->getInstance(), {"Name", "OtherIdentifyingInfo"}));
}

TEST_F(ElementTablesTest, PathState) {
    auto const initiator =
        std::make_shared<TRV_KQISASSCSIProtocolEndpoint>(logger, CONTROLLER, &controller, "1I");
    auto const target = make<TRV_KQTSASSCSIProtocolEndpoint>(disk, disk.getPaths()[0], 0);
    auto const extent = make<TRV_KQStorageExtent>(disk);
    TRV_KQSCSIInitiatorTargetLogicalUnitPath path(logger, initiator, target, extent);
    struct {
        int path, disk;
        char const* state;
    } const cases[] = {{2, 3, "2"}, {3, 3, "3"},     {5, 1, "5"}, {7, 1, "7"},    {6, 3, "5"},
                       {6, 4, "5"}, {6, 32771, "5"}, {6, 0, "2"}, {6, 32773, "2"}};
    for (auto const& row : cases) {
        disk.setPaths({{"1I", 4, KavrelPhysicalPathStatusEnum{row.path}}});
        disk.setStatus(KavrelPhysicalDiskStatusEnum{row.disk});
        store();
        EXPECT_EQ(row.state, text(path.getInstance(), "State")) << row.path << ", " << row.disk;
    }
}

TEST_F(ElementTablesTest, VersionTexts) {
    struct {
        char const *version, *numbers;
    } const cases[] = {{"1.66", "1; 66"}, {"2", "2; absent"}, {"F.3.1", "3; 1"}, {"OA07", "absent; absent"}};
    for (auto const& row : cases) {
        data.setFWVersion(row.version);
        disk.setFirmWareRevision(row.version);
        enclosure.setFWVersion(row.version);
        for (auto const& instance : {show<TRV_KQFirmware>(), show<TRV_KQDiskDriveFirmware>(disk),
                                     show<TRV_KQEnclosureFirmware>(enclosure)}) {
            EXPECT_EQ(row.version + std::string("; ") + row.numbers,
                      values(instance, {"VersionString", "MajorVersion", "MinorVersion"}));
        }
    }

    data.setFWVersion("");
    data.setModel("");
    EXPECT_EQ("; absent; ; {QZT:, Storage Controller}",
              values(show<TRV_KQFirmware>(),
                     {"VersionString", "MajorVersion", "ElementName", "IdentityInfoValue"}));

    disk.setGlimCarrierAppFWRev(255);
    disk.setGlimCarrierBootLoaderFWRev(-1);
    EXPECT_EQ("255; 255",
              values(show<TRV_KQGlimDriveCarrierAppFirmware>(disk), {"VersionString", "MajorVersion"}));
    EXPECT_EQ("0; 0",
              values(show<TRV_KQGlimDriveCarrierBootldrFirmware>(disk), {"VersionString", "MajorVersion"}));
}

TEST_F(ElementTablesTest, EnclosureStates) {
    struct {
        int fan, power, temperature;
        char const* expected;
    } const cases[] = {
        {32769, 32773, 32777, "5; {2, 32769, 32773, 32777}"},
        {32769, 32775, 32777, "10; {3, 32769, 32775, 32777}"},
        {32771, 32774, 32778, "20; {6, 32771, 32774, 32778}"},
        {32768, 32772, 32779, "20; {6, 32768, 32772, 32779}"},
    };
    for (auto const& row : cases) {
        enclosure.setFanStatus(EnclosureFanStatusTypeEnum{row.fan});
        enclosure.setPowerSupplyStatus(EnclosurePowerSupplyStatusTypeEnum{row.power});
        enclosure.setTempSensorStatus(EnclosureTempSensorStatusTypeEnum{row.temperature});
        EXPECT_EQ(row.expected, values(show<TRV_KQStorageEnclosureProcessor>(enclosure),
                                       {"HealthState", "OperationalStatus"}));
    }
    int duplex = 0;
    for (char const* const tag : {"Non Duplex", "Duplex Top", "Duplex Bottom", "absent"}) {
        enclosure.setDuplexLocation(CageDuplexLocationTypeEnum{duplex});
        EXPECT_EQ(tag, text(show<TRV_KQDriveCageLocation>(enclosure), "ElementLocationTag"));
        EXPECT_EQ(std::to_string(duplex++), text(show<TRV_KQDriveCage>(enclosure), "DuplexLocation"));
    }
}

TEST_F(ElementTablesTest, EnclosureAttachment) {
    enclosure.setPaths(pathsThrough({"5I", "6I"}));
    auto const cageLocation = make<TRV_KQDriveCageLocation>(enclosure);
    EXPECT_EQ("{5I,6I:4}", text(show<TRV_KQStorageEnclosureProcessor>(enclosure), "OtherIdentifyingInfo"));
    struct {
        std::vector<std::string> ports;
        char const *code, *name;
    } const cases[] = {{{"2E", "1I"}, "1", "Internal"},
                       {{"3E"}, "2", "External"},
                       {{"1X"}, "2", "External"},
                       {{"1e"}, "0", "Unknown"},
                       {{}, "0", "Unknown"}};
    for (auto const& row : cases) {
        enclosure.setPaths(pathsThrough(row.ports));
        EXPECT_EQ(row.code, text(show<TRV_KQStorageEnclosure>(enclosure), "Location"));
        EXPECT_EQ(row.name, text(show<TRV_KQStorageEnclosureLocation>(enclosure), "ElementLocationTag"));
        EXPECT_EQ("{5I, 6I}; {13, 13}",
                  values(cageLocation->getInstance(), {"LocationInformation", "LocationInfoDesc"}));
    }
}

TEST_F(ElementTablesTest, AnEnclosureWithoutTexts) {
    EXPECT_EQ("2-3; N/A; N/A; N/A", values(show<TRV_KQStorageEnclosure>(enclosure),
                                           {"Tag", "SerialNumber", "Manufacturer", "Model"}));
    EXPECT_EQ("N/A; N/A; absent; absent",
              values(show<TRV_KQDriveCage>(enclosure), {"SerialNumber", "Name", "Manufacturer", "Model"}));
    EXPECT_EQ("absent; absent; absent; absent; absent",
              values(show<TRV_KQEnclosureFirmware>(enclosure),
                     {"Manufacturer", "VersionString", "ElementName", "TargetTypes", "IdentityInfoValue"}));
}

TEST_F(ElementTablesTest, WhatIsGoneKeepsItsPathButHasNoInstance) {
    std::string const noVolume =
        "getInstance, findLogicalDiskInVector could not find logical based on serial #";
    std::string const noDisk = "findPhysicalDiskInVector could not find drive based on serial #";
    std::string const noEnclosure = "getInstance, findEnclosureInVector could not find enclosure";
    struct {
        std::shared_ptr<CmpiManagedInstance> element;
        std::string miss;
    } const cases[] = {
        {make<TRV_KQStorageVolume>(volume), noVolume},
        {make<TRV_KQStorageSetting>(volume), noVolume},
        {make<TRV_KQDiskDrive>(disk), "getInstance," + noDisk + " or location"},
        {make<TRV_KQMediaAccessStatData>(disk), "getInstance," + noDisk + " or location"},
        {make<TRV_KQStorageExtent>(disk), "getInstance, " + noDisk + " or location"},
        {make<TRV_KQDiskPhysicalPackage>(disk), "getInstance, " + noDisk + " or location"},
        {make<TRV_KQDiskDriveLocation>(disk), "getInstance, " + noDisk + " or location"},
        {make<TRV_KQDiskDriveFirmware>(disk), "getInstance, " + noDisk},
        {make<TRV_KQGlimDriveCarrierAppFirmware>(disk), "getInstance, " + noDisk},
        {make<TRV_KQStorageEnclosure>(enclosure), noEnclosure},
        {make<TRV_KQDriveCageLocation>(enclosure), noEnclosure},
        {make<TRV_KQEnclosureFirmware>(enclosure), noEnclosure},
    };
    auto const target = make<TRV_KQTSASPort>(disk, disk.getPaths()[0], 0);
    // Others take their places.
    volume.setSerialNumber("0a0c");
    disk.setSerialNumber("S 1");
    enclosure.setEnclosureBoxNumber(4);
    store();
    for (auto const& row : cases) {
        SCOPED_TRACE(row.element->getPath().str());
        log.clear();
        try {
            row.element->getInstance();
            ADD_FAILURE();
        } catch (CmpiCpp::CmpiStatus const& status) {
            EXPECT_EQ(100, status.getRC());
            EXPECT_EQ(row.miss, status.getMsg());
        }
        EXPECT_THAT(log.texts(Logger::Level::Error), ElementsAre(row.miss));
    }
    EXPECT_EQ("M-S1:0", text(target->getInstance(), "DeviceID"));
}

TEST_F(ElementTablesTest, IdentifyFailsForWhatIsGone) {
    auto in = CmpiCpp::makeCmpiArgs(manager.broker());
    in.addArg("Duration", uint32_t{5});
    EXPECT_EQ(2u, make<TRV_KQStorageVolume>(volume)->invokeMethod("Identify", in));
    EXPECT_THAT(log.texts(Logger::Level::Error), IsEmpty());
    EXPECT_EQ(2u, make<TRV_KQDiskDrive>(disk)->invokeMethod("Identify", in));
    EXPECT_THAT(
        log.texts(Logger::Level::Error),
        ElementsAre(
            "invokeMethod,findPhysicalDiskInVector could not find drive based on serial # or location"));
    EXPECT_THAT(log.texts(Logger::Level::Warn), IsEmpty());
}

TEST_F(ElementTablesTest, IdentifyCountsInTenthsOfASecond) {
    struct Light : ControllerElement {
        explicit Light(Logger const& logger) : ControllerElement(logger, "Light", 1, nullptr) {}
        using ControllerElement::identify;
        void keys(KeyWriter&) override {}
        void properties(PropertyWriter&) override {}
    };
    auto in = CmpiCpp::makeCmpiArgs(manager.broker());
    in.addArg("Duration", uint32_t{5});
    testing::MockFunction<int(uint32_t)> blink;
    EXPECT_CALL(blink, Call(50));
    EXPECT_EQ(0u, Light(logger).identify("Identify", in, blink.AsStdFunction()));
}

}  // namespace

}  // namespace TRV
