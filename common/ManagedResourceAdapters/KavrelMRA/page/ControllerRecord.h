#pragma once

#include "ManagedResourceAdapters/KavrelMRA/page/KavrelControllerPrivateData.h"

namespace kavrel {

/// Sets all of the record but its instance ID, its address and its controller status.
void fillControllerRecord(KavrelControllerData&, KavrelControllerPrivateData::Basics const&,
                          KavrelControllerPCIInfo const&);

}  // namespace kavrel
