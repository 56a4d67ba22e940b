/*
 * Runs the plug-ins against a simulated machine in step with a counted clock. The host registers a
 * worker of its own, the turnstile, next to the real ones. A run() allows a number of ticks and
 * returns when the turnstile has been called often enough; the turnstile then holds its caller
 * until the next run() or until letGo(). The remaining methods ask the manager for plug-ins,
 * classes and workers, call a worker directly and put the server's health into a line of text.
 */
#include "Host.h"

#include <condition_variable>
#include <mutex>
#include <nlohmann/json.hpp>

#include "Machine/Description.h"
#include "ProviderFramework/util/Names.h"

namespace TRV {

using namespace CmpiCpp;
using nlohmann::json;

namespace {

constexpr char SAMPLE[] = SUITE_MACHINES "/sample";
constexpr char TURNSTILE[] = "Turnstile";
constexpr char AUTOSTART[] = "TRV_AutoStart";

}  // namespace

std::shared_ptr<sim::Machine> loadSample(std::chrono::microseconds tick) {
    return sim::Machine::load(SAMPLE, tick);
}

json sampleChanges() {
    return sim::readDescription(SAMPLE).at("changes");
}

void change(sim::Machine& machine, json const& values) {
    // Works on a copy and sets it once, so the values go in together. The keys are JSON pointers
    // such as /fans/6; a part that isn't there yet is created.
    json description = machine.get("");
    for (auto const& value : values.items()) {
        description[json::json_pointer(value.key())] = value.value();
    }
    machine.set("", std::move(description));
}

Texts elements(CmpiInstance const& instance, char const* property) {
    auto const array = instance.getProperty(property).as<CmpiArray>();
    Texts texts;
    for (uint32_t i = 0; i < array.getSize(); ++i) {
        texts.push_back(array.getElementAt(i).str());
    }
    return texts;
}

/// A worker that is called at every tick, and holds the executive when the ticks that it was given are over.
/// So a tick means the same on a slow computer as on a fast one.
class Host::Turnstile : public CmpiInstanceProvider, public CmpiMethodProvider {
  public:
    void run(uint64_t ticks) {
        std::unique_lock lock(_mutex);
        // While closed, the count goes on from the last limit: a first run(5) sets it to 5, and
        // the fifth call is held and wakes run(). A following run(3) sets 8, which frees that call
        // since 5 < 8. Once open, ticks pass the limit unheld, so the count starts from the
        // current tick instead.
        _last = (_open ? _tick : _last) + ticks;
        _changed.notify_all();
        _changed.wait(lock, [this] { return _tick >= _last; });
    }

    void open() {
        std::lock_guard const lock(_mutex);
        _open = true;
        _changed.notify_all();
    }

    void enumInstances(CmpiContext const&, CmpiObjectPath const& path, char const**,
                       CmpiInstanceResult& result) override {
        auto instance = makeCmpiInstance(nullptr, path);
        instance.addProperty("ProviderName", TURNSTILE);
        instance.addProperty("WorkerMethodNameSpace", NAMESPACE);
        instance.addProperty("WorkerPollInterval", uint16_t{1});
        instance.addProperty("WorkerPollIntervalStagger", uint16_t{0});
        result.deliver(instance);
    }

    void invokeMethod(CmpiContext const&, CmpiObjectPath const&, CmpiName const&, CmpiArgs const&,
                      CmpiMethodResult& result) override {
        std::unique_lock lock(_mutex);
        if (++_tick >= _last) {
            _changed.notify_all();
        }
        // Waiting here is what stops the caller; the lock is released meanwhile, so run() and
        // open() can get in.
        _changed.wait(lock, [this] { return _open || _tick < _last; });
        result.deliver(uint32_t{0});
    }

  private:
    std::mutex _mutex;
    std::condition_variable _changed;
    uint64_t _tick = 0;
    uint64_t _last = 0;
    bool _open = false;
};

Host::Host(std::shared_ptr<sim::Machine> server)
    : machine(std::move(server)), _turnstile(std::make_shared<Turnstile>()) {
    manager.addClass({.name = TURNSTILE,
                      .superclass = AUTOSTART,
                      .provider = TURNSTILE,
                      .instances = true,
                      .methods = true});
    manager.addProvider(TURNSTILE, _turnstile);
}

Host::~Host() {
    // A call may still be held in the turnstile, and nothing else would free it once the host is
    // being destroyed.
    letGo();
}

void Host::boot(uint64_t ticks) {
    // Asked for its effect, since the answer is dropped. The list of classes() leaves this name
    // out, so going through it doesn't make this request.
    manager.enumInstances(NAMESPACE, "TRV_AutoStartPrimoraInterop");
    run(ticks);
}

void Host::run(uint64_t ticks) {
    _turnstile->run(ticks);
}

void Host::letGo() {
    _turnstile->open();
}

std::set<std::string> Host::plugins() const {
    std::set<std::string> names;
    for (auto const& entry : classes()) {
        names.insert(entry.provider);
    }
    return names;
}

std::vector<sim::ClassEntry> Host::classes(std::string const& plugin) const {
    auto all = manager.classes();
    std::erase_if(all, [&](sim::ClassEntry const& entry) {
        // Without a plug-in's name, the prefix keeps out the turnstile, whose provider name
        // doesn't start with it.
        bool const wanted = plugin.empty() ? entry.provider.starts_with("TRV") : entry.provider == plugin;
        return !wanted || !entry.instances || entry.name.starts_with("TRV_AutoStartPrimora");
    });
    return all;
}

Texts Host::workers(std::string const& plugin) const {
    Texts names;
    for (auto const& entry : classes(plugin)) {
        if (entry.superclass == AUTOSTART) {
            names.push_back(entry.name);
        }
    }
    return names;
}

uint32_t Host::work(std::string const& worker) {
    return manager
        .invokeMethod(makeCmpiObjectPath(nullptr, NAMESPACE, worker), METHOD_PERFORM_WORK,
                      makeCmpiArgs(nullptr))
        .returnValue.as<uint32_t>();
}

std::string Host::health() {
    auto const server = manager.enumInstances(NAMESPACE, CLASS_COMPUTER_SYSTEM).at(0);
    Texts const names = elements(server, "OperationalStatusClassNames");
    Texts const statuses = elements(server, "OperationalStatus");
    std::set<std::string> troubled;
    // Entry 0 is the server's own status, the others belong to the collection named at the same
    // index. Statuses of 2, 2 and 3 give "2 ", then the third name and "=3". The set sorts the
    // troubled ones, so the text doesn't depend on their order in the property.
    for (size_t i = 1; i < names.size(); ++i) {
        if (statuses.at(i) != "2") {
            troubled.insert(names[i] + "=" + statuses[i]);
        }
    }
    std::string text = statuses.at(0);
    for (auto const& collection : troubled) {
        text += " " + collection;
    }
    return text;
}

}  // namespace TRV
