#pragma once

#include "FanPart.h"

namespace TRV {

/// The tachometer of a fan.
class TRV_FanSpeedSensor : public FanPart {
  public:
    TRV_FanSpeedSensor(Logger const& logger, int number, FanMRADataObject const& data)
        : FanPart(logger, "TRV_FanSpeedSensor", number, data) {}

    /// A fan whose speed can't be read has no sensor.
    bool isPresent() const override;

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
};

}  // namespace TRV
