#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <atomic>
#include <cstdlib>
#include <filesystem>
#include <functional>
#include <nlohmann/json.hpp>
#include <thread>

#include "../Executive.h"
#include "CmpiCpp/CmpiMBService.h"
#include "Logger/LogCapture.h"
#include "Machine/Machine.h"
#include "ObjectManager/Context.h"
#include "ObjectManager/ObjectManager.h"
#include "ProviderFramework/provider/Plugin.h"
#include "ProviderFramework/util/Arrays.h"
#include "ProviderFramework/util/Names.h"
#include "ProviderFramework/util/TRVUtil.h"

namespace TRV {

namespace {

using CmpiCpp::CmpiContext;
using CmpiCpp::CmpiData;
using CmpiCpp::CmpiInstance;
using CmpiCpp::CmpiObjectPath;
using CmpiCpp::CmpiStatus;
using sim::waitFor;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::StartsWith;

constexpr char START[] = "TRV_AutoStartPrimoraInterop";

/// A polled provider; what it does for "PerformWork" is given by the test.
class Worker : public CmpiCpp::CmpiInstanceProvider, public CmpiCpp::CmpiMethodProvider {
  public:
    using Work = std::function<CmpiData(CmpiContext const&)>;
    Worker(uint16_t interval, uint16_t stagger, Work work)
        : _interval(interval), _stagger(stagger), _work(std::move(work)) {}

    void enumInstances(CmpiContext const&, CmpiObjectPath const& path, char const**,
                       CmpiCpp::CmpiInstanceResult& result) override {
        auto instance = CmpiCpp::makeCmpiInstance(nullptr, path);
        instance.addProperty("ProviderName", "for " + path.getClassName().str());
        instance.addProperty("WorkerMethodNameSpace", NAMESPACE);
        instance.addProperty("WorkerPollIntervalStagger", _stagger);
        if (_interval != UNKNOWN) {
            instance.addProperty("WorkerPollInterval", _interval);
        }
        result.deliver(instance);
    }
    void invokeMethod(CmpiContext const& context, CmpiObjectPath const& path, CmpiCpp::CmpiName const& method,
                      CmpiCpp::CmpiArgs const&, CmpiCpp::CmpiMethodResult& result) override {
        EXPECT_EQ("PerformWork", method.str());
        EXPECT_EQ("for " + path.getClassName().str(), path.getKey("ProviderName").as<std::string>());
        result.deliver(_work(context));
    }

    static constexpr uint16_t UNKNOWN = 0xFFFF;

  private:
    uint16_t const _interval;
    uint16_t const _stagger;
    Work const _work;
};

CmpiData succeed(CmpiContext const&) {
    return uint32_t{0};
}

template <typename T>
std::vector<T> list(CmpiInstance const& instance, std::string const& property) {
    auto const array = instance.getProperty(property).as<CmpiCpp::CmpiArray>();
    std::vector<T> values;
    for (uint32_t i = 0; i < array.getSize(); ++i) {
        values.push_back(array.getElementAt(i).as<T>());
    }
    return values;
}

void addWorker(sim::ObjectManager& manager, std::string const& name, uint16_t interval, uint16_t stagger,
               Worker::Work work) {
    manager.addProvider(name, std::make_shared<Worker>(interval, stagger, std::move(work)));
    manager.addClass({.name = "TRV_AutoStart" + name,
                      .superclass = "TRV_AutoStart",
                      .provider = name,
                      .instances = true,
                      .methods = true});
}

class ExecutiveTest : public testing::Test {
  protected:
    ExecutiveTest() {
        manager.addClasses(SUITE_OUTPUT "/host.classes");
        manager.addClasses(SUITE_OUTPUT "/TRVExecutive.classes");
        manager.addProvider(plugin.provider, provider);
    }
    ~ExecutiveTest() override { stop(); }

    void addWorker(std::string const& name, uint16_t interval, uint16_t stagger, Worker::Work work) {
        TRV::addWorker(manager, name, interval, stagger, std::move(work));
    }

    void start() { EXPECT_THAT(manager.enumInstances(NAMESPACE, START), IsEmpty()); }
    void stop() { provider->cleanup(CmpiContext(nullptr), false); }

    CmpiInstance status() { return manager.enumInstances(NAMESPACE, "TRV_ExecutiveStatus").at(0); }
    bool isRunning() { return status().getProperty("IsRunning").as<bool>(); }
    std::string startupStatus() { return status().getProperty("StartupStatus").as<std::string>(); }
    uint64_t ticks() { return status().getProperty("ElapsedTimeRunning").as<uint64_t>(); }
    bool waitForTicks(uint64_t count) {
        return waitFor([&, end = ticks() + count] { return ticks() >= end; });
    }
    std::vector<std::string> workers() { return list<std::string>(status(), "WorkerClassName"); }
    int64_t logged(std::string const& text) const {
        auto const texts = log.texts();
        return std::count(texts.begin(), texts.end(), text);
    }

    LogCapture log;
    std::shared_ptr<sim::Machine> const machine =
        sim::Machine::make(nlohmann::json::object(), std::chrono::milliseconds(1));
    sim::ObjectManager manager;
    Logger logger{plugin.provider};
    std::shared_ptr<CmpiCpp::CmpiProvider> const provider{plugin.create(manager.broker(), logger)};
};

TEST_F(ExecutiveTest, StartsOnTheRightRequests) {
    EXPECT_EQ("Not Running", startupStatus());
    EXPECT_THAT(workers(), IsEmpty());
    EXPECT_FALSE(isRunning());

    auto const path = CmpiCpp::makeCmpiObjectPath(nullptr, NAMESPACE, START);
    std::function<void()> const requests[] = {
        [&] { manager.enumInstances(NAMESPACE, "trv_autostartprimorainterop"); },
        [&] { manager.enumInstanceNames(NAMESPACE, "TRV_AutoStartPrimoraRootInterop"); },
        [&] { EXPECT_THROW(manager.getInstance(path), CmpiStatus); },
        [&] {
            dynamic_cast<CmpiCpp::CmpiIndicationProvider&>(*provider).enableIndications(CmpiContext(nullptr));
        },
    };
    for (auto const& request : requests) {
        log.clear();
        request();
        request();
        EXPECT_TRUE(isRunning());
        EXPECT_EQ(1, logged("starting TRVExecutive ..."));
        stop();
        EXPECT_FALSE(isRunning());
        stop();
        EXPECT_EQ(1, logged("executive not running, does not need to be stopped"));
    }
}

TEST_F(ExecutiveTest, CallsEveryWorkerAtItsInterval) {
    struct {
        uint16_t interval, stagger;
        std::vector<uint64_t> expected;  // ticks after the discovery
        std::vector<uint64_t> calls = {};
    } cases[] = {
        {30, 18, {11, 41, 71}}, {5, 0, {4, 9, 14}}, {5, 1, {3, 8, 13}}, {5, 4, {0, 5, 10}},
        {5, 900, {0, 5, 10}},   {1, 0, {0, 1, 2}},  {0, 0, {0, 1, 2}},
    };
    for (int i = 0; auto& test : cases) {
        addWorker(std::to_string(i++), test.interval, test.stagger, [&](CmpiContext const&) -> CmpiData {
            test.calls.push_back(ticks() - 1);
            return uint32_t{0};
        });
    }
    start();
    EXPECT_TRUE(waitForTicks(80));
    stop();
    for (auto& test : cases) {
        test.calls.resize(3);
        EXPECT_EQ(test.expected, test.calls) << test.interval << " " << test.stagger;
    }
}

TEST_F(ExecutiveTest, KeepsCountOfTheResults) {
    addWorker("Good", 1, 0, succeed);
    addWorker("Bad", 1, 0, [](CmpiContext const&) -> CmpiData { return uint32_t{5}; });
    addWorker("Thrower", 1, 0, [](CmpiContext const&) -> CmpiData { throw CmpiStatus(1, "no fans"); });
    addWorker("Talker", 1, 0, [](CmpiContext const&) -> CmpiData { return "fine"; });
    start();
    EXPECT_TRUE(waitForTicks(5));
    stop();

    auto const now = status();
    // The last tick only brings the end.
    auto const calls = static_cast<uint32_t>(ticks() - 1);
    EXPECT_THAT(
        list<std::string>(now, "WorkerClassName"),
        ElementsAre("TRV_AutoStartGood", "TRV_AutoStartBad", "TRV_AutoStartThrower", "TRV_AutoStartTalker"));
    EXPECT_THAT(list<uint32_t>(now, "WorkerPassStatusCount"), ElementsAre(calls, 0, 0, 0));
    EXPECT_THAT(list<uint32_t>(now, "WorkerFailStatusCount"), ElementsAre(0, calls, 0, 0));
    EXPECT_THAT(list<uint32_t>(now, "WorkerExceptionCount"), ElementsAre(0, 0, calls, calls));
    auto const last = list<uint64_t>(now, "WorkerLastTime");
    auto const longest = list<uint64_t>(now, "WorkerMaxTime");
    for (size_t i = 0; i < last.size(); ++i) {
        EXPECT_EQ(i == 2, last[i] == 0);
        EXPECT_LE(last[i], longest[i]);
    }
    EXPECT_TRUE(log.contains("fail for TRV_AutoStartBad:root/qzt:TRV_AutoStartBad:PerformWork status:5"));
    EXPECT_TRUE(log.contains("exception: 1 (failed): no fans"));
}

TEST_F(ExecutiveTest, SearchesUntilItKnowsAWorker) {
    start();
    EXPECT_TRUE(waitForTicks(3));
    EXPECT_THAT(workers(), IsEmpty());
    addWorker("Early", 1, 0, succeed);
    EXPECT_TRUE(waitFor([&] { return !workers().empty(); }));
    addWorker("Late", 1, 0, succeed);
    EXPECT_TRUE(waitForTicks(3));
    EXPECT_THAT(workers(), ElementsAre("TRV_AutoStartEarly"));
}

TEST_F(ExecutiveTest, GivesUpWhenItCannotBegin) {
    struct {
        sim::ObjectManager::Call refused;
        std::string startupStatus;
    } const cases[] = {
        {sim::ObjectManager::Call::Attach, "CMPI attach thread failure at initialization, exiting pthread"},
        {sim::ObjectManager::Call::Enumerate, "_findWorkers::CmpiStatus exception has occured :1 (failed)"},
    };
    for (auto const& test : cases) {
        manager.failCalls(test.refused, CMPI_RC_ERR_FAILED);
        start();
        EXPECT_TRUE(waitFor([&] { return startupStatus().starts_with(test.startupStatus); }));
        manager.failCalls(test.refused, 0);
        start();
        EXPECT_TRUE(isRunning());
        EXPECT_THAT(startupStatus(), StartsWith(test.startupStatus)) << "only a stop helps";
        stop();
    }
    start();
    EXPECT_TRUE(waitForTicks(2));
    EXPECT_EQ("OK", startupStatus());
    stop();

    addWorker("Whole", 1, 0, succeed);
    addWorker("Broken", Worker::UNKNOWN, 0, succeed);
    start();
    EXPECT_TRUE(waitFor([&] { return startupStatus().starts_with("_findWorkers::CmpiStatus"); }));
    EXPECT_THAT(workers(), ElementsAre("TRV_AutoStartWhole"));
}

TEST_F(ExecutiveTest, StartsAgainAfterAThreadCouldNotBeCreated) {
    pthread_attr_t attributes;
    pthread_getattr_default_np(&attributes);
    size_t usual = 0;
    pthread_attr_getstacksize(&attributes, &usual);
    pthread_attr_setstacksize(&attributes, SIZE_MAX / 4);
    pthread_setattr_default_np(&attributes);
    start();
    pthread_attr_setstacksize(&attributes, usual);
    pthread_setattr_default_np(&attributes);
    pthread_attr_destroy(&attributes);
    EXPECT_THAT(log.texts(Logger::Level::Error),
                ElementsAre("pthread create error return code: " + std::to_string(EAGAIN)));
    EXPECT_FALSE(isRunning());
    start();
    EXPECT_TRUE(waitForTicks(1));
}

TEST_F(ExecutiveTest, OutlastsAMemoryShortage) {
    struct Shortage : Logger::Sink {
        void write(Logger::Level, std::string const&, std::string const&) override {
            if (std::this_thread::get_id() != test) {
                throw std::bad_alloc();
            }
        }
        std::thread::id const test = std::this_thread::get_id();
    };
    std::atomic<int> calls = 0;
    addWorker("Fan", 1, 0, [&](CmpiContext const& context) {
        ++calls;
        return succeed(context);
    });
    Logger::setSink(std::make_shared<Shortage>());
    start();
    EXPECT_TRUE(waitForTicks(35));
    // Error lines go on failing: a search for workers that the shortage has just hit would else end the
    // thread with its error, where it is to be tried again.
    Logger::setLevel(Logger::Level::Error);
    EXPECT_TRUE(waitFor([&] { return calls > 0; }));

    Logger::setLevel(Logger::Level::Info);
    EXPECT_TRUE(waitForTicks(3));
    stop();
    EXPECT_FALSE(isRunning());
}

TEST_F(ExecutiveTest, StopsWhatIsJustStarting) {
    Executive executive(logger);
    sim::Context const request;
    for (int round = 0; round < 200; ++round) {
        std::thread starter([&] { executive.start(CmpiContext(request.raw())); });
        while (!executive.isRunning()) {
            std::this_thread::yield();
        }
        executive.stop();
        starter.join();
        EXPECT_FALSE(executive.isRunning());
        executive.stop();
    }
}

TEST_F(ExecutiveTest, StopWaitsForTheCallInProgress) {
    std::atomic<int> begun = 0;
    std::atomic<bool> release = false;
    addWorker("Slow", 1, 0, [&](CmpiContext const&) -> CmpiData {
        ++begun;
        // Comes back to the executive, which is being stopped.
        waitFor([&] { return release.load(); });
        start();
        return uint32_t{0};
    });
    start();
    EXPECT_TRUE(waitFor([&] { return begun == 1; }));
    std::atomic<int> stopped = 0;
    std::thread threads[2];
    for (std::thread& thread : threads) {
        thread = std::thread([&] {
            stop();
            ++stopped;
        });
    }
    EXPECT_TRUE(waitFor([&] { return log.contains("waiting for executive thread to stop..."); }));
    EXPECT_EQ(0, stopped);
    EXPECT_TRUE(isRunning());
    release = true;
    for (std::thread& thread : threads) {
        thread.join();
    }
    EXPECT_EQ(1, begun);
    EXPECT_FALSE(isRunning());
    EXPECT_EQ(1, logged("excutive thread has stopped"));
}

TEST_F(ExecutiveTest, StartsOneThreadHoweverManyAsk) {
    auto const inParallel = [](std::function<void(int)> const& ask) {
        std::vector<std::thread> threads;
        for (int i = 0; i < 6; ++i) {
            threads.emplace_back(ask, i);
        }
        for (std::thread& thread : threads) {
            thread.join();
        }
    };
    for (int round = 0; round < 20; ++round) {
        log.clear();
        inParallel([&](int) { start(); });
        stop();
        EXPECT_EQ(1, logged("executive thread started"));
    }
    log.clear();
    inParallel([&](int i) {
        for (int round = 0; round < 20; ++round) {
            i % 2 == 0 ? start() : stop();
        }
    });
    stop();
    EXPECT_FALSE(isRunning());
    EXPECT_EQ(logged("executive thread started"), logged("excutive thread has stopped"));
}

TEST_F(ExecutiveTest, TellsWholeWorkersWhileTheyAreAdded) {
    std::atomic<bool> done = false;
    std::thread reader([&] {
        while (!done) {
            auto const now = status();
            auto const classes = list<std::string>(now, "WorkerClassName");
            auto providers = list<std::string>(now, "WorkerProviderName");
            ASSERT_EQ(classes.size(), list<uint64_t>(now, "WorkerMaxTime").size());
            ASSERT_EQ(classes.size(), providers.size());
            for (size_t i = 0; i < classes.size(); ++i) {
                ASSERT_EQ("for " + classes[i], providers[i]);
            }
        }
    });
    for (int i = 0; i < 50; ++i) {
        addWorker(std::to_string(i), 1, 0, succeed);
    }
    start();
    EXPECT_TRUE(waitForTicks(10));
    done = true;
    reader.join();
}

TEST_F(ExecutiveTest, WorksOnWhenItsSubscriptionIsRefused) {
    start();
    EXPECT_TRUE(waitFor([&] { return logged("created auto subscription") == 1; }));
    stop();
    EXPECT_THAT(log.texts(Logger::Level::Warn), IsEmpty());
    auto const texts = log.texts();
    EXPECT_EQ(30, std::count(texts.begin(), std::find(texts.begin(), texts.end(), "autoIndication Subscribe"),
                             "done finding auto started providers"))
        << "it waits for the 30th tick, with or without workers";

    // The next run meets the old subscription in its first tick.
    addWorker("Fan", 1, 0, succeed);
    uint64_t const before = ticks();
    start();
    EXPECT_TRUE(waitForTicks(3));
    stop();
    EXPECT_THAT(list<uint32_t>(status(), "WorkerPassStatusCount"), ElementsAre(ticks() - before - 1));
    EXPECT_THAT(log.texts(Logger::Level::Warn), ElementsAre(StartsWith("filter create exception: 11"),
                                                            StartsWith("handler create exception: 11"),
                                                            StartsWith("subscription create exception: 11")));
}

/// Takes the status posts.
class BaseServer : public CmpiCpp::CmpiMethodProvider {
  public:
    void invokeMethod(CmpiContext const&, CmpiObjectPath const&, CmpiCpp::CmpiName const& method,
                      CmpiCpp::CmpiArgs const& in, CmpiCpp::CmpiMethodResult& result) override {
        if (method == "PostStatus" && in.getArg("Status").as<uint16_t>() == 3) {
            posted = in.getArg("ClassName").as<std::string>() == "TRV_FanCollection";
        }
        result.deliver(uint32_t{0});
    }
    std::atomic<bool> posted = false;
};

/// The folder of a host that has no other plug-in.
class PluginFolder {
  public:
    PluginFolder() {
        for (char const* const file : {"host.classes", "TRVExecutive.classes", "TRVExecutive.so"}) {
            std::filesystem::create_symlink(std::filesystem::path(SUITE_OUTPUT) / file, path / file);
        }
    }
    ~PluginFolder() { std::filesystem::remove_all(path); }

    std::filesystem::path const path = mkdtemp(std::string("/tmp/ExecutiveTest.XXXXXX").data());
};

TEST(ExecutivePlugin, RunsTheSuite) {
    LogCapture log;
    auto const machine = sim::Machine::make(nlohmann::json::object(), std::chrono::milliseconds(1));
    PluginFolder const plugins;
    std::atomic<bool> alerted = false;
    sim::ObjectManager manager(plugins.path);
    auto const baseServer = std::make_shared<BaseServer>();
    manager.addProvider("TRVBaseServer", baseServer);
    manager.addClass({.name = "TRV_ComputerSystem", .provider = "TRVBaseServer", .methods = true});
    manager.addClass({.name = "TRV_FanIndication", .superclass = "CIM_AlertIndication"});
    addWorker(manager, "Fan", 5, 0, [&](CmpiContext const& context) -> CmpiData {
        auto const make = [&](char const* className) {
            return CmpiCpp::makeCmpiInstance(nullptr,
                                             CmpiCpp::makeCmpiObjectPath(nullptr, NAMESPACE, className));
        };
        CmpiCpp::CmpiMBService(manager.broker())
            .deliverIndication(context, NAMESPACE, make("TRV_FanIndication"));
        auto collection = make("TRV_FanCollection");
        collection.addProperty("GroupOperationalStatus", toArray(std::vector<uint16_t>{3}));
        Logger logger;
        TRVUtil::postStatus(logger, context, collection);
        return uint32_t{0};
    });
    manager.setListener([&](sim::Indication const& alert) { alerted = alerted || alert.subscribed; });

    manager.enumInstances(NAMESPACE, START);
    EXPECT_TRUE(waitFor([&] { return alerted.load(); }));
    EXPECT_TRUE(baseServer->posted);
}

}  // namespace

}  // namespace TRV
