/*
 * Checks which alerts are sent when the state of a simulated controller changes, down to their
 * numbers, order and contents. A test changes settings, polls and compares the alerts that come
 * back. Long sequences go through walk, which reduces alerts to short lines, while the tests named
 * InFull compare the details for a second controller. Two tests call the alert makers directly.
 * The fixture subscribes at once, but a restart ends the subscription, so a test that restarts
 * must subscribe again before it can expect alerts.
 */
#include "KavrelTest.h"
#include "ProviderFramework/testing/Describe.h"
#include "alerts/KavrelAlerts.h"

namespace TRV {

namespace {

using CmpiCpp::CmpiInstance;
using testing::ElementsAre;
using testing::ElementsAreArray;
using testing::IsEmpty;
using Texts = std::vector<std::string>;

class KavrelAlertsTest : public KavrelTest {
  protected:
    KavrelAlertsTest() { subscribe(); }

    /// Each alert as its event and, with a trap, the trap's number, flags and status codes.
    static Texts brief(std::vector<CmpiInstance> const& alerts) {
        Texts lines;
        for (auto const& alert : alerts) {
            std::string line = text(alert, "EventID");
            // Names that the alert lacks are skipped, so the length of a line depends on the trap.
            // The values follow this list, not the trap's own order: "202 3046 16 3 13 0" is event
            // 202, trap 3046, flags 16, drive status 3, failure code 13 and wear status 0.
            for (char const* name : {"TrapID", "tdyHoTrapFlags", "tdyDaCtrlrBoardStatus", "tyyDaAccelStatus",
                                     "tdyDaAccelErrCode", "tdyDaPhyDrvStatus", "tdyDaPhyDrvFailureCode",
                                     "tdyDaPhyDrvSSDWearStatus", "tdyDaLogDrvStatus",
                                     "tdySsBoxFanorPowerSupplyStatus", "tdySAEncTempTrapStatus"}) {
                if (text(alert, name) != "absent") {
                    line += " " + text(alert, name);
                }
            }
            lines.push_back(line);
        }
        return lines;
    }

    // Settings that go in together before one poll, and the alerts expected from it, in order.
    // They stay in force, so later steps build on them. At least one is needed, for walk names the
    // first in its message.
    struct Step {
        Settings settings;
        Texts alerts;
    };
    void walk(std::vector<Step> const& steps) {
        // The first poll finds a healthy machine and has to be silent, and so does the last, which
        // shows that nothing is sent twice.
        ASSERT_THAT(poll(), IsEmpty());
        for (auto const& [settings, alerts] : steps) {
            EXPECT_THAT(brief(changeAndPoll(settings)), ElementsAreArray(alerts))
                << settings[0].first << " = " << settings[0].second;
        }
        EXPECT_THAT(poll(), IsEmpty());
    }

    /// An alert of the second controller's, so that a wrong number shows. That controller is in slot 2.
    std::vector<CmpiInstance> alertsOfSecond(Settings const& settings) {
        // The function in slot 2 is added before the controller, because the alerts name the slot.
        json functions = machine->get("/pci");
        functions.push_back({{"bus", SECOND_BUS}, {"slot", 2}});
        machine->set("/pci", functions);
        addSecondController();
        subscribe();
        // Takes up the present state. Its alerts are dropped, so that the result holds only what
        // the settings bring about.
        poll();
        return changeAndPoll(settings, 1);
    }

    using Properties = std::vector<std::pair<char const*, std::string>>;
    // The value "absent" checks that the alert does not have the property at all.
    static void expectProperties(CmpiInstance const& alert, Properties const& properties) {
        for (auto const& [name, value] : properties) {
            EXPECT_EQ(value, text(alert, name)) << name;
        }
    }
    /// From TrapID on: the bindings in their order, then the identifiers without the maker's prefix.
    static Texts trapOf(CmpiInstance const& alert) {
        std::string const prefix = "1.3.6.1.4.1.32473.";
        Texts lines = assignments(alert, "TrapID");
        for (std::string& line : lines) {
            // A line can hold many identifiers. Each pass removes one prefix and the search goes
            // on from there, so the loop ends; the prefix followed by 0.3015 becomes "~0.3015".
            for (size_t at = 0; (at = line.find(prefix)) != std::string::npos;) {
                line.replace(at, prefix.size(), "~");
            }
        }
        return lines;
    }
    std::string sysName() const { return "sysName=" + TRVUtil::getHostName(); }
    // Looks the element up among the served instances, so an alert passes only if it points to one
    // of them.
    std::string pathOf(char const* className, char const* property, std::string const& value) {
        return find(className, property, value).getPath().str();
    }

    json const goodPaths = {{{"port", "1I"}, {"box", 1}}, {{"port", "2I"}, {"box", 1}}};
    // One path is left, so the drive has a path in error but has not failed.
    json const onePathFailed = {{{"port", "1I"}, {"box", 1}}, {{"port", "2I"}, {"box", 1}, {"failed", true}}};
};

// Going from flags 2 to 4 brings an alert for the controller, event 2, as well as one for the
// cache, event 11. Going back to 2 brings only the cache's; the controller's event 1 waits until
// the flags are 0x801. A failed battery makes the controller report too, while an uncharged one
// gives event 7 alone, without a trap. Taking the batteries away sends nothing.
TEST_F(KavrelAlertsTest, ControllerCacheAndBattery) {
    walk({
        {{{"/firmware", "2.15"}, {"/cache/readErrors", 3}}, {}},
        {{{"/cache/flags", 2}, {"/cache/disableReason", 1}}, {"10 3038 12 4 4"}},
        {{{"/cache/flags", 4}, {"/cache/disableReason", 17}}, {"2 3015 16 3", "11 3038 16 5 9"}},
        {{{"/cache/flags", 2}, {"/cache/disableReason", 30}}, {"10 3038 12 4 29"}},
        // Cache state 13 would give code 17.
        {{{"/cache/flags", 0x801}}, {"1 3015 8 2", "9 3038 8 3 2"}},
        {{{"/cache/chargedBatteries", 0}}, {"7"}},
        {{{"/cache/failedBatteries", 1}}, {"2 3015 16 3", "8 3040 16"}},
        {{{"/cache/failedBatteries", 0}, {"/cache/chargedBatteries", 1}}, {"1 3015 8 2", "6"}},
        {{{"/cache/batteries", 0}}, {}},
    });
}

TEST_F(KavrelAlertsTest, Drive) {
    // The failure code is 0 here although failureReason stays 13 from the first step on.
    std::string const ok = "201 3046 8 2 0 0";
    // Event 205 covers several states, told apart by flags and status: 8 and 2 for a path in
    // error, 12 with 5 or 6 for the erase states, 12 and 1 for the carrier. Removing the drive
    // sends nothing, nor does a drive with another serial number that turns up already failed.
    walk({
        {{{"/drives/5/predictiveFailure", true}, {"/drives/5/failureReason", 13}}, {"204 3046 12 4 0 0"}},
        {{{"/drives/5/predictiveFailure", false}, {"/drives/5/paths", onePathFailed}}, {"205 3046 8 2 0 0"}},
        // Between OK and a path in error nothing is sent, either way.
        {{{"/drives/5/paths", goodPaths}}, {}},
        {{{"/drives/5/paths", onePathFailed}}, {}},
        {{{"/drives/5/working", false}}, {"202 3046 16 3 13 0"}},
        {{{"/drives/5/working", true}, {"/drives/5/paths", json::array()}}, {ok}},
        {{{"/drives/5/working", false}}, {"202 3046 16 3 13 0"}},
        {{{"/drives/5/erase", 2}}, {"205 3046 12 5 13 0"}},
        {{{"/drives/5/erase", 3}}, {"205 3046 12 6 13 0"}},
        {{{"/drives/5/erase", 0}, {"/drives/5/working", true}}, {ok}},
        {{{"/drives/5/carrierAuthentication", 2}}, {"205 3046 12 1 13 0"}},
        {{{"/drives/5/carrierAuthentication", 1}}, {ok}},
        // This machine's catalogue has no alerts for the thresholds.
        {{{"/drives/5/enduranceUsed", 9600}}, {}},
        {{{"/drives/5/enduranceUsed", 10000}}, {"206 3049 12 8 0 5"}},
        {{{"/drives/5", nullptr}}, {}},
        {{{"/drives/5", {{"bay", 6}, {"serialNumber", "NEW"}, {"working", false}}}}, {}},
    });
    EXPECT_TRUE(log.contains("KQ Physical Disk Status Change Old: OK (1), New: Path In Error (32771)"));
    // Drive events are sent as 200 plus this number: 10 is the threshold alert that the next test
    // sees as 210.
    EXPECT_TRUE(log.contains("No DB record for EventID: 10"));
}

TEST_F(KavrelAlertsTest, WearThresholdsWhereTheCatalogueHasThem) {
    // Set before the restart, because the catalogue depends on the machine type. In the steps
    // below only the event and the wear status at the end move: 9600 gives 210 and 3, 9800 gives
    // 209 and 4. The event for 10000 needs no such catalogue and is tested in Drive.
    machine->set("/machine", "ia64");
    restartWith({{"/drives/5/powerOnHours", 1000}});
    subscribe();
    walk({
        {{{"/drives/5/enduranceUsed", 9499}}, {"211 3049 16 4 0 2"}},
        {{{"/drives/5/enduranceUsed", 9600}}, {"210 3049 16 4 0 3"}},
        {{{"/drives/5/enduranceUsed", 9800}}, {"209 3049 16 4 0 4"}},
        {{{"/drives/5/enduranceUsed", 200}}, {"208 3049 16 4 0 1"}},
    });
}

TEST_F(KavrelAlertsTest, Volume) {
    // From 3 to 12 the code is the state plus 2, so 3 gives 5; 13 and 15 do not follow that rule.
    // Each state differs from the one before it, so each step is a change.
    std::vector<Step> steps;
    // The controller's state of a volume, and the trap's code for it.
    for (auto const& [state, code] : std::vector<std::pair<int, int>>{{3, 5},
                                                                      {4, 6},
                                                                      {5, 7},
                                                                      {6, 8},
                                                                      {7, 9},
                                                                      {8, 10},
                                                                      {9, 11},
                                                                      {10, 12},
                                                                      {11, 13},
                                                                      {12, 14},
                                                                      {13, 1},
                                                                      {15, 16}}) {
        steps.push_back({{{"/volumes/0/state", state}}, {"103 3034 12 " + std::to_string(code)}});
    }
    steps.push_back({{{"/volumes/0/state", 1}}, {"102 3034 16 3"}});
    // This state sends nothing, yet the return to 0 after it does.
    steps.push_back({{{"/volumes/0/state", 200}}, {}});
    steps.push_back({{{"/volumes/0/state", 0}}, {"101 3034 8 2"}});
    steps.push_back({{{"/volumes/0/label", "Other"}}, {}});
    // The volume's own state is still 0; a failed path of one of its drives is enough for code 15.
    // The drive sends nothing, as it goes straight from OK to a path in error.
    steps.push_back({{{"/drives/0/paths", onePathFailed}}, {"103 3034 12 15"}});
    walk(steps);
}

TEST_F(KavrelAlertsTest, ASpareTakesOver) {
    // Drive 3 has no failure reason set, hence code 255. Event 203 has no trap, and then two
    // volumes report that they are recovering. The 201 that arrives with their return to OK
    // belongs to another drive: drive 3 is still failed and gets its own in the last step.
    std::string const recovering = "103 3034 12 7";
    std::string const volumeOk = "101 3034 8 2";
    walk({
        {{{"/drives/3/working", false}}, {"202 3046 16 3 255 0", "203", recovering, recovering}},
        {{{"/volumes/1/progress", 100}, {"/volumes/2/progress", 100}},
         {"201 3046 8 2 0 0", volumeOk, volumeOk}},
        {{{"/drives/3/working", true}}, {"201 3046 8 2 0 0"}},
    });
}

TEST_F(KavrelAlertsTest, Enclosure) {
    // The steps overlap to show what outranks what. A failed fan wins over a degraded one, lost
    // power redundancy gives 301 although the supply is still failed, and with both temperature
    // settings on, the warning is reported.
    walk({
        {{{"/enclosures/0/fanDegraded", true}}, {"305 8029 12 5"}},
        {{{"/enclosures/0/fanFailed", true}}, {"306 8029 16 3"}},
        {{{"/enclosures/0/fanFailed", false}, {"/enclosures/0/fanDegraded", false}}, {"304 8029 8 2"}},
        {{{"/enclosures/0/fan", false}}, {}},
        {{{"/enclosures/0/powerSupplyFailed", true}}, {"303 8031 12 3"}},
        {{{"/enclosures/0/redundantPower", false}}, {"301 8031 12 3"}},
        {{{"/enclosures/0/redundantPower", true}, {"/enclosures/0/powerSupplyFailed", false}},
         {"302 8031 8 2"}},
        {{{"/enclosures/0/temperatureCritical", true}}, {"309 8009 16 4"}},
        {{{"/enclosures/0/temperatureWarning", true}}, {"308 8010 12 3"}},
        {{{"/enclosures/0/temperatureWarning", false}, {"/enclosures/0/temperatureCritical", false}},
         {"307 8011 8 2"}},
    });
}

TEST_F(KavrelAlertsTest, TheErrorCodeOfEachCacheState) {
    KavrelControllerData data;
    data.setCacheStatus(cacheStatusEnum::TemporarilyDisabled);
    std::string codes;
    for (int state = 0; state <= 21; ++state) {
        data.setCacheState(static_cast<cacheStateEnum>(state));
        // The error code is the last variable of the trap. value() throws if there is no alert or
        // no trap, which fails the test.
        codes += makeCacheAlert({1, data}, data).value().trap.value().variables.back().value.str() + " ";
    }
    // One code for each state from 0 to 21, with a space after the last one too: state 2 gives 15
    // and state 21 gives 1.
    EXPECT_EQ("2 2 15 12 4 6 9 5 5 13 10 3 8 17 2 21 25 26 27 28 29 1 ", codes);
}

TEST_F(KavrelAlertsTest, RareStatusesOfDrivesAndVolumes) {
    KavrelControllerData const data;
    // The event, and the trap's status if there is a trap.
    auto const codes = [](std::optional<Alert> const& alert, size_t statusAt) -> std::string {
        if (!alert) {
            return "none";
        }
        // The variables begin after flags and sysName, which puts the status at 9 for a drive and
        // at 3 for a volume.
        return std::to_string(alert->event) +
               (alert->trap ? " " + alert->trap->variables.at(statusAt).value.str() : "");
    };
    // atStart is for a drive without an earlier state, given as a null pointer, and later for one
    // that had a default-built state before.
    struct Case {
        int status;
        char const* atStart;
        char const* later;
    };
    // The makers count events within their kind: 2 here is sent as 202 for a drive. Two statuses
    // depend on the past: 0x8006 gives event 6 at the start but 5 later, and 0x8008 gives nothing
    // at the start. 0x8005 has an event without a trap.
    for (auto const& [status, atStart, later] :
         {Case{0, "none", "none"}, Case{4, "2 3", "2 3"}, Case{5, "none", "none"}, Case{0x8000, "5 7", "5 7"},
          Case{0x8004, "5 1", "5 1"}, Case{0x8005, "3", "3"}, Case{0x8006, "6 8", "5 1"},
          Case{0x8008, "none", "5 1"}}) {
        KavrelPhysicalDisk const before;
        KavrelPhysicalDisk disk;
        disk.setStatus(static_cast<KavrelPhysicalDiskStatusEnum>(status));
        EXPECT_EQ(atStart, codes(makeDriveAlert({1, data}, disk, nullptr), 9)) << status;
        EXPECT_EQ(later, codes(makeDriveAlert({1, data}, disk, &before), 9)) << status;
    }

    KavrelLogicalDisk before;
    before.setStatus(static_cast<KavrelLogicalDiskStatusEnum>(1));
    KavrelLogicalDisk volume;
    volume.setStatus(static_cast<KavrelLogicalDiskStatusEnum>(4));
    auto const alert = makeVolumeAlert({1, data}, volume, &before);
    EXPECT_EQ("2 3", codes(alert, 3));
    // The first property tells the volume's status now, the second comes from the status it had
    // before.
    EXPECT_EQ("{6, 32781}", alert.value().properties.at(0).second.str());
    EXPECT_EQ("{0}", alert.value().properties.at(1).second.str());
    volume.setStatus(static_cast<KavrelLogicalDiskStatusEnum>(32773));
    EXPECT_EQ("3 4", codes(makeVolumeAlert({1, data}, volume, nullptr), 3));
}

TEST_F(KavrelAlertsTest, ControllerAndCacheAlertsInFull) {
    auto const alerts =
        alertsOfSecond({{"/cache/flags", 4}, {"/cache/disableReason", 17}, {"/firmware", "2.15"}});
    ASSERT_EQ(2u, alerts.size());
    // Both alerts concern the same controller and share these values. The firmware version was
    // changed together with the cache, which shows that an alert describes the new state. Names,
    // types and values of the variables match by position.
    for (auto const& alert : alerts) {
        expectProperties(alert,
                         {{"AlertingManagedElement", pathOf("TRV_KQArrayController", "Name", "BKA80X00317")},
                          {"AlertingElementFormat", "2"},
                          {"HWLogicalLocation", "{Kavrel A80 in Slot 2}"},
                          {"HWFirmwareVersion", "{Kavrel Controller:2.15, }"},
                          {"HWManufacturer", "Orvane  "},
                          {"HWSerialNumber", "{Kavrel Controller:BKA80X00317, }"},
                          {"DeviceModel", "Kavrel A80"},
                          {"VariableNames", "{FailureDescription, CacheSizeTotal, CacheSerialNumber}"},
                          {"VariableTypes", "{1, 5, 1}"}});
    }
    EXPECT_EQ("TRV_KavrelCntlrIndication", alerts[0].getClassName().str());
    EXPECT_EQ("{ControllerStateChange, 536870912, KC512X0288}", text(alerts[0], "VariableValues"));
    // IndicationOIDs has the trap's own identifier first, then one entry for each binding. Those
    // for flags and sysName stay empty, so four bindings make five entries here.
    EXPECT_THAT(trapOf(alerts[0]),
                ElementsAre("TrapID=3015", "tdyHoTrapFlags=16", sysName(), "tdyDaCtrlrSlot=2",
                            "tdyDaCtrlrBoardStatus=3",
                            "IndicationOIDs={~0.3015, , , ~3.2.2.1.1.5.2, ~3.2.2.1.1.10.2}"));
    EXPECT_EQ("TRV_KavrelIndication", alerts[1].getClassName().str());
    EXPECT_EQ("{ControllerCacheStateChange, 536870912, KC512X0288}", text(alerts[1], "VariableValues"));
    EXPECT_THAT(trapOf(alerts[1]),
                ElementsAre("TrapID=3038", "tdyHoTrapFlags=16", sysName(),
                            "tdyDaCtrlrHwLocation=Kavrel A80 in Slot 2", "tdyDaCtrlrModel=27",
                            "tydDaAccelCtrlrIndex=2", "tdyDaAccelSerialNumber=KC512X0288",
                            "tdyDaAccelTotalMemory=536870912", "tyyDaAccelStatus=5", "tdyDaAccelErrCode=9",
                            "IndicationOIDs={~0.3038, , , ~3.2.2.1.1.20.2, ~3.2.2.1.1.2.2, ~3.2.2.2.1.1.2, "
                            "~3.2.2.2.1.11.2, ~3.2.2.2.1.12.2, ~3.2.2.2.1.2.2, ~3.2.2.2.1.5.2}"));

    auto const battery = changeAndPoll({{"/cache/failedBatteries", 1}}, 1).at(0);
    EXPECT_EQ("{ControllerBatteryStateChange, 536870912, KC512X0288}", text(battery, "VariableValues"));
    // The list is as long as the cache's, ten entries. A battery has no status and error code to
    // bind, so the last two are -1.
    EXPECT_THAT(trapOf(battery).back(), testing::EndsWith("~3.2.2.2.1.12.2, -1, -1}"));
}

TEST_F(KavrelAlertsTest, DriveAndVolumeAlertsInFull) {
    // With enclosure 1 and box 3 the drive's location and index no longer follow from its bay
    // alone.
    restartWith({{"/drives/3/enclosure", 1}, {"/drives/3/box", 3}});
    auto const alerts = alertsOfSecond({{"/drives/3/working", false}, {"/drives/3/failureReason", 13}});
    ASSERT_EQ(4u, alerts.size());

    EXPECT_EQ("TRV_KavrelDiskDriveIndication", alerts[0].getClassName().str());
    // Failure reason 13 is spelled out as HardwareError(0x0d). DriveInterface and tdyDaPhyDrvType
    // number the same drive's type differently, 3 against 4.
    expectProperties(
        alerts[0], {{"AlertingManagedElement", pathOf("TRV_KQDiskDrive", "DeviceID", "OS600-10K-BS6000C19")},
                    {"HWLogicalLocation", "{Physical Volume Port: 1I Box: 3 Bay: 4}"},
                    {"HWPhysicalLocation", "4"},
                    {"HWFirmwareVersion", "{Kavrel Physical Drive:OA11, }"},
                    {"HWManufacturer", "absent"},
                    {"HWSerialNumber", "{Kavrel Physical Disk:BS6000C19, }"},
                    {"DeviceModel", "OS600-10K"},
                    {"DeviceControllerLogicalLocation", "{Kavrel A80 in Slot 2}"},
                    {"VariableNames", "{FailureDescription, DriveInterface, LastFailureDescription}"},
                    {"VariableTypes", "{1, 4, 1}"},
                    {"VariableValues", "{DiskDriveStatusChange, 3, HardwareError(0x0d)}"}});
    std::string identifiers = "IndicationOIDs={~0.3046, , , ~3.2.2.1.1.20.2, ";
    // The columns follow the order of the bindings. Each identifier ends in the controller's index
    // and the drive's; 65540 is 1 * 65536 + 4, for enclosure 1 and bay 4. The -1 after them is the
    // place of the wear status.
    for (int const column : {1, 2, 64, 60, 3, 4, 51, 55, 37, 50}) {
        identifiers += "~3.2.5.1.1." + std::to_string(column) + ".2.65540, ";
    }
    EXPECT_THAT(
        trapOf(alerts[0]),
        ElementsAre("TrapID=3046", "tdyHoTrapFlags=16", sysName(),
                    "tdyDaCntlrHwLocation=Kavrel A80 in Slot 2", "tdyDaPhyDrvCntlrIndex=2",
                    "tdyDaPhyDrvIndex=65540",
                    "tdyDaPhyDrvLocationString=Physical Volume Port: 1I Box: 3 Bay: 4", "tdyDaPhyDrvType=4",
                    "tdyDaPhyDrvModel=OS600-10K", "tdyDaPhyDrvFWRev=OA11", "tdyDaPhyDrvSerialNum=BS6000C19",
                    "tdyDaPhyDrvFailureCode=13", "tdyDaPhyDrvStatus=3", "tdyDaPhyDrvBusNumber=1",
                    "tdyDaPhyDrvSSDWearStatus=0", identifiers + "-1}"));
    // This event has no trap: -1 takes the place of its identifier, and the other fourteen entries
    // are null.
    EXPECT_EQ("{-1, null, null, null, null, null, null, null, null, null, null, null, null, null, null}",
              text(alerts[1], "IndicationOIDs"));

    EXPECT_EQ("TRV_KavrelStorageVolumeIndication", alerts[3].getClassName().str());
    expectProperties(alerts[3], {{"AlertingManagedElement", pathOf("TRV_KQStorageVolume", "DeviceID",
                                                                   "424b4138305830303331370000000003")},
                                 {"HWLogicalLocation", "{Logical Volume 3 (RAID 5)}"},
                                 {"HWSerialNumber", "absent"},
                                 {"VariableNames", "{FailureDescription}"},
                                 {"VariableTypes", "{1}"},
                                 {"VariableValues", "{StorageVolumeStateChange}"},
                                 {"DeviceOperationalStatus", "{3, 32777}"},
                                 {"DeviceOperationalStatusPrevious", "{2}"}});
    EXPECT_THAT(
        trapOf(alerts[3]),
        ElementsAre("TrapID=3034", "tdyHoTrapFlags=12", sysName(),
                    "tdyDaCtrlrHwLocation=Logical Volume 3 (RAID 5)", "tdyDaLogDrvCtlrIndex=2",
                    "tydDaLogDrvIndex=3", "tdyDaLogDrvStatus=7",
                    "IndicationOIDs={~0.3034, , , ~3.2.2.1.1.20.2, ~3.2.3.1.1.1.2.3, ~3.2.3.1.1.2.2.3, "
                    "~3.2.3.1.1.4.2.3}"));

    auto const wear =
        changeAndPoll({{"/drives/5/enduranceUsed", 10000}, {"/drives/5/interface", 1}}, 1).at(0);
    expectProperties(
        wear, {{"VariableValues", "{DiskDriveSSDStatusChange, 2, Unknown(0xff)}"}, {"tdyDaPhyDrvType", "3"}});
    // The wear alert fills the last entry, which was -1 for the failed drive.
    EXPECT_THAT(trapOf(wear).back(), testing::EndsWith("~3.2.5.1.1.73.2.6}"));
}

TEST_F(KavrelAlertsTest, EnclosureAlertsInFull) {
    // Three faults in one step give three alerts, in the order fan, power supply, temperature,
    // because each part is reported by itself.
    auto const alerts = alertsOfSecond({{"/enclosures/0/fanFailed", true},
                                        {"/enclosures/0/powerSupplyFailed", true},
                                        {"/enclosures/0/temperatureWarning", true}});
    ASSERT_EQ(3u, alerts.size());
    for (auto const& alert : alerts) {
        expectProperties(
            alert, {{"AlertingManagedElement", pathOf("TRV_KQStorageEnclosureProcessor", "Name", "2-0")},
                    {"HWLogicalLocation", "{Port: 1I Box: 1}"},
                    {"HWSerialNumber", "{Kavrel Enclosure:BCAGE0107, }"},
                    {"DeviceModel", "Drive Cage"},
                    {"HWManufacturer", "absent"},
                    {"VariableNames", "absent"}});
    }
    EXPECT_EQ("TRV_KavrelStorageEnclosureIndication", alerts[0].getClassName().str());
    EXPECT_THAT(
        trapOf(alerts[0]),
        ElementsAre("TrapID=8029", "tdyHoTrapFlags=16", sysName(),
                    "tdySsBoxCntlrHwLocation=Kavrel A80 in Slot 2", "tdySsBoxCntlrIndex=2",
                    "tdySsBoxBusIndex=1", "tdySsBoxVendor=Orvane", "tdySsBoxModel=Drive Cage",
                    "tdySsBoxSerialNumber=BCAGE0107", "tdySsBoxFanorPowerSupplyStatus=3",
                    "tdySsBoxLocationString=Port: 1I Box: 1",
                    "IndicationOIDs={~0.8029, , , ~8.2.1.1.18.2.1, ~8.2.1.1.1.2.1, ~8.2.1.1.2.2.1, "
                    "~8.2.1.1.6.2.1, ~8.2.1.1.4.2.1, ~8.2.1.1.17.2.1, ~8.2.1.1.7.2.1, ~8.2.1.1.23.2.1}"));
    EXPECT_THAT(trapOf(alerts[1]).back(), testing::EndsWith("~8.2.1.1.11.2.1, ~8.2.1.1.23.2.1}"));
    EXPECT_EQ("TRV_KavrelStorageEnclosureTempIndication", alerts[2].getClassName().str());
    // Besides flags and sysName this trap binds only the temperature status, so the enclosure
    // shows in the alert's other properties and at the end of the identifier.
    EXPECT_THAT(trapOf(alerts[2]),
                ElementsAre("TrapID=8010", "tdyHoTrapFlags=12", sysName(), "tdySAEncTempTrapStatus=3",
                            "IndicationOIDs={~0.8010, , , ~8.2.1.1.9.2.1}"));
}

TEST_F(KavrelAlertsTest, FaultsFromBeforeTheStartAreReportedOnce) {
    restartWith({{"/cache/flags", 4},
                 {"/cache/failedBatteries", 1},
                 {"/enclosures/0/fanDegraded", true},
                 {"/enclosures/0/redundantPower", false},
                 {"/enclosures/1", {{"bays", 4}, {"powerSupplyFailed", true}, {"temperatureCritical", true}}},
                 {"/drives/0/working", false},
                 {"/drives/0/serialNumber", "NoSerialNum7"},
                 {"/drives/4/carrierAuthentication", 2},
                 {"/drives/5/enduranceUsed", 10000},
                 {"/drives/1/paths", onePathFailed}});
    // Subscribing before the first poll is what lets the faults from before the start be reported;
    // the next test polls first and gets none.
    subscribe();
    auto const alerts = poll();
    // The order is cache, battery, enclosures, volume, drives. Some faults stay silent at the
    // start: the controller's event 2, the missing redundant power of enclosure 0 and the failed
    // path of drive 1. The carrier of drive 4 gives 207 with flags 16, where a later change gives
    // 205 with 12.
    ASSERT_THAT(brief(alerts), ElementsAre("11 3038 16 5 3", "8 3040 16", "305 8029 12 5", "303 8031 12 3",
                                           "309 8009 16 4", "103 3034 12 5", "202 3046 16 3 255 0",
                                           "207 3046 16 9 0 0", "206 3049 12 8 0 5"));
    // Enclosure 1 was given no serial number: the property is left out, while the trap keeps its
    // binding with an empty text.
    expectProperties(alerts[3], {{"HWSerialNumber", "absent"}, {"tdySsBoxSerialNumber", ""}});
    // There is no earlier status to report, and the description differs from the
    // StorageVolumeStateChange of a later change.
    expectProperties(alerts[5], {{"VariableValues", "{LogicalVolumeStateChange}"},
                                 {"DeviceOperationalStatus", "{3, 32772}"},
                                 {"DeviceOperationalStatusPrevious", "absent"}});
    expectProperties(alerts[6], {{"HWSerialNumber", "absent"}, {"tdyDaPhyDrvSerialNum", "NoSerialNum7"}});
    EXPECT_EQ("{DiskDriveSSDWearOutStatusChange, 3, Unknown(0xff)}", text(alerts[8], "VariableValues"));

    EXPECT_THAT(poll(), IsEmpty());
    EXPECT_THAT(changeAndPoll({{"/firmware", "2.15"}}), IsEmpty());
}

TEST_F(KavrelAlertsTest, WhatHappensWithoutASubscriptionIsNeverAlerted) {
    restartWith({{"/enclosures/0/fanFailed", true}});
    EXPECT_THAT(poll(), IsEmpty());
    EXPECT_THAT(changeAndPoll({{"/drives/5/working", false}, {"/cache/flags", 4}}), IsEmpty());
    subscribe();
    // Only the change after subscribing is sent. The fan and the cache are still faulty, but polls
    // without a subscription have already taken note of them.
    EXPECT_THAT(brief(changeAndPoll({{"/drives/5/working", true}})), ElementsAre("201 3046 8 2 0 0"));
}

TEST_F(KavrelAlertsTest, TheHeartbeatComesFirstAndThePostLast) {
    // An empty file is enough to turn the heartbeat on; the other tests do not write it and get no
    // event 100.
    machine->writeFile("/tmp/TRV.heartbeats", "");
    restart();
    EXPECT_THAT(poll(), IsEmpty());
    subscribe();
    // Cleared so that only posts from the poll below count: none while alerts are delivered, one
    // afterwards.
    baseServer->posts.clear();
    manager.setListener([&](sim::Indication const&) {
        EXPECT_THAT(baseServer->posts, IsEmpty());
        // A subscriber may ask for what the alert is about.
        EXPECT_EQ(7u, count("TRV_KQDiskDrive"));
    });
    auto const alerts = changeAndPoll({{"/drives/5/working", false}});
    ASSERT_THAT(brief(alerts), ElementsAre("100", "202 3046 16 3 255 0"));
    EXPECT_EQ(1u, baseServer->posts.size());
    EXPECT_THAT(text(alerts[0], "Summary"), testing::MatchesRegex("Kavrel Heart Beat indication Id:[0-9]+"));
    // The heartbeat is tied to no element, hence format 0 and no variables. It has no trap either,
    // so its identifiers are -1 and nulls.
    expectProperties(alerts[0],
                     {{"AlertingElementFormat", "0"},
                      {"HWSerialNumber", "absent"},
                      {"VariableNames", "absent"},
                      {"IndicationOIDs", "{-1, null, null, null, null, null, null, null, null, null}"}});
}

}  // namespace

}  // namespace TRV
