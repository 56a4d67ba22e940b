#pragma once

#include "ObjectManager/ObjectManager.h"

/// Starts the suite and tells what it publishes, its alerts and the server's health, until a signal comes or,
/// unless they are 0, for that many true seconds. `verbose` shows every object, and every alert whole.
void watch(sim::ObjectManager& manager, int seconds, bool verbose);
