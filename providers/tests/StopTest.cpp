// The object manager's process ends while the suite's own threads are at work.

#include <gtest/gtest.h>

#include <atomic>
#include <cstdlib>
#include <nlohmann/json.hpp>

#include "Host.h"
#include "Logger/Logger.h"
#include "Machine/Host.h"
#include "OwnProcess.h"
#include "ProviderFramework/util/Names.h"
#include "UpdateServer/UpdateServer.h"

/// A process that ends in the midst of its work leaves threads that nobody has joined.
extern "C" char const* __tsan_default_options() {  // NOLINT(bugprone-reserved-identifier)
    return "report_thread_leaks=0";
}

namespace TRV {
namespace {

using namespace CmpiCpp;

/// What the threads have done, as their log lines tell it.
struct Progress : Logger::Sink {
    void write(Logger::Level, std::string const&, std::string const& text) override {
        arrayWaits += text == "event_reading_thread running";
        memoryPolls += text == "processBriskMemEvents_bySDR(): start";
        ticks += text.starts_with("starting Turnstile");
        flashes += text.starts_with("done with execute, result: 0");
    }

    std::atomic<unsigned> arrayWaits = 0;
    std::atomic<unsigned> memoryPolls = 0;
    std::atomic<unsigned> ticks = 0;
    std::atomic<unsigned> flashes = 0;
};

void awaitMore(std::atomic<unsigned> const& count, unsigned more) {
    unsigned const before = count;
    await([&] { return count > before + more; });
}

struct Ending {
    char const* name;
    bool cleanup;
    /// Whether the package arrives while the process ends, or never.
    bool downloadEnds;
};

/// Outlives the process, as the world outside does.
struct World {
    Ending ending;
    std::shared_ptr<sim::Machine> machine = loadSample(std::chrono::seconds(1));
    std::shared_ptr<Progress> progress = std::make_shared<Progress>();
    sim::UpdateServer updates{};
    Host* host = nullptr;

    /// Gives both threads something to read.
    void breakHardware() const {
        int const errors = machine->get("/memory/errorCount");
        change(*machine, {{"/memory/errorCount", errors + 1},
                          {"/memory/dimms/1/" + std::to_string(errors + 1) + "/degraded", true},
                          {"/arrays/0/drives/" + std::to_string(errors) + "/working", false}});
    }

    void beginInstallation() {
        sim::trustSampleKey(*machine);
        updates.stall(true);
        auto options = makeCmpiArray(nullptr, 1, CMPI_uint16);
        options.setElementAt(0, uint16_t{4});
        auto values = makeCmpiArray(nullptr, 1, CMPI_string);
        values.setElementAt(0, "");
        auto in = makeCmpiArgs(nullptr);
        in.addArg("URI", "http://" + updates.address() + "/sample.pkg");
        in.addArg("InstallOptions", options);
        in.addArg("InstallOptionValues", values);
        in.addArg("Target", "none");
        auto const service = host->manager.enumInstanceNames(NAMESPACE, "TRV_JQInstallationService").at(0);
        ASSERT_EQ("4096", host->manager.invokeMethod(service, "InstallFromURI", in).returnValue.str());
        await([this] { return !updates.requests().empty(); });
    }

    /// Draws out a moment of the process's end, so that every thread comes to use what it uses.
    void linger() const {
        awaitMore(progress->arrayWaits, 2);
        awaitMore(progress->memoryPolls, 1);
        if (!ending.cleanup) {
            awaitMore(progress->ticks, ROUND);
        }
    }

    void afterThePluginsStatics() {
        breakHardware();
        if (ending.downloadEnds) {
            updates.stall(false);
            await([this] { return progress->flashes != 0; });
        }
        linger();
        breakHardware();
    }
};

World* world = nullptr;

/// Exit handlers run in reverse, and this one is there before any library's.
void lingerAfterAllStatics() {
    on_exit(
        [](int, void*) {
            if (world != nullptr) {
                world->linger();
            }
        },
        nullptr);
}
[[gnu::used, gnu::section(".preinit_array")]] void (*const beforeAllLibraries)() = lingerAfterAllStatics;

class Stopping : public testing::TestWithParam<Ending> {};

TEST_P(Stopping, WhileTheThreadsAreAtWork) {
    inOwnProcess([] {
        world = new World{GetParam()};
        Logger::setSink(world->progress);
        Logger::setLevel(Logger::Level::Info);
        // Before a plug-in is loaded, so that it comes after their destructors.
        std::atexit([] { world->afterThePluginsStatics(); });

        world->host = new Host(world->machine);
        Host& host = *world->host;
        // At the true pace, because connecting has a time limit.
        world->beginInstallation();
        sim::host::setPace(SHORT_TICK);
        host.letGo();
        host.boot(2 * ROUND);
        world->breakHardware();

        if (GetParam().cleanup) {
            delete std::exchange(world->host, nullptr);
        }
    });
}

INSTANTIATE_TEST_SUITE_P(, Stopping,
                         testing::Values(Ending{"CleanupInADownload", true, false},
                                         Ending{"CleanupBeforeAFlash", true, true},
                                         Ending{"ExitInADownload", false, false},
                                         Ending{"ExitBeforeAFlash", false, true}),
                         [](auto const& info) { return std::string(info.param.name); });

}  // namespace
}  // namespace TRV
