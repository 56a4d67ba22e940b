#pragma once

#include "CmpiCpp/CmpiBroker.h"

namespace TRV {

/// A context for a thread of the suite's own, made from that of a request, which it outlives. Throws
/// std::system_error when the object manager gives none.
CmpiCpp::CmpiContext prepareThreadContext(CmpiCpp::CmpiContext const& request);

/// Makes the calling thread known to the object manager; false when it refuses.
bool attachThread(CmpiCpp::CmpiContext const& prepared);

}  // namespace TRV
