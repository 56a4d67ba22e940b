#include "ObjectManager/Classes.h"

#include <strings.h>

#include <algorithm>
#include <fstream>
#include <mutex>
#include <set>
#include <sstream>
#include <stdexcept>

namespace sim {

namespace {

using CmpiCpp::CmpiName;

struct Service {
    char const* word;
    bool ClassEntry::*flag;
};

constexpr Service services[] = {{"instance", &ClassEntry::instances},
                                {"association", &ClassEntry::associations},
                                {"method", &ClassEntry::methods},
                                {"indication", &ClassEntry::indications}};

struct Line {
    ClassEntry entry;
    std::string where;
};

std::optional<ClassEntry> parse(std::string const& text, std::string const& provider,
                                std::string const& where) {
    std::istringstream words(text.substr(0, text.find('#')));
    ClassEntry entry{.provider = provider};
    if (!(words >> entry.name)) {
        return std::nullopt;
    }
    if (auto const colon = entry.name.find(':'); colon != std::string::npos) {
        entry.nameSpace = entry.name.substr(0, colon);
        entry.name.erase(0, colon + 1);
    }
    if (!(words >> entry.superclass)) {
        throw std::runtime_error(where + ": " + entry.name + " has no superclass (\"-\" stands for none)");
    }
    for (std::string word; words >> word;) {
        auto const* const service =
            std::find_if(std::begin(services), std::end(services), [&](auto& s) { return word == s.word; });
        if (service == std::end(services)) {
            throw std::runtime_error(where + ": a class isn't served with \"" + word.append("\""));
        }
        entry.*service->flag = true;
    }
    return entry;
}

}  // namespace

bool IgnoreCase::operator()(std::string_view a, std::string_view b) const {
    int const order = strncasecmp(a.data(), b.data(), std::min(a.size(), b.size()));
    return order != 0 ? order < 0 : a.size() < b.size();
}

void Classes::add(ClassEntry entry) {
    std::unique_lock const lock(_mutex);
    if (descends(entry.superclass, entry.name)) {
        throw std::runtime_error(entry.name + " would be its own ancestor");
    }
    if (_superclasses.contains(entry.name)) {
        std::erase_if(_subclasses,
                      [&](auto const& pair) { return CmpiName::equal(pair.second, entry.name); });
    }
    _superclasses[entry.name] = entry.superclass;
    if (!entry.superclass.empty()) {
        _subclasses.emplace(entry.superclass, entry.name);
    }
    if (auto const known = positionOf(entry.nameSpace, entry.name)) {
        _entries[*known] = std::move(entry);
    } else {
        _entries.push_back(std::move(entry));
        _positions.emplace(_entries.back().name, _entries.size() - 1);
    }
}

void Classes::read(std::vector<std::filesystem::path> const& lists) {
    std::vector<Line> lines;
    for (auto const& list : lists) {
        std::ifstream file(list);
        if (!file) {
            throw std::runtime_error("can't read " + list.string());
        }
        std::string text;
        for (int number = 1; std::getline(file, text); ++number) {
            auto where = list.filename().string() + ":" + std::to_string(number);
            if (auto entry = parse(text, list.stem(), where)) {
                lines.push_back({std::move(*entry), std::move(where)});
            }
        }
    }

    // A superclass may stand further down or in another list, and what it is served with must be known first.
    std::map<std::string, ClassEntry, IgnoreCase> known;
    for (auto& entry : all()) {
        known.emplace(entry.name, std::move(entry));
    }
    while (!lines.empty()) {
        std::vector<Line> waiting;
        for (auto& [entry, where] : lines) {
            if (entry.superclass != "-") {
                auto const superclass = known.find(entry.superclass);
                if (superclass == known.end()) {
                    waiting.push_back({std::move(entry), std::move(where)});
                    continue;
                }
                for (auto const& service : services) {
                    entry.*service.flag = entry.*service.flag || superclass->second.*service.flag;
                }
            } else {
                entry.superclass.clear();
            }
            if (find(entry.nameSpace, entry.name)) {
                throw std::runtime_error(where + ": " + entry.name + " is listed twice");
            }
            known.emplace(entry.name, entry);
            add(std::move(entry));
        }
        if (waiting.size() == lines.size()) {
            throw std::runtime_error(waiting.front().where + ": " + waiting.front().entry.superclass +
                                     " doesn't lead to a known class");
        }
        lines = std::move(waiting);
    }
}

std::vector<ClassEntry> Classes::all() const {
    std::shared_lock const lock(_mutex);
    return _entries;
}

std::optional<size_t> Classes::positionOf(std::string_view nameSpace, std::string_view name) const {
    for (auto [same, end] = _positions.equal_range(name); same != end; ++same) {
        if (CmpiName::equal(_entries[same->second].nameSpace, nameSpace)) {
            return same->second;
        }
    }
    return std::nullopt;
}

std::optional<ClassEntry> Classes::find(std::string_view nameSpace, std::string_view name) const {
    std::shared_lock const lock(_mutex);
    auto const position = positionOf(nameSpace, name);
    return position ? std::optional(_entries[*position]) : std::nullopt;
}

std::vector<ClassEntry> Classes::family(std::string_view nameSpace, std::string_view name) const {
    std::shared_lock const lock(_mutex);
    std::set<size_t> positions;
    for (std::vector<std::string_view> open = {name}; !open.empty();) {
        std::string_view const next = open.back();
        open.pop_back();
        if (auto const position = positionOf(nameSpace, next)) {
            positions.insert(*position);
        }
        for (auto [subclass, end] = _subclasses.equal_range(next); subclass != end; ++subclass) {
            open.emplace_back(subclass->second);
        }
    }
    std::vector<ClassEntry> found;
    found.reserve(positions.size());
    for (size_t const position : positions) {
        found.push_back(_entries[position]);
    }
    std::stable_partition(found.begin(), found.end(),
                          [&](ClassEntry const& entry) { return CmpiName::equal(entry.name, name); });
    return found;
}

std::vector<ClassEntry> Classes::firstAssociations(std::string_view nameSpace) const {
    std::shared_lock const lock(_mutex);
    std::vector<ClassEntry> found;
    for (auto const& entry : _entries) {
        if (entry.associations && CmpiName::equal(entry.nameSpace, nameSpace) &&
            std::ranges::find(found, entry.provider, &ClassEntry::provider) == found.end()) {
            found.push_back(entry);
        }
    }
    return found;
}

bool Classes::isA(std::string_view name, std::string_view ancestor) const {
    std::shared_lock const lock(_mutex);
    return descends(name, ancestor);
}

bool Classes::descends(std::string_view name, std::string_view ancestor) const {
    while (!CmpiName::equal(name, ancestor)) {
        auto const found = _superclasses.find(name);
        if (found == _superclasses.end() || found->second.empty()) {
            return false;
        }
        name = found->second;
    }
    return true;
}

}  // namespace sim
