#pragma once

#include <gmock/gmock.h>

#include <nlohmann/json.hpp>

#include "ProviderFramework/testing/PluginCheck.h"
#include "ProviderFramework/testing/PluginTest.h"
#include "ProviderFramework/testing/StatusReceiver.h"

namespace TRV {

using nlohmann::json;

/// The serial numbers of the sample's drives.
inline constexpr char FIRST[] = "S1460E11", SECOND[] = "S1460E27", SPARE[] = "S1460E35",
                      ARCHIVE[] = "S3T00F08", FLASH[] = "F4000B19";

class SasTest : public PluginTest {
  protected:
    /// Changes parts of the sample adapter's description, named by their path.
    void set(json const& changes) {
        for (auto const& [path, value] : changes.items()) {
            machine->set("/sasAdapters/0/" + path, value);
        }
    }
    /// A new provider on the sample as changed.
    void startWith(json const& changes) {
        stop();
        machine->set("/sasAdapters", _sample);
        set(changes);
        restart();
    }
    /// The events of the next poll: "103 202".
    std::string eventsAfter(json const& changes = json::object()) {
        set(changes);
        std::string events;
        for (auto const& alert : poll()) {
            events += (events.empty() ? "" : " ") + text(alert, "EventID");
        }
        return events;
    }

    /// Reads everything, follows every association, and gives the number of instances.
    size_t checkAll() {
        PluginCheck const check(manager, plugin.provider);
        EXPECT_THAT(check.problems(), testing::IsEmpty());
        return check.instances();
    }
    std::string posted() const { return receiver->posts.back().substr(receiver->posts.back().size() - 1); }

    /// The values of the properties, with "|" between them.
    static std::string values(CmpiCpp::CmpiInstance const& instance, std::vector<char const*> const& names) {
        std::string all;
        for (char const* const name : names) {
            all += text(instance, name) + "|";
        }
        return all.substr(0, all.size() - 1);
    }
    CmpiCpp::CmpiInstance drive(char const* serialNumber) {
        return find("TRV_SASDiskDrive", "DeviceID", serialNumber);
    }

    std::shared_ptr<StatusReceiver> const receiver = StatusReceiver::addTo(manager);

  private:
    json const _sample = machine->get("/sasAdapters");
};

}  // namespace TRV
