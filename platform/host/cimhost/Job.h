#pragma once

#include "ObjectManager/ObjectManager.h"

/// Starts the suite, which drives the job, and shows each change of its state and percentage; at its end its
/// result and what its methods tell. Throws std::runtime_error unless it has completed normally.
void followJob(sim::ObjectManager& manager, CmpiCpp::CmpiObjectPath const& job);
