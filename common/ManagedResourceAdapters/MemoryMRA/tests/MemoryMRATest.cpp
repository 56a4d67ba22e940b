/*
 * Runs the memory adapters against simulated machines and compares what their getters deliver,
 * written as short texts. A test describes a server or an SMBIOS table, and the fixture's load
 * builds the machine from it and loads the MRI. Each later call of boards, sets or memories makes
 * a new adapter and reads again, so a test can change the machine in between. The Ia64 tests add a
 * BMC with its FRUs and cells, and the last group checks the data objects alone, without a
 * machine.
 */
#include <gmock/gmock.h>

#include <optional>

#include "Brivo/Connections.h"
#include "Logger/LogCapture.h"
#include "MakerIds.h"
#include "ManagedResourceAdapters/MemoryMRA/MemoryMRA.h"
#include "ManagedResourceInterfaces/ResMem/testing/MemoryMachine.h"

using nlohmann::json;
using resmem::Server;
using smbios::dimmSockets;
using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::IsSupersetOf;

namespace {

using Board = MemoryMRAMemBoardSlotObject;
using Module = MemoryMRAMemModuleSlotObject;
using Set = MemoryMRARedundancySetObject;
using Memory = MemoryMRAOsMemoryObject;
using Texts = std::vector<std::string>;

// 64 bits wide, because totals such as 10240 * MB do not fit into 32.
constexpr uint64_t MB = 1 << 20;

// The way over int64_t writes bytes and booleans as numbers, so true is "1".
template <typename Value>
std::string text(Value const& value) {
    return std::to_string(static_cast<int64_t>(value));
}
std::string text(std::string const& value) {
    return value;
}
// Joins the elements with commas, so the statuses 3 and 5 read "3,5".
template <typename Element>
std::string text(std::vector<Element> const& list) {
    std::string result;
    for (Element const& element : list) {
        result += (result.empty() ? "" : ",") + text(element);
    }
    return result;
}

/// What the getters deliver, with "|" between them and "-" for nothing.
template <typename Object, typename... Values>
std::string values(Object const& object, int (Object::*... getters)(Values&) const) {
    std::string result;
    auto const add = [&]<typename Value>(int (Object::*getter)(Value&) const) {
        Value value{};
        // A getter returns 0 if it has a value. Anything else is shown as "-", which keeps an
        // unset field apart from one that holds 0.
        result += '|' + ((object.*getter)(value) == 0 ? text(value) : "-");
    };
    (add(getters), ...);
    // Drops the "|" before the first value. At least one getter is needed, since there would be
    // nothing to drop otherwise.
    return result.substr(1);
}

/// The bytes of the slot's location in hexadecimal, with ".." for 255 and without those at the end.
template <typename Object>
std::string place(Object const& object) {
    // In a socket's location the second byte is the last digit of a split slot number, the third
    // the socket, the fourth the board and the fifth the blade or cell. "79..0102" is therefore
    // socket 1 of board 2.
    physloc_t location{};
    if (object.getSlotPhysLoc(location) != 0) {
        return "nowhere";
    }
    std::string result;
    for (uint8_t const byte : location.byte) {
        char digits[3];
        std::snprintf(digits, sizeof digits, "%02X", byte);
        result += byte == 255 ? ".." : digits;
    }
    // Cuts the dots of unset bytes at the end only; those in the middle stay, so that each byte
    // keeps its column.
    return result.substr(0, result.find_last_not_of('.') + 1);
}

/// "BOARD=TOTAL: SOCKET=CAPACITY …"
Texts outline(std::vector<Board> const& boards) {
    // One line for each board, in the order delivered, so a comparison also checks the order. An
    // empty socket reads "79..0201=-".
    Texts lines;
    for (Board const& board : boards) {
        lines.push_back(place(board) + '=' + values(board, &Board::getTotalMemory) + ':');
        for (Module const& module : board._memoryModules) {
            lines.back() += ' ' + place(module) + '=' + values(module, &Module::getCapacity);
        }
    }
    return lines;
}

// Health, statuses and descriptions in one text, for boards, modules and host memory alike.
template <typename Object>
std::string condition(Object const& object) {
    return values(object, &Object::getHealthState, &Object::getOperationalStatus,
                  &Object::getStatusDescriptions);
}

// Works on a copy, so the shared constant servers stay as they are.
Server withoutService(Server server) {
    server.driver = false;
    return server;
}

// Holds one simulated machine at a time and the log of what happened since it was loaded.
class MemoryMRATest : public testing::Test {
  protected:
    // The MRI is unloaded before the count, so that what it holds is released by then. The
    // platform flag is global and would otherwise leak into the next test.
    ~MemoryMRATest() override {
        memoryMRA_UnloadMRI();
        gIs_KX410t_KX420t = 0;
        EXPECT_EQ(brivo::opened, brivo::closed);
    }

    // Replaces the machine and loads the MRI on it. A table, even an empty one, takes the place of
    // the one made from the server; without the argument the machine keeps its own.
    void load(Server const& server, json const& changes = json::object(),
              std::optional<smbios::Table> const& table = {}) {
        // Unloading comes first, while the machine that the MRI was loaded on still exists.
        memoryMRA_UnloadMRI();
        // Tests that look at the log see only the lines since the last load.
        log.clear();
        machine = server.make(changes);
        if (table) {
            // Must be written before the MRI is loaded, which already needs the table.
            machine->writeFile(smbios::devicePath, smbios::device(*table));
        }
        ASSERT_EQ(memoryMRA_LoadMRI(), 0);
    }

    /// As the provider reads them: all into one object.
    template <typename Adapter, typename Object>
    std::vector<Object> read() {
        Adapter adapter(logger);
        // Because the one object is reused, a field that is null in a later record has to
        // overwrite the value of the record before. AssignmentCopiesWhatIsNullToo checks the same
        // on the objects alone.
        Object object(logger);
        std::vector<Object> all;
        // 2 means that there are no more records, so an empty list ends the loop at once.
        for (int result = adapter.getFirstData(false, object); result != 2;
             result = adapter.getNextData(false, object)) {
            EXPECT_EQ(result, 0);
            all.push_back(object);
        }
        return all;
    }
    std::vector<Board> boards() { return read<MemoryBoardSlotMRA, Board>(); }
    std::vector<Set> sets() { return read<MemoryRedundancySetMRA, Set>(); }
    std::vector<Memory> memories() { return read<MemoryOsMemoryMRA, Memory>(); }
    // Reads all boards again on each call and so sees changes made since. An index that does not
    // exist throws and fails the test.
    Module module(size_t board, size_t socket) { return boards().at(board)._memoryModules.at(socket); }
    // The number of blocks equals the bytes, as a block is one byte. The ending address is in
    // units of 1024 bytes.
    void expectMemory(uint64_t bytes, uint64_t endingAddress) {
        EXPECT_EQ(values(memories().at(0), &Memory::getNumberOfBlocks, &Memory::getConsumableBlocks,
                         &Memory::getEndingAddress),
                  text(bytes) + '|' + text(bytes) + '|' + text(endingAddress));
    }

    // Declared first and so destroyed last: it still captures while the logger and the machine go
    // away.
    LogCapture log;
    Logger logger{"test"};
    std::shared_ptr<sim::Machine> machine;
};

// Each entry is processor, board, DIMM number and size in MB, with 4096 if the size is left out
// and 0 for an empty socket. The board 255 means none, so the processors 1 and 2 take the place of
// boards.
Server const oneEmptySocket{{{1, 255, 1}, {1, 255, 2, 0}, {2, 255, 1, 2048}, {2, 255, 2}}};

// Runs the same server with and without the service's driver. What both sources know must be
// equal; the expectations that depend on "service" mark what only one of them can tell.
TEST_F(MemoryMRATest, ServiceAndSmBiosGiveTheSameBoards) {
    for (Server const& server : {oneEmptySocket, withoutService(oneEmptySocket)}) {
        // Sets the last two of the 256 SPD bytes, which shows below that the data arrives up to
        // its end.
        load(server, {{"/memory/dimms/2/1/spd/254", {7, 8}}});
        bool const service = server.driver;
        EXPECT_TRUE(gSystemIsAMP == service && gVXRDriverIsLoaded == service);
        auto const found = boards();
        // Board 2 has 2048 + 4096 = 6144 MB, and the empty socket of board 1 is listed without a
        // capacity.
        EXPECT_THAT(outline(found), ElementsAre("7A....01=4096: 79..0101=4096 79..0201=-",
                                                "7A....02=6144: 79..0102=2048 79..0202=4096"));
        EXPECT_EQ(gMem_UseProcessorNumbers(), 1);
        // Redundancy sets come from the service alone: one with it, none without.
        EXPECT_EQ(sets().size(), service);

        Board const& board = found.at(1);
        EXPECT_EQ(values(board, &Board::getNumber, &Board::getHostingBoard, &Board::getPackageType,
                         &Board::getAvailableMemory, &Board::getProcNumber, &Board::getConnectorLayout,
                         &Board::getSlotHealthState, &Board::getSlotOperationalStatus,
                         &Board::getSlotStatusDescriptions),
                  "2|0|9|6144|-|1|5|2|Memory board slot status: OK");
        // The service reports an unlocked board that can be removed when off. The SMBIOS path sets
        // neither field, so the object's initial values 1 and 0 show.
        EXPECT_EQ(values(board, &Board::getLocked, &Board::getRemovalConditions), service ? "3|3" : "1|0");
        EXPECT_EQ(condition(board), "5|2|Memory board status: OK");

        Module const& dimm = board._memoryModules.at(0);
        // The service and SMBIOS must agree on each of these fields. The speed of 1333 is also
        // delivered as the cycle time 1.
        EXPECT_EQ(values(dimm, &Module::getBankLabel, &Module::getMemoryType, &Module::getFormFactor,
                         &Module::getDataWidth, &Module::getTotalWidth, &Module::getManufacturer,
                         &Module::getSerialNumber, &Module::getRemovalConditions, &Module::getPositionInRow,
                         &Module::getInterleavePosition, &Module::getMaxMemSpeed, &Module::getSpeed,
                         &Module::getConfiguredSpeed, &Module::getProcNumber),
                  "SOCKET 2|24|8|64|72|Sample Memory|M2|3|1|2|1333|1|-|-");
        // Here SMBIOS knows more, while the SPD bytes in the next line come from the service only.
        EXPECT_EQ(values(dimm, &Module::getPartNumber), service ? "-" : "000002-001");
        EXPECT_THAT(values(dimm, &Module::getSpd), testing::EndsWith(service ? ",0,7,8" : "-"));
        EXPECT_EQ(values(board._memoryModules.at(1), &Module::getSpd), "-");
        EXPECT_EQ(condition(dimm), "5|2|Memory module status: OK");

        // An empty socket has a healthy slot but no status, label or form factor of its own, since
        // there is no module to speak of.
        Module const& empty = found.at(0)._memoryModules.at(1);
        EXPECT_EQ(values(empty, &Module::isPopulated, &Module::getBankLabel, &Module::getFormFactor,
                         &Module::getOperationalStatus, &Module::getSlotStatusDescriptions),
                  "0|-|-|-|Memory module slot status: OK");

        // With the service the address ends one unit of 1024 bytes before the total, without it
        // one megabyte before.
        expectMemory(10240 * MB, service ? 10240 * 1024 - 1 : 10239 * 1024);
        Memory const memory = memories().at(0);
        EXPECT_EQ(values(memory, &Memory::getPurpose, &Memory::getAccess, &Memory::getBlockSize,
                         &Memory::getStartingAddress, &Memory::getPrimordial, &Memory::getSequentialAccess,
                         &Memory::getVolatile),
                  "System Memory|3|1|0|1|0|1");
        EXPECT_EQ(condition(memory), "5|2|System memory status: OK");
    }
}

// Follows one bad DIMM of board 2 upwards: its module, its board and the host memory become
// degraded, while its neighbour and board 1 do not.
TEST_F(MemoryMRATest, ADegradedDimmReachesSocketBoardAndHostMemory) {
    load(oneEmptySocket, {{"/memory/dimms/1/1/inUse", false}});
    // Loading alone does not count as an update. After the report the flag is true once, because
    // asking for it resets it.
    EXPECT_FALSE(gIsMemoryUpdated());
    machine->set("/memory/dimms/2/1/degraded", true);
    resmem::reportError(*machine, *gResMemMRI);
    EXPECT_TRUE(gIsMemoryUpdated());
    EXPECT_FALSE(gIsMemoryUpdated());

    std::string const threshold = "Correctable error threshold for pre-failure warranty has been exceeded";
    EXPECT_EQ(condition(module(1, 0)),
              "10|3,5|Memory module status: Degraded,Memory module status: " + threshold);
    EXPECT_EQ(condition(module(1, 1)), "5|2|Memory module status: OK");
    // Memory that is present but not in use gets a second status, yet its health stays 5. That is
    // why board 1 is still OK further down.
    EXPECT_EQ(condition(module(0, 0)),
              "5|2,15|Memory module status: OK,Memory module status: Memory present but not in use");
    EXPECT_EQ(condition(boards().at(1)),
              "10|3,5|Memory board status: Degraded,Memory board status: " + threshold);
    EXPECT_EQ(condition(boards().at(0)), "5|2|Memory board status: OK");
    // The host memory takes over that something is degraded but not the reason, so it has one
    // status and one text.
    EXPECT_EQ(condition(memories().at(0)), "10|3|System memory status: Degraded");
}

// One call of the service fails from the start, and a DIMM is bad before anything is loaded. The
// boards and the full total must be there all the same, and the bad DIMM must show without an
// error being reported.
TEST_F(MemoryMRATest, ACallThatFailsAtTheStartHidesNoMemory) {
    load(oneEmptySocket, {{"/memory/calls/0x0209", "flag"}, {"/memory/dimms/2/1/failed", true}});
    EXPECT_EQ(condition(module(0, 0)), "5|2|Memory module status: OK");
    EXPECT_EQ(values(module(1, 0), &Module::getOperationalStatus), "3,5");
    EXPECT_EQ(condition(memories().at(0)), "10|3|System memory status: Degraded");
    expectMemory(10240 * MB, 10240 * 1024 - 1);
}

// Goes through the ways in which the service can number boards, processors and sockets.
TEST_F(MemoryMRATest, LayoutsOfTheService) {
    // Gives for each board whether it hosts, its lock, its removal conditions and its processor.
    // It reads the boards anew, so it describes the machine loaded last.
    auto const kinds = [&] {
        Texts result;
        for (Board const& board : boards()) {
            result.push_back(values(board, &Board::getHostingBoard, &Board::getLocked,
                                    &Board::getRemovalConditions, &Board::getProcNumber));
        }
        return result;
    };
    // Sockets on the system board form board 0: hosting, with removal conditions that do not
    // apply, and without a processor.
    load({dimmSockets({{0, 255}}, 2), {smbios::onSystemBoard}});
    EXPECT_THAT(outline(boards()), ElementsAre("7A....00=8192: 79..0100=4096 79..0200=4096"));
    EXPECT_THAT(kinds(), ElementsAre("1|2|2|-"));
    EXPECT_EQ(gMem_UseProcessorNumbers(), 0);

    // Only the second board's flags are changed. The first is unlocked and can be removed while on
    // (3 and 4), the second is locked and can be removed only when off (2 and 3).
    load({dimmSockets({{0, 1}, {0, 2}}, 1)}, {{"/memory/boards", {{"2", {{"flags", 6}}}}}});
    EXPECT_THAT(outline(boards()),
                ElementsAre("7A....01=4096: 79..0101=4096", "7A....02=4096: 79..0102=4096"));
    EXPECT_THAT(kinds(), ElementsAre("0|3|4|-", "0|2|3|-"));

    // With both a processor and a board given, the board keeps its own number and the processor's
    // is delivered besides, for its modules too.
    load({dimmSockets({{1, 1}, {2, 2}}, 1)});
    EXPECT_THAT(kinds(), ElementsAre("0|3|3|1", "0|3|3|2"));
    EXPECT_EQ(values(module(1, 0), &Module::getProcNumber), "2");
    // Processor 255 stands for none and must not be delivered as a number.
    load({dimmSockets({{255, 1}}, 1)});
    EXPECT_EQ(values(module(0, 0), &Module::getProcNumber), "-");

    // The sockets are counted on across the boards, so the second board begins with 3. Both its
    // populated and its empty socket must keep that count.
    load({.sockets = {{1, 255, 1}, {1, 255, 2}, {2, 255, 3}, {2, 255, 4, 0}}, .sensor = false});
    EXPECT_THAT(outline(boards()), ElementsAre("7A....01=8192: 79..0101=4096 79..0201=4096",
                                               "7A....02=4096: 79..0302=4096 79..0402=-"));
    EXPECT_EQ(gMem_UseProcessorNumbers(), 3);

    // What the service's tables have no place for is left out.
    load({dimmSockets({{0, 255}}, 33), {smbios::onSystemBoard}});
    EXPECT_EQ(boards().at(0)._memoryModules.size(), 32);
    EXPECT_EQ(boards().size(), 1);
    load({dimmSockets({{0, 9}, {0, 10}}, 5)});
    EXPECT_EQ(boards().size(), 1);
}

// Checks first how modes and states are put into words, then a set after an error on an integrated
// server.
TEST_F(MemoryMRATest, RedundancySet) {
    // The expected text has the order of the lambda modes: status, target, current, type, and the
    // name of a type that has none of its own.
    struct Case {
        int configured, current, state;
        char const* expected;
    };
    // The status is 2 for the states 0 and 1 and 3 for 2 and 3, but also 3 in the third case,
    // whose current mode differs from the configured one. Type 1 needs the name in the last field;
    // 3 and 4 leave it unset.
    Case const cases[] = {
        {1, 1, 0, "2|Advanced ECC|Advanced ECC|1|Advanced ECC"},
        {1, 1, 2, "3|Advanced ECC|Advanced ECC|1|Advanced ECC"},
        {3, 1, 1, "3|Unknown|Advanced ECC|1|Advanced ECC"},
        {2, 2, 1, "2|Online Spare|Online Spare|4|-"},
        {7, 2, 3, "3|Mirrored|Online Spare|4|-"},
        {7, 7, 1, "2|Mirrored|Mirrored|3|-"},
        {9, 9, 0, "2|Lockstep|Lockstep|1|Lockstep"},
        {9, 9, 2, "3|Lockstep|Lockstep|1|Lockstep"},
    };
    auto const modes = [&] {
        return values(sets().at(0), &Set::getRedundancyStatus, &Set::getTargetConfiguration,
                      &Set::getCurrentConfiguration, &Set::getTypeOfSet, &Set::getOtherTypeOfSet);
    };
    Server server{dimmSockets({{1, 255}}, 2)};
    for (Case const& c : cases) {
        load(server, {{"/memory/configuredMode", c.configured},
                      {"/memory/currentMode", c.current},
                      {"/memory/state", c.state}});
        EXPECT_EQ(modes(), c.expected);
    }

    // From here on the server is an integrated one, for which the target configuration is expected
    // to be unset even though the current one is known.
    server.integrated = true;
    load(server, {{"/bmc/variables/TDHIVXR", {0, 0, 0x10, 0, 0xFF, 0, 0x90, 0}},
                  {"/memory/dimms/1/2/redundant", true}});
    // Both changes are made before the error is reported, so that what is read afterwards has to
    // show them.
    machine->set("/memory/state", 2);
    machine->set("/memory/dimms/1/1/failed", true);
    resmem::reportError(*machine, *gResMemMRI);
    EXPECT_EQ(modes(), "3|-|Mirrored|3|-");
    // One of the two 4096 MB DIMMs is redundant. The total stays 8192, and 6144 of it is
    // available.
    EXPECT_EQ(values(sets().at(0), &Set::getOperatingSpeed, &Set::getAvailableMemory, &Set::getTotalMemory,
                     &Set::getConfigurationsAvailable),
              "1333|6144|8192|Advanced ECC,Online Spare,Mirrored,Lockstep");
    // The argument counts differently from the service's modes above: 2 is "RAID" here but "Online
    // Spare" there. An unlisted number gives "Unknown".
    EXPECT_EQ(GetAMPModeStringFromTOS(2), "RAID");
    EXPECT_EQ(GetAMPModeStringFromTOS(5), "Unknown");
}

// Loading a second time has to replace the loaded MRI, and unloading must be harmless when nothing
// is loaded.
TEST_F(MemoryMRATest, LoadingAndUnloading) {
    load(oneEmptySocket);
    log.clear();
    ASSERT_EQ(memoryMRA_LoadMRI(), 0);
    Texts const lines = log.texts();
    // The old object must be gone before the new one is made. If the line about unloading were
    // missing, find would give the end and the comparison would fail.
    EXPECT_LT(std::ranges::find(lines, "dxtor() unloading Memory MRI complete"),
              std::ranges::find(lines, "ResMemory MRI: cxtor()"));
    // An error must still be handled after the change, now by the new object.
    resmem::reportError(*machine, *gResMemMRI);

    memoryMRA_UnloadMRI();
    // The second call finds nothing loaded and has to put up with it.
    memoryMRA_UnloadMRI();
    EXPECT_FALSE(gIsMemoryUpdated());
    // Without an MRI the adapters deliver empty lists instead of failing.
    EXPECT_TRUE(boards().empty() && sets().empty() && memories().empty());
}

// Boards of unequal size whose DIMMs are mixed in the table must still be listed once each, with
// the right sums.
TEST_F(MemoryMRATest, BoardsOfDifferentSizesFromSmBios) {
    Server server = withoutService({dimmSockets({{0, 2}}, 6)});
    // Puts the sockets of board 1 between the third and the fourth of board 2, so that a list
    // which compared only neighbours would show board 2 twice.
    server.sockets.insert(server.sockets.begin() + 3, {{0, 1, 1, 65536}, {0, 1, 2, 1024}, {0, 1, 3, 0}});
    // Board 2 comes first because its first DIMM does. The sums are 6 * 4096 = 24576 and 65536 +
    // 1024 = 66560.
    Texts const expected = {
        "7A....02=24576: 79..0102=4096 79..0202=4096 79..0302=4096 79..0402=4096 79..0502=4096 79..0602=4096",
        "7A....01=66560: 79..0101=65536 79..0201=1024 79..0301=-"};
    // Additions that must not change the boards: nothing, then a device and an array that are no
    // system memory, then two more locations than there are devices.
    smbios::Table const extras[] = {
        {},
        {smbios::memoryDevice({0, 0, 0, 8, 2}, 99, "FLASH"), smbios::memoryArray(2).byte(5, 5)},
        {smbios::dimmLocation(1, 1), smbios::dimmLocation(1, 2)}};
    for (smbios::Table const& extra : extras) {
        smbios::Table table = server.table();
        table.insert(table.end(), extra.begin(), extra.end());
        load(server, {{"/machine", "i686-x"}}, table);
        EXPECT_EQ(outline(boards()), expected);
        EXPECT_EQ(gMem_UseProcessorNumbers(), 0);
        // 24576 + 66560 = 91136 MB, ending one megabyte before that.
        expectMemory(91136 * MB, 91135 * 1024);
    }
    // The log holds only the last round: 9 locations and 2 extra ones, divided by 2 boards, give
    // 5.
    EXPECT_THAT(log.texts(),
                Contains("Return from getMemBoardAndDimmCount:  numProcOrBoards 2, numDimmsPerBoard 5"));
}

// Without location records the numbers have to come from the locators.
TEST_F(MemoryMRATest, DevicesOnX86WithoutLocations) {
    auto const device = [](size_t index, char const* locator) {
        return smbios::memoryDevice({}, index, locator);
    };
    // The numbers are offsets into the SMBIOS structure: 12 the size, 14 the form factor, 17 the
    // bank, 18 the type, 19 its details and 21 the speed. Form factor 2 is no DIMM, so that socket
    // counts as empty.
    load({}, json::object(),
         smbios::Table{smbios::memoryArray(1), device(0, "PROC 2 DIMM 3").text(17, "A").word(21, 400),
                       device(1, "PROC 2 DIMM 4").byte(14, 2), device(2, "Processor 1 Socket 15"),
                       device(3, "CPU 1 SLOT 1").word(12, 0x8200).word(21, 0).byte(18, 1).word(19, 0x80)});
    // "Processor 1 Socket 15" is longer than what is read of a locator, so its DIMM ends up as
    // socket 0 of board 0. The boards stand in the order of their first device.
    EXPECT_THAT(outline(boards()),
                ElementsAre("7A....02=4096: 79..0302=4096 79..0402=-", "7A....00=4096: 79..0000=4096",
                            "7A....01=33280: 79..0101=33280"));
    EXPECT_EQ(gMem_UseProcessorNumbers(), 1);
    // The bank follows the locator after a blank, and the speed 400 is delivered as 2.
    EXPECT_EQ(values(module(0, 0), &Module::getBankLabel, &Module::getSpeed), "PROC 2 DIMM 3 A|2");
    // On this path type 1 stays as it is; the reading as DDR3 belongs to the other SMBIOS path. A
    // speed of 0 stays 0.
    EXPECT_EQ(values(module(2, 0), &Module::getMemoryType, &Module::getSpeed), "1|0");
    EXPECT_EQ(values(boards().at(1), &Board::getHostingBoard), "1");
    expectMemory(3 * 4096 * MB + 512 * 1024, (3 * 4096 + 0x8200 - 1) * 1024);
}

// A readable table without memory differs from an unreadable one: the first still gives a record
// of host memory with zeros, the second gives no record.
TEST_F(MemoryMRATest, TablesWithoutMemory) {
    for (smbios::Table const& table : {smbios::Table{}, smbios::Table{smbios::vxrService()}}) {
        load({}, json::object(), table);
        EXPECT_TRUE(boards().empty() && sets().empty());
        expectMemory(0, 0);
    }
    // An empty file cannot be read as a table. The MRI is loaded directly here, because the
    // fixture's load would insist on success.
    machine->writeFile(smbios::devicePath, "");
    memoryMRA_LoadMRI();
    EXPECT_TRUE(boards().empty() && memories().empty());
    EXPECT_THAT(log.texts(), Contains("Error in reading SMBIOS info"));
}

/// A machine whose boards come from SMBIOS and the BMC.
class Ia64Test : public MemoryMRATest {
  protected:
    // Hides the fixture's load and adds the machine type and the BMC. emplace does not replace an
    // entry that is there, so a test can bring its own manufacturer.
    void load(smbios::Table const& table, json bmc = json::object()) {
        bmc.emplace("manufacturerId", makerManufacturerId);
        MemoryMRATest::load({}, {{"/machine", "ia64"}, {"/bmc", bmc}}, table);
    }
    // A table with location records, so the boards do not depend on the text of the locators.
    static smbios::Table located(std::vector<smbios::DimmSocket> const& sockets) {
        return smbios::memoryLayout(sockets, {smbios::onMemoryBoard});
    }
    // A table without location records, where only the locators tell the place. The devices come
    // in the third array, so a locator without a board's number gets board 2; the first device is
    // table[3].
    static smbios::Table named(Texts const& locators, std::string const& bank = "B") {
        smbios::Table table{smbios::memoryArray(9).byte(5, 5), smbios::memoryArray(8),
                            smbios::memoryArray(1)};
        for (std::string const& locator : locators) {
            table.push_back(smbios::memoryDevice({}, table.size(), locator).text(17, bank));
        }
        return table;
    }

    // A DIMM's FRU of 2048 MB unless the test gives other values, which emplace leaves alone. The
    // size differs from the 4096 MB of SMBIOS, so a total shows which source it came from.
    static json dimmFru(int board, int socket, json fru = json::object(), int blade = 255) {
        fru.emplace("spdFormat", 2);
        fru.emplace("memoryBytes", 2048 * MB);
        return {{"type", 17},
                {"name", "DIMM " + std::to_string(socket)},
                {"entity", {0x20, socket}},
                {"physloc", {0x74, 255, socket, board, blade}},
                {"fru", fru}};
    }
    // 256 zero bytes with the given parts copied over them. A part given as a literal ends at its
    // first null byte, so zeros are had by leaving them out.
    static json spd(std::map<size_t, std::string> const& parts, int format = 2) {
        std::vector<uint8_t> bytes(256);
        for (auto const& [offset, part] : parts) {
            std::ranges::copy(part, bytes.data() + offset);
        }
        return {{"spd", bytes}, {"spdFormat", format}};
    }
    Texts warnings() const { return log.texts(Logger::Level::Warn); }
    Texts errors() const { return log.texts(Logger::Level::Error); }
};

// Each form of locator, with the location and the numbers it must lead to.
TEST_F(Ia64Test, LocatorForms) {
    // The last text is hosting board, processor and socket number. Slot 12B is 299, stored as 12
    // and B; the cell's DIMM 0C in bank B is 203, or CB. Only the blade's form delivers a
    // processor. The last locator fits no form, and its DIMM is still listed, but nowhere.
    std::tuple<char const*, char const*, char const*> const cases[] = {
        {"DIMM 0A", "7A....02=4096: 79..0A02=4096", "0|-|10"},
        {"Board 3, DIMM 05", "7A....03=4096: 79..0503=4096", "0|-|5"},
        {"BOARD 0, DIMM 1B", "7A....00=4096: 79..1B00=4096", "1|-|27"},
        {"CPU 1, Riser 2, Slot 01A", "7A....02=4096: 790A0102=4096", "0|-|26"},
        {"Riser 3, CPU 1,Slot 12B", "7A....03=4096: 790B1203=4096", "0|-|299"},
        {"Blade 4, CPU 2, Slot 012", "7A......04=4096: 7902010204=4096", "1|2|18"},
        {"Cell 1 Dimm 0C", "7A......01=4096: 79..CB..01=4096", "1|-|203"},
        {"Socket 1", "nowhere=4096: nowhere=4096", "1|-|-"},
    };
    for (auto const& [locator, line, numbers] : cases) {
        load(named({locator}));
        auto const found = boards();
        ASSERT_THAT(outline(found), ElementsAre(line));
        Module const& dimm = found[0]._memoryModules[0];
        EXPECT_EQ(values(found[0], &Board::getHostingBoard) + '|' +
                      values(dimm, &Module::getProcNumber, &Module::getSocketNumber),
                  numbers);
        // On this path the bank follows the locator directly, without a blank.
        EXPECT_EQ(values(dimm, &Module::getBankLabel, &Module::getSpeed), std::string(locator) + "B|0");
    }
    // Each load clears the log, so this sees only the last case, whose locator is the unreadable
    // one.
    EXPECT_THAT(warnings(), ElementsAre("Error in parsing SMBIOS Memory Module Locator: Socket 1"));
    // The locator fits here, but its bank is no hexadecimal number, and a cell's socket cannot be
    // numbered without it.
    load(named({"Cell 1 Dimm 0C"}, "x"));
    // The locators are parsed while the boards are read, so without this call there would be no
    // warning.
    boards();
    EXPECT_THAT(warnings(), ElementsAre("Error in parsing SMBIOS Memory Module Locator: Cell 1 Dimm 0C"));

    smbios::Table table =
        named({"Board 1, DIMM 01", "Board 2, DIMM 01", "Board 1, DIMM 02", "Board 1, DIMM 03"});
    // Type 1 with the synchronous bit has to become DDR3, which is 24, and 400 a cycle time of 2.
    // The next line's size of 7FFF refers to the larger field at offset 28, and the size 0 after
    // that makes an empty socket.
    table[3].byte(18, 1).word(19, 0x80).word(21, 400);
    table[4].word(12, 0x7FFF).dword(28, 65536);
    table[6].word(12, 0);
    load(table);
    // Board 1 is listed again after board 2, since only neighbouring devices are joined. The third
    // entry carries the array's sum: 4096 + 65536 + 4096 + 0 = 73728.
    EXPECT_THAT(outline(boards()), ElementsAre("7A....01=-: 79..0101=4096", "7A....02=-: 79..0102=65536",
                                               "7A....01=73728: 79..0201=4096 79..0301=-"));
    EXPECT_EQ(values(module(0, 0), &Module::getMemoryType, &Module::getSpeed), "24|2");
    EXPECT_EQ(values(module(2, 1), &Module::getBankLabel), "Board 1, DIMM 03B");

    // A locator without a board's number takes the index, which has moved on with the second board.
    table = named({"Board 5, DIMM 01", "Board 6, DIMM 01", "DIMM 02"});
    // Without the first two arrays the index starts at 0, so the 1 expected below can only come
    // from the change of boards.
    table.erase(table.begin(), table.begin() + 2);
    load(table);
    EXPECT_EQ(place(module(2, 0)), "79..0201");
}

// SMBIOS gives two boards of three DIMMs; the FRUs correct, fail to correct, or add to them.
TEST_F(Ia64Test, FrusCompleteTheBoardsOfSmBios) {
    // Has a part number, but its result says that the inventory could be read only in part.
    json partly = spd({{73, "PART"}});
    partly["result"] = 0x601;
    // The four FRUs are one in order, one that cannot be read, the partly readable one, and one
    // for a socket that SMBIOS does not have.
    load(
        located(dimmSockets({{0, 1}, {0, 2}}, 3)),
        {{"records",
          {dimmFru(1, 1, spd({{2, "\x08"}, {6, "@"}, {73, "ABCDEFGHIJKLMNOPQRS"}, {95, "\x78\x56\x34\x12"}})),
           dimmFru(1, 2, {{"result", -5}}), dimmFru(2, 1, partly), dimmFru(2, 4)}}});
    auto const found = boards();
    // The unmatched FRU adds a fourth socket to board 2, but without a capacity.
    EXPECT_THAT(outline(found),
                ElementsAre("7A....01=-: 79..0101=4096 79..0201=4096 79..0301=4096",
                            "7A....02=4096: 79..0102=4096 79..0202=4096 79..0302=4096 79..0402=-"));
    auto const identity = [&](size_t board, size_t socket) {
        return values(found.at(board)._memoryModules.at(socket), &Module::getPartNumber,
                      &Module::getSerialNumber, &Module::getMemoryType, &Module::getTotalWidth,
                      &Module::getBankLabel);
    };
    // The part number has 19 letters and is cut after 18. The serial number's bytes are taken from
    // the last to the first and filled up with zeros to ten digits.
    EXPECT_EQ(identity(0, 0), "ABCDEFGHIJKLMNOPQR|0012345678|21|72|SOCKET 0");
    // The FRU could not be read, so what SMBIOS said stays.
    EXPECT_EQ(identity(0, 1), "000002-001|M1|24|72|SOCKET 1");
    // From the partly readable FRU the part number is taken, but not the serial number.
    EXPECT_EQ(identity(1, 0), "PART|M3|24|72|SOCKET 3");
    EXPECT_THAT(errors(),
                ElementsAre("Attempting to parse FRU DIMM 1 despite error (Inventory partly readable). "
                            "Memory module info may be incorrect"));
    EXPECT_THAT(warnings(),
                ElementsAre("Found DIMM FRU at DIMM 4, Board 2 which did not match any of the 3 DIMMs "
                            "SMBIOS reported."));
    EXPECT_THAT(log.texts(), IsSupersetOf({"built from SMBIOS and FRUs",
                                           "Not overwriting SMBIOS SerialNumber with dodgy FRU data",
                                           "SMBIOS reported 4 sockets per board, but FRUs verified 2."}));
    // The total follows the FRUs: two of 2048 MB, not six DIMMs of 4096.
    expectMemory(4096 * MB, 4096 * 1024);
}

// With an empty SMBIOS file the boards are built from the FRUs alone.
TEST_F(Ia64Test, ListFromFrusAlone) {
    json const riser = R"({"type": 17, "name": "Riser", "entity": [8, 1], "physloc": [114, 255, 255, 1],
                           "fru": {}})"_json;
    load({}, {{"records",
               {riser, dimmFru(1, 1, spd({{6, "H"}})), dimmFru(255, 1, {{"memoryBytes", 4096 * MB}}),
                dimmFru(255, 2, {{"spdFormat", 1}})}}});
    // Written only after load, which needs a readable table to succeed.
    machine->writeFile(smbios::devicePath, "");
    auto const found = boards();
    // A DIMM without a board's number belongs to a board without one, which is the hosting board.
    // The FRU of format 1 leaves its socket empty.
    EXPECT_THAT(outline(found), ElementsAre("7A....01=-: 79..0101=2048", "7A=4096: 79..01=4096 79..02=-"));
    EXPECT_EQ(values(found.at(0), &Board::getHostingBoard) + values(found.at(1), &Board::getHostingBoard),
              "01");
    EXPECT_EQ(values(found[0]._memoryModules.at(0), &Module::getTotalWidth, &Module::getBankLabel),
              "72|DIMM 1");
    EXPECT_THAT(
        warnings(),
        IsSupersetOf(
            {"Unable to read (Riser) Memory Riser FRU product name to determine number of DIMM sockets.",
             "FRUs reported additional memory board (Board 1). SMBIOS only reported 0 memory board(s)",
             "Found new Memory Board FRU at Board Slot which did not match any of the 1 SMBIOS reported "
             "memory board(s)"}));
    // 2048 + 4096; the FRU of the unexpected format does not count, as the error below says.
    expectMemory(6144 * MB, 6144 * 1024);
    EXPECT_THAT(errors(),
                Contains("FRU [DIMM 2]: unexpected memory FRU type 1. Total Memory size may be incorrect."));
}

// One FRU for each case, read as type, speed, maximum speed, part number and serial number.
TEST_F(Ia64Test, SpdDecoding) {
    // Format 3 has its part and serial numbers at other offsets than format 2, and both end in a
    // line break. Format 4 delivers nothing, though format 2 would find a type and a part number
    // in the same bytes.
    std::pair<json, char const*> const cases[] = {
        {spd({{2, "\x07"}, {9, "\x3D"}}), "20|4|266|-|-"},
        {spd({{2, "\x0B"}, {9, "\x50"}}), "24|5|200|-|-"},
        {spd({{2, "\x28"}, {9, "\x25"}}), "-|3|400|-|-"},
        {spd({{9, "\x3E"}}), "-|4|333|-|-"},
        {spd({{9, "\x0F"}}), "-|0|0|-|-"},
        {spd({}), "-|0|0|-|-"},
        {spd({{9, "\x50"}, {122, "\x01\x02"}, {128, "DDR3 PART"}}, 3), "24|-|-|DDR3 PART\n|0000000201\n"},
        {spd({{2, "\x08"}, {73, "PART"}}, 4), "-|-|-|-|-"},
    };
    for (auto const& [fru, expected] : cases) {
        load({}, {{"records", {dimmFru(1, 1, fru)}}});
        EXPECT_EQ(values(module(0, 0), &Module::getMemoryType, &Module::getSpeed, &Module::getMaxMemSpeed,
                         &Module::getPartNumber, &Module::getSerialNumber),
                  expected);
    }
}

// The same two FRUs on a blade, on a machine that is none, and on a product without board numbers.
TEST_F(Ia64Test, BladesAndPlatformsWithoutBoardNumbers) {
    smbios::Table const table = located(dimmSockets({{0, 1}, {0, 2}}, 1));
    json const records = {dimmFru(1, 1, json::object(), 3), dimmFru(2, 1, json::object(), 3)};
    load(table, {{"blade", true}, {"records", records}, {"productId", productKX420t}, {"manufacturerId", 7}});
    // The blade's number is added to the SMBIOS locations, so the FRUs match them and no warning
    // appears.
    EXPECT_THAT(outline(boards()),
                ElementsAre("7A....0103=-: 79..010103=4096", "7A....0203=2048: 79..010203=4096"));
    EXPECT_THAT(warnings(), IsEmpty());
    // The product alone does not set the flag; the manufacturer has to fit too, as it does in the
    // next load.
    EXPECT_EQ(gIs_KX410t_KX420t, 0);

    load(table, {{"records", records}, {"productId", productKX420t}});
    // Without a blade the locations of SMBIOS and of the FRUs differ, so both pairs are listed.
    EXPECT_EQ(boards().size(), 4);
    EXPECT_EQ(gIs_KX410t_KX420t, 1);

    load({}, {{"records", records}, {"productId", productWithoutBoardNumbers}});
    // Both DIMMs go to one board with 2 * 2048 MB, but their own locations keep the board's byte.
    EXPECT_THAT(outline(boards()), ElementsAre("7A......03=4096: 79..010103=2048 79..010203=2048"));
}

// Only cells of the machine's own partition may appear. The first belongs to another one, and the
// third cannot be read, which must pass without an error in the log. 194 is 2 with the two highest
// bits set and counts as partition 2.
TEST_F(Ia64Test, CellsOfThisPartition) {
    json bmc = R"({"partition": 2, "propertyId": 9, "cells": [
        {"partition": 1, "physloc": [0, 255, 255, 255, 0], "dimms": [[1, 10, 0, 0]]},
        {"partition": 2, "physloc": [0, 255, 255, 255, 1, 255, 255, 5], "dimms": [[203, 10, 0, 0], [2, 9, 0, 255]]},
        {"partition": 2, "error": -5},
        {"partition": 194, "physloc": [0, 255, 255, 255, 3, 255, 255, 5],
         "dimms": [[10, 11, 0, 0], [11, 11, 3, 0], [12, 31, 0, 0], [13, 200, 0, 0]]}]})"_json;
    bmc["productId"] = productCellular2;
    load(named({"Cell 1 Dimm 0C"}), bmc);
    // A DIMM's second number is the power of two of its size in MB: 10 gives 1024 and 11 gives
    // 2048. The 31 and the 200 lead to no capacity, nor does the DIMM whose third number is 3.
    // DIMM 203 is the one SMBIOS calls 0C in bank B.
    Texts const expected = {"7A......01....05=1024: 79..CB..01....05=1024",
                            "7A......03....05=2048: 79..0A..03....05=2048 79..0B..03....05=- "
                            "79..0C..03....05=- 79..0D..03....05=-"};
    EXPECT_EQ(outline(boards()), expected);
    EXPECT_EQ(values(module(1, 0), &Module::getBankLabel, &Module::getMemoryType, &Module::getManufacturer),
              "Cell 3: DIMM 0A|21|Orvane");
    expectMemory(3072 * MB, 3072 * 1024);
    EXPECT_THAT(errors(), IsEmpty());

    // The failing property is logged, but the boards stay the same.
    machine->set("/bmc/propertyError", -5);
    EXPECT_EQ(outline(boards()), expected);
    EXPECT_THAT(errors(), ElementsAre("Can't get Group A: Input/output error"));

    // A FRU of 2048 MB is added to the cells' 3072, and the warning says that the sum may be
    // wrong.
    machine->set("/bmc/records", {dimmFru(1, 1)});
    expectMemory(5120 * MB, 5120 * 1024);
    EXPECT_THAT(warnings(),
                Contains("DIMM FRU[DIMM 1] found on cellular platform OSMemoryMRA may be incorrect"));
}

// First the BMC itself fails, then it works but has no FRUs. Both times the memory known from
// SMBIOS must remain; only the ending address differs.
TEST_F(Ia64Test, WhatSmBiosGaveStaysWithoutABmcOrItsFrus) {
    smbios::Table const table = located(dimmSockets({{0, 255}}, 2));
    load(table, {{"error", -5}});
    EXPECT_THAT(outline(boards()), ElementsAre("7A....00=8192: 79..0100=4096 79..0200=4096"));
    EXPECT_THAT(errors(), ElementsAre("Can't initialize BMC.\\tTry /etc/init.d/nuvaroot reconfigure"));
    expectMemory(8192 * MB, 8191 * 1024);
    load(table);
    expectMemory(8192 * MB, 8192 * 1024);
}

// An adapter that lives on keeps the connection open for those that come and go meanwhile.
TEST_F(Ia64Test, AdaptersShareOneConnection) {
    load({});
    // The counters run on through all tests and loads, so only differences to this value mean
    // anything.
    uint32_t const before = brivo::opened;
    {
        MemoryOsMemoryMRA const memory(logger);
        boards();
        sets();
        boards();
        EXPECT_EQ(brivo::opened, before + 1);
        EXPECT_EQ(brivo::closed, before);
    }
    // The connection is closed once the last adapter is gone, not with each of the short-lived
    // ones.
    EXPECT_EQ(brivo::closed, before + 1);
}

// A board with some fields set and others left null, one populated socket and one empty, for the
// tests of copying and of the dump.
Board fullBoard() {
    Board board;
    board.setNumber(7);
    board.setHostingBoard(false);
    board.setTotalMemory(-1);
    board.setProcNumber(2);
    board.setOperationalStatus({3, 5});
    board.setStatusDescriptions({"a", "b"});
    Module& dimm = *board._addMemoryModule({.location = {{0x79, 255, 1, 7, 255, 255, 255, 255}},
                                            .bankLabel = "A",
                                            .capacity = uint64_t{1} << 33,
                                            .memoryType = 24,
                                            .formFactor = 8,
                                            .totalWidth = 72,
                                            .serialNumber = "S"});
    dimm.setSpd({1, 200});
    // Does not fit a signed 32-bit number; the dump shows it as -1.
    dimm.setSpeed(0xFFFFFFFF);
    // Has a memory type but no capacity, so it counts as an empty socket and the type is not kept.
    board._addMemoryModule({.location = BMC_physloc_NULL, .memoryType = 24});
    return board;
}

// A null field must replace a value on assignment; otherwise a reused object would mix two
// records.
TEST(MemoryDataTest, AssignmentCopiesWhatIsNullToo) {
    Board board = fullBoard();
    Module dimm = board._memoryModules[0];
    Board const bare;
    // The sockets go as well, and their number is then 0, not null.
    board = bare;
    EXPECT_EQ(values(board, &Board::getNumber, &Board::getTotalMemory, &Board::getOperationalStatus,
                     &Board::getNumberOfSockets),
              "-|-|-|0");
    dimm = fullBoard()._memoryModules[1];
    EXPECT_EQ(values(dimm, &Module::getCapacity, &Module::getSpd, &Module::getMemoryType), "-|-|-");

    std::string label = "mine";
    std::vector<uint8_t> spd = {9};
    // Each of the three getters reports that it has nothing, and the next lines check that it left
    // the caller's variable alone. addToMemory depends on that.
    EXPECT_EQ(dimm.getBankLabel(label) + dimm.getPhysLoc(label) + dimm.getSpd(spd), 3);
    EXPECT_EQ(label, "mine");
    EXPECT_THAT(spd, ElementsAre(9));
}

TEST(MemoryDataTest, TheLoggerStaysWithItsObject) {
    LogCapture const log;
    Logger logger("test");
    Board board(logger);
    // The assigned object was made without a logger. The sources of the lines logged afterwards
    // tell whose logger was used.
    board = Board();
    Board copy = board;
    board._physlocAddBladeOrCabInfo(true, 1);
    copy._physlocAddBladeOrCabInfo(true, 1);
    Texts sources;
    for (auto const& line : log.lines()) {
        sources.push_back(line.source);
    }
    EXPECT_THAT(sources,
                ElementsAre("test:MemoryMRAMemBoardSlotObject", "test:MemoryMRAMemBoardSlotObject", ""));
}

// Numbers and locations are two views of the same bytes: setting one must show in the other.
TEST(MemoryDataTest, NumbersInLocations) {
    Board board;
    // 255 marks an unset byte, so it cannot be a number.
    board.setNumber(255);
    EXPECT_EQ(place(board), "nowhere");
    Module dimm;
    // Only the low byte fits into the location, so 0x104 becomes 4. The slot's number is separate
    // and stays unset until it is given.
    dimm.setSocketNumber(0x104);
    EXPECT_EQ(place(dimm) + values(dimm, &Module::getSlotNumber), "7A..04-");
    dimm.setSlotNumber(5);
    EXPECT_EQ(values(dimm, &Module::getSocketNumber, &Module::getSlotNumber), "4|5");

    physloc_t const location = {{0x3A, 3, 2, 0, 30, 255, 255, 255}};
    board.setSlotPhysLoc(location);
    dimm.setSlotPhysLoc(location);
    // The socket's number joins the two bytes again: 2 * 16 + 3 = 35.
    EXPECT_EQ(values(dimm, &Module::getSocketNumber, &Module::getSlotNumber), "35|44");
    EXPECT_EQ(values(board, &Board::getNumber), "300");
    physloc_t own{};
    board.getPhysLoc(own);
    // The board's own location differs from that of its slot in the first byte only.
    EXPECT_THAT(own.byte, ElementsAre(0x32, 3, 2, 0, 30, 255, 255, 255));
    std::string position;
    dimm.getPhysLoc(position);
    EXPECT_EQ(position, "34.03.02.00.1E.FF.FF.FF");
}

// Shows that null fields are left out of the dump while a false or a zero is printed, and that
// modules are indented under their board. The empty socket ends with a line saying so, without the
// fields of a module.
TEST(MemoryDataTest, Dump) {
    testing::internal::CaptureStdout();
    fullBoard().logData();
    EXPECT_EQ(testing::internal::GetCapturedStdout(),
              "BoardSlot =================\n"
              "  Hosting Board     : 0\n"
              "  Slot Physloc      : Board Slot 7\n"
              "  CPU Number        : 2\n"
              "  NumberOfSockets   : 2\n"
              "  Total Memory      : -1\n"
              "  OperationalStatus : 3 5 \n"
              "  StatusDescriptions: a b \n"
              "\tMemorySlot =================\n"
              "\tBank Label        : A\n"
              "\tSlot Physloc      : DIMM Socket 1, Board 7\n"
              "\tConnectorLayout   : 1\n"
              "\tCapacity          : 8589934592\n"
              "\tFormFactor        : 8\n"
              "\tHealthState       : 5\n"
              "\tMemoryType        : 24\n"
              "\tOperationalStatus : 2 \n"
              "\tStatusDescriptions: Memory module status: OK \n"
              "\tRemoval Conditions: 3\n"
              "\tSerialNumber      : S\n"
              "\tSpeed             : -1\n"
              "\tTotalWidth        : 72\n"
              "\tSPD               : 1 200 \n"
              "\tMemorySlot =================\n"
              "\tConnectorLayout   : 1\n"
              "\t No DIMM installed\n");
}

}  // namespace
