#pragma once

#include <string>

#include "Logger/Logger.h"

/// A temperature sensor. Every getter reads the present state, and leaves its arguments untouched unless it
/// returns 0. Temperatures are in degrees Celsius. The object may outlive its adapter.
class SensorMRADataObject {
  public:
    virtual ~SensorMRADataObject();

    // The operations that the suite never calls keep the places of the library's own.
    virtual int unused1() const;
    /// Code 0 is "unknown".
    virtual int getSensorLocation(int& code, std::string& text) const = 0;
    virtual int getSensorStatus(int& status) const = 0;
    virtual int unused2() const;
    virtual int getCurrentReading(float& value) const = 0;
    /// 0 when the sensor has thresholds.
    virtual int checkThresholds() const = 0;
    virtual int unused3() const;
    virtual int getUpperCriticalThreshold(float& value) const = 0;
    virtual int getUpperFatalThreshold(float& value) const = 0;
    virtual int getSensorLabel(std::string& label) const = 0;
};

/// Hands out the sensors one after the other: 0 with a new data object, which the caller deletes.
class SensorMRA {
  public:
    virtual ~SensorMRA();
    virtual int getFirstData(SensorMRADataObject*& data) = 0;
    virtual int getNextData(SensorMRADataObject*& data) = 0;
};

/// A new adapter, which the caller deletes; null when there is no server to read.
SensorMRA* SensorMRAFactory(Logger& logger);
