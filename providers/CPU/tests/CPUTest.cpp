/*
 * Checks the CPU plugin from the client's side: a test puts an SMBIOS table and a management log
 * on a simulated machine, starts the plugin on them, and compares the published instances, alerts,
 * posted statuses and log messages with expected texts. A new table takes effect only through the
 * restart in the fixture's helper. Failures in the log count in two ways: for the processors at
 * the start, and for the collection at later polls too. Tests that set up nothing run on the
 * fixture's default machine, which has two processors. The last test calls joinPosition directly
 * and needs no machine.
 */
#include <gmock/gmock.h>

#include <nlohmann/json.hpp>
#include <thread>

#include "../Chips.h"
#include "ManagedResourceInterfaces/SmBios/testing/SmBiosTable.h"
#include "ProviderFramework/testing/Describe.h"
#include "ProviderFramework/testing/PluginCheck.h"
#include "ProviderFramework/testing/PluginTest.h"
#include "ProviderFramework/testing/StatusReceiver.h"
#include "ProviderFramework/util/LocationLists.h"

namespace TRV {

namespace {

using smbios::processor;
using smbios::processorInfo;
using testing::ElementsAre;
using testing::IsEmpty;
using Texts = std::vector<std::string>;

class CPUTest : public PluginTest {
  protected:
    // The log is cleared just before the restart, so whatever a test finds in it was written by
    // the start on this table or later.
    void runOn(smbios::Table const& table) {
        machine->writeFile(smbios::devicePath, smbios::device(table));
        log.clear();
        restart();
    }
    /// Processors that have these statuses from the start, in sockets 11, 12, …
    void runWith(std::vector<int> const& statuses) {
        // Statuses 2 and 5 share the code 0x41: the table alone cannot mark a processor as about
        // to fail, and only the log entry added below sets the two apart. A status without a code
        // here makes at() throw.
        std::map<int, uint8_t> const codes = {{0, 0x40}, {2, 0x41}, {5, 0x41}, {10, 0x42}, {6, 0x43}};
        // Drops the failures of an earlier run in the same test, which would otherwise still count
        // against their sockets, and leaves an array to which logFailure can append.
        machine->set("/bmc/log", nlohmann::json::array());
        smbios::Table table;
        // Raised before its first use, so the second processor sits in socket 12 but is still
        // published as "Proc 2". Keeping sockets and positions apart shows up code that takes one
        // for the other.
        int socket = 10;
        for (int const status : statuses) {
            ++socket;
            table.insert(table.end(), {processor(socket).byte(24, codes.at(status)), processorInfo(socket),
                                       smbios::cache(socket, 1)});
            // Logged before runOn restarts the plugin, because a processor takes its status at the
            // start; an entry made later would reach only the collection.
            if (status == 5) {
                logFailure(socket);
            }
        }
        runOn(table);
    }
    // In a JSON pointer "-" names the place after the last element, so each call appends an entry.
    // The socket in its data ties the failure to a processor.
    void logFailure(int socket) {
        machine->set("/bmc/log/-", {{"severity", 9}, {"class", 5}, {"code", 1}, {"data", {socket, 0}}});
    }
    // Instances come in the order of processor, core and thread, so on the default machine the
    // last thread is "Processor:2 Core:4 Thread:2". The class must have at least one instance, as
    // the index is the size less one.
    CmpiCpp::CmpiInstance last(char const* className) {
        auto const all = manager.enumInstances(NAMESPACE, className);
        return all.at(all.size() - 1);
    }

    // Keeps each post as a text such as "PostStatus TRV_ProcessorCollection 2". It lives as long
    // as the fixture, across restarts of the plugin, so posts pile up until a test clears them.
    std::shared_ptr<StatusReceiver> const receiver = StatusReceiver::addTo(manager);
};

TEST_F(CPUTest, PublishesWhatTheClientsExpect) {
    PluginCheck const check(manager, plugin.provider);
    EXPECT_THAT(check.problems(), IsEmpty());
    // Two instances exist without any processor: the collection and its association with the
    // system. Each of the two processors adds 10 single ones, and its 3 caches, 4 cores and 8
    // threads each bring one association along: 2 + 2 * (10 + 6 + 8 + 16) = 82.
    EXPECT_EQ(2u + 2 * (10 + 2 * 3 + 2 * 4 + 2 * 8), check.instances());
    // 17 is the CMPI code for a method that was not found. Only the start is compared, as more
    // text may follow the code.
    EXPECT_THAT(call("TRV_Processor", "Reset"), testing::StartsWith("failure 17"));

    // The texts are compared whole, so a renamed, additional or reordered key fails here.
    std::pair<char const*, char const*> const keys[] = {
        {"TRV_Processor", "SystemCreationClassName SystemName CreationClassName DeviceID"},
        {"TRV_CacheMemory", "SystemCreationClassName SystemName CreationClassName DeviceID"},
        {"TRV_ProcessorChip", "CreationClassName Tag"},
        {"TRV_ProcessorLocation", "Name PhysicalPosition"},
    };
    for (auto const& row : keys) {
        EXPECT_EQ(row.second, describeKeys(last(row.first)));
    }
    // Each text pairs a role with the class found at that end. The order of the roles counts too:
    // some rows begin with PartComponent, others with GroupComponent.
    std::pair<char const*, char const*> const associations[] = {
        {"TRV_HostedProcessorCollection", "Antecedent:TRV_ComputerSystem Dependent:TRV_ProcessorCollection"},
        {"TRV_SystemProcessor", "PartComponent:TRV_Processor GroupComponent:TRV_ComputerSystem"},
        {"TRV_MemberOfProcessorCollection", "Collection:TRV_ProcessorCollection Member:TRV_Processor"},
        {"TRV_ProcessorElementCapabilities",
         "ManagedElement:TRV_Processor Capabilities:TRV_ProcessorCapabilities"},
        {"TRV_RealizesProcessor", "Antecedent:TRV_ProcessorChip Dependent:TRV_Processor"},
        {"TRV_ProcessorElementLocation", "PhysicalLocation:TRV_ProcessorLocation Element:TRV_ProcessorChip"},
        {"TRV_SystemPhysicalProcessor",
         "PartComponent:TRV_ProcessorChip GroupComponent:TRV_ComputerSystemChassis"},
        {"TRV_AssociatedProcessorCacheMemory", "Antecedent:TRV_CacheMemory Dependent:TRV_Processor"},
        {"TRV_ProcessorCoreComponent", "GroupComponent:TRV_Processor PartComponent:TRV_ProcessorCore"},
        {"TRV_HWThreadComponent", "GroupComponent:TRV_ProcessorCore PartComponent:TRV_HardwareThread"},
    };
    for (auto const& row : associations) {
        EXPECT_EQ(row.second, describeKeys(last(row.first)));
    }
}

TEST_F(CPUTest, ShowsEveryProperty) {
    std::string const host = "string SystemName = " + TRVUtil::getHostName();
    std::string const description =
        "string Description = Manufacturer: Sample Silicon Family: Other 2.4GHz (x86 Family 1 Model 12 "
        "Stepping 2)";
    std::string const place = "CPU Socket 2, Board 0";
    std::string const title = "Processor in " + place;
    // The expected Name is computed from this value instead of being spelled out, so the test
    // checks which location goes into it, not how physlocToUniqueID encodes one.
    physloc_t const location = {{0x11, 255, 2, 0, 255, 255, 255, 255}};

    // The rows describe the last instance of each class, hence processor 2, core 4, thread 2 and
    // the level 3 cache. The lists are complete and ordered, so a new property must be added here
    // at its place. The cache size is counted in blocks of one byte: 12 * 1024 * 1024 = 12582912.
    // The association row takes its two paths from the last cache and the last processor, which
    // checks that these belong together.
    std::pair<char const*, Texts> const classes[] = {
        {"TRV_ProcessorCollection",
         {"string InstanceID = QZT:TRV_ProcessorCollection-1",
          "string Caption = Processor Package Collection", "string ElementName = TRV_ProcessorCollection",
          "string Description = A collection of processor packages with group aggregate status",
          "uint16 GroupOperationalStatus = {2, 2, 2}", "string GroupStatusDescriptions = {OK, OK, OK}"}},
        {"TRV_Processor",
         {"string Caption = " + title,
          "string ElementName = " + title,
          "string Name = " + title,
          description,
          "uint16 OperationalStatus = {2}",
          "uint16 HealthState = 5",
          "string StatusDescriptions = {OK}",
          "uint16 EnabledState = 2",
          "uint16 RequestedState = 12",
          "uint16 EnabledDefault = 2",
          "string SystemCreationClassName = TRV_ComputerSystem",
          host,
          "string CreationClassName = TRV_Processor",
          "string DeviceID = Proc 2",
          "uint16 CPUStatus = 1",
          "uint16 Family = 1",
          "uint32 MaxClockSpeed = 4800",
          "uint32 CurrentClockSpeed = 2400",
          "uint16 DataWidth = 64",
          "uint16 AddressWidth = 64",
          "uint32 ExternalBusClockSpeed = 133",
          "uint16 Characteristics = {3, 2}",
          "uint16 NumberOfEnabledCores = 4",
          "string Role = Central Processor",
          "string Stepping = 2",
          "string UniqueID = Proc 2"}},
        {"TRV_ProcessorCapabilities",
         {"string Caption = Processor Capabilities", "string Description = Processor Capabilities",
          "string ElementName = Processor Capabilities",
          "string InstanceID = QZT:TRV_ProcessorCapabilities:2", "uint16 NumberOfProcessorCores = 4",
          "uint16 NumberOfHardwareThreads = 8", "boolean ElementNameEditSupported = false",
          "boolean VirtualizationTechnologyStatus = true"}},
        {"TRV_CacheMemory",
         {"string Caption = Level 3 Unified Cache", "string Description = Level 3 Unified Cache",
          "string ElementName = Level 3 Unified Cache", "uint16 OperationalStatus = {2}",
          "uint16 HealthState = 5", "string StatusDescriptions = {OK}", "uint16 EnabledState = 5",
          "uint16 RequestedState = 12", "uint16 EnabledDefault = 2",
          "string SystemCreationClassName = TRV_ComputerSystem", host,
          "string CreationClassName = TRV_CacheMemory", "string DeviceID = Proc 2 Level 3 Unified Cache",
          "uint64 BlockSize = 1", "uint64 NumberOfBlocks = 12582912", "boolean Primordial = false"}},
        {"TRV_AssociatedProcessorCacheMemory",
         {"uint16 Level = 3", "uint16 WritePolicy = 2", "uint16 CacheType = 4", "uint16 ReadPolicy = 0",
          "uint16 Associativity = 7", "reference Antecedent = " + last("TRV_CacheMemory").getPath().str(),
          "reference Dependent = " + last("TRV_Processor").getPath().str()}},
        {"TRV_ProcessorCore",
         {"string Caption = Processor:2 Core:4", "string ElementName = Processor:2 Core:4",
          "string Name = Processor:2 Core:4", description + " (Processor:2 Core:4)",
          "uint16 OperationalStatus = {2}", "uint16 HealthState = 5", "string StatusDescriptions = {OK}",
          "uint16 EnabledState = 2", "uint16 RequestedState = 12", "uint16 EnabledDefault = 2",
          "string InstanceID = QZT:TRV_ProcessorCore Proc:2 Core:4", "uint16 CoreEnabledState = 2",
          "uint16 Characteristics = {3, 2}", "boolean Bootstrap = false"}},
        {"TRV_HardwareThread",
         {"string Caption = Processor:2 Core:4 Thread:2", "string ElementName = Processor:2 Core:4 Thread:2",
          "string Name = Processor:2 Core:4 Thread:2", description + " (Processor:2 Core:4 Thread:2)",
          "uint16 OperationalStatus = {2}", "uint16 HealthState = 5", "string StatusDescriptions = {OK}",
          "uint16 EnabledState = 2", "uint16 RequestedState = 12", "uint16 EnabledDefault = 2",
          "string InstanceID = QZT:TRV_HardwareThread Proc:2 Core:4 Thread:2"}},
        {"TRV_ProcessorChip",
         {"string Caption = " + title, "string Name = " + title, "string ElementName = " + title,
          "uint16 OperationalStatus = {2}", "uint16 HealthState = 5", "string StatusDescriptions = {OK}",
          "string Tag = Sample Silicon Other (" + place + ")", "string Manufacturer = Sample Silicon",
          description, "string Model = Model 12", "string Version = Model 12 Stepping 2",
          "string ProcessorChipRevision = Stepping 2", "string CreationClassName = TRV_ProcessorChip",
          "boolean PoweredOn = true", "boolean CanBeFRUed = true", "uint16 RemovalConditions = 3"}},
        {"TRV_ProcessorLocation",
         {"string Name = " + TRVPhysloc::physlocToUniqueID("TRV_ProcessorLocation", location, 2),
          "string PhysicalPosition = 2:0", "string Caption = " + title, "string ElementName = " + title,
          "string ElementLocationTag = " + place, "uint16 ElementLocationTagDesc = 14", description,
          "string LocationInformation = {2, 0}", "uint16 LocationInfoDesc = {2, 4}"}},
    };
    for (auto const& row : classes) {
        EXPECT_THAT(describe(last(row.first)), testing::ElementsAreArray(row.second)) << row.first;
    }
    // The rows above see only the last core, whose flag is false. The core that has it set is the
    // third of processor 1, so a flag simply given to the first core would fail.
    EXPECT_EQ("true", text(find("TRV_ProcessorCore", "Name", "Processor:1 Core:3"), "Bootstrap"));
}

TEST_F(CPUTest, ShowsWhatAnOldTableTells) {
    // The structure ends at offset 35, just before the core count, and its three clock words are
    // zero. Clocks that are present but zero are published as 0, whereas counts that the table
    // lacks are left out, and the data width falls back to 32.
    runOn({processor(1).word(18, 0).word(20, 0).word(22, 0).cut(35)});
    EXPECT_THAT(describe(only("TRV_Processor")),
                testing::IsSupersetOf({"uint32 MaxClockSpeed = 0", "uint32 CurrentClockSpeed = 0",
                                       "uint32 ExternalBusClockSpeed = 0", "uint16 DataWidth = 32",
                                       "uint16 Characteristics = {3}"}));
    EXPECT_EQ("absent", text(only("TRV_Processor"), "NumberOfEnabledCores"));
    EXPECT_EQ("absent", text(only("TRV_ProcessorCapabilities"), "NumberOfProcessorCores"));
    EXPECT_EQ("absent", text(only("TRV_ProcessorCapabilities"), "NumberOfHardwareThreads"));
    // With no cache, core or thread to show, the two fixed instances and the processor's own 10
    // remain.
    EXPECT_EQ(2u + 10, PluginCheck(manager, plugin.provider).instances());
}

TEST_F(CPUTest, SharesTheThreadsAmongTheCores) {
    // Threads are shown only if they divide evenly: 8 over 4 cores gives 2 each. 6 % 4 leaves 2,
    // so none is shown and the warning comes 4 times, as often as there are cores. 2 threads for 4
    // cores would leave a remainder as well, but only the warning about too few is expected, so
    // that check has to come first. A count of 0 shows no thread and warns of nothing.
    struct {
        uint8_t cores, threads;
        size_t shown;
        Texts warnings;
    } const cases[] = {
        {4, 8, 8, {}},
        {4, 4, 4, {}},
        {4, 6, 0, Texts(4, "threads % cores != 0, threads: 6 cores: 4 proc: 1")},
        {4, 2, 0, Texts(4, "threads per processor is less than max cores! threads: 2 maxcores: 4 proc: 1")},
        {4, 0, 0, {}},
        {0, 8, 0, {}},
    };
    for (auto const& test : cases) {
        SCOPED_TRACE(&test - cases);
        // Byte 35 holds the cores, 36 the enabled cores and 37 the threads. The processor is in
        // socket 7 while the warnings say "proc: 1", because they count by position.
        runOn({processor(7).byte(35, test.cores).byte(36, 3).byte(37, test.threads)});
        EXPECT_EQ("3", text(only("TRV_Processor"), "NumberOfEnabledCores"));
        EXPECT_EQ(test.cores == 0 ? "absent" : "4",
                  text(only("TRV_ProcessorCapabilities"), "NumberOfProcessorCores"));
        EXPECT_EQ(test.warnings, log.texts(Logger::Level::Warn));
        // There is an instance for each core that the table reports, not just for the 3 enabled
        // ones.
        EXPECT_EQ(test.cores, count("TRV_ProcessorCore"));
        EXPECT_EQ(test.shown, count("TRV_HardwareThread"));
        EXPECT_EQ(test.shown, count("TRV_HWThreadComponent"));
    }
}

TEST_F(CPUTest, RunsWithoutAProcessor) {
    // With this file in place each poll after subscribe() brings event 100, which shows that
    // events still flow when there is no processor to check.
    machine->writeFile("/tmp/TRV.heartbeats", "");
    runOn({});
    EXPECT_THAT(log.texts(Logger::Level::Error), IsEmpty());
    EXPECT_EQ(2u, PluginCheck(manager, plugin.provider).instances());
    EXPECT_EQ("", pollEvents());
    subscribe();
    EXPECT_EQ("100:absent", pollEvents());
    EXPECT_EQ("100:absent", pollEvents());
}

TEST_F(CPUTest, EveryPartHasTheStatusOfItsProcessor) {
    struct {
        int status;
        char const *health, *description, *poweredOn;
    } const cases[] = {{0, "0", "{Unknown}", "false"},
                       {2, "5", "{OK}", "true"},
                       {5, "20", "{Predicted failure}", "false"},
                       {6, "25", "{Error}", "false"},
                       {10, "15", "{Stopped}", "false"}};
    for (auto const& test : cases) {
        // A healthy processor comes first and the tested one second, where last() finds it; a part
        // that took its status from the wrong processor would show 2.
        runWith({2, test.status});
        for (char const* const className : {"TRV_Processor", "TRV_CacheMemory", "TRV_ProcessorCore",
                                            "TRV_HardwareThread", "TRV_ProcessorChip"}) {
            SCOPED_TRACE(std::string(className) + test.description);
            auto const part = last(className);
            EXPECT_EQ("{" + std::to_string(test.status) + "}", text(part, "OperationalStatus"));
            EXPECT_EQ(test.health, text(part, "HealthState"));
            EXPECT_EQ(test.description, text(part, "StatusDescriptions"));
        }
        EXPECT_EQ(test.poweredOn, text(last("TRV_ProcessorChip"), "PoweredOn"));
    }
}

TEST_F(CPUTest, TellsOnceOfProcessorsThatAreNotWell) {
    runWith({2, 5, 6, 10, 0});
    // A poll without a subscriber does not even check the processors, so it uses up no alert: the
    // first poll after subscribe() still brings all three.
    EXPECT_EQ("", pollEvents());
    EXPECT_FALSE(log.contains("checking CPU status"));
    subscribe();
    auto const alerts = poll();
    EXPECT_TRUE(log.contains("checking CPU status id: 4 status : 10"));
    // Statuses 5, 6 and 10 give one alert each; 2 (OK) and 0 (unknown) give none.
    ASSERT_EQ(3u, alerts.size());

    // The processor's number follows the description without a space. Only the predicted failure
    // has a trap; the other alerts leave TrapID out.
    struct {
        char const *processor, *event, *description, *trap;
    } const expected[] = {
        {"Proc 2", "3", "CPU Predictive Failure Notification2", "1001"},
        {"Proc 3", "1", "CPU Failed Power on Self Test (POST)3", "absent"},
        {"Proc 4", "2", "CPU has been disabled by BIOS or EFI4", "absent"},
    };
    for (size_t i = 0; i < alerts.size(); ++i) {
        EXPECT_EQ(expected[i].event, text(alerts[i], "EventID"));
        EXPECT_EQ(expected[i].description, text(alerts[i], "Description"));
        EXPECT_EQ(expected[i].trap, text(alerts[i], "TrapID"));
        EXPECT_EQ(find("TRV_Processor", "DeviceID", expected[i].processor).getPath().str(),
                  text(alerts[i], "AlertingManagedElement"));
    }
    // The trap's properties come last, so the final six can be compared without the rest. The slot
    // is socket 12, not the processor's number 2, and the first OID ends in the trap's number.
    auto const failing = describe(alerts[0]);
    EXPECT_THAT(
        Texts(failing.end() - 6, failing.end()),
        ElementsAre("uint32 TrapID = 1001", "uint32 tdyHoTrapFlags = 12",
                    "string sysName = " + TRVUtil::getHostName(), "uint32 tdySeCpuSlot = 12",
                    "uint32 tdySeCpuSocketNumber = 0",
                    "string IndicationOIDs = {1.3.6.1.4.1.32473.0.1001, , , 1.3.6.1.4.1.32473.1.2.2.1.1.2.2, "
                    "1.3.6.1.4.1.32473.1.2.2.1.1.9.2}"));
    // An alert without a trap has -1 in the first place, and exactly four entries must follow, so
    // the list keeps the same length of five.
    EXPECT_THAT(text(alerts[1], "IndicationOIDs"), testing::MatchesRegex("\\{-1(,[^,]*){4}\\}"));
    EXPECT_EQ("", pollEvents());
}

TEST_F(CPUTest, PostsTheWorstStatusAtEveryPoll) {
    // The group's list starts with the worst status, followed by that of each processor. From best
    // to worst the order is 2, 0, 10, 5, 6, so a numeric maximum would be wrong: {10, 5, 10, 0}
    // gives 5. Pairs given in both orders make sure that place does not decide. Without processors
    // the group counts as OK.
    struct {
        std::vector<int> statuses;
        char const *worst, *group;
    } const cases[] = {
        {{}, "2", "{2}"},
        {{2, 0}, "0", "{0, 2, 0}"},
        {{0, 2}, "0", "{0, 0, 2}"},
        {{10, 0}, "10", "{10, 10, 0}"},
        {{0, 10}, "10", "{10, 0, 10}"},
        {{10, 5, 10, 0}, "5", "{5, 10, 5, 10, 0}"},
        {{5, 6}, "6", "{6, 5, 6}"},
        {{6, 5, 2}, "6", "{6, 6, 5, 2}"},
    };
    for (auto const& test : cases) {
        runWith(test.statuses);
        EXPECT_EQ(test.group, text(only("TRV_ProcessorCollection"), "GroupOperationalStatus"));
        // Drops what earlier cases posted. The two polls must then give two equal posts, as the
        // status is posted each time, changed or not, and without a subscription.
        receiver->posts.clear();
        poll();
        poll();
        EXPECT_EQ(Texts(2, std::string("PostStatus TRV_ProcessorCollection ") + test.worst), receiver->posts);
    }
}

TEST_F(CPUTest, OnlyTheCollectionFollowsALaterFailure) {
    subscribe();
    EXPECT_EQ("", pollEvents());
    // The failure comes after the start. The next poll posts the collection as 5, but no alert
    // goes out and processor 2 keeps its status of 2. The two posts expected below are those of
    // the polls before and after this entry.
    logFailure(2);
    EXPECT_EQ("", pollEvents());
    EXPECT_THAT(receiver->posts,
                ElementsAre("PostStatus TRV_ProcessorCollection 2", "PostStatus TRV_ProcessorCollection 5"));
    EXPECT_EQ("{5, 2, 5}", text(only("TRV_ProcessorCollection"), "GroupOperationalStatus"));
    EXPECT_EQ("{Predicted failure, OK, Predicted failure}",
              text(only("TRV_ProcessorCollection"), "GroupStatusDescriptions"));
    EXPECT_EQ("{2}", text(last("TRV_Processor"), "OperationalStatus"));
}

TEST_F(CPUTest, WorkerAndClientsWalkTheAdapterInTurn) {
    Logger::setLevel(Logger::Level::Warn);
    // The client enumerates on its own thread while this one polls; a walk disturbed by the other
    // would show as a missing or wrong status. The jthread joins when it goes out of scope, so the
    // client has finished before the fixture is torn down.
    std::jthread const client([&] {
        for (int round = 0; round < 50; ++round) {
            EXPECT_EQ("{2, 2, 2}", text(only("TRV_ProcessorCollection"), "GroupOperationalStatus"));
        }
    });
    for (int round = 0; round < 50; ++round) {
        poll();
    }
}

TEST(ProcessorPosition, JoinsTheTextsOfTheLocation) {
    // The numbers affect the order, but not as a plain sort: A, B, C with 2, 0, 0 gives B:A:C,
    // where a stable sort would give B:C:A. The lists may differ in length: a text without a
    // number is still shown, and a number without a text is ignored. An empty text keeps its
    // colon.
    std::pair<LocationLists, char const*> const cases[] = {
        {{{}, {}}, ""},
        {{{"A"}, {0}}, "A"},
        {{{"A", "B"}, {0, 1}}, "A:B"},
        {{{"A", "B", "C"}, {2, 0, 0}}, "B:A:C"},
        {{{"A", "B"}, {0}}, "A:B"},
        {{{"A"}, {2, 0}}, "A"},
        {{{"", "B"}, {2, 4}}, ":B"},
    };
    for (auto const& test : cases) {
        EXPECT_EQ(test.second, joinPosition(test.first));
    }
}

}  // namespace

}  // namespace TRV
