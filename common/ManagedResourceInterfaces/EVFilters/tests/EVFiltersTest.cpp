#include <gmock/gmock.h>

#include <nlohmann/json.hpp>
#include <optional>
#include <thread>

#include "Brivo/Connections.h"
#include "Logger/LogCapture.h"
#include "Machine/Machine.h"
#include "ManagedResourceAdapters/SharedBmc.h"
#include "ManagedResourceInterfaces/EVFilters/TRVEVFilters.h"

namespace TRV {

namespace {

using nlohmann::json;
using Flags = std::vector<bool>;

class EVFiltersTest : public testing::Test {
  protected:
    ~EVFiltersTest() override { EXPECT_EQ(brivo::opened, brivo::closed); }

    std::shared_ptr<sim::Machine> const machine =
        sim::Machine::make(R"({"bmc": {"kind": 17, "manufacturerId": 32473, "variables": {}}})"_json);
};

TEST_F(EVFiltersTest, KeepsEachCollectionInItsVariableLowestBitFirst) {
    struct {
        char const* variable;
        int (*get)(Flags*);
        int (*set)(Flags const&);
        size_t flags, flag, byte;
        uint8_t value;
    } const cases[] = {
        {"/bmc/variables/TDHVM2", TRVEVFilters::getPSEVFilter, TRVEVFilters::setPSEVFilter, 16, 9, 1, 0x02},
        {"/bmc/variables/TDHVM3", TRVEVFilters::getMPEVFilter, TRVEVFilters::setMPEVFilter, 8, 0, 0, 0x01},
        {"/bmc/variables/TDHVM4", TRVEVFilters::getEthEVFilter, TRVEVFilters::setEthEVFilter, 256, 255, 31,
         0x80},
    };
    for (auto const& test : cases) {
        SCOPED_TRACE(test.variable);
        Flags read = {false};
        EXPECT_EQ(0, test.get(&read));
        EXPECT_EQ(Flags(test.flags, true), read) << "an absent variable includes all";

        Flags flags(test.flags);
        flags[test.flag] = true;
        std::vector<uint8_t> bytes(test.flags / 8);
        bytes[test.byte] = test.value;
        EXPECT_EQ(0, test.set(flags));
        EXPECT_EQ(json(bytes), machine->get(test.variable));
        EXPECT_EQ(0, test.get(&read));
        EXPECT_EQ(flags, read);

        uint32_t const opened = brivo::opened;
        EXPECT_EQ(4, test.set(Flags(test.flags - 1)));
        EXPECT_EQ(4, test.set(Flags(test.flags + 1)));
        EXPECT_EQ(opened, brivo::opened);
    }
}

TEST_F(EVFiltersTest, IncludesWhatAShortVariableLacks) {
    machine->set("/bmc/variables/TDHVM2", {0xFE});
    Flags expected(16, true);
    expected[0] = false;
    Flags flags;
    EXPECT_EQ(0, TRVEVFilters::getPSEVFilter(&flags));
    EXPECT_EQ(expected, flags);
}

TEST_F(EVFiltersTest, UsesOnlyTheMakersControllers) {
    struct {
        int manufacturer, kind;
        bool usable;
    } const cases[] = {
        {32473, 16, false}, {32473, 17, true}, {32473, 19, true}, {32473, 20, false}, {343, 17, false}};
    for (auto const& test : cases) {
        SCOPED_TRACE(test.kind);
        machine->set("/bmc/manufacturerId", test.manufacturer);
        machine->set("/bmc/kind", test.kind);
        EXPECT_EQ(test.usable ? 0 : 1, TRVEVFilters::init());
        EXPECT_EQ(test.usable, TRVEVFilters::isBMCInit());
        Flags flags = {true};
        EXPECT_EQ(test.usable ? 0 : 2, TRVEVFilters::getMPEVFilter(&flags));
        EXPECT_EQ(test.usable ? 8U : 0U, flags.size());
        EXPECT_EQ(test.usable ? 0 : 2, TRVEVFilters::setMPEVFilter(Flags(8)));
        EXPECT_EQ(test.usable ? 1U : 0U, brivo::opened - brivo::closed);
        EXPECT_EQ(0, TRVEVFilters::close());
    }
}

TEST_F(EVFiltersTest, ReportsAControllerThatFallsSilent) {
    TRVEVFilters::Reference const reference;
    machine->set("/bmc/error", -5);
    Flags flags = {true};
    EXPECT_EQ(3, TRVEVFilters::getMPEVFilter(&flags));
    EXPECT_TRUE(flags.empty());
    EXPECT_EQ(4, TRVEVFilters::setMPEVFilter(Flags(8)));
    EXPECT_TRUE(TRVEVFilters::isBMCInit());
}

TEST_F(EVFiltersTest, AUserWithoutAReferenceLeavesAnothersConnectionOpen) {
    LogCapture const log;
    machine->set("/bmc/error", -5);
    std::optional<TRVEVFilters::Reference> failed(std::in_place, Logger("test"));
    EXPECT_THAT(log.texts(), testing::ElementsAre("Init EV for filter failed with 1"));

    machine->remove("/bmc/error");
    std::optional<TRVEVFilters::Reference> held(std::in_place);
    failed.reset();
    EXPECT_TRUE(TRVEVFilters::isBMCInit());
    held.reset();
    EXPECT_FALSE(TRVEVFilters::isBMCInit());
}

TEST_F(EVFiltersTest, AReferenceToTheSharedConnectionCountsThoughItCouldNotOpenIt) {
    SharedBmc shared(SharedBmc::VARIABLES_AND_LOG);
    machine->set("/bmc/error", -5);
    std::optional<SharedBmc::Reference> failed(std::in_place, shared);
    EXPECT_EQ(-5, failed->result());

    machine->remove("/bmc/error");
    SharedBmc::Reference const held(shared);
    failed.reset();
    EXPECT_NE(nullptr, SharedBmc::Use(shared).get());
}

TEST_F(EVFiltersTest, ServesSeveralThreads) {
    auto const writeAndRead = [](auto get, auto set, size_t count) {
        for (size_t i = 0; i < 100; ++i) {
            Flags flags(count), read;
            flags[i % count] = true;
            EXPECT_EQ(0, set(flags));
            EXPECT_EQ(0, get(&read));
            EXPECT_EQ(flags, read);
        }
    };
    std::jthread const other(writeAndRead, TRVEVFilters::getPSEVFilter, TRVEVFilters::setPSEVFilter, 16);
    writeAndRead(TRVEVFilters::getMPEVFilter, TRVEVFilters::setMPEVFilter, 8);
}

}  // namespace

}  // namespace TRV
