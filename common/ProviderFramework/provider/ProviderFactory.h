#pragma once

#include "CmpiCpp/CmpiProvider.h"
#include "Logger/Logger.h"

namespace TRV {

/// Makes the next link of a provider chain, or the provider at its end; the caller owns it.
using ProviderFactory = CmpiCpp::CmpiProvider* (*)(CmpiCpp::CmpiBroker const&, Logger&);

}  // namespace TRV
