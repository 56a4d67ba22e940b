/*
 * Holds what is known about network adapters and their ports as plain values that can be copied.
 * Discovery fills them through the setters; later refreshes overwrite the parts of a port that
 * vary. Fields start at a marker for "not learnt", such as ETH_UNAVAILABLE or 0, and the getters
 * built on assignLearnt() turn that marker into a return value of 1. An adapter contains its ports
 * by value, so copying an adapter copies them too.
 */
#pragma once

#include <cstdint>
#include <ctime>
#include <string>
#include <vector>

#include "ManagedResourceAdapters/EthernetMRA/Probes.h"

// Discovery sets ETH_LINK_ETHERNET on each port it creates; a port built by hand stays unknown
// until it is set.
enum EthPortLinkEnum : int32_t { ETH_LINK_UNKNOWN = 0, ETH_LINK_ETHERNET = 2 };

// Discovery adds just ETH_CAPABILITY_WAKE_ON_LAN, to the supported list, the enabled list or both.
enum EthPortCapabilityEnum : int32_t {
    ETH_CAPABILITY_UNKNOWN = 0,
    ETH_CAPABILITY_OTHER = 1,
    ETH_CAPABILITY_ALERT_ON_LAN = 2,
    ETH_CAPABILITY_WAKE_ON_LAN = 3,
};

// One sample of a port's counters. refreshEthStats() fills it with designated initialisers, which
// C++ accepts only in declaration order, so members cannot be reordered here alone.
struct ethStats_st {
    uint64_t bytesTransmitted = 0;
    uint64_t bytesReceived = 0;
    uint64_t packetsTransmitted = 0;
    uint64_t packetsReceived = 0;
    uint32_t alignmentErrors = 0;
    uint32_t fcsErrors = 0;
    uint32_t singleCollisionFrames = 0;
    uint32_t multipleCollisionFrames = 0;
    uint32_t deferredTransmissions = 0;
    uint32_t lateCollisions = 0;
    uint32_t excessiveCollisions = 0;
    uint32_t internalMACTransmitErrors = 0;
    uint32_t internalMACReceiveErrors = 0;
    // False before the first successful read and again after a failed one; the counters may then
    // be old.
    bool valid = false;
    // The name under which the counters were looked up.
    std::string osDeviceName;
    /// Of the last read that succeeded.
    time_t sampleTime = 0;
};

/// What the accessors of both data objects are made of. A getter returns 0 with the value, or 1 and leaves
/// its argument untouched; a setter returns 0.
namespace ethernet {

// Getters pass their field as the source, setters as the target. Value is deduced from both
// references, so an accessor's argument must have exactly the field's type.
template <typename Value>
int assign(Value& to, Value const& from, bool isKnown = true) {
    if (!isKnown) {
        return 1;
    }
    to = from;
    return 0;
}
// Being no template, this overload is preferred for strings over the numeric one below, which
// could not compare them with 0.
inline int assignLearnt(std::string& to, std::string const& from) {
    return assign(to, from, from != ETH_UNAVAILABLE);
}
// Zero means not learnt: a speed of 0 gives 1 and leaves the argument alone, while 1000000000 is
// copied and gives 0. Use it just for fields where 0 is no real value.
template <typename Number>
int assignLearnt(Number& to, Number const& from) {
    return assign(to, from, from != 0);
}

}  // namespace ethernet

/// One port. Each copy refreshes on its own, through the resource interface of the present `EthernetMRA`.
class EthernetPort {
  public:
    EthernetPort() = default;
    explicit EthernetPort(Logger const& logger);
    // Copying is declared and moving is not, so a vector that grows copies its ports, and each old
    // one logs its destruction.
    EthernetPort(EthernetPort const&) = default;
    EthernetPort& operator=(EthernetPort const&) = default;
    virtual ~EthernetPort();

    /// On its adapter, from 1.
    int getPortNumber(uint16_t& out) const { return ethernet::assign(out, _portNumber); }
    /// 0 unless the adapter is partitioned.
    int getVirtualPortNumber(uint16_t& out) const { return ethernet::assign(out, _virtualPortNumber); }
    // The getters from here to the PCI address make no test: a port that was never filled returns
    // 0 with a default such as ETH_TYPE_UNKNOWN.
    int getPortLinkType(EthPortLinkEnum& out) const { return ethernet::assign(out, _portLinkType); }
    int getPortType(EthPortTypeEnum& out) const { return ethernet::assign(out, _portType); }
    int getPortState(EthPortStateEnum& out) const { return ethernet::assign(out, _portState); }
    int getPortStatus(TRV::operationalStatus& out) const { return ethernet::assign(out, _portStatus); }
    int getAddressOrigin(EthPortAddressOriginEnum& out) const {
        return ethernet::assign(out, _addressOrigin);
    }
    int getFullDuplex(bool& out) const { return ethernet::assign(out, _fullDuplex); }
    int getAutoSense(bool& out) const { return ethernet::assign(out, _autoSense); }
    int getPortPciInfo(pcidev_t& out) const { return ethernet::assign(out, _pciInfo); }
    /// Speeds are bits per second.
    int getPortSupportedSpeed(uint64_t& out) const { return ethernet::assignLearnt(out, _supportedSpeed); }
    // Gives 1 after a refresh has seen the link leave the OK status, because that clears both
    // speeds.
    int getPortSpeed(uint64_t& out) const { return ethernet::assignLearnt(out, _speed); }
    int getPortMaxFrameSize(uint64_t& out) const { return ethernet::assignLearnt(out, _maxFrameSize); }
    int getIRQNumber(uint32_t& out) const { return ethernet::assignLearnt(out, _irqNumber); }
    int getPermanentAddress(std::string& out) const { return ethernet::assignLearnt(out, _permanentAddress); }
    int getPortPciProductStr(std::string& out) const { return ethernet::assignLearnt(out, _pciProductStr); }
    int getOsDeviceName(std::string& out) const;
    // Gives 1 after a failed read, even if an earlier sample is still stored.
    int getEthStats(ethStats_st& out) const { return ethernet::assign(out, _ethStats, _ethStats.valid); }
    int getDefaultGateway(route_t& out) const;
    // Both address getters return copies of the lists, which a later refresh does not alter.
    std::vector<ipv4alias_t> getIPv4Addresses() const { return _ifData._ipv4Aliases; }
    std::vector<ipv6alias_t> getIPv6Addresses() const { return _ifData._ipv6Aliases; }
    std::vector<EthPortCapabilityEnum> getCapabilities() const { return _capabilities; }
    std::vector<EthPortCapabilityEnum> getEnabledCapabilities() const { return _enabledCapabilities; }

    // These setters change this object, not the host. A later refreshPortState() may replace the
    // state, status, speeds, type, duplex, auto-sense and address origin.
    int setPortNumber(uint16_t value) { return ethernet::assign(_portNumber, value); }
    int setVirtualPortNumber(uint16_t value) { return ethernet::assign(_virtualPortNumber, value); }
    int setPortLinkType(EthPortLinkEnum value) { return ethernet::assign(_portLinkType, value); }
    int setPortType(EthPortTypeEnum value) { return ethernet::assign(_portType, value); }
    int setPortState(EthPortStateEnum value) { return ethernet::assign(_portState, value); }
    int setPortStatus(TRV::operationalStatus value) { return ethernet::assign(_portStatus, value); }
    int setAddressOrigin(EthPortAddressOriginEnum value) { return ethernet::assign(_addressOrigin, value); }
    int setPortSupportedSpeed(uint64_t value) { return ethernet::assign(_supportedSpeed, value); }
    int setPortSpeed(uint64_t value) { return ethernet::assign(_speed, value); }
    int setPortMaxFrameSize(uint64_t value) { return ethernet::assign(_maxFrameSize, value); }
    int setIRQNumber(uint32_t value) { return ethernet::assign(_irqNumber, value); }
    int setFullDuplex(bool value) { return ethernet::assign(_fullDuplex, value); }
    int setAutoSense(bool value) { return ethernet::assign(_autoSense, value); }
    int setPermanentAddress(std::string const& value) { return ethernet::assign(_permanentAddress, value); }
    int setPortPciProductStr(std::string const& value) { return ethernet::assign(_pciProductStr, value); }
    int setPortPciInfo(pcidev_t const& value) { return ethernet::assign(_pciInfo, value); }
    /// Also takes the addresses that wait in the host's lists.
    int setOsDeviceName(std::string const& name);
    // The two lists are independent: enabling a capability does not add it to the supported ones.
    int addCapabilities(EthPortCapabilityEnum capability);
    int addEnabledCapabilities(EthPortCapabilityEnum capability);
    // An address already listed is not added again, and the result is 0 either way.
    int addNetworkAddress(std::string const& address);
    int dropNetworkAddress(std::string const& address);
    // Appended after the routes already held, so an earlier gateway route still wins in
    // getDefaultGateway().
    int addRoute(route_t const& route);
    void updateVirtualPortNumber(pcidev_t const& address);

    /// Both of the following. Whether the port's state or status has changed.
    bool refresh();
    // Returns nothing: whether the read succeeded shows in what getEthStats() returns next.
    void refreshEthStats();
    // Rereads speed, type, duplex and auto-sense just when state or status differs from the stored
    // one; a new speed on an unchanged link goes unnoticed.
    bool refreshPortState();

    // Discovery puts the hardware address here; the IP addresses are in _ifData. Code that writes
    // to the list directly bypasses the duplicate check of addNetworkAddress().
    std::vector<std::string> _networkAddresses;

  private:
    ethStats_st _ethStats;
    Logger _logger;
    std::vector<EthPortCapabilityEnum> _capabilities;
    std::vector<EthPortCapabilityEnum> _enabledCapabilities;
    std::string _permanentAddress = ETH_UNAVAILABLE;
    EthPortLinkEnum _portLinkType = ETH_LINK_UNKNOWN;
    EthPortTypeEnum _portType = ETH_TYPE_UNKNOWN;
    // Together with _portStatus the baseline for the next refresh: setting either by hand can make
    // that refresh report a change.
    EthPortStateEnum _portState = ETH_STATE_NOT_REPORTED;
    EthPortAddressOriginEnum _addressOrigin = ETH_ORIGIN_UNKNOWN;
    TRV::operationalStatus _portStatus = TRV::OPSTATUS_UNKNOWN;
    uint16_t _portNumber = 0;
    uint64_t _supportedSpeed = 0;
    uint64_t _speed = 0;
    // The key for the lookups of counters, settings and state. _ifData and _routeData hold the
    // name as well, so change it through setOsDeviceName().
    std::string _OSDeviceName = ETH_UNAVAILABLE;
    uint64_t _maxFrameSize = 0;
    pcidev_t _pciInfo = {};
    std::string _pciProductStr = ETH_UNAVAILABLE;
    uint32_t _irqNumber = 0;
    // Serves as the store of the address lists. A refresh reads into another object and moves in
    // just the lists that are not empty.
    ifconfigData _ifData;
    // Read from the host in setOsDeviceName(), not in refresh(); addRoute() appends to the same
    // list.
    routeData _routeData;
    bool _fullDuplex = false;
    bool _autoSense = false;
    uint16_t _virtualPortNumber = 0;
};

/// A card, or an embedded controller, with its ports.
class EthernetAdapterDataObject {
  public:
    // Makes the empty object that a caller hands to getFirstData() or getNextData() to be
    // overwritten.
    EthernetAdapterDataObject() = default;
    explicit EthernetAdapterDataObject(Logger const& logger);
    EthernetAdapterDataObject(EthernetAdapterDataObject const&) = default;
    EthernetAdapterDataObject& operator=(EthernetAdapterDataObject const&) = default;
    virtual ~EthernetAdapterDataObject();

    int getModel(std::string& out) const { return ethernet::assignLearnt(out, _model); }
    int getManufacturer(std::string& out) const { return ethernet::assignLearnt(out, _manufacturer); }
    /// The PCI revision, as two hexadecimal digits.
    int getHardwareVersion(std::string& out) const { return ethernet::assignLearnt(out, _hardwareVersion); }
    int getFirmwareVersion(std::string& out) const { return ethernet::assignLearnt(out, _firmwareVersion); }
    int getDriverName(std::string& out) const { return ethernet::assignLearnt(out, _driverName); }
    int getDriverVersion(std::string& out) const { return ethernet::assignLearnt(out, _driverVersion); }
    // Unlike the texts above, the identifiers are not tested: an adapter whose PCI data could not
    // be read gives 0 as its vendor, with success.
    int getVendorId(uint32_t& out) const { return ethernet::assign(out, _vendorId); }
    int getDeviceId(uint32_t& out) const { return ethernet::assign(out, _deviceId); }
    int getControllerNumber(uint32_t& out) const { return ethernet::assign(out, _controllerNumber); }
    int getAdapterStatus(TRV::operationalStatus& out) const { return ethernet::assign(out, _adapterStatus); }
    int getPhysLoc(physloc_t& out) const { return ethernet::assign(out, _physLoc); }
    int getPhysLocStr(std::string& out) const;
    // Counted from _ports at each call, so there is no separate number to keep in step.
    int getNumberOfPorts(uint32_t& out) const;

    int setModel(std::string const& value) { return ethernet::assign(_model, value); }
    int setManufacturer(std::string const& value) { return ethernet::assign(_manufacturer, value); }
    int setHardwareVersion(std::string const& value) { return ethernet::assign(_hardwareVersion, value); }
    int setFirmwareVersion(std::string const& value) { return ethernet::assign(_firmwareVersion, value); }
    int setDriverName(std::string const& value) { return ethernet::assign(_driverName, value); }
    int setDriverVersion(std::string const& value) { return ethernet::assign(_driverVersion, value); }
    int setVendorId(uint32_t value) { return ethernet::assign(_vendorId, value); }
    int setDeviceId(uint32_t value) { return ethernet::assign(_deviceId, value); }
    int setControllerNumber(uint32_t value) { return ethernet::assign(_controllerNumber, value); }
    int setAdapterStatus(TRV::operationalStatus value) { return ethernet::assign(_adapterStatus, value); }
    int setPhysLoc(physloc_t const& value) { return ethernet::assign(_physLoc, value); }

    /// Refreshes every port. Whether any has changed.
    bool updatePorts();

    // In order of discovery. A port's number was its position plus 1 when it was added, so
    // reordering or erasing entries breaks that match.
    std::vector<EthernetPort> _ports;

  private:
    // Stands until setControllerNumber(); discovery numbers its adapters from 1.
    uint32_t _controllerNumber = 255;
    uint32_t _vendorId = 0;
    uint32_t _deviceId = 0;
    Logger _logger;
    std::string _model = ETH_UNAVAILABLE;
    std::string _manufacturer = ETH_UNAVAILABLE;
    std::string _hardwareVersion = ETH_UNAVAILABLE;
    std::string _firmwareVersion = ETH_UNAVAILABLE;
    std::string _driverName = ETH_UNAVAILABLE;
    std::string _driverVersion = ETH_UNAVAILABLE;
    TRV::operationalStatus _adapterStatus = TRV::OPSTATUS_UNKNOWN;
    // Discovery compares the slot in here to decide whether a new port belongs to this adapter.
    physloc_t _physLoc = BMC_physloc_NULL;
};
