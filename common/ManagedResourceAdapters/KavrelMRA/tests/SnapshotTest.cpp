/*
 * Lets the adapter read a simulated controller and checks the records, counters and commands that
 * come of it. A test describes the machine as JSON, has a snapshot taken, and looks at what the
 * controller object then hands out. A forced snapshot follows an event and reads afresh; an
 * unforced one sends fewer commands and carries the rest over from the last. The table tests vary
 * one sample in small steps. The tests with failed hardware make single commands fail, or the
 * controller hang, and check which parts are kept, hidden or brought back.
 */
#include "Logger/LogCapture.h"
#include "ManagedResourceAdapters/KavrelMRA/tests/AdapterTest.h"
#include "ManagedResourceInterfaces/OrvBmic/bmic_data.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using Snapshot = AdapterTest;
using Numbers = std::vector<int64_t>;

/// Changes to the sample's description, and the numbers that come of them.
struct Case {
    // The members of a JSON object without its outer braces, so that pieces can be joined with
    // commas. check() adds the braces.
    std::string changes;
    Numbers expected;
};

// Brings enumerators, flags, sizes and counts to one type so that they compare as a list. An
// unsigned 0xFFFFFFFF stays 4294967295 here and doesn't equal -1.
template <typename... Values>
Numbers numbers(Values... values) {
    return {static_cast<int64_t>(values)...};
}

/// A part of a description that overwrites bytes of one reply.
std::string bytes(char const* command, std::string const& values) {
    // Keys are decimal offsets into the reply and values are lists of bytes. For postedWriteStatus
    // and "8": [1] the result is "answers": {"postedWriteStatus": {"bytes": {"8": [1]}}}, again
    // without outer braces.
    return std::string(R"("answers": {")") + command + R"(": {"bytes": {)" + values + "}}}";
}

class Tables : public AdapterTest {
  protected:
    /// The cases' changes are to the object at the JSON pointer.
    void check(char const* where, std::vector<Case> const& cases, std::function<Numbers()> const& observe) {
        // Each row starts from the sample again: in the cache table, a row that leaves the flags
        // out expects the sample's cache status, whatever flags the rows before it set.
        for (Case const& row : cases) {
            json changes = json::parse('{' + row.changes + '}');
            // Wraps the changes from the inside out. For /volumes/1 they first become the value of
            // "1", and that object the value of "volumes". An empty pointer wraps nothing, so such
            // rows can change several parts at once.
            for (json::json_pointer place(where); !place.empty(); place.pop_back()) {
                changes = json::object({{place.back(), changes}});
            }
            vary(changes.dump());
            EXPECT_EQ(observe(), row.expected) << row.changes;
        }
    }
};

TEST_F(Snapshot, TheSampleController) {
    start();
    KavrelControllerData const data = controller->getKQData();
    EXPECT_STREQ(data.get_controller_address().get_device_node(), node);
    EXPECT_EQ(data.getModel(), "Kavrel A80");
    // The padding of the controller's manufacturer is kept, as it is for a drive, while the
    // enclosure's manufacturer comes out trimmed.
    EXPECT_EQ(data.getManufacturer(), "Orvane  ");
    EXPECT_EQ(data.getFWVersion(), "2.14");
    EXPECT_EQ(data.getControllerSerialNumber(), "KA80X00317");
    EXPECT_EQ(data.getCacheSerialNumber(), "KC512X0288");
    EXPECT_THAT(data.getKQPorts(), ElementsAre("1I", "2I"));
    EXPECT_EQ(numbers(data.getPCISlotNumber(), data.getPCIInfo().bus, data.getPCIInfo().boardID),
              numbers(1, 5, 0x4A117ED9));
    EXPECT_EQ(
        numbers(data.getControllerType(), data.getControllerStatus(), data.getControllerOperationalStatus()),
        numbers(2, 2, 1));
    EXPECT_EQ(numbers(data.getNumberOfSASInternalPorts(), data.getNumberOfSASExternalPorts(),
                      data.getNumberOfSCSIBuses()),
              numbers(2, 0, 0));

    EXPECT_THAT(counters(), ElementsAre(1, 1, 1));
    // A first snapshot brings the three counters above to 1, while these two read 0xFFFFFFFF and
    // 0. The second isn't the number of arrays, which is 2 in the sample.
    EXPECT_EQ(controller->getConsumedDiskVectorCount(), 0xFFFFFFFF);
    EXPECT_EQ(controller->getCTUArrayVectorCount(), 0U);
    EXPECT_FALSE(adapter->controllerNeedsRescan(controller));
}

TEST_F(Snapshot, TheSampleDisks) {
    start();
    EXPECT_THAT(idsOf(controller->getAllPhysicalDisks()), ElementsAre(0, 1, 2, 3, 4, 5, 6));
    KavrelPhysicalDisk const hard = disk(2);
    EXPECT_EQ(hard.getSerialNumber(), "S6000C07");
    EXPECT_EQ(hard.getModel(), "OS600-10K");
    EXPECT_EQ(hard.getManufacturer(), "Orvane  ");
    EXPECT_EQ(hard.getFirmWareRevision(), "OA11");
    EXPECT_EQ(hard.getPort(), "1I");
    EXPECT_EQ(pathsToUserStr(hard.getPaths(), hard.getBay()), "Port: 1I Box: 1 Bay: 3");
    EXPECT_EQ(numbers(hard.getStatus(), hard.getConfiguration(), hard.getPaths()[0].getStatus(),
                      hard.getBox(), hard.getEnclosureBoxNumber()),
              numbers(1, 2, 6, 1, 0));
    // Free space is what the volumes leave, less 65536 blocks held back: 1172123568 - 1172000000 -
    // 65536 is 58032. Drive 5 further down has nothing but those 65536 taken off.
    EXPECT_EQ(numbers(hard.getBlockSize(), hard.getTotalBlocks(), hard.getRemainingBlocks()),
              numbers(512, 1172123568, 1172123568 - 1172000000 - 65536));
    EXPECT_EQ(numbers(hard.getNegotiatedSpeed(), hard.getDriveRotationalSpeed(), hard.hasMNPData(),
                      hard.getDiskStatistics().serviceHours),
              numbers(6000000000, 10000, true, 9120));

    auto const wear = [](KavrelPhysicalDisk const& d) {
        return numbers(d.getSupportsGasGauge(), d.getPercentEnduranceUsed(), d.getLifeRemaining(),
                       d.getSSDWearStatus(), d.getTotalPowerOnHours());
    };
    // A drive without a wear gauge reports -1 for the numbers but still has wear status 1.
    EXPECT_EQ(wear(hard), numbers(false, -1, -1, 1, -1));
    // The days come from the exact hundredths and not from the 3 percent shown. With exactly 3
    // percent used in 3411 hours, 110289 hours would be left, or 4595 days, and not 4413.
    EXPECT_EQ(wear(disk(5)), numbers(true, 3, 4413, 1, 3411));
    EXPECT_EQ(numbers(disk(5).getConfiguration(), disk(5).getRemainingBlocks()),
              numbers(1, 390721968 - 65536));
    EXPECT_EQ(numbers(disk(6).getConfiguration(), disk(6).getIsActiveSpare()), numbers(3, false));
}

TEST_F(Snapshot, TheSampleVolumesArraysAndEnclosure) {
    start();
    ASSERT_EQ(controller->getAllLogicalDisks().size(), 3U);
    KavrelLogicalDisk const machines = volume(1);
    EXPECT_EQ(machines.getDriveLabel(), "Machines");
    EXPECT_EQ(machines.getOSName(), "/dev/kvdrv/c0d1");
    EXPECT_EQ(machines.getSerialNumber(), "4b413830583030333137000000000002");
    EXPECT_THAT(machines.dataDiskIDs, ElementsAre(2, 3, 4));
    EXPECT_THAT(machines.spareDiskIDs, ElementsAre(6));
    // There is an entry for the spare although it replaces nothing yet, and 0xFFFFFFFF marks that.
    EXPECT_THAT(machines.replacedDiskIDs, ElementsAre(0xFFFFFFFF));
    EXPECT_EQ(numbers(machines.getLogicalVolumeNumber(), machines.getStatus(), machines.getTolerance(),
                      machines.getPercentComplete(), machines.getAtLeastOneSpareAvailable(),
                      machines.getAcceleratorStatus()),
              numbers(1, 2, 5, -1, true, 1));
    // The RAID 5 has 700000000 blocks on a drive. Its three data drives hold two drives' worth of
    // data, hence 1400000000 blocks, but the bytes consumed also count the parity and the spare,
    // which makes four drives.
    EXPECT_EQ(numbers(machines.getBlockSize(), machines.getTotalBlocks(), machines.getStripeSize(),
                      machines.getConsumedPhysicalBytes()),
              numbers(512, 1400000000, 512 * 512, 700000000LL * 512 * 4));
    // Volumes 1 and 2 lie on the same drives, and of these two just the later one can be deleted.
    EXPECT_EQ(numbers(volume(0).getDeleteable(), machines.getDeleteable(), volume(2).getDeleteable()),
              numbers(true, false, true));

    // The five entries are there to be replaced; two must remain.
    KavrelCTUArrays arrays(5);
    controller->getCTUArrays(arrays);
    ASSERT_EQ(arrays.size(), 2U);
    // Each drive number is padded to five characters. The spacing matters because arrays are told
    // apart by the exact text of the ID.
    EXPECT_EQ(arrays[0].getArrayID(), "d    0    1 s");
    EXPECT_EQ(arrays[1].getArrayID(), "d    2    3    4 s    6");
    EXPECT_THAT(idsOf(controller->CTUArrayToPhysicals(arrays[1])), ElementsAre(2, 3, 4, 6));

    KavrelEnclosure const cage = enclosure();
    EXPECT_EQ(cage.getManufacturer() + '|' + cage.getModel() + '|' + cage.getFWVersion() + '|' +
                  cage.getSerialNumber(),
              "Orvane|Drive Cage|1.06|CAGE0107");
    EXPECT_THAT(cage.getKQPorts(), ElementsAre("1I"));
    EXPECT_EQ(numbers(cage.getEnclosureBoxNumber(), cage.getBoxNumber(), cage.getDriveBays()),
              numbers(0, 1, 8));
}

TEST_F(Snapshot, ADriveFailsItsSpareRebuildsAndItIsPulled) {
    start();
    // Holds on to the records of the first snapshot, to show below that later snapshots build new
    // ones and don't alter those already handed out.
    KavrelRecords const before = controller->current();
    change(
        R"({"drives": {"3": {"working": false, "failureReason": 7}}, "volumes": {"1": {"progress": 37}}})");
    EXPECT_EQ(numbers(disk(3).getStatus(), disk(3).getLastFailureReason(), disk(3).hasMNPData()),
              numbers(3, 7, false));
    // The failed drive loses its statistics, and the spare takes over with status 0x8005. The
    // volume then has no spare left and shows the progress as its percentage.
    EXPECT_EQ(numbers(disk(6).getStatus(), disk(6).getIsActiveSpare()), numbers(0x8005, true));
    EXPECT_EQ(numbers(volume(1).getStatus(), volume(1).getPercentComplete(),
                      volume(1).getAtLeastOneSpareAvailable()),
              numbers(0x8009, 37, false));
    // The two lookups are opposites: drive 3 leads to its spare 6, and 6 leads back to 3. A drive
    // that has no spare working for it, or that replaces nothing, gives -1.
    EXPECT_EQ(numbers(volume(1).getSpareDiskID(3), volume(1).getReplacedDiskID(6),
                      volume(1).getSpareDiskID(2), volume(1).getReplacedDiskID(3)),
              numbers(6, 3, -1, -1));
    EXPECT_EQ(code(volume(0).getStatus()), 2);
    EXPECT_THAT(counters(), ElementsAre(2, 2, 2));
    EXPECT_EQ(code(before.physicalDisks->at(3).getStatus()), 1) << "what was handed out never changes";

    // No event comes with this change, so the snapshot has to notice by itself that drive 3 is
    // gone and that both rebuilds are complete. The spare returns to status 1 but stays active.
    changeUnforced(R"({"drives": {"3": null}, "volumes": {"1": {"progress": 100}, "2": {"progress": 100}}})");
    EXPECT_THAT(idsOf(controller->getAllPhysicalDisks()), ElementsAre(0, 1, 2, 4, 5, 6));
    EXPECT_THAT(idsOf(controller->current().arrays->at(1).dataDisks), ElementsAre(2, 4));
    EXPECT_EQ(numbers(disk(6).getStatus(), disk(6).getIsActiveSpare(), volume(1).getStatus()),
              numbers(1, true, 2));
}

TEST_F(Snapshot, AnUnforcedOneReadsOnlyWhatChanges) {
    start();
    // From here on the commands are counted by code. take() hands over the counts and starts
    // again, so each later check covers just what came since.
    auto const commands = tap();
    // Mixes changes that an unforced snapshot picks up, such as the drive's predicted failure and
    // the fan, with others that must wait: the new volume, the label, the new enclosure, the cache
    // flags and the hours of service.
    EXPECT_EQ(
        changeUnforced(R"({"volumes": {"5": {"drives": [5], "blocksPerDrive": 100}, "0": {"label": "New"}},
        "enclosures": {"1": {"bays": 4}, "0": {"fanFailed": true}}, "cache": {"flags": 4},
        "drives": {"0": {"predictiveFailure": true, "powerOnHours": 1}}})"),
        0);
    EXPECT_EQ(commands->take(), (Tap::Counts{{0xE4, 1}, {0x12, 3}, {0x50, 3}, {0x15, 7}, {0x65, 1}}));
    // The third counter stays at 1 because the controller's own data didn't change in this
    // snapshot.
    EXPECT_THAT(counters(), ElementsAre(2, 2, 1));
    auto const observe = [&] {
        return numbers(controller->getAllLogicalDisks().size(), controller->getAllEnclosures().size(),
                       controller->getKQData().getCacheStatus(), disk(0).getDiskStatistics().serviceHours,
                       disk(0).getStatus(), enclosure().getFanStatus());
    };
    EXPECT_EQ(observe(), numbers(3, 1, 1, 21873, 2, 0x8003));
    EXPECT_EQ(volume(0).getDriveLabel() + volume(0).getOSName(), "System/dev/kvdrv/c0d0");
    EXPECT_EQ(controller->getKQData().compare(*controller->lastSeen().data), 0U) << "all of it is reused";

    // In a JSON pointer ~1 is the escape for a slash, so the key meant is /dev/kvdrv/c0d0.
    machine->set("/devices/~1dev~1kvdrv~1c0d0", {{"driver", "arrayController"}});
    change(R"({"reportsEvents": true, "firmware": "2.15"})");
    EXPECT_EQ(observe(), numbers(4, 2, 3, 1, 2, 0x8003));
    EXPECT_EQ(volume(0).getDriveLabel(), "New");
    // Volume number 5 is the fourth in the list, so it is found at position 3. It has no device
    // node, which gives the name "Unknown".
    EXPECT_EQ(volume(3).getOSName(), "Unknown");
    Tap::Counts const forced = commands->take();
    // Numbers 0 to 5 are tried, six in all, although 3 and 4 don't exist. A gap doesn't end the
    // search.
    EXPECT_EQ(forced.at(0x12), 6) << "the search ends with the last volume";
    EXPECT_FALSE(forced.contains(Tap::pciInfo));

    changeUnforced(R"({"enclosures": {"1": null}})");
    EXPECT_EQ(controller->getAllEnclosures().size(), 1U);
}

// The columns follow the order in the observing function: cache status, cache state, battery
// status, has battery, backup power source and operational status. A reason for disabling has no
// effect while the flags are 7, but with 6 it gives state 4. Flags 2074 are 2048 + 16 + 8 + 2 and
// give state 13, where reason 4 by itself would give 8.
TEST_F(Tables, CacheAndBattery) {
    check("/cache",
          {
              {"", {1, 1, 1, 1, 1, 1}},
              {R"("flags": 0)", {4, 1, 1, 1, 1, 1}},
              {R"("flags": 7, "disableReason": 1)", {1, 1, 1, 1, 1, 1}},
              {R"("flags": 6, "disableReason": 1)", {2, 4, 1, 1, 1, 2}},
              {R"("flags": 4, "disableReason": 0)", {3, 11, 1, 1, 1, 3}},
              {R"("flags": 9)", {1, 14, 1, 1, 1, 1}},
              {R"("flags": 25)", {1, 12, 1, 1, 1, 1}},
              {R"("flags": 2074, "disableReason": 4)", {2, 13, 1, 1, 1, 2}},
              {R"("batteries": 0)", {1, 1, 4, 2, 3, 1}},
              {R"("batteries": 2, "failedBatteries": 1)", {1, 1, 2, 1, 1, 3}},
              {R"("batteries": 2, "chargedBatteries": 2)", {1, 1, 3, 1, 1, 2}},
              {R"("batteries": 4, "chargedBatteries": 7)", {1, 1, 1, 1, 1, 1}},
              {R"("batteries": 4, "failedBatteries": 8)", {1, 1, 0, 1, 1, 1}},
              {R"("chargedBatteries": 1, "failedBatteries": 32768)", {1, 1, 1, 1, 1, 1}},
              {R"("flags": 2, "disableReason": 12, "failedBatteries": 1)", {2, 15, 2, 1, 1, 3}},
          },
          [&] {
              auto const data = controller->getKQData();
              return numbers(data.getCacheStatus(), data.getCacheState(), data.getBatteryStatus(),
                             data.getCacheHasBattery(), data.getCacheBackupPowerSource(),
                             data.getControllerOperationalStatus());
          });

    // Pairs the reason for disabling with the cache state, under flags that let the reason count.
    // Several reasons share a state: 4, 10 and 256 give 8. 256 also shows that more than the low
    // byte of the reason is read.
    std::pair<int, int> const reasons[] = {{2, 7},   {3, 5},   {4, 8},   {5, 3},   {6, 9},  {7, 4},
                                           {8, 2},   {10, 8},  {17, 6},  {18, 10}, {22, 4}, {26, 16},
                                           {27, 17}, {28, 18}, {29, 19}, {30, 20}, {256, 8}};
    for (auto const& [reason, state] : reasons) {
        vary(json{{"cache", {{"flags", 2}, {"disableReason", reason}}}}.dump());
        EXPECT_EQ(code(controller->getKQData().getCacheState()), state) << reason;
    }

    // A missing cache board shows in the fourth column as 2. The backup source becomes 2 when the
    // capacitor is present and flag 65536 is set as well; either of them alone leaves it at 1.
    check("",
          {
              {R"("cache": null)", {4, 4, 0, 2, 3}},
              {bytes("postedWriteStatus", R"("8": [1])"), {4, 4, 0, 1, 1}},
              {R"("capacitor": true)", {1, 1, 1, 1, 1}},
              {R"("cache": {"flags": 65537})", {1, 1, 1, 1, 1}},
              {R"("capacitor": true, "cache": {"flags": 65537})", {1, 1, 1, 1, 2}},
          },
          [&] {
              auto const data = controller->getKQData();
              return numbers(data.getCacheStatus(), data.getBatteryStatus(), data.getCacheHasBattery(),
                             data.getCacheBoardPresent(), data.getCacheBackupPowerSource());
          });
    // 4095 MiB is 0xFFF00000 bytes and still fits in 32 bits. 4096 MiB would be one more than
    // fits, so the size stops at 0xFFFFFFFF and doesn't wrap to 0. A percentage of 255 is out of
    // range and becomes 0, without affecting the other one.
    check("/cache",
          {
              {R"("readErrors": 300, "writeErrors": 2)", {536870912, 25, 75, 300, 2}},
              {R"("mebibytes": 4095, "readPercent": 255, "writePercent": 100)", {0xFFF00000, 0, 100, 0, 0}},
              {R"("mebibytes": 4096, "writePercent": 255)", {0xFFFFFFFF, 25, 0, 0, 0}},
          },
          [&] {
              auto const data = controller->getKQData();
              return numbers(data.getCacheSizeInBytes(), data.getCacheReadPercent(),
                             data.getCacheWritePercent(), data.getCacheParityReadErrors(),
                             data.getCacheParityWriteErrors());
          });
}

TEST_F(Tables, BoardsAndSettings) {
    // Priority 0 is low, 127 is still medium and 128 is high, and in these rows the expand
    // priority moves together with the rebuild priority. The port count is the sum of both kinds,
    // 2 + 4. Hot swapping is lost with board 4a05 and hotplug 1 together; on the sample's board,
    // hotplug 1 changes nothing.
    check("",
          {
              {R"("rebuildPriority": 0, "doubleParity": 128)", {1, 1, 2, 2, 2, true}},
              {R"("rebuildPriority": 127, "doubleParity": 64, "subsystemId": "4a02")", {2, 2, 3, 3, 2, true}},
              {R"("rebuildPriority": 128, "externalPorts": 4, "hotplug": 1)", {3, 3, 1, 2, 6, true}},
              {R"("subsystemId": "4a05", "hotplug": 1)", {2, 2, 1, 2, 2, false}},
          },
          [&] {
              auto const data = controller->getKQData();
              return numbers(data.getRebuildPriority(), data.getExpandPriority(), data.getQDVSupportedType(),
                             data.getControllerType(), data.getNumberOfSASPorts(),
                             disk(0).getIsHotSwappable());
          });
    // An empty serial number is replaced by a text that begins with NoSerialNum, so the record
    // doesn't end up with an empty one.
    vary(R"({"subsystemId": "4a12", "serialNumber": ""})");
    EXPECT_THAT(controller->getKQData().getKQPorts(), ElementsAre("1I", "2I", "1E"));
    EXPECT_EQ(controller->getKQData().getControllerSerialNumber(), "NoSerialNum0000050000");

    // The serial number is first cut to 32 characters and then loses its spaces, which leaves 30.
    // The other order would have let part of "too long" in. An unknown board still has its drives
    // read.
    vary(
        R"({"subsystemId": "1234", "sas": false, "serialNumber": "0123456789 abcdefghij 0123456789 too long"})");
    EXPECT_EQ(controller->getKQData().getModel(), "Unknown Kavrel");
    EXPECT_THAT(controller->getKQData().getKQPorts(), IsEmpty());
    EXPECT_EQ(controller->getKQData().getControllerSerialNumber(), "0123456789abcdefghij0123456789");
    EXPECT_EQ(disk(4).getSerialNumber(), "S6000C23");
}

TEST_F(Tables, RaidLevels) {
    // The columns are the fault tolerance byte, the variant byte and the level expected. The first
    // byte alone doesn't settle the level: 3 gives 5 with variant 2 and 8 with variant 4. A pair
    // without a level, such as 3 with 6, gives 0.
    constexpr int rows[][3] = {{0, 9, 1}, {1, 2, 4}, {1, 3, 4}, {1, 0, 0}, {2, 0, 3},    {3, 2, 5},
                               {3, 3, 5}, {3, 4, 8}, {3, 5, 8}, {3, 7, 8}, {3, 16, 8},   {3, 6, 0},
                               {4, 0, 6}, {5, 2, 7}, {5, 7, 9}, {5, 3, 0}, {128, 0, 10}, {6, 2, 0}};
    for (auto const& [faultTolerance, variant, expected] : rows) {
        // Overwrites bytes 12 and 6 in the reply for volume 1. Volume 0 is observed too and must
        // keep level 2, so an answer can't spill over to another volume.
        check("/volumes/1",
              {{bytes("senseConfiguration", "\"12\": [" + std::to_string(faultTolerance) + "], \"6\": [" +
                                                std::to_string(variant) + "]"),
                {expected, 2}}},
              [&] { return numbers(volume(1).getTolerance(), volume(0).getTolerance()); });
    }
    vary(R"({"volumes": {"0": {"raid": "50", "drives": [0, 1, 2, 3, 4, 5]}}})");
    // An unforced snapshot without changes follows, so the parity groups have to survive being
    // carried over. The six drives form two groups of three, and the second holds 3, 4 and 5.
    changeUnforced("{}");
    EXPECT_THAT(volume(0).getParityGroupIDs(), ElementsAre(0, 1));
    EXPECT_THAT(idsOf(volume(0).getPhysicalDisksInParityGroup(1, controller->getAllPhysicalDisks())),
                ElementsAre(3, 4, 5));
    EXPECT_THAT(volume(1).getParityGroupIDs(), IsEmpty());
}

TEST_F(Tables, VolumeStates) {
    // The second number is the percentage, -1 where there is none. An erase overrides state 1, and
    // state 1 with drives that don't exist gives 4 and not 3. Zero blocks per drive can't yield a
    // percentage, hence -1, and an amount left that exceeds the drive's blocks is held at 0. The
    // 20000000000 blocks of the last row don't fit in 32 bits.
    std::vector<Case> cases = {
        {R"("erase": 2)", {0x800B, -1}},
        {R"("erase": 3)", {2, -1}},
        {R"("erase": 2, )" + bytes("identifyLogicalDriveStatus", R"("538": [0])"), {2, -1}},
        {R"("state": 1, "erase": 1)", {0x800B, -1}},
        {R"("state": 1, "erase": 11)", {0x800C, -1}},
        {R"("state": 1, "drives": [40, 41])", {4, -1}},
        {R"("state": 5, "progress": 100)", {0x8009, 100}},
        {R"("state": 5, "blocksPerDrive": 0)", {0x8009, -1}},
        {R"("state": 5, "blocksPerDrive": 100, )" + bytes("identifyLogicalDriveStatus", R"("421": [250])"),
         {0x8009, 0}},
        {R"("state": 10, "blocksPerDrive": 20000000000, "progress": 25)", {0x8001, 25}},
    };
    // The rows hold state, status and percentage. States 5 and 15 show progress, here 0; the
    // others in this table have none. State 16 is unknown and gives status 0.
    constexpr int rows[][3] = {{1, 3, -1},       {3, 0x8004, -1},  {4, 0x8008, -1},  {5, 0x8009, 0},
                               {6, 0x800A, -1},  {7, 0x8000, -1},  {8, 0x8002, -1},  {9, 0x8003, -1},
                               {11, 0x8006, -1}, {12, 0x8007, -1}, {13, 0x800E, -1}, {14, 0x800F, -1},
                               {15, 0x800B, 0},  {16, 0, -1}};
    for (auto const& [state, status, percent] : rows) {
        cases.push_back({"\"state\": " + std::to_string(state), {status, percent}});
    }
    check("/volumes/0", cases,
          [&] { return numbers(volume(0).getStatus(), volume(0).getPercentComplete()); });
}

TEST_F(Tables, Sizes) {
    // The columns are the volume's blocks, the drive's blocks, the drive's free blocks and the
    // accelerator status. The first row uses sizes beyond 32 bits and counts the space before the
    // volume's first block as taken. In the second, 585871970 - 585871964 leaves 6, less than the
    // 65536 held back, so the result is 0 and not negative.
    check(
        "",
        {
            {R"("drives": {"0": {"blocks": 30000000000}}, "volumes": {"0": {"firstBlock": 5000000000, "blocksPerDrive": 8589934608}})",
             {0x200000010, 30000000000, 30000000000 - 5000000000 - 0x200000010 - 65536, 1}},
            {R"("drives": {"0": {"blocks": 585871970}}, "cache": {"disabledVolumes": 1})",
             {585871964, 585871970, 0, 2}},
            {R"("drives": {"0": {"blocks": 0}}, "volumes": {"0": {"drives": [1, 5]}})", {585871964, 0, 0, 1}},
            {R"("volumes": {"0": {"blocksPerDrive": 0}})", {0, 585937500, 585937500 - 65536, 1}},
        },
        [&] {
            return numbers(volume(0).getTotalBlocks(), disk(0).getTotalBlocks(), disk(0).getRemainingBlocks(),
                           volume(0).getAcceleratorStatus());
        });

    // With 255 in byte 0 and 2 in bytes 154 and 155, two volumes are listed instead of the
    // sample's three.
    vary('{' + bytes("identifyController", R"("0": [255], "154": [2, 0])") + '}');
    EXPECT_EQ(controller->getAllLogicalDisks().size(), 2U);
}

TEST_F(Tables, Paths) {
    // Sets the paths of the two drives that mirror volume 0, since the volume's status and path
    // access depend on both of them.
    auto const both = [](std::string const& first, std::string const& second) {
        return R"("drives": {"0": {"paths": )" + first + R"(}, "1": {"paths": )" + second + "}}";
    };
    std::string const good = R"([{"port": "1I", "box": 1}, {"port": "2E", "box": 3}])";
    std::string const half = R"([{"port": "1I", "failed": true}, {"port": "2I"}])";
    std::string const dead = R"([{"port": "1I", "failed": true}, {"port": "2I", "failed": true}])";
    // The columns are the status of drive 0, of its two paths, of the volume, and the volume's
    // path access. One failed path gives the drive 0x8003 and the volume 0x800D. In the last two
    // rows the volume has failed: it has status 3 while drive 1 still has a working path, and 4
    // once neither drive can be reached.
    check("",
          {
              {both(good, good), {1, 2, 3, 2, 3}},
              {both(good, "null"), {1, 2, 3, 2, 2}},
              {both(good, good) + R"(, "multipath": false)", {1, 2, 3, 2, 1}},
              {both(half, good), {0x8003, 5, 3, 0x800D, 4}},
              {both(dead, half) + R"(, "volumes": {"0": {"state": 1}})", {0x8003, 5, 5, 3, 4}},
              {both(dead, dead) + R"(, "volumes": {"0": {"state": 1}})", {0x8003, 5, 5, 4, 4}},
          },
          [&] {
              KavrelPhysicalPaths const paths = disk(0).getPaths();
              return numbers(disk(0).getStatus(), paths.at(0).getStatus(), paths.at(1).getStatus(),
                             volume(0).getStatus(), volume(0).getMultiPathAccess());
          });

    // The path named as active gets status 2, here the second one. A bay of -1 leaves the bay out
    // of the text.
    vary(R"({"enclosures": {"0": {"activePath": 1, "paths": )" + good + "}}}");
    EXPECT_EQ(pathsToUserStr(enclosure().getPaths(), -1), "Port: 1I Box: 1,Port: 2E Box: 3");
    EXPECT_EQ(code(enclosure().getPaths()[1].getStatus()), 2);
}

TEST_F(Tables, DriveStatus) {
    auto const ssd = [](char const* gauge, char const* used) {
        return std::string(R"("enduranceGauge": )") + gauge + R"(, "drives": {"5": {"enduranceUsed": )" +
               used + "}}";
    };
    // Without a gauge the percentage is -1, and use beyond 10000 shows as status 0x8006 instead;
    // 10000 itself is still accepted. With a gauge the status stays 1 and the percentage tells of
    // the wear.
    check("",
          {
              {ssd("false", "200"), {1, -1}},
              {ssd("false", "10000"), {1, -1}},
              {ssd("false", "10001"), {0x8006, -1}},
              {ssd("true", "10001"), {1, 100}},
          },
          [&] { return numbers(disk(5).getStatus(), disk(5).getPercentEnduranceUsed()); });

    // Where several conditions meet, one wins: a failed drive gives 3 even if its failure was
    // predicted, a predicted failure gives 2 even with a failed path, and an erase shows on a
    // drive that isn't working. Reasons 44 and 67 have no text of their own and become 255, while
    // 43, 48 and 131 pass through.
    check("/drives/5",
          {
              {R"("predictiveFailure": true, "paths": [{"failed": true}], "failureReason": 9)", {2, 10}},
              {bytes("identifyPhysicalDevice", R"("104": [3], "1737": [1])"), {1, 255}},
              {R"("predictiveFailure": true, "working": false, "failureReason": 44)", {3, 255}},
              {R"("working": false, "paths": [{}], "failureReason": 131)", {4, 131}},
              {R"("working": false, "erase": 10, "failureReason": 43)", {0x8001, 43}},
              {R"("erase": 3, "failureReason": 67)", {0x8002, 255}},
              {R"("erase": 1, "failureReason": 48)", {1, 48}},
          },
          [&] { return numbers(disk(5).getStatus(), disk(5).getLastFailureReason()); });

    auto const carrier = [](char const* supported, char const* drive) {
        return std::string(R"("carrierAuthentication": )") + supported + R"(, "drives": {"5": {)" + drive +
               "}}";
    };
    // Unless the controller supports it, the carrier's state is ignored and the status is 0. The
    // firmware revisions are given just for an authenticated carrier, status 2, and are -1
    // otherwise. The last drive isn't working either, and 0x8007 takes precedence over that.
    check("",
          {
              {carrier("false", R"("carrierAuthentication": 2)"), {false, 1, 0, -1, -1}},
              {carrier("true", ""), {true, 1, 2, 11, 6}},
              {carrier("true", R"("carrierAuthentication": 0)"), {true, 1, 1, -1, -1}},
              {carrier("true", R"("authentication": 1)"), {true, 1, 1, -1, -1}},
              {carrier("true", R"("carrierAuthentication": 2, "working": false)"), {true, 0x8007, 3, -1, -1}},
          },
          [&] {
              KavrelPhysicalDisk const d = disk(5);
              return numbers(controller->getSupportsGlimCarrierAuthentication(), d.getStatus(),
                             d.getGlimCarrierAuthStatus(), d.getGlimCarrierAppFWRev(),
                             d.getGlimCarrierBootLoaderFWRev());
          });
}

TEST_F(Tables, DriveAttachmentAndTexts) {
    // The columns are interface, negotiated width and placement. Placement goes by the second
    // character of the port: "2E" gives 2, and "IX" does too although it begins with an I. Blanks
    // give 0.
    check("/drives/5",
          {
              {"", {3, 1, 1}},
              {R"("interface": 1, "port": "2E")", {2, 1, 2}},
              {R"("interface": 0, "port": "IX")", {1, 8, 2}},
              {R"("interface": 0, )" + bytes("identifyPhysicalDevice", R"("103": [5])"), {1, 16, 1}},
              {R"("interface": 3, "port": "  ")", {0, 0, 0}},
          },
          [&] {
              return numbers(disk(5).getInterface(), disk(5).getNegotiatedWidth(), disk(5).getPlacement());
          });

    // Different texts are cleaned differently. A drive's serial number keeps its leading spaces
    // and ends at the tab, but one of blanks alone becomes empty. The model drops spaces and
    // control characters and goes on after them. The enclosure's serial number loses its hyphen
    // and space.
    vary(
        R"({"drives": {"0": {"serialNumber": "      "}, "1": {"serialNumber": "  AB 1\tC", "model": " X 2\u0001\u0000Y"},
        "2": {"serialNumber": "0123456789012345678901234567890123456789"}}, "enclosures": {"0": {"serialNumber": "AB-12 34"}}})");
    EXPECT_EQ(disk(0).getSerialNumber(), "");
    EXPECT_EQ(disk(1).getSerialNumber(), "  AB 1");
    EXPECT_EQ(disk(1).getModel(), "X2Y");
    EXPECT_EQ(disk(2).getSerialNumber().size(), 40U);
    EXPECT_EQ(enclosure().getSerialNumber(), "AB1234");
}

TEST_F(Snapshot, EachCounterComesFromItsOwnField) {
    using S = KavrelDiskStats;
    // Where a counter lies in the statistics reply, how many bytes it takes, and the member it
    // must end up in.
    struct Field {
        int offset;
        size_t width;
        uint64_t S::*counter;
    };
    Field const fields[] = {{202, 2, &S::abortedCommands},
                            {206, 2, &S::badTargetErrors},
                            {88, 8, &S::eccRecoveredReadErrors},
                            {162, 2, &S::formatErrors},
                            {80, 4, &S::hardReadErrors},
                            {104, 4, &S::hardWriteErrors},
                            {200, 2, &S::hardwareErrors},
                            {182, 4, &S::hotPlugCount},
                            {198, 2, &S::mediaFailures},
                            {166, 4, &S::notReadyErrors},
                            {152, 2, &S::otherTimeOuts},
                            {178, 4, &S::scsiBusFaults},
                            {72, 8, &S::sectorsRead},
                            {96, 8, &S::sectorsWritten},
                            {112, 8, &S::seekCount},
                            {120, 8, &S::seekErrors},
                            {156, 2, &S::spinUpErrors},
                            {150, 2, &S::drqTimeOuts},
                            {84, 4, &S::retryRecoveredReadErrors},
                            {108, 4, &S::retryRecoveredWriteErrors},
                            {158, 2, &S::failedReadRecovers},
                            {160, 2, &S::failedWriteRecovers}};
    json changes;
    // Drive 0 answers with all bits set. In a counter of any width that must become UINT64_MAX,
    // and not 65535 for a counter of two bytes.
    changes["drives"]["0"]["answers"]["senseStatistics"]["bytes"]["0"] = std::vector<int>(256, 0xFF);
    for (Field const& field : fields) {
        // Drive 1 gets a value of its own in each field, with the field's offset as the first byte
        // and 0xFF in the rest. No offset is 255, so none of these fields has all its bits set.
        std::vector<int> value(field.width, 0xFF);
        value[0] = field.offset;
        changes["drives"]["1"]["answers"]["senseStatistics"]["bytes"][std::to_string(field.offset)] = value;
    }
    change(changes.dump());
    for (Field const& field : fields) {
        // The reply has its lowest byte first. The field at 202 with two bytes holds 0xFFFF - 0xFF
        // + 202, or 65482, so a counter read from the wrong place or with the wrong width shows at
        // once.
        EXPECT_EQ(disk(0).getDiskStatistics().*field.counter, UINT64_MAX) << field.offset;
        EXPECT_EQ(disk(1).getDiskStatistics().*field.counter,
                  (UINT64_MAX >> (64 - 8 * field.width)) - 0xFF + field.offset);
    }
    EXPECT_EQ(disk(0).getDiskStatistics().serviceHours, UINT64_MAX);
}

TEST_F(Tables, Enclosure) {
    // The columns are the overall, fan, power supply and temperature status. A part that is absent
    // keeps its own status even if its failure flag is set. Failed wins over degraded for the fan,
    // but a temperature warning wins over critical. The overall status takes the worse one: a
    // critical temperature with a degraded fan gives 6 and not 3.
    check("/enclosures/0",
          {
              {"", {2, 0x8001, 0x8006, 0x8009}},
              {R"("fanFailed": true, "fanDegraded": true)", {6, 0x8003, 0x8006, 0x8009}},
              {R"("fanDegraded": true)", {3, 0x8002, 0x8006, 0x8009}},
              {R"("fan": false, "fanFailed": true)", {2, 0x8000, 0x8006, 0x8009}},
              {R"("powerSupplyFailed": true)", {3, 0x8001, 0x8007, 0x8009}},
              {R"("redundantPower": false, "powerSupplyFailed": true)", {2, 0x8001, 0x8005, 0x8009}},
              {R"("temperatureCritical": true, "fanDegraded": true)", {6, 0x8002, 0x8006, 0x800B}},
              {R"("temperatureCritical": true, "temperatureWarning": true)", {3, 0x8001, 0x8006, 0x800A}},
              {R"("temperatureSensor": false, "temperatureCritical": true)", {2, 0x8001, 0x8006, 0x8008}},
          },
          [&] {
              KavrelEnclosure const e = enclosure();
              return numbers(e.getOverallStatus(), e.getFanStatus(), e.getPowerSupplyStatus(),
                             e.getTempSensorStatus());
          });
}

// The first makes sending the command fail; the other two are replies that carry a status. Tests
// pick them by index, so the order matters.
constexpr char const* failures[] = {R"({"errno": 5})", R"({"status": 1})", R"({"status": 2})"};

// For inquiry and the second failure this gives "answers": {"inquiry": {"status": 1}}, without
// outer braces so that it can be joined to other changes.
std::string answering(char const* command, char const* failure) {
    return std::string(R"("answers": {")") + command + "\": " + failure + '}';
}

TEST_F(Snapshot, AFailingControllerCommandKeepsTheLastGoodData) {
    struct Row {
        char const* command;
        // One entry for each of the failures, in their order: whether the snapshot still succeeds
        // without this answer.
        bool tolerated[3];
    };
    Row const rows[] = {
        {"identifyController", {false, false, false}},
        {"postedWriteStatus", {false, false, true}},
        {"inquiry", {false, false, true}},
        {"senseSubsystemInfo", {false, false, false}},
        {"senseControllerParameters", {false, false, false}},
        {"senseEraseProgress", {true, false, true}},
    };
    for (Row const& row : rows) {
        for (size_t i = 0; i < std::size(failures); i++) {
            SCOPED_TRACE(answering(row.command, failures[i]));
            // Gives the battery and volume 1 states that differ from the sample, so that falling
            // back on default values would be noticed.
            vary(R"({"cache": {"failedBatteries": 1}, "volumes": {"1": {"state": 1}}})");
            auto const before = counters();
            LogCapture const log;
            change(R"({"firmware": "3.00", "drives": {"0": null}, )" + answering(row.command, failures[i]) +
                   '}');
            // A snapshot succeeds or fails as a whole. If the failure isn't tolerated, firmware,
            // drives and counters all stay as they were, although the other commands were
            // answered, and the controller is marked for another scan.
            bool const tolerated = row.tolerated[i];
            EXPECT_EQ(controller->getKQData().getFWVersion(), tolerated ? "3.00" : "2.14");
            EXPECT_EQ(controller->getAllPhysicalDisks().size(), tolerated ? 6U : 7U);
            EXPECT_EQ(counters() != before, tolerated);
            EXPECT_EQ(adapter->controllerNeedsRescan(controller), !tolerated);
            EXPECT_EQ(log.contains("update_controller /dev/kvdrv/c0d0 failed."), !tolerated);
            EXPECT_EQ(numbers(controller->getKQData().getBatteryStatus(), volume(1).getStatus()),
                      numbers(2, 3));

            // There is no event this time, and yet the new firmware version must be seen. After a
            // failed snapshot the next one has to read in full what an unforced one would
            // otherwise reuse.
            EXPECT_EQ(changeUnforced(R"({"answers": null})"), 0);
            EXPECT_EQ(controller->getKQData().getFWVersion(), "3.00");
            EXPECT_EQ(numbers(controller->getKQData().getBatteryStatus(), volume(1).getStatus()),
                      numbers(2, 3));
        }
    }
}

/// A controller with a fault in every kind of part: a drive of a RAID 60 has lost a path, a spare
/// rebuilds for a RAID 5, a volume has failed, and so has a fan.
class FailedHardware : public AdapterTest {
  protected:
    using Parts = std::map<std::string, Numbers>;

    FailedHardware() {
        describe(
            R"({"hotplug": 1, "subsystemId": "4a05", "enclosures": {"0": {"fanFailed": true}, "2": {"bays": 4}},
            "drives": {"0": {"paths": [{"port": "1I", "failed": true}, {"port": "2I"}]}, "3": {"working": false},
                       "5": {"predictiveFailure": true, "hardReadErrors": 500}},
            "volumes": {"0": {"raid": "60"}, "2": {"state": 1, "drives": [5], "spares": []}}})");
        start();
        // The complete description is kept, so that tests can derive a faulty one from it and
        // later go back.
        failed = machine->get("/arrays/0");
    }

    // Sums up the parts under the same JSON pointers that the description uses, so a row can name
    // a part and its place in the description with one string. Statistics have an entry of their
    // own because they can be missing while the drive is still there.
    Parts parts() const {
        Parts result;
        for (auto const& each : controller->getAllLogicalDisks()) {
            result["/volumes/" + std::to_string(each.getLogicalVolumeNumber())] =
                numbers(each.getStatus(), each.getTotalBlocks(), each.getParityGroupIDs().size(),
                        each.getOSName().size(), each.getAcceleratorStatus());
        }
        for (auto const& each : controller->getAllPhysicalDisks()) {
            std::string const place = "/drives/" + std::to_string(each.getId());
            result[place] = numbers(each.getStatus(), each.getIsActiveSpare(), each.getIsHotSwappable());
            if (each.hasMNPData()) {
                result[place + " statistics"] = numbers(each.getDiskStatistics().hardReadErrors);
            }
        }
        for (auto const& each : controller->getAllEnclosures()) {
            result["/enclosures/" + std::to_string(each.getEnclosureBoxNumber())] =
                numbers(each.getFanStatus());
        }
        return result;
    }
    /// Reads the description, after an event or without one.
    int refresh(json description, bool forced) {
        // Events are switched off in the description, so a snapshot is forced just by the event
        // queued below. The result is 0 for success and 3 for a controller that couldn't be read.
        description["reportsEvents"] = false;
        machine->set("/arrays/0", description);
        if (forced) {
            kq_event_t hotPlug{};
            hotPlug.event_class = 1;
            // Copies one byte less than the field holds. The event was zeroed, so the name stays
            // terminated.
            std::string_view(node).copy(hotPlug.device_node, sizeof hotPlug.device_node - 1);
            sim::eventbroker::queue(hotPlug);
        }
        EXPECT_TRUE(sim::eventbroker::lookNow());
        return adapter->rescanController(controller);
    }

    Tap::Counts const usualCommands = {{0xE4, 1}, {0x12, 3}, {0x50, 3}, {0x15, 7}, {0x65, 2}};
    json failed;
};

TEST_F(FailedHardware, AnItemThatFailsACommandChangesNoOtherAndReturns) {
    struct Row {
        std::string place;
        char const* command;
        // Whether an unforced snapshot sends this command. If not, the failure can't be met until
        // a forced one.
        bool sentUnforced;
        // Endings which, added to the place, name the entries that disappear while the command
        // fails. A drive that fails to identify itself loses its statistics with it, except for
        // drive 3, which has none.
        std::vector<std::string> hidden;
    };
    Row const rows[] = {
        {"/volumes/0", "identifyLogicalDrive", false, {""}},
        {"/volumes/0", "mirrorDrivePairs", false, {""}},
        {"/volumes/1", "identifyLogicalDriveStatus", true, {""}},
        {"/volumes/1", "senseConfiguration", true, {""}},
        {"/volumes/2", "identifyLogicalDriveStatus", true, {""}},
        {"/drives/0", "identifyPhysicalDevice", true, {"", " statistics"}},
        {"/drives/3", "identifyPhysicalDevice", true, {""}},
        {"/drives/5", "identifyPhysicalDevice", true, {"", " statistics"}},
        {"/drives/6", "identifyPhysicalDevice", true, {"", " statistics"}},
        {"/drives/5", "senseStatistics", false, {" statistics"}},
        {"/enclosures/0", "senseBusParameters", true, {""}},
    };
    Parts const all = parts();
    // Makes sure that the faults are in place first. The states of volumes and spares depend on
    // drives, and hiding such a drive must not change them.
    ASSERT_EQ(numbers(volume(0).getStatus(), volume(1).getStatus(), volume(2).getStatus(),
                      disk(6).getStatus(), disk(6).getIsActiveSpare(), disk(6).getIsHotSwappable()),
              numbers(0x800D, 0x8009, 3, 0x8005, true, false));
    auto const commands = tap();
    for (Row const& row : rows) {
        Parts rest = all;
        for (std::string const& suffix : row.hidden) {
            // Exactly one entry must go, so a misspelt place fails here and can't weaken the
            // comparison below.
            ASSERT_EQ(rest.erase(row.place + suffix), 1U);
        }
        // Each way to fail, and each kind of snapshot to meet it first.
        for (auto const& [failure, forced] :
             {std::pair{failures[0], !row.sentUnforced}, {failures[1], true}}) {
            SCOPED_TRACE(row.place + ' ' + answering(row.command, failure));
            json silent = failed;
            silent[json::json_pointer(row.place)]["answers"][row.command] = json::parse(failure);
            refresh(silent, forced);
            EXPECT_EQ(parts(), rest);
            // The other kind of snapshot follows while the command still fails. The part must
            // neither come back from older data nor take others with it.
            refresh(silent, !forced);
            EXPECT_EQ(parts(), rest);

            // Once the command works again, an unforced snapshot is enough to bring the part back.
            refresh(failed, false);
            EXPECT_EQ(parts(), all);
            commands->take();
            // The return may have cost extra commands, so those are discarded above. The snapshot
            // after it must be back to the usual ones, which shows that no retry is left over.
            refresh(failed, false);
            EXPECT_EQ(commands->take(), usualCommands);
            refresh(failed, true);
        }
    }
}

TEST_F(FailedHardware, WhatIsMissingAtTheStartComesLater) {
    Parts const all = parts();
    describe(R"({"volumes": {"1": {"answers": {"senseConfiguration": {"status": 1}}}},
        "enclosures": {"0": {"answers": {"senseBusParameters": {"status": 1}}}},
        "drives": {"0": {"answers": {"identifyPhysicalDevice": {"status": 1}}},
                   "5": {"answers": {"senseStatistics": {"errno": 5}}}}})");
    start();
    // Five entries are missing: volume 1, enclosure 0, drive 0 with its statistics, and the
    // statistics of drive 5.
    EXPECT_EQ(parts().size(), all.size() - 5);
    refresh(failed, false);
    EXPECT_EQ(parts(), all);
}

TEST_F(FailedHardware, AControllerThatHangsAtAnyCommandKeepsItsParts) {
    Parts const all = parts();
    auto const commands = tap();
    int answers = 0;
    // Lets the given number of commands through and refuses the rest with an I/O error, as if the
    // controller hung from that moment on.
    commands->before = [&](int) { return answers-- > 0 ? 0 : -EIO; };
    for (bool const forced : {false, true}) {
        // Moves the hang one command later in each round. The loop ends when answers isn't
        // negative afterwards, since then no command was refused and the snapshot was complete.
        for (int limit = 0;; limit++) {
            SCOPED_TRACE(std::to_string(limit) + (forced ? " forced" : " unforced"));
            answers = limit;
            int const result = refresh(failed, forced);
            EXPECT_EQ(parts(), all);
            if (answers >= 0) {
                EXPECT_EQ(result, 0);
                break;
            }
            EXPECT_EQ(result, 3);
        }
    }
}

TEST_F(FailedHardware, AControllerThatHangsInItsFirstSnapshotCountsAsUnread) {
    auto const commands = tap();
    bool discovered = false;
    int answers = 0;
    commands->before = [&](int command) {
        // The countdown starts with the first posted write status command. What comes before
        // belongs to finding the controller and is let through, so that the hang falls into the
        // first snapshot.
        discovered = discovered || command == BMIC_POSTED_WRITE_STATUS;
        return !discovered || answers-- > 0 ? 0 : -EIO;
    };
    // Without enclosures, only the drives show a late hang. The last of them is asked for no statistics.
    for (char const* changes : {"{}", R"({"enclosures": null, "drives": {"6": {"working": false}}})"}) {
        adapter.reset();
        describe(changes);
        for (int limit = 0;; limit++) {
            SCOPED_TRACE(std::to_string(limit) + ' ' + changes);
            // The old adapter goes before the counters are set, so its commands can't use up the
            // answers meant for the new one.
            adapter.reset();
            discovered = false;
            answers = limit;
            start();
            EXPECT_EQ(controller->getControllerDataCount(), answers >= 0 ? 1U : 0U);
            if (answers >= 0) {
                break;
            }
        }
    }
}

// Enclosure 2 answers again in the same snapshot in which the controller and enclosure 0 fail. Its
// return must not turn the result into a success, nor may the last known fan status be lost.
TEST_F(FailedHardware, OneThatReturnsDoesNotHideThatAnotherIsLost) {
    json silent = failed;
    silent["enclosures"]["2"]["answers"]["senseBusParameters"]["errno"] = 5;
    refresh(silent, false);
    silent = failed;
    silent["enclosures"]["0"]["answers"]["senseBusParameters"]["errno"] = 5;
    silent["answers"]["identifyController"]["errno"] = 5;
    EXPECT_EQ(refresh(silent, false), 3);
    EXPECT_EQ(code(enclosure().getFanStatus()), 0x8003);
}

TEST_F(FailedHardware, WhatIsReallyRemovedGoesAndIsNotLookedFor) {
    auto const commands = tap();
    for (bool const silentFirst : {false, true}) {
        SCOPED_TRACE(silentFirst);
        refresh(failed, true);
        json description = failed;
        // In the second round the volume and the drive are silent before they are removed. Being
        // remembered as silent must not keep them alive.
        if (silentFirst) {
            description["volumes"]["1"]["answers"]["senseConfiguration"]["errno"] = 5;
            description["drives"]["0"]["answers"]["identifyPhysicalDevice"]["errno"] = 5;
            refresh(description, false);
        }
        // In a merge patch null deletes a member, so the failing answers set above vanish together
        // with their parts.
        description.merge_patch(json::parse(
            R"({"volumes": {"1": null, "0": {"state": 0}}, "drives": {"0": null}, "enclosures": {"0": null}})"));
        EXPECT_EQ(refresh(description, silentFirst), 0);
        for (char const* place : {"/volumes/1", "/drives/0", "/enclosures/0"}) {
            EXPECT_FALSE(parts().contains(place)) << place;
        }
        // With volume 1 gone the spare has nothing to rebuild, so it is back at status 1 and no
        // longer active.
        EXPECT_EQ(numbers(volume(0).getStatus(), disk(6).getStatus(), disk(6).getIsActiveSpare()),
                  numbers(2, 1, false));
        commands->take();
        refresh(description, false);
        EXPECT_EQ(commands->take(), (Tap::Counts{{0xE4, 1}, {0x12, 2}, {0x50, 2}, {0x15, 7}, {0x65, 1}}));
    }
}

// The silent volume is another one than the one being rebuilt. The spare's status must follow the
// finished rebuild and not wait until volume 0 answers.
TEST_F(FailedHardware, ARebuildEndsWhileAnotherVolumeIsSilent) {
    failed["volumes"]["0"]["answers"]["senseConfiguration"]["errno"] = 5;
    refresh(failed, false);
    failed["volumes"]["1"]["progress"] = 100;
    refresh(failed, false);
    EXPECT_EQ(numbers(disk(6).getStatus(), disk(6).getIsActiveSpare()), numbers(1, true));
}

TEST_F(Snapshot, WhatTheControllerDoesNotHaveIsNotAskedForAgain) {
    describe(R"({"volumes": {"0": {"state": 2}, "1": {"answers": {"mirrorDrivePairs": {"errno": 5}}}},
        "enclosures": {"0": {"bays": 0}, "3": {"bays": 4}},
        "drives": {"5": {"answers": {"senseStatistics": {"status": 4}}}}})");
    start();
    auto const commands = tap();
    // The second round shows that the counts are stable: what was found to be absent isn't tried
    // again in a later snapshot either.
    for (int round = 0; round < 2; round++) {
        changeUnforced("{}");
        EXPECT_EQ(commands->take(), (Tap::Counts{{0xE4, 1}, {0x12, 2}, {0x50, 2}, {0x15, 7}, {0x65, 1}}));
    }
    EXPECT_EQ(numbers(controller->getAllLogicalDisks().size(), controller->getAllEnclosures().size()),
              numbers(2, 1));

    change(R"({"reportsEvents": true, "drives": {"1": null}})");
    EXPECT_EQ(commands->take().at(BMIC_IDENTIFY_CONTROLLER), 1) << "a pulled drive is no reason to ask twice";
}

TEST_F(Snapshot, TheEraseProgressOutlastsAFailedSend) {
    // While the controller doesn't report the progress, an erase doesn't show and the drive has
    // status 1.
    change(R"({"eraseProgress": false, "drives": {"5": {"erase": 2}}})");
    EXPECT_EQ(code(disk(5).getStatus()), 1);
    change(R"({"eraseProgress": true})");
    EXPECT_EQ(code(disk(5).getStatus()), 0x8001);
    // Erase 3 would give 0x8002 if it could be read. As the command can't be sent, the earlier
    // answer is used and 0x8001 remains.
    change(R"({"drives": {"5": {"erase": 3}}, )" + answering("senseEraseProgress", failures[0]) + '}');
    EXPECT_EQ(code(disk(5).getStatus()), 0x8001);
}

TEST_F(Snapshot, PciInformationThatFailsOnceIsAskedForAgain) {
    // Fails the first request for PCI information and no later one: std::exchange returns the old
    // flag and sets it in the same step. The hook has to be in place before start(), which sends
    // that request.
    tap()->before = [failed = false](int command) mutable {
        return command == Tap::pciInfo && !std::exchange(failed, true) ? -EIO : 0;
    };
    start();
    EXPECT_EQ(controller->getKQData().getModel(), "not set");
    EXPECT_THAT(controller->getAllPhysicalDisks(), IsEmpty());
    EXPECT_FALSE(controller->getSupportsGlimCarrierAuthentication());
    EXPECT_THAT(counters(), ElementsAre(0, 0, 0));

    // A timeout of the event source is enough to try again. The first snapshot to succeed then
    // brings the counters to 1, just as at a normal start.
    sim::eventbroker::queueTimeout();
    ASSERT_TRUE(sim::eventbroker::lookNow());
    EXPECT_EQ(controller->getKQData().getPCISlotNumber(), 1);
    EXPECT_THAT(counters(), ElementsAre(1, 1, 1));
}

TEST_F(Snapshot, LightsBlink) {
    start();
    auto const blinking = [&] { return machine->get("/arrays/0/blinking").get<std::vector<int>>(); };
    auto const commands = tap();
    EXPECT_EQ(controller->identifyAllPhysicalDisks(10), 0);
    EXPECT_THAT(blinking(), ElementsAre(0, 1, 2, 3, 4, 5, 6));
    EXPECT_EQ(commands->take(), (Tap::Counts{{BMIC_BLINK_PHYSICAL_DRIVES, 2}}));

    // IDs 256 and -1 lie outside the drives that can be addressed. They are skipped without an
    // error, and drive 5 still blinks.
    KavrelPhysicalDisks disks = {disk(5), {}, {}};
    disks[1].id = 256;
    disks[2].id = -1;
    EXPECT_EQ(controller->identifyPhysicalDisks(disks, 10), 0);
    EXPECT_THAT(blinking(), ElementsAre(5));
    // A volume lights its spare as well as its data drives. A new request replaces the lights of
    // the last one, which is why drive 5 stops, and why a volume without drives turns them all
    // off.
    EXPECT_EQ(controller->identifyLogicalDisks({volume(2)}, 10), 0);
    EXPECT_THAT(blinking(), ElementsAre(2, 3, 4, 6));
    EXPECT_EQ(controller->identifyLogicalDisks({KavrelLogicalDisk()}, 10), 0);
    EXPECT_THAT(blinking(), IsEmpty());

    describe('{' + answering("blinkPhysicalDrives", failures[1]) + '}');
    EXPECT_EQ(controller->identifyAllPhysicalDisks(10), -1);
}

TEST_F(Snapshot, AVanishedNodeLeavesAllAsItWas) {
    start();
    // Removes the device node while the controller is in use. Scanning gives 3 and blinking -1,
    // but the records and counters of the last good snapshot remain.
    machine->setDevice(node, nullptr);
    EXPECT_EQ(adapter->rescanController(controller), 3);
    EXPECT_EQ(controller->identifyAllPhysicalDisks(10), -1);
    EXPECT_EQ(controller->getKQData().getModel(), "Kavrel A80");
    EXPECT_EQ(controller->getAllPhysicalDisks().size(), 7U);
    EXPECT_THAT(counters(), ElementsAre(1, 1, 1));
}

}  // namespace
