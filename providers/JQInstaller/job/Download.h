#pragma once

#include <functional>
#include <string>

#include "JobThreadResult.h"
#include "Logger/Logger.h"

namespace TRV {

/// Fetches a package into the file that `packageFileOf` names. `shouldStop` is asked at least once a second,
/// also while nothing arrives, and must not throw. After a failure or a stop there is no file.
JobThreadResult _doDownload(Logger const& logger, std::string const& uri,
                            std::function<bool()> const& shouldStop);

}  // namespace TRV
