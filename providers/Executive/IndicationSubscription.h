#pragma once

#include "CmpiCpp/CmpiBroker.h"
#include "Logger/Logger.h"

namespace TRV {

/// Subscribes a handler to all indications of the suite. What the object manager refuses, because it is there
/// already for instance, is only logged.
void autoIndicationSubscribe(Logger const& logger, CmpiCpp::CmpiContext const& context);

}  // namespace TRV
