#include <gmock/gmock.h>

#include <nlohmann/json.hpp>

#include "Logger/LogCapture.h"
#include "Machine/Machine.h"
#include "ProviderFramework/alerts/IndicationDB.h"
#include "ProviderFramework/alerts/ProfileDB.h"
#include "ProviderFramework/util/TRVUtil.h"

using namespace TRV;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

Logger const logger("Test");

class IndicationDBTest : public testing::Test {
  protected:
    std::vector<int> eventsOf(std::string const& className, char const* architecture) {
        machine->set("/machine", architecture);
        IndicationDB const catalogue(logger, className);
        std::vector<int> events;
        for (int event = 0; event < 500; ++event) {
            IndDBRec record;
            if (catalogue.getRecord(event, record) == 0) {
                events.push_back(event);
            }
        }
        return events;
    }

    IndDBRec recordOf(std::string const& className, int event, char const* architecture) {
        machine->set("/machine", architecture);
        IndDBRec record;
        EXPECT_EQ(IndicationDB(logger, className).getRecord(event, record), 0) << className << event;
        return record;
    }

    std::shared_ptr<sim::Machine> const machine = sim::Machine::make({{"machine", "x86_64"}});
};

TEST_F(IndicationDBTest, HoldsTheEventsOfTheMachine) {
    std::vector<int> const none = {0};
    struct {
        char const* className;
        size_t other, ia64;
    } const counts[] = {
        {"TRV_FanIndication", 10, 1},
        {"TRV_PowerSupplyIndication", 12, 2},
        {"TRV_BaseServerIndication", 10, 5},
        {"TRV_CPUIndication", 4, 1},
        {"TRV_MemoryIndication", 5, 1},
        {"TRV_SensorIndication", 3, 1},
        {"TRV_ConfigRecordLogIndication", 2, 2},
        {"TRV_KavrelIndication", 7, 7},
        {"TRV_KavrelCntlrIndication", 2, 2},
        {"TRV_KavrelStorageVolumeIndication", 3, 3},
        {"TRV_KavrelDiskDriveIndication", 7, 11},
        {"TRV_KavrelStorageEnclosureIndication", 6, 6},
        {"TRV_KavrelStorageEnclosureTempIndication", 3, 3},
        {"TRV_EthernetIndication", 17, 17},
        {"TRV_MPIndication", 8, 8},
    };
    for (auto const& row : counts) {
        EXPECT_EQ(eventsOf(row.className, "i686").size(), row.other) << row.className;
        EXPECT_EQ(eventsOf(row.className, "ia64").size(), row.ia64) << row.className;
    }
    EXPECT_EQ(eventsOf("TRV_SASIndication", "x86_64").size(), 20u);
    EXPECT_EQ(eventsOf("TRV_SASIndication", "ia64"), none);
    EXPECT_THAT(eventsOf("TRV_JQInstallerIndication", "IA64"), ElementsAre(100));
    EXPECT_EQ(eventsOf("TRV_JQInstallerIndication", "ia64"), none);
    for (auto const* onlyIa64 : {"TRV_MCARecordLogIndication", "TRV_SELRecordLogIndication"}) {
        EXPECT_EQ(eventsOf(onlyIa64, "ia64 "), none);
        EXPECT_THAT(eventsOf(onlyIa64, "ia64"), ElementsAre(1));
    }
    EXPECT_EQ(eventsOf("TRV_PCIIndication", "x86_64"), none);
    EXPECT_EQ(eventsOf("TRV_fanIndication", "x86_64"), none);
}

TEST_F(IndicationDBTest, GivesWholeRecords) {
    EXPECT_EQ(recordOf("TRV_FanIndication", 3, "x86_64"),
              IndDBRec("TRV_FanIndication", 3, "Orvane Cooling", "3", 5, "A fan has failed. Fan ",
                       "Fan failed", 23, 0, "", 5, "", "", 94, "Fan Failed",
                       "Please check the failed fan and replace if necessary."));
    EXPECT_EQ(
        recordOf("TRV_EthernetIndication", 4, "ia64"),
        IndDBRec("TRV_EthernetIndication", 4, "Orvane Ethernet", "4", 3,
                 "An Ethernet team's redundancy has decreased. A team member has changed to failed or "
                 "degraded state.",
                 "Ethernet team's redundancy decreased", 9, 12, "", 2, "", "", 88,
                 "Ethernet Team Redundancy Decreased",
                 "Check the Ethernet Team and Ethernet Team Member status. View the System Event Log for "
                 "additional information."));
    EXPECT_EQ(recordOf("TRV_PCIIndication", 0, "x86_64"),
              IndDBRec("NONE", 0, "NONE", "NONE", 2, "", "", 0, 0, "", 5, "", "", 0, "", ""));
}

TEST_F(IndicationDBTest, DiffersBetweenTheMachines) {
    EXPECT_EQ(recordOf("TRV_MPIndication", 2, "x86_64").getOtherEventCategory(),
              "Consolidated Status Changed");
    EXPECT_EQ(recordOf("TRV_MPIndication", 2, "ia64").getOtherEventCategory(),
              "Consolidated Class Status Changed");
    EXPECT_EQ(recordOf("TRV_BaseServerIndication", 101, "x86_64").getDescription(),
              "This is an Informational Test Event. ");
    EXPECT_EQ(recordOf("TRV_BaseServerIndication", 101, "ia64").getDescription(),
              "This is an Informational Test Event");
    EXPECT_EQ(recordOf("TRV_EthernetIndication", 2, "x86_64").getSummary(),
              "The Network interface has lost connectivity.");
    EXPECT_EQ(recordOf("TRV_EthernetIndication", 2, "ia64").getSummary(),
              "Network interface lost connectivity");
}

TEST_F(IndicationDBTest, LeavesTheRecordAloneWhenThereIsNone) {
    auto record = recordOf("TRV_FanIndication", 3, "x86_64");
    auto const before = record;
    machine->set("/machine", nullptr);
    LogCapture const log;
    EXPECT_EQ(IndicationDB(logger, "TRV_FanIndication").getRecord(3, record), 4);
    EXPECT_EQ(record, before);
    EXPECT_THAT(log.texts(), ElementsAre("cxtor()", "making empty DB for failed uname",
                                         "getRecord for event 3", "No record found.", "dxtor()"));
}

TEST(ProfileDB, HoldsTheRegisteredProfiles) {
    auto const machine = sim::Machine::make({{"hostName", "server"}, {"computerSystem", {{"uuid", "1234"}}}});
    ProfileDB profiles(logger);
    PRPDBRec record;
    EXPECT_EQ(profiles.getRecord(0, record), 4);
    EXPECT_EQ(profiles.initialize(), 0);
    ASSERT_EQ(profiles.getNumRecords(), 45u);
    EXPECT_EQ(profiles.getRecord(45, record), 4);

    ASSERT_EQ(profiles.getRecord(0, record), 0);
    EXPECT_EQ(record.classNames.size(), 10u);
    EXPECT_EQ(record.nameSpaces, std::vector<std::string>(10, "root/qzt"));
    ASSERT_EQ(profiles.getRecord(21, record), 0);
    EXPECT_THAT(record.references, ElementsAre(2, 15, 16, 1, 17, 18, 19, 20, 21));
    EXPECT_THAT(record.classNames, IsEmpty());
    ASSERT_EQ(profiles.getRecord(44, record), 0);
    EXPECT_EQ(record.name, "Orvane SAS HBA");
    EXPECT_EQ(record.organizationName, "Orvane WBEM TC");
    EXPECT_THAT(record.conformsTo, ElementsAre(22));

    struct {
        int organization;
        char const *organizationName, *name, *version, *instanceId;
    } const searches[] = {
        {2, "", "Fan", "", "QZT:3"},        {2, "", "Fan", "1.0.0", "QZT:3"},
        {2, "", "Fan", "1.1.0", nullptr},   {11, "", "Fan", "", nullptr},
        {1, "", "Orvane Fan", "", nullptr}, {1, "Orvane WBEM TC", "Orvane Fan", "", "QZT:27"},
    };
    for (auto const& search : searches) {
        auto const path =
            profiles.getECTPpath(search.organization, search.organizationName, search.name, search.version);
        ASSERT_EQ(path.empty(), search.instanceId == nullptr) << search.name << search.version;
        if (search.instanceId != nullptr) {
            EXPECT_EQ(path.getKey("InstanceID").as<std::string>(), search.instanceId);
            EXPECT_EQ(path.getNameSpace(), "interop");
            EXPECT_EQ(path.getHost(), "server");
        }
    }
    EXPECT_EQ(profiles.getScopedPathToComputerSystem(), TRVUtil::getComputerSystemPath());
    EXPECT_EQ(profiles.getScopedPathToFCHBAComputerSystem().getKey("Name").as<std::string>(), "1234");
}

}  // namespace
