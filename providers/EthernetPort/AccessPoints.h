#pragma once

#include "EthernetPart.h"

namespace TRV {

/// A port's MAC address. It shows the port as it was at the build, its status too.
class TRV_EthernetLANEndpoint : public PortPart {
  public:
    TRV_EthernetLANEndpoint(Logger const& logger, int number, EthernetPort const& port)
        : PortPart(logger, "TRV_EthernetLANEndpoint", number, port) {}

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
};

/// The ProtocolIFType of an IP endpoint, the host's or ours.
enum IPProtocol : uint16_t { PROTOCOL_IPV4 = 4096, PROTOCOL_IPV6 = 4097 };

/// One IP address, known by its place in the port's list of its family.
class TRV_IPProtocolEndpoint : public PortPart {
  public:
    TRV_IPProtocolEndpoint(Logger const& logger, IPProtocol protocol, int number, size_t addressIndex,
                           EthernetPort const& port);

  private:
    void takeAddress();
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;

    IPProtocol const _protocol;
    size_t const _addressIndex;
    /// The last record at its place: the list grows shorter when the host loses an address.
    ipv4alias_t _ipv4;
    ipv6alias_t _ipv6;
};

/// A port's default gateway.
class TRV_EthernetRemoteServiceAccessPoint : public PortPart {
  public:
    /// It goes by its port's name, not by a number.
    TRV_EthernetRemoteServiceAccessPoint(Logger const& logger, EthernetPort const& port)
        : PortPart(logger, "TRV_EthernetRemoteServiceAccessPoint", 0, port) {}

  private:
    std::string name() const;
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
};

}  // namespace TRV
