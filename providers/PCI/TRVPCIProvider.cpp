/*
 * Builds the whole set of PCI instances once, in the constructor, from two adapters. Functions are
 * read first and grouped into cards; slots come second and are tied to the cards found at their
 * location. The periodic refresh doesn't read the adapters again, it only sends a heartbeat.
 */
#include "TRVPCIProvider.h"

#include "ManagedResourceAdapters/DataList.h"
#include "PCIAssociations.h"
#include "PhysicalLocation.h"
#include "ProviderFramework/provider/AlertQueue.h"
#include "ProviderFramework/provider/Plugin.h"

namespace TRV {

Plugin const plugin = {
    .provider = "TRVPCI",
    .autostart = "TRV_AutoStartPCI",
    .interval = 30,
    .stagger = 14,
    .create = create<TRVPCIProvider>,
};

namespace {

constexpr AlertClass PCI_ALERTS = {.name = "TRV_PCIIndication",
                                   .opening = "Creating PCI Indication DB",
                                   .subject = "pci",
                                   .announced = true};

/// Calls `use` with the number, from 1, and the data of each item. A missing adapter is one without data.
template <typename DataObject, typename Use>
void eachItem(Logger const& logger, char const* name, PCIAdapter<DataObject>* adapter, Use const& use) {
    // A null adapter and a first read that isn't MRA_FILLED end alike: one error is logged and use
    // is never called.
    DataObject* data = nullptr;
    if (adapter == nullptr || adapter->getFirstData(false, data) != MRA_FILLED) {
        logger.error("failed to %s::getFirstData()", name);
        return;
    }
    int result = MRA_FILLED;
    // Each item is used before the next is read, so a failure after two items still leaves those
    // two published.
    for (int number = 1; result == MRA_FILLED; ++number) {
        use(number, *data);
        result = adapter->getNextData(false, data);
    }
    if (result != MRA_END_OF_DATA) {
        logger.error("failed to %s::getNextData()", name);
    }
}

// The kind of location alone isn't enough, since the slot byte may still be NONE.
bool isInSlot(physloc_t const& location) {
    return physloc::isPCISlot(location) && location.byte[physloc::SLOT] != physloc::NONE;
}

}  // namespace

TRVPCIProvider::TRVPCIProvider(CmpiCpp::CmpiBroker const& broker, Logger const& logger)
    : PolledProvider(broker, logger),
      _sender(_logger, PCI_ALERTS),
      _pciDevMRA(pciDeviceMRAFactory(_logger)),
      _pciSlotMRA(pciSlotMRAFactory(_logger)) {
    _logger.info("cxtor()");
    _instances.ownClass(CLASS_PCI_DEVICE);
    _cmpiManagedInstanceFactory();
}

TRVPCIProvider::~TRVPCIProvider() {
    _logger.info("dxtor() unloading provider");
}

void TRVPCIProvider::_cmpiManagedInstanceFactory() {
    _logger.info("_cmpiManagedInstanceFactory");
    // The cards must be complete before the first slot is added, because addSlot only searches the
    // list.
    Cards cards;
    eachItem(_logger, "_pciDevMRA", _pciDevMRA.get(),
             [&](int number, auto const& data) { addDevice(number, data, cards); });
    eachItem(_logger, "_pciSlotMRA", _pciSlotMRA.get(),
             [&](int number, auto const& data) { addSlot(number, data, cards); });
}

void TRVPCIProvider::addDevice(int number, PCIDeviceMRADataObject const& data, Cards& cards) {
    auto const device = add<TRV_PCIDevice>(number, data);
    auto const location = ask(data, &PCIDeviceMRADataObject::getPhysLoc);
    if (location && isInSlot(*location)) {
        // Only the last card is compared, so functions in slots 1, 2, 1 make three cards. A
        // function outside a slot doesn't get here and so doesn't end a row.
        if (cards.empty() || !cards.back()->isAt(*location)) {
            cards.push_back(add<TRV_PCICard>(static_cast<int>(cards.size()) + 1, *location));
        }
        add<TRV_RealizesPCIDevice>(device, cards.back());
    }
    add<TRV_SystemPCIDevice>(ComputerSystemEnd(), device);
}

void TRVPCIProvider::addSlot(int number, PCISlotMRADataObject const& data, Cards const& cards) {
    auto const slot = add<TRV_PCISlot>(number, data);
    if (auto const location = ask(data, &PCISlotMRADataObject::getPhysLoc)) {
        // The search goes on after a match, as several cards can be at one location.
        for (auto const& card : cards) {
            if (card->isAt(*location)) {
                add<TRV_PCICardInSlot>(slot, card);
            }
        }
    }
    // The location instance is added even if the location can't be read; its number still gives it
    // a name.
    add<TRV_PCISlotElementLocation>(add<TRV_PCISlotLocation>(number, data), slot);
    add<TRV_SystemPCISlot>(ChassisEnd(), slot);
}

uint32_t TRVPCIProvider::refresh(CmpiCpp::CmpiContext const&, Outbox& outbox) {
    _logger.info("::_backgroundWorker");
    // The heartbeat has to be enabled here, and the queue is also told whether indications are.
    if (heartBeatsEnabled()) {
        AlertQueue(_sender, outbox, indicationsEnabled()).add({.event = EVENT_HEARTBEAT});
    }
    return 0;
}

}  // namespace TRV
