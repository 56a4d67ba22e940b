#pragma once

#include "CmpiCpp/CmpiBroker.h"
#include "Logger/Logger.h"

namespace TRV {

// They fill the Ethernet library's lists anew from the host's own classes. A failure is logged, and what was
// read before it stays.

/// The IP addresses.
void _doUpcalls_for_ipData(CmpiCpp::CmpiContext const& context, Logger const& logger);
/// The frame sizes of the interfaces.
void _doUpcalls_for_pciData(CmpiCpp::CmpiContext const& context, Logger const& logger);

}  // namespace TRV
