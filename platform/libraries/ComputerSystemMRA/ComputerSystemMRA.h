#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "Logger/Logger.h"
#include "Machine/Record.h"

enum operatingSystemEnum : int32_t { OPERATING_SYSTEM_VM_HOST = 1, OPERATING_SYSTEM_LINUX = 2 };

enum shutdownCauseEnum : int32_t {
    SHUTDOWN_CAUSE_NONE = 0,
    SHUTDOWN_CAUSE_AUTOMATIC_RECOVERY = 1,
    SHUTDOWN_CAUSE_THERMAL = 2,
    SHUTDOWN_CAUSE_FAN_FAILURE = 3,
    SHUTDOWN_CAUSE_VRM_FAILURE = 4
};

enum TPMStatusEnum : int32_t {};

/// What is known of the server and its operating system. A getter returns 0 when it wrote the value and
/// leaves its argument untouched otherwise.
class ComputerSystemMRADataObject {
  public:
    explicit ComputerSystemMRADataObject(Logger&) {}

    void setLastBootUpTime(long seconds) { _lastBootUpTime = seconds; }
    void setHostOSCaption(std::string const& caption) { _hostOSCaption = caption; }

    int getPrimaryOwnerName(std::string& out) const { return _system.get("primaryOwnerName", out); }
    int getPrimaryOwnerContact(std::string& out) const { return _system.get("primaryOwnerContact", out); }
    int getPrimaryOwnerPager(std::string& out) const { return _system.get("primaryOwnerPager", out); }
    int getSecondaryOwnerName(std::string& out) const { return _system.get("secondaryOwnerName", out); }
    int getSecondaryOwnerContact(std::string& out) const { return _system.get("secondaryOwnerContact", out); }
    int getSecondaryOwnerPager(std::string& out) const { return _system.get("secondaryOwnerPager", out); }
    int getSystemUUID(std::string& out) const { return _system.get("uuid", out); }
    int getSystemVirtualUUID(std::string& out) const { return _system.get("virtualUUID", out); }
    int getSystemMACAddress(std::string& out) const { return _system.get("macAddress", out); }
    int getSystemProductName(std::string& out) const { return _system.get("productName", out); }
    int getSystemSerialNumber(std::string& out) const { return _system.get("serialNumber", out); }
    int getSystemVirtualSerialNumber(std::string& out) const {
        return _system.get("virtualSerialNumber", out);
    }
    int getSystemCorrelatableId(std::string& out) const { return _system.get("correlatableId", out); }
    int getSystemProductID(std::string& out) const { return _system.get("productId", out); }
    int getSystemAssetTag(std::string& out) const { return _system.get("assetTag", out); }
    int getSystemHWVersion(std::string& out) const { return _system.get("hardwareVersion", out); }
    int getManufacturer(std::string& out) const { return _system.get("manufacturer", out); }
    int getChassisType(int& out) const { return _system.get("chassisType", out); }
    int getChassisType(std::string& out) const { return _system.get("chassisTypeText", out); }
    int getTPMStatus(TPMStatusEnum& out) const { return _system.get("tpmStatus", out); }
    int canSystemBeReset(bool& out) const { return _system.get("canBeReset", out); }
    int getBiosReleaseDate(std::string& out) const { return _system.get("biosReleaseDate", out); }

    int getShutdownCause(shutdownCauseEnum& out) const { return _system.get("shutdownCause", out); }
    int getPostErrOccurred(bool& out) const { return _system.get("postErrorOccurred", out); }
    int getPostErrorCodes(std::vector<unsigned char>& out) const {
        return _system.get("postErrorCodes", out);
    }
    int getPostErrorMessages(std::vector<std::string>& out) const {
        return _system.get("postErrorMessages", out);
    }

    int getOSType(operatingSystemEnum& out) const { return _system.get("osType", out); }
    int getHostOSName(std::string& out) const { return _system.get("osName", out); }
    int getHostOSDescription(std::string& out) const { return _system.get("osDescription", out); }
    int getHostOSVersion(std::string& out) const { return _system.get("osVersion", out); }
    int getOtherTypeDescription(std::string& out) const { return _system.get("osOtherType", out); }
    int getHostOSCaption(std::string& out) const;
    int getLastBootUpTime(long& out) const;

    int getIncludedInSolution(bool& out) const { return _solution.get("includedInSolution", out); }
    int getSolutionName(std::string& out) const { return _solution.get("solutionName", out); }

  private:
    friend class SimulatedComputerSystem;

    sim::Record _system;
    sim::Record _solution;  // read again by itself
    std::optional<long> _lastBootUpTime;
    std::optional<std::string> _hostOSCaption;
};

class ComputerSystemMRA {
  public:
    virtual ~ComputerSystemMRA();
    /// 0 when the object was filled. What the caller has set in it stays.
    virtual int getFirstData(bool, ComputerSystemMRADataObject* data) = 0;
    // Two operations that the suite never calls keep the places of the library's own.
    virtual int unused1();
    virtual int unused2();
    /// Reads anew whether the server belongs to a solution.
    virtual int refreshSolutionData(ComputerSystemMRADataObject* data) = 0;
};

enum computerSystemLedTypeEnum : int32_t {
    LED_TYPE_LOCATION = 1,
    LED_TYPE_HEALTH = 2,
    LED_TYPE_POWER = 3,
    LED_TYPE_ENCLOSURE_LOCATION = 4
};

enum computerSystemLedStateEnum : int32_t { LED_STATE_ON = 1, LED_STATE_OFF = 2, LED_STATE_BLINKING = 3 };

/// A light on the server's chassis; getters as above.
class ComputerSystemMRALedDataObject {
  public:
    explicit ComputerSystemMRALedDataObject(Logger&) {}

    int getComputerSystemLedType(computerSystemLedTypeEnum& out) const { return _led.get("type", out); }
    int getComputerSystemLedState(computerSystemLedStateEnum& out) const { return _led.get("state", out); }

  private:
    friend class SimulatedComputerSystemLeds;

    sim::Record _led;
};

/// Fills a data object with one light after the other: 0 when it did, 2 at the end.
class ComputerSystemLedMRA {
  public:
    virtual ~ComputerSystemLedMRA() = default;
    virtual int getFirstData(bool, ComputerSystemMRALedDataObject* data) = 0;
    virtual int getNextData(bool, ComputerSystemMRALedDataObject* data) = 0;
};

/// New adapters, which the caller deletes; null when there is no server to read.
ComputerSystemMRA* computerSystemMRAFactory(Logger& logger);
ComputerSystemLedMRA* computerSystemLedMRAFactory(Logger& logger);
