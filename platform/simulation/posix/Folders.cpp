// Folder listings of the simulated host show its device nodes as such.

// Both forms of dirent are needed here, whatever the build takes for the normal one.
#undef _FILE_OFFSET_BITS

#include <dirent.h>

#include <algorithm>
#include <cerrno>
#include <cstdlib>
#include <cstring>
#include <vector>

#include "Machine/Host.h"
#include "Machine/Registry.h"
#include "posix/Posix.h"

namespace {

/// The machine's paths of its open folders.
constinit sim::Registry<DIR*, std::string> openFolders;

DIR* note(DIR* folder, std::string const& path) {
    if (folder) {
        openFolders.put(folder, path);
    }
    return folder;
}

/// The form with a 32-bit off_t, made in place: the names of both forms then lie at the same address.
dirent* narrow(dirent64* wide) {
    if constexpr (sizeof(dirent) == sizeof(dirent64)) {
        return reinterpret_cast<dirent*>(wide);
    }
    dirent head{};
    // An inode number of 0 would mark a deleted entry.
    head.d_ino = static_cast<decltype(head.d_ino)>(wide->d_ino | 1);
    head.d_off = static_cast<decltype(head.d_off)>(wide->d_off);
    constexpr size_t shift = offsetof(dirent64, d_name) - offsetof(dirent, d_name);
    head.d_reclen = wide->d_reclen - shift;
    head.d_type = wide->d_type;
    char* const place = reinterpret_cast<char*>(wide) + shift;
    memcpy(place, &head, offsetof(dirent, d_name));
    return reinterpret_cast<dirent*>(place);
}

}  // namespace

POSIX_OVER(DIR*, opendir, char const* path) {
    auto const claim = sim::host::claim(path);
    return claim ? note(next_opendir(claim->real.c_str()), claim->path) : next_opendir(path);
}

POSIX_OVER(DIR*, fdopendir, int descriptor) {
    auto const file = sim::host::openFile(descriptor);
    DIR* const folder = next_fdopendir(descriptor);
    return file ? note(folder, file->path) : folder;
}

POSIX_OVER(int, closedir, DIR* folder) {
    openFolders.take(folder);
    sim::host::closed(dirfd(folder));
    return next_closedir(folder);
}

POSIX_OVER(dirent64*, readdir64, DIR* folder) {
    dirent64* const entry = next_readdir64(folder);
    if (!entry) {
        return nullptr;
    }
    std::string const path = openFolders.find(folder);
    if (!path.empty() && sim::host::attributes(path + '/' + entry->d_name).isDevice) {
        entry->d_type = DT_CHR;
    }
    return entry;
}

POSIX(dirent*, readdir, DIR* folder) {
    dirent64* const entry = host_readdir64(folder);
    return entry ? narrow(entry) : nullptr;
}

namespace {

template <typename Entry>
int scan(char const* path, Entry*** list, int (*filter)(Entry const*),
         int (*compare)(Entry const**, Entry const**), Entry* (*next)(DIR*)) {
    DIR* const folder = host_opendir(path);
    if (!folder) {
        return -1;
    }
    std::vector<Entry*> entries;
    while (Entry* const entry = next(folder)) {
        if (!filter || filter(entry)) {
            // Callers may copy the whole structure.
            auto* const copy =
                static_cast<Entry*>(calloc(1, std::max<size_t>(sizeof(Entry), entry->d_reclen)));
            memcpy(copy, entry, offsetof(Entry, d_name) + strlen(entry->d_name) + 1);
            entries.push_back(copy);
        }
    }
    host_closedir(folder);
    if (compare) {
        std::ranges::sort(entries, [&](Entry const* a, Entry const* b) { return compare(&a, &b) < 0; });
    }
    *list = static_cast<Entry**>(malloc(std::max<size_t>(1, entries.size()) * sizeof(Entry*)));
    std::ranges::copy(entries, *list);
    return static_cast<int>(entries.size());
}

}  // namespace

POSIX(int, scandir, char const* path, dirent*** list, int (*filter)(dirent const*),
      int (*compare)(dirent const**, dirent const**)) {
    return scan(path, list, filter, compare, host_readdir);
}

POSIX(int, scandir64, char const* path, dirent64*** list, int (*filter)(dirent64 const*),
      int (*compare)(dirent64 const**, dirent64 const**)) {
    return scan(path, list, filter, compare, host_readdir64);
}
