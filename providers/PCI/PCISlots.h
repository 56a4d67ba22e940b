#pragma once

#include <cstdint>
#include <string>

#include "PCIMRA/PCIMRA.h"
#include "ProviderFramework/model/ManagedInstance.h"

namespace TRV {

/// What the classes of one slot have in common: its place in the adapter's list, and its data, which belongs
/// to the adapter.
class PCISlotPart : public ManagedInstance {
  protected:
    PCISlotPart(Logger const& logger, char const* className, int number, PCISlotMRADataObject const& data)
        : ManagedInstance(logger, className), _number(number), _data(data) {}

    /// The null location when it can't be read.
    physloc_t location() const;
    /// The part's Tag or Name. The number keeps those of slots without a location apart.
    std::string id() const { return uniqueId(location(), _number); }

    int const _number;
    PCISlotMRADataObject const& _data;
};

/// A slot, with or without a card in it.
class TRV_PCISlot : public PCISlotPart {
  public:
    TRV_PCISlot(Logger const& logger, int number, PCISlotMRADataObject const& data)
        : PCISlotPart(logger, "TRV_PCISlot", number, data) {}

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
    std::string _getCaption() const;
};

/// Where a slot is.
class TRV_PCISlotLocation : public PCISlotPart {
  public:
    TRV_PCISlotLocation(Logger const& logger, int number, PCISlotMRADataObject const& data)
        : PCISlotPart(logger, "TRV_PCISlotLocation", number, data) {}

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
};

}  // namespace TRV
