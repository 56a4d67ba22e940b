#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <atomic>
#include <nlohmann/json.hpp>
#include <thread>

#include "CmpiCpp/CmpiDateTime.h"
#include "CmpiCpp/CmpiMBService.h"
#include "Logger/LogCapture.h"
#include "Machine/Machine.h"
#include "ObjectManager/ObjectManager.h"

namespace {

using namespace CmpiCpp;
using sim::ObjectManager;
using testing::ElementsAre;

constexpr auto nameSpace = "root/qzt";

template <typename Call>
int failureOf(Call&& call) {
    try {
        call();
        return 0;
    } catch (CmpiStatus const& status) {
        return status.getRC();
    }
}

std::vector<std::string> classNames(std::vector<CmpiInstance> const& instances) {
    std::vector<std::string> names;
    for (auto const& instance : instances) {
        names.push_back(instance.getClassName().str());
    }
    return names;
}

class Plugins : public testing::Test {
  protected:
    CmpiObjectPath classPath(char const* className) const {
        return makeCmpiObjectPath(manager.broker(), nameSpace, className);
    }
    /// Lets the plug-ins throw the ball; the first request finds one of them not ready.
    sim::MethodAnswer pass(uint32_t times) {
        auto in = makeCmpiArgs(manager.broker());
        in.addArg("Times", times);
        return manager.invokeMethod(classPath("TRV_NorthFan"), "Pass", in);
    }
    void getReady() {
        for (int i = 0; i < 2; ++i) {
            failureOf([&] { pass(1); });
        }
    }

    LogCapture log;
    ObjectManager manager{TEST_PLUGINS};
};

TEST_F(Plugins, EnumerationReachesEverySubclassOfTheNamespaceUnderItsOwnName) {
    EXPECT_THAT(classNames(manager.enumInstances(nameSpace, "cim_coolingdevice")),
                ElementsAre("TRV_NorthFan", "TRV_SouthFan"));
    EXPECT_TRUE(log.contains("TRV_BrokenFan")) << "a provider that fails is skipped, but not silently";
    EXPECT_EQ(100, failureOf([&] { manager.enumInstances(nameSpace, "TRV_BrokenFan"); }));
    EXPECT_EQ(6, failureOf([&] { manager.enumInstances(nameSpace, "VELK_SouthFan"); }));
    EXPECT_THAT(classNames(manager.enumInstances("root/cimv2", "CIM_Fan")), ElementsAre("VELK_SouthFan"));
}

TEST_F(Plugins, AssociationRequestsGoOnceToEachAssociationProvider) {
    EXPECT_THAT(classNames(manager.associators(classPath("TRV_NorthFan"))),
                ElementsAre("TRV_Neighbour", "TRV_Neighbour"));
}

TEST_F(Plugins, CallsNestAcrossPlugins) {
    getReady();
    auto const answer = pass(7);
    EXPECT_EQ(7u, answer.returnValue.as<uint32_t>());
    EXPECT_EQ("TRVNorth", answer.out.getArg("Catcher").as<std::string>());

    manager.failCalls(ObjectManager::Call::Invoke, 2);
    EXPECT_EQ(2, failureOf([&] { pass(7); }));
    EXPECT_EQ(0u, pass(0).returnValue.as<uint32_t>()) << "a client's own request isn't a call back";
}

TEST_F(Plugins, RequestsRunSideBySide) {
    std::atomic<uint32_t> flown = 0;
    std::vector<std::thread> threads;
    for (int i = 0; i < 8; ++i) {
        threads.emplace_back([&] {
            for (int round = 0; round < 50; ++round) {
                getReady();
                flown += pass(3).returnValue.as<uint32_t>();
                manager.enumInstances(nameSpace, "CIM_ManagedElement");
                manager.associators(classPath("TRV_NorthFan"));
            }
        });
    }
    for (auto& thread : threads) {
        thread.join();
    }
    EXPECT_EQ(8u * 50 * 3, flown);
}

/// Notes what the object manager asks of an indication provider.
class Sender : public CmpiIndicationProvider {
  public:
    void authorizeFilter(CmpiContext const&, CMPISelectExp const*, std::string const& className,
                         CmpiObjectPath const&, std::string const&) override {
        calls.push_back("authorize " + className);
        if (refuses) {
            throw CmpiStatus(2);
        }
    }
    void mustPoll(CmpiContext const&, CMPISelectExp const*, std::string const&,
                  CmpiObjectPath const&) override {
        calls.emplace_back("poll");
    }
    void activateFilter(CmpiContext const&, CMPISelectExp const*, std::string const&, CmpiObjectPath const&,
                        bool first) override {
        calls.emplace_back(first ? "activate first" : "activate");
    }
    void enableIndications(CmpiContext const&) override { calls.emplace_back("enable"); }

    void cleanup(CmpiContext const& context, bool) override {
        calls.emplace_back("cleanup");
        send(context, "TRV_Goodbye");
    }

    void send(CmpiContext const& context, char const* className) const {
        auto const path = makeCmpiObjectPath(broker, nameSpace, className);
        CmpiMBService(broker).deliverIndication(context, nameSpace, makeCmpiInstance(broker, path));
    }

    CMPIBroker const* broker = nullptr;
    bool refuses = false;
    std::vector<std::string> calls;
};

class Subscriptions : public testing::Test {
  protected:
    void SetUp() override {
        for (auto const* const name : {"TRV_Alert", "TRV_OtherAlert"}) {
            manager->addClass(
                {.name = name, .superclass = "CIM_ProcessIndication", .provider = name, .indications = true});
        }
        manager->addClass({.name = "TRV_Goodbye", .superclass = "TRV_Alert"});
        manager->addProvider("TRV_Alert", sender);
        manager->addProvider("TRV_OtherAlert", refusing);
        sender->broker = refusing->broker = manager->broker();
        refusing->refuses = true;
    }

    CmpiInstance instance(char const* className, char const* name) {
        auto path = makeCmpiObjectPath(manager->broker(), "root/interop", className);
        path.addKey("Name", name);
        return makeCmpiInstance(manager->broker(), path);
    }
    CmpiInstance filter(char const* name, char const* query) {
        auto filter = instance("CIM_IndicationFilter", name);
        filter.addProperty("Query", query);
        filter.addProperty("SourceNamespace", nameSpace);
        return filter;
    }
    CmpiInstance subscription(CmpiInstance const& filter) {
        auto path = makeCmpiObjectPath(manager->broker(), "root/interop", "CIM_IndicationSubscription");
        path.addKey("Filter", filter.getPath());
        auto subscription = makeCmpiInstance(manager->broker(), path);
        subscription.addProperty("Filter", filter.getPath());
        return subscription;
    }
    std::vector<bool> delivered() {
        std::vector<bool> subscribed;
        for (auto const& indication : manager->takeIndications()) {
            subscribed.push_back(indication.subscribed);
        }
        return subscribed;
    }

    std::unique_ptr<ObjectManager> manager = std::make_unique<ObjectManager>();
    std::shared_ptr<Sender> sender = std::make_shared<Sender>();
    std::shared_ptr<Sender> refusing = std::make_shared<Sender>();
    CmpiContext const noContext{nullptr};
};

TEST_F(Subscriptions, SwitchIndicationsOn) {
    auto const all = filter("all", "select * from CIM_ProcessIndication");
    sender->send(noContext, "TRV_Alert");
    EXPECT_EQ(6, failureOf([&] { manager->createInstance(subscription(all)); })) << "there is no such filter";
    EXPECT_THAT(delivered(), ElementsAre(false));
    EXPECT_THAT(sender->calls, ElementsAre());

    for (auto const& created : {all, instance("CIM_IndicationHandlerCIMXML", "all"), subscription(all)}) {
        manager->createInstance(created);
        EXPECT_EQ(11, failureOf([&] { manager->createInstance(created); })) << created.getPath().str();
    }
    EXPECT_THAT(sender->calls, ElementsAre("authorize TRV_Alert", "poll", "activate first", "enable"));
    EXPECT_THAT(refusing->calls, ElementsAre("authorize TRV_OtherAlert"));

    sender->send(noContext, "TRV_Alert");
    sender->send(noContext, "TRV_Fan");
    EXPECT_THAT(delivered(), ElementsAre(true, false));
    manager->failCalls(ObjectManager::Call::Deliver, 1);
    EXPECT_EQ(1, failureOf([&] { sender->send(noContext, "TRV_Alert"); }));
}

TEST_F(Subscriptions, LastUntilEveryProviderHasCleanedUp) {
    std::vector<std::string> heard;
    manager->setListener([&](sim::Indication const& indication) {
        heard.push_back(indication.instance.getClassName().str());
    });
    manager->activateSubscription(nameSpace, "SELECT * FROM TRV_Alert WHERE Severity > 3");
    manager.reset();
    EXPECT_EQ("cleanup", sender->calls.back());
    EXPECT_THAT(heard, ElementsAre("TRV_Goodbye"));
    EXPECT_EQ(1, failureOf([&] { sender->send(noContext, "TRV_Alert"); })) << "nobody is there any more";
}

TEST(PreparedContext, ServesOneThreadAfterAnother) {
    ObjectManager const manager;
    auto const* const broker = manager.broker();
    auto* const context = broker->bft->prepareAttachThread(broker, nullptr);
    CMPIValue yes{};
    yes.boolean = 1;
    context->ft->addEntry(context, "trvexecutive", &yes, CMPI_boolean);
    for (int i = 0; i < 2; ++i) {
        std::thread([&] {
            EXPECT_EQ(CMPI_RC_OK, broker->bft->attachThread(broker, context).rc);
            CMPIStatus status{};
            EXPECT_EQ(1, context->ft->getEntry(context, "trvexecutive", &status).value.boolean);
            context->ft->getEntry(context, "CMPIPrincipal", &status);
            EXPECT_NE(CMPI_RC_OK, status.rc);
        }).join();
    }
}

TEST(HostClasses, ComeFromTheMachinesDescription) {
    auto const machine =
        sim::Machine::make({{"cim",
                             {{"VMware_UserAuthorizationService",
                               {{{"Name", "service"}, {"Port", 7}, {"CheckPermissions()", 5}}}},
                              {"VMware_HypervisorSoftwareIdentity", 1}}}});
    ObjectManager manager(TEST_PLUGINS);
    auto const services = manager.enumInstances("root/cimv2", "CIM_Service");
    ASSERT_EQ(1u, services.size());
    EXPECT_EQ(7, services[0].getProperty("Port").as<uint16_t>());
    EXPECT_EQ(2u, manager.getInstance(services[0].getPath()).getPropertyCount());

    auto path =
        makeCmpiObjectPath(manager.broker(), "root/cimv2", "VMware_UserAuthorizationService", "server");
    path.addKey("Name", "service");
    auto const none = makeCmpiArgs(manager.broker());
    EXPECT_EQ(5, manager.invokeMethod(path, "CheckPermissions", none).returnValue.as<uint16_t>());
    EXPECT_EQ(17, failureOf([&] { manager.invokeMethod(path, "Reset", none); }));
    EXPECT_EQ(1,
              failureOf([&] { manager.enumInstances("root/cimv2", "VMware_HypervisorSoftwareIdentity"); }));
    sim::Machine::unload();
}

TEST(HostClasses, KeepTheirOrderAndTheirDateTimes) {
    auto const machine =
        sim::Machine::make({{"cim",
                             {{"VMware_HypervisorSoftwareIdentity",
                               {{{"ElementName", "spare"}},
                                {{"ElementName", "running"},
                                 {"LastStartTime", {{"datetime", "20150312063000.000000+000"}}}}}}}}});
    ObjectManager manager(TEST_PLUGINS);
    auto const enumerate = [&] {
        return manager.enumInstances("root/cimv2", "VMware_HypervisorSoftwareIdentity");
    };
    auto const identities = enumerate();
    ASSERT_EQ(2u, identities.size());
    EXPECT_EQ("spare", identities[0].getProperty("ElementName").str());
    auto const running = manager.getInstance(identities[1].getPath());
    EXPECT_EQ(1426141800, running.getProperty("LastStartTime").as<CmpiDateTime>().getTimeT());

    machine->set("/cim/VMware_HypervisorSoftwareIdentity/1/LastStartTime/datetime", "yesterday");
    EXPECT_EQ(CMPI_RC_ERR_INVALID_PARAMETER, failureOf(enumerate));
    machine->set("/cim/VMware_HypervisorSoftwareIdentity", nlohmann::json::array());
    EXPECT_TRUE(enumerate().empty());
    sim::Machine::unload();
}

TEST(ClassLists, TellWhereTheyAreWrong) {
    struct {
        char const* list;
        char const* fault;
    } const cases[] = {
        {"# no class\n\nTRV_Fan", "bad.classes:3: TRV_Fan has no superclass"},
        {"TRV_Fan - instances", "bad.classes:1: a class isn't served with \"instances\""},
        {"TRV_A -\nTRV_Fan CIM_Fann", "bad.classes:2: CIM_Fann doesn't lead to a known class"},
        {"TRV_Fan -\nroot/cimv2:TRV_Fan -\ntrv_fan -", "bad.classes:3: trv_fan is listed twice"},
        {"TRV_A TRV_B\nTRV_B TRV_A", "bad.classes:1: TRV_B doesn't lead to a known class"},
    };
    auto const machine = sim::Machine::make({});
    auto const* const file = "/etc/cim/bad.classes";
    for (auto const& [list, fault] : cases) {
        machine->writeFile(file, list);
        try {
            ObjectManager().addClasses(file);
            ADD_FAILURE() << list;
        } catch (std::runtime_error const& error) {
            EXPECT_THAT(error.what(), testing::StartsWith(fault));
        }
    }
    sim::Machine::unload();
}

}  // namespace
