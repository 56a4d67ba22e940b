#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "Logger/Logger.h"

namespace sim {
class Record;
}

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

    int getPrimaryOwnerName(std::string& out) const;
    int getPrimaryOwnerContact(std::string& out) const;
    int getPrimaryOwnerPager(std::string& out) const;
    int getSecondaryOwnerName(std::string& out) const;
    int getSecondaryOwnerContact(std::string& out) const;
    int getSecondaryOwnerPager(std::string& out) const;
    int getSystemUUID(std::string& out) const;
    int getSystemVirtualUUID(std::string& out) const;
    int getSystemMACAddress(std::string& out) const;
    int getSystemProductName(std::string& out) const;
    int getSystemSerialNumber(std::string& out) const;
    int getSystemVirtualSerialNumber(std::string& out) const;
    int getSystemCorrelatableId(std::string& out) const;
    int getSystemProductID(std::string& out) const;
    int getSystemAssetTag(std::string& out) const;
    int getSystemHWVersion(std::string& out) const;
    int getManufacturer(std::string& out) const;
    int getChassisType(int& out) const;
    int getChassisType(std::string& out) const;
    int getTPMStatus(TPMStatusEnum& out) const;
    int canSystemBeReset(bool& out) const;
    int getBiosReleaseDate(std::string& out) const;

    int getShutdownCause(shutdownCauseEnum& out) const;
    int getPostErrOccurred(bool& out) const;
    int getPostErrorCodes(std::vector<unsigned char>& out) const;
    int getPostErrorMessages(std::vector<std::string>& out) const;

    int getOSType(operatingSystemEnum& out) const;
    int getHostOSName(std::string& out) const;
    int getHostOSDescription(std::string& out) const;
    int getHostOSVersion(std::string& out) const;
    int getOtherTypeDescription(std::string& out) const;
    int getHostOSCaption(std::string& out) const;
    int getLastBootUpTime(long& out) const;

    int getIncludedInSolution(bool& out) const;
    int getSolutionName(std::string& out) const;

  private:
    friend class SimulatedComputerSystem;

    std::shared_ptr<sim::Record const> _system;
    std::shared_ptr<sim::Record const> _solution;  // read again by itself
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

    int getComputerSystemLedType(computerSystemLedTypeEnum& out) const;
    int getComputerSystemLedState(computerSystemLedStateEnum& out) const;

  private:
    friend class SimulatedComputerSystemLeds;

    std::shared_ptr<sim::Record const> _led;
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
