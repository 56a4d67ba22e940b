#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace TRV {

/// The parts of a text between any of the separators; there are no empty ones.
std::vector<std::string> split(std::string_view text, std::string_view separators);

}  // namespace TRV
