#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "CmpiCpp/CmpiStatus.h"
#include "Logger/LogCapture.h"
#include "ObjectManager/ObjectManager.h"
#include "ProviderFramework/model/CmpiManagedInstanceCollection.h"
#include "ProviderFramework/util/Arrays.h"
#include "SampleClasses.h"

namespace TRV {

namespace {

using CmpiCpp::CmpiContext;
using CmpiCpp::CmpiInstance;
using CmpiCpp::CmpiObjectPath;
using CmpiCpp::CmpiStatus;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

/// Notes briefly what a query delivers.
struct Result : CmpiCpp::CmpiInstanceResult, CmpiCpp::CmpiObjectPathResult {
    void deliver(CmpiInstance const& instance) override { objects.push_back(brief(instance.getPath())); }
    void deliver(CmpiObjectPath const& path) override { objects.push_back(brief(path)); }
    std::vector<std::string> objects;
};

/// Serves one class of another plug-in: an instance at any path that is asked for, or none.
struct OtherProvider : CmpiCpp::CmpiInstanceProvider {
    void getInstance(CmpiContext const&, CmpiObjectPath const& path, char const**,
                     CmpiCpp::CmpiInstanceResult& result) override {
        if (fails) {
            throw CmpiStatus(CMPI_RC_ERR_NOT_FOUND);
        }
        result.deliver(CmpiCpp::makeCmpiInstance(nullptr, path));
    }
    bool fails = false;
};

class TRV_SignalPath : public ManagedMultiAssociation {
  public:
    TRV_SignalPath(Logger const& logger, AssociationEnd const& fan, AssociationEnd const& slot,
                   AssociationEnd const& sensor)
        : ManagedMultiAssociation(logger, "TRV_SignalPath",
                                  {{"Source", fan}, {"Connector", slot}, {"Reader", sensor}}) {}
};

/// An association that only keeps the contract, without the common base.
class TRV_Bare : public CmpiManagedInstanceAssociation {
  public:
    TRV_Bare(CmpiObjectPath const& one, CmpiObjectPath const& other) : _one(one), _other(other) {}
    CmpiObjectPath getPath() override {
        auto path = CmpiCpp::makeCmpiObjectPath(nullptr, NAMESPACE, "TRV_Bare", TRVUtil::getHostName());
        path.addKey("One", _one);
        path.addKey("Other", _other);
        return path;
    }
    CmpiInstance getInstance() override { return CmpiCpp::makeCmpiInstance(nullptr, getPath()); }
    CmpiCpp::CmpiName getClassName() override { return "TRV_Bare"; }
    CmpiObjectPath getAssociatedPath(CmpiObjectPath const& oneEnd) override {
        return oneEnd == _one ? _other : oneEnd == _other ? _one : CmpiCpp::makeCmpiObjectPath(nullptr);
    }

  private:
    CmpiObjectPath const _one, _other;
};

/// Two fans in one slot; the computer system that has them is another plug-in's.
class Collection : public testing::Test {
  protected:
    Collection() {
        TRVUtil::setBroker(manager.broker());
        manager.addProvider("Other", other);
        manager.addClass({.name = "CIM_Dependency"});
        manager.addClass({.name = "TRV_FanInSlot", .superclass = "CIM_Dependency"});
        manager.addClass({.name = "CIM_Fan"});
        manager.addClass({.name = "TRV_Fan", .superclass = "CIM_Fan"});
        manager.addClass({.name = "TRV_ComputerSystem", .provider = "Other", .instances = true});
        for (char const* const name :
             {"TRV_Slot", "TRV_Sensor", "TRV_SystemFan", "TRV_SignalPath", "TRV_Bare"}) {
            manager.addClass({.name = name});
        }
    }
    ~Collection() override { TRVUtil::setBroker(nullptr); }

    template <typename Instance, typename... Arguments>
    std::shared_ptr<Instance> add(Arguments&&... arguments) {
        auto const instance = std::make_shared<Instance>(std::forward<Arguments>(arguments)...);
        EXPECT_TRUE(instances.createInstance(instance));
        return instance;
    }

    std::vector<std::string> enumerate(char const* className, char const* nameSpace = NAMESPACE) {
        Result names, whole;
        auto const path = CmpiCpp::makeCmpiObjectPath(nullptr, nameSpace, className);
        instances.enumInstanceNames(names, context, path);
        EXPECT_EQ(static_cast<int>(names.objects.size()),
                  instances.enumInstances(whole, context, path, nullptr));
        EXPECT_EQ(names.objects, whole.objects);
        return names.objects;
    }
    bool get(CmpiObjectPath const& path) {
        Result result;
        return instances.getInstance(result, context, path, nullptr);
    }
    std::vector<std::string> references(CmpiObjectPath const& path, char const* resultClass = "") {
        Result names, whole;
        instances.referenceNames(names, context, path, resultClass, "");
        instances.references(whole, context, path, resultClass, "", nullptr);
        EXPECT_EQ(names.objects, whole.objects);
        return names.objects;
    }
    std::vector<std::string> associators(CmpiObjectPath const& path, char const* assocClass = "",
                                         char const* resultClass = "") {
        Result result;
        int const count =
            instances.associators(result, context, path, assocClass, resultClass, "", "", nullptr);
        EXPECT_EQ(static_cast<int>(result.objects.size()), count);
        return result.objects;
    }
    std::vector<std::string> associatorNames(CmpiObjectPath const& path, char const* resultClass = "") {
        Result result;
        instances.associatorNames(result, context, path, "", resultClass, "", "");
        return result.objects;
    }

    LogCapture log;
    sim::ObjectManager manager;
    std::shared_ptr<OtherProvider> const other = std::make_shared<OtherProvider>();
    CmpiContext const context{nullptr};
    Logger const logger{"TRVTest"};
    CmpiManagedInstanceCollection instances{logger};

    std::shared_ptr<TRV_Fan> const fan = add<TRV_Fan>(logger, "1");
    std::shared_ptr<TRV_Fan> const hidden = add<TRV_Fan>(logger, "2");
    std::shared_ptr<TRV_Slot> const slot = add<TRV_Slot>(logger, "1");
    std::shared_ptr<TRV_FanInSlot> const inSlot = add<TRV_FanInSlot>(logger, slot, fan);
    std::shared_ptr<TRV_FanInSlot> const hiddenInSlot = add<TRV_FanInSlot>(logger, slot, hidden);
    std::shared_ptr<TRV_SystemFan> const system = add<TRV_SystemFan>(logger, ComputerSystemEnd(), fan);
};

TEST_F(Collection, KeepsItsOrderThroughEveryChange) {
    EXPECT_FALSE(instances.createInstance(nullptr));
    add<TRV_Fan>(logger, "3");
    EXPECT_THAT(enumerate("TRV_Fan"), ElementsAre("Fan 1", "Fan 2", "Fan 3"));

    instances.setVisible(*hidden, false);
    EXPECT_FALSE(hiddenInSlot->visible());
    EXPECT_TRUE(inSlot->visible());
    EXPECT_THAT(enumerate("TRV_Fan"), ElementsAre("Fan 1", "Fan 3"));
    EXPECT_EQ(hidden, instances.getManagedInstance(hidden->getPath()));
    EXPECT_FALSE(get(hidden->getPath()));

    auto const size = instances.size();
    instances.cleanup();
    EXPECT_EQ(size - 2, instances.size());
    EXPECT_EQ(nullptr, instances.getManagedInstance(hidden->getPath()));
    EXPECT_EQ(nullptr, instances.getManagedInstance(instances.size()));

    EXPECT_TRUE(instances.deleteInstance(fan->getPath()));
    EXPECT_FALSE(instances.deleteInstance(fan->getPath()));
    EXPECT_THAT(enumerate("TRV_Fan"), ElementsAre("Fan 3"));
    instances.clear();
    EXPECT_EQ(0u, instances.size());
}

TEST_F(Collection, FindsAnInstanceByItsWholePathOnAnyHost) {
    auto path = fan->getPath();
    path.setHost("elsewhere");
    EXPECT_TRUE(get(path));
    path.setClassName("trv_fan");
    EXPECT_TRUE(get(path));
    EXPECT_EQ(nullptr, instances.getManagedInstance(path)) << "only requests may name another host";

    auto const wrong = [&](auto change) {
        auto other = fan->getPath();
        change(other);
        return !get(other);
    };
    EXPECT_TRUE(wrong([](CmpiObjectPath& p) { p.setNameSpace("root/cimv2"); }));
    EXPECT_TRUE(wrong([](CmpiObjectPath& p) { p.setClassName("CIM_Fan"); }));
    EXPECT_TRUE(wrong([](CmpiObjectPath& p) { p.addKey("Name", "9"); }));
    EXPECT_TRUE(wrong([](CmpiObjectPath& p) { p.addKey("Name", 1); }));
    EXPECT_TRUE(wrong([](CmpiObjectPath& p) { p.addKey("Name", toArray(std::vector<std::string>{"1"})); }));
    EXPECT_TRUE(wrong([](CmpiObjectPath& p) { p.addKey("Tag", "1"); }));
    EXPECT_THAT(log.texts(Logger::Level::Warn), testing::Each("instance not found"));

    EXPECT_TRUE(get(inSlot->getPath()));
    auto association = inSlot->getPath();
    association.addKey("Dependent", slot->getPath());
    EXPECT_FALSE(get(association));

    EXPECT_THAT(enumerate("CIM_Fan"), IsEmpty());
    EXPECT_THAT(enumerate("TRV_Fan", "root/cimv2"), IsEmpty());
}

TEST_F(Collection, RefusesFiltersThatItDoesNotHave) {
    Result result;
    char const* none[] = {nullptr};
    auto const path = fan->getPath();
    auto const refusal = [](auto query) {
        try {
            query();
        } catch (CmpiStatus const& status) {
            return std::to_string(status.getRC()) + " " + status.getMsg();
        }
        return std::string("none");
    };
    EXPECT_EQ("7 role filters not supported", refusal([&] {
                  instances.associators(result, context, path, "", "", "Dependent", "Antecedent", none);
              }));
    EXPECT_EQ("7 resultRole filters not supported",
              refusal([&] { instances.associatorNames(result, context, path, "", "", "", "Antecedent"); }));
    EXPECT_EQ("7 property filters not supported",
              refusal([&] { instances.references(result, context, path, "", "", none); }));
    EXPECT_EQ("7 role filters not supported",
              refusal([&] { instances.referenceNames(result, context, path, "", "Dependent"); }));
    EXPECT_THAT(result.objects, IsEmpty());

    EXPECT_TRUE(instances.getInstance(result, context, path, none));
    EXPECT_EQ(2, instances.enumInstances(result, context,
                                         CmpiCpp::makeCmpiObjectPath(nullptr, NAMESPACE, "TRV_Fan"), none));
    EXPECT_THAT(log.texts(Logger::Level::Warn),
                ElementsAre("role filter not supported", "resultRole filter not supported",
                            "property filters not supported!", "role filter not supported",
                            "property filters not supported! No exception.",
                            "property filters not supported! No exception."));
}

TEST_F(Collection, FollowsAssociationsFromEveryEnd) {
    hiddenInSlot->setVisible(false);
    slot->setVisible(false);  // an end is reported all the same
    auto fromAbroad = fan->getPath();
    fromAbroad.setHost("elsewhere");
    EXPECT_THAT(associators(fromAbroad), ElementsAre("Slot 1", testing::StartsWith("ComputerSystem ")));
    EXPECT_THAT(associatorNames(slot->getPath()), ElementsAre("Fan 1"));
    EXPECT_THAT(references(slot->getPath()), ElementsAre("FanInSlot Antecedent=Slot 1 Dependent=Fan 1"));
    EXPECT_THAT(associators(TRVUtil::getComputerSystemPath()), ElementsAre("Fan 1"));
    EXPECT_THAT(associators(TRV_Fan(logger, "3").getPath()), IsEmpty());
    EXPECT_EQ("associators() nothing to deliver", log.texts().end()[-2]);  // then the sample's end

    auto const sensor = add<TRV_Sensor>(logger, "1");
    add<TRV_SignalPath>(logger, fan, slot, sensor);
    EXPECT_THAT(associators(slot->getPath()), ElementsAre("Fan 1", "Fan 1", "Sensor 1"));
    EXPECT_THAT(associatorNames(sensor->getPath()), ElementsAre("Fan 1", "Slot 1"));
    EXPECT_THAT(references(sensor->getPath()),
                ElementsAre("SignalPath Source=Fan 1 Connector=Slot 1 Reader=Sensor 1"));

    auto elsewhere = fan->getPath();
    elsewhere.setNameSpace("root/cimv2");
    EXPECT_THAT(references(elsewhere), IsEmpty());

    add<TRV_Bare>(hidden->getPath(), slot->getPath());
    EXPECT_THAT(associators(hidden->getPath()), ElementsAre("Slot 1"));
}

TEST_F(Collection, FiltersByClassAndSuperclass) {
    EXPECT_THAT(references(fan->getPath(), "CIM_Dependency"),
                ElementsAre("FanInSlot Antecedent=Slot 1 Dependent=Fan 1"));
    EXPECT_THAT(log.texts(), Contains("TRV_SystemFan result class filter failed"));
    EXPECT_THAT(associators(fan->getPath(), "CIM_Dependency"), ElementsAre("Slot 1"));
    EXPECT_THAT(associators(slot->getPath(), "", "CIM_Fan"), ElementsAre("Fan 1", "Fan 2"));
    EXPECT_THAT(associatorNames(fan->getPath(), "CIM_Fan"), IsEmpty());
    EXPECT_THAT(log.texts(), Contains("TRV_Slot result class filter failed"));
    EXPECT_THAT(associators(fan->getPath(), "TRV_SystemFan", "CIM_Fan"), IsEmpty());
    EXPECT_THAT(log.texts(), Contains("TRV_ComputerSystem result class filter failed on upcall instance"));
}

TEST_F(Collection, FetchesOnlyWhatOthersServe) {
    other->fails = true;
    EXPECT_THAT(associators(fan->getPath()), ElementsAre("Slot 1"));
    EXPECT_THAT(log.texts(), Contains(HasSubstr("Performing Upcall")));
    other->fails = false;
    log.clear();

    instances.ownClass(CLASS_COMPUTER_SYSTEM);
    add<TRV_Bare>(fan->getPath(), TRV_Slot(logger, "gone").getPath());
    EXPECT_THAT(associators(fan->getPath()), ElementsAre("Slot 1"));
    EXPECT_THAT(log.texts(Logger::Level::Error), ElementsAre("upcall failed!", "upcall failed!"));
    EXPECT_THAT(log.texts(), testing::Not(Contains(HasSubstr("Performing Upcall"))));
}

TEST_F(Collection, AnAssociationGoesWithItsEnd) {
    auto const size = instances.size();
    auto const second = add<TRV_Slot>(logger, "2");
    auto const path = add<TRV_FanInSlot>(logger, second, fan)->getPath();
    add<TRV_SignalPath>(logger, fan, second, slot);
    ASSERT_EQ(3u, enumerate("TRV_FanInSlot").size());

    EXPECT_TRUE(instances.deleteInstance(second->getPath()));
    EXPECT_EQ(size, instances.size());
    EXPECT_FALSE(get(path));

    add<TRV_FanInSlot>(logger, second, fan);  // to an end that is still held, but gone
    EXPECT_EQ(2u, enumerate("TRV_FanInSlot").size());
    EXPECT_EQ(2u, references(fan->getPath()).size());
    EXPECT_THAT(associators(fan->getPath(), "TRV_FanInSlot"), ElementsAre("Slot 1"));
    EXPECT_EQ(1u, instances.remove({}).size());
}

TEST_F(Collection, RemovesManyAtOnceAndDuringAWalk) {
    EXPECT_THAT(instances.remove({hidden, nullptr, fan}),
                ElementsAre(fan, hidden, inSlot, hiddenInSlot, system));
    EXPECT_EQ(1u, instances.size());

    add<TRV_Slot>(logger, "2");
    auto const third = add<TRV_Slot>(logger, "3");
    add<TRV_Slot>(logger, "4");
    std::string seen;
    instances.each<TRV_Slot>([&](auto const& each) {
        seen += each->name;
        instances.remove({each, third});
    });
    EXPECT_EQ("124", seen);
    EXPECT_EQ(0u, instances.size());
}

TEST_F(Collection, AnExceptionEndsTheQueryAndFreesTheCollection) {
    struct Failing : Result {
        void deliver(CmpiInstance const&) override { throw std::length_error("full"); }
    } failing;
    EXPECT_THROW(instances.getInstance(failing, context, fan->getPath(), nullptr), std::length_error);
    EXPECT_THROW(instances.associators(failing, context, fan->getPath(), "", "", "", "", nullptr),
                 std::length_error);
    EXPECT_THAT(log.texts(Logger::Level::Error),
                ElementsAre("getInstance() exception:", "associators() exception:"));
    EXPECT_TRUE(get(fan->getPath()));
}

}  // namespace

}  // namespace TRV
