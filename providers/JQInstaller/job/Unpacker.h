#pragma once

#include <string>

namespace TRV {

/// Writes the regular files of a package below the folder, and never outside it. A package is a gzip member
/// that begins in the file's first 16384 bytes and holds a tar archive; what stands before and behind it is
/// ignored. What was written before a failure stays. One call at a time on the host: the work file has a
/// fixed name.
bool _unpackPackage(std::string const& packageFile, std::string const& destDir);

}  // namespace TRV
