/*
 * Follows single drives, tapes and logical drives from one poll to the next while they are pulled,
 * moved, swapped, worn out or rebuilt, or stop answering. The tests alter the simulated machine,
 * poll it and compare the records, so what a record keeps from the poll before matters as much as
 * what was just read. A drive outside any RAID set is shown missing for one update and then freed,
 * whereas a member stays as failed for as long as its set names it. In usage, 2 is a member, 3 a
 * spare and 4 a drive without a set; 1 mostly means unknown.
 */
#include "SampleAdapter.h"

using testing::ElementsAre;

using Drives = SampleAdapter;

TEST_F(Drives, OfTheSample) {
    EXPECT_THAT(statuses(), ElementsAre(2, 2, 2, 2, 2));
    auto const& member = drive(second);
    EXPECT_STREQ(member.modelText, "Orvane  OS146-15K       ");
    EXPECT_STREQ(member.firmwareRevision, "OB04");
    EXPECT_STREQ(member.serialNumber, "S1460E27");
    EXPECT_STREQ(member.sasAddressText, "5007ED9000D00021");
    EXPECT_STREQ(member.hbaSlotText, "Slot 2");
    EXPECT_STREQ(member.locationText, "Port 2I Bay 2");
    EXPECT_STREQ(member.osDeviceName, "");
    // The capacity is in units of 2^20 bytes, rounded down: 286749488 blocks of 512 bytes are
    // 140014.4 of them.
    EXPECT_EQ(numbers(member.capacityMB, member.blockSize, member.numberOfBlocks),
              numbers(140014, 512, 286749488));
    EXPECT_EQ(
        numbers(member.condition, member.usage, member.speedCode, member.placementCode, member.packageCode,
                member.interfaceCode, member.smartStatus, member.smartSupport, member.ssdInfoCode,
                member.ssdWearStatus, member.ssdLifeRemaining, member.carrierAuthStatus, member.lastStatus),
        numbers(2, 2, 4, 2, 2, 2, 2, 3, 2, 1, -1, 1, 0));
    EXPECT_STREQ(drive(spare).locationText, "Port 2I Bay 3");
    EXPECT_EQ(drive(spare).usage, SasDriveUsage::Spare);

    auto const& large = drive(archive);
    EXPECT_STREQ(large.locationText, "Port 1I Box 1 Bay 1");
    EXPECT_STREQ(large.osDeviceName, "/dev/sg2");
    // The block count reads 0 because about 5.86 billion blocks don't fit its 32 bits; the
    // capacity is still right.
    EXPECT_EQ(numbers(large.capacityMB, large.blockSize, large.numberOfBlocks, large.usage, large.speedCode,
                      large.boxId, large.behindExpander, large.carrierAuthStatus),
              numbers(2861588, 512, 0, 4, 2, 0x10000001, 1, 2));

    auto const& ssd = drive(flash);
    EXPECT_STREQ(ssd.locationText, "Port 1I Box 1 Bay 2");
    EXPECT_STREQ(ssd.serialNumber, "F4000B19");
    // Endurance is counted in hundredths of a percent, so 1250 is 12.5 percent. At that pace the
    // remaining life in hours is 5200 * (10000 - 1250) / 1250 = 36400.
    EXPECT_EQ(numbers(ssd.interfaceCode, ssd.speedCode, ssd.smartStatus, ssd.ssdInfoCode, ssd.ssdWearStatus,
                      ssd.ssdPowerOnHours, ssd.ssdEnduranceUsedPercent, ssd.ssdLifeRemaining),
              numbers(3, 5, 1, 3, 2, 5200, 1250, 36400));
}

// A pulled drive is shown missing by one update and freed by the next. If it returns after that,
// it is a new drive with a new number.
TEST_F(Drives, PulledAreMissingAndThenFreed) {
    // Without this the spare would belong to a set, which treats absent drives differently.
    json const onPhy = {{"raidSets/0/spares", json::array()}};
    json const noRaid = {{"raidSets", nullptr}, {"answers/raidInfo/returnCode", 1}};
    struct {
        json before;
        std::string name;
        Drive number;
        // Tells what the drive was like before it went: 6 follows ok, 7 a predicted failure, 9 a
        // failure, 11 worn out and 13 a carrier that wasn't accepted.
        int missing;
    } const cases[] = {
        {onPhy, "spare", spare, 6},
        {json::object(), "archive", archive, 6},
        {noRaid, "archive", archive, 6},
        {{{"drives/archive/predictiveFailure", true}}, "archive", archive, 7},
        {{{"drives/archive/answers/inquiry/bytes", {{"8", {0}}}}}, "archive", archive, 8},
        {{{"drives/archive/answers/longCapacity/status", 2}}, "archive", archive, 9},
        {{{"drives/flash/enduranceUsed", 10000}, {"drives/flash/endOfLife", true}}, "flash", flash, 11},
        {{{"raidSets", nullptr}, {"carrier", 255}}, "first", first, 13},
    };
    for (auto const& each : cases) {
        SCOPED_TRACE(each.before.dump());
        start(each.before);
        update({{"drives/" + each.name + "/pulled", true}});
        EXPECT_EQ(numbers(drive(each.number).status, drive(each.number).condition, overall()),
                  numbers(each.missing, 4, 4));
        update();
        EXPECT_FALSE(FindPhyDrv(hba->phyDrvList, each.number));
        EXPECT_EQ(statuses().size(), 4);
        update({{"drives/" + each.name + "/pulled", false}});
        EXPECT_EQ(statuses().size(), 5);
        EXPECT_TRUE(FindPhyDrv(hba->phyDrvList, added));
    }
}

// A drive is recognized by its SAS address wherever it turns up, on another phy, a wide port, a
// bay of the shelf or a phy of the expander without a bay. Its record moves along and keeps its
// number.
TEST_F(Drives, MovedKeepTheirRecord) {
    struct {
        json to;
        char const* location;
    } const moves[] = {
        {{{"phy", 5}}, "Port 1I Device 5"},
        {{{"phy", 2}}, "Port 2I Device 2"},
        {{{"phy", 6}, {"width", 2}}, "Port 1I Device 6"},
        {{{"expander", "shelf"}, {"phy", 3}, {"enclosure", "shelf"}, {"bay", 4}}, "Port 1I Box 1 Bay 4"},
        {{{"expander", "shelf"}, {"phy", 2}, {"enclosure", "shelf"}, {"bay", 3}}, "Port 1I Box 1 Bay 3"},
        {{{"phy", 7}}, "Port 1I Device 7"},
        {{{"expander", "shelf"}, {"phy", 4}}, "Port 1I Device 4"},
        {{{"expander", "shelf"}, {"phy", 5}}, "Port 1I Device 5"},
    };
    start({{"raidSets/0/spares", json::array()}, {"expanders/shelf/width", 1}});
    for (auto const& move : moves) {
        SCOPED_TRACE(move.to.dump());
        // Replaces the whole description of the drive, so nothing of the previous place is left
        // over and the address is what identifies it.
        json moved = move.to;
        moved["sasAddress"] = "5007ED9000D00031";
        set({{"drives/spare", moved}});
        // The second round would show a drive that is dropped, or reported missing at its old
        // place, one update late.
        for (int again = 0; again < 2; again++) {
            update();
            EXPECT_THAT(statuses(), ElementsAre(2, 2, 2, 2, 2));
            EXPECT_STREQ(drive(spare).locationText, move.location);
            EXPECT_EQ(drive(spare).behindExpander, move.to.contains("expander"));
        }
    }
}

// The drive has left its phy and gives no inquiry data behind the expander. Both places lack it,
// yet there must be one record with status 6, not two, and the next update frees it.
TEST_F(Drives, MissedInTwoPlacesAreStillShownMissingOnce) {
    start({{"raidSets/0/spares", json::array()}});
    update({{"drives/spare/expander", "shelf"}, {"drives/spare/answers/inquiry/status", 2}});
    EXPECT_THAT(statuses(), ElementsAre(2, 2, 6, 2, 2));
    update();
    EXPECT_THAT(statuses(), ElementsAre(2, 2, 2, 2));
}

TEST_F(Drives, AreNotDoubledByAnUnreadSerialNumber) {
    // The first is known at its slot and not at its phy, the spare at only one of its two phys.
    start({{"drives/first/enclosure", "shelf"},
           {"drives/first/bay", 3},
           {"expanders/shelf/width", 1},
           {"drives/spare/phy", 6},
           {"drives/spare/width", 2}});
    // The drives are now known by address and place alone. A second record for one of them would
    // make six statuses.
    update({{"answers/serialNumber/status", 2}});
    EXPECT_THAT(statuses(), ElementsAre(2, 2, 2, 2, 2));
    EXPECT_STREQ(drive(first).locationText, "Port 1I Box 1 Bay 3");
}

// Unlike a swap in the enclosure, a swap on a phy reuses the record under the same number.
// Everything learned about the old drive must therefore be cleared, or the new one would start out
// worn and with 7 reallocations.
TEST_F(Drives, SwappedOnAPhyInheritNothing) {
    json const worn = {{"phy", 2},          {"sasAddress", "51"}, {"serialNumber", "OLD"},
                       {"smart", false},    {"solidState", true}, {"enduranceUsed", 10000},
                       {"powerOnHours", 9}, {"endOfLife", true},  {"reallocations", 7}};
    // 2048 * 100 blocks of 512 bytes make a capacity of 100.
    json const fresh = {
        {"phy", 2},           {"sasAddress", "52"},  {"serialNumber", "NEW"}, {"blocks", 2048 * 100},
        {"solidState", true}, {"enduranceUsed", 10}, {"powerOnHours", 9}};
    // The SATA drive keeps its address of 51 in the swap, so only its serial number tells that it
    // is another one. For SAS the address changes too.
    for (bool const sata : {false, true}) {
        SCOPED_TRACE(sata);
        start({{"raidSets/0/spares", json::array()}, {"drives/spare", worn}, {"drives/spare/sata", sata}});
        // From now on, wear and reallocations are read only once an hour.
        root.pollInterval = 60;
        update();
        update();
        // Makes sure that there is something to inherit: the old drive is worn out and, if it is
        // SAS, has its reallocations on record.
        EXPECT_EQ(numbers(drive(spare).status, drive(spare).usedReallocations), numbers(10, sata ? 0 : 7));
        update({{"drives/spare", fresh},
                {"drives/spare/sata", sata},
                {"drives/spare/sasAddress", sata ? "51" : "52"}});
        auto const& now = drive(spare);
        EXPECT_STREQ(now.serialNumber, "NEW");
        // One hour is 60 polls of 60 seconds. A countdown of 59 shows that the new drive was read
        // at once instead of waiting for the old one's turn.
        EXPECT_EQ(numbers(now.status, now.capacityMB, now.smartStatus, now.usedReallocations, now.endOfLife,
                          now.pollCountdown),
                  numbers(2, 100, sata ? 1 : 2, 0, 0, 59));
    }
}

// When a drive stops answering for its health, a fault already seen has to stay, since silence
// doesn't heal. It stays with that drive only and is dropped once another takes its place.
TEST_F(Drives, ThatRefuseTheirLogsKeepOnlyTheirOwnFaults) {
    json const refused = {{"status", 2}};
    json const answers = {{"exceptionsLog", refused},
                          {"supportedLogs", refused},
                          {"identifyDevice", refused},
                          {"carrierInfo", {{"errno", EIO}}}};
    json const worn = {{"drives/spare/solidState", true},
                       {"drives/spare/enduranceUsed", 10000},
                       {"drives/spare/endOfLife", true}};
    json wornSata = worn;
    wornSata["drives/spare/sata"] = true;
    // Each fault is set from the start, so it is on record before the answers stop.
    struct {
        json fault;
        int status;
        /// What tells of another drive.
        char const* swapped = "drives/spare/sasAddress";
    } const cases[] = {
        {{{"drives/spare/predictiveFailure", true}}, 3},
        {worn, 10},
        {wornSata, 10, "drives/spare/serialNumber"},
        {{{"carrier", 255}}, 12},
        {{{"drives/spare/failed", true}}, 5},
    };
    for (auto const& each : cases) {
        SCOPED_TRACE(each.fault.dump());
        start(each.fault);
        update({{"answers", answers}, {"answers/raidInfo/errno", EIO}});
        EXPECT_EQ(numbers(drive(spare).status), numbers(each.status));
        // Drives without a fault don't keep their good marks: SMART state and wear fall to 1,
        // unknown, and the hours to -1.
        EXPECT_EQ(
            numbers(drive(archive).smartStatus, drive(flash).ssdWearStatus, drive(flash).ssdPowerOnHours),
            numbers(1, 1, -1));
        // The new drive refuses the same requests, so its health is unknown, but its status is 2
        // and not the old fault.
        update({{each.swapped, "52"}});
        EXPECT_EQ(numbers(drive(spare).status, drive(spare).smartStatus, drive(spare).ssdWearStatus),
                  numbers(2, 1, 1));
    }
}

// In a bay the new address makes a new record. For one update there are six drives, with the old
// one shown as 6 before it is freed, and the new one takes over the bay and the device node.
TEST_F(Drives, SwappedInTheEnclosure) {
    update({{"drives/archive/sasAddress", "53"}});
    EXPECT_THAT(statuses(), ElementsAre(2, 2, 2, 6, 2, 2));
    update();
    EXPECT_THAT(statuses(), ElementsAre(2, 2, 2, 2, 2));
    EXPECT_STREQ(drive(added).locationText, "Port 1I Box 1 Bay 1");
    EXPECT_STREQ(drive(added).osDeviceName, "/dev/sg2");
}

TEST_F(Drives, WearLevels) {
    // The remaining hours are hours * (10000 - used) / used, rounded down: 20000 hours at 9600
    // leave 833. Without hours or use there is nothing to divide and the result is -1. The wear
    // turns 3 below 1368 hours, which is 57 days, then 4 from 9500 and 5 from 9800. Only a full
    // 10000 together with the drive's own end of life gives 6 and status 10. Readings of 0xFFFF
    // hours or 0x8000 used count as unknown.
    struct {
        int hours, used;
        bool endOfLife;
        int remaining, wear, status;
    } const levels[] = {
        {20000, 2500, false, 60000, 2, 2}, {1368, 5000, false, 1368, 2, 2}, {1367, 5000, false, 1367, 3, 2},
        {0, 5000, false, -1, 2, 2},        {100, 0, false, -1, 2, 2},       {0, 9499, false, -1, 2, 2},
        {0, 9500, false, -1, 4, 2},        {20000, 9600, false, 833, 4, 2}, {0, 9799, false, -1, 4, 2},
        {0, 9800, false, -1, 5, 2},        {0, 9999, true, -1, 5, 2},       {100, 12000, false, 0, 5, 2},
        {100, 10000, true, 0, 6, 10},      {0xFFFF, 100, true, -1, 1, 2},   {100, 0x8000, true, -1, 1, 2},
        {20000, 2500, false, 60000, 2, 2},
    };
    // One is a member: its RAID set says that it is ok.
    set({{"drives/first/solidState", true}});
    for (auto const& level : levels) {
        SCOPED_TRACE(testing::Message() << level.hours << " hours, " << level.used);
        for (std::string const name : {"drives/first/", "drives/flash/"}) {
            set({{name + "powerOnHours", level.hours},
                 {name + "enduranceUsed", level.used},
                 {name + "endOfLife", level.endOfLife}});
        }
        update();
        // Both must agree: a RAID set that calls its member ok doesn't hide that the member is
        // worn out.
        for (auto const* ssd : {&drive(first), &drive(flash)}) {
            EXPECT_EQ(numbers(ssd->ssdLifeRemaining, ssd->ssdWearStatus, ssd->status),
                      numbers(level.remaining, level.wear, level.status));
        }
        // A worn-out drive still works, so it raises the overall condition only to 3.
        EXPECT_EQ(overall(), level.status == 10 ? 3 : 2);
    }
    // One wrong byte voids the whole log: wear and hours become unknown instead of keeping their
    // last values.
    update({{"answers/workloadLog/bytes", {{"67", {'4'}}}}});
    EXPECT_EQ(numbers(drive(flash).ssdWearStatus, drive(flash).ssdPowerOnHours), numbers(1, -1));
}

TEST_F(Drives, SpeedsAndCapacities) {
    // The speeds lie close to the limits of what is accepted: 7100 is unknown and 7101 is not,
    // 10099 is known and 10100 no longer. The capacities do the same with the 32-bit block count.
    // 0xFFFFFFFF still fits, and one block more gives a count of 0 but a capacity of 2097152. A
    // block size of 0 or above 2^20 leaves no capacity, and the drive counts as failed.
    struct {
        int rpm, speed;
        uint64_t blocks;
        int blockSize;
        uint32_t megabytes, count;
        int status;
    } const cases[] = {
        {7100, 1, 0xFFFFFFFF, 512, 2097151, 0xFFFFFFFF, 2},
        {7101, 2, 0x100000000, 512, 2097152, 0, 2},
        {10099, 3, 2560, 4096, 10, 2560, 2},
        {10100, 1, 2560, 0, 0, 2560, 5},
        {14901, 4, 2560, (1 << 20) + 1, 0, 2560, 5},
    };
    // Each row gets its own address and so appears as another drive, which keeps nothing from the
    // row before.
    uint32_t address = 60;
    set({{"raidSets", nullptr}});
    for (auto const& each : cases) {
        update({{"drives/first",
                 {{"sasAddress", std::to_string(address++)},
                  {"rpm", each.rpm},
                  {"blocks", each.blocks},
                  {"blockSize", each.blockSize}}}});
        auto const& read = drive(first);
        EXPECT_EQ(numbers(read.speedCode, read.capacityMB, read.numberOfBlocks, read.status),
                  numbers(each.speed, each.megabytes, each.count, each.status));
    }
}

TEST_F(Drives, ReallocationsAreReadOnceAnHour) {
    // At 1200 seconds an hour is three polls. The update below reads the count while it is 0, so
    // the next readings fall on the counts 3 and 6.
    root.pollInterval = 1200;
    update();
    std::vector<uint32_t> read;
    for (int count = 1; count <= 6; count++) {
        update({{"drives/first/reallocations", count}});
        // The plus passes on a copy of the value and not a reference to the field in the record.
        read.push_back(+drive(first).usedReallocations);
    }
    EXPECT_THAT(read, ElementsAre(0, 0, 3, 3, 3, 6));
    // An interval longer than an hour must not stop the readings. The updates below use up what is
    // left of the old countdown, and from then on each poll reads.
    root.pollInterval = 7200;
    update();
    update();
    update();
    update({{"drives/first/reallocations", 9}});
    EXPECT_EQ(numbers(drive(first).usedReallocations), numbers(9));
}

TEST_F(Drives, OptionsLeaveThingsUnasked) {
    json const ailing = {{"drives/first/reallocations", 3}, {"drives/first/predictiveFailure", true}};
    // Each bit turns off one question: 1 the reallocations, 2 the SMART state and 4 the tapes.
    // With 2 the predicted failure isn't noticed, so the overall condition stays 2.
    for (uint32_t const options : {0, 1, 2, 4}) {
        start(ailing, options);
        EXPECT_EQ(numbers(drive(first).usedReallocations, drive(first).smartStatus, overall(),
                          countOf(hba->tapeDrvList)),
                  numbers(options == 1 ? 0 : 3, options == 2 ? 0 : 4, options == 2 ? 2 : 3, options != 4));
    }
}

TEST_F(Drives, Carriers) {
    // Of these bytes, number 2 and number 12 reach the record, as 11 and 6.
    json const data = {0, 0, 11, 0, 0, 0, 0, 0, 0, 0, 0, 0, 6};
    auto const carrier = [&](Drive number) {
        return numbers(drive(number).carrierAuthStatus, drive(number).carrierDataA,
                       drive(number).carrierDataB, drive(number).status);
    };
    update({{"carrier", 1},
            {"carrierData", data},
            {"enclosures/shelf/carriers", true},
            {"drives/archive/carrierData", data},
            {"drives/flash/slotStatus", 3}});
    update({{"carrier", 7}});
    EXPECT_EQ(carrier(first), numbers(4, 11, 6, 2));
    EXPECT_EQ(carrier(archive), numbers(4, 11, 6, 2));
    // A carrier that isn't accepted gives the drive status 12, and its data stays 0.
    EXPECT_EQ(carrier(flash), numbers(3, 0, 0, 12));
    // A failure outranks the carrier: the second drive shows 5 although its carrier is refused
    // like that of the first.
    update({{"carrier", 255}, {"drives/second/failed", true}, {"drives/archive/slotStatus", 2}});
    EXPECT_EQ(numbers(drive(first).status, drive(second).status, drive(archive).carrierAuthStatus),
              numbers(12, 5, 1));
    update({{"carrier", 0}});
    EXPECT_EQ(drive(first).carrierAuthStatus, SasCarrierStatus::NoCarrier);
    // Without an answer the carrier is unknown and its data is cleared. No refusal was on record
    // before, so the status stays 2.
    update({{"answers/carrierInfo/errno", EIO}});
    EXPECT_EQ(carrier(first), numbers(1, 0, 0, 2));
}

TEST_F(Drives, LocationsFollowTheModel) {
    struct {
        char const* subsystem;
        int code;
        char const *onFirstPort, *inBox;
        int firstPlacement, secondPlacement, naming;
    } const models[] = {
        {"5a04", 3, "Port 2I Bay 1", "Port 1I Box 1 Bay 1", 2, 2, 2},
        {"5a14", 4, "Port 1I Bay 1", "Port ?? Box 1 Bay 1", 2, 2, 2},
        {"5a15", 5, "Port 2I Bay 1", "Port 1E Box 1 Bay 1", 2, 3, 2},
        {"5a16", 6, "Port 1I Bay 1", "Port ?? Box 1 Bay 1", 2, 2, 2},
        {"5a17", 7, "Port 1E Bay 1", "Port 2E Box 1 Bay 1", 3, 3, 2},
        {"5a18", 8, "Port 2E Bay 1", "Port 1E Box 1 Bay 1", 3, 3, 2},
        {"5a19", 9, "Port 1I Bay 1", "Port 2I Box 1 Bay 1", 2, 2, 2},
        {"5a1a", 10, "Port 2E Bay 1", "Port 1E Box 1 Bay 1", 3, 3, 2},
        {"1234", 2, "Port ?? Bay 1", "Index 1 Box 1 Bay 1", 1, 1, 3},
    };
    for (auto const& model : models) {
        start({{"subsystemId", model.subsystem}});
        EXPECT_STREQ(drive(first).locationText, model.onFirstPort);
        EXPECT_STREQ(drive(archive).locationText, model.inBox);
        EXPECT_EQ(numbers(hba->modelCode, drive(first).placementCode, drive(archive).placementCode,
                          drive(first).packageCode),
                  numbers(model.code, model.firstPlacement, model.secondPlacement, model.naming));
    }
}

// Tapes aren't freed when they go: even after a second update the same record is there as missing,
// and it recovers when the tape returns. That is why the pointer can be kept across these updates.
TEST_F(Drives, Tapes) {
    SasTapeDrvRecord const* tape = hba->tapeDrvList;
    ASSERT_EQ(countOf(tape), 1);
    EXPECT_STREQ(tape->modelText, "Orvane OT800");
    EXPECT_STREQ(tape->firmwareRevision, "OT21");
    EXPECT_STREQ(tape->serialNumber, "T8000G03");
    EXPECT_STREQ(tape->locationText, "Device 4");
    EXPECT_STREQ(tape->sasAddressText, "5007ED9000C00001");
    update({{"tapes/backup/pulled", true}});
    update();
    EXPECT_EQ(numbers(tape->status, tape->condition, tape->present, overall()), numbers(3, 4, 0, 4));
    update({{"tapes/backup/pulled", false}});
    EXPECT_EQ(numbers(tape->status, tape->condition, tape->present, overall()), numbers(2, 2, 1, 2));

    // The vendor page replaces the model text for one of these vendors and is ignored for the
    // other. The list is read anew after each start, because the old pointer belongs to the
    // adapter before it.
    start({{"tapes/backup/vendorPage", {{"vendor", "Tandry"}, {"model", "T 9"}}}});
    EXPECT_STREQ(hba->tapeDrvList->modelText, "Tandry T 9");
    start({{"tapes/backup/vendorPage", {{"vendor", "Another"}, {"model", "T 9"}}}});
    EXPECT_STREQ(hba->tapeDrvList->modelText, "Orvane OT800");
}

// ---- Logical drives

using Volumes = SampleAdapter;

// Walks one volume through its life: a member is lost, the spare takes its place and is rebuilt,
// and then both members fail.
TEST_F(Volumes, AMemberFailsAndIsRebuilt) {
    auto const state = [&] {
        return numbers(volume().status, volume().condition, volume().rebuildDriveIndex,
                       volume().rebuildPercent, overall());
    };
    ASSERT_EQ(countOf(hba->logDrvList), 1);
    EXPECT_EQ(numbers(volume().capacityMB, volume().stripeSize, volume().raidLevelCode),
              numbers(139392, 64, 3));
    EXPECT_STREQ(volume().osDeviceName, "/dev/sg0");
    EXPECT_EQ(numbers(volume().memberCount, volume().memberDrives[0], volume().memberDrives[1]),
              numbers(2, first, second));
    EXPECT_TRUE(volume().spares().contains(spare));
    EXPECT_EQ(state(), numbers(2, 2, -1, 255, 2));

    // Three updates would have freed a drive without a set. As a member it stays listed as failed,
    // and the volume is degraded, not lost.
    update({{"drives/first/pulled", true}});
    update();
    update();
    EXPECT_THAT(statuses(), ElementsAre(5, 2, 2, 2, 2));
    EXPECT_EQ(state(), numbers(3, 3, -1, 255, 3));

    // The set now names the spare as a member in place of the first drive. Both members claim to
    // be rebuilding, but the second was a member before, so the rebuild must be put down to the
    // spare.
    update({{"raidSets/0/members", {"spare", "second"}},
            {"raidSets/0/spares", json::array()},
            {"raidSets/0/progress", 37},
            {"drives/spare/rebuilding", true},
            {"drives/second/rebuilding", true}});
    EXPECT_EQ(state(), numbers(4, 3, spare, 37, 4));
    // Members are kept in order of their numbers, not in the order in which the set lists them.
    EXPECT_EQ(numbers(volume().memberCount, volume().memberDrives[0], volume().memberDrives[1],
                      volume().spareCount),
              numbers(2, second, spare, 0));
    // No set names the first drive any more, so its failure turns into missing, 9. The next update
    // frees it, which leaves four drives.
    EXPECT_EQ(numbers(drive(first).status, drive(first).usage, drive(spare).usage), numbers(9, 4, 2));

    update({{"drives/spare/rebuilding", false}, {"drives/second/rebuilding", false}});
    EXPECT_THAT(statuses(), ElementsAre(2, 2, 2, 2));
    EXPECT_EQ(state(), numbers(2, 2, -1, 255, 2));

    update({{"drives/spare/failed", true}, {"drives/second/failed", true}});
    EXPECT_EQ(state(), numbers(5, 4, -1, 255, 4));
    // The set's own status outranks what its members show: 4 gives 6, and a value without a
    // meaning here gives 1, unknown.
    update({{"raidSets/0/status", 4}});
    EXPECT_EQ(state(), numbers(6, 4, -1, 255, 4));
    update({{"raidSets/0/status", 9}});
    EXPECT_EQ(state(), numbers(1, 1, -1, 255, 2));
}

// The volume still has all its data and members, so the drive's condition of 4 counts only as 3
// for the adapter.
TEST_F(Volumes, AFailedSpareOnlyDegradesTheAdapter) {
    update({{"drives/spare/failed", true}});
    EXPECT_EQ(numbers(drive(spare).condition, volume().condition, overall(), root.worstCondition),
              numbers(4, 2, 3, 3));
}

// The drive still works, so it gets status 3 and not 5, and the volume stays ok.
TEST_F(Volumes, AMemberThatItsSetCallsDegradedPredictsItsFailure) {
    update({{"drives/second/degraded", true}});
    EXPECT_EQ(numbers(drive(second).status, drive(second).condition, volume().condition, overall()),
              numbers(3, 3, 2, 3));
}

// While the sets can't be read, the last known membership has to hold. Otherwise the second update
// would free the pulled drive as one without a set, and its volume would lose its member.
TEST_F(Volumes, ThatCannotBeReadKeepTheirUnseenMembers) {
    update({{"raidSets/1", {{"raid", "0"}, {"members", {"archive"}}}}});
    update({{"answers/raidInfo/errno", EIO}, {"drives/archive/pulled", true}});
    update();
    update({{"answers", nullptr}});
    EXPECT_EQ(numbers(volume(2).memberDrives[0], drive(archive).status), numbers(archive, 5));
}

// This member was never reached, so its record rests on the set alone. When the set can't be read
// either, that is no sign that the drive has gone.
TEST_F(Volumes, ThatCannotBeReadMissNoMemberThatNeverAnswered) {
    start({{"drives/first/answers/inquiry/status", 2}});
    update({{"answers/raidConfig/errno", EIO}});
    update();
    EXPECT_THAT(statuses(), ElementsAre(2, 2, 2, 2, 2));
}

// A set that can't be read and one that no longer exists must be told apart: the first keeps its
// volume and its failed member, the second is freed and its drive is left without a set.
TEST_F(Volumes, OneIsDeletedWhileAnotherCannotBeRead) {
    update({{"raidSets/1", {{"raid", "0"}, {"members", {"archive"}}}}, {"drives/first/failed", true}});
    update({{"raidSets/0/answers/raidConfig/errno", EIO}});
    update({{"raidSets/1", nullptr}});
    EXPECT_EQ(numbers(countOf(hba->logDrvList), volume().status, drive(first).status, drive(archive).usage),
              numbers(1, 3, 5, 4));
    // Its reply would still fail, but the set itself is gone, so the volume mustn't be kept this
    // time.
    update({{"raidSets/0", nullptr}});
    EXPECT_EQ(numbers(countOf(hba->logDrvList), drive(first).usage), numbers(0, 4));
}

TEST_F(Volumes, Levels) {
    // Types 0 and 6 share level 1. The type is altered at byte 32 of the reply, so the volume is
    // the same all the time.
    for (auto const& [type, level] :
         std::map<int, int>{{0, 1}, {1, 2}, {3, 4}, {4, 5}, {5, 6}, {6, 1}, {8, 7}}) {
        update({{"answers/raidConfig/bytes", {{"32", {type}}}}});
        EXPECT_EQ(numbers(volume().raidLevelCode), numbers(level));
    }
}

TEST_F(Volumes, DeletedAreFreed) {
    json const other = {{"raid", "0"}, {"members", {"archive"}}};
    // Set numbers may have gaps. A volume's number is that of its set plus one, so set 253 becomes
    // volume 254.
    update({{"raidSets/1", other}, {"raidSets/253", other}});
    EXPECT_EQ(countOf(hba->logDrvList), 3);
    EXPECT_EQ(numbers(volume(254).memberDrives[0]), numbers(archive));
    update({{"raidSets/253", nullptr}});
    EXPECT_EQ(countOf(hba->logDrvList), 2);
    // Deleting the first set doesn't renumber the others: volume 2 is still found by its number,
    // and the freed member goes back to usage 4.
    update({{"raidSets/0", nullptr}});
    EXPECT_EQ(countOf(hba->logDrvList), 1);
    EXPECT_EQ(numbers(volume(2).status, drive(first).usage), numbers(2, 4));
    update({{"raidSets/1", nullptr}});
    EXPECT_EQ(countOf(hba->logDrvList), 0);
}

// The set names a member that no phy shows, so a record is made from what the set knows: serial
// number and model, but no place, interface or hours. It counts as failed.
TEST_F(Volumes, AMemberThatIsAbsentFromTheStart) {
    start({{"drives/second/pulled", true}});
    // Made after those that were found.
    constexpr uint32_t absent = 6;
    EXPECT_STREQ(drive(absent).locationText, "Unknown (6)");
    EXPECT_STREQ(drive(absent).serialNumber, "S1460E27");
    EXPECT_STREQ(drive(absent).modelText, "OS146-15K");
    EXPECT_EQ(numbers(drive(absent).status, drive(absent).usage, drive(absent).interfaceCode,
                      drive(absent).ssdPowerOnHours),
              numbers(5, 2, 1, -1));
    // The drive that appears is matched to that record, so there are five drives and not six.
    // Place and capacity are filled in under the old number.
    update({{"drives/second/pulled", false}});
    EXPECT_THAT(statuses(), ElementsAre(2, 2, 2, 2, 2));
    EXPECT_STREQ(drive(absent).locationText, "Port 2I Bay 2");
    EXPECT_EQ(numbers(drive(absent).capacityMB), numbers(140014));
}

// The serial number links a SATA drive to its set. If it can't be read for once, the one on record
// must serve, or the drive would lose its usage and be listed twice.
TEST_F(Volumes, ASataMemberIsKnownByItsSerialNumber) {
    update({{"raidSets/1", {{"raid", "0"}, {"members", {"flash"}}}}});
    update({{"drives/flash/answers/serialNumber/status", 2}});
    EXPECT_THAT(statuses(), ElementsAre(2, 2, 2, 2, 2));
    EXPECT_EQ(drive(flash).usage, SasDriveUsage::Member);
}
