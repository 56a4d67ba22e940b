#pragma once

#include "CmpiCpp/CmpiBroker.h"
#include "Logger/Logger.h"

namespace TRV {

/// Returns only when the host's authorisation service accepts the caller of the request. Throws 1 when the
/// caller is unknown, else 2. It calls another provider, so no lock may be held.
void checkCaller(Logger const& logger, CmpiCpp::CmpiContext const& request);

}  // namespace TRV
