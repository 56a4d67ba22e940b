// The clocks and sleeps of the process: with a short tick, simulated time runs fast for all of them alike.

#include <linux/futex.h>
#include <pthread.h>
#include <sys/syscall.h>
#include <sys/time.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <ctime>

#include "Machine/Host.h"
#include "posix/Posix.h"

namespace {

constexpr int64_t second = 1'000'000'000;

int64_t nanoseconds(timespec const& time) {
    constexpr int64_t latest = INT64_MAX / second - 1;
    return std::min<int64_t>(time.tv_sec, latest) * second + time.tv_nsec;
}

timespec toTimespec(int64_t nanoseconds) {
    timespec result{};
    result.tv_sec = static_cast<time_t>(nanoseconds / second);
    result.tv_nsec = static_cast<long>(nanoseconds % second);
    return result;
}

bool isSimulated(clockid_t clock) {
    return clock == CLOCK_REALTIME || clock == CLOCK_MONOTONIC || clock == CLOCK_REALTIME_COARSE ||
           clock == CLOCK_MONOTONIC_COARSE || clock == CLOCK_BOOTTIME;
}

}  // namespace

POSIX_OVER(int, clock_gettime, clockid_t clock, timespec* time) {
    int const result = next_clock_gettime(clock, time);
    sim::host::Pace const& pace = sim::host::pace();
    if (result == 0 && isSimulated(clock) && (pace.speed != 1 || pace.lead != 0)) {
        timespec now;
        next_clock_gettime(CLOCK_MONOTONIC_RAW, &now);
        *time = toTimespec(nanoseconds(*time) + pace.leadAt(nanoseconds(now)));
    }
    return result;
}

namespace {

/// When a deadline of the suite's clock comes in truth.
timespec trueDeadline(clockid_t clock, timespec const& deadline) {
    sim::host::Pace const& pace = sim::host::pace();
    if (!isSimulated(clock) || (pace.speed == 1 && pace.lead == 0)) {
        return deadline;
    }
    timespec simulated;
    timespec now;
    host_clock_gettime(clock, &simulated);
    next_clock_gettime(clock, &now);
    constexpr double years = 1e17;
    double const left = static_cast<double>(nanoseconds(deadline) - nanoseconds(simulated)) / pace.speed;
    return toTimespec(
        std::max<int64_t>(0, nanoseconds(now) + static_cast<int64_t>(std::min(left, years)) + 1));
}

}  // namespace

POSIX(time_t, time, time_t* result) {
    timespec now;
    host_clock_gettime(CLOCK_REALTIME, &now);
    if (result) {
        *result = now.tv_sec;
    }
    return now.tv_sec;
}

POSIX(int, gettimeofday, timeval* time, void*) {
    timespec now;
    host_clock_gettime(CLOCK_REALTIME, &now);
    time->tv_sec = now.tv_sec;
    time->tv_usec = now.tv_nsec / 1000;
    return 0;
}

POSIX_OVER(int, clock_nanosleep, clockid_t clock, int flags, timespec const* request, timespec* left) {
    if (flags & TIMER_ABSTIME) {
        timespec const deadline = trueDeadline(clock, *request);
        return next_clock_nanosleep(clock, flags, &deadline, left);
    }
    double const speed = sim::host::pace().speed;
    if (speed == 1 || request->tv_nsec < 0 || request->tv_nsec >= second) {
        return next_clock_nanosleep(clock, flags, request, left);
    }
    timespec const scaled =
        toTimespec(static_cast<int64_t>(static_cast<double>(nanoseconds(*request)) / speed));
    int const result = next_clock_nanosleep(clock, flags, &scaled, left);
    if (result == EINTR && left) {
        *left = toTimespec(static_cast<int64_t>(static_cast<double>(nanoseconds(*left)) * speed));
    }
    return result;
}

POSIX(int, nanosleep, timespec const* request, timespec* left) {
    int const error = host_clock_nanosleep(CLOCK_REALTIME, 0, request, left);
    if (error != 0) {
        errno = error;
        return -1;
    }
    return 0;
}

POSIX(int, usleep, useconds_t duration) {
    timespec const request = toTimespec(duration * INT64_C(1000));
    return host_nanosleep(&request, nullptr);
}

POSIX(unsigned, sleep, unsigned duration) {
    timespec const request = toTimespec(duration * second);
    timespec left{};
    return host_nanosleep(&request, &left) == 0 ? 0 : static_cast<unsigned>(left.tv_sec);
}

POSIX_OVER(int, pthread_cond_clockwait, pthread_cond_t* condition, pthread_mutex_t* mutex, clockid_t clock,
           timespec const* deadline) {
    timespec const inTruth = trueDeadline(clock, *deadline);
    return next_pthread_cond_clockwait(condition, mutex, clock, &inTruth);
}

POSIX_OVER(int, pthread_cond_timedwait, pthread_cond_t* condition, pthread_mutex_t* mutex,
           timespec const* deadline) {
    // The condition's attributes name the clock; the two are decades apart.
    clockid_t const clock = deadline->tv_sec < 1'000'000'000 ? CLOCK_MONOTONIC : CLOCK_REALTIME;
    timespec const inTruth = trueDeadline(clock, *deadline);
    return next_pthread_cond_timedwait(condition, mutex, &inTruth);
}

POSIX_OVER(long, syscall, long number, long a, long b, long c, long d, long e, long f) {
    // So the C++ library waits for futures.
    if (number == SYS_futex && (b & FUTEX_CMD_MASK) == FUTEX_WAIT_BITSET && d != 0) {
        timespec const deadline = trueDeadline(b & FUTEX_CLOCK_REALTIME ? CLOCK_REALTIME : CLOCK_MONOTONIC,
                                               *reinterpret_cast<timespec*>(d));
        return next_syscall(number, a, b, c, reinterpret_cast<long>(&deadline), e, f);
    }
    return next_syscall(number, a, b, c, d, e, f);
}
