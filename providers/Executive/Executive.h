#pragma once

#include <pthread.h>

#include <atomic>
#include <cstdint>
#include <string>
#include <thread>
#include <type_traits>
#include <vector>

#include "CmpiCpp/CmpiBroker.h"
#include "Logger/Logger.h"

namespace TRV {

/// A provider that the executive polls.
struct ExecutiveWorker {
    std::string providerName;
    std::string className;
    std::string nameSpace;
    uint32_t pollInterval;  // ticks from one call to the next
    uint32_t lastCall;      // ticks since the last one
    uint32_t passStatusCount = 0;
    uint32_t failStatusCount = 0;
    uint32_t exceptionCount = 0;
    uint64_t maxTime = 0;  // microseconds
    uint64_t lastTime = 0;
};

/// What the executive has seen since the plug-in was loaded; a stop loses nothing of it.
struct ExecutiveState {
    std::string startupStatus = "Not Running";
    uint64_t startupTime = 0;  // microseconds that the search for workers took
    uint64_t tickCount = 0;
    std::vector<ExecutiveWorker> workers;
};

/// The suite's clock: its thread finds the providers that want to be polled and has each do its work at its
/// interval.
class Executive {
  public:
    explicit Executive(Logger const& logger) : _logger(logger) {}

    /// `context` is that of the request which starts it.
    void start(CmpiCpp::CmpiContext const& context);
    /// Waits for the thread, which first finishes the work of its tick.
    void stop();
    /// From start to stop, even when the thread has given up meanwhile.
    bool isRunning() const { return _running; }

    ExecutiveState state() const;

  private:
    /// False when another was first.
    bool startThread(CmpiCpp::CmpiContext const& context);
    void run(CmpiCpp::CmpiContext const& context) noexcept;
    /// One step of the thread. What it throws would end the object manager; the next tick may do better.
    template <typename Step>
    void survive(Step const& step) const noexcept;
    bool _findWorkers(CmpiCpp::CmpiContext const& context);
    void countTick(ExecutiveWorker& worker, CmpiCpp::CmpiContext const& context) const;
    void performWork(ExecutiveWorker& worker, CmpiCpp::CmpiContext const& context) const;

    /// Changes a field of the state.
    template <typename T>
    void set(T& field, std::type_identity_t<T> value);

    Logger _logger;

    // Only the thread changes the state, so it may read it without the lock.
    ExecutiveState _state;
    mutable pthread_mutex_t _stateMutex = PTHREAD_MUTEX_INITIALIZER;

    // The lock is held while the thread is started or joined, and whenever `_running` changes. Who finds the
    // executive running doesn't wait for it: the request may come from the thread's own calls.
    std::thread _thread;
    pthread_mutex_t _threadMutex = PTHREAD_MUTEX_INITIALIZER;
    std::atomic<bool> _running{false};
    std::atomic<bool> _shutdown{false};
};

}  // namespace TRV
