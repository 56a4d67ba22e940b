/*
 * Counts the significant events of the watched controllers and refreshes those that are due. The
 * first address starts a broker thread and a reader thread; the reader registers, then takes one
 * event at a time. A real event raises the generation of its controller, while a timeout or an
 * empty queue starts a pass over the listed controllers. One is due while its event generation
 * differs from the handled one, or when its last marked rescan is too old. `updateAll` calls back
 * into the monitor for both generations, so the mutex must be free during a refresh.
 */
#include "ManagedResourceAdapters/KavrelMRA/KavrelEventMonitor.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstring>
#include <system_error>

#include "KavrelEventBroker/eventbroker.h"
#include "ManagedResourceAdapters/Texts.h"
#include "Physloc/TRVPhysloc.h"

namespace {

/// The longest wait for an event, and the age at which a controller's data is read again without one.
constexpr int rescanSeconds = 30;

enum EventClass : uint16_t {
    ProtocolClass = 0,
    HotPlugClass = 1,
    LogicalDriveClass = 5,
    RedundancyClass = 6
};
enum VolumeState : uint8_t { NotConfigured = 2, Recovering = 5, Expanding = 10, QueuedForExpansion = 12 };

// The state fields of an event are read only when this holds.
bool isVolumeStatusChange(kq_event_t const& event) {
    return event.event_class == LogicalDriveClass && event.code == 0 && event.detail == 0;
}

/// Whether the event changes more than an unforced refresh reads.
bool isSignificant(kq_event_t const& event) {
    if (isVolumeStatusChange(event)) {
        // Direction matters: a change from 0 to 5 isn't significant, but one from 5 to 0 is. A
        // report that repeats the same state counts too.
        uint8_t const from = event.previous_state;
        uint8_t const to = event.new_state;
        return from == to || from == NotConfigured || from == Recovering || from == Expanding ||
               to == NotConfigured || to == Expanding || to == QueuedForExpansion;
    }
    // Logical drive events get here only with another code or detail: 5/0/1 isn't significant, 5/3
    // with any detail is.
    switch (event.event_class) {
        case ProtocolClass:
            return event.code == 1 && event.detail == 0;
        case LogicalDriveClass:
            return event.code == 3;
        case HotPlugClass:
        case RedundancyClass:
            return true;
        default:
            return false;
    }
}

/// It takes no memory, so that no event is lost for want of it.
bool isFrom(kq_event_t const& event, KavrelControllerAddress const& address) {
    // Both comparisons end at the size of the event's own field, so a node name that fills its
    // field needs no terminator.
    return std::memcmp(event.lun, address.get_lunaddress(), sizeof event.lun) == 0 &&
           std::strncmp(event.device_node, address.get_device_node(), sizeof event.device_node) == 0;
}

/// An exception that left one of our threads would end the object manager.
template <typename Work>
void contain(kavrel::ClassLog const& log, char const* what, Work const& work) noexcept {
    // When the work throws, whatever it was to assign keeps its earlier value; callers choose
    // their initial values with that in mind.
    try {
        work();
    } catch (std::exception const& e) {
        log.error("%s failed: %s", what, e.what());
    } catch (...) {
        log.error("%s failed", what);
    }
}

void logEvent(kavrel::ClassLog const& log, kq_event_t const& event) {
    char details[100] = "";
    if (isVolumeStatusChange(event)) {
        std::snprintf(details, sizeof details,
                      "logical drive %d: prev state:%d, new state:%d, spare state:%d\n", event.logical_drive,
                      event.previous_state, event.new_state, event.spare_state);
    }
    // The sign is extended, so a byte from 0x80 up prints with eight digits: 0x40 gives 40, 0xc0
    // gives ffffffc0.
    auto const lun = [&](size_t i) { return static_cast<unsigned>(int{static_cast<int8_t>(event.lun[i])}); };
    log.info("Event received from: %s/%02x%02x%02x%02x%02x%02x%02x%02x\n",
             boundedText(event.device_node).c_str(), lun(0), lun(1), lun(2), lun(3), lun(4), lun(5), lun(6),
             lun(7));
    log.info("Event:  %d/%d/%d:'%s %s'\n", event.event_class, event.code, event.detail,
             boundedText(event.message).c_str(), details);
}

int64_t wallClockSeconds() {
    return std::chrono::system_clock::to_time_t(std::chrono::system_clock::now());
}

void leaveBroker(int handle) {
    if (handle >= 0) {
        kq_eventbroker_request_server_shutdown(handle);
        kq_eventbroker_disconnect(handle);
    }
}

}  // namespace

KavrelEventMonitor::KavrelEventMonitor(Logger const& logger, Controllers* controllers)
    : _log(logger, "KavrelEventMonitor"), _controllers(*controllers) {
    TRV::TRVPhysloc::init(locationClient);
}

KavrelEventMonitor::~KavrelEventMonitor() {
    _log.info("dxtor");
    if (_reader.joinable()) {
        std::unique_lock lock(_mutex);
        // The reader looks at this before each wait, so a registration that comes through late
        // doesn't lead to a read.
        _stopping = true;
        // Leaves -1 behind, so the second `leaveBroker` below acts only on a handle that
        // `_register` stored after this.
        int const handle = std::exchange(_handle, -1);
        // The reader takes this mutex to register, to count and to check for the stop; joining it
        // with the mutex held could block for good.
        lock.unlock();
        leaveBroker(handle);
        _reader.join();
        // Its registration may have come through only now.
        leaveBroker(_handle);
        _log.info("event read thread join complete");
    }
    // The broker stops after the reader, which uses it until it is joined.
    if (_broker.joinable()) {
        kq_eventbroker_stop();
        _broker.join();
    }
    _log.info("clearing  lists");
    _watched.clear();
    TRV::TRVPhysloc::close(locationClient);
    _log.info("dxtor done");
}

void KavrelEventMonitor::addController(KavrelControllerAddress const& address) {
    {
        std::lock_guard const lock(_mutex);
        if (_find(address)) {
            return;
        }
        _watched.push_back({address});
        // Only the first address goes on to start the threads. The lock ends with this block,
        // because the reader needs it to register.
        if (_watched.size() > 1) {
            return;
        }
    }
    start_event_broker_thread();
    std::this_thread::sleep_for(std::chrono::microseconds(25));
    start_event_reading_thread();
    // Without a reader nobody would clear `_registering`, and the wait would run to its full
    // limit.
    if (_reader.joinable()) {
        // The caller reads the controller next. What changed between that and a later registration would go
        // unseen.
        std::unique_lock lock(_mutex);
        _registrationEnded.wait_for(lock, std::chrono::seconds(rescanSeconds),
                                    [this] { return !_registering; });
    }
}

KavrelController* KavrelEventMonitor::listController(std::unique_ptr<KavrelController> controller) {
    std::lock_guard const lock(_mutex);
    // When the list grows, it moves the owning pointers but not the controllers, so the returned
    // pointer stays valid.
    return _controllers.emplace_back(std::move(controller)).get();
}

uint32_t KavrelEventMonitor::controller_needs_rescan(KavrelControllerAddress const& address) {
    std::lock_guard const lock(_mutex);
    Watched const* const watched = _find(address);
    // The generation returned is the one to hand to `mark_controller_rescanned` after the refresh.
    // A new entry has 0 handled against 1 counted, so it gives 1; an unknown address gives 0.
    return watched && watched->handledGeneration != watched->eventGeneration ? watched->eventGeneration : 0;
}

void KavrelEventMonitor::mark_controller_rescanned(KavrelControllerAddress const& address,
                                                   uint32_t handledGeneration) {
    std::lock_guard const lock(_mutex);
    if (Watched* const watched = _find(address)) {
        watched->lastRescan = wallClockSeconds();
        watched->handledGeneration = handledGeneration;
    }
}

bool KavrelEventMonitor::time_for_rescan(KavrelControllerAddress const& address, uint32_t limit) {
    std::unique_lock lock(_mutex);
    Watched const* const watched = _find(address);
    if (!watched) {
        return false;
    }
    // Unsigned: a clock that was set back makes it due.
    auto const difference = static_cast<uint32_t>(wallClockSeconds() - watched->lastRescan);
    lock.unlock();
    _log.info("time difference = %d\n", static_cast<int>(difference));
    // With a limit of 30, a difference of 30 isn't due and 31 is. An entry that was never marked
    // counts from 0, the clock's epoch, and so is long overdue.
    return difference > limit;
}

// The pointer leads into the vector, and the next `addController` may move the entries: don't use
// it after unlocking.
KavrelEventMonitor::Watched* KavrelEventMonitor::_find(KavrelControllerAddress const& address) {
    auto const found = std::ranges::find(_watched, address, &Watched::address);
    return found == _watched.end() ? nullptr : &*found;
}

std::thread KavrelEventMonitor::_start(void (KavrelEventMonitor::*body)()) {
    std::thread thread;
    try {
        thread = std::thread(body, this);
        _log.info("thread started");
    } catch (std::system_error const& e) {
        _log.error("pthread create error return code: %d", e.code().value());
    }
    // Empty when the start failed, so `joinable` tells the callers whether there is a thread.
    return thread;
}

void KavrelEventMonitor::start_event_broker_thread() {
    _broker = _start(&KavrelEventMonitor::event_broker_thread);
}

void KavrelEventMonitor::start_event_reading_thread() {
    _reader = _start(&KavrelEventMonitor::event_reader_thread);
}

void KavrelEventMonitor::event_broker_thread() noexcept {
    contain(_log, "event broker", [this] { kq_eventbroker_start(_log.logger(), 1); });
}

void KavrelEventMonitor::event_reader_thread() noexcept {
    _log.info("event_reader_thread started");
    int const handle = _register();
    // A failed registration ends the thread at once, and the timed refreshes with it, since
    // `_rescan` is called only from here.
    for (bool connected = handle >= 0; connected;) {
        _log.info("event_reading_thread running");
        if (_isStopping()) {
            _log.info("leaving reader thread, _event_reader_threadRunning is false");
            return;
        }
        // If the read throws, `connected` stays true and the loop goes on to the next event; only
        // a null event ends it.
        contain(_log, "reading an event", [&] { connected = _readEvent(handle); });
    }
}

bool KavrelEventMonitor::_readEvent(int handle) {
    std::unique_ptr<kq_event_t, decltype(&kq_eventbroker_free_event)> event(
        kq_eventbroker_get_event(handle, rescanSeconds), kq_eventbroker_free_event);
    if (!event) {
        _log.info("Unexpected NULL event at %s:%d\n",
                  "common/ManagedResourceAdapters/KavrelMRA/KavrelEventMonitor", 278);
        return false;
    }
    // Refreshes wait for a pause in the events. Ten significant ones in a row raise a generation
    // from 1 to 11 and then cost one refresh.
    if (kq_eventbroker_no_more_events(event.get()) != 0 || kq_eventbroker_timeout_event(event.get()) != 0) {
        event.reset();
        _rescan();
    } else {
        // Contained on its own, so that an event is counted even when it can't be logged.
        contain(_log, "logging an event", [&] { logEvent(_log, *event); });
        _count(*event);
    }
    return true;
}

int KavrelEventMonitor::_register() {
    int handle = -1;
    contain(_log, "registration", [&] { handle = kq_eventbroker_register_for_events(); });
    if (handle < 0) {
        _log.info("kq_eventbroker_register_for_events failed.");
    }
    std::lock_guard const lock(_mutex);
    _handle = handle;
    // Cleared after a failure as well, or `addController` would wait out its limit.
    _registering = false;
    _registrationEnded.notify_all();
    return handle;
}

bool KavrelEventMonitor::_isStopping() {
    std::lock_guard const lock(_mutex);
    return _stopping;
}

void KavrelEventMonitor::_count(kq_event_t const& event) {
    if (!isSignificant(event)) {
        return;
    }
    std::lock_guard const lock(_mutex);
    for (Watched& watched : _watched) {
        if (isFrom(event, watched.address)) {
            // After UINT32_MAX the sum wraps to 0, which would read as nothing to handle; it
            // becomes 1 instead.
            watched.eventGeneration = std::max<uint32_t>(watched.eventGeneration + 1, 1);
        }
    }
}

void KavrelEventMonitor::_rescan() {
    // Locks for each index instead of the whole pass, because `listController` may add to the list
    // meanwhile. The list never shrinks while the monitor lives, so the pointer outlasts the lock.
    auto const listed = [this](size_t index) {
        std::lock_guard const lock(_mutex);
        return index < _controllers.size() ? _controllers[index].get() : nullptr;
    };
    for (size_t index = 0; KavrelController* const controller = listed(index); index++) {
        // Held for the whole turn: `updateAll` replaces the current record while its seed still
        // refers to this one.
        auto const record = controller->current().data;
        KavrelControllerAddress const& address = record->get_controller_address();
        // A refresh that returns a failure marks nothing, so the controller is still due at the
        // next pass.
        if (controller_needs_rescan(address) != 0 || time_for_rescan(address, rescanSeconds)) {
            // One that throws stays due, and doesn't keep the others from their turn.
            contain(_log, "refresh", [&] { controller->updateAll(this, *record); });
        }
    }
}
