/*
 * Checks the array plug-in against a simulated machine whose hardware is a JSON description. A
 * test edits that description, lets the adapter read it with change(), and where needed runs a
 * pass with poll(). It then compares instances, alerts and posted statuses as texts. The split
 * between change() and poll() matters: views in root/cimv2 are expected to follow the adapter at
 * once, while the controller's own properties and the array's roll-up are checked after a pass.
 * Settings pile up within a test, even over a restart, until something overwrites them. Two tests
 * at the end call the naming functions directly, without a machine.
 */
#include <algorithm>
#include <iterator>

#include "KavrelTest.h"
#include "Naming.h"
#include "ProviderFramework/testing/Describe.h"

namespace TRV {

namespace {

using CmpiCpp::CmpiInstance;
using testing::ElementsAre;
using testing::IsEmpty;
using Texts = std::vector<std::string>;

class KavrelProviderTest : public KavrelTest {
  protected:
    std::vector<CmpiInstance> views(char const* className) {
        return manager.enumInstances("root/cimv2", className);
    }
    /// HealthState and one more property of each.
    Texts shown(char const* className, char const* property = "ElementName") {
        // Lines keep the order of the enumeration and are not sorted, because tests pick views by
        // index and check which controller's disks come first.
        Texts lines;
        for (auto const& view : views(className)) {
            lines.push_back(text(view, "HealthState") + " " + text(view, property));
        }
        return lines;
    }
    // Joins the three status properties into one text, such as "{2} 5 {Array is operating
    // properly}". Array properties show in braces, HealthState without them.
    std::string healthOf(char const* className) {
        auto const instance = only(className);
        return text(instance, "OperationalStatus") + " " + text(instance, "HealthState") + " " +
               text(instance, "StatusDescriptions");
    }
    // Asks for the host name at the time of the call, so the expected lists don't depend on a
    // fixed name.
    std::string systemName() const { return "SystemName=" + TRVUtil::getHostName(); }
};

TEST_F(KavrelProviderTest, ArraySystemAndController) {
    EXPECT_THAT(assignments(only("TRV_KQArraySystem")),
                ElementsAre("CreationClassName=TRV_KQArraySystem", "ElementName=Kavrel in Slot 1",
                            "Name=KA80X00317", "NameFormat=Other", "OtherIdentifyingInfo={KA80X00317}",
                            "IdentifyingDescriptions={Other Vendor Specific Name}", "OperationalStatus={2}",
                            "HealthState=5", "StatusDescriptions={Array is operating properly}",
                            "EnabledDefault=2", "EnabledState=5", "RequestedState=12", "Dedicated={3, 15}"));

    // The controller's properties change with the pass, not with the adapter's refresh.
    change({{"/cache/readErrors", 7},
            {"/cache/writeErrors", 9},
            {"/externalPorts", 4},
            {"/doubleParity", 0x40}});
    EXPECT_EQ("0", text(only("TRV_KQArrayController"), "CacheParityReadErrors"));
    poll();
    // NumberOfPorts=6 is the sum of the 2 internal ports and the 4 external ports set above. The
    // error counters must show 7 and 9 now that the pass has run.
    EXPECT_THAT(
        assignments(only("TRV_KQArrayController")),
        ElementsAre("CreationClassName=TRV_KQArrayController", "ElementName=Kavrel in Slot 1",
                    "Name=KA80X00317", "NameFormat=Other", "OtherIdentifyingInfo={Kavrel in Slot 1}",
                    "IdentifyingDescriptions={Other Vendor Specific Name}", "OperationalStatus={2}",
                    "HealthState=5", "StatusDescriptions={Array controller is operating properly}",
                    "EnabledDefault=2", "EnabledState=5", "RequestedState=12", "Dedicated={0}",
                    "QDVSupported=3", "RebuildPriority=2", "BatteryStatus=1", "CacheBoardPresent=1",
                    "CacheHasBattery=1", "CacheParityReadErrors=7", "CacheParityWriteErrors=9",
                    "CacheReadPercent=25", "CacheWritePercent=75", "CacheSerialNumber=KC512X0288",
                    "CacheSizeTotal=536870912", "ExpandPriority=2", "NumberOfPorts=6",
                    "NumberOfInternalPorts=2", "NumberOfExternalPorts=4", "AcceleratorBackupPowerSource=1",
                    "CacheStatus=1", "CacheState=1", "ControllerStatus=2"));

    EXPECT_EQ(TRVUtil::getPCIDevicePath(0, 5, 0, 0).str(),
              text(only("TRV_KQPortControllerPCIDevice"), "SystemElement"));
    // The host is renamed with neither a restart nor a poll. Both sides of the comparison are
    // computed after the rename, so the association must agree with what TRVUtil returns at that
    // moment.
    machine->set("/hostName", "renamed");
    EXPECT_EQ(TRVUtil::getComputerSystemPath().str(),
              text(only("TRV_KQComputerSystemArraySystem"), "GroupComponent"));
}

TEST_F(KavrelProviderTest, TheRollUpAndThePostedStatus) {
    // One row of the table: the faults set on healthy hardware, the array system's expected status
    // as healthOf() prints it, and the number expected at the end of the PostStatus line.
    struct Case {
        Settings settings;
        char const* health;
        int posted;
    };
    // Most rows hold two faults, to show which one the summary names. A failure beats a
    // degradation whatever part it is in: cache flags 4 with volume state 3 gives Controller
    // Failure. At equal level the controller comes before the logical drive, and the enclosure
    // before both the logical and the physical drive. A drive that doesn't work only degrades the
    // array. The unknown volume state 200 yields to any known problem here, but alone it gives
    // health 0 and still posts 6.
    std::vector<Case> const cases = {
        {{}, "{2} 5 {Array is operating properly}", 2},
        {{{"/cache/flags", 2}, {"/volumes/0/state", 3}}, "{3} 10 {Controller Non-Failure Problem}", 3},
        {{{"/cache/flags", 4}, {"/volumes/0/state", 3}}, "{6} 20 {Controller Failure}", 6},
        {{{"/volumes/0/state", 1}, {"/enclosures/0/fanDegraded", true}}, "{6} 20 {Logical Drive Failure}", 6},
        {{{"/volumes/0/state", 200}}, "{0} 0 {Array status is Unknown}", 6},
        {{{"/volumes/0/state", 3}, {"/volumes/1/state", 200}},
         "{3} 10 {Logical Drive Non-Failure Problem}",
         3},
        {{{"/volumes/0/state", 200}, {"/drives/5/predictiveFailure", true}},
         "{3} 10 {Physical Drive Non-Failure Problem}",
         3},
        {{{"/enclosures/0/temperatureWarning", true}, {"/drives/5/working", false}},
         "{3} 10 {Storage Enclosure Non-Failure Problem}",
         3},
        {{{"/volumes/0/state", 1}, {"/enclosures/0/fanFailed", true}},
         "{6} 20 {Storage Enclosure Failure}",
         6},
        // Only the rebuilding spare is left to count.
        {{{"/drives/3", nullptr}, {"/volumes/1/state", 0}, {"/volumes/2/state", 0}},
         "{2} 5 {Array is operating properly}",
         2},
    };
    // Taken before the first case, so that each case can start from the same hardware.
    json const healthy = machine->get("/arrays/0");
    for (auto const& [settings, health, posted] : cases) {
        changeAndPoll(settings);
        EXPECT_EQ(health, healthOf("TRV_KQArraySystem"));
        EXPECT_EQ("PostStatus TRV_KQStorageSpecificCollection " + std::to_string(posted),
                  baseServer->posts.back())
            << health;
        // The empty pointer means the whole document, so this replaces the complete description
        // and leaves nothing of the case behind. The post of 2 shows that the status also finds
        // its way back.
        changeAndPoll({{"", healthy}});
        EXPECT_EQ("PostStatus TRV_KQStorageSpecificCollection 2", baseServer->posts.back()) << health;
    }

    // The drive works again in the same step in which the cache degrades. The array stays at 3 and
    // 10 and is expected to go on naming the physical drive, although flags 2 set on healthy
    // hardware names the controller in the table above. The controller's own status does show the
    // cache problem.
    changeAndPoll({{"/drives/5/working", false}});
    changeAndPoll({{"/drives/5/working", true}, {"/cache/flags", 2}});
    EXPECT_EQ("{3} 10 {Physical Drive Non-Failure Problem}", healthOf("TRV_KQArraySystem"));
    EXPECT_EQ("{3} 10 {Array controller Degraded}", healthOf("TRV_KQArrayController"));
    changeAndPoll({{"/cache/flags", 4}});
    EXPECT_EQ("{6} 20 {Array controller Failed}", healthOf("TRV_KQArrayController"));
}

TEST_F(KavrelProviderTest, AControllerThatAnswersOnlyLater) {
    // The error has to be there before the provider starts. Until the request succeeds, the
    // controller counts as unknown with health 0, but the array above it reports a failure with
    // 20.
    restartWith({{"/answers/postedWriteStatus/errno", 5}});
    subscribe();
    poll();
    EXPECT_EQ("{0} 0 {Array controller Unknown}", healthOf("TRV_KQArrayController"));
    EXPECT_EQ("{6} 20 {Controller Failure}", healthOf("TRV_KQArraySystem"));
    // An empty object in place of "/answers" removes every injected error at once. One poll must
    // then be enough to bring the name, all seven drives and consistent associations.
    changeAndPoll({{"/answers", json::object()}});
    EXPECT_EQ("KA80X00317", text(only("TRV_KQArraySystem"), "Name"));
    EXPECT_EQ(7u, count("TRV_KQDiskDrive"));
    EXPECT_THAT(problems(), IsEmpty());
}

/// Two controllers, of which the parameter's doesn't answer at the start.
class KavrelLateControllerTest : public KavrelProviderTest, public testing::WithParamInterface<int> {
  protected:
    /// Every object, association and view, each with all its properties.
    std::multiset<std::string> everything() {
        // A multiset keeps duplicates, so an object published twice is noticed. It is also sorted,
        // which makes the result independent of the enumeration order and fit for the set
        // difference in the test below. Unlike paths(), this covers all namespaces, and so the
        // views as well.
        std::multiset<std::string> result;
        for (sim::ClassEntry const& entry : manager.classes()) {
            if (entry.provider == plugin.provider && (entry.instances || entry.associations)) {
                for (auto const& instance : manager.enumInstances(entry.nameSpace, entry.name)) {
                    result.insert(instance.getPath().str() + testing::PrintToString(assignments(instance)));
                }
            }
        }
        return result;
    }
    static Texts events(std::vector<CmpiInstance> const& alerts) {
        Texts lines;
        for (auto const& alert : alerts) {
            lines.push_back(text(alert, "EventID"));
        }
        return lines;
    }
    /// Without what tells one sending from another.
    static Texts contents(std::vector<CmpiInstance> const& alerts) {
        // The properties of all alerts go into one flat list in the order of sending, so comparing
        // two results also compares the order of the alerts.
        Texts lines;
        for (auto const& alert : alerts) {
            for (std::string const& line : assignments(alert)) {
                if (!line.starts_with("IndicationIdentifier=") && !line.starts_with("IndicationTime=") &&
                    !line.starts_with("EventTime=")) {
                    lines.push_back(line);
                }
            }
        }
        return lines;
    }
};

// Follows a controller from silence to its first answers, then restarts the provider on the same
// hardware. Objects, properties and alerts must be the same both ways, so nothing may remain of
// the time in which the controller was silent.
TEST_P(KavrelLateControllerTest, BecomesAsAfterAFreshStart) {
    int const late = GetParam();
    int const other = 1 - late;
    Logger::setLevel(Logger::Level::Warn);
    // The second controller is a copy of the first as it is now, so it has to be added before any
    // fault is set. Otherwise both controllers would have the fault. The two restarts that follow
    // keep what was set earlier.
    addSecondController();
    restartWith({{"/drives/5/predictiveFailure", true}}, other);
    restartWith({{"/reportsEvents", false},
                 {"/answers/senseSubsystemInfo/errno", 5},
                 {"/cache/chargedBatteries", 0},
                 {"/drives/1/working", false}},
                late);
    subscribe();
    // Kept for the comparison at the end: only the other controller's predictive failure can be
    // reported yet. The next poll must be empty, since a known problem isn't reported again.
    auto const ofOther = poll();
    EXPECT_THAT(events(ofOther), ElementsAre("204"));
    EXPECT_THAT(poll(), IsEmpty());
    // While the controller is silent, its array system goes by the name "notset" and counts as
    // failed, which also makes the posted status 6.
    EXPECT_EQ("{6}", text(find("TRV_KQArraySystem", "Name", "notset"), "OperationalStatus"));
    EXPECT_EQ("PostStatus TRV_KQStorageSpecificCollection 6", baseServer->posts.back());

    // The order counts: first the new description, then the timeout, then the look. The poll finds
    // only what the adapter has read by then.
    describe({{"/answers", json::object()}}, late);
    sim::eventbroker::queueTimeout();
    ASSERT_TRUE(sim::eventbroker::lookNow());
    auto alerts = poll();
    EXPECT_THAT(events(alerts), ElementsAre("7", "103", "202"));
    // The alerts must point to objects that exist under their final paths, not to those from the
    // time before the controller answered.
    for (auto const& alert : alerts) {
        EXPECT_TRUE(paths().contains(text(alert, "AlertingManagedElement"))) << text(alert, "EventID");
    }
    EXPECT_EQ("PostStatus TRV_KQStorageSpecificCollection 3", baseServer->posts.back());
    // Taken before the fan changes below. These end with the fan working again, so the hardware
    // after the restart is comparable with this state.
    auto const followed = everything();
#ifndef __SANITIZE_THREAD__  // thousands of requests, all on this thread
    EXPECT_THAT(problems(), IsEmpty());
#endif
    EXPECT_THAT(poll(), IsEmpty());

    // Both are followed from here on.
    describe({{"/reportsEvents", true}}, late);
    // Each change must give exactly one alert, for the late controller as for the other. A missing
    // one would mean that it isn't followed, a second one that it is followed twice.
    for (int const controller : {late, other}) {
        EXPECT_THAT(events(changeAndPoll({{"/enclosures/0/fanFailed", true}}, controller)),
                    ElementsAre("306"));
        EXPECT_THAT(events(changeAndPoll({{"/enclosures/0/fanFailed", false}}, controller)),
                    ElementsAre("304"));
    }

    restart();
    subscribe();
    // A fresh start reports the controllers in their order, so the saved alerts are joined in that
    // order too: 7, 103, 202, 204 if the first controller was late, and 204, 7, 103, 202 if it was
    // the second.
    alerts.insert(late == 0 ? alerts.end() : alerts.begin(), ofOther.begin(), ofOther.end());
    EXPECT_EQ(contents(poll()), contents(alerts));
    auto const fresh = everything();
    Texts differences;
    // Needs sorted input, which the multisets provide. Only entries found on one side are left, so
    // a failure prints the differences and not both complete lists.
    std::ranges::set_symmetric_difference(followed, fresh, std::back_inserter(differences));
    EXPECT_THAT(differences, IsEmpty());
}

INSTANTIATE_TEST_SUITE_P(FirstAndSecond, KavrelLateControllerTest, testing::Values(0, 1));

TEST_F(KavrelProviderTest, WithoutAController) {
    stop();
    // Set directly, because describe() edits one controller's description and there is to be none.
    // The provider must still start, but publish, report and post nothing.
    machine->set("/arrays", json::array());
    restart();
    EXPECT_TRUE(log.contains("failed to _internalKQControllerMRA::getFirstData()"));
    EXPECT_THAT(paths(), IsEmpty());
    EXPECT_THAT(poll(), IsEmpty());
    EXPECT_THAT(baseServer->posts, IsEmpty());
}

TEST_F(KavrelProviderTest, Methods) {
    auto system = only("TRV_KQArraySystem").getPath();
    // A Duration of 16 bits, another method name and objects of other classes all give 17. That
    // blinking() is still "null" afterwards shows that none of these calls reached the drives.
    EXPECT_EQ("17", identify(system, uint16_t{5}));
    EXPECT_EQ("17", identify(system, uint32_t{5}, "Reset"));
    EXPECT_EQ("17", identify(only("TRV_KQStoragePool").getPath()));
    EXPECT_EQ("17", identify(only("TRV_KQArrayController").getPath()));
    EXPECT_EQ("17", call("TRV_KQArraySystem", "Identify", {{"Duration", uint32_t{5}}}));
    EXPECT_EQ("null", blinking());

    // A path with a foreign host name must still find the array. All seven drives blink then.
    system.setHost("another.name");
    EXPECT_EQ("0", identify(system));
    EXPECT_EQ("[0,1,2,3,4,5,6]", blinking());
    describe({{"/answers/blinkPhysicalDrives/errno", 5}});
    EXPECT_EQ("2", identify(system));

    EXPECT_EQ("0", call("TRV_KQStoragePool", "PerformWork"));
    // The test itself has not polled, yet exactly one status has been posted after PerformWork.
    EXPECT_EQ(1u, baseServer->posts.size());
}

TEST_F(KavrelProviderTest, TheViewsOfTheController) {
    EXPECT_THAT(assignments(views("VELK_KQController").at(0)),
                ElementsAre("CreationClassName=VELK_KQController", "Name=rudControllerKVRD1",
                            "ElementName=Orvane Kavrel A80 Controller : Slot 1 : KVDR1", "HealthState=5"));
    EXPECT_THAT(
        assignments(views("VELK_KQControllerFirmware").at(0)),
        ElementsAre("InstanceID=QZT:Kavrel Controller KVRD1", "ElementName=Kavrel Controller KVRD1",
                    "Caption=Kavrel Controller KVRD1 Firmware", "Name=Kavrel Controller KVRD1 Firmware",
                    "VersionString=2.14", "Manufacturer=Orvane  "));
    EXPECT_THAT(assignments(views("VELK_KQBattery").at(0)),
                ElementsAre("CreationClassName=VELK_KQBattery", "DeviceID=Battery on KVRD1",
                            "SystemCreationClassName=TRV_ComputerSystem", systemName(),
                            "ElementName=Battery on KVRD1", "HealthState=5", "BatteryStatus=3"));

    // Views don't wait for a pass.
    change({{"/cache/chargedBatteries", 0}});
    EXPECT_THAT(shown("VELK_KQBattery", "BatteryStatus"), ElementsAre("10 11"));
    EXPECT_THAT(shown("VELK_KQController", "Name"), ElementsAre("10 rudControllerKVRD1"));
    // The uncharged battery from the step before is still set. The failed one outranks it, and the
    // controller's health follows the battery's from 10 to 20.
    change({{"/cache/failedBatteries", 1}});
    EXPECT_THAT(shown("VELK_KQBattery", "BatteryStatus"), ElementsAre("20 2"));
    EXPECT_THAT(shown("VELK_KQController", "Name"), ElementsAre("20 rudControllerKVRD1"));
    changeAndPoll({{"/cache/batteries", 0}});
    EXPECT_THAT(shown("VELK_KQBattery", "BatteryStatus"), ElementsAre("0 2"));

    // The description still has no batteries, and the second controller is copied from it, so
    // after the restart neither has a battery view. Before the restart the view stayed, with
    // health 0. Bus 1 makes the first controller embedded; the second one's bus belongs to no PCI
    // function of the sample, so its name has no place in it.
    restartWith({{"/pci/bus", 1}});
    addSecondController();
    EXPECT_THAT(views("VELK_KQBattery"), IsEmpty());
    EXPECT_THAT(shown("VELK_KQController"), ElementsAre("5 Orvane Kavrel A80 Controller : Embedded : KVDR1",
                                                        "5 Orvane Kavrel A80 Controller : KVDR2"));
}

TEST_F(KavrelProviderTest, TheViewsOfVolumes) {
    // The size in the name counts in units of 2^30 bytes: 585871964 blocks of 512 bytes are about
    // 279.4 of them, shown as 279GB.
    EXPECT_THAT(assignments(views("VELK_KQStorageVolume").at(0)),
                ElementsAre("CreationClassName=VELK_KQStorageVolume",
                            "DeviceID=VELK_KQStorageVolume-4b413830583030333137000000000001",
                            "SystemCreationClassName=TRV_ComputerSystem", systemName(), "HealthState=5",
                            "BlockSize=512", "NumberOfBlocks=585871964",
                            "ElementName=Logical Volume 1 on KVRD1 : RAID 1 : 279GB : Disk 1,2"));
    change({{"/volumes/0/state", 1}, {"/volumes/1/state", 6}, {"/volumes/2/state", 15}});
    // States 1 and 6 add their meaning to the name, while state 15 changes only the health.
    EXPECT_THAT(
        shown("VELK_KQStorageVolume"),
        ElementsAre("20 Logical Volume 1 on KVRD1 : RAID 1 : 279GB : Disk 1,2 : Failed",
                    "10 Logical Volume 2 on KVRD1 : RAID 5 : 667GB : Disk 3,4,5,7 : Wrong Device Replaced",
                    "10 Logical Volume 3 on KVRD1 : RAID 5 : 450GB : Disk 3,4,5,7"));
    // A volume that is gone keeps its view even after the pass, but without a HealthState and with
    // a shorter name. The line of the second volume isn't checked again here.
    changeAndPoll({{"/volumes/0/state", 200}, {"/volumes/2", nullptr}});
    EXPECT_THAT(shown("VELK_KQStorageVolume"),
                ElementsAre("0 Logical Volume 1 on KVRD1 : RAID 1 : 279GB : Disk 1,2", testing::_,
                            "absent Logical Volume 3 on KVRD1"));
}

TEST_F(KavrelProviderTest, TheViewsOfDisks) {
    EXPECT_THAT(
        assignments(views("VELK_KQStorageExtent").at(5)),
        ElementsAre("CreationClassName=VELK_KQStorageExtent", "DeviceID=VELK_KQStorageExtent-OF200-F2000B02",
                    "SystemCreationClassName=TRV_ComputerSystem", systemName(), "Caption=Disk 6 on KVRD1",
                    "HealthState=5", "BlockSize=512", "NumberOfBlocks=390721968",
                    "ElementName=Disk 6 on KVRD1 : Port 1I Box 1 Bay 6 : 186GB : Unconfigured Disk",
                    "Primordial=true", "Name=F2000B02"));

    addSecondController();
    // 1048575 blocks of 512 bytes are one block short of half a GB, which must show as 0GB.
    change({{"/drives/0/predictiveFailure", true},
            {"/drives/0/blocks", 1048575},
            {"/drives/1/working", false},
            {"/drives/2/carrierAuthentication", 2},
            {"/drives/5", nullptr}});
    Texts const before = shown("VELK_KQStorageExtent");
    ASSERT_EQ(14u, before.size());
    EXPECT_EQ("10 Disk 1 on KVRD1 : Port 1I Box 1 Bay 1 : 0GB : Data Disk : Predictive Failure", before[0]);
    EXPECT_EQ("20 Disk 2 on KVRD1 : Port 1I Box 1 Bay 2 : 279GB : Data Disk : Disk Error", before[1]);
    EXPECT_EQ("0 Disk 3 on KVRD1 : Port 1I Box 1 Bay 3 : 558GB : Data Disk", before[2]);
    // With the sixth drive pulled, the seventh moves up: the view at index 5 now shows bay 7 as
    // Disk 6, and the last view is the one left without a drive. The number of views stays 14
    // until the pass.
    EXPECT_EQ("5 Disk 6 on KVRD1 : Port 1I Box 1 Bay 7 : 558GB : Spare Disk", before[5]);
    EXPECT_EQ("absent Disk 7 on KVRD1", before[6]);
    EXPECT_EQ("absent Undefined", shown("VELK_KQStorageExtent", "Name")[6]);

    // The pass makes those of this controller anew, behind the other's.
    poll();
    Texts const after = shown("VELK_KQStorageExtent", "DeviceID");
    // Six drives of the first controller and seven of the second are left. The first one's were
    // removed and added again, so the list now starts with the second controller's serial numbers,
    // those with "B" in front.
    ASSERT_EQ(13u, after.size());
    EXPECT_EQ("5 VELK_KQStorageExtent-OS300-10K-BS3000A41", after.front());
    EXPECT_EQ("5 VELK_KQStorageExtent-OS600-10K-S6000C31", after.back());
}

TEST_F(KavrelProviderTest, TheViewsOfEqualDisksWithoutSerialNumber) {
    restartWith(
        {{"/drives/0/serialNumber", ""}, {"/drives/1/serialNumber", "  "}, {"/drives/1/working", false}});
    addSecondController();
    Texts const extents = shown("VELK_KQStorageExtent", "DeviceID");
    // Without a serial number the key is made from the controller's number and the drive's place,
    // so equal disks stay distinct. Only one such key is expected for the second controller:
    // addSecondController() leaves an empty serial number alone but turns the blank one into "B
    // ", which counts as a serial number.
    EXPECT_THAT(extents,
                testing::IsSupersetOf({"5 VELK_KQStorageExtent-1-0:1", "20 VELK_KQStorageExtent-1-0:2",
                                       "5 VELK_KQStorageExtent-2-0:1"}));
    // Each path must lead back to its own view. If two disks shared a key, one of them would come
    // back with the other's properties.
    for (auto const& view : views("VELK_KQStorageExtent")) {
        EXPECT_EQ(assignments(view), assignments(manager.getInstance(view.getPath())));
    }
}

TEST(KavrelNamingTest, AControllerWithoutSerialNumberIsNamedAfterItsPlace) {
    struct Case {
        physloc_t location;
        char const* name;
        char const* caption;
    };
    // The location decides the prefix of the name and the caption; the null location stands for a
    // controller whose place isn't known to be a slot or embedded.
    for (auto const& [location, name, caption] : {Case{{{0x25, 0xFF, 3}}, "PCISLOT-", "Kavrel in "},
                                                  Case{{{0x20, 0xFF, 3}}, "EMBEDDED-", "Kavrel External "},
                                                  Case{BMC_physloc_NULL, "EXTERNAL-", "Kavrel "}}) {
        KavrelControllerData data;
        data.setPhysloc(location);
        // Blanks alone count as no serial number. The second argument must then keep two
        // controllers apart.
        data.setControllerSerialNumber("  ");
        EXPECT_THAT(getArraySystemName(data, 1), testing::MatchesRegex(std::string(name) + "[^:]+"));
        EXPECT_NE(getArraySystemName(data, 1), getArraySystemName(data, 2));
        EXPECT_THAT(getControllerCaption(data), testing::StartsWith(caption));
        // With a serial number the place no longer matters, and blanks inside it are dropped as
        // well as those around it.
        data.setControllerSerialNumber(" A 1");
        EXPECT_EQ("A1", getArraySystemName(data, 1));
    }
}

TEST(KavrelNamingTest, TheKeyOfADisk) {
    // All white space goes from the model and the serial number, tabs and line ends included.
    // Without a serial number the model is left out too and the numbers take over. A negative one
    // is printed as it is, hence the two dashes in "3--1:5".
    EXPECT_EQ("MODELX-S1", getDiskKey(1, "MODEL\tX\n", " S1 ", 2, 5));
    EXPECT_EQ("1-2:5", getDiskKey(1, "MODEL X", "", 2, 5));
    EXPECT_EQ("3--1:5", getDiskKey(3, "MODEL X", " \r", -1, 5));
}

}  // namespace

}  // namespace TRV
