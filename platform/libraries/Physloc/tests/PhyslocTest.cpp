#include <gmock/gmock.h>

#include <cstring>
#include <nlohmann/json.hpp>
#include <set>

#include "Machine/Machine.h"
#include "Physloc/TRVPhysloc.h"

using testing::ElementsAre;
using TRV::TRVPhysloc;

namespace {

constexpr uint8_t FF = 0xFF;

std::string position(physloc_t const& location) {
    char text[25];
    memset(text, '#', sizeof text);
    BMC_physloc_to_str(&location, text);
    EXPECT_EQ(text[24], '#');
    return text;
}

TEST(Physloc, NamesWhatAnAdministratorLooksFor) {
    struct {
        physloc_t location;
        char const* text;
        char const* position;
    } const cases[] = {
        {BMC_physloc_NULL, "Unknown", "Unknown"},
        {{{0x75, FF, 3, FF, FF, FF, FF, FF}}, "Slot 3", "Slot 3"},
        {{{0x11, FF, 1, FF, FF, FF, FF, FF}}, "CPU Socket 1", "CPU Socket 1"},
        {{{0x20, FF, 1, FF, FF, FF, FF, FF}}, "Cache of CPU 1", "Cache of CPU 1"},
        {{{0x79, FF, 5, 2, FF, FF, FF, FF}}, "DIMM Socket 5, Board 2", "DIMM Socket 5, Board 2"},
        {{{0x74, 3, 2, 5, FF, FF, FF, FF}}, "DIMM 35, Board 5", "74.03.02.05.FF.FF.FF.FF"},
        {{{0x7A, FF, FF, 2, 4, FF, FF, FF}}, "Board Slot 2, Blade 4", "Board Slot 2, Blade 4"},
        {{{0x78, 2, 0, FF, FF, FF, FF, FF}}, "Embedded Device 2", "Embedded Device 2"},
        {{{0x05, FF, 3, FF, FF, FF, FF, FF}}, "Slot 3", "05.FF.03.FF.FF.FF.FF.FF"},
        {{{0x0F, 1, 2, 3, 4, 5, 6, 7}}, "Unknown", "0F.01.02.03.04.05.06.07"},
    };
    for (auto const& c : cases) {
        EXPECT_EQ(TRVPhysloc::physlocToHWLocation(c.location), c.text);
        EXPECT_EQ(position(c.location), c.position);
    }
}

TEST(Physloc, TellsAllLocationsApart) {
    std::set<std::string> positions;
    std::set<std::string> ids;
    size_t locations = 0;
    for (int first = 0; first < 256; first++) {
        for (int byte = 1; byte < 8; byte++) {
            for (uint8_t const value : {0, 1, 2, 17, 254}) {
                for (uint8_t const slot : {0, 2, 21, 255}) {
                    physloc_t location = {{static_cast<uint8_t>(first), FF, slot, FF, FF, FF, FF, FF}};
                    if (byte == 2) {
                        continue;
                    }
                    location.byte[byte] = value;
                    locations++;
                    positions.insert(position(location));
                    ids.insert(TRVPhysloc::physlocToUniqueID("A", location, 1));
                }
            }
        }
    }
    EXPECT_EQ(positions.size(), locations);
    EXPECT_EQ(ids.size(), locations);
}

TEST(Physloc, MakesOneWordBehindThePrefix) {
    physloc_t const slot = {{0x79, FF, 5, 2, FF, FF, FF, FF}};
    std::set<std::string> ids;
    for (char const* prefix : {"TRV_Fan", "TRV_FanSlot"}) {
        for (physloc_t const& location : {slot, BMC_physloc_NULL}) {
            for (int const number : {-1, 0, 1, 11}) {
                std::string const id = TRVPhysloc::physlocToUniqueID(prefix, location, number);
                EXPECT_EQ(id.rfind(':'), strlen(prefix));
                EXPECT_EQ(id.find_first_of(" \t"), std::string::npos);
                ids.insert(id);
            }
        }
    }
    EXPECT_EQ(ids.size(), 16U);
}

TEST(Physloc, GivesTextsAndCodesThatBelongTogether) {
    std::vector<std::string> texts = {"old"};
    std::vector<uint16_t> codes;
    EXPECT_EQ(
        TRVPhysloc::createLocationInfoVectors(physloc_t{{0x75, FF, 3, FF, 1, FF, FF, FF}}, &texts, &codes),
        0);
    EXPECT_THAT(texts, ElementsAre("3", "1"));
    EXPECT_THAT(codes, ElementsAre(3, 5));
    EXPECT_EQ(TRVPhysloc::createLocationInfoVectors(BMC_physloc_NULL, &texts, &codes), 0);
    EXPECT_THAT(texts, ElementsAre("Unknown"));
    EXPECT_EQ(codes.size(), 1U);
    EXPECT_EQ(TRVPhysloc::createLocationInfoVectors("Slot 3", &texts, &codes), 0);
    EXPECT_THAT(texts, ElementsAre("Slot 3"));
    EXPECT_EQ(codes.size(), 1U);
    EXPECT_NE(TRVPhysloc::createLocationInfoVectors("", nullptr, &codes), 0);
}

TEST(Physloc, FindsPciFunctionsInTheMachine) {
    auto const machine = sim::Machine::make(R"({"pci": [
        {"bus": 5, "slot": 3},
        {"domain": 1, "bus": 5, "device": 2, "function": 1, "slot": 0},
        {"bus": 6, "physloc": [117, 1, 4]}]})"_json);
    EXPECT_EQ(TRVPhysloc::physlocToHWLocation(TRVPhysloc::getPhyslocFromPCITuple({0, 5, 0, 0})), "Slot 3");
    EXPECT_EQ(TRVPhysloc::getPhyslocFromPCITuple({1, 5, 2, 1}).byte[2], 0);
    EXPECT_EQ(TRVPhysloc::getPhyslocFromPCITuple({0, 6, 0, 0}).byte[1], 1);
    physloc_t const missing = TRVPhysloc::getPhyslocFromPCITuple({0, 5, 0, 1});
    EXPECT_EQ(memcmp(&missing, &BMC_physloc_NULL, sizeof missing), 0);
    sim::Machine::unload();
}

}  // namespace
