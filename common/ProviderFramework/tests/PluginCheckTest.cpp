/*
 * Checks that the plug-in checker finds nothing in a consistent provider and names the mismatches
 * in a broken one. The same provider is examined twice through the simulated object manager, the
 * second time after instances that don't fit have been added.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "ProviderFramework/provider/ManagedProvider.h"
#include "ProviderFramework/testing/PluginCheck.h"
#include "SampleClasses.h"

namespace TRV {

namespace {

using testing::AllOf;
using testing::ElementsAre;
using testing::EndsWith;
using testing::HasSubstr;
using testing::IsEmpty;

// Contradicts itself: its key Tag is 1 but its property Tag is 2, and its key Name has no
// property.
class TRV_Wrong : public ManagedInstance {
  public:
    explicit TRV_Wrong(Logger const& logger) : ManagedInstance(logger, "TRV_Wrong") {}

  private:
    void keys(KeyWriter& key) override { key.text("Tag", "1").text("Name", "1"); }
    void properties(PropertyWriter& property) override { property.text("Tag", "2"); }
};

struct TestProvider : ManagedProvider {
    explicit TestProvider(CmpiCpp::CmpiBroker const& broker) : ManagedProvider(broker, Logger("TRVTest")) {
        add<TRV_FanInSlot>(add<TRV_Slot>("1"), add<TRV_Fan>("1"));
    }
    using ManagedProvider::add;
};

TEST(PluginCheck, FindsWhatDoesNotFit) {
    sim::ObjectManager manager;
    for (char const* const name : {"TRV_Fan", "TRV_Slot", "TRV_Wrong"}) {
        manager.addClass({.name = name, .provider = "TRVTest", .instances = true});
    }
    manager.addClass(
        {.name = "TRV_FanInSlot", .provider = "TRVTest", .instances = true, .associations = true});
    auto const provider = std::make_shared<TestProvider>(manager.broker());
    manager.addProvider("TRVTest", provider);

    PluginCheck const good(manager, "TRVTest");
    EXPECT_THAT(good.problems(), IsEmpty());
    // The slot, the fan and the link between them.
    EXPECT_EQ(3u, good.instances());

    provider->add<TRV_Wrong>();
    // Has the same path as the fan from the constructor.
    provider->add<TRV_Fan>("1");
    // Isn't added to the provider, so the link below has an end that the provider doesn't know.
    auto const unpublished = std::make_shared<TRV_Fan>(Logger(), "9");
    provider->add<TRV_FanInSlot>(provider->add<TRV_Slot>("2"), unpublished);
    // Exactly four problems in this order; TRV_Wrong accounts for the second and the third.
    EXPECT_THAT(PluginCheck(manager, "TRVTest").problems(),
                ElementsAre(EndsWith("is the path of two instances"),
                            EndsWith("has another value in its property Tag"),
                            AllOf(HasSubstr("TRV_Wrong"), HasSubstr("property Name fails")),
                            AllOf(HasSubstr("TRV_FanInSlot"), HasSubstr("doesn't lead from"))));
}

}  // namespace

}  // namespace TRV
