#pragma once

#include <array>
#include <cstdint>
#include <cstring>
#include <string>

/// Where a controller is reached: its device node and its LUN address.
class KavrelControllerAddress {
  public:
    static constexpr size_t lunSize = 8;
    static constexpr size_t longestDeviceNode = 1023;

    void set_lunaddress(void const* bytes) { std::memcpy(_lun.data(), bytes, lunSize); }
    void set_device_node(char const* text) { _deviceNode.assign(text, strnlen(text, longestDeviceNode)); }
    uint8_t const* get_lunaddress() const { return _lun.data(); }
    char const* get_device_node() const { return _deviceNode.c_str(); }

    /// The LUN bytes as characters, with colons between them.
    std::string toString() const {
        std::string text;
        for (uint8_t const byte : _lun) {
            text += {static_cast<char>(byte), ':'};
        }
        text.pop_back();
        return text;
    }

    bool operator==(KavrelControllerAddress const&) const = default;

  private:
    std::array<uint8_t, lunSize> _lun{};
    std::string _deviceNode;
};
