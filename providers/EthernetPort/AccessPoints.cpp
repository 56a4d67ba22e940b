/*
 * Presents a network port as three kinds of CIM instance: its MAC address, one of its IP addresses
 * and its default gateway. In each, keys() writes the identifying values, while properties()
 * repeats them and adds what ask() reads from the instance's own copy of the port, with a fallback
 * or an omission where a value is missing. The IP endpoint refreshes that copy before it reports;
 * the other two read it as it stands.
 */
#include "AccessPoints.h"

namespace TRV {

void TRV_EthernetLANEndpoint::keys(KeyWriter& key) {
    key.creationClass().system().text("Name", id());
}

void TRV_EthernetLANEndpoint::properties(PropertyWriter& property) {
    constexpr uint16_t ETHERNET_CSMA_CD = 6;
    auto const product = ask(_ethPort, &EthernetPort::getPortPciProductStr);
    auto const port = ask(_ethPort, &EthernetPort::getPortNumber);
    // A missing name is first made empty, so that missing and empty names both end in the numbered
    // description below.
    auto const interface = unlessEmpty(ask(_ethPort, &EthernetPort::getOsDeviceName).value_or(""));
    // An absent link type compares unequal, so a port that can't tell its type reports
    // ProtocolIFType 0, not 6.
    bool const isEthernet = ask(_ethPort, &EthernetPort::getPortLinkType) == ETH_LINK_ETHERNET;

    systemKeys(property)
        .keys({"Name"})
        .text({"Caption", "ElementName"},
              "LAN Endpoint(" + number() + ") for:" + (product ? " " + *product : "") +
                  (port ? " port " + std::to_string(*port) : "unknown ethernet port"))
        .text("Description", interface.value_or("LAN Endpoint " + number()))
        .text("MACAddress", macAddress().value_or(""))
        .uint16("ProtocolIFType", isEthernet ? ETHERNET_CSMA_CD : 0);
    writeStatus(property, portStatus());
}

TRV_IPProtocolEndpoint::TRV_IPProtocolEndpoint(Logger const& logger, IPProtocol protocol, int number,
                                               size_t addressIndex, EthernetPort const& port)
    : PortPart(logger, "TRV_IPProtocolEndpoint", number, port),
      _protocol(protocol),
      _addressIndex(addressIndex) {
    // Taken at construction so that there is a record to fall back on if a later refresh no longer
    // lists this address.
    takeAddress();
}

// Copies the record at _addressIndex from the list of the endpoint's own family. The bounds check
// leaves the old record alone when the list has become too short: with index 1 and a list cut from
// two entries to one, 1 < 1 is false and the earlier address stays.
void TRV_IPProtocolEndpoint::takeAddress() {
    auto const take = [&](auto const& list, auto& record) {
        if (_addressIndex < list.size()) {
            record = list[_addressIndex];
        }
    };
    if (_protocol == PROTOCOL_IPV4) {
        take(_ethPort.getIPv4Addresses(), _ipv4);
    } else {
        take(_ethPort.getIPv6Addresses(), _ipv6);
    }
}

void TRV_IPProtocolEndpoint::keys(KeyWriter& key) {
    key.creationClass().system().text("Name", id());
}

void TRV_IPProtocolEndpoint::properties(PropertyWriter& property) {
    constexpr uint16_t IPV6_ADDRESS_TYPE = 5;
    _logger.info("dataObjectType == IPEndPoint_Port");
    // The refresh must come before takeAddress(), which would otherwise copy from the old lists.
    _ethPort.refresh();
    takeAddress();
    std::string const& interface = _protocol == PROTOCOL_IPV4 ? _ipv4.name : _ipv6.name;

    systemKeys(property)
        .keys({"Name"})
        .uint16("AddressOrigin", ask(_ethPort, &EthernetPort::getAddressOrigin).value_or(ETH_ORIGIN_UNKNOWN))
        .text("NameFormat",
              "Opaque Key. Unique scoped instance information 'QZT:TRV_IPProtocolEndpoint:' concatenated "
              "with the class instance id number.");
    if (_protocol == PROTOCOL_IPV4) {
        property.text("IPv4Address", _ipv4.ipv4.address).text("SubnetMask", _ipv4.ipv4.subnetMask);
    } else {
        property.text("IPv6Address", _ipv6.ipv6.address)
            .uint16("IPv6AddressType", IPV6_ADDRESS_TYPE)
            .uint16("IPv6SubnetPrefixLength", _ipv6.ipv6.prefixLength)
            .uint8("PrefixLength", _ipv6.ipv6.prefixLength);
    }
    property.uint16("ProtocolIFType", _protocol)
        .text({"ElementName", "Caption"}, "IP Protocol Endpoint(" + number() + ") for: " + interface)
        .text("Description", interface);
    writeStatus(property, portStatus());
}

// Serves as the key and as the Name property, so both must keep coming from here to agree. The
// running number is no help in telling gateways apart, since the constructor passes 0 for each.
std::string TRV_EthernetRemoteServiceAccessPoint::name() const {
    return "RemoteServiceAccessPoint: Gateway for " +
           ask(_ethPort, &EthernetPort::getOsDeviceName).value_or("unknown port");
}

void TRV_EthernetRemoteServiceAccessPoint::keys(KeyWriter& key) {
    key.creationClass().system().text("Name", name());
}

void TRV_EthernetRemoteServiceAccessPoint::properties(PropertyWriter& property) {
    enum InfoFormat : uint16_t { IPV4_ADDRESS = 3, IPV6_ADDRESS = 4 };
    constexpr uint16_t DEFAULT_GATEWAY = 2;

    systemKeys(property).text({"ElementName", "Name"}, name());
    // Without a route, InfoFormat and AccessInfo are left out and only the access context is
    // written. Any family other than "ipv4" is treated as IPv6, so a prefix length of 64 puts
    // "/64" after the gateway, where IPv4 gets its netmask.
    if (auto const route = ask(_ethPort, &EthernetPort::getDefaultGateway)) {
        bool const isIPv4 = route->family == "ipv4";
        property.uint16("InfoFormat", isIPv4 ? IPV4_ADDRESS : IPV6_ADDRESS)
            .text("AccessInfo", route->gateway + (isIPv4 ? " Netmask: " + route->mask
                                                         : "/" + std::to_string(route->prefixLength)));
    }
    property.uint16("AccessContext", DEFAULT_GATEWAY);
}

}  // namespace TRV
