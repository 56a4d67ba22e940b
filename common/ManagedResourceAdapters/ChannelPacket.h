#pragma once

#include "ManagedResourceAdapters/Texts.h"

/// The management processor's response to a command. Numbers are little-endian and often unaligned.
template <uint16_t commandCode, size_t size>
struct ChannelPacket {
    static constexpr uint16_t command = commandCode;

    uint8_t bytes[size] = {};

  protected:
    template <typename Number, size_t offset>
    Number number() const {
        static_assert(offset + sizeof(Number) <= size);
        Number value;
        std::memcpy(&value, bytes + offset, sizeof value);
        return value;
    }
    template <size_t offset, size_t length = size - offset>
    std::string text() const {
        static_assert(offset + length <= size);
        return boundedText(bytes + offset, length);
    }
    /// Addresses stand last byte first.
    template <size_t offset>
    std::string ipv4() const {
        static_assert(offset + 4 <= size);
        return ipv4Text(bytes[offset + 3], bytes[offset + 2], bytes[offset + 1], bytes[offset]);
    }
};
