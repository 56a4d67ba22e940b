// What a main id file of real size costs the construction of a PCIMRI, beside one plain reading of it.

#include <benchmark/benchmark.h>

#include <cstdio>
#include <nlohmann/json.hpp>

#include "Machine/Machine.h"
#include "ManagedResourceInterfaces/PCIMRI/PCIMRI.h"

namespace {

constexpr char mainIds[] = "/etc/vmware/pci.ids";
constexpr int functions = 200;
constexpr int smallVendors = 2000;
constexpr int largeVendor = 0x9000;

std::string vendorBlock(int vendor, int devices) {
    char line[128];
    snprintf(line, sizeof line, "%04x  A Vendor of Many Things\n", vendor);
    std::string text = line;
    for (int device = 0; device < devices; device++) {
        snprintf(line, sizeof line,
                 "\t%04x  A Controller for Many Things\n\t\t%04x %04x  A Card That Has It\n", 0x1000 + device,
                 vendor, 0x4000 + device);
        text += line;
    }
    return text;
}

/// 30,000 lines. All functions differ, and are those of the last vendor, who has a quarter of them.
void makeMachine(bool withIds) {
    Logger::setLevel(Logger::Level::None);
    nlohmann::json pci;
    for (int i = 0; i < functions; i++) {
        pci.push_back({{"bus", i / 8},
                       {"function", i % 8},
                       {"classCode", 2},
                       {"vendorId", largeVendor},
                       {"deviceId", 0x1000 + 20 * i}});
    }
    auto const machine = sim::Machine::make({{"pci", pci}});
    std::string text;
    for (int vendor = 1; vendor <= smallVendors; vendor++) {
        text += vendorBlock(vendor, 5);
    }
    machine->writeFile(mainIds, withIds ? text + vendorBlock(largeVendor, 4000) : "");
}

void construction(benchmark::State& state) {
    makeMachine(state.range() != 0);
    while (state.KeepRunning()) {
        benchmark::DoNotOptimize(PCIMRI(Logger())._pciDevices.size());
    }
}
BENCHMARK(construction)->ArgName("ids")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

void oneReading(benchmark::State& state) {
    makeMachine(true);
    while (state.KeepRunning()) {
        FILE* const file = fopen(mainIds, "r");
        char line[256];
        char word[256];
        for (unsigned vendor = 0; fgets(line, sizeof line, file);) {
            benchmark::DoNotOptimize(line[0] != '\t' && sscanf(line, "%4x  %255s", &vendor, word) == 2);
        }
        fclose(file);
    }
}
BENCHMARK(oneReading)->Unit(benchmark::kMillisecond);

}  // namespace

BENCHMARK_MAIN();
