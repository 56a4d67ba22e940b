/*
 * Runs the SAS provider against a simulated machine and checks, poll by poll, what it reports when
 * hardware changes, fails or stops answering. A test hands JSON changes to eventsAfter(), which
 * alters the simulated adapter, polls once and returns the event numbers; the test then compares
 * instances, links and the posted status. Changes stay in the machine, so the order of steps
 * within a test matters, and a call without changes is just one more poll. startWith() restores
 * the sample and starts a new provider, which sends no events until enableAlerts(true).
 */
#include "CmpiCpp/ObjectPathParser.h"
#include "SasTest.h"

namespace TRV {

namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

// Holds the checks that several tests share. Their constants, such as the 120 instances, describe
// the unchanged sample, so adding hardware to the sample shifts the totals in many tests at once.
class Worker : public SasTest {
  protected:
    // Subscribes before the test body runs, so a test that doesn't restart the provider can expect
    // events from its first poll.
    Worker() { subscribe(); }

    /// The serial numbers of the drives that an association of the class leads to.
    std::vector<std::string> linked(char const* className, char const* role) {
        // Keeps the order of enumeration, which the ElementsAre checks rely on.
        std::vector<std::string> drives;
        for (auto const& association : manager.enumInstances(NAMESPACE, className)) {
            auto const end = association.getProperty(role).as<CmpiCpp::CmpiObjectPath>();
            auto const instance = manager.getInstance(end);
            // A drive's package or a cage is named by its Tag; an instance without one, for which
            // text() gives "absent", is named by its DeviceID.
            drives.push_back(text(instance, text(instance, "Tag") == "absent" ? "DeviceID" : "Tag"));
        }
        return drives;
    }
    // Pins down the roles in the sample: FIRST and SECOND form the volume, SPARE stands by for it,
    // and ARCHIVE and FLASH sit in the box outside any volume. The total at the end catches
    // leftover or doubled instances of classes that the link lists don't cover.
    void expectTheSamplesLinks() {
        EXPECT_THAT(linked("TRV_SASStorageExtentStorageVolume", "Antecedent"), ElementsAre(FIRST, SECOND));
        EXPECT_THAT(linked("TRV_SASStorageRedundancySetStorageExtent", "Member"), ElementsAre(FIRST, SECOND));
        EXPECT_THAT(linked("TRV_SASSpareExtentStorageRedundancySet", "Antecedent"), ElementsAre(SPARE));
        EXPECT_THAT(linked("TRV_SASDriveCageDiskPhysicalPackage", "PartComponent"),
                    ElementsAre(ARCHIVE, FLASH));
        EXPECT_THAT(linked("TRV_SASPrimordialPoolNoRaidStorageExtent", "PartComponent"),
                    ElementsAre(ARCHIVE, FLASH));
        EXPECT_THAT(linked("TRV_SASPrimordialPoolStorageExtent", "PartComponent"),
                    ElementsAre(FIRST, SECOND, SPARE));
        EXPECT_EQ(120u, checkAll());
    }
    // Switches alerts through the provider's own indication interface. The cast is to a reference,
    // so a provider without that interface throws std::bad_cast here instead of letting checks for
    // "no events" pass by accident.
    void enableAlerts(bool enabled) {
        auto& indications = dynamic_cast<CmpiCpp::CmpiIndicationProvider&>(*provider);
        CmpiCpp::CmpiContext const context(nullptr);
        enabled ? indications.enableIndications(context) : indications.disableIndications(context);
    }
};

// A new drive comes without an event, but a pulled one is reported and stays for one poll as
// failed before its instances go. A drive accounts for 12 instances: 120 + 12 = 132 with the new
// one, and 132 - 24 = 108 once both pulled drives are dropped.
TEST_F(Worker, FollowsADriveThatComesAndGoes) {
    json const added = {{"expander", "shelf"},  {"phy", 2},
                        {"enclosure", "shelf"}, {"bay", 3},
                        {"sasAddress", "77"},   {"serialNumber", "NEW"}};
    EXPECT_EQ("", eventsAfter({{"drives/added", added}}));
    EXPECT_TRUE(log.contains("Disk hotplug -- add a new disk: host 0 disk 7 location Slot 2"));
    EXPECT_EQ(132u, checkAll());
    EXPECT_EQ("Port 1I Box 1 Bay 3|{2}", values(drive("NEW"), {"ElementName", "OperationalStatus"}));

    EXPECT_EQ("202 202", eventsAfter({{"drives/added/pulled", true}, {"drives/archive/pulled", true}}));
    EXPECT_EQ("{6}", text(drive("NEW"), "OperationalStatus"));
    EXPECT_EQ("6", posted());
    EXPECT_EQ("", eventsAfter());
    EXPECT_TRUE(log.contains("Disk hotplug -- remove a disk: host 0 disk 7"));
    EXPECT_EQ(108u, checkAll());
    EXPECT_EQ("2", posted());

    // A known drive that returns in a worse state than normal is reported for that state, here 204
    // instead of a recovery.
    EXPECT_EQ("204",
              eventsAfter({{"drives/archive/pulled", false}, {"drives/archive/predictiveFailure", true}}));
    EXPECT_EQ(120u, checkAll());
    EXPECT_EQ("3", posted());
}

// Replaces the drive in the same place by changing address and serial number in one poll. The
// total stays at 120, so the old drive's instances must be gone as the new ones appear. The model
// fills all 16 characters of the SCSI product field, which leaves no padding to mark its end.
TEST_F(Worker, ASwappedDriveShowsItsOwnModel) {
    eventsAfter({{"drives/spare/sasAddress", "78"},
                 {"drives/spare/serialNumber", "OTHER"},
                 {"drives/spare/vendor", "Tandry"},
                 {"drives/spare/model", "Model of 16 char"}});
    EXPECT_EQ(120u, checkAll());
    EXPECT_EQ("Tandry|Model of 16 char",
              values(find("TRV_SASDiskPhysicalPackage", "Tag", "OTHER"), {"Manufacturer", "Model"}));
    EXPECT_EQ("Tandry|Model of 16 char", values(find("TRV_SASDiskDriveFirmware", "InstanceID", "OTHER"),
                                                {"Manufacturer", "ElementName"}));
}

TEST_F(Worker, AVolumeAndABoxGoAndReturn) {
    expectTheSamplesLinks();
    json const raidSets = machine->get("/sasAdapters/0/raidSets");
    // Goes through the cycle twice because the box gets the next number whenever it returns: it
    // starts as 1, comes back as 2, then as 3, and the numbers left behind aren't used again.
    for (int box = 2; box <= 3; ++box) {
        // Neither a vanished volume nor a vanished box is an event by itself.
        EXPECT_EQ("", eventsAfter({{"raidSets", nullptr}, {"enclosures/shelf/pulled", true}}));
        // The volume's 7 with 5 links to drives, the box's 10 with 2.
        EXPECT_EQ(120u - 12 - 12, checkAll());
        // Both return in a degraded state and are compared with what was known before, so the poll
        // that brings them back also reports them.
        EXPECT_EQ("103 305", eventsAfter({{"raidSets", raidSets},
                                          {"enclosures/shelf/pulled", false},
                                          {"raidSets/0/status", 1},
                                          {"enclosures/shelf/fans", {1, 2}}}));
        expectTheSamplesLinks();
        EXPECT_EQ("TRV_SASDriveCage-0-" + std::to_string(box), text(only("TRV_SASDriveCage"), "Tag"));
        EXPECT_EQ("101 304", eventsAfter({{"raidSets/0/status", 0}, {"enclosures/shelf/fans", {1, 1}}}));
    }
}

// SECOND is listed by both volumes but linked to the first one alone. When that volume goes,
// SECOND doesn't pass to the other, and when it returns the links are as before.
TEST_F(Worker, ADriveBelongsToTheFirstVolumeThatListsIt) {
    auto const links = [&] {
        std::vector<std::string> all;
        for (auto const& link : manager.enumInstances(NAMESPACE, "TRV_SASStorageExtentStorageVolume")) {
            auto const idOf = [&](char const* role) {
                return text(manager.getInstance(link.getProperty(role).as<CmpiCpp::CmpiObjectPath>()),
                            "DeviceID");
            };
            all.push_back(idOf("Antecedent") + " " + idOf("Dependent"));
        }
        return all;
    };
    auto const expected = testing::UnorderedElementsAre(
        "S1460E11 StorageVolume:1", "S1460E27 StorageVolume:1", "S3T00F08 StorageVolume:2");
    // The second volume has to be there when the provider starts; one that appears later is
    // ignored, as IgnoresVolumesAndBoxesThatAreNew shows.
    startWith({{"raidSets/1", {{"raid", "0"}, {"members", {"second", "archive"}}}}});
    EXPECT_THAT(links(), expected);
    json const firstSet = machine->get("/sasAdapters/0/raidSets/0");
    eventsAfter({{"raidSets/0", nullptr}});
    EXPECT_THAT(links(), ElementsAre("S3T00F08 StorageVolume:2"));
    eventsAfter({{"raidSets/0", firstSet}});
    EXPECT_THAT(links(), expected);
}

// With both members failed, a RAID set that can't be read must leave the volume, its drives and
// their roles as last seen. Treating the failed read as an empty list would drop the links or
// report a recovery.
TEST_F(Worker, AnUnreadableRaidSetHealsNothing) {
    EXPECT_EQ("102 202 202", eventsAfter({{"drives/first/failed", true}, {"drives/second/failed", true}}));
    json const fails = {{"errno", EIO}};
    // The whole "answers" entry is replaced in each round, so one failure is active at a time. The
    // last value is a JSON null, which lets the adapter answer again; the state must hold then
    // too, since the drives are still failed.
    for (json const& answers : {json{{"raidInfo", fails}}, json{{"raidConfig", fails}}, json()}) {
        SCOPED_TRACE(answers.dump());
        EXPECT_EQ("", eventsAfter({{"answers", answers}}));
        EXPECT_EQ("", eventsAfter());
        EXPECT_EQ("6", posted());
        EXPECT_EQ("{6}", text(only("TRV_SASStorageVolume"), "OperationalStatus"));
        EXPECT_EQ("{6}|2", values(drive(FIRST), {"OperationalStatus", "DriveConfiguration"}));
        EXPECT_EQ("{2}|3", values(drive(SPARE), {"OperationalStatus", "DriveConfiguration"}));
        expectTheSamplesLinks();
    }
    // Recovery is told once the drives really work again, which also shows that the silence didn't
    // use up the events.
    EXPECT_EQ("101 201 201", eventsAfter({{"drives/first/failed", false}, {"drives/second/failed", false}}));
}

// The drive's own loss is noticed at once, but the volume's 103 has to wait until the RAID set can
// be read. Meanwhile the drive keeps its role as a member (DriveConfiguration 2) and isn't dropped
// after one poll as a drive outside a volume would be.
TEST_F(Worker, AMemberIsPulledFromAnUnreadableRaidSet) {
    for (std::string const request : {"raidInfo", "raidConfig"}) {
        // One hangs on the adapter, the other behind the expander.
        for (auto const& [name, serialNumber] : {std::pair{"first", FIRST}, {"archive", ARCHIVE}}) {
            SCOPED_TRACE(request + " " + name);
            // Each of the four combinations starts afresh, since the one before leaves its drive
            // pulled. The new provider has alerts off, hence the call that follows.
            startWith({{"raidSets/0/members", {"first", "archive"}}});
            enableAlerts(true);
            EXPECT_EQ("", eventsAfter({{"answers/" + request + "/errno", EIO}}));
            EXPECT_EQ("202", eventsAfter({{std::string("drives/") + name + "/pulled", true}}));
            EXPECT_EQ("", eventsAfter());
            EXPECT_EQ("{6}|2", values(drive(serialNumber), {"OperationalStatus", "DriveConfiguration"}));
            // A missing member counts as 3 here, whereas a pulled drive outside a volume gives 6,
            // as in FollowsADriveThatComesAndGoes.
            EXPECT_EQ("3", posted());
            EXPECT_EQ("103", eventsAfter({{"answers", nullptr}}));
        }
    }
}

// All four requests fail together, so nothing about the adapter can be read. Two polls are made
// because a pulled drive is dropped on the second one, and silence must not be taken for that. The
// controller's {6} is what status 2 gave before.
TEST_F(Worker, AHungAdapterNeitherHealsNorMissesDrives) {
    EXPECT_EQ("2 103 202", eventsAfter({{"status", 2}, {"drives/first/failed", true}}));
    for (std::string const request : {"controllerConfig", "controllerStatus", "phyInfo", "raidInfo"}) {
        set({{"answers/" + request + "/errno", EIO}});
    }
    EXPECT_EQ("", eventsAfter());
    EXPECT_EQ("", eventsAfter());
    EXPECT_EQ("{6}", text(only("TRV_SASArrayController"), "OperationalStatus"));
    EXPECT_EQ("{6}|2", values(drive(FIRST), {"OperationalStatus", "DriveConfiguration"}));
    EXPECT_EQ("", eventsAfter({{"answers", nullptr}}));
    expectTheSamplesLinks();
}

// Covers an adapter that answers nothing and one that just can't list its phys. In both cases the
// failed box must stay with its status and its instances.
TEST_F(Worker, AHungAdapterHealsNoShelf) {
    json const fails = {{"errno", EIO}};
    json const hung = {
        {"controllerConfig", fails}, {"controllerStatus", fails}, {"phyInfo", fails}, {"raidInfo", fails}};
    for (json const& answers : {hung, json{{"phyInfo", fails}}}) {
        SCOPED_TRACE(answers.dump());
        // Missing, these would be an error by themselves.
        startWith({{"tapes", nullptr}, {"drives/archive/pulled", true}, {"drives/flash/pulled", true}});
        enableAlerts(true);
        EXPECT_EQ("306", eventsAfter({{"enclosures/shelf/fans", {2, 2}}}));
        size_t const instances = checkAll();
        // Fails twice in a row, recovers, then fails again, so a state that is kept for a single
        // poll or lost on recovery would show.
        for (json const& now : {answers, answers, json(), answers}) {
            EXPECT_EQ("", eventsAfter({{"answers", now}}));
            EXPECT_EQ("6", posted());
            EXPECT_EQ("{6, 32771, 32774, 32777}",
                      text(only("TRV_SASStorageEnclosureProcessor"), "OperationalStatus"));
            EXPECT_EQ(instances, checkAll());
        }

        // That it has gone meanwhile shows with the first answer.
        EXPECT_EQ("", eventsAfter({{"enclosures/shelf/pulled", true}}));
        EXPECT_EQ("6", posted());
        EXPECT_EQ("", eventsAfter({{"answers", nullptr}}));
        EXPECT_EQ("2", posted());
        EXPECT_THAT(manager.enumInstances(NAMESPACE, "TRV_SASStorageEnclosureProcessor"), IsEmpty());
    }
}

// A status that couldn't be read shows as 0, and going from 0 back to 2 must not count as a
// recovery, so no event 1 is sent. The second round repeats this once a good status has been seen.
TEST_F(Worker, AnAdapterThatAnswersAgainHasNotRecovered) {
    json const silent = {{"answers/controllerStatus/errno", EIO}};
    // Silent before the first check, then after it.
    for (int round = 0; round < 2; ++round) {
        EXPECT_EQ("", eventsAfter(silent));
        EXPECT_EQ("{0}", text(only("TRV_SASArrayController"), "OperationalStatus"));
        EXPECT_EQ("", eventsAfter({{"answers", nullptr}}));
        EXPECT_EQ("{2}", text(only("TRV_SASArrayController"), "OperationalStatus"));
    }

    // What does change around the silence is told.
    enableAlerts(false);
    // The degraded status is read while alerts are off, so it is still untold when the adapter
    // falls silent. The next poll reports it from memory, and the return to 1 waits until the
    // adapter answers.
    eventsAfter({{"status", 2}});
    enableAlerts(true);
    EXPECT_EQ("2", eventsAfter(silent));
    EXPECT_EQ("", eventsAfter({{"status", 1}}));
    EXPECT_EQ("1", eventsAfter({{"answers", nullptr}}));
}

// The two warnings come from data that the drives supply on request, so a failed request must not
// clear them.
TEST_F(Worker, AnUnreadableLogHealsNothing) {
    EXPECT_EQ("204 401", eventsAfter({{"drives/archive/predictiveFailure", true},
                                      {"drives/flash/enduranceUsed", 10000},
                                      {"drives/flash/endOfLife", true}}));
    for (std::string const request : {"exceptionsLog", "workloadLog", "logDirectory", "identifyDevice"}) {
        SCOPED_TRACE(request);
        // These failures add up, as each round sets one more request and none is cleared: by the
        // fourth round all four fail. The null after the loop clears them together.
        EXPECT_EQ("", eventsAfter({{"answers/" + request + "/status", 2}}));
        EXPECT_EQ("3", posted());
        EXPECT_EQ("{5}", text(drive(ARCHIVE), "OperationalStatus"));
        EXPECT_EQ("{5, 32774}|6", values(drive(FLASH), {"OperationalStatus", "SSDWearStatus"}));
    }
    EXPECT_EQ("", eventsAfter({{"answers", nullptr}}));
    EXPECT_EQ("201", eventsAfter({{"drives/archive/predictiveFailure", false}}));
}

// A box can be back on the bus before its enclosure services respond. It must take its old place
// without an event, and the first full answer must give the one event that is due.
TEST_F(Worker, ABoxReturnsBeforeItsEnclosureServicesAnswer) {
    std::vector<std::string> const cases[] = {
        {"sesSlots"}, {"sesStatus"}, {"inquiry", "serialNumber", "sesConfiguration", "sesSlots"}};
    EXPECT_EQ("", eventsAfter({{"enclosures/shelf/carriers", true}, {"drives/archive/slotStatus", 3}}));
    // The slot's state is reported one poll after the change, so this extra poll is needed before
    // the cases start; otherwise the 402 would turn up in the first of them.
    EXPECT_EQ("402", eventsAfter());
    for (auto const& unanswered : cases) {
        SCOPED_TRACE(json(unanswered).dump());
        EXPECT_EQ("", eventsAfter({{"enclosures/shelf/pulled", true}}));
        for (std::string const& request : unanswered) {
            set({{"enclosures/shelf/answers/" + request + "/status", 2}});
        }
        EXPECT_EQ("", eventsAfter({{"enclosures/shelf/pulled", false}}));
        EXPECT_EQ("", eventsAfter());
        // The box's name has to be right while its services are still silent.
        EXPECT_EQ("Port 1I Box 1", text(only("TRV_SASDriveCage"), "ElementName"));

        set({{"enclosures/shelf/answers", nullptr}, {"enclosures/shelf/fans", {1, 2}}});
        // Exactly one alert may come, for the bad fan. A second one would mean that the box's
        // return or the earlier 402 was reported again.
        auto const alerts = poll();
        ASSERT_EQ(1u, alerts.size());
        EXPECT_EQ("305|{SHELF0214, }", values(alerts[0], {"EventID", "HWSerialNumber"}));
        expectTheSamplesLinks();
        EXPECT_EQ("304", eventsAfter({{"enclosures/shelf/fans", {1, 1}}}));
        expectTheSamplesLinks();
    }
}

// Both lists run over the same associations, so they pair up by position: FLASH is in cage 2 and
// ARCHIVE in cage 1. ARCHIVE appearing once shows that the link to its former box is gone.
TEST_F(Worker, ADriveThatMovesToAnotherBoxIsInThatOneOnly) {
    startWith({{"enclosures/upper",
                {{"expander", "shelf"},
                 {"phy", 5},
                 {"sasAddress", "71"},
                 {"serialNumber", "UPPER"},
                 {"bays", 2}}}});
    eventsAfter({{"drives/archive/enclosure", "upper"}});
    EXPECT_THAT(linked("TRV_SASDriveCageDiskPhysicalPackage", "PartComponent"), ElementsAre(FLASH, ARCHIVE));
    EXPECT_THAT(linked("TRV_SASDriveCageDiskPhysicalPackage", "GroupComponent"),
                ElementsAre("TRV_SASDriveCage-0-2", "TRV_SASDriveCage-0-1"));
}

// The box goes at once with its 10 instances and 2 drive links, 120 - 12 = 108, while the drives
// stay for one poll as failed. They then take 11 instances each, as their links to the box have
// already gone: 108 - 22 = 86.
TEST_F(Worker, ABoxLosesPowerWithItsDrives) {
    EXPECT_EQ("202 202", eventsAfter({{"expanders/shelf/pulled", true}}));
    EXPECT_EQ(108u, checkAll());
    EXPECT_EQ("", eventsAfter());
    EXPECT_EQ(86u, checkAll());
    EXPECT_EQ("", eventsAfter({{"expanders/shelf/pulled", false}}));
    expectTheSamplesLinks();
}

// Unlike a drive outside a volume, a pulled member survives the second poll, because the volume
// still refers to it. It goes after the member list names the spare in its place.
TEST_F(Worker, AMemberStaysAsLongAsItsVolumeListsIt) {
    EXPECT_EQ("103 202", eventsAfter({{"drives/first/pulled", true}}));
    EXPECT_EQ("", eventsAfter());
    EXPECT_EQ(120u, checkAll());
    EXPECT_EQ("101 202", eventsAfter({{"raidSets/0/members", {"spare", "second"}},
                                      {"raidSets/0/spares", json::array()}}));
    EXPECT_EQ("", eventsAfter());
    EXPECT_EQ(120u - 14, checkAll());
}

// Unlike new drives, volumes and boxes that appear after the start get neither events nor
// instances. The volume's status 3 still counts in the posted status, which becomes 6.
TEST_F(Worker, IgnoresVolumesAndBoxesThatAreNew) {
    EXPECT_EQ("",
              eventsAfter({{"raidSets/1", {{"raid", "0"}, {"members", {"archive"}}, {"status", 3}}},
                           {"enclosures/other", {{"expander", "shelf"}, {"phy", 5}, {"sasAddress", "71"}}}}));
    EXPECT_EQ(120u, checkAll());
    EXPECT_EQ("6", posted());
}

TEST_F(Worker, SendsAnEventForEachChange) {
    // The steps run in order on one provider and each builds on the machine as the last one left
    // it, so inserting or moving a step changes what later ones expect. A status that the provider
    // doesn't know, such as 7 for the adapter or 9 for the volume, gives no event, yet the next
    // known one is reported.
    struct {
        json changes;
        char const* events;
        char const* posted;
    } const steps[] = {
        {json::object(), "", "2"},
        {{{"status", 2}}, "2", "3"},
        {json::object(), "", "3"},
        {{{"status", 7}}, "", "2"},
        {{{"status", 1}}, "1", "2"},
        {{{"raidSets/0/status", 1}}, "103", "3"},
        {{{"raidSets/0/status", 2}}, "103", "3"},
        {{{"raidSets/0/status", 3}}, "102", "6"},
        {{{"raidSets/0/status", 4}}, "102", "6"},
        {{{"raidSets/0/status", 9}}, "", "2"},
        {{{"raidSets/0/status", 0}}, "101", "2"},
        {{{"drives/archive/predictiveFailure", true}}, "204", "3"},
        {{{"drives/archive/pulled", true}}, "202", "6"},
        {{{"drives/archive/pulled", false}, {"drives/archive/predictiveFailure", false}}, "201", "2"},
        {{{"drives/flash/enduranceUsed", 10000}, {"drives/flash/endOfLife", true}}, "401", "3"},
        {{{"drives/flash/pulled", true}}, "", "6"},
        {{{"drives/flash/pulled", false}, {"drives/flash/endOfLife", false}}, "201", "2"},
        {{{"carrier", 255}}, "402 402 402", "3"},
        {{{"carrier", 1}}, "201 201 201", "2"},
        {{{"enclosures/shelf/powerSupplies", {1, 2}},
          {"enclosures/shelf/fans", {1, 2}},
          {"enclosures/shelf/temperatures", {3}}},
         "303 305 308",
         "3"},
        {{{"enclosures/shelf/powerSupplies", {2, 2}},
          {"enclosures/shelf/fans", {2, 2}},
          {"enclosures/shelf/temperatures", {2}}},
         "306 309",
         "6"},
        {{{"enclosures/shelf/powerSupplies", {1, 5}},
          {"enclosures/shelf/fans", {0}},
          {"enclosures/shelf/temperatures", {0}}},
         "301",
         "2"},
        {{{"enclosures/shelf/powerSupplies", {1, 1}},
          {"enclosures/shelf/fans", {1}},
          {"enclosures/shelf/temperatures", {1}}},
         "302 304 307",
         "2"},
    };
    // The changes are printed with a failure, since the steps have no names.
    for (auto const& step : steps) {
        EXPECT_EQ(step.events, eventsAfter(step.changes)) << step.changes;
        EXPECT_EQ(step.posted, posted()) << step.changes;
    }
    // These must match the log to the letter, odd spellings included. The states in them are on
    // another scale than the machine's: the adapter goes through 2, 7 and 1 here, while the log
    // tells of 2 becoming 3.
    for (char const* const line :
         {"Send indication: HBA 0: old status 2, new status 3", "Sent controller indication: 2",
          "Send indication: HBA 0 Log Drv 1: old status 3, new Status 4",
          "unsupport logical drive indication: status 1", "unsupported physical drive indication: status 11",
          "Send indication: HBA 0 box 1: old temp sensor status 2, new status 3",
          "unsupported enclosure power supply indication: status 4"}) {
        EXPECT_TRUE(log.contains(line)) << line;
    }
}

// The status is posted whether alerts are on or off, but events wait. Once alerts are on, the
// difference from normal is reported in one poll.
TEST_F(Worker, ReportsWhatHappenedWhileAlertsWereOff) {
    startWith(
        {{"status", 2}, {"drives/first/failed", true}, {"enclosures/shelf/powerSupplies", json::array()}});
    EXPECT_EQ("", eventsAfter());
    EXPECT_EQ("3", posted());
    enableAlerts(true);
    EXPECT_EQ("2 103 202 301", eventsAfter());

    // What counts is the difference between the last told state and the present one, not the steps
    // between. The adapter goes 2, 1, 2 while alerts are off and so isn't mentioned, whereas the
    // drive and its volume have recovered.
    enableAlerts(false);
    EXPECT_EQ("", eventsAfter({{"status", 1}, {"drives/first/failed", false}}));
    EXPECT_EQ("", eventsAfter({{"status", 2}}));
    enableAlerts(true);
    EXPECT_EQ("101 201", eventsAfter());
}

TEST_F(Worker, AlertsNameTheirHardware) {
    set({{"status", 2},
         {"raidSets/0/status", 3},
         {"drives/archive/predictiveFailure", true},
         {"enclosures/shelf/fans", {2}}});
    auto const alerts = poll();
    // Stops the test if the count is wrong, because the alerts are indexed below. They come in the
    // order adapter, volume, drive, box.
    ASSERT_EQ(4u, alerts.size());
    std::vector<std::string> shown;
    for (auto const& alert : alerts) {
        // Resolves the path in the alert to a live instance, which proves that a receiver can
        // follow it and that the instance already shows the new status.
        auto const element =
            manager.getInstance(CmpiCpp::parseObjectPath(text(alert, "AlertingManagedElement")));
        shown.push_back(values(element, {"CreationClassName", "OperationalStatus"}) + " " +
                        values(alert, {"HWLogicalLocation", "HWManufacturer", "DeviceModel"}));
    }
    EXPECT_THAT(
        shown,
        ElementsAre(
            "TRV_SASArrayController|{6} {Slot 2}|Orvane|Orvane SH80 SAS HBA",
            "TRV_SASStorageVolume|{6} absent|absent|absent",
            "TRV_SASDiskDrive|{5} {Port 1I Box 1 Bay 1}|Orvane|OS3000-7K       ",
            "TRV_SASStorageEnclosureProcessor|{6, 32771, 32774, 32777} {Port 1I Box 1}|absent|Disk Shelf 4"));
    EXPECT_EQ("{SHELF0214, }|absent", values(alerts[3], {"HWSerialNumber", "HWFirmwareVersion"}));
    auto const& alert = alerts[2];
    EXPECT_EQ("TRV_SASIndication", alert.getClassName().str());
    EXPECT_EQ(
        "204|5|A physical drive status has changed to Predictive Failure.|Orvane SAS|2|TRV_ComputerSystem",
        values(alert, {"EventID", "PerceivedSeverity", "Description", "ProviderName", "AlertingElementFormat",
                       "SystemCreationClassName"}));
    EXPECT_THAT(text(alert, "HWSerialNumber"), HasSubstr(ARCHIVE));
    EXPECT_THAT(text(alert, "HWFirmwareVersion"), HasSubstr("OD02"));
    EXPECT_EQ("absent|absent|absent|absent",
              values(alert, {"TrapID", "IndicationOIDs", "EventSubCategory", "OtherEventCategory"}));
}

// One status is posted for all adapters together, so the worst of them decides.
TEST_F(Worker, PostsTheWorstOfAllAdapters) {
    machine->set("/pci/-", {{"bus", 70}, {"slot", 4}, {"classCode", 1}, {"subClassCode", 7}});
    machine->set("/sasAdapters/1", {{"control", 1}, {"serialNumber", "BARE"}, {"pci", {{"bus", 70}}}});
    // Each adapter numbers its boxes from 1.
    machine->set("/sasAdapters/1/enclosures/own", {{"sasAddress", "71"}, {"serialNumber", "OWN"}});
    // A running provider doesn't take up an adapter that it didn't find at its start, so it has to
    // be restarted here.
    restart();
    EXPECT_EQ(120u + 35 + 1 + 10, checkAll());
    // Both adapters have a box 1; the adapter's index in the Tag keeps the two apart.
    EXPECT_EQ("TRV_SASDriveCage-1-1", text(find("TRV_SASDriveCage", "SerialNumber", "OWN"), "Tag"));
    // The number is the second adapter's status, the JSON a change to the first. In the third
    // step, for example, the second adapter alone would give 3, but the first one's failed volume
    // raises the result to 6.
    struct {
        int second;
        json first;
        char const* posted;
        char const* description;
    } const steps[] = {
        {7, json::object(), "2", "operating properly"},
        {2, json::object(), "3", "in degraded condition"},
        {2, {{"raidSets/0/status", 3}}, "6", "in critical condition"},
        {1, {{"raidSets/0/status", 0}}, "2", "operating properly"},
    };
    for (auto const& step : steps) {
        machine->set("/sasAdapters/1/status", step.second);
        // Cleared so that the check below also proves that a poll posts once.
        receiver->posts.clear();
        eventsAfter(step.first);
        EXPECT_THAT(receiver->posts,
                    ElementsAre(std::string("PostStatus TRV_SASStorageSpecificCollection ") + step.posted));
        EXPECT_THAT(text(only("TRV_SASStorageSpecificCollection"), "GroupStatusDescriptions"),
                    HasSubstr(step.description));
    }
}

// An adapter that fails to identify itself at the start isn't picked up when it answers later;
// that takes a restart. Nothing is posted until then, so posted(), which reads the last entry,
// can't be used here.
TEST_F(Worker, WithoutAnAdapter) {
    startWith({{"answers/controllerConfig/errno", EIO}});
    EXPECT_EQ("", eventsAfter({{"answers", nullptr}}));
    EXPECT_EQ(0u, checkAll());
    EXPECT_THAT(receiver->posts, IsEmpty());

    restart();
    EXPECT_EQ(120u, checkAll());
    EXPECT_EQ("0", call("TRV_SASDiskDrive", METHOD_PERFORM_WORK));
    EXPECT_EQ("1", call("TRV_SASDiskDrive", "Identify"));
}

}  // namespace

}  // namespace TRV
