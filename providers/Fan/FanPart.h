#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "FanMRA/FanMRA.h"
#include "ProviderFramework/model/ManagedInstance.h"

namespace TRV {

/// What the classes of one fan have in common: its number, and its data, whose getters tell the present
/// state.
class FanPart : public ManagedInstance {
  public:
    /// Whether the part is there now: most are gone with the fan.
    virtual bool isPresent() const;

  protected:
    FanPart(Logger const& logger, char const* className, int number, FanMRADataObject const& data);

    /// The part's DeviceID, Tag or Name. It follows from the number alone, so a fan keeps it for life.
    std::string id() const;
    std::string fanName() const;
    physloc_t location() const;
    std::string locationText() const;
    /// "NAME at LOCATION".
    std::string title() const;

    int const _number;
    FanMRADataObject const _data;
};

/// A part that shows the fan's status as its last poll found it.
class FanStatusPart : public FanPart {
  protected:
    using FanPart::FanPart;

    /// Reads the status for a poll; nothing when it can't be read.
    std::optional<fanStatusEnum> pollStatus() const;
    Health const& health() const;
    std::string description() const;
    /// What the fan cools, as the CIM schema numbers it.
    uint16_t fanType() const;

    fanStatusEnum _status = FAN_OK;
};

}  // namespace TRV
