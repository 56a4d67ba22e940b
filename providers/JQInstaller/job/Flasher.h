#pragma once

#include <string>
#include <vector>

#include "JobThreadResult.h"
#include "Logger/Logger.h"

namespace TRV {

/// The flash step: verifies the downloaded package of the URI, unpacks it and runs its flash library on this
/// thread with the options, of which there are eight at most. The package file is gone afterwards; the
/// unpacked files are the caller's to clear.
JobThreadResult _executeFlasher(Logger const& logger, std::string const& uri, std::string const& unpackDir,
                                std::vector<std::string> const& options);

}  // namespace TRV
