#pragma once

#include <optional>
#include <string>

#include "PCIMRA/PCIMRA.h"
#include "Physloc/TRVPhysloc.h"
#include "ProviderFramework/model/ManagedInstance.h"

namespace TRV {

/// A PCI function. Other plug-ins reach it through `TRVUtil::getPCIDevicePath`.
class TRV_PCIDevice : public ManagedInstance {
  public:
    /// The data belongs to the adapter.
    TRV_PCIDevice(Logger const& logger, int number, PCIDeviceMRADataObject const& data)
        : ManagedInstance(logger, CLASS_PCI_DEVICE), _number(number), _data(data) {}

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
    std::optional<pcidev_t> address() const;
    /// The address as text, or the device's number when it has none.
    std::string label() const;

    int const _number;
    PCIDeviceMRADataObject const& _data;
};

/// A card, which carries the functions that are reported in a row at one slot's location.
class TRV_PCICard : public ManagedInstance {
  public:
    TRV_PCICard(Logger const& logger, int number, physloc_t const& location)
        : ManagedInstance(logger, "TRV_PCICard"), _number(number), _location(location) {}

    bool isAt(physloc_t const& location) const;

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
    std::string title() const { return "PCI Card " + std::to_string(_number); }

    int const _number;
    physloc_t const _location;
};

}  // namespace TRV
