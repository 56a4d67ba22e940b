#pragma once

#include <gmock/gmock.h>

#include <nlohmann/json.hpp>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "KavrelEventBroker/Controls.h"
#include "ProviderFramework/testing/PluginCheck.h"
#include "ProviderFramework/testing/PluginTest.h"
#include "ProviderFramework/testing/StatusReceiver.h"

namespace TRV {

/// The array plug-in on the sample server.
class KavrelTest : public PluginTest {
  protected:
    using json = nlohmann::json;
    /// Values by their place below a controller's description: {"/drives/3/working", false}. Null pulls a
    /// drive, a volume or an enclosure.
    using Settings = std::vector<std::pair<std::string, json>>;

    /// Changes the description all at once: the broker looks at it by itself too. `controller` counts from 0.
    void describe(Settings const& settings, int controller = 0) {
        std::string const pointer = "/arrays/" + std::to_string(controller);
        json description = machine->get(pointer);
        for (auto const& [place, value] : settings) {
            description[json::json_pointer(place)] = value;
        }
        machine->set(pointer, description);
    }
    /// Returns when the adapter has read the change; the next poll finds it.
    void change(Settings const& settings, int controller = 0) {
        describe(settings, controller);
        ASSERT_TRUE(sim::eventbroker::lookNow());
    }
    /// The same with that poll. Returns its alerts.
    std::vector<CmpiCpp::CmpiInstance> changeAndPoll(Settings const& settings, int controller = 0) {
        change(settings, controller);
        return poll();
    }
    /// A new provider, on hardware that has been like this from the start.
    void restartWith(Settings const& settings, int controller = 0) {
        stop();
        describe(settings, controller);
        restart();
    }

    /// No PCI function of the sample has this bus.
    static constexpr int SECOND_BUS = 0x60;
    /// Restarts with a second controller, whose boxes, bays and ports are those of the first. All its serial
    /// numbers have "B" in front.
    void addSecondController() {
        stop();
        json controller = machine->get("/arrays/0");
        auto const rename = [](json& part) { part["serialNumber"] = "B" + part.value("serialNumber", ""); };
        rename(controller);
        for (char const* kind : {"drives", "enclosures"}) {
            for (json& part : controller[kind]) {
                if (part.is_object() && !part.value("serialNumber", "").empty()) {
                    rename(part);
                }
            }
        }
        controller["pci"]["bus"] = SECOND_BUS;
        machine->set("/arrays/1", controller);
        machine->set("/devices/~1dev~1kvdrv~1c1d0", {{"driver", "arrayController"}, {"controller", 1}});
        restart();
    }

    /// The result of "Identify", or of another method with its arguments.
    std::string identify(CmpiCpp::CmpiObjectPath const& path, CmpiCpp::CmpiData const& duration = uint32_t{5},
                         char const* method = "Identify") {
        auto in = CmpiCpp::makeCmpiArgs(nullptr);
        in.addArg("Duration", duration);
        return manager.invokeMethod(path, method, in).returnValue.str();
    }
    /// The numbers of the drives whose lights blink: "[2,3]", or "null" before the first request.
    std::string blinking(int controller = 0) {
        return machine->get("/arrays/" + std::to_string(controller) + "/blinking").dump();
    }

    /// Of all that the plug-in publishes in the suite's namespace.
    std::multiset<std::string> paths() {
        std::multiset<std::string> result;
        for (sim::ClassEntry const& entry : manager.classes()) {
            if (entry.provider == plugin.provider && entry.nameSpace == NAMESPACE &&
                (entry.instances || entry.associations)) {
                for (auto const& path : manager.enumInstanceNames(NAMESPACE, entry.name)) {
                    result.insert(path.str());
                }
            }
        }
        return result;
    }
    std::vector<std::string> problems() { return PluginCheck(manager, plugin.provider).problems(); }

    std::shared_ptr<StatusReceiver> const baseServer = StatusReceiver::addTo(manager);
};

}  // namespace TRV
