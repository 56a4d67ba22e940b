/*
 * Checks how events, elapsed time and failures lead to refreshes of a controller's records, using
 * a simulated machine and event broker. A test queues an event or alters the machine's
 * description, calls `lookNow` so that the monitor takes it in, and then reads the three counters,
 * which stand at 1 after discovery. Events make a refresh due, and the broker's "no more events"
 * sets it off. Tests that need time to pass load the machine with a short tick, as the fixture's
 * own clock is too slow for time-outs.
 */
#include <cstring>
#include <thread>

#include "Logger/LogCapture.h"
#include "ManagedResourceAdapters/KavrelMRA/KavrelEventMonitor.h"
#include "ManagedResourceAdapters/KavrelMRA/tests/AdapterTest.h"
#include "ManagedResourceInterfaces/OrvBmic/bmic_data.h"

namespace {

namespace broker = sim::eventbroker;
using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::IsEmpty;
using FrontEnd = AdapterTest;

class Monitor : public AdapterTest {
  protected:
    // The defaults describe an event from the sample's controller with all else 0, so a case names
    // only what matters to it.
    static kq_event_t event(uint16_t eventClass, uint16_t eventCode = 0, uint16_t detail = 0,
                            uint8_t from = 0, uint8_t to = 0) {
        kq_event_t result{};
        // Copies the name without its terminator; the zeroed struct provides it.
        std::memcpy(result.device_node, node, std::strlen(node));
        result.event_class = eventClass;
        result.code = eventCode;
        result.detail = detail;
        result.previous_state = from;
        result.new_state = to;
        return result;
    }
    // A fatal assertion here returns from this function only, so the calling test goes on after a
    // failure.
    static void deliver(kq_event_t const& event) {
        broker::queue(event);
        ASSERT_TRUE(broker::lookNow());
    }
    // Ends the burst, upon which the monitor carries out the refreshes that are due.
    static void endBurst() {
        broker::queueNoMoreEvents();
        ASSERT_TRUE(broker::lookNow());
    }
    static KavrelControllerAddress address(char const* path) {
        KavrelControllerAddress result;
        result.set_device_node(path);
        return result;
    }
};

TEST_F(FrontEnd, WalksTheKnownBoardsAndSeedsWhatWasLastSeen) {
    json const sample = machine->get("/arrays/0");
    for (int i = 1; i <= 3; i++) {
        std::string const number = std::to_string(i);
        machine->set("/arrays/" + number, sample);
        machine->set("/arrays/" + number + "/serialNumber", "C" + number);
        // In a JSON pointer `~1` stands for a slash, so the key set for i = 1 is /dev/kvdrv/c1d0.
        machine->set("/devices/~1dev~1kvdrv~1c" + number + "d0",
                     {{"driver", "arrayController"}, {"controller", i}});
    }
    // Makes board 2 one that discovery does not know, so the walk has to go from board 1 to board
    // 3.
    machine->set("/arrays/2/subsystemId", "1234");
    start();
    KavrelController* const second = adapter->getNextData(controller);
    ASSERT_TRUE(second);
    KavrelController* const third = adapter->getNextData(second);
    ASSERT_TRUE(third);
    // The skipped board uses up no number: board 3 is the third controller found and gets 2.
    EXPECT_EQ(third->getKQData().getInstanceID(), 2U);
    EXPECT_EQ(third->getKQData().getControllerSerialNumber(), "C3");
    LogCapture const log;
    EXPECT_FALSE(adapter->getNextData(third));
    EXPECT_TRUE(log.contains("no next"));

    // Discovery seeds the last seen data, enclosures and volumes with what it found, but leaves
    // the list of last seen physical disks empty.
    KavrelRecords const first = controller->lastSeen();
    EXPECT_EQ(first.data->compare(controller->getKQData()), 0U);
    EXPECT_THAT(*first.physicalDisks, IsEmpty());
    EXPECT_EQ(pathsToPortStr(first.enclosures->at(0).getLastAllPhysicalPaths()), "1I");
    KavrelPhysicalDisks const& members = first.logicalDisks->at(1).getLastAllPhysicalDisks();
    ASSERT_THAT(idsOf(members), ElementsAre(2, 3, 4, 6));
    EXPECT_EQ(pathsToPortStr(members[0].getLastAllPhysicalPaths()), "1I");
    EXPECT_THAT(second->getLastAllEnclosures(), IsEmpty());
    EXPECT_THAT(idsOf(second->lastSeen().logicalDisks->at(0).getLastAllPhysicalDisks()), ElementsAre(0, 1));

    machine->set("/arrays/3/drives/0/working", false);
    ASSERT_TRUE(broker::lookNow());
    EXPECT_EQ(code(third->getAllPhysicalDisks()[0].getStatus()), 3);
    // The refresh changes only the current records; the last seen ones keep their value until a
    // client sets them.
    EXPECT_EQ(code(third->lastSeen().logicalDisks->at(0).getStatus()), 2);
    // Only the third controller was refreshed, so the first one's counters stay at 1.
    EXPECT_THAT(counters(), ElementsAre(1, 1, 1));

    third->setLastAllPhysicalDisks(third->current().physicalDisks);
    // Compares the two handles, not the disks behind them: the list is shared, not copied.
    EXPECT_EQ(third->lastSeen().physicalDisks, third->current().physicalDisks);
}

TEST_F(FrontEnd, FindsNothingAndStartsNoThread) {
    machine = sim::Machine::make({});
    LogCapture const log;
    // Builds the adapter directly, since `start` throws when there is no controller.
    adapter = internalKavrelControllerMRAFactory(Logger("Test"));
    EXPECT_FALSE(adapter->getFirstData());
    EXPECT_TRUE(log.contains("nothing to discover"));
    EXPECT_FALSE(log.contains("thread started"));
}

TEST_F(Monitor, TellsSignificantEventsFromOthers) {
    start();
    // Class 1 is significant by itself, as a row below shows, so only the foreign address can make
    // this event and the next one count for nothing.
    kq_event_t otherLun = event(1);
    otherLun.lun[7] = 1;
    kq_event_t otherNode = event(1);
    // Fills the name to its last byte, leaving no terminator for the comparison to stop at.
    std::memset(otherNode.device_node, 'x', sizeof otherNode.device_node);
    // The arguments are class, code, detail, previous and new state. For class 5 the direction
    // matters: 5 to 0 is significant and 0 to 5 is not, while for 12 it is the other way round.
    std::pair<kq_event_t, bool> const cases[] = {
        {event(5, 0, 0, 3, 4), false},
        {event(5, 0, 0, 3, 3), true},
        {event(5, 0, 0, 2, 0), true},
        {event(5, 0, 0, 0, 2), true},
        {event(5, 0, 0, 5, 0), true},
        {event(5, 0, 0, 0, 5), false},
        {event(5, 0, 0, 10, 0), true},
        {event(5, 0, 0, 0, 10), true},
        {event(5, 0, 0, 0, 12), true},
        {event(5, 0, 0, 12, 0), false},
        {event(5, 0, 1), false},
        {event(5, 3, 7), true},
        {event(1, 9, 9), true},
        {event(6, 9, 9), true},
        {event(0, 1, 0), true},
        {event(0, 1, 2), false},
        {event(0), false},
        {event(4), false},
        {otherLun, false},
        {otherNode, false},
    };
    // Discovery counts as the first refresh. Eleven rows are significant, so the count ends at 12.
    uint32_t refreshes = 1;
    for (auto const& row : cases) {
        // The index of the row, which works only because `row` is a reference into the array.
        SCOPED_TRACE(&row - cases);
        deliver(row.first);
        // Has to be asked before the burst ends, as the refresh then clears the need.
        EXPECT_EQ(adapter->controllerNeedsRescan(controller), row.second);
        endBurst();
        refreshes += row.second ? 1 : 0;
        EXPECT_THAT(counters(), testing::Each(refreshes));
    }
}

TEST_F(Monitor, LogsAnEvent) {
    start();
    kq_event_t change = event(5, 0, 0, 3, 4);
    // Expected in the log as ffffff80, the way a negative signed byte looks once widened to int;
    // the other seven bytes give 00 each.
    change.lun[0] = 0x80;
    // Does not fit in one byte, so a number cut to its low byte would show up as 2.
    change.logical_drive = 258;
    change.spare_state = 9;
    // Leaves the message without a terminator, so the log has to stop at its 80 characters by
    // itself.
    std::memset(change.message, 'm', sizeof change.message);
    LogCapture const log;
    deliver(change);
    EXPECT_TRUE(log.contains("Event received from: /dev/kvdrv/c0d0/ffffff8000000000000000"));
    EXPECT_TRUE(log.contains("Event:  5/0/0:'" + std::string(80, 'm') +
                             " logical drive 258: prev state:3, new state:4, spare state:9"));
}

TEST_F(Monitor, ABurstCostsOneRefreshAndBlinkingNone) {
    start();
    deliver(event(1));
    deliver(event(6));
    // Two significant events have arrived, yet nothing is refreshed before the burst ends.
    EXPECT_THAT(counters(), ElementsAre(1, 1, 1));
    endBurst();
    EXPECT_THAT(counters(), ElementsAre(2, 2, 2));
    // Making the drives blink sends commands to the controller but must not make a refresh due.
    controller->identifyAllPhysicalDisks(10);
    endBurst();
    EXPECT_THAT(counters(), ElementsAre(2, 2, 2));
}

TEST_F(Monitor, AnEventDuringARefreshIsNotLost) {
    start();
    deliver(event(1));
    // Goes in after discovery, so the hook sees only the commands of the refresh below.
    auto const commands = tap();
    // The reader counts the event while this thread refreshes.
    commands->before = [](int command) {
        if (command == BMIC_SENSE_BUS_PARAMETERS) {
            deliver(event(1));
        }
        return 0;
    };
    EXPECT_EQ(adapter->rescanController(controller), 0);
    // A refresh settles only the events counted before it began. The one that came in halfway may
    // concern data already read, so the need remains.
    EXPECT_TRUE(adapter->controllerNeedsRescan(controller));

    // Without this the next refresh would deliver yet another event and leave itself due again.
    commands->before = [](int) { return 0; };
    endBurst();
    EXPECT_FALSE(adapter->controllerNeedsRescan(controller));
    // Discovery, the direct rescan and the one at the end of the burst make 3.
    EXPECT_THAT(counters(), ElementsAre(3, 3, 3));
}

TEST_F(Monitor, TimeAloneBringsRefreshes) {
    // Replaces the fixture's machine, whose tick is 20 seconds, and must come before `start` so
    // that the adapter runs on the fast clock.
    load(2ms);
    start();
    ASSERT_TRUE(sim::waitFor([&] { return counters()[0] > 1; }));
    describe(R"({"drives": {"0": {"working": false}}})");
    // Discovery counted 1 and the failed drive makes it 2; the refreshes in between that found
    // nothing new did not count here.
    ASSERT_TRUE(sim::waitFor([&] { return counters()[2] == 2; }));
    EXPECT_EQ(code(disk(0).getStatus()), 3);

    describe(R"({"reportsEvents": false, "drives": {"0": {"working": true}}})");
    ASSERT_TRUE(sim::waitFor([&] { return code(disk(0).getStatus()) == 1; }));
    // The drive's return to OK reaches the records but is not counted as a significant change.
    EXPECT_EQ(counters()[2], 2U);
}

TEST_F(Monitor, KeepsGenerationsAndTimesByAddress) {
    KavrelEventMonitor::Controllers none;
    LogCapture const log;
    // Stands alone with an empty list of controllers, so no refresh can interfere with the numbers
    // below.
    KavrelEventMonitor monitor(Logger("Test"), &none);
    auto const first = address(node);
    auto const second = address("/dev/sg1");
    monitor.addController(first);
    // An address that was never added is neither in need of a rescan nor due by time, whereas an
    // added one is due by time at once.
    EXPECT_EQ(monitor.controller_needs_rescan(second), 0U);
    EXPECT_FALSE(monitor.time_for_rescan(second, 30));
    EXPECT_TRUE(monitor.time_for_rescan(first, 30));

    deliver(event(1));
    monitor.addController(first);
    monitor.addController(second);
    // Two threads serve the whole monitor; adding more controllers starts no others.
    EXPECT_EQ(std::ranges::count(log.texts(), "thread started"), 2);
    // One for being added and one for the event. Adding the address again neither resets nor
    // raises it, and the second address, added once and without an event, has 1.
    EXPECT_EQ(monitor.controller_needs_rescan(first), 2U);
    // Takes the generation the rescan covered, which clears the need up to there and starts the
    // waiting time anew.
    monitor.mark_controller_rescanned(first, 2);
    EXPECT_EQ(monitor.controller_needs_rescan(first), 0U);
    EXPECT_FALSE(monitor.time_for_rescan(first, 30));
    EXPECT_EQ(monitor.controller_needs_rescan(second), 1U);
}

TEST_F(Monitor, ARefusedRegistrationOrANullEventEndsTheRescans) {
    LogCapture const log;
    broker::refuseRegistration(true);
    start();
    EXPECT_TRUE(log.contains("kq_eventbroker_register_for_events failed."));
    change(R"({"firmware": "3.00"})");
    // Without a registration no event arrives, so the new firmware goes unnoticed.
    EXPECT_THAT(counters(), ElementsAre(1, 1, 1));

    broker::refuseRegistration(false);
    // A new adapter registers afresh; the earlier one does not recover.
    start();
    change(R"({"firmware": "3.01"})");
    EXPECT_THAT(counters(), ElementsAre(2, 2, 2));
    broker::queueNull();
    change(R"({"firmware": "3.02"})");
    EXPECT_THAT(counters(), ElementsAre(2, 2, 2));
    // Ends the adapter before reading the log, so that no thread of it is still about to write the
    // line.
    adapter.reset();
    EXPECT_TRUE(log.contains(
        "Unexpected NULL event at common/ManagedResourceAdapters/KavrelMRA/KavrelEventMonitor:278"));
}

TEST_F(Monitor, ALogThatThrowsCostsNoEventAndNoRefresh) {
    struct Broken : Logger::Sink {
        void write(Logger::Level, std::string const&, std::string const&) override { throw std::bad_alloc(); }
    };
    // Declared before the sink is replaced, so that its end puts the log back even if an assertion
    // leaves the test early.
    LogCapture const restoresTheLog;
    Logger::setSink(std::make_shared<Broken>());
    start();
    change(R"({"firmware": "3.00"})");
    EXPECT_EQ(controller->getKQData().getFWVersion(), "3.00");
    EXPECT_THAT(counters(), ElementsAre(2, 2, 2));
    // Makes the reader report an error, and with this sink the report itself throws; the test
    // passes if the thread and the adapter still end normally.
    broker::queueNull();
    ASSERT_TRUE(broker::lookNow());
    adapter.reset();
}

TEST_F(Monitor, ARefreshThatThrowsStaysDueAndHoldsUpNoOther) {
    machine->set("/arrays/1", machine->get("/arrays/0"));
    machine->set("/devices/~1dev~1kvdrv~1c1d0", {{"driver", "arrayController"}, {"controller", 1}});
    start();
    KavrelController const* const second = adapter->getNextData(controller);
    ASSERT_TRUE(second);
    // Not derived from std::exception, so a handler for that type alone would let it through and
    // end the process.
    struct NoStandardException {};
    auto const commands = tap();
    commands->before = [](int command) {
        return command == BMIC_IDENTIFY_CONTROLLER ? throw NoStandardException() : 0;
    };
    deliver(event(1));
    machine->set("/arrays/1/firmware", "3.00");
    ASSERT_TRUE(broker::lookNow());
    // The first controller's refresh failed in the same round, and the second one got its turn all
    // the same.
    EXPECT_EQ(second->getKQData().getFWVersion(), "3.00");
    EXPECT_THAT(counters(), ElementsAre(1, 1, 1));

    commands->before = [](int) { return 0; };
    // No new event is needed: the failed refresh was never marked as done and succeeds now.
    endBurst();
    EXPECT_THAT(counters(), ElementsAre(2, 2, 2));
}

TEST_F(Monitor, OutlivesABrokerThatThrows) {
    load(2ms);
    start();
    ASSERT_TRUE(sim::waitFor([&] { return counters()[0] > 1; }));
    LogCapture const log;
    // A text where a truth value is expected makes the simulated broker throw.
    describe(R"({"reportsEvents": "no truth value", "drives": {"0": {"working": false}}})");
    ASSERT_TRUE(sim::waitFor([&] { return !log.texts(Logger::Level::Error).empty(); }));
    EXPECT_TRUE(sim::waitFor([&] { return code(disk(0).getStatus()) == 3; }))
        << "the time-out still refreshes";

    start();
    EXPECT_TRUE(sim::waitFor([&] { return log.contains("kq_eventbroker_register_for_events failed."); }));
}

TEST_F(Monitor, EndsAtOnceWhetherOrNotTheReaderWaitsYet) {
    for (int i = 0; i < 20; i++) {
        KavrelEventMonitor::Controllers none;
        KavrelEventMonitor monitor(Logger(), &none);
        monitor.addController(address(node));
        // Even rounds destroy the monitor straight after its start, as the condition is met
        // without calling `lookNow`; odd rounds let the reader get to its wait first.
        ASSERT_TRUE(i % 2 == 0 || broker::lookNow());
    }
    EXPECT_LT(machine->ticks(), 30U) << "a wait ran to its end";
}

TEST_F(Monitor, TwoAdaptersComeAndGoApart) {
    start();
    auto other = internalKavrelControllerMRAFactory(Logger());
    // Needed because `controller` belongs to the first adapter and dangles after the reset.
    KavrelController const* const same = other->getFirstData();
    adapter.reset();
    describe(R"({"firmware": "3.00"})");
    ASSERT_TRUE(broker::lookNow());
    EXPECT_EQ(same->getKQData().getFWVersion(), "3.00");
}

TEST_F(Monitor, ReadersSeeWholeRefreshes) {
    // Each round writes its number into three different records, so a reader that finds them
    // unequal has seen half a refresh. This first call also creates the adapter, with round 0 in
    // place and the count at 1.
    change(R"({"firmware": "0", "drives": {"0": {"bay": 0}}, "volumes": {"0": {"label": "0"}}})");
    auto const read = [&](std::stop_token const& stop) {
        while (!stop.stop_requested()) {
            // Read before the records, which can then only be as new or newer: a count of 4 means
            // round 3 or later. In the opposite order a refresh in between would break the check.
            uint32_t const count = controller->getControllerDataCount();
            KavrelRecords const now = controller->current();
            int const round = now.physicalDisks->at(0).getBay();
            EXPECT_GE(round + 1, static_cast<int>(count));
            EXPECT_EQ(now.data->getFWVersion(), std::to_string(round));
            EXPECT_EQ(now.logicalDisks->at(0).getDriveLabel(), std::to_string(round));
            controller->getSupportsGlimCarrierAuthentication();
            // Writes the last seen records while refreshes and the other reader are at work, so
            // writers are tested against each other too.
            controller->setLastLogicalDisks(*controller->lastSeen().logicalDisks);
            EXPECT_EQ(controller->identifyLogicalDisks(*now.logicalDisks, 10), 0);
            std::this_thread::yield();
        }
    };
    std::jthread const one(read);
    std::jthread const another(read);
    for (int round = 1; round <= 10; round++) {
        std::string const text = std::to_string(round);
        // A braced list of pairs that begin with a text becomes a JSON object, here {"drives":
        // {"0": {"bay": 3}}} in round 3.
        change(json{{"firmware", text},
                    {"drives", {{"0", {{"bay", round}}}}},
                    {"volumes", {{"0", {{"label", text}}}}}}
                   .dump());
    }
    // Discovery and ten rounds make 11. The readers are still blinking the volumes at this point,
    // which adds nothing.
    EXPECT_THAT(counters(), testing::Each(11));
}

TEST(EventBroker, TakesAStopBeforeItsStartAndTimesOutWithoutAMachine) {
    kq_eventbroker_stop();
    // Returns only because of the stop before it; a start otherwise runs until it is stopped. That
    // stop is used up here, so the next start runs.
    kq_eventbroker_start(Logger(), 1);

    std::jthread const running([] { kq_eventbroker_start(Logger(), 1); });
    int const handle = kq_eventbroker_register_for_events();
    kq_event_t* const event = kq_eventbroker_get_event(handle, 0);
    EXPECT_TRUE(event && kq_eventbroker_timeout_event(event) && !kq_eventbroker_no_more_events(event));
    kq_eventbroker_free_event(event);
    // Has to come before `running` goes out of scope: its destructor joins, and the lambda takes
    // no stop token that could end it.
    kq_eventbroker_stop();
}

}  // namespace
