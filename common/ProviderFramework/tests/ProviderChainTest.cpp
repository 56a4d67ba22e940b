/*
 * Checks the links that can stand before a provider: one logs calls and results, one measures
 * their time, and one answers for the autostart instance and builds the provider only when a call
 * needs it. A link gets a factory function for what comes behind it, and a call passes from link
 * to link until LastProvider answers it. The chain creates that object itself, so a test steers
 * and watches it through static members. They outlive a test, which is why the fixture resets
 * them.
 */
#include <gmock/gmock.h>

#include "CmpiCpp/CmpiStatus.h"
#include "Logger/LogCapture.h"
#include "ProviderFramework/provider/AutostartDecorator.h"
#include "ProviderFramework/provider/AutostartInstance.h"
#include "ProviderFramework/provider/LoggedProvider.h"
#include "ProviderFramework/provider/LoggedResults.h"
#include "ProviderFramework/provider/PerfmonDecorator.h"
#include "ProviderFramework/util/TRVUtil.h"

namespace {

using CmpiCpp::CmpiArgs;
using CmpiCpp::CmpiData;
using CmpiCpp::CmpiInstance;
using CmpiCpp::CmpiName;
using CmpiCpp::CmpiObjectPath;
using CmpiCpp::CmpiStatus;
using testing::ElementsAre;
using testing::MatchesRegex;

CmpiCpp::CmpiContext const context(nullptr);

CmpiObjectPath makePath(std::string const& className = "TRV_Fan") {
    return CmpiCpp::makeCmpiObjectPath(nullptr, "root/qzt", className);
}

/// Stands at the end of a chain: delivers two objects where a call has a result, or fails.
class LastProvider : public TRV::ForwardingProvider {
  public:
    // Makes around() throw once it has recorded the call, so a failed call still shows up in
    // calls.
    static inline bool fails = false;
    // Differs from the 1 that the autostart link gives by itself, so a test can tell which of them
    // answered.
    static inline int unloadAnswer = 2;
    // Counts constructions, and in makeNone() the attempts that yield no provider.
    static inline int built = 0;
    static inline std::vector<std::string> calls;
    static inline std::string uri;
    // Keeps the pointer itself, to show that the list arrives at the end of the chain without
    // being copied.
    static inline char const** modified = nullptr;

    LastProvider() { ++built; }
    // Notes the list on its way, then lets the base class lead the call to around() like the
    // others.
    void modifyInstance(CmpiCpp::CmpiContext const& caller, CmpiObjectPath const& path,
                        CmpiInstance const& instance, char const** properties) override {
        modified = properties;
        ForwardingProvider::modifyInstance(caller, path, instance, properties);
    }
    CMPIBroker* getBroker() override { return nullptr; }

  private:
    // There is nothing behind this one, and around() never runs the function that would forward a
    // call.
    CmpiCpp::CmpiProvider* next() override { return nullptr; }
    // Answers in place of a next provider. The result pointers in the call are null where an
    // operation has no such result, so one body serves all operations: getInstance gets two
    // instances, deleteInstance gets nothing.
    void around(Call& call, std::function<void()> const&) override {
        calls.push_back(call.operation);
        // Comes before the deliveries, so a failed call has no results at all.
        if (fails) {
            throw CmpiStatus(CMPI_RC_ERR_ACCESS_DENIED, "Refused");
        }
        for (int i = 0; i < 2; ++i) {
            if (call.instances != nullptr) {
                call.instances->deliver(CmpiCpp::makeCmpiInstance(nullptr, makePath("TRV_Answer")));
            }
            if (call.paths != nullptr) {
                call.paths->deliver(makePath("TRV_Answer"));
            }
        }
        if (call.values != nullptr) {
            // The arguments of a method come third, after the path and the method name. std::get
            // would throw if something else stood there.
            uri = std::get<CmpiArgs const*>(call.arguments[2])->getArg("URI").as<std::string>();
            call.values->deliver(uint32_t{0});
        }
        call.unloadAnswer = unloadAnswer;
    }
};

CmpiCpp::CmpiProvider* makeLast(CmpiCpp::CmpiBroker const&, Logger&) {
    return new LastProvider;
}

// A factory without success: it counts the attempt and returns null.
CmpiCpp::CmpiProvider* makeNone(CmpiCpp::CmpiBroker const&, Logger&) {
    ++LastProvider::built;
    return nullptr;
}

struct Instances : CmpiCpp::CmpiInstanceResult {
    std::vector<CmpiInstance> all;
    void deliver(CmpiInstance const& instance) override { all.push_back(instance); }
};

struct Paths : CmpiCpp::CmpiObjectPathResult {
    std::vector<CmpiObjectPath> all;
    void deliver(CmpiObjectPath const& path) override { all.push_back(path); }
};

// Keeps named and unnamed values in one list, so their common order can be checked; an unnamed one
// gets an empty name.
struct Values : CmpiCpp::CmpiMethodResult {
    std::vector<std::pair<std::string, CmpiData>> all;
    using CmpiMethodResult::deliver;
    void deliver(CmpiData const& value) override { all.emplace_back("", value); }
    void deliver(CmpiName const& name, CmpiData const& value) override {
        all.emplace_back(name.str(), value);
    }
};

class ProviderChain : public testing::Test {
  protected:
    // unloadAnswer isn't reset, because no test changes it.
    ProviderChain() {
        LastProvider::fails = false;
        LastProvider::built = 0;
        LastProvider::calls.clear();
    }

    LogCapture log;
    Logger logger{"TRVTest"};
    Instances instances;
    Paths paths;
    Values values;
};

TEST_F(ProviderChain, LogsEachCallWithItsEnd) {
    CmpiObjectPath const path = makePath();
    std::string const shown = path.str();
    CmpiInstance const instance = CmpiCpp::makeCmpiInstance(nullptr, path);
    CmpiArgs args = CmpiCpp::makeCmpiArgs(nullptr);
    char const* properties[] = {"Name", nullptr};
    // The percent signs must appear in the log as they are, so the value must not be taken for a
    // format.
    args.addArg("Level", "50%s%n");
    args.addArg("URI", "http://root:p@s#s@host/a?b=c");

    // Two logging links, so that the second shows what the first one passes on.
    TRV::LoggedProvider chain(nullptr, logger, [](CmpiCpp::CmpiBroker const& broker, Logger& source) {
        return static_cast<CmpiCpp::CmpiProvider*>(new TRV::LoggedProvider(broker, source, makeLast));
    });

    // Here entry is the text between the brackets of the first line. The other two are set only
    // where an operation departs from the rule: enumInstances, for example, reports its failure as
    // enumInstance().
    struct {
        char const* operation;
        std::function<void()> call;
        std::string entry;
        char const* end = nullptr;      // where it isn't the usual
        char const* failure = nullptr;  // likewise
    } const cases[] = {
        {"enumInstanceNames", [&] { chain.enumInstanceNames(context, path, paths); }, shown},
        {"enumInstances", [&] { chain.enumInstances(context, path, nullptr, instances); }, shown,
         "returned 2 objects from enumInstances()", "enumInstance()"},
        {"getInstance", [&] { chain.getInstance(context, path, nullptr, instances); }, shown},
        {"createInstance", [&] { chain.createInstance(context, path, instance, paths); }, shown},
        {"modifyInstance", [&] { chain.modifyInstance(context, path, instance, properties); }, shown},
        {"deleteInstance", [&] { chain.deleteInstance(context, path); }, shown},
        {"execQuery", [&] { chain.execQuery(context, path, "query", "language", paths); }, shown},
        {"unloadOK", [&] { EXPECT_EQ(chain.unloadOK(context), 2); }, "",
         "returned from unloadOK, neverUnload"},
        {"cleanup", [&] { chain.cleanup(context, true); }, "terminating=1"},
        {"invokeMethod", [&] { chain.invokeMethod(context, path, "Install", args, values); },
         "path=" + shown + ", methodName=\"Install\", Level=50%s%n, URI=http://***@host/a?b=c",
         "returned from invokeMethod()"},
        {"associators", [&] { chain.associators(context, path, "A", "B", "C", "D", nullptr, instances); },
         "path=" + shown + ", assocClass=A, resultClass=B, role=C, resultRole=D"},
        {"associatorNames", [&] { chain.associatorNames(context, path, "A", "B", "C", "D", paths); },
         "path=" + shown + ", assocClass=A, resultClass=B, role=C, resultRole=D"},
        {"references", [&] { chain.references(context, path, "A", "B", nullptr, instances); },
         "path=" + shown + ", resultClass=A, role=B"},
        {"referenceNames", [&] { chain.referenceNames(context, path, "A", "B", paths); },
         "path=" + shown + ", resultClass=A, role=B"},
        {"authorizeFilter", [&] { chain.authorizeFilter(context, nullptr, "A", path, "root"); },
         "classname=\"A\", path=" + shown + ", user=root"},
        {"mustPoll", [&] { chain.mustPoll(context, nullptr, "A", path); }, "classname=\"A\", path=" + shown},
        {"activateFilter", [&] { chain.activateFilter(context, nullptr, "A", path, true); },
         "classname=\"A\", path=" + shown + ", last=1"},
        {"deactivateFilter", [&] { chain.deactivateFilter(context, nullptr, "A", path, false); },
         "classname=\"A\", path=" + shown + ", last=0"},
        {"enableIndications", [&] { chain.enableIndications(context); }, ""},
        {"disableIndications", [&] { chain.disableIndications(context); }, ""},
    };
    // Runs each operation twice, first with success and then with a failure, and compares the
    // lines of both logging links.
    for (auto const& test : cases) {
        SCOPED_TRACE(test.operation);
        std::string const operation = test.operation;
        std::string const entry = operation + "(" + test.entry + ")";
        LastProvider::calls.clear();

        LastProvider::fails = false;
        log.clear();
        // The collectors are never emptied and grow from case to case, so only the difference
        // tells what this call delivered.
        size_t const before = instances.all.size() + paths.all.size();
        test.call();
        size_t const delivered = instances.all.size() + paths.all.size() - before;
        // The usual end depends on the delivery: getInstance gives "returned 2 objects from
        // getInstance()", deleteInstance just "returned from deleteInstance()".
        std::string const end = test.end != nullptr ? test.end
                                : delivered != 0    ? "returned 2 objects from " + operation + "()"
                                                    : "returned from " + operation + "()";
        auto const lines = log.texts();
        // Two links write an entry and an end each, which makes four. There may be more, as
        // delivered values can be logged in between. Without this stop, the accesses below could
        // reach past the end.
        ASSERT_GE(lines.size(), 4U);
        EXPECT_EQ(lines.front(), entry);
        EXPECT_EQ(lines[1], entry);
        EXPECT_EQ(lines.back(), end);

        LastProvider::fails = true;
        log.clear();
        try {
            test.call();
            // Reached only if a link swallowed the failure.
            ADD_FAILURE() << "nothing thrown";
        } catch (CmpiStatus const& status) {
            EXPECT_EQ(status.getMsg(), "Refused");
            std::string const failure =
                (test.failure != nullptr ? test.failure : operation + "()") + " exception: " + status.str();
            // The order is that of the nesting: both links log the entry on the way in and the
            // failure on the way out. Nothing else may appear.
            EXPECT_THAT(log.texts(), ElementsAre(entry, entry, failure, failure));
        }
        // One entry from the good run and one from the failed run: no link drops a call or makes
        // it twice.
        EXPECT_THAT(LastProvider::calls, ElementsAre(operation, operation));
    }
    // Compares addresses and not contents, so the links must hand on the very same list.
    EXPECT_EQ(LastProvider::modified, properties);
    // Hiding concerns the log alone; the provider gets the whole URI.
    EXPECT_EQ(LastProvider::uri, "http://root:p@s#s@host/a?b=c");
}

TEST_F(ProviderChain, StaysOutOfTheWayWhileNobodyReadsItsLines) {
    // Overrides the operation itself and so sees the result object just as the link hands it on.
    // Had the link wrapped it for logging, the cast to Paths would give null.
    struct Direct : LastProvider {
        void enumInstanceNames(CmpiCpp::CmpiContext const&, CmpiObjectPath const&,
                               CmpiCpp::CmpiObjectPathResult& result) override {
            EXPECT_NE(dynamic_cast<Paths*>(&result), nullptr) << "something stands before the result";
            result.deliver(makePath());
        }
    };
    // At this level the lines about calls aren't wanted, so the link has no reason to count or log
    // results.
    Logger::setLevel(Logger::Level::Warn);
    TRV::LoggedProvider chain(nullptr, logger, [](CmpiCpp::CmpiBroker const&, Logger&) {
        return static_cast<CmpiCpp::CmpiProvider*>(new Direct);
    });
    chain.enumInstanceNames(context, makePath(), paths);
    EXPECT_EQ(paths.all.size(), 1U);
    EXPECT_EQ(chain.unloadOK(context), 2);
}

TEST_F(ProviderChain, LogsWhatAMethodDelivers) {
    // Stands before the collector: a delivered value is logged and also passed on to values.
    LoggedMethodResult result(logger, values);
    auto array = CmpiCpp::makeCmpiArray(nullptr, 1, CMPI_uint16);
    array.setElementAt(0, uint16_t{7});
    // The array's own text is taken from CmpiData, so the test depends only on what the logger
    // puts around it.
    std::string const shown = CmpiData(array).str();

    result.deliver(uint32_t{0});
    result.deliver(true);
    result.deliver(CmpiData(array));
    // Must be logged as the number 200 with the type uint8, not as a character.
    result.deliver("A", static_cast<unsigned char>(200));
    result.deliver("B", static_cast<signed char>(-1));
    result.deliver("C", 1.5);
    result.deliver("D", true);
    // A null string must be logged as (null) and not be read.
    result.deliver("E", static_cast<char const*>(nullptr));
    result.deliver("F", std::string("50%s"));
    result.deliver("G", CmpiData("text"));

    EXPECT_THAT(log.texts(),
                ElementsAre("deliver([uint32]0)", "deliver([bool]1)", "deliver([uint16 array]" + shown + ")",
                            "deliver(A=[uint8]200)", "deliver(B=[sint8]-1)", "deliver(C=[real64]1.500000",
                            "deliver(D=[bool]1", "deliver(E=[char*](null))", "deliver(F=[string]50%s)",
                            "deliver(G=[string]text)"));
    // Named and unnamed values count alike: three without a name and seven with one.
    EXPECT_EQ(result.size(), 10);
    ASSERT_EQ(values.all.size(), 10U);
    // Index 3 is the first value with a name, after the three without.
    EXPECT_EQ(values.all[3].first, "A");
    EXPECT_EQ(values.all[3].second, CmpiData(uint8_t{200}));
}

TEST_F(ProviderChain, TimesCallsWhateverTheirEnd) {
    {
        // Lives in a block of its own, because its destructor writes the last of the lines that
        // are checked after it.
        TRV::PerfmonDecorator timed(nullptr, logger, makeLast);
        timed.getInstance(context, makePath(), nullptr, instances);
        LastProvider::fails = true;
        // The time must be logged although the call ends with an exception.
        EXPECT_THROW(timed.associators(context, makePath(), "", "", "", "", nullptr, instances), CmpiStatus);
    }
    // The patterns also demand that each step takes less than one second.
    EXPECT_THAT(log.texts(), ElementsAre(MatchesRegex("constructor completed in 0\\.[0-9][0-9]s"),
                                         MatchesRegex("getInstance completed in 0\\.[0-9][0-9]s"),
                                         MatchesRegex("associators completed in 0\\.[0-9][0-9]s"),
                                         MatchesRegex("destructor completed in 0\\.[0-9][0-9]s")));
    EXPECT_EQ(log.lines()[0].source, "TRVTest:perfmon");
}

class Autostart : public ProviderChain {
  protected:
    TRV::Plugin const plugin = {.provider = "TRVTest", .autostart = "TRV_AutoStartTest", .create = makeLast};

    // Takes the factory without running it: building waits for the first call that the autostart
    // instance can't answer.
    std::unique_ptr<TRV::AutostartDecorator> make(TRV::ProviderFactory factory) {
        return std::make_unique<TRV::AutostartDecorator>(
            nullptr, logger, std::make_unique<TRV::AutostartInstance>(logger, plugin), factory);
    }
};

TEST_F(Autostart, AnswersForItsInstanceAndForwardsTheRest) {
    auto const chain = make(makeLast);
    CmpiObjectPath path = makePath("TRV_AutoStartTest");
    chain->enumInstanceNames(context, path, paths);
    ASSERT_EQ(paths.all.size(), 1U);
    // The path given above had no host set by the test; the answer carries the name of this
    // machine.
    EXPECT_EQ(paths.all[0].getHost(), TRV::TRVUtil::getHostName());

    // A client may know the machine by another name, so the host must not count when the instance
    // is looked up.
    path.setHost("the-name-that-clients-use");
    path.addKey("ProviderName", "TRVTest");
    chain->getInstance(context, path, nullptr, instances);
    EXPECT_EQ(instances.all.size(), 1U);

    // Neither call is worth starting a provider for: the link answers by itself, with 1 for
    // unloadOK, and nothing has been built.
    chain->cleanup(context, true);
    EXPECT_EQ(chain->unloadOK(context), 1);
    EXPECT_EQ(LastProvider::built, 0);

    // With another key the path no longer means the link's own instance. The call is forwarded and
    // builds the provider, whose two answers raise the count from 1 to 3.
    path.addKey("ProviderName", "TRVOther");
    chain->getInstance(context, path, nullptr, instances);
    EXPECT_EQ(instances.all.size(), 3U);
    EXPECT_EQ(LastProvider::built, 1);

    // Asks for the whole class, so the key doesn't matter. The link delivers its one instance, 3
    // becomes 4, and the provider isn't asked.
    chain->enumInstances(context, path, nullptr, instances);
    EXPECT_EQ(instances.all.size(), 4U);
    // Now that a provider exists, its answer counts, and the cleanup below reaches it as well.
    EXPECT_EQ(chain->unloadOK(context), 2);
    chain->cleanup(context, true);
    // The calls answered by the link are absent, among them the earlier unloadOK and cleanup.
    EXPECT_THAT(LastProvider::calls, ElementsAre("getInstance", "unloadOK", "cleanup"));
}

TEST_F(Autostart, TriesAgainWhenThereIsNoProvider) {
    auto const chain = make(makeNone);
    // The failure isn't remembered: the second call runs the factory again, so the count of
    // attempts goes from 1 to 2, and the error is logged anew.
    for (int attempt = 1; attempt <= 2; ++attempt) {
        log.clear();
        try {
            chain->enableIndications(context);
            ADD_FAILURE() << "nothing thrown";
        } catch (CmpiStatus const& status) {
            EXPECT_EQ(status.getRC(), CMPI_RC_ERROR_SYSTEM);
            EXPECT_EQ(status.getMsg(), "Unable to start provider");
        }
        EXPECT_THAT(log.texts(Logger::Level::Error), ElementsAre("Unable to start provider"));
        EXPECT_EQ(LastProvider::built, attempt);
    }
    // The logging link builds what is behind it at once, so here the constructor itself fails.
    EXPECT_THROW(TRV::LoggedProvider(nullptr, logger, makeNone), CmpiStatus);
}

}  // namespace
