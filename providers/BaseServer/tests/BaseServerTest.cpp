/*
 * Tests the base server provider from outside, through a simulated machine and object manager. A
 * typical test sets values on the machine, restarts the provider so that it begins without its
 * earlier state, and compares what requests, method calls and polls return. Alerts come from
 * poll() and flow only after subscribe(), so several tests poll before it to show that nothing is
 * sent or lost. Others cover missing adapters, a failed build and requests from several threads.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <new>
#include <nlohmann/json.hpp>
#include <thread>

#include "ProviderFramework/provider/InterfaceCasts.h"
#include "ProviderFramework/testing/PluginCheck.h"
#include "ProviderFramework/testing/PluginTest.h"
#include "ProviderFramework/util/TRVUtil.h"

namespace TRV {

namespace {

using CmpiCpp::CmpiContext;
using CmpiCpp::CmpiData;
using CmpiCpp::CmpiStatus;
using testing::IsEmpty;
using testing::IsSupersetOf;
using testing::StartsWith;

// The using declaration keeps the base class's call() visible, which the shorter overload here
// would otherwise hide.
class BaseServerTest : public PluginTest {
  protected:
    using PluginTest::call;
    // Gives the method's return value as text, or "failure" with the CMPI code and message, so one
    // comparison covers both outcomes.
    std::string call(char const* method, Arguments const& arguments = {}) {
        return call(CLASS_COMPUTER_SYSTEM, method, arguments);
    }
    // The status has to be passed as a 16-bit number, which the parameter type sees to even for
    // plain literals.
    std::string post(std::string const& className, uint16_t status) {
        return call("PostStatus", {{"ClassName", className}, {"Status", status}});
    }
};

// The first entry of each list is the server's own; the posted classes follow in the order of
// their names, whatever the order of the posts.
TEST_F(BaseServerTest, FoldsThePostedStatuses) {
    constexpr char SOME[] =
        "One or more of the subsystems that make up this computer system have an Operational status value "
        "of ";
    // In the second case Power posts 6 and Fan 2. The server takes the worst, 6, and the list
    // becomes "6, 2, 6": server, Fan, Power. A 7 counts as 6 for the server and a 10 as 3, while
    // 12, 0, 1 and 8 leave it at 2. In the last case the second post of TRV_MPCollection replaces
    // the first, and that class precedes TRV_MemoryCollection because capitals sort before small
    // letters.
    struct {
        std::vector<std::pair<char const*, uint16_t>> posts;
        std::string classes, statuses, descriptions, healthState, status;
    } const cases[] = {
        {{}, "", "2", "OK", "0", "OK"},
        {{{"TRV_PowerCollection", 6}, {"TRV_FanCollection", 2}},
         ", TRV_FanCollection, TRV_PowerCollection",
         "6, 2, 6",
         SOME + std::string("Error, OK, Error"),
         "20",
         "Error"},
        {{{"A", 7}}, ", A", "6, 7", SOME + std::string("Error, Non-recoverable error"), "20", "Error"},
        {{{"A", 10}}, ", A", "3, 10", SOME + std::string("Degraded, Stopped"), "10", "Degraded"},
        {{{"A", 12}, {"B", 0}, {"C", 1}, {"D", 8}},
         ", A, B, C, D",
         "2, 12, 0, 1, 8",
         "OK, No contact, Unknown, Other, Starting",
         "5",
         "OK"},
        {{{"TRV_MemoryCollection", 25}, {"TRV_MPCollection", 5}, {"TRV_MPCollection", 2}},
         ", TRV_MPCollection, TRV_MemoryCollection",
         "2, 2, 25",
         "OK, OK, Unknown",
         "5",
         "OK"},
    };
    for (auto const& test : cases) {
        // Drops the statuses posted by the case before, which would otherwise be folded in.
        restart();
        for (auto const& [className, status] : test.posts) {
            EXPECT_EQ("0", post(className, status));
        }
        auto const computerSystem = only(CLASS_COMPUTER_SYSTEM);
        EXPECT_EQ("{TRV_ComputerSystem" + test.classes + "}",
                  text(computerSystem, "OperationalStatusClassNames"));
        EXPECT_EQ("{" + test.statuses + "}", text(computerSystem, "OperationalStatus"));
        EXPECT_EQ("{" + test.descriptions + "}", text(computerSystem, "StatusDescriptions"));
        EXPECT_EQ(test.healthState, text(computerSystem, "HealthState"));
        EXPECT_EQ(test.status, text(computerSystem, "Status"));
        EXPECT_EQ("19700101000000.000000+000", text(computerSystem, "TimeOfLastStateChange"));
        // Enumerating and fetching by path must agree, health included.
        EXPECT_EQ(computerSystem, manager.getInstance(computerSystem.getPath()));
    }
    // Left by the second case; the log outlives the restarts.
    EXPECT_TRUE(log.contains("Group status now (TRV_FanCollection, 2) (TRV_PowerCollection, 6) "));

    // A post that lacks an argument fails with the name of that argument and must leave the group
    // status alone, hence the unchanged {2, 2, 25} of the last case.
    EXPECT_EQ("failure 4 ClassName", call("PostStatus", {{"Status", uint16_t{6}}}));
    EXPECT_EQ("failure 4 Status", call("PostStatus", {{"ClassName", "TRV_FanCollection"}}));
    EXPECT_EQ("{2, 2, 25}", text(only(CLASS_COMPUTER_SYSTEM), "OperationalStatus"));
    auto const associated = manager.associators(only("TRV_OperatingSystem").getPath()).at(0);
    EXPECT_EQ("absent", text(associated, "OperationalStatus"))
        << "only the server's own answer tells its health";
}

// The cause of the last shutdown is told once after a start, to the first poll with a subscriber.
TEST_F(BaseServerTest, ReportsTheLastStartOnce) {
    // Causes 0 and 5 give no alert. Causes 1 and 2 have a trap number, which is also the last part
    // of the first OID; 3 and 4 have none, so TrapID is absent and the OID list starts with -1.
    struct {
        int cause;
        char const *summary, *trap, *oids;
    } const cases[] = {
        {0, nullptr, "", ""},
        {1, "ASR reboot occurred", "6025", "{1.3.6.1.4.1.32473.0.6025, , }"},
        {2, "Thermal reboot occurred", "6026", "{1.3.6.1.4.1.32473.0.6026, , }"},
        {3, "Fan failure reboot occurred", "absent", "{-1, null, null}"},
        {4, "VRM failure reboot occurred", "absent", "{-1, null, null}"},
        {5, nullptr, "", ""},
    };
    // While this file exists, a heartbeat goes out with each poll that has a subscriber; its
    // content doesn't matter.
    machine->writeFile("/tmp/TRV.heartbeats", "");
    for (auto const& test : cases) {
        machine->set("/computerSystem/shutdownCause", test.cause);
        restart();
        // Nobody listens yet. This poll must not use up the start alert, which is still expected
        // below.
        EXPECT_THAT(poll(), IsEmpty());
        subscribe();
        auto const alerts = poll();
        // Two alerts are the start of the providers and the heartbeat; a known cause adds the
        // third.
        ASSERT_EQ(test.summary != nullptr ? 3u : 2u, alerts.size());
        EXPECT_THAT(text(alerts[0], "Summary"), StartsWith("WBEM Providers started indication Id:"));
        // The identifier differs from run to run, so the summary is compared with the part after
        // its last colon.
        auto const id = text(alerts[1], "IndicationIdentifier");
        EXPECT_EQ("Base Server Heart Beat indication Id:" + id.substr(id.rfind(':') + 1),
                  text(alerts[1], "Summary"));
        if (test.summary != nullptr) {
            EXPECT_EQ(test.summary, text(alerts[2], "Summary"));
            EXPECT_EQ(test.trap, text(alerts[2], "TrapID"));
            EXPECT_EQ(test.oids, text(alerts[2], "IndicationOIDs"));
        }
        EXPECT_EQ(1u, poll().size()) << "only the heartbeat returns";
    }
}

// Each code is followed by the message at the same index, as two variables: type 3 for the number,
// type 1 for the text.
TEST_F(BaseServerTest, ReportsPostErrorsWithTheirTexts) {
    machine->set("/computerSystem/postErrorOccurred", true);
    // Three codes meet two messages, so 200 is paired with an empty text. Without codes there are
    // no variables at all, even though a message is present; the alert itself is still sent.
    struct {
        nlohmann::json codes, messages;
        char const *names, *types, *values;
    } const cases[] = {
        {{3, 17, 200},
         {"Fan missing", "Clock stopped"},
         "{POST Error Code, POST Error String, POST Error Code, POST Error String, POST Error Code, POST "
         "Error String}",
         "{3, 1, 3, 1, 3, 1}",
         "{3, Fan missing, 17, Clock stopped, 200, }"},
        {nullptr, {"Fan missing"}, "absent", "absent", "absent"},
    };
    for (auto const& test : cases) {
        machine->set("/computerSystem/postErrorCodes", test.codes);
        machine->set("/computerSystem/postErrorMessages", test.messages);
        restart();
        subscribe();
        auto const alerts = poll();
        ASSERT_EQ(2u, alerts.size());
        EXPECT_EQ("POST errors occurred", text(alerts[1], "Summary"));
        EXPECT_EQ(test.names, text(alerts[1], "VariableNames"));
        EXPECT_EQ(test.types, text(alerts[1], "VariableTypes"));
        EXPECT_EQ(test.values, text(alerts[1], "VariableValues"));
        EXPECT_EQ("6027", text(alerts[1], "TrapID"));
        EXPECT_EQ("8", text(alerts[1], "tdyHoTrapFlags"));
        EXPECT_EQ("rack1-server7", text(alerts[1], "sysName"));
        // The errors belong to the start and are told once, so a second poll brings nothing.
        EXPECT_THAT(poll(), IsEmpty());
    }
}

// One test event can wait at a time, and it waits until someone subscribes.
TEST_F(BaseServerTest, SendsOneQueuedTestEvent) {
    auto const send = [&](char const* name, CmpiData const& value) {
        return call("SendTestIndication", {{name, value}});
    };
    // 102 takes the free place, so 101 is turned away with 3 and never shows up among the alerts.
    EXPECT_EQ("0", send("EventID", uint32_t{102}));
    EXPECT_EQ("3", send("EventID", uint32_t{101}));
    // A second way to ask for a test event, independent of the queue: it brings the informational
    // one below, although 101 was refused.
    machine->writeFile("/tmp/TRV.test", "");
    // Without a subscriber neither the queued event nor the file is used up.
    EXPECT_THAT(poll(), IsEmpty());
    subscribe();
    auto alerts = poll();
    // The start of the providers comes first, then the event asked for by the file, then the
    // queued 102.
    ASSERT_EQ(3u, alerts.size());
    EXPECT_THAT(text(alerts[1], "Description"), StartsWith("This is an Informational Test Event"));
    EXPECT_THAT(text(alerts[2], "Description"), StartsWith("This is a Warning Test Event"));
    auto const id = text(alerts[2], "IndicationIdentifier");
    EXPECT_EQ("Test Event Id: " + id.substr(id.rfind(':') + 1), text(alerts[2], "Summary"));

    // The same argument under its other name. The 0 shows that sending 102 freed the place, and
    // the single alert that follows shows that the file doesn't count twice.
    EXPECT_EQ("0", send("TestIndicationID", uint32_t{103}));
    alerts = poll();
    ASSERT_EQ(1u, alerts.size());
    EXPECT_EQ("6", text(alerts[0], "PerceivedSeverity"));

    // 101 to 103 are accepted; 100 and 104 lie just outside. The message speaks of EventID under
    // either name.
    EXPECT_EQ("failure 4 Invalid value for EventID parameter in SendTestEvent()",
              send("EventID", uint32_t{100}));
    EXPECT_EQ("failure 4 Invalid value for EventID parameter in SendTestEvent()",
              send("TestIndicationID", uint32_t{104}));
    // A wrong type is reported under the name that was passed, unlike a wrong value.
    EXPECT_EQ("failure 4 Invalid type for EventID parameter in SendTestEvent()", send("EventID", "101"));
    EXPECT_EQ("failure 4 Invalid type for TestIndicationID parameter in SendTestEvent()",
              send("TestIndicationID", true));
    EXPECT_EQ("failure 4 TestIndicationID parameter not found in SendTestEvent()",
              send("Event", uint32_t{101}));
    // No argument at all fails without a message, and an unknown method with 17, CMPI's code for a
    // method not found.
    EXPECT_EQ("failure 4 ", call("SendTestIndication"));
    EXPECT_EQ("failure 17 ", call("Restart"));
    // None of the refused calls may have left an event behind.
    EXPECT_THAT(poll(), IsEmpty());
}

// Until the hypervisor names itself, the operating system is served without those details, and
// later polls have to pick them up.
TEST_F(BaseServerTest, ServesAllWithoutAHypervisorIdentity) {
    constexpr char IDENTITIES[] = "/cim/VMware_HypervisorSoftwareIdentity";
    nlohmann::json const fallback = {{"ElementName", "ESXi 4.1 (Alt Boot Bank)"},
                                     {"LastStartTime", "20110101000000.000000+000"}};
    // `before` holds answers that give no usable name: none, a bare number, only an alternate boot
    // bank, an empty name. In `after`, the entry between two alternate ones has to be found, and
    // 12:00 at 60 minutes ahead of UTC becomes 11:00. The time "today" can't be read and is left
    // out without losing the name; in the last case it is the time that arrives without a name.
    struct {
        nlohmann::json before, after;
        char const *caption, *bootTime;
    } const cases[] = {
        {nullptr, {{{"ElementName", "ESXi"}}}, "ESXi", "absent"},
        {1,
         {fallback, {{"ElementName", "ESXi"}, {"LastStartTime", "20110314120000.000000+060"}}, fallback},
         "ESXi",
         "20110314110000.000000+000"},
        {nlohmann::json::array({fallback}),
         {{{"ElementName", "ESXi"}, {"LastStartTime", "today"}}},
         "ESXi",
         "absent"},
        {{{{"ElementName", ""}}},
         {{{"LastStartTime", {{"datetime", "20110314120000.000000+000"}}}}},
         "absent",
         "20110314120000.000000+000"},
    };
    for (auto const& test : cases) {
        machine->set(IDENTITIES, test.before);
        restart();
        poll();
        EXPECT_EQ("absent", text(only("TRV_OperatingSystem"), "Caption"));
        EXPECT_EQ("absent", text(only("TRV_OperatingSystem"), "LastBootUpTime"));
        // The rest of the server doesn't wait for the hypervisor.
        EXPECT_EQ(1u, count("TRV_ComputerSystemChassis"));

        // No restart this time: the poll alone must bring the new answer into the instances.
        machine->set(IDENTITIES, test.after);
        poll();
        auto const later = only("TRV_OperatingSystem");
        EXPECT_EQ(test.caption, text(later, "Caption"));
        EXPECT_EQ(test.bootTime, text(later, "LastBootUpTime"));
    }
}

// A missing adapter costs only the instances that depend on it.
TEST_F(BaseServerTest, LeavesOutWhatHasNoAdapter) {
    machine->remove("/computerSystem");
    auto const path = TRVUtil::getComputerSystemPath();
    EXPECT_EQ(0u, count(CLASS_COMPUTER_SYSTEM));
    EXPECT_THROW(manager.getInstance(path), CmpiStatus);
    // Firmware has its own adapter and stays, but its associations go, as their other end is
    // missing.
    EXPECT_LT(0u, count("TRV_SystemFirmware"));
    auto const firmware = manager.enumInstanceNames(NAMESPACE, "TRV_SystemFirmware").at(0);
    EXPECT_THAT(manager.associators(firmware), IsEmpty());

    // Now neither factory yields an adapter. Both failures must be logged, and requests get an
    // empty answer rather than an error.
    sim::Machine::unload();
    restart();
    EXPECT_EQ(0u, count("TRV_SystemFirmware"));
    EXPECT_TRUE(log.contains("failed to create _computerSystemMRA from factory!"));
    EXPECT_TRUE(log.contains("failed to create System Firmware MRA from factory!"));
    // No restart before the count, so the failed attempt must not have been remembered as a
    // finished build.
    machine = sim::Machine::load(SUITE_MACHINES "/sample");
    EXPECT_EQ(1u, count(CLASS_COMPUTER_SYSTEM)) << "the next request tries again";
}

// A build that breaks off halfway must report an error and leave the provider able to build from
// scratch.
TEST_F(BaseServerTest, BuildsAgainAfterAMemoryShortage) {
    // Plays the shortage through the log: each constructor logs "cxtor()", and throwing from there
    // makes the construction of the chosen class fail.
    struct Shortage : Logger::Sink {
        void write(Logger::Level, std::string const& source, std::string const& text) override {
            if (text == "cxtor()" && source.ends_with(className)) {
                throw std::bad_alloc();
            }
        }
        // Matches no class, so nothing fails until a test picks one.
        std::string className = "none";
    };
    auto const shortage = std::make_shared<Shortage>();
    Logger::setSink(shortage);
    constexpr struct {
        char const *className, *failure;
    } CASES[] = {
        {"TRV_ComputerSystemChassis", "_cmpiManagedInstanceFactory failed to create objects!"},
        {"TRV_SystemInstalledFirmwareIdentity",
         "_cmpiManagedInstanceFactory failed to create firmware objects!"},
    };
    for (auto const& test : CASES) {
        // Clears what was built, so the request below has to build again and meets the shortage.
        restart();
        shortage->className = test.className;
        try {
            // Asks for a class other than the failing one, as all are built together.
            count(CLASS_COMPUTER_SYSTEM);
            ADD_FAILURE() << test.className;
        } catch (CmpiStatus const& failure) {
            EXPECT_EQ(CMPI_RC_ERROR_SYSTEM, failure.getRC());
            EXPECT_EQ(test.failure, failure.getMsg());
        }
        shortage->className = "none";
        // Higher counts would mean that objects of the failed build had been kept. The sample
        // machine has two firmware images, hence the 2.
        EXPECT_EQ(1u, count(CLASS_COMPUTER_SYSTEM));
        EXPECT_EQ(1u, count(CLASS_CHASSIS));
        EXPECT_EQ(2u, count("TRV_SystemInstalledFirmwareIdentity"));
    }
}

// Each case changes one value of the sample machine and looks at one property, mostly where data
// is missing or at its limits.
TEST_F(BaseServerTest, PublishesWhatTheServerTells) {
    nlohmann::json const nothing = nlohmann::json::object();
    // In the light cases type 1 is the location light and type 4 the enclosure's. The second
    // expects 5 because the location light has no state, so the enclosure's blinking stands; the
    // third expects 3 because the location light is off and the walk ends there. The firmware
    // cases put a single image in place of the sample's two, since only() wants exactly one
    // instance.
    struct {
        char const* pointer;
        nlohmann::json value;
        char const *className, *property, *expected;
    } const cases[] = {
        {"/computerSystem", nothing, "TRV_ComputerSystem", "OtherIdentifyingInfo",
         "{, , :, 1, , , x86-vmwarehost}"},
        {"/computerSystem/canBeReset", false, "TRV_ComputerSystem", "ResetCapability", "3"},
        {"/computerSystem/solutionName", "", "TRV_ComputerSystem", "SolutionName", "absent"},
        {"/leds", {{{"type", 2}, {"state", 1}}}, "TRV_ComputerSystem", "LocationIndicator", "absent"},
        {"/leds",
         {{{"type", 4}, {"state", 3}}, {{"type", 3}, {"state", 1}}, {{"state", 1}}, {{"type", 1}}},
         "TRV_ComputerSystem",
         "LocationIndicator",
         "5"},
        {"/leds",
         {{{"type", 4}, {"state", 3}}, {{"type", 1}, {"state", 2}}, {{"type", 4}, {"state", 1}}},
         "TRV_ComputerSystem",
         "LocationIndicator",
         "3"},
        {"/leds", {{{"type", 1}, {"state", 4}}}, "TRV_ComputerSystem", "LocationIndicator", "0"},
        {"/computerSystem/osType", 2, "TRV_OperatingSystem", "OSType", "36"},
        {"/computerSystem/osType", 3, "TRV_TRVSoftwareIdentity", "TargetOSTypes", "{0}"},
        {"/computerSystem", nothing, "TRV_ComputerSystemChassis", "ElementName", "TRV_ComputerSystemChassis"},
        {"/computerSystem", nothing, "TRV_ComputerSystemChassis", "RackMountable", "2"},
        {"/computerSystem", nothing, "TRV_ComputerSystemPackage", "PlatformGUID", "absent"},
        {"/computerSystem/serialNumber", "S1", "TRV_ComputerSystemChassis", "SerialNumber", "S1"},
        {"/computerSystem/productId", "P1", "TRV_ComputerSystemChassis", "ProductID", "P1"},
        {"/computerSystem/chassisType", 17, "TRV_ComputerSystemChassis", "RackMountable", "1"},
        {"/computerSystem/virtualUUID", "", "TRV_ComputerSystemChassis", "VirtualUUID", "absent"},
        {"/computerSystem/virtualUUID", "V1", "TRV_ComputerSystemChassis", "VirtualUUID", "{V1}"},
        {"/systemFirmware", {{{"version", "2x.1"}}}, "TRV_SystemFirmware", "MajorVersion", "absent"},
        {"/systemFirmware", {{{"version", "2011"}}}, "TRV_SystemFirmware", "MajorVersion", "2011"},
        {"/systemFirmware", {{{"version", "2011"}}}, "TRV_SystemFirmware", "MinorVersion", "absent"},
        {"/systemFirmware",
         {{{"version", "1"}}},
         "TRV_SystemElementFirmwareIdentity",
         "ElementSoftwareStatus",
         "{6, 2}"},
        {"/systemFirmware",
         {{{"active", false}}},
         "TRV_SystemElementFirmwareIdentity",
         "ElementSoftwareStatus",
         "{6, 4}"},
    };
    for (auto const& test : cases) {
        auto const before = machine->get(test.pointer);
        machine->set(test.pointer, test.value);
        restart();
        EXPECT_EQ(test.expected, text(only(test.className), test.property))
            << test.className << "." << test.property << " with " << test.value;
        // Puts the sample value back, so the cases don't build on each other.
        machine->set(test.pointer, before);
    }
    // The path needs a name even if the host gives none.
    machine->set("/computerSystem", nothing);
    restart();
    EXPECT_EQ("undefined", only("TRV_OperatingSystem").getPath().getKey("Name").str());
}

// The expected list names the operating system twice, once as running and once as installed.
TEST_F(BaseServerTest, LeadsFromTheServerToAllElse) {
    EXPECT_THAT(PluginCheck(manager, plugin.provider).problems(), IsEmpty());
    EXPECT_EQ(TRVUtil::getComputerSystemPath(), only(CLASS_COMPUTER_SYSTEM).getPath());
    EXPECT_EQ(TRVUtil::getChassisPath(), only(CLASS_CHASSIS).getPath());
    std::vector<std::string> found;
    for (auto const& path : manager.associatorNames(TRVUtil::getComputerSystemPath())) {
        found.push_back(path.getClassName().str());
    }
    EXPECT_THAT(found,
                IsSupersetOf({"TRV_OperatingSystem", "TRV_OperatingSystem", "TRV_ComputerSystemChassis",
                              "TRV_TRVSoftwareIdentity", "TRV_SystemFirmware"}));

    // The server's key contains the host name, so its path changes while the provider runs. The
    // same number of neighbours must be found under the new path, without a restart.
    machine->set("/hostName", "renamed");
    EXPECT_EQ(found.size(), manager.associatorNames(TRVUtil::getComputerSystemPath()).size());
    EXPECT_THAT(PluginCheck(manager, plugin.provider).problems(), IsEmpty());
}

// The request for background work may arrive through whichever class the caller knows, so all of
// the provider's classes with instances are tried.
TEST_F(BaseServerTest, WorksWhicheverOfItsClassesIsAsked) {
    for (auto const& entry : manager.classes()) {
        if (entry.provider == plugin.provider && entry.instances) {
            // Otherwise the entry of the class before would satisfy the check.
            log.clear();
            EXPECT_EQ("0", call(entry.name, METHOD_PERFORM_WORK)) << entry.name;
            EXPECT_TRUE(log.contains("::_backgroundWorker")) << entry.name;
        }
    }
}

// After a start the management processor must hold the present host name. Its record is a list of
// byte values, turned into text here to search it.
TEST_F(BaseServerTest, TellsTheManagementProcessorTheHostName) {
    machine->set("/hostName", "renamed");
    restart();
    auto const record = machine->get("/managementProcessor/serverInformation").get<std::vector<char>>();
    EXPECT_THAT(std::string(record.begin(), record.end()), testing::HasSubstr("renamed"));
}

// The stop is announced only if someone has subscribed and the broker is really terminating; each
// of the first two calls lacks one of these.
TEST_F(BaseServerTest, AnnouncesItsStop) {
    // The event shows up as a log line about its number, so the log is cleared first to see this
    // call's alone.
    auto const stopped = [&](bool terminating) {
        log.clear();
        provider->cleanup(CmpiContext(nullptr), terminating);
        return log.contains("No DB record for EventID: 2");
    };
    EXPECT_FALSE(stopped(true));
    subscribe();
    EXPECT_FALSE(stopped(false));
    EXPECT_TRUE(stopped(true));
    EXPECT_EQ(2, provider->unloadOK(CmpiContext(nullptr)));
}

// Posts, test events, background work and requests run in four threads at once, to show that an
// answer is never made from a half-finished change.
TEST_F(BaseServerTest, TakesPostsWhileItAnswers) {
    // Unlike a subscription this builds nothing, so the first requests meet in the build.
    asIndicationProvider(provider.get())->enableIndications(CmpiContext(nullptr));
    // Reads both lists from one instance, so a difference in length can't come from a post between
    // two requests.
    auto const sizes = [&] {
        auto const computerSystem = only(CLASS_COMPUTER_SYSTEM);
        auto const size = [&](char const* name) {
            return computerSystem.getProperty(name).as<CmpiCpp::CmpiArray>().getSize();
        };
        return std::pair(size("OperationalStatus"), size("OperationalStatusClassNames"));
    };
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; ++i) {
        threads.emplace_back([&, i] {
            for (int round = 0; round < 50; ++round) {
                // The names never repeat: thread 0 uses 0 to 49, thread 1 uses 100 to 149, and so
                // on.
                post(std::to_string(i * 100 + round), 2);
                // The result is ignored, since 3 is a proper answer when another thread's event
                // still waits.
                call("SendTestIndication", {{"EventID", uint32_t{101}}});
                call(METHOD_PERFORM_WORK);
                auto const [statuses, classNames] = sizes();
                EXPECT_EQ(statuses, classNames);
            }
        });
    }
    for (std::thread& thread : threads) {
        thread.join();
    }
    // Four threads with 50 posts each make 200 classes, plus the server's own entry. A lost post
    // would lower the count.
    EXPECT_EQ(201u, sizes().first);
}

// Doesn't start the provider: the interval is read from the registered autostart instance, so a
// wrong registration fails here.
TEST(BaseServerPlugin, TellsTheExecutiveHowToPollIt) {
    auto const machine = sim::Machine::load(SUITE_MACHINES "/sample");
    sim::ObjectManager manager(SUITE_OUTPUT);
    auto const autostart = manager.enumInstances(NAMESPACE, "TRV_AutoStartBaseServer").at(0);
    EXPECT_EQ("TRVBaseServer", text(autostart, "ProviderName"));
    EXPECT_EQ("30", text(autostart, "WorkerPollInterval"));
    EXPECT_EQ("0", text(autostart, "WorkerPollIntervalStagger"));
}

}  // namespace

}  // namespace TRV
