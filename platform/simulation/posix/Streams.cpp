// C streams call the kernel past our read and write, so those on the machine's files get functions that
// don't. Behind each stands a second stream, which holds the descriptor; its own buffer stays empty.

#include <unistd.h>

#include <cerrno>
#include <cstdio>

#include "Machine/Registry.h"
#include "posix/Descriptors.h"
#include "posix/Posix.h"

namespace {

/// The stream behind each one that the process sees.
constinit sim::Registry<FILE*, FILE*> holders;

}  // namespace

POSIX_OVER(int, fileno, FILE* stream) {
    FILE* const holder = holders.find(stream);
    return next_fileno(holder ? holder : stream);
}

POSIX_OVER(int, fclose, FILE* stream) {
    if (!holders.take(stream)) {
        return next_fclose(stream);
    }
    // For these, the C library's own doesn't tell when the last lines can't be written.
    int const flushed = fflush(stream);
    int const error = errno;
    int const closed = next_fclose(stream);
    if (flushed != 0) {
        errno = error;
        return EOF;
    }
    return closed;
}

namespace {

int descriptorOf(void* holder) {
    return next_fileno(static_cast<FILE*>(holder));
}

ssize_t readStream(void* holder, char* buffer, size_t size) {
    return readDescriptor(descriptorOf(holder), buffer, size);
}

ssize_t writeStream(void* holder, char const* buffer, size_t size) {
    ssize_t const written = writeDescriptor(descriptorOf(holder), buffer, size);
    return written < 0 ? 0 : written;
}

int seekStream(void* holder, off64_t* offset, int whence) {
    int64_t const result = seekDescriptor(descriptorOf(holder), *offset, whence);
    if (result < 0) {
        return -1;
    }
    *offset = result;
    return 0;
}

int closeHolder(void* holder) {
    sim::host::closed(descriptorOf(holder));
    return next_fclose(static_cast<FILE*>(holder));
}

FILE* show(FILE* holder) {
    // The descriptor knows what is allowed; freopen may change that.
    FILE* const stream = fopencookie(holder, "r+", {readStream, writeStream, seekStream, closeHolder});
    if (stream) {
        holders.put(stream, holder);
    } else {
        closeHolder(holder);
    }
    return stream;
}

template <typename Open>
FILE* openHolder(sim::host::Claim const& claim, Open const& open) {
    FILE* const holder = open(claim.real.c_str());
    if (holder && !sim::host::opened(next_fileno(holder), claim.path)) {
        next_fclose(holder);
        errno = ENXIO;
        return nullptr;
    }
    return holder;
}

template <typename Open>
FILE* openStream(char const* path, Open const& open) {
    auto const claim = sim::host::claim(path);
    if (!claim) {
        return open(path);
    }
    FILE* const holder = openHolder(*claim, open);
    return holder ? show(holder) : nullptr;
}

}  // namespace

POSIX_OVER(FILE*, fopen, char const* path, char const* mode) {
    return openStream(path, [&](char const* real) { return next_fopen(real, mode); });
}

POSIX_OVER(FILE*, fopen64, char const* path, char const* mode) {
    return openStream(path, [&](char const* real) { return next_fopen64(real, mode); });
}

POSIX_OVER(FILE*, fdopen, int descriptor, char const* mode) {
    FILE* const file = next_fdopen(descriptor, mode);
    return file && sim::host::openFile(descriptor) ? show(file) : file;
}

POSIX_OVER(FILE*, freopen64, char const* path, char const* mode, FILE* stream) {
    auto const claim = sim::host::claim(path);
    FILE* const holder = holders.find(stream);
    if (!holder) {
        return next_freopen64(claim ? claim->real.c_str() : path, mode, stream);
    }
    fflush(stream);
    auto const open = [&](char const* real) { return next_fopen64(real, mode); };
    FILE* const other = claim ? openHolder(*claim, open) : open(path);
    if (!other) {
        int const error = errno;
        host_fclose(stream);
        errno = error;
        return nullptr;
    }
    int const descriptor = next_fileno(holder);
    dup2(next_fileno(other), descriptor);
    sim::host::closed(descriptor);
    if (claim) {
        sim::host::opened(descriptor, claim->path);
    }
    closeHolder(other);
    rewind(stream);
    return stream;
}

POSIX(FILE*, freopen, char const* path, char const* mode, FILE* stream) {
    return host_freopen64(path, mode, stream);
}
