/*
 * Declares the provider that fills its instances while it is constructed and afterwards only polls
 * for heartbeats. Two adapters supply the data, and a list of cards is passed from the functions
 * to the slots.
 */
#pragma once

#include <memory>
#include <vector>

#include "PCIMRA/PCIMRA.h"
#include "ProviderFramework/alerts/AlertSender.h"
#include "ProviderFramework/provider/IndicationSwitch.h"
#include "ProviderFramework/provider/ManagedProvider.h"
#include "ProviderFramework/util/LocationService.h"

namespace TRV {

class TRV_PCICard;

/// Publishes the PCI functions, the cards that carry them and the slots, as they are when it starts.
class TRVPCIProvider : public PolledProvider, public IndicationSwitch {
  public:
    TRVPCIProvider(CmpiCpp::CmpiBroker const& broker, Logger const& logger);
    ~TRVPCIProvider() override;

  private:
    using Cards = std::vector<std::shared_ptr<TRV_PCICard>>;

    void _cmpiManagedInstanceFactory();
    void addDevice(int number, PCIDeviceMRADataObject const& data, Cards& cards);
    void addSlot(int number, PCISlotMRADataObject const& data, Cards const& cards);
    uint32_t refresh(CmpiCpp::CmpiContext const& context, Outbox& outbox) override;

    AlertSender const _sender;
    LocationService const _locations;
    // The published instances keep references to data that the adapters own, so an adapter must
    // not be replaced while they are in use.
    std::unique_ptr<PCIDeviceMRA> const _pciDevMRA;
    std::unique_ptr<PCISlotMRA> const _pciSlotMRA;
};

}  // namespace TRV
