#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "ManagedResourceAdapters/PowerSupplyMRA/PowerSupplyMRADataObject.h"
#include "ProviderFramework/model/ManagedInstance.h"

namespace TRV {

/// What the five classes of one supply have in common: its number, and a copy of its data, whose getters ask
/// the hardware.
class PowerSupplyPart : public ManagedInstance {
  protected:
    using Data = PowerSupplyMRADataObject;

    PowerSupplyPart(Logger const& logger, char const* className, int number, Data const& data)
        : ManagedInstance(logger, className), _number(number), _data(data) {}

    /// Nothing when it can't be read.
    std::optional<powerSupplyStatusEnum> readStatus() { return ask(_data, &Data::getPowerSupplyStatus); }

    /// The part's DeviceID, Tag or Name.
    std::string id() const;
    std::string supplyName() const;
    physloc_t location() const;
    std::string locationText() const;
    /// "NAME at LOCATION".
    std::string label() const;

    int const _number;
    Data _data;
};

/// A part that shows the supply's status as its last poll found it.
class PowerSupplyStatusPart : public PowerSupplyPart {
  protected:
    using PowerSupplyPart::PowerSupplyPart;

    /// Reads the status for a poll; nothing when it can't be read.
    std::optional<powerSupplyStatusEnum> pollStatus();
    static Health const& healthOf(powerSupplyStatusEnum status);
    std::string description(Health const& health) const;
    /// What the supply powers, as the CIM schema numbers it.
    uint16_t supplyType() const;

    powerSupplyStatusEnum _status = PS_OK;
};

}  // namespace TRV
