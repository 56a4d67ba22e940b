#pragma once

#include "MPPart.h"

namespace TRV {

/// A management processor as the device through which the host reaches it.
class TRV_ManagementController : public MPPart {
  public:
    TRV_ManagementController(Logger const& logger, int number, MPMRADataObject const& data, MPMRA& adapter)
        : MPPart(logger, "TRV_ManagementController", number, data, adapter) {}

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
};

}  // namespace TRV
