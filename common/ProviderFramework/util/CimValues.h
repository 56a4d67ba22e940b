#pragma once

#include <cstdint>

namespace TRV {

// The values of ExtentStatus.
inline constexpr uint16_t EXTENT_NOT_APPLICABLE = 2;
inline constexpr uint16_t EXTENT_REBUILD = 11;

// The values of RemovalConditions.
inline constexpr uint16_t REMOVAL_NOT_APPLICABLE = 2;
inline constexpr uint16_t REMOVABLE_WHEN_OFF = 3;
inline constexpr uint16_t REMOVABLE_WHEN_ON_OR_OFF = 4;

inline constexpr char NOT_AVAILABLE[] = "N/A";

}  // namespace TRV
