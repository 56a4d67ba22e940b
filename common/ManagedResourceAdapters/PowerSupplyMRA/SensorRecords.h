#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>

#include "Brivo/brivo.h"

// IPMI's codes.
inline constexpr uint8_t ENTITY_POWER_SUPPLY = 0x0A;
inline constexpr uint8_t ENTITY_POWER_UNIT = 0x13;
inline constexpr uint8_t SENSOR_POWER_SUPPLY = 8;
inline constexpr uint8_t SENSOR_POWER_UNIT = 9;
inline constexpr uint8_t READING_THRESHOLD = 0x01;
inline constexpr uint8_t READING_REDUNDANCY = 0x0B;
inline constexpr uint8_t READING_SENSOR_SPECIFIC = 0x6F;

/// Where the management processor finds a supply's two status registers.
struct StatusRegisters {
    uint8_t bus;
    uint8_t device;
    uint8_t first;
    uint8_t second;
};

/// The maker's extension of a sensor record that has one.
class OemExtension {
  public:
    explicit OemExtension(BMC_SDR const& sensor) : _bytes(sensor.extension) {}

    /// Whether a supply belongs to a group, or a redundancy sensor describes one.
    bool hasGroup() const { return bits<0x18, 0, 0>() != 0; }
    int32_t groupId() const { return bits<0x18, 10, 6>(); }

    // Of a redundancy sensor.
    int32_t neededForRedundancy() const { return bits<0x18, 5, 1>(); }
    int32_t neededToRun() const { return bits<0x18, 15, 11>(); }

    // Of a supply's sensor.
    int32_t supplyNumber() const { return bits<0x2F, 7, 2>(); }
    bool isHotPluggable() const { return bits<0x2A, 0, 0>() != 0; }
    std::optional<StatusRegisters> statusRegisters() const {
        bool const isSupported = bits<0x2D, 4, 0>() != 0;
        bool const isAvailable = bits<0x2A, 1, 1>() != 0;
        if (!isSupported || !isAvailable) {
            return std::nullopt;
        }
        return StatusRegisters{bits<0x0F, 7, 6>(), bits<0x10, 7, 0>(), bits<0x2B, 7, 0>(),
                               bits<0x2C, 7, 0>()};
    }

  private:
    /// Bits above 7 are those of the next byte.
    template <size_t offset, unsigned high, unsigned low>
    uint8_t bits() const {
        constexpr size_t SIZE = 0x30;
        static_assert(offset + high / 8 < SIZE && high - low < 8);
        unsigned value = _bytes[offset];
        if constexpr (high > 7) {
            value |= _bytes[offset + 1] << 8;
        }
        return static_cast<uint8_t>(value >> low & ((2U << (high - low)) - 1));
    }

    uint8_t const* const _bytes;
};
