#include "Watch.h"

#include <signal.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <map>

#include "Machine/Machine.h"
#include "Output.h"
#include "Plugins.h"

namespace {

using namespace CmpiCpp;
using namespace std::chrono_literals;
using sim::ObjectManager;

/// Some changes of health bring no alert.
constexpr uint64_t TICKS_BETWEEN_LOOKS = 3;

/// The one clock that a short tick doesn't speed up.
std::chrono::nanoseconds trueTime() {
    timespec now{};
    clock_gettime(CLOCK_MONOTONIC_RAW, &now);
    return std::chrono::seconds(now.tv_sec) + std::chrono::nanoseconds(now.tv_nsec);
}

std::string counted(size_t count, std::string const& thing) {
    return std::to_string(count) + " " + thing + (count == 1 ? "" : "s");
}

void showPublished(ObjectManager& manager, bool verbose) {
    struct Counts {
        size_t objects = 0;
        size_t associations = 0;
    };
    std::map<std::string, Counts> plugins;
    std::map<std::pair<std::string, std::string>, std::string> providers;
    for (auto const& entry : pluginClasses(manager)) {
        plugins.try_emplace(entry.provider);
        providers[{entry.nameSpace, entry.name}] = entry.provider;
    }
    for (auto const& entry : topClasses(manager)) {
        for (auto const& instance : published(manager, entry)) {
            // A subclass may be another plug-in's.
            auto const own = providers.find({entry.nameSpace, instance.getClassName().str()});
            Counts& counts = plugins[own != providers.end() ? own->second : entry.provider];
            ++(entry.associations ? counts.associations : counts.objects);
            if (verbose && !entry.associations) {
                show(summary(instance));
            }
        }
    }
    constexpr size_t NAME_WIDTH = 24;
    for (auto const& [name, counts] : plugins) {
        show(padded(name, NAME_WIDTH) + counted(counts.objects, "object") + ", " +
             counted(counts.associations, "association") + "\n");
    }
}

/// What the server's parts say of their state; empty while nobody tells.
std::string health(ObjectManager& manager, bool verbose) {
    constexpr uint16_t OK = 2;
    std::string text;
    for (auto const& server : published(manager, {.name = "TRV_ComputerSystem"})) {
        auto const parts = server.getProperty("OperationalStatusClassNames").as<CmpiArray>();
        auto const codes = server.getProperty("OperationalStatus").as<CmpiArray>();
        auto const states = server.getProperty("StatusDescriptions").as<CmpiArray>();
        text += valueLine("Health of the server", server.getProperty("Status"));
        for (uint32_t i = 1; i < parts.getSize(); ++i) {
            if (verbose || codes.getElementAt(i).as<uint16_t>() != OK) {
                text += std::string(TICK_WIDTH + 4, ' ') +
                        valueLine(parts.getElementAt(i).str(), states.getElementAt(i));
            }
        }
    }
    return text;
}

}  // namespace

void watch(ObjectManager& manager, int seconds, bool verbose) {
    // Blocked before any thread starts, so that the signals wait for this one.
    sigset_t signals;
    sigemptyset(&signals);
    sigaddset(&signals, SIGINT);
    sigaddset(&signals, SIGTERM);
    pthread_sigmask(SIG_BLOCK, &signals, nullptr);

    auto const machine = sim::Machine::current();
    // Static, because the plug-ins may still send alerts while they are stopped.
    static std::atomic<bool> alerted;
    manager.setListener([&manager, machine, verbose](sim::Indication const& indication) {
        alerted = true;
        if (auto const& alert = indication.instance; indication.subscribed) {
            show(atTick(machine->ticks()) +
                 (verbose ? block("Alert " + alert.getClassName().str(), alert) : alertLine(alert)));
        }
        manager.takeIndications();  // nobody else asks for them
    });

    boot(manager);
    showPublished(manager, verbose);
    show("Waiting for alerts; Ctrl-C stops.\n");

    auto const end = trueTime() + std::chrono::seconds(seconds);
    timespec const step{
        0, static_cast<long>(std::min<std::chrono::nanoseconds>(machine->tick(), 100ms).count())};
    std::string shown;
    uint64_t nextLook = 0;
    do {
        // The parts post their state right after their alerts.
        if (alerted.exchange(false) || machine->ticks() >= nextLook) {
            std::string const now = health(manager, verbose);
            if (!now.empty() && now != shown) {
                show(atTick(machine->ticks()) + now);
            }
            shown = now;
            // A server that can't be read would fill the log with the same complaint.
            nextLook = now.empty() ? UINT64_MAX : machine->ticks() + TICKS_BETWEEN_LOOKS;
        }
    } while (sigtimedwait(&signals, nullptr, &step) < 0 && (seconds == 0 || trueTime() < end));
    pthread_sigmask(SIG_UNBLOCK, &signals, nullptr);  // a second Ctrl-C doesn't wait
    show("Stopping.\n");
}
