#pragma once

#include <sys/types.h>

#include <cstdint>

#include "Machine/Host.h"

/// Notes a descriptor just opened on a path of the machine; on failure it is closed and -1 returned.
int noteOpened(int descriptor, sim::host::Claim const& claim);

/// Read, write and seek as the process does them, for streams.
ssize_t readDescriptor(int descriptor, void* buffer, size_t size);
ssize_t writeDescriptor(int descriptor, void const* buffer, size_t size);
int64_t seekDescriptor(int descriptor, int64_t offset, int whence);
