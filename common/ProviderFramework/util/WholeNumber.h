#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <optional>

namespace TRV {

/// A measured value for an integer property: cut toward zero and clamped; nothing when it is no number. A
/// plain cast of NaN, or of a value that doesn't fit, is undefined.
inline std::optional<int32_t> wholeNumber(std::optional<float> value) {
    if (!value || std::isnan(*value)) {
        return std::nullopt;
    }
    // A float can't hold the upper limit exactly.
    return static_cast<int32_t>(std::clamp<double>(*value, INT32_MIN, INT32_MAX));
}

}  // namespace TRV
