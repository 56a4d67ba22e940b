#include "ManagedResourceAdapters/EthernetMRA/Probes.h"

#include <dirent.h>

#include <algorithm>
#include <fstream>
#include <memory>
#include <set>
#include <string_view>

#include "Announced.h"
#include "EthernetMRI/EthernetMRI.h"
#include "ManagedResourceInterfaces/PCIMRI/PCIMRI.h"
#include "OwnedFile.h"

// Never destroyed: threads may still poll, or ask for an alert's addresses, while the process ends.
std::vector<ethport_t>& _ethdata = *new std::vector<ethport_t>;
std::vector<ipv4alias_t>& _ipv4Addr = *new std::vector<ipv4alias_t>;
std::vector<ipv6alias_t>& _ipv6Addr = *new std::vector<ipv6alias_t>;
Logger& glog = *new Logger;

EthernetMRI* pNetMRI = nullptr;
net_if* pEth = nullptr;

namespace {

constexpr char leaseFolder[] = "/var/lib/dhcp";

net_if const* linkStatus(std::string const& name) {
    return pNetMRI ? pNetMRI->_get_link_status(name) : nullptr;
}

template <typename Alias>
void takeAll(std::vector<Alias>& from, std::vector<Alias>& to) {
    to.insert(to.end(), from.begin(), from.end());
    from.clear();
}

void readLeases(std::string const& path, std::set<std::string>& leased) {
    constexpr std::string_view key = "fixed-address";
    std::ifstream file(path);
    for (std::string line; std::getline(file, line);) {
        trim(line);
        size_t const at = line.find(key);
        if (at == std::string::npos || line.starts_with('#')) {
            continue;
        }
        std::string address = line.substr(at + key.size());
        trim(address);
        if (address.size() > 1) {
            address.pop_back();  // the ";"
            leased.insert(address);
        }
    }
}

}  // namespace

uint64_t bitsPerSecond(net_if const& record) {
    return record.speed == net_if::NO_SPEED ? 0 : record.speed * uint64_t{1'000'000};
}

EthPortTypeEnum portType(net_if const& record) {
    EthPortTypeEnum const byMedium =
        record.port == net_if::PORT_FIBRE ? ETH_TYPE_1000BASE_SX : ETH_TYPE_UNKNOWN;
    switch (record.speed) {
        case 10:
            return ETH_TYPE_10BASE_T;
        case 100:
            return ETH_TYPE_100BASE_T;
        case 1000:
            return record.port == net_if::PORT_COPPER ? ETH_TYPE_1000BASE_T : byMedium;
        case 10000:
            return ETH_TYPE_10GBASE_T;
        default:
            return byMedium;
    }
}

int ethtoolData::refresh() {
    glog.info("ethToolData refresh");
    net_if const* const status = linkStatus(_ifName);
    bool const isUp = status && status->link == net_if::LINK_UP;
    if (!status || status->link != net_if::LINK_NOT_REPORTED) {
        _linkDetected = isUp ? "yes" : "no";
    }
    if (_linkDetected == ETH_UNAVAILABLE || !pEth) {
        return 1;
    }
    _speed = _supportedSpeed = isUp ? bitsPerSecond(*pEth) : 0;
    _portType = portType(*pEth);
    _fullDuplex = pEth->duplex == net_if::DUPLEX_FULL;
    _autoNegotiation = pEth->autoNegotiation != 0;
    _wolSupported = pEth->wolSupported != 0;
    _wolEnabled = pEth->wolEnabled != 0;
    return 0;
}

ifconfigData::ifconfigData(std::string const& ifName) : _ifLogicalName(ifName) {
    glog.info("ifConfigData _initialize");
}

int ifconfigData::setIfLogicalName(std::string const& name) {
    _ifLogicalName = name;
    glog.info("ifConfigData::Set _ifLogicalName to %s", name.c_str());
    return 0;
}

int ifconfigData::refresh() {
    glog.info("ifConfigData refresh");
    _ipv4Aliases.clear();
    _ipv6Aliases.clear();
    if (net_if const* const status = linkStatus(_ifLogicalName);
        status && status->link != net_if::LINK_NOT_REPORTED) {
        bool const isUp = status->link == net_if::LINK_UP;
        _state = isUp ? ETH_STATE_UP : ETH_STATE_NOT_UP;
        _status = isUp ? TRV::OPSTATUS_OK : TRV::OPSTATUS_ERROR;
    }
    // The host doesn't tell which port an address belongs to.
    takeAll(_ipv6Addr, _ipv6Aliases);
    refreshIPv4Aliases();
    _addressOrigin = findAddrOrigin(_ipv4Aliases);
    return 0;
}

int ifconfigData::refreshIPv4Aliases() {
    takeAll(_ipv4Addr, _ipv4Aliases);
    return 0;
}

int ifconfigData::getAddressOrigin(EthPortAddressOriginEnum& origin) const {
    origin = _addressOrigin;
    return 0;
}

routeData::routeData() {
    glog.info("routeData _initialize");
}

int routeData::setIfLogicalName(std::string const& name) {
    _ifLogicalName = name;
    glog.info("routeData::Set _ifLogicalName to %s", name.c_str());
    return 0;
}

int routeData::refresh() {
    glog.info("routeData refresh");
    return 0;
}

lspciData::lspciData(pcidev_t const& pciInfo, Logger const& logger)
    : _logger(announced(logger, "lspciData")), _pciInfo(pciInfo) {}

lspciData::~lspciData() {
    _logger.info("dxtor()");
}

int lspciData::refresh() {
    PCIDevice device;
    if (pNetMRI &&
        pNetMRI->_pciMRI->getPCIDevice(static_cast<int>(_pciInfo.bus), static_cast<int>(_pciInfo.device),
                                       static_cast<int>(_pciInfo.function), device) == 0) {
        _physicalName = device.vendorName + ' ' + device.productName;
        _vendorName = device.vendorName;
        _logger.info("OUT: getPCIDeviceName() success! physicalName is %s, vendorname is %s",
                     _physicalName.c_str(), _vendorName.c_str());
        _revision = device.revisionString;
        _vendorId = device.vendorID;
        _deviceId = device.deviceID;
        _logger.info("vendorID is 0x%04X, deviceID is 0x%04X", _vendorId, _deviceId);
    }
    return _physicalName == ETH_UNAVAILABLE ? 1 : 0;
}

EthPortAddressOriginEnum findAddrOrigin(std::vector<ipv4alias_t> const& addresses) {
    OwnedFolder const folder(opendir(leaseFolder));
    if (!folder) {
        return ETH_ORIGIN_UNKNOWN;
    }
    std::set<std::string> leased;
    while (dirent const* const entry = readdir(folder.get())) {
        std::string const name = entry->d_name;
        if (name.find(".leases") != std::string::npos || name.find(".info") != std::string::npos) {
            readLeases(leaseFolder + ('/' + name), leased);
        }
    }
    for (std::string const& address : leased) {
        glog.info("IPAliases - %s", address.c_str());
    }
    if (std::ranges::any_of(addresses,
                            [&](ipv4alias_t const& alias) { return leased.contains(alias.ipv4.address); })) {
        return ETH_ORIGIN_DHCP;
    }
    return addresses.empty() ? ETH_ORIGIN_UNKNOWN : ETH_ORIGIN_STATIC;
}

void trim(std::string& text) {
    text.erase(text.find_last_not_of(' ') + 1);
    text.erase(0, text.find_first_not_of(' '));
}
