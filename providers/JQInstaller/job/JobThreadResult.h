#pragma once

#include <cstddef>
#include <cstdint>
#include <string_view>

namespace TRV {

// A job's ErrorCode. Those from 1 to 7 may also be the flash library's own.
inline constexpr int32_t JOB_SUCCEEDED = 0;
inline constexpr int32_t JOB_CANCELED = 5;
inline constexpr int32_t FLASH_FAILED = 7;
inline constexpr int32_t JOB_COULD_NOT_RUN = 500;

/// How a step of a job has ended. Making one can't fail.
struct JobThreadResult {
    /// A longer text is cut.
    JobThreadResult(int32_t code = JOB_SUCCEEDED, std::string_view wholeText = "OK") noexcept : code(code) {
        wholeText.copy(text, sizeof text - 1);
    }

    char text[128] = {};
    int32_t code;
};

}  // namespace TRV
