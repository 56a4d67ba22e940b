/*
 * Takes the host's interfaces once, in the constructor, and groups them into adapters: ports with
 * the same slot, or embedded functions of the same PCI device, end up together. Callers then walk
 * copies of the adapters, while updateAll() refreshes the originals and notes whether a link
 * changed. Interfaces that come or go later are not added or removed; forceReload() merely detects
 * them. The resource interface must exist before discovery, and ports go on using it through
 * pNetMRI.
 */
#include "ManagedResourceAdapters/EthernetMRA/EthernetMRA.h"

#include <algorithm>
#include <set>

#include "Announced.h"
#include "EthernetMRI/EthernetMRI.h"
#include "PhysicalLocation.h"

namespace {

physloc_t locationOf(EthernetAdapterDataObject const& adapter) {
    physloc_t location{};
    adapter.getPhysLoc(location);
    return location;
}

// If the read fails, adapter and port keep what they had. The ports of one adapter write to the
// same adapter fields, so the last successful read stands there, while each port keeps its own
// product name.
void readPciFunction(lspciData& pci, EthernetAdapterDataObject& adapter, EthernetPort& port) {
    if (pci.refresh() != 0) {
        return;
    }
    adapter.setModel(pci._physicalName);
    port.setPortPciProductStr(pci._physicalName);
    adapter.setManufacturer(pci._vendorName);
    adapter.setHardwareVersion(pci._revision);
    adapter.setVendorId(pci._vendorId);
    adapter.setDeviceId(pci._deviceId);
}

void readLinkSettings(std::string const& name, EthernetPort& port) {
    ethtoolData settings(name);
    if (settings.refresh() != 0) {
        // Without settings the speeds, type and capabilities stay at what the port had.
        port.setPortState(ETH_STATE_NOT_UP);
        return;
    }
    port.setPortSupportedSpeed(settings._supportedSpeed);
    port.setPortSpeed(settings._speed);
    port.setPortType(settings._portType);
    port.setFullDuplex(settings._fullDuplex);
    port.setAutoSense(settings._autoNegotiation);
    if (settings._wolSupported) {
        port.addCapabilities(ETH_CAPABILITY_WAKE_ON_LAN);
    }
    if (settings._wolEnabled) {
        port.addEnabledCapabilities(ETH_CAPABILITY_WAKE_ON_LAN);
    }
    // Any text but "yes" counts as down. The refresh that follows in discover() may still replace
    // this state.
    port.setPortState(settings._linkDetected == "yes" ? ETH_STATE_UP : ETH_STATE_DOWN);
}

using Names = std::set<std::string>;

/// The first name that the others lack, or null.
std::string const* firstMissing(Names const& names, Names const& others) {
    // The set is sorted, so the first in alphabetical order is found.
    auto const found = std::ranges::find_if(names, [&](auto const& name) { return !others.contains(name); });
    // Points into names, so the result must not outlive that set.
    return found == names.end() ? nullptr : &*found;
}

}  // namespace

// As a member object this cleans up even if the constructor of EthernetMRA throws later on.
EthernetMRA::ResourceInterface::ResourceInterface(Logger const& logger) {
    glog = logger;
    pNetMRI = new EthernetMRI(logger);
}

EthernetMRA::ResourceInterface::~ResourceInterface() {
    delete pNetMRI;
    // Copied ports may outlive the interface. They test this pointer, and with null their counters
    // become invalid instead of being read from a deleted object.
    pNetMRI = nullptr;
    pEth = nullptr;
}

EthernetMRA::EthernetMRA(Logger const& logger)
    : _logger(announced(logger, "EthernetMRA")), _interface(logger) {
    // The member _interface has set pNetMRI by now. On failure the object stays usable with no
    // adapters, and getFirstData() reports the end at once.
    if (pNetMRI->get_network_data() != 0) {
        _logger.info("EthernetMRI ERROR!  No network data retrieved!!!");
        return;
    }
    _logger.info("looking for ethernet PCI devices...");
    // By reference, because discover() stores the record's address in pEth.
    for (net_if& record : pNetMRI->_interfaces) {
        discover(record);
    }
}

EthernetMRA::~EthernetMRA() {
    _logger.info("dxtor()");
}

// Builds one port completely and then adds it to its adapter, which is created if need be.
void EthernetMRA::discover(net_if& record) {
    EthernetPort port(_logger);
    port.setPortLinkType(ETH_LINK_ETHERNET);
    pEth = &record;
    physloc_t const location = pNetMRI->get_dev_loc(record.pci);

    // The search needs the slot as the host reports it, and must precede place(), which stores the
    // location in the adapter.
    EthernetAdapterDataObject* const known = findAdapter(record.pci, location.byte[physloc::SLOT]);
    EthernetAdapterDataObject& adapter = known ? *known : addAdapter();
    port.setPortPciInfo(record.pci);
    // Counted before the port is added: on an adapter with two ports the new one is number 3.
    port.setPortNumber(static_cast<uint16_t>(adapter._ports.size() + 1));
    // Has to run before the port is added, since place() takes an adapter without ports for a new
    // one.
    place(adapter, location);

    readMaxFrameSize(record.osDeviceName, port);
    lspciData pci(record.pci, _logger);
    readPciFunction(pci, adapter, port);
    port.setPermanentAddress(record.macAddress);
    port.addNetworkAddress(record.macAddress);
    // The refresh below looks the port up by this name.
    port.setOsDeviceName(record.osDeviceName);
    port.updateVirtualPortNumber(record.pci);
    readLinkSettings(record.osDeviceName, port);
    adapter.setDriverName(record.driverName);
    adapter.setDriverVersion(record.driverVersion);
    adapter.setFirmwareVersion(record.firmwareVersion);

    // Compares with the state that readLinkSettings() has just stored, and on a difference takes
    // the settings from pNetMRI.
    port.refresh();
    // Stores a copy, so changes to the local port after this would be lost.
    adapter._ports.push_back(port);
}

/// All ports of one slot are one adapter, whatever their PCI devices; so are the functions of an embedded
/// one.
EthernetAdapterDataObject* EthernetMRA::findAdapter(pcidev_t const& address, uint8_t slot) {
    for (EthernetAdapterDataObject& adapter : _adapters.records) {
        uint8_t const knownSlot = locationOf(adapter).byte[physloc::SLOT];
        auto const isSibling = [&](EthernetPort const& port) {
            if (slot != 0) {
                _logger.info("Upcard: comparing new slot %d with in-table slot %d...", slot, knownSlot);
                // Cards match by slot alone: ports on buses 4 and 5 are siblings if both are in
                // slot 2.
                return slot == knownSlot;
            }
            _logger.info("Embedded: comparing by pci bus,dev...");
            pcidev_t known{};
            port.getPortPciInfo(known);
            // The function number is left out, so functions 0 and 1 of one embedded device match.
            return known.segment == address.segment && known.bus == address.bus &&
                   known.device == address.device;
        };
        if (std::ranges::any_of(adapter._ports, isSibling)) {
            _logger.info("Adapter for current eth interface already in vector...");
            // Valid until the next adapter is added, which may move the vector's contents.
            return &adapter;
        }
    }
    return nullptr;
}

EthernetAdapterDataObject& EthernetMRA::addAdapter() {
    // Taken before the new record is added, so the first adapter is number 1.
    auto const number = static_cast<uint32_t>(_adapters.records.size() + 1);
    _logger.info(">>>> FOUND NEW ETHERNET ADAPTER %u...", number);
    EthernetAdapterDataObject& adapter = _adapters.records.emplace_back(glog);
    adapter.setAdapterStatus(TRV::OPSTATUS_OK);
    adapter.setControllerNumber(number);
    return adapter;
}

// The location comes by value: the subslot is changed in this copy and then stored.
void EthernetMRA::place(EthernetAdapterDataObject& adapter, physloc_t location) {
    uint8_t const detail = physloc::kindOf(location);
    uint8_t& subslot = location.byte[physloc::SUBSLOT];
    // Embedded adapters all have slot 0: only the subslot tells their locations apart.
    if (detail == physloc::EMBEDDED) {
        // A new embedded adapter takes the next count, 1 for the first and 2 for the second. Its
        // later ports reuse the stored subslot, so the count goes up once per adapter.
        subslot = adapter._ports.empty() ? ++_embeddedCount : locationOf(adapter).byte[physloc::SUBSLOT];
    }
    _logger.info("Return from get_dev_loc(): slot is %d, subslot is %d, detail is %d...",
                 location.byte[physloc::SLOT], subslot, detail);
    adapter.setPhysLoc(location);
}

void EthernetMRA::readMaxFrameSize(std::string const& name, EthernetPort& port) const {
    // With no entry of that name the size stays 0, which getPortMaxFrameSize() reports as not
    // learnt.
    if (auto const host = std::ranges::find(_ethdata, name, &ethport_t::osDeviceName);
        host != _ethdata.end()) {
        _logger.info("osName Match...");
        port.setPortMaxFrameSize(host->mtu);
    }
}

// The unnamed flag has no effect. The walk restarts here, and the caller gets a copy that
// updateAll() does not reach.
int EthernetMRA::getFirstData(bool, EthernetAdapterDataObject& out) {
    _logger.info("getFirstData()");
    return _adapters.first(out);
}

int EthernetMRA::getNextData(bool, EthernetAdapterDataObject& out) {
    _logger.info("getNextData()");
    return _adapters.next(out);
}

int EthernetMRA::updateAll() {
    _logger.info("updateAll()");
    // Reset first, so the flag speaks of this pass and not of an earlier one.
    _eventDetected = false;
    for (EthernetAdapterDataObject& adapter : _adapters.records) {
        _eventDetected = adapter.updatePorts() || _eventDetected;
    }
    // Gives 0 whether or not a link changed; ethEventDetected() tells which.
    return 0;
}

// Compares the names the host lists now with those of the discovered ports, in both directions. It
// changes neither list.
bool EthernetMRA::forceReload() const {
    _logger.info("forceReload()");
    auto const logEach = [&](Names const& names) {
        for (std::string const& name : names) {
            _logger.info("%s", name.c_str());
        }
    };
    std::vector<std::string> list;
    pNetMRI->_get_interface_list(list);
    Names const present(list.begin(), list.end());
    logEach(present);

    _logger.info("CurrentSet");
    Names discovered;
    for (EthernetAdapterDataObject const& adapter : _adapters.records) {
        for (EthernetPort const& port : adapter._ports) {
            // New for each port: getOsDeviceName() leaves it untouched when the name is not
            // learnt, and a shared string would then repeat the previous port's name.
            std::string name;
            port.getOsDeviceName(name);
            discovered.insert(name);
        }
    }
    logEach(discovered);

    // With eth0 and eth1 present and just eth0 discovered, eth1 is reported as new. A renamed
    // interface is caught here too, under its new name.
    if (std::string const* const added = firstMissing(present, discovered)) {
        _logger.info("New os device name: '%s' was detected, reload TRVEthernetPortProvider.",
                     added->c_str());
        return true;
    }
    if (std::string const* const removed = firstMissing(discovered, present)) {
        _logger.info("Os device name: '%s' seemd to be removed, reload TRVEthernetPortProvider.",
                     removed->c_str());
        return true;
    }
    return false;
}

// Discovery runs in the constructor, so the object returned already has its adapters, if the host
// reported any.
EthernetMRA* ethernetMRAFactory(Logger const& logger) {
    return new EthernetMRA(logger);
}
