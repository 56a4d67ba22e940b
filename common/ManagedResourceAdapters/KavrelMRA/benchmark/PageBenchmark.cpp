// What a refresh spends on building its vectors, without the time of the device.

#include <benchmark/benchmark.h>
#include <fcntl.h>
#include <unistd.h>

#include <nlohmann/json.hpp>

#include "Machine/Machine.h"
#include "ManagedResourceAdapters/KavrelMRA/page/KavrelControllerPrivateData.h"

namespace {

using nlohmann::json;

constexpr char const* node = "/dev/kvdrv/c0d0";
// Four arrays of six disks and the spare make 25; the drive numbers below depend on that sum.
constexpr int shelfDisks = 25;
constexpr int shelfVolumes = 8;

/// Each shelf holds four arrays of six disks, with two volumes each, and one spare for all.
json controllerWith(int shelves) {
    json controller = {{"subsystemId", "4a11"}};
    for (int shelf = 0; shelf < shelves; shelf++) {
        controller["enclosures"][std::to_string(shelf)] = {{"bays", shelfDisks}};
        int const first = shelf * shelfDisks;
        for (int bay = 0; bay < shelfDisks; bay++) {
            std::string const number = std::to_string(first + bay);
            controller["drives"][number] = {
                {"bay", bay}, {"enclosure", shelf}, {"blocks", 900000}, {"serialNumber", "S" + number}};
        }
        for (int i = 0; i < shelfVolumes; i++) {
            // The division pairs the volumes: on shelf 1, where `first` is 25, volumes 2 and 3
            // both get 25 + 1 * 6 = 31, hence drives 31 to 36. The last pair ends at 48, which
            // leaves 49 as the spare.
            int const d = first + i / 2 * 6;
            controller["volumes"][std::to_string(shelf * shelfVolumes + i)] = {
                {"raid", "5"},
                {"drives", {d, d + 1, d + 2, d + 3, d + 4, d + 5}},
                {"spares", {first + shelfDisks - 1}},
                {"firstBlock", i % 2 * 1000},
                {"blocksPerDrive", 1000}};
        }
    }
    return controller;
}

void buildVectors(benchmark::State& state) {
    int const disks = static_cast<int>(state.range(0));
    // The argument must be a multiple of 25: 100 gives four shelves, but 30 would give one shelf
    // with 25 disks and fail the check below.
    sim::Machine::make({{"arrays", {controllerWith(disks / shelfDisks)}},
                        {"devices", {{node, {{"driver", "arrayController"}}}}}});
    KavrelControllerPrivateData page;
    int const fd = open(node, O_RDWR);
    // Asks for the full read, as `updateAll` does after significant events, and has no earlier
    // page to offer.
    bool const read = page.update_controller(node, fd, true, nullptr);
    close(fd);
    if (!read || std::ssize(page.get_physical_disks()) != disks) {
        // After this `KeepRunning` returns false, so nothing is timed.
        state.SkipWithError("The controller wasn't read");
    }
    // Each iteration builds all four vectors anew from the page that was read once, outside the
    // timing.
    while (state.KeepRunning()) {
        benchmark::DoNotOptimize(page.get_physical_disks());
        benchmark::DoNotOptimize(page.get_logical_disks());
        benchmark::DoNotOptimize(page.get_enclosures());
        benchmark::DoNotOptimize(page.get_ctu_arrays());
    }
}
BENCHMARK(buildVectors)->Arg(25)->Arg(100)->Unit(benchmark::kMicrosecond);

}  // namespace

BENCHMARK_MAIN();
