#include "Job.h"

#include <chrono>
#include <stdexcept>
#include <thread>

#include "CmpiCpp/CmpiArray.h"
#include "Machine/Machine.h"
#include "Output.h"
#include "Plugins.h"

namespace {

using namespace CmpiCpp;

/// The states from here on are ends, and this is the one good end.
constexpr uint16_t COMPLETED = 7;

void showLines(sim::ObjectManager& manager, CmpiObjectPath const& job, std::string const& argument) {
    std::string const method = "Get" + argument;
    auto const answer = manager.invokeMethod(job, method, makeCmpiArgs(manager.broker()));
    show(valueLine(method, answer.returnValue));
    auto const pieces = answer.out.getArg(argument).as<CmpiArray>();
    std::string text;
    for (uint32_t i = 0; i < pieces.getSize(); ++i) {
        // A long line comes in several pieces.
        auto const piece = pieces.getElementAt(i).as<std::string>();
        bool const beginsLine = !piece.empty() && (text.empty() || text.ends_with('\n'));
        text += (beginsLine ? "    " : "") + piece;
    }
    show(text.empty() || text.ends_with('\n') ? text : text + "\n");
}

CmpiInstance awaitEnd(sim::ObjectManager& manager, CmpiObjectPath const& job) {
    auto const machine = sim::Machine::current();
    for (std::string shown;; std::this_thread::sleep_for(std::chrono::seconds(1))) {
        auto instance = manager.getInstance(job);
        auto const state = instance.getProperty("JobState");
        std::string const now = "JobState = " + state.str() + ", " +
                                valueLine("PercentComplete", instance.getProperty("PercentComplete"));
        if (now != shown) {
            show(atTick(machine->ticks()) + now);
            shown = now;
        }
        if (state.as<uint16_t>() >= COMPLETED) {
            return instance;
        }
        manager.takeIndications();  // nobody else asks for them
    }
}

}  // namespace

void followJob(sim::ObjectManager& manager, CmpiObjectPath const& job) {
    boot(manager);
    auto const instance = awaitEnd(manager, job);
    for (char const* const name : {"ErrorCode", "ErrorDescription"}) {
        show(valueLine(name, instance.getProperty(name)));
    }
    showLines(manager, job, "DetailedStatus");
    showLines(manager, job, "DiscoveryData");
    if (auto const state = instance.getProperty("JobState"); state.as<uint16_t>() != COMPLETED) {
        throw std::runtime_error("the job has ended in state " + state.str());
    }
}
