#include <gmock/gmock.h>

#include <filesystem>
#include <nlohmann/json.hpp>

#include "Logger/LogCapture.h"
#include "Machine/Machine.h"
#include "ManagedResourceInterfaces/PCIMRI/PCIMRI.h"
#include "ManagedResourceInterfaces/SmBios/testing/SmBiosTable.h"

using nlohmann::json;
using smbios::littleEndian;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

namespace {

constexpr char routingTable[] = "/dev/char/mem/pir";
constexpr char slotDriver[] = "/dev/char/vmkdriver/pcislot";
constexpr char slotList[] = "/opt/orvane/orvane-trv/pcilist.txt";
constexpr char mainIds[] = "/etc/vmware/pci.ids";
constexpr char sasIds[] = "/usr/share/hwdata/driver.pciids.d/mpt2sas.ids";
constexpr char arrayIds[] = "/usr/share/hwdata/driver.pciids.d/kvrd.ids";
constexpr char makersIds[] = "/opt/orvane/orvane-trv/orvane_pci.ids";

std::string routingHeader(size_t tableSize) {
    return "$PIR" + littleEndian(0x100, 2) + littleEndian(tableSize, 2) + std::string(24, '\0');
}
std::string routingEntry(uint8_t bus, uint8_t devfn, uint8_t slot) {
    return littleEndian(bus, 1) + littleEndian(devfn, 1) + std::string(12, '\x55') + littleEndian(slot, 2);
}
smbios::Structure systemSlot(uint16_t id, uint8_t type, uint8_t bus, uint8_t devfn) {
    return smbios::Structure(9, 0x11).byte(5, type).word(9, id).byte(0x0F, bus).byte(0x10, devfn);
}
std::string listBlock(std::string const& bus, std::string const& device, std::string const& slot) {
    return "Device:\n   Bus: " + bus + "\n   Slot: " + device +
           "\n   Function: 0x1\n   Physical Slot: " + slot + "\n";
}

/// A card with two functions on bus 0x85, and two devices that no source lists.
class PCIMRITest : public testing::Test {
  protected:
    PCIDevice at(int bus, int device, int function = 0) {
        PCIDevice result;
        EXPECT_EQ(PCIMRI(logger).getPCIDevice(bus, device, function, result), 0);
        return result;
    }
    /// Of the card's two functions, and of its unlisted neighbour.
    std::vector<int> slots() { return {at(0x85, 2, 0).slot, at(0x85, 2, 1).slot, at(0x85, 3).slot}; }

    LogCapture log;
    Logger logger{"test"};
    std::shared_ptr<sim::Machine> const machine = sim::Machine::make(R"({"pci": [
        {"bus": 133, "device": 2, "function": 0, "slot": 300, "vendorId": 43981, "deviceId": 4660,
         "subsystemVendorId": 4369, "subsystemId": 8738, "classCode": 2, "subClassCode": 128, "progIf": 7,
         "revision": 10, "cacheLineSize": 64},
        {"bus": 133, "device": 2, "function": 1, "slot": 300},
        {"bus": 133, "device": 3},
        {"bus": 0, "device": 31, "function": 7, "slot": 0, "vendorId": 43981, "deviceId": 4660,
         "subsystemVendorId": 4369, "subsystemId": 13107, "classCode": 3}]})"_json);
};

TEST_F(PCIMRITest, RoutingTableComesFirstAndKnowsNoSlotForTheUnlisted) {
    machine->writeFile(routingTable, routingHeader(32 + 2 * 16 + 15) + routingEntry(0, 0xF8, 0) +
                                         routingEntry(0x85, 0x10, 4) + routingEntry(0x85, 0x18, 9));
    machine->writeFile(slotList, listBlock("0x85", "0x02", "7"));
    EXPECT_THAT(slots(), ElementsAre(4, 4, -1));
    EXPECT_EQ(at(0, 31, 7).embeddedIndex, 1);
    EXPECT_FALSE(log.contains("_getPCISlotTableFromSmBios"));
}

TEST_F(PCIMRITest, RoutingTableWithoutAWholeEntryGivesWayToTheNextSource) {
    machine->writeFile(slotList, listBlock("0x85", "0x02", "7"));
    std::string const entry = routingEntry(0x85, 0x10, 4);
    for (std::string const& table : {std::string(), routingHeader(48).substr(0, 31),
                                     routingHeader(16) + entry, routingHeader(48) + entry.substr(0, 15)}) {
        log.clear();
        machine->writeFile(routingTable, table);
        EXPECT_THAT(slots(), ElementsAre(7, 7, 0));
        EXPECT_EQ(log.contains("/dev/char/mem/pir is empty."), table.size() < 32);
    }
}

TEST_F(PCIMRITest, SmbiosGivesSlotsAndTheirTypes) {
    machine->writeFile(smbios::devicePath,
                       smbios::device({systemSlot(1, 6, 0x85, 255), systemSlot(2, 165, 0x85, 0x10)}));
    EXPECT_THAT(slots(), ElementsAre(2, 2, 0));
    EXPECT_EQ(at(0x85, 2).slotType, 5);
    EXPECT_EQ(at(0x85, 2).embeddedIndex, 0);
    EXPECT_EQ(at(0x85, 3).slotType, 1);
    EXPECT_THAT((std::vector{at(0x85, 3).embeddedIndex, at(0, 31, 7).embeddedIndex}),
                UnorderedElementsAre(1, 2));
    for (auto const& [smbiosType, type] :
         {std::pair{6, 2}, {14, 3}, {18, 4}, {164, 1}, {165, 5}, {176, 5}, {177, 1}}) {
        EXPECT_EQ(PCIMRI::getPCISlotType(smbiosType), type) << smbiosType;
    }
}

TEST_F(PCIMRITest, SlotDriverGivesSlotsWhileSmbiosStillGivesTheirTypes) {
    machine->writeFile(smbios::devicePath, smbios::device({systemSlot(300, 18, 255, 0x10)}));
    machine->set("/devices", {{slotDriver, {{"driver", "pciSlots"}}}});
    EXPECT_THAT(slots(), ElementsAre(300, 300, 0));
    EXPECT_EQ(at(0x85, 2).slotType, 4);
    EXPECT_TRUE(log.contains("bus 0x85 devfn 0x11 slot 300"));
}

TEST_F(PCIMRITest, EmptySlotDriverMakesAllEmbeddedAndNoSourceNone) {
    EXPECT_THAT(slots(), ElementsAre(-1, -1, -1));
    machine->writeFile(slotDriver, "\1\2\3");
    machine->writeFile(slotList, listBlock("0x85", "0x02", "7"));
    EXPECT_THAT(slots(), ElementsAre(0, 0, 0));
}

TEST_F(PCIMRITest, TextFileGivesSlots) {
    machine->writeFile(slotList, listBlock("0x85", "0x03", "255") + "   Bus: none\n" +
                                     listBlock("0x85", "0x02", "12") + "   Bus: 0x01\n");
    EXPECT_THAT(slots(), ElementsAre(12, 12, 0));
    EXPECT_TRUE(log.contains(" ERROR: Seen with getting Bus data [ 0 ] at data line [6] "));
    EXPECT_TRUE(log.contains(" File is incomplete."));
}

TEST_F(PCIMRITest, TextFileOutOfSequenceKeepsWhatCameBefore) {
    machine->writeFile(slotList,
                       listBlock("0x85", "0x02", "12") + "   Slot: 0x03\n" + listBlock("0x85", "0x03", "5"));
    EXPECT_THAT(slots(), ElementsAre(12, 12, -1));
    EXPECT_TRUE(log.contains("out of sequence for device data"));
    EXPECT_TRUE(log.contains("... expected value 1, actual value [0]"));
    EXPECT_TRUE(log.contains("_PopulatePCISlotTable returns rc -1"));
}

TEST_F(PCIMRITest, FunctionsBehindBridgesTakeTheSlotOfTheNearestListedOne) {
    machine->set("/devices", {{slotDriver, {{"driver", "pciSlots"}}}});
    machine->set("/pci", R"([
        {"bus": 0, "device": 2, "slot": 6, "secondaryBus": 9}, {"bus": 9, "device": 1, "secondaryBus": 4},
        {"bus": 4, "device": 5},
        {"bus": 9, "device": 2, "slot": 7, "secondaryBus": 5}, {"bus": 5},
        {"bus": 0, "device": 3, "slot": 8, "secondaryBus": 6, "subClassCode": 7}, {"bus": 6},
        {"bus": 32, "secondaryBus": 33}, {"bus": 33, "secondaryBus": 32}, {"bus": 33, "device": 1}])"_json);
    EXPECT_EQ(at(4, 5).slot, 6);
    EXPECT_EQ(at(5, 0).slot, 7);
    EXPECT_EQ(at(6, 0).slot, 0) << "behind a bridge of another kind";
    EXPECT_EQ(at(33, 1).slot, 0) << "behind bridges that lead to each other";
    EXPECT_EQ(PCIMRI(logger)._pciDevices.size(), 4U);
}

TEST_F(PCIMRITest, ListsTheFunctionsWhoseHeaderIsWhole) {
    machine->writeFile("/proc/bus/pci/85/02.1", std::string(63, '\0'));
    machine->writeFile("/proc/bus/pci/devices", "");
    machine->writeFile("/proc/bus/pci/07", "not a folder");
    machine->writeFile("/proc/bus/pci/85/notes", std::string(64, '\0'));
    machine->set("/pci/2/device", 4);
    std::vector<std::array<int, 3>> addresses;
    for (PCIMRI const pci(logger); PCIDevice const& device : pci._pciDevices) {
        addresses.push_back({device.bus, device.device, device.function});
    }
    EXPECT_THAT(addresses, UnorderedElementsAre(ElementsAre(0x85, 2, 0), ElementsAre(0x85, 4, 0),
                                                ElementsAre(0, 31, 7)));

    std::filesystem::remove_all(machine->locate("/proc/bus"));
    EXPECT_THAT(PCIMRI(logger)._pciDevices, IsEmpty());
}

TEST_F(PCIMRITest, LooksUpAndPrintsAFunction) {
    machine->writeFile(mainIds, "abcd  Maker\n\t1234  Chip\n\t\t1111 2222  Card\n\t\t1111 3333  Display\n");
    PCIMRI const pci(logger);
    testing::internal::CaptureStdout();
    pci.printPCIDevices(2);
    EXPECT_EQ(testing::internal::GetCapturedStdout(), R"(
PCI Device 1 in class 2
   Bus                 : 85
   Device              : 02
   Function            : 00
   Class Code          : 02
   Sub Class Code      : 80
   Programming I/F     : 07
   Revision ID         : 0a
   Device ID           : 1234
   Vendor ID           : abcd
   Subsystem ID        : 2222
   Subsystem Vendor ID : 1111
   Vendor Name         : Maker
   Product Name        : Card
   Revision String     : 0a
   Slot                : -1
   Slot Type           : 1
)");
    std::string vendor, product;
    EXPECT_EQ(pci.getPCIDeviceName(0, 31, 7, vendor, product), 0);
    EXPECT_EQ(product, "Chip") << "a display isn't named by its subsystem";
    EXPECT_EQ(pci.getPCIDeviceName(1, 1, 0x1111, 0x2222, vendor, product), 0);
    EXPECT_EQ(product, "Card");
    EXPECT_EQ(pci.getPCIDeviceName(0, 31, 6, vendor, product), -1);
    EXPECT_EQ(pci.getPCIDeviceName(1, 1, vendor, product), -1);
    EXPECT_EQ(product, "Card");
    EXPECT_EQ(pci.getPCIDeviceName(0, 0, 5, 5, vendor, product), 0);
    EXPECT_EQ(product, "Unknown");
}

class NamesTest : public PCIMRITest {
  protected:
    NamesTest() {
        machine->writeFile(mainIds,
                           "# 1000  Comment\n1000  First\n\t0001  One\n#\t0002  Hidden\n\t0002  Two\n"
                           "\t\t1111 0001  Card of Two\n\t\t1111 0009  Other Card\n\t0087  Wrong\n"
                           "\n\t0004  After a gap\n"
                           "2 x\n\t0003  Three\n"
                           "3000  " +
                               longName + "\n\t0001  " + longName +
                               "\n"
                               "7ed9  Orvane\n\t0010  Old\n\t0012  Last");
        machine->writeFile(sasIds, "1000  SAS Maker\n\t0087  SAS\n\t\t1111 0001  SAS Card\n");
        machine->writeFile(arrayIds, "4000  Array Maker\n\t323b  Array\n");
        machine->writeFile(makersIds,
                           "7ed9  Orvane Ltd\n\t0010  Processor\n\t\t7ed9 0d35  Vigro4\n"
                           "\t0011  " +
                               longName + "\n\t\t7ed9 0d35  Long\n\t0012  Alone\n");
    }

    static std::string names(int vendor, int device, int subvendor = -1, int subdevice = -1) {
        std::string vendorName, productName;
        int const result =
            PCIMRI::_getPCIDeviceName(vendor, device, subvendor, subdevice, vendorName, productName);
        EXPECT_EQ(result, productName == "Unknown" ? -1 : 0);
        return vendorName + '/' + productName;
    }

    std::string const longName = std::string(5000, 'n');
    std::string const cutName = std::string(255, 'n');
};

TEST_F(NamesTest, ComeFromTheFourFiles) {
    struct Case {
        int vendor, device, subvendor, subdevice;
        std::string names;
    } const cases[] = {
        {0x1000, 1, -1, -1, "First/One"},
        {0x1000, 2, -1, -1, "First/Two"},
        {0x1000, 2, 0x1111, 1, "First/Card of Two"},
        {0x1000, 2, 0x1111, -1, "First/Two"},
        {0x1000, 2, 0x2222, 1, "First/Two"},
        // Lines are matched by their text, not by their depth.
        {0x1000, 9, -1, -1, "First/Other Card"},
        {0x1000, 1, 0x2222, 2, "First/Card of Two"},
        {0x1000, 3, -1, -1, "First/Unknown"},
        {0x1000, 4, -1, -1, "First/Unknown"},
        {0x5000, 1, -1, -1, "Unknown/Unknown"},
        {2, 3, -1, -1, "/Three"},
        {0x3000, 1, -1, -1, cutName + '/' + cutName},
        {0x7ED9, 0x12, -1, -1, "Orvane/Last"},
        {0x1000, 0x87, 0x1111, 5, "SAS Maker/SAS"},
        {0x4000, 0x323B, -1, -1, "Array Maker/Array"},
        {0x1000, 0x323B, -1, -1, "First/Unknown"},
        {0x7ED9, 0x10, 0x7ED9, 3381, "Orvane Ltd/Processor (Vigro4)"},
        {0x7ED9, 0x11, 0x7ED9, 3381, "Orvane Ltd/" + cutName},
        {0x7ED9, 0x12, 0x7ED9, 3381, "Orvane Ltd/Unknown"},
    };
    for (Case const& c : cases) {
        EXPECT_EQ(names(c.vendor, c.device, c.subvendor, c.subdevice), c.names) << &c - cases;
    }
}

TEST_F(NamesTest, PreferTheSubsystemUnderTheDevicesOwnLine) {
    machine->writeFile(mainIds,
                       "1000  First\n"
                       "\t0001  One\n\t\t1111 0009  Card of One\n"
                       "\t0002  Two\n\t\t1111 0003  Like Three\n#\t0003  Hidden\n\t\t1111 0009  Card of Two\n"
                       "\t0003  Three\n"
                       "  0004  Four\n    1111 0009  Card of Four\n");
    struct Case {
        int device;
        char const* names;
    } const cases[] = {{1, "First/Card of One"},
                       {2, "First/Card of Two"},
                       {4, "First/Card of Four"},
                       // Without a line of its own, the first in the vendor's block.
                       {3, "First/Card of One"},
                       {5, "First/Card of One"}};
    for (Case const& c : cases) {
        EXPECT_EQ(names(0x1000, c.device, 0x1111, 9), c.names) << c.device;
    }
}

TEST_F(NamesTest, GoByTheSubsystemOnlyForCertainFunctions) {
    machine->writeFile(mainIds,
                       "1000  Other\n\t0001  Chip\n\t\t1111 2222  Card\n\t\t1111 0d35  Card\n"
                       "7ed9  Orvane\n\t0001  Chip\n\t\t1111 2222  Card\n");
    struct Case {
        int vendor, classCode, subsystem;
        char const* product;
    } const cases[] = {{0x1000, 1, 0x2222, "Card"},
                       {0x1000, 2, 0x2222, "Card"},
                       {0x1000, 3, 0x2222, "Chip"},
                       {0x1000, 3, 3381, "Card"},
                       {0x7ED9, 3, 0x2222, "Card"}};
    for (Case const& c : cases) {
        machine->set("/pci/0", {{"bus", 1},
                                {"vendorId", c.vendor},
                                {"deviceId", 1},
                                {"classCode", c.classCode},
                                {"subsystemVendorId", 0x1111},
                                {"subsystemId", c.subsystem}});
        EXPECT_EQ(at(1, 0).productName, c.product) << &c - cases;
    }
}

TEST_F(NamesTest, AreUnknownWithoutTheFileThatTheyNeed) {
    std::filesystem::remove(machine->locate(sasIds));
    std::filesystem::remove(machine->locate(makersIds));
    EXPECT_EQ(names(0x1000, 0x87), "First/Unknown");
    EXPECT_EQ(names(0x7ED9, 0x10, 0x7ED9, 3381), "Orvane/Unknown");
    std::filesystem::remove(machine->locate(mainIds));
    EXPECT_EQ(names(0x4000, 0x323B), "Unknown/Unknown");
}

TEST_F(NamesTest, FitTheCallersBuffers) {
    char vendor[256] = "untouched";
    char product[256];
    std::ranges::fill(product, 'x');
    EXPECT_EQ(pci_find_Vigro4_product_name(0x5000, 1, 0x7ED9, 3381, vendor, product), -1);
    EXPECT_STREQ(vendor, "untouched");
    EXPECT_STREQ(product, " ()");
    EXPECT_EQ(pci_get_device_name(0x3000, 1, -1, -1, vendor, product), 0);
    EXPECT_EQ(vendor, cutName);

    EXPECT_EQ(pci_add_vigro4("A Vigro3 Vigro3", "Vigro3/4", product), 0);
    EXPECT_EQ(pci_add_vigro4("Vigro3 and Vigro4", "x", product), -1);
    EXPECT_EQ(pci_add_vigro4("Vigro2", "x", product), -1);
    EXPECT_STREQ(product, "A Vigro3/4 Vigro3");
    EXPECT_EQ(pci_add_vigro4("Vigro3 card", longName.c_str(), product), 0);
    EXPECT_EQ(product, cutName);
}

TEST(SamplePCITest, HasNamesAndSlots) {
    sim::Machine::load(SUITE_MACHINES "/sample");
    PCIMRI const pci(Logger("test"));
    PCIDevice device;
    ASSERT_EQ(pci.getPCIDevice(1, 0, 0, device), 0);
    EXPECT_THAT(device.productName, HasSubstr("(Dusken 4)"));
    EXPECT_EQ(device.slot, 0);
    ASSERT_EQ(pci.getPCIDevice(5, 0, 0, device), 0);
    EXPECT_EQ(device.productName, "Kavrel A80 Array Controller");
    EXPECT_EQ(device.slot, 1);
}

}  // namespace
