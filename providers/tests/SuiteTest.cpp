/*
 * Runs the plug-ins in the test process itself, without a `Host` and its ticks: a test changes the
 * machine, calls a worker by hand through the object manager, and reads the effect back from
 * instances or indications. Each test gets a fresh machine and manager, but an executive that one
 * test has started can still be at work in the next.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <nlohmann/json.hpp>
#include <set>

#include "Machine/Machine.h"
#include "ProviderFramework/testing/PluginCheck.h"
#include "ProviderFramework/util/Names.h"

namespace TRV {

namespace {

/// All plug-ins on the sample server, loaded as the host loads them.
class SuiteTest : public testing::Test {
  protected:
    void work(char const* autostart) {
        manager.invokeMethod(CmpiCpp::makeCmpiObjectPath(nullptr, NAMESPACE, autostart), METHOD_PERFORM_WORK,
                             CmpiCpp::makeCmpiArgs(nullptr));
    }
    /// The status that the server shows under a class's name. Which classes are there depends on how far an
    /// executive has come that another test has started.
    std::string health(std::string const& className) {
        // The two properties are parallel arrays: the name at index i belongs to the status at
        // index i.
        auto const server = manager.enumInstances(NAMESPACE, CLASS_COMPUTER_SYSTEM).at(0);
        auto const names = server.getProperty("OperationalStatusClassNames").as<CmpiCpp::CmpiArray>();
        for (uint32_t i = 0; i < names.getSize(); ++i) {
            if (names.getElementAt(i).str() == className) {
                return server.getProperty("OperationalStatus").as<CmpiCpp::CmpiArray>().getElementAt(i).str();
            }
        }
        return "absent";
    }

    std::shared_ptr<sim::Machine> machine = sim::Machine::load(SUITE_MACHINES "/sample");
    sim::ObjectManager manager{SUITE_OUTPUT};
};

TEST_F(SuiteTest, PluginsLeadToEachOther) {
    std::set<std::string> providers;
    for (auto const& entry : manager.classes()) {
        // A set, because one provider serves several classes and needs a single check.
        if (entry.nameSpace == NAMESPACE && !entry.provider.empty()) {
            providers.insert(entry.provider);
        }
    }
    for (auto const& provider : providers) {
        EXPECT_THAT(PluginCheck(manager, provider).problems(), testing::IsEmpty()) << provider;
    }
}

TEST_F(SuiteTest, TheServersHealthFollowsItsParts) {
    work("TRV_AutoStartFan");
    EXPECT_EQ("2", health("TRV_FanCollection"));
    EXPECT_EQ("2", health(CLASS_COMPUTER_SYSTEM));
    // A status of 3 on one fan must show as 6 in the collection and in the server.
    machine->set("/fans/6/status", 3);
    work("TRV_AutoStartFan");
    EXPECT_EQ("6", health("TRV_FanCollection"));
    EXPECT_EQ("6", health(CLASS_COMPUTER_SYSTEM));
}

TEST_F(SuiteTest, AlertsOfOtherPluginsCarryTheServersAddresses) {
    // Subscribed before the fault, so that the alert has a listener when the worker raises it.
    manager.activateSubscription(NAMESPACE, "SELECT * FROM TRV_FanIndication");
    machine->set("/fans/0/status", 3);
    work("TRV_AutoStartFan");
    auto const alerts = manager.takeIndications();
    // Fatal, because `alerts[0]` must not be read from an empty list.
    ASSERT_FALSE(alerts.empty());
    EXPECT_EQ("{192.0.2.7, 2001:db8::7}", alerts[0].instance.getProperty("NetworkAddresses").str());
}

}  // namespace

}  // namespace TRV
