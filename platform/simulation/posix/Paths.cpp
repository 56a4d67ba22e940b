// Calls that name a file: paths of the simulated host lead into the machine's working copy.

// Both forms of struct stat are needed here, whatever the build takes for the normal one.
#undef _FILE_OFFSET_BITS

#include <fcntl.h>
#include <sys/stat.h>

#include <climits>
#include <cstdlib>
#include <cstring>
#include <filesystem>

#include "posix/Descriptors.h"
#include "posix/Posix.h"

namespace {

using Claim = std::optional<sim::host::Claim>;

/// The path to hand on for one that the suite names.
class Real {
  public:
    explicit Real(char const* path) : _claim(sim::host::claim(path)), _path(path) {}
    operator char const*() const { return _claim ? _claim->real.c_str() : _path; }
    Claim const& claim() const { return _claim; }

  private:
    Claim const _claim;
    char const* const _path;
};

template <typename Open>
int openPath(char const* path, Open const& open) {
    Real const real(path);
    int const descriptor = open(real);
    return real.claim() ? noteOpened(descriptor, *real.claim()) : descriptor;
}

void applyAttributes(std::string const& path, struct stat64* file) {
    sim::host::Attributes const attributes = sim::host::attributes(path);
    file->st_uid = attributes.owner;
    file->st_gid = 0;
    if (attributes.isDevice) {
        file->st_mode = (file->st_mode & ~S_IFMT) | S_IFCHR;
        file->st_size = 0;
    }
}

/// The machine's path of what a link leads to; any other path as it is.
std::string targetOf(sim::host::Claim const& claim) {
    std::error_code failed;
    if (!std::filesystem::is_symlink(claim.real, failed)) {
        return claim.path;
    }
    auto const target = std::filesystem::canonical(claim.real, failed);
    return failed ? claim.path : sim::host::reveal(target);
}

template <typename Stat>
int statPath(char const* path, struct stat64* result, Stat const& stat) {
    Real const real(path);
    int const error = stat(real);
    if (error == 0 && real.claim()) {
        applyAttributes(S_ISLNK(result->st_mode) ? real.claim()->path : targetOf(*real.claim()), result);
    }
    return error;
}

/// Fills the form with a 32-bit off_t; there, inode numbers and sizes that don't fit are cut, not refused.
template <typename Stat>
int narrow(struct stat* result, Stat const& stat) {
    struct stat64 wide;
    if (int const error = stat(&wide); error != 0) {
        return error;
    }
    memset(result, 0, sizeof *result);
    result->st_dev = wide.st_dev;
    result->st_ino = static_cast<decltype(result->st_ino)>(wide.st_ino);
    result->st_mode = wide.st_mode;
    result->st_nlink = wide.st_nlink;
    result->st_uid = wide.st_uid;
    result->st_gid = wide.st_gid;
    result->st_rdev = wide.st_rdev;
    result->st_size = static_cast<decltype(result->st_size)>(wide.st_size);
    result->st_blksize = wide.st_blksize;
    result->st_blocks = static_cast<decltype(result->st_blocks)>(wide.st_blocks);
    result->st_atim = wide.st_atim;
    result->st_mtim = wide.st_mtim;
    result->st_ctim = wide.st_ctim;
    return 0;
}

/// mkstemp and its like write the name they chose into the pattern.
template <typename Make>
auto makeTemporary(char* pattern, Make const& make) {
    Real const real(pattern);
    if (!real.claim()) {
        return make(pattern);
    }
    std::string name = real.claim()->real;
    auto const result = make(name.data());
    size_t const size = strlen(pattern);
    memcpy(pattern, name.data() + name.size() - size, size);
    return result;
}

}  // namespace

// Opening

POSIX_OVER(int, open, char const* path, int flags, mode_t mode) {
    return openPath(path, [&](char const* real) { return next_open(real, flags, mode); });
}

POSIX_OVER(int, open64, char const* path, int flags, mode_t mode) {
    return openPath(path, [&](char const* real) { return next_open64(real, flags, mode); });
}

POSIX_OVER(int, openat, int folder, char const* path, int flags, mode_t mode) {
    return openPath(path, [&](char const* real) { return next_openat(folder, real, flags, mode); });
}

POSIX_OVER(int, openat64, int folder, char const* path, int flags, mode_t mode) {
    return openPath(path, [&](char const* real) { return next_openat64(folder, real, flags, mode); });
}

POSIX_OVER(int, __open_2, char const* path, int flags) {
    return openPath(path, [&](char const* real) { return next___open_2(real, flags); });
}

POSIX_OVER(int, __open64_2, char const* path, int flags) {
    return openPath(path, [&](char const* real) { return next___open64_2(real, flags); });
}

POSIX_OVER(int, creat, char const* path, mode_t mode) {
    return openPath(path, [&](char const* real) { return next_creat(real, mode); });
}

POSIX_OVER(int, creat64, char const* path, mode_t mode) {
    return openPath(path, [&](char const* real) { return next_creat64(real, mode); });
}

POSIX_OVER(int, mkstemp, char* pattern) {
    int const descriptor = makeTemporary(pattern, [](char* real) { return next_mkstemp(real); });
    Claim const claim = sim::host::claim(pattern);
    return claim ? noteOpened(descriptor, *claim) : descriptor;
}

POSIX(int, mkstemp64, char* pattern) {
    return host_mkstemp(pattern);
}

POSIX_OVER(char*, mkdtemp, char* pattern) {
    return makeTemporary(pattern, [](char* real) { return next_mkdtemp(real); }) ? pattern : nullptr;
}

POSIX_OVER(void*, dlopen, char const* path, int flags) {
    return next_dlopen(Real(path), flags);
}

// Status

POSIX_OVER(int, stat64, char const* path, struct stat64* result) {
    return statPath(path, result, [&](char const* real) { return next_stat64(real, result); });
}

POSIX_OVER(int, lstat64, char const* path, struct stat64* result) {
    return statPath(path, result, [&](char const* real) { return next_lstat64(real, result); });
}

POSIX_OVER(int, fstatat64, int folder, char const* path, struct stat64* result, int flags) {
    return statPath(path, result,
                    [&](char const* real) { return next_fstatat64(folder, real, result, flags); });
}

POSIX_OVER(int, fstat64, int descriptor, struct stat64* result) {
    int const error = next_fstat64(descriptor, result);
    if (auto const file = error == 0 ? sim::host::openFile(descriptor) : nullptr) {
        applyAttributes(file->path, result);
    }
    return error;
}

POSIX(int, stat, char const* path, struct stat* result) {
    return narrow(result, [&](struct stat64* wide) { return host_stat64(path, wide); });
}

POSIX(int, lstat, char const* path, struct stat* result) {
    return narrow(result, [&](struct stat64* wide) { return host_lstat64(path, wide); });
}

POSIX(int, fstat, int descriptor, struct stat* result) {
    return narrow(result, [&](struct stat64* wide) { return host_fstat64(descriptor, wide); });
}

POSIX(int, fstatat, int folder, char const* path, struct stat* result, int flags) {
    return narrow(result, [&](struct stat64* wide) { return host_fstatat64(folder, path, wide, flags); });
}

POSIX_OVER(int, access, char const* path, int mode) {
    return next_access(Real(path), mode);
}

// Changes

POSIX_OVER(int, remove, char const* path) {
    return next_remove(Real(path));
}
POSIX_OVER(int, unlink, char const* path) {
    return next_unlink(Real(path));
}
POSIX_OVER(int, unlinkat, int folder, char const* path, int flags) {
    return next_unlinkat(folder, Real(path), flags);
}
POSIX_OVER(int, rmdir, char const* path) {
    return next_rmdir(Real(path));
}
POSIX_OVER(int, rename, char const* from, char const* to) {
    return next_rename(Real(from), Real(to));
}
POSIX_OVER(int, mkdir, char const* path, mode_t mode) {
    return next_mkdir(Real(path), mode);
}
POSIX_OVER(int, chmod, char const* path, mode_t mode) {
    return next_chmod(Real(path), mode);
}
POSIX_OVER(int, fchmodat, int folder, char const* path, mode_t mode, int flags) {
    return next_fchmodat(folder, Real(path), mode, flags);
}
POSIX_OVER(int, truncate, char const* path, long size) {
    return next_truncate(Real(path), size);
}
POSIX_OVER(int, truncate64, char const* path, int64_t size) {
    return next_truncate64(Real(path), size);
}
POSIX_OVER(int, utimensat, int folder, char const* path, timespec const* times, int flags) {
    return next_utimensat(folder, Real(path), times, flags);
}

// Links

POSIX_OVER(int, link, char const* from, char const* to) {
    return next_link(Real(from), Real(to));
}

POSIX_OVER(int, symlink, char const* target, char const* path) {
    Real const real(path);
    return next_symlink(real.claim() ? Real(target) : target, real);
}

POSIX_OVER(ssize_t, readlink, char const* path, char* buffer, size_t size) {
    Real const real(path);
    if (!real.claim()) {
        return next_readlink(path, buffer, size);
    }
    char target[PATH_MAX];
    ssize_t const length = next_readlink(real, target, sizeof target);
    return length < 0 ? -1 : sim::host::reveal({target, static_cast<size_t>(length)}).copy(buffer, size);
}

POSIX_OVER(char*, realpath, char const* path, char* resolved) {
    Real const real(path);
    if (!real.claim()) {
        return next_realpath(path, resolved);
    }
    char* const found = next_realpath(real, nullptr);
    if (!found) {
        return nullptr;
    }
    std::string const shown = sim::host::reveal(found);
    free(found);
    if (!resolved) {
        return strdup(shown.c_str());
    }
    resolved[shown.copy(resolved, PATH_MAX - 1)] = '\0';
    return resolved;
}
