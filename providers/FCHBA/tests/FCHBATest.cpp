/*
 * Checks the adapter provider through its plugin interface, against a simulated machine whose
 * adapters are described in JSON. A test changes the machine, restarts the provider where the
 * adapter list itself must be read again, and compares instances, associations, log lines and
 * posted statuses. A change made without a restart shows only after a client has enumerated a
 * class that reads the port, so the order of calls matters in several tests. The fixture's
 * receiver records what polls post, and rollUps() joins that with the published totals into one
 * string to compare.
 */
#include <gmock/gmock.h>

#include <nlohmann/json.hpp>
#include <thread>

#include "../Ports.h"
#include "ProviderFramework/alerts/ProfileDB.h"
#include "ProviderFramework/testing/Describe.h"
#include "ProviderFramework/testing/PluginCheck.h"
#include "ProviderFramework/testing/PluginTest.h"
#include "ProviderFramework/testing/StatusReceiver.h"

namespace TRV {

namespace {

using nlohmann::json;
using testing::ElementsAre;
using testing::IsEmpty;
using Texts = std::vector<std::string>;

// Port states as the adapter gives them, on another scale than the published OperationalStatus: 2
// is published as 2, but 6 as 10 and 7 as 6.
constexpr int ONLINE = 2, LINK_DOWN = 6, ERROR = 7;

class FCHBATest : public PluginTest {
  protected:
    // The provider takes its list of adapters at its start, so the machine has to be changed
    // before restart(). The log is cleared just before that, so that it then tells of this start
    // alone.
    void runWith(json const& adapters) {
        machine->set("/fcAdapters", adapters);
        log.clear();
        restart();
    }
    // Changes one field of an adapter's first port without a restart, so the provider goes on
    // showing the earlier value until a request reads the port. Adapters count from 0 here:
    // setPort(1, "state", 7) writes /fcAdapters/1/ports/0/state.
    void setPort(int adapter, char const* key, json const& value) {
        machine->set("/fcAdapters/" + std::to_string(adapter) + "/ports/0/" + key, value);
    }
    // Classes are named without their common beginning.
    std::vector<CmpiCpp::CmpiInstance> all(std::string const& name) {
        return manager.enumInstances(NAMESPACE, "TRV_FCHBA" + name);
    }
    // at() throws on an empty list, so a class without instances fails the test instead of reading
    // past the end.
    CmpiCpp::CmpiInstance first(std::string const& name) { return all(name).at(0); }
    // Keeps the order of the enumeration, on which the ElementsAre checks rely.
    static Texts column(std::vector<CmpiCpp::CmpiInstance> const& instances, char const* property) {
        Texts values;
        for (auto const& instance : instances) {
            values.push_back(text(instance, property));
        }
        return values;
    }
    /// The status of the system, that of the collection, and what a poll posts. None of it reads an adapter.
    std::string rollUps() {
        // Earlier polls have left posts behind; without this they would be added to the result.
        receiver->posts.clear();
        EXPECT_THAT(poll(), IsEmpty());
        auto const system = first("ComputerSystem");
        std::string result = text(system, "OperationalStatus") + text(system, "StatusDescriptions");
        // A loop rather than first(), because there is no collection without adapters. The result
        // is then just the system's part, such as "{0}{Unknown}".
        for (auto const& collection : all("GroupSystemSpecificCollection")) {
            result += " " + text(collection, "GroupOperationalStatus") +
                      text(collection, "GroupStatusDescriptions");
        }
        for (std::string const& post : receiver->posts) {
            EXPECT_THAT(post, testing::StartsWith("PostStatus TRV_FCHBAGroupSystemSpecificCollection "));
            // Cuts from the last space on and keeps that space as the separator, so a post ending
            // in " 6" completes "{6}{Error} {6}{Error} 6". A second post would add a second number
            // and fail the comparison.
            result += post.substr(post.rfind(' '));
        }
        return result;
    }

    // Made with the fixture, after the base class has set up the manager, so it is in place before
    // the test body polls.
    std::shared_ptr<StatusReceiver> const receiver = StatusReceiver::addTo(manager);
};

TEST_F(FCHBATest, PublishesWhatTheClientsExpect) {
    PluginCheck const check(manager, plugin.provider);
    EXPECT_THAT(check.problems(), IsEmpty());
    // The machine starts with two adapters of one port each, both with a PCI device. By the sum in
    // NumbersAdaptersAndGroupsPorts that is 1 + 3 + 16 * 2 + 2 * 2 + 13 * 2 + 2 = 68.
    EXPECT_EQ(68u, check.instances());
    EXPECT_EQ("0", call("TRV_FCHBAFCPort", "PerformWork"));
    EXPECT_EQ("1", call("TRV_FCHBAFCPort", "Reset"));
    // ProfileDB works out this path on its own, so a change to the system's keys must be made
    // there too, or the two no longer match.
    EXPECT_EQ(ProfileDB(logger).getScopedPathToFCHBAComputerSystem(), first("ComputerSystem").getPath());

    // Key names in the order describeKeys() gives them. A reference key is written as role and
    // class, and the class loses the common TRV_FCHBA; TRV_ComputerSystem and TRV_PCIDevice keep
    // their full names because they do not begin with it.
    std::pair<char const*, char const*> const keys[] = {
        {"ComputerSystem", "Name CreationClassName"},
        {"PortController", "SystemCreationClassName SystemName CreationClassName DeviceID"},
        {"PhysicalPackage", "Tag CreationClassName"},
        {"Product", "Name IdentifyingNumber Vendor Version"},
        {"Location", "Name PhysicalPosition"},
        {"FCPort", "SystemCreationClassName SystemName CreationClassName DeviceID"},
        {"SCSIProtocolEndpoint", "SystemCreationClassName CreationClassName SystemName Name"},
        {"SCSIProtocolController", "SystemCreationClassName SystemName CreationClassName DeviceID"},
        {"GroupHostedCollection", "Dependent:GroupSystemSpecificCollection Antecedent:TRV_ComputerSystem"},
        {"ConcreteIdentity", "SystemElement:TRV_ComputerSystem SameElement:ComputerSystem"},
        {"ComputerSystemLogicalPortGroup", "Antecedent:ComputerSystem Dependent:LogicalPortGroup"},
        {"FCPortLogicalPortGroup", "Collection:LogicalPortGroup Member:FCPort"},
        {"FCPortGroupSystemSpecific", "Collection:GroupSystemSpecificCollection Member:FCPort"},
        {"SystemServiceAccessPoint", "Antecedent:ComputerSystem Dependent:SCSIProtocolEndpoint"},
        {"ComputerSystemPortController", "GroupComponent:ComputerSystem PartComponent:PortController"},
        {"PortControllerPCIDevice", "SystemElement:TRV_PCIDevice SameElement:PortController"},
        {"PhysicalPackagePortController", "Dependent:PortController Antecedent:PhysicalPackage"},
        {"SystemPackaging", "Dependent:ComputerSystem Antecedent:PhysicalPackage"},
        {"ProductPhysicalComponent", "GroupComponent:Product PartComponent:PhysicalPackage"},
        {"PhysicalElementLocation", "PhysicalLocation:Location Element:PhysicalPackage"},
        {"ComputerSystemSCSIProtocolController",
         "GroupComponent:ComputerSystem PartComponent:SCSIProtocolController"},
        {"SCSIProtocolControllerFCPort", "Antecedent:SCSIProtocolController Dependent:FCPort"},
        {"FCPortSCSIProtocolEndpoint", "Antecedent:FCPort Dependent:SCSIProtocolEndpoint"},
        {"PortControllerFCPort", "Dependent:FCPort Antecedent:PortController"},
        {"ComputerSystemFCPort", "GroupComponent:ComputerSystem PartComponent:FCPort"},
        {"FCPortFCPortStatistics", "ManagedElement:FCPort Stats:FCPortStatistics"},
        {"SoftwareIdentityDrvPortController", "Dependent:PortController Antecedent:SoftwareIdentityDrv"},
        {"ComputerSystemSoftwareIdentityDrv", "InstalledSoftware:SoftwareIdentityDrv System:ComputerSystem"},
        {"PortControllerFirmwareIdentityFW", "Dependent:PortController Antecedent:FirmwareIdentityFW"},
        {"PortControllerFirmwareIdentityBIOS", "Dependent:PortController Antecedent:FirmwareIdentityBIOS"},
    };
    for (auto const& row : keys) {
        std::string names = describeKeys(first(row.first));
        std::string const common = "TRV_FCHBA";
        // An association names two classes, so the beginning can occur more than once. Each pass
        // shortens the string by one occurrence, which ends the loop.
        for (size_t at = names.find(common); at != std::string::npos; at = names.find(common)) {
            names.erase(at, common.size());
        }
        EXPECT_EQ(row.second, names) << row.first;
    }
}

TEST_F(FCHBATest, ShowsEveryProperty) {
    // The values sit at the edges of their types. The counters are in words and published in
    // bytes, times 4: 5000000000 becomes 20000000000, while 4611686018427387907 is 2^62 + 3 and
    // wraps round in 64 bits to 12. The frame size and the sent frames are the largest 32-bit and
    // 64-bit values and must come through unchanged.
    runWith(R"([{
        "nodeWWN": "N", "serialNumber": "S", "name": "hba0", "pci": {"bus": 10}, "manufacturer": "Maker", "model": "M1",
        "modelDescription": "Long M1", "hardwareVersion": "A3", "firmwareVersion": "5.3", "optionROMVersion": "1.2.3",
        "driverVersion": "8.7",
        "ports": [{
            "portWWN": "P", "number": 9, "state": 2, "type": 5, "speed": 8, "supportedSpeed": 26, "maxFrameSize": 4294967295,
            "txWords": 4611686018427387907, "rxWords": 5000000000, "txFrames": 18446744073709551615, "rxFrames": 1,
            "invalidCRCs": 2, "dumpedFrames": 3, "errorFrames": 4, "invalidTxWords": 5, "linkFailures": 6, "lipCount": 7,
            "lossOfSignal": 8, "lossOfSync": 9, "nosCount": 10, "protocolErrors": 11}]}])"_json);
    std::string const uuid = TRVUtil::getSystemUUID(logger);
    // Stops the test here, since an empty UUID on both sides would make the comparisons of the
    // system's name say nothing.
    ASSERT_NE("", uuid);
    // Used for the controllers. FCPort and SCSIProtocolEndpoint have a SystemName made from the
    // WWNs instead, N and QZT:N-P.
    std::string const host = "string SystemName = " + TRVUtil::getHostName();
    std::string const scope = "string SystemCreationClassName = TRV_FCHBAComputerSystem";
    std::string const byDefault = "uint16 EnabledDefault = 2", enabled = "uint16 EnabledState = 5",
                      requested = "uint16 RequestedState = 12";
    std::string const infoType = "string IdentityInfoType = {CIM:SoftwareFamily, QZT:SoftwareCategory}";

    // The whole description of the first instance of each class, in order. ElementsAreArray also
    // fails on an added or moved property, so a new property needs its line here. Composed keys
    // can be traced to the input: N:S:1 is node WWN, serial number and adapter number, and QZT:N-P
    // joins the node and port WWNs.
    std::pair<char const*, Texts> const classes[] = {
        {"ComputerSystem",
         {"string Caption = Fibre Channel System", "string ElementName = Fibre Channel System",
          "string Name = " + uuid, "string CreationClassName = TRV_FCHBAComputerSystem",
          "string NameFormat = Other", byDefault, enabled, requested, "uint16 Dedicated = {0}",
          "string OtherIdentifyingInfo = {" + uuid + "}", "string IdentifyingDescriptions = {QZT:GUID}",
          "uint16 OperationalStatus = {2}", "string StatusDescriptions = {OK}"}},
        {"GroupSystemSpecificCollection",
         {"string Caption = FC HBA Consolidated Status",
          "string Description = Consolidated status for Orvane FC HBAs",
          "string ElementName = FC HBA Consolidated Status",
          "string InstanceID = QZT:TRV_FCHBAGroupSystemSpecificCollection",
          "uint16 GroupOperationalStatus = {2}", "string GroupStatusDescriptions = {OK}"}},
        {"LogicalPortGroup",
         {"string Description = Grouping of all FC Ports for this HBA", "string Caption = Logical Port Group",
          "string ElementName = Logical Port Group", "string InstanceID = QZT:N", "string Name = N",
          "string NameFormat = WWN"}},
        {"PortController",
         {"string Caption = Fibre Channel Port Controller",
          "string Description = Fibre Channel Port Controller", "string ElementName = Long M1",
          "string Name = N", byDefault, enabled, requested,
          "string CreationClassName = TRV_FCHBAPortController", "string DeviceID = N:S:1", scope, host,
          "uint16 ControllerType = 4"}},
        {"PhysicalPackage",
         {"string ElementName = Long M1", "string Name = N", "uint16 OperationalStatus = {2}",
          "string CreationClassName = TRV_FCHBAPhysicalPackage", "string Manufacturer = Maker",
          "string Model = M1", "string Caption = hba0", "string OtherIdentifyingInfo = PCI Slot 4",
          "string SerialNumber = S", "string Tag = N:1", "string Version = A3",
          "uint16 RemovalConditions = 2"}},
        {"Product",
         {"string ElementName = Long M1", "string IdentifyingNumber = S", "string Name = N:1",
          "string Vendor = Maker", "string Version = 5.3"}},
        {"Location",
         {"string Name = N:S:1", "string PhysicalPosition = PCI Slot 4",
          "string ElementLocationTag = PCI Slot 4", "uint16 ElementLocationTagDesc = 1",
          "string LocationInformation = {4}", "uint16 LocationInfoDesc = {3}"}},
        {"SCSIProtocolEndpoint",
         {"string ElementName = SCSI Protocol Endpoint", byDefault, enabled, requested,
          "string CreationClassName = TRV_FCHBASCSIProtocolEndpoint", "string SystemName = QZT:N-P",
          "string Name = P", scope, "uint16 ProtocolIFType = 57", "uint16 ConnectionType = 2",
          "uint16 Role = 2"}},
        {"SCSIProtocolController",
         {"string ElementName = Long M1", byDefault, enabled, requested,
          "string CreationClassName = TRV_FCHBASCSIProtocolController", "string DeviceID = P", scope, host,
          "uint32 MaxUnitsControlled = 255", "uint16 OperationalStatus = {2}"}},
        {"FCPort",
         {"uint16 PortNumber = 9", "string ElementName = Fibre Channel Port 1",
          "uint16 OperationalStatus = {2}", "string StatusDescriptions = {OK Online}", byDefault, enabled,
          requested, "string CreationClassName = TRV_FCHBAFCPort", "string DeviceID = QZT:N-P",
          "string SystemName = N", scope, "uint64 MaxSpeed = 8000000000", "uint16 PortType = 1",
          "string OtherPortType = Fabric", "uint64 Speed = 4000000000", "uint16 UsageRestriction = 4",
          "uint16 LinkTechnology = 4", "string PermanentAddress = P",
          "uint64 SupportedMaximumTransmissionUnit = 4294967295"}},
        {"FCPortStatistics",
         {"string ElementName = Long M1", "string InstanceID = QZT:N-P",
          "datetime SampleInterval = 00000000000000.000000:000", "uint64 BytesTransmitted = 12",
          "uint64 BytesReceived = 20000000000", "uint64 PacketsTransmitted = 18446744073709551615",
          "uint64 PacketsReceived = 1", "uint64 CRCErrors = 2", "uint64 DumpedFrames = 3",
          "uint64 ErrorFrames = 4", "uint64 InvalidTransmissionWords = 5", "uint64 LinkFailures = 6",
          "uint64 LIPCount = 7", "uint64 LossOfSignalCounter = 8", "uint64 LossOfSyncCounter = 9",
          "uint64 NOSCount = 10", "uint64 PrimitiveSeqProtocolErrCount = 11"}},
        {"SoftwareIdentityDrv",
         {"string Caption = FC HBA Driver", "string Description = Long M1 Device Driver",
          "string ElementName = FC HBA Driver", "string Name = N",
          "string ClassificationDescriptions = {FC HBA Driver}", "uint16 Classifications = {2}",
          "string InstanceID = QZT:N:1", "string Manufacturer = Maker", "string VersionString = 8.7",
          "string IdentityInfoValue = {QZT:Long M1, Storage Fiber Channel}", infoType}},
        {"FirmwareIdentityFW",
         {"string Caption = FC HBA Firmware", "string Description = FC HBA Firmware details for M1",
          "string ElementName = FC HBA Firmware", "string Name = N",
          "string ClassificationDescriptions = {FC HBA Firmware}", "uint16 Classifications = {10}",
          "string InstanceID = QZT:N:1", "string Manufacturer = Maker", "string SerialNumber = S",
          "string VersionString = 5.3", "string IdentityInfoValue = {QZT:Long M1, Storage Device}",
          infoType}},
        {"FirmwareIdentityBIOS",
         {"string Caption = FC HBA Option ROM", "string ElementName = FC HBA Option ROM", "string Name = N",
          "string ClassificationDescriptions = {FC HBA Option ROM}",
          "string Description = FC HBA Option ROM detail for Long M1", "uint16 Classifications = {11}",
          "string InstanceID = QZT:N:1", "string Manufacturer = Maker", "string SerialNumber = S",
          "string VersionString = 1.2.3", "string TargetTypes = {HBA BIOS UNKNOWN}",
          "uint16 MajorVersion = 0", "uint16 MinorVersion = 0", "uint16 RevisionNumber = 0",
          "string IdentityInfoValue = {QZT:Long M1, System ROM}", infoType}},
    };
    for (auto const& row : classes) {
        EXPECT_THAT(describe(first(row.first)), testing::ElementsAreArray(row.second)) << row.first;
    }
}

TEST_F(FCHBATest, NumbersAdaptersAndGroupsPorts) {
    // Three adapters chosen to collide: the first two share a serial number, the last two a node
    // WWN. The second has no PCI address and the third no serial number, to show what is left out
    // or stays empty.
    runWith(R"([
        {"nodeWWN": "A", "serialNumber": "S", "pci": {"domain": 1, "bus": 10, "device": 12, "function": 1}, "ports": [{"portWWN": "a"}]},
        {"nodeWWN": "B", "serialNumber": "S", "ports": [{"portWWN": "b", "number": 3}, {"portWWN": "c", "number": 4}]},
        {"nodeWWN": "B", "pci": {"bus": 11}, "ports": [{"portWWN": "d"}]}])"_json);
    PluginCheck const check(manager, plugin.provider);
    EXPECT_THAT(check.problems(), IsEmpty());
    // One system, three instances that come with the first adapter, 16 for each adapter, 2 for
    // each group, 13 for each port and one PCI association for each adapter with an address. Here
    // 1 + 3 + 48 + 4 + 52 + 2 = 110.
    EXPECT_EQ(1u + 3 + 16 * 3 + 2 * 2 + 13 * 4 + 2, check.instances());

    // The number goes up among adapters with the same serial number. A and B both have S and get 1
    // and 2, while the one without a serial starts again at 1. It also keeps apart the two
    // identities of node B below.
    EXPECT_THAT(column(all("PortController"), "DeviceID"), ElementsAre("A:S:1", "B:S:2", "B::1"));
    EXPECT_THAT(column(all("FirmwareIdentityFW"), "InstanceID"),
                ElementsAre("QZT:A:1", "QZT:B:2", "QZT:B:1"));
    // A single port is named by its adapter's number alone. With several ports the port's own
    // number follows, so port 3 of adapter 2 is "2-3".
    EXPECT_THAT(column(all("FCPort"), "ElementName"),
                ElementsAre("Fibre Channel Port 1", "Fibre Channel Port 2-3", "Fibre Channel Port 2-4",
                            "Fibre Channel Port 1"));
    auto const ports = [&](CmpiCpp::CmpiInstance const& from, char const* association) {
        return column(manager.associators(from.getPath(), {association, "", "", ""}), "PermanentAddress");
    };
    // The group goes by node WWN, so it gathers the ports of both adapters named B. The controller
    // below has only those of its own adapter.
    EXPECT_THAT(ports(all("LogicalPortGroup").at(1), "TRV_FCHBAFCPortLogicalPortGroup"),
                ElementsAre("b", "c", "d"));
    EXPECT_THAT(ports(all("PortController").at(1), "TRV_FCHBAPortControllerFCPort"), ElementsAre("b", "c"));
    // Two results for three adapters, as the second has no PCI address. Bus 10 is written in
    // hexadecimal as 0a, device 12 as 12, and parts left out of the input count as 0.
    EXPECT_THAT(column(all("PortControllerPCIDevice"), "SystemElement"),
                ElementsAre(testing::HasSubstr("QZT:TRV_PCIDevice:0001:0a:12.1"),
                            testing::HasSubstr("QZT:TRV_PCIDevice:0000:0b:00.0")));
    // Two ways of showing a version the adapter does not give: the firmware's is an empty string,
    // while the option ROM's property is not set.
    EXPECT_EQ("", text(first("FirmwareIdentityFW"), "VersionString"));
    EXPECT_EQ("absent", text(first("FirmwareIdentityBIOS"), "VersionString"));
}

TEST_F(FCHBATest, TranslatesStatesTypesAndSpeeds) {
    struct {
        // States outside the known ones, here 9 and -1, must come out as Unknown and not fail.
        int state;
        char const *status, *description;
        int type;
        char const* typeText;
        // A set of bits of which the fastest known one counts: 1 + 2 + 4 + 8 gives 10, because bit
        // 4 stands for 10 gigabits and bit 8 for only 4, so the highest bit is not always the
        // answer. Bit 64 adds nothing, as 64 + 1 gives 1, but bit 32768 makes the speed 0 even
        // beside 32.
        uint32_t mask;
        // Has 64 bits so that the product below does too: 16 * 1'000'000'000 does not fit in 32.
        uint64_t gigabits;
    } const cases[] = {
        {0, "{0}", "{Unknown}", 1, "Unknown", 0, 0},
        {1, "{0}", "{Unknown}", 2, "Other", 1, 1},
        {2, "{2}", "{OK Online}", 3, "Not Present", 1 + 2, 2},
        {3, "{10}", "{Stopped Offline}", 4, "Unknown", 1 + 2 + 8, 4},
        {4, "{10}", "{Stopped Bypassed}", 5, "Fabric", 2 + 8 + 16, 8},
        {5, "{10}", "{Stopped Diagnostics}", 6, "Public Loop", 1 + 2 + 4 + 8, 10},
        {6, "{10}", "{Stopped Link Down}", 7, "FL Port", 4 + 16, 10},
        {7, "{6}", "{Error}", 8, "Fabric Port", 4 + 16 + 32, 16},
        {8, "{10}", "{Stopped Diagnostics}", 9, "Fabric Expansion Port", 32768 + 32, 0},
        {9, "{0}", "{Unknown}", 10, "Generic Fabric Port", 64, 0},
        {-1, "{0}", "{Unknown}", 20, "Private Loop", 64 + 1, 1},
        {2, "{2}", "{OK Online}", 21, "Point to Point", 32, 16},
    };
    for (auto const& test : cases) {
        // Shows the row's index when a check fails. The loop variable must stay a reference, since
        // the subtraction only makes sense for an address inside the array.
        SCOPED_TRACE(&test - cases);
        setPort(0, "state", test.state);
        setPort(0, "type", test.type);
        setPort(0, "speed", test.mask);
        // This request makes the provider read the port again. It has to come before the look at
        // SCSIProtocolController below, which shows the status last read and reads nothing itself.
        auto const port = first("FCPort");
        EXPECT_EQ(test.status, text(port, "OperationalStatus"));
        EXPECT_EQ(test.description, text(port, "StatusDescriptions"));
        EXPECT_EQ(test.typeText, text(port, "OtherPortType"));
        EXPECT_EQ(std::to_string(test.gigabits * 1'000'000'000), text(port, "Speed"));
        EXPECT_EQ(test.status, text(first("SCSIProtocolController"), "OperationalStatus"));
    }
}

TEST_F(FCHBATest, FollowsAPortOnceAClientHasAsked) {
    // Each row changes one port and keeps what earlier rows did to the other. Error outranks
    // Stopped although 6 is less than 10, so row 1 still totals Error while adapter 0 is at fault.
    // An unknown port does not weigh in: row 2 falls to Stopped because of adapter 1 alone, and
    // the last row stays OK with both ports unknown.
    struct {
        int adapter, state;
        // The class that the client enumerates. The port, its statistics and its endpoint each
        // make the provider read the port.
        char const *asked, *controller, *rollUps;
    } const steps[] = {
        {0, ERROR, "FCPort", "{6}", "{6}{Error} {6}{Error} 6"},
        {1, LINK_DOWN, "FCPortStatistics", "{10}", "{6}{Error} {6}{Error} 6"},
        {0, 1, "SCSIProtocolEndpoint", "{0}", "{10}{Stopped} {10}{Stopped} 10"},
        {1, ONLINE, "FCPort", "{2}", "{2}{OK} {2}{OK} 2"},
        {1, 1, "FCPort", "{0}", "{2}{OK} {2}{OK} 2"},
    };
    std::string before = "{2}{OK} {2}{OK} 2";
    for (auto const& step : steps) {
        SCOPED_TRACE(&step - steps);
        auto const controller = [&] {
            // There is one controller for each port and one port for each adapter here, so the
            // adapter's index also finds its controller.
            return column(all("SCSIProtocolController"), "OperationalStatus").at(step.adapter);
        };
        std::string const controllerBefore = controller();
        setPort(step.adapter, "state", step.state);
        // Neither this count nor the enumeration of controllers nor the poll in rollUps() may pick
        // up the new state, so the old values must still hold.
        count("CIM_ManagedElement");
        all("PortController");
        EXPECT_EQ(before, rollUps());
        EXPECT_EQ(controllerBefore, controller());

        // Asking for one class is enough to bring the SCSI controller, the system and the
        // collection up to date as well.
        all(step.asked);
        EXPECT_EQ(step.rollUps, rollUps());
        EXPECT_EQ(step.controller, controller());
        before = step.rollUps;
    }
}

TEST_F(FCHBATest, RunsOnAnyMachine) {
    struct {
        char const* adapters;
        // 1 for the system alone, 3 more once there is an adapter, then 18 for an adapter with a
        // group of its own and 13 for a port. The last row gives 4 + 36 + 13 = 53: a bad status
        // alone does not drop an adapter, but a missing one is skipped.
        size_t instances;
        // Adapters without ports leave the system Unknown while their collection is OK, which is
        // why the two parts differ in the third row.
        char const* rollUps;
        Texts errors;
    } const cases[] = {
        {"[]", 1, "{0}{Unknown}", {}},
        {R"([{"status": 3, "missing": true}])", 1, "{0}{Unknown}", {"FcHbaMRA returned status: 3"}},
        {R"([{"nodeWWN": "A"}, {"nodeWWN": "B"}])", 4 + 2 * 18, "{0}{Unknown} {2}{OK} 2", {}},
        {R"([{"status": 5, "nodeWWN": " ", "ports": [{"state": 2}]}, {"status": 7, "nodeWWN": "B"}, {"status": 9, "missing": true}])",
         4 + 2 * 18 + 13,
         "{2}{OK} {2}{OK} 2",
         {"FcHbaMRA returned status: 5", "FcHbaMRA returned status: 7", "FcHbaMRA returned status: 9"}},
    };
    for (auto const& test : cases) {
        SCOPED_TRACE(test.adapters);
        runWith(json::parse(test.adapters));
        // Compared before the checks below send requests, while the log holds just the messages of
        // the start. One error is expected for each bad status, in the order of the adapters.
        EXPECT_EQ(test.errors, log.texts(Logger::Level::Error));
        EXPECT_EQ(test.instances, PluginCheck(manager, plugin.provider).instances());
        EXPECT_EQ(test.rollUps, rollUps());
    }
}

TEST_F(FCHBATest, LogsWhyItCannotStart) {
    // The second node WWN is a number where text is expected, so the start fails after a good
    // first adapter. The exception must both reach the caller and leave a line in the log.
    EXPECT_THROW(runWith(R"([{"nodeWWN": "A"}, {"nodeWWN": 7}])"_json), std::exception);
    EXPECT_TRUE(log.contains(":_cmpiManagedInstanceFactory() has raised exception: "));
}

TEST_F(FCHBATest, AssociationsFollowKeysThatChange) {
    // The firmware version is a key of Product and the host name a key of PortController, so both
    // changes alter object paths that associations have already been built on.
    machine->set("/fcAdapters/0/firmwareVersion", "6.00");
    machine->set("/hostName", "renamed");
    // Makes the provider read the adapters again; there is no restart in this test.
    all("FCPort");
    auto const products = manager.associators(first("PhysicalPackage").getPath(),
                                              {"TRV_FCHBAProductPhysicalComponent", "", "", ""});
    EXPECT_THAT(column(products, "Version"), ElementsAre("6.00"));
    EXPECT_EQ("renamed", text(first("PortController"), "SystemName"));
    EXPECT_THAT(PluginCheck(manager, plugin.provider).problems(), IsEmpty());
}

TEST_F(FCHBATest, ReadsNoPortPastTheList) {
    // Filled in by getFirstData(), which hands over an adapter that the test then has to delete.
    FcHbaAdapterStatusEnum status = FCHBA_STATUS_OK;
    std::unique_ptr<FcHbaAdapter> const adapter(FcHbaMRA(logger).getFirstData(status));
    // The first adapter has one port, so index 1 lies just past its list. The instance must still
    // be made, with an unknown status, an empty address and zeros. Only the properties taken from
    // the port are compared.
    EXPECT_THAT(describe(TRV_FCHBAFCPort(logger, *adapter, 1, 1).getInstance()),
                testing::IsSupersetOf(
                    {"uint16 OperationalStatus = {0}", "string PermanentAddress = ", "uint64 Speed = 0"}));
    EXPECT_EQ("0", text(TRV_FCHBAFCPortStatistics(logger, *adapter, 1, 1).getInstance(), "PacketsReceived"));
}

TEST_F(FCHBATest, WorkerReadsNoPortThatARequestRewrites) {
    constexpr size_t ROUNDS = 50;
    Logger::setLevel(Logger::Level::Warn);
    // Plays the client: each round changes the port and has it read again, while the main thread
    // polls. Both then work on the status of the same port at once.
    std::jthread client([&] {
        for (size_t round = 0; round < ROUNDS; ++round) {
            setPort(0, "state", round % 2 == 0 ? ONLINE : ERROR);
            // An enumeration must be complete even when a poll runs beside it.
            EXPECT_EQ(2u, all("FCPort").size());
        }
    });
    for (size_t round = 0; round < ROUNDS; ++round) {
        poll();
    }
    // Joined by hand, because the destructor would do so only after the checks below. They need
    // the last change to have been read.
    client.join();
    // One post for each poll. This must be counted before rollUps(), which clears the posts.
    EXPECT_EQ(ROUNDS, receiver->posts.size());
    // The last round is 49, an odd number, so the port ends in ERROR.
    EXPECT_EQ("{6}{Error} {6}{Error} 6", rollUps());
}

}  // namespace

}  // namespace TRV
