#pragma once

#include <cstdint>
#include <string>

#include "Brivo/physloc.h"
#include "Logger/Logger.h"
#include "ManagedResourceAdapters/AbstractMRADataObject.h"

enum powerSupplyTypeEnum : int32_t { PS_TYPE_UNKNOWN = 0, PS_TYPE_PHYSICAL = 1, PS_TYPE_VIRTUAL = 2 };

enum powerSupplyStatusEnum : int32_t {
    PS_STATUS_UNKNOWN = 0,
    PS_OK = 1,
    PS_DEGRADED = 2,
    PS_FAILED = 3,
    PS_INPUT_LOST = 4,
    PS_PREDICTIVE_FAILURE = 5,
    PS_NOT_PRESENT = 6
};

/// The cause of a failure.
enum powerSupplyExtendedStatusEnum : int32_t {
    PS_EXTENDED_NONE = 0,
    PS_EXTENDED_ERROR = 1,
    PS_EXTENDED_OVER_VOLTAGE = 2,
    PS_EXTENDED_OVER_CURRENT = 3,
    PS_EXTENDED_OVER_TEMPERATURE = 4,
    PS_EXTENDED_INPUT_LOSS = 5,
    PS_EXTENDED_FAN_FAILURE = 6,
    PS_EXTENDED_INPUT_VOLTAGE_HIGH = 7,
    PS_EXTENDED_INPUT_VOLTAGE_LOW = 8,
    PS_EXTENDED_OUTPUT_VOLTAGE_HIGH = 9,
    PS_EXTENDED_OUTPUT_VOLTAGE_LOW = 10,
    PS_EXTENDED_INLET_TEMPERATURE_HIGH = 11,
    PS_EXTENDED_INTERNAL_TEMPERATURE_HIGH = 12,
    PS_EXTENDED_AUXILIARY_VOLTAGE_HIGH = 13,
    PS_EXTENDED_AUXILIARY_VOLTAGE_LOW = 14
};

enum powerSupplyRedundancyStateEnum : int32_t {
    PS_REDUNDANCY_UNKNOWN = 0,
    PS_REDUNDANCY_FULL = 1,
    PS_REDUNDANCY_DEGRADED = 2,
    PS_REDUNDANCY_LOST = 3,
    PS_REDUNDANCY_INSUFFICIENT = 4
};

/// The enabled state, which only callers set.
enum powerSupplyStateEnum : int32_t {};

/// The id of a supply that has none, and the group id of one in no group.
inline constexpr int32_t PS_NO_ID = -1;

struct powerSupplyData {
    int32_t id = 0;
    powerSupplyTypeEnum type = {};
    powerSupplyStatusEnum status = {};
    powerSupplyExtendedStatusEnum extendedStatus = {};
    bool canStateBeChanged = false;
    powerSupplyStateEnum enabledState = {};
    bool hotPluggable = false;
    /// In watts.
    uint32_t totalOutputPower = 0;
    bool powerUnknown = false;
    int32_t redundancyGroupId = 0;
    std::string partNumber;
    std::string serialNumber;
    bool oemRecordPresent = false;
    /// The supply's place in the BMC's list of sensors.
    int32_t sdrIndex = 0;
    std::string name;
    physloc_t physLoc = {};
};

struct powerSupplyRedundancyData {
    int32_t groupId = 0;
    powerSupplyRedundancyStateEnum redundancyState = {};
    int32_t minRequiredForRedundancy = 0;
    int32_t maxSupportedForRedundancy = 0;
    int32_t minRequiredForRedundancyToRun = 0;
    /// The group's place in the BMC's list of sensors.
    int32_t sdrIndex = 0;
};

struct powerSupplySubsystemData {
    int32_t minRequiredToRun = 0;
    int32_t maxPossible = 0;
    std::string picFirmwareVersion;
};

/// A caller's copy of one record. Every getter writes its argument, known or not.
template <typename Data>
class PowerDataObject : public AbstractMRADataObject {
  public:
    void logData() override {}
    void setLog(Logger const& logger) {
        _log = logger;
        _log.appendLogSource(":");
        _log.appendLogSource(_className);
    }
    /// For the adapters.
    Data& record() { return _data; }

  protected:
    explicit PowerDataObject(char const* className) : _className(className) {}
    PowerDataObject(char const* className, Logger const& logger) : _className(className) {
        setLog(logger);
        _log.info("cxtor()");
    }

    template <typename T>
    static int give(T const& value, T& out, bool isNull = false) {
        out = value;
        return isNull ? 1 : 0;
    }
    template <typename T>
    static int giveUnlessEmpty(T const& value, T& out) {
        return give(value, out, value == T());
    }

    Logger _log;
    Data _data;

  private:
    char const* _className;
};

class PowerSupplyMRADataObject : public PowerDataObject<powerSupplyData> {
  public:
    PowerSupplyMRADataObject() : PowerDataObject(NAME) {}
    explicit PowerSupplyMRADataObject(Logger const& logger) : PowerDataObject(NAME, logger) {}

    int getPowerSupplyID(int& out) const { return give(_data.id, out, _data.id == PS_NO_ID); }
    int getPowerSupplyType(powerSupplyTypeEnum& out) const { return giveUnlessEmpty(_data.type, out); }
    int canPowerSupplyStateBeChanged(bool& out) const { return give(_data.canStateBeChanged, out); }
    int getPowerSupplyEnabledState(powerSupplyStateEnum& out) const { return give(_data.enabledState, out); }
    /// Nothing happens to the supply.
    int setPowerSupplyEnabledState(powerSupplyStateEnum const& state) {
        return give(state, _data.enabledState);
    }
    int powerSupplyHotPluggable(bool& out) const {
        return give(_data.hotPluggable, out, !_data.oemRecordPresent);
    }
    int getPhysLoc(physloc_t& out) const { return give(_data.physLoc, out); }
    int getPhysLocStr(std::string& out) const;
    int getPowerSupplyRedundancyGroupId(int& out) const {
        return give(_data.redundancyGroupId, out, _data.redundancyGroupId == PS_NO_ID);
    }
    int getPowerSupplySerialNumber(std::string& out) const {
        return giveUnlessEmpty(_data.serialNumber, out);
    }
    int getPowerSupplyPartNumber(std::string& out) const { return giveUnlessEmpty(_data.partNumber, out); }
    int getPowerSupplyName(std::string& out) const { return giveUnlessEmpty(_data.name, out); }

    // These ask the hardware, and keep its answer in this copy.
    int getPowerSupplyStatus(powerSupplyStatusEnum& out);
    int getPowerSupplyTotalOutputPower(unsigned int& out);
    /// The last known one while the supply's registers can't be read, until it is repaired or pulled.
    int getPowerSupplyExtendedStatus(powerSupplyExtendedStatusEnum& out);

  private:
    static constexpr char NAME[] = "PowerSupplyMRADataObject";

    void readStatus();
    void setStatus(powerSupplyStatusEnum status);
    void readExtendedStatus();
};

class PowerSupplyMRASubsystemDataObject : public PowerDataObject<powerSupplySubsystemData> {
  public:
    PowerSupplyMRASubsystemDataObject() : PowerDataObject(NAME) {}
    explicit PowerSupplyMRASubsystemDataObject(Logger const& logger) : PowerDataObject(NAME, logger) {}

    int getPowerSupplyMinRequiredToRun(int& out) const {
        return giveUnlessEmpty(_data.minRequiredToRun, out);
    }
    int getPowerSupplyMaxPossible(int& out) const { return giveUnlessEmpty(_data.maxPossible, out); }
    int getPowerControllerPICFirmwareVersion(std::string& out) const {
        return giveUnlessEmpty(_data.picFirmwareVersion, out);
    }

  private:
    static constexpr char NAME[] = "PowerSupplyMRASubsystemDataObject";
};

class PowerSupplyMRARedundancyDataObject : public PowerDataObject<powerSupplyRedundancyData> {
  public:
    PowerSupplyMRARedundancyDataObject() : PowerDataObject(NAME) {}
    explicit PowerSupplyMRARedundancyDataObject(Logger const& logger) : PowerDataObject(NAME, logger) {}

    int getPowerSupplyRedundancyGroupId(int& out) const { return give(_data.groupId, out); }
    int getPowerSupplyMinRequiredForRedundancy(int& out) const {
        return give(_data.minRequiredForRedundancy, out);
    }
    int getPowerSupplyMaxSupportedForRedundancy(int& out) const {
        return give(_data.maxSupportedForRedundancy, out);
    }
    int getPowerSupplyMinRequiredForRedundancyToRun(int& out) const {
        return give(_data.minRequiredForRedundancyToRun, out);
    }
    /// Asks the hardware.
    int getPowerSupplyRedundancyState(powerSupplyRedundancyStateEnum& out);

  private:
    static constexpr char NAME[] = "PowerSupplyMRARedundancyDataObject";

    powerSupplyRedundancyStateEnum readState() const;
};
