#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

/// Up to 64 KB of the device behind its first `skip` bytes (64 KB at most); nothing when it can't be read.
std::vector<uint8_t> readSmbiosDevice(char const* path, size_t skip);
