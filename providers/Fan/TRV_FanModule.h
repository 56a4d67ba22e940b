#pragma once

#include "FanPart.h"

namespace TRV {

/// The physical package of a fan.
class TRV_FanModule : public FanStatusPart {
  public:
    TRV_FanModule(Logger const& logger, int number, FanMRADataObject const& data)
        : FanStatusPart(logger, "TRV_FanModule", number, data) {}

    /// Polls the fan. Whether there is one to show.
    bool manageDynamic();

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
};

}  // namespace TRV
