/*
 * Runs the memory provider against simulated machines and compares the CIM instances, alerts and
 * status posts that come out with expected text. A test shapes its machine with runOn() or
 * machine->set(), alters it with change(), and lets the provider notice through poll() or
 * pollEvents(). Order matters: what the start is to see must be set before the restart, and
 * subscribe() must come before the poll whose alerts are wanted. The steps of a test share one
 * machine and one receiver of posts, so a later step starts from what the earlier ones left.
 */
#include <gmock/gmock.h>

#include <map>
#include <thread>

#include "../Collections.h"
#include "../Modules.h"
#include "MakerIds.h"
#include "ManagedResourceInterfaces/ResMem/testing/MemoryMachine.h"
#include "ProviderFramework/testing/PluginCheck.h"
#include "ProviderFramework/testing/PluginTest.h"
#include "ProviderFramework/testing/StatusReceiver.h"

namespace TRV {

namespace {

using CmpiCpp::CmpiInstance;
using nlohmann::json;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::IsSupersetOf;
using Texts = std::vector<std::string>;

/// "NAME TYPE VALUE" of each property, in order; texts without their type.
Texts lines(CmpiInstance const& instance) {
    // The array flag is masked out before the lookup, so a list of uint16 is also marked "u16" and
    // is told apart by the braces in its value, as in "OperationalStatus u16 {2}". A type that
    // isn't in this table is marked " ?", so it shows up as a mismatch in the comparison instead
    // of ending the test.
    std::map<CMPIType, std::string> const types = {
        {CMPI_string, ""},     {CMPI_boolean, " bool"}, {CMPI_uint8, " u8"},  {CMPI_uint16, " u16"},
        {CMPI_uint32, " u32"}, {CMPI_uint64, " u64"},   {CMPI_sint32, " s32"}};
    Texts result;
    for (uint32_t i = 0; i < instance.getPropertyCount(); ++i) {
        auto const [name, value] = instance.getPropertyAt(i);
        auto const type = types.find(value.getType() & ~CMPI_ARRAY);
        result.push_back(name.str() + (type == types.end() ? " ?" : type->second) + ' ' + value.str());
    }
    return result;
}

// GoogleTest builds a new fixture object for each test, so the receiver starts without posts from
// other tests. Process-wide globals that the tests touch, such as gIs_KX410t_KX420t, are not part
// of the fixture and don't get renewed with it.
class MemoryTest : public PluginTest {
  protected:
    /// Another machine; `changes` are by JSON pointer.
    void runOn(resmem::Server const& server, json const& changes = json::object(),
               smbios::Table const& table = {}) {
        // The plugin is stopped before its machine is replaced, and started again after the table
        // file is written, so that it doesn't run on a machine that is half set up.
        stop();
        machine = server.make(changes);
        // With no table given, the device file stays as make() left it. Tests that describe their
        // sockets in the Server rely on this.
        if (!table.empty()) {
            machine->writeFile(smbios::devicePath, smbios::device(table));
        }
        restart();
    }
    /// As the ROM would: with a memory error, which the service then finds.
    void change(json const& values) {
        // Keys are given without the prefix: "dimms/2/3/degraded" sets
        // "/memory/dimms/2/3/degraded". An empty change sets nothing but still reports the error
        // below, which is how tests make the service look again.
        for (auto const& value : values.items()) {
            machine->set("/memory/" + value.key(), value.value());
        }
        // The report comes after the values are set, so the service finds the new state and not
        // the old one. gResMemMRI is dereferenced here, so the service must be running when
        // change() is called.
        resmem::reportError(*machine, *gResMemMRI);
    }
    /// Of the classes with this behind "TRV_".
    std::vector<size_t> counts(Texts const& names) {
        std::vector<size_t> result;
        for (std::string const& name : names) {
            result.push_back(count("TRV_" + name));
        }
        return result;
    }
    // Problems found by the check are reported as test failures here, and the number of instances
    // is handed back. Callers that don't care about the number still call this for the consistency
    // check alone.
    size_t checked() {
        PluginCheck const check(manager, plugin.provider);
        EXPECT_THAT(check.problems(), IsEmpty());
        return check.instances();
    }
    // The lookup goes by the published name and builds a new instance on each call. After a poll
    // it has to be called again, because an instance fetched earlier keeps its old values.
    CmpiInstance module(int board, int socket) {
        return find(
            "TRV_MemoryModule", "Name",
            "Physical Memory Module DIMM " + std::to_string(socket) + ", Board " + std::to_string(board));
    }
    /// The one instance that the association leads to.
    CmpiInstance via(CmpiInstance const& from, char const* association) {
        auto const found = manager.associators(from.getPath(), {association, {}, {}, {}});
        // A wrong number of ends is a failure that lets the test go on, but with no end at all
        // at(0) throws, so the test stops there and callers don't get an empty instance.
        EXPECT_EQ(1u, found.size()) << association;
        return found.at(0);
    }

    // Initialized after the PluginTest base, whose manager it needs. It is registered before the
    // test body runs, so status posts from the first poll on are recorded.
    std::shared_ptr<StatusReceiver> const receiver = StatusReceiver::addTo(manager);
};

// How many instances each thing brings, its associations included.
constexpr size_t WHOLE = 2, BOARD = 9, SOCKET = 4, MODULE = 5;

TEST_F(MemoryTest, PublishesTheSampleMachine) {
    // For the sample machine of 2 boards with 8 filled sockets each this is 3 * 2 + 2 * 9 + 16 *
    // (4 + 5) = 168. A class or association that is added to the provider changes the constants
    // above and so the sums in several tests.
    EXPECT_EQ(3 * WHOLE + 2 * BOARD + 16 * (SOCKET + MODULE), checked());
    // The collection has 2 boards and 16 modules as members, which makes 18, while the redundancy
    // set has just the 2 boards. No slot of a module hangs directly on the chassis here, hence the
    // 0 at the end.
    EXPECT_THAT(counts({"Memory", "MemberOfMemoryCollection", "MemberOfMemoryRedundancySet", "MemoryBoard",
                        "MemoryModule", "MemoryModuleSlotLocation", "SystemMemoryModuleSlot"}),
                ElementsAre(1, 18, 2, 2, 16, 16, 0));
    EXPECT_EQ("1", call(plugin.autostart, "Other"));

    // Gives the role names with the class of each end, in the order of the keys in the path. The
    // order is part of the check: TRV_RealizesMemoryModule has its Dependent first,
    // TRV_HostedMemoryCollection its Antecedent.
    std::map<char const*, Texts> const ends = {
        {"TRV_SystemMemory", {"GroupComponent TRV_ComputerSystem", "PartComponent TRV_Memory"}},
        {"TRV_HostedMemoryCollection", {"Antecedent TRV_ComputerSystem", "Dependent TRV_MemoryCollection"}},
        {"TRV_MemberOfMemoryCollection", {"Collection TRV_MemoryCollection", "Member TRV_MemoryBoard"}},
        {"TRV_RealizesMemoryModule", {"Dependent TRV_Memory", "Antecedent TRV_MemoryModule"}},
        {"TRV_SystemMemoryModule",
         {"GroupComponent TRV_ComputerSystemChassis", "PartComponent TRV_MemoryModule"}},
        {"TRV_MemoryBoardSlotElementLocation",
         {"PhysicalLocation TRV_MemoryBoardSlotLocation", "Element TRV_MemoryBoardSlot"}},
    };
    for (auto const& [association, expected] : ends) {
        // One path stands for the whole association. For TRV_MemberOfMemoryCollection it also
        // shows that boards are listed ahead of modules, since the first member must be a board.
        auto const path = manager.enumInstanceNames(NAMESPACE, association).at(0);
        Texts found;
        for (uint32_t i = 0; i < path.getKeyCount(); ++i) {
            auto const [role, end] = path.getKeyAt(i);
            found.push_back(role.str() + ' ' + end.as<CmpiCpp::CmpiObjectPath>().getClassName().str());
        }
        EXPECT_EQ(expected, found);
    }
}

TEST_F(MemoryTest, ModuleWithItsSocket) {
    std::string const name = "Physical Memory Module DIMM 3, Board 2";
    CmpiInstance const dimm = module(2, 3);
    // The whole list is compared, so a property that is added, dropped or moved fails the test.
    // The explicit matcher type is needed because the list mixes plain strings with a regular
    // expression. That expression pins the first 3 bytes of Spd and takes any 253 after them, 256
    // in total; its dots stand for the braces.
    EXPECT_THAT(lines(dimm), testing::ElementsAreArray<testing::Matcher<std::string>>(
                                 {"CreationClassName TRV_MemoryModule",
                                  "Tag TRV_MemoryModule:DIMM3Board2-2",
                                  "Name " + name,
                                  "Caption " + name,
                                  "Description " + name,
                                  "ElementName " + name,
                                  "FormFactor u16 8",
                                  "MaxMemorySpeed u32 1333",
                                  "IsSpeedInMhz bool true",
                                  "Speed u32 0",
                                  "BankLabel PROC 2 DIMM 3",
                                  "Model unavailable",
                                  "SerialNumber M1203",
                                  "PartNumber unavailable",
                                  "Manufacturer Sample Memory",
                                  "InterleavePosition u32 0",
                                  "PositionInRow u32 1",
                                  "SKU unavailable",
                                  "Capacity u64 4294967296",
                                  "DataWidth u16 64",
                                  "TotalWidth u16 72",
                                  "RemovalConditions u16 3",
                                  testing::MatchesRegex("Spd u8 .146, 16, 11(, [0-9]+){253}."),
                                  "MemoryType u16 24",
                                  "HealthState u16 5",
                                  "OperationalStatus u16 {2}",
                                  "StatusDescriptions {Memory module status: OK}"}));

    std::string const socketName = "Memory Module DIMM 3, Board 2";
    // From the module the test walks on by associations, to its socket, then to the board and to
    // the socket's location. A link to the wrong neighbour therefore shows up as a wrong number in
    // one of the texts.
    CmpiInstance const socket = via(dimm, "TRV_MemoryModuleInSlot");
    EXPECT_EQ(lines(socket),
              (Texts{"CreationClassName TRV_MemoryModuleSlot", "Tag TRV_MemoryModuleSlot:DIMM3Board2-2",
                     "Name " + socketName, "Caption " + socketName, "ElementName " + socketName,
                     "Description " + socketName, "Number u16 3", "ConnectorGender u16 3",
                     "ConnectorLayout u16 1", "ConnectorDescription " + socketName, "HealthState u16 5",
                     "OperationalStatus u16 {2}", "StatusDescriptions {Memory module slot status: OK}"}));
    EXPECT_EQ("Physical Memory Board 2", text(via(socket, "TRV_MemoryModuleSlotOnBoard"), "Name"));

    std::string const place = "DIMM Socket 3, Board 2";
    std::string const title = "Memory Module Socket Location " + place;
    // LocationInformation gives the socket first and the board second, so DIMM 3 on board 2 is {3,
    // 2}. The numbers differ on purpose in this test's choice of DIMM: with equal ones a swap
    // would pass unnoticed.
    EXPECT_THAT(
        lines(via(socket, "TRV_MemoryModuleSlotElementLocation")),
        ElementsAre("PhysicalPosition " + place, "Name TRV_MemoryModuleSlotLocation:DIMMSocket3Board2-2",
                    "Caption " + title, "ElementName " + title, "Description " + title,
                    "ElementLocationTag " + place, "ElementLocationTagDesc u16 8",
                    "LocationInformation {3, 2}", HasSubstr("LocationInfoDesc u16 {")));
}

TEST_F(MemoryTest, BoardWithItsSlot) {
    std::string const name = "Physical Memory Board 2";
    CmpiInstance const board = find("TRV_MemoryBoard", "Name", name);
    // The memory sizes are in megabytes: 8 sockets with modules of 4096 each give 32768. Total and
    // available are equal because this machine keeps nothing back for redundancy.
    EXPECT_EQ(lines(board),
              (Texts{"CreationClassName TRV_MemoryBoard", "Tag TRV_MemoryBoard:Board2-2", "Name " + name,
                     "Caption " + name, "ElementName " + name, "Description " + name,
                     "VendorCompatibilityStrings {QZT:MemoryBoard}", "HostingBoard bool false",
                     "Locked u16 3", "NumberOfSockets s32 8", "RemovalConditions u16 3", "PackageType u16 9",
                     "TotalMemory s32 32768", "AvailableMemory s32 32768", "HealthState u16 5",
                     "OperationalStatus u16 {2}", "StatusDescriptions {Memory board status: OK}"}));

    std::string const slotName = "Memory Board Slot Board 2";
    CmpiInstance const slot = via(board, "TRV_MemoryBoardInSlot");
    EXPECT_EQ(lines(slot),
              (Texts{"CreationClassName TRV_MemoryBoardSlot", "Number u16 2",
                     "Tag TRV_MemoryBoardSlot:Board2-2", "Name " + slotName, "Caption " + slotName,
                     "ElementName " + slotName, "Description " + slotName, "ConnectorLayout u16 1",
                     "ConnectorGender u16 3", "ConnectorDescription " + slotName,
                     "SupportsHotPlug bool false", "OtherIdentifyingInfo " + slotName, "HealthState u16 5",
                     "OperationalStatus u16 {2}", "StatusDescriptions {Memory board slot status: OK}"}));
    EXPECT_THAT(
        lines(via(slot, "TRV_MemoryBoardSlotElementLocation")),
        IsSupersetOf({"PhysicalPosition Board Slot 2", "Name TRV_MemoryBoardSlotLocation:BoardSlot2-2",
                      "Caption Memory Board Slot Location Board Slot 2", "ElementLocationTagDesc u16 13",
                      "LocationInformation {2}"}));

    // Now the boards belong to processors: the pairs are processor and board, with one socket on
    // each. The second instance of each class must then name both, as in "... 2 on Processor 2".
    runOn({smbios::dimmSockets({{1, 1}, {2, 2}}, 1)});
    for (char const* className :
         {"TRV_MemoryBoard", "TRV_MemoryBoardSlot", "TRV_MemoryBoardSlotLocation", "TRV_MemoryModule",
          "TRV_MemoryModuleSlot", "TRV_MemoryModuleSlotLocation"}) {
        EXPECT_THAT(text(manager.enumInstances(NAMESPACE, className).at(1), "Caption"),
                    testing::EndsWith(" 2 on Processor 2"));
    }
}

TEST_F(MemoryTest, MemoryAsAWhole) {
    // The numbers follow from 16 modules of 4 GiB. In blocks of 1 byte that is 16 * 4294967296 =
    // 68719476736, while EndingAddress counts in units of 1024 bytes: 68719476736 / 1024 - 1 =
    // 67108863.
    EXPECT_EQ(lines(only("TRV_Memory")), (Texts{"CreationClassName TRV_Memory",
                                                "SystemName rack1-server7",
                                                "SystemCreationClassName TRV_ComputerSystem",
                                                "ElementName System Memory",
                                                "Name System Memory",
                                                "Caption System Memory",
                                                "Purpose System Memory",
                                                "DeviceID QZT:TRV_Memory:000",
                                                "Description Logical system memory",
                                                "EnabledDefault u16 2",
                                                "EnabledState u16 5",
                                                "RequestedState u16 12",
                                                "Access u16 3",
                                                "BlockSize u64 1",
                                                "ConsumableBlocks u64 68719476736",
                                                "NumberOfBlocks u64 68719476736",
                                                "StartingAddress u64 0",
                                                "EndingAddress u64 67108863",
                                                "Primordial bool true",
                                                "SequentialAccess bool false",
                                                "Volatile bool true",
                                                "HealthState u16 5",
                                                "OperationalStatus u16 {2}",
                                                "StatusDescriptions {System memory status: OK}"}));
    // Both boards count here, so the total is 2 * 32768 = 65536. The current and the target
    // configuration are the same on this machine; AlertsNameTheDimm has a case where the
    // configured mode differs.
    EXPECT_EQ(
        lines(only("TRV_MemoryRedundancySet")),
        (Texts{"Caption Memory Redundancy Set",
               "Description Memory Redundancy Set for Advanced Memory Protection",
               "ElementName Memory Redundancy Set", "InstanceID QZT:TRV_MemoryRedundancySet:001",
               "OperatingSpeed u32 1333", "AvailableMemory u32 65536", "TotalMemory u32 65536",
               "ConfigurationsAvailable {Advanced ECC, Online Spare, Mirrored}",
               "TargetConfiguration Advanced ECC", "RedundancyStatus u16 2",
               "CurrentConfiguration Advanced ECC", "TypeOfSet u16 {1}", "OtherTypeOfSet {Advanced ECC}"}));
    EXPECT_EQ(
        lines(only("TRV_MemoryCollection")),
        (Texts{"Caption Memory Collection", "Description Physical memory collection",
               "ElementName Memory Collection", "InstanceID QZT:TRV_MemoryCollection:001",
               "GroupOperationalStatus u16 {2}", "GroupStatusDescriptions {Memory collection status: OK}"}));
}

TEST_F(MemoryTest, MachinesWithAnEmptySocketAndWithoutTheService) {
    // Two sockets on one board, the second one empty because of its trailing 0. An empty socket
    // still brings its slot with location and associations, but nothing of a module: 3 * 2 + 9 + 2
    // * 4 + 5 = 28.
    resmem::Server server{{{0, 1, 1}, {0, 1, 2, 0}}};
    runOn(server);
    EXPECT_EQ(3 * WHOLE + BOARD + 2 * SOCKET + MODULE, checked());
    EXPECT_THAT(counts({"MemoryModuleSlot", "MemoryModule"}), ElementsAre(2, 1));
    EXPECT_EQ("9", text(only("TRV_MemoryBoardSlotLocation"), "ElementLocationTagDesc"));

    server.driver = false;
    runOn(server);
    // Without the driver the redundancy set and its hosting association are gone, which takes one
    // WHOLE, and so is the board's membership in that set, which is the 1 taken off. That leaves 4
    // + 8 + 8 + 5 = 25.
    EXPECT_EQ(2 * WHOLE + BOARD - 1 + 2 * SOCKET + MODULE, checked());
    EXPECT_THAT(counts({"MemoryRedundancySet", "HostedMemoryRedundancySet", "MemberOfMemoryRedundancySet"}),
                testing::Each(0));

    // The machine is unloaded between stop and restart, so the provider starts without finding
    // one. It still publishes 2 instances, and the poll still posts a status for the collection.
    stop();
    sim::Machine::unload();
    restart();
    EXPECT_EQ(WHOLE, checked());
    poll();
    EXPECT_THAT(receiver->posts, ElementsAre("PostStatus TRV_MemoryCollection 2"));
}

TEST_F(MemoryTest, BoardNumbersOfOtherMachines) {
    // Builds the table by hand, with one array and a device for each locator text. table.size()
    // grows with every push_back, so the devices get the numbers 1, 2, 3 in turn. Without locators
    // the table holds just the array, and the module has to come from the management controller's
    // records.
    auto const runWith = [&](Texts const& locators, json const& bmc = json::object()) {
        smbios::Table table{smbios::memoryArray(1)};
        for (std::string const& locator : locators) {
            table.push_back(smbios::memoryDevice({}, table.size(), locator));
        }
        runOn({}, {{"/machine", "ia64"}, {"/bmc", bmc}}, table);
    };
    json bmc = R"({"records": [{"type": 17, "entity": [32, 1], "physloc": [116, 255, 1, 1, 2, 255, 255, 3],
                                "fru": {"spdFormat": 3, "memoryBytes": 1073741824}}]})"_json;
    // The digits behind the tag, 3, 2 and 1, all occur among the bytes of the record's physical
    // location. The next run changes nothing but the manufacturer and product ids, and the middle
    // digit turns from 2 into 0.
    runWith({}, bmc);
    EXPECT_THAT(text(only("TRV_MemoryBoard"), "Tag"), testing::EndsWith("-321"));
    EXPECT_THAT(
        lines(only("TRV_MemoryModule")),
        IsSupersetOf({"IsSpeedInMhz bool false", "MaxMemorySpeed u32 0", "HealthState u16 0",
                      "OperationalStatus u16 {0}", "StatusDescriptions {Memory module status: Unknown}"}));
    bmc.update({{"manufacturerId", makerManufacturerId}, {"productId", productKX410t}});
    runWith({}, bmc);
    EXPECT_THAT(text(only("TRV_MemoryBoard"), "Tag"), testing::EndsWith("-301"));
    // A global outlives the machine it was set for. It is put back here so that the runs that
    // follow aren't treated as this product.
    gIs_KX410t_KX420t = 0;

    // The second board has no location, and its socket ends the build.
    runWith({"Board 1, DIMM 01", "Somewhere", "Board 2, DIMM 01"});
    checked();
    // Of the three devices the first two bring a board each, but just the first gets its socket
    // published. "Board 2, DIMM 01" comes after the one that ended the build and is missing,
    // although its own text could be read.
    EXPECT_THAT(counts({"MemoryBoard", "SystemMemoryBoardSlot", "MemoryModuleSlot"}), ElementsAre(2, 1, 1));
    EXPECT_THAT(
        log.texts(Logger::Level::Error),
        Contains(HasSubstr("TRVMemoryProvider: MemoryModuleSlot MRA failed to return physical location!")));
    // A board without a location still gets a name, a slot and a description. Its slot has the
    // number 0, and its size is given as -1 instead of being left out.
    CmpiInstance const board = find("TRV_MemoryBoard", "Name", "Physical Memory System Mainboard");
    EXPECT_EQ("-1", text(board, "TotalMemory"));
    EXPECT_THAT(lines(via(board, "TRV_MemoryBoardInSlot")),
                IsSupersetOf({"Number u16 0", "ConnectorType u16 {1}",
                              "OtherTypeDescription Memory Board Slot Unknown [instance id:0]"}));
}

TEST_F(MemoryTest, ModulesWithoutHostMemoryRealizeNothing) {
    // The service keeps its table, which can't be read a second time.
    runOn({smbios::dimmSockets({{0, 1}}, 1)});
    // Emptying the file has to wait until after runOn(), whose restart needs its contents. The
    // report and the poll then make the provider build its model again, this time without the
    // host's table.
    gVXRDriverIsLoaded = 0;
    machine->writeFile(smbios::devicePath, "");
    change({});
    poll();
    // The module and its slot come from the service and stay. With no instance of TRV_Memory there
    // is nothing for the module to realize, so that association has to vanish too and must not
    // point to a missing end.
    EXPECT_THAT(counts({"Memory", "RealizesMemoryModule", "MemoryModuleInSlot"}), ElementsAre(0, 0, 1));
    checked();
}

TEST_F(MemoryTest, FollowsTheLifeOfADimm) {
    // The steps build on each other and can't be reordered. In the events, 3:2005 is the
    // redundancy set's alert, 2:absent the board's, which has no trap id, and 1:6056 the module's;
    // AlertsNameTheDimm looks into the same three. The board stays marked after the repair, so the
    // last step has no second alert for it, whereas the module is told again.
    struct {
        char const* what;
        json values;
        char const* events;
        std::string status;
    } const steps[] = {
        {"it degrades", {{"dimms/2/3/degraded", true}, {"state", 2}}, "3:2005 2:absent 1:6056", "3"},
        {"something else changes", {{"dimms/1/1/inUse", false}}, "", "3"},
        {"it is repaired; its board stays marked",
         {{"dimms/2/3/degraded", false}, {"state", 0}},
         "4:2006",
         "2"},
        {"it fails", {{"dimms/2/3/failed", true}, {"state", 2}}, "3:2005 1:6056", "3"},
    };
    subscribe();
    // A healthy machine gives no events on the first poll, but its status is posted all the same.
    // The steps below clear the posts first, so this one doesn't count in them.
    EXPECT_EQ("", pollEvents());
    EXPECT_THAT(receiver->posts, ElementsAre("PostStatus TRV_MemoryCollection 2"));
    for (auto const& step : steps) {
        SCOPED_TRACE(step.what);
        receiver->posts.clear();
        change(step.values);
        EXPECT_EQ(step.events, pollEvents());
        // The second poll must be silent, because an alert is told once for a change and not once
        // per poll. Status posts are different: the two polls give two posts, even in the step
        // without events.
        EXPECT_EQ("", pollEvents());
        EXPECT_EQ(Texts(2, "PostStatus TRV_MemoryCollection 3"), receiver->posts);
        bool const degraded = step.status == "3";
        EXPECT_EQ(degraded ? "{3, 5}" : "{2}", text(module(2, 3), "OperationalStatus"));
        EXPECT_EQ(degraded ? "10" : "5", text(module(2, 3), "HealthState"));
        // The fault must not spread further than it should: the socket under the bad DIMM and the
        // DIMM beside it stay at {2}, while the board is marked along with the module.
        EXPECT_EQ("{2}", text(via(module(2, 3), "TRV_MemoryModuleInSlot"), "OperationalStatus"));
        EXPECT_EQ("{2}", text(module(2, 4), "OperationalStatus"));
        EXPECT_EQ("{3, 5}",
                  text(find("TRV_MemoryBoard", "Name", "Physical Memory Board 2"), "OperationalStatus"));
        // Memory as a whole and the redundancy set go back to 2 when the DIMM is repaired. The
        // collection doesn't, since the marked board is still one of its members.
        EXPECT_EQ('{' + step.status + '}', text(only("TRV_Memory"), "OperationalStatus"));
        EXPECT_EQ(step.status, text(only("TRV_MemoryRedundancySet"), "RedundancyStatus"));
        EXPECT_EQ("{Memory collection status: Degraded}",
                  text(only("TRV_MemoryCollection"), "GroupStatusDescriptions"));
    }
}

TEST_F(MemoryTest, AlertsNameTheDimm) {
    // Puts the common prefix before each part but leaves empty entries and "-1" as they are,
    // because those are published without it. The substr(2) drops the ", " in front of the first
    // entry, so the list must have at least one part.
    auto const oids = [](Texts const& parts) {
        std::string list;
        for (std::string const& part : parts) {
            list += ", " + (part.empty() || part == "-1" ? part : "1.3.6.1.4.1.32473." + part);
        }
        return "IndicationOIDs {" + list.substr(2) + '}';
    };
    // Set before the restart, so the configured mode differs from the current one from the start.
    // This is why the first alert names both, as "(Mirrored/Advanced ECC)", and the one after the
    // recovery just "(Mirrored)".
    machine->set("/memory/configuredMode", 7);
    restart();
    subscribe();
    change({{"dimms/2/3/degraded", true}, {"state", 2}});
    auto const alerts = poll();
    // An ASSERT and not an EXPECT, because the lines below index the three alerts and would read
    // past the end of a shorter list.
    ASSERT_EQ(3u, alerts.size());

    EXPECT_THAT(text(alerts[0], "Description"), testing::EndsWith("fail.(Mirrored/Advanced ECC)"));
    EXPECT_THAT(
        lines(alerts[0]),
        IsSupersetOf(Texts{"AlertingManagedElement " + only("TRV_MemoryRedundancySet").getPath().str(),
                           "tdyHoTrapFlags u32 12", "tdySiMemErrorIndex u32 65535",
                           oids({"0.2005", "", "", "2.2.4.14", "-1", "-1", "-1", "-1"})}));
    EXPECT_THAT(text(alerts[1], "Description"), testing::EndsWith("(Physical Memory Board 2)"));
    EXPECT_THAT(text(alerts[1], "AlertingManagedElement"), HasSubstr("TRV_MemoryBoard:Board2-2"));
    EXPECT_THAT(text(alerts[1], "IndicationOIDs"), testing::StartsWith("{-1,"));
    // The module's alert ties its numbers together: board 2 and module 3 appear as index
    // properties and again as the ending ".2.3" of the OIDs that point into a table. The size is
    // in units of 1024 bytes, 4294967296 / 1024 = 4194304.
    EXPECT_THAT(
        lines(alerts[2]),
        IsSupersetOf(Texts{"Description A memory module has failed or is predicted to fail.(Physical Memory "
                           "Module DIMM 3, Board 2)",
                           "AlertingManagedElement " + module(2, 3).getPath().str(), "TrapID u32 6056",
                           "tdyHoTrapFlags u32 12", "sysName rack1-server7", "tdyHeResMemBoardIndex u32 2",
                           "tdyHeResMemModuleIndex u32 3", "tdyHeResMemModuleSparePartNo ",
                           "tdySiMemModuleSize u32 4194304", "tdySiServerSystemId $SAMPLE1",
                           oids({"0.6056", "", "", "6.2.14.11.1.1.2.3", "6.2.14.11.1.2.2.3",
                                 "6.2.14.11.1.3.2.3", "2.2.4.5.1.3.2.3", "2.2.4.17"})}));

    change({{"state", 0}});
    auto const restored = poll().at(0);
    EXPECT_THAT(text(restored, "Description"), testing::EndsWith("(Mirrored)"));
    EXPECT_EQ("8", text(restored, "tdyHoTrapFlags"));
}

TEST_F(MemoryTest, WhatWasAnnouncedFollowsTheDimmAndNotItsPlaceInTheModel) {
    // Lists the module index of each alert from one poll. Since nothing is filtered, the lists
    // below also show that no alert about a board or the redundancy set comes along.
    auto const announced = [&] {
        Texts sockets;
        for (CmpiInstance const& alert : poll()) {
            sockets.push_back(text(alert, "tdyHeResMemModuleIndex"));
        }
        return sockets;
    };
    runOn({smbios::dimmSockets({{0, 1}}, 3)});
    subscribe();
    change({{"dimms/1/2/degraded", true}});
    EXPECT_THAT(announced(), ElementsAre("2"));
    // Removing DIMM 1 moves the others up: the modules were 1, 2, 3 and are now 2, 3. If the
    // provider remembered the second place as announced, it would tell DIMM 2 again and miss DIMM
    // 3, which now has that place.
    change({{"dimms/1/1/present", false}, {"dimms/1/3/degraded", true}});
    EXPECT_THAT(announced(), ElementsAre("3"));
    // DIMM 3 was announced before and DIMM 2 is gone, so there is nothing to tell. Being absent
    // also ends what was remembered about DIMM 2, so in the next step it is announced again, its
    // degraded mark still being set.
    change({{"dimms/1/1/present", true}, {"dimms/1/2/present", false}});
    EXPECT_THAT(announced(), IsEmpty());
    change({{"dimms/1/2/present", true}});
    EXPECT_THAT(announced(), ElementsAre("2")) << "what is put in its place is another";
}

TEST_F(MemoryTest, WatchesAllBoardsBesideTheSystemBoard) {
    // Three boards with 2 sockets each, the first on the system board: 3 * 2 + 3 * 9 + 6 * 9 = 87
    // instances and 6 * 4096 = 24576 megabytes. Without the sensor the fault is read from the
    // queued events, so the change has to carry one that names board and DIMM.
    runOn({.sockets = smbios::dimmSockets({{0, 255}, {0, 1}, {0, 2}}, 2),
           .arrays = {smbios::onSystemBoard, smbios::onMemoryBoard, smbios::onMemoryBoard},
           .sensor = false});
    EXPECT_EQ(3 * WHOLE + 3 * BOARD + 6 * (SOCKET + MODULE), checked());
    EXPECT_EQ("24576", text(only("TRV_MemoryRedundancySet"), "TotalMemory"));

    subscribe();
    change({{"dimms/2/2/degraded", true}, {"events", R"([{"code": 1, "board": 2, "dimm": 2}])"_json}});
    EXPECT_EQ("2:absent 1:6056", pollEvents());
    EXPECT_EQ("{3, 5}", text(module(2, 2), "OperationalStatus"));
    EXPECT_EQ("{3, 5}",
              text(find("TRV_MemoryBoard", "Name", "Physical Memory Board 2"), "OperationalStatus"));
    EXPECT_THAT(receiver->posts, ElementsAre("PostStatus TRV_MemoryCollection 3"));
}

TEST_F(MemoryTest, WatchesAndPublishesJustTheSocketsThatAreListed) {
    using smbios::dimmSockets;
    using smbios::onMemoryBoard;
    using smbios::onSystemBoard;
    // Processor 1 gets 8 sockets and processor 2 gets 4, whose numbers start at the argument: 1
    // begins anew for the second processor, and 9 counts on to 12. The 255 stands where a board
    // number would; such sockets are published under the processor's number, or as board 0 when
    // that is 0.
    auto const eightAndFour = [](int firstOfSecond) {
        auto sockets = dimmSockets({{1, 255}}, 8);
        for (int i = 0; i < 4; ++i) {
            sockets.push_back({2, 255, firstOfSecond + i});
        }
        return sockets;
    };
    auto const onBoth = dimmSockets({{0, 255}, {0, 1}}, 2);
    // The expected texts cover the two ways of numbering, gaps in boards and in sockets, and the
    // order of arrays. "The board's array first" expects the same result as the case before it, so
    // the order of the arrays must not decide which sockets go to which board.
    struct {
        char const* what;
        resmem::Server server;
        /// "BOARD: SOCKET …"
        Texts boards;
    } const cases[] = {
        {"unequal processors", {eightAndFour(1)}, {"1: 1 2 3 4 5 6 7 8", "2: 1 2 3 4"}},
        {"counted across them",
         {.sockets = eightAndFour(9), .sensor = false},
         {"1: 1 2 3 4 5 6 7 8", "2: 9 10 11 12"}},
        {"counted across processors 1 and 3",
         {.sockets = {{1, 255, 1}, {3, 255, 2}, {3, 255, 3}}, .sensor = false},
         {"1: 1", "3: 2 3"}},
        {"counted across them from 0",
         {.sockets = {{1, 255, 0}, {1, 255, 1}, {2, 255, 2}, {2, 255, 3}}, .sensor = false},
         {"1: 0 1", "2: 2 3"}},
        {"boards 1 and 3", {dimmSockets({{0, 1}, {0, 3}}, 2)}, {"1: 1 2", "3: 1 2"}},
        {"boards 1 and 3 of a processor", {dimmSockets({{1, 1}, {1, 3}}, 2)}, {"1: 1 2", "3: 1 2"}},
        {"system board and board, one array", {onBoth, {onSystemBoard}}, {"0: 1 2", "1: 1 2"}},
        {"the board's array first", {onBoth, {onMemoryBoard, onSystemBoard}}, {"0: 1 2", "1: 1 2"}},
        {"fewer arrays than boards",
         {dimmSockets({{0, 1}, {0, 2}, {0, 3}}, 1), {onMemoryBoard, onMemoryBoard}},
         {"1: 1", "2: 1", "3: 1"}},
        {"gaps between the sockets", {{{0, 1, 0}, {0, 1, 4}, {0, 1, 32}}}, {"1: 0 4 32"}},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.what);
        runOn(c.server);
        subscribe();
        checked();
        Texts boards;
        for (CmpiInstance const& board : manager.enumInstances(NAMESPACE, "TRV_MemoryBoard")) {
            boards.push_back(text(via(board, "TRV_MemoryBoardInSlot"), "Number") + ':');
            for (CmpiInstance const& socket :
                 manager.associators(board.getPath(), {"TRV_MemoryModuleSlotOnBoard", {}, {}, {}})) {
                boards.back() += ' ' + text(socket, "Number");
            }
        }
        EXPECT_EQ(c.boards, boards);
        EXPECT_EQ(c.server.sockets.size(), count("TRV_MemoryModule"));
        // A module has 4 GiB, so shifting the number of sockets by 32 gives the bytes: 2 sockets
        // are 8589934592. The count is widened to 64 bits first, because the result doesn't fit
        // into 32.
        EXPECT_EQ(std::to_string(uint64_t{c.server.sockets.size()} << 32),
                  text(only("TRV_Memory"), "NumberOfBlocks"));
        EXPECT_EQ("{2}", text(only("TRV_MemoryCollection"), "GroupOperationalStatus"));

        // The sockets fail one after another and stay failed, so a new failure has to be told even
        // though others are known already. The event itself names no place, which leaves the
        // provider to find the right DIMM. A board's alert may come first, so just the end of the
        // events is compared.
        for (smbios::DimmSocket const& socket : c.server.sockets) {
            machine->set(c.server.pointerTo(socket) + "/failed", true);
            change({{"events", R"([{"code": 3}])"_json}});
            EXPECT_THAT(pollEvents(), testing::EndsWith("1:6056")) << c.server.pointerTo(socket);
            EXPECT_EQ("{3}", text(only("TRV_Memory"), "OperationalStatus"));
            // On a board that isn't marked, the module alone must show.
            EXPECT_EQ("{3}", text(only("TRV_MemoryCollection"), "GroupOperationalStatus"));
        }
    }
}

TEST_F(MemoryTest, AnErrorIsToldWhenTheRomAnswersAgain) {
    auto const sockets = smbios::dimmSockets({{1, 255}}, 2);
    json const noCalls = {{"0x0203", "ioctl"}, {"0x0216", "ioctl"}};
    // Three ways for a source to go silent and answer again: failing calls with the sensor,
    // failing calls with queued events, and a management processor that can't be reached. The
    // silent value is written to the pointer before the fault, the answering one after it.
    struct {
        resmem::Server server;
        char const* pointer;
        json silent, answering;
    } const cases[] = {
        {{sockets}, "/memory/calls", noCalls, json::object()},
        {{.sockets = sockets, .sensor = false}, "/memory/calls", noCalls, json::object()},
        {{.sockets = sockets, .integrated = true}, "/managementProcessor/unreachable", true, false},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.server.sensor ? c.pointer : "queued events");
        runOn(c.server);
        subscribe();
        // The source goes silent before the DIMM fails, so the failure can't be read at first. The
        // report in change() must then neither raise an alert nor shrink the memory: 2 modules
        // still give 8589934592 bytes and 8192 megabytes.
        machine->set(c.pointer, c.silent);
        machine->set(c.server.pointerTo(sockets[1]) + "/failed", true);
        change({{"state", 2}, {"events", R"([{"code": 3}])"_json}});
        EXPECT_EQ("", pollEvents());
        EXPECT_EQ("8589934592", text(only("TRV_Memory"), "NumberOfBlocks"));
        EXPECT_EQ("8192", text(only("TRV_MemoryBoard"), "AvailableMemory"));
        resmem::pollNow(*gResMemMRI);
        // Polling while the source is silent must not count as an update. Otherwise the provider
        // would take the old values for new ones.
        EXPECT_FALSE(gIsMemoryUpdated());

        machine->set(c.pointer, c.answering);
        resmem::pollNow(*gResMemMRI);
        // The error wasn't lost while nothing answered: one poll of the service is enough to bring
        // the full set of alerts, without another report of the error.
        EXPECT_EQ("3:2005 2:absent 1:6056", pollEvents());
        EXPECT_EQ("{3, 5}", text(module(1, 2), "OperationalStatus"));
        EXPECT_EQ("{3}", text(only("TRV_Memory"), "OperationalStatus"));
        EXPECT_EQ("8589934592", text(only("TRV_Memory"), "NumberOfBlocks"));
        EXPECT_EQ("PostStatus TRV_MemoryCollection 3", receiver->posts.back());
    }
}

TEST_F(MemoryTest, HalfOfAMirroredBoardIsAvailable) {
    // The two modules of 4096 megabytes are both marked as redundant, so the total stays at 8192
    // and half of it, 4096, is available. The board and the redundancy set must agree on this.
    runOn({smbios::dimmSockets({{0, 1}}, 2)}, {{"/memory/currentMode", 7},
                                               {"/memory/dimms/1/1/redundant", true},
                                               {"/memory/dimms/1/2/redundant", true}});
    for (char const* className : {"TRV_MemoryBoard", "TRV_MemoryRedundancySet"}) {
        EXPECT_EQ("8192", text(only(className), "TotalMemory"));
        EXPECT_EQ("4096", text(only(className), "AvailableMemory"));
    }
}

TEST_F(MemoryTest, WhatWasNotToldComesWithTheNextChange) {
    // The file is written before the restart and makes the polls with a subscriber end with an
    // extra event, 100:absent. It shows that events do reach the subscriber even when no alert
    // about memory comes.
    machine->writeFile("/tmp/TRV.heartbeats", "");
    machine->set("/memory/dimms/1/1/degraded", true);
    restart();
    // Nobody has subscribed yet, so there are no events, but the status is posted anyway. The
    // alerts aren't used up by this: subscribing alone brings just the heartbeat, and the next
    // report, though it changes nothing, brings them.
    change({{"dimms/2/3/degraded", true}, {"state", 2}});
    EXPECT_EQ("", pollEvents());
    EXPECT_THAT(receiver->posts, ElementsAre("PostStatus TRV_MemoryCollection 3"));
    subscribe();
    EXPECT_EQ("100:absent", pollEvents());
    change({});
    // Two DIMMs on different boards are waiting, 1 on board 1 and 3 on board 2. Behind the one
    // alert for the redundancy set, each gives a board's alert followed by the module's, and the
    // heartbeat comes last.
    EXPECT_EQ("3:2005 2:absent 1:6056 2:absent 1:6056 100:absent", pollEvents());
}

TEST(MemoryRollUpTest, Table) {
    // The order within a list matters, so rows that look alike aren't duplicates: modules {3, 6}
    // give 3, but {6, 3} give 0. Boards can outweigh modules, as {0, 6} with {2} gives 6. Empty
    // lists give 2. The last row repeats boards {2, 6} with modules {2}, this time redundant, and
    // expects 3 instead of 6.
    struct {
        std::vector<uint16_t> boards, modules;
        int expected;
        bool redundant = false;
    } const cases[] = {
        {{}, {}, 2},         {{2, 2}, {2, 2}, 2}, {{2}, {2, 2, 3}, 3},
        {{2}, {3, 6}, 3},    {{2}, {6}, 0},       {{2}, {6, 3}, 0},
        {{2}, {6, 2, 3}, 3}, {{2}, {0, 2}, 0},    {{2}, {0, 3}, 3},
        {{0, 2}, {2}, 0},    {{0}, {3}, 3},       {{0, 3}, {2}, 3},
        {{0, 6}, {2}, 6},    {{3, 2}, {0}, 3},    {{3, 6}, {2}, 6},
        {{2, 6}, {2}, 6},    {{6, 3}, {3}, 6},    {{5}, {3}, 0},
        {{5, 6}, {2}, 0},    {{5, 6}, {3}, 3},    {{2, 6}, {2}, 3, true},
    };
    for (auto const& c : cases) {
        EXPECT_EQ(c.expected, rollUpMemory(c.boards, c.modules, c.redundant))
            << testing::PrintToString(c.boards) << testing::PrintToString(c.modules);
    }
}

TEST_F(MemoryTest, ListsOfDifferentLengthsArePublishedWhole) {
    // The instance is made directly from data with 3 statuses and 2 descriptions. Neither list may
    // be cut to the length of the other or filled up; the mismatch is logged as one error, and the
    // instance is still published.
    ModuleData data;
    data.setOperationalStatus({3, 5, 2});
    data.setStatusDescriptions({"a", "b"});
    EXPECT_THAT(lines(TRV_MemoryModule(logger, 0, data).getInstance()),
                IsSupersetOf({"OperationalStatus u16 {3, 5, 2}", "StatusDescriptions {a, b}"}));
    EXPECT_THAT(
        log.texts(Logger::Level::Error),
        ElementsAre("MemoryModuleMRADataObject didn't give same number of elements for getOperationStatus "
                    "(3 elements) does not getStatusDescriptions (2 elements)"));
}

TEST_F(MemoryTest, QueriesSeeAWholeModelWhilePollsRebuildIt) {
    runOn({smbios::dimmSockets({{1, 255}, {2, 255}}, 2)});
    Logger::setLevel(Logger::Level::Warn);
    subscribe();
    // Taken once before the clients start. The path must stay valid while the model is rebuilt,
    // because the clients keep using it.
    auto const dimm = module(2, 1).getPath();
    std::vector<std::jthread> clients;
    for (int i = 0; i < 3; ++i) {
        clients.emplace_back([&](std::stop_token const& stop) {
            while (!stop.stop_requested()) {
                // The machine has 2 * 2 modules, and a module has 4 associations besides itself,
                // which is MODULE - 1. A client that saw a model under construction would get
                // smaller numbers.
                EXPECT_EQ(4u, manager.enumInstances(NAMESPACE, "TRV_MemoryModule").size());
                EXPECT_EQ(4u, manager.referenceNames(dimm).size());
                only("TRV_MemoryCollection");
                manager.enumInstances(NAMESPACE, "TRV_MemoryBoardSlotLocation");
                std::this_thread::yield();
            }
        });
    }
    size_t alerts = 0;
    for (int round = 0; round < 10; ++round) {
        // The DIMM degrades in the even rounds and is repaired in the odd ones, so its failure is
        // news again 5 times.
        change({{"dimms/2/1/degraded", round % 2 == 0}});
        alerts += poll().size();
    }
    // Five alerts come from rounds 0, 2, 4, 6 and 8. The one over comes a single time, as the
    // board's alert does in FollowsTheLifeOfADimm. Afterwards the jthread destructors ask the
    // clients to stop and join them, before the path they use is destroyed.
    EXPECT_EQ(1u + 5, alerts);
}

}  // namespace

}  // namespace TRV
