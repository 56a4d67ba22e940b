#pragma once

#include <chrono>
#include <memory>
#include <nlohmann/json_fwd.hpp>
#include <set>
#include <string>
#include <vector>

#include "Machine/Machine.h"
#include "ObjectManager/ObjectManager.h"

namespace TRV {

using Texts = std::vector<std::string>;

/// Short, so that little time goes into waiting. No test counts on the work of a tick fitting into it.
inline constexpr std::chrono::milliseconds SHORT_TICK{2};
/// Within so many ticks the executive calls every worker once.
inline constexpr uint64_t ROUND = 30;

/// The sample server, without its timed changes.
std::shared_ptr<sim::Machine> loadSample(std::chrono::microseconds tick = SHORT_TICK);
/// Those changes, in the order of their time.
nlohmann::json sampleChanges();
/// Sets the values, given by JSON pointer, all at once.
void change(sim::Machine& machine, nlohmann::json const& values);

/// A server with an object manager that loads the plug-ins from their files. They keep their state, so a
/// process has only one in its life.
class Host {
  public:
    explicit Host(std::shared_ptr<sim::Machine> server = loadSample());
    ~Host();

    /// Starts the executive as the host does, and lets it go that many ticks.
    void boot(uint64_t ticks);
    /// Lets it go that many more. Afterwards it stands still, between two workers; all other threads go on.
    void run(uint64_t ticks);
    /// From now on it no longer stands still, and `run` only waits.
    void letGo();

    std::set<std::string> plugins() const;
    /// The classes of a plug-in, or of all, that can be enumerated without starting the executive.
    std::vector<sim::ClassEntry> classes(std::string const& plugin = {}) const;
    /// Their autostart classes.
    Texts workers(std::string const& plugin = {}) const;
    /// Calls a worker as the executive does, and gives its result.
    uint32_t work(std::string const& worker);

    /// What the server tells of itself, and of each collection that isn't OK: "3 TRV_FanCollection=3".
    std::string health();

    std::shared_ptr<sim::Machine> const machine;
    sim::ObjectManager manager{SUITE_OUTPUT};

  private:
    class Turnstile;
    std::shared_ptr<Turnstile> const _turnstile;
};

/// The elements of an array property.
Texts elements(CmpiCpp::CmpiInstance const& instance, char const* property);

}  // namespace TRV
