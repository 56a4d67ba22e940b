#pragma once

#include "Containers.h"
#include "InputStream.h"
#include "OutputStream.h"

namespace Common {

/// Writes the whole input in the gzip format. After false, what was written is incomplete.
bool compress(SharedPtr<InputStream> const& input, SharedPtr<OutputStream> const& output);

/// Inflates the gzip or the zlib format, to at most 32 MiB. Writes all of it or nothing.
bool decompress(SharedPtr<InputStream> const& input, SharedPtr<OutputStream> const& output);

}  // namespace Common
