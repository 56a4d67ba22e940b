#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "CmpiCpp/CmpiArgs.h"
#include "Logger/Logger.h"

namespace TRV {

/// What a caller of InstallFromURI asks for, as a job needs it.
struct InstallRequest {
    std::string uri;  // may hold a password
    std::string packageFile;
    std::string useFile;               // empty without one
    std::vector<std::string> options;  // for the flash library
    int32_t execTime = 0;              // the seconds that the job is expected to take; 0 when unknown
};

/// Checks the method's arguments, makes the working folders and writes the use file for the job of this
/// number. Throws the refusal, which leaves both where they are.
InstallRequest readInstallRequest(Logger const& logger, CmpiCpp::CmpiArgs const& in, uint32_t jobNumber);

}  // namespace TRV
