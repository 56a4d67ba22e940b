/*
 * Checks the record classes by themselves, with no controller behind them. Small builders make
 * disks, enclosures and paths that start out alike, so that a table row can change one thing and
 * name the result. compare() answers with a bit mask, 0 for no change, and for disks, volumes and
 * enclosures 1 stands for a record not found among the last seen. The functions that collect new
 * and removed records have their own rules for what is the same record, and both sets of rules are
 * pinned down here, along with derived values, display texts and the logging of construction and
 * destruction.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <functional>

#include "Logger/LogCapture.h"
#include "ManagedResourceAdapters/KavrelMRA/KavrelController.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using Disk = KavrelPhysicalDisk;

// Takes the status as a plain number, so that a row can hold a value without naming its
// enumerator. Box 1 and status 2 are the values from which the rows depart.
KavrelPhysicalPath path(char const* port, uint32_t box = 1, int status = 2) {
    return {port, box, static_cast<KavrelPhysicalPathStatusEnum>(status)};
}

// An empty serial number is meaningful: such a disk is recognised by its enclosure and bay
// instead. The paths are set because the port names count in compare().
Disk diskIn(int bay, char const* serialNumber, int enclosure = 0) {
    Disk disk;
    disk.setBay(bay);
    disk.setEnclosureBoxNumber(enclosure);
    disk.setSerialNumber(serialNumber);
    disk.setPaths({path("1I"), path("2I")});
    return disk;
}

// The ports are a parameter apart from the paths, because they help to tell enclosures without a
// serial number from one another.
KavrelEnclosure enclosureAt(uint32_t index, char const* serialNumber,
                            std::vector<std::string> ports = {"1I", "2I"}) {
    KavrelEnclosure enclosure;
    enclosure.setEnclosureBoxNumber(index);
    enclosure.setSerialNumber(serialNumber);
    enclosure.setKQPorts(std::move(ports));
    enclosure.setPaths({path("1I"), path("2I")});
    return enclosure;
}

// Each row pairs the expected mask with the change that must produce it. The change is given a
// fresh record, so rows don't build on one another and can be reordered.
template <typename Record>
using Masks = std::vector<std::pair<uint32_t, std::function<void(Record&)>>>;

/// Changes the second of two last seen records in each way.
template <typename Record>
void expectMasks(std::vector<Record> const& lastSeen, Masks<Record> const& cases) {
    for (auto const& row : cases) {
        // The copy is of the second record and not the first, so a search that stopped at the
        // front of the list would show up as index 0.
        Record record = lastSeen[1];
        row.second(record);
        // 77 is a mark that no position in these lists can reach. compare() must leave it alone
        // when the record is new, mask 1, and must otherwise store the position of the record it
        // matched, which is 1.
        uint32_t index = 77;
        EXPECT_EQ(record.compare(lastSeen, index), row.first) << "case " << &row - cases.data();
        EXPECT_EQ(index, row.first == 1 ? 77U : 1U);
    }
}

/// The texts of the numbers, with bars between them.
template <typename Text, typename Enum>
std::string texts(Text (*toStr)(Enum), std::vector<int> const& values) {
    std::string all;
    for (int const value : values) {
        // The bar is added once there is some text before it, so the result has none in front. A
        // first text that is empty would get no bar after it either.
        all += all.empty() ? "" : "|";
        all += toStr(static_cast<Enum>(value));
    }
    return all;
}

TEST(PhysicalDisk, WearPercentageAndLife) {
    // The columns are hundredths of a percent used, wear status, whole percent, and days left
    // after 1000 hours of power. Wear is taken as steady: 200 is 2 percent in 1000 hours, so 50000
    // hours in all and 49000 left, and 49000 / 24 is cut to 2041 days. Nothing used gives -1 days,
    // since there is no rate to go by, and past 100 percent the days stay at 0 and don't go
    // negative.
    constexpr int rows[][4] = {{-1, 1, -1, -1},    {0, 1, 0, -1},      {200, 1, 2, 2041}, {500, 1, 5, 791},
                               {2500, 1, 25, 125}, {4222, 1, 42, 57},  {4223, 2, 42, 56}, {9499, 2, 94, 2},
                               {9500, 3, 95, 2},   {9600, 3, 96, 1},   {9799, 3, 97, 0},  {9800, 4, 98, 0},
                               {9999, 4, 99, 0},   {10000, 5, 100, 0}, {12000, 5, 120, 0}};
    // The status rises for two reasons. Few days left give status 2, with 57 days still 1 and 56
    // days 2. From 95, 98 and 100 percent used the status is 3, 4 and 5.
    for (auto const& [used, status, percent, days] : rows) {
        Disk disk;
        disk.setTotalPowerOnHours(1000);
        disk.setPercentEnduranceUsed(used);
        EXPECT_EQ(static_cast<int>(disk.getSSDWearStatus()), status) << used;
        EXPECT_EQ(disk.getPercentEnduranceUsed(), percent) << used;
        EXPECT_EQ(disk.getLifeRemaining(), days) << used;
    }
}

TEST(PhysicalDisk, WithoutPowerOnHoursOnlyThePercentageCounts) {
    // The columns are hours, hundredths of a percent used, status and days. With 0 hours there is
    // no rate of wear, so the days are -1 and 9499 keeps status 1, while the steps at 95, 98 and
    // 100 percent still hold. One hour is enough for an estimate: at 9499 less than a day is left,
    // which gives 0 days and status 2.
    constexpr int rows[][4] = {{0, 1, 1, -1},    {0, 9499, 1, -1},  {0, 9500, 3, -1},
                               {0, 9800, 4, -1}, {0, 10000, 5, -1}, {1, 9499, 2, 0}};
    for (auto const& [hours, used, status, days] : rows) {
        Disk disk;
        disk.setTotalPowerOnHours(hours);
        disk.setPercentEnduranceUsed(used);
        EXPECT_EQ(static_cast<int>(disk.getSSDWearStatus()), status) << used;
        EXPECT_EQ(disk.getLifeRemaining(), days) << used;
    }
}

TEST(PhysicalDisk, Compare) {
    // A known serial number finds the disk in another bay too, and the move then shows as mask 4.
    // Serial number "C" matches nothing, although its bay was in use before. With no serial number
    // the place decides: bay 2 is found in enclosure 0 but not in enclosure 1. Another box gives 2
    // for a disk found by its serial number and 0 for one found by its place.
    expectMasks<Disk>({diskIn(1, "A"), diskIn(2, "B")},
                      {
                          {0, [](Disk& d) { d.setModel("other"); }},
                          {1, [](Disk& d) { d.setSerialNumber("C"); }},
                          {1, [](Disk& d) { d = diskIn(2, "", 1); }},
                          {0, [](Disk& d) { d.setSerialNumber(""), d.setBox(9); }},
                          {2, [](Disk& d) { d.setBox(9); }},
                          {4, [](Disk& d) { d.setBay(1); }},
                          {0,
                           [](Disk& d) {
                               // The port names count, but not their order, nor the box or status
                               // of a path.
                               d.setPaths({path("2I", 7, 5), path("1I")});
                           }},
                          {520,
                           [](Disk& d) {
                               // Losing port 2I sets two bits, 512 and 8, whether or not another
                               // port takes its place.
                               d.setPaths({path("1I"), path("3I")});
                           }},
                          {520, [](Disk& d) { d.setPaths({path("1I")}); }},
                          {16, [](Disk& d) { d.setStatus(KavrelPhysicalDiskStatusEnum::Failed); }},
                          {32, [](Disk& d) { d.setConfiguration(KavrelPhysicalDiskConfigEnum::Data); }},
                          {64, [](Disk& d) { d.setHasMNPData(true); }},
                          {256, [](Disk& d) { d.setIsActiveSpare(true); }},
                          {1024, [](Disk& d) { d.setPercentEnduranceUsed(9600); }},
                      });
    // The last seen disk had no serial number and now shows one. compare() takes it for the same
    // disk by its place, while the functions that find new and removed disks count the two as
    // different.
    expectMasks<Disk>({diskIn(1, ""), diskIn(2, "")}, {{0, [](Disk& d) { d.setSerialNumber("B"); }}});
}

TEST(PhysicalDisk, NewAndRemoved) {
    struct Row {
        Disk before;
        Disk now;
        bool same;
    };
    // An equal serial number makes it the same disk wherever it has moved. With none on either
    // side, enclosure and bay must both agree. With one on just one side the disks differ, even in
    // the same bay.
    Row const rows[] = {
        {diskIn(1, "A"), diskIn(2, "A", 1), true}, {diskIn(1, "A"), diskIn(1, "B"), false},
        {diskIn(1, ""), diskIn(1, ""), true},      {diskIn(1, ""), diskIn(2, ""), false},
        {diskIn(1, ""), diskIn(1, "", 1), false},  {diskIn(1, "A"), diskIn(1, ""), false},
        {diskIn(1, ""), diskIn(1, "A"), false},
    };
    for (Row const& row : rows) {
        SCOPED_TRACE(&row - rows);
        // "Z" stands at opposite ends of the two lists, so a match has to come from identity and
        // not from position.
        KavrelPhysicalDisks const lastSeen = {diskIn(8, "Z"), row.before};
        KavrelPhysicalDisks const current = {row.now, diskIn(8, "Z")};
        // The outputs start with three entries that must be gone afterwards: the functions replace
        // what a vector held and don't append to it.
        KavrelPhysicalDisks added(3);
        KavrelPhysicalDisks removed(3);
        findNewKQPhysicalDisks(lastSeen, current, added);
        findRemovedKQPhysicalDisks(lastSeen, current, removed);
        ASSERT_EQ(added.size(), row.same ? 0U : 1U);
        ASSERT_EQ(removed.size(), added.size());
        if (!row.same) {
            EXPECT_EQ(added[0].getSerialNumber(), row.now.getSerialNumber());
            EXPECT_EQ(removed[0].getSerialNumber(), row.before.getSerialNumber());
        }
    }
    KavrelPhysicalDisks const disks = {diskIn(1, ""), diskIn(2, "B")};
    // An empty serial number searches by place, here enclosure 0 and bay 2, and accepts a disk
    // that has a serial number. "B" is found at index 1 although bay 1 holds another disk. "A"
    // doesn't fall back on bay 1: a serial number that matches nothing gives -1.
    EXPECT_EQ(findPhysicalDiskInVector("", 0, 2, disks), 1);
    EXPECT_EQ(findPhysicalDiskInVector("B", 0, 1, disks), 1);
    EXPECT_EQ(findPhysicalDiskInVector("A", 0, 1, disks), -1);
}

TEST(LogicalDisk, CompareNewAndRemoved) {
    using Volume = KavrelLogicalDisk;
    KavrelLogicalDisks volumes(3);
    volumes[1].setSerialNumber("1");
    volumes[2].setSerialNumber("2");
    // A volume is found by its serial number. The percentage isn't a change, so a rebuild that
    // merely moves on gives 0.
    expectMasks<Volume>(volumes,
                        {
                            {0, [](Volume& v) { v.setPercentComplete(5); }},
                            {1, [](Volume& v) { v.setSerialNumber("3"); }},
                            {2, [](Volume& v) { v.setTotalBlocks(1); }},
                            {4, [](Volume& v) { v.setDriveLabel("x"); }},
                            {8, [](Volume& v) { v.setTolerance(KavrelLogicalToleranceEnum::RAID6); }},
                            {16, [](Volume& v) { v.setStatus(KavrelLogicalDiskStatusEnum::Failed); }},
                        });
    // volumes[0] is in both lists, at different positions, and so must appear in neither result.
    KavrelLogicalDisks const lastSeen = {volumes[0], volumes[1]};
    KavrelLogicalDisks const current = {volumes[2], volumes[0]};
    EXPECT_THAT(findNewKQLogicalDisks(lastSeen, current),
                ElementsAre(testing::Property(&Volume::getSerialNumber, "2")));
    EXPECT_THAT(findRemovedKQLogicalDisks(lastSeen, current),
                ElementsAre(testing::Property(&Volume::getSerialNumber, "1")));
}

TEST(Enclosure, CompareNewAndRemoved) {
    using E = KavrelEnclosure;
    // compare() goes by the enclosure box number: taking over the neighbour's serial number gives
    // 0, and a box number not in the list gives 1. The find functions further down go by the
    // serial number first.
    expectMasks<E>(
        {enclosureAt(0, "A"), enclosureAt(3, "B")},
        {
            {0, [](E& e) { e.setSerialNumber("A"); }},
            {1, [](E& e) { e.setEnclosureBoxNumber(1); }},
            {6, [](E& e) { e.setFanStatus(EnclosureFanStatusTypeEnum::Failed); }},
            {8, [](E& e) { e.setPowerSupplyStatus(EnclosurePowerSupplyStatusTypeEnum::NonRedundant); }},
            {16, [](E& e) { e.setTempSensorStatus(EnclosureTempSensorStatusTypeEnum::OK); }},
            {32, [](E& e) { e.setBoxNumber(2); }},
            {0,
             [](E& e) {
                 e.setPaths({path("1I", 1, 5), path("2I")});
             }},
            {320,
             [](E& e) {
                 // The order of the paths matters here, unlike for disks: the same two ports
                 // exchanged give 256 + 64.
                 e.setPaths({path("2I"), path("1I")});
             }},
        });

    // The last column says whether the enclosure was exchanged for another. The first row changes
    // index and ports under one serial number and is no exchange. Where both serial numbers are
    // empty, another index is enough for one, and so are the same ports in another order.
    std::tuple<E, E, size_t> const rows[] = {
        {enclosureAt(0, "A"), enclosureAt(1, "A", {}), 0},
        {enclosureAt(0, "A"), enclosureAt(0, "B"), 1},
        {enclosureAt(0, ""), enclosureAt(0, ""), 0},
        {enclosureAt(0, ""), enclosureAt(1, ""), 1},
        {enclosureAt(0, "A"), enclosureAt(0, ""), 1},
        {enclosureAt(0, ""), enclosureAt(0, "A"), 1},
        {enclosureAt(0, ""), enclosureAt(0, "", {"2I", "1I"}), 1},
    };
    for (auto const& [before, now, exchanged] : rows) {
        // Enclosure 9 is in the second list alone, so there is one more new enclosure than were
        // exchanged, while the removed ones match that number exactly.
        EXPECT_EQ(findNewKQEnclosures({before}, {now, enclosureAt(9, "Z")}).size(), exchanged + 1);
        EXPECT_EQ(findRemovedKQEnclosures({before}, {now, enclosureAt(9, "Z")}).size(), exchanged);
    }
}

TEST(Array, NewAndRemovedGoByTheExactID) {
    // The two IDs differ by a single space, so a comparison that ignored spacing would take the
    // arrays for one. The same output vector serves both calls without being emptied in between;
    // the functions have to do that.
    KavrelCTUArrays arrays(2);
    arrays[0].setArrayID("d 1 s");
    arrays[1].setArrayID("d  1 s");
    KavrelCTUArrays out(4);
    findNewKQCTUArrays({arrays[0]}, arrays, out);
    EXPECT_THAT(out, ElementsAre(testing::Property(&KavrelCTUArray::getArrayID, "d  1 s")));
    findRemovedKQCTUArrays({arrays[0]}, arrays, out);
    EXPECT_THAT(out, IsEmpty());
}

TEST(Paths, NewOnesAndTexts) {
    KavrelPhysicalPaths out(2);
    // Port and box together identify a path. 1I with another status is already known, 2I in box 4
    // is new, and so is 1E. The two entries that the output began with are dropped.
    findNewKQPhysicalPaths({path("1I"), path("2I")}, {path("1I", 1, 5), path("2I", 4), path("1E")}, out);
    EXPECT_EQ(pathsToPortStr(out), "2I,1E");
    EXPECT_EQ(pathsToUserStr(out, 0), "Port: 2I Box: 4 Bay: 0,Port: 1E Box: 1 Bay: 0");
    EXPECT_EQ(findPortInPathsList("1E", out), 1);
    EXPECT_FALSE(isPortInPaths("1I", out));
    EXPECT_EQ(pathsToPortStr({}) + pathsToUserStr({}, 3), "");
}

TEST(ControllerData, Compare) {
    using D = KavrelControllerData;
    // Flips one bit in one byte of the null location. A difference in byte 2 is reported, one in
    // byte 0 is not.
    auto const inByte = [](size_t index) {
        physloc_t location = BMC_physloc_NULL;
        location.byte[index] ^= 1;
        return location;
    };
    KavrelControllerAddress address;
    address.set_device_node("/dev/sg0");
    // One setter can touch two bits: setInstanceID() gives 0x1 for its number and 0x8 for its
    // address. The other way round, internal and external ports share 0x400000, and SCSI buses and
    // cache status share 0x800000. An empty text counts as a change because a new record doesn't
    // start with empty ones. A change of controller status or backup power source alone gives 0.
    Masks<D> const cases = {
        {0x1, [](D& d) { d.setInstanceID(1, {}); }},
        {0x2, [&](D& d) { d.setPhysloc(inByte(2)); }},
        {0, [&](D& d) { d.setPhysloc(inByte(0)); }},
        {0x4, [](D& d) { d.setControllerSerialNumber("notset"); }},
        {0x8, [&](D& d) { d.setInstanceID(0, address); }},
        {0x10, [](D& d) { d.setControllerType(controllerTypeEnum::SerialATA); }},
        {0x20, [](D& d) { d.setControllerOperationalStatus(controllerOperationalStatusEnum::OK); }},
        {0x40, [](D& d) { d.setFWVersion(""); }},
        {0x80, [](D& d) { d.setManufacturer(""); }},
        {0x100, [](D& d) { d.setModel(""); }},
        {0x200, [](D& d) { d.setQDVSupportedType(QDVSupportedTypeEnum::No); }},
        {0x400, [](D& d) { d.setBatteryStatus(batteryStatusEnum::OK); }},
        {0x800, [](D& d) { d.setCacheBoardPresent(cacheBoardPresentEnum::No); }},
        {0x1000, [](D& d) { d.setCacheHasBattery(cacheHasBatteryEnum::No); }},
        {0x2000, [](D& d) { d.setCacheState(cacheStateEnum::OK); }},
        {0x4000, [](D& d) { d.setCacheParityReadErrors(1); }},
        {0x8000, [](D& d) { d.setCacheParityWriteErrors(1); }},
        {0x10000, [](D& d) { d.setCacheReadPercent(1); }},
        {0x20000, [](D& d) { d.setCacheWritePercent(1); }},
        {0x40000, [](D& d) { d.setCacheSerialNumber(""); }},
        {0x80000, [](D& d) { d.setCacheSizeInBytes(1); }},
        {0x100000, [](D& d) { d.setRebuildPriority(rebuildPriorityEnum::Low); }},
        {0x200000, [](D& d) { d.setExpandPriority(expandPriorityEnum::Low); }},
        {0x400000, [](D& d) { d.setNumberOfSASInternalPorts(1); }},
        {0x400000, [](D& d) { d.setNumberOfSASExternalPorts(1); }},
        {0x800000, [](D& d) { d.setNumberOfSCSIBuses(1); }},
        {0x800000, [](D& d) { d.setCacheStatus(cacheStatusEnum::OK); }},
        {0, [](D& d) { d.setControllerStatus(controllerStatusEnum::Error); }},
        {0, [](D& d) { d.setCacheBackupPowerSource(cacheBackupPowerSourceEnum::Battery); }},
    };
    for (auto const& row : cases) {
        D data;
        row.second(data);
        EXPECT_EQ(data.compare(D()), row.first) << "case " << &row - cases.data();
    }
}

TEST(ControllerData, SlotAndAddress) {
    KavrelControllerData data;
    EXPECT_EQ(data.getPCISlotNumber(), -1);
    data.setPhysloc({{0x25, 0, 200}});
    EXPECT_EQ(data.getPCISlotNumber(), 200);
    // The first byte decides whether the third is used as a slot. With 0x24 the 3 is ignored and
    // the slot is 0, which differs from the -1 of a location that was not set.
    data.setPhysloc({{0x24, 0, 3}});
    EXPECT_EQ(data.getPCISlotNumber(), 0);

    KavrelControllerAddress address;
    // A node name that is too long is cut to 1023 characters. The eight bytes of the LUN address
    // are printed as characters, a and not 61.
    address.set_device_node(std::string(2000, 'x').c_str());
    address.set_lunaddress("abcdefgh");
    EXPECT_EQ(address.get_device_node(), std::string(1023, 'x'));
    EXPECT_EQ(address.toString(), "a:b:c:d:e:f:g:h");
}

template <typename Record>
void expectLifeLogged(std::string const& name) {
    using Line = LogCapture::Line;
    // The capture starts before the records are made, and each record has a block of its own so
    // that its destruction is logged before the lines are read. Without a logger a record is
    // silent when constructed but still logs its destruction, under an empty name.
    LogCapture const log;
    { Record const record(Logger("Test")); }
    { Record const withoutLogger; }
    EXPECT_THAT(log.lines(), ElementsAre(Line{Logger::Level::Info, "Test:" + name, "cxtor()"},
                                         Line{Logger::Level::Info, "Test:" + name, "dxtor()"},
                                         Line{Logger::Level::Info, "", "dxtor()"}));
}

TEST(Records, LogTheirConstructionAndDestruction) {
    expectLifeLogged<KavrelControllerData>("KavrelControllerData");
    expectLifeLogged<KavrelLogicalDisk>("KavrelLogicalDisk");
    expectLifeLogged<KavrelPhysicalDisk>("KavrelPhysicalDisk");
    expectLifeLogged<KavrelCTUArray>("KavrelCTUArray");
    expectLifeLogged<KavrelEnclosure>("KavrelEnclosure");
    expectLifeLogged<KavrelPhysicalPath>("KavrelPhysicalPath");
}

TEST(DisplayTexts, AtTheEndsOfTheirTablesAndBeyond) {
    // The numbers lie on both sides of the table's ends, 0 and 20, so an index outside has to give
    // the fallback text and not read past the table.
    EXPECT_EQ(texts(KavrelControllerData::cacheStateToStr, {-1, 0, 20, 21}),
              "illegal cache state value|None|Capacitor-based cache module capacitor failed to "
              "charge|illegal cache state value");
    EXPECT_EQ(texts(KavrelControllerData::qdvToStr, {-1, 3, 4}),
              "illegal QDV value|Not Available|illegal QDV value");
    EXPECT_EQ(texts(Disk::diskStatusToStr, {1, 3, 4, 0x8001, 0x8007}),
              "OK|Error|Error|Unknown|Not Authenticated");
    EXPECT_EQ(texts(Disk::diskConfigToStr, {4, 5}), "Non RAID|illegal config  value");
    // The code is shown in hex with at least two digits, and -1 as the full 0xffffffff. 0x09 and
    // 0x2c are gaps between known codes, so checking the range alone would not do.
    EXPECT_EQ(
        texts(Disk::diskLastFailureReasonToStr, {0, 9, 0x2B, 0x2C, 0x42, 0x43, 0x83, 0xFF, -1}),
        "None(0x00)|Unrecognized(0x09)|WriteRetriesFailed(0x2b)|Unrecognized(0x2c)|UnexpectedReplacement("
        "0x42)|Unrecognized(0x43)|OfflineEraseComplete(0x83)|Unknown(0xff)|Unrecognized(0xffffffff)");
    EXPECT_EQ(texts(KavrelLogicalDisk::statusToStr, {2, 4, 5, 0x800F, 0x8010}),
              "Ok|Failed|illegal value|Ejected|illegal value");
    EXPECT_EQ(texts(KavrelLogicalDisk::toleranceToStr, {3, 11, 12}),
              "RAID 1 + 0|No RAID|illegal tolerance value");
    EXPECT_EQ(texts(KavrelEnclosure::FanStatusToStr, {0x8000, 0x8003, 0x8004}),
              "Not Detected|Failed|Unknown");
    EXPECT_EQ(texts(KavrelPhysicalPath::statusToStr, {0, 4, 6}), "Unknown|Unknown|Not Configured");
}

}  // namespace
