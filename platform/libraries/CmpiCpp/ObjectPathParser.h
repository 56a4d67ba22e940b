#pragma once

#include <string>

#include "CmpiCpp/CmpiObjectPath.h"

namespace CmpiCpp {

/// The path whose text `CmpiObjectPath::str` gives; any other text throws 4, as do references that nest
/// deeper than 8.
CmpiObjectPath parseObjectPath(std::string const& text);

}  // namespace CmpiCpp
