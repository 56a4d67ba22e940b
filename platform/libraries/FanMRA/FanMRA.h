#pragma once

#include <cstdint>
#include <string>

#include "Brivo/physloc.h"
#include "Logger/Logger.h"
#include "ManagedResourceAdapters/AbstractMRADataObject.h"

enum fanStatusEnum : int32_t { FAN_OK = 1, FAN_DEGRADED = 2, FAN_FAILED = 3, FAN_REMOVED = 4 };

enum fanTypeEnum : int32_t {
    FAN_PROCESSOR = 1,
    FAN_CHASSIS = 2,
    FAN_POWER_SUPPLY_BAYS = 3,
    FAN_MEMORY_BOARD = 4,
    FAN_SOFTWARE_DEFINED = 5
};

enum fanRedundancyStateEnum : int32_t {
    FAN_REDUNDANCY_FULL = 1,
    FAN_REDUNDANCY_REDUCED = 2,
    FAN_REDUNDANCY_LOST = 3,
    FAN_REDUNDANCY_FAILED = 4
};

/// An entry of one of the machine's lists. It knows only which: every getter reads the present state, and
/// leaves its argument untouched unless it returns 0.
class FanMRAListItem : public AbstractMRADataObject {
  public:
    void logData() override;
    bool exists() const;

  protected:
    FanMRAListItem(Logger& logger, char const* list) : _logger(logger), _list(list) {}

    std::string pointer() const;

  private:
    Logger _logger;
    char const* _list;
};

class FanMRADataObject : public FanMRAListItem {
  public:
    explicit FanMRADataObject(Logger& logger) : FanMRAListItem(logger, "/fans") {}

    int getFanStatus(fanStatusEnum& out) const;
    int getFanType(fanTypeEnum& out) const;
    int getFanName(std::string& out) const;
    int getPhysLoc(physloc_t& out) const;
    int getFanSpeed(int& out) const;
    int getFanPercentSpeed(float& out) const;
    int fanSupportsVariableSpeed(bool& out) const;
    int fanHotPluggable(bool& out) const;
    /// Fails for a fan in no group.
    int getFanRedundancyGroupId(int& out) const;
};

class FanMRARedundancyDataObject : public FanMRAListItem {
  public:
    explicit FanMRARedundancyDataObject(Logger& logger) : FanMRAListItem(logger, "/fanGroups") {}

    int getFanRedundancyState(fanRedundancyStateEnum& out) const;
    int getFanRedundancyGroupId(int& out) const;
    int getFanMaxSupportedForRedundancy(int& out) const;
    int getFanMinRequiredForRedundancyToRun(int& out) const;
};

/// Hands out its objects one after the other: 0 when it filled the caller's, 2 at the end.
template <typename DataObject>
class FanAdapter {
  public:
    virtual ~FanAdapter() = default;
    virtual int getFirstData(bool, DataObject* data) = 0;
    virtual int getNextData(bool, DataObject* data) = 0;
};

using FanMRA = FanAdapter<FanMRADataObject>;
using FanRedundancyMRA = FanAdapter<FanMRARedundancyDataObject>;

/// New adapters, which the caller deletes; null when there is no server to read.
FanMRA* fanMRAFactory(Logger& logger);
FanRedundancyMRA* fanRedundancyMRAFactory(Logger& logger);
