#pragma once

#include "ManagedResourceAdapters/KavrelMRA/page/Bmic.h"
#include "ManagedResourceAdapters/KavrelMRA/records/KavrelEnclosure.h"

/// What a controller tells of one enclosure.
class KQ_enclosure {
  public:
    explicit KQ_enclosure(uint8_t boxIndex) : _boxIndex(boxIndex) {}

    kavrel::Presence update_all(kavrel::Link const&);
    KavrelEnclosure record() const;

  private:
    EnclosureFanStatusTypeEnum getFanStatus() const;
    EnclosurePowerSupplyStatusTypeEnum getPowerSupplyStatus() const;
    EnclosureTempSensorStatusTypeEnum getTempSensorStatus() const;
    std::string getSerialNumber() const;

    uint8_t _boxIndex;
    bmic_bus_parameters_t _parameters{};
};
