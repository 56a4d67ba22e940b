/*
 * Runs a whole adapter through polls of a simulated machine, then checks the ordered drive list
 * and the box table by themselves. The fixture tests change the machine by JSON paths, poll it
 * with update and compare the records under root and hba; set changes it without a poll, and start
 * begins again with a fresh adapter. Drive statuses come in the order first, second, spare,
 * archive, flash. There 2 is ok, 3 a predicted failure, 5 failed, 6 missing, 10 worn out and 12 a
 * carrier that isn't accepted. Conditions rise from 2 for ok to 4 for the worst.
 */
#include "ManagedResourceAdapters/SasHbaMRA/CsmiAccess.h"
#include "SampleAdapter.h"

using testing::ElementsAre;

using Adapters = SampleAdapter;

TEST_F(Adapters, OfTheSample) {
    EXPECT_EQ(countOf(hba), 1);
    EXPECT_STREQ(hba->slotText, "Slot 2");
    EXPECT_STREQ(hba->firmwareVersion, "1.23.4.0");
    EXPECT_STREQ(hba->biosVersion, "6.18.5.0");
    EXPECT_STREQ(hba->serialNumber, "SH8X00452");
    EXPECT_EQ(numbers(hba->hbaIndex, hba->slotNumber, hba->modelCode, hba->controllerCondition,
                      hba->condition, overall(), hba->firstUpdateDone),
              numbers(0, 2, 3, 2, 2, 2, 0));
    // The start has already polled once, so root has its flag set, while the adapter's own flag
    // stays 0 until the next update.
    EXPECT_EQ(numbers(root.worstCondition, root.firstUpdateDone, root.revision[0]), numbers(2, 1, 9));

    // Once the adapter sits on another bus, the old slot must not linger: 255 and an empty text
    // replace 2 and "Slot 2".
    update({{"status", 2}, {"pci/bus", 99}});
    EXPECT_EQ(numbers(hba->controllerCondition, root.worstCondition, hba->slotNumber, hba->firstUpdateDone),
              numbers(3, 3, 255, 1));
    EXPECT_STREQ(hba->slotText, "");
    update({{"status", 3}});
    EXPECT_EQ(hba->controllerCondition, SasCondition::Other);
}

// Adapters are found by trying numbers, one try for each matching PCI function. Here 13 functions
// match, which gives the indexes 0 to 12. Two tries go to control node 0, for the numbers in the
// ioc names under /proc/mpt; in text order "ioc10" precedes "ioc2". The other 11 go to the numbers
// 0 to 10 on control node 1.
TEST_F(Adapters, AreTriedOverBothControlNodes) {
    json functions = json::array();
    json adapters = json::array();
    auto const add = [&](int control, int number) {
        functions.push_back(
            {{"bus", functions.size()}, {"classCode", 1}, {"subClassCode", number % 2 ? 7 : 0}});
        adapters.push_back({{"control", control},
                            {"number", number},
                            {"serialNumber", std::to_string(control) + "/" + std::to_string(number)}});
    };
    add(0, 2);
    add(0, 10);
    for (int number = 0; number < 11; number++) {
        add(1, number);
    }
    // Neither of these two may add a try, one for its subclass and one for its class. If they
    // counted, 15 tries would reach the adapter with number 11 below.
    functions.push_back({{"bus", 90}, {"classCode", 1}, {"subClassCode", 4}});
    functions.push_back({{"bus", 91}, {"classCode", 2}, {"subClassCode", 0}});
    adapters.push_back({{"control", 1}, {"number", 11}, {"serialNumber", "beyond the count"}});
    // Element 3 is number 1 on control node 1, after 0/2, 0/10 and 1/0. Its refusal leaves index 3
    // unused; the later adapters don't move up.
    adapters[3]["answers"]["controllerConfig"]["returnCode"] = 3;
    FreeSasList(&root);
    machine = sim::Machine::make(
        {{"pci", functions}, {"sasAdapters", adapters}, {"devices", machine->get("/devices")}});
    for (std::string const name : {"ioc2", "ioc10", "version"}) {
        machine->writeFile("/proc/mpt/" + name, "");
    }
    // Pairs each index with "control/number", so an adapter listed under the wrong index shows up.
    auto const found = [&] {
        update();
        std::vector<std::string> serials;
        for (SasHbaRecord const* each : SasList(root.hbaList)) {
            serials.push_back(std::to_string(each->hbaIndex) + "=" + each->serialNumber);
        }
        return serials;
    };
    EXPECT_EQ(CreateSasLists(&root), 0);
    EXPECT_THAT(found(), ElementsAre("0=0/10", "1=0/2", "2=1/0", "4=1/2", "5=1/3", "6=1/4", "7=1/5", "8=1/6",
                                     "9=1/7", "10=1/8", "11=1/9", "12=1/10"));

    // Listed again with fewer functions: the last try fails.
    SasHbaRecord const* const kept = root.hbaList;
    // Four functions are left, so the tries are 0/10, 0/2, 1/0 and 1/1. The refusal now comes last
    // and the result is -1, whereas the same refusal amid 13 tries gave 0.
    functions.erase(functions.begin() + 4, functions.end());
    machine->set("/pci", functions);
    EXPECT_EQ(CreateSasLists(&root), -1);
    // An adapter that is found again keeps its record, and with it what earlier updates learned.
    EXPECT_TRUE(root.hbaList == kept);
    EXPECT_THAT(found(), ElementsAre("0=0/10", "1=0/2", "2=1/0"));

    // Having nothing to try is no error: the result is 0, the list empties and the worst condition
    // falls back to Other.
    machine->set("/pci", json::array());
    EXPECT_EQ(CreateSasLists(&root), 0);
    EXPECT_THAT(found(), ElementsAre());
    EXPECT_EQ(root.worstCondition, SasCondition::Other);
}

// The second adapter, on host 9, has a drive with target 2 and a node for it. Matching by target
// alone could give /dev/sg255 to a drive of the first adapter. In the path below, "~1" is the JSON
// pointer's escape for a slash.
TEST_F(Adapters, MapOnlyTheNodesOfTheirOwnHost) {
    machine->set("/sasAdapters/1", {{"number", 5}, {"host", 9}, {"drives", {{"other", {{"target", 2}}}}}});
    machine->set("/devices/~1dev~1sg255", {{"driver", "sasAdapter"}, {"adapter", 1}, {"target", 2}});
    update();
    EXPECT_STREQ(drive(archive).osDeviceName, "/dev/sg2");
}

namespace {

/// The requests that may fail without a part being missed.
std::vector<std::string> const harmless = {
    "controllerConfig", "controllerStatus", "raidInfo",      "raidConfig",        "hostInfo",
    "location",         "carrierInfo",      "serialNumber",  "exceptionsControl", "geometry",
    "grownDefects",     "exceptionsLog",    "supportedLogs", "workloadLog",       "identifyDevice",
    "logDirectory",     "sesConfiguration", "sesStatus",     "sesSlots"};

}  // namespace

TEST_F(Adapters, EachRequestFailsInTurn) {
    struct {
        std::string request;
        /// After one update in which it fails.
        std::vector<int> statuses;
        // How many are left in the lists after that update. Without reportGeneral or discover the
        // shelf can't be found, so its box goes, while the volume stays in all cases.
        size_t volumes, boxes;
        int overall;
    } const cases[] = {
        {"phyInfo", {2, 2, 2, 6, 6}, 1, 1, 4},       {"raidConfig", {2, 2, 2, 2, 2}, 1, 1, 2},
        {"inquiry", {2, 2, 2, 6, 6}, 1, 1, 4},       {"capacity", {2, 2, 2, 2, 5}, 1, 1, 4},
        {"reportGeneral", {2, 2, 2, 6, 6}, 1, 0, 4}, {"discover", {2, 2, 2, 6, 6}, 1, 0, 4},
    };
    // Withdrawing the failures must bring everything back within one update. The cases share one
    // adapter, so whatever stayed wrong here would spoil the next case.
    auto const recovers = [&] {
        update({{"answers", nullptr}});
        EXPECT_THAT(statuses(), ElementsAre(2, 2, 2, 2, 2));
        EXPECT_EQ(numbers(volume().status, box().condition, drive(flash).ssdWearStatus, overall()),
                  numbers(2, 2, 2, 2));
        EXPECT_STREQ(drive(archive).locationText, "Port 1I Box 1 Bay 1");
        EXPECT_STREQ(box().serialNumber, "SHELF0214");
        EXPECT_EQ(drive(first).speedCode, SasDriveSpeed::Rpm15000);
    };
    for (auto const& each : cases) {
        // The adapter answers these two itself, so they can't fail with a status or connection of
        // a device. That makes 2 requests with 2 failures and 4 with 4, or 20 rounds.
        bool const passedOn = each.request != "phyInfo" && each.request != "raidConfig";
        for (std::string const failure : {"errno", "returnCode", "status", "connection"}) {
            if (!passedOn && (failure == "status" || failure == "connection")) {
                continue;
            }
            SCOPED_TRACE(each.request + " " + failure);
            update({{"answers/" + each.request + "/" + failure, 2}});
            EXPECT_EQ(statuses(), each.statuses);
            EXPECT_EQ(numbers(countOf(hba->logDrvList), countOf(hba->boxList), overall()),
                      numbers(each.volumes, each.boxes, each.overall));
            recovers();
        }
    }
    for (std::string const& request : harmless) {
        SCOPED_TRACE(request);
        json const failing = {{"answers/" + request + "/errno", EIO}};
        // Its configuration has to be read once for the adapter to exist at all, so this request
        // fails only in a later update. The others fail from the first poll on.
        if (request == "controllerConfig") {
            update(failing);
        } else {
            start(failing);
        }
        EXPECT_THAT(statuses(), ElementsAre(2, 2, 2, 2, 2));
        EXPECT_EQ(overall(), 2);
        EXPECT_STREQ(hba->slotText, "Slot 2");
        recovers();
    }
}

TEST_F(Adapters, EachRequestFailsOnFailedHardwareAndAnswersAgain) {
    struct {
        json fault;
        std::vector<int> statuses;
        // Can be worse than the drives suggest: in the first case all drives are 2 and the
        // controller alone makes it 3, in the last a fan makes it 4.
        int overall;
    } const cases[] = {
        {{{"status", 2}}, {2, 2, 2, 2, 2}, 3},
        {{{"drives/first/failed", true}, {"drives/second/failed", true}}, {5, 5, 2, 2, 2}, 4},
        {{{"drives/second/degraded", true}, {"drives/spare/failed", true}}, {2, 3, 5, 2, 2}, 3},
        {{{"drives/first/predictiveFailure", true}, {"drives/archive/predictiveFailure", true}},
         {3, 2, 2, 3, 2},
         3},
        {{{"drives/archive/solidState", true},
          {"drives/archive/enduranceUsed", 10000},
          {"drives/archive/endOfLife", true},
          {"drives/flash/enduranceUsed", 10000},
          {"drives/flash/endOfLife", true}},
         {2, 2, 2, 10, 10},
         3},
        {{{"carrier", 255}, {"enclosures/shelf/carriers", true}, {"drives/archive/slotStatus", 3}},
         {12, 12, 12, 12, 2},
         3},
        {{{"enclosures/shelf/fans", {2}}}, {2, 2, 2, 2, 2}, 4},
    };
    // With the 19 harmless ones these make 24 requests, each tried against all 7 faults.
    std::vector<std::string> requests = {"phyInfo", "inquiry", "capacity", "reportGeneral", "discover"};
    requests.insert(requests.end(), harmless.begin(), harmless.end());
    for (auto const& each : cases) {
        auto const expectTheFault = [&] {
            EXPECT_EQ(statuses(), each.statuses);
            EXPECT_EQ(numbers(overall(), countOf(hba->logDrvList), drive(second).usage, drive(spare).usage),
                      numbers(each.overall, 1, 2, 3));
        };
        start(each.fault);
        update();
        // Taken while everything answers, since it depends on the fault: the shelf with the bad
        // fan must not look better when some request fails.
        SasCondition const shelf = box().condition;
        for (std::string const& request : requests) {
            SCOPED_TRACE(each.fault.dump() + " " + request);
            update({{"answers/" + request + "/errno", EIO}});
            // The overall condition doesn't tell: missing drives make it an error without the shelf.
            if (request != "reportGeneral" && request != "discover") {
                ASSERT_EQ(countOf(hba->boxList), 1);
                EXPECT_EQ(box().condition, shelf);
            }
            if (std::ranges::count(harmless, request) != 0) {
                // A second failing update shows that the fault is really kept and not just carried
                // over once.
                update();
                expectTheFault();
            } else {
                std::vector<int> const now = statuses();
                // Stops the test before the loop below would index past the shorter of the two
                // lists.
                ASSERT_EQ(now.size(), each.statuses.size());
                for (size_t i = 0; i < now.size(); i++) {
                    // Losing an answer may make a drive look worse but never well: with {5, 5, 2,
                    // 2, 2} the last two may turn 6, but neither of the first two may turn 2.
                    EXPECT_TRUE(now[i] != 2 || each.statuses[i] == 2) << "drive " << i << " is healed";
                }
                EXPECT_GE(overall(), each.overall);
            }
            update({{"answers", nullptr}});
            expectTheFault();
        }
        // What a request hides from the very start. Without its configuration there is no adapter.
        for (std::string const& request : requests) {
            if (request != "controllerConfig") {
                SCOPED_TRACE(each.fault.dump() + " from the start " + request);
                json failing = each.fault;
                failing["answers/" + request + "/errno"] = EIO;
                start(failing);
                update({{"answers", nullptr}});
                update();
                // Compared in any order, because a drive that is found late gets a later number
                // than it has in the sample.
                EXPECT_THAT(statuses(), testing::UnorderedElementsAreArray(each.statuses));
                EXPECT_EQ(overall(), each.overall);
            }
        }
    }
}

TEST_F(Adapters, CountsAndLengthsThatLie) {
    // As a 32-bit count this is 0xFFFFFFFF. The intact count in raidConfig still limits the volume
    // to its 2 members and 1 spare.
    std::vector<uint8_t> const ones(4, 0xFF);
    update({{"answers/raidInfo/bytes", {{"24", ones}}}});
    EXPECT_EQ(numbers(volume().memberCount, volume().spareCount), numbers(2, 1));
    // Now the counts lie the other way, 0 in one reply and 255 in the other. One member remains
    // and no spare, and no drive is lost or invented.
    update({{"answers/raidInfo/bytes", {{"24", {0}}}}, {"answers/raidConfig/bytes", {{"35", {255}}}}});
    EXPECT_EQ(numbers(volume().memberCount, volume().spareCount, statuses().size()), numbers(1, 0, 5));
    // The 255 from the step before is still in place, so both counts are too large and only the
    // limit of 16 members holds.
    update({{"answers/raidInfo/bytes", {{"24", ones}}}});
    EXPECT_EQ(numbers(volume().memberCount), numbers(16));

    // Every reply filled from its first count or text to its end. What matters is what the sanitizer says.
    std::map<std::string, int> const firstByte = {
        {"controllerConfig", 72}, {"raidInfo", 20}, {"raidConfig", 35},      {"phyInfo", 20},
        {"location", 25},         {"inquiry", 8},   {"serialNumber", 2},     {"supportedLogs", 2},
        {"sesStatus", 2},         {"sesSlots", 2},  {"sesConfiguration", 2}, {"discover", 12},
        {"longCapacity", 0}};
    for (auto const& [request, offset] : firstByte) {
        // Neither filler contains a zero byte, so a text filled with it has no terminator of its
        // own.
        for (uint8_t const filler : {0xFF, 0x17}) {
            SCOPED_TRACE(request);
            // For raidInfo this covers the bytes 20 to 27, including the count at 24 used above.
            size_t const length = request == "raidInfo" ? 8 : 2100;
            start({{"answers/" + request + "/bytes",
                    {{std::to_string(offset), std::vector<uint8_t>(length, filler)}}}});
            // A copy without its terminator would run on into the next field and exceed these
            // bounds, which allow 80 and 16 characters.
            EXPECT_LT(strlen(hba->serialNumber), 81);
            EXPECT_LT(strlen(hba->firmwareVersion), 17);
            for (SasPhyDrvRecord const* each : SasList(hba->phyDrvList)) {
                EXPECT_LT(strlen(each->modelText), 41);
                EXPECT_LT(strlen(each->firmwareRevision), 9);
                EXPECT_LT(strlen(each->serialNumber), 41);
            }
            for (SasBoxRecord const* each : SasList(hba->boxList)) {
                EXPECT_LT(strlen(each->serialNumber), 24);
            }
        }
    }
}

TEST_F(Adapters, RequestsThatNoUpdateSends) {
    CsmiDriverInfo driver{};
    CsmiSataSignature signature{};
    CsmiAddress address{};
    CsmiConnectorInfo connectors{};
    set({{"answers", {{"driverInfo", {{"bytes", {{"195", {7}}}}}}, {"deviceAddress", {{"returnCode", 3}}}}}});
    EXPECT_EQ(
        numbers(CsmiSasGetDriverInfo(hba->handle, &driver), CsmiSasGetSataSignature(hba->handle, &signature),
                CsmiSasGetConnectorInfo(hba->handle, &connectors),
                CsmiSasGetScsiAddress(hba->handle, &address)),
        numbers(0, 0, 0, 0));
    EXPECT_EQ(CsmiSasGetDeviceAddress(hba->handle, &address), -1);
    // The reply was altered at byte 195. After a header of 20 bytes that is data byte 175, the
    // last of the 176 that the length announces.
    EXPECT_EQ(numbers(driver.header.length, driver.header.timeout, driver.bytes[175]), numbers(176, 60, 7));

    SasPhyDrvRecord* const ssd = FindPhyDrv(hba->phyDrvList, flash);
    ssd->bay = 0;
    // The bay is cleared first so that only this call can set it. With 2 as the fifth argument
    // nothing matches and the record stays untouched; with 3 the bay becomes 2 again.
    FindMatchingPhyDrvLocation(hba, ssd, 4, 0, 2, 0);
    EXPECT_EQ(numbers(ssd->bay, ssd->carrierSelector), numbers(0, 0));
    FindMatchingPhyDrvLocation(hba, ssd, 4, 0, 3, 0);
    EXPECT_EQ(numbers(ssd->bay, ssd->carrierSelector), numbers(2, 1));

    update({{"raidSets/1", {{"raid", "0"}, {"members", {"flash"}}}},
            {"raidSets/2", {{"raid", "0"}, {"members", {"archive"}}}},
            {"drives/flash/target", 8},
            {"drives/archive/target", 9}});
    // The volume on the archive drive wins although it has the highest number, so the order of the
    // volumes doesn't decide.
    EXPECT_EQ(FindLowestPhy(hba), &volume(3));

    // An index that isn't listed gives -1 and frees nothing. The call after it frees the adapter,
    // so hba must not be used any more.
    EXPECT_EQ(FreeHbaByIndex(&root, 1), -1);
    EXPECT_EQ(FreeHbaByIndex(&root, 0), 0);
    EXPECT_FALSE(root.hbaList);
}

// ---- The lists by themselves

TEST(Lists, AreKeptInOrder) {
    SasPhyDrvRecord drives[4] = {};
    SasPhyDrvRecord* head = nullptr;
    size_t next = 0;
    // The second 2 goes in front of the first: the places 1, 3, 2, 0 hold the numbers 1, 2, 2, 3.
    for (uint32_t const number : {3, 1, 2, 2}) {
        drives[next].driveIndex = number;
        head = InsertPhyDrv(head, &drives[next++]);
    }
    auto const order = [&] {
        std::vector<ptrdiff_t> places;
        for (SasPhyDrvRecord const* drive : SasList(head)) {
            places.push_back(drive - drives);
        }
        return places;
    };
    EXPECT_THAT(order(), ElementsAre(1, 3, 2, 0));
    // Removal goes by the record, not by its number, so the other drive 2 stays. Asking again
    // yields null, and removing the first one has to move the head.
    EXPECT_EQ(RemovePhyDrv(&head, &drives[2]), &drives[2]);
    EXPECT_EQ(RemovePhyDrv(&head, &drives[2]), nullptr);
    EXPECT_EQ(RemovePhyDrv(&head, &drives[1]), &drives[1]);
    EXPECT_THAT(order(), ElementsAre(3, 0));

    strcpy(drives[0].serialNumber, "ab12");
    // Neither case nor blanks count, so " AB 12 " finds "ab12".
    EXPECT_EQ(FindPhyDrvByName(head, {}, " AB 12 ", 7), &drives[0]);
    // Only the first 16 characters are compared: these two names differ in the 17th and still
    // match.
    strcpy(drives[0].serialNumber, "0123456789abcdefX");
    EXPECT_EQ(FindPhyDrvByName(head, {}, "0123456789abcdefY", 17), &drives[0]);
    EXPECT_EQ(ReorderDword(0x01020304), 0x04030201);
}

// The table has room for 128 boxes, sorted by adapter and then by box number, and each box holds
// its own place in tableIndex. The 129th is refused with -1.
TEST(Lists, TheBoxTable) {
    std::vector<SasBoxRecord> boxes(129);
    std::pair<uint32_t, uint8_t> const keys[] = {{1, 3}, {0, 1}, {1, 1}, {1, 2}};
    for (size_t i = 0; i < boxes.size(); i++) {
        boxes[i].hbaIndex = i < 4 ? keys[i].first : 2;
        boxes[i].boxNumber = i < 4 ? keys[i].second : 1;
    }
    testing::internal::CaptureStderr();
    for (SasBoxRecord& box : boxes) {
        EXPECT_EQ(BoxInsertInstance(&box), &box == &boxes.back() ? -1 : 0);
    }
    // The keys (0,1), (1,1), (1,2) and (1,3) take the places 0 to 3, whatever the order of
    // insertion. The box inserted last among those with equal keys stands at the end.
    EXPECT_EQ(numbers(boxes[0].tableIndex, boxes[1].tableIndex, boxes[2].tableIndex, boxes[3].tableIndex,
                      boxes[127].tableIndex),
              numbers(3, 0, 1, 2, 127));
    EXPECT_EQ(BoxRemoveInstance(&boxes.back()), -1);
    for (size_t i = 0; i < 127; i++) {
        EXPECT_EQ(BoxRemoveInstance(&boxes[i]), 0);
    }
    // With the 127 others gone, the last box has moved from place 127 to 0: each removal closes
    // the gap and renumbers what follows. Removing it too leaves the table empty for other tests.
    EXPECT_EQ(boxes[127].tableIndex, 0);
    EXPECT_EQ(BoxRemoveInstance(&boxes[127]), 0);
    // One message comes from the insertion that found no room and one from removing the box that
    // never got in.
    EXPECT_EQ(testing::internal::GetCapturedStderr(),
              "rlasasd: Storage Box Array Full\nrlasasd:Error Deleting storbox entry\n");
}
