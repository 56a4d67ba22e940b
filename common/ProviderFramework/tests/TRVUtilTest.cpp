/*
 * Tests the TRVUtil helpers one by one: version strings, PCI paths, argument and key checks, flag
 * files, the server id and status posts. Where a helper looks at the system, the test first sets
 * up a sim::Machine with the files and owners it needs; where it calls the broker, a
 * sim::ObjectManager takes the call and a StatusReceiver records it. The broker and the server id
 * outlive a single call, so the order of steps within those tests matters.
 */
#include <gmock/gmock.h>
#include <sys/stat.h>
#include <unistd.h>

#include <nlohmann/json.hpp>

#include "CmpiCpp/CmpiStatus.h"
#include "Logger/LogCapture.h"
#include "Machine/Machine.h"
#include "ManagedResourceInterfaces/SmBios/testing/SmBiosTable.h"
#include "ObjectManager/ObjectManager.h"
#include "ProviderFramework/testing/StatusReceiver.h"
#include "ProviderFramework/util/Arrays.h"
#include "ProviderFramework/util/TRVUtil.h"

namespace {

using CmpiCpp::CmpiData;
using TRV::StatusReceiver;
using TRV::TRVUtil;

// Parts count from 0, and only pieces with a number count: "T.2.10" has 2 as part 0, and "..7."
// has 7. A digit isn't needed at the front, as "F3.1" yields 0 for its first part. Numbers are cut
// to 16 bits, so 70000 becomes 70000 - 65536 = 4464.
TEST(TRVUtil, TakesVersionsApart) {
    constexpr struct {
        char const* version;
        int part;
        bool found;
        uint16_t value;
    } CASES[] = {
        {"2.10.61", 0, true, 2},       {"2.10.61", 2, true, 61},
        {"2.10.61", 3, false, 0xFFFF}, {"2.10.61", -1, false, 0xFFFF},
        {"T.2.10", 0, true, 2},        {"T.2.10", 1, true, 10},
        {"T", 0, false, 0xFFFF},       {"F3.1", 0, true, 0},
        {"1.70000", 1, true, 4464},    {"1.99999999999999999999", 1, true, 0xFFFF},
        {"..7.", 0, true, 7},          {"..7.", 1, false, 0xFFFF},
        {"", 0, false, 0xFFFF},
    };
    for (auto const& test : CASES) {
        SCOPED_TRACE(std::string(test.version) + " part " + std::to_string(test.part));
        // Starts at a value that no case expects, so that a call that leaves it alone fails the
        // test: a missing part has to set 0xFFFF.
        uint16_t value = 1;
        EXPECT_EQ(TRVUtil::stringVersionGetPart(test.version, value, test.part), test.found);
        EXPECT_EQ(value, test.value);
    }
    // A letter may follow the digits but not lead them, and an empty version passes.
    EXPECT_TRUE(TRVUtil::validateVersion("2.10b"));
    EXPECT_TRUE(TRVUtil::validateVersion(""));
    EXPECT_FALSE(TRVUtil::validateVersion("x2.1"));
    EXPECT_FALSE(TRVUtil::validateVersion("2. 1"));
}

TEST(TRVUtil, NamesPCIDevicesByTheirAddress) {
    // The key shows how each number is written: 1 is padded to four digits, 0x1a stays
    // hexadecimal, and 31 is decimal, or it would read 1f.
    auto const path = TRVUtil::getPCIDevicePath(1, 0x1a, 31, 2);
    EXPECT_EQ(path.getKey("DeviceID").as<std::string>(), "QZT:TRV_PCIDevice:0001:1a:31.2");
    EXPECT_EQ(path.getKey("SystemName").as<std::string>(), path.getHost());
}

TEST(TRVUtil, ChecksArgumentsAndKeys) {
    auto args = CmpiCpp::makeCmpiArgs(nullptr);
    args.addArg("Status", uint16_t{3});
    EXPECT_EQ(TRVUtil::getArg(args, "Status", CMPI_uint16), CmpiData(uint16_t{3}));
    // Turns the thrown status into "CODE MESSAGE" so that one comparison checks both. An empty
    // result means that nothing was thrown. Code 4 is CMPI_RC_ERR_INVALID_PARAMETER.
    auto const failure = [&args](char const* name, uint16_t type) {
        try {
            TRVUtil::getArg(args, name, type);
        } catch (CmpiCpp::CmpiStatus const& status) {
            return std::to_string(status.getRC()) + " " + status.getMsg();
        }
        return std::string();
    };
    EXPECT_EQ(failure("Status", CMPI_string), "4 Argument 'Status' has bad type uint16, expecting string");
    EXPECT_EQ(failure("ClassName", CMPI_string), "4 Argument 'ClassName' not present");
    // Adding the name again replaces the number with an array. An array of the right element type
    // still has to be refused.
    args.addArg("Status", TRV::toArray(std::vector<uint16_t>{3}));
    EXPECT_EQ(failure("Status", CMPI_uint16),
              "4 Argument 'Status' has bad type uint16 array, expecting uint16");

    std::string id;
    auto path = CmpiCpp::makeCmpiObjectPath(nullptr, "root/qzt", "TRV_Fan");
    EXPECT_FALSE(TRVUtil::getInstanceID(path, id));
    path.addKey("Tag", "1");
    EXPECT_FALSE(TRVUtil::getInstanceID(path, id));
    path = CmpiCpp::makeCmpiObjectPath(nullptr, "root/qzt", "TRV_Fan");
    // The right key with a number in it is no id either; only the string added below counts.
    path.addKey("InstanceID", uint16_t{1});
    EXPECT_FALSE(TRVUtil::getInstanceID(path, id));
    path.addKey("InstanceID", "QZT:1");
    EXPECT_TRUE(TRVUtil::getInstanceID(path, id));
    EXPECT_EQ(id, "QZT:1");
}

TEST(TRVUtil, FlagFilesCountOnlyWhenTheyAreRoots) {
    // Gives one path to user 500 before the file exists. The other two files are root's, so they
    // are the ones that count.
    auto const machine = sim::Machine::make({{"owners", {{"/tmp/TRV.heartbeats", 500}}}});
    EXPECT_FALSE(TRVUtil::PerfmonEnabled());
    machine->writeFile("/tmp/TRVPerfmon", "");
    machine->writeFile("/tmp/TRV.heartbeats", "");
    machine->writeFile("/tmp/TRV.test", "");
    EXPECT_TRUE(TRVUtil::PerfmonEnabled());
    EXPECT_FALSE(TRVUtil::HeartBeatIndicationsEnabled());

    // The first call uses the file up, so one file enables the test indications for a single call.
    EXPECT_TRUE(TRVUtil::TestIndicationsEnabled());
    EXPECT_FALSE(TRVUtil::TestIndicationsEnabled());

    machine->set("/owners", {{"/tmp/TRV.test", 500}});
    machine->writeFile("/tmp/TRV.test", "");
    EXPECT_FALSE(TRVUtil::TestIndicationsEnabled());
    // Without the entry the file would count as root's, if it were still there. The false shows
    // that the refused check above has removed it too.
    machine->remove("/owners");
    EXPECT_FALSE(TRVUtil::TestIndicationsEnabled());

    machine->set("/owners", {{"/tmp/TRV.test", 500}});
    // symlink() fails when the name is taken, so this also relies on the earlier check having
    // removed the file.
    ASSERT_EQ(symlink("/tmp/TRVPerfmon", "/tmp/TRV.test"), 0);
    struct stat target {};
    // stat() follows the link and reports root as the owner. This makes sure that the case can
    // tell a check of the link itself from one of its target.
    ASSERT_EQ(stat("/tmp/TRV.test", &target), 0);
    ASSERT_EQ(target.st_uid, 0U);
    EXPECT_FALSE(TRVUtil::TestIndicationsEnabled()) << "a user's link to a file of root's";
    sim::Machine::unload();
}

// An empty answer must not be remembered, or the second call would miss the id that has appeared
// by then. The last call runs after the machine is gone and can only answer from memory. The id
// stays for the rest of the process, so the empty case has to come first.
TEST(TRVUtil, RemembersTheServerIdOnceItIsKnown) {
    Logger logger("TRVTest");
    auto const machine = sim::Machine::make(nlohmann::json::object());
    machine->writeFile(smbios::devicePath, smbios::device({smbios::bios()}));
    EXPECT_EQ(TRVUtil::getServerSystemId(logger), "");
    machine->writeFile(smbios::devicePath, smbios::device({smbios::serverSystemId()}));
    EXPECT_EQ(TRVUtil::getServerSystemId(logger), "$SAMPLE1");
    sim::Machine::unload();
    EXPECT_EQ(TRVUtil::getServerSystemId(logger), "$SAMPLE1");
}

// Of {3, 6} only the 3 is posted. {25, 2} posts 0: the 25 isn't passed on as it is, and the 2
// doesn't step in for it. Without a usable first element nothing is posted, and one error says
// why.
TEST(TRVUtil, PostsTheFirstStatusOfACollection) {
    sim::ObjectManager manager;
    auto const receiver = StatusReceiver::addTo(manager);
    TRVUtil::setBroker(manager.broker());

    auto const array = [](std::vector<uint16_t> const& statuses) {
        auto result = CmpiCpp::makeCmpiArray(nullptr, static_cast<uint32_t>(statuses.size()), CMPI_uint16);
        for (uint32_t i = 0; i < statuses.size(); ++i) {
            result.setElementAt(i, statuses[i]);
        }
        return CmpiData(result);
    };
    struct {
        std::optional<CmpiData> statuses;
        char const* post;
        char const* error;
    } const cases[] = {
        {array({3, 6}), "PostStatus TRV_Collection 3", nullptr},
        {array({25, 2}), "PostStatus TRV_Collection 0", nullptr},
        {array({}), nullptr, "No elements in GroupOperationalStatus in TRVUtil::postStatus()"},
        {CmpiData(uint16_t{2}), nullptr, "Bad type for GroupOperationalStatus in TRVUtil::postStatus()"},
        {std::nullopt, nullptr, "GroupOperationalStatus not found in collection in TRVUtil::postStatus()"},
    };
    LogCapture log;
    Logger logger("TRVTest");
    CmpiCpp::CmpiContext const context(nullptr);
    auto collection = CmpiCpp::makeCmpiInstance(
        nullptr, CmpiCpp::makeCmpiObjectPath(nullptr, "root/qzt", "TRV_Collection"));
    for (auto const& test : cases) {
        // Starts from the bare collection, because the last case expects the property to be
        // missing.
        auto instance = collection;
        if (test.statuses) {
            instance.addProperty("GroupOperationalStatus", *test.statuses);
        }
        // Posts and log add up over the calls, and the comparisons below are exact, so both start
        // empty for each case.
        receiver->posts.clear();
        log.clear();
        TRVUtil::postStatus(logger, context, instance);
        EXPECT_EQ(receiver->posts,
                  test.post ? std::vector<std::string>{test.post} : std::vector<std::string>{});
        EXPECT_EQ(log.texts(Logger::Level::Error),
                  test.error ? std::vector<std::string>{test.error} : std::vector<std::string>{});
    }

    collection.addProperty("GroupOperationalStatus", array({2}));
    // A receiver that fails must not disturb the caller: postStatus() has to return normally and
    // leave only a log entry, which ends in the status code, 1 for CMPI_RC_ERR_FAILED.
    manager.failCalls(sim::ObjectManager::Call::Invoke, CMPI_RC_ERR_FAILED);
    TRVUtil::postStatus(logger, context, collection);
    EXPECT_TRUE(
        log.contains("ignoring exception thrown in invokeMethod() upcall in TRVUtil::postStatus(): 1"));
    // The broker belongs to the local manager, so TRVUtil has to let go of it before the manager
    // is destroyed.
    TRVUtil::setBroker(nullptr);
}

}  // namespace
