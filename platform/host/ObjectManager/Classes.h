#pragma once

#include <filesystem>
#include <map>
#include <optional>
#include <shared_mutex>
#include <string>
#include <string_view>
#include <vector>

#include "ObjectManager/ObjectManager.h"

namespace sim {

struct IgnoreCase {
    using is_transparent = void;
    bool operator()(std::string_view a, std::string_view b) const;
};

/// The classes that the object manager knows, in the order in which they came. What a class descends from
/// holds for every namespace.
class Classes {
  public:
    void add(ClassEntry entry);
    /// Reads lists of the form that host.classes explains. Throws std::runtime_error with file and line when
    /// one can't be understood.
    void read(std::vector<std::filesystem::path> const& lists);

    std::vector<ClassEntry> all() const;
    /// The class of that very name.
    std::optional<ClassEntry> find(std::string_view nameSpace, std::string_view name) const;
    /// The class and its subclasses, as far as they are in the namespace; a class asked for by its name comes
    /// first.
    std::vector<ClassEntry> family(std::string_view nameSpace, std::string_view name) const;
    /// Of each provider its first association class in the namespace.
    std::vector<ClassEntry> firstAssociations(std::string_view nameSpace) const;
    bool isA(std::string_view name, std::string_view ancestor) const;

  private:
    /// In `_entries`.
    std::optional<size_t> positionOf(std::string_view nameSpace, std::string_view name) const;
    bool descends(std::string_view name, std::string_view ancestor) const;

    mutable std::shared_mutex _mutex;
    std::vector<ClassEntry> _entries;
    std::map<std::string, std::string, IgnoreCase> _superclasses;
    std::multimap<std::string, std::string, IgnoreCase> _subclasses;  // the same the other way round
    std::multimap<std::string, size_t, IgnoreCase> _positions;        // in `_entries`, one for each namespace
};

}  // namespace sim
