/*
 * Loads plug-ins as shared libraries and checks when they build their providers and what happens
 * when that fails. Requests go through the object manager or, by callEntry(), straight to an
 * exported create function. The tests count log lines to tell how often a provider was built.
 */
#include <dlfcn.h>
#include <gmock/gmock.h>
#include <unistd.h>

#include <algorithm>
#include <thread>

#include "Logger/LogCapture.h"
#include "ObjectManager/ObjectManager.h"
#include "ProviderFramework/provider/Plugin.h"

namespace {

using testing::ElementsAre;

// Compares whole texts, so a longer line that merely contains the text isn't counted.
int countOf(LogCapture const& log, std::string const& text) {
    auto const texts = log.texts();
    return static_cast<int>(std::count(texts.begin(), texts.end(), text));
}

// MI must be the type that the named entry returns, because the cast can't check it. The library
// is left open, so the result stays usable and later calls meet the same loaded plug-in with its
// state.
template <typename MI>
MI* callEntry(char const* plugin, char const* entry, char const* provider) {
    using Entry = MI*(CMPIBroker const*, CMPIContext const*, char const*, CMPIStatus*);
    // RTLD_LOCAL keeps the symbols of one plug-in from being used to resolve those of another.
    void* const library =
        dlopen((std::string(TEST_PLUGINS "/") + plugin + ".so").c_str(), RTLD_NOW | RTLD_LOCAL);
    return reinterpret_cast<Entry*>(dlsym(library, entry))(nullptr, nullptr, provider, nullptr);
}

TEST(Plugin, PolledOneBuildsItsProviderOnceAndOnlyWhenNeeded) {
    LogCapture log;
    sim::ObjectManager manager(TEST_PLUGINS);

    auto const autostart = manager.enumInstances("root/qzt", "TRV_AutoStart");
    ASSERT_EQ(autostart.size(), 1U);
    EXPECT_EQ(autostart[0].getProperty("ProviderName").as<std::string>(), "TRVPolled");
    EXPECT_EQ(autostart[0].getProperty("WorkerMethodNameSpace").as<std::string>(), "root/qzt");
    EXPECT_EQ(autostart[0].getProperty("WorkerPollInterval"), CmpiCpp::CmpiData(uint16_t{30}));
    EXPECT_EQ(autostart[0].getProperty("WorkerPollIntervalStagger"), CmpiCpp::CmpiData(uint16_t{4}));
    EXPECT_EQ(manager.getInstance(autostart[0].getPath()).getPropertyCount(), 4U);
    // Asking for the autostart instance alone must not start the provider.
    EXPECT_EQ(countOf(log, "building"), 0);

    // The first build fails and the request with it. The failure isn't kept, so the next request
    // builds again.
    EXPECT_THROW(manager.enumInstances("root/qzt", "TRV_PolledThing"), CmpiCpp::CmpiStatus);
    EXPECT_EQ(countOf(log, "building"), 1);

    auto const request = [&manager] {
        EXPECT_EQ(manager.enumInstances("root/qzt", "TRV_PolledThing").size(), 1U);
    };
    // Two requests at the same time must share one build, which takes the count from 1 to 2 and
    // not to 3.
    std::thread other(request);
    request();
    other.join();
    EXPECT_EQ(countOf(log, "building"), 2);

    auto const in = CmpiCpp::makeCmpiArgs(nullptr);
    EXPECT_EQ(manager.invokeMethod(autostart[0].getPath(), "PerformWork", in).returnValue.as<uint32_t>(), 0U);

    // All four interfaces lead to the one provider, which here has no indications.
    auto* const indications =
        callEntry<CMPIIndicationMI>("TRVPolled", "_Generic_Create_IndicationMI", "TRVPolled");
    ASSERT_NE(indications, nullptr);
    CMPIStatus const status = indications->ft->enableIndications(indications, nullptr);
    EXPECT_EQ(status.rc, CMPI_RC_ERROR_SYSTEM);
    EXPECT_STREQ(status.msg, "Not an indication provider");
    EXPECT_NE(callEntry<CMPIAssociationMI>("TRVPolled", "_Generic_Create_AssociationMI", "TRVPolled"),
              nullptr);
    // Still one after the calls for other interfaces, which get the existing provider.
    EXPECT_EQ(countOf(log, "provider cxtor()"), 1);
    EXPECT_EQ(countOf(log, "building"), 2);

    // To another plug-in that provider is unknown, although both are loaded.
    log.clear();
    EXPECT_EQ(callEntry<CMPIMethodMI>("TRVUnpolled", "_Generic_Create_MethodMI", "TRVPolled"), nullptr);
    EXPECT_THAT(log.lines(), testing::IsEmpty());
}

TEST(Plugin, UnpolledOneIsBuiltAtOnceAndAgainAfterAFailure) {
    auto const create = [](char const* provider) {
        return callEntry<CMPIMethodMI>("TRVUnpolled", "_Generic_Create_MethodMI", provider);
    };
    LogCapture log;
    // A missing name gives null without an error line: the only one expected below comes from the
    // next call.
    EXPECT_EQ(create(nullptr), nullptr);
    // The exception from the constructor ends up in the log, and the caller sees just a null
    // pointer.
    EXPECT_EQ(create("TRVUnpolled"), nullptr);
    EXPECT_THAT(
        log.texts(Logger::Level::Error),
        ElementsAre("_Generic_Create_MethodMI: TRVUnpolled constructor threw std::exception: no hardware "
                    "yet"));
    log.clear();
    EXPECT_NE(create("TRVUnpolled"), nullptr);
    // The second call finds the provider that the first one built, hence a single constructor
    // line.
    EXPECT_NE(create("TRVUnpolled"), nullptr);
    EXPECT_EQ(countOf(log, "provider cxtor()"), 1);
    EXPECT_EQ(log.lines()[0].source, "TRVUnpolled:" + std::to_string(getpid()));
}

}  // namespace
