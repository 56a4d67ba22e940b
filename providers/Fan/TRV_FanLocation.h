#pragma once

#include "FanPart.h"

namespace TRV {

/// Where a fan sits.
class TRV_FanLocation : public FanPart {
  public:
    TRV_FanLocation(Logger const& logger, int number, FanMRADataObject const& data)
        : FanPart(logger, "TRV_FanLocation", number, data) {}

    /// Polls the fan. Whether there is one to show.
    bool manageDynamic() const;

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
};

}  // namespace TRV
