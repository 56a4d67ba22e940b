#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "Logger/LogCapture.h"
#include "ProviderFramework/model/ManagedInstance.h"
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

std::vector<std::string> describe(CmpiInstance const& instance) {
    std::vector<std::string> lines;
    for (uint32_t i = 0; i < instance.getPropertyCount(); ++i) {
        auto const [name, value] = instance.getPropertyAt(i);
        lines.push_back(CmpiCpp::CmpiData::typeToString(value.getType()) + " " + name.str() + " = " +
                        value.str());
    }
    return lines;
}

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
class TRV_FanSpeed : public Association<"TRV_FanSpeed", "Element", "Fan", CxtorFirst, Uint16<"Unit", 19>> {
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

TEST(ManagedInstance, LogsUnderItsClass) {
    LogCapture log;
    {
        TRV_Supply supply(Logger("TRVFan"));
        TRV_FanSpeed association(Logger("TRVFan"), CmpiCpp::makeCmpiObjectPath(nullptr),
                                 TRVUtil::getComputerSystemPath);
    }
    using Line = LogCapture::Line;
    EXPECT_THAT(log.lines(), ElementsAre(Line{Logger::Level::Info, "TRVFan:TRV_Supply", "cxtor()"},
                                         Line{Logger::Level::Info, "TRVFan", "cxtor()"},
                                         Line{Logger::Level::Info, "TRVFan:TRV_FanSpeed", "dxtor()"},
                                         Line{Logger::Level::Info, "TRVFan:TRV_Supply", "dxtor()"}));
}

}  // namespace

}  // namespace TRV
