#pragma once

#include <atomic>
#include <cstdint>

namespace brivo {

/// Connections to the BMC that the process has opened and closed, for tests.
extern std::atomic<uint32_t> opened;
extern std::atomic<uint32_t> closed;

}  // namespace brivo
