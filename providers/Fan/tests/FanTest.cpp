/*
 * Runs the fan provider against a simulated machine whose values the tests change between polls. A
 * test sets values, polls or restarts, and then checks the events sent, the status posted and the
 * instances that clients can see. Polling picks up changes of status, while instances and
 * memberships are built at a restart, so tests that alter groups or the initial state restart
 * first. Expected events are written as "event:trap", with "absent" for an event that has no trap.
 */
#include <gmock/gmock.h>

#include <cmath>
#include <nlohmann/json.hpp>

#include "ProviderFramework/testing/PluginCheck.h"
#include "ProviderFramework/testing/PluginTest.h"
#include "ProviderFramework/testing/StatusReceiver.h"

namespace TRV {

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// These are the raw numbers the simulated machine reports, so they must agree with fanStatusEnum.
constexpr int OK = 1, DEGRADED = 2, FAILED = 3, REMOVED = 4;

class FanTest : public PluginTest {
  protected:
    // Fans are numbered from 1 as in their names, but the machine's list counts from 0: fan 2 is
    // "/fans/1".
    void setFan(int number, char const* key, nlohmann::json const& value) {
        machine->set("/fans/" + std::to_string(number - 1) + "/" + key, value);
    }
    // Reaches the first group only, the one shown as "Cooling Redundancy Set 1".
    void setGroupState(int state) { machine->set("/fanGroups/0/state", state); }

    std::shared_ptr<StatusReceiver> const receiver = StatusReceiver::addTo(manager);
};

TEST_F(FanTest, PublishesWhatTheClientsExpect) {
    PluginCheck const check(manager, plugin.provider);
    EXPECT_THAT(check.problems(), IsEmpty());
    // Each of the 7 fans brings 5 parts and 8 associations, 13 in all. Added to these are 2 sets
    // with their hosting associations, 6 memberships in sets, the collection with its hosting
    // association, and 7 memberships in the collection: 110 together.
    EXPECT_EQ(7u * 13 + 2 * 2 + 6 + 2 + 7, check.instances());
}

TEST_F(FanTest, FollowsTheLifeOfAFan) {
    // Fan 2 belongs to a redundancy group and fan 7 to none, which changes both the trap of a
    // failure (6036 or 6020) and its weight in the collection (3 or 6).
    constexpr int GROUPED = 2, SINGLE = 7;
    constexpr int ALL = 7;
    // Each step starts from the state the one before it left, so the order is part of the test. A
    // failed fan of a group that is pulled keeps the collection at 3, but one pulled while it
    // works leaves it at 2. When the fan of the group recovers no event is expected, whereas the
    // single fan sends 4:6022.
    struct {
        char const* what;
        int fan, status;
        char const* events;
        int fans;
        char const* posted;
    } const steps[] = {
        {"nothing happens", GROUPED, OK, "", ALL, "2"},
        {"a fan of a group fails", GROUPED, FAILED, "3:6036", ALL, "3"},
        {"it is pulled", GROUPED, REMOVED, "1:6039", ALL - 1, "3"},
        {"its bay stays empty", GROUPED, REMOVED, "", ALL - 1, "3"},
        {"another is put in, failed", GROUPED, FAILED, "2:6038 3:6036", ALL, "3"},
        {"it recovers", GROUPED, OK, "", ALL, "2"},
        {"it is pulled while it works", GROUPED, REMOVED, "1:6039", ALL - 1, "2"},
        {"it comes back", GROUPED, OK, "2:6038", ALL, "2"},
        {"a single fan degrades", SINGLE, DEGRADED, "9:absent", ALL, "3"},
        {"it fails", SINGLE, FAILED, "3:6020", ALL, "6"},
        {"it recovers", SINGLE, OK, "4:6022", ALL, "2"},
        {"its state is none that is known", SINGLE, 0, "", ALL, "2"},
        {"it is known again", SINGLE, OK, "4:6022", ALL, "2"},
        {"it is pulled", SINGLE, REMOVED, "1:6039", ALL - 1, "2"},
    };
    subscribe();
    for (auto const& step : steps) {
        SCOPED_TRACE(step.what);
        setFan(step.fan, "status", step.status);
        // Cleared before each poll, so that the check below proves exactly one post per poll.
        receiver->posts.clear();
        EXPECT_EQ(step.events, pollEvents());
        EXPECT_THAT(receiver->posts, ElementsAre(std::string("PostStatus TRV_FanCollection ") + step.posted));
        EXPECT_EQ("{" + std::string(step.posted) + "}",
                  text(only("TRV_FanCollection"), "GroupOperationalStatus"));
        // An association goes when the fan part at one of its ends goes, even if the other end
        // stays: TRV_FanInSlot vanishes though the slot remains.
        for (char const* const gone :
             {"TRV_Fan", "TRV_FanModule", "TRV_FanLocation", "TRV_RealizesFan", "TRV_FanInSlot",
              "TRV_FanElementLocation", "TRV_AssociatedFanSensor", "TRV_SystemFan", "TRV_SystemPhysicalFan",
              "TRV_MemberOfFanCollection"}) {
            EXPECT_EQ(step.fans, count(gone)) << gone;
        }
        // The sensor is judged only when the provider starts, so pulling the fan later doesn't
        // hide it.
        for (char const* const staying :
             {"TRV_FanSlot", "TRV_SystemFanSlot", "TRV_FanSpeedSensor", "TRV_SystemFanSensor"}) {
            EXPECT_EQ(ALL, count(staying)) << staying;
        }
    }
    // Fan 7 is out after the last step but belongs to no set, so the 6 memberships are untouched.
    EXPECT_EQ(6u, count("TRV_MemberOfFanRedundancy"));
}

TEST_F(FanTest, TellsWhatChangedAndWhen) {
    auto fan = find("TRV_Fan", "Name", "Fan 2 at Fan Bay 2");
    // No change of status has been seen yet, so the time is still zero.
    EXPECT_EQ("00000000000000.000000:000", text(fan, "TimeOfLastStateChange"));
    setFan(2, "status", DEGRADED);
    poll();
    // The instance in hand is a snapshot; the new values show only in one fetched again.
    fan = manager.getInstance(fan.getPath());
    EXPECT_NE("00000000000000.000000:000", text(fan, "TimeOfLastStateChange"));
    EXPECT_EQ("Fan 2 at Fan Bay 2 provides cooling for Chassis. Fan is degraded", text(fan, "Description"));
    EXPECT_EQ("Degraded", text(fan, "Status"));

    // This is fan 2 again, now with a status that can't be read. Subscribing only here also shows
    // that the earlier change to degraded isn't sent late.
    machine->remove("/fans/1/status");
    subscribe();
    EXPECT_EQ("", pollEvents()) << "what can't be read has not changed";
    EXPECT_EQ("Degraded", text(manager.getInstance(fan.getPath()), "Status"));
}

// The fan and its module poll separately, so both are checked after each poll. Status 0 is none of
// the known ones and must show as unknown instead of keeping the previous text.
TEST_F(FanTest, FanAndModuleShowItsState) {
    struct {
        int status;
        char const *operational, *descriptions, *health, *text;
    } const steps[] = {
        {FAILED, "{6}", "{Fan has failed}", "20", "Error"},
        {DEGRADED, "{3}", "{Fan is degraded}", "10", "Degraded"},
        {0, "{0}", "{Fan status is unknown}", "0", "Unknown"},
        {OK, "{2}", "{Fan is operating properly}", "5", "OK"},
    };
    // OK comes last, so it is reached as a change from another status and not merely as the
    // initial value.
    for (auto const& step : steps) {
        setFan(2, "status", step.status);
        poll();
        for (char const* const className : {"TRV_Fan", "TRV_FanModule"}) {
            SCOPED_TRACE(std::string(className) + " " + step.text);
            auto const part = find(className, "Name", "Fan 2 at Fan Bay 2");
            EXPECT_EQ(step.operational, text(part, "OperationalStatus"));
            EXPECT_EQ(step.descriptions, text(part, "StatusDescriptions"));
            EXPECT_EQ(step.health, text(part, "HealthState"));
            EXPECT_EQ(step.text, text(part, "Status"));
        }
    }
}

TEST_F(FanTest, JoinsTheSetOfItsGroup) {
    // The first set now stands for group 2 and the second for group 0, which fan 1 joins. Fans 2
    // and 3 end up in neither.
    machine->set("/fanGroups/0/group", 2);
    machine->set("/fanGroups/1/group", 0);
    setFan(1, "group", 0);
    // Memberships are made in the provider's constructor, so the new groups count only after a
    // restart.
    restart();
    auto const members = [&](std::string const& group) {
        std::string names;
        auto const set = find("TRV_FanRedundancySet", "Caption", "Cooling Redundancy Set " + group);
        for (auto const& fan :
             manager.associators(set.getPath(), {"TRV_MemberOfFanRedundancy", "", "", ""})) {
            // The last character of "Fan 4 at Fan Bay 4" identifies the fan, which works as long
            // as the numbers have one digit.
            names += text(fan, "Name").back();
        }
        return names;
    };
    EXPECT_EQ("456", members("2"));
    // Group 0 is a real group here, so a fan without a group must not be taken for a member of it.
    EXPECT_EQ("1", members("0")) << "fan 7 is in no group";
}

TEST_F(FanTest, SendsTheTrapOfAFailedFan) {
    // The trap depends on the group and the type: fan 3 is in a group and sends 6036 with its
    // index, while fan 7 sends 6023 for type 1 and 6020 for type 2, without an index.
    struct {
        int fan, type;
        char const *trap, *chassis, *index, *oids;
    } const cases[] = {
        {3, 1, "6036", "0", "3",
         "{1.3.6.1.4.1.32473.0.6036, , , 1.3.6.1.4.1.32473.6.2.6.7.1.1.0.3, "
         "1.3.6.1.4.1.32473.6.2.6.7.1.2.0.3}"},
        {7, 1, "6023", "1", "absent", "{1.3.6.1.4.1.32473.0.6023, , , 1.3.6.1.4.1.32473.6.2.6.2, -1}"},
        {7, 2, "6020", "1", "absent", "{1.3.6.1.4.1.32473.0.6020, , , 1.3.6.1.4.1.32473.6.2.6.2, -1}"},
    };
    subscribe();
    for (auto const& test : cases) {
        setFan(test.fan, "type", test.type);
        setFan(test.fan, "status", FAILED);
        auto const alerts = poll();
        // An assertion rather than an expectation, because the lines below read alerts[0].
        ASSERT_EQ(1u, alerts.size());
        EXPECT_EQ("A fan has failed. Fan " + std::to_string(test.fan), text(alerts[0], "Description"));
        EXPECT_EQ(test.trap, text(alerts[0], "TrapID"));
        EXPECT_EQ("16", text(alerts[0], "tdyHoTrapFlags"));
        EXPECT_EQ(test.chassis, text(alerts[0], "tdyHeFltTolFanChassis"));
        EXPECT_EQ(test.index, text(alerts[0], "tdyHeFltTolFanIndex"));
        EXPECT_EQ(test.oids, text(alerts[0], "IndicationOIDs"));
        auto const name = "Fan " + std::to_string(test.fan) + " at Fan Bay " + std::to_string(test.fan);
        EXPECT_EQ(find("TRV_Fan", "Name", name).getPath().str(), text(alerts[0], "AlertingManagedElement"));
        // Puts the fan back to work so that the next failure is a change again. Fan 7 comes twice
        // in a row, and without this its second case would send nothing.
        setFan(test.fan, "status", OK);
        poll();
    }
}

TEST_F(FanTest, FollowsARedundancySet) {
    // States 1 to 4 show as redundancy status 2 to 5, and others as 0. An unknown state sends
    // nothing and keeps the last roll-up: after 3, state 0 still posts 3, and going back to 3 is
    // no new loss. From 3 to 2 two events are due, 8 and then 5. From 4 by way of 9 to 1 there is
    // none, though the collection returns to 2.
    struct {
        int state;
        char const *events, *redundancyStatus, *posted;
    } const steps[] = {
        {1, "", "2", "2"},       {2, "5:absent", "3", "3"},
        {3, "6:6037", "4", "3"}, {1, "8:absent", "2", "2"},
        {3, "6:6037", "4", "3"}, {0, "", "0", "3"},
        {3, "", "4", "3"},       {2, "8:absent 5:absent", "3", "3"},
        {3, "6:6037", "4", "3"}, {4, "10:6037", "5", "6"},
        {9, "", "0", "6"},       {1, "", "2", "2"},
    };
    subscribe();
    for (auto const& step : steps) {
        SCOPED_TRACE(step.state);
        setGroupState(step.state);
        EXPECT_EQ(step.events, pollEvents());
        EXPECT_EQ(
            step.redundancyStatus,
            text(find("TRV_FanRedundancySet", "Caption", "Cooling Redundancy Set 1"), "RedundancyStatus"));
        // The fans stay OK throughout, so the posted status comes from the set alone.
        EXPECT_EQ(std::string("PostStatus TRV_FanCollection ") + step.posted, receiver->posts.back());
    }
}

TEST_F(FanTest, AcceptsAServerWithoutRedundancy) {
    // State 3 is in place before the restart, so the set starts out with it. Unlike a set that
    // falls to 3 later, it sends no event and leaves the collection at 2.
    setGroupState(3);
    restart();
    subscribe();
    // The second poll shows that the state isn't taken for a loss later on either.
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ("", pollEvents());
        EXPECT_EQ("PostStatus TRV_FanCollection 2", receiver->posts.back());
    }
}

TEST_F(FanTest, HidesWhatIsMissingFromTheStart) {
    // Fan 1 is out, and fan 2 has neither kind of speed. That leaves 6 fans, but only 5 sensors,
    // since both of these lack one.
    setFan(1, "status", REMOVED);
    machine->remove("/fans/1/speed");
    machine->remove("/fans/1/percentSpeed");
    restart();
    subscribe();
    EXPECT_EQ(6u, count("TRV_Fan"));
    EXPECT_EQ(5u, count("TRV_FanSpeedSensor"));
    EXPECT_EQ(5u, count("TRV_AssociatedFanSensor"));
    EXPECT_EQ(5u, count("TRV_MemberOfFanRedundancy"));
    EXPECT_EQ(7u, count("TRV_SystemFanSlot"));
    // A fan that is already out at the first poll isn't reported as removed.
    EXPECT_EQ("", pollEvents());

    setFan(1, "status", OK);
    EXPECT_EQ("2:6038", pollEvents());
    EXPECT_EQ(7u, count("TRV_Fan"));
    // The refresh brings back fan 1 and its link to the sensor but not the sensor itself, so there
    // are 6 links to 5 sensors.
    EXPECT_EQ(5u, count("TRV_FanSpeedSensor"));
    EXPECT_EQ(6u, count("TRV_AssociatedFanSensor"));
}

TEST_F(FanTest, ShowsWhatCanBeRead) {
    // Null stands for a value that can't be read. The fan prefers the percentage and the sensor
    // the rotations, fractions are cut off (47.8 gives 47), 3e9 is held at 2147483647, and a
    // percentage that is no number counts as missing.
    struct {
        nlohmann::json speed, percent;
        char const *desired, *current, *units, *reading, *baseUnits;
    } const speeds[] = {
        {5400, 99.9, "5400", "99", "1", "5400", "19"},
        {5400, nullptr, "5400", "5400", "0", "5400", "19"},
        {nullptr, 47.8, "absent", "47", "1", "47", "65"},
        {nullptr, 3e9, "absent", "2147483647", "1", "2147483647", "65"},
        {5400, NAN, "5400", "5400", "0", "5400", "19"},
        {nullptr, NAN, "absent", "absent", "absent", "absent", "absent"},
        {nullptr, nullptr, "absent", "absent", "absent", "absent", "absent"},
    };
    for (auto const& test : speeds) {
        setFan(1, "speed", test.speed);
        setFan(1, "percentSpeed", test.percent);
        // No poll is needed, because speeds are read when the instance is requested.
        auto const fan = find("TRV_Fan", "Name", "Fan 1 at Fan Bay 1");
        EXPECT_EQ(test.desired, text(fan, "DesiredSpeed"));
        EXPECT_EQ(test.current, text(fan, "CurrentSpeed"));
        EXPECT_EQ(test.units, text(fan, "CurrentSpeedUnits"));
        // The sensor is found even with both speeds gone, since its presence was settled at the
        // start.
        auto const sensor = find("TRV_FanSpeedSensor", "Name", "Fan speed sensor for Fan 1 at Fan Bay 1");
        EXPECT_EQ(test.reading, text(sensor, "CurrentReading"));
        EXPECT_EQ(test.baseUnits, text(sensor, "BaseUnits"));
    }

    // With these gone the fallbacks show: an empty name, the location "Unknown", purpose and type
    // unknown, and a slot numbered after its fan.
    for (char const* const key : {"name", "physloc", "type", "hotPluggable", "variableSpeed"}) {
        machine->remove(std::string("/fans/0/") + key);
    }
    auto const fan = find("TRV_Fan", "Name", " at Unknown");
    EXPECT_EQ(" at Unknown provides cooling for Unknown. Fan is operating properly",
              text(fan, "Description"));
    EXPECT_EQ("0", text(fan, "FanType"));
    EXPECT_EQ("absent", text(fan, "VariableSpeed"));
    EXPECT_EQ("0", text(find("TRV_FanModule", "Name", " at Unknown"), "RemovalConditions"));
    EXPECT_EQ("1", text(find("TRV_FanSlot", "Name", " at Unknown"), "Number"));
    EXPECT_EQ("Unknown", text(find("TRV_FanLocation", "Caption", " at Unknown"), "PhysicalPosition"));
}

TEST_F(FanTest, RunsOnAnyMachine) {
    // The mere presence of this file switches heartbeats on, which accounts for event 100 below.
    machine->writeFile("/tmp/TRV.heartbeats", "");
    machine->set("/fans", nlohmann::json::array());
    restart();
    EXPECT_TRUE(log.contains("failed to _fanMRA::getFirstData()"));
    // The sets don't depend on the fans, and their presence alone brings about the collection,
    // which then has no fan as a member.
    EXPECT_EQ(2u, count("TRV_FanRedundancySet"));
    EXPECT_EQ(1u, count("TRV_FanCollection"));
    EXPECT_EQ(0u, count("TRV_MemberOfFanCollection"));
    subscribe();
    EXPECT_EQ("100:absent", pollEvents());

    sim::Machine::unload();
    restart();
    EXPECT_EQ(0u, count("CIM_ManagedElement"));
    // Drops the posts made before the restart, so that the last check sees only what this poll
    // posts: nothing, as there is no collection.
    receiver->posts.clear();
    EXPECT_THAT(poll(), IsEmpty());
    EXPECT_THAT(receiver->posts, IsEmpty());
    EXPECT_EQ("1", call("TRV_AutoStartFan", "Stop"));
}

}  // namespace

}  // namespace TRV
