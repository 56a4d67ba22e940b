#include <gmock/gmock.h>

#include <stdexcept>

#include "CmpiCpp/CmpiMBService.h"
#include "CmpiCpp/CmpiProvider.h"
#include "CmpiCpp/CmpiStatus.h"
#include "CmpiCpp/Handles.h"

using namespace CmpiCpp;
using testing::ElementsAre;

namespace {

/// Fails, answers and unloads as the request asks.
class Provider : public CmpiInstanceProvider, public CmpiMethodProvider, public CmpiAssociationProvider {
  public:
    void enumInstances(CmpiContext const&, CmpiObjectPath const& path, char const**,
                       CmpiInstanceResult& result) override {
        result.deliver(makeCmpiInstance(nullptr, path));
        auto const& name = path.getClassName();
        if (name == "Status")
            throw CmpiStatus(6, "gone");
        if (name == "Exception")
            throw std::runtime_error("broken");
        if (name == "Foreign")
            throw 5;
    }
    void references(CmpiContext const&, CmpiObjectPath const&, CmpiName const& resultClass,
                    CmpiName const& role, char const**, CmpiInstanceResult&) override {
        if (!resultClass.empty() || !(role == "antecedent"))
            throw CmpiStatus(4);
    }
    void invokeMethod(CmpiContext const&, CmpiObjectPath const&, CmpiName const&, CmpiArgs const& in,
                      CmpiMethodResult& result) override {
        result.deliver("Echo", in.getArg("Text"));
        result.deliver("Count", uint16_t{3});
        result.deliver(makeCmpiArray(nullptr, 2, CMPI_string));
        result.deliver(static_cast<char const*>(nullptr));
    }
    int unloadOK(CmpiContext const&) override { return unload; }
    void cleanup(CmpiContext const&, bool terminating) override { cleanups.push_back(terminating); }

    int unload = 0;
    std::vector<bool> cleanups;
};

/// What came back through a raw result.
using Texts = std::vector<std::string>;
Texts& textsOf(CMPIResult const* result) {
    return *static_cast<Texts*>(result->hdl);
}
constexpr CMPIResultFT resultTable = {
    .returnData = [](CMPIResult const* result, CMPIValue const* value, CMPIType type) -> CMPIStatus {
        return guarded([&] { textsOf(result).push_back(dataOf(value, type).str()); });
    },
    .returnInstance = [](CMPIResult const* result, CMPIInstance const* instance) -> CMPIStatus {
        return guarded([&] { textsOf(result).push_back(objectOf(instance).getClassName().str()); });
    },
    .returnObjectPath = [](CMPIResult const*, CMPIObjectPath const*) -> CMPIStatus {
        return {CMPI_RC_ERR_FAILED, "full"};
    },
};

TEST(ProviderTables, KeepEveryExceptionInside) {
    Provider provider;
    auto* const mi = provider.getInstanceMI();
    struct Case {
        char const* className;
        int rc;
        char const* text;
    } const cases[] = {
        {"Status", 6, "gone"}, {"Exception", 100, "broken"}, {"Foreign", 100, "unknown exception"}};
    for (auto const& c : cases) {
        Texts texts;
        CMPIResult const result{&texts, &resultTable};
        auto const path = makeCmpiObjectPath(nullptr, "root/cimv2", c.className);
        auto const status =
            mi->ft->enumerateInstances(mi, nullptr, &result, handleOf<CMPIObjectPath>(path), nullptr);
        EXPECT_EQ(status.rc, c.rc);
        EXPECT_STREQ(status.msg, c.text);
        EXPECT_THAT(texts, ElementsAre(c.className));
    }
    auto const path = makeCmpiObjectPath(nullptr);
    EXPECT_EQ(mi->ft->deleteInstance(mi, nullptr, nullptr, handleOf<CMPIObjectPath>(path)).rc, 7);
}

TEST(ProviderTables, PassArgumentsAndResults) {
    Provider provider;
    Texts texts;
    CMPIResult const result{&texts, &resultTable};
    auto const path = makeCmpiObjectPath(nullptr);
    auto in = makeCmpiArgs(nullptr);
    auto out = makeCmpiArgs(nullptr);
    in.addArg("Text", "hello");
    auto* const method = provider.getMethodMI();
    EXPECT_EQ(method->ft
                  ->invokeMethod(method, nullptr, &result, handleOf<CMPIObjectPath>(path), "Run", in.toCMPI(),
                                 out.toCMPI())
                  .rc,
              0);
    EXPECT_THAT(texts, ElementsAre("{null, null}", "null"));
    EXPECT_EQ(out.getArg("echo"), CmpiData("hello"));
    EXPECT_EQ(out.getArgAt(1).second, CmpiData(uint16_t{3}));

    auto* const association = provider.getAssociationMI();
    EXPECT_EQ(association->ft
                  ->references(association, nullptr, &result, handleOf<CMPIObjectPath>(path), nullptr,
                               "Antecedent", nullptr)
                  .rc,
              0);
}

TEST(ProviderTables, AskBeforeUnloading) {
    Provider provider;
    auto* const mi = provider.getMethodMI();
    auto const cleanup = [&](int unload, bool terminating) {
        provider.unload = unload;
        return static_cast<int>(mi->ft->cleanup(mi, nullptr, terminating).rc);
    };
    EXPECT_EQ(cleanup(1, false), CMPI_RC_DO_NOT_UNLOAD);
    EXPECT_EQ(cleanup(2, false), CMPI_RC_NEVER_UNLOAD);
    EXPECT_THAT(provider.cleanups, ElementsAre());
    EXPECT_EQ(cleanup(0, false), 0);
    EXPECT_EQ(cleanup(2, true), 0);
    EXPECT_THAT(provider.cleanups, ElementsAre(false, true));
}

/// An object manager that serves the class "Known" only.
class UpCalls : public testing::Test {
  protected:
    static bool known(CMPIObjectPath const* path, CMPIStatus* status) {
        bool const answer = objectOf(path).getClassName() == "Known";
        if (!answer)
            *status = {CMPI_RC_ERR_NOT_FOUND, "no such class"};
        return answer;
    }
    static constexpr CMPIBrokerFT table = {
        .prepareAttachThread = nullptr,
        .attachThread = nullptr,
        .deliverIndication = nullptr,
        .enumerateInstances = [](CMPIBroker const*, CMPIContext const*, CMPIObjectPath const* path,
                                 char const**, CMPIStatus* status) -> CMPIEnumeration* {
            if (!known(path, status))
                return nullptr;
            return give<CMPIEnumeration>(CmpiEnumeration({makeCmpiInstance(nullptr, objectOf(path))}));
        },
        .getInstance = nullptr,
        .createInstance = nullptr,
        .invokeMethod = [](CMPIBroker const*, CMPIContext const*, CMPIObjectPath const* path,
                           char const* method, CMPIArgs const*, CMPIArgs* out,
                           CMPIStatus* status) -> CMPIData {
            if (!known(path, status))
                return giveData(CmpiData::null(CMPI_uint32));
            objectOf(out).addArg("Method", method);
            return giveData(makeCmpiArray(nullptr, 1, CMPI_string));
        },
        .classPathIsA = nullptr,
    };
    CMPIBroker const broker{nullptr, &table};
    CmpiContext const context{nullptr};
    CmpiObjectPath const path = makeCmpiObjectPath(nullptr, "root/cimv2", "Known");
    CmpiObjectPath const unknown = makeCmpiObjectPath(nullptr, "root/cimv2", "Unknown");
};

TEST_F(UpCalls, TakeOverWhatTheyAreGiven) {
    CmpiMBService service(&broker);
    auto instances = service.enumInstances(context, path);
    ASSERT_TRUE(instances.hasNext());
    EXPECT_TRUE(instances.getNext().as<CmpiInstance>().getPath() == path);
    EXPECT_FALSE(instances.hasNext());
    EXPECT_THROW(instances.getNext(), CmpiStatus);

    auto out = makeCmpiArgs(nullptr);
    EXPECT_EQ(service.invokeMethod(context, path, "Run", makeCmpiArgs(nullptr), out).str(), "{null}");
    EXPECT_EQ(out.getArg("Method"), CmpiData("Run"));
}

TEST_F(UpCalls, ThrowTheStatusOfAFailure) {
    auto const rcOf = [&](CMPIBroker const* handle) {
        try {
            CmpiMBService(handle).enumInstances(context, unknown);
            return std::string("none");
        } catch (CmpiStatus const& status) {
            return status.str();
        }
    };
    EXPECT_EQ(rcOf(&broker), "6 (not found): no such class");
    EXPECT_EQ(rcOf(nullptr), "100 (system error): no object manager");
}

}  // namespace
