#pragma once

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

#include "ManagedResourceAdapters/KavrelMRA/records/ClassLog.h"
#include "ManagedResourceAdapters/KavrelMRA/records/KavrelPhysicalDisk.h"
#include "ManagedResourceAdapters/KavrelMRA/records/RecordRules.h"

/// The drives that hold some volumes together, and their spares.
class KavrelCTUArray {
  public:
    KavrelCTUArray() = default;
    explicit KavrelCTUArray(Logger const& logger) : _log(logger, "KavrelCTUArray") {}

    KavrelPhysicalDisks dataDisks;
    KavrelPhysicalDisks spareDisks;

    std::string const& getArrayID() const { return _arrayID; }
    void setArrayID(std::string value) { _arrayID = std::move(value); }
    std::vector<KavrelPhysicalDisk> const& getLastDataDisks() const { return _lastDataDisks; }
    void setLastDataDisks(std::vector<KavrelPhysicalDisk> value) { _lastDataDisks = std::move(value); }
    std::vector<KavrelPhysicalDisk> const& getLastSpareDisks() const { return _lastSpareDisks; }
    void setLastSpareDisks(std::vector<KavrelPhysicalDisk> value) { _lastSpareDisks = std::move(value); }

  private:
    kavrel::RecordLog _log;
    std::string _arrayID = "Undefined";
    std::vector<KavrelPhysicalDisk> _lastDataDisks;
    std::vector<KavrelPhysicalDisk> _lastSpareDisks;
};

using KavrelCTUArrays = std::vector<KavrelCTUArray>;

/// The index of the first array with the ID, or -1.
inline int32_t findCTUArrayInVector(std::string const& arrayID, KavrelCTUArrays const& arrays) {
    return kavrel::indexOf(arrays,
                           [&](KavrelCTUArray const& array) { return array.getArrayID() == arrayID; });
}

inline bool KQCTUArrayInVector(KavrelCTUArray const& array, KavrelCTUArrays const& arrays) {
    return findCTUArrayInVector(array.getArrayID(), arrays) >= 0;
}

inline void findNewKQCTUArrays(KavrelCTUArrays const& lastSeen, KavrelCTUArrays const& current,
                               KavrelCTUArrays& out) {
    out = kavrel::lackingIn(lastSeen, current, KQCTUArrayInVector);
}

inline void findRemovedKQCTUArrays(KavrelCTUArrays const& lastSeen, KavrelCTUArrays const& current,
                                   KavrelCTUArrays& out) {
    out = kavrel::lackingIn(current, lastSeen, KQCTUArrayInVector);
}
