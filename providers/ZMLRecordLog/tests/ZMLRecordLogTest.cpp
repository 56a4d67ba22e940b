/*
 * Tests the record log plug-in as a client sees it, through the manager that the fixture provides.
 * A test writes the simulated machine's log as JSON under /bmc/log, sends requests and compares
 * the answers as text. The helpers build the paths of the log and its records, put the records'
 * severities into one string and turn a method's failure into text, so that results and failures
 * fit in the same table.
 */
#include <gmock/gmock.h>

#include <nlohmann/json.hpp>
#include <thread>

#include "ProviderFramework/testing/Describe.h"
#include "ProviderFramework/testing/PluginCheck.h"
#include "ProviderFramework/testing/PluginTest.h"
#include "ProviderFramework/util/TRVUtil.h"

namespace TRV {

namespace {

using CmpiCpp::CmpiObjectPath;
using nlohmann::json;
using testing::ElementsAre;
using testing::ElementsAreArray;
using testing::IsEmpty;
using testing::IsSupersetOf;

constexpr char EPOCH[] = "19700101000000.000000+000";

// Builds the same InstanceID as the key writers do: record(7) has the key "QZT:TRV_ZMLLogEntry:7".
CmpiObjectPath pathOf(std::string const& className, int number) {
    auto path = CmpiCpp::makeCmpiObjectPath(nullptr, NAMESPACE, className, "as-the-client-calls-it");
    path.addKey("InstanceID", "QZT:" + className + ":" + std::to_string(number));
    return path;
}

CmpiObjectPath theLog() {
    return pathOf("TRV_ZMLRecordLog", 1);
}

CmpiObjectPath record(int id) {
    return pathOf("TRV_ZMLLogEntry", id);
}

class ZMLRecordLogTest : public PluginTest {
  protected:
    void setLog(char const* records) { machine->set("/bmc/log", json::parse(records)); }
    /// Records whose ids aren't their positions.
    void setFaultyLog() {
        // By position the severities are 9, 4, 5 and 3, but id 0 belongs to the second record and
        // id 7 to the first, so code that takes an id for a position hits the wrong one. The
        // update times start at 0, on which the "*" of severities() relies.
        setLog(R"([{"id": 7, "severity": 9, "updated": 0}, {"id": 0, "severity": 4, "updated": 0},
                   {"id": 1, "severity": 5, "updated": 0}, {"id": 2, "severity": 3, "updated": 0}])");
    }
    /// Those of all records, with a "*" where one was updated.
    std::string severities() {
        std::string all;
        for (auto const& entry : manager.enumInstances(NAMESPACE, "TRV_ZMLLogEntry")) {
            all += (all.empty() ? "" : " ") + text(entry, "Severity") +
                   (text(entry, "UpdateTimestamp") == EPOCH ? "" : "*");
        }
        return all;
    }
    std::string invoke(CmpiObjectPath const& target, char const* method) {
        try {
            return manager.invokeMethod(target, method, CmpiCpp::makeCmpiArgs(nullptr)).returnValue.str();
        } catch (CmpiCpp::CmpiStatus const& status) {
            // The message follows the code without a space, so an expected "failure 17" also
            // demands an empty message.
            return "failure " + std::to_string(status.getRC()) + status.getMsg();
        }
    }
};

TEST_F(ZMLRecordLogTest, PublishesWhatTheClientsExpect) {
    EXPECT_THAT(PluginCheck(manager, plugin.provider).problems(), IsEmpty());
    EXPECT_EQ("{3}", text(only("TRV_ZMLRecordLog"), "OperationalStatus"));
    EXPECT_EQ("Antecedent:TRV_ZMLRecordLog Dependent:TRV_ComputerSystem",
              describeKeys(only("TRV_ZMLUseOfLog")));
    EXPECT_EQ(1u, manager.associators(TRVUtil::getComputerSystemPath()).size());
    EXPECT_EQ(0, provider->unloadOK(CmpiCpp::CmpiContext(nullptr)));

    setFaultyLog();
    auto const links = manager.enumInstances(NAMESPACE, "TRV_ZMLLogManagesRecord");
    ASSERT_EQ(4u, links.size());
    EXPECT_EQ("Log:TRV_ZMLRecordLog Record:TRV_ZMLLogEntry", describeKeys(links[0]));
    // The two associations differ in their LogStyle: the silent one must leave no line, the other
    // names its class twice in the source.
    for (auto const& line : log.lines()) {
        EXPECT_THAT(line.source, testing::Not(testing::HasSubstr("TRV_ZMLUseOfLog")));
        if (line.source.ends_with("TRV_ZMLLogManagesRecord")) {
            EXPECT_EQ("TRVZMLRecordLog:TRV_ZMLLogManagesRecord:TRV_ZMLLogManagesRecord cxtor()",
                      line.source + " " + line.text);
        }
    }
}

TEST_F(ZMLRecordLogTest, DescribesTheLogAndARecord) {
    // The values probe the conversions: 86400 seconds are exactly one day, 70000 needs more than
    // 16 bits, and 200 more than a signed byte. The severity is 65536 + 1, so the record's 16-bit
    // property shows 1, while the log is judged by the whole number and reports a critical event.
    setLog(
        R"([{"id": 17, "created": 86400, "updated": 86461, "count": 70000, "severity": 65537, "data": [200, 0, 1],
                "description": "Too hot"}])");
    EXPECT_THAT(
        describe(manager.getInstance(theLog())),
        ElementsAre("string InstanceID = QZT:TRV_ZMLRecordLog:1", "string Caption = ZML record log",
                    "string Description = Zavrinth", "string ElementName = ZML record log",
                    "string Name = ZML record log", "uint64 MaxNumberOfRecords = 0", "uint16 LogState = 2",
                    "uint16 OverwritePolicy = 2", "uint16 RequestedState = 5", "uint16 EnabledState = 2",
                    "uint16 OperationalStatus = {6}",
                    "string StatusDescriptions = {ZML log has at least one critical event}",
                    "uint16 HealthState = 20", "datetime TimeOfLastChange = 19700102000000.000000+000",
                    "uint64 CurrentNumberOfRecords = 1"));
    EXPECT_THAT(describe(manager.getInstance(record(17))),
                ElementsAreArray({"string InstanceID = QZT:TRV_ZMLLogEntry:17",
                                  "string RecordID = 17",
                                  "datetime CreationTimestamp = 19700102000000.000000+000",
                                  "datetime UpdateTimestamp = 19700102000101.000000+000",
                                  "uint8 RawData = {200, 0, 1}",
                                  "uint16 Severity = 1",
                                  "uint32 OccurrenceCount = 70000",
                                  "string Description = Too hot",
                                  "string LogInstanceID = QZT:TRV_ZMLRecordLog:1",
                                  "string LogName = ZML record log",
                                  "string ElementName = ZML record log entry 17",
                                  "string Caption = ZML record log entry 17",
                                  "uint16 RecordDataType = 3",
                                  "uint16 MajorClass = 18",
                                  "uint16 MinorClass = 2",
                                  "uint16 OSType = 39",
                                  "string SystemSerialNumber = SAMPLE0001",
                                  "string SystemProductID = 000001-001",
                                  "string SystemModel = Sample Server",
                                  "string SystemName = rack1-server7",
                                  "uint16 VendorID = 3",
                                  "uint16 ServerHardwareArchitecture = 10",
                                  "uint16 LoggerType = 2"}));

    // With no field set the record is still published, but without key, id, times or data. The
    // caption is built from an empty id and ends in a space.
    setLog("[{}]");
    auto const bare = only("TRV_ZMLLogEntry");
    EXPECT_EQ("", describeKeys(bare));
    EXPECT_EQ("string LogInstanceID = QZT:TRV_ZMLRecordLog:1", describe(bare).at(0))
        << "all before it is left out";
    EXPECT_EQ("ZML record log entry ", text(bare, "Caption"));
}

TEST_F(ZMLRecordLogTest, SumsUpItsRecords) {
    constexpr char FINE[] = "{2} 5 {ZML log has no critical or degraded events}";
    // The last change is the greatest creation time, wherever it stands and whatever the update
    // times say: created at 2, 3 and 1 gives 3, and created at 1 with an update at 9 gives 1.
    // Negative values don't pull the results below their start of 0, and a record without fields
    // still counts.
    struct {
        char const *records, *count, *lastChange, *status;
    } const cases[] = {
        {"[]", "0", EPOCH, FINE},
        {R"([{}, {"severity": -9, "created": -5}])", "2", EPOCH, FINE},
        {R"([{"severity": 3, "created": 1, "updated": 9}])", "1", "19700101000001.000000+000", FINE},
        {R"([{"severity": 3, "created": 2}, {"severity": 4, "created": 3}, {"created": 1}])", "3",
         "19700101000003.000000+000", "{3} 10 {ZML log has at least one degraded event}"},
        {R"([{"severity": 5}, {"severity": 4}])", "2", EPOCH,
         "{6} 20 {ZML log has at least one critical event}"},
    };
    for (auto const& test : cases) {
        SCOPED_TRACE(test.records);
        setLog(test.records);
        auto const whole = only("TRV_ZMLRecordLog");
        EXPECT_EQ(test.count, text(whole, "CurrentNumberOfRecords"));
        EXPECT_EQ(test.lastChange, text(whole, "TimeOfLastChange"));
        EXPECT_EQ(test.status, text(whole, "OperationalStatus") + " " + text(whole, "HealthState") + " " +
                                   text(whole, "StatusDescriptions"));
    }
}

TEST_F(ZMLRecordLogTest, ItsMethodsChangeWhatTheyAreAimedAt) {
    constexpr char UNCHANGED[] = "9 4 5 3";
    constexpr char NO_REPAIR[] = " Unable to repair the ZML log ";
    constexpr char NOT_FOUND[] = "failure 17";
    // RepairAll turns "9 4 5 3" into "2* 2* 2* 3": severities of 4 and more drop to 2 and get a
    // new update time, the 3 stays. Repairing record 2, the one of severity 3, succeeds without a
    // change. There are four records but none with the id 3, so that repair must fail, as must a
    // method aimed at the wrong kind of instance.
    struct {
        CmpiObjectPath target;
        char const *method, *fault, *result, *severities;
        std::vector<std::string> errors = {};
    } const cases[] = {
        {record(0), "Repair", "", "0", "9 2* 5 3"},
        {record(2), "Repair", "", "0", UNCHANGED},
        {theLog(), "RepairAll", "", "0", "2* 2* 2* 3"},
        {theLog(), "ClearLog", "", "0", ""},
        {record(0), "Repair", "repairEntryFails", "4", UNCHANGED, {NO_REPAIR}},
        {theLog(), "RepairAll", "repairLogFails", "4", UNCHANGED, {NO_REPAIR}},
        {theLog(), "RepairAll", "absent", "4", UNCHANGED, {NO_REPAIR}},
        {theLog(), "ClearLog", "clearFails", "4", UNCHANGED, {" Unable to clear the ZML log "}},
        {theLog(), "Repair", "", NOT_FOUND, UNCHANGED},
        {record(3), "Repair", "", NOT_FOUND, UNCHANGED},
        {record(1), "RepairAll", "", NOT_FOUND, UNCHANGED},
        {record(1), "ClearLog", "", NOT_FOUND, UNCHANGED},
        {pathOf("TRV_ZMLRecordLog", 2), "ClearLog", "", NOT_FOUND, UNCHANGED},
        {theLog(), "PerformWork", "", NOT_FOUND, UNCHANGED},
    };
    for (auto const& test : cases) {
        SCOPED_TRACE(test.target.str() + " " + test.method + " " + test.fault);
        setFaultyLog();
        machine->set("/logAdapter", {{test.fault, true}});
        // Each is the provider's first request.
        restart();
        // Drops what the restart logged, so that the errors compared below come from the method
        // alone.
        log.clear();
        EXPECT_EQ(test.result, invoke(test.target, test.method));
        EXPECT_EQ(test.errors, log.texts(Logger::Level::Error));
        // Ends the fault first, so that severities() reads the log through a working adapter.
        machine->remove("/logAdapter");
        EXPECT_EQ(test.severities, severities());
    }
}

TEST_F(ZMLRecordLogTest, AClearNeverComesBetweenFindingARecordAndRepairingIt) {
    for (int round = 0; round < 200; ++round) {
        setFaultyLog();
        // The thread is joined at the end of each round, before the log is filled again.
        std::jthread const clear([&] { EXPECT_EQ("0", invoke(theLog(), "ClearLog")); });
        // Either the repair finds the record and succeeds, or the clear came first and the record
        // isn't found. A "4", a failed repair, would mean that the record vanished after it was
        // found.
        EXPECT_THAT(invoke(record(1), "Repair"), testing::AnyOf("0", "failure 17"));
        EXPECT_EQ(1u, count("TRV_ZMLUseOfLog"));
    }
}

TEST_F(ZMLRecordLogTest, StartsWithoutAdaptersAndTriesTheLogAgain) {
    // The provider starts with no machine loaded, so all it can publish is an empty log and its
    // association with the computer system: two instances.
    sim::Machine::unload();
    restart();
    EXPECT_EQ(2u, PluginCheck(manager, plugin.provider).instances());
    EXPECT_EQ("0", text(only("TRV_ZMLRecordLog"), "CurrentNumberOfRecords"));

    // The machine appears without a restart. Its records are found, while the server's facts keep
    // the defaults of ServerIdentity: empty strings and an OS type of 0.
    machine = sim::Machine::load(SUITE_MACHINES "/sample");
    EXPECT_THAT(describe(manager.getInstance(record(1))),
                IsSupersetOf({"string SystemModel = ", "string SystemSerialNumber = ", "uint16 OSType = 0"}));
}

}  // namespace

}  // namespace TRV
