#pragma once

#include "PowerSupplyPart.h"

// The parts around a supply. `manageDynamic` polls the supply, and tells whether there is a part to show.
namespace TRV {

/// The physical package of a supply.
class TRV_PowerSupplyModule : public PowerSupplyStatusPart {
  public:
    TRV_PowerSupplyModule(Logger const& logger, int number, Data const& data)
        : PowerSupplyStatusPart(logger, "TRV_PowerSupplyModule", number, data) {}

    bool manageDynamic();

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
};

/// Where a supply sits.
class TRV_PowerSupplyLocation : public PowerSupplyPart {
  public:
    TRV_PowerSupplyLocation(Logger const& logger, int number, Data const& data)
        : PowerSupplyPart(logger, "TRV_PowerSupplyLocation", number, data) {}

    bool manageDynamic();

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
};

/// The bay that holds a supply, or will hold one again.
class TRV_PowerSupplySlot : public PowerSupplyPart {
  public:
    TRV_PowerSupplySlot(Logger const& logger, int number, Data const& data)
        : PowerSupplyPart(logger, "TRV_PowerSupplySlot", number, data) {}

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
};

/// The sensor of a supply's output.
class TRV_PowerMeter : public PowerSupplyPart {
  public:
    TRV_PowerMeter(Logger const& logger, int number, Data const& data)
        : PowerSupplyPart(logger, "TRV_PowerMeter", number, data) {}

    bool manageDynamic();
    /// In watts; nothing when the sensor has no number.
    std::optional<unsigned> readOutput() { return ask(_data, &Data::getPowerSupplyTotalOutputPower); }

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
};

}  // namespace TRV
