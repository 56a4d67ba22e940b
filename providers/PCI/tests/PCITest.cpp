/*
 * Runs the PCI plug-in against a simulated machine and checks the instances, associations and log
 * messages that come out. A test describes the hardware as JSON under the machine's paths,
 * restarts the plug-in so that it reads this anew, and then queries the manager as a client would.
 * The cases go from a fully described function, card and slot to missing addresses, missing
 * locations and failing adapters. Texts are compared exactly in most places, so a changed property
 * name or order shows up here.
 */
#include <gmock/gmock.h>

#include <nlohmann/json.hpp>

#include "ProviderFramework/testing/Describe.h"
#include "ProviderFramework/testing/PluginCheck.h"
#include "ProviderFramework/testing/PluginTest.h"
#include "ProviderFramework/util/TRVUtil.h"

namespace TRV {

namespace {

using CmpiCpp::CmpiInstance;
using nlohmann::json;
using testing::Contains;
using testing::ElementsAre;
using testing::ElementsAreArray;
using testing::IsEmpty;
using testing::IsSupersetOf;

class PCITest : public PluginTest {
  protected:
    // The data must be set before restart(), because the provider reads its adapters only in its
    // constructor. The general plug-in check is repeated for each set of data, so odd hardware
    // must satisfy it too.
    void runOn(json const& functions, json const& slots = json::array()) {
        machine->set("/pci", functions);
        machine->set("/pciSlots", slots);
        restart();
        EXPECT_THAT(PluginCheck(manager, plugin.provider).problems(), IsEmpty());
    }
    /// The names of what the association leads to.
    std::string reached(CmpiInstance const& from, char const* association) {
        // The names are joined in the order the manager returns them, and the result is empty when
        // nothing is associated.
        std::string names;
        for (auto const& end : manager.associators(from.getPath(), {association, "", "", ""})) {
            names += (names.empty() ? "" : ", ") + text(end, "Name");
        }
        return names;
    }
};

// This runs on the machine's default data, which must yield at least one instance of each class
// below, or at(0) throws.
TEST_F(PCITest, PublishesWhatTheClientsExpect) {
    EXPECT_THAT(PluginCheck(manager, plugin.provider).problems(), IsEmpty());
    // Each text lists the keys in the order in which the class writes them; for an association it
    // also gives the class at each end.
    std::pair<char const*, char const*> const keys[] = {
        {"TRV_PCIDevice", "CreationClassName SystemCreationClassName SystemName DeviceID"},
        {"TRV_PCICard", "CreationClassName Tag"},
        {"TRV_PCISlot", "Tag CreationClassName"},
        {"TRV_PCISlotLocation", "PhysicalPosition Name"},
        {"TRV_PCICardInSlot", "Antecedent:TRV_PCISlot Dependent:TRV_PCICard"},
        {"TRV_PCISlotElementLocation", "PhysicalLocation:TRV_PCISlotLocation Element:TRV_PCISlot"},
        {"TRV_RealizesPCIDevice", "Dependent:TRV_PCIDevice Antecedent:TRV_PCICard"},
        {"TRV_SystemPCIDevice", "GroupComponent:TRV_ComputerSystem PartComponent:TRV_PCIDevice"},
        {"TRV_SystemPCISlot", "GroupComponent:TRV_ComputerSystemChassis PartComponent:TRV_PCISlot"},
    };
    for (auto const& [className, expected] : keys) {
        EXPECT_EQ(expected, describeKeys(manager.enumInstances(NAMESPACE, className).at(0)));
    }
    EXPECT_EQ(2, provider->unloadOK(CmpiCpp::CmpiContext(nullptr)));
}

// The four ids are 11 to 14, all different, so that two swapped properties can't go unnoticed.
TEST_F(PCITest, DescribesAFunctionWithItsCardAndSlot) {
    runOn(
        R"([{"bus": 26, "device": 3, "function": 1, "slot": 4, "name": "Adapter", "vendorId": 11, "deviceId": 12,
               "subsystemVendorId": 13, "subsystemId": 14, "classCode": 2, "subClassCode": 128, "revision": 5,
               "cacheLineSize": 64, "capabilities": [10, 2]}])"_json,
        R"([{"slot": 4, "poweredOn": false, "connectorPinout": "x8", "connectorType": 1,
               "supportsHotPlug": true}])"_json);
    // The numeric properties stay decimal while the address is written in hex: bus 26 appears as
    // 1a in DeviceID and Caption.
    EXPECT_THAT(
        describe(only("TRV_PCIDevice")),
        ElementsAreArray({"string CreationClassName = TRV_PCIDevice",
                          "string SystemName = rack1-server7",
                          "string SystemCreationClassName = TRV_ComputerSystem",
                          "uint16 DomainNumber = 0",
                          "uint8 BusNumber = 26",
                          "uint8 DeviceNumber = 3",
                          "uint8 FunctionNumber = 1",
                          "string DeviceID = QZT:TRV_PCIDevice:0000:1a:03.1",
                          "string Name = Adapter",
                          "string ElementName = Adapter",
                          "string Caption = 0000:1a:03.1- Adapter",
                          "string Description = 0000:1a:03.1- Adapter",
                          "uint16 EnabledDefault = 2",
                          "uint16 EnabledState = 5",
                          "uint16 RequestedState = 12",
                          "uint16 PCIDeviceID = 12",
                          "uint16 VendorID = 11",
                          "uint8 ClassCode = 2",
                          "uint8 SubClassCode = 128",
                          "uint8 Revision = 5",
                          "uint8 CacheLineSize = 64",
                          "uint16 SubsystemID = 14",
                          "uint16 SubsystemVendorID = 13",
                          "uint16 Capabilities = {10, 2}",
                          "string CapabilityDescriptions = {Vital Product Data Supported, Supports 66MHz}"}));
    // No card is described in the input. This one exists only because the function above reports
    // slot 4.
    EXPECT_THAT(
        describe(only("TRV_PCICard")),
        ElementsAre("string CreationClassName = TRV_PCICard", "string Name = PCI Card 1",
                    "string Caption = PCI Card 1", "string ElementName = PCI Card 1",
                    "string Description = PCI Card 1", "string Tag = PCI Card 1",
                    "uint16 RemovalConditions = 2", "uint16 PackageType = 9",
                    "string VendorCompatibilityStrings = {QZT:PCICard}", "boolean HostingBoard = false"));
    // The Tag joins the class, the location and the slot's place in the list, so Slot4-1 is slot 4
    // as the first item. Connector type 1 makes the pinout x8 appear a second time, as the
    // description.
    EXPECT_THAT(describe(only("TRV_PCISlot")),
                ElementsAre("string Caption = PCI Slot 4", "string Name = PCI Slot 4",
                            "string Description = PCI Slot 4", "string ElementName = PCI Slot 4",
                            "string CreationClassName = TRV_PCISlot", "string Tag = TRV_PCISlot:Slot4-1",
                            "uint16 Number = 4", "boolean PoweredOn = false", "uint16 ConnectorLayout = 7",
                            "string ConnectorPinout = x8", "uint16 ConnectorType = {1}",
                            "string ConnectorDescription = x8", "boolean SupportsHotPlug = true",
                            "string VendorCompatibilityStrings = {QZT:PCISlot}"));
    // The last property is checked only by its beginning, which leaves its values open.
    EXPECT_THAT(describe(only("TRV_PCISlotLocation")),
                ElementsAre("string Name = TRV_PCISlotLocation:Slot4-1", "string PhysicalPosition = Slot 4",
                            "string Caption = PCI Slot Location Slot 4",
                            "string ElementName = PCI Slot Location Slot 4",
                            "string Description = PCI Slot Location Slot 4",
                            "string ElementLocationTag = PCI Slot Location Slot 4",
                            "uint16 ElementLocationTagDesc = 0", "string LocationInformation = {4}",
                            testing::StartsWith("uint16 LocationInfoDesc = {")));
}

// Function a opens card 1. The embedded one is no slot and is passed over without ending the row,
// so b, whose slot byte is also 1, joins card 1. c opens card 2, and d opens card 3 because only
// the last card is compared. The function in another cabinet differs from d in a later byte and
// opens card 4. The last two have no usable slot and get no card.
TEST_F(PCITest, FunctionsInARowShareACard) {
    runOn(R"([{"bus": 1, "name": "a", "slot": 1},
              {"bus": 2, "name": "embedded", "slot": 0},
              {"bus": 3, "name": "b", "physloc": [5, 9, 1, 9, 9]},
              {"bus": 4, "name": "c", "slot": 2},
              {"bus": 5, "name": "d", "slot": 1},
              {"bus": 6, "name": "in another cabinet", "physloc": [117, 255, 1, 255, 255, 255, 255, 2]},
              {"bus": 7, "name": "without a slot number", "physloc": [117, 0]},
              {"bus": 8, "name": "nowhere"}])"_json,
          R"([{"slot": 2}, {"slot": 1}, {"slot": 3}])"_json);
    // Each line gives a card, the slots that hold it and the functions it carries, so both
    // associations are checked together.
    std::vector<std::string> cards;
    for (auto const& card : manager.enumInstances(NAMESPACE, "TRV_PCICard")) {
        cards.push_back(text(card, "Tag") + " in [" + reached(card, "TRV_PCICardInSlot") +
                        "]: " + reached(card, "TRV_RealizesPCIDevice"));
    }
    // The slots are listed as 2, 1, 3, which shows that cards are matched by location and not by
    // position in the list. Card 4 matches no slot.
    EXPECT_THAT(cards, ElementsAre("PCI Card 1 in [PCI Slot 1]: a, b", "PCI Card 2 in [PCI Slot 2]: c",
                                   "PCI Card 3 in [PCI Slot 1]: d", "PCI Card 4 in []: in another cabinet"));
    // Slot 1 holds two cards, since d came back to it after c.
    EXPECT_EQ("PCI Card 1, PCI Card 3", reached(find("TRV_PCISlot", "Number", "1"), "TRV_PCICardInSlot"));
    EXPECT_EQ("TRV_PCISlotLocation:Slot3-3",
              reached(find("TRV_PCISlot", "Number", "3"), "TRV_PCISlotElementLocation"));
    // The system association covers all eight functions, with or without a card.
    EXPECT_EQ(8u, count("TRV_SystemPCIDevice"));
    EXPECT_EQ(3u, count("TRV_SystemPCISlot"));
}

// Two functions differ in a single byte of their location, a different one in each round. If two
// cards result, that byte counts in the comparison; if one does, it is ignored.
TEST_F(PCITest, FourBytesOfALocationTellCardsApart) {
    // The slot number is at index 2, so the third round compares slot 1 with slot 17.
    std::vector<int> const slot = {5, 0, 1, 0, 0, 0, 0, 0};
    std::vector<size_t> telling;
    for (size_t byte = 0; byte < slot.size(); ++byte) {
        std::vector<int> other = slot;
        other[byte] += 0x10;  // The kind of location, in the low bits of the first, stays.
        machine->set("/pci", {{{"bus", 1}, {"physloc", slot}}, {{"bus", 2}, {"physloc", other}}});
        restart();
        // Both functions must still be on a card. Otherwise a single card could mean that one
        // function was left out, not that they share it.
        EXPECT_EQ(2u, count("TRV_RealizesPCIDevice")) << byte;
        if (count("TRV_PCICard") == 2) {
            telling.push_back(byte);
        }
    }
    EXPECT_THAT(telling, ElementsAre(2, 5, 6, 7));
}

// The path built by getPCIDevicePath must match the keys that the device writes, or other plug-ins
// won't find it.
TEST_F(PCITest, OtherPluginsFindAFunctionByItsAddress) {
    runOn(R"([{"bus": 0, "device": 16}, {"domain": 1, "bus": 0, "device": 16, "function": 7}])"_json);
    EXPECT_EQ("QZT:TRV_PCIDevice:0000:00:16.0",
              text(manager.getInstance(TRVUtil::getPCIDevicePath(0, 0, 16, 0)), "DeviceID"));
    // The second function differs in domain and function number, and both must reach the id.
    auto const far = manager.getInstance(TRVUtil::getPCIDevicePath(1, 0, 16, 7));
    EXPECT_EQ("QZT:TRV_PCIDevice:0001:00:16.7", text(far, "DeviceID"));
    EXPECT_EQ("1", text(far, "DomainNumber"));
    // Device 16 is written as 10 in hex. Asking for decimal 10 means 0a, which doesn't exist, so a
    // mix-up of the two bases would be caught here.
    EXPECT_THROW(manager.getInstance(TRVUtil::getPCIDevicePath(0, 0, 10, 0)), CmpiCpp::CmpiStatus);
}

// The empty object has no address, so its number in the list, 2, takes the address's place in
// DeviceID and Caption, and the properties made from the address are left out.
TEST_F(PCITest, AFunctionWithoutAnAddressGoesByItsNumber) {
    runOn(R"([{"bus": 1}, {}])"_json);
    EXPECT_THAT(describe(manager.enumInstances(NAMESPACE, "TRV_PCIDevice").at(1)),
                ElementsAre("string CreationClassName = TRV_PCIDevice", "string SystemName = rack1-server7",
                            "string SystemCreationClassName = TRV_ComputerSystem",
                            "string DeviceID = QZT:TRV_PCIDevice:2",
                            "string Name = ", "string ElementName = ", "string Caption = 2- ",
                            "string Description = 2- ", "uint16 EnabledDefault = 2",
                            "uint16 EnabledState = 5", "uint16 RequestedState = 12"));
}

// Neither slot has a location, so only the numbers 1 and 2 keep their keys different.
TEST_F(PCITest, SlotsWithoutALocationStayApart) {
    runOn(R"([{"bus": 1, "slot": 1}])"_json,
          R"([{"connectorType": 1}, {"connectorType": 65579, "connectorPinout": "x4"}])"_json);
    auto const slots = manager.enumInstances(NAMESPACE, "TRV_PCISlot");
    ASSERT_EQ(2u, slots.size());
    // Only the fallbacks matter here: number 255, power on and no hot plug.
    EXPECT_THAT(describe(slots[0]),
                IsSupersetOf({"string Caption = PCI Slot Unknown [instance id:1]",
                              "string Tag = TRV_PCISlot:Unknown-1", "uint16 Number = 255",
                              "boolean PoweredOn = true", "boolean SupportsHotPlug = false"}));
    // Type 1 asks for a description, but without a pinout there is nothing to put in it.
    EXPECT_EQ("absent", text(slots[0], "ConnectorPinout"));
    EXPECT_EQ("absent", text(slots[0], "ConnectorDescription"));
    // 65579 is 65536 + 43, and 43 remains in 16 bits. As the type isn't 1, the pinout x4 isn't
    // repeated as a description.
    EXPECT_EQ("{43}", text(slots[1], "ConnectorType"));
    EXPECT_EQ("absent", text(slots[1], "ConnectorDescription"));
    EXPECT_EQ("TRV_PCISlotLocation:Unknown-2", reached(slots[1], "TRV_PCISlotElementLocation"));
    // A card does exist in slot 1, but a slot without a location is never matched with it.
    EXPECT_EQ(0u, count("TRV_PCICardInSlot"));
    EXPECT_THAT(log.texts(Logger::Level::Warn),
                Contains("Couldn't determine PCI slot number for TRV_PCISlot instance 2"));
    EXPECT_TRUE(log.contains("Couldn't determine power state for slot 255 assuming 'On'"));
    EXPECT_TRUE(log.contains("Couldn't determine if slot 255 supports hot plug. Assuming 'false'"));
}

// A failure in one adapter must cost only the items it didn't deliver. With failsAfter 2 two of
// the three functions remain, and both slots are still read.
TEST_F(PCITest, KeepsWhatItCouldRead) {
    // Each case gives the adapters' faults, the number of functions and slots that should remain,
    // and the exact errors.
    struct {
        char const* faults;
        size_t devices, slots;
        std::vector<std::string> errors;
    } const cases[] = {
        {"{}", 3, 2, {}},
        {R"({"pci": {"failsAfter": 2}})", 2, 2, {"failed to _pciDevMRA::getNextData()"}},
        {R"({"pci": {"failsAfter": 0}})", 0, 2, {"failed to _pciDevMRA::getFirstData()"}},
        {R"({"pci": {"absent": true}})", 0, 2, {"failed to _pciDevMRA::getFirstData()"}},
        {R"({"pciSlots": {"failsAfter": 1}})", 3, 1, {"failed to _pciSlotMRA::getNextData()"}},
        {R"({"pciSlots": {"absent": true}})", 3, 0, {"failed to _pciSlotMRA::getFirstData()"}},
    };
    machine->set("/pci", R"([{"bus": 1}, {"bus": 2}, {"bus": 3}])"_json);
    machine->set("/pciSlots", R"([{"slot": 1}, {"slot": 2}])"_json);
    for (auto const& test : cases) {
        SCOPED_TRACE(test.faults);
        machine->set("/pciAdapters", json::parse(test.faults));
        // The log is emptied before the restart because the errors are written while the provider
        // is constructed.
        log.clear();
        restart();
        EXPECT_EQ(test.errors, log.texts(Logger::Level::Error));
        EXPECT_EQ(test.devices, count("TRV_PCIDevice"));
        EXPECT_EQ(test.slots, count("TRV_PCISlot"));
    }
}

// A heartbeat needs both the flag file and a subscription. The lookup message is the sign that one
// was raised, and it must stay away until both are present.
TEST_F(PCITest, ItsHeartbeatHasNoRecord) {
    constexpr char LOOKED_UP[] = "No DB record for EventID: 100";
    subscribe();
    poll();
    EXPECT_FALSE(log.contains(LOOKED_UP)) << "without the flag file";
    machine->writeFile("/tmp/TRV.heartbeats", "");
    restart();
    poll();
    EXPECT_FALSE(log.contains(LOOKED_UP)) << "without a subscription";
    // The restart left the provider without a subscription, so it is made again. The poll still
    // returns nothing, because event 100 has no record to build an indication from.
    subscribe();
    EXPECT_THAT(poll(), IsEmpty());
    EXPECT_TRUE(log.contains(LOOKED_UP));
    EXPECT_EQ("1", call(plugin.autostart, "Stop"));
}

}  // namespace

}  // namespace TRV
