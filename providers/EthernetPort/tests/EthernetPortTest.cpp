/*
 * Runs the plug-in against a simulated object manager and machine: a test changes the machine's
 * JSON data, polls, and compares the properties, alerts and posted statuses that come out. Unless
 * a test changes it, the machine has an embedded controller with ports 1 and 2 and a card in slot
 * 3 with port 3, and both IP addresses are on port 1. Instances are picked by their place in a
 * listing. Alerts need a subscription, so most tests about them begin with start(), which also
 * checks that the first poll is quiet.
 */
#include <gmock/gmock.h>

#include <atomic>
#include <functional>
#include <nlohmann/json.hpp>
#include <thread>

#include "../EthernetAssociations.h"
#include "ProviderFramework/testing/Describe.h"
#include "ProviderFramework/testing/PluginCheck.h"
#include "ProviderFramework/testing/PluginTest.h"
#include "ProviderFramework/testing/StatusReceiver.h"
#include "ProviderFramework/util/TRVUtil.h"

namespace TRV {

namespace {

using CmpiCpp::CmpiInstance;
using nlohmann::json;
using testing::Contains;
using testing::ElementsAre;
using testing::EndsWith;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;
using testing::StartsWith;

// The text for a zero time: a port whose status hasn't changed since it was built shows it, and so
// does the sample interval of 0.
constexpr char NEVER[] = "00000000000000.000000:000";
// The place of the host's IP endpoints in the machine's data. An error code in place of the list
// makes reading them fail.
constexpr char ADDRESSES[] = "/cim/VMware_KernelIPProtocolEndpoint";
// Begins the log line that prepare writes only when it is about to build, so it tells whether a
// request has led to a build.
constexpr char STARTING[] = "Upcalls not yet Done";

/// The properties in their order, from the named one on: "A=1; B=2".
std::string listed(CmpiInstance const& instance, std::string const& first = {}) {
    std::string lines;
    for (std::string const& line : assignments(instance, first)) {
        lines += (lines.empty() ? "" : "; ") + line;
    }
    return lines;
}

class EthernetPortTest : public PluginTest {
  protected:
    /// Counts from 1, as the running numbers do.
    CmpiInstance nth(char const* className, size_t number) {
        // at() throws when there are fewer instances, so a missing one fails the test instead of
        // reading past the end.
        return manager.enumInstances(NAMESPACE, className).at(number - 1);
    }
    void setPort(int number, char const* key, json const& value) {
        // Ports count from 1 and the JSON array from 0: port 3 is interfaces/2.
        machine->set("/ethernet/interfaces/" + std::to_string(number - 1) + "/" + key, value);
    }
    // It sits on a bus of its own and so becomes a third controller with port 4. It has neither a
    // model nor a driver. Null in its place takes it away again.
    void setFourthInterface(bool isThere) {
        machine->set("/ethernet/interfaces/3",
                     isThere ? json{{"name", "eth3"}, {"bus", 200}, {"link", "up"}} : json());
    }
    // Takes a copy, so the caller's instance keeps its old flag. The path inside it is enough to
    // find the membership again, even after a restart.
    void include(CmpiInstance membership, bool included) {
        membership.addProperty("Included", included);
        manager.modifyInstance(membership.getPath(), membership);
    }
    CmpiInstance membership(int port) { return nth("TRV_EthernetMemberOfCollection", port); }
    // Code and text in one, such as {2}{OK} or {6}{Error}.
    std::string groupStatus() {
        auto const collection = only("TRV_EthernetCollection");
        return text(collection, "GroupOperationalStatus") + text(collection, "GroupStatusDescriptions");
    }
    // The first poll builds the instances. It must raise no alert, since the ports start with the
    // status they find.
    void start() {
        subscribe();
        ASSERT_EQ("", pollEvents());
    }

    // Added before the body of a test runs, so that it takes the posts from the first poll on.
    std::shared_ptr<StatusReceiver> const receiver = StatusReceiver::addTo(manager);
};

TEST_F(EthernetPortTest, PublishesWhatTheClientsExpect) {
    PluginCheck const check(manager, plugin.provider);
    EXPECT_THAT(check.problems(), IsEmpty());
    // Nine instances for each of two controllers, ten for each of three ports with the membership
    // counted in, three for each of two IP addresses, and the collection with its association: 18
    // + 30 + 6 + 2 = 56. The machine has no default route, so there are no gateways.
    EXPECT_EQ(2u * 9 + 3 * 10 + 2 * 3 + 2, check.instances());

    // The keys that devices and endpoints begin with. The last one is called DeviceID for a device
    // and Name for an endpoint, and ends in the running number.
    auto const ofSystem = [](std::string const& className, char const* key, int number) {
        return "CreationClassName=" + className +
               "; SystemName=rack1-server7; SystemCreationClassName=TRV_ComputerSystem; " + key +
               "=QZT:" + className + ":" + std::to_string(number) + "; ";
    };
    std::string const fine = "HealthState=5; OperationalStatus={2}; StatusDescriptions={OK}";
    std::string const nameFormat =
        "NameFormat=Opaque Key. Unique scoped instance information 'QZT:TRV_IPProtocolEndpoint:' "
        "concatenated "
        "with the class instance id number.; ";
    // Mostly numbers above 1, so that a mixed-up number shows: port 2 is on controller 1, and LAN
    // endpoint 3 belongs to port 1 of its card.
    struct {
        char const* className;
        int number;
        std::string properties;
    } const expected[] = {
        {"TRV_EthernetPortController", 2,
         ofSystem("TRV_EthernetPortController", "DeviceID", 2) +
             "Name=Ethernet Controller 2; Caption=Ethernet Controller 2; Description=Ethernet Controller 2; "
             "ElementName=Ethernet Controller 2; ControllerType=2; ControllerVersion=2; HealthState=5; "
             "StatusDescriptions={Ethernet Controller Status: OK}; OperationalStatus={2}"},
        {"TRV_EthernetPortControllerSoftwareIdentity", 2,
         "Caption=Ethernet Port Controller Driver; ElementName=Ethernet Port Controller Driver; "
         "ClassificationDescriptions={Ethernet Port Controller Driver}; Classifications={2}; Name=orvnet10; "
         "Description=Orvane Ethernet Adapter Device Driver; "
         "InstanceID=QZT:TRV_EthernetPortControllerSoftwareIdentity:2; Manufacturer=Orvane; "
         "VersionString=2.0.7; "
         "IdentityInfoType={CIM:SoftwareFamily, QZT:SoftwareCategory}; "
         "IdentityInfoValue={QZT:Orvane Ethernet Adapter, Network}"},
        {"TRV_EthernetPortControllerFirmwareIdentity", 2,
         "Caption=Ethernet Port Controller Firmware; "
         "ClassificationDescriptions={Ethernet Port Controller Firmware}; Classifications={10}; "
         "Name=Ethernet Port Controller Firmware details for Orvane Ethernet Adapter; "
         "Description=Ethernet Port Controller Firmware details for Orvane Ethernet Adapter; "
         "InstanceID=QZT:TRV_EthernetPortControllerFirmwareIdentity:2; ElementName=7ed9:1611; "
         "TargetTypes={}; "
         "IdentityInfoType={CIM:SoftwareFamily, QZT:SoftwareCategory}; "
         "IdentityInfoValue={QZT:Orvane Ethernet Adapter, NIC}; Manufacturer=Orvane; VersionString=4.1.9"},
        {"TRV_EthernetPort", 2,
         ofSystem("TRV_EthernetPort", "DeviceID", 2) +
             "Caption=Orvane Integrated Ethernet Controller; ElementName=Orvane Integrated Ethernet "
             "Controller; "
             "TimeOfLastStateChange=" +
             NEVER +
             "; PermanentAddress=02005E100002; Name=02005E100002; PortType=53; LinkTechnology=2; "
             "PortNumber=2; "
             "VirtualPortNumber=0; Description=Ethernet port 2 on ethernet controller 1; "
             "MaxSpeed=1000000000; "
             "Speed=1000000000; SupportedMaximumTransmissionUnit=1500; ActiveMaximumTransmissionUnit=1500; "
             "AutoSense=true; RequestedState=12; EnabledState=5; Capabilities={3}; "
             "CapabilityDescriptions={Wake On LAN}; EnabledCapabilities={0}; "
             "NetworkAddresses={02005E100002}; " +
             fine + "; FullDuplex=true"},
        {"TRV_EthernetLANEndpoint", 3,
         ofSystem("TRV_EthernetLANEndpoint", "Name", 3) +
             "Caption=LAN Endpoint(3) for: Orvane Ethernet Adapter port 1; "
             "ElementName=LAN Endpoint(3) for: Orvane Ethernet Adapter port 1; Description=eth2; "
             "MACAddress=02005E100301; ProtocolIFType=6; " +
             fine},
        {"TRV_IPProtocolEndpoint", 1,
         ofSystem("TRV_IPProtocolEndpoint", "Name", 1) + "AddressOrigin=4; " + nameFormat +
             "IPv4Address=192.0.2.7; SubnetMask=255.255.255.0; ProtocolIFType=4096; "
             "ElementName=IP Protocol Endpoint(1) for: kernel0; Caption=IP Protocol Endpoint(1) for: "
             "kernel0; "
             "Description=kernel0; " +
             fine},
        {"TRV_IPProtocolEndpoint", 2,
         ofSystem("TRV_IPProtocolEndpoint", "Name", 2) + "AddressOrigin=4; " + nameFormat +
             "IPv6Address=2001:db8::7; IPv6AddressType=5; IPv6SubnetPrefixLength=64; PrefixLength=64; "
             "ProtocolIFType=4097; ElementName=IP Protocol Endpoint(2) for: kernel0; "
             "Caption=IP Protocol Endpoint(2) for: kernel0; Description=kernel0; " +
             fine},
        {"TRV_EthernetCollection", 1,
         "InstanceID=QZT:TRV_EthernetCollection-1; Caption=Ethernet Adapter Collection; "
         "ElementName=Ethernet Adapter Collection; GroupOperationalStatus={2}; GroupStatusDescriptions={OK}; "
         "Description=This is a collection of all Ethernet Ports."},
    };
    for (auto const& instance : expected) {
        // Compares all properties in their order, so one that is added, dropped or moved fails
        // here.
        EXPECT_EQ(instance.properties, listed(nth(instance.className, instance.number)));
    }
}

TEST_F(EthernetPortTest, TiesEachPartToItsOwnPartners) {
    // Takes the path from the published instance and not from a pattern, so an association that
    // points to nothing can't match.
    auto const end = [&](char const* role, std::string const& className, size_t number) {
        return role + ("=" + nth(className.c_str(), number).getPath().str());
    };
    auto const system = [](char const* role) {
        return role + ("=" + TRVUtil::getComputerSystemPath().str());
    };
    std::string const controller = "TRV_EthernetPortController";
    std::string const package = controller + "PhysicalPackage";
    std::string const port = "TRV_EthernetPort";
    std::string const lan = "TRV_EthernetLANEndpoint";
    std::string const ip = "TRV_IPProtocolEndpoint";
    std::string const collection = "TRV_EthernetCollection";
    char const* const current = "; ElementSoftwareStatus={2, 6}";
    // The last instance of each class.
    struct {
        char const* className;
        std::string first, second;
        char const* fixed = "";
    } const expected[] = {
        {"TRV_EthernetElementFirmwareIdentity", end("Dependent", controller, 2),
         end("Antecedent", controller + "FirmwareIdentity", 2), current},
        {"TRV_EthernetElementSoftwareIdentity", end("Dependent", controller, 2),
         end("Antecedent", controller + "SoftwareIdentity", 2), current},
        {"TRV_EthernetControllerPhysicalPackageEthernetControllerLocation", end("Element", package, 2),
         end("PhysicalLocation", "TRV_EthernetControllerLocation", 2)},
        {"TRV_EthernetControllerPhysicalPackageEthernetController", end("Antecedent", package, 2),
         end("Dependent", controller, 2)},
        {"TRV_EthernetPortControllerPCIDevice", end("SameElement", controller, 2),
         "SystemElement=" + TRVUtil::getPCIDevicePath(0, 8, 0, 0).str()},
        {"TRV_EthernetPortControllerEthernetPort", end("Antecedent", controller, 2),
         end("Dependent", port, 3)},
        {"TRV_EthernetDevice", system("GroupComponent"), end("PartComponent", port, 3)},
        {"TRV_EthernetPortStatisticalData", end("ManagedElement", port, 3),
         end("Stats", "TRV_EthernetStatistics", 3)},
        {"TRV_EthernetLANHostedAccessPoint", system("Antecedent"), end("Dependent", lan, 3)},
        {"TRV_EthernetPortToLANEndpoint", end("Antecedent", port, 3), end("Dependent", lan, 3)},
        {"TRV_IPBindsToEthernetLANEndpoint", end("Antecedent", lan, 1), end("Dependent", ip, 2),
         "; FrameType=1"},
        {"TRV_EthIPHostedAccessPoint", system("Antecedent"), end("Dependent", ip, 2)},
        {"TRV_EthernetGroupHostedCollection", system("Antecedent"), end("Dependent", collection, 1)},
        {"TRV_EthernetMemberOfCollection", end("Member", port, 3), end("Collection", collection, 1),
         "; Included=true"},
    };
    for (auto const& association : expected) {
        // The count of a class is also the place of its last instance. Taking the last one shows
        // that the partners don't all stay with the first adapter or port.
        EXPECT_EQ(association.first + "; " + association.second + association.fixed,
                  listed(nth(association.className, count(association.className))))
            << association.className;
    }
    // The last association is for bus 8. This one is the second port of the embedded controller,
    // which must have its own PCI function, 1, and not that of its neighbour.
    EXPECT_THAT(text(nth("TRV_EthernetPortControllerPCIDevice", 2), "SystemElement"),
                HasSubstr("0000:03:00.1"));
}

TEST_F(EthernetPortTest, TellsACardFromAnEmbeddedController) {
    EXPECT_EQ(
        "CreationClassName=TRV_EthernetPortControllerPhysicalPackage; ElementName=Ethernet Controller "
        "Package; "
        "Tag=QZT:TRV_EthernetPortControllerPhysicalPackage:2; Name=Ethernet Controller Package; "
        "Manufacturer=Orvane; Version=02; Caption=Controller (1-port): Orvane Ethernet Adapter; "
        "Description=Controller (1-port): Orvane Ethernet Adapter; HealthState=5; OperationalStatus={2}; "
        "StatusDescriptions={Ethernet Controller Package Status: OK}; CanBeFRUed=true; PackageType=9",
        listed(nth("TRV_EthernetPortControllerPhysicalPackage", 2)));
    // Lists from the named property on. The embedded controller has OtherPackageType as an extra
    // property, which the card above goes without.
    EXPECT_EQ("CanBeFRUed=false; PackageType=1; OtherPackageType=Embedded Controller",
              listed(nth("TRV_EthernetPortControllerPhysicalPackage", 1), "CanBeFRUed"));

    // A pattern, because the code in LocationInfoDesc and the start of PhysicalPosition are left
    // open. The braces of an array are matched by dots, as they have a meaning of their own in a
    // regular expression.
    EXPECT_THAT(listed(nth("TRV_EthernetControllerLocation", 2)),
                testing::MatchesRegex(
                    "ElementLocationTagDesc=23; Caption=Ethernet Controller in Slot 3; "
                    "Description=Ethernet Controller in Slot 3; ElementLocationTag=Slot 3; "
                    "ElementName=1 port controller: Orvane Ethernet Adapter; LocationInfoDesc=.[0-9]+.; "
                    "LocationInformation=.3.; Name=PCISLOT; PhysicalPosition=.*Slot 3"));
    // The same class for the embedded controller: its tag differs, it is named by its kind and not
    // by a PCI slot, and the caption counts devices instead of slots.
    auto const embedded = nth("TRV_EthernetControllerLocation", 1);
    EXPECT_THAT(listed(embedded), StartsWith("ElementLocationTagDesc=18; Caption=Embedded Device 1; "));
    EXPECT_EQ("EMBEDDED ETHERNET", text(embedded, "Name"));
    EXPECT_EQ("2 port controller: Orvane Integrated Ethernet Controller", text(embedded, "ElementName"));
}

TEST_F(EthernetPortTest, LeavesOutWhatIsUnknownOfAnAdapter) {
    // Supplies the adapter without model, driver or firmware that is looked at below as controller
    // 3 with port 4.
    setFourthInterface(true);
    machine->set("/pci/1/revision", 0xA0);
    machine->set("/pci/2/revision", 0xA0);
    machine->set("/pci/4/physloc", {0x70, 0xFF, 3});
    // Also checks that the instances are still consistent when some of their properties are
    // absent.
    EXPECT_THAT(PluginCheck(manager, plugin.provider).problems(), IsEmpty());

    EXPECT_EQ("absent", text(nth("TRV_EthernetPortController", 1), "ControllerVersion"));
    EXPECT_EQ("UNKNOWN PHYSICAL LOCATION", text(nth("TRV_EthernetControllerLocation", 2), "Name"));
    EXPECT_EQ("absent", text(nth("TRV_EthernetControllerLocation", 2), "ElementLocationTagDesc"));
    // The manufacturer is shown as empty, while the version is left out: Caption follows at once.
    EXPECT_THAT(listed(nth("TRV_EthernetPortControllerPhysicalPackage", 3)),
                HasSubstr("Manufacturer=; Caption=1 Port Controller; "));
    EXPECT_EQ(
        "Classifications={2}; InstanceID=QZT:TRV_EthernetPortControllerSoftwareIdentity:3; "
        "IdentityInfoType={CIM:SoftwareFamily, QZT:SoftwareCategory}; IdentityInfoValue={QZT:Unknown, "
        "Network}",
        listed(nth("TRV_EthernetPortControllerSoftwareIdentity", 3), "Classifications"));
    EXPECT_EQ("absent", text(nth("TRV_EthernetPortControllerFirmwareIdentity", 3), "Name"));
    // With no model to name, the caption goes straight on with the port; for a known card it reads
    // "for: Orvane Ethernet Adapter port 1".
    EXPECT_EQ("LAN Endpoint(4) for: port 1", text(nth("TRV_EthernetLANEndpoint", 4), "Caption"));
    EXPECT_EQ("Ethernet Port", text(nth("TRV_EthernetPort", 4), "Caption"));
    EXPECT_EQ("{Unknown}", text(nth("TRV_EthernetPort", 4), "CapabilityDescriptions"));
}

TEST_F(EthernetPortTest, BuildsOnTheFirstRequestThatFindsAnAdapter) {
    subscribe();
    // A subscription alone must not start a build.
    EXPECT_FALSE(log.contains(STARTING));

    // The library's reading fails, so the build ends with no instances. That is no error for the
    // client, who gets an empty list, and the next request tries again.
    machine->set("/ethernet/failing", {"networkData"});
    EXPECT_EQ(0u, count("TRV_EthernetPort"));
    EXPECT_THAT(log.texts(Logger::Level::Error), Contains("failed to _ethMRA::getFirstData()"));
    // This 1 is NOT_STARTED: the call has tried to build and still found no adapter, so nothing is
    // polled and no status is posted.
    EXPECT_EQ("1", call(plugin.autostart, METHOD_PERFORM_WORK));
    EXPECT_THAT(receiver->posts, IsEmpty());

    machine->remove("/ethernet/failing");
    // Here the 1 is the base class's answer to a method it doesn't know. The build has succeeded
    // before that, as the next request shows by not starting one.
    EXPECT_EQ("1", call(plugin.autostart, "Anything"));
    // Without this the lines of the earlier attempts would still be found.
    log.clear();
    EXPECT_EQ(3u, count("TRV_EthernetPort"));
    EXPECT_FALSE(log.contains(STARTING));
    // The failed attempts left an adapter object behind, which the successful build replaced. A
    // change that is noticed proves that the new object can still read the machine.
    setPort(1, "link", "down");
    EXPECT_EQ("2:18006", pollEvents()) << "the new adapter still has its resource interface";
}

TEST_F(EthernetPortTest, StartsAgainAfterABuildThatFails) {
    // Throws out of the log call that addCollection reaches when the adapters, ports and
    // memberships are already there, so the build breaks off with most of its instances made.
    struct Failing : Logger::Sink {
        void write(Logger::Level, std::string const&, std::string const& line) override {
            if (line == "updateStatusFilter Start") {
                throw std::bad_alloc();
            }
        }
    };
    Logger::setSink(std::make_shared<Failing>());
    // prepare has to drop these instances before it passes the exception on. If they stayed, the
    // next request would take them for a finished build.
    EXPECT_ANY_THROW(count("TRV_EthernetPort"));
    // Takes the place of the sink that throws, so the next build can get through.
    LogCapture const again;
    EXPECT_EQ(3u, count("TRV_EthernetPort"));
    EXPECT_TRUE(again.contains(STARTING));
    stop();
}

TEST_F(EthernetPortTest, DoesWithoutWhatTheHostDoesNotTell) {
    // Both IP endpoints are lost by this, but the build goes on with the ports.
    machine->set(ADDRESSES, CMPI_RC_ERR_FAILED);
    // This entry of the host's list is that of port 3, as the two checks below show: port 1 keeps
    // its 1500 and port 3 falls back to 0.
    machine->remove("/cim/CIM_EthernetPort/1/ActiveMaximumTransmissionUnit");
    start();
    EXPECT_TRUE(log.contains("catch: VMware_KernelIPProtocolEndpoint Upcall failed"));
    EXPECT_EQ(0u, count("TRV_IPProtocolEndpoint"));
    EXPECT_EQ("1500", text(nth("TRV_EthernetPort", 1), "ActiveMaximumTransmissionUnit"));
    EXPECT_EQ("0", text(nth("TRV_EthernetPort", 3), "ActiveMaximumTransmissionUnit"));

    setPort(2, "link", "down");
    auto const alert = poll().at(0);
    // With no IP endpoint to list, the trap goes out with an empty address.
    EXPECT_EQ("", text(alert, "ipAdEntAddr"));
    // The embedded controller is in no slot, which the trap shows as 0.
    EXPECT_EQ("0", text(alert, "tdyNicIfPhysAdapterSlot"));
    EXPECT_EQ("2", text(alert, "tdyNiccIfPhysAdapterPort"));

    // Now the listing itself fails inside serverAddress. The exception is caught and logged there,
    // and the alert for the restored link must still arrive.
    manager.failCalls(sim::ObjectManager::Call::Enumerate, CMPI_RC_ERR_FAILED);
    setPort(2, "link", "up");
    EXPECT_EQ("3:18005", pollEvents());
    EXPECT_TRUE(log.contains("sendIndication: caught CmpiStatus exception"));
}

TEST_F(EthernetPortTest, TellsOfALinkThatIsLostAndRestored) {
    // Each step starts from the state that the last one left, so the order can't be changed: the
    // link must be lost before it can be restored.
    struct {
        char const *link, *event, *trap, *flags, *adapterStatus, *port, *group, *posted;
    } const steps[] = {
        {"down", "2", "18006", "12", "4",
         "HealthState=20; OperationalStatus={6}; StatusDescriptions={Error}; FullDuplex=false", "{6}{Error}",
         "6"},
        {"up", "3", "18005", "8", "2",
         "HealthState=5; OperationalStatus={2}; StatusDescriptions={OK}; FullDuplex=true", "{2}{OK}", "2"},
    };
    start();
    for (auto const& step : steps) {
        SCOPED_TRACE(step.link);
        setPort(3, "link", step.link);
        auto const alerts = poll();
        ASSERT_EQ(1u, alerts.size());
        auto const port = nth("TRV_EthernetPort", 3);
        EXPECT_EQ(step.event, text(alerts[0], "EventID"));
        EXPECT_THAT(text(alerts[0], "Description"), EndsWith(".(Ethernet port 1 on ethernet controller 2)"));
        EXPECT_EQ(port.getPath().str(), text(alerts[0], "AlertingManagedElement"));
        EXPECT_EQ("11", text(alerts[0], "EventSubCategory"));
        EXPECT_EQ("{192.0.2.7, 2001:db8::7}", text(alerts[0], "NetworkAddresses"));
        // The port has two numbers here: 1 on its card, and 3 among all ports, with which the OIDs
        // of the columns end. The board name's OID ends in 8.0 for bus and device. The address
        // that send adds comes last in both lists.
        EXPECT_EQ(std::string("TrapID=") + step.trap + "; tdyHoTrapFlags=" + step.flags +
                      "; sysName=rack1-server7; tdyNicIfPhysAdapterSlot=3; tdyNiccIfPhysAdapterPort=1; "
                      "tdySiServerSystemId=$SAMPLE1; tdyNicIfPhysAdapterStatus=" +
                      step.adapterStatus +
                      "; tdySePciSlotBoardName=Orvane Ethernet Adapter; tdyNicIfPhysAdapterPartNumber=None; "
                      "ipAdEntAddr=192.0.2.7; IndicationOIDs={1.3.6.1.4.1.32473.0." +
                      step.trap +
                      ", , , 1.3.6.1.4.1.32473.18.2.3.1.1.5.3, 1.3.6.1.4.1.32473.18.2.3.1.1.10.3, "
                      "1.3.6.1.4.1.32473.2.2.4.17, 1.3.6.1.4.1.32473.18.2.3.1.1.14.3, "
                      "1.3.6.1.4.1.32473.1.2.13.1.1.5.8.0, 1.3.6.1.4.1.32473.18.2.3.1.1.32.3, "
                      "1.3.6.1.2.1.4.20.1.1}",
                  listed(alerts[0], "TrapID"));

        EXPECT_EQ(step.port, listed(port, "HealthState"));
        // One side is made a string so that the texts are compared and not two pointers.
        EXPECT_EQ(step.link == std::string("up") ? "10000000000" : "0", text(port, "Speed"));
        EXPECT_NE(NEVER, text(port, "TimeOfLastStateChange"));
        // The LAN endpoint stays at OK while its port is down.
        EXPECT_EQ("{2}", text(nth("TRV_EthernetLANEndpoint", 3), "OperationalStatus"));
        EXPECT_EQ(step.group, groupStatus());
        // Emptied so that the quiet poll that follows is seen to post the status too, once, though
        // nothing has changed.
        receiver->posts.clear();
        EXPECT_EQ("", pollEvents());
        EXPECT_THAT(receiver->posts,
                    ElementsAre(std::string("PostStatus TRV_EthernetCollection ") + step.posted));
    }
}

TEST_F(EthernetPortTest, FollowsALinkThroughAllItsStates) {
    // An empty link means that its state is unknown. From unknown to down the port was never seen
    // working, so that is event 1, which has no trap; from OK to down it is event 2 with trap
    // 18006. Going to unknown, or from there to up, raises nothing, and an unknown port leaves the
    // group at OK.
    struct {
        json link;
        char const *events, *status, *group;
    } const steps[] = {
        {{}, "", "{0}", "{2}{OK}"},   {"down", "1:absent", "{6}", "{6}{Error}"}, {{}, "", "{0}", "{2}{OK}"},
        {"up", "", "{2}", "{2}{OK}"}, {"down", "2:18006", "{6}", "{6}{Error}"},
    };
    start();
    for (auto const& step : steps) {
        // The step's index, since the link may be null and has no text to show.
        SCOPED_TRACE(&step - steps);
        setPort(1, "link", step.link);
        // A client that sees the change first doesn't take it from the worker.
        EXPECT_EQ(step.status, text(nth("TRV_EthernetPort", 1), "OperationalStatus"));
        // The IP endpoint shows the state of its port's link, and does so before the poll as well.
        EXPECT_EQ(step.status, text(nth("TRV_IPProtocolEndpoint", 1), "OperationalStatus"));
        EXPECT_EQ(step.events, pollEvents());
        EXPECT_EQ(step.group, groupStatus());
    }
    // Comes from the one event 1 above; the lost link at the end has its trap.
    EXPECT_THAT(log.texts(Logger::Level::Error), ElementsAre("sending indication without trap"));
}

TEST_F(EthernetPortTest, ALinkThatComesUpShowsWhatItHasNegotiated) {
    // The settings are read while the link is up and kept when it goes down: type 53 and
    // auto-negotiation stay, while the speed falls to 0 and full duplex is shown as false. In the
    // fourth step the settings can't be read, so the old ones stay although the machine has others
    // by now. The last step reads them, and all four values change.
    struct {
        char const* link;
        json speed;
        bool fullDuplex, autoNegotiation;
        json failing;
        char const* shown;  // Speed, PortType, FullDuplex and AutoSense
    } const steps[] = {
        {"down", {}, false, false, {}, "0 0 false false"},
        {"up", 1000, true, true, {}, "1000000000 53 true true"},
        {"down", {}, false, false, {}, "0 53 false true"},
        {"up", 100, false, false, {"settings"}, "0 53 true true"},
        {"down", {}, false, false, {}, "0 53 false true"},
        {"up", 100, false, false, {}, "100000000 52 false false"},
    };
    for (auto const& step : steps) {
        setPort(1, "link", step.link);
        setPort(1, "speed", step.speed);
        setPort(1, "fullDuplex", step.fullDuplex);
        setPort(1, "autoNegotiation", step.autoNegotiation);
        setPort(1, "failing", step.failing);
        // Polls only after all values are set, so that no reading sees half a step. There is no
        // subscription, and the alerts don't matter here.
        poll();
        auto const port = nth("TRV_EthernetPort", 1);
        EXPECT_EQ(step.shown, text(port, "Speed") + " " + text(port, "PortType") + " " +
                                  text(port, "FullDuplex") + " " + text(port, "AutoSense"))
            << &step - steps;
    }
}

TEST_F(EthernetPortTest, TellsWhereAFlappingLinkEnds) {
    /// Acts between the adapter's reading of the link and the port's.
    struct Between : Logger::Sink {
        void write(Logger::Level, std::string const&, std::string const& line) override {
            // refresh logs this line when the adapter has been updated and the ports haven't been
            // polled yet, which makes it the place to slip a change in.
            if (line == "_processIndications" && action) {
                // The action is taken out before it runs, so it happens once and the next polls go
                // undisturbed.
                std::exchange(action, nullptr)();
            }
        }
        std::function<void()> action;
    };
    struct {
        char const *before, *after, *events, *status;
    } const flaps[] = {{"up", "down", "2:18006", "6"}, {"down", "up", "3:18005", "2"}};
    start();
    auto const between = std::make_shared<Between>();
    Logger::setSink(between);
    for (auto const& flap : flaps) {
        SCOPED_TRACE(flap.after);
        setPort(3, "link", flap.after);
        // Puts the link back after the adapter has seen it change. The ports then find their old
        // state and have nothing to tell. The action runs within the next line's poll, while the
        // loop variable it refers to still exists.
        between->action = [&] { setPort(3, "link", flap.before); };
        EXPECT_EQ("", pollEvents());

        // The adapter has already seen this state in the last poll, so for it nothing is new. The
        // port must tell of the change nevertheless, which is why the ports are polled whether or
        // not the adapter has an event.
        setPort(3, "link", flap.after);
        EXPECT_EQ(flap.events, pollEvents());
        std::string const status = flap.status;
        EXPECT_EQ("{" + status + "}", text(nth("TRV_EthernetPort", 3), "OperationalStatus"));
        EXPECT_THAT(groupStatus(), StartsWith("{" + status + "}"));
        EXPECT_EQ("PostStatus TRV_EthernetCollection " + status, receiver->posts.back());
        // The change has been told, and a further poll must not repeat it.
        EXPECT_EQ("", pollEvents());
    }
}

TEST_F(EthernetPortTest, KeepsOnlyThePolicyAlertUntilIndicationsComeOn) {
    // With this file there the plug-in sends heartbeats, which are the events with ID 100 below.
    machine->writeFile("/tmp/TRV.heartbeats", "");
    restart();
    // Marks the policy as changed while no one has subscribed; the mark has to wait in the
    // collection.
    include(membership(1), false);
    setPort(2, "link", "down");
    // The port takes its new status here, and with it the chance of an alert is gone: port 2 is
    // not among the alerts after the subscription.
    EXPECT_EQ("", pollEvents());
    EXPECT_EQ("{6}{Error}", groupStatus());

    subscribe();
    setPort(3, "link", "down");
    auto const alerts = poll();
    // In the order in which refresh hands them over: the kept policy alert, the link lost on port
    // 3, and the heartbeat.
    ASSERT_EQ(3u, alerts.size());
    EXPECT_EQ("Orvane Consolidated Status", text(alerts[0], "ProviderName"));
    EXPECT_EQ(only("TRV_EthernetCollection").getPath().str(), text(alerts[0], "AlertingManagedElement"));
    EXPECT_THAT(text(alerts[1], "Description"), HasSubstr("controller 2"));
    EXPECT_EQ("100", text(alerts[2], "EventID"));
    // Only the heartbeat is left, as the policy mark was cleared along with its alert.
    EXPECT_EQ("100:absent", pollEvents());
}

TEST_F(EthernetPortTest, AnExcludedPortIsSilentAndDoesNotCount) {
    start();
    include(membership(3), false);
    // In binary 1111 1011: the third bit from the right is cleared for port 3, and the other ports
    // stay included.
    EXPECT_EQ(0xFB, machine->get("/bmc/variables/TDHVM4/0"));
    // The alert for the changed policy, which has no trap.
    EXPECT_EQ("1:absent", pollEvents());
    setPort(3, "link", "down");
    EXPECT_EQ("", pollEvents());
    EXPECT_EQ("{2}{OK}", groupStatus());

    // Forces a rebuild, so the flags must come back from the store: port 3 is still excluded and
    // the new port 4 starts as included.
    setFourthInterface(true);
    // Port 3 is down when it is built anew, and that is its starting state and no change.
    EXPECT_EQ("", pollEvents());
    EXPECT_EQ("true", text(membership(4), "Included"));
    EXPECT_EQ("false", text(membership(3), "Included"));
    EXPECT_EQ("PostStatus TRV_EthernetCollection 2", receiver->posts.back());
    // Up and down again after the rebuild, to show that the new port instance is silent in both
    // directions.
    setPort(3, "link", "up");
    EXPECT_EQ("", pollEvents());
    setPort(3, "link", "down");
    EXPECT_EQ("", pollEvents());

    include(membership(3), true);
    // Correct without a poll, because the change itself rolls the status up again, and port 3 is
    // down at this moment.
    EXPECT_EQ("{6}{Error}", groupStatus());
}

TEST_F(EthernetPortTest, TakesAChangeAsItsVeryFirstRequest) {
    setPort(2, "link", "down");
    // Fetched before the restart, as a fetch after it would already build the instances. The
    // change below is then really the first request.
    auto const second = membership(2);
    EXPECT_EQ("{6}{Error}", groupStatus());
    restart();
    include(second, false);
    EXPECT_EQ("false", text(membership(2), "Included"));
    // Port 2 is still down, but it is excluded now and no longer counts.
    EXPECT_EQ("{2}{OK}", groupStatus());
}

TEST_F(EthernetPortTest, RebuildsWhileOthersAsk) {
    start();
    std::atomic<bool> done = false;
    std::vector<std::thread> others;
    for (char const* const className :
         {"TRV_EthernetPort", "TRV_IPProtocolEndpoint", "TRV_EthernetStatistics"}) {
        others.emplace_back([&, className] {
            // Tests done at the end, so each thread makes at least one round even if the main
            // thread is quick.
            do {
                // The first instance of each class exists with three interfaces and with four,
                // under the same path. A rebuild between the two calls must therefore not make the
                // second one fail.
                auto const first = nth(className, 1).getPath();
                EXPECT_EQ(first, manager.getInstance(first).getPath());
                EXPECT_THAT(manager.referenceNames(first), Not(IsEmpty()));
                std::this_thread::yield();
            } while (!done);
        });
    }
    others.emplace_back([&] {
        do {
            // A second poll beside that of the main thread. A change may be noticed by either of
            // them, and its alert must still come just once.
            EXPECT_EQ("0", call(plugin.autostart, METHOD_PERFORM_WORK));
            std::this_thread::yield();
        } while (!done);
    });
    for (int round = 0; round < 6; ++round) {
        // Even rounds add the interface and then take port 3 down, odd ones remove it and bring
        // port 3 up. A rebuild finds port 3 as the last round left it, so it raises nothing by
        // itself. Six rounds end with three ports and the link up.
        bool const isThere = round % 2 == 0;
        setFourthInterface(isThere);
        EXPECT_EQ("", pollEvents());
        EXPECT_EQ(isThere ? 4u : 3u, count("TRV_EthernetPort"));
        setPort(3, "link", isThere ? "down" : "up");
        EXPECT_EQ(isThere ? "2:18006" : "3:18005", pollEvents());
        log.clear();
    }
    done = true;
    for (std::thread& other : others) {
        // The threads refer to local variables, so they must end before the function does.
        other.join();
    }
    EXPECT_EQ(2u, count("TRV_IPProtocolEndpoint"));

    // The rebuild now finds no interface at all. The poll must get through without ports or a
    // collection.
    machine->set("/ethernet/interfaces", json::array());
    EXPECT_EQ("", pollEvents());
    EXPECT_EQ(0u, count("TRV_EthernetCollection"));
}

TEST_F(EthernetPortTest, AnIPEndpointFollowsItsAddressAndOutlastsIt) {
    // The third address of the host. IPv4 endpoints are added before those for IPv6, so it becomes
    // endpoint 2 and moves the IPv6 one to 3.
    std::string const third = std::string(ADDRESSES) + "/2";
    machine->set(third, {{"Name", "kernel1"},
                         {"ProtocolIFType", 4096},
                         {"IPv4Address", "10.0.0.1"},
                         {"SubnetMask", "255.0.0.0"}});
    auto const path = nth("TRV_IPProtocolEndpoint", 2).getPath();
    machine->set(third + "/IPv4Address", "10.0.0.2");
    // A listing doesn't read the addresses again, so it shows the one from the build. The single
    // read below does, through prepareGet.
    EXPECT_EQ("10.0.0.1", text(nth("TRV_IPProtocolEndpoint", 2), "IPv4Address"));
    EXPECT_EQ("10.0.0.2", text(manager.getInstance(path), "IPv4Address"));

    machine->remove(third);
    // The endpoint stays until a rebuild although its address is gone, and shows what was last
    // known of it.
    auto const left = manager.getInstance(path);
    EXPECT_EQ("10.0.0.2", text(left, "IPv4Address"));
    EXPECT_EQ("kernel1", text(left, "Description"));
}

TEST_F(EthernetPortTest, ShowsCountersWhileTheyCanBeRead) {
    // Set before the first request, because the build decides which ports get statistics. Port 1
    // gets none, so the second instance is that of port 3, as its key still says.
    setPort(1, "failing", {"statistics"});
    auto const path = nth("TRV_EthernetStatistics", 2).getPath();
    EXPECT_EQ(2u, count("TRV_EthernetPortStatisticalData"));

    // The first four are beyond the 4294967295 that fit in 32 bits, so a counter cut short would
    // show. All values differ, so two that were swapped would show as well.
    setPort(3, "counters", R"({"bytesTransmitted": 5000000001, "bytesReceived": 5000000002,
        "packetsTransmitted": 5000000003, "packetsReceived": 5000000004, "alignmentErrors": 5, "fcsErrors": 6,
        "singleCollisionFrames": 7, "multipleCollisionFrames": 8, "deferredTransmissions": 9, "lateCollisions": 10,
        "excessiveCollisions": 11, "internalMACTransmitErrors": 12, "internalMACReceiveErrors": 13})"_json);
    auto const statistics = manager.getInstance(path);
    // The sample time begins with the year.
    EXPECT_THAT(text(statistics, "StatisticTime"), StartsWith("2"));
    EXPECT_EQ(
        "BytesTransmitted=5000000001; BytesReceived=5000000002; PacketsTransmitted=5000000003; "
        "PacketsReceived=5000000004; AlignmentErrors=5; FCSErrors=6; SingleCollisionFrames=7; "
        "MultipleCollisionFrames=8; DeferredTransmissions=9; LateCollisions=10; ExcessiveCollisions=11; "
        "InternalMACTransmitErrors=12; InternalMACReceiveErrors=13",
        listed(statistics, "BytesTransmitted"));

    // The instance remains and answers, but the time and the counters are absent, neither zero nor
    // the old ones.
    setPort(3, "failing", {"statistics"});
    EXPECT_EQ(std::string("InstanceID=QZT:TRV_EthernetStatistics:3; Caption=Orvane Ethernet Adapter; "
                          "ElementName=Orvane Ethernet Adapter; "
                          "Description=Ethernet port 1 on ethernet controller 2; SampleInterval=") +
                  NEVER,
              listed(manager.getInstance(path)));
}

TEST_F(EthernetPortTest, AGatewayShowsItsPortsDefaultRoute) {
    // Made without the provider, since the simulated machine has no default route to build a
    // gateway from.
    auto const gatewayOf = [&](EthernetPort const& port) {
        return std::make_shared<TRV_EthernetRemoteServiceAccessPoint>(logger, port);
    };
    EthernetPort port;
    // A route without the G flag isn't taken for the default one, so neither InfoFormat nor
    // AccessInfo appears.
    port.addRoute({.gateway = "10.9.9.9", .flags = "U", .family = "ipv4"});
    EXPECT_EQ("Name=RemoteServiceAccessPoint: Gateway for unknown port; AccessContext=2",
              listed(gatewayOf(port)->getInstance(), "Name"));

    port.setOsDeviceName("eth0");
    // Copied before the IPv4 gateway is added, so this one can get an IPv6 gateway alone.
    EthernetPort other = port;
    // The second route of the port, and yet the one that is shown, since the first has no G flag.
    port.addRoute({.gateway = "10.0.0.1", .mask = "0.0.0.0", .flags = "UG", .family = "ipv4"});
    other.addRoute({.gateway = "fe80::1", .flags = "G", .family = "ipv6"});
    auto const gateway = gatewayOf(port);
    EXPECT_EQ(
        "ElementName=RemoteServiceAccessPoint: Gateway for eth0; Name=RemoteServiceAccessPoint: Gateway for "
        "eth0; "
        "InfoFormat=3; AccessInfo=10.0.0.1 Netmask: 0.0.0.0; AccessContext=2",
        listed(gateway->getInstance(), "ElementName"));
    // The format differs for IPv6, and the missing mask appears as a prefix length of 0.
    EXPECT_EQ("InfoFormat=4; AccessInfo=fe80::1/0; AccessContext=2",
              listed(gatewayOf(other)->getInstance(), "InfoFormat"));

    // The port has no address here; for the association the paths of its two ends are enough.
    auto const endpoint = std::make_shared<TRV_IPProtocolEndpoint>(logger, PROTOCOL_IPV4, 1, 0, port);
    EXPECT_EQ("Antecedent=" + gateway->getPath().str() + "; Dependent=" + endpoint->getPath().str() +
                  "; IsDefault=true; OrderOfAccess=0",
              listed(TRV_EthernetRemoteAccessAvailableToIPEndpoint(logger, gateway, endpoint).getInstance()));
}

}  // namespace

}  // namespace TRV
