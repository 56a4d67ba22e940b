#pragma once

#include <vector>

#include "ObjectManager/ObjectManager.h"

// The suite as a whole, as the object manager sees it.

/// The classes that plug-ins serve.
std::vector<sim::ClassEntry> pluginClasses(sim::ObjectManager const& manager);

/// Those to enumerate in order to meet every instance of the plug-ins once, without starting the suite.
std::vector<sim::ClassEntry> topClasses(sim::ObjectManager const& manager);

/// The instances of a class as far as the plug-ins can tell; the object manager logs what fails.
std::vector<CmpiCpp::CmpiInstance> published(sim::ObjectManager& manager, sim::ClassEntry const& entry);

/// Starts the suite as the host does: by a request to what polls the others.
void boot(sim::ObjectManager& manager);
