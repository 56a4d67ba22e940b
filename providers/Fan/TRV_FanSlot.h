#pragma once

#include "FanPart.h"

namespace TRV {

/// The slot that holds a fan, or will hold one again.
class TRV_FanSlot : public FanPart {
  public:
    TRV_FanSlot(Logger const& logger, int number, FanMRADataObject const& data)
        : FanPart(logger, "TRV_FanSlot", number, data) {}

    bool isPresent() const override { return true; }

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
};

}  // namespace TRV
