#include "KavrelEventBroker/eventbroker.h"

#include <fnmatch.h>

#include <algorithm>
#include <condition_variable>
#include <deque>
#include <list>
#include <mutex>
#include <nlohmann/json.hpp>
#include <optional>

#include "KavrelEventBroker/Controls.h"
#include "Machine/Machine.h"

namespace {

using nlohmann::json;

enum Kind : uint32_t { FromController, NoMoreEvents, Timeout };

kq_event_t marker(Kind kind) {
    kq_event_t event{};
    event.kind = kind;
    return event;
}

/// Whether discovery lists a node of this name; the others are those of further volumes.
bool standsForController(std::string const& path) {
    constexpr char const* patterns[] = {"*/c[0-9]*d0", "*/kvdrv-c[0-9]*d0", "*/kvrd[0-9]*", "/dev/sg[0-9]*"};
    return std::ranges::any_of(patterns,
                               [&](char const* pattern) { return fnmatch(pattern, path.c_str(), 0) == 0; });
}

/// Tells the changes of the machine's controllers from one look to the next.
class Watch {
  public:
    std::vector<kq_event_t> look() {
        std::vector<kq_event_t> events;
        auto const machine = sim::Machine::current();
        if (!machine) {
            return events;
        }
        uint64_t const generation = machine->generation();
        if (machine == _machine.lock() && generation == _generation) {
            return events;
        }
        _machine = machine;
        _generation = generation;

        json controllers = machine->get("/arrays");
        json const devices = machine->get("/devices");
        _seen.resize(std::max(_seen.size(), controllers.size()));
        for (size_t i = 0; i < _seen.size(); i++) {
            json now = std::move(controllers[i]);
            bool reports = true;
            if (now.is_object()) {
                reports = now.value("reportsEvents", true);
                now.erase("reportsEvents");
                now.erase("blinking");
            }
            if (reports && now != _seen[i]) {
                report(i, devices, events);
            }
            _seen[i] = std::move(now);
        }
        if (!events.empty()) {
            events.push_back(marker(NoMoreEvents));
        }
        return events;
    }

  private:
    static void report(size_t controller, json const& devices, std::vector<kq_event_t>& events) {
        constexpr uint16_t hotPlugClass = 1;
        for (auto const& [path, node] : devices.items()) {
            if (node.is_object() && node.value("driver", "") == "arrayController" &&
                node.value("controller", size_t{0}) == controller && standsForController(path)) {
                kq_event_t& event = events.emplace_back();
                event.event_class = hotPlugClass;
                path.copy(event.device_node, sizeof event.device_node - 1);
                std::string_view("Hardware changed").copy(event.message, sizeof event.message - 1);
            }
        }
    }

    std::weak_ptr<sim::Machine> _machine;
    uint64_t _generation = 0;
    std::vector<json> _seen;
};

/// One running broker, which serves one consumer: a test may have two adapters at a time.
struct Broker {
    /// In the order in which a stop, which names no broker, picks them.
    enum class Consumer { Left, Refused, Awaited, Failed, Connected };

    int handle = 0;
    Consumer consumer = Consumer::Awaited;
    bool stopped = false;
    bool waitedOn = false;
    Watch watch;
    /// An empty entry is a null event.
    std::deque<std::optional<kq_event_t>> events;

    bool connected() const { return consumer == Consumer::Connected; }
    bool busy() const { return connected() && (!waitedOn || !events.empty()); }
    void look() {
        if (connected()) {
            std::ranges::copy(watch.look(), std::back_inserter(events));
        }
    }
};

struct Brokers {
    std::mutex mutex;
    std::condition_variable changed;
    std::list<std::shared_ptr<Broker>> running;
    int started = 0;
    int earlyStops = 0;
    bool refusing = false;

    template <typename Matches>
    std::shared_ptr<Broker> find(Matches const& matches) const {
        auto const found =
            std::ranges::find_if(running, [&](auto const& broker) { return matches(*broker); });
        return found == running.end() ? nullptr : *found;
    }
    std::shared_ptr<Broker> withHandle(int handle) const {
        return find([handle](Broker const& broker) { return broker.handle == handle; });
    }
};

// Never destroyed: the threads still run while the process ends.
Brokers& brokers() {
    static auto& all = *new Brokers;
    return all;
}

/// Does something under the lock, and wakes all who wait.
template <typename Change>
auto change(Change const& make) {
    std::lock_guard const lock(brokers().mutex);
    brokers().changed.notify_all();
    return make(brokers());
}

void queueForAll(std::optional<kq_event_t> const& event) {
    change([&](Brokers& all) {
        for (auto const& broker : all.running) {
            if (broker->connected()) {
                broker->events.push_back(event);
            }
        }
    });
}

}  // namespace

int kq_eventbroker_start(Logger const&, int) {
    Brokers& all = brokers();
    std::unique_lock lock(all.mutex);
    if (all.earlyStops > 0) {
        all.earlyStops--;
        return 0;
    }
    auto const broker = all.running.emplace_back(std::make_shared<Broker>());
    broker->handle = all.started++;
    while (!all.changed.wait_for(lock, std::chrono::seconds(1), [&] { return broker->stopped; })) {
        broker->look();
        if (!broker->events.empty()) {
            all.changed.notify_all();
        }
    }
    return 0;
}

void kq_eventbroker_stop() {
    change([](Brokers& all) {
        auto const broker =
            std::ranges::min_element(all.running, {}, [](auto const& each) { return each->consumer; });
        if (broker == all.running.end()) {
            all.earlyStops++;
            return;
        }
        (*broker)->stopped = true;
        all.running.erase(broker);
    });
}

int kq_eventbroker_register_for_events() {
    int handle = -1;
    sim::waitFor([&] {
        return change([&](Brokers& all) {
            auto const broker =
                all.find([](Broker const& each) { return each.consumer == Broker::Consumer::Awaited; });
            if (broker && all.refusing) {
                broker->consumer = Broker::Consumer::Refused;
            } else if (broker) {
                // What happened before is no news.
                broker->watch.look();
                broker->consumer = Broker::Consumer::Connected;
                handle = broker->handle;
            }
            return broker != nullptr;
        });
    });
    return handle;
}

kq_event_t* kq_eventbroker_get_event(int handle, int timeoutSeconds) {
    Brokers& all = brokers();
    std::unique_lock lock(all.mutex);
    auto const broker = all.withHandle(handle);
    if (!broker) {
        return nullptr;
    }
    broker->waitedOn = true;
    all.changed.wait_for(lock, std::chrono::seconds(timeoutSeconds), [&] {
        return !broker->events.empty() || broker->consumer == Broker::Consumer::Left || broker->stopped;
    });
    broker->waitedOn = false;
    // Before one is taken from the queue: it would be lost if memory ran out.
    auto result = std::make_unique<kq_event_t>(marker(Timeout));
    if (broker->events.empty() || !broker->connected()) {
        return result.release();
    }
    std::optional<kq_event_t> const event = broker->events.front();
    broker->events.pop_front();
    if (!event) {
        broker->consumer = Broker::Consumer::Failed;
        broker->events.clear();
        return nullptr;
    }
    *result = *event;
    return result.release();
}

int kq_eventbroker_no_more_events(kq_event_t const* event) {
    return event->kind == NoMoreEvents;
}

int kq_eventbroker_timeout_event(kq_event_t const* event) {
    return event->kind == Timeout;
}

void kq_eventbroker_free_event(kq_event_t* event) {
    delete event;
}

void kq_eventbroker_request_server_shutdown(int handle) {
    kq_eventbroker_disconnect(handle);
}

void kq_eventbroker_disconnect(int handle) {
    change([handle](Brokers& all) {
        if (auto const broker = all.withHandle(handle)) {
            broker->consumer = Broker::Consumer::Left;
            broker->events.clear();
        }
    });
}

namespace sim::eventbroker {

bool lookNow() {
    change([](Brokers& all) {
        for (auto const& broker : all.running) {
            broker->look();
        }
    });
    return waitFor([] {
        std::lock_guard const lock(brokers().mutex);
        return !brokers().find(std::mem_fn(&Broker::busy));
    });
}

bool whileIdle(std::function<void()> const& action) {
    return waitFor([&] {
        std::lock_guard const lock(brokers().mutex);
        if (!brokers().find(std::mem_fn(&Broker::connected)) || brokers().find(std::mem_fn(&Broker::busy))) {
            return false;
        }
        action();
        return true;
    });
}

void queue(kq_event_t const& event) {
    queueForAll(event);
}

void queueNull() {
    queueForAll(std::nullopt);
}

void queueNoMoreEvents() {
    queueForAll(marker(NoMoreEvents));
}

void queueTimeout() {
    queueForAll(marker(Timeout));
}

void refuseRegistration(bool refuse) {
    change([refuse](Brokers& all) { all.refusing = refuse; });
}

}  // namespace sim::eventbroker
