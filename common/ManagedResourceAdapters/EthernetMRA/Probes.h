#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "Logger/Logger.h"
#include "ManagedResourceAdapters/EthernetMRA/HostNetworkLists.h"
#include "Physloc/TRVPhysloc.h"
#include "ProviderFramework/util/OperationalStatus.h"

class EthernetMRI;
struct net_if;

/// The resource interface of the one `EthernetMRA`; null while there is none.
extern EthernetMRI* pNetMRI;
/// The interface under discovery.
extern net_if* pEth;
/// The logger of the library's user.
extern Logger& glog;

/// What a text holds that was never learnt.
inline constexpr char ETH_UNAVAILABLE[] = "Unavailable";

/// The PortType values of CIM_EthernetPort.
enum EthPortTypeEnum : int32_t {
    ETH_TYPE_UNKNOWN = 0,
    ETH_TYPE_10BASE_T = 50,
    ETH_TYPE_100BASE_T = 52,
    ETH_TYPE_1000BASE_T = 53,
    ETH_TYPE_10GBASE_T = 55,
    ETH_TYPE_1000BASE_SX = 102,
};

enum EthPortStateEnum : int32_t {
    ETH_STATE_NOT_REPORTED = 0,
    ETH_STATE_UP = 2,
    ETH_STATE_NOT_UP = 3,
    ETH_STATE_DOWN = 6,
};

/// The AddressOrigin values of CIM_IPProtocolEndpoint.
enum EthPortAddressOriginEnum : int32_t {
    ETH_ORIGIN_UNKNOWN = 0,
    ETH_ORIGIN_STATIC = 3,
    ETH_ORIGIN_DHCP = 4
};

struct route_t {
    uint16_t prefixLength = 0;
    std::string gateway = {};
    std::string mask = {};
    /// "G" among them marks a gateway.
    std::string flags = {};
    /// "ipv4" or "ipv6".
    std::string family = {};
};

/// The link settings of the interface under discovery.
class ethtoolData {
  public:
    explicit ethtoolData(std::string const& ifName) : _ifName(ifName) {}
    /// 1 when the interface reports nothing of its link.
    int refresh();

    uint64_t _supportedSpeed = 0;
    uint64_t _speed = 0;
    /// "yes" or "no".
    std::string _linkDetected = ETH_UNAVAILABLE;
    EthPortTypeEnum _portType = ETH_TYPE_UNKNOWN;
    bool _fullDuplex = false;
    bool _autoNegotiation = false;
    bool _wolSupported = false;
    bool _wolEnabled = false;
    std::string _ifName;
};

/// An interface's link state, and the addresses that were waiting in the host's lists.
class ifconfigData {
  public:
    explicit ifconfigData(std::string const& ifName = ETH_UNAVAILABLE);

    int setIfLogicalName(std::string const& name);
    int refresh();
    int refreshIPv4Aliases();
    int getAddressOrigin(EthPortAddressOriginEnum& origin) const;

    std::vector<ipv4alias_t> _ipv4Aliases;
    std::vector<ipv6alias_t> _ipv6Aliases;
    EthPortStateEnum _state = ETH_STATE_NOT_REPORTED;
    TRV::operationalStatus _status = TRV::OPSTATUS_UNKNOWN;
    EthPortAddressOriginEnum _addressOrigin = ETH_ORIGIN_UNKNOWN;
    std::string _ifLogicalName;
};

/// An interface's routes. The host tells none.
class routeData {
  public:
    routeData();

    int setIfLogicalName(std::string const& name);
    int refresh();

    std::vector<route_t> _routes;
    std::string _ifLogicalName = ETH_UNAVAILABLE;
};

/// The names and ids of a PCI function.
class lspciData {
  public:
    lspciData(pcidev_t const& pciInfo, Logger const& logger);
    virtual ~lspciData();
    /// 1 when the host has no such function.
    int refresh();

    /// Vendor and product.
    std::string _physicalName = ETH_UNAVAILABLE;
    std::string _vendorName = ETH_UNAVAILABLE;
    std::string _revision = ETH_UNAVAILABLE;
    int32_t _vendorId = 0;
    int32_t _deviceId = 0;

  private:
    Logger _logger;
    pcidev_t _pciInfo;
};

/// DHCP when one of the addresses stands in a lease file.
EthPortAddressOriginEnum findAddrOrigin(std::vector<ipv4alias_t> const& addresses);
/// Takes spaces, but no tabs, from both ends.
void trim(std::string& text);
/// 0 when the interface reports no speed.
uint64_t bitsPerSecond(net_if const& record);
EthPortTypeEnum portType(net_if const& record);
