#pragma once

#include <filesystem>
#include <map>
#include <nlohmann/json_fwd.hpp>
#include <string>

namespace sim {

/// The description that the JSON files of a folder give together: their objects merged, their lists of
/// "changes" joined and ordered by time. Any other value that two of them give is a std::runtime_error, and
/// so is a folder without such a file.
nlohmann::json readDescription(std::filesystem::path const& folder);

/// Those files, each by itself.
std::map<std::filesystem::path, nlohmann::json> readDescriptionFiles(std::filesystem::path const& folder);

/// Whether a description's device can have a "driver" of this name.
bool isDriver(std::string const& name);

}  // namespace sim
