#include <ctime>
#include <forward_list>
#include <mutex>
#include <stdexcept>
#include <thread>

#include "Machine/Host.h"

namespace sim {
namespace host {
namespace {

constinit Pace const trueTime;
constinit std::atomic<Pace const*> current = &trueTime;
std::mutex mutex;

int64_t trueNow() {
    timespec now;
    clock_gettime(CLOCK_MONOTONIC_RAW, &now);
    return now.tv_sec * INT64_C(1'000'000'000) + now.tv_nsec;
}

/// Under the mutex.
void changePace(double speed, std::chrono::nanoseconds step) {
    // Any thread may be reading an earlier one, so all are kept.
    static auto& paces = *new std::forward_list<Pace>;
    int64_t const now = trueNow();
    current.store(&paces.emplace_front(Pace{now, pace().leadAt(now) + step.count(), speed}),
                  std::memory_order_release);
}

}  // namespace

Pace const& pace() {
    return *current.load(std::memory_order_acquire);
}

void setPace(std::chrono::microseconds tick) {
    if (tick.count() <= 0) {
        throw std::invalid_argument("A tick takes some time");
    }
    double const speed = 1e6 / static_cast<double>(tick.count());
    std::lock_guard const lock(mutex);
    if (speed != pace().speed) {
        changePace(speed, {});
    }
}

void stepClock(std::chrono::seconds step) {
    std::lock_guard const lock(mutex);
    changePace(pace().speed, step);
}

}  // namespace host

bool waitFor(std::function<bool()> const& condition) {
    int64_t const end = host::trueNow() + INT64_C(30'000'000'000);
    while (!condition()) {
        if (host::trueNow() > end) {
            return false;
        }
        std::this_thread::sleep_for(std::chrono::duration<double, std::milli>(host::pace().speed));
    }
    return true;
}

}  // namespace sim
