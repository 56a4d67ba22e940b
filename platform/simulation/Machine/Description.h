#pragma once

#include <filesystem>
#include <nlohmann/json_fwd.hpp>

namespace sim {

/// The description that the JSON files of a folder give together: their objects merged, their lists of
/// "changes" joined and ordered by time. Any other value that two of them give is a std::runtime_error, and
/// so is a folder without such a file.
nlohmann::json readDescription(std::filesystem::path const& folder);

}  // namespace sim
