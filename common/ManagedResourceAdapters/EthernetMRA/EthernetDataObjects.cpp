/*
 * Reads a port's counters and link state from the host and keeps the last answer in the port,
 * where the getters find it. The OS device name is the key to these reads, so setOsDeviceName()
 * has to come before a useful refresh(). Counters and link settings come through the global
 * pNetMRI, which may be null; state, status and addresses come from a new ifconfigData. An adapter
 * refreshes its ports in turn and reports whether a link changed.
 */
#include "ManagedResourceAdapters/EthernetMRA/EthernetDataObjects.h"

#include <algorithm>

#include "Announced.h"
#include "EthernetMRI/EthernetMRI.h"
#include "PhysicalLocation.h"

EthernetPort::EthernetPort(Logger const& logger) : _logger(announced(logger, "EthernetPort")) {}

EthernetPort::~EthernetPort() {
    _logger.info("dxtor()");
}

int EthernetPort::getOsDeviceName(std::string& out) const {
    glog.info("Getting _OSDeviceName which is %s", _OSDeviceName.c_str());
    return ethernet::assignLearnt(out, _OSDeviceName);
}

int EthernetPort::getDefaultGateway(route_t& out) const {
    // The first route flagged 'G' (gateway) wins: with flags "U" and then "UG" the second is
    // returned. The host is not asked again here.
    for (route_t const& route : _routeData._routes) {
        if (route.flags.find('G') != std::string::npos) {
            return ethernet::assign(out, route);
        }
    }
    return 1;
}

int EthernetPort::setOsDeviceName(std::string const& name) {
    _OSDeviceName = name;
    glog.info("Set _OSDeviceName to %s", name.c_str());
    // Both readers get the new name before either refreshes. The return value is that of the
    // address reader alone.
    _ifData.setIfLogicalName(name);
    _routeData.setIfLogicalName(name);
    _routeData.refresh();
    return _ifData.refresh();
}

int EthernetPort::addCapabilities(EthPortCapabilityEnum capability) {
    // Duplicates are not filtered: a capability added twice is listed twice.
    _capabilities.push_back(capability);
    return 0;
}

int EthernetPort::addEnabledCapabilities(EthPortCapabilityEnum capability) {
    _enabledCapabilities.push_back(capability);
    return 0;
}

int EthernetPort::addNetworkAddress(std::string const& address) {
    if (std::ranges::find(_networkAddresses, address) == _networkAddresses.end()) {
        _networkAddresses.push_back(address);
    }
    return 0;
}

// std::erase shifts entries while it compares, so a reference into the vector could change its
// value midway; the copy stays fixed. An address that is not listed also gives 0.
int EthernetPort::dropNetworkAddress(std::string const& address) {
    // The argument may be one of the entries.
    std::erase(_networkAddresses, std::string(address));
    return 0;
}

int EthernetPort::addRoute(route_t const& route) {
    _routeData._routes.push_back(route);
    return 0;
}

void EthernetPort::updateVirtualPortNumber(pcidev_t const& address) {
    _logger.info("updateVirtualPortNumber() for device %s", _OSDeviceName.c_str());
    // Without a resource interface, or on an unpartitioned adapter, the number stays as it was.
    // The integer division pairs the functions: 0 and 1 give 1, 2 and 3 give 2.
    if (pNetMRI && pNetMRI->isAdapterPartitioned(address)) {
        // The functions of a partitioned adapter alternate between its two physical ports.
        _virtualPortNumber = static_cast<uint16_t>((address.function + 2) / 2);
    }
}

bool EthernetPort::refresh() {
    // Counters that moved do not count as a change; the result comes from the link state alone.
    refreshEthStats();
    return refreshPortState();
}

void EthernetPort::refreshEthStats() {
    net_if const* const record = pNetMRI ? pNetMRI->_get_eth_stats(_OSDeviceName) : nullptr;
    if (!record) {
        // Just the flag drops. The old counters and their sample time stay, but getEthStats()
        // withholds them until a read succeeds.
        _ethStats.valid = false;
        return;
    }
    // The designated initialisers must keep the order in which ethStats_st declares its members.
    // The casts keep the low 32 bits of an error count.
    _ethStats = {
        .bytesTransmitted = record->bytesTransmitted,
        .bytesReceived = record->bytesReceived,
        .packetsTransmitted = record->packetsTransmitted,
        .packetsReceived = record->packetsReceived,
        .alignmentErrors = static_cast<uint32_t>(record->alignmentErrors),
        .fcsErrors = static_cast<uint32_t>(record->fcsErrors),
        .singleCollisionFrames = static_cast<uint32_t>(record->singleCollisionFrames),
        .multipleCollisionFrames = static_cast<uint32_t>(record->multipleCollisionFrames),
        .deferredTransmissions = static_cast<uint32_t>(record->deferredTransmissions),
        .lateCollisions = static_cast<uint32_t>(record->lateCollisions),
        .excessiveCollisions = static_cast<uint32_t>(record->excessiveCollisions),
        .internalMACTransmitErrors = static_cast<uint32_t>(record->internalMACTransmitErrors),
        .internalMACReceiveErrors = static_cast<uint32_t>(record->internalMACReceiveErrors),
        .valid = true,
        .osDeviceName = _OSDeviceName,
        .sampleTime = time(nullptr),
    };
}

bool EthernetPort::refreshPortState() {
    // A separate reader leaves the address lists in _ifData intact in case this read brings none.
    ifconfigData fresh(_OSDeviceName);
    fresh.refresh();
    bool const changed = fresh._state != _portState || fresh._status != _portStatus;
    if (changed) {
        _portState = fresh._state;
        _portStatus = fresh._status;
        net_if const* const settings = pNetMRI ? pNetMRI->_get_eth_settings(_OSDeviceName) : nullptr;
        // Cleared on each change, so that a port that is not OK reports no speed. Type, duplex and
        // auto-sense keep their last values then.
        _speed = _supportedSpeed = 0;
        if (settings && _portStatus == TRV::OPSTATUS_OK) {
            // A link negotiates these anew each time it comes up.
            _speed = _supportedSpeed = bitsPerSecond(*settings);
            _portType = portType(*settings);
            _fullDuplex = settings->duplex == net_if::DUPLEX_FULL;
            _autoSense = settings->autoNegotiation != 0;
        }
    }
    // The host's lists are empty unless they have just been filled.
    if (!fresh._ipv4Aliases.empty()) {
        _ifData._ipv4Aliases = std::move(fresh._ipv4Aliases);
    }
    if (!fresh._ipv6Aliases.empty()) {
        _ifData._ipv6Aliases = std::move(fresh._ipv6Aliases);
    }
    // Worked out from the IPv4 list now held, be it new or kept. A new address or origin alone
    // does not make the result true.
    _addressOrigin = findAddrOrigin(_ifData._ipv4Aliases);
    return changed;
}

EthernetAdapterDataObject::EthernetAdapterDataObject(Logger const& logger)
    : _logger(announced(logger, "EthernetAdapterDataObject")) {}

EthernetAdapterDataObject::~EthernetAdapterDataObject() {
    _logger.info("dxtor()");
}

int EthernetAdapterDataObject::getPhysLocStr(std::string& out) const {
    out = physloc::positionText(_physLoc);
    return 0;
}

int EthernetAdapterDataObject::getNumberOfPorts(uint32_t& out) const {
    out = static_cast<uint32_t>(_ports.size());
    return 0;
}

bool EthernetAdapterDataObject::updatePorts() {
    _logger.info("updatePorts()");
    bool changed = false;
    for (EthernetPort& port : _ports) {
        // The call stands left of the ||, or the ports after the first changed one would be
        // skipped.
        changed = port.refresh() || changed;
    }
    return changed;
}
