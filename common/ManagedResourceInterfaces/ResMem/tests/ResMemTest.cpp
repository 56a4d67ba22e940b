/*
 * Runs the memory event service against a simulated machine and checks the records it hands out. A
 * test describes a server, from which the fixture makes the machine with its SMBIOS table, ROM
 * answers and sensor; it then starts the service and waits for one poll. After that the test
 * changes the machine by JSON pointer, forces another poll and reads the records through
 * MemoryGeneric. Such changes have to be made before the poll that should see them. The expected
 * numbers are the raw codes of the records, so a changed enumeration shows up here as well.
 */
#include <gmock/gmock.h>

#include <filesystem>
#include <thread>

#include "Brivo/Connections.h"
#include "Logger/LogCapture.h"
#include "MPMRI/MPIFMRI.h"
#include "Machine/Host.h"
#include "ManagedResourceInterfaces/ResMem/testing/MemoryMachine.h"

using nlohmann::json;
using resmem::Server;
using smbios::dimmSockets;
using smbios::onMemoryBoard;
using smbios::onSystemBoard;
using testing::Each;
using testing::ElementsAre;
using testing::FieldsAre;
using testing::IsSupersetOf;

namespace {

using Numbers = std::vector<uint32_t>;

// Two sockets for each of processors 1 and 2, where 255 says that there is no board. With the
// usual 4096 MB per DIMM that makes 16384 in all, the total many tests expect.
Server const twoProcessors{dimmSockets({{1, 255}, {2, 255}}, 2)};
// One socket on each of boards 1 to 4. Without a sensor the service has no error count to watch,
// so the tests that use this server drive it by queued events.
Server const fourBoards{.sockets = dimmSockets({{0, 1}, {0, 2}, {0, 3}, {0, 4}}, 1), .sensor = false};

// The server comes by value, so the shared constants stay as they are. By default the driver is
// taken away, which leaves the integrated VXR as the one way to the ROM.
Server integrated(Server server, bool driver = false) {
    server.integrated = true;
    server.driver = driver;
    return server;
}

class ResMemTest : public testing::Test {
  protected:
    ~ResMemTest() override {
        // The service has to be gone before the handles are compared, because it closes its own as
        // it ends.
        service.reset();
        EXPECT_EQ(brivo::opened, brivo::closed);
    }

    void prepare(Server const& server, json const& values = json::object()) {
        // The old service goes before its machine is replaced and before the log is cleared, so
        // its parting lines don't count for the next run.
        service.reset();
        log.clear();
        machine = server.make(values);
    }
    /// The clock runs fast while the SPD bytes are read. After that no poll comes but those of the test.
    void start() {
        sim::host::setPace(std::chrono::microseconds(100));
        service = std::make_unique<ResMemory>(logger);
        sim::host::setPace(std::chrono::seconds(3));
        // Without the service no thread is waiting, and pollNow would sit out its time and fail.
        if (service->serviceAvailable) {
            poll();
        }
    }
    void start(Server const& server, json const& values = json::object()) {
        prepare(server, values);
        start();
    }

    void poll() { resmem::pollNow(*service); }
    void reportError() { resmem::reportError(*machine, *service); }
    // The events take the place of what is still queued, and the poll has finished when this
    // returns.
    void queue(json const& events) {
        machine->set("/memory/events", events);
        poll();
    }

    template <typename Record, typename... Keys>
    Record get(Keys... keys) {
        Record record;
        EXPECT_EQ(service->MemoryGeneric(record, keys...), 1);
        return record;
    }
    // A refusal is the return value 0. The record isn't looked at, so a test that cares what a
    // refused call leaves in it has to call MemoryGeneric itself.
    template <typename Record, typename... Keys>
    bool refuses(Keys... keys) {
        Record record;
        return service->MemoryGeneric(record, keys...) == 0;
    }
    _RESMEM_STATUS status() { return get<_RESMEM_STATUS>(); }
    _RESMEM_CONFIG config() { return get<_RESMEM_CONFIG>(); }
    _RESMEM_DIMM_CONFIG dimm(int board, int number) { return get<_RESMEM_DIMM_CONFIG>(board, number); }
    uint32_t dimmStatus(int board, int number) { return get<_RESMEM_DIMM_STATUS>(board, number).dimmStatus; }
    // Both ends are included, so boardStatuses(1, 4) gives four numbers.
    Numbers boardStatuses(int first, int last) {
        Numbers statuses;
        for (int board = first; board <= last; ++board) {
            statuses.push_back(get<_RESMEM_CART_STATUS>(board).boardStatus);
        }
        return statuses;
    }
    // The text must match a whole log line. The count also serves as a yes or no where a line is
    // expected at most once.
    size_t logged(std::string const& text) const { return std::ranges::count(log.texts(), text); }

    LogCapture log;
    Logger logger{"test"};
    std::shared_ptr<sim::Machine> machine;
    std::unique_ptr<ResMemory> service;
};

// The one test that loads its machine from files instead of building it from a Server.
TEST_F(ResMemTest, SampleMachine) {
    machine = sim::Machine::load(SUITE_MACHINES "/sample");
    start();
    EXPECT_TRUE(service->serviceAvailable && service->vxrAvailable && service->smbiosRead);
    EXPECT_FALSE(service->integratedVxr);
    // The fields are the subsystem status, the speed and the available, redundant and total
    // memory. Sixteen DIMMs of 4096 MB make the 65536.
    EXPECT_THAT(status(), FieldsAre(11, 1333, 65536, 0, 65536));
    _RESMEM_CONFIG const modes = config();
    EXPECT_THAT((Numbers{modes.memoryLayout, modes.boardCount, modes.dimmsPerBoard}), ElementsAre(1, 2, 8));
    EXPECT_TRUE(modes.onlineSpareSupported && modes.mirrorSupported && modes.advancedEccConfigured);
    // Number 0 lies within the tables but no such unit is listed, so the call succeeds with a
    // record of zeros.
    EXPECT_THAT(get<_RESMEM_CART_STATUS>(0), FieldsAre(0, 0, 0, 0, 0));
    EXPECT_THAT(get<_RESMEM_CART_STATUS>(2), FieldsAre(2, 2, 0, 6, 0));
    EXPECT_THAT(get<_RESMEM_CARTRIDGE_CONFIG>(2), FieldsAre(2, 0, 8, 32768, 0, 32768));
    EXPECT_STREQ(dimm(2, 5).deviceLocator, "PROC 2 DIMM 5");
    EXPECT_EQ(dimm(2, 5).spd[125], 5);

    void* found = nullptr;
    EXPECT_EQ(service->CountSMBIOSRecordsByType(4), 2);
    EXPECT_EQ(service->CountSMBIOSRecordsByType(19), 0);
    EXPECT_EQ(service->GetSMBIOSRecordByType(4, 0, &found), 0);
    EXPECT_EQ(service->GetSMBIOSRecordByType(202, 16, &found), 0);
    EXPECT_EQ(service->GetSMBIOSRecordByHandle(0x7777, &found, 17), 0);
    ASSERT_EQ(service->GetSMBIOSRecordByHandle(smbios::dimmHandle(2, 1), &found, 20), 1);
    // The eight DIMMs of processor 1 come first, each of 4096 MB, and SMBIOS gives this address in
    // kilobytes: 8 * 4096 * 1024.
    EXPECT_EQ(static_cast<DmiMemoryDeviceMappedAddress*>(found)->startingAddress, 8 * 4096 * 1024);
    ASSERT_EQ(service->GetSMBIOSRecordByHandle(smbios::dimmHandle(1, 2), &found, 17), 1);
    EXPECT_EQ(static_cast<DmiMemoryDevice*>(found)->deviceLocator, "PROC 1 DIMM 2");
}

TEST_F(ResMemTest, Layouts) {
    // One lookup and where it should end. The key is what the caller passes as the DIMM's number,
    // and the number in the record can differ from it when DIMMs are counted across processors.
    struct Landing {
        int board;
        int key;
        /// Of the DIMM's record: locator, board, processor and DIMM number. No locator: refused.
        char const* locator;
        Numbers numbers = {};
    };
    struct Case {
        char const* name;
        Server server;
        /// Layout, boards, sockets of the largest, total memory in DIMMs.
        Numbers counts;
        std::vector<Landing> landings;
    };
    // Numbers the DIMMs through the whole server instead of afresh for each processor or board.
    // Two processors with eight sockets each get 1 to 8 and 9 to 16.
    auto const across = [](std::vector<smbios::DimmSocket> sockets) {
        for (size_t i = 0; i < sockets.size(); ++i) {
            sockets[i].dimm = static_cast<int>(i + 1);
        }
        return sockets;
    };
    auto const orla = [](std::vector<smbios::DimmSocket> const& sockets) {
        return Server{.sockets = sockets, .sensor = false};
    };
    // Four boards with two sockets each, two boards to a processor. The expected layout depends on
    // how they are numbered and on the sensor: 2 as they stand, 3 when counted across without a
    // sensor.
    auto const onProcessorBoards = dimmSockets({{1, 1}, {1, 2}, {2, 3}, {2, 4}}, 2);
    auto const ofProcessor255 = dimmSockets({{255, 3}, {255, 1}, {255, 2}}, 2);
    // In the first case the counts say layout 0, one board, four sockets and four DIMMs. Key 3
    // finds SOCKET 2, since the locators count from 0. Key 9 is within the tables but has no
    // socket, so the record comes back with an empty locator, whereas board 10 is past the last
    // one and is refused. When counted across boards, unit 2 begins at DIMM 5, so its key 1 finds
    // SOCKET 4.
    Case const cases[] = {
        {"system board",
         {dimmSockets({{0, 255}}, 4), {onSystemBoard}},
         {0, 1, 4, 4},
         {{0, 3, "SOCKET 2", {0, 0, 3}}, {0, 9, "", {0, 0, 9}}, {10, 1, nullptr}, {-1, 1, nullptr}}},
        {"boards", orla(dimmSockets({{0, 1}, {0, 2}}, 3)), {0, 2, 3, 6}, {{2, 1, "SOCKET 3", {2, 0, 1}}}},
        {"system board and boards",
         {dimmSockets({{0, 0}, {0, 1}, {0, 2}}, 2), {onSystemBoard, onMemoryBoard}},
         {0, 3, 2, 6},
         {{0, 1, "SOCKET 0", {0, 0, 1}}, {2, 2, "SOCKET 5", {2, 0, 2}}}},
        {"system board as 255 and a larger board",
         {{{0, 255, 1}, {0, 1, 1}, {0, 1, 2}, {0, 1, 3}}, {onSystemBoard, onMemoryBoard}},
         {0, 2, 3, 4},
         {{0, 2, "", {0, 0, 2}}, {1, 3, "SOCKET 3", {1, 0, 3}}}},
        {"boards 0 and 1 without an array on a board",
         {dimmSockets({{0, 0}, {0, 1}}, 2), {onSystemBoard, onSystemBoard}},
         {0, 2, 2, 4},
         {}},
        {"the system board between boards",
         {dimmSockets({{0, 1}, {0, 255}, {0, 2}}, 1)},
         {0, 3, 1, 3},
         {{1, 1, "SOCKET 0", {1, 0, 1}}}},
        {"processors",
         twoProcessors,
         {1, 2, 2, 4},
         {{2, 1, "SOCKET 2", {2, 0, 1}}, {2, 7, "", {0, 0, 0}}, {33, 1, nullptr}, {2, -1, nullptr}}},
        {"boards of processors", {onProcessorBoards}, {2, 4, 2, 8}, {{3, 2, "SOCKET 5", {3, 2, 2}}}},
        {"boards of processor 255", {ofProcessor255}, {2, 3, 2, 6}, {{3, 2, "SOCKET 1", {3, 255, 2}}}},
        {"counted across processors",
         orla(across(dimmSockets({{1, 255}, {2, 255}}, 8))),
         {3, 2, 8, 16},
         {{2, 3, "SOCKET 10", {2, 0, 11}}, {2, 33, nullptr}, {2, -1, nullptr}}},
        {"counted across boards",
         orla(across(onProcessorBoards)),
         {3, 2, 4, 8},
         {{2, 1, "SOCKET 4", {2, 0, 5}}}},
        {"unequal processors, counted across",
         orla({{1, 255, 1}, {1, 255, 2}, {1, 255, 3}, {2, 255, 4}}),
         {3, 2, 3, 4},
         {{2, 1, "SOCKET 3", {2, 0, 4}}, {2, 2, "", {0, 0, 0}}}},
        {"a gap between the sockets",
         {{{0, 1, 1}, {0, 1, 3}}},
         {0, 1, 2, 2},
         {{1, 3, "SOCKET 1", {1, 0, 3}}, {1, 2, "", {1, 0, 2}}}},
        // What the tables have no place for is left out.
        {"processor 255 in Orla style", orla(ofProcessor255), {3, 0, 0, 0}, {{32, 1, "", {0, 0, 0}}}},
        {"numbers that start again",
         orla(twoProcessors.sockets),
         {3, 1, 2, 2},
         {{1, 2, "SOCKET 1", {1, 0, 2}}, {2, 1, "", {0, 0, 0}}}},
        {"board 12",
         {dimmSockets({{0, 9}, {0, 12}}, 6)},
         {0, 1, 6, 6},
         {{9, 1, "SOCKET 0", {9, 0, 1}}, {12, 1, nullptr}}},
        {"40 sockets",
         {dimmSockets({{1, 255}}, 40)},
         {1, 1, 32, 32},
         {{1, 32, "SOCKET 31", {1, 0, 32}}, {1, 33, nullptr}}},
    };
    for (Case const& c : cases) {
        SCOPED_TRACE(c.name);
        start(c.server);
        _RESMEM_CONFIG const found = config();
        // Dividing by 4096 turns the total into a number of DIMMs, as each one here has the usual
        // size. Sockets that the tables left out must not show up in it.
        EXPECT_EQ(
            (Numbers{found.memoryLayout, found.boardCount, found.dimmsPerBoard, status().totalMemory / 4096}),
            c.counts);
        for (Landing const& landing : c.landings) {
            if (!landing.locator) {
                EXPECT_TRUE(refuses<_RESMEM_DIMM_CONFIG>(landing.board, landing.key));
                EXPECT_TRUE(refuses<_RESMEM_DIMM_STATUS>(landing.board, landing.key));
                continue;
            }
            _RESMEM_DIMM_CONFIG const record = dimm(landing.board, landing.key);
            EXPECT_STREQ(record.deviceLocator, landing.locator);
            // A socket that isn't listed is answered without a locator and as not present.
            EXPECT_EQ(record.present, *landing.locator != '\0');
            EXPECT_EQ(
                (Numbers{uint32_t(record.boardNumber), record.processorNumber, uint32_t(record.dimmNumber)}),
                landing.numbers);
        }
        // A status pass walks what the counts say.
        machine->set("/memory/events", R"([{"code": 2, "subcode": 2, "board": 1}])"_json);
        // A first mask of 255 means that the ROM can't tell the partner. For boards, _unmirror
        // then goes through the whole table, which has to work whatever sockets are listed.
        machine->set("/memory/calls/0x0214", {255, 0});
        reportError();
        EXPECT_TRUE(service->MemoryEventOccured());
    }

    // Boards 1 and 2 belong to processor 1, boards 3 and 4 to processor 2. Number 33 is one past
    // the last unit.
    start({onProcessorBoards});
    EXPECT_EQ(get<_RESMEM_CARTRIDGE_CONFIG>(2).processorNumber, 1);
    EXPECT_EQ(get<_RESMEM_CARTRIDGE_CONFIG>(3).processorNumber, 2);
    EXPECT_TRUE(refuses<_RESMEM_CART_STATUS>(-1) && refuses<_RESMEM_CARTRIDGE_CONFIG>(33));
}

TEST_F(ResMemTest, DimmRecord) {
    Server const server{{{1, 255, 1, 65536}}};
    // The bytes start at offset 4. Those at 13, 16, 17 and 18 hold their own offset, so the
    // expected numbers show which byte was used: a timing of 18 comes from byte 18, one of 13 from
    // byte 13. Byte 14 holds 0x8E, which without its top bit is 14.
    prepare(server,
            {{"/memory/dimms/1/1/spd/4", {0xFF, 0, 0, 0xFE, 0, 0, 0, 0, 0, 13, 0x8E, 0, 16, 17, 18}}});
    // Each memory type is followed by the expected width, banks and timing. The type decides which
    // SPD bytes are read, and for type 21 nothing is taken from them.
    std::pair<uint8_t, Numbers> const spdInfoByType[] = {
        {18, {14, 17, 18}}, {19, {14, 17, 18}}, {20, {6, 3, 13}}, {21, {0, 0, 0}}, {24, {8, 8, 16}}};
    for (auto const& [type, info] : spdInfoByType) {
        smbios::Table table = server.table();
        // Byte 18 of an SMBIOS memory device is its memory type. The locator of 70 characters is
        // longer than the record's field.
        table[1] = smbios::memoryDevice(server.sockets[0], 0, std::string(70, 'x')).byte(18, type);
        machine->writeFile(smbios::devicePath, smbios::device(table));
        // Without this, start would build the new service while the old one still runs, because
        // the assignment destroys the old one last.
        service.reset();
        start();
        _RESMEM_DIMM_CONFIG const record = dimm(1, 1);
        EXPECT_EQ((Numbers{record.spdInfoWidth, record.spdInfoBanks, record.spdInfoTiming}), info);
        EXPECT_EQ(record.memoryType, type);
    }
    _RESMEM_DIMM_CONFIG const r = dimm(1, 1);
    // The size of 65536 MB is too large for the 16-bit size field of an SMBIOS memory device, so
    // it has to come from the extended one.
    EXPECT_THAT((Numbers{r.formFactor, r.size, r.speed, r.configuredSpeed, r.dataWidth, r.totalWidth,
                         r.partitionRowPosition, r.interleavePosition}),
                ElementsAre(9, 65536, 1333, 1066, 64, 72, 1, 2));
    // The field has 64 places, and the last must stay free for the terminator.
    EXPECT_EQ(r.deviceLocator, std::string(63, 'x'));
    EXPECT_STREQ(r.manufacturer, "Sample Memory");
    EXPECT_STREQ(r.serialNumber, "M0");
    EXPECT_STREQ(r.partNumber, "");
    EXPECT_THAT(get<_RESMEM_DIMM_STATUS>(1, 1), FieldsAre(1, 1, 5, 2));
}

TEST_F(ResMemTest, DriverAndIntegratedVxrTellTheSame) {
    // The current mode is given twice, once for the driver and once in the variable that the
    // integrated VXR goes by, and both say mirrored. The DIMMs cover each mix of flags: in use,
    // redundant, both, degraded, failed but absent, and failed.
    json const values = R"({
        "/memory/currentMode": 7, "/bmc/variables/TDHIVXR/2": 16, "/memory/state": 1,
        "/memory/dimms/1": {"1": {"present": true, "inUse": true}, "2": {"present": true, "redundant": true},
                            "3": {"present": true, "inUse": true, "redundant": true}},
        "/memory/dimms/2": {"1": {"present": true, "inUse": true, "degraded": true}, "2": {"failed": true},
                            "3": {"present": true, "failed": true}}})"_json;
    for (Server const& server :
         {Server{dimmSockets({{0, 1}, {0, 2}}, 3)}, Server{dimmSockets({{1, 255}, {2, 255}}, 3)}}) {
        for (Server const& way : {server, integrated(server), integrated(server, true)}) {
            prepare(way, values);
            if (way.integrated) {
                // The driver's calls for the subsystem, the boards and the DIMMs fail here, so
                // right answers can't have come from it even where it is there.
                machine->set("/memory/calls", {{"0x0203", "flag"}, {"0x0204", "flag"}, {"0x0216", "flag"}});
            }
            start();
            EXPECT_EQ(logged("ResMemory MRI: initVXR() succeeded!"), way.driver);
            EXPECT_EQ(logged("ResMemory MRI: IVXRSupported() succeeded!"), way.integrated);
            // Holder 1 has 4096 + 2048 available and 2048 + 4096 redundant, as its third DIMM
            // counts half to each. Holder 2 adds 4096 available. Its absent DIMM counts nowhere
            // and the failed one, being neither in use nor redundant, counts to the total alone: 3
            // * 4096 + 2 * 4096 = 20480.
            EXPECT_THAT(status(), FieldsAre(5, 1333, 10240, 6144, 20480));
            // Failed and degraded DIMMs both show as 9. The DIMM with a failed flag that isn't
            // present shows as 0.
            EXPECT_THAT((Numbers{dimmStatus(1, 1), dimmStatus(1, 2), dimmStatus(1, 3), dimmStatus(2, 1),
                                 dimmStatus(2, 2), dimmStatus(2, 3)}),
                        ElementsAre(2, 1, 2, 9, 0, 9));
            EXPECT_THAT(get<_RESMEM_CARTRIDGE_CONFIG>(1), FieldsAre(1, 0, 3, 6144, 6144, 12288));
            EXPECT_THAT(boardStatuses(1, 2), Each(8));
        }
    }
}

TEST_F(ResMemTest, BoardStates) {
    for (Server const& server : {fourBoards, integrated(fourBoards)}) {
        // Each bit of the number sets one flag byte. So 2 locks board 1, 4 keeps board 3 from
        // being removed, and 9 sets the first and the last, of which the last also rules out
        // removal.
        start(server, R"({"/memory/boards": {"1": {"state": 4, "flags": 2}, "2": {"state": 2},
                                             "3": {"state": 3, "flags": 4}, "4": {"state": 5, "flags": 9}}})"_json);
        EXPECT_THAT(get<_RESMEM_CART_STATUS>(1), FieldsAre(1, 2, 1, 6, 1));
        EXPECT_THAT(get<_RESMEM_CART_STATUS>(2), FieldsAre(2, 0, 1, 6, 1));
        EXPECT_THAT(get<_RESMEM_CART_STATUS>(3), FieldsAre(3, 3, 0, 6, 0));
        EXPECT_THAT(get<_RESMEM_CART_STATUS>(4), FieldsAre(4, 2, 0, 6, 0));
        // Boards 2 and 3 are not in one of the states that count as present, so the DIMMs of
        // boards 1 and 4 alone are summed.
        EXPECT_EQ(status().totalMemory, 2 * 4096);
    }
    // The ROM would call this board missing, but a lone board 1 is never asked about and stays in
    // order.
    start({dimmSockets({{0, 1}}, 1)}, {{"/memory/boards/1/state", 2}});
    EXPECT_THAT(get<_RESMEM_CART_STATUS>(1), FieldsAre(1, 2, 0, 6, 0xFFFFFFFF));
    // The second processor has a socket of size 0, so its unit is listed but holds no DIMM.
    start({{{1, 255, 1}, {2, 255, 1, 0}}});
    EXPECT_EQ(get<_RESMEM_CART_STATUS>(2).boardState, 1);
}

TEST_F(ResMemTest, ModesAndCapabilities) {
    auto const configured = [&] {
        _RESMEM_CONFIG const c = config();
        // Each flag puts in its letter as many times as its value says, so a flag other than 0 or
        // 1 would show as well.
        return std::string(c.onlineSpareConfigured, 'S') + std::string(c.mirrorConfigured, 'M') +
               std::string(c.advancedEccConfigured, 'E') + std::string(c.lockstepConfigured, 'L');
    };
    auto const supported = [&] {
        _RESMEM_CONFIG const c = config();
        EXPECT_EQ(c.advancedEccSupported, 1);
        return std::string(c.onlineSpareSupported, 'S') + std::string(c.mirrorSupported, 'M') +
               std::string(c.lockstepSupported, 'L') + std::string(c.capabilityBit2or3, '2') +
               std::string(c.capabilityBit3, '3');
    };
    Server const board{dimmSockets({{0, 1}}, 1)};
    // The current mode shows in the board's first status.
    using Mode = std::tuple<int, std::string, uint32_t>;
    // Each line has the mode's code, the letters of the configured flags and the first status of a
    // board in that mode. The codes 0x88 and 0x87 give the same as 8 and 7.
    for (auto const& [code, flags, boardStatus] : std::vector<Mode>{{0, "S", 7},
                                                                    {2, "S", 7},
                                                                    {5, "S", 7},
                                                                    {8, "S", 7},
                                                                    {0x88, "S", 7},
                                                                    {7, "M", 8},
                                                                    {0x87, "M", 8},
                                                                    {1, "E", 6},
                                                                    {6, "", 10},
                                                                    {9, "L", 12},
                                                                    {3, "", 6}}) {
        start(board, {{"/memory/configuredMode", code}});
        EXPECT_EQ(configured(), flags) << code;
        // With this call failing, the configured flags follow the current mode, so the same
        // letters are expected as above.
        start(board, {{"/memory/currentMode", code}, {"/memory/calls/0x0215", "ioctl"}});
        EXPECT_EQ(configured(), flags) << code;
        EXPECT_THAT(boardStatuses(1, 1), Each(boardStatus)) << code;
    }
    // For the integrated VXR a mode is a set of bits, so two can be configured at once: 0x06 gives
    // spare and advanced ECC. A board still shows one status, here that of the spare.
    for (auto const& [bits, flags, boardStatus] : std::vector<Mode>{{0x01, "", 6},
                                                                    {0x82, "EL", 6},
                                                                    {0x06, "SE", 7},
                                                                    {0x08, "S", 7},
                                                                    {0x14, "SM", 8},
                                                                    {0x20, "M", 8},
                                                                    {0x60, "M", 10},
                                                                    {0x80, "L", 12}}) {
        start(integrated(board), {{"/bmc/variables/TDHIVXR/6", bits}});
        EXPECT_EQ(configured(), flags) << bits;
        // Byte 6 of the variable holds what is configured, byte 2 the current mode. Setting them
        // in separate runs shows that they aren't mixed up.
        start(integrated(board), {{"/bmc/variables/TDHIVXR/2", bits}});
        EXPECT_THAT(boardStatuses(1, 1), Each(boardStatus)) << bits;
    }
    // Boards show 10 in this mode, but units have no status for it and stay at 6.
    start(twoProcessors, {{"/memory/currentMode", 6}});
    EXPECT_THAT(boardStatuses(1, 2), Each(6));

    // One string for each bit, counted from bit 0. The same bit can mean different things on the
    // two ways: bit 2 is a bare capability bit from the driver but the spare in the variable. Bit
    // 3 from the driver sets two fields, hence two characters.
    char const* const ofDriver[] = {"S", "M", "2", "23", "M", "", "M", "L"};
    char const* const ofVariable[] = {"", "", "S", "S", "M", "M", "", "L"};
    for (int bit = 0; bit < 8; ++bit) {
        start(board, {{"/memory/capabilities", 1 << bit}});
        EXPECT_EQ(supported(), ofDriver[bit]);
        start(integrated(board), {{"/bmc/variables/TDHIVXR/4", 1 << bit}});
        EXPECT_EQ(supported(), ofVariable[bit]);
    }

    start(integrated(board), {{"/bmc/variables", json::object()}});
    EXPECT_EQ(logged("Couldn't get EV for ivxr info"), 1);
    EXPECT_EQ(configured(), "");
    // Without the variable the modes stay unknown, but the memory is still counted.
    start(integrated(board), {{"/bmc/error", -5}});
    EXPECT_EQ(logged("Couldn't open BMC for TDHIVXR EV for iVXR data"), 1);
    EXPECT_EQ(status().totalMemory, 4096);
}

TEST_F(ResMemTest, SubsystemStatusByModeAndState) {
    // Each row has a mode and then the expected status for the raw states 0 to 4. A 0 means that
    // the state has no meaning in that mode and the status was not set.
    std::pair<int, Numbers> const byRawState[] = {{2, {11, 7, 8, 8, 0}},
                                                  {7, {11, 5, 5, 5, 0}},
                                                  {9, {13, 0, 14, 14, 0}},
                                                  {1, {11, 0, 12, 12, 0}},
                                                  {6, {11, 0, 0, 0, 0}}};
    for (auto const& [mode, expected] : byRawState) {
        Numbers found;
        for (size_t state = 0; state < expected.size(); ++state) {
            // A new service for each state, because a state without a meaning keeps the last
            // status, and that would hide the 0.
            start(twoProcessors, {{"/memory/currentMode", mode}, {"/memory/state", state}});
            found.push_back(status().subsystemStatus);
        }
        EXPECT_EQ(found, expected) << mode;
    }

    // The raw state is degraded, yet the mirror counts as full until an event says that it
    // engaged. Event 3 changes nothing here, while 22 makes it partial. The payload begins with
    // the board and the DIMM, as the log line shows.
    start(twoProcessors, {{"/memory/currentMode", 7}, {"/memory/state", 2}});
    uint8_t payload[320] = {4, 5};
    service->processSingleBriskMemoryEvent(3, payload);
    EXPECT_EQ(status().subsystemStatus, 5);
    service->processSingleBriskMemoryEvent(22, payload);
    EXPECT_EQ(status().subsystemStatus, 6);
    EXPECT_EQ(logged("EVT_MAIN_MEM_MIRROR_ENGAGED, NON_CORR_MULTI_PROC, Brd 4, Dimm 5"), 1);
}

TEST_F(ResMemTest, FailedCallsChangeNothing) {
    std::tuple<Server, char const*, json> const failures[] = {
        {twoProcessors, "/memory/calls", {{"0x0203", "flag"}, {"0x0216", "flag"}}},
        {twoProcessors, "/memory/calls", {{"0x0203", "ioctl"}, {"0x0216", "ioctl"}}},
        {integrated(twoProcessors), "/managementProcessor/unreachable", true},
        {integrated(twoProcessors), "/managementProcessor/failing", {272}},
        {integrated(twoProcessors), "/memory/integratedFailsAt", 16},
        {integrated(twoProcessors), "/memory/integratedFailsAt", 24},
        {integrated(twoProcessors), "/memory/integratedFailsAt", 48},
    };
    for (auto const& [server, pointer, value] : failures) {
        // The service starts while the calls still work, so it has good values to keep. Each call
        // is made to fail before the machine changes, and had one got through, the status would be
        // 12 and the DIMM's 9.
        start(server);
        machine->set(pointer, value);
        machine->set("/memory/state", 2);
        machine->set("/memory/dimms/1/1/degraded", true);
        reportError();
        EXPECT_EQ(status().subsystemStatus, 11) << value;
        EXPECT_EQ(dimmStatus(1, 1), 2) << value;
        EXPECT_EQ(status().totalMemory, 16384) << value;
    }

    // These calls fail from the start, and the records still come out whole.
    for (char const* call : {"/memory/calls/0x0209", "/memory/calls/0x0201"}) {
        start(twoProcessors, {{call, "flag"}});
        EXPECT_EQ(status().totalMemory, 16384);
        EXPECT_EQ(dimmStatus(2, 2), 2);
        EXPECT_THAT(boardStatuses(1, 2), Each(6));
    }
}

TEST_F(ResMemTest, APassThatMissedAnAnswerIsRepeated) {
    struct Case {
        char const* name;
        Server server;
        json values;
        char const* call;
        // Whether the next poll asks again by itself, without a new error count. It doesn't when
        // the silent call concerned a board or socket known to be empty.
        bool repeated;
    };
    Server const boards{dimmSockets({{0, 1}, {0, 2}}, 1)};
    Case const cases[] = {
        {"subsystem", boards, json::object(), "0x0203", true},
        {"boards", boards, json::object(), "0x0204", true},
        {"DIMMs", boards, json::object(), "0x0216", true},
        {"absent boards",
         boards,
         {{"/memory/boards/1/state", 2}, {"/memory/boards/2/state", 2}},
         "0x0204",
         false},
        {"empty sockets", {{{0, 1, 1, 0}}}, json::object(), "0x0216", false},
    };
    for (Case const& c : cases) {
        SCOPED_TRACE(c.name);
        start(c.server, c.values);
        machine->set("/memory/calls", {{c.call, "flag"}});
        // The new count is an event by itself and sets off a pass in which the call fails. Reading
        // the event clears it, so the next poll shows whether a repetition that found nothing new
        // counts as one.
        reportError();
        EXPECT_TRUE(service->MemoryEventOccured());
        poll();
        EXPECT_FALSE(service->MemoryEventOccured()) << "nothing has changed";

        machine->set("/memory/calls", json::object());
        // The error count stays as it is, so a service that isn't repeating its pass can't notice
        // the new state.
        machine->set("/memory/state", 2);
        poll();
        EXPECT_EQ(service->MemoryEventOccured(), c.repeated);
        machine->set("/memory/state", 0);
        poll();
        // The repeated pass saw state 2 and got all its answers, so nobody asked again when the
        // state went back to 0 and 12 stays. Without a repetition state 2 was never seen, and 11
        // stays.
        EXPECT_EQ(status().subsystemStatus, c.repeated ? 12 : 11) << "a whole pass is the last";
    }

    // What has never answered may be there, and counts as available though a spare has fixed the amount.
    for (char const* call : {"0x0204", "0x0216"}) {
        // The first pass sums what it knows and then freezes the available amount, as mode 2 has a
        // spare. The first answer of the board or DIMM has to lift that, or the amount would not
        // reach 8192.
        start(boards, {{"/memory/currentMode", 2}, {"/memory/calls", {{call, "flag"}}}});
        EXPECT_FALSE(service->MemoryEventOccured());
        machine->set("/memory/calls", json::object());
        poll();
        EXPECT_TRUE(service->MemoryEventOccured()) << call;
        EXPECT_THAT(status(), FieldsAre(11, 1333, 8192, 0, 8192)) << call;
    }

    // A DIMM's status alone is a change.
    start(boards, {{"/memory/calls/0x0203", "flag"}});
    machine->set("/memory/dimms/2/1/degraded", true);
    poll();
    EXPECT_TRUE(service->MemoryEventOccured());
}

TEST_F(ResMemTest, ManagementProcessorRefusesMalformedRequests) {
    prepare(twoProcessors);
    MPIFMRI channel(logger);
    ASSERT_TRUE(channel.openMP());
    // The request is 13 words, or 52 bytes, in a buffer of 14. The same words sent with a length
    // of 56 must be refused.
    uint32_t request[14] = {0, 0, 0x24695658, 0, 1, 0, 1, 1, 0, 1};
    uint32_t response[14];
    EXPECT_TRUE(channel.getResponse(272, request, 52, response, 56));
    EXPECT_FALSE(channel.getResponse(272, request, 56, response, 56));
    // The same four bytes in reverse order.
    request[2] = 0x58566924;
    EXPECT_FALSE(channel.getResponse(272, request, 52, response, 56));
}

TEST_F(ResMemTest, OneDrainIsOneChange) {
    start(fourBoards);
    EXPECT_FALSE(service->MemoryEventOccured());
    machine->set("/memory/dimms/2/1/degraded", true);
    // Three events are taken in one poll and make one change. Boards 2 and 3 are marked, and the
    // degraded DIMM shows because the poll also runs a status pass.
    queue(R"([{"code": 1, "board": 2}, {"code": 1, "board": 3}, {"code": 3}])"_json);
    EXPECT_TRUE(service->MemoryEventOccured());
    // Asking has cleared the change.
    EXPECT_FALSE(service->MemoryEventOccured());
    EXPECT_EQ(logged("m_EventOccured is 1"), 1);
    EXPECT_THAT(boardStatuses(1, 4), ElementsAre(6, 1, 1, 6));
    EXPECT_EQ(dimmStatus(2, 1), 9);

    for (int const unknown : {6, 9, 33}) {
        // An unknown code ends the drain, so the event behind it stays queued. The next poll takes
        // it and reports the change.
        queue({{{"code", unknown}}, {{"code", 7}}});
        EXPECT_FALSE(service->MemoryEventOccured());
        poll();
        EXPECT_TRUE(service->MemoryEventOccured());
    }
    machine->set("/memory/calls/0x0A01", "flag");
    poll();
    EXPECT_FALSE(service->MemoryEventOccured());
}

TEST_F(ResMemTest, EventsMarkBoards) {
    // Boards 1 and 3 mirror each other, as do 2 and 4. The groups serve both the masks and the
    // keys, and the mode is given for both ways to the ROM.
    json const mirrored = R"({"/memory/currentMode": 7, "/bmc/variables/TDHIVXR/2": 16, "/memory/state": 2,
        "/memory/boards": {"1": {"mirrorGroup": 2}, "2": {"mirrorGroup": 3},
                           "3": {"mirrorGroup": 2}, "4": {"mirrorGroup": 3}}})"_json;
    struct Case {
        char const* event;
        char const* calls;
        Numbers statuses;
        bool byKey = false;
    };
    // The statuses are those of boards 1 to 4: 8 is mirrored, 9 engaged, 6 normal and 1 a memory
    // error. When board 4 engages, it gets 9 and its partner 2 goes to 6; if the ROM can't tell
    // the partner, all the others do. Near the end, 2147483651 has the bits of boards 1, 2 and 32,
    // so the partner is 32, which the table doesn't have. The number 65280 is 0xFF00: group 0 with
    // 255 as the highest, so no answer matches the group asked for.
    Case const cases[] = {
        {R"("code": 1, "board": 2, "dimm": 1, "qualified": true)", "", {8, 1, 8, 8}},
        {R"("code": 1, "board": 2, "dimm": 0, "qualified": true)", "", {8, 8, 8, 8}},
        {R"("code": 1, "board": 2, "qualified": true)", "", {8, 8, 8, 8}},
        {R"("code": 1, "board": 12)", "", {8, 8, 8, 8}},
        {R"("code": 2, "subcode": 4, "board": 2)", "", {8, 6, 8, 8}},
        {R"("code": 2, "subcode": 4, "board": 10)", "", {8, 8, 8, 8}},
        {R"("code": 2, "subcode": 1, "board": 2)", "", {8, 8, 8, 8}},
        {R"("code": 2, "subcode": 2, "board": 4)", "", {8, 6, 8, 9}},
        {R"("code": 2, "subcode": 2, "board": 4)", R"("0x0214": [255, 0])", {6, 6, 6, 9}},
        {R"("code": 2, "subcode": 2, "board": 4)", R"("0x0214": [255, 0])", {8, 6, 8, 9}, true},
        {R"("code": 2, "subcode": 2, "board": 12)", R"("0x0214": [255, 0])", {8, 8, 8, 8}},
        {R"("code": 2, "subcode": 2, "board": 4, "dimm": 0, "qualified": true)",
         R"("0x0214": [255, 0])",
         {6, 6, 6, 6}},
        {R"("code": 2, "subcode": 2)", "", {8, 8, 8, 8}, true},
        // The walk takes group 2, the first that answers.
        {R"("code": 2, "subcode": 2, "board": 1)", R"("0x0214": "flag")", {9, 8, 6, 8}},
        {R"("code": 2, "subcode": 2, "board": 4)", R"("0x0214": "flag")", {8, 8, 8, 9}},
        {R"("code": 2, "subcode": 2)", R"("0x0214": "flag")", {8, 8, 8, 8}},
        {R"("code": 2, "subcode": 2, "board": 1)", R"("0x0214": "flag", "0x0218": "ioctl")", {9, 8, 8, 8}},
        {R"("code": 2, "subcode": 2, "board": 1)",
         R"("0x0214": "flag", "0x0218": [4294967295, 1])",
         {9, 6, 6, 6}},
        // Partner 32, and 255 groups of which none answers.
        {R"("code": 2, "subcode": 2, "board": 1)",
         R"("0x0214": "flag", "0x0218": [2147483651, 1])",
         {9, 8, 8, 8}},
        {R"("code": 2, "subcode": 2, "board": 1)", R"("0x0214": "flag", "0x0218": [3, 65280])", {9, 8, 8, 8}},
    };
    auto const object = [](char const* members) { return json::parse(std::string("{") + members + '}'); };
    for (Case const& c : cases) {
        SCOPED_TRACE(std::string(c.event) + "; " + c.calls);
        // With the integrated VXR the partner comes from the keys, so the answer that the ROM
        // can't tell makes no difference there.
        start(c.byKey ? integrated(fourBoards, true) : fourBoards, mirrored);
        machine->set("/memory/calls", object(c.calls));
        queue(json::array({object(c.event)}));
        EXPECT_EQ(boardStatuses(1, 4), c.statuses);
        // An engaged mirror is partial even when the event names no board, or one beyond the
        // table.
        EXPECT_EQ(status().subsystemStatus, object(c.event).value("subcode", 0) == 2 ? 6 : 5);
        EXPECT_TRUE(service->MemoryEventOccured());
    }

    // With nothing but a system board, the error is put down to board 0 whatever number the event
    // gives.
    start({.sockets = dimmSockets({{0, 255}}, 2), .arrays = {onSystemBoard}, .sensor = false});
    queue(R"([{"code": 1, "board": 77}])"_json);
    EXPECT_THAT(boardStatuses(0, 0), Each(1));
}

TEST_F(ResMemTest, EventsChangeSpdBytes) {
    start(fourBoards, {{"/memory/dimms/2/1/spd/248", std::vector(8, 0x3C)}});
    // Board 10 and DIMM 33 are each one past the end of the tables. These two events must be
    // skipped without stopping the eight that follow.
    json events = R"([{"code": 8, "board": 10, "dimm": 1, "data": [0, 1, 1]},
                      {"code": 8, "board": 9, "dimm": 33, "data": [0, 1, 1]}])"_json;
    int const values[] = {1, 0x0F, 0x0F, 0x0F, 0xD0, 0x3D, 0x0F, 1};
    // Each operation works on a byte of its own, which starts as 0x3C.
    for (int operation = 0; operation < 8; ++operation) {
        events.push_back({{"code", 8},
                          {"board", 2},
                          {"dimm", 1},
                          {"data", {248 + operation, operation, values[operation], 0x80}}});
    }
    queue(events);
    _RESMEM_DIMM_CONFIG const record = dimm(2, 1);
    // Operations 1 to 3 set, OR and AND: 0x0F, 0x3F and 0x0C. Operation 4 adds, and 0x3C + 0xD0 =
    // 0x10C keeps 0x0C. Operation 5 subtracts, and 0x3C - 0x3D wraps to 0xFF. Operation 6 ANDs
    // with the value and then ORs with the last byte: 0x0C | 0x80 = 0x8C. Operations 0 and 7 leave
    // the byte alone.
    EXPECT_THAT(Numbers(record.spd + 248, record.spd + 256),
                ElementsAre(0x3C, 0x0F, 0x3F, 0x0C, 0x0C, 0xFF, 0x8C, 0x3C));
}

TEST_F(ResMemTest, SensorCounts) {
    start(twoProcessors);
    Numbers changes;
    for (int const count : {2, 2, 5, 0, 5}) {
        machine->set("/memory/errorCount", count);
        poll();
        changes.push_back(service->MemoryEventOccured());
    }
    // The same count again is no change, and neither is 0. The 0 isn't remembered either, so the 5
    // after it still equals the last count.
    EXPECT_THAT(changes, ElementsAre(1, 0, 1, 0, 0));

    // A negative number is an error of the system, a positive one a completion code of the BMC.
    // Either way there is no count, and so no change.
    for (int const error : {-11, 0xC3}) {
        machine->set("/bmc/records/0/reading", error);
        reportError();
    }
    EXPECT_FALSE(service->MemoryEventOccured());
    EXPECT_THAT(log.texts(),
                IsSupersetOf({"Error EGAIN in GetSensorReading cmd", "Error c3 in GetSensorReading cmd"}));

    // What was counted before the start is no change, and neither is what an earlier service reported.
    start(twoProcessors, {{"/memory/errorCount", 7}});
    EXPECT_FALSE(service->MemoryEventOccured());
    // Counts of 8 and 9 after the 7 of the start are changes.
    reportError();
    reportError();
    EXPECT_TRUE(service->MemoryEventOccured());
}

TEST_F(ResMemTest, OrlaStyleWithoutAUsableSensor) {
    // A second sensor record of type 2 for memory makes the layout fall back to 3. In IPMI type 17
    // is a locator of a replaceable unit and no sensor, so the layout stays 1.
    start(twoProcessors, {{"/bmc/records/1", R"({"type": 2, "entity": [8, 2], "sensorType": 12})"_json}});
    EXPECT_EQ(config().memoryLayout, 3);
    start(twoProcessors, {{"/bmc/records/1", R"({"type": 17, "entity": [8, 2], "sensorType": 12})"_json}});
    EXPECT_EQ(config().memoryLayout, 1);
    start(twoProcessors, {{"/bmc/error", -5}});
    EXPECT_EQ(config().memoryLayout, 3);
    EXPECT_THAT(log.texts(Logger::Level::Error),
                ElementsAre("get_MemSDR_RecID(): BMC_open() failed Input/output error"));
}

TEST_F(ResMemTest, ABadDimmMarksItsOwnUnit) {
    struct Case {
        int mode;
        char const* fault;
        Numbers units;
        uint32_t subsystem;
    };
    // Each line has the mode, the fault, the statuses of units 1 and 2, and the subsystem status.
    // The last two differ in the fault alone: a failed DIMM engages the mirror, which gives 9 and
    // 6, while a degraded one leaves it full and marks a plain memory error.
    for (Case const& c : std::vector<Case>{{1, "degraded", {6, 1}, 12},
                                           {9, "degraded", {12, 13}, 14},
                                           {7, "degraded", {8, 1}, 5},
                                           {7, "failed", {8, 9}, 6}}) {
        start(twoProcessors, {{"/memory/currentMode", c.mode}});
        machine->set(std::string("/memory/dimms/2/1/") + c.fault, true);
        machine->set("/memory/state", 2);
        reportError();
        EXPECT_EQ(boardStatuses(1, 2), c.units);
        EXPECT_EQ(status().subsystemStatus, c.subsystem);
        EXPECT_THAT((Numbers{dimmStatus(1, 1), dimmStatus(2, 1), dimmStatus(2, 2)}), ElementsAre(2, 9, 2));

        // The DIMM recovers, but the mark on its unit stays, as a pass without bad DIMMs marks
        // nothing. The raw state is still 2, so the subsystem status doesn't change either.
        machine->set(std::string("/memory/dimms/2/1/") + c.fault, false);
        reportError();
        EXPECT_EQ(dimmStatus(2, 1), 2);
        EXPECT_EQ(boardStatuses(1, 2), c.units);
        EXPECT_EQ(status().subsystemStatus, c.subsystem) << "an engaged mirror stays so";
    }
}

TEST_F(ResMemTest, AvailableMemoryStaysWhenASpareTakesOver) {
    for (auto const& [mode, available] : {std::pair{2, 14336}, {1, 16384}}) {
        start(twoProcessors, {{"/memory/currentMode", mode}, {"/memory/dimms/2/2/redundant", true}});
        // DIMM 2 of unit 2 is in use and redundant, so it gives 2048 to each sum: 3 * 4096 + 2048
        // = 14336 are available.
        EXPECT_EQ(status().redundantMemory, 2048);
        // With a spare, a redundant DIMM counts as not in use; in the other mode the same flags
        // count as in use.
        EXPECT_EQ(dimmStatus(2, 2), mode == 2 ? 1 : 2);
        machine->set("/memory/dimms/2/2/redundant", false);
        reportError();
        // Without the redundant flag the whole 4096 would count, which makes 16384. In the spare
        // mode the first amount, 14336, is kept.
        EXPECT_THAT(status(), FieldsAre(11, 1333, available, 0, 16384));
        // Unit 1 has 8192 of the amount in both modes. So unit 2 keeps 6144 with a spare and gets
        // 8192 without one.
        EXPECT_EQ(get<_RESMEM_CARTRIDGE_CONFIG>(2).availableMemory, available - 8192);
    }
}

TEST_F(ResMemTest, SpdReadsThatFailHalfWay) {
    // Both DIMMs have a 7 in byte 0, but the second one's reads fail from byte 100 on. Byte 255
    // shows that the first was read to its end.
    json const dimms = R"({"1": {"present": true, "spd": {"0": [7], "255": [9]}},
                           "2": {"present": true, "spd": {"0": [7]}, "spdFailsFrom": 100}})"_json;
    Server const board{dimmSockets({{0, 1}}, 2)};
    // Each path while the other is closed.
    std::pair<Server, json> const ways[] = {
        {board, {{"/bmc/error", -5}}},
        {twoProcessors, {{"/memory/calls/0x0206", "flag"}}},
        {twoProcessors, {{"/memory/calls/0x0206", "flag"}, {"/memory/spdResult", -5}}}};
    for (auto const& [server, values] : ways) {
        prepare(server, values);
        machine->set("/memory/dimms/1", dimms);
        start();
        _RESMEM_DIMM_CONFIG const whole = dimm(1, 1);
        EXPECT_THAT((Numbers{whole.spdValid, whole.spd[0], whole.spd[255]}), ElementsAre(1, 7, 9));
        _RESMEM_DIMM_CONFIG const cut = dimm(1, 2);
        // The DIMM stays present, but what was read before the failure is thrown away, the 7 in
        // byte 0 included.
        EXPECT_THAT((Numbers{cut.present, cut.spdValid, cut.spdInfoBanks}), ElementsAre(1, 0, 0));
        EXPECT_THAT(cut.spd, Each(0));
        EXPECT_NE(status().totalMemory, 0);
    }
}

TEST_F(ResMemTest, WithoutAccessEverythingIsRefused) {
    auto const expectNoService = [&] {
        start();
        EXPECT_FALSE(service->serviceAvailable || service->vxrAvailable || service->MemoryEventOccured());
        EXPECT_TRUE(refuses<_RESMEM_STATUS>() && refuses<_RESMEM_CONFIG>() &&
                    refuses<_RESMEM_CART_STATUS>(1) && refuses<_RESMEM_CARTRIDGE_CONFIG>(1) &&
                    refuses<_RESMEM_DIMM_CONFIG>(1, 1));
        // Filled with other numbers beforehand, to show that even a refused call writes the
        // record: the board and DIMM asked for, and zeros for the rest.
        _RESMEM_DIMM_STATUS record{7, 7, 7, 7};
        EXPECT_EQ(service->MemoryGeneric(record, 1, 2), 0);
        EXPECT_THAT(record, FieldsAre(1, 2, 0, 0));
        // The line about the thread comes only when the service ends, so the log is read after
        // this.
        service.reset();
        EXPECT_THAT(log.texts(),
                    IsSupersetOf({"ResMemory MRI: initVXR() failed!",
                                  "Memory Event Thread is not running, does not need to be stopped"}));
    };
    prepare({.sockets = twoProcessors.sockets, .driver = false});
    expectNoService();
    prepare(twoProcessors);
    machine->writeFile(smbios::devicePath, "");
    expectNoService();
    // The first open fails, the service tries to load the kernel module, and the second open fails
    // as well.
    prepare(twoProcessors, {{"/memory/failingOpens", 2}});
    expectNoService();
    EXPECT_EQ(logged("VXR Kernel Module could not be loaded by MRI"), 1);

    // With one failure the open after loading the module succeeds, and the service runs as usual.
    start(twoProcessors, {{"/memory/failingOpens", 1}});
    EXPECT_TRUE(service->serviceAvailable);
    EXPECT_THAT(log.texts(),
                IsSupersetOf({"VXR Kernel Module is not loaded", "VXR Kernel Module is loaded by the MRI"}));
}

TEST_F(ResMemTest, DestructorEndsTheWaitAndClosesAll) {
    auto const descriptors = [] {
        // The iterator holds a descriptor of its own while it counts. It is in every count alike,
        // so the differences are right.
        return std::distance(std::filesystem::directory_iterator("/proc/self/fd"), {});
    };
    prepare(twoProcessors);
    auto const before = descriptors();
    // Left alone, the thread would wait longer than the test may take.
    start();
    EXPECT_EQ(descriptors(), before + 1);
    service.reset();
    EXPECT_EQ(descriptors(), before);
    EXPECT_EQ(brivo::opened, brivo::closed);
    EXPECT_EQ(logged("Memory Event thread has stopped"), 1);
}

TEST_F(ResMemTest, PollsOnItsOwnWhileRecordsAreRead) {
    // The DIMM that is in use and redundant splits its size between two sums, which gives the
    // reader something to check: 14336 + 2048 = 16384.
    start(twoProcessors, {{"/memory/dimms/2/2/redundant", true}});
    Logger::setLevel(Logger::Level::Warn);
    sim::host::setPace(std::chrono::microseconds(20));
    // Wakes the thread from the long wait that began at the old pace; from here on its waits are
    // short and it polls by itself.
    poll();
    // Its destructor asks it to stop and joins it at the end of the test, before the fixture
    // destroys the service it reads from.
    std::jthread const reader([&](std::stop_token const& stop) {
        while (!stop.stop_requested()) {
            _RESMEM_STATUS const sums = status();
            // This holds after every whole pass, so a reader that got in halfway through the sums
            // would break it.
            EXPECT_EQ(sums.availableMemory + sums.redundantMemory, sums.totalMemory);
            EXPECT_TRUE(dimm(2, 2).present && dimmStatus(1, 1) != 0 && boardStatuses(1, 1).front() != 0);
            std::this_thread::yield();
        }
    });
    for (int count = 1; count <= 20; ++count) {
        // The flag is set before the count, because the count sets off the pass. The other way
        // round, the pass could still read the old flag and the last check would fail.
        machine->set("/memory/dimms/1/1/degraded", count % 2 == 0);
        machine->set("/memory/errorCount", count);
        ASSERT_TRUE(sim::waitFor([&] { return service->MemoryEventOccured(); }));
        EXPECT_EQ(dimmStatus(1, 1), count % 2 == 0 ? 9 : 2);
    }
}

}  // namespace
