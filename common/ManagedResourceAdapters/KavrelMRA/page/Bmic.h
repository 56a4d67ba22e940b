#pragma once

#include <cstdint>
#include <vector>

#include "ManagedResourceAdapters/KavrelMRA/records/KavrelPhysicalPath.h"
#include "ManagedResourceAdapters/Texts.h"
#include "ManagedResourceInterfaces/OrvBmic/orvbmic.h"

/// What the raw records share in sending commands and reading replies.
namespace kavrel {

/// What came of a command.
struct Outcome {
    /// The driver took it.
    bool sent;
    uint32_t commandStatus;

    bool completed() const { return sent && commandStatus == 0; }
    /// Enough for a reply that may be shorter than its buffer.
    bool completedOrShort() const {
        constexpr uint32_t dataUnderrun = 2;
        return completed() || (sent && commandStatus == dataUnderrun);
    }
};

/// In place of a command whose reply was taken from the previous page.
inline constexpr Outcome reused{true, 0};

/// What came of asking for the logical drive or enclosure with some number. A controller may also refuse a
/// number that it doesn't use, so `Unanswered` alone doesn't tell that something is there.
enum class Presence { Present, Vacant, Unanswered };

/// A controller behind an open device node.
struct Link {
    char const* deviceNode;
    int fd;
    uint8_t const* lun;

    template <typename Command, typename... Arguments>
    Outcome send(Command command, Arguments... arguments) const {
        kavrel_error_info_t error{};
        int const result = command(fd, lun, arguments..., &error);
        return {result == 0, error.command_status};
    }
};

inline uint16_t valueOf(bmic_le16_t const& field) {
    return bmic16_to_cpu(&field);
}
inline uint32_t valueOf(bmic_le32_t const& field) {
    return bmic32_to_cpu(&field);
}
inline uint64_t valueOf(bmic_le64_t const& field) {
    return bmic64_to_cpu(&field);
}

/// A count of blocks, which stands in another field when it is too large for its own.
inline uint64_t valueOf(bmic_le32_t const& field, uint64_t wide) {
    return valueOf(field) == BMIC_SEE_64_BIT_FIELD ? wide : valueOf(field);
}
inline uint64_t valueOf(bmic_le32_t const& field, bmic_le32_t const& low, bmic_le32_t const& high) {
    return valueOf(field, uint64_t{valueOf(high)} << 32 | valueOf(low));
}

constexpr bool hasAll(uint32_t flags, uint32_t bits) {
    return (flags & bits) == bits;
}

/// By their numbers.
using Drives = std::vector<uint32_t>;

/// In ascending order.
inline Drives drivesOf(bmic_drive_bitmap_t const& bitmap) {
    Drives drives;
    for (int drive = bmic_next_disk(&bitmap, -1); drive >= 0; drive = bmic_next_disk(&bitmap, drive)) {
        drives.push_back(static_cast<uint32_t>(drive));
    }
    return drives;
}

/// The set that one of the bitmap functions finds in a reply.
template <typename Reply>
bmic_drive_bitmap_t bitmapOf(void (*getBitmap)(Reply const*, bmic_drive_bitmap_t*), Reply const& reply) {
    bmic_drive_bitmap_t bitmap{};
    getBitmap(&reply, &bitmap);
    return bitmap;
}

/// The low bits of an erase status word.
enum EraseState : uint16_t { EraseQueued = 1, EraseRunning = 2, EraseDone = 3, EraseStateBits = 7 };

/// Drives and enclosures tell their paths alike.
template <typename Reply>
KavrelPhysicalPaths pathsOf(Reply const& reply) {
    using enum KavrelPhysicalPathStatusEnum;
    KavrelPhysicalPaths paths;
    for (size_t i = 0; i < std::size(reply.path_boxes); i++) {
        bool const failed = hasAll(reply.failed_paths, 1U << i);
        if (failed || hasAll(reply.present_paths, 1U << i)) {
            paths.emplace_back(boundedText(reply.path_ports[i]), reply.path_boxes[i],
                               failed                   ? Error
                               : i == reply.active_path ? Active
                                                        : Passive);
        }
    }
    if (paths.empty()) {
        paths.emplace_back(boundedText(reply.port), reply.box, NotConfigured);
    }
    return paths;
}

}  // namespace kavrel
