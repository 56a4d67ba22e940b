#pragma once

#include "ManagedResourceAdapters/ChannelPacket.h"

/// Identity, firmware and self-test.
struct pkt_8002 : ChannelPacket<2, 100> {
    bool loginThresholdExceeded() const { return number<uint16_t, 12>() >> 6 & 1; }
    uint8_t firmwareMinor() const { return bytes[16]; }
    uint8_t firmwareMajor() const { return bytes[17]; }
    uint32_t firmwareDate() const { return number<uint32_t, 18>(); }
    /// Those that count.
    uint32_t selfTestErrors() const { return number<uint32_t, 22>() & number<uint32_t, 64>(); }
    uint32_t hardwareVersion() const { return number<uint32_t, 30>(); }
    std::string uid() const { return text<34, 30>(); }
    bool isFull() const { return bytes[68] >= 4; }
    uint8_t generation() const { return bytes[71]; }
};

/// The processor's network interface.
struct pkt_8032 : ChannelPacket<50, 276> {
    bool isEnabled() const { return number<uint32_t, 16>() & 1; }
    bool usesHostInterface() const { return number<uint32_t, 16>() >> 5 & 1; }
    uint8_t linkState() const { return bytes[23]; }
    uint8_t const* mac() const { return bytes + 26; }
    std::string address() const { return ipv4<32>(); }
    std::string subnetMask() const { return ipv4<36>(); }
    std::string gateway() const { return ipv4<40>(); }
    std::string hostName() const { return text<48>(); }
};

struct pkt_8067 : ChannelPacket<103, 104> {
    bool processorIsEnabled() const { return number<uint32_t, 20>() & 1; }
};

struct pkt_806E : ChannelPacket<110, 136> {
    bool hasLicense() const { return number<uint32_t, 8>() == 1; }
    uint32_t licenseKinds() const { return number<uint32_t, 24>(); }
    std::string licenseKey() const { return text<36>(); }
};

struct pkt_805D : ChannelPacket<93, 270> {
    uint16_t loginThreshold() const { return number<uint16_t, 22>(); }
};

/// The server information record, which is written back as it was read but for the name.
struct pkt_8004 : ChannelPacket<4, 386> {
    bool succeeded() const { return number<uint32_t, 8>() == 0; }
    void setServerName(std::string const& name) {
        constexpr size_t length = 50;
        std::memset(bytes + 12, 0, length);
        name.copy(reinterpret_cast<char*>(bytes + 12), length - 1);
    }
};

struct pkt_8005 : ChannelPacket<5, 12> {
    bool succeeded() const { return number<uint32_t, 8>() == 0; }
};
