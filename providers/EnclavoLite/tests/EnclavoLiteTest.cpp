/*
 * Checks the enclosure plugin on simulated machines: a complete blade, a blade that tells nothing
 * about itself, and servers where no enclosure can be found. The plugin takes its data at the
 * start, so each test changes the machine first and then restarts, except where it shows that a
 * later change goes unnoticed. Results are read as a client sees them, through enumerated
 * instances and method calls, and through the statuses that the receiver collects during a poll.
 */
#include <gmock/gmock.h>

#include <nlohmann/json.hpp>

#include "ProviderFramework/testing/Describe.h"
#include "ProviderFramework/testing/PluginCheck.h"
#include "ProviderFramework/testing/PluginTest.h"
#include "ProviderFramework/testing/StatusReceiver.h"

namespace TRV {

namespace {

using testing::_;
using testing::ElementsAre;
using testing::ElementsAreArray;
using testing::IsEmpty;
using testing::IsSupersetOf;

class EnclavoLiteTest : public PluginTest {
  protected:
    // The restart is needed because the plugin has already read the machine that was loaded
    // before.
    void runOnTheBlade() {
        machine = sim::Machine::load(SUITE_MACHINES "/blade");
        restart();
    }
    /// What the next poll posts.
    std::vector<std::string> posts() {
        // Cleared first, so the result holds the posts of this one poll and not those of earlier
        // ones.
        receiver->posts.clear();
        poll();
        return receiver->posts;
    }

    std::shared_ptr<StatusReceiver> const receiver = StatusReceiver::addTo(manager);
};

TEST_F(EnclavoLiteTest, PublishesWhatTheClientsExpect) {
    runOnTheBlade();
    PluginCheck const check(manager, plugin.provider);
    EXPECT_THAT(check.problems(), IsEmpty());
    // Four parts (enclosure, firmware, collection and location) and six associations, one of each
    // class.
    EXPECT_EQ(10u, check.instances());
    // Plain classes list the names of their keys, associations each role with the class at its
    // end. Since only() is used to fetch them, the table relies on one instance for each class.
    std::pair<char const*, char const*> const keys[] = {
        {"TRV_BladeEnclosureCS", "CreationClassName Name"},
        {"TRV_BladeCSLocation", "Name PhysicalPosition"},
        {"TRV_BladeEnclosureGroupHostedCollection",
         "Antecedent:TRV_ComputerSystem Dependent:TRV_BladeEnclosureCollection"},
        {"TRV_BladeCSElementLocation", "Element:TRV_ComputerSystem PhysicalLocation:TRV_BladeCSLocation"},
        {"TRV_EnclavoComponent", "GroupComponent:TRV_BladeEnclosureCS PartComponent:TRV_ComputerSystem"},
        {"TRV_MemberOfBladeEnclosureCollection",
         "Collection:TRV_BladeEnclosureCollection Member:TRV_BladeEnclosureCS"},
        {"TRV_BladeEnclosureElementFWIdentity",
         "Antecedent:TRV_BladeEnclosureFW Dependent:TRV_BladeEnclosureCS"},
        {"TRV_BladeEnclosureInstalledFWIdentity",
         "System:TRV_BladeEnclosureCS InstalledSoftware:TRV_BladeEnclosureFW"},
    };
    for (auto const& [className, expected] : keys) {
        EXPECT_EQ(expected, describeKeys(only(className)));
    }
    // The two calls differ: PerformWork is accepted and returns 0, while a method that the
    // provider does not know fails with 17, the CMPI code for a method not found, followed by the
    // method's name.
    EXPECT_EQ("0", call("TRV_BladeCSLocation", "PerformWork"));
    EXPECT_EQ("failure 17 Stop", call(plugin.autostart, "Stop"));
    // The provider sets this answer itself, through the unloadOK option in its constructor.
    EXPECT_EQ(0, provider->unloadOK(CmpiCpp::CmpiContext(nullptr)));
}

TEST_F(EnclavoLiteTest, DescribesTheEnclosure) {
    runOnTheBlade();
    // The whole list is compared in order, so moving a call in the property chain fails here even
    // when the values stay the same. Product ID, model and serial number each appear a second time
    // in the combined OtherIdentifyingInfo.
    EXPECT_THAT(
        describe(only("TRV_BladeEnclosureCS")),
        ElementsAreArray({"string EnclosureName = North",
                          "string Caption = Orvane Enclavo enclosure North",
                          "string Description = Orvane Enclavo enclosure North",
                          "string ElementName = Orvane Enclavo enclosure North",
                          "uint16 OperationalStatus = {2}",
                          "string StatusDescriptions = {Server Blade Enclosure and Tresselor status: OK}",
                          "uint16 HealthState = 5",
                          "uint16 EnabledState = 5",
                          "uint16 RequestedState = 12",
                          "uint16 EnabledDefault = 2",
                          "string CreationClassName = TRV_BladeEnclosureCS",
                          "uint16 Dedicated = {2}",
                          "string OtherDedicatedDescriptions = {Modular}",
                          "string ProductID = 000005-001",
                          "string SerialNumber = ENCLOSURE2",
                          "string IdentifyingDescriptions = {QZT:ProductID, CIM:Model:SerialNumber}",
                          "string OtherIdentifyingInfo = {000005-001, Enclavo Sample:ENCLOSURE2}",
                          "string Name = north.example.com",
                          "string NameFormat = DNSName",
                          "string ManagementIPAddress = 192.0.2.40",
                          "string ManagementURL = https://192.0.2.40",
                          "string RackName = Rack 2",
                          "string RackUID = RACK-0002"}));
    // The firmware's Name is the caption of the enclosure. Its version 2.60 is published whole and
    // also split into the numbers 2 and 60.
    EXPECT_THAT(
        describe(only("TRV_BladeEnclosureFW")),
        ElementsAre("string Caption = Server Blade Enclosure Firmware",
                    "string Description = Orvane Server Blade Enclosure Firmware", "string ElementName = VQ",
                    "string Name = Orvane Enclavo enclosure North", "uint16 OperationalStatus = {2}",
                    "string StatusDescriptions = {Server Blade Enclosure Firmware status: OK}",
                    "uint16 HealthState = 5", "string InstanceID = QZT:TRV_BladeEnclosureFW:1",
                    "string Manufacturer = Orvanetics", "string IdentityInfoValue = {QZT:VQ}",
                    "string IdentityInfoType = {CIM:SoftwareFamily}", "uint16 Classifications = {10}",
                    "string ClassificationDescriptions = {Orvane Server Blade Enclosure Firmware}",
                    "string VersionString = 2.60", "uint16 MajorVersion = 2", "uint16 MinorVersion = 60"));
    EXPECT_THAT(
        describe(only("TRV_BladeEnclosureCollection")),
        ElementsAre(
            "string Description = A collection of server blade enclosures with group aggregate status",
            "string ElementName = Server Blade Enclosure Collection",
            "string InstanceID = QZT:TRV_BladeEnclosureCollection:1",
            "string Caption = Server Blade Enclosure Collection", "uint16 GroupOperationalStatus = {2}",
            "string GroupStatusDescriptions = {Server Blade Enclosure and Tresselor status: OK}"));
    // The bay number 7 goes into the texts, the key and the position, while the tag is the host
    // name of the server and not a name of the enclosure.
    EXPECT_THAT(describe(only("TRV_BladeCSLocation")),
                ElementsAre("string Description = Blade Computer System Bay Location 7",
                            "string ElementName = Blade Computer System Bay Location 7",
                            "string Caption = Blade Computer System Bay Location 7",
                            "string Name = QZT:TRV_BladeCSLocation:7", "string PhysicalPosition = 7",
                            "string ElementLocationTag = rack2-blade7", "uint16 ElementLocationTagDesc = 24",
                            "string LocationInformation = {7}", "uint16 LocationInfoDesc = {14}"));
    // The first two properties are the references to the ends, whose roles and classes the keys in
    // the test above already cover.
    EXPECT_THAT(describe(only("TRV_BladeEnclosureElementFWIdentity")),
                ElementsAre(_, _, "uint16 UpgradeCondition = 3", "uint16 ElementSoftwareStatus = {6, 2}"));
    EXPECT_THAT(posts(), ElementsAre("PostStatus TRV_BladeEnclosureCollection 2"));
}

TEST_F(EnclavoLiteTest, PostsTheStatusThatItFoundAtTheStart) {
    runOnTheBlade();
    // Changed after the start, so the next poll still posts 2 from the data copied then. Only the
    // restart brings the new status 3 into the post and the enclosure.
    machine->set("/blade/enclosureStatus", 3);
    EXPECT_THAT(posts(), ElementsAre("PostStatus TRV_BladeEnclosureCollection 2"));
    restart();
    EXPECT_THAT(posts(), ElementsAre("PostStatus TRV_BladeEnclosureCollection 3"));
    EXPECT_THAT(describe(only("TRV_BladeEnclosureCS")),
                IsSupersetOf(
                    {"uint16 OperationalStatus = {3}", "uint16 HealthState = 10",
                     "string StatusDescriptions = {Server Blade Enclosure and Tresselor status: Degraded}"}));
    // The firmware keeps its own fixed OK although the enclosure is now degraded.
    EXPECT_THAT(describe(only("TRV_BladeEnclosureFW")),
                IsSupersetOf({"uint16 OperationalStatus = {2}", "uint16 HealthState = 5"}));
}

TEST_F(EnclavoLiteTest, MakesDoWithABladeThatTellsNothing) {
    // Replaces all that the machine knows about the blade, leaving only the flag that lets the
    // provider go on and add the enclosure.
    machine->set("/blade", {{"isBlade", true}});
    restart();
    EXPECT_THAT(PluginCheck(manager, plugin.provider).problems(), IsEmpty());
    auto const enclosure = only("TRV_BladeEnclosureCS");
    // Needed texts fall back to "Unknown", and the status to 0. The caption ends after
    // "enclosure", with no space left for the missing name.
    EXPECT_THAT(describe(enclosure),
                IsSupersetOf({"string Name = Unknown", "string Caption = Orvane Enclavo enclosure",
                              "uint16 OperationalStatus = {0}", "uint16 HealthState = 0",
                              "string OtherIdentifyingInfo = {Unknown, Unknown:Unknown}"}));
    // These have no substitute: a missing value leaves out the property instead of publishing it
    // as empty. ManagementURL goes with the address from which it is built.
    for (char const* const property : {"EnclosureName", "ProductID", "SerialNumber", "ManagementIPAddress",
                                       "ManagementURL", "RackName", "RackUID"}) {
        EXPECT_EQ("absent", text(enclosure, property)) << property;
    }
    for (char const* const property : {"VersionString", "MajorVersion", "MinorVersion"}) {
        EXPECT_EQ("absent", text(only("TRV_BladeEnclosureFW"), property)) << property;
    }
    // The bay is part of the key, so it needs a substitute too.
    EXPECT_EQ("QZT:TRV_BladeCSLocation:Unknown", text(only("TRV_BladeCSLocation"), "Name"));
    EXPECT_THAT(posts(), ElementsAre("PostStatus TRV_BladeEnclosureCollection 0"));
}

TEST_F(EnclavoLiteTest, PublishesNothingWithoutAnEnclosure) {
    // The expected message tells which of the provider's checks stopped it; the log is cleared
    // before the restart so that a message from an earlier step cannot satisfy a later one. With
    // no collection added, the poll must post nothing.
    auto const expectNothing = [&](char const* line) {
        SCOPED_TRACE(line);
        log.clear();
        restart();
        EXPECT_TRUE(log.contains(line));
        EXPECT_EQ(0u, PluginCheck(manager, plugin.provider).instances());
        EXPECT_THAT(posts(), IsEmpty());
    };
    // The order of the three steps matters, as each takes away more of the machine. This first one
    // uses the fixture's default machine, which answers but is not a blade.
    expectNothing("not a blade in an enclosure");
    // The adapter can still be created, but its request for data now fails.
    machine->remove("/blade");
    expectNothing("failed to get data!");
    // With no machine loaded the factory returns no adapter at all. This comes last because it
    // leaves nothing on which a further step could run.
    sim::Machine::unload();
    expectNothing("failed to create Enclosure MRA from factory!");
}

}  // namespace

}  // namespace TRV
