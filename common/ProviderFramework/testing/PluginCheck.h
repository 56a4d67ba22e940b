#pragma once

#include <algorithm>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "CmpiCpp/CmpiStatus.h"
#include "ObjectManager/Classes.h"
#include "ObjectManager/ObjectManager.h"

namespace TRV {

/// Looks through all that a plug-in publishes, as a client does: every instance can be had by its path,
/// carries its keys as properties and shares its path with no other; every association leads from each end to
/// each other one. For the tests of plug-ins:
///
///     EXPECT_THAT(PluginCheck(manager, "TRVFan").problems(), testing::IsEmpty());
class PluginCheck {
  public:
    PluginCheck(sim::ObjectManager& manager, std::string const& provider) : _manager(manager) {
        auto const classes = manager.classes();
        for (sim::ClassEntry const& entry : classes) {
            if (!entry.provider.empty() && entry.instances) {
                _served.insert(entry.name);
            }
        }
        for (sim::ClassEntry const& entry : classes) {
            if (entry.provider == provider && (entry.instances || entry.associations)) {
                checkClass(entry);
            }
        }
    }

    /// One line each.
    std::vector<std::string> const& problems() const { return _problems; }
    /// How many instances were looked at.
    size_t instances() const { return _paths.size(); }

  private:
    using Path = CmpiCpp::CmpiObjectPath;
    using Instance = CmpiCpp::CmpiInstance;

    void report(Path const& path, std::string const& problem) {
        _problems.push_back(path.str() + " " + problem);
    }

    template <typename Request>
    void attempt(Path const& path, std::string const& name, Request const& request) {
        try {
            request();
        } catch (CmpiCpp::CmpiStatus const& status) {
            report(path, name + " fails: " + status.str());
        }
    }

    void checkClass(sim::ClassEntry const& entry) {
        _reached.clear();
        auto const classPath = CmpiCpp::makeCmpiObjectPath(_manager.broker(), entry.nameSpace, entry.name);
        attempt(classPath, "enumInstances", [&] {
            for (Instance const& instance : _manager.enumInstances(entry.nameSpace, entry.name)) {
                // A superclass is answered with the instances of its subclasses.
                if (instance.getClassName() == entry.name) {
                    checkInstance(instance);
                }
            }
        });
    }

    void checkInstance(Instance const& instance) {
        Path const& path = instance.getPath();
        if (!_paths.insert(path.str()).second) {
            report(path, "is the path of two instances");
        }
        attempt(path, "getInstance", [&] {
            if (!(_manager.getInstance(path).getPath() == path)) {
                report(path, "leads to another instance");
            }
        });
        std::vector<Path> ends;
        for (uint32_t i = 0; i < path.getKeyCount(); ++i) {
            auto const [name, value] = path.getKeyAt(i);
            attempt(path, "property " + name.str(), [&, &name = name, &value = value] {
                if (!sameKey(instance.getProperty(name), value)) {
                    report(path, "has another value in its property " + name.str());
                }
            });
            if (value.getType() == CMPI_ref) {
                ends.push_back(value.as<Path>());
            }
        }
        for (Path const& from : ends) {
            for (Path const& to : ends) {
                if (&from != &to && isServed(to)) {
                    checkWay(path, from, to);
                }
            }
        }
    }

    void checkWay(Path const& association, Path const& from, Path const& to) {
        attempt(association, "associators", [&] {
            auto const& found = reachedFrom(from, association.getClassName().str());
            if (std::none_of(found.begin(), found.end(), [&](Instance const& instance) {
                    return sameReference(instance.getPath(), to);
                })) {
                report(association, "doesn't lead from " + from.str() + " to " + to.str());
            }
        });
    }

    /// Asks once for each end: a system with n parts is an end of n associations, and answers with all parts.
    std::vector<Instance> const& reachedFrom(Path const& from, std::string const& associationClass) {
        std::string const key = from.str();
        auto known = _reached.find(key);
        if (known == _reached.end()) {
            known = _reached.emplace(key, _manager.associators(from, {associationClass, {}, {}, {}})).first;
        }
        return known->second;
    }

    /// Ends in plug-ins that the test does without can't be followed.
    bool isServed(Path const& path) const { return _served.contains(path.getClassName().str()); }

    sim::ObjectManager& _manager;
    std::set<std::string, sim::IgnoreCase> _served;
    /// By end, for the class that is being checked.
    std::map<std::string, std::vector<Instance>> _reached;
    std::set<std::string> _paths;
    std::vector<std::string> _problems;
};

}  // namespace TRV
