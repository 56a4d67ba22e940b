/*
 * Tests what becomes of a controller's objects, health and events while parts of the hardware stop
 * answering and no event announces it. A test hands the first faults to startWith, which loads a
 * fresh machine and waits until a refresh is due, and then steps through eventsAfter: change the
 * machine, bring on one refresh, return the events of the next poll. The rule checked is that
 * silence is neither a fault nor a repair: it raises no event, and once a part answers again the
 * object paths are the earlier ones. A part that is removed, in contrast, takes its objects and
 * its bad health with it.
 */
#include "KavrelTest.h"

namespace TRV {

namespace {

/// Failed hardware that stops answering, behind a controller that reports no events: only time brings
/// refreshes.
class KavrelSilenceTest : public KavrelTest {
  protected:
    // Loads the machine anew, so a test can call this repeatedly without carrying over changes
    // from the call before. The settings come by value because the event switch is appended to
    // them. The wait is last since eventsAfter counts on a refresh being due.
    void startWith(Settings settings) {
        stop();
        machine = sim::Machine::load(SUITE_MACHINES "/sample", std::chrono::milliseconds(20));
        settings.emplace_back("/reportsEvents", false);
        restartWith(settings);
        subscribe();
        poll();
        waitUntilDue();
    }
    // Measures from the call: started at tick 100, it waits for tick 132. On a timeout the ASSERT
    // fails the test but returns from this helper alone, so the caller runs on.
    void waitUntilDue() {
        constexpr uint64_t ticksUntilDue = 32;
        auto const due = machine->ticks() + ticksUntilDue;
        ASSERT_TRUE(sim::waitFor([&] { return machine->ticks() >= due; }));
    }
    /// The events of the poll that follows a refresh.
    std::string eventsAfter(Settings const& settings) {
        // The settings are applied before the timeout is queued, so the refresh that lookNow
        // brings already sees them. With empty settings the machine stays as it is and merely gets
        // one more refresh.
        EXPECT_TRUE(sim::eventbroker::whileIdle([&] { describe(settings); }));
        sim::eventbroker::queueTimeout();
        EXPECT_TRUE(sim::eventbroker::lookNow());
        return pollEvents();
    }
    /// The array's status, and what the server's health was told last.
    std::string health() {
        // Gives both in one string, such as "{3} 3", so that one comparison covers the published
        // status and the last post.
        return text(only("TRV_KQArraySystem"), "OperationalStatus") + " " + baseServer->posts.back().back();
    }
    std::multiset<std::string> diskViews() {
        // A multiset makes the comparison independent of the order of enumeration, while two equal
        // views still count as two.
        std::multiset<std::string> result;
        for (auto const& view : manager.enumInstances("root/cimv2", "VELK_KQStorageExtent")) {
            result.insert(text(view, "DeviceID") + " " + text(view, "Name") + " " +
                          text(view, "HealthState"));
        }
        return result;
    }
    /// The serial number's last digit and the health of each.
    std::string volumeViews() {
        std::string result;
        for (auto const& view : manager.enumInstances("root/cimv2", "VELK_KQStorageVolume")) {
            // The parentheses build a std::string first; without them a char would be added to a
            // char pointer. Volume 1 in health 20 and volume 2 in health 5 give "1:20 2:5 ",
            // trailing space included.
            result += text(view, "DeviceID").back() + (":" + text(view, "HealthState") + " ");
        }
        return result;
    }
};

TEST_F(KavrelSilenceTest, AHungControllerKeepsItsDegradedArray) {
    // The drive fails before the silence begins, so there is a degraded state that could get lost.
    startWith({{"/drives/1/working", false}});
    auto const objects = paths();
    Settings hung;
    for (std::string const command :
         {"identifyController", "postedWriteStatus", "inquiry", "senseSubsystemInfo",
          "senseControllerParameters", "senseEraseProgress", "identifyLogicalDrive",
          "identifyLogicalDriveStatus", "senseConfiguration", "identifyPhysicalDevice", "senseStatistics",
          "senseBusParameters"}) {
        hung.emplace_back("/answers/" + command + "/errno", 5);
    }
    // Two silent refreshes in a row, then one with the answers reset: the second shows that the
    // kept state outlasts one failure, the third that coming back isn't taken for a change.
    for (Settings const& settings : {hung, hung, Settings{{"/answers", json::object()}}}) {
        EXPECT_EQ("", eventsAfter(settings));
        EXPECT_EQ("{3} 3", health());
        EXPECT_EQ(objects, paths());
    }
    EXPECT_EQ("201:3046 101:3034", eventsAfter({{"/drives/1/working", true}}));
    EXPECT_EQ("{2} 2", health());
}

TEST_F(KavrelSilenceTest, AFailedVolumeAndAFailedFanReturn) {
    struct Case {
        std::string part;
        char const* fault;
        json failed;
        json repaired;
        char const* command;
        char const* className;
        char const* repairEvent;
    };
    Case const cases[] = {
        {"/volumes/0", "/state", 1, 0, "identifyLogicalDriveStatus", "TRV_KQStorageVolume", "101:3034"},
        {"/enclosures/0", "/fanFailed", true, false, "senseBusParameters", "TRV_KQStorageEnclosureProcessor",
         "304:8029"},
    };
    for (Case const& row : cases) {
        SCOPED_TRACE(row.part);
        // The paths are joined from the row's columns: "/volumes/0" and "/state" give the fault,
        // "/volumes/0/answers/identifyLogicalDriveStatus/errno" the silence.
        startWith({{row.part + row.fault, row.failed}});
        auto const objects = paths();
        size_t const all = count(row.className);
        EXPECT_EQ("", eventsAfter({{row.part + "/answers/" + row.command + "/errno", 5}}));
        // Nothing is changed here, so this is a second refresh in the same silence. Meanwhile the
        // silent part is missing from its class, hence one less than before.
        EXPECT_EQ("", eventsAfter({}));
        EXPECT_EQ(all - 1, count(row.className));

        // The part answers again but is still failed. That failure has to be remembered through
        // the silence, or the repair below would have nothing to end.
        EXPECT_EQ("", eventsAfter({{row.part + "/answers", json::object()}}));
        EXPECT_EQ("{6} 6", health());
        EXPECT_EQ(objects, paths());
        EXPECT_EQ(row.repairEvent, eventsAfter({{row.part + row.fault, row.repaired}}));
        EXPECT_EQ("{2} 2", health());
    }
}

TEST_F(KavrelSilenceTest, WhatALateControllerStillHidesComesLater) {
    startWith({{"/volumes/0/state", 1}});
    auto const objects = paths();
    Settings::value_type const silentVolume = {"/volumes/0/answers/senseConfiguration/errno", 5};
    Settings::value_type const answeringVolume = {"/volumes/0/answers", json::object()};
    // Three silences at once: the controller's, that of one disk's statistics and that of one
    // volume. Resetting "/answers" lifts just the first, so volume 1 is still missing from the
    // views afterwards.
    startWith({{"/volumes/0/state", 1},
               {"/answers/senseSubsystemInfo/errno", 5},
               {"/drives/5/answers/senseStatistics/errno", 5},
               silentVolume});
    EXPECT_EQ("", eventsAfter({{"/answers", json::object()}}));
    EXPECT_EQ("2:5 3:5 ", volumeViews());

    // A refresh that follows an event puts off the next one that time brings.
    waitUntilDue();
    EXPECT_EQ("", eventsAfter({answeringVolume, {"/drives/5/answers", json::object()}}));
    EXPECT_EQ("{6} 6", health());
    EXPECT_EQ(objects, paths());
    EXPECT_EQ("1:20 2:5 3:5 ", volumeViews());

    // The view of a silent volume must not show its neighbour's health.
    EXPECT_EQ("", eventsAfter({silentVolume, {"/drives/5/answers/identifyPhysicalDevice/errno", 5}}));
    EXPECT_EQ("2:5 3:5 ", volumeViews());
    // Setting "/drives/5/answers" as a whole replaces what was below it: identifyPhysicalDevice
    // answers again and senseStatistics falls silent in the same step. The last change lifts that
    // too, and the paths are complete again.
    EXPECT_EQ("",
              eventsAfter({answeringVolume, {"/drives/5/answers", {{"senseStatistics", {{"errno", 5}}}}}}));
    EXPECT_EQ("1:20 2:5 3:5 ", volumeViews());
    EXPECT_EQ("", eventsAfter({{"/drives/5/answers", json::object()}}));
    EXPECT_EQ(objects, paths());
}

TEST_F(KavrelSilenceTest, AVolumeListsADiskThatWasSilentAtTheStart) {
    startWith({{"/drives/0/answers/identifyPhysicalDevice/errno", 5}});
    EXPECT_EQ("", eventsAfter({{"/drives/0/answers", json::object()}}));
    EXPECT_THAT(text(manager.enumInstances("root/cimv2", "VELK_KQStorageVolume").at(1), "ElementName"),
                testing::EndsWith(" : Disk 3,4,5,7"));
}

TEST_F(KavrelSilenceTest, ASilentPartHealsNoOther) {
    json const onePathFailed = {{{"port", "1I"}, {"box", 1}}, {{"port", "2I"}, {"box", 1}, {"failed", true}}};
    // Volume 2 is taken out so that volume 1 is the one left to tell of the rebuild that the
    // failed drive 3 starts.
    startWith({{"/drives/0/paths", onePathFailed}, {"/drives/3/working", false}, {"/volumes/2", nullptr}});
    auto const objects = paths();
    auto const views = diskViews();
    // The first is why its volume is degraded; only the second tells that the spare rebuilds.
    for (auto const& [part, command] :
         {std::pair<std::string, char const*>{"/drives/0", "identifyPhysicalDevice"},
          {"/volumes/1", "identifyLogicalDriveStatus"}}) {
        SCOPED_TRACE(part);
        EXPECT_EQ("", eventsAfter({{part + "/answers/" + command + "/errno", 5}}));
        EXPECT_EQ("{3} 3", health());
        EXPECT_EQ("", eventsAfter({{part + "/answers", json::object()}}));
        EXPECT_EQ(objects, paths());
        // Compares each disk's health as well as the paths, since a neighbour healed by mistake
        // would leave the paths equal.
        EXPECT_EQ(views, diskViews());
    }
}

TEST_F(KavrelSilenceTest, WhatIsRemovedWithoutAnEventGoes) {
    startWith({{"/drives/5/working", false}, {"/volumes/2/state", 1}, {"/enclosures/0/fanFailed", true}});
    // A null value removes the entry. The three removed parts are the three failed ones, so the
    // health returns to "{2} 2" without a repair event, and the counts below show that their
    // objects are gone.
    EXPECT_EQ("", eventsAfter({{"/drives/5", nullptr}, {"/volumes/2", nullptr}, {"/enclosures/0", nullptr}}));
    EXPECT_EQ("{2} 2", health());
    EXPECT_EQ(6u, count("TRV_KQDiskDrive"));
    EXPECT_EQ(6u, diskViews().size());
    EXPECT_EQ(2u, count("TRV_KQStorageVolume"));
    EXPECT_EQ(0u, count("TRV_KQStorageEnclosureProcessor"));
}

}  // namespace

}  // namespace TRV
