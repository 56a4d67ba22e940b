#pragma once

#include <string>
#include <vector>

namespace TRV {

/// The names by which the loader connects a shared library with others.
struct LibraryNames {
    std::string soname;  // empty when it has none
    std::vector<std::string> needed;
};

/// Read from the file, since loading it would run its code. None for a file that this process couldn't load.
LibraryNames libraryNamesOf(std::string const& path);

}  // namespace TRV
