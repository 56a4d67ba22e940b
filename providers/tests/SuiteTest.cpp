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
    std::string health() {
        auto const server = manager.enumInstances(NAMESPACE, CLASS_COMPUTER_SYSTEM).at(0);
        return server.getProperty("OperationalStatusClassNames").str() +
               server.getProperty("OperationalStatus").str();
    }

    std::shared_ptr<sim::Machine> machine = sim::Machine::load(SUITE_MACHINES "/sample");
    sim::ObjectManager manager{SUITE_OUTPUT};
};

TEST_F(SuiteTest, PluginsLeadToEachOther) {
    std::set<std::string> providers;
    for (auto const& entry : manager.classes()) {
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
    EXPECT_EQ("{TRV_ComputerSystem, TRV_FanCollection}{2, 2}", health());
    machine->set("/fans/6/status", 3);
    work("TRV_AutoStartFan");
    EXPECT_EQ("{TRV_ComputerSystem, TRV_FanCollection}{6, 6}", health());
}

TEST_F(SuiteTest, AlertsOfOtherPluginsCarryTheServersAddresses) {
    manager.activateSubscription(NAMESPACE, "SELECT * FROM TRV_FanIndication");
    machine->set("/fans/0/status", 3);
    work("TRV_AutoStartFan");
    auto const alerts = manager.takeIndications();
    ASSERT_FALSE(alerts.empty());
    EXPECT_EQ("{192.0.2.7, 2001:db8::7}", alerts[0].instance.getProperty("NetworkAddresses").str());
}

}  // namespace

}  // namespace TRV
