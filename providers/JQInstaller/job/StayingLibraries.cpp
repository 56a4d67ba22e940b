#include "StayingLibraries.h"

#include <dlfcn.h>
#include <link.h>

#include <algorithm>
#include <map>
#include <memory>
#include <optional>
#include <set>

#include "LibraryNames.h"
#include "Verification.h"

namespace TRV {

namespace {

/// The digests of the libraries that have stayed, by the paths that the loader knows them by.
std::map<std::string, std::string>& stayed() {
    static auto& digests = *new std::map<std::string, std::string>;
    return digests;
}

/// The path of the loaded library that the loader would give for the name.
std::optional<std::string> loadedFor(std::string const& name) {
    std::unique_ptr<void, int (*)(void*)> const library(dlopen(name.c_str(), RTLD_LAZY | RTLD_NOLOAD),
                                                        dlclose);
    link_map* entry = nullptr;
    if (!library || dlinfo(library.get(), RTLD_DI_LINKMAP, &entry) != 0) {
        return std::nullopt;
    }
    return entry->l_name;
}

bool isHosts(std::string const& name) {
    auto const loaded = loadedFor(name);
    return loaded && !stayed().contains(*loaded);
}

}  // namespace

StayingLibraries::StayingLibraries(std::string const& flashLibrary,
                                   std::vector<std::string> const& libraries) {
    std::set<std::string> needed;
    for (std::string const& path : libraries) {
        LibraryNames const names = libraryNamesOf(path);
        needed.insert(names.needed.begin(), names.needed.end());
        std::string const fileName = path.substr(path.rfind('/') + 1);
        std::string const& soname = names.soname.empty() ? fileName : names.soname;
        // Where the host has loaded one of that name, every package gets the host's, whatever has stayed.
        if (!isHosts(soname)) {
            _files.push_back({path, digestOf(path), {path, soname, fileName}});
        }
    }

    // It is loaded by its path, which is another for each job; that all have one soname mostly does no harm.
    File flash{flashLibrary, digestOf(flashLibrary), {flashLibrary}};
    if (std::string const soname = libraryNamesOf(flashLibrary).soname; needed.contains(soname)) {
        flash.names.push_back(soname);
    }
    _files.push_back(std::move(flash));

    // One that was kept only for an earlier job's thread goes at its next dlclose.
    for (File const& file : _files) {
        std::ranges::for_each(file.names, loadedFor);
    }

    // A package may have two files for one name, in its two folders.
    std::map<std::string, std::set<std::string>> own;
    for (File const& file : _files) {
        for (std::string const& name : file.names) {
            own[name].insert(file.digest);
        }
    }
    _inTheWay = std::ranges::any_of(own, [](auto const& named) {
        auto const earlier = stayed().find(loadedFor(named.first).value_or(""));
        return earlier != stayed().end() && !named.second.contains(earlier->second);
    });
}

StayingLibraries::~StayingLibraries() {
    if (_inTheWay) {
        return;
    }
    try {
        for (File const& file : _files) {
            if (auto const loaded = loadedFor(file.path)) {
                stayed()[*loaded] = file.digest;
            }
        }
    } catch (std::bad_alloc const&) {
        // From a destructor it would end the object manager.
    }
}

}  // namespace TRV
