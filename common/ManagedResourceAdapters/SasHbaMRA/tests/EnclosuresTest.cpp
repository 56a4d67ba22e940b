#include "SampleAdapter.h"

using testing::ElementsAre;

using Enclosures = SampleAdapter;

TEST_F(Enclosures, OfTheSample) {
    ASSERT_EQ(countOf(hba->boxList), 1);
    EXPECT_STREQ(box().vendorId, "Orvane");
    EXPECT_STREQ(box().productId, "Disk Shelf 4");
    EXPECT_STREQ(box().firmwareRevision, "2.08");
    EXPECT_STREQ(box().serialNumber, "SHELF0214");
    EXPECT_STREQ(box().locationText, "Port 1I Box 1");
    EXPECT_STREQ(box().sasAddressText, "5007ED9000E0003E");
    EXPECT_EQ(numbers(box().boxNumber, box().driveBays, box().condition, box().presence, box().kind,
                      box().placementCode, box().slotStatus[2], box().slotStatus[3]),
              numbers(1, 4, 2, 2, 2, 1, 1, 5));
    ASSERT_EQ(countOf(hba->expanderList), 1);
    SasExpanderRecord const& expander = *hba->expanderList;
    EXPECT_EQ(
        numbers(expander.expanderNumber, expander.phyIdentifier, expander.linkRate, expander.numberOfPhys),
        numbers(4, 4, 9, 7));
}

TEST_F(Enclosures, StatusCodes) {
    using Pair = std::pair<int, int>;
    struct {
        std::vector<int> codes;
        /// Status and condition.
        Pair power, temperature, fans;
    } const cases[] = {
        {{}, {5, 2}, {5, 2}, {4, 2}},     {{0, 9}, {5, 2}, {5, 2}, {4, 2}}, {{1, 1}, {2, 2}, {2, 2}, {2, 2}},
        {{2}, {4, 4}, {4, 4}, {3, 4}},    {{2, 4}, {4, 4}, {4, 4}, {3, 4}}, {{2, 1}, {3, 3}, {3, 3}, {5, 3}},
        {{3, 1}, {3, 3}, {3, 3}, {5, 3}}, {{5}, {5, 2}, {1, 1}, {3, 4}},    {{5, 1}, {5, 2}, {2, 2}, {5, 3}},
        {{6}, {1, 1}, {1, 1}, {1, 1}},    {{7, 1}, {2, 2}, {2, 2}, {2, 2}}, {{7, 2}, {3, 3}, {3, 3}, {5, 3}},
        {{0x41}, {2, 2}, {2, 2}, {2, 2}},
    };
    for (auto const& each : cases) {
        SCOPED_TRACE(json(each.codes).dump());
        update({{"enclosures/shelf/powerSupplies", each.codes},
                {"enclosures/shelf/temperatures", each.codes},
                {"enclosures/shelf/fans", each.codes}});
        int const worst = std::max({each.power.second, each.temperature.second, each.fans.second});
        EXPECT_EQ(
            numbers(box().powerStatus, box().powerCondition, box().temperatureStatus,
                    box().temperatureCondition, box().fanStatus, box().fanCondition, box().condition,
                    overall()),
            numbers(each.power.first, each.power.second, each.temperature.first, each.temperature.second,
                    each.fans.first, each.fans.second, worst, std::max(worst, 2)));
    }
}

TEST_F(Enclosures, KeepTheirStatusesWhileThePageCannotBeRead) {
    update({{"enclosures/shelf/fans", {2}}, {"enclosures/shelf/temperatures", {3}}});
    update({{"answers/sesStatus/status", 2}, {"drives/archive/bay", 4}});
    EXPECT_EQ(numbers(box().fanStatus, box().temperatureStatus, box().powerStatus, box().condition),
              numbers(3, 3, 2, 4));
    EXPECT_STREQ(drive(archive).locationText, "Port 1I Box 1 Bay 4");
}

TEST_F(Enclosures, TellOfDrivesThatNoPhyShows) {
    for (bool const indexes : {true, false}) {
        start({{"enclosures/shelf/elementIndexes", indexes}, {"drives/flash/phy", 40}});
        EXPECT_THAT(statuses(), ElementsAre(2, 2, 2, 2, 2));
        EXPECT_STREQ(drive(flash).locationText, "Port 1I Box 1 Bay 2");
    }
}

TEST_F(Enclosures, BehindASecondExpander) {
    update({{"expanders/next", {{"expander", "shelf"}, {"phy", 5}, {"sasAddress", "70"}, {"phys", 12}}},
            {"enclosures/next", {{"expander", "next"}, {"phy", 10}, {"sasAddress", "71"}, {"model", "Bare"}}},
            {"enclosures/next/answers/inquiry/status", 2}});
    ASSERT_EQ(countOf(hba->boxList), 2);
    SasBoxRecord const& bare = *box().next;
    EXPECT_STREQ(bare.locationText, "Port 1I Box 2");
    EXPECT_STREQ(bare.productId, "Bare            ");
    EXPECT_EQ(numbers(bare.driveBays, bare.condition, bare.fanStatus, bare.powerStatus, bare.tableIndex),
              numbers(8, 1, 4, 5, 1));
}

TEST_F(Enclosures, GoAtOnceAndReturnUnderANewNumber) {
    update({{"expanders/shelf/pulled", true}});
    EXPECT_EQ(countOf(hba->boxList), 0);
    EXPECT_THAT(statuses(), ElementsAre(2, 2, 2, 6, 6));
    update({{"expanders/shelf/pulled", false}});
    EXPECT_EQ(numbers(box().boxNumber, drive(archive).boxId, overall()), numbers(2, 0x10000002, 2));
    EXPECT_STREQ(box().locationText, "Port 1I Box 1");

    // Once the counter has run round, the numbers in use are left out.
    hba->boxCounter = 257;
    update({{"enclosures/other", {{"expander", "shelf"}, {"phy", 5}, {"sasAddress", "71"}}}});
    EXPECT_EQ(numbers(box().boxNumber, box().next->boxNumber), numbers(2, 3));
}

TEST_F(Enclosures, NoUpdateGivesTheNumberOfWhatItFreesToAnother) {
    SasLogDrvRecord const* const known = &volume();
    hba->boxCounter = 256;
    update({{"drives/archive/pulled", true}});
    update({{"enclosures/shelf/sasAddress", "71"},
            {"drives/archive/pulled", false},
            {"drives/archive/sasAddress", "53"},
            {"raidSets/0", {{"raid", "0"}, {"members", {"flash"}}}}});
    EXPECT_EQ(numbers(countOf(hba->boxList), box().boxNumber), numbers(1, 2));
    EXPECT_FALSE(FindPhyDrv(hba->phyDrvList, archive));
    EXPECT_STREQ(drive(added).locationText, "Port 1I Box 2 Bay 1");
    EXPECT_EQ(&volume(), known);
}

TEST_F(Enclosures, StorageArrays) {
    auto const state = [&] { return numbers(box().presence, box().condition, box().changed); };
    start({{"enclosures/shelf/model", "TBM-SA240 G2"},
           {"enclosures/shelf/firstId", "left"},
           {"enclosures/shelf/secondId", std::string(40, 'r')}});
    EXPECT_EQ(state(), numbers(3, 2, 0));
    EXPECT_EQ(
        numbers(box().kind, box().driveBays, box().fanStatus, box().temperatureStatus, box().powerStatus),
        numbers(3, 255, 1, 1, 1));
    EXPECT_STREQ(box().serialNumber, "");
    EXPECT_STREQ(box().arrayFirstId, "left");
    EXPECT_EQ(box().arraySecondId, std::string(24, 'r'));
    EXPECT_STREQ(box().arrayHostAddressText, "5007ED9000E0003F");
    EXPECT_STREQ(box().arrayAddressText, "5007ED9000E0003E");

    update({{"enclosures/shelf/pulled", true}});
    EXPECT_EQ(state(), numbers(4, 4, 1));
    update({{"enclosures/shelf/pulled", false}});
    EXPECT_EQ(state(), numbers(3, 2, 1));
    update({{"enclosures/shelf/pulled", true}});
    update();
    EXPECT_EQ(countOf(hba->boxList), 0);
    update({{"enclosures/shelf/pulled", false}});
    EXPECT_EQ(state(), numbers(3, 2, 1));
    update();
    EXPECT_STREQ(box().serialNumber, "");

    // Unlike an ordinary box, it doesn't outlast an unread phy list.
    update({{"answers/phyInfo/errno", EIO}});
    EXPECT_EQ(state(), numbers(4, 4, 1));
    update();
    EXPECT_EQ(countOf(hba->boxList), 0);

    // One that is still booting when it is found.
    start({{"enclosures/shelf/model", "TBM-SA240 G2"}, {"enclosures/shelf/answers/inquiry/status", 2}});
    update({{"enclosures/shelf/answers", nullptr}});
    EXPECT_EQ(numbers(box().kind, box().driveBays, box().powerStatus, box().condition),
              numbers(3, 255, 1, 2));
    EXPECT_STREQ(box().serialNumber, "");
}

TEST_F(Enclosures, OneThatListsItselfInASlot) {
    update({{"answers/sesSlots/bytes", {{"28", {0x50, 0x07, 0xED, 0x90, 0x00, 0xE0, 0x00, 0x3E}}}}});
    EXPECT_EQ(countOf(hba->boxList), 1);
    EXPECT_EQ(overall(), 2);
}

TEST_F(Enclosures, ASlotBeyondTheElementsHasNoStatus) {
    // 300 descriptors without phys, and then the archive's.
    std::vector<uint8_t> page = {10, 0, 0x07, 0xFF, 0, 0, 0, 0};
    for (int slot = 0; slot < 300; slot++) {
        page.insert(page.end(), {6, 2, 0, 0});
    }
    page.insert(page.end(), {6, 30, 1, 0, 0x10, 0,    0,    8,    1, 1,    1, 1,
                             1, 1,  1, 1, 0x50, 0x07, 0xED, 0x90, 0, 0xD0, 0, 0x41});
    update({{"enclosures/shelf/carriers", true}, {"answers/sesSlots/bytes", {{"0", page}}}});
    EXPECT_EQ(numbers(drive(archive).positionIndex, drive(archive).carrierAuthStatus), numbers(301, 1));
}
