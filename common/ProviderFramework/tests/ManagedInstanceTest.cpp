#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "Logger/LogCapture.h"
#include "Physloc/TRVPhysloc.h"
#include "ProviderFramework/model/ManagedInstance.h"
#include "ProviderFramework/testing/Describe.h"
#include "SampleClasses.h"

namespace TRV {

namespace {

using CmpiCpp::CmpiInstance;
using testing::ElementsAre;

/// An adapter's record: a getter returns 0 when it wrote the value.
struct Record {
    int getModel(std::string& out) const { return out = "X1", 0; }
    int getSerial(std::string&) const { return 1; }
    int getWatts(int& out) { return out = 70000, 0; }
    int getSlots(int&) { return 2; }
};

class TRV_Supply : public ManagedInstance {
  public:
    explicit TRV_Supply(Logger const& logger) : ManagedInstance(logger, "TRV_Supply") {}

  private:
    void keys(KeyWriter& key) override { key.creationClass().text("Tag", "7"); }
    void properties(PropertyWriter& property) override {
        property.keys({"Tag"})
            .text({"Caption", "ElementName"}, "Supply")
            .text("Model", ask(_record, &Record::getModel))
            .text("Serial", ask(_record, &Record::getSerial))
            .text("Maker", unlessEmpty(std::string()))
            .uint16("Watts", ask(_record, &Record::getWatts))
            .uint64("Slots", ask(_record, &Record::getSlots).value_or(4))
            .health({2, "fine", 5, "OK"})
            .uint16s("TypeOfSet", {3, 4})
            .enabledDefaultAndState()
            .version("T.2.10b")
            .lastStateChange(0);
    }

    Record _record;
};

TEST(ManagedInstance, PropertiesHaveTheOrderTheTypesAndTheGapsOfTheirClass) {
    EXPECT_THAT(
        describe(TRV_Supply(Logger()).getInstance()),
        ElementsAre("string Tag = 7", "string Caption = Supply", "string ElementName = Supply",
                    "string Model = X1", "uint16 Watts = 4464", "uint64 Slots = 4", "uint16 HealthState = 5",
                    "string Status = OK", "uint16 OperationalStatus = {2}",
                    "string StatusDescriptions = {fine}", "uint16 TypeOfSet = {3, 4}",
                    "uint16 EnabledDefault = 2", "uint16 EnabledState = 5", "uint16 RequestedState = 12",
                    "string VersionString = T.2.10b", "uint16 MajorVersion = 2", "uint16 MinorVersion = 10",
                    "datetime TimeOfLastStateChange = 00000000000000.000000:000"));
}

/// Says more than its ends: a fixed value, and one of an end's.
class TRV_FanSpeed : public Association<"TRV_FanSpeed", "Element", TRV_Slot, "Fan", TRV_Fan, CxtorFirst,
                                        Uint16<"Unit", 19>> {
  public:
    using Association::Association;

  private:
    void extras(PropertyWriter& property) override {
        Association::extras(property);
        if (auto const fan = end<TRV_Fan>()) {
            property.uint32("Speed", fan->speed);
        }
    }
};

TEST(ManagedInstance, AnAssociationFollowsItsEnds) {
    auto const fan = std::make_shared<TRV_Fan>(Logger(), "1");
    auto slot = std::make_shared<TRV_Slot>(Logger(), "1");
    TRV_FanSpeed association(Logger(), slot, fan);
    fan->name = "2";
    fan->speed = 900;

    EXPECT_EQ("FanSpeed Element=Slot 1 Fan=Fan 2", brief(association.getPath()));
    auto const lines = describe(association.getInstance());
    ASSERT_EQ(4u, lines.size());
    EXPECT_EQ("uint16 Unit = 19", lines[2]);
    EXPECT_EQ("uint32 Speed = 900", lines[3]);

    EXPECT_EQ(fan->getPath(), association.getAssociatedPath(slot->getPath()));
    EXPECT_EQ(slot->getPath(), association.getAssociatedPath(fan->getPath()));
    EXPECT_TRUE(association.getAssociatedPath(TRV_Fan(Logger(), "3").getPath()).empty());
    EXPECT_TRUE(association.refersTo(*fan));
    EXPECT_FALSE(association.refersTo(association));

    slot.reset();
    EXPECT_FALSE(association.isWhole());
    EXPECT_TRUE(association.getAssociatedPath(fan->getPath()).empty());
}

template <typename Class, typename... Ends>
constexpr bool TAKES = std::is_constructible_v<Class, Logger, Ends...>;
using Fan = std::shared_ptr<TRV_Fan>;
using Slot = std::shared_ptr<TRV_Slot>;
static_assert(TAKES<TRV_FanInSlot, Slot, Fan> && !TAKES<TRV_FanInSlot, Fan, Slot>);
static_assert(TAKES<TRV_SystemFan, ComputerSystemEnd, Fan> && !TAKES<TRV_SystemFan, ChassisEnd, Fan> &&
              !TAKES<TRV_SystemFan, CmpiCpp::CmpiObjectPath, Fan>);

TEST(ManagedInstance, AnAssociationMayHaveItsPropertiesInFrontAndABaseAsItsEnd) {
    auto const fan = std::make_shared<TRV_Fan>(Logger(), "1");
    Association<"TRV_Cools", "Card", PCIDeviceEnd, "Cooler", ManagedInstance, ExtrasFirst, Uint16<"Level", 3>>
        association(Logger(), PCIDeviceEnd({1, 2, 16, 0}), fan);
    EXPECT_THAT(
        describe(association.getInstance()),
        ElementsAre("uint16 Level = 3", testing::HasSubstr("Card = "), testing::HasSubstr("Cooler = ")));
    EXPECT_EQ(TRVUtil::getPCIDevicePath(1, 2, 16, 0), association.getAssociatedPath(fan->getPath()));
}

TEST(ManagedInstance, WritesWhatMayBeMissing) {
    auto instance = CmpiCpp::makeCmpiInstance(nullptr, TRV_Supply(Logger()).getPath());
    char const* const none = nullptr;
    using Codes = std::optional<std::vector<uint16_t>>;
    PropertyWriter(instance)
        .text("Name", none)
        .uint16s("Absent", Codes())
        .uint16s("Codes", Codes({1, 2}))
        .texts("Empty", {})
        .interval("Timeout", 61'000'000)
        .healthState(10, {3}, {"worn"});
    EXPECT_THAT(describe(instance),
                ElementsAre("string Name = ", "uint16 Codes = {1, 2}", "string Empty = {}",
                            "datetime Timeout = 00000000000101.000000:000", "uint16 HealthState = 10",
                            "uint16 OperationalStatus = {3}", "string StatusDescriptions = {worn}"));
}

TEST(ManagedInstance, LogsUnderItsClass) {
    LogCapture log;
    {
        TRV_Supply supply(Logger("TRVFan"));
        TRV_FanSpeed association(Logger("TRVFan"), std::shared_ptr<TRV_Slot>(), std::shared_ptr<TRV_Fan>());
    }
    using Line = LogCapture::Line;
    EXPECT_THAT(log.lines(), ElementsAre(Line{Logger::Level::Info, "TRVFan:TRV_Supply", "cxtor()"},
                                         Line{Logger::Level::Info, "TRVFan", "cxtor()"},
                                         Line{Logger::Level::Info, "TRVFan:TRV_FanSpeed", "dxtor()"},
                                         Line{Logger::Level::Info, "TRVFan:TRV_Supply", "dxtor()"}));
}

}  // namespace

}  // namespace TRV
