#pragma once

#include <gtest/gtest.h>

#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "Logger/LogCapture.h"
#include "Machine/Machine.h"
#include "ObjectManager/ObjectManager.h"
#include "ProviderFramework/provider/Plugin.h"
#include "ProviderFramework/util/Names.h"

namespace TRV {

/// The property as text, or "absent".
inline std::string text(CmpiCpp::CmpiInstance const& instance, std::string const& property) {
    try {
        return instance.getProperty(property).str();
    } catch (CmpiCpp::CmpiStatus const&) {
        return "absent";
    }
}

/// Base of a plug-in's tests, which are linked with its objects: the sample server, and an object manager
/// with this one plug-in.
class PluginTest : public testing::Test {
  protected:
    PluginTest() {
        manager.addClasses(SUITE_OUTPUT "/host.classes");
        manager.addClasses(std::string(SUITE_OUTPUT "/") + plugin.provider + ".classes");
        restart();
    }

    /// Destroys the provider.
    void stop() {
        manager.removeProvider(plugin.provider);
        provider.reset();
    }
    /// Puts a provider in its place that knows nothing yet. As on a host, there are never two.
    void restart() {
        stop();
        provider.reset(plugin.create(manager.broker(), logger));
        manager.addProvider(plugin.provider, provider);
    }
    /// Asks for the plug-in's alerts.
    void subscribe() {
        for (auto const& entry : manager.classes()) {
            if (entry.provider == plugin.provider && entry.indications) {
                manager.activateSubscription(entry.nameSpace, "SELECT * FROM " + entry.name);
            }
        }
    }
    /// Runs the worker once and returns the alerts that it sends.
    std::vector<CmpiCpp::CmpiInstance> poll() {
        EXPECT_EQ("0", call(plugin.autostart, METHOD_PERFORM_WORK));
        std::vector<CmpiCpp::CmpiInstance> alerts;
        for (auto const& indication : manager.takeIndications()) {
            alerts.push_back(indication.instance);
        }
        return alerts;
    }

    /// The events that the next poll sends, each with its trap: "3:6036 6:6037".
    std::string pollEvents() {
        std::string events;
        for (auto const& alert : poll()) {
            events += (events.empty() ? "" : " ") + text(alert, "EventID") + ":" + text(alert, "TrapID");
        }
        return events;
    }

    using Arguments = std::vector<std::pair<char const*, CmpiCpp::CmpiData>>;
    /// The method's result, or the failure.
    std::string call(std::string const& className, std::string const& method,
                     Arguments const& arguments = {}) {
        auto in = CmpiCpp::makeCmpiArgs(nullptr);
        for (auto const& [name, value] : arguments) {
            in.addArg(name, value);
        }
        try {
            return manager
                .invokeMethod(CmpiCpp::makeCmpiObjectPath(nullptr, NAMESPACE, className), method, in)
                .returnValue.str();
        } catch (CmpiCpp::CmpiStatus const& status) {
            return "failure " + std::to_string(status.getRC()) + " " + status.getMsg();
        }
    }

    /// Asks to change one property of the instance. 0, or the code of the failure.
    int change(CmpiCpp::CmpiInstance instance, char const* property, CmpiCpp::CmpiData const& value,
               char const** properties = nullptr) {
        instance.addProperty(property, value);
        try {
            manager.modifyInstance(instance.getPath(), instance, properties);
            return 0;
        } catch (CmpiCpp::CmpiStatus const& status) {
            return status.getRC();
        }
    }

    CmpiCpp::CmpiInstance only(std::string const& className) {
        auto const instances = manager.enumInstances(NAMESPACE, className);
        EXPECT_EQ(1u, instances.size()) << className;
        return instances.at(0);
    }
    /// The first instance of the class whose property has the value.
    CmpiCpp::CmpiInstance find(char const* className, char const* property, std::string const& value) {
        for (auto const& instance : manager.enumInstances(NAMESPACE, className)) {
            if (text(instance, property) == value) {
                return instance;
            }
        }
        throw std::runtime_error(std::string(className) + " without " + value);
    }
    size_t count(std::string const& className) {
        return manager.enumInstanceNames(NAMESPACE, className).size();
    }

    LogCapture log;
    std::shared_ptr<sim::Machine> machine = sim::Machine::load(SUITE_MACHINES "/sample");
    sim::ObjectManager manager;
    Logger logger{plugin.provider};
    std::shared_ptr<CmpiCpp::CmpiProvider> provider;
};

}  // namespace TRV
