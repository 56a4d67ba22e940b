#pragma once

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

#include "Brivo/physloc.h"
#include "ManagedResourceAdapters/KavrelMRA/records/ClassLog.h"
#include "ManagedResourceAdapters/KavrelMRA/records/KavrelControllerAddress.h"

enum class controllerTypeEnum : int32_t { Unknown, ParallelSCSI, SerialAttachedSCSI, SerialATA };
enum class controllerOperationalStatusEnum : int32_t { Unknown, OK, Degraded, Error, Removed };
enum class controllerStatusEnum : int32_t { Unknown, Other, OK, Error };
/// Whether the controller can do double parity.
enum class QDVSupportedTypeEnum : int32_t { Unknown, Yes, No, NotAvailable };
enum class batteryStatusEnum : int32_t { Unknown, OK, Failed, NotFullyCharged, NotPresent };
enum class cacheBackupPowerSourceEnum : int32_t { Unknown, Battery, Capacitor, NotApplicable };
enum class cacheBoardPresentEnum : int32_t { Unknown, Yes, No, NotAvailable };
enum class cacheHasBatteryEnum : int32_t { Unknown, Yes, No, NotAvailable };
enum class rebuildPriorityEnum : int32_t { Unknown, Low, Medium, High, NotAvailable };
enum class expandPriorityEnum : int32_t { Unknown, Low, Medium, High, NotAvailable };
enum class cacheStatusEnum : int32_t { Unknown, OK, TemporarilyDisabled, PermanentlyDisabled, NotConfigured };

enum class cacheStateEnum : int32_t {
    None = 0,
    OK = 1,
    RedundantSizeMismatch = 2,
    ExpandInProgress = 3,
    LowBatteries = 4,
    LowResources = 5,
    ErrorReading = 6,
    RequiresReboot = 7,
    DisabledRunPZM = 8,
    SnapshotInProgress = 9,
    ErrorWriting = 10,
    WrongBoard = 11,
    PossibleDataLoss = 12,
    ErrorDetectedRunPZM = 13,
    ValidDataFound = 14,
    CapacitorLow = 15,
    CapacitorNotAttached = 16,
    BackupFailed = 17,
    RestoreFailed = 18,
    HardwareFailure = 19,
    CapacitorFailedToCharge = 20,
};

struct KavrelControllerPCIInfo {
    /// The subsystem id over the subsystem vendor id.
    uint32_t boardID = 0;
    uint32_t domain = 0;
    uint8_t bus = 0;
    uint8_t device = 0;
    uint8_t function = 0;
};

/// One array controller with its cache and battery.
class KavrelControllerData {
  public:
    KavrelControllerData() = default;
    explicit KavrelControllerData(Logger const& logger) : _log(logger, "KavrelControllerData") {}

    /// The bits of `compare`.
    enum Changed : uint32_t {
        InstanceIDChanged = 0x1,
        SlotChanged = 0x2,
        SerialNumberChanged = 0x4,
        AddressChanged = 0x8,
        TypeChanged = 0x10,
        OperationalStatusChanged = 0x20,
        FWVersionChanged = 0x40,
        ManufacturerChanged = 0x80,
        ModelChanged = 0x100,
        QDVSupportChanged = 0x200,
        BatteryStatusChanged = 0x400,
        CacheBoardPresentChanged = 0x800,
        CacheHasBatteryChanged = 0x1000,
        CacheStateChanged = 0x2000,
        CacheReadErrorsChanged = 0x4000,
        CacheWriteErrorsChanged = 0x8000,
        CacheReadPercentChanged = 0x10000,
        CacheWritePercentChanged = 0x20000,
        CacheSerialNumberChanged = 0x40000,
        CacheSizeChanged = 0x80000,
        RebuildPriorityChanged = 0x100000,
        ExpandPriorityChanged = 0x200000,
        SASPortsChanged = 0x400000,
        SCSIBusesChanged = 0x800000,
        CacheStatusChanged = SCSIBusesChanged,
    };
    uint32_t compare(KavrelControllerData const& other) const;

    uint32_t getInstanceID() const { return _instanceID; }
    KavrelControllerAddress const& get_controller_address() const { return _address; }
    void setInstanceID(uint32_t id, KavrelControllerAddress address) {
        _instanceID = id;
        _address = std::move(address);
    }

    /// -1 without a location, 0 for one that is no slot.
    int getPCISlotNumber() const;
    physloc_t getPhysloc() const { return _physloc; }
    void setPhysloc(physloc_t value) { _physloc = value; }
    KavrelControllerPCIInfo const& getPCIInfo() const { return _pciInfo; }
    void setPCIInfo(KavrelControllerPCIInfo const& value) { _pciInfo = value; }

    /// Without its blanks.
    std::string getControllerSerialNumber() const;
    void setControllerSerialNumber(std::string value) { _controllerSerialNumber = std::move(value); }
    std::string const& getFWVersion() const { return _fwVersion; }
    void setFWVersion(std::string value) { _fwVersion = std::move(value); }
    std::string const& getManufacturer() const { return _manufacturer; }
    void setManufacturer(std::string value) { _manufacturer = std::move(value); }
    std::string const& getModel() const { return _model; }
    void setModel(std::string value) { _model = std::move(value); }
    controllerTypeEnum getControllerType() const { return _controllerType; }
    void setControllerType(controllerTypeEnum value) { _controllerType = value; }
    controllerOperationalStatusEnum getControllerOperationalStatus() const {
        return _controllerOperationalStatus;
    }
    void setControllerOperationalStatus(controllerOperationalStatusEnum value) {
        _controllerOperationalStatus = value;
    }
    controllerStatusEnum getControllerStatus() const { return _controllerStatus; }
    void setControllerStatus(controllerStatusEnum value) { _controllerStatus = value; }
    QDVSupportedTypeEnum getQDVSupportedType() const { return _qdvSupportedType; }
    void setQDVSupportedType(QDVSupportedTypeEnum value) { _qdvSupportedType = value; }
    rebuildPriorityEnum getRebuildPriority() const { return _rebuildPriority; }
    void setRebuildPriority(rebuildPriorityEnum value) { _rebuildPriority = value; }
    expandPriorityEnum getExpandPriority() const { return _expandPriority; }
    void setExpandPriority(expandPriorityEnum value) { _expandPriority = value; }

    batteryStatusEnum getBatteryStatus() const { return _batteryStatus; }
    void setBatteryStatus(batteryStatusEnum value) { _batteryStatus = value; }
    cacheBackupPowerSourceEnum getCacheBackupPowerSource() const { return _cacheBackupPowerSource; }
    void setCacheBackupPowerSource(cacheBackupPowerSourceEnum value) { _cacheBackupPowerSource = value; }
    cacheBoardPresentEnum getCacheBoardPresent() const { return _cacheBoardPresent; }
    void setCacheBoardPresent(cacheBoardPresentEnum value) { _cacheBoardPresent = value; }
    cacheHasBatteryEnum getCacheHasBattery() const { return _cacheHasBattery; }
    void setCacheHasBattery(cacheHasBatteryEnum value) { _cacheHasBattery = value; }
    cacheStateEnum getCacheState() const { return _cacheState; }
    void setCacheState(cacheStateEnum value) { _cacheState = value; }
    cacheStatusEnum getCacheStatus() const { return _cacheStatus; }
    void setCacheStatus(cacheStatusEnum value) { _cacheStatus = value; }
    uint32_t getCacheParityReadErrors() const { return _cacheParityReadErrors; }
    void setCacheParityReadErrors(uint32_t value) { _cacheParityReadErrors = value; }
    uint32_t getCacheParityWriteErrors() const { return _cacheParityWriteErrors; }
    void setCacheParityWriteErrors(uint32_t value) { _cacheParityWriteErrors = value; }
    uint16_t getCacheReadPercent() const { return _cacheReadPercent; }
    void setCacheReadPercent(uint16_t value) { _cacheReadPercent = value; }
    uint16_t getCacheWritePercent() const { return _cacheWritePercent; }
    void setCacheWritePercent(uint16_t value) { _cacheWritePercent = value; }
    /// All ones from 4 GiB on.
    uint32_t getCacheSizeInBytes() const { return _cacheSizeInBytes; }
    void setCacheSizeInBytes(uint32_t value) { _cacheSizeInBytes = value; }
    std::string const& getCacheSerialNumber() const { return _cacheSerialNumber; }
    void setCacheSerialNumber(std::string value) { _cacheSerialNumber = std::move(value); }

    uint16_t getNumberOfSASInternalPorts() const { return _numberOfSASInternalPorts; }
    void setNumberOfSASInternalPorts(uint16_t value) { _numberOfSASInternalPorts = value; }
    uint16_t getNumberOfSASExternalPorts() const { return _numberOfSASExternalPorts; }
    void setNumberOfSASExternalPorts(uint16_t value) { _numberOfSASExternalPorts = value; }
    uint16_t getNumberOfSASPorts() const {
        return static_cast<uint16_t>(_numberOfSASInternalPorts + _numberOfSASExternalPorts);
    }
    uint16_t getNumberOfSCSIBuses() const { return _numberOfSCSIBuses; }
    void setNumberOfSCSIBuses(uint16_t value) { _numberOfSCSIBuses = value; }
    std::vector<std::string> const& getKQPorts() const { return _kqPorts; }
    void setKQPorts(std::vector<std::string> value) { _kqPorts = std::move(value); }

    static char const* controllerTypeToStr(controllerTypeEnum);
    static char const* operationalStatusToStr(controllerOperationalStatusEnum);
    static char const* controllerStatusToStr(controllerStatusEnum);
    static char const* qdvToStr(QDVSupportedTypeEnum);
    static char const* batteryStatusToStr(batteryStatusEnum);
    static char const* cacheBackupPowerSourceToStr(cacheBackupPowerSourceEnum);
    static char const* cacheBoardPresentToStr(cacheBoardPresentEnum);
    static char const* cacheHasBatteryToStr(cacheHasBatteryEnum);
    static char const* rebuildPriorityToStr(rebuildPriorityEnum);
    static char const* expandPriorityToStr(expandPriorityEnum);
    static char const* cacheStatusToStr(cacheStatusEnum);
    static char const* cacheStateToStr(cacheStateEnum);

  private:
    static constexpr char const* notSet = "not set";

    kavrel::RecordLog _log;
    uint32_t _instanceID = 0;
    KavrelControllerAddress _address;
    physloc_t _physloc = BMC_physloc_NULL;
    KavrelControllerPCIInfo _pciInfo{};
    std::string _controllerSerialNumber = notSet;
    std::string _fwVersion = notSet;
    std::string _manufacturer = notSet;
    std::string _model = notSet;
    controllerTypeEnum _controllerType{};
    controllerOperationalStatusEnum _controllerOperationalStatus{};
    controllerStatusEnum _controllerStatus = controllerStatusEnum::OK;
    QDVSupportedTypeEnum _qdvSupportedType{};
    rebuildPriorityEnum _rebuildPriority{};
    expandPriorityEnum _expandPriority{};
    batteryStatusEnum _batteryStatus{};
    cacheBackupPowerSourceEnum _cacheBackupPowerSource{};
    cacheBoardPresentEnum _cacheBoardPresent{};
    cacheHasBatteryEnum _cacheHasBattery{};
    cacheStateEnum _cacheState{};
    cacheStatusEnum _cacheStatus{};
    uint32_t _cacheParityReadErrors = 0;
    uint32_t _cacheParityWriteErrors = 0;
    uint16_t _cacheReadPercent = 0;
    uint16_t _cacheWritePercent = 0;
    uint32_t _cacheSizeInBytes = 0;
    std::string _cacheSerialNumber = notSet;
    uint16_t _numberOfSASInternalPorts = 0;
    uint16_t _numberOfSASExternalPorts = 0;
    uint16_t _numberOfSCSIBuses = 0;
    std::vector<std::string> _kqPorts;
};
