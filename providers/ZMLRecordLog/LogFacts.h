#pragma once

#include <cstdint>
#include <ctime>
#include <string>

namespace TRV {

/// What a reading of all records says of the log.
struct LogSummary {
    time_t lastChange = 0;  // the creation of the latest record
    uint64_t records = 0;
    int32_t worstSeverity = 0;
};

/// The server, as every record names it.
struct ServerIdentity {
    std::string productName;
    std::string hostName;
    std::string serialNumber;
    std::string productId;
    uint16_t osType = 0;
};

}  // namespace TRV
