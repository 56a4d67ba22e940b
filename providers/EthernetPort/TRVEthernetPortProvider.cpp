/*
 * Builds the instances for the network adapters, their ports and endpoints from the Ethernet
 * library's data, ties them together with associations and polls them for changes. The build runs
 * through prepare, which does nothing while instances exist; it reads the host's data, makes a new
 * adapter object, and then adds adapters, ports and at last the collection. A poll runs through
 * refresh, which rebuilds or updates, lets the ports compare their links, rolls up the collection
 * and posts its status. Alerts are only handed to the outbox here, because sending one needs the
 * plug-in's lock to be free.
 */
#include "TRVEthernetPortProvider.h"

#include "EthernetAssociations.h"
#include "HostUpcalls.h"
#include "ProviderFramework/provider/Plugin.h"
#include "ProviderFramework/util/AutoMutex.h"
#include "ProviderFramework/util/EachData.h"

namespace TRV {

using CmpiCpp::CmpiContext;
using CmpiCpp::CmpiObjectPath;

// The constructor also uses .provider as the name of the store for the include flags, so a new
// name here would change that store too.
Plugin const plugin = {
    .provider = "TRVEthernetPort",
    .autostart = "TRV_AutoStartEthernetPort",
    .interval = 30,
    .stagger = 16,
    .create = create<TRVEthernetPortProvider>,
};

namespace {

/// The result of a method while there are no instances.
constexpr uint32_t NOT_STARTED = 1;

}  // namespace

// Members are set up in the order of their declaration, so the reference to the filters is taken
// before _includeFlags exists and is given back after it is gone.
TRVEthernetPortProvider::TRVEthernetPortProvider(CmpiCpp::CmpiBroker const& broker, Logger const& logger)
    : PolledProvider(broker, logger, {.logsQueries = true}),
      _sender(_logger),
      _evFilters(_logger),
      _includeFlags(_logger, {.store = plugin.provider,
                              .opening = "calling makeDataStore...",
                              .memberships = {"TRV_EthernetMemberOfCollection"},
                              .filter = "Eth",
                              .getFilter = TRVEVFilters::getEthEVFilter,
                              .setFilter = TRVEVFilters::setEthEVFilter,
                              .lines = {.propertyList = "property list is NOT NULL",
                                        .noPropertyList = "property list is NULL",
                                        .wrongType = "data type is not boolean.  throw CmpiStatus error!",
                                        .changed = "Change in property _included detected..."}}) {
    _logger.info("cxtor()");
    _includeFlags.open();
}

TRVEthernetPortProvider::~TRVEthernetPortProvider() {
    _logger.info("dxtor() unloading provider");
}

// Builds only while _instances is empty. On a host without adapters it therefore asks again at
// each call, until one turns up.
void TRVEthernetPortProvider::prepare(CmpiContext const& context) {
    if (_instances.size() != 0) {
        return;
    }
    _logger.info("Upcalls not yet Done; Collection does not exist: Invoking Upcall routine...");
    // Both must come before the factory, which counts the IP addresses to decide how many
    // endpoints a port gets.
    _doUpcalls_for_ipData(context, _logger);
    _doUpcalls_for_pciData(context, _logger);
    // The old adapter would take the new one's resource interface with it.
    _ethMRA.reset();
    // Given the new pointer alone, reset would run the factory first and delete the old adapter
    // after it, hence the separate reset above.
    _ethMRA.reset(ethernetMRAFactory(_logger));
    try {
        _cmpiManagedInstanceFactory();
    } catch (...) {
        // Half a collection would count as started for ever.
        _instances.clear();
        // The caller still sees the failure, and the next request finds no instances and builds
        // again.
        throw;
    }
}

// The numbers start at 0 and are raised before use, so the first of each kind is 1. Two adapters
// with two ports and one port give controllers 1 and 2 and ports 1 to 3.
void TRVEthernetPortProvider::_cmpiManagedInstanceFactory() {
    _logger.info("_cmpiManagedInstanceFactory");
    Numbers numbers;
    eachData<EthernetAdapterDataObject>(_logger, "_ethMRA", _ethMRA,
                                        [&](auto const& adapter) { addAdapter(numbers, adapter); });
    // Adapters without ports keep their own instances but get no collection; refresh and
    // _processIndications allow for that.
    if (numbers.port != 0) {
        addCollection();
    }
}

void TRVEthernetPortProvider::addAdapter(Numbers& numbers, EthernetAdapterDataObject const& adapter) {
    int const number = ++numbers.controller;
    auto const controller = add<TRV_EthernetPortController>(number, adapter);
    // The inner add runs first, and the identity it makes becomes the other end of the
    // association.
    add<TRV_EthernetElementFirmwareIdentity>(
        controller, add<TRV_EthernetPortControllerFirmwareIdentity>(number, adapter));
    add<TRV_EthernetElementSoftwareIdentity>(
        controller, add<TRV_EthernetPortControllerSoftwareIdentity>(number, adapter));
    auto const location = add<TRV_EthernetControllerLocation>(number, adapter);
    auto const package = add<TRV_EthernetPortControllerPhysicalPackage>(number, adapter);
    add<TRV_EthernetControllerPhysicalPackageEthernetControllerLocation>(package, location);
    add<TRV_EthernetControllerPhysicalPackageEthernetController>(package, controller);
    for (EthernetPort const& port : adapter._ports) {
        addPort(numbers, controller, adapter, port);
    }
}

// Relies on numbers.controller still being the number of the adapter that addAdapter is working
// on.
void TRVEthernetPortProvider::addPort(Numbers& numbers,
                                      std::shared_ptr<TRV_EthernetPortController> const& controller,
                                      EthernetAdapterDataObject const& adapter, EthernetPort const& data) {
    ComputerSystemEnd const system;
    if (auto const pci = ask(data, &EthernetPort::getPortPciInfo)) {
        add<TRV_EthernetPortControllerPCIDevice>(controller, PCIDeviceEnd(*pci));
    }
    auto const port = add<TRV_EthernetPort>(++numbers.port, numbers.controller, data, adapter);
    add<TRV_EthernetPortControllerEthernetPort>(controller, port);
    // The IP addresses belong to the port, not to one network address, so they are added under
    // each LAN endpoint: two network addresses and one IPv4 address give two LAN endpoints and two
    // IP endpoints.
    for (size_t i = 0; i < data._networkAddresses.size(); ++i) {
        auto const lanEndpoint = add<TRV_EthernetLANEndpoint>(++numbers.lanEndpoint, data);
        add<TRV_EthernetLANHostedAccessPoint>(system, lanEndpoint);
        add<TRV_EthernetPortToLANEndpoint>(port, lanEndpoint);
        addIPEndpoints(numbers, lanEndpoint, PROTOCOL_IPV4, data);
        addIPEndpoints(numbers, lanEndpoint, PROTOCOL_IPV6, data);
    }
    add<TRV_EthernetDevice>(system, port);
    // Decided once for each build: a port whose counters can't be read now has no statistics until
    // the next one. The statistics take the port's number, so they can start at 2 when port 1 has
    // none.
    if (ask(data, &EthernetPort::getEthStats)) {
        add<TRV_EthernetPortStatisticalData>(
            port, add<TRV_EthernetStatistics>(numbers.port, numbers.controller, data));
    }
}

void TRVEthernetPortProvider::addIPEndpoints(Numbers& numbers,
                                             std::shared_ptr<TRV_EthernetLANEndpoint> const& lanEndpoint,
                                             IPProtocol protocol, EthernetPort const& data) {
    ComputerSystemEnd const system;
    bool const isIPv4 = protocol == PROTOCOL_IPV4;
    size_t const count = isIPv4 ? data.getIPv4Addresses().size() : data.getIPv6Addresses().size();
    auto const route = ask(data, &EthernetPort::getDefaultGateway);
    // The index starts at 0 for each family, while ipEndpoint runs on over families and ports: one
    // IPv4 and one IPv6 address give endpoints 1 and 2, both with index 0.
    for (size_t index = 0; index < count; ++index) {
        auto const endpoint = add<TRV_IPProtocolEndpoint>(protocol, ++numbers.ipEndpoint, index, data);
        add<TRV_IPBindsToEthernetLANEndpoint>(lanEndpoint, endpoint);
        add<TRV_EthIPHostedAccessPoint>(system, endpoint);
        // A default route has one family, so endpoints of the other get no gateway. Two matching
        // endpoints get a gateway instance each.
        if (route && route->family == (isIPv4 ? "ipv4" : "ipv6")) {
            auto const gateway = add<TRV_EthernetRemoteServiceAccessPoint>(data);
            add<TRV_EthernetRemoteAccessAvailableToIPEndpoint>(gateway, endpoint);
            add<TRV_EthernetRemoteServiceHostedAccessPoint>(system, gateway);
        }
    }
}

// Must run after all ports are added, since it finds them in _instances to make their memberships.
void TRVEthernetPortProvider::addCollection() {
    auto const collection = add<TRV_EthernetCollection>();
    add<TRV_EthernetGroupHostedCollection>(ComputerSystemEnd(), collection);
    _instances.each<TRV_EthernetPort>([&](auto const& port) {
        add<TRV_EthernetMemberOfCollection>(port, collection);
        // Comes before manageDynamic below, which counts only included ports.
        _includeFlags.reconcile(*port);
    });
    collection->updateStatusFilter(_instances, _includeFlags);
    collection->manageDynamic(_instances);
}

// Refills the address lists but adds or drops no endpoint, so a single read shows a changed
// address that a listing doesn't yet show.
void TRVEthernetPortProvider::prepareGet(CmpiContext const& context, CmpiObjectPath const& path) {
    if (path.getClassName() == "TRV_IPProtocolEndpoint") {
        _doUpcalls_for_ipData(context, _logger);
    }
}

void TRVEthernetPortProvider::modify(CmpiContext const& context, CmpiObjectPath const& path,
                                     CmpiCpp::CmpiInstance const& instance, char const** properties) {
    // A change may be the first request of all, when there is no port yet to apply it to.
    prepare(context);
    if (_includeFlags.modify(_instances, path, instance, properties)) {
        // The status is rolled up at once, without waiting for a poll; true marks the policy as
        // changed, which refresh turns into an alert.
        _instances.first<TRV_EthernetCollection>()->manageDynamic(_instances, true);
    }
}

// Holds the lock only for its own run, so it is free again when invokeMethod goes on to the base
// class.
bool TRVEthernetPortProvider::startUp(CmpiContext const& context) {
    AutoMutex const lock(&_mutex);
    prepare(context);
    return _instances.size() != 0;
}

void TRVEthernetPortProvider::invokeMethod(CmpiContext const& context, CmpiObjectPath const& path,
                                           CmpiCpp::CmpiName const& method, CmpiCpp::CmpiArgs const& in,
                                           CmpiCpp::CmpiMethodResult& result) {
    _logger.info("RUD invokeMethod");
    if (!startUp(context)) {
        result.deliver(NOT_STARTED);
        return;
    }
    _logger.info("Upcalls are Done;Collection exists: Continue to _backgroundWorker...");
    PolledProvider::invokeMethod(context, path, method, in, result);
}

uint32_t TRVEthernetPortProvider::refresh(CmpiContext const& context, Outbox& outbox) {
    // Another worker may have found the last interface gone meanwhile.
    if (_instances.size() == 0) {
        return NOT_STARTED;
    }
    _logger.info("::_backgroundWorker");
    bool const enabled = indicationsEnabled();
    _instances.each<TRV_EthernetCollection>([&](auto const& collection) {
        // The mark is cleared only when the alert can go out, so a change made while indications
        // are off is told later. This has to precede the rebuild, which drops the collection and
        // the mark with it.
        if (enabled && collection->isPolicyChanged()) {
            collection->clearPolicyChanged();
            outbox.alert(_sender, Alert{.event = EVENT_ETHERNET_POLICY_CHANGED,
                                        .element = collection->getPath().str()});
        }
    });

    if (_ethMRA->forceReload()) {
        // prepare returns at once while there are instances, so they must go first.
        _instances.clear();
        prepare(context);
    } else {
        _ethMRA->updateAll();
    }
    _logger.info("readyToSendIndications %d,  ethernetEvent %d", enabled, _ethMRA->ethEventDetected());
    // Also without an event: the ports read the link later than the adapter, and may have seen another state.
    _processIndications(outbox, enabled);

    if (enabled) {
        _logger.info("::_readyToSendIndications");
        if (heartBeatsEnabled()) {
            outbox.alert(_sender, Alert{.event = EVENT_HEARTBEAT});
        }
    }
    // Posted at each poll, changed or not, and after the ports and the collection have taken the
    // new state.
    if (auto const collection = _instances.first<TRV_EthernetCollection>()) {
        outbox.postStatus(collection->getInstance());
    }
    return 0;
}

// The ports go first, because the collection reads the status that their poll has stored. They are
// polled with indications off too, so a change seen then isn't told later.
void TRVEthernetPortProvider::_processIndications(Outbox& outbox, bool enabled) {
    _logger.info("_processIndications");
    _instances.each<TRV_EthernetPort>([&](auto const& port) {
        if (auto alert = port->manageDynamic(enabled)) {
            outbox.alert(_sender, std::move(*alert));
        }
    });
    // A rebuild that finds no interface leaves none.
    if (auto const collection = _instances.first<TRV_EthernetCollection>()) {
        collection->manageDynamic(_instances);
    }
}

}  // namespace TRV
