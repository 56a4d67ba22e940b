// A server with no device, no BMC and no SMBIOS table.

#include <gmock/gmock.h>

#include <nlohmann/json.hpp>

#include "Host.h"
#include "Logger/Logger.h"
#include "OwnProcess.h"
#include "ProviderFramework/util/Names.h"

namespace TRV {
namespace {

TEST(BareMachine, BootsAnswersEveryClassAndStops) {
    inOwnProcess([] {
        Logger::setLevel(Logger::Level::None);
        Host host(sim::Machine::make(nlohmann::json::object(), SHORT_TICK));
        host.boot(2 * ROUND);

        auto const executive = host.manager.enumInstances(NAMESPACE, "TRV_ExecutiveStatus").at(0);
        EXPECT_EQ("OK", executive.getProperty("StartupStatus").str());
        // Other worker classes may be in the list: the host's own turnstile has the same
        // superclass, but workers() leaves it out.
        EXPECT_THAT(elements(executive, "WorkerClassName"), testing::IsSupersetOf(host.workers()));

        for (auto const& entry : host.classes()) {
            // Declared outside the try block, so a class that answers with a status leaves the
            // list empty and the loop below has nothing to ask.
            std::vector<CmpiCpp::CmpiInstance> instances;
            try {
                instances = host.manager.enumInstances(entry.nameSpace, entry.name);
            } catch (CmpiCpp::CmpiStatus const&) {
                // An answer too.
            }
            for (auto const& instance : instances) {
                EXPECT_NO_THROW(host.manager.getInstance(instance.getPath())) << instance.getPath().str();
                EXPECT_NO_THROW(host.manager.associators(instance.getPath())) << instance.getPath().str();
            }
        }
        // A further round after the requests shows that workers are still being called; otherwise
        // run() would wait without end.
        host.run(ROUND);
    });
}

}  // namespace
}  // namespace TRV
