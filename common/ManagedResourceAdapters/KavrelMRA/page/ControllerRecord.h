#pragma once

#include "ManagedResourceAdapters/KavrelMRA/page/KavrelControllerPrivateData.h"

namespace kavrel {

/// Sets all of the record but its instance ID, its address and its controller status. False, and nothing is
/// set, when the page lacks one of the controller's own replies.
bool fillControllerRecord(KavrelControllerData&, KavrelControllerPrivateData const&);

}  // namespace kavrel
