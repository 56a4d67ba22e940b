#pragma once

#include <string>

namespace TRV {

/// The text with user name and password hidden in every URI that it holds, for log lines. It may hide more:
/// all from the first "://" to the last "@". Without "://" before that "@", a ":" there is enough to hide all
/// up to it.
std::string maskUriCredentials(std::string const& text);

}  // namespace TRV
