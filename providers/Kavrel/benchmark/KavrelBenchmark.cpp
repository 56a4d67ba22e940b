// What passes and requests cost on two controllers with 25 disks each, and with 100 each. Built and run by
// hand, in an optimised build. The simulated controllers' own time is not counted.

#include <benchmark/benchmark.h>

#include <memory>
#include <nlohmann/json.hpp>
#include <string>

#include "KavrelEventBroker/Controls.h"
#include "Machine/Machine.h"
#include "ObjectManager/ObjectManager.h"
#include "ProviderFramework/provider/Plugin.h"
#include "ProviderFramework/testing/StatusReceiver.h"

namespace {

using nlohmann::json;
using TRV::NAMESPACE;

// The disk counts given to the benchmarks have to be multiples of CONTROLLERS * BAYS, which is 50,
// because the number of enclosures comes from an integer division.
constexpr int CONTROLLERS = 2;
constexpr int BAYS = 25;
constexpr int VOLUMES_PER_ENCLOSURE = 8;

/// Each enclosure has volumes over all its disks but the last, which is their spare.
json describeController(int number, int enclosures) {
    // Serial numbers are built up from the controller's: "K1" has the enclosure "K1E0" and the
    // drive "K1D28", so none repeats between the two controllers.
    std::string const serialNumber = "K" + std::to_string(number);
    json controller = {{"subsystemId", "4a11"},        {"product", "Kavrel A80"},
                       {"serialNumber", serialNumber}, {"carrierAuthentication", true},
                       {"pci", {{"bus", 5 + number}}}, {"cache", {{"batteries", 1}}}};
    // With no enclosures the loop is skipped, and the controller has no "enclosures", "drives" or
    // "volumes" entry at all.
    for (int box = 0; box < enclosures; ++box) {
        controller["enclosures"][std::to_string(box)] = {
            {"bays", BAYS},
            {"box", box + 1},
            {"firmware", "1.06"},
            {"serialNumber", serialNumber + "E" + std::to_string(box)}};
        json members = json::array();
        for (int bay = 0; bay < BAYS; ++bay) {
            // Drives are numbered through the whole controller from 0, while box and bay count
            // from 1: box 1, bay 3 in these loops is drive 28, shown as box 2, bay 4.
            int const drive = box * BAYS + bay;
            controller["drives"][std::to_string(drive)] = {
                {"enclosure", box},     {"box", box + 1},
                {"bay", bay + 1},       {"blocks", 1172123568},
                {"model", "OS600-10K"}, {"serialNumber", serialNumber + "D" + std::to_string(drive)}};
            members.push_back(drive);
        }
        // The braces make an array of one element. It has to be taken before the erase below,
        // which removes that same last drive from the members.
        json const spares = {members.back()};
        // Erases by position: of the 25 drives the first 24 stay as members.
        members.erase(BAYS - 1);
        // The volumes lie one after another on the same members: number 3 of an enclosure starts
        // at block 27000 and takes 9000 blocks of each drive.
        for (int i = 0; i < VOLUMES_PER_ENCLOSURE; ++i) {
            controller["volumes"][std::to_string(box * VOLUMES_PER_ENCLOSURE + i)] = {
                {"raid", "5"},
                {"drives", members},
                {"spares", spares},
                {"firstBlock", i * 9000},
                {"blocksPerDrive", 9000}};
        }
    }
    return controller;
}

// The simulated machine with the plug-in loaded into an object manager. Each benchmark makes its
// own before its timed loop, so neither the setup nor the first pass is counted.
struct Server {
    // 50 disks give 50 / 2 / 25 = 1 enclosure for each controller, 200 give 4.
    explicit Server(int disks) : enclosures(disks / CONTROLLERS / BAYS) {
        // Nobody serves the computer system here, which the associators would log each time.
        Logger::setLevel(Logger::Level::None);
        json description = {{"hostName", "bench"}};
        for (int i = 0; i < CONTROLLERS; ++i) {
            description["arrays"][i] = describeController(i, enclosures);
            description["devices"]["/dev/kvdrv/c" + std::to_string(i) + "d0"] = {
                {"driver", "arrayController"}, {"controller", i}};
        }
        // The machine has to stand before the provider is created and the first pass runs.
        machine = sim::Machine::make(description);
        manager.addClasses(SUITE_OUTPUT "/host.classes");
        manager.addClasses(SUITE_OUTPUT "/TRVKavrel.classes");
        TRV::StatusReceiver::addTo(manager);
        manager.addProvider(TRV::plugin.provider, std::shared_ptr<CmpiCpp::CmpiProvider>(
                                                      TRV::plugin.create(manager.broker(), logger)));
        manager.activateSubscription(NAMESPACE, "SELECT * FROM TRV_KavrelIndication");
        // The first pass is done here, so that the benchmarks measure a provider that has already
        // run once.
        pass();
    }

    // Calls the worker's method directly through the object manager, so a pass runs when the
    // benchmark asks for it.
    void pass() {
        manager.invokeMethod(CmpiCpp::makeCmpiObjectPath(nullptr, NAMESPACE, TRV::plugin.autostart),
                             TRV::METHOD_PERFORM_WORK, CmpiCpp::makeCmpiArgs(nullptr));
    }
    // Changes the machine at a JSON pointer, then has the simulated event broker look at once, so
    // that the next pass does not depend on when it would look by itself.
    void set(std::string const& pointer, json const& value) const {
        machine->set(pointer, value);
        sim::eventbroker::lookNow();
    }
    // The class must have at least one instance, since back() of an empty result is undefined.
    CmpiCpp::CmpiObjectPath last(char const* className) {
        return manager.enumInstanceNames(NAMESPACE, className).back();
    }

    // Members are destroyed from the last to the first: the manager goes before the logger that
    // the plug-in was given, and before the machine.
    int const enclosures;
    std::shared_ptr<sim::Machine> machine;
    Logger logger{TRV::plugin.provider};
    sim::ObjectManager manager;
};

/// Times `measured` alone; `prepare` runs before each of its calls.
template <typename Prepare, typename Measured>
void measure(benchmark::State& state, Prepare const& prepare, Measured const& measured) {
    // The timer is stopped around `prepare` in each round, so its cost stays out of the result.
    for (auto _ : state) {
        state.PauseTiming();
        prepare();
        state.ResumeTiming();
        measured();
    }
}

// For calls that need nothing prepared. It leaves the timer running, as stopping and starting it
// has a cost that would weigh on short calls.
template <typename Measured>
void measure(benchmark::State& state, Measured const& measured) {
    for (auto _ : state) {
        measured();
    }
}

int disksOf(benchmark::State const& state) {
    return static_cast<int>(state.range(0));
}

void passWithoutARefresh(benchmark::State& state) {
    Server server(disksOf(state));
    measure(state, [&] { server.pass(); });
}

/// The usual one: the adapter reads each controller about as often as the worker runs. Here it does so after
/// an event, so the extent views are made anew as well.
void passAfterARefreshWithoutAChange(benchmark::State& state) {
    Server server(disksOf(state));
    int count = 0;
    // The count lives outside the lambda and grows with each call, so every write brings a new
    // value: 1 and 2 in the first round, 3 and 4 in the next.
    auto const refresh = [&] {
        for (int i = 0; i < CONTROLLERS; ++i) {
            server.set("/arrays/" + std::to_string(i) + "/drives/0/sectorsRead", ++count);
        }
    };
    measure(state, refresh, [&] { server.pass(); });
}

void passThatRemovesAnEnclosure(benchmark::State& state) {
    Server server(disksOf(state));
    // Puts the full controller back and lets an untimed pass take it in, then sets it with one
    // enclosure fewer. Without the first two steps only the first round would have an enclosure to
    // remove. With 50 disks the controller goes from one enclosure to none, with 200 from four to
    // three.
    auto const pull = [&] {
        server.set("/arrays/1", describeController(1, server.enclosures));
        server.pass();
        server.set("/arrays/1", describeController(1, server.enclosures - 1));
    };
    measure(state, pull, [&] { server.pass(); });
}

void enumerateExtentViews(benchmark::State& state) {
    Server server(disksOf(state));
    measure(state, [&] { server.manager.enumInstances("root/cimv2", "VELK_KQStorageExtent"); });
}

void enumerateDiskDrives(benchmark::State& state) {
    Server server(disksOf(state));
    measure(state, [&] { server.manager.enumInstances(NAMESPACE, "TRV_KQDiskDrive"); });
}

void associatorsOfAnArraySystem(benchmark::State& state) {
    Server server(disksOf(state));
    // The path is looked up once, ahead of the loop, so only the association request is timed.
    auto const path = server.last("TRV_KQArraySystem");
    measure(state, [&] { server.manager.associators(path); });
}

void getOneDisk(benchmark::State& state) {
    Server server(disksOf(state));
    auto const path = server.last("TRV_KQDiskDrive");
    measure(state, [&] { server.manager.getInstance(path); });
}

void associatorsOfOneDisk(benchmark::State& state) {
    Server server(disksOf(state));
    auto const path = server.last("TRV_KQDiskDrive");
    measure(state, [&] { server.manager.associators(path); });
}

// The arguments are disks over both controllers together, and disksOf reads them back.
void bothSizes(benchmark::internal::Benchmark* benchmark) {
    benchmark->Arg(50)->Arg(200)->Unit(benchmark::kMillisecond);
}

// A fixed number of iterations replaces the library's own choice. For the removal, 5 iterations
// mean 5 timed passes and 5 untimed ones, besides the one that the server makes at its start.
BENCHMARK(passWithoutARefresh)->Apply(bothSizes)->Iterations(200);
BENCHMARK(passAfterARefreshWithoutAChange)->Apply(bothSizes)->Iterations(10);
BENCHMARK(passThatRemovesAnEnclosure)->Apply(bothSizes)->Iterations(5);
BENCHMARK(enumerateExtentViews)->Apply(bothSizes)->Iterations(500);
BENCHMARK(enumerateDiskDrives)->Apply(bothSizes)->Iterations(500);
BENCHMARK(associatorsOfAnArraySystem)->Apply(bothSizes)->Iterations(100);
BENCHMARK(getOneDisk)->Apply(bothSizes)->Iterations(500);
BENCHMARK(associatorsOfOneDisk)->Apply(bothSizes)->Iterations(500);

}  // namespace

// Defines main, so it has to stay outside the namespaces.
BENCHMARK_MAIN();
