/*
 * Runs the power supply provider against a simulated machine and compares what it publishes, sends
 * and posts with the expected texts. A test writes sensor states, registers or records, lets the
 * provider restart or poll, and then reads instances, events and status posts. Events appear only
 * after subscribe(), and read as an event id and a trap number, with "absent" for an event that
 * has no trap. The fixture's status() takes the post of the last pass away, so a test calls it
 * once after a pass. Many tables are sequences in which a row starts from the state that the row
 * before it left.
 */
#include <gmock/gmock.h>

#include <nlohmann/json.hpp>

#include "ProviderFramework/testing/PluginCheck.h"
#include "ProviderFramework/testing/PluginTest.h"
#include "ProviderFramework/testing/StatusReceiver.h"

namespace TRV {

namespace {

using nlohmann::json;
using testing::ElementsAre;
using testing::EndsWith;
using testing::IsEmpty;

// The sensors' state bits.
constexpr int ABSENT = 0, OK = 1, FAILED = 3, FAILING = 5, NO_INPUT = 9;
// States of the group's sensor. A reading of 0 has none of these bits and leaves the redundancy as
// it was: after REDUCED, FollowsTheRedundancySet still expects status 3.
constexpr int REDUNDANT = 1, LOST = 2, REDUCED = 4, INSUFFICIENT = 0x20;
// Bits of a supply's first register.
constexpr int OVER_TEMPERATURE = 0x08, INPUT_LOSS = 0x10;

// Both associations carry the Included property of a supply. A change through one is seen through
// the other, as AnExcludedSupplyIsSilentAndDoesNotCount checks.
constexpr char OF_COLLECTION[] = "TRV_MemberOfPowerCollection";
constexpr char OF_SET[] = "TRV_MemberOfPowerRedundancy";

// The simulated machine begins with two supplies in its first two records and the sensor of their
// group in the third.
class PowerSupplyTest : public PluginTest {
  protected:
    // Supplies count from 1 and records from 0, so supply 2 is /bmc/records/1.
    static std::string record(int number) { return "/bmc/records/" + std::to_string(number - 1); }
    // Writes the states and register 4 together, so leaving out the last argument also clears the
    // cause of an earlier step. Register 5 stays as it is; a test that needs it sets it itself.
    void setSupply(int number, int states, int firstRegister = 0) {
        machine->set(record(number) + "/reading/states", states);
        machine->set("/managementProcessor/busDevices/" + std::to_string(number - 1) + "/registers/4",
                     firstRegister);
    }
    // The group's sensor is no supply, but record(3) gives its path, /bmc/records/2.
    void setGroup(int states) { machine->set(record(3) + "/reading/states", states); }
    /// Leaves the supplies to their inventories, and their group to an association record if it is wanted.
    void restartWithoutExtensions(bool grouped) {
        for (int const number : {1, 2, 3}) {
            machine->remove(record(number) + "/extension");
        }
        if (grouped) {
            // The new record goes to the end, so the indexes that record() computes for the first
            // three stay right. It names [10, 1] and [10, 2] as contained in [19, 1], which makes
            // the two supplies one group.
            json records = machine->get("/bmc/records");
            records.push_back(R"({"type": 8, "entity": [19, 1], "contained": [[10, 1], [10, 2]]})"_json);
            machine->set("/bmc/records", records);
        }
        // Comes last, so that the provider starts with the changed records.
        restart();
    }

    /// That of supply 2.
    CmpiCpp::CmpiInstance second(char const* className) {
        // Supply 2 is the second instance only while supply 1 is published before it, so this
        // can't be asked while either of them is absent.
        return manager.enumInstances(NAMESPACE, className).at(1);
    }
    /// What the collection shows, which the last pass must have posted.
    std::string status() {
        // The property is an array printed in braces: from "{2}" the character at index 1 is
        // taken, which is enough for the one-digit codes used here.
        std::string const shown = text(only("TRV_PowerCollection"), "GroupOperationalStatus").substr(1, 1);
        // Exactly one post is demanded, even from a pass in which nothing changed. Two passes
        // without a call in between would fail here.
        EXPECT_THAT(receiver->posts, ElementsAre("PostStatus TRV_PowerCollection " + shown));
        receiver->posts.clear();
        return shown;
    }
    // The listed classes have one instance for each supply that is present, so a supply that goes
    // must take its associations with it.
    void expectSupplies(size_t present) {
        for (char const* const gone :
             {"TRV_PowerSupply", "TRV_PowerSupplyModule", "TRV_PowerSupplyLocation", "TRV_PowerMeter",
              "TRV_RealizesPowerSupply", "TRV_PowerSupplyInSlot", "TRV_PowerSupplyElementLocation",
              "TRV_AssociatedPowerMeter", "TRV_SystemPowerMeter", "TRV_SystemPowerSupply",
              "TRV_SystemPhysicalPowerSupply", OF_COLLECTION, OF_SET}) {
            EXPECT_EQ(present, count(gone)) << gone;
        }
        // The bays stay when their supplies go, so these counts don't depend on the argument.
        EXPECT_EQ(2u, count("TRV_PowerSupplySlot"));
        EXPECT_EQ(2u, count("TRV_SystemPowerSupplySlot"));
    }

    std::shared_ptr<StatusReceiver> const receiver = StatusReceiver::addTo(manager);
};

TEST_F(PowerSupplyTest, PublishesWhatTheClientsExpect) {
    PluginCheck const check(manager, plugin.provider);
    EXPECT_THAT(check.problems(), IsEmpty());
    // That is 37. The 15 for each supply are the thirteen classes that follow its presence in
    // expectSupplies() and the two slot classes. The other seven are counted once, among them the
    // three of the firmware that remain in RunsWithoutSuppliesAndWithoutABmc.
    EXPECT_EQ(2u * 15 + 2 + 3 + 2, check.instances());

    // The bay's name is read and not spelled out, because only its ending matters here. The texts
    // below must then repeat it exactly.
    std::string const bay = text(second("TRV_PowerSupplySlot"), "Name");
    EXPECT_THAT(bay, EndsWith(" 2"));
    std::string const label = "Power Supply 2 at " + bay;
    struct {
        char const *className, *property;
        std::string value;
    } const cases[] = {
        {"TRV_PowerSupply", "Description",
         label + " provides power for Chassis. Power Supply is operating properly"},
        {"TRV_PowerSupply", "PowerSupplyType", "11"},
        {"TRV_PowerSupply", "TotalOutputPower", "130000"},
        {"TRV_PowerSupply", "TimeOfLastStateChange", "00000000000000.000000:000"},
        {"TRV_PowerSupplyModule", "PartNumber", "000003-001"},
        {"TRV_PowerSupplyModule", "SerialNumber", "absent"},
        {"TRV_PowerSupplyModule", "RemovalConditions", "4"},
        {"TRV_PowerSupplySlot", "Number", "2"},
        {"TRV_PowerSupplyLocation", "ElementLocationTag", bay},
        {"TRV_PowerMeter", "Name", "Power utilization sensor for " + label},
        {"TRV_PowerMeter", "CurrentReading", "130"},
        {"TRV_PowerMeter", "BaseUnits", "7"},
        {"TRV_PowerRedundancySet", "InstanceID", "QZT:TRV_PowerRedundancySet:1"},
        {"TRV_PowerRedundancySet", "MinNumberNeeded", "1"},
        {"TRV_PowerRedundancySet", "MaxNumberSupported", "2"},
        {"TRV_PowerCollection", "Description",
         "This is a collection of all devices including power supplies that provide power.Power supplies are "
         "operating properly"},
        {"TRV_PowerControllerFirmware", "VersionString", "1.5"},
        {"TRV_PowerControllerFirmware", "MinorVersion", "5"},
        {"TRV_PowerControllerElementFirmwareIdentity", "ElementSoftwareStatus", "{2, 6}"},
    };
    // The last instance is that of supply 2 for the classes with one for each supply, and the
    // single one for the set, the collection and the firmware.
    for (auto const& test : cases) {
        EXPECT_EQ(test.value, text(manager.enumInstances(NAMESPACE, test.className).back(), test.property))
            << test.property;
    }
    EXPECT_THAT(text(second("TRV_PowerSupply"), "DeviceID"), testing::Not(testing::HasSubstr("Unknown")));
}

// The rows are one continuous story about supply 2. A row's events are the difference from the row
// before, so inserting or moving one changes what its successors must expect.
TEST_F(PowerSupplyTest, FollowsTheLifeOfASupply) {
    struct {
        char const* what;
        // The cause goes to register 4 and decides the event and the second status. FAILED with
        // 0x08 gives event 3 and 32771, with 0x10 event 9 and 32772, and without a bit event 3 and
        // a plain 2.
        int states, cause, group;
        // An empty text for the events means that none may come. The last four stay unused in rows
        // where the supply is absent. A supply pulled after a failure leaves 3 posted until a new
        // one is in, while the one pulled when it was failing and without input leaves 2.
        char const *events, *posted, *statuses, *causeText, *health, *module;
    } const steps[] = {
        {"nothing happens", OK, 0, REDUNDANT, "", "2", "{2, 2}", "No Extended Status}", "5", "OK"},
        {"it overheats", FAILED, OVER_TEMPERATURE, LOST, "3:6050 6:6032", "3", "{6, 32771}", "OverTemp}",
         "20", "Error"},
        {"it is pulled", ABSENT, 0, REDUNDANT, "1:6034 8:6054", "3", "", "", "", ""},
        {"its bay stays empty", ABSENT, 0, REDUNDANT, "", "3", "", "", "", ""},
        {"a new one is put in", OK, 0, REDUNDANT, "2:6033", "2", "{2, 2}", "No Extended Status}", "5", "OK"},
        {"it fails for its input", FAILED, INPUT_LOSS, LOST, "9:6050 6:6032", "3", "{6, 32772}", "InputLoss}",
         "20", "Error"},
        {"it is repaired", OK, 0, REDUNDANT, "4:6048 8:6054", "2", "{2, 2}", "No Extended Status}", "5",
         "OK"},
        {"it fails without a cause", FAILED, 0, REDUNDANT, "3:6050", "3", "{6, 2}", "No Extended Status}",
         "20", "Error"},
        {"it will fail again", FAILING, 0, REDUNDANT, "", "2", "{3, 5}", "predictive failure detected}", "10",
         "Unknown"},
        {"it loses its input meanwhile", FAILING | NO_INPUT, 0, REDUNDANT, "9:6050", "3", "{6, 32772}",
         "InputLoss}", "20", "Unknown"},
        {"it is pulled in time", ABSENT, 0, REDUNDANT, "1:6034", "2", "", "", "", ""},
        {"the next has no cord", NO_INPUT, 0, REDUNDANT, "2:6033 9:6050", "3", "{6, 32772}", "InputLoss}",
         "20", "Unknown"},
        {"its states make no sense", 0x81, 0, REDUNDANT, "", "3", "{6, 32772}", "InputLoss}", "20",
         "Unknown"},
    };
    subscribe();
    for (auto const& step : steps) {
        SCOPED_TRACE(step.what);
        // Both sensors are set before the pass, so one pass sees them together and tells of the
        // supply first, as in "3:6050 6:6032".
        setSupply(2, step.states, step.cause);
        setGroup(step.group);
        EXPECT_EQ(step.events, pollEvents());
        EXPECT_EQ(step.posted, status());
        expectSupplies(step.states == ABSENT ? 1 : 2);
        // An absent supply has no instance to look at, and second() would find nothing.
        if (step.states != ABSENT) {
            auto const supply = second("TRV_PowerSupply");
            EXPECT_EQ(step.statuses, text(supply, "OperationalStatus"));
            EXPECT_THAT(text(supply, "StatusDescriptions"), EndsWith(step.causeText));
            EXPECT_EQ(step.health, text(supply, "HealthState"));
            EXPECT_EQ(step.module, text(second("TRV_PowerSupplyModule"), "Status"));
        }
    }
    // PublishesWhatTheClientsExpect finds the zero time before any change; after this story it
    // must have been replaced.
    EXPECT_NE("00000000000000.000000:000", text(second("TRV_PowerSupply"), "TimeOfLastStateChange"));
}

// The set is lost before the provider starts, which is neither told nor counted: the first two
// passes show 4 but post 2. Once the set has been REDUCED, the same LOST brings event 6 and a 3.
TEST_F(PowerSupplyTest, FollowsTheRedundancySet) {
    struct {
        int states;
        // Event 8 comes when LOST ends, even if the set is then only REDUCED and event 5 follows
        // it. Going from INSUFFICIENT to REDUNDANT brings no event.
        char const *events, *redundancyStatus, *posted;
    } const steps[] = {
        {LOST, "", "4", "2"},  // since the start
        {LOST, "", "4", "2"},       {REDUCED, "8:6054 5:absent", "3", "3"}, {0, "", "3", "3"},
        {LOST, "6:6032", "4", "3"}, {INSUFFICIENT, "21:absent", "5", "6"},  {REDUNDANT, "", "2", "2"},
    };
    // Must stand before the restart, or the loss would be a change that happened while the
    // provider ran.
    setGroup(LOST);
    restart();
    subscribe();
    for (auto const& step : steps) {
        SCOPED_TRACE(&step - steps);
        setGroup(step.states);
        EXPECT_EQ(step.events, pollEvents());
        EXPECT_EQ(step.redundancyStatus, text(only("TRV_PowerRedundancySet"), "RedundancyStatus"));
        EXPECT_EQ(step.posted, status());
    }
}

// Here the set is lost between the start and the first pass. The first pass tells it but still
// posts 2, and the second posts 3 without another event. A loss from before the start stays at 2
// in both passes, as FollowsTheRedundancySet shows.
TEST_F(PowerSupplyTest, ALossBeforeTheFirstPassCountsFromTheSecond) {
    subscribe();
    setGroup(LOST);
    EXPECT_EQ("6:6032", pollEvents());
    EXPECT_EQ("2", status());
    EXPECT_EQ("", pollEvents());
    EXPECT_EQ("3", status());
}

TEST_F(PowerSupplyTest, WhatNobodyListenedToIsShownButNotToldLater) {
    setSupply(2, FAILED);
    setGroup(INSUFFICIENT);
    // Without a subscription the pass yields no events, yet it takes the new states in and posts
    // them. The later subscriber therefore finds no change left to tell.
    EXPECT_EQ("", pollEvents());
    EXPECT_EQ("6", status());
    EXPECT_EQ("Error", text(second("TRV_PowerSupply"), "Status"));
    subscribe();
    EXPECT_EQ("", pollEvents());
}

TEST_F(PowerSupplyTest, ASetHasOnlyTheSuppliesOfItsGroup) {
    // The group's number stands in the bits from 6 up: 2 << 6 | 1 is 0x81. It is written to supply
    // 1, which leaves supply 2 alone in the set of group 1.
    constexpr int IN_GROUP_2 = 2 << 6 | 1;
    machine->set(record(1) + "/extension/24", {IN_GROUP_2, 0});
    restart();
    // only() needs a single membership, so this fails if supply 1 is still a member.
    EXPECT_EQ(second("TRV_PowerSupply").getPath().str(), text(only(OF_SET), "Member"));

    // The first membership belongs to supply 1. Had it been a member of the set, its exclusion
    // could have kept the post at 2.
    EXPECT_EQ(0, change(manager.enumInstances(NAMESPACE, OF_COLLECTION).at(0), "Included", false));
    setSupply(1, FAILED);
    setGroup(INSUFFICIENT);
    poll();
    EXPECT_EQ("6", status()) << "the excluded supply of another group excuses nothing";
}

// The codes follow the order of the rows, starting at 0x8000, which is 32768. OverTemp is the
// fourth row and so 32771, InputLoss the fifth and 32772. A new row in the middle would shift all
// codes after it.
TEST_F(PowerSupplyTest, NamesEachCauseOfAFailure) {
    struct {
        int first, second;
        std::string name;
    } const causes[] = {
        {0x01, 0, "Error"},         {0x02, 0, "OverVoltage"},   {0x04, 0, "OverCurrent"},
        {0x08, 0, "OverTemp"},      {0x10, 0, "InputLoss"},     {0x40, 0, "FanFailure"},
        {0, 0x01, "VoltageInHigh"}, {0, 0x02, "VoltageInLow"},  {0, 0x04, "VoltageOutHigh"},
        {0, 0x08, "VoltageOutLow"}, {0, 0x10, "InletTempHigh"}, {0, 0x20, "InternalTempHigh"},
        {0, 0x40, "VauxHigh"},      {0, 0x80, "VauxLow"},
    };
    setSupply(2, FAILED);
    // One pass makes the failure known. The loop needs no further pass, because the cause is read
    // anew when the instance is asked for.
    poll();
    int code = 0x8000;
    for (auto const& cause : causes) {
        setSupply(2, FAILED, cause.first);
        // The second register of supply 2, whose bus device has index 1. It is written for each
        // row, also with 0, so that no bit of the previous row remains.
        machine->set("/managementProcessor/busDevices/1/registers/5", cause.second);
        auto const supply = second("TRV_PowerSupply");
        EXPECT_EQ("{6, " + std::to_string(code++) + "}", text(supply, "OperationalStatus"));
        EXPECT_EQ("{Power Supply has failed, Extended Status " + cause.name + "}",
                  text(supply, "StatusDescriptions"));
    }
}

// A cause that was read once is kept while the failure lasts, even if the registers can't be read
// any more. It must not be carried over to the next failure, whether a repair or a removal lies
// between.
TEST_F(PowerSupplyTest, ACauseEndsWithItsFailure) {
    struct {
        int between;
        char const *eventsBetween, *events;
    } const cases[] = {{OK, "4:6048", "3:6050"}, {ABSENT, "1:6034", "2:6033 3:6050"}};
    for (auto const& test : cases) {
        SCOPED_TRACE(test.between);
        // Drops what the previous case left in the provider. In the second round supply 2 is still
        // failed in the machine, and the first pass tells it all the same, unlike a set that was
        // lost before the start.
        restart();
        subscribe();
        setSupply(2, FAILED, INPUT_LOSS);
        EXPECT_EQ("9:6050", pollEvents());
        machine->set("/managementProcessor/unreachable", true);
        EXPECT_EQ("", pollEvents());
        EXPECT_EQ("{6, 32772}", text(second("TRV_PowerSupply"), "OperationalStatus")) << "while it lasts";

        setSupply(2, test.between);
        EXPECT_EQ(test.eventsBetween, pollEvents());
        // The registers are still out of reach, so this cause can't be seen: the event is 3, the
        // status a plain 2, and not the 32772 of the failure before.
        setSupply(2, FAILED, OVER_TEMPERATURE);
        EXPECT_EQ(test.events, pollEvents());
        EXPECT_EQ("{6, 2}", text(second("TRV_PowerSupply"), "OperationalStatus"));
        machine->set("/managementProcessor/unreachable", false);
        // No pass is needed for the cause to appear once the registers can be read again.
        EXPECT_EQ("{6, 32771}", text(second("TRV_PowerSupply"), "OperationalStatus"));
    }
}

TEST_F(PowerSupplyTest, AVirtualSupplyPowersSoftware) {
    // The name in the inventory record decides the kind, and the restart lets the provider read
    // it. An ordinary supply has type 11 and removal condition 4 instead.
    machine->set(record(2) + "/name", "Virtual 2");
    restart();
    auto const supply = second("TRV_PowerSupply");
    EXPECT_EQ("29", text(supply, "PowerSupplyType"));
    EXPECT_THAT(text(supply, "Description"),
                EndsWith(" provides power for Software Defined.Power Supply is operating properly"));
    EXPECT_EQ("3", text(second("TRV_PowerSupplyModule"), "RemovalConditions"));
}

// The same failed supply posts 3 while a group can stand in for it, and 6 when there is none. Once
// it is pulled, a supply without a group counts for nothing and 2 is posted.
TEST_F(PowerSupplyTest, AFailedSupplyIsAnErrorOnlyOutsideAGroup) {
    setSupply(2, FAILED);
    poll();
    EXPECT_EQ("3", status());

    restartWithoutExtensions(false);
    poll();
    EXPECT_EQ("6", status());
    EXPECT_EQ(0u, count("TRV_PowerRedundancySet"));
    setSupply(2, ABSENT);
    poll();
    EXPECT_EQ("2", status());

    setSupply(2, FAILED);
    restartWithoutExtensions(true);
    subscribe();
    setGroup(LOST);
    auto const alerts = poll();
    EXPECT_EQ("3", status());
    // A group known from the association record is numbered from 0, while the text for people
    // counts from 1.
    EXPECT_EQ("QZT:TRV_PowerRedundancySet:0", text(only("TRV_PowerRedundancySet"), "InstanceID"));
    EXPECT_EQ(2u, count(OF_SET));
    EXPECT_THAT(text(alerts.at(1), "Description"), EndsWith("Power Redundancy Set 1"));
}

TEST_F(PowerSupplyTest, AnExcludedSupplyIsSilentAndDoesNotCount) {
    // With this file there, the passes below also send an event 100, which has no trap.
    machine->writeFile("/tmp/TRV.heartbeats", "");
    restart();
    subscribe();
    poll();
    // Only takes the post of the first pass away, so that the next call finds a single one.
    status();
    EXPECT_EQ(0, change(second(OF_SET), "Included", false));
    EXPECT_EQ("false", text(second(OF_SET), "Included"));
    EXPECT_EQ("false", text(second(OF_COLLECTION), "Included"));
    // The exclusion is stored as a cleared bit: 0xFD is 0xFF without bit 1, and supply 2 has bit 1
    // because the bits count from 0.
    EXPECT_EQ(json({0xFD, 0xFF}), machine->get("/bmc/variables/TDHVM2"));

    setSupply(2, FAILED);
    setGroup(LOST);
    auto const alerts = poll();
    // The failure of supply 2 would be a fourth alert. Its absence is what the exclusion must
    // bring about.
    ASSERT_EQ(3u, alerts.size());
    EXPECT_EQ("6", text(alerts[0], "EventID")) << "the set still tells";
    EXPECT_EQ("100", text(alerts[1], "EventID"));
    EXPECT_THAT(text(alerts[2], "Summary"), testing::MatchesRegex(".* policy has changed\\.[0-9]+"));
    EXPECT_EQ(only("TRV_PowerCollection").getPath().str(), text(alerts[2], "AlertingManagedElement"));
    // The set is lost and a supply has failed, but the failed one is excluded, so the collection
    // stays at 2. The supply itself still shows its error.
    EXPECT_EQ("2", status());
    EXPECT_EQ("Error", text(second("TRV_PowerSupply"), "Status"));
    EXPECT_EQ("100:absent", pollEvents());
    EXPECT_EQ("2", status());

    setSupply(1, FAILED);
    setGroup(INSUFFICIENT);
    EXPECT_EQ("3:6050 21:absent 100:absent", pollEvents());
    EXPECT_EQ("6", status()) << "one included supply makes the set count";
    // Now both supplies are excluded. The property follows at once, and since no pass has posted
    // anything, status() can't be used here.
    EXPECT_EQ(0, change(manager.enumInstances(NAMESPACE, OF_COLLECTION).at(0), "Included", false));
    EXPECT_EQ("{2}", text(only("TRV_PowerCollection"), "GroupOperationalStatus")) << "without a pass";
}

TEST_F(PowerSupplyTest, AnExcludedSupplyStaysSoWhileItIsAbsent) {
    // Taken while supply 2 is present, so that its path can still be used when the instance has
    // gone.
    auto const membership = second(OF_COLLECTION);
    EXPECT_EQ(0, change(membership, "Included", false));
    poll();
    subscribe();
    EXPECT_EQ("", pollEvents()) << "the policy's alert doesn't wait for a listener";

    setSupply(2, ABSENT);
    restart();
    subscribe();
    expectSupplies(1);
    // CMPI's code 6 means not found: an absent supply has no membership to change, so its
    // exclusion remains.
    EXPECT_EQ(6, change(membership, "Included", true));
    poll();
    setSupply(2, FAILED);
    // The pass before has left its post, and status() accepts only one.
    receiver->posts.clear();
    EXPECT_EQ("", pollEvents());
    EXPECT_EQ("2", status());
    expectSupplies(2);
    EXPECT_EQ("false", text(second(OF_COLLECTION), "Included"));
}

TEST_F(PowerSupplyTest, ABayThatIsEmptyFromTheStartIsNoRemoval) {
    // A number takes the place of the object with the states. This one counts as an empty bay at
    // the start, whereas the -5 in AMeterNeedsAReading leaves the supply in place.
    machine->set(record(2) + "/reading", -11);
    restart();
    subscribe();
    EXPECT_TRUE(log.contains("Factory Power Supply 2 invisible"));
    EXPECT_EQ("", pollEvents());
    expectSupplies(1);
    // The whole reading is replaced, because the number there has no states that setSupply() could
    // write.
    machine->set(record(2) + "/reading", {{"states", OK}});
    EXPECT_EQ("2:6033", pollEvents());
    expectSupplies(2);
}

TEST_F(PowerSupplyTest, AMeterNeedsAReading) {
    // The meter and its two associations must come and go together, so they are compared as one.
    auto const meters = [&] {
        return std::vector{count("TRV_PowerMeter"), count("TRV_SystemPowerMeter"),
                           count("TRV_AssociatedPowerMeter")};
    };
    // Without the factors the raw reading can't be turned into watts, so supply 2 gets no meter at
    // the start, and the next pass adds none.
    machine->remove(record(2) + "/factors");
    restart();
    EXPECT_THAT(meters(), ElementsAre(1, 1, 1));
    EXPECT_EQ("0", text(second("TRV_PowerSupply"), "TotalOutputPower"));
    poll();
    EXPECT_THAT(meters(), ElementsAre(1, 1, 1));
    setSupply(2, ABSENT);
    poll();

    // After an absence this brings the supply back with a meter, although its reading is empty. A
    // start with the same reading gives the supply but no meter.
    machine->set(record(2) + "/reading", -5);
    poll();
    EXPECT_THAT(meters(), ElementsAre(2, 2, 2)) << "nothing says that it isn't there";
    EXPECT_EQ("absent", text(second("TRV_PowerMeter"), "CurrentReading"));
    EXPECT_EQ("absent", text(second("TRV_PowerMeter"), "BaseUnits"));

    restart();
    EXPECT_EQ(2u, count("TRV_PowerSupply"));
    EXPECT_THAT(meters(), ElementsAre(1, 1, 1)) << "at the start only the reading counts";
}

TEST_F(PowerSupplyTest, SendsThreeFormsOfTrap) {
    restartWithoutExtensions(true);
    subscribe();
    setSupply(2, FAILED);
    setGroup(LOST);
    // Must be read before the supply is pulled, when it still has an instance.
    std::string const supplyPath = second("TRV_PowerSupply").getPath().str();
    auto const failed = poll();
    setSupply(2, ABSENT);
    setGroup(INSUFFICIENT);
    auto const pulled = poll();
    ASSERT_EQ(2u, failed.size());
    ASSERT_EQ(2u, pulled.size());

    std::string const maker = "1.3.6.1.4.1.32473.";
    // Begins with its own separator, so that columns can be strung together. After "0.6050, , " it
    // makes two empty entries, not one.
    std::string const column = ", " + maker + "6.2.9.3.1.";
    std::string const prefix = "tdyHeFltTolPowerSupply";
    // The OID list has twelve entries whatever the event. A failure fills them all with the row of
    // chassis 0 and bay 2, ending in "0.2"; a removal or a lost set fills the unused ones with -1,
    // and an event without a trap has -1 and eleven nulls.
    struct {
        CmpiCpp::CmpiInstance alert;
        std::vector<std::pair<std::string, std::string>> properties;
    } const cases[] = {
        {failed[0],
         {{"Description", "A power supply has failed. Power Supply 2"},
          {"AlertingManagedElement", supplyPath},
          {"tdyHoTrapFlags", "16"},
          {prefix + "Chassis", "0"},
          {prefix + "Bay", "2"},
          {prefix + "Status", "2"},
          {prefix + "Model", ""},
          {prefix + "SerialNumber", "PS460X0718"},
          {prefix + "SparePartNum", "PS460-A"},
          {"tdySiServerSystemId", "$SAMPLE1"},
          {"IndicationOIDs", "{" + maker + "0.6050, , " + column + "1.0.2" + column + "2.0.2" + column +
                                 "5.0.2" + column + "10.0.2" + column + "11.0.2" + column + "12.0.2" +
                                 column + "14.0.2" + column + "16.0.2, " + maker + "2.2.4.17.0.2}"}}},
        {pulled[0],
         {{"tdyHoTrapFlags", "12"},
          {prefix + "Bay", "2"},
          {prefix + "Status", "absent"},
          {"IndicationOIDs",
           "{" + maker + "0.6034, , " + column + "1.0.2" + column + "2.0.2, -1, -1, -1, -1, -1, -1, -1}"}}},
        {failed[1],
         {{"AlertingManagedElement", only("TRV_PowerRedundancySet").getPath().str()},
          {prefix + "Bay", "absent"},
          {"IndicationOIDs",
           "{" + maker + "0.6032, , " + column + "1.0.1, -1, -1, -1, -1, -1, -1, -1, -1}"}}},
        {pulled[1],
         {{"sysName", "absent"},
          {"IndicationOIDs", "{-1, null, null, null, null, null, null, null, null, null, null, null}"}}},
    };
    for (auto const& test : cases) {
        for (auto const& [name, value] : test.properties) {
            EXPECT_EQ(value, text(test.alert, name)) << name << " of event " << text(test.alert, "EventID");
        }
    }
}

TEST_F(PowerSupplyTest, ATrapTellsHowBadItsEventIs) {
    subscribe();
    poll();
    std::vector<std::string> traps;
    for (int const states : {ABSENT, NO_INPUT, OK}) {
        setSupply(2, states);
        // The set stays LOST over the first two steps, so its loss is told once, with the removal.
        setGroup(states == OK ? REDUNDANT : LOST);
        for (auto const& alert : poll()) {
            traps.push_back(text(alert, "EventID") + " " + text(alert, "tdyHoTrapFlags") + " " +
                            text(alert, "tdyHeFltTolPowerSupplyBay") + " " +
                            text(alert, "tdyHeFltTolPowerSupplyStatus"));
        }
    }
    // Flags are 8 for good news, 12 for a removal or a lost set, and 16 for a failure. A status
    // goes only with the failure and the repair, and the events of the set have no bay.
    EXPECT_THAT(traps, ElementsAre("1 12 2 absent", "6 12 absent absent", "2 8 2 absent", "9 16 2 2",
                                   "4 8 2 1", "8 8 absent absent"));
}

TEST_F(PowerSupplyTest, RunsWithoutSuppliesAndWithoutABmc) {
    // Fetched while there are supplies, since below there is nothing to take it from. The change
    // must then fail with 6, not found.
    auto const membership = second(OF_COLLECTION);
    // In this order: the library keeps what it has found as long as it can't connect.
    for (json const& bmc : {json::object(), json()}) {
        machine->set("/bmc", bmc);
        // Leaves only the messages of the coming start for the two checks of the log.
        log.clear();
        restart();
        subscribe();
        EXPECT_TRUE(log.contains("failed to _powerSupplyMRA::getFirstData()"));
        EXPECT_FALSE(log.contains("calling makeDataStore"));
        EXPECT_EQ(3u, PluginCheck(manager, plugin.provider).instances()) << "the firmware";
        EXPECT_EQ("", pollEvents());
        EXPECT_THAT(receiver->posts, IsEmpty());
        EXPECT_EQ(6, change(membership, "Included", false));
    }
    // The provider must still stop properly after a start that found no supplies.
    EXPECT_EQ("1", call(plugin.autostart, "Stop"));
}

}  // namespace

}  // namespace TRV
