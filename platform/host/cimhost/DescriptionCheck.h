#pragma once

#include <filesystem>

/// Looks for the slips in a machine's description that the simulation would pass over, or stumble on long
/// after the start. What can't work is a std::runtime_error, what is doubtful a warning in the log; both name
/// the file and the key. A value is doubtful when its key has another type in the sample machine.
void checkDescription(std::filesystem::path const& folder, std::filesystem::path const& sample);
