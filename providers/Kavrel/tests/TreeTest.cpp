/*
 * Checks that the objects a running provider keeps up through changes are the ones it would make
 * if started on the changed hardware. A test changes the simulated machine and polls with
 * changeAndPoll, compares a few counts or associations, and then calls expectAsFresh, which
 * restarts the provider and compares the paths from before and after. As the restarted provider
 * stays, the next change in a test starts from a freshly made tree. Most cases run with two
 * controllers whose boxes, bays and ports are equal, so a match that ignores the controller shows
 * up as a wrong count. The last test lets a client thread call in while a disk comes and goes.
 */
#include <algorithm>
#include <atomic>
#include <thread>

#include "KavrelTest.h"

namespace TRV {

namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using Texts = std::vector<std::string>;

class KavrelTreeTest : public KavrelTest {
  protected:
    /// The classes of the paths that are among the first and not among the second.
    static Texts classesOnlyIn(std::multiset<std::string> const& these,
                               std::multiset<std::string> const& others) {
        Texts found;
        // set_difference needs sorted input, which a multiset gives. Duplicates count: two equal
        // paths against one leave one over.
        std::ranges::set_difference(these, others, std::back_inserter(found));
        for (std::string& path : found) {
            // Cuts the class name out of the path: in "ns:TRV_KQDiskDrive.Tag=1" the start is 3
            // and the dot is at 18, so 15 characters remain. Without a match, npos + 1 wraps to 0
            // and the cut begins at the front.
            size_t const start = path.find(":TRV_") + 1;
            path = path.substr(start, path.find('.', start) - start);
        }
        return found;
    }

    /// The objects are those of a provider started afresh, but for the classes given. That provider stays.
    void expectAsFresh(Texts const& kept = {}) {
        // Thousands of requests, whose log lines other tests run through.
        Logger::setLevel(Logger::Level::Warn);
#ifndef __SANITIZE_THREAD__  // they all run on this thread
        EXPECT_THAT(problems(), IsEmpty());
#endif
        // Has to be taken before the restart, which replaces the provider that followed the
        // changes.
        auto const followed = paths();
        restart();
        auto const fresh = paths();
        Logger::setLevel(Logger::Level::Info);
        EXPECT_THAT(classesOnlyIn(fresh, followed), IsEmpty());
        // A class is listed once for each path left over, so one that stays behind twice must be
        // given twice.
        EXPECT_THAT(classesOnlyIn(followed, fresh), testing::UnorderedElementsAreArray(kept));
    }

    // Model and size are the same for each new disk; the bay and the serial number tell them
    // apart. The extent's DeviceID joins model and serial number, as in "OS600-10K-THIRD".
    static json newDisk(int bay, char const* serialNumber) {
        return {{"bay", bay}, {"blocks", 1172123568}, {"model", "OS600-10K"}, {"serialNumber", serialNumber}};
    }
    static json through(Texts const& ports) {
        json paths = json::array();
        for (std::string const& port : ports) {
            paths.push_back({{"port", port}, {"box", 1}});
        }
        return paths;
    }

    /// The given key of what the instance is associated with.
    Texts associated(CmpiCpp::CmpiInstance const& instance, char const* association, char const* key) {
        Texts values;
        // The empty fields leave the result unfiltered but for the association class.
        for (auto const& other : manager.associators(instance.getPath(), {association, {}, {}, {}})) {
            values.push_back(text(other, key));
        }
        return values;
    }
    size_t linesWith(std::string const& text) {
        return std::ranges::count_if(log.texts(),
                                     [&](auto const& line) { return line.find(text) != line.npos; });
    }
};

/// Whatever happens on one controller, the other has the same boxes, bays and ports and must keep its
/// objects.
class KavrelTwoTreesTest : public KavrelTreeTest {
  protected:
    KavrelTwoTreesTest() { addSecondController(); }

    Texts const statistics = {"TRV_KQMediaAccessStatData", "TRV_KQDiskDriveMediaAccessStatData"};
};

TEST_F(KavrelTwoTreesTest, NoAssociationCrossesOver) {
    // Seven disks on each of two controllers make 14.
    EXPECT_EQ(14u, count("TRV_KQDriveCageDiskPhysicalPackage"));
    EXPECT_EQ(14u, count("TRV_KQSCSIInitiatorTargetLogicalUnitPath"));
    EXPECT_EQ(10u, count("TRV_KQStoragePoolStorageExtent"));
    EXPECT_THAT(associated(only("TRV_KQStorageSpecificCollection"),
                           "TRV_KQStorageSpecificCollectionArraySystem", "Name"),
                ElementsAre("KA80X00317", "BKA80X00317"));

    // The 1 picks the second controller, whose cage is "TRV_KQDriveCage-2-0". Its eighth disk must
    // raise the total from 14 to 15; a match by box and bay alone would tie the disk to the first
    // controller's cage too.
    changeAndPoll({{"/drives/7", newDisk(8, "LATE")}}, 1);
    auto const cage = find("TRV_KQDriveCage", "Tag", "TRV_KQDriveCage-2-0");
    EXPECT_EQ(8u, associated(cage, "TRV_KQDriveCageDiskPhysicalPackage", "Tag").size());
    EXPECT_EQ(15u, count("TRV_KQDriveCageDiskPhysicalPackage"));
    EXPECT_EQ(15u, count("TRV_KQSCSIInitiatorTargetLogicalUnitPath"));
}

TEST_F(KavrelTwoTreesTest, DiskPulledAndReplaced) {
    // Cleared so that the lines counted below come from this one removal.
    log.clear();
    changeAndPoll({{"/drives/1", nullptr}});
    EXPECT_EQ(13u, count("TRV_KQDiskDrive"));
    // Ten is what addDisk makes, associations aside, for a disk with one path, carrier firmware
    // and statistics: drive, extent, port, endpoint, three kinds of firmware, package, location
    // and statistics.
    EXPECT_EQ(10u, linesWith(" to remove"));
    EXPECT_EQ(1u, linesWith("found disk TSASPort to remove"));
    expectAsFresh();

    changeAndPoll({{"/drives/1", newDisk(2, "SECOND")}});
    expectAsFresh();
    // The third disk takes the place of the second with no poll in between, so one pass has to
    // delete the old objects and make the new ones in the same bay.
    changeAndPoll({{"/drives/1", newDisk(2, "THIRD")}});
    EXPECT_EQ(1u, associated(find("TRV_KQStorageExtent", "DeviceID", "OS600-10K-THIRD"),
                             "TRV_KQStorageExtentStorageVolume", "DeviceID")
                      .size());
    expectAsFresh();
}

TEST_F(KavrelTwoTreesTest, DiskMovedAndThenPulled) {
    changeAndPoll({{"/enclosures/1", {{"bays", 4}, {"box", 2}, {"port", "2I"}}}}, 1);
    changeAndPoll(
        {{"/drives/5/bay", 1}, {"/drives/5/enclosure", 1}, {"/drives/5/box", 2}, {"/drives/5/port", "2I"}},
        1);
    EXPECT_EQ(1u, associated(find("TRV_KQDriveCage", "Tag", "TRV_KQDriveCage-2-1"),
                             "TRV_KQDriveCageDiskPhysicalPackage", "Tag")
                      .size());
    // Still 14: the association with the old cage has to go when the one with the new cage is
    // made, or there would be 15.
    EXPECT_EQ(14u, count("TRV_KQDriveCageDiskPhysicalPackage"));
    EXPECT_THAT(problems(), IsEmpty());
    changeAndPoll({{"/drives/5", nullptr}}, 1);
    expectAsFresh();
}

TEST_F(KavrelTwoTreesTest, DisksWithoutSerialNumber) {
    // Without statistics, whose keys would coincide.
    for (int const controller : {0, 1}) {
        restartWith({{"/drives/5/serialNumber", ""}, {"/drives/5/answers/senseStatistics/status", 4}},
                    controller);
    }
    // Firmware objects are made for disks with a serial number, so they have to appear with it and
    // go with it, as in a fresh start.
    changeAndPoll({{"/drives/5/serialNumber", "FOUND"}});
    expectAsFresh();
    changeAndPoll({{"/drives/5/serialNumber", ""}});
    expectAsFresh();
    // Now the disk of the second controller goes, while its counterpart on the first has no serial
    // number either and must stay: 14 less 1.
    changeAndPoll({{"/drives/5", nullptr}}, 1);
    EXPECT_EQ(13u, count("TRV_KQDiskDrive"));
    expectAsFresh();
}

TEST_F(KavrelTwoTreesTest, ASpareTakesOverAndBecomesADataDisk) {
    auto const standsInFor = [&] {
        return associated(find("TRV_KQStorageExtent", "DeviceID", "OS600-10K-S6000C31"),
                          "TRV_KQSpareExtentStorageExtent", "DeviceID");
    };
    changeAndPoll({{"/drives/3/working", false}});
    EXPECT_THAT(standsInFor(), ElementsAre("OS600-10K-S6000C19"));
    changeAndPoll({{"/drives/3/working", true}});
    EXPECT_THAT(standsInFor(), IsEmpty());
    changeAndPoll({{"/drives/3/working", false}});
    // The provider that saw drive 3 working keeps its statistics object and association, while one
    // started after the failure makes neither. These are the two classes allowed to remain.
    expectAsFresh(statistics);

    json const members = {2, 4, 6};
    // The former spare, drive 6, becomes a data disk in place of drive 3. With no spares left,
    // both volumes of the first controller lose their redundancy sets; the two still counted
    // belong to the second.
    changeAndPoll({{"/volumes/1/drives", members},
                   {"/volumes/2/drives", members},
                   {"/volumes/1/spares", json::array()},
                   {"/volumes/2/spares", json::array()}});
    EXPECT_EQ(2u, count("TRV_KQStorageRedundancySet"));
    expectAsFresh();
}

TEST_F(KavrelTwoTreesTest, SparesComeAndGo) {
    // The new spare gives volume 0 a redundancy set, the fifth. That set has two member
    // associations, which with the 12 of the other four make 14.
    changeAndPoll({{"/volumes/0/spares", {5}}}, 1);
    EXPECT_EQ(5u, count("TRV_KQStorageRedundancySet"));
    EXPECT_EQ(14u, count("TRV_KQStorageRedundancySetStorageExtent"));
    expectAsFresh();

    // Pulling the spare leaves its set in place with status 4. A fresh provider makes no set for a
    // volume without a spare, so the set and its two members are what expectAsFresh has to allow;
    // its restart then clears them away.
    changeAndPoll({{"/drives/5", nullptr}}, 1);
    auto const set = find("TRV_KQStorageRedundancySet", "InstanceID",
                          "TRV_KQStorageRedundancySet-424b4138305830303331370000000001");
    EXPECT_EQ("4", text(set, "RedundancyStatus"));
    expectAsFresh({"TRV_KQStorageRedundancySet", "TRV_KQStorageRedundancySetStorageExtent",
                   "TRV_KQStorageRedundancySetStorageExtent"});

    changeAndPoll({{"/drives/5", newDisk(6, "SPARE")}}, 1);
    EXPECT_EQ(5u, count("TRV_KQStorageRedundancySet"));
    expectAsFresh();
}

TEST_F(KavrelTwoTreesTest, VolumeMadeAndDeleted) {
    // The volume arrives in the same pass as one of its disks, so it can be linked only after that
    // disk's objects are made.
    changeAndPoll(
        {{"/drives/7", newDisk(8, "LATE")},
         {"/volumes/3", {{"raid", "1"}, {"drives", {5, 7}}, {"spares", {6}}, {"blocksPerDrive", 9000}}}});
    EXPECT_EQ(18u, count("TRV_KQStorageExtentStorageVolume"));
    expectAsFresh();
    changeAndPoll({{"/volumes/3", nullptr}, {"/volumes/2", nullptr}});
    // The same ten as at the start of NoAssociationCrossesOver: neither deleted volume leaves a
    // difference in the pool.
    EXPECT_EQ(10u, count("TRV_KQStoragePoolStorageExtent"));
    expectAsFresh();
}

TEST_F(KavrelTwoTreesTest, EnclosureExchangedMovedAndPulled) {
    json const other = {{"bays", 8}, {"model", "Other Cage"}, {"serialNumber", "CAGE0999"}};
    changeAndPoll({{"/enclosures/0", other}, {"/drives/7", newDisk(8, "LATE")}});
    EXPECT_EQ(15u, count("TRV_KQDriveCageDiskPhysicalPackage"));
    // The new enclosure has no firmware version, so the one firmware object left is the second
    // controller's.
    EXPECT_EQ(1u, count("TRV_KQEnclosureFirmware"));
    expectAsFresh();

    changeAndPoll({{"/enclosures/0", nullptr}, {"/enclosures/1", other}, {"/drives/0/enclosure", 1}});
    // Seven disks of the second controller, plus drive 0, the one disk that was moved along to the
    // new place in the list.
    EXPECT_EQ(8u, count("TRV_KQDriveCageDiskPhysicalPackage"));
    expectAsFresh();

    changeAndPoll({{"/enclosures/0", nullptr}}, 1);
    EXPECT_EQ("1-1", text(only("TRV_KQStorageEnclosure"), "Tag"));
    expectAsFresh();
}

TEST_F(KavrelTwoTreesTest, APathIsGainedLostAndGainedAgain) {
    auto const targets = [&] {
        return associated(find("TRV_KQDiskDrive", "DeviceID", "OF200-BF2000B02"),
                          "TRV_KQDiskDriveTSASSCSIProtocolEndpoint", "Name");
    };
    changeAndPoll({{"/drives/5/paths", through({"1I", "2I"})}}, 1);
    EXPECT_EQ(15u, count("TRV_KQSCSIInitiatorTargetLogicalUnitPath"));
    auto const withBoth = paths();
    // A lost path keeps its objects, so the paths stay equal whichever of the two is missing, and
    // a path that returns makes no second set.
    for (Texts const& ports : {Texts{"1I"}, Texts{"1I", "2I"}, Texts{"2I"}, Texts{"1I", "2I"}}) {
        changeAndPoll({{"/drives/5/paths", through(ports)}}, 1);
        EXPECT_TRUE(withBoth == paths());
    }
    expectAsFresh();

    // Two at once, of ports that the controller doesn't list.
    changeAndPoll({{"/drives/5/paths", through({"3I", "1I", "4I"})}}, 1);
    // Ports 1I and 2I hold the numbers 0 and 1 from before, although 2I is now lost; the two new
    // paths get the next free ones, 2 and 3.
    EXPECT_THAT(targets(), ElementsAre("OF200-BF2000B02:0", "OF200-BF2000B02:1", "OF200-BF2000B02:2",
                                       "OF200-BF2000B02:3"));
    // Unchanged, because addPath ties a disk's endpoint to an initiator of the same port, and 3I
    // and 4I have none.
    EXPECT_EQ(15u, count("TRV_KQSCSIInitiatorTargetLogicalUnitPath"));
    EXPECT_THAT(problems(), IsEmpty());
}

TEST_F(KavrelTreeTest, APassWithoutAChangeMakesAndDeletesNothing) {
    // Lets pending work finish before the log is cleared, so that the lines read below belong to
    // the pass after the change.
    poll();
    log.clear();
    changeAndPoll({{"/drives/0/sectorsRead", 5}});
    for (auto const& line : log.lines()) {
        if (line.source.find(":TRV_KQ") != std::string::npos) {
            EXPECT_THAT(line.text, testing::Not(testing::HasSubstr("xtor"))) << line.source;
        }
    }
}

TEST_F(KavrelTreeTest, IdentifyWhileAPassDeletesTheDisk) {
    json const disk = machine->get("/arrays/0/drives/5");
    auto const path = find("TRV_KQDiskDrive", "DeviceID", "OF200-F2000B02").getPath();
    std::atomic<int> calls = 0;
    // Declared after the counter and the path it uses, so it is destroyed first. If an ASSERT
    // below returns early, the jthread's destructor requests the stop and joins.
    std::jthread client([&](std::stop_token const& stop) {
        while (!stop.stop_requested()) {
            EXPECT_THAT(identify(path), testing::AnyOf("0", "2", "17"));
            EXPECT_THAT(manager.enumInstances("root/cimv2", "VELK_KQStorageExtent").size(),
                        testing::AnyOf(6u, 7u));
            ++calls;
        }
    });
    // Even rounds remove the disk and odd ones put it back. The tenth is round 9, so the disk is
    // there at the end and identify has to give "0".
    for (int round = 0; round < 10; ++round) {
        // In one step, without writing back the lights that the client sets.
        machine->set("/arrays/0/drives/5", round % 2 == 0 ? json() : disk);
        ASSERT_TRUE(sim::eventbroker::lookNow());
        // Waits for a client call to finish between the refresh and the poll, the moment when the
        // hardware has changed and the objects haven't been brought in line yet.
        int const before = calls;
        ASSERT_TRUE(sim::waitFor([&] { return calls > before; }));
        poll();
    }
    client.request_stop();
    client.join();
    EXPECT_EQ("0", identify(path));
    changeAndPoll({{"/drives/5", nullptr}});
    EXPECT_EQ("17", identify(path));
}

}  // namespace

}  // namespace TRV
