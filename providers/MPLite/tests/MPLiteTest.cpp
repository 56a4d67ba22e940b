#include <gmock/gmock.h>

#include <nlohmann/json.hpp>

#include "ProviderFramework/testing/Describe.h"
#include "ProviderFramework/testing/PluginCheck.h"
#include "ProviderFramework/testing/PluginTest.h"
#include "ProviderFramework/testing/StatusReceiver.h"

namespace TRV {

namespace {

using CmpiCpp::CmpiData;
using nlohmann::json;
using testing::ElementsAre;
using testing::IsEmpty;

constexpr int LINK_UP = 2, LINK_FAILED = 3, LINK_DOWN = 4;
constexpr char STORE[] = "/etc/cim/TRVMPLite.txt";
constexpr char ROM[] = "/bmc/variables/TDHVM3";
constexpr char MEMBERSHIP[] = "TRV_MPMemberOfCollection";

class MPLiteTest : public PluginTest {
  protected:
    void set(char const* field, json const& value) {
        machine->set(std::string("/managementProcessor/") + field, value);
    }
    int include(bool included) { return change(only(MEMBERSHIP), "Included", included); }
    std::string included() { return text(only(MEMBERSHIP), "Included"); }
    std::string collectionStatus() { return text(only("TRV_MPCollection"), "GroupOperationalStatus"); }

    /// All properties of processor, controller and firmware, the keys among them.
    std::vector<std::vector<std::string>> parts() {
        return {describe(only("TRV_ManagementProcessor")), describe(only("TRV_ManagementController")),
                describe(only("TRV_MPFirmware"))};
    }

    /// The store's content with this value for the processor.
    std::string storeWith(std::string const& value) {
        return value.empty() ? "" : only("TRV_ManagementProcessor").getPath().str() + " " + value + "\r\n";
    }
    /// Without the channel the adapter takes a processor for each of the BMC's LAN channels.
    void restartWithProcessors(size_t count) {
        machine->setDevice("/dev/vgrctl-d0ccb0", nullptr);
        machine->set("/bmc/lanChannels", std::vector<json>(count, machine->get("/bmc/lanChannels/0")));
        restart();
    }

    std::shared_ptr<StatusReceiver> const receiver = StatusReceiver::addTo(manager);
};

TEST_F(MPLiteTest, PublishesWhatTheClientsExpect) {
    machine->set("/pci/0/device", 4);
    machine->set("/pci/0/function", 2);
    restart();
    PluginCheck const check(manager, plugin.provider);
    EXPECT_THAT(check.problems(), IsEmpty());
    EXPECT_EQ(13u, check.instances());

    struct {
        char const *className, *property, *value;
    } const cases[] = {
        {"TRV_ManagementProcessor", "Name", "QZT:TRV_ManagementProcessor:1"},
        {"TRV_ManagementProcessor", "Caption", "Integrated Dusken 4 (Vigro4) (Active)"},
        {"TRV_ManagementProcessor", "ControllerType", "11"},
        {"TRV_ManagementProcessor", "IPAddress", "192.0.2.17"},
        {"TRV_ManagementProcessor", "IPv4SubnetMask", "255.255.255.0"},
        {"TRV_ManagementProcessor", "IPv6Address", "absent"},
        {"TRV_ManagementProcessor", "GatewayIPAddresses", "{192.0.2.1}"},
        {"TRV_ManagementProcessor", "PermanentAddress", "02005E100011"},
        {"TRV_ManagementProcessor", "SupportedProtocols", "{0}"},
        {"TRV_ManagementController", "DeviceID", "QZT:TRV_ManagementController:1"},
        {"TRV_MPFirmware", "IdentityInfoValue", "{QZT:QF10}"},
        {"TRV_MPElementFirmwareIdentity", "ElementSoftwareStatus", "{6, 2}"},
        {"TRV_MPCollection", "GroupStatusDescriptions",
         "{Aggregate Management Processor Collection Status: OK}"},
        {"TRV_MPConsolidatedStatusView", "Caption", "Consolidated Status View for TRV_MPCollection"},
        {"TRV_MPConsolidatedStatusView", "MemberCreationClassNames", "{TRV_ManagementProcessor}"},
    };
    for (auto const& test : cases) {
        EXPECT_EQ(test.value, text(only(test.className), test.property)) << test.property;
    }
    EXPECT_THAT(text(only("TRV_MPControllerPCIDevice"), "SystemElement"),
                testing::HasSubstr("QZT:TRV_PCIDevice:0000:01:04.2"));
    EXPECT_EQ("failure 17 Reset", call(plugin.autostart, "Reset"));
}

TEST_F(MPLiteTest, AsksForTheFirmwareAtEachRequest) {
    set("firmwareVersion", {5, 2});
    auto firmware = only("TRV_MPFirmware");
    EXPECT_EQ("2.05", text(firmware, "VersionString"));
    EXPECT_EQ("2", text(firmware, "MajorVersion"));
    EXPECT_EQ("5", text(firmware, "MinorVersion"));
    EXPECT_THAT(text(firmware, "ReleaseDate"), testing::StartsWith("201103"));

    set("unreachable", true);
    firmware = only("TRV_MPFirmware");
    for (char const* const property : {"VersionString", "MajorVersion", "MinorVersion", "ReleaseDate"}) {
        EXPECT_EQ("absent", text(firmware, property));
    }
    EXPECT_EQ("{10}", text(firmware, "Classifications"));
}

TEST_F(MPLiteTest, ShowsTheConditionOfTheNetworkInterface) {
    struct {
        int enabled, flags, link;
        std::string condition, statuses, health, text, nicText, status;
    } const cases[] = {
        {1, 1, LINK_UP, "{2}", "{2, 2}", "5", "OK", "OK", "{2}"},
        {1, 1, LINK_DOWN, "{5}", "{3, 3}", "10", "Degraded", "NIC disconnected", "{3}"},
        {1, 1, LINK_FAILED, "{6}", "{6, 6}", "20", "Error", "NIC failed", "{6}"},
        {1, 0, LINK_FAILED, "{3}", "{2, 10}", "5", "OK", "NIC is disabled", "{2}"},
        {1, 33, LINK_FAILED, "{4}", "{2, 15}", "5", "OK", "Not in use, MP is utilizing host NIC", "{2}"},
        {1, 1, 0, "{0}", "{0, 0}", "0", "Unknown", "Unknown", "{0}"},
        {0, 1, LINK_FAILED, "{6}", "{2}", "5", "OK", "", "{2}"},
    };
    for (auto const& test : cases) {
        SCOPED_TRACE(test.statuses);
        set("enabled", test.enabled);
        restart();
        set("nicFlags", test.flags);
        set("linkState", test.link);

        auto const processor = only("TRV_ManagementProcessor");
        EXPECT_EQ(test.condition, text(processor, "NICCondition"));
        EXPECT_EQ(test.statuses, text(processor, "OperationalStatus"));
        EXPECT_EQ("{Management Processor Status: " + test.text +
                      (test.enabled ? ", Management Processor NIC Status: " + test.nicText : "") + "}",
                  text(processor, "StatusDescriptions"));
        auto const controller = only("TRV_ManagementController");
        EXPECT_EQ(test.status, text(controller, "OperationalStatus"));
        EXPECT_EQ("{Management Processor Controller Status: " + test.text + "}",
                  text(controller, "StatusDescriptions"));
        for (auto const& instance : {processor, controller}) {
            EXPECT_EQ(test.health, text(instance, "HealthState"));
            EXPECT_EQ(test.enabled ? "2" : "3", text(instance, "EnabledState"));
            EXPECT_THAT(text(instance, "Caption"),
                        testing::EndsWith(test.enabled ? " (Active)" : " (Inactive)"));
        }
        EXPECT_EQ(test.status, text(only("TRV_MPConsolidatedStatusView"), "MemberOperationalStatus"));
    }
}

TEST_F(MPLiteTest, FollowsTheLink) {
    struct {
        int link;
        std::string events, status;
    } const steps[] = {
        {LINK_DOWN, "", "3"},  // the first pass only takes note
        {LINK_UP, "2:absent", "2"},   {LINK_FAILED, "4:absent", "6"}, {LINK_FAILED, "", "6"},
        {LINK_DOWN, "3:absent", "3"}, {0, "2:absent", "2"},           {LINK_UP, "", "2"},
    };
    subscribe();
    for (auto const& step : steps) {
        SCOPED_TRACE(step.link);
        set("linkState", step.link);
        receiver->posts.clear();
        EXPECT_EQ(step.events, pollEvents());
        EXPECT_THAT(receiver->posts, ElementsAre("PostStatus TRV_MPCollection " + step.status));
        EXPECT_EQ("{" + step.status + "}", collectionStatus());
        EXPECT_EQ(step.status, text(only("TRV_MPConsolidatedStatusView"), "GroupOperationalStatus"));
    }

    set("linkState", LINK_FAILED);
    EXPECT_EQ("{2}", collectionStatus());
    EXPECT_EQ("{6}", text(manager.getInstance(only("TRV_MPCollection").getPath()), "GroupOperationalStatus"))
        << "a get rolls up";
    auto const alerts = poll();
    ASSERT_EQ(1u, alerts.size());
    EXPECT_THAT(text(alerts[0], "Description"),
                testing::EndsWith(".(Collection status changed from 2 to 6)"));
    EXPECT_EQ(only("TRV_MPConsolidatedStatusView").getPath().str(),
              text(alerts[0], "AlertingManagedElement"));
    EXPECT_EQ("absent", text(alerts[0], "IndicationOIDs"));
}

TEST_F(MPLiteTest, ReportsTheAlarms) {
    constexpr int LOGINS = 64;
    struct {
        int flags, selfTest;
        bool unreachable;
        char const* events;
    } const steps[] = {
        {LOGINS, 1, false, "5:9003 6:9005"}, {LOGINS, 3, false, ""},       {0, 0, false, ""},
        {LOGINS, 0, false, "5:9003"},        {LOGINS, 4, false, "6:9005"}, {LOGINS, 4, true, ""},
        {LOGINS, 4, true, "7:9006"},         {LOGINS, 4, true, "7:9006"},  {LOGINS, 4, false, ""},
    };
    set("statusFlags", LOGINS);
    set("selfTestErrors", 1);
    restart();
    EXPECT_EQ("", pollEvents()) << "what stood at the start waits for a listener";
    subscribe();
    for (auto const& step : steps) {
        set("statusFlags", step.flags);
        set("selfTestErrors", step.selfTest);
        set("unreachable", step.unreachable);
        EXPECT_EQ(step.events, pollEvents()) << &step - steps;
    }
}

TEST_F(MPLiteTest, SendsTheTrapsOfTheAlarms) {
    subscribe();
    poll();
    set("statusFlags", 64);
    set("selfTestErrors", 18);
    auto alerts = poll();
    set("unreachable", true);
    poll();
    alerts.push_back(poll().at(0));

    struct {
        char const *value, *oids;
    } const traps[] = {
        {"3", "{1.3.6.1.4.1.32473.0.9003, , , 1.3.6.1.4.1.32473.9.2.2.14}"},
        {"18", "{1.3.6.1.4.1.32473.0.9005, , , 1.3.6.1.4.1.32473.9.2.2.9}"},
        {"absent", "{1.3.6.1.4.1.32473.0.9006, , , -1}"},
    };
    ASSERT_EQ(std::size(traps), alerts.size());
    for (size_t i = 0; i < alerts.size(); ++i) {
        EXPECT_EQ(traps[i].value, text(alerts[i], "varbind3"));
        EXPECT_EQ(traps[i].oids, text(alerts[i], "IndicationOIDs"));
        EXPECT_EQ("8", text(alerts[i], "tdyHoTrapFlags"));
        EXPECT_EQ("", text(alerts[i], "AlertingManagedElement"));
        EXPECT_EQ("2", text(alerts[i], "AlertingElementFormat"));
    }
}

TEST_F(MPLiteTest, KeepsTheOrderOfAPassAndBeatsWithoutAListener) {
    machine->writeFile("/tmp/TRV.heartbeats", "");
    restart();
    EXPECT_EQ("100:absent", pollEvents());
    subscribe();
    poll();

    include(false);
    include(true);
    set("linkState", LINK_DOWN);
    set("selfTestErrors", 1);
    receiver->posts.clear();
    std::vector<size_t> postsBefore;
    manager.setListener([&](auto const&) { postsBefore.push_back(receiver->posts.size()); });
    EXPECT_EQ("6:9005 1:absent 3:absent 100:absent", pollEvents());
    EXPECT_THAT(postsBefore, ElementsAre(0, 1, 1, 1));
    manager.setListener({});
}

TEST_F(MPLiteTest, CatchesUpWithAProcessorThatDidNotAnswerAtTheStart) {
    json const sound = machine->get("/managementProcessor");
    auto const expected = parts();
    std::pair<char const*, json> const faults[] = {{"failing", {2}},   {"failing", {50}},
                                                   {"failing", {103}}, {"failing", {110}},
                                                   {"failing", {93}},  {"unreachable", true}};
    for (auto const& [field, value] : faults) {
        SCOPED_TRACE(value);
        set(field, value);
        restart();
        poll();
        EXPECT_EQ("3", text(only("TRV_ManagementProcessor"), "EnabledState"));
        machine->set("/managementProcessor", sound);
        poll();
        EXPECT_EQ(expected, parts()) << "also while nobody listens";

        subscribe();
        set("linkState", LINK_FAILED);
        log.clear();
        EXPECT_EQ("4:absent", pollEvents());
        EXPECT_EQ("{6, 6}", text(only("TRV_ManagementProcessor"), "OperationalStatus"));
        EXPECT_EQ("{6}", text(only("TRV_ManagementController"), "OperationalStatus"));
        EXPECT_EQ("PostStatus TRV_MPCollection 6", receiver->posts.back());
        EXPECT_FALSE(log.contains("Getting MP information")) << "once is enough";
        machine->set("/managementProcessor", sound);
    }
}

TEST_F(MPLiteTest, CatchingUpNeitherLosesNorRepeatsAnAlarm) {
    set("failing", {110});
    restart();
    subscribe();
    poll();
    set("selfTestErrors", 1);
    EXPECT_EQ("6:9005", pollEvents());
    EXPECT_EQ("", pollEvents());
    set("unreachable", true);
    EXPECT_EQ("", pollEvents());
    EXPECT_EQ("7:9006", pollEvents());

    set("unreachable", false);
    set("failing", json::array());
    set("statusFlags", 64);
    set("linkState", LINK_DOWN);
    auto const alerts = poll();
    ASSERT_EQ(2u, alerts.size());
    EXPECT_EQ("5", text(alerts[0], "EventID"));
    EXPECT_EQ("3", text(alerts[0], "varbind3"));
    EXPECT_EQ("3", text(alerts[1], "EventID"));
    EXPECT_EQ("", pollEvents());
}

TEST_F(MPLiteTest, LeavesAProcessorAloneThatHasNoMoreToTell) {
    json const sound = machine->get("/managementProcessor");
    for (json const& change :
         {R"({"enabled": 0})"_json, R"({"unreachable": true})"_json, R"({"statusLevel": 3})"_json,
          R"({"hardwareVersion": 1, "failing": [110]})"_json}) {
        SCOPED_TRACE(change);
        json processor = sound;
        processor.update(change);
        machine->set("/managementProcessor", processor);
        restart();
        auto const before = parts();
        log.clear();
        poll();
        EXPECT_EQ(before, parts());
        EXPECT_FALSE(log.contains("Getting MP information"));
    }
}

TEST_F(MPLiteTest, RunsWithoutAProcessor) {
    restartWithProcessors(0);
    EXPECT_EQ("{0}", collectionStatus()) << "until the first pass or get";
    PluginCheck const check(manager, plugin.provider);
    EXPECT_THAT(check.problems(), IsEmpty());
    EXPECT_EQ(4u, check.instances());
    EXPECT_EQ("{}", text(only("TRV_MPConsolidatedStatusView"), "MemberObjectPaths"));
    subscribe();
    EXPECT_EQ("", pollEvents());
    EXPECT_THAT(receiver->posts, ElementsAre("PostStatus TRV_MPCollection 2"));
}

// The include flags, which other plug-ins share.

TEST_F(MPLiteTest, AnExcludedProcessorDoesNotCount) {
    set("linkState", LINK_FAILED);
    poll();
    EXPECT_EQ(0, include(false));
    EXPECT_EQ("{2}", collectionStatus());
    EXPECT_EQ("false", included());
    EXPECT_EQ(storeWith("0"), machine->readFile(STORE));
    EXPECT_EQ(json({0xFE}), machine->get(ROM));
    auto const view = only("TRV_MPConsolidatedStatusView");
    EXPECT_EQ("{false}", text(view, "MemberStatusIncluded"));
    EXPECT_EQ("{6}", text(view, "MemberOperationalStatus"));

    EXPECT_EQ("", pollEvents());
    EXPECT_EQ("PostStatus TRV_MPCollection 2", receiver->posts.back());
    subscribe();
    auto const alerts = poll();
    ASSERT_EQ(1u, alerts.size()) << "the alert has waited for a listener";
    EXPECT_EQ("1", text(alerts[0], "EventID"));
    EXPECT_EQ(only("TRV_MPCollection").getPath().str(), text(alerts[0], "AlertingManagedElement"));
    EXPECT_EQ(0, include(false));
    EXPECT_EQ("", pollEvents()) << "the present value is no change";

    restart();
    EXPECT_EQ("false", included());
    EXPECT_EQ("{6}", collectionStatus()) << "until the first pass";
    poll();
    EXPECT_EQ("{2}", collectionStatus());
    EXPECT_EQ(0, include(true));
    EXPECT_EQ("{6}", collectionStatus());
    EXPECT_EQ(json({0xFF}), machine->get(ROM));
}

TEST_F(MPLiteTest, TheStoreWinsAndTheRomSeedsIt) {
    // The other bits belong to other members.
    constexpr int OFF = 0xA4, ON = 0xA5;
    struct {
        char const* stored;
        int rom;
        bool readable;
        char const *flag, *storedAfter;
        int romAfter;
    } const cases[] = {
        {"", OFF, true, "false", "0", OFF},  {"", ON, true, "true", "1", ON},
        {"", OFF, false, "true", "", OFF},   {"0", OFF, true, "false", "0", OFF},
        {"0", ON, true, "false", "0", OFF},  {"0", ON, false, "false", "0", ON},
        {"1", OFF, true, "true", "1", ON},   {"1", ON, true, "true", "1", ON},
        {"1", OFF, false, "true", "1", OFF},
    };
    for (auto const& test : cases) {
        SCOPED_TRACE(&test - cases);
        machine->writeFile(STORE, storeWith(test.stored));
        machine->set(ROM, json::array({test.rom}));
        test.readable ? machine->remove("/bmc/error") : machine->set("/bmc/error", -5);
        restart();
        EXPECT_EQ(test.flag, included());
        EXPECT_EQ(storeWith(test.storedAfter), machine->readFile(STORE));
        EXPECT_EQ(json::array({test.romAfter}), machine->get(ROM));
    }
}

TEST_F(MPLiteTest, AnExclusionInRomOutlivesAStartWithADeafBmc) {
    include(false);
    machine->writeFile(STORE, "");
    machine->set("/bmc/error", -5);
    restart();
    EXPECT_EQ("true", included());
    EXPECT_TRUE(log.contains("index too large, assume included"));
    machine->remove("/bmc/error");
    restart();
    EXPECT_EQ("false", included());
}

TEST_F(MPLiteTest, StoresWhatIsAskedForWhateverTheRomDoes) {
    machine->set("/bmc/error", -5);
    EXPECT_EQ(0, include(false));
    EXPECT_TRUE(log.contains("setMPEVfilter failed with 4"));
    EXPECT_EQ("false", included());
    EXPECT_EQ(storeWith("0"), machine->readFile(STORE));

    machine->writeFile(STORE, "");
    restart();
    EXPECT_EQ(0, include(true));
    EXPECT_EQ(storeWith("1"), machine->readFile(STORE)) << "also the present value";
}

TEST_F(MPLiteTest, EachMemberHasItsBitWhileThereAreBits) {
    restartWithProcessors(9);
    auto const memberships = manager.enumInstances(NAMESPACE, MEMBERSHIP);
    ASSERT_EQ(9u, memberships.size());
    EXPECT_EQ(0, change(memberships[7], "Included", false));
    EXPECT_EQ(0, change(memberships[8], "Included", false));
    EXPECT_EQ(json({0x7F}), machine->get(ROM));
    restart();
    EXPECT_EQ("{true, true, true, true, true, true, true, false, false}",
              text(only("TRV_MPConsolidatedStatusView"), "MemberStatusIncluded"));
}

TEST_F(MPLiteTest, ARefusedRequestChangesNothing) {
    set("linkState", LINK_FAILED);
    subscribe();
    poll();
    auto const membership = only(MEMBERSHIP);
    auto elsewhere = membership.getPath();
    elsewhere.addKey("Member", only("TRV_MPFirmware").getPath());
    char const* none[] = {nullptr};
    char const* lowerCase[] = {"included", nullptr};
    char const* second[] = {"Member", "Included", nullptr};

    EXPECT_EQ(7, change(only("TRV_ManagementProcessor"), "Included", false));
    EXPECT_EQ(6, change(CmpiCpp::makeCmpiInstance(nullptr, elsewhere), "Included", false));
    EXPECT_THAT(log.texts(Logger::Level::Warn), testing::Contains("instance not found"));
    for (char const** const properties : {none, lowerCase, second}) {
        EXPECT_EQ(4, change(membership, "Included", false, properties));
    }
    for (CmpiData const& value : {CmpiData("false"), CmpiData(uint8_t{0}), CmpiData::null(CMPI_boolean)}) {
        EXPECT_EQ(4, change(membership, "Included", value));
    }
    EXPECT_EQ(4, change(CmpiCpp::makeCmpiInstance(nullptr, membership.getPath()), "Caption", "none"));
    machine->set("/diskFull", true);
    EXPECT_EQ(1, include(false));
    EXPECT_EQ(0, include(true));
    EXPECT_TRUE(log.contains("::modifyInstance() exception: "));

    EXPECT_EQ("true", included());
    EXPECT_EQ("{6}", collectionStatus());
    EXPECT_EQ(storeWith("1"), machine->readFile(STORE));
    EXPECT_EQ(json(), machine->get(ROM));
    EXPECT_EQ("", pollEvents());

    machine->set("/diskFull", false);
    char const* first[] = {"Included", "Member", nullptr};
    EXPECT_EQ(0, change(membership, "Included", false, first));
}

TEST_F(MPLiteTest, TheRomBitHoldsWhenTheStoreCannotBeSeeded) {
    include(false);
    machine->writeFile(STORE, "");
    machine->set("/diskFull", true);
    restart();
    EXPECT_EQ("false", included());
}

}  // namespace

}  // namespace TRV
