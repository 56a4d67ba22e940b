#include <gmock/gmock.h>

#include <cstdlib>
#include <fstream>
#include <iterator>
#include <nlohmann/json.hpp>

#include "Machine/Machine.h"
#include "ManagedResourceInterfaces/SmBios/SmBios.h"
#include "ManagedResourceInterfaces/SmBios/testing/SmBiosTable.h"

using namespace smbios;
using testing::HasSubstr;

namespace {

class SmBiosTest : public testing::Test {
  protected:
    int scan(std::string const& content) {
        machine->writeFile(devicePath, content);
        return reader.scan();
    }
    /// The one structure, decoded.
    template <class Element>
    Element& decode(Structure const& structure, Element* (SmBios::*get)()) {
        EXPECT_EQ(scan(device({structure})), 0);
        return *(reader.*get)();
    }
    template <class Element>
    Element& decode(Structure const& structure, void (SmBios::*get)(std::vector<Element*>&)) {
        EXPECT_EQ(scan(device({structure})), 0);
        return *all(get).at(0);
    }
    template <class Element>
    std::vector<Element*> all(void (SmBios::*get)(std::vector<Element*>&)) {
        std::vector<Element*> list{nullptr};
        (reader.*get)(list);
        return list;
    }

    std::shared_ptr<sim::Machine> const machine = sim::Machine::make(nlohmann::json::object());
    Logger logger{"test"};
    SmBios reader{logger};
};

// Written anew from the generator by: SUITE_WRITE=1 SmBiosTests --gtest_filter=SampleMachine.*
TEST(SampleMachine, HasTheGeneratedTable) {
    std::string const path = std::string(SUITE_MACHINES "/sample/files") + devicePath;
    if (std::getenv("SUITE_WRITE")) {
        std::ofstream(path, std::ios::binary) << device(sampleServer());
    }
    std::ifstream file(path, std::ios::binary);
    EXPECT_TRUE(std::string(std::istreambuf_iterator<char>(file), {}) == device(sampleServer()));
}

TEST_F(SmBiosTest, ReadsAServer) {
    ASSERT_EQ(scan(device(sampleServer())), 0);

    EXPECT_EQ(reader.getDmiBios()->romSize, 8192);
    EXPECT_EQ(reader.getDmiBios()->address, 0xF000);
    EXPECT_EQ(reader.getDmiSystem()->uuid, "00112233-4455-6677-8899-AABBCCDDEEFF");
    EXPECT_EQ(reader.getDmiSystem()->sku, "000001-001");
    EXPECT_EQ(reader.getDmiBaseBoard(), nullptr);
    EXPECT_EQ(reader.getDmiChassis()->chassisTypeStr, "Rack Mount Chassis");
    EXPECT_EQ(reader.getDmiChassis()->thermalStateStr, "Safe");

    auto const processors = all(&SmBios::getProcessors);
    ASSERT_EQ(processors.size(), 2);
    DmiProcessor const& processor = *processors[1];
    EXPECT_EQ(processor._name, "Processor");
    EXPECT_EQ(processor.socketDesignation, "Proc 2");
    EXPECT_EQ(processor.processorTypeStr, "Central Processor");
    EXPECT_EQ(processor.processorId[0], 0xC2);
    EXPECT_EQ(processor.currentSpeed, 2400);
    EXPECT_TRUE(processor.socketPopulated);
    EXPECT_EQ(processor.cpuStatusStr, "Enabled");
    EXPECT_EQ(processor.threadCount, 8);
    EXPECT_EQ(processor.characteristics, 4);

    auto const caches = all(&SmBios::getCaches);
    ASSERT_EQ(caches.size(), 6);
    EXPECT_EQ(caches[5]->_handle, processor.l3CacheHandle);
    EXPECT_EQ(caches[5]->cacheLevel, 2);
    EXPECT_EQ(caches[5]->installedSize, 192);
    EXPECT_EQ(caches[5]->installedSizeGranularity, 2);
    EXPECT_EQ(caches[5]->cachOpModeStr, "Write Back");
    EXPECT_EQ(caches[5]->cacheLocationStr, "Internal");
    EXPECT_EQ(caches[5]->associativityStr, "16-Way Associative");
    EXPECT_EQ(caches[0]->systemCacheTypeStr, "Data");
    EXPECT_EQ(caches[0]->installedSizeGranularity, 1);
    EXPECT_EQ(DmiCache::getSRAMTypes(0x49), "Other Burst Asynchronous ");

    auto const arrays = all(&SmBios::getPhysMemoryArrays);
    ASSERT_EQ(arrays.size(), 2);
    EXPECT_EQ(arrays[0]->maxCapacity, 128U << 20);
    EXPECT_EQ(arrays[0]->memoryErrCorrectionStr, "Multi bit ECC");
    auto const devices = all(&SmBios::getMemoryDevices);
    ASSERT_EQ(devices.size(), 16);
    EXPECT_EQ(devices[15]->physMemoryArrayHandle, arrays[1]->_handle);
    EXPECT_EQ(devices[15]->deviceLocator, "PROC 2 DIMM 8");
    EXPECT_EQ(devices[15]->memoryTypeStr, "DDR3");
    EXPECT_EQ(devices[15]->rank, 2);
    auto const addresses = all(&SmBios::getMemoryDeviceMappedAddresses);
    ASSERT_EQ(addresses.size(), 16);
    EXPECT_EQ(addresses[15]->memDeviceHandle, devices[15]->_handle);
    EXPECT_EQ(addresses[15]->endingAddress, (64U << 20) - 1);
    EXPECT_EQ(all(&SmBios::getSystemPowerSupplies).at(0)->partNumber, "000003-001");
    EXPECT_TRUE(all(&SmBios::getSystemSlots).empty());

    EXPECT_TRUE(reader.getQZTRedundantROM()->available);
    EXPECT_EQ(reader.getQZTRedundantROM()->firmwareVersion, "1.5");
    EXPECT_EQ(reader.getQZTServerSystemId()->serverSystemIdStr, "$SAMPLE1");
    auto const infos = all(&SmBios::getOrvaneCPUInfo);
    ASSERT_EQ(infos.size(), 2);
    EXPECT_EQ(infos[1]->type4Handle, processor._handle);
    EXPECT_EQ(infos[1]->physSocketDesignator, 2);
    auto const locations = all(&SmBios::getQZTDIMMLocations);
    ASSERT_EQ(locations.size(), 16);
    EXPECT_EQ(locations[15]->type17Handle, devices[15]->_handle);
    EXPECT_EQ(locations[15]->processorNumber, 2);
    EXPECT_TRUE(all(&SmBios::getQZTVXR64Info).at(0)->isQZTVXR());
    EXPECT_EQ(all(&SmBios::getQZTVXR64Info).at(0)->physAddr, 0xDF7FE000);
    EXPECT_EQ(all(&SmBios::getQZTVersionIndicator).at(0)->versionData, 0x0105);
    EXPECT_EQ(all(&SmBios::getQZTFeatureSupport).at(0)->iVXR, 0);
}

TEST_F(SmBiosTest, ReadsTheRarerStructures) {
    EXPECT_EQ(
        decode(Structure(2, 9).text(7, "  B 1  ").text(8, "\tT\xE9"), &SmBios::getDmiBaseBoard).serialNumber,
        "B 1");
    EXPECT_EQ(reader.getDmiBaseBoard()->assetTag, ".T.");
    EXPECT_EQ(reader.getDmiBaseBoard()->version, "Undefined");

    auto const& slot = decode(Structure(9, 17).text(4, " Slot 1 ").word(9, 1).byte(15, 4).byte(16, 8),
                              &SmBios::getSystemSlots);
    EXPECT_EQ(slot.designation, " Slot 1 ");
    EXPECT_EQ(slot.id, 1);
    EXPECT_EQ(slot.busNum, 4);
    EXPECT_EQ(slot.devFuncNum, 8);

    Structure strings(11, 5);
    strings.text(4, "Other").text(4, "Product ID: 000001-001 ").text(4, "Product: 2");
    EXPECT_EQ(decode(strings, &SmBios::getDmiOemStrings).productId, "000001-001");

    EXPECT_EQ(decode(Structure(19, 31).qword(23, uint64_t{1} << 40), &SmBios::getMemoryArrayMappedAddresses)
                  .extEndingAddress,
              uint64_t{1} << 40);
    EXPECT_EQ(decode(Structure(204, 12).text(4, "Rack").text(11, "192.0.2.1"), &SmBios::getQZTRackLocation)
                  .VigroBMCIPaddress,
              "192.0.2.1");

    auto const& macs =
        decode(Structure(209, 20).bytes(14, "\x02\x01\x02\x03\x04\x05"), &SmBios::getOrvaneMacInfo);
    EXPECT_EQ(macs.numberOfMacAddresses, 2);
    EXPECT_EQ(macs.macAddresses.at(1), (MacAddress{2, 1, 2, 3, 4, 5}));
    EXPECT_EQ(decode(Structure(209, 11), &SmBios::getOrvaneMacInfo).numberOfMacAddresses, 0);

    auto const& ports = decode(Structure(222, 38).byte(37, 0x83), &SmBios::getQZTBladePortMap);
    ASSERT_EQ(ports.GbXConnectorEntries.size(), 2);
    EXPECT_EQ(ports.GbXConnectorEntries[1].ports[7].bay, 0x83);

    EXPECT_EQ(decode(Structure(224, 5, 0xE000).byte(4, 2), &SmBios::getQZTTPMStatus).handle, 0xE000);

    // The first three fields in big-endian order.
    std::string const uuid("\x00\x11\x22\x33\x44\x55\x11\xD0\x88\x99\xAA\xBB\xCC\xDD\xEE\xFF", 16);
    auto const& id =
        decode(Structure(226, 21).bytes(4, uuid).text(20, "VIRTUAL1 rest"), &SmBios::getOrvaneVirtualID);
    EXPECT_EQ(id.serialNumber, "VIRTUAL1");
    EXPECT_EQ(id.uuid, "00112233-4455-11D0-8899-AABBCCDDEEFF");

    auto const& supply = decode(Structure(230, 11).byte(8, 2).byte(10, 0xA0), &SmBios::getQZTPowerSupplyInfo);
    EXPECT_EQ(supply.fruAccessMethodStr, "VIGRO");
    EXPECT_EQ(supply.fruI2CAddress, 0xA0);
    EXPECT_EQ(decode(Structure(230, 11).byte(8, 5), &SmBios::getQZTPowerSupplyInfo).fruAccessMethodStr,
              "Unknown");
}

TEST_F(SmBiosTest, ShortStructuresKeepTheirDefaults) {
    auto const& withoutSku = decode(system().cut(25), &SmBios::getDmiSystem);
    EXPECT_EQ(withoutSku.sku, "Undefined");
    EXPECT_EQ(withoutSku.wakeupType, 6);
    auto const& withoutUuid = decode(system().cut(24), &SmBios::getDmiSystem);
    EXPECT_EQ(withoutUuid.uuid + withoutUuid.sku, "");
    EXPECT_EQ(withoutUuid.serialNumber, "SAMPLE0001");

    auto const& old = decode(processor(1).cut(26), &SmBios::getProcessors);
    EXPECT_EQ(old.processorUpgrade, 1);
    EXPECT_EQ(old.l1CacheHandle, 0);
    EXPECT_EQ(old.coreCount, 0xFFFFFFFF);
    // The count lies inside, but its group as a whole does not.
    EXPECT_EQ(decode(processor(1).cut(39), &SmBios::getProcessors).coreCount, 0xFFFFFFFF);

    auto const& cache = decode(smbios::cache(1, 1).cut(15), &SmBios::getCaches);
    EXPECT_EQ(cache.currentSRAMType, 8);
    EXPECT_EQ(cache.errorCorrectionTypeStr, "");
    EXPECT_EQ(cache.systemCacheTypeStr, "Undefined");

    auto const& slot = decode(Structure(9, 16).word(9, 3), &SmBios::getSystemSlots);
    EXPECT_EQ(slot.id, 3);
    EXPECT_EQ(slot.busNum, 255);

    auto const& device = decode(memoryDevice(1, 1).cut(22), &SmBios::getMemoryDevices);
    EXPECT_EQ(device.size, 0);
    EXPECT_EQ(device.memoryTypeStr, "Undefined");
    EXPECT_EQ(device.deviceLocator, "");

    EXPECT_EQ(decode(dimmLocation(1, 5).cut(7), &SmBios::getQZTDIMMLocations).dimmNumber, 0);
    EXPECT_EQ(decode(versionIndicator().cut(12), &SmBios::getQZTVersionIndicator).fwTypeIndicator, 4);
    EXPECT_EQ(decode(featureSupport().byte(16, 1).cut(19), &SmBios::getQZTFeatureSupport).iVXR, 0);
    // This one has no longer form.
    EXPECT_EQ(decode(Structure(195, 6).text(4, "id"), &SmBios::getQZTServerSystemId).serverSystemIdStr, "");
}

TEST_F(SmBiosTest, CodesHaveTexts) {
    for (auto const& [code, text] :
         std::initializer_list<std::pair<uint8_t, char const*>>{{0x2A, "Intel(R) Core(TM) Solo Processor"},
                                                                {0xEC, "AMD Se,pron(TM) SI Processor Family"},
                                                                {0x00, "Undefined"},
                                                                {0xFE, "Undefined"},
                                                                {0xFF, ""}}) {
        auto const& element = decode(processor(1).byte(6, code), &SmBios::getProcessors);
        EXPECT_EQ(element.processorFamily, code);
        EXPECT_EQ(element.processorFamilyStr, text);
    }
    for (auto const& [code, text] : std::initializer_list<std::pair<uint8_t, char const*>>{
             {10, "NuBus"}, {0x0B, "Undefined"}, {0xA1, "PC-98/C24 add on card"}, {0xFF, "Undefined"}}) {
        EXPECT_EQ(decode(memoryArray(1).byte(4, code), &SmBios::getPhysMemoryArrays).locationStr, text);
    }
    // Beyond the table: nothing is taken over, only the code is, or the text says so.
    auto const& status = decode(processor(1).byte(24, 0x47).byte(25, 22), &SmBios::getProcessors);
    EXPECT_TRUE(status.socketPopulated);
    EXPECT_EQ(status.cpuStatus, 0);
    EXPECT_EQ(status.processorUpgrade, 0);
    EXPECT_EQ(status.cpuStatusStr + status.processorUpgradeStr, "");
    auto const& cache = decode(smbios::cache(1, 1).byte(16, 7), &SmBios::getCaches);
    EXPECT_EQ(cache.errorCorrectionType, 7);
    EXPECT_EQ(cache.errorCorrectionTypeStr, "");
    auto const& chassis = decode(smbios::chassis().byte(5, 0x80 | 30).byte(12, 3), &SmBios::getDmiChassis);
    EXPECT_EQ(chassis.chassisType, 30);
    EXPECT_EQ(chassis.chassisTypeStr, "Undefined");
    EXPECT_EQ(chassis.securityStateStr, "Non");
}

TEST_F(SmBiosTest, PrintsEveryStructure) {
    auto const printed = [this] {
        testing::internal::CaptureStdout();
        reader.print();
        return testing::internal::GetCapturedStdout();
    };
    EXPECT_EQ(printed(), "SMBIOS not found!\n");
    ASSERT_EQ(
        scan(device({bios(), cache(1, 3), Structure(209, 12, 0xD100).byte(6, 2), Structure(250, 4, 0xFA00)})),
        0);
    std::string const text = printed();
    EXPECT_THAT(text, testing::StartsWith("SMBIOS 2.7 present\n5 structures found\n====================\n\n"
                                          "BIOS (type: 0)\n"
                                          "   Handle                     : 0x0000\n"
                                          "   Length                     : 24\n"
                                          "   Vendor                     : Orvane\n"));
    EXPECT_THAT(text, HasSubstr(": 0xF0000\n"));
    EXPECT_THAT(text, HasSubstr("   installedSize              : 12288 KB\n"));
    EXPECT_THAT(text, HasSubstr(": Unified (5)\n"));
    EXPECT_THAT(text, HasSubstr("   Number Of MAC Addresses    : 1\n   MAC[0] = 02:00:00:00:00:00\n"));
    EXPECT_THAT(text, testing::EndsWith("Unknown (type: 250)\n   Handle                     : 0xFA00\n"
                                        "   Length                     : 4\n\n"));
}

TEST_F(SmBiosTest, AScanReplacesTheLast) {
    EXPECT_EQ(reader.getQZTServerSystemId(), nullptr);
    ASSERT_EQ(scan(device({serverSystemId(), serverSystemId().text(4, "second")})), 0);
    EXPECT_EQ(reader.getQZTServerSystemId()->serverSystemIdStr, "second");
    ASSERT_EQ(scan(device({processor(1)})), 0);
    EXPECT_EQ(reader.getQZTServerSystemId(), nullptr);
    EXPECT_EQ(all(&SmBios::getProcessors).size(), 1);
    EXPECT_EQ(scan("nothing"), 4);
    EXPECT_TRUE(all(&SmBios::getProcessors).empty());
}

Structure supply(std::string const& partNumber) {
    return Structure(39, 22).text(10, partNumber);
}

std::string const first = supply("first").str();
std::string const second = supply("second").str();
std::string const both = first + second;

std::string withTable(std::string const& table) {
    return entryPoint(table.size(), 2) + table;
}

/// A sound device with some bytes changed; the checksums are set anew from the given one on.
std::string changed(size_t offset, std::string const& bytes, int checksums) {
    std::string device = withTable(both);
    device.replace(offset, bytes.size(), bytes);
    if (checksums > 1) {
        setChecksum(device, 16, 15, 21);
    }
    if (checksums > 0) {
        setChecksum(device, 0, 31, 4);
    }
    return device;
}

struct Input {
    char const* name;
    std::string device;
    int result;
    std::vector<std::string> partNumbers;
};

class SmBiosInput : public SmBiosTest, public testing::WithParamInterface<Input> {};

TEST_P(SmBiosInput, IsReadAsFarAsItIsSound) {
    EXPECT_EQ(scan(GetParam().device), GetParam().result);
    std::vector<std::string> partNumbers;
    for (DmiSystemPowerSupply const* const element : all(&SmBios::getSystemPowerSupplies)) {
        partNumbers.push_back(element->partNumber);
    }
    EXPECT_EQ(partNumbers, GetParam().partNumbers);
}

INSTANTIATE_TEST_SUITE_P(
    All, SmBiosInput,
    testing::ValuesIn(std::vector<Input>{
        {"ShortLength", withTable(first + Structure(39, 22).cut(2).str() + second), 3, {"first"}},
        {"NoEndMarker", withTable(both), 0, {"first", "second"}},
        {"NoFinalZeros", withTable(both.substr(0, both.size() - 2)), 0, {"first", "second"}},
        {"CutText", withTable(both.substr(0, both.size() - 5)), 0, {"first", "sec"}},
        {"NoTexts", withTable(both.substr(0, first.size() + 22)), 0, {"first", "Undefined"}},
        {"CutFields", withTable(both.substr(0, first.size() + 21)), 0, {"first"}},
        {"TextBeyondTheStatedLength", entryPoint(both.size() - 5, 2) + both, 0, {"first", "sec"}},
        {"StatedLengthBeyondTheEnd", entryPoint(0xFFFF, 2) + both, 0, {"first", "second"}},
        {"NoStructures", entryPoint(both.size(), 0) + both, 0, {}},
        {"AnchorFurtherIn", std::string(16, 'x') + withTable(both), 0, {"first", "second"}},
        {"AnchorBetweenSteps", "xx" + withTable(both), 4, {}},
        {"CutAnchor", "xxxx_SM", 4, {}},
        {"AnchorAtTheEnd", "xxxx_SM_", 5, {}},
        {"CutEntryPoint", entryPoint(0, 1).substr(0, 30), 5, {}},
        {"EntryPointLongerThanTheData", changed(5, "\xFF", 0), 5, {}},
        {"WrongChecksum", changed(6, "\x03", 0), 5, {}},
        {"WrongInnerAnchor", changed(16, "_DMX_", 2), 5, {}},
        {"WrongInnerChecksum", changed(28, "\x03", 1), 5, {}},
        {"NoTable", entryPoint(0, 1), 1, {}},
        {"Nothing", "", 1, {}},
    }),
    [](auto const& info) { return std::string(info.param.name); });

TEST_F(SmBiosTest, NeedsTheDevice) {
    EXPECT_EQ(reader.scan(), 1);
}

}  // namespace
