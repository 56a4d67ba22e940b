/*
 * Checks alerts from the object that holds their properties up to their delivery through a
 * simulated object manager. The first tests build an OrvaneAlertIndication directly and look at
 * the defaults, the machine's data and failed reads. The later ones go through AlertSender, which
 * completes an alert from the catalogue, adds variables and trap, and sends or drops it. Instances
 * are compared as lines of text in property order, so a property that moves, changes its type or
 * is added can break a test just as a wrong value does.
 */
#include <gmock/gmock.h>

#include <algorithm>
#include <nlohmann/json.hpp>

#include "Logger/LogCapture.h"
#include "Machine/Machine.h"
#include "ObjectManager/Context.h"
#include "ObjectManager/ObjectManager.h"
#include "ProviderFramework/alerts/AlertSender.h"
#include "ProviderFramework/util/TRVUtil.h"

using namespace TRV;
using testing::AllOf;
using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::MatchesRegex;
using testing::StartsWith;

namespace {

using Lines = std::vector<std::string>;

/// "NAME TYPE VALUE" of each property, in order.
Lines show(CmpiCpp::CmpiInstance const& instance) {
    Lines lines;
    for (uint32_t i = 0; i < instance.getPropertyCount(); ++i) {
        auto const [name, value] = instance.getPropertyAt(i);
        auto const type = CmpiCpp::CmpiData::typeToString(value.getType());
        // Times differ from run to run, so only name and type are shown; the expected line then
        // ends in a space, as in "EventTime datetime ".
        bool const isTime = value.getType() == CMPI_dateTime;
        lines.push_back(name.str() + " " + type + (value.isArray() ? "[] " : " ") +
                        (isTime ? "" : value.str()));
    }
    return lines;
}

/// The lines behind the one that starts with the text.
Lines after(Lines const& lines, std::string const& text) {
    auto const found = std::find_if(lines.begin(), lines.end(),
                                    [&text](std::string const& line) { return line.starts_with(text); });
    // The line found is itself left out. Without a match the result is empty, the same as for a
    // match on the last line.
    return {found == lines.end() ? found : found + 1, lines.end()};
}

/// Serves the server's addresses.
class Endpoints : public CmpiCpp::CmpiInstanceProvider {
  public:
    void enumInstances(CmpiCpp::CmpiContext const&, CmpiCpp::CmpiObjectPath const& path, char const**,
                       CmpiCpp::CmpiInstanceResult& result) override {
        // The second entry has neither of the two IP types, and its address "none" must not turn
        // up in an alert: the tests expect the other three, in this order.
        for (auto const& [type, address] : {std::pair<uint16_t, char const*>{4096, "10.0.0.1"},
                                            {1, "none"},
                                            {4097, "fe80::1"},
                                            {4096, "10.0.0.2"}}) {
            auto instance = CmpiCpp::makeCmpiInstance(TRVUtil::getBroker(), path);
            instance.addProperty("ProtocolIFType", type);
            // The address is stored under a different property for each kind, so a reader has to
            // choose the property by the type.
            instance.addProperty(type == 4097 ? "IPv6Address" : "IPv4Address", address);
            result.deliver(instance);
        }
    }
};

// Gives each test a fresh machine, object manager and log, with the server's endpoints registered
// as the source for network addresses.
class AlertTest : public testing::Test {
  protected:
    AlertTest() {
        // Endpoints makes its instances with this broker, so it has to be set before addresses are
        // enumerated.
        TRVUtil::setBroker(manager.broker());
        manager.addClass({"Orvane_IPProtocolEndpoint", "", "root/qzt", "Endpoints", true});
        manager.addProvider("Endpoints", std::make_shared<Endpoints>());
    }

    // Sends one alert through a new sender and shows what was delivered. Nothing delivered gives
    // an empty list. Taking the indications also empties the manager's store, so that successive
    // calls don't see each other's alerts.
    Lines send(AlertClass const& alertClass, Alert const& alert) {
        AlertSender(logger, alertClass).send(alert, context);
        auto const delivered = manager.takeIndications();
        EXPECT_LE(delivered.size(), 1u);
        return delivered.empty() ? Lines() : show(delivered.front().instance);
    }

    // The host name comes back as SystemName, as the host of the alert's path and as the trap's
    // sysName.
    std::shared_ptr<sim::Machine> machine = sim::Machine::make({{"hostName", "server"}});
    sim::ObjectManager manager;
    sim::Context const requestContext;
    // Built from the raw form of requestContext, which therefore has to be declared first.
    CmpiCpp::CmpiContext const context{requestContext.raw()};
    Logger const logger{"Test"};
    LogCapture log;
};

TEST_F(AlertTest, SendsDefaultsForWhatIsNotSet) {
    // 65536 + 3 doesn't fit into 16 bits; what is left of it is 3, the severity expected below.
    OrvaneAlertIndication alert(logger, "TRV_TestIndication", "root/qzt", 65536 + 3);
    auto const id = std::to_string(alert.getId());
    // Asking twice shows that building the instance doesn't change the alert: no property is
    // doubled and the identifier stays.
    for (int repeated = 0; repeated < 2; ++repeated) {
        EXPECT_THAT(
            show(alert.getInstance()),
            ElementsAre("IndicationIdentifier string TRV:TRV_TestIndication:" + id,
                        "PerceivedSeverity uint16 3", "IndicationTime datetime ",
                        "Description string unknown", "EventID string 0", "EventTime datetime ",
                        "AlertType uint16 1", "ProviderName string unknown",
                        "RecommendedActions string[] {none}", "SystemName string server",
                        "SystemCreationClassName string unknown", "AlertingManagedElement string ",
                        "AlertingElementFormat uint16 0", "Summary string unknown", "EventCategory uint32 0",
                        "ProbableCause uint16 0", "ProbableCauseDescription string unknown",
                        "ProviderVersion string 02.10.61", "ImpactedDomain uint16 4"));
    }
    auto const path = alert.getPath();
    EXPECT_EQ(path.getNameSpace() + path.getHost(), "root/qztserver");
    EXPECT_EQ(path.getKeyCount(), 0u);
    // Ids are counted across classes, so the next alert gets the next number although its class is
    // another. An alert built in between would break this check.
    EXPECT_EQ(OrvaneAlertIndication(logger, "TRV_OtherIndication", "root/qzt", 2).getId(), alert.getId() + 1);
}

TEST_F(AlertTest, SendsTheHardwareTheServerAndItsAddresses) {
    // Empty values are treated differently: the empty serial number is still sent as
    // SystemSerialNumber, while the empty solution name leaves no property behind.
    machine->set("/computerSystem", {{"osType", 1},
                                     {"osVersion", "4.1"},
                                     {"biosReleaseDate", "01/02/2010"},
                                     {"serialNumber", ""},
                                     {"virtualSerialNumber", ""},
                                     {"productName", "Model"},
                                     {"virtualUUID", "v-uuid"},
                                     {"solutionName", ""}});
    // The bay is expected as BladeBay, and ImpactedDomain as 3, where the tests without a blade
    // have 4.
    machine->set("/blade", {{"isBlade", true}, {"bay", "7"}});
    OrvaneAlertIndication alert(logger, "TRV_TestIndication", "root/qzt", 2);
    alert.setEventSubCategory(11);
    // The values travel as text in the short form of floating-point output, so 1e6 becomes "1e+06"
    // and 62.5 stays as it is.
    alert.setTemperatureVariables(62.5, 1e6);
    alert.setHWLogicalLocation("Slot 1");
    alert.setHWPhysicalLocation("Bay 2");
    // Firmware version and serial number are sent as arrays of two, the second element empty; the
    // logical location has just one.
    alert.setHWFirmwareVersion("1.0");
    alert.setHWSerialNumber("S1");
    alert.setDeviceControllerLogicalLocation("Slot 3");
    alert.setNetworkIPAddress(context);
    EXPECT_THAT(
        after(show(alert.getInstance()), "ProviderVersion"),
        ElementsAre("EventSubCategory uint32 11", "NetworkAddresses string[] {10.0.0.1, fe80::1, 10.0.0.2}",
                    "VariableNames string[] {UpperThresholdCritical, UpperThresholdFatal}",
                    "VariableTypes uint16[] {9, 9}", "VariableValues string[] {62.5, 1e+06}",
                    "HWLogicalLocation string[] {Slot 1}", "HWPhysicalLocation string Bay 2",
                    "HWFirmwareVersion string[] {1.0, }", "HWSerialNumber string[] {S1, }",
                    "DeviceControllerLogicalLocation string[] {Slot 3}", "OSType uint16 39",
                    "OSVersion string 4.1", "SystemFirmwareVersion string[] {01/02/2010}",
                    "SystemSerialNumber string ", "SystemModel string Model",
                    "SystemVirtualUUID string[] {v-uuid}", "BladeBay string 7", "ImpactedDomain uint16 3"));
}

TEST_F(AlertTest, IsBuiltWithoutWhatCannotBeRead) {
    OrvaneAlertIndication alert(logger, "TRV_TestIndication", "root/qzt", 2);
    alert.setNetworkIPAddress(context);
    // The call before this one could read the addresses. The next one fails, and the alert must
    // then carry no NetworkAddresses at all rather than the earlier ones.
    manager.failCalls(sim::ObjectManager::Call::Enumerate, CMPI_RC_ERR_FAILED);
    alert.setNetworkIPAddress(context);
    // Computer system and blade are read when the instance is built, so unloading the machine here
    // is early enough to make both reads fail. Each costs one error line, but the alert is still
    // built.
    sim::Machine::unload();
    EXPECT_THAT(after(show(alert.getInstance()), "ProviderVersion"), ElementsAre("ImpactedDomain uint16 4"));
    EXPECT_THAT(
        log.texts(Logger::Level::Error),
        ElementsAre(StartsWith("setNetworkIPAddress: caught CmpiStatus exception: "),
                    "failed to _computerSystemMRA::getFirstData()", "failed to _BladeMRA::getFirstData()"));
}

// The 6 matches the length of the IndicationOIDs lists expected below, which are filled up to six
// entries.
constexpr AlertClass FAN = {"TRV_FanIndication", "Creating Fan Indication DB", "fan", 6};

TEST_F(AlertTest, CompletesTheCatalogueTexts) {
    auto const heartbeat = send(FAN, {.event = EVENT_HEARTBEAT});
    // The identifier is the first property and ends in the alert's id, as in
    // "TRV:TRV_FanIndication:12"; the part behind the last colon is needed because the summary
    // repeats it.
    auto const id = heartbeat.front().substr(heartbeat.front().rfind(':') + 1);
    EXPECT_THAT(heartbeat, AllOf(Contains("Summary string Fan Heart Beat indication Id:" + id),
                                 Contains("Description string Fan Heart Beat test indication"),
                                 Contains("AlertingElementFormat uint16 0"),
                                 Contains("NetworkAddresses string[] {10.0.0.1, fe80::1, 10.0.0.2}")));
    // An alert without a trap is marked by -1 in the first place, and the other five stay null.
    EXPECT_EQ(heartbeat.back(), "IndicationOIDs string[] {-1, null, null, null, null, null}");

    // The description given here is put behind the catalogue's text: "7" ends up in "A fan has
    // failed. Fan 7". Naming an element changes AlertingElementFormat from 0 to 2.
    auto const failure =
        send(FAN, {.event = 3, .description = "7", .element = "path", .serialNumber = "S", .model = "M"});
    EXPECT_THAT(
        failure,
        AllOf(Contains("Description string A fan has failed. Fan 7"), Contains("EventID string 3"),
              Contains("PerceivedSeverity uint16 5"), Contains("AlertType uint16 5"),
              Contains("ProviderName string Orvane Cooling"), Contains("Summary string Fan failed"),
              Contains("SystemCreationClassName string TRV_ComputerSystem"),
              Contains("AlertingManagedElement string path"), Contains("AlertingElementFormat uint16 2"),
              Contains("EventCategory uint32 23"), Contains("ProbableCause uint16 94"),
              Contains("ProbableCauseDescription string Fan Failed"), Contains("DeviceModel string M"),
              Contains("RecommendedActions string[] {Please check the failed fan and replace if "
                       "necessary.}")));
    EXPECT_THAT(failure, Contains("HWSerialNumber string[] {S, }"));
    // The regex has to match the whole line, so at least one digit must follow the catalogue's
    // summary directly.
    EXPECT_THAT(send(FAN, {.event = 3, .numbered = true}),
                Contains(MatchesRegex("Summary string Fan failed[0-9]+")));
}

TEST_F(AlertTest, AddsVariablesAndTrap) {
    Alert const alert = {
        .event = 3,
        .variables = {{"FailureDescription", 1, "Worn"}, {"Size", 5, "12"}},
        .properties = {{"DeviceOperationalStatus", uint16_t{6}}},
        .trap = Trap{6036, 16, {{"tdyIndex", 4, oid("6.2.6.7", 0, 4)}, {"tdyName", "n", oid("6.1")}}}};
    // The list of OIDs runs parallel to the trap's properties: first the trap, then empty entries
    // for flags and sysName, then one for each variable. Here that makes 1 + 2 + 2 = 5, and one -1
    // fills the sixth place.
    EXPECT_THAT(
        after(send(FAN, alert), "ImpactedDomain"),
        ElementsAre("VariableNames string[] {FailureDescription, Size}", "VariableTypes uint16[] {1, 5}",
                    "VariableValues string[] {Worn, 12}", "DeviceOperationalStatus uint16 6",
                    "TrapID uint32 6036", "tdyHoTrapFlags uint32 16", "sysName string server",
                    "tdyIndex uint32 4", "tdyName string n",
                    "IndicationOIDs string[] {1.3.6.1.4.1.32473.0.6036, , , "
                    "1.3.6.1.4.1.32473.6.2.6.7.0.4, 1.3.6.1.4.1.32473.6.1, -1}"));

    AlertClass hostFirst = FAN;
    // Swaps sysName and the flags. The trap has no variables, so three places are used and three
    // are filled with -1.
    hostFirst.hostFirst = true;
    EXPECT_THAT(after(send(hostFirst, {.event = 3, .trap = Trap{1, 8}}), "TrapID"),
                ElementsAre("sysName string server", "tdyHoTrapFlags uint32 8",
                            "IndicationOIDs string[] {1.3.6.1.4.1.32473.0.1, , , -1, -1, -1}"));
    AlertClass unmarked = FAN;
    // Without the mark an alert that has no trap gets no IndicationOIDs, and the text in
    // noTrapError is logged as an error instead.
    unmarked.marksNoTrap = false;
    unmarked.noTrapError = "no trap";
    EXPECT_THAT(after(send(unmarked, {.event = 3}), "ImpactedDomain"), IsEmpty());
    EXPECT_THAT(log.texts(Logger::Level::Error), ElementsAre("no trap"));
}

TEST_F(AlertTest, DropsWhatCannotBeSent) {
    AlertSender const sender(logger, FAN);
    // The next check compares the whole log, so anything logged while the sender was built has to
    // go first.
    log.clear();
    // Event 7 has no record in the catalogue. The announcement is logged before the lookup and so
    // appears even for an alert that is dropped.
    sender.send({.event = 7, .announcement = "fan 7"}, context);
    EXPECT_THAT(log.texts(), ElementsAre("fan 7", "getRecord for event 7", "No record found.",
                                         "No DB record for EventID: 7"));
    // A withheld alert is still looked up and built, and its own log lines are written last; only
    // the delivery is left out.
    sender.send({.event = 4, .log = {"repaired"}, .withheld = true}, context);
    EXPECT_THAT(after(log.texts(), "Found record"),
                AllOf(Contains("Send fan indication: 4"), Contains("OrvaneAlertIndication.addProperties()")));
    EXPECT_EQ(log.lines().back().text, "repaired");
    EXPECT_EQ(log.lines().back().source, "Test:TRV_FanIndication");

    manager.failCalls(sim::ObjectManager::Call::Deliver, CMPI_RC_ERR_FAILED);
    sender.send({.event = 3}, context);
    EXPECT_THAT(log.texts(Logger::Level::Error), ElementsAre(StartsWith("indication send failure: ")));
    manager.failCalls(sim::ObjectManager::Call::Deliver, 0);
    // Nothing was taken since the test began, so this covers all three sends: the one without a
    // record, the withheld one and the one whose delivery failed.
    EXPECT_THAT(manager.takeIndications(), IsEmpty());
    // The same sender works again once delivery does, and the failed alert isn't sent after all:
    // exactly one arrives.
    sender.send({.event = 3}, context);
    EXPECT_EQ(manager.takeIndications().size(), 1u);
}

}  // namespace
