#pragma once

#include <array>

#include "ManagedResourceInterfaces/SmBios/DmiElement.h"

class DmiBios : public DmiStructure<0, "BIOS"> {
  public:
    using DmiStructure::DmiStructure;
    void fields(DmiFields&) override;

    std::string vendor;
    std::string version;
    std::string releaseDate;
    uint32_t address = 0;  ///< the starting address segment
    uint16_t romSize = 0;  ///< KB
    std::array<uint8_t, 8> characteristics{};
    uint8_t extensionCharacteristics1 = 0;
    uint8_t extensionCharacteristics2 = 0;
};

class DmiSystem : public DmiStructure<1, "System"> {
  public:
    using DmiStructure::DmiStructure;
    void fields(DmiFields&) override;

    std::string manufacturer;
    std::string productName;
    std::string version;
    std::string serialNumber;
    std::string uuid;
    uint8_t wakeupType = 0;
    std::string sku;
};

class DmiBaseBoard : public DmiStructure<2, "BaseBoard"> {
  public:
    using DmiStructure::DmiStructure;
    void fields(DmiFields&) override;

    std::string manufacturer;
    std::string productName;
    std::string version;
    std::string serialNumber;
    std::string assetTag;
};

class DmiChassis : public DmiStructure<3, "Chassis"> {
  public:
    using DmiStructure::DmiStructure;
    void fields(DmiFields&) override;

    int chassisType = 0;
    std::string chassisTypeStr;
    std::string manufacturer;
    std::string version;
    std::string serialNumber;
    std::string assetTagNumber;
    int bootUpState = 0;
    std::string bootUpStateStr;
    int powerSupplyState = 0;
    std::string powerSupplyStateStr;
    int thermalState = 0;
    std::string thermalStateStr;
    int securityState = 0;
    std::string securityStateStr;
};

class DmiProcessor : public DmiStructure<4, "Processor"> {
  public:
    using DmiStructure::DmiStructure;
    void fields(DmiFields&) override;

    std::string socketDesignation;
    int processorType = 0;
    std::string processorTypeStr;
    int processorFamily = 0;
    std::string processorFamilyStr;
    std::string processorManufacturer;
    std::array<uint8_t, 8> processorId{};  ///< byte 0: stepping (low nibble) and model (high nibble)
    std::string processorVersion;
    uint8_t voltage = 0;
    uint16_t externalClock = 0;  ///< MHz
    uint16_t maxSpeed = 0;       ///< MHz
    uint16_t currentSpeed = 0;   ///< MHz
    bool socketPopulated = false;
    int cpuStatus = 0;
    std::string cpuStatusStr;
    int processorUpgrade = 0;
    std::string processorUpgradeStr;
    uint16_t l1CacheHandle = 0;
    uint16_t l2CacheHandle = 0;
    uint16_t l3CacheHandle = 0;
    std::string serialNumber;
    std::string assetTag;
    std::string partNumber;
    uint32_t coreCount = UINT32_MAX;  ///< all bits set when not given, as the next two
    uint32_t coreEnabled = UINT32_MAX;
    uint32_t threadCount = UINT32_MAX;
    uint16_t characteristics = 0;  ///< bit 2: 64-bit capable
};

class DmiCache : public DmiStructure<7, "Cache"> {
  public:
    using DmiStructure::DmiStructure;
    void fields(DmiFields&) override;

    std::string socketDesignation;
    uint16_t cacheConfiguration = 0;
    int cachOpMode = 3;
    std::string cachOpModeStr = "Unknown";
    bool enabledAtBoot = false;
    int cacheLocation = 3;
    std::string cacheLocationStr = "Unknown";
    bool socketed = false;
    uint8_t cacheLevel = 0;  ///< the level minus one
    uint16_t maxSize = 0;
    int maxSizeGranularity = 0;  ///< 1: the size counts KB, 2: units of 64 KB
    uint16_t installedSize = 0;
    int installedSizeGranularity = 0;
    uint16_t supportedSRAMType = 0;
    uint16_t currentSRAMType = 0;
    uint8_t cacheSpeed = 0;
    int errorCorrectionType = 0;
    std::string errorCorrectionTypeStr;
    int systemCacheType = 0;
    std::string systemCacheTypeStr = "Undefined";
    int associativity = 0;
    std::string associativityStr = "Undefined";

    /// The texts of a set of SRAM types, each with a space behind it.
    static std::string getSRAMTypes(uint16_t bits);
};

/// Ones and 255 say that a value isn't given.
class DmiSystemSlot : public DmiStructure<9, "System Slot"> {
  public:
    using DmiStructure::DmiStructure;
    void fields(DmiFields&) override;

    std::string designation;
    uint8_t type = 1;
    uint8_t busDataWidth = 1;
    uint8_t currentUsage = 1;
    uint8_t length = 1;
    uint16_t id = 255;
    uint8_t characteristics1 = 0;
    uint8_t characteristics2 = 0;
    uint16_t segmentGroupNum = 255;
    uint8_t busNum = 255;
    uint8_t devFuncNum = 255;
};

class DmiOemStrings : public DmiStructure<11, "Oem Strings"> {
  public:
    using DmiStructure::DmiStructure;
    void fields(DmiFields&) override;

    std::string productId;
};

class DmiPhysMemoryArray : public DmiStructure<16, "Physical Memory Array"> {
  public:
    using DmiStructure::DmiStructure;
    void fields(DmiFields&) override;

    int location = 0;
    std::string locationStr = "Undefined";
    int use = 0;
    std::string useStr = "Undefined";
    int memoryErrCorrection = 0;
    std::string memoryErrCorrectionStr = "Undefined";
    uint32_t maxCapacity = 0;  ///< KB
    uint16_t memoryErrInfoHandle = 0;
    uint16_t numberOfMemoryDevices = 0;
    uint64_t extMaxCapacity = 0;  ///< bytes
};

class DmiMemoryDevice : public DmiStructure<17, "Memory Device"> {
  public:
    using DmiStructure::DmiStructure;
    void fields(DmiFields&) override;

    /// The size word of a device that is too large for it.
    static constexpr uint16_t seeExtSize = 0x7FFF;

    uint16_t physMemoryArrayHandle = 0;
    uint16_t memoryErrorInfoHandle = 0;
    uint16_t totalWidth = 0;
    uint16_t dataWidth = 0;
    uint16_t size = 0;  ///< as it stands: KB with bit 15 set, else MB
    int formFactor = 0;
    std::string formFactorStr = "Undefined";
    uint8_t deviceSet = 0;
    std::string deviceLocator;
    std::string bankLocator;
    int memoryType = 0;
    std::string memoryTypeStr = "Undefined";
    uint16_t memoryTypeDetails = 0;
    uint16_t speed = 0;  ///< MHz
    std::string manufacturer;
    std::string serialNumber;
    std::string assetTag;
    std::string partNumber;
    uint8_t rank = 0;
    uint32_t extSize = 0;            ///< MB
    uint16_t cfgdMemClockSpeed = 0;  ///< MHz
};

class DmiMemoryArrayMappedAddress : public DmiStructure<19, "Memory Array Mapped Address"> {
  public:
    using DmiStructure::DmiStructure;
    void fields(DmiFields&) override;

    uint32_t startingAddress = 0;
    uint32_t endingAddress = 0;
    uint16_t memPhysicalArrayHandle = 0;
    uint8_t partitionWidth = 0;
    uint64_t extStartingAddress = 0;
    uint64_t extEndingAddress = 0;
};

class DmiMemoryDeviceMappedAddress : public DmiStructure<20, "Memory Device Mapped Address"> {
  public:
    using DmiStructure::DmiStructure;
    void fields(DmiFields&) override;

    uint32_t startingAddress = 0;
    uint32_t endingAddress = 0;
    uint16_t memDeviceHandle = 0;
    uint16_t memArrayMappedAddressHandle = 0;
    uint8_t partitionRowPosition = 0;
    uint8_t interleavePosition = 0;
    uint8_t interleavedDataDepth = 0;
};

class DmiSystemPowerSupply : public DmiStructure<39, "System Power Supply"> {
  public:
    using DmiStructure::DmiStructure;
    void fields(DmiFields&) override;

    std::string partNumber;
};

// Nobody reads the fields of these.
using DmiMemoryController = DmiStructure<5, "Memory Controller">;
using DmiMemoryModule = DmiStructure<6, "Memory Module">;
using DmiPortConnector = DmiStructure<8, "Port Connector">;
using DmiOnBoardDevice = DmiStructure<10, "On-Board Device">;
using DmiSystemConfigOptions = DmiStructure<12, "System Config Options">;
using DmiBiosLanguageOptions = DmiStructure<13, "BIOS Language Options">;
using DmiGroupAssociations = DmiStructure<14, "Group Associations">;
using DmiSystemEventLog = DmiStructure<15, "System Event Log">;
using DmiMemoryErrors32 = DmiStructure<18, "32-bit Memory Errors">;
using DmiBuiltInPointingDevice = DmiStructure<21, "Built-in Pointing Device">;
using DmiPortableBattery = DmiStructure<22, "Portable Battery">;
using DmiSystemReset = DmiStructure<23, "System Reset">;
using DmiHardwareSecurity = DmiStructure<24, "Hardware Security">;
using DmiSystemPowerControl = DmiStructure<25, "System Power Control">;
using DmiVoltageProbe = DmiStructure<26, "Voltage Probe">;
using DmiCoolingDevice = DmiStructure<27, "Cooling Device">;
using DmiTemperatureProbe = DmiStructure<28, "Temperature Probe">;
using DmiElectricalCurrentProbe = DmiStructure<29, "Electrical Current Probe">;
using DmiOOBRemoteAccess = DmiStructure<30, "Out-of-Band Remote Access">;
using DmiBootIntegrityServiceEntryPoint = DmiStructure<31, "Boot Integrity Service Entry Point">;
using DmiSystemBoot = DmiStructure<32, "System Boot">;
using DmiMemoryErrors64 = DmiStructure<33, "64-bit Memory Errors">;
using DmiMgmtDevice = DmiStructure<34, "Management Device">;
using DmiMgmtDeviceComponent = DmiStructure<35, "Management Device Component">;
using DmiMgmtDeviceThresholdData = DmiStructure<36, "Management Device Threshold Data">;
using DmiMemoryChannel = DmiStructure<37, "Memory Channel">;
using DmiIPMIDevice = DmiStructure<38, "IPMI Device">;
using DmiInactive = DmiStructure<126, "Inactive">;
