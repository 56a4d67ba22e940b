// Calls on open descriptors: a device of the machine answers them, and writes to its files fail on a full
// disk.

#include "posix/Descriptors.h"

#include <sys/uio.h>
#include <unistd.h>

#include <cerrno>
#include <cstdlib>

#include "posix/Posix.h"

using sim::host::OpenFile;

namespace {

/// A device's result as the C library gives it.
template <typename Result>
Result answer(Result result) {
    if (result < 0) {
        errno = static_cast<int>(-result);
        return -1;
    }
    return result;
}

using File = std::shared_ptr<OpenFile>;

/// Whether the device itself is read, not a file in its place.
bool isStream(File const& file) {
    return file && file->device && file->device->isStream();
}

bool refuseWrite(File const& file) {
    if (isStream(file)) {
        errno = EINVAL;
        return true;
    }
    if (file && !file->device && sim::host::isDiskFull()) {
        errno = ENOSPC;
        return true;
    }
    return false;
}

}  // namespace

POSIX_OVER(int, close, int descriptor) {
    sim::host::closed(descriptor);
    return next_close(descriptor);
}

int noteOpened(int descriptor, sim::host::Claim const& claim) {
    if (descriptor >= 0 && !sim::host::opened(descriptor, claim.path)) {
        next_close(descriptor);
        errno = ENXIO;
        return -1;
    }
    return descriptor;
}

POSIX_OVER(int, ioctl, int descriptor, unsigned long request, void* argument) {
    File const file = sim::host::openFile(descriptor);
    return file && file->device ? answer(file->device->ioctl(request, argument))
                                : next_ioctl(descriptor, request, argument);
}

POSIX_OVER(ssize_t, read, int descriptor, void* buffer, size_t size) {
    File const file = sim::host::openFile(descriptor);
    if (!isStream(file)) {
        return next_read(descriptor, buffer, size);
    }
    ssize_t const result = file->device->read(buffer, size, file->offset);
    if (result > 0) {
        file->offset += result;
    }
    return answer(result);
}

POSIX_OVER(ssize_t, write, int descriptor, void const* buffer, size_t size) {
    return refuseWrite(sim::host::openFile(descriptor)) ? -1 : next_write(descriptor, buffer, size);
}

POSIX_OVER(ssize_t, writev, int descriptor, iovec const* parts, int count) {
    return refuseWrite(sim::host::openFile(descriptor)) ? -1 : next_writev(descriptor, parts, count);
}

POSIX_OVER(ssize_t, pread64, int descriptor, void* buffer, size_t size, int64_t offset) {
    File const file = sim::host::openFile(descriptor);
    return isStream(file) ? answer(file->device->read(buffer, size, offset))
                          : next_pread64(descriptor, buffer, size, offset);
}

POSIX_OVER(ssize_t, pwrite64, int descriptor, void const* buffer, size_t size, int64_t offset) {
    return refuseWrite(sim::host::openFile(descriptor)) ? -1
                                                        : next_pwrite64(descriptor, buffer, size, offset);
}

POSIX_OVER(int64_t, lseek64, int descriptor, int64_t offset, int whence) {
    File const file = sim::host::openFile(descriptor);
    if (!isStream(file)) {
        return next_lseek64(descriptor, offset, whence);
    }
    int64_t const target = whence == SEEK_CUR ? file->offset + offset : offset;
    if (whence == SEEK_END || target < 0) {
        errno = EINVAL;
        return -1;
    }
    return file->offset = target;
}

POSIX_OVER(ssize_t, sendfile, int out, int in, long* offset, size_t size) {
    return refuseWrite(sim::host::openFile(out)) ? -1 : next_sendfile(out, in, offset, size);
}

POSIX_OVER(ssize_t, sendfile64, int out, int in, int64_t* offset, size_t size) {
    return refuseWrite(sim::host::openFile(out)) ? -1 : next_sendfile64(out, in, offset, size);
}

// The same functions under the names that builds with a 32-bit off_t, or with checks, call. "long" is the
// width of off_t there.

POSIX(ssize_t, pread, int descriptor, void* buffer, size_t size, long offset) {
    return host_pread64(descriptor, buffer, size, offset);
}

POSIX(ssize_t, pwrite, int descriptor, void const* buffer, size_t size, long offset) {
    return host_pwrite64(descriptor, buffer, size, offset);
}

POSIX(long, lseek, int descriptor, long offset, int whence) {
    int64_t const result = host_lseek64(descriptor, offset, whence);
    if (result != static_cast<long>(result)) {
        errno = EOVERFLOW;
        return -1;
    }
    return static_cast<long>(result);
}

POSIX(ssize_t, __read_chk, int descriptor, void* buffer, size_t size, size_t room) {
    if (size > room) {
        abort();
    }
    return host_read(descriptor, buffer, size);
}

ssize_t readDescriptor(int descriptor, void* buffer, size_t size) {
    return host_read(descriptor, buffer, size);
}
ssize_t writeDescriptor(int descriptor, void const* buffer, size_t size) {
    return host_write(descriptor, buffer, size);
}
int64_t seekDescriptor(int descriptor, int64_t offset, int whence) {
    return host_lseek64(descriptor, offset, whence);
}
