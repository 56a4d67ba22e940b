#pragma once

#include <cstdint>
#include <ctime>
#include <string>

#include "Logger/Logger.h"

/// A record of the hardware event log, as it was when the log was read. A getter returns 0 when it wrote the
/// value and leaves its argument untouched otherwise.
class ZMLMRADataObject {
  public:
    virtual ~ZMLMRADataObject();

    virtual int getRawData(std::string& out) const = 0;
    virtual int getCreationTime(time_t& out) const = 0;
    virtual int getUpdateTime(time_t& out) const = 0;
    virtual int getOccurrenceCount(uint32_t& out) const = 0;
    virtual int getSeverity(int32_t& out) const = 0;
    virtual int getRecordID(std::string& out) const = 0;
    virtual int getDescription(std::string& out) const = 0;
};

/// Hands out the records in the log's order: 0 with a new data object, which the caller deletes.
class ZMLMRA {
  public:
    virtual ~ZMLMRA();
    /// Reads the log anew.
    virtual int getFirstData(ZMLMRADataObject*& data) = 0;
    virtual int getNextData(ZMLMRADataObject*& data) = 0;
};

/// Changes the log. Each operation returns 0 on success.
class ZMLMRALog {
  public:
    explicit ZMLMRALog(Logger&) {}

    int performClearLog();
    /// Marks all records as repaired; reads the log through the adapter.
    int performRepairLog(ZMLMRA* adapter);
    /// Does so with one record, counted from 0.
    int performRepairEntry(int index);
};

/// A new adapter, which the caller deletes; null when there is no log to read.
ZMLMRA* ZMLMRAFactory(Logger& logger);
