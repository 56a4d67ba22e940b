#include "ManagedResourceInterfaces/SmBios/DmiStandard.h"

#include "ManagedResourceInterfaces/SmBios/DmiFields.h"
#include "ManagedResourceInterfaces/SmBios/DmiTexts.h"

using namespace dmi;
using enum DmiFields::Beyond;

void DmiBios::fields(DmiFields& f) {
    f.from(18);
    f.text("Vendor", vendor, 4);
    f.text("BIOS Version", version, 5);
    f.text("BIOS Release Date", releaseDate, 8);
    f.read(address, word(6));
    f.print("BIOS Starting Address Segment", "0x%04X0", address);
    if (uint8_t blocks = 0; f.read(blocks, byte(9))) {
        romSize = static_cast<uint16_t>((blocks + 1) * 64);
    }
    f.print("BIOS ROM Size", "%u KB", romSize);
    f.bytes("BIOS Characteristics", characteristics, 10);
    f.from(20);
    f.number("BIOS Characteristics Extension Byte 1", extensionCharacteristics1, byte(18));
    f.number("BIOS Characteristics Extension Byte 2", extensionCharacteristics2, byte(19));
}

void DmiSystem::fields(DmiFields& f) {
    f.from(8);
    f.text("Manufacturer", manufacturer, 4);
    f.text("Product Name", productName, 5);
    f.text("Version", version, 6);
    f.text("Serial Number", serialNumber, 7);
    f.from(25);
    f.uuid("UUID", uuid, 8);
    f.number("Wake-up Type", wakeupType, byte(24));
    if (f.raw(24, 1)) {
        sku = "Undefined";
    }
    f.from(27);
    f.text("SKU Number", sku, 25);
}

void DmiBaseBoard::fields(DmiFields& f) {
    f.from(8);
    f.text("Manufacturer", manufacturer, 4);
    f.text("Product", productName, 5);
    f.text("Version", version, 6);
    f.text("Serial Number", serialNumber, 7);
    f.text("Asset Tag", assetTag, 8);
}

void DmiChassis::fields(DmiFields& f) {
    f.from(13);
    f.code("Type", chassisType, chassisTypeStr, byte(5).bits(0, 7), chassisTypes);
    f.text("Manufacturer", manufacturer, 4);
    f.text("Version", version, 6);
    f.text("Serial Number", serialNumber, 7);
    f.text("Asset Tag Number", assetTagNumber, 8);
    f.code("Boot-up State", bootUpState, bootUpStateStr, byte(9), chassisStates);
    f.code("Power Supply State", powerSupplyState, powerSupplyStateStr, byte(10), chassisStates);
    f.code("Thermal State", thermalState, thermalStateStr, byte(11), chassisStates);
    f.code("Security Status", securityState, securityStateStr, byte(12), chassisSecurities);
}

void DmiProcessor::fields(DmiFields& f) {
    f.text("socketDesignation", socketDesignation, 4);
    f.code("processorType", processorType, processorTypeStr, byte(5), processorTypes);
    f.code("processorFamily", processorFamily, processorFamilyStr, byte(6), processorFamilies, KeepsText);
    f.text("processorManufacturer", processorManufacturer, 7);
    f.bytes("processorId", processorId, 8);
    f.text("processorVersion", processorVersion, 16);
    f.number("voltage", voltage, byte(17));
    f.number("externalClock", externalClock, word(18));
    f.number("maxSpeed", maxSpeed, word(20));
    f.number("currentSpeed", currentSpeed, word(22));
    f.number("socketPopulated", socketPopulated, byte(24).bits(6, 1));
    f.code("cpuStatus", cpuStatus, cpuStatusStr, byte(24).bits(0, 3), processorStatuses, KeepsBoth);
    f.code("processorUpgrade", processorUpgrade, processorUpgradeStr, byte(25), processorUpgrades, KeepsBoth);
    f.from(32);
    f.number("l1CacheHandle", l1CacheHandle, word(26));
    f.number("l2CacheHandle", l2CacheHandle, word(28));
    f.number("l3CacheHandle", l3CacheHandle, word(30));
    f.from(35);
    f.text("serialNumber", serialNumber, 32);
    f.text("assetTag", assetTag, 33);
    f.text("partNumber", partNumber, 34);
    f.from(40);
    f.number("coreCount", coreCount, byte(35));
    f.number("coreEnabled", coreEnabled, byte(36));
    f.number("threadCount", threadCount, byte(37));
    f.number("characteristics", characteristics, word(38));
}

namespace {

void cacheSize(DmiFields& f, char const* label, uint16_t& size, int& granularity, DmiPlace place) {
    if (f.read(size, place.bits(0, 15))) {
        f.read(granularity, place.bits(15, 1));
        ++granularity;
    }
    f.print(label, "%u KB", granularity == 2 ? size * 64U : size);
}

}  // namespace

void DmiCache::fields(DmiFields& f) {
    f.text("socketDesignation", socketDesignation, 4);
    f.number("cacheConfiguration", cacheConfiguration, word(5));
    f.code("cachOpMode", cachOpMode, cachOpModeStr, word(5).bits(8, 2), cacheOperationalModes);
    f.number("enabledAtBoot", enabledAtBoot, word(5).bits(7, 1));
    f.code("cacheLocation", cacheLocation, cacheLocationStr, word(5).bits(5, 2), cacheLocations);
    f.number("socketed", socketed, word(5).bits(3, 1));
    f.number("cacheLevel", cacheLevel, word(5).bits(0, 3));
    cacheSize(f, "maxSize", maxSize, maxSizeGranularity, word(7));
    cacheSize(f, "installedSize", installedSize, installedSizeGranularity, word(9));
    f.read(supportedSRAMType, word(11));
    f.print("supportedSRAMType", "%s", getSRAMTypes(supportedSRAMType).c_str());
    f.read(currentSRAMType, word(13));
    f.print("currentSRAMType", "%s", getSRAMTypes(currentSRAMType).c_str());
    f.number("cacheSpeed", cacheSpeed, byte(15));
    f.code("errorCorrectionType", errorCorrectionType, errorCorrectionTypeStr, byte(16),
           cacheErrorCorrections, KeepsText);
    f.code("systemCacheType", systemCacheType, systemCacheTypeStr, byte(17), systemCacheTypes);
    f.code("associativity", associativity, associativityStr, byte(18), cacheAssociativities);
}

std::string DmiCache::getSRAMTypes(uint16_t bits) {
    std::string types;
    for (char const* const type : sramTypes) {
        if (bits & 1) {
            types += type;
        }
        bits >>= 1;
    }
    return types;
}

void DmiSystemSlot::fields(DmiFields& f) {
    f.read(designation, 4);
    f.print("designation", "%s", designation.c_str());
    f.number("type", type, byte(5));
    f.number("busDataWidth", busDataWidth, byte(6));
    f.number("currentUsage", currentUsage, byte(7));
    f.number("length", length, byte(8));
    f.number("id", id, word(9));
    f.number("characteristics1", characteristics1, byte(11));
    f.number("characteristics2", characteristics2, byte(12));
    f.from(17);
    f.number("segmentGroupNum", segmentGroupNum, word(13));
    f.number("busNum", busNum, byte(15));
    f.number("devFuncNum", devFuncNum, byte(16));
}

void DmiOemStrings::fields(DmiFields& f) {
    static constexpr std::string_view label = "Product ID: ";
    uint8_t count = 0;
    f.read(count, byte(4));
    for (unsigned number = 1; number <= count; ++number) {
        std::string text = _toString(static_cast<uint8_t>(number));
        trim(text);
        if (text.starts_with(label)) {
            productId = text.substr(label.size());
        }
    }
    f.print("productId", "%s", productId.c_str());
}

void DmiPhysMemoryArray::fields(DmiFields& f) {
    f.from(15);
    f.code("location", location, locationStr, byte(4), memoryArrayLocations);
    f.code("use", use, useStr, byte(5), memoryArrayUses);
    f.code("memoryErrCorrection", memoryErrCorrection, memoryErrCorrectionStr, byte(6),
           memoryArrayErrorCorrections);
    f.number("maxCapacity", maxCapacity, dword(7));
    f.number("memoryErrInfoHandle", memoryErrInfoHandle, word(11));
    f.number("numberOfMemoryDevices", numberOfMemoryDevices, word(13));
    f.number("extMaxCapacity", extMaxCapacity, qword(15));
}

void DmiMemoryDevice::fields(DmiFields& f) {
    f.from(23);
    f.number("physMemoryArrayHandle", physMemoryArrayHandle, word(4));
    f.number("memoryErrorInfoHandle", memoryErrorInfoHandle, word(6));
    f.number("totalWidth", totalWidth, word(8));
    f.number("dataWidth", dataWidth, word(10));
    f.number("size", size, word(12));
    f.code("formFactor", formFactor, formFactorStr, byte(14), memoryFormFactors);
    f.number("deviceSet", deviceSet, byte(15));
    f.text("deviceLocator", deviceLocator, 16);
    f.text("bankLocator", bankLocator, 17);
    f.code("memoryType", memoryType, memoryTypeStr, byte(18), memoryTypes);
    f.number("memoryTypeDetails", memoryTypeDetails, word(19));
    f.number("speed", speed, word(21));
    f.from(27);
    f.text("manufacturer", manufacturer, 23);
    f.text("serialNumber", serialNumber, 24);
    f.text("assetTag", assetTag, 25);
    f.text("partNumber", partNumber, 26);
    f.number("rank", rank, byte(27).bits(0, 4));
    f.from(34);
    f.number("extSize", extSize, dword(28));
    f.number("cfgdMemClockSpeed", cfgdMemClockSpeed, word(32));
}

void DmiMemoryArrayMappedAddress::fields(DmiFields& f) {
    f.from(15);
    f.number("startingAddress", startingAddress, dword(4));
    f.number("endingAddress", endingAddress, dword(8));
    f.number("memPhysicalArrayHandle", memPhysicalArrayHandle, word(12));
    f.number("partitionWidth", partitionWidth, byte(14));
    f.from(31);
    f.number("extStartingAddress", extStartingAddress, qword(15));
    f.number("extEndingAddress", extEndingAddress, qword(23));
}

void DmiMemoryDeviceMappedAddress::fields(DmiFields& f) {
    f.from(19);
    f.number("startingAddress", startingAddress, dword(4));
    f.number("endingAddress", endingAddress, dword(8));
    f.number("memDeviceHandle", memDeviceHandle, word(12));
    f.number("memArrayMappedAddressHandle", memArrayMappedAddressHandle, word(14));
    f.number("partitionRowPosition", partitionRowPosition, byte(16));
    f.number("interleavePosition", interleavePosition, byte(17));
    f.number("interleavedDataDepth", interleavedDataDepth, byte(18));
}

void DmiSystemPowerSupply::fields(DmiFields& f) {
    f.from(20);
    f.text("partNumber", partNumber, 10);
}
