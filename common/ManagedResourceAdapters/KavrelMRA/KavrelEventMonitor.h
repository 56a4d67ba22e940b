#pragma once

#include <condition_variable>
#include <cstdint>
#include <memory>
#include <mutex>
#include <thread>
#include <vector>

#include "ManagedResourceAdapters/KavrelMRA/KavrelController.h"
#include "ManagedResourceAdapters/KavrelMRA/records/ClassLog.h"

struct kq_event_t;

/// Decides when the controllers are refreshed. One thread runs the event broker. Another counts each
/// controller's significant events and, when they pause, refreshes the controllers that are due.
class KavrelEventMonitor {
  public:
    using Controllers = std::vector<std::unique_ptr<KavrelController>>;
    /// What monitor and adapter call themselves before the location library.
    static constexpr int locationClient = 255;

    /// The list outlives the monitor, and grows only by `listController` meanwhile.
    KavrelEventMonitor(Logger const&, Controllers*);
    virtual ~KavrelEventMonitor();
    KavrelEventMonitor(KavrelEventMonitor const&) = delete;
    KavrelEventMonitor& operator=(KavrelEventMonitor const&) = delete;

    /// Counts the address's events from now on. The first one starts the threads.
    void addController(KavrelControllerAddress const&);
    /// From now on the reader refreshes the controller, and no one else may.
    KavrelController* listController(std::unique_ptr<KavrelController>);

    /// The controller's event generation while it has significant events that no refresh has handled; else 0.
    uint32_t controller_needs_rescan(KavrelControllerAddress const&);
    void mark_controller_rescanned(KavrelControllerAddress const&, uint32_t handledGeneration);
    /// Whether its last marked rescan lies more than so many seconds back.
    bool time_for_rescan(KavrelControllerAddress const&, uint32_t limit);

  private:
    struct Watched {
        KavrelControllerAddress address;
        int64_t lastRescan = 0;
        uint32_t handledGeneration = 0;
        /// Never 0. The first refresh has something to handle.
        uint32_t eventGeneration = 1;
    };

    /// Null when the address isn't registered. The caller holds the lock.
    Watched* _find(KavrelControllerAddress const&);
    std::thread _start(void (KavrelEventMonitor::*body)());
    void start_event_broker_thread();
    void start_event_reading_thread();
    void event_broker_thread() noexcept;
    void event_reader_thread() noexcept;
    /// The handle, or a negative number.
    int _register();
    bool _isStopping();
    /// Waits for an event and deals with it. False when the broker has failed.
    bool _readEvent(int handle);
    void _count(kq_event_t const&);
    void _rescan();

    kavrel::ClassLog _log;

    /// Guards all below but the threads. It is never held during a refresh.
    std::mutex _mutex;
    Controllers& _controllers;
    std::vector<Watched> _watched;
    std::condition_variable _registrationEnded;
    bool _registering = true;
    int _handle = -1;
    bool _stopping = false;

    std::thread _broker;
    std::thread _reader;
};
