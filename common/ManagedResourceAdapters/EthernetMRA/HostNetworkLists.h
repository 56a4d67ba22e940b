#pragma once

#include <cstdint>
#include <string>
#include <vector>

struct ethport_t {
    std::string osDeviceName;
    uint64_t mtu = 0;
};

struct ipv4addr_t {
    std::string address;
    std::string subnetMask;
    std::string spare = {};
};

/// An address under the name of the host's IP interface that holds it.
struct ipv4alias_t {
    std::string name;
    ipv4addr_t ipv4;
};

struct ipv6addr_t {
    std::string address;
    uint16_t prefixLength = 0;
    std::string spare = {};
};

struct ipv6alias_t {
    std::string name;
    ipv6addr_t ipv6;
};

// What only the host's own CIM classes know. The library's user fills the lists before a discovery; the next
// port that refreshes takes all addresses and leaves their two lists empty. No lock guards them.
extern std::vector<ethport_t>& _ethdata;
extern std::vector<ipv4alias_t>& _ipv4Addr;
extern std::vector<ipv6alias_t>& _ipv6Addr;
