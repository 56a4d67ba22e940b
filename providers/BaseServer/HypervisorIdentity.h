#pragma once

#include "CmpiCpp/CmpiBroker.h"
#include "Logger/Logger.h"

class ComputerSystemMRADataObject;

namespace TRV {

/// Asks the host for its own software and sets caption and start time of the operating system. False while
/// the host doesn't name it.
bool readHypervisorIdentity(CmpiCpp::CmpiContext const& context, Logger const& logger,
                            ComputerSystemMRADataObject& data);

}  // namespace TRV
