#pragma once

#include "MPPart.h"

namespace TRV {

/// The firmware of a management processor. It can be replaced while the host runs, so every request asks.
class TRV_MPFirmware : public MPPart {
  public:
    TRV_MPFirmware(Logger const& logger, int number, MPMRADataObject const& data, MPMRA& adapter)
        : MPPart(logger, "TRV_MPFirmware", number, data, adapter) {}

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
};

}  // namespace TRV
