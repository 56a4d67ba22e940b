/*
 * Reads the adapters through the FC HBA library and builds the objects and associations that
 * describe them. The factory makes the system first, then reads the adapters, and goes through
 * them in the library's order to number them, group them and create their ports. The objects keep
 * references to the adapters in _adapters, so these have to outlive them. Afterwards refresh()
 * posts the collection's status.
 */
#include "TRVFCHBAProvider.h"

#include "FCHBAAssociations.h"
#include "ProviderFramework/provider/Plugin.h"

namespace TRV {

Plugin const plugin = {
    .provider = "TRVFCHBA",
    .autostart = "TRV_AutoStartFCHBA",
    .interval = 30,
    .stagger = 20,
    .logProcessId = true,
    .create = create<TRVFCHBAProvider>,
};

TRVFCHBAProvider::TRVFCHBAProvider(CmpiCpp::CmpiBroker const& broker, Logger const& logger)
    : PolledProvider(broker, logger) {
    _logger.info("cxtor() loading provider");
    runInstanceFactory([this] { _cmpiManagedInstanceFactory(); });
}

TRVFCHBAProvider::~TRVFCHBAProvider() {
    _logger.info("dxtor() unloading provider");
}

void TRVFCHBAProvider::_cmpiManagedInstanceFactory() {
    _logger.info("_cmpiManagedInstanceFactory");
    // The system is added before the adapters are read, so it exists on a server without any. It
    // then never gets ports and reports Unknown, and _collection stays null, which refresh()
    // checks for.
    _system = add<TRV_FCHBAComputerSystem>();
    _readAdapters();
    if (_adapters.empty()) {
        return;
    }
    // Needed before the loop, since _createPortInstances() links each port to it.
    _collection = add<TRV_FCHBAGroupSystemSpecificCollection>();
    add<TRV_FCHBAGroupHostedCollection>(_collection, ComputerSystemEnd());
    add<TRV_FCHBAConcreteIdentity>(ComputerSystemEnd(), _system);

    FcHbaAdapter const* previous = nullptr;
    int adapterNumber = 0;
    Group group;
    PortRollUp::Ports ports;
    for (auto const& adapter : _adapters) {
        // Adapters with the same serial number are on one card and are counted from 1: serial
        // numbers A, A, B give 1, 2, 1. Only the adapter just before is compared, so the count
        // relies on the library listing a card's adapters one after another.
        bool const onSameCard =
            previous != nullptr && previous->getSerialNumber() == adapter->getSerialNumber();
        adapterNumber = onSameCard ? adapterNumber + 1 : 1;
        auto const controller = _createAdapterInstances(*adapter, adapterNumber);
        _createIdentityInstances(*adapter, adapterNumber, controller);
        // A new group starts with the first adapter and wherever the node WWN changes: X, X, Y
        // gives two groups. This is independent of the card, so one group can span adapters of
        // several cards.
        if (group == nullptr || group->nodeWWN() != adapter->nodeWWNtoString()) {
            group = _createPortGroupInstances(*adapter);
        }
        for (size_t portIndex = 0; portIndex < adapter->ports.size(); ++portIndex) {
            ports.push_back(_createPortInstances(*adapter, adapterNumber, portIndex, controller, group));
        }
        previous = adapter.get();
    }
    // Both get their own copy of the list but share the port objects in it. This waits until the
    // loop is done because the roll-up must cover the ports of all adapters.
    _collection->setPorts(ports);
    _system->setPorts(ports);
}

// Fills _adapters completely before the first object takes a reference to one. The last adapter
// read serves as the position from which the library goes on, so the list must keep the library's
// order.
void TRVFCHBAProvider::_readAdapters() {
    FcHbaMRA library(_logger);
    while (true) {
        FcHbaAdapterStatusEnum status = FCHBA_STATUS_OK;
        std::unique_ptr<FcHbaAdapter> adapter(_adapters.empty()
                                                  ? library.getFirstData(status)
                                                  : library.getNextData(_adapters.back().get(), status));
        // An error is logged but doesn't end the loop; only a null adapter does. An adapter that
        // comes with an error status is therefore kept, and a failure without one leaves those
        // read so far.
        if (status != FCHBA_STATUS_OK) {
            _logger.error("FcHbaMRA returned status: %d", status);
        }
        if (adapter == nullptr) {
            return;
        }
        _adapters.push_back(std::move(adapter));
    }
}

// Associations take their ends in the order of their declaration, and both ends have to exist
// first, hence the sequence here. The controller is returned because the identities and ports are
// linked to it.
TRVFCHBAProvider::Controller TRVFCHBAProvider::_createAdapterInstances(FcHbaAdapter& adapter,
                                                                       int adapterNumber) {
    auto controller = add<TRV_FCHBAPortController>(adapter, adapterNumber);
    add<TRV_FCHBAComputerSystemPortController>(_system, controller);
    // Without PCI information the controller is still there, just not linked to a PCI device.
    if (auto const pci = ask(adapter, &FcHbaAdapter::getPCIInfo)) {
        add<TRV_FCHBAPortControllerPCIDevice>(PCIDeviceEnd(*pci), controller);
    }

    auto const package = add<TRV_FCHBAPhysicalPackage>(adapter, adapterNumber);
    add<TRV_FCHBAPhysicalPackagePortController>(controller, package);
    add<TRV_FCHBASystemPackaging>(_system, package);
    add<TRV_FCHBAProductPhysicalComponent>(add<TRV_FCHBAProduct>(adapter, adapterNumber), package);
    add<TRV_FCHBAPhysicalElementLocation>(add<TRV_FCHBALocation>(adapter, adapterNumber), package);
    return controller;
}

// All three are linked to the controller, but only the driver is also linked to the system, as
// installed software.
void TRVFCHBAProvider::_createIdentityInstances(FcHbaAdapter& adapter, int adapterNumber,
                                                Controller const& controller) {
    auto const driver = add<TRV_FCHBASoftwareIdentityDrv>(adapter, adapterNumber);
    add<TRV_FCHBASoftwareIdentityDrvPortController>(controller, driver);
    add<TRV_FCHBAComputerSystemSoftwareIdentityDrv>(driver, _system);
    auto const firmware = add<TRV_FCHBAFirmwareIdentityFW>(adapter, adapterNumber);
    add<TRV_FCHBAPortControllerFirmwareIdentityFW>(controller, firmware);
    auto const optionRom = add<TRV_FCHBAFirmwareIdentityBIOS>(adapter, adapterNumber);
    add<TRV_FCHBAPortControllerFirmwareIdentityBIOS>(controller, optionRom);
}

// The group keeps a reference to the first adapter of its run and takes the node WWN from it, so
// later adapters of the run add only their ports.
TRVFCHBAProvider::Group TRVFCHBAProvider::_createPortGroupInstances(FcHbaAdapter const& adapter) {
    auto group = add<TRV_FCHBALogicalPortGroup>(adapter);
    add<TRV_FCHBAComputerSystemLogicalPortGroup>(_system, group);
    return group;
}

// The port, its statistics, the SCSI controller and the endpoint get the same adapter and index,
// so a new reading caused by one of them shows in the others. The port is returned for the
// roll-ups; the other three are reached through their associations.
std::shared_ptr<TRV_FCHBAFCPort> TRVFCHBAProvider::_createPortInstances(FcHbaAdapter& adapter,
                                                                        int adapterNumber, size_t portIndex,
                                                                        Controller const& controller,
                                                                        Group const& group) {
    auto port = add<TRV_FCHBAFCPort>(adapter, adapterNumber, portIndex);
    add<TRV_FCHBAPortControllerFCPort>(port, controller);
    add<TRV_FCHBAComputerSystemFCPort>(_system, port);
    auto const statistics = add<TRV_FCHBAFCPortStatistics>(adapter, adapterNumber, portIndex);
    add<TRV_FCHBAFCPortFCPortStatistics>(port, statistics);
    add<TRV_FCHBAFCPortLogicalPortGroup>(group, port);
    add<TRV_FCHBAFCPortGroupSystemSpecific>(_collection, port);

    auto const scsiController = add<TRV_FCHBASCSIProtocolController>(adapter, adapterNumber, portIndex);
    add<TRV_FCHBAComputerSystemSCSIProtocolController>(_system, scsiController);
    auto const endpoint = add<TRV_FCHBASCSIProtocolEndpoint>(adapter, adapterNumber, portIndex);
    add<TRV_FCHBASCSIProtocolControllerFCPort>(scsiController, port);
    add<TRV_FCHBAFCPortSCSIProtocolEndpoint>(port, endpoint);
    add<TRV_FCHBASystemServiceAccessPoint>(_system, endpoint);
    return port;
}

uint32_t TRVFCHBAProvider::refresh(CmpiCpp::CmpiContext const&, Outbox& outbox) {
    _logger.info("::_backgroundWorker");
    // Without adapters there is no collection, so nothing is posted and the result is still 0.
    if (_collection != nullptr) {
        outbox.postStatus(_collection->getInstance());
    }
    return 0;
}

}  // namespace TRV
