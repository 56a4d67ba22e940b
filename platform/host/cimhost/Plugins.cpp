/*
 * Picks from the object manager's class list what the plug-ins serve, and narrows it to the
 * classes whose enumeration covers the rest. A failed enumeration turns into an empty list here,
 * so callers can loop over many classes without handling errors.
 */
#include "Plugins.h"

#include <algorithm>

std::vector<sim::ClassEntry> pluginClasses(sim::ObjectManager const& manager) {
    auto classes = manager.classes();
    std::erase_if(classes, [](auto const& entry) { return entry.provider == "host"; });
    return classes;
}

std::vector<sim::ClassEntry> topClasses(sim::ObjectManager const& manager) {
    auto const classes = pluginClasses(manager);
    std::vector<sim::ClassEntry> top;
    for (auto const& entry : classes) {
        // A superclass counts only if it is in the same namespace and served by a plug-in too; one
        // that the host provides doesn't stand in for its subclass.
        bool const comesWithSuperclass = std::any_of(classes.begin(), classes.end(), [&](auto const& other) {
            return other.name == entry.superclass && other.nameSpace == entry.nameSpace;
        });
        // The prefix covers the class that boot() enumerates, so going through this list doesn't
        // touch it.
        bool const startsTheSuite = entry.name.starts_with("TRV_AutoStartPrimora");
        if (entry.instances && !comesWithSuperclass && !startsTheSuite) {
            top.push_back(entry);
        }
    }
    return top;
}

std::vector<CmpiCpp::CmpiInstance> published(sim::ObjectManager& manager, sim::ClassEntry const& entry) {
    try {
        return manager.enumInstances(entry.nameSpace, entry.name);
    } catch (CmpiCpp::CmpiStatus const&) {
        return {};
    }
}

void boot(sim::ObjectManager& manager) {
    published(manager, {.name = "TRV_AutoStartPrimoraInterop"});
}
