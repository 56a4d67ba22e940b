#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cstdlib>
#include <cstring>
#include <memory>
#include <vector>

#include "MakerIds.h"
#include "ManagedResourceInterfaces/OrvBmic/orvbmic.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

template <typename Field>
void put(Field& field, uint64_t value) {
    for (uint8_t& byte : field.bytes) {
        byte = static_cast<uint8_t>(value);
        value >>= 8;
    }
}

std::vector<int> drivesOf(bmic_drive_bitmap_t const& bitmap) {
    std::vector<int> drives;
    for (int drive = -1; (drive = bmic_next_disk(&bitmap, drive)) != -1;) {
        drives.push_back(drive);
    }
    return drives;
}

TEST(DriveBitmap, HoldsDrivesUpToItsEnds) {
    bmic_drive_bitmap_t bitmap{};
    EXPECT_THAT(drivesOf(bitmap), IsEmpty());
    for (int const drive : {1023, 0, 127}) {
        bmic_bitmap_set_bit(&bitmap, drive);
    }
    EXPECT_THAT(drivesOf(bitmap), ElementsAre(0, 127, 1023));
    EXPECT_EQ(bitmap.bytes[15], 0x80);
    EXPECT_EQ(bmic_next_disk(&bitmap, 1023), -1);
    EXPECT_FALSE(bmic_disk_in_bitmap(&bitmap, 1024) || bmic_disk_in_bitmap(&bitmap, -1));

    std::unique_ptr<char, decltype(&free)> const text(bmic_drive_bitmap_to_str(&bitmap), free);
    EXPECT_STREQ(text.get(), "    0  127 1023");
    EXPECT_DEATH(bmic_bitmap_set_bit(&bitmap, 1024), "OrvBmic/orvbmic.*bit >= 0 && bit < 1024");
}

/// A status reply of exactly `total` bytes, so that a step outside it is a fault that the sanitizer sees.
class StatusReply : public testing::Test {
  protected:
    std::vector<uint8_t> memory;

    bmic_identify_logical_drive_status_t& make(uint32_t total) {
        memory.assign(total, 0);
        auto& status = *reinterpret_cast<bmic_identify_logical_drive_status_t*>(memory.data());
        put(status.dwTotalStructLength, total);
        return status;
    }
};

TEST_F(StatusReply, ExtendedAreasStayInside) {
    auto& status = make(2000);
    status.failed_drives[0] = status.active_spares[0] = 0x01;
    status.replaced_drives[0] = 3;
    put(status.extended_drives, 1024);

    struct Case {
        uint16_t offset;
        std::vector<int> drives;
    };
    // The byte at 1900 is drive 1 of an area there, the last byte of the reply drive 7 of the last area.
    memory[1900] = 0x02;
    memory[1999] = 0x80;
    Case const cases[] = {{0, {0}}, {1900, {1, 799}}, {1999, {7}}, {2000, {0}}, {65535, {0}}};
    for (Case const& test : cases) {
        SCOPED_TRACE(test.offset);
        put(status.extended_failed, test.offset);
        put(status.extended_active_spares, test.offset);
        bmic_drive_bitmap_t failed{};
        bmic_drive_bitmap_t spares{};
        spares.bytes[127] = 0xFF;
        bmic_get_failed_disk_bitmap(&status, &failed);
        bmic_get_active_spare_disk_bitmap(&status, &spares);
        EXPECT_EQ(drivesOf(failed), test.drives);
        EXPECT_EQ(drivesOf(spares), test.drives);
    }
}

TEST_F(StatusReply, NamesTheDriveThatASpareReplaced) {
    auto& status = make(2000);
    status.active_spares[0] = 0x12;
    status.replaced_drives[1] = 3;
    status.replaced_drives[4] = 5;
    EXPECT_EQ(bmic_replaced_phy_drive(&status, 1), 3);
    EXPECT_EQ(bmic_replaced_phy_drive(&status, 4), 5);
    EXPECT_EQ(bmic_replaced_phy_drive(&status, 2), -1);
    EXPECT_EQ(bmic_replaced_phy_drive(&status, 128), -1);
    EXPECT_EQ(bmic_replaced_phy_drive(&status, -1), -1);
    EXPECT_EQ(bmic_replaced_phy_drive(nullptr, 1), -1);

    put(status.extended_drives, 300);
    put(status.extended_active_spares, 1536);
    put(status.extended_replaced, 1990);
    memset(&memory[1536], 0xFF, 128);
    memory[1999] = 6;
    EXPECT_EQ(bmic_replaced_phy_drive(&status, 9), 6);
    EXPECT_EQ(bmic_replaced_phy_drive(&status, 10), -1) << "behind the reply's end";
}

TEST_F(StatusReply, NamesTheDrivesThatRebuild) {
    auto& status = make(2000);
    bmic_drive_bitmap_t bitmap;
    auto const rebuilding = [&] {
        bmic_get_rebuilding_disk_bitmap(&status, &bitmap);
        return drivesOf(bitmap);
    };
    status.rebuilding_drive = 9;
    EXPECT_THAT(rebuilding(), IsEmpty()) << "the drive isn't recovering";
    status.state = 5;
    EXPECT_THAT(rebuilding(), ElementsAre(9));
    status.rebuilding_drive = 0xFF;
    put(status.wide_rebuilding_drive, 1023);
    EXPECT_THAT(rebuilding(), ElementsAre(1023));
    put(status.wide_rebuilding_drive, 1024);
    EXPECT_THAT(rebuilding(), IsEmpty());

    put(status.wide_rebuilding_drive, 0xFFFF);
    put(status.extended_drives, 0xFFFF);
    EXPECT_THAT(rebuilding(), IsEmpty());
    put(status.extended_rebuild, 1997);
    memory[1997] = memory[1998] = 100;
    EXPECT_THAT(rebuilding(), ElementsAre(2));
}

TEST(PostedWriteStatus, SaysWhetherALogicalDriveIsCached) {
    bmic_posted_write_status_t status{};
    put(status.disabled, 1U << 6);
    EXPECT_EQ(bmic_logical_drive_cache_enabled(&status, -1), -1);
    EXPECT_EQ(bmic_logical_drive_cache_enabled(&status, 5), 1);
    EXPECT_EQ(bmic_logical_drive_cache_enabled(&status, 6), 0);
    EXPECT_EQ(bmic_logical_drive_cache_enabled(&status, 40), -1);
    put(status.extended_disabled, 500);
    status.bytes[505] = 0x01;
    EXPECT_EQ(bmic_logical_drive_cache_enabled(&status, 40), 0);
    EXPECT_EQ(bmic_logical_drive_cache_enabled(&status, 95), 1);
    EXPECT_EQ(bmic_logical_drive_cache_enabled(&status, 96), -1) << "behind the reply's end";
}

TEST(EraseProgress, StaysInsideItsBuffer) {
    auto const progress = std::make_unique<bmic_erase_progress_t>();
    put(progress->physical_drives, 512);
    put(progress->logical_drives, 8690);
    progress->bytes[512 + 6] = 2;
    progress->bytes[8700] = 3;
    EXPECT_EQ(bmic_physical_drive_erase_status(progress.get(), 3), 2);
    EXPECT_EQ(bmic_logical_drive_erase_status(progress.get(), 5), 3);
    EXPECT_EQ(bmic_logical_drive_erase_status(progress.get(), 7), 0);
    EXPECT_EQ(bmic_logical_drive_erase_status(progress.get(), -1), 0);
    put(progress->physical_drives, 0xFFFFFFFE);
    EXPECT_EQ(bmic_physical_drive_erase_status(progress.get(), 1), 0);
}

TEST(MirrorPairs, StayInsideTheReply) {
    std::vector<uint8_t> memory(1000);
    auto& pairs = *reinterpret_cast<bmic_mirror_drive_pairs_t*>(memory.data());
    put(pairs.first_area_length, 8);
    put(pairs.total_length, 900);
    memory[6] = 7;
    memory[898] = 9;
    uint16_t entry = 0;
    auto const get = [&](int index, unsigned length = 1000) {
        return bmic_get_mirror_drive_pair_or_drive_group(memory.data(), length, index, &entry) == 0 ? entry
                                                                                                    : -1;
    };
    EXPECT_EQ(get(3), 7);
    EXPECT_EQ(get(4), -1) << "no second area";
    put(pairs.second_area, 600);
    EXPECT_EQ(get(149), 9);
    EXPECT_EQ(get(150), -1);
    EXPECT_EQ(get(149, 899), -1);
    EXPECT_EQ(get(3, 500), -1);
    EXPECT_EQ(get(-1), -1);
}

TEST(PhysicalDevice, TellsItsTransferSpeed) {
    struct Case {
        uint8_t interface;
        uint8_t linkRate;
        uint8_t flags;
        uint8_t ultraModes;
        uint64_t speed;
    };
    Case const cases[] = {
        {1, 9, 0, 0, 3000000000},
        {4, 10, 0, 0, 6000000000},
        {2, 11, 0, 0, 0},
        {5, 9, 0, 0, 0},
        {0, 9, 0x44, 0, 335544320},
        {0, 0, 0x88, 0, 335544320},
        {0, 0, 0, 0x08, 2684354560},
        {0, 0, 0, 0x02, 1342177280},
    };
    for (Case const& test : cases) {
        auto const drive = std::make_unique<bmic_identify_physical_device_t>();
        drive->interface_type = test.interface;
        drive->link_rate = test.linkRate;
        drive->flags = test.flags;
        drive->ultra_modes = test.ultraModes;
        EXPECT_EQ(bmic_xfer_speed_bits_per_sec(drive.get()), test.speed);
    }
}

TEST(IdentifyController, TellsWhatTheBoardCan) {
    bmic_identify_controller_t controller{};
    EXPECT_EQ(bmic_drive_number_offset(&controller), 128);
    controller.flags = 0x40;
    EXPECT_EQ(bmic_drive_number_offset(&controller), 0);
    EXPECT_TRUE(bmic_supports_phy_disk_hotplug(&controller));
    put(controller.board_id, MAKER_BOARD_ID(subsystemAskedForHotplug));
    controller.hotplug_support = 1;
    EXPECT_FALSE(bmic_supports_phy_disk_hotplug(&controller));
    controller.hotplug_support = 3;
    EXPECT_TRUE(bmic_supports_phy_disk_hotplug(&controller));
}

}  // namespace
