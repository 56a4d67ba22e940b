#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "Brivo/physloc.h"
#include "Logger/Logger.h"
#include "ManagedResourceAdapters/AbstractMRADataObject.h"
#include "ProviderFramework/util/OperationalStatus.h"

class DmiCache;
class DmiProcessor;
class DmiQZTCPUInfo;

/// One cache of a processor. Its codes are CIM's.
class CPUMRACacheObject {
  public:
    CPUMRACacheObject() = default;
    /// `status` is the SMBIOS status of its processor.
    CPUMRACacheObject(DmiCache const& cache, uint32_t status);

    int getStatus(uint32_t& out) const;
    /// From 1.
    int getCacheLevel(uint32_t& out) const;
    int getCurrentCacheType(uint32_t& out) const;
    int getCurrentCacheType(std::string& out) const;
    int getAssociativity(uint32_t& out) const;
    int getWritePolicy(uint32_t& out) const;
    int getReadPolicy(uint32_t& out) const;
    /// A block is a byte.
    int getBlockSize(uint32_t& out) const;
    int getBlockNum(uint32_t& out) const;
    /// Never known.
    int getLineSize(uint32_t& out) const;
    int getPhysLoc(physloc_t& out) const;
    int getPhysLoc(std::string& out) const;
    int getSocketDesignation(std::string& out) const;
    /// "Level 2 Unified Cache".
    int getCacheDescription(std::string& out) const;

  private:
    std::string _socketDesignation;
    uint32_t _status = 0;
    uint32_t _sizeKB = 0;
    uint32_t _level = 0;
    std::string _cacheTypeText;
    uint32_t _cacheType = 0;
    uint32_t _associativity = 0;
    uint32_t _writePolicy = 0;
    physloc_t _physLoc = {{0x20, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF}};
};

/// One processor. Only `getVTStatus` asks the hardware.
class CPUMRADataObject : public AbstractMRADataObject {
  public:
    CPUMRADataObject() = default;
    explicit CPUMRADataObject(Logger& logger);
    /// `oem` is null when the table has no such record of the processor.
    CPUMRADataObject(Logger& logger, uint32_t number, DmiProcessor const& processor,
                     DmiQZTCPUInfo const* oem);

    void logData() override {}

    /// The position among the populated sockets, from 1.
    int getProcNumber(uint32_t& out) const;
    /// The handle of its SMBIOS structure.
    int getUniqueID(uint32_t& out) const;

    // SMBIOS's codes and texts.
    int getFamily(uint32_t& out) const;
    int getUpgradeMethod(uint32_t& out) const;
    int getCpuStatus(uint32_t& out) const;
    int getFamilyDescription(std::string& out) const;
    int getRole(std::string& out) const;
    int getManufacturer(std::string& out) const;
    int getSerialNumber(std::string& out) const;
    int getAssetTag(std::string& out) const;
    int getPartNumber(std::string& out) const;

    int getModel(uint32_t& out) const;
    int getModel(std::string& out) const;
    int getStepping(uint32_t& out) const;
    int getStepping(std::string& out) const;
    int getCpuDescription(std::string& out) const;
    int getDataWidth(uint32_t& out) const;
    int getAddressWidth(uint32_t& out) const;
    int get64BitCapable(bool& out) const;

    // In MHz; 0 is none.
    int getMaxClockSpeed(uint32_t& out) const;
    int getCurrentClockSpeed(uint32_t& out) const;
    int getExternalClock(uint32_t& out) const;

    // Of the whole processor; less than 1 is none.
    int getCoreCount(uint32_t& out) const;
    int getCoreEnabled(uint32_t& out) const;
    int getThreadCount(uint32_t& out) const;

    int getBootstrap(bool& out) const;
    // 255 is none.
    int getBootCoreId(uint32_t& out) const;
    int getSocketId(uint32_t& out) const;
    int getSlotId(uint32_t& out) const;
    int getPhysLoc(physloc_t& out) const;
    int getPhysLoc(std::string& out) const;

    int getOperationalStatus(TRV::operationalStatus& out) const;
    int setOperationalStatus(TRV::operationalStatus status);
    /// Whether the ROM has virtualization switched on; false when it can't be asked.
    int getVTStatus(bool& enabled) const;

    // Never known.
    int getLoadPercentage(uint32_t& out) const;
    int getFirmwareVersion(std::string& out) const;
    int getScratchRAMProductName(std::string& out) const;
    int getScratchRAMSerialNumber(std::string& out) const;
    int getScratchRAMPartNumber(std::string& out) const;

    /// Levels 1 to 3, as far as they have a size.
    std::vector<CPUMRACacheObject> _caches;

  private:
    uint32_t _procNumber = 0;
    std::string _role;
    uint32_t _family = 0;
    std::string _familyDescription;
    uint32_t _upgradeMethod = 0;
    uint32_t _maxClockSpeed = 0;
    uint32_t _currentClockSpeed = 0;
    uint32_t _dataWidth = 0;
    uint32_t _addressWidth = 0;
    uint32_t _stepping = 0;
    uint32_t _model = 0;
    uint32_t _uniqueId = 0;
    uint32_t _cpuStatus = 0;
    std::string _manufacturer;
    std::string _serialNumber;
    std::string _assetTag;
    std::string _partNumber;
    int32_t _coreCount = 0;
    int32_t _coreEnabled = 0;
    int32_t _threadCount = 0;
    bool _bootstrap = false;
    uint8_t _bootCoreId = 0;
    bool _64BitCapable = false;
    uint32_t _externalClock = 0;
    TRV::operationalStatus _operationalStatus = TRV::OPSTATUS_UNKNOWN;
    physloc_t _physLoc = {{0x11, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF}};
    Logger _logger;
};

/// Reads the server's processors, once, when it is made. One caller at a time walks it.
class CPUMRA {
  public:
    virtual ~CPUMRA();

    // 0 with the first or next processor's data, 2 at the end.
    /// First looks for processors that the hardware event log newly reports as failing.
    virtual int getFirstData(bool, CPUMRADataObject& data) = 0;
    virtual int getNextData(bool, CPUMRADataObject& data) = 0;
    /// Nothing is written back.
    virtual int commitSet(CPUMRADataObject& data) = 0;
};

/// The caller owns and deletes the adapter.
CPUMRA* cpuMRAFactory(Logger& logger);
