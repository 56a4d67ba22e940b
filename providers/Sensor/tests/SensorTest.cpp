#include <gmock/gmock.h>

#include <cmath>
#include <nlohmann/json.hpp>

#include "ProviderFramework/testing/Describe.h"
#include "ProviderFramework/testing/PluginCheck.h"
#include "ProviderFramework/testing/PluginTest.h"
#include "ProviderFramework/testing/StatusReceiver.h"

namespace TRV {

namespace {

using nlohmann::json;
using testing::ElementsAre;
using testing::ElementsAreArray;
using testing::EndsWith;
using testing::IsEmpty;
using testing::IsSupersetOf;

std::string const IN_RANGE = "Temperature reported by the sensor is within normal operating range";
std::string const TOO_HOT =
    "Temperature reported by the sensor has exceeded its threshold and the system will gracefully shut down, "
    "if that action has been enabled";
std::string const ALL_IN_RANGE =
    "Temperatures reported by the sensors are operating within normal operating range";
std::string const SOME_TOO_HOT =
    "Temperatures reported by the sensors have exceeded their threshold and the system will gracefully shut "
    "down, if that action has been enabled";

/// Looks at the sample's second sensor, that of its first processor.
class SensorTest : public PluginTest {
  protected:
    void set(char const* key, json const& value) {
        machine->set(std::string("/temperatureSensors/1/") + key, value);
    }
    CmpiCpp::CmpiInstance sensor() { return find("TRV_NumericSensor", "DeviceID", "TRV_NumericSensor:1"); }

    /// Looks wherever a client can see it.
    void expectHot(bool hot) {
        std::string const status = hot ? "6" : "2";
        auto const instance = sensor();
        EXPECT_EQ("{" + status + "}", text(instance, "OperationalStatus"));
        EXPECT_EQ("{" + (hot ? TOO_HOT : IN_RANGE) + "}", text(instance, "StatusDescriptions"));
        EXPECT_EQ(hot ? "20" : "5", text(instance, "HealthState"));
        EXPECT_EQ(hot ? "Critical" : "Normal", text(instance, "CurrentState"));
        EXPECT_EQ("{" + (hot ? SOME_TOO_HOT : ALL_IN_RANGE) + "}",
                  text(only("TRV_SensorCollection"), "GroupStatusDescriptions"));
        ASSERT_THAT(receiver->posts, testing::Not(IsEmpty()));
        EXPECT_EQ("PostStatus TRV_SensorCollection " + status, receiver->posts.back());
    }

    std::shared_ptr<StatusReceiver> const receiver = StatusReceiver::addTo(manager);
};

TEST_F(SensorTest, PublishesWhatTheClientsExpect) {
    PluginCheck const check(manager, plugin.provider);
    EXPECT_THAT(check.problems(), IsEmpty());
    EXPECT_EQ(2u + 4 * 3, check.instances());
    std::pair<char const*, char const*> const keys[] = {
        {"TRV_NumericSensor", "SystemCreationClassName SystemName CreationClassName DeviceID"},
        {"TRV_SystemSensor", "PartComponent:TRV_NumericSensor GroupComponent:TRV_ComputerSystem"},
        {"TRV_HostedSensorCollection", "Antecedent:TRV_ComputerSystem Dependent:TRV_SensorCollection"},
        {"TRV_MemberOfSensorCollection", "Collection:TRV_SensorCollection Member:TRV_NumericSensor"},
    };
    for (auto const& [className, expected] : keys) {
        EXPECT_EQ(expected, describeKeys(manager.enumInstances(NAMESPACE, className).at(0)));
    }
    EXPECT_THAT(
        describe(only("TRV_SensorCollection")),
        ElementsAre("string InstanceID = QZT:TRV_SensorCollection-1",
                    "string Caption = Temperature Sensor Collection",
                    "string ElementName = Temperature Sensor Collection",
                    "uint16 GroupOperationalStatus = {2}",
                    "string Description = This is a collection of temperature sensors. " + ALL_IN_RANGE,
                    "string GroupStatusDescriptions = {" + ALL_IN_RANGE + "}"));
    EXPECT_EQ("failure 17 ", call(plugin.autostart, "Stop"));
    EXPECT_EQ(2, provider->unloadOK(CmpiCpp::CmpiContext(nullptr)));
}

TEST_F(SensorTest, DescribesASensor) {
    set("reading", 39.9);
    set("critical", 82.9);
    EXPECT_EQ("absent", text(sensor(), "CurrentReading")) << "before the first poll";
    poll();
    EXPECT_THAT(describe(sensor()),
                ElementsAreArray<std::string>(
                    {"string SystemCreationClassName = TRV_ComputerSystem",
                     "string SystemName = rack1-server7",
                     "string CreationClassName = TRV_NumericSensor",
                     "string DeviceID = TRV_NumericSensor:1",
                     "string Caption = Temperature Sensor 2",
                     "string ElementName = Temperature Sensor 2",
                     "string Name = Temperature Sensor 2",
                     "uint16 SensorType = 2",
                     "uint16 BaseUnits = 2",
                     "uint16 RateUnits = 0",
                     "sint32 UnitModifier = 0",
                     "uint16 NumericSensorType = 5",
                     "string PossibleStates = {Normal, Critical}",
                     "uint16 SupportedThresholds = {1, 3, 5}",
                     "sint32 UpperThresholdNonCritical = 82",
                     "sint32 UpperThresholdCritical = 82",
                     "sint32 UpperThresholdFatal = 90",
                     "sint32 CurrentReading = 39",
                     "uint16 HealthState = 5",
                     "string CurrentState = Normal",
                     "uint16 OperationalStatus = {2}",
                     "string StatusDescriptions = {" + IN_RANGE + "}",
                     "string Description = Temperature Sensor 2 detects for Processor 1. " + IN_RANGE + ".",
                     "uint16 EnabledState = 5",
                     "uint16 RequestedState = 12",
                     "uint16 EnabledDefault = 2"}));
}

TEST_F(SensorTest, ShowsWhatCanBeRead) {
    struct {
        json status, reading;
        char const* shown;
    } const steps[] = {
        {1, -0.5, "0"}, {1, 23.7, "23"}, {1, nullptr, "23"}, {0, 60, "23"}, {nullptr, 60, "23"}};
    for (auto const& step : steps) {
        set("status", step.status);
        set("reading", step.reading);
        poll();
        EXPECT_EQ(step.shown, text(sensor(), "CurrentReading")) << step.status << " " << step.reading;
    }

    set("critical", nullptr);
    EXPECT_EQ("absent", text(sensor(), "UpperThresholdNonCritical"));
    EXPECT_EQ("absent", text(sensor(), "UpperThresholdCritical"));
    EXPECT_EQ("90", text(sensor(), "UpperThresholdFatal"));
    set("hasThresholds", false);
    EXPECT_EQ("absent", text(sensor(), "SupportedThresholds"));
    EXPECT_EQ("absent", text(sensor(), "UpperThresholdFatal"));
    set("label", nullptr);
    set("location", 0);
    EXPECT_EQ("Temperature Sensor  detects for Unknown. " + IN_RANGE + ".", text(sensor(), "Description"));
}

TEST_F(SensorTest, ClampsWhatIsTooLargeAndLeavesOutWhatIsNoNumber) {
    std::pair<double, char const*> const cases[] = {
        {2147483520.0, "2147483520"},  // the last float that fits
        {2147483648.0, "2147483647"},
        {-3e9, "-2147483648"},
        {1e38, "2147483647"},
        {NAN, "absent"},
        {-40.5, "-40"},
    };
    for (auto const& [value, shown] : cases) {
        for (char const* const key : {"reading", "critical", "fatal"}) {
            set(key, value);
        }
        poll();
        for (char const* const name : {"CurrentReading", "UpperThresholdNonCritical",
                                       "UpperThresholdCritical", "UpperThresholdFatal"}) {
            EXPECT_EQ(shown, text(sensor(), name)) << name << " " << value;
        }
        expectHot(false);
    }
}

TEST_F(SensorTest, FollowsTheStatus) {
    std::string const trap = "{1.3.6.1.4.1.32473.0.";
    std::string const row = "1.3.6.1.4.1.32473.6.2.6.8.1.1.2.0.2, 1.3.6.1.4.1.32473.6.2.6.8.1.1.3.0.2";
    std::string const noTrap = "{-1, null, null, null, null, null}";
    struct {
        json status;
        bool hot;
        char const* alert = nullptr;  // event, trap, flags and the three variables
        std::string oids = {};
    } const steps[] = {
        {1, false},
        {5, true, "1 6040 12 0 6 absent", trap + "6040, , , " + row + ", -1}"},
        {5, true},
        {4, true, "2 6041 12 3 0 6", trap + "6041, , , 1.3.6.1.4.1.32473.6.2.6.2, " + row + "}"},
        {1, false, "2 6042 8 0 6 absent", trap + "6042, , , " + row + ", -1}"},
        {3, false, "1 absent absent absent absent absent", noTrap},
        {2, true, "2 absent absent absent absent absent", noTrap},
        {nullptr, true},
        {0, true},
        {-1, true, "2 absent absent absent absent absent", noTrap},
    };
    subscribe();
    for (auto const& step : steps) {
        SCOPED_TRACE(step.status.dump());
        set("status", step.status);
        receiver->posts.clear();
        auto const alerts = poll();
        expectHot(step.hot);
        ASSERT_EQ(step.alert != nullptr ? 1u : 0u, alerts.size());
        for (auto const& alert : alerts) {
            std::string values = text(alert, "EventID");
            for (char const* const name : {"TrapID", "tdyHoTrapFlags", "varbind3", "varbind4", "varbind5"}) {
                values += " " + text(alert, name);
            }
            EXPECT_EQ(step.alert, values);
            EXPECT_EQ(step.oids, text(alert, "IndicationOIDs"));
            EXPECT_THAT(text(alert, "Description"), EndsWith("operating range. Temperature Sensor 2"));
            EXPECT_EQ(sensor().getPath().str(), text(alert, "AlertingManagedElement"));
        }
    }
}

TEST_F(SensorTest, AWarningNamesTheThresholdsAndThePlace) {
    auto const alertOf = [&](int status) {
        set("status", status);
        return poll().at(0);
    };
    subscribe();
    poll();
    set("location", 22);
    auto const warning = alertOf(4);
    EXPECT_THAT(describe(warning),
                IsSupersetOf({"uint32 varbind5 = 9",
                              "string VariableNames = {UpperThresholdCritical, UpperThresholdFatal}"}));
    EXPECT_THAT(text(warning, "VariableValues"), testing::MatchesRegex("\\{82[.0]*, 90[.0]*\\}"));
    EXPECT_EQ("absent", text(alertOf(1), "VariableValues"));

    machine->set("/temperatureSensors/1", json::object());
    auto const bare = alertOf(4);
    EXPECT_THAT(text(bare, "VariableValues"), testing::MatchesRegex("\\{0[.0]*, 0[.0]*\\}"));
    EXPECT_EQ("1", text(bare, "varbind5"));
}

TEST_F(SensorTest, AlertsOnlyOfChangesThatItSeesWithIndicationsOn) {
    poll();
    set("status", 4);
    EXPECT_EQ("", pollEvents());
    expectHot(true);
    subscribe();
    EXPECT_EQ("", pollEvents()) << "the change is past";

    restart();
    subscribe();
    EXPECT_EQ("", pollEvents()) << "the first status is no change";
    expectHot(true);
}

TEST_F(SensorTest, OnlyRootsTestFileTurnsTheSensors) {
    machine->set("/temperatureSensors", R"([{"label": "without a status"}, {"status": 1}])"_json);
    restart();
    subscribe();
    poll();
    machine->writeFile("/tmp/TRVSensor.test", "");
    for (int round = 0; round < 2; ++round) {
        EXPECT_EQ("1:6041", pollEvents());
        expectHot(true);
        EXPECT_EQ("2:6042", pollEvents());
        expectHot(false);
    }
    machine->set("/owners", {{"/tmp/TRVSensor.test", 1000}});
    EXPECT_EQ("", pollEvents());
    expectHot(false);
}

TEST_F(SensorTest, TheHeartbeatComesFirst) {
    machine->writeFile("/tmp/TRV.heartbeats", "");
    restart();
    EXPECT_EQ("", pollEvents());
    subscribe();
    set("status", 5);
    EXPECT_EQ("100:absent 1:6040", pollEvents());
}

TEST_F(SensorTest, RunsWithoutAnAdapter) {
    sim::Machine::unload();
    restart();
    EXPECT_EQ(2u, PluginCheck(manager, plugin.provider).instances());
    poll();
    EXPECT_THAT(receiver->posts, ElementsAre("PostStatus TRV_SensorCollection 2"));
}

}  // namespace

}  // namespace TRV
