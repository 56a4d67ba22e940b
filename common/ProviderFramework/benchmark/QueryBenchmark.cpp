// The queries of a client over what a server with 200 disks publishes.

#include <benchmark/benchmark.h>

#include <deque>

#include "CmpiCpp/CmpiResult.h"
#include "ProviderFramework/model/Association.h"
#include "ProviderFramework/model/CmpiManagedInstanceCollection.h"
#include "ProviderFramework/util/TRVUtil.h"

namespace {

using namespace TRV;

constexpr int DISKS = 200;
constexpr int CLASSES = 25;
constexpr int ASSOCIATION_CLASSES = 60;

class Part : public ManagedInstance {
  public:
    Part(Logger const& logger, char const* className, int number)
        : ManagedInstance(logger, className),
          _id(std::string("QZT:") + className + ":" + std::to_string(number)) {}

  private:
    void keys(KeyWriter& key) override { key.creationClass().system().text("DeviceID", _id); }
    void properties(PropertyWriter& property) override {
        property.keys()
            .text({"Name", "Caption", "ElementName"}, "Disk drive in box 1, bay 3")
            .enabledState()
            .health({2, "Disk drive is operating properly", 5, "OK"});
    }

    std::string const _id;
};

class Link : public ManagedAssociation {
  public:
    Link(Logger const& logger, char const* className, AssociationEnd const& one, AssociationEnd const& other)
        : ManagedAssociation(logger, className, LogStyle::Usual, "Antecedent", one, "Dependent", other) {}
};

struct Sink : CmpiCpp::CmpiInstanceResult, CmpiCpp::CmpiObjectPathResult {
    void deliver(CmpiCpp::CmpiInstance const& instance) override { benchmark::DoNotOptimize(&instance); }
    void deliver(CmpiCpp::CmpiObjectPath const& path) override { benchmark::DoNotOptimize(&path); }
};

/// Each disk has one instance of every class, and its associations go round among them.
struct Server {
    Server() {
        for (int disk = 0; disk < DISKS; ++disk) {
            std::vector<std::shared_ptr<Part>> parts;
            for (int i = 0; i < CLASSES; ++i) {
                parts.push_back(std::make_shared<Part>(logger, name("TRV_KQDiskPart", i), disk));
                instances.createInstance(parts.back());
            }
            for (int i = 0; i < ASSOCIATION_CLASSES; ++i) {
                instances.createInstance(std::make_shared<Link>(logger, name("TRV_KQDiskPartAssociation", i),
                                                                parts[i % CLASSES],
                                                                parts[(i + 1) % CLASSES]));
            }
        }
        middle = Part(logger, name("TRV_KQDiskPart", 7), DISKS / 2).getPath();
    }
    char const* name(char const* prefix, int number) {
        auto const text = prefix + std::to_string(number);
        for (std::string const& known : names) {
            if (known == text) {
                return known.c_str();
            }
        }
        return names.emplace_back(text).c_str();
    }

    std::deque<std::string> names;
    Logger logger{"TRVKavrel"};
    CmpiManagedInstanceCollection instances{logger};
    CmpiCpp::CmpiObjectPath middle = CmpiCpp::makeCmpiObjectPath(nullptr);
    CmpiCpp::CmpiContext context{nullptr};
    Sink sink;
};

Server& server() {
    static Server server;
    return server;
}

void get(benchmark::State& state) {
    auto& s = server();
    for (auto _ : state) {
        s.instances.getInstance(s.sink, s.context, s.middle, nullptr);
    }
}
BENCHMARK(get);

void enumerateOneClass(benchmark::State& state) {
    auto& s = server();
    for (auto _ : state) {
        s.instances.enumInstances(s.sink, s.context, s.middle, nullptr);
    }
}
BENCHMARK(enumerateOneClass);

void associatorsOfOneObject(benchmark::State& state) {
    auto& s = server();
    for (auto _ : state) {
        s.instances.associators(s.sink, s.context, s.middle, "", "", "", "", nullptr);
    }
}
BENCHMARK(associatorsOfOneObject);

/// With its associations, which are put back outside the measurement.
void deleteOneObject(benchmark::State& state) {
    auto& s = server();
    auto const part = s.instances.getManagedInstance(s.middle);
    auto const withAssociations = s.instances.remove({part});
    auto const putBack = [&] {
        for (auto const& instance : withAssociations) {
            s.instances.createInstance(instance);
        }
    };
    putBack();
    for (auto _ : state) {
        s.instances.deleteInstance(s.middle);
        state.PauseTiming();
        putBack();
        state.ResumeTiming();
    }
}
BENCHMARK(deleteOneObject);

/// What any query costs at least: to look at every instance once.
void onePassOverTheList(benchmark::State& state) {
    auto& s = server();
    for (auto _ : state) {
        unsigned visible = 0;
        for (unsigned i = 0; i < s.instances.size(); ++i) {
            visible += s.instances.getManagedInstance(i)->visible() ? 1 : 0;
        }
        benchmark::DoNotOptimize(visible);
    }
}
BENCHMARK(onePassOverTheList);

void logLineBelowTheLevel(benchmark::State& state) {
    auto& s = server();
    for (auto _ : state) {
        s.logger.info("old status: %d", 2);
    }
}
BENCHMARK(logLineBelowTheLevel);

}  // namespace

BENCHMARK_MAIN();
