// What the whole suite takes of its server.
//
//   SuiteBenchmark round    the processor time of each worker on the unchanged sample
//   SuiteBenchmark soak     memory, descriptors and threads over 100,000 ticks in which the sample's changes
//   repeat

#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <fstream>
#include <nlohmann/json.hpp>

#include "../Host.h"
#include "KavrelEventBroker/Controls.h"
#include "Logger/Logger.h"

namespace {

using namespace std::chrono_literals;
using nlohmann::json;
using TRV::Host;
using TRV::ROUND;

// The clock's reading as one number: 2 s and 500,000 ns give 2000.5.
double milliseconds(clockid_t clock) {
    timespec time{};
    clock_gettime(clock, &time);
    return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) / 1e6;
}

int measureRound() {
    constexpr int ROUNDS = 200;
    Host host;
    // Two rounds first, so that the work of starting up stays out of the figures. Afterwards the
    // executive stands still, and the workers are called only from here.
    host.boot(2 * ROUND);
    auto const workers = host.workers();
    // The cost comes first in the pair, because sorting compares it first.
    std::vector<std::pair<double, std::string>> costs;
    for (auto const& worker : workers) {
        costs.emplace_back(0, worker);
    }
    double total = 0;
    for (int round = 0; round < ROUNDS; ++round) {
        for (auto& [cost, worker] : costs) {
            // This thread's clock leaves out what the other threads use meanwhile.
            double const start = milliseconds(CLOCK_THREAD_CPUTIME_ID);
            host.work(worker);
            // Divided at once, so the sums are already means for one round.
            double const share = (milliseconds(CLOCK_THREAD_CPUTIME_ID) - start) / ROUNDS;
            cost += share;
            total += share;
        }
    }
    // Sorting through reverse iterators puts the costliest worker first.
    std::sort(costs.rbegin(), costs.rend());
    for (auto const& [cost, worker] : costs) {
        std::printf("%7.3f ms  %s\n", cost, worker.c_str());
    }
    std::printf("%7.3f ms  a round of all workers, with the simulated devices' time\n", total);

    double const start = milliseconds(CLOCK_PROCESS_CPUTIME_ID);
    // 6,000 ticks, divided by 200 below to give one round of 30.
    host.run(ROUNDS * ROUND);
    std::printf("%7.3f ms  a round of the executive, with all threads of the process\n",
                (milliseconds(CLOCK_PROCESS_CPUTIME_ID) - start) / ROUNDS);
    return 0;
}

// A snapshot taken on construction. The iterator that counts the descriptors holds one itself, in
// every snapshot alike, so comparisons aren't affected.
struct Resources {
    long kibibytes = 0;
    long descriptors = entries("/proc/self/fd");
    long threads = entries("/proc/self/task");

    Resources() {
        long size = 0;
        // The first number is the total size, which is dropped; the second is the resident size in
        // pages. With pages of 4,096 bytes, each counts as 4 KiB.
        std::ifstream("/proc/self/statm") >> size >> kibibytes;
        kibibytes *= sysconf(_SC_PAGESIZE) / 1024;
    }
    static long entries(char const* folder) {
        return std::distance(std::filesystem::directory_iterator(folder), {});
    }
};

int soak() {
    // Must exceed the time of the last change, because `PERIOD - tick` is unsigned. The sample's
    // last is at 410, which leaves 90 ticks.
    constexpr uint64_t PERIOD = 500;
    constexpr uint64_t SETTLED = 1'000;
    constexpr uint64_t END = 100'000;
    constexpr uint64_t REPORT = 10'000;
    constexpr double TOLERANCE = 1.05;

    Host host(TRV::loadSample(1ms));
    // The empty pointer means the whole document, which is put back at the end of each period so
    // that the changes can start again.
    json const sound = host.machine->get("");
    json const changes = TRV::sampleChanges();
    Resources settled;
    Resources now;
    size_t alerts = 0;
    // Starts the executive without a tick, so that `end` counts exactly the ticks gone by.
    host.boot(0);
    for (uint64_t end = PERIOD; end <= END; end += PERIOD) {
        uint64_t tick = 0;
        for (json const& change : changes) {
            uint64_t const after = change.at("after");
            // Only the distance from the previous change; two changes at 310 give a run of 0
            // ticks.
            host.run(after - tick);
            tick = after;
            TRV::change(*host.machine, change.at("set"));
        }
        host.run(PERIOD - tick);
        host.machine->set("", sound);
        // Taking the indications also empties the manager's list, which would otherwise count as
        // growth.
        alerts += host.manager.takeIndications().size();

        // The array's thread has its controller open now and then.
        sim::eventbroker::whileIdle([&] { now = Resources(); });
        if (end == SETTLED) {
            settled = now;
        }
        if (end == SETTLED || end % REPORT == 0) {
            std::printf("tick %6ju: %ld KiB, %ld descriptors, %ld threads; %zu alerts so far\n",
                        uintmax_t{end}, now.kibibytes, now.descriptors, now.threads, alerts);
            std::fflush(stdout);
        }
    }
    // Memory may grow by 5 % over the state after 1,000 ticks, but descriptors and threads must
    // match exactly.
    bool const steady =
        static_cast<double>(now.kibibytes) <= static_cast<double>(settled.kibibytes) * TOLERANCE &&
        now.descriptors == settled.descriptors && now.threads == settled.threads;
    std::puts(steady ? "Nothing grows." : "Something grows.");
    return steady ? 0 : 1;
}

}  // namespace

int main(int argc, char** argv) {
    Logger::setLevel(Logger::Level::None);
    std::string const command = argc == 2 ? argv[1] : "";
    // A wrong number of arguments leaves the command empty and ends here too, with 2, while 1
    // means that something grew.
    if (command != "round" && command != "soak") {
        std::fprintf(stderr, "Usage: %s round|soak\n", argv[0]);
        return 2;
    }
    return command == "round" ? measureRound() : soak();
}
