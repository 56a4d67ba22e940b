/*
 * Reads one stretch of a device into memory, looping over short reads until the buffer is full or
 * the device ends.
 */
#include "ManagedResourceInterfaces/SmBios/SmBiosDevice.h"

#include <fcntl.h>
#include <unistd.h>

namespace {

/// The number of bytes, fewer than asked for only at the end; 0 on an error.
size_t readFully(int device, uint8_t* buffer, size_t size) {
    size_t count = 0;
    while (count < size) {
        ssize_t const result = read(device, buffer + count, size - count);
        if (result < 0) {
            return 0;
        }
        if (result == 0) {
            break;
        }
        count += static_cast<size_t>(result);
    }
    return count;
}

}  // namespace

std::vector<uint8_t> readSmbiosDevice(char const* path, size_t skip) {
    int const device = open(path, O_RDONLY | O_CLOEXEC);
    if (device < 0) {
        return {};
    }
    std::vector<uint8_t> buffer(0x10000);
    size_t count = 0;
    // The skipped bytes go into the same buffer and are then overwritten, so skip must not exceed
    // its size. A device that ends sooner gives an empty result.
    if (readFully(device, buffer.data(), skip) == skip) {
        count = readFully(device, buffer.data(), buffer.size());
    }
    close(device);
    return {buffer.data(), buffer.data() + count};
}
