/*
 * Runs a polled provider behind a simulated object manager and checks its answers, its locking and
 * the order of its work. The fixture registers the classes and the provider, then a test puts its
 * own behaviour into the provider's worker or modifier and calls through the manager. PerformWork
 * reaches the worker by way of refresh(), and what the worker leaves in the outbox runs after the
 * worker has ended, also when it ended with an exception. A test must set the worker before such a
 * call, as an empty std::function throws when called.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <thread>

#include "CmpiCpp/CmpiStatus.h"
#include "Logger/LogCapture.h"
#include "ObjectManager/ObjectManager.h"
#include "ProviderFramework/provider/IndicationSwitch.h"
#include "ProviderFramework/provider/ManagedProvider.h"
#include "SampleClasses.h"

namespace TRV {

namespace {

using CmpiCpp::CmpiContext;
using CmpiCpp::CmpiObjectPath;
using CmpiCpp::CmpiStatus;
using testing::ElementsAre;

/// A polled provider whose worker is given by the test.
class TestProvider : public PolledProvider, public IndicationSwitch {
  public:
    explicit TestProvider(CmpiCpp::CmpiBroker const& broker, ProviderAnswers const& answers = {})
        : PolledProvider(broker, Logger("TRVTest"), answers) {}

    // The link is built from what the two inner calls return, so it refers to the published slot
    // and fan themselves. Which of the two is added first isn't fixed by the language.
    void addFan(std::string const& name) { add<TRV_FanInSlot>(add<TRV_Slot>(name), add<TRV_Fan>(name)); }
    // Objects made anew with the same name yield the same paths, so nothing has to be kept from
    // addFan(). The link goes before the two instances it connects.
    void removeFan(std::string const& name) {
        _instances.deleteInstance(TRV_FanInSlot(_logger, std::make_shared<TRV_Slot>(_logger, name),
                                                std::make_shared<TRV_Fan>(_logger, name))
                                      .getPath());
        _instances.deleteInstance(TRV_Slot(_logger, name).getPath());
        _instances.deleteInstance(TRV_Fan(_logger, name).getPath());
    }

    // A failed trylock means that the mutex is held. If it succeeds, the unlock returns 0 and the
    // answer is false, with the mutex as free as before. The modifier asks this on the thread that
    // holds the lock, which works only while the mutex isn't recursive.
    bool isLocked() { return pthread_mutex_trylock(&_mutex) != 0 || pthread_mutex_unlock(&_mutex) != 0; }

    using IndicationSwitch::indicationsEnabled;
    using ManagedProvider::runInstanceFactory;

    // Its return value becomes the return value of the method: a worker that returns 5 makes
    // call() deliver "5".
    std::function<uint32_t(CmpiContext const&, Outbox&)> worker;
    std::function<void(char const**)> modifier;

  private:
    void modify(CmpiContext const&, CmpiObjectPath const&, CmpiCpp::CmpiInstance const&,
                char const** properties) override {
        modifier(properties);
    }
    uint32_t refresh(CmpiContext const& context, Outbox& outbox) override { return worker(context, outbox); }
};

class Provider : public testing::Test {
  protected:
    Provider() {
        for (char const* const name : {"TRV_Fan", "TRV_Slot", "TRV_AutoStartTest"}) {
            manager.addClass({.name = name, .provider = "TRVTest", .instances = true, .methods = true});
        }
        manager.addClass(
            {.name = "TRV_FanInSlot", .provider = "TRVTest", .instances = true, .associations = true});
        use(std::make_shared<TestProvider>(manager.broker()));
    }
    // Registers under the same name again, so a test can exchange the fixture's provider for one
    // with other answers.
    void use(std::shared_ptr<TestProvider> next) {
        provider = next;
        manager.addProvider("TRVTest", provider);
    }
    CmpiObjectPath classPath(char const* className) const {
        return CmpiCpp::makeCmpiObjectPath(nullptr, NAMESPACE, className);
    }
    /// The method's result, or the failure.
    std::string call(char const* method) {
        // Both ends become text, so a test needs only one comparison. A returned 5 gives "5", and
        // code 1 with the message "fan bus" gives "failure 1 fan bus". With an empty message the
        // blank after the code remains, as in "failure 17 ".
        try {
            return std::to_string(
                manager.invokeMethod(classPath("TRV_AutoStartTest"), method, CmpiCpp::makeCmpiArgs(nullptr))
                    .returnValue.as<uint32_t>());
        } catch (CmpiStatus const& status) {
            return "failure " + std::to_string(status.getRC()) + " " + status.getMsg();
        }
    }

    // Declared first and so destroyed last: it outlives the manager and the provider that log into
    // it.
    LogCapture log;
    sim::ObjectManager manager;
    std::shared_ptr<TestProvider> provider;
};

TEST_F(Provider, KeepsTheTextOfAFailedFactoryInTheLog) {
    // The caller gets an exception without the original text, which goes to the error log instead.
    EXPECT_THAT([&] { provider->runInstanceFactory([] { throw std::runtime_error("no memory"); }); },
                testing::ThrowsMessage<std::exception>(testing::Not(testing::HasSubstr("no memory"))));
    EXPECT_THAT(log.texts(Logger::Level::Error),
                ElementsAre(":_cmpiManagedInstanceFactory() has raised exception: no memory"));
    // A CmpiStatus already has a form that the caller understands, so it must leave the factory as
    // that type.
    EXPECT_THROW(provider->runInstanceFactory([] { throw CmpiStatus(CMPI_RC_ERR_FAILED); }), CmpiStatus);
}

TEST_F(Provider, AnswersAsItsPluginSays) {
    constexpr struct {
        UnknownMethod unknownMethod;
        char const* answer;
    } CASES[] = {
        {UnknownMethod::Delivers1, "1"},
        {UnknownMethod::Throws, "failure 17 "},
        {UnknownMethod::ThrowsName, "failure 17 Identify"},
    };
    for (auto const& test : CASES) {
        // The answers are given to the constructor, so each case needs a provider of its own.
        use(std::make_shared<TestProvider>(manager.broker(), ProviderAnswers{test.unknownMethod, 0}));
        provider->worker = [](CmpiContext const&, Outbox&) { return 5; };
        EXPECT_EQ(test.answer, call("Identify"));
        // The worker's method is found in lower case too, and its result doesn't depend on how
        // unknown methods are answered.
        EXPECT_EQ("5", call("performwork"));
        EXPECT_EQ(0, provider->unloadOK(CmpiContext(nullptr)));
    }
    provider->addFan("1");
    auto path = TRV_Fan(Logger(), "1").getPath();
    EXPECT_EQ("Fan 1", brief(manager.getInstance(path).getPath()));
    // Turns the path into that of a fan nobody has added, so the look-up must fail and not fall
    // back on fan 1.
    path.addKey("Name", "2");
    EXPECT_THROW(manager.getInstance(path), CmpiStatus);
}

TEST_F(Provider, ModifiesUnderItsLockWithTheListOfProperties) {
    std::vector<std::string> modified;
    provider->modifier = [&](char const** properties) {
        // Asked from within modify(), while the request is still being served.
        EXPECT_TRUE(provider->isLocked());
        // The list ends with a null pointer, and the pointer to the list may be null as well.
        for (; properties != nullptr && *properties != nullptr; ++properties) {
            modified.emplace_back(*properties);
        }
    };
    char const* properties[] = {"Name", "Speed", nullptr};
    auto const path = TRV_Fan(Logger(), "1").getPath();
    manager.modifyInstance(path, CmpiCpp::makeCmpiInstance(nullptr, path), properties);
    EXPECT_THAT(modified, ElementsAre("Name", "Speed"));
    EXPECT_FALSE(provider->isLocked());
}

TEST_F(Provider, KeepsAlertsOnWhenAFilterGoes) {
    CmpiContext const context(nullptr);
    EXPECT_FALSE(provider->indicationsEnabled());
    provider->activateFilter(context, nullptr, "", classPath(""), true);
    // Even with the last filter gone, indications stay enabled; it takes disableIndications() to
    // turn them off.
    provider->deactivateFilter(context, nullptr, "", classPath(""), true);
    EXPECT_TRUE(provider->indicationsEnabled());
    provider->disableIndications(context);
    EXPECT_FALSE(provider->indicationsEnabled());
}

TEST_F(Provider, SendsEverythingInOrderAfterTheRefresh) {
    std::vector<std::string> sent;
    // The return type must be written out: the body only throws, so it would be deduced as void
    // and wouldn't fit the worker.
    provider->worker = [&](CmpiContext const&, Outbox& outbox) -> uint32_t {
        provider->addFan("1");
        outbox.add([&](CmpiContext const&) {
            // Comes back to the provider, as the address look-up of an alert does.
            sent.push_back(brief(manager.enumInstanceNames(NAMESPACE, "TRV_Fan").at(0)));
        });
        // Stands between two others to show that a failed entry is logged and doesn't keep the
        // next one from being sent.
        outbox.add([&](CmpiContext const&) { throw std::runtime_error("line is busy"); });
        outbox.add([&](CmpiContext const&) { sent.emplace_back("last"); });
        // Fails after the outbox has been filled. The entries are sent all the same, and the
        // caller still gets this status.
        throw CmpiStatus(CMPI_RC_ERR_FAILED, "fan bus");
    };
    EXPECT_EQ("failure 1 fan bus", call("PerformWork"));
    EXPECT_THAT(sent, ElementsAre("Fan 1", "last"));
    EXPECT_THAT(log.texts(Logger::Level::Error), ElementsAre("sending failed: line is busy"));
}

TEST_F(Provider, TheNextWorkerWaitsUntilAllIsSent) {
    std::atomic<int> unsent = 0;
    std::atomic<bool> overlapped = false;
    provider->worker = [&](CmpiContext const&, Outbox& outbox) {
        // A run raises unsent and its outbox entry lowers it again. If a run finds it other than
        // 0, it has started before the sending of an earlier run was over.
        overlapped = overlapped || unsent != 0;
        ++unsent;
        outbox.add([&](CmpiContext const&) {
            // Gives the other threads a chance to run while the entry is still unsent.
            std::this_thread::yield();
            --unsent;
        });
        return 0;
    };
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; ++i) {
        threads.emplace_back([&] {
            for (int round = 0; round < 50; ++round) {
                call("PerformWork");
            }
        });
    }
    for (std::thread& thread : threads) {
        thread.join();
    }
    EXPECT_FALSE(overlapped);
}

TEST_F(Provider, RequestsSeeWholeStatesWhileAWorkerChangesThem) {
    provider->addFan("0");
    // The counter lives in the lambda between runs: the first run replaces fan 0 with fan 1, the
    // next one fan 1 with fan 2. Within a run there is a moment without a fan, which no request
    // may see.
    provider->worker = [&, round = 0](CmpiContext const&, Outbox& outbox) mutable {
        provider->removeFan(std::to_string(round));
        provider->addFan(std::to_string(++round));
        outbox.add([](CmpiContext const&) {});
        return 0;
    };
    std::atomic<bool> done = false;
    std::atomic<int> broken = 0;
    std::vector<std::thread> threads;
    for (int i = 0; i < 3; ++i) {
        threads.emplace_back([&] {
            while (!done) {
                auto const fans = manager.enumInstances(NAMESPACE, "TRV_Fan");
                // Exactly one fan exists between two runs; another number means that the request
                // saw a half-done change.
                broken += fans.size() != 1 ? 1 : 0;
                auto const slots = manager.associators(fans.at(0).getPath());
                broken += slots.size() > 1 ? 1 : 0;  // none when the fan has gone since
                // The result isn't checked, as the fan may have gone; the call only has to get
                // through beside the worker.
                manager.referenceNames(fans.at(0).getPath());
            }
        });
    }
    for (int round = 0; round < 200; ++round) {
        EXPECT_EQ("0", call("PerformWork"));
    }
    // Set only after all 200 runs, so that the readers keep asking while the instances change.
    done = true;
    for (std::thread& thread : threads) {
        thread.join();
    }
    EXPECT_EQ(0, broken);
}

}  // namespace

}  // namespace TRV
