#pragma once

#include <string>
#include <utility>

#include "CmpiCpp/CmpiData.h"

/// An argument or property as the command line gives it, "NAME[:TYPE]=VALUE". Without a type it is true or
/// false, a uint32 or else a text; "uint16[]" takes a list with commas. Throws std::invalid_argument.
std::pair<std::string, CmpiCpp::CmpiData> parseValue(std::string const& text);
