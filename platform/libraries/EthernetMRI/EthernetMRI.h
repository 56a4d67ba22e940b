#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "Logger/Logger.h"
#include "Physloc/TRVPhysloc.h"

class PCIMRI;

/// One network interface of the host.
struct net_if {
    /// Other values than these mean "not up" as well.
    enum Link : uint32_t { LINK_NOT_REPORTED = 0, LINK_UP = 1, LINK_DOWN = 2 };
    enum Duplex : uint8_t { DUPLEX_HALF = 0, DUPLEX_FULL = 1 };
    enum Port : uint8_t { PORT_COPPER = 0, PORT_FIBRE = 3, PORT_OTHER = 0xFF };
    static constexpr uint16_t NO_SPEED = 0xFFFF;

    std::string osDeviceName;
    std::string driverName;
    std::string driverVersion;
    std::string firmwareVersion;
    pcidev_t pci = {};

    uint32_t link = LINK_NOT_REPORTED;
    /// Mb/s.
    uint16_t speed = NO_SPEED;
    uint8_t duplex = DUPLEX_HALF;
    uint8_t port = PORT_COPPER;
    uint8_t autoNegotiation = 0;
    uint8_t wolSupported = 0;
    uint8_t wolEnabled = 0;

    uint64_t bytesReceived = 0;
    uint64_t bytesTransmitted = 0;
    uint64_t packetsReceived = 0;
    uint64_t packetsTransmitted = 0;
    uint64_t alignmentErrors = 0;
    uint64_t deferredTransmissions = 0;
    uint64_t excessiveCollisions = 0;
    uint64_t fcsErrors = 0;
    uint64_t internalMACReceiveErrors = 0;
    uint64_t internalMACTransmitErrors = 0;
    uint64_t lateCollisions = 0;
    uint64_t multipleCollisionFrames = 0;
    uint64_t singleCollisionFrames = 0;

    std::string macAddress;
};

/// Reads the host's network interfaces. An object has no lock.
class EthernetMRI {
  public:
    explicit EthernetMRI(Logger const& logger);
    ~EthernetMRI();

    /// Fills `_interfaces`; 0 on success.
    int get_network_data();
    /// Byte 2 is the slot, 0 for an embedded function.
    physloc_t get_dev_loc(pcidev_t const& address) const;
    bool isAdapterPartitioned(pcidev_t address) const;

    // The interface as it is now, until the next of these calls for it; null when it can't be read.
    net_if* _get_link_status(std::string const& name);
    net_if* _get_eth_settings(std::string const& name);
    net_if* _get_eth_stats(std::string const& name);
    /// The names of the interfaces that are there now.
    void _get_interface_list(std::vector<std::string>& names) const;

    /// As `get_network_data` found them; no other call changes them.
    std::vector<net_if> _interfaces;
    std::unique_ptr<PCIMRI> const _pciMRI;

  private:
    net_if* readLive(std::string const& name, char const* read);

    std::map<std::string, net_if> _live;
};
