#pragma once

#include <string>
#include <vector>

namespace TRV {

/// Some libraries outlast dlclose: one static in an inline function is enough. The loader then gives them to
/// whoever asks for their path, their soname or a name that they were once needed by, and looks at no file.
///
/// This watches one package's files, from before the first is loaded until all have been closed; they must be
/// in place all that time. What has stayed is known for the life of the process. One package at a time.
class StayingLibraries {
  public:
    /// `libraries` are all paths from which the package's other libraries may be loaded.
    StayingLibraries(std::string const& flashLibrary, std::vector<std::string> const& libraries);
    StayingLibraries(StayingLibraries const&) = delete;
    StayingLibraries& operator=(StayingLibraries const&) = delete;
    ~StayingLibraries();

    /// Whether the package would get an earlier one's library, with other bytes, in place of its own.
    bool areInTheWay() const { return _inTheWay; }

  private:
    struct File {
        std::string path;
        std::string digest;
        /// By which the loader may be asked for it.
        std::vector<std::string> names;
    };

    std::vector<File> _files;
    bool _inTheWay = false;
};

}  // namespace TRV
