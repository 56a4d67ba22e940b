#pragma once

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

#include "ManagedResourceAdapters/KavrelMRA/records/ClassLog.h"
#include "ManagedResourceAdapters/KavrelMRA/records/KavrelPhysicalPath.h"

enum class EnclosureStatusTypeEnum : int32_t { Unknown = 0, OK = 2, Degraded = 3, Error = 6 };
enum class EnclosureFanStatusTypeEnum : int32_t { NotDetected = 0x8000, OK, Degraded, Failed };
enum class EnclosurePowerSupplyStatusTypeEnum : int32_t {
    NotDetected = 0x8004,
    NonRedundant,
    Redundant,
    RedundantDegraded
};
enum class EnclosureTempSensorStatusTypeEnum : int32_t { NotDetected = 0x8008, OK, Warning, Critical };
enum class CageDuplexLocationTypeEnum : int32_t { None, Top, Bottom };
enum class CageBackPlaneSpeedTypeEnum : int32_t { Other, Ultra2, Ultra3, Ultra320, SAS1, SAS2 };

/// One drive enclosure (cage, box) of a controller.
class KavrelEnclosure {
  public:
    KavrelEnclosure() = default;
    explicit KavrelEnclosure(Logger const& logger) : _log(logger, "KavrelEnclosure") {}

    /// The bits of `compare`.
    enum Changed : uint32_t {
        NoMatch = 1,
        OverallStatusChanged = 2,
        FanStatusChanged = 4,
        PowerSupplyStatusChanged = 8,
        TempSensorStatusChanged = 16,
        BoxNumberChanged = 32,
        PortsChanged = 64,
        /// Always together with PortsChanged.
        PathsChanged = 256,
    };
    /// Compares with the last seen enclosure of this enclosure box number, and tells its index if there is
    /// one.
    uint32_t compare(std::vector<KavrelEnclosure> const& lastSeen, uint32_t& index) const;
    /// By serial number. One without it is only taken for another without, at its box index and ports.
    bool _KQEnclosureInVector(std::vector<KavrelEnclosure> const&) const;

    /// Its index on the controller.
    uint32_t getEnclosureBoxNumber() const { return _enclosureBoxNumber; }
    void setEnclosureBoxNumber(uint32_t value) { _enclosureBoxNumber = value; }
    /// As the enclosure itself reports it.
    uint32_t getBoxNumber() const { return _boxNumber; }
    void setBoxNumber(uint32_t value) { _boxNumber = value; }
    std::vector<std::string> const& getKQPorts() const { return _kqPorts; }
    void setKQPorts(std::vector<std::string> value) { _kqPorts = std::move(value); }
    std::vector<KavrelPhysicalPath> const& getPaths() const { return _paths; }
    void setPaths(std::vector<KavrelPhysicalPath> value) { _paths = std::move(value); }
    std::vector<KavrelPhysicalPath> const& getLastAllPhysicalPaths() const { return _lastAllPhysicalPaths; }
    void setLastAllPhysicalPaths(std::vector<KavrelPhysicalPath> value) {
        _lastAllPhysicalPaths = std::move(value);
    }

    std::string const& getFWVersion() const { return _fwVersion; }
    void setFWVersion(std::string value) { _fwVersion = std::move(value); }
    std::string const& getManufacturer() const { return _manufacturer; }
    void setManufacturer(std::string value) { _manufacturer = std::move(value); }
    std::string const& getModel() const { return _model; }
    void setModel(std::string value) { _model = std::move(value); }
    std::string const& getSerialNumber() const { return _serialNumber; }
    void setSerialNumber(std::string value) { _serialNumber = std::move(value); }
    uint32_t getDriveBays() const { return _driveBays; }
    void setDriveBays(uint32_t value) { _driveBays = value; }
    CageDuplexLocationTypeEnum getDuplexLocation() const { return _duplexLocation; }
    void setDuplexLocation(CageDuplexLocationTypeEnum value) { _duplexLocation = value; }
    CageBackPlaneSpeedTypeEnum getBackplaneSpeed() const { return _backplaneSpeed; }
    void setBackplaneSpeed(CageBackPlaneSpeedTypeEnum value) { _backplaneSpeed = value; }

    EnclosureStatusTypeEnum getOverallStatus() const;
    EnclosureFanStatusTypeEnum getFanStatus() const { return _fanStatus; }
    void setFanStatus(EnclosureFanStatusTypeEnum value) { _fanStatus = value; }
    EnclosurePowerSupplyStatusTypeEnum getPowerSupplyStatus() const { return _powerSupplyStatus; }
    void setPowerSupplyStatus(EnclosurePowerSupplyStatusTypeEnum value) { _powerSupplyStatus = value; }
    EnclosureTempSensorStatusTypeEnum getTempSensorStatus() const { return _tempSensorStatus; }
    void setTempSensorStatus(EnclosureTempSensorStatusTypeEnum value) { _tempSensorStatus = value; }

    static char const* OverallStatusToStr(EnclosureStatusTypeEnum);
    static char const* FanStatusToStr(EnclosureFanStatusTypeEnum);
    static char const* PowerSupplyStatusToStr(EnclosurePowerSupplyStatusTypeEnum);
    static char const* TempSensorStatusToStr(EnclosureTempSensorStatusTypeEnum);
    static char const* DuplexLocationToStr(CageDuplexLocationTypeEnum);
    static char const* BackplaneSpeedToStr(CageBackPlaneSpeedTypeEnum);

  private:
    kavrel::RecordLog _log;
    uint32_t _enclosureBoxNumber = 0;
    uint32_t _boxNumber = 0;
    std::vector<std::string> _kqPorts;
    std::vector<KavrelPhysicalPath> _paths;
    std::vector<KavrelPhysicalPath> _lastAllPhysicalPaths;
    std::string _fwVersion;
    std::string _manufacturer;
    std::string _model;
    std::string _serialNumber;
    uint32_t _driveBays = 0;
    CageDuplexLocationTypeEnum _duplexLocation{};
    CageBackPlaneSpeedTypeEnum _backplaneSpeed{};
    EnclosureFanStatusTypeEnum _fanStatus = EnclosureFanStatusTypeEnum::NotDetected;
    EnclosurePowerSupplyStatusTypeEnum _powerSupplyStatus = EnclosurePowerSupplyStatusTypeEnum::NotDetected;
    EnclosureTempSensorStatusTypeEnum _tempSensorStatus = EnclosureTempSensorStatusTypeEnum::NotDetected;
};

using KavrelEnclosures = std::vector<KavrelEnclosure>;

/// The index of the first enclosure with the enclosure box number, or -1.
int32_t findEnclosureInVector(uint32_t enclosureBoxNumber, KavrelEnclosures const&);
KavrelEnclosures findNewKQEnclosures(KavrelEnclosures const& lastSeen, KavrelEnclosures const& current);
KavrelEnclosures findRemovedKQEnclosures(KavrelEnclosures const& lastSeen, KavrelEnclosures const& current);
