/*
 * Runs the adapter against a simulated machine: a test writes an SMBIOS table, creates the adapter
 * through its factory, walks it and compares what the getters say. `start` does these steps in
 * order, and its walk already polls the event log once. Later changes to the machine's log,
 * variables or error state are seen by the next walk or getter, without a new adapter. The tests
 * cover the choice of sockets and caches, the translation of codes, the question about
 * virtualization and the following of the log.
 */
#include <gmock/gmock.h>

#include <memory>
#include <nlohmann/json.hpp>
#include <optional>

#include "Brivo/Connections.h"
#include "Logger/LogCapture.h"
#include "Machine/Machine.h"
#include "ManagedResourceAdapters/CPUMRA/CPUMRA.h"
#include "ManagedResourceInterfaces/SmBios/testing/SmBiosTable.h"

using nlohmann::json;
using smbios::cache;
using smbios::processor;
using smbios::processorInfo;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

using Data = CPUMRADataObject;
using Cache = CPUMRACacheObject;

// Offset of the status byte in a processor's structure. Its low bits are the status code, and the
// bit below tells that the socket is filled.
constexpr size_t STATUS = 24;
constexpr uint8_t POPULATED = 0x40;
// Stands for "the getter returned 1" in tables of expected numbers, so no real value in them may
// equal it.
constexpr uint32_t NONE = 0xDEAD;

// The parameter's type picks the `uint32_t` overload where a getter also has one for text, as
// `getModel` does.
template <typename Object>
uint32_t number(Object const& object, int (Object::*getter)(uint32_t&) const) {
    uint32_t value = 0;
    return (object.*getter)(value) == 0 ? value : NONE;
}

// For getters that must know their value. Where overloads leave the type open, the caller names
// it, as in `get<physloc_t>`.
template <typename Value, typename Object>
Value get(Object const& object, int (Object::*getter)(Value&) const) {
    Value value{};
    EXPECT_EQ((object.*getter)(value), 0);
    return value;
}

// The defaults make an entry that just counts as a failing processor; tests change one argument at
// a time to make it harmless.
json entry(int socket, int slot, int severity = 9, int eventClass = 5, int code = 1) {
    return {{"severity", severity}, {"class", eventClass}, {"code", code}, {"data", {socket, slot}}};
}

class CPUMRATest : public testing::Test {
  protected:
    // The adapter still lives when this body runs, so the check also shows that it holds no
    // connection between calls.
    ~CPUMRATest() override { EXPECT_EQ(brivo::opened, brivo::closed); }

    std::vector<Data> start(smbios::Table const& table) {
        // The table has to be in place before the factory is called, since the adapter reads it
        // once, while it is made.
        machine->writeFile(smbios::devicePath, smbios::device(table));
        adapter.reset(cpuMRAFactory(logger));
        return walk();
    }
    std::vector<Data> walk() {
        std::vector<Data> all;
        Data data(logger);
        // The result 2 ends the walk. Anything else but 0 is reported by the check inside the
        // loop.
        for (int result = adapter->getFirstData(false, data); result != 2;
             result = adapter->getNextData(false, data)) {
            EXPECT_EQ(result, 0);
            all.push_back(data);
        }
        return all;
    }
    /// "2 5".
    std::string statuses() {
        // Each call is a walk of its own and so polls the log again.
        std::string all;
        for (Data const& data : walk()) {
            all += (all.empty() ? "" : " ") + std::to_string(get(data, &Data::getOperationalStatus));
        }
        return all;
    }

    LogCapture log;
    Logger logger{"test"};
    std::shared_ptr<sim::Machine> const machine = sim::Machine::make({{"bmc", {{"log", json::array()}}}});
    std::unique_ptr<CPUMRA> adapter;
};

// Sockets 1 and 3 lack the populated bit, though 1 has a status code. Processor 2 has two OEM
// records, of which the first must win: it makes it the bootstrap processor in socket 7, slot 3.
// Processor 4 has its speeds zeroed, its structure cut before the counts, and no record, so its
// socket 4 comes from its designation.
TEST_F(CPUMRATest, ListsThePopulatedSockets) {
    auto const all =
        start({processor(1).byte(STATUS, 1), processor(2).text(33, "Asset 7"), processor(3).byte(STATUS, 0),
               processor(4).word(18, 0).word(20, 0).word(22, 0).cut(35), processorInfo(1),
               processorInfo(2).byte(7, 1).byte(8, 3).byte(9, 7), processorInfo(2)});
    ASSERT_EQ(all.size(), 2U);
    // The first two counts are of structures in the table, the last is of the processors listed.
    EXPECT_THAT(log.texts(), testing::IsSupersetOf({"processor # 4", "cpuinfo # 3", "_cpus # 2"}));

    struct {
        int (Data::*getter)(uint32_t&) const;
        uint32_t withRecord, without;
    } const numbers[] = {
        {&Data::getProcNumber, 1, 2},
        {&Data::getUniqueID, 0x402, 0x404},
        {&Data::getFamily, 1, 1},
        {&Data::getUpgradeMethod, 1, 1},
        {&Data::getModel, 12, 12},
        {&Data::getStepping, 2, 2},
        {&Data::getDataWidth, 64, 32},
        {&Data::getAddressWidth, 64, 32},
        {&Data::getMaxClockSpeed, 4800, NONE},
        {&Data::getCurrentClockSpeed, 2400, NONE},
        {&Data::getExternalClock, 133, NONE},
        {&Data::getCoreCount, 4, NONE},
        {&Data::getCoreEnabled, 4, NONE},
        {&Data::getThreadCount, 8, NONE},
        {&Data::getBootCoreId, 0, NONE},
        {&Data::getSocketId, 7, 4},
        {&Data::getSlotId, 3, NONE},
        {&Data::getLoadPercentage, NONE, NONE},
    };
    for (auto const& row : numbers) {
        // Names the failing row by its index.
        SCOPED_TRACE(&row - numbers);
        EXPECT_EQ(number(all[0], row.getter), row.withRecord);
        EXPECT_EQ(number(all[1], row.getter), row.without);
    }
    EXPECT_TRUE(get(all[0], &Data::getBootstrap));
    EXPECT_FALSE(get(all[1], &Data::getBootstrap));
    EXPECT_THAT(get<physloc_t>(all[0], &Data::getPhysLoc).byte,
                ElementsAre(0x11, 255, 7, 3, 255, 255, 255, 255));
    EXPECT_THAT(get<physloc_t>(all[1], &Data::getPhysLoc).byte,
                ElementsAre(0x11, 255, 4, 255, 255, 255, 255, 255));
    EXPECT_EQ(get(all[0], &Data::getSerialNumber), "P1002");
    EXPECT_EQ(get(all[0], &Data::getAssetTag), "Asset 7");
    EXPECT_EQ(get(all[0], &Data::getPartNumber), "000004-001");
}

TEST_F(CPUMRATest, HasNoProcessorsWithoutATable) {
    // No table was written, so the scan fails and the walk ends at its first call.
    adapter.reset(cpuMRAFactory(logger));
    EXPECT_THAT(walk(), IsEmpty());
}

TEST_F(CPUMRATest, TranslatesTheStatus) {
    smbios::Table table;
    // Covers the codes that have a row and two, 0 and 7, that have none. The populated bit must be
    // added, or the processor would be left out.
    for (uint8_t const status : {0, 1, 2, 3, 4, 7}) {
        table.push_back(processor(status + 1).byte(STATUS, POPULATED | status));
    }
    start(table);
    EXPECT_EQ(statuses(), "0 2 10 6 2 0");
}

TEST_F(CPUMRATest, DescribesAProcessor) {
    // The byte 0xA2 splits into model 10 and stepping 2. The second processor shows the plain
    // manufacturer's name and a speed without decimals.
    auto const all =
        start({processor(1).text(7, "Intel").word(22, 2933).byte(8, 0xA2), processor(2).word(22, 3000)});
    EXPECT_EQ(get(all.at(0), &Data::getCpuDescription),
              "Manufacturer: Intel(R) Family: Other 2.933GHz (x86 Family 1 Model 10 Stepping 2)");
    EXPECT_EQ(get(all.at(1), &Data::getCpuDescription),
              "Manufacturer: Sample Silicon Family: Other 3GHz (x86 Family 1 Model 12 Stepping 2)");
}

TEST_F(CPUMRATest, ListsTheCachesThatHaveASize) {
    // The caches stand in the table in the order 3, 2, 1, yet must be listed by level. In the size
    // word the top bit chooses units of 64 KB: 0x8004 is 4 * 64 = 256 KB, or 262144 bytes, and
    // 0x8000 is a size of 0, so level 2 is dropped. The cache of socket 1 must not turn up at
    // another processor.
    auto const all =
        start({processor(2).byte(STATUS, POPULATED | 4), cache(2, 3).word(9, 0x8004),
               cache(2, 2).word(9, 0x8000), cache(2, 1).word(9, 512), cache(1, 2), processor(3)});
    auto const& caches = all.at(0)._caches;
    ASSERT_EQ(caches.size(), 2U);
    EXPECT_EQ(number(caches[0], &Cache::getCacheLevel), 1U);
    EXPECT_EQ(number(caches[0], &Cache::getBlockNum), 524288U);
    EXPECT_EQ(number(caches[1], &Cache::getCacheLevel), 3U);
    EXPECT_EQ(number(caches[1], &Cache::getBlockNum), 262144U);
    EXPECT_EQ(number(caches[1], &Cache::getStatus), 4U);
    EXPECT_EQ(get(caches[1], &Cache::getSocketDesignation), "Processor 2 Internal L3 Cache");
    EXPECT_THAT(all.at(1)._caches, IsEmpty());
}

// The rows go through the codes of each translation table. The last one has a type and an
// associativity just past the tables' ends, which must give 0. Level 3 data has no kind of its own
// and stays at 0x20.
TEST_F(CPUMRATest, TranslatesTheCodesOfACache) {
    struct {
        uint8_t level, type, associativity, mode;
        uint32_t cimType, cimAssociativity, writePolicy;
        uint8_t kind;
        char const* description;
    } const cases[] = {
        {1, 0, 0, 0, 0, 0, 3, 0x20, "Level 1 Cache"},
        {1, 1, 1, 1, 1, 1, 2, 0x20, "Level 1 Cache"},
        {3, 2, 2, 2, 0, 0, 4, 0x20, "Level 3 Cache"},
        {1, 3, 3, 3, 2, 2, 0, 0x22, "Level 1 Instruction Cache"},
        {1, 4, 4, 0, 3, 3, 3, 0x25, "Level 1 Data Cache"},
        {2, 3, 5, 0, 2, 4, 3, 0x23, "Level 2 Instruction Cache"},
        {2, 4, 6, 0, 3, 5, 3, 0x26, "Level 2 Data Cache"},
        {2, 5, 7, 0, 4, 6, 3, 0x20, "Level 2 Unified Cache"},
        {3, 4, 8, 0, 3, 7, 3, 0x20, "Level 3 Data Cache"},
        {2, 6, 9, 0, 0, 0, 3, 0x20, "Level 2 Cache"},
    };
    for (auto const& test : cases) {
        SCOPED_TRACE(&test - cases);
        // The mode goes into the high byte and the level, counted from 0, into the low bits: mode
        // 1 at level 1 gives 0x0100. The same structure is used for all levels, so the level found
        // comes from this word.
        auto const configuration = static_cast<uint16_t>(test.mode << 8 | (test.level - 1));
        Cache const found =
            start({processor(2),
                   cache(2, 1).word(5, configuration).byte(17, test.type).byte(18, test.associativity)})
                .at(0)
                ._caches.at(0);
        EXPECT_EQ(number(found, &Cache::getCurrentCacheType), test.cimType);
        EXPECT_EQ(number(found, &Cache::getAssociativity), test.cimAssociativity);
        EXPECT_EQ(number(found, &Cache::getWritePolicy), test.writePolicy);
        EXPECT_EQ(get(found, &Cache::getCacheDescription), test.description);
        EXPECT_THAT(get<physloc_t>(found, &Cache::getPhysLoc).byte,
                    ElementsAre(test.kind, 255, 2, 255, 255, 255, 255, 255));
    }
}

TEST_F(CPUMRATest, AsksTheRomForVirtualizationEachTime) {
    Data const data = start({processor(1)}).at(0);
    // Thirteen bytes, the last of which is the one at offset 12 that the getter tests.
    auto const withByte = [](int byte) { return json{0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, byte}; };
    struct {
        char const* pointer;
        json value;
        bool enabled;
        char const* logged;
    } const steps[] = {
        {"/bmc/variables/TDSBKT", withByte(0x04), true, "is Virtualization Status: 1"},
        {"/bmc/variables/TDSBKT", withByte(0xFB), false, "is Virtualization Status: 0"},
        {"/bmc/variables/TDSBKT", {255, 255}, false, "is Virtualization Status: 0"},
        {"/bmc/variables", json::object(), false, "Couldn't get EV for VTStatus info, using 0"},
        {"/bmc/error", -5, false, "Couldn't open BMC for VTStatus info, using 0"},
    };
    for (auto const& step : steps) {
        machine->set(step.pointer, step.value);
        log.clear();
        // Starts with the opposite of what is expected, so a getter that doesn't write its
        // argument is caught.
        bool enabled = !step.enabled;
        EXPECT_EQ(data.getVTStatus(enabled), 0);
        EXPECT_EQ(enabled, step.enabled) << step.logged;
        EXPECT_THAT(log.texts(), ElementsAre(step.logged));
    }
}

TEST_F(CPUMRATest, MarksTheProcessorThatTheLogNames) {
    // The second is disabled, and nothing tells where the third is.
    smbios::Table const table = {processor(1), processor(2).byte(STATUS, POPULATED | 2),
                                 processor(3).text(4, "CPU C"), processorInfo(1),
                                 processorInfo(2).byte(8, 1)};
    // Each case differs from the first in what its name says. Processor 2 sits in slot 1, so an
    // entry for its slot 0 must leave it alone.
    struct {
        char const* what;
        json entry;
        char const* statuses;
    } const cases[] = {
        {"severity 9", entry(1, 0), "5 10 2"},
        {"severity 8", entry(1, 0, 8), "2 10 2"},
        {"code 2, over another status", entry(2, 1, 15, 5, 2), "2 5 2"},
        {"another slot", entry(2, 0), "2 10 2"},
        {"another class", entry(1, 0, 9, 6), "2 10 2"},
        {"another code", entry(1, 0, 9, 5, 3), "2 10 2"},
    };
    for (auto const& test : cases) {
        // The entry stands between two harmless ones, so the reading has to go on past the first.
        // The log is set before `start`, whose walk reads it; `statuses` then finds the marks
        // kept.
        machine->set("/bmc/log", {entry(0, 0, 2, 33), test.entry, entry(0, 0, 2, 32)});
        start(table);
        EXPECT_EQ(statuses(), test.statuses) << test.what;
    }
}

TEST_F(CPUMRATest, FollowsTheLog) {
    smbios::Table table;
    for (int socket = 1; socket <= 5; ++socket) {
        table.insert(table.end(), {processor(socket), processorInfo(socket)});
    }
    json const other = entry(0, 0, 2, 33);
    // `start` reads these two, so the first step begins with entry 1 as the last one known.
    machine->set("/bmc/log", {other, other});
    start(table);
    struct {
        char const *what, *pointer;
        json value;
        char const* statuses;
    } const steps[] = {
        {"an entry comes", "/bmc/log/-", entry(1, 0), "5 2 2 2 2"},
        {"what was read isn't read again", "/bmc/log/0", entry(5, 0), "5 2 2 2 2"},
        {"cleared, and shorter now", "/bmc/log", {entry(2, 0), other}, "5 5 2 2 2"},
        {"cleared, and longer now", "/bmc/log", {entry(3, 0), entry(0, 1, 2, 33), other}, "5 5 5 2 2"},
        {"empty", "/bmc/log", json::array(), "5 5 5 2 2"},
        {"the BMC fails", "/bmc/error", -5, "5 5 5 2 2"},
        {"an entry comes meanwhile", "/bmc/log/-", entry(4, 0), "5 5 5 2 2"},
        {"it is back", "/bmc", {{"log", json::array({entry(4, 0)})}}, "5 5 5 5 2"},
    };
    for (auto const& step : steps) {
        machine->set(step.pointer, step.value);
        EXPECT_EQ(statuses(), step.statuses) << step.what;
    }
}

}  // namespace
