// Many threads in all plug-ins at once. Most of what can go wrong here is found by the thread sanitizer.

#include <gmock/gmock.h>

#include <atomic>
#include <future>
#include <nlohmann/json.hpp>
#include <random>

#include "Host.h"
#include "Logger/Logger.h"
#include "OwnProcess.h"
#include "ProviderFramework/util/Names.h"

namespace TRV {
namespace {

using namespace CmpiCpp;
using nlohmann::json;

constexpr char HEARTBEATS[] = "/tmp/TRV.heartbeats";

// The future of std::async waits for its thread when it is destroyed, so work that refers to
// locals is over before they go, if the future is declared after them. Its get() also passes on an
// exception.
template <typename Work>
std::future<void> onThread(Work work) {
    return std::async(std::launch::async, std::move(work));
}

/// The paths of all that the plug-in publishes.
std::set<std::string> published(Host& host, std::string const& plugin) {
    std::set<std::string> paths;
    for (auto const& entry : host.classes(plugin)) {
        for (auto const& instance : host.manager.enumInstances(entry.nameSpace, entry.name)) {
            paths.insert(instance.getPath().str());
        }
    }
    return paths;
}

/// Subscribes to the plug-in's alerts and to no others, and calls its worker.
void poll(Host& host, std::string const& plugin) {
    // Goes through the manager's whole list, since Host::classes() drops the entries that have no
    // instances.
    for (auto const& entry : host.manager.classes()) {
        if (entry.provider == plugin && entry.indications) {
            host.manager.activateSubscription(entry.nameSpace, "SELECT * FROM " + entry.name);
        }
    }
    for (auto const& worker : host.workers(plugin)) {
        EXPECT_EQ(0u, host.work(worker)) << worker;
    }
}

/// A client and a worker's call meet in the plug-in's start.
void startByTwo(Host& host, std::string const& plugin) {
    // If published() throws, the destructor of this future still waits for the thread, which uses
    // both references.
    auto worker = onThread([&] { poll(host, plugin); });
    published(host, plugin);
    worker.get();
}

class FirstAsked : public testing::TestWithParam<char const*> {};

TEST_P(FirstAsked, StartsWhomItNeedsAndLetsTheOthersStart) {
    inOwnProcess([] {
        Logger::setLevel(Logger::Level::None);
        Host host;
        // The addresses in an alert are the Ethernet plug-in's, and a status goes to the base server's.
        host.machine->writeFile(HEARTBEATS, "");
        startByTwo(host, GetParam());
        // Taken before the other plug-ins get their requests, and compared again when all have
        // started: what this one publishes mustn't depend on who came first.
        auto const alone = published(host, GetParam());

        std::vector<std::future<void>> others;
        for (auto const& plugin : host.plugins()) {
            // The name is captured by value because the set that the loop runs over is gone when
            // the loop ends, while threads may still be running.
            others.push_back(onThread([&host, plugin] { startByTwo(host, plugin); }));
        }
        for (auto& other : others) {
            other.get();
        }

        EXPECT_EQ(alone, published(host, GetParam()));
        // A bare "2" means that neither the server nor a collection reports trouble, see
        // Host::health().
        EXPECT_EQ("2", host.health());
        auto const alerts = host.manager.takeIndications();
        EXPECT_FALSE(alerts.empty());
        for (auto const& alert : alerts) {
            EXPECT_EQ("{192.0.2.7, 2001:db8::7}", alert.instance.getProperty("NetworkAddresses").str())
                << alert.instance.getClassName().str();
        }
    });
}

INSTANTIATE_TEST_SUITE_P(, FirstAsked,
                         testing::Values("TRVBaseServer", "TRVCPU", "TRVEnclavoLite", "TRVEthernetPort",
                                         "TRVExecutive", "TRVFCHBA", "TRVFan", "TRVJQInstaller", "TRVKavrel",
                                         "TRVMPLite", "TRVMemory", "TRVPCI", "TRVPowerSupply", "TRVSASHBA",
                                         "TRVSensor", "TRVZMLRecordLog"),
                         [](auto const& info) { return std::string(info.param); });

/// Asks in an order of its own until it is destroyed.
class Client {
  public:
    using Request = std::function<void(std::minstd_rand&)>;

    // The thread gets its own copy of the request, since the argument may be a temporary. The
    // fixed seed gives a client the same sequence of random numbers in each run, though not the
    // same timing against the others. A request that fails with a status counts as well, because
    // the counter is raised in the loop's own step.
    Client(unsigned seed, Request const& request)
        : _thread(onThread([this, seed, request] {
              for (std::minstd_rand random(seed); !_stopping; ++_requests) {
                  try {
                      request(random);
                  } catch (CmpiStatus const&) {
                      // Its hardware has just gone.
                  }
              }
          })) {}
    // Just raises the flag; the wait for a running request happens when _thread is destroyed right
    // after.
    ~Client() { _stopping = true; }

    // The first request counted may have begun before this call, so a count of 3 leaves two that
    // began after it.
    void awaitRequests(unsigned count) {
        unsigned const before = _requests;
        await([&] { return _requests >= before + count; });
    }

  private:
    std::atomic<bool> _stopping = false;
    std::atomic<unsigned> _requests = 0;
    // Must stay the last member: the thread uses the two above from its first moment, and as this
    // one is destroyed first, it waits for the thread while they still exist.
    std::future<void> _thread;
};

// The list mustn't be empty, or the remainder is taken by zero. The result refers into the list
// and lives no longer than it.
template <typename T>
T const& anyOf(std::vector<T> const& list, std::minstd_rand& random) {
    return list[random() % list.size()];
}

/// First single parts, then all of a kind, then the ways to them.
std::vector<Texts> const PULLED_TOGETHER = {
    {"/fans/6", "/arrays/0/drives/5", "/sasAdapters/0/drives/flash", "/fcAdapters/1",
     "/ethernet/interfaces/2", "/temperatureSensors/3", "/memory/dimms/1/8", "/bmc/records/1", "/pci/4",
     "/pciSlots/3", "/bmc/log/3"},
    {"/arrays/0/volumes/2", "/arrays/0/enclosures/0", "/sasAdapters/0/raidSets/0",
     "/sasAdapters/0/tapes/backup", "/sasAdapters/0/enclosures/shelf", "/fanGroups/1",
     "/cim/VMware_KernelIPProtocolEndpoint"},
    {"/fans", "/fanGroups", "/arrays", "/sasAdapters", "/fcAdapters", "/ethernet", "/temperatureSensors",
     "/memory", "/pci", "/pciSlots"},
    {"/bmc", "/managementProcessor", "/devices", "/computerSystem", "/blade", "/systemFirmware", "/cim"},
};

TEST(Crowd, AsksWhileHardwareComesAndGoes) {
    inOwnProcess([] {
        Logger::setLevel(Logger::Level::None);
        Host host;
        host.machine->writeFile(HEARTBEATS, "");
        json const sound = host.machine->get("");
        auto const classes = host.classes();
        auto const workers = host.workers();

        auto const enumerate = [&](std::minstd_rand& random) {
            auto const& entry = anyOf(classes, random);
            return host.manager.enumInstances(entry.nameSpace, entry.name);
        };
        auto const walk = [&](std::minstd_rand& random) {
            if (auto const instances = enumerate(random); !instances.empty()) {
                auto const& path = anyOf(instances, random).getPath();
                host.manager.references(path);
                if (auto const others = host.manager.associators(path); !others.empty()) {
                    host.manager.getInstance(anyOf(others, random).getPath());
                }
            }
        };
        auto const work = [&](std::minstd_rand& random) { host.work(anyOf(workers, random)); };

        {
            // The clients start before the boot, so that their requests can meet plug-ins that are
            // just starting. They are stopped at the end of this block.
            Client clients[] = {{1, enumerate}, {2, walk}, {3, walk}, {4, work}};
            auto const goOn = [&] {
                host.run(ROUND);
                for (Client& client : clients) {
                    client.awaitRequests(3);
                }
                host.manager.takeIndications();
            };
            // From here on ticks pass without being held, and run() counts from the current one.
            host.letGo();
            host.boot(ROUND);
            for (json const& timed : sampleChanges()) {
                change(*host.machine, timed.at("set"));
                goOn();
            }
            for (Texts const& parts : PULLED_TOGETHER) {
                for (auto const& part : parts) {
                    host.machine->remove(part);
                }
                // Some plug-ins take a part for gone only at the second look.
                goOn();
                goOn();
                // Puts back the whole description as it was at the start, which after the first
                // group also undoes the timed changes.
                host.machine->set("", sound);
                goOn();
            }
        }

        for (auto const& plugin : host.plugins()) {
            // With the crowd gone, each plug-in must still answer a client and a worker at once.
            EXPECT_NO_THROW(startByTwo(host, plugin)) << plugin;
        }
    });
}

}  // namespace
}  // namespace TRV
