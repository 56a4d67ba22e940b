#pragma once

#include <sys/types.h>

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <utility>
#include <vector>

// The installer's files. It runs as root, and "/tmp" is everybody's.

namespace TRV {

inline constexpr char WORK_FOLDER[] = "/tmp/tdy/TRVJQInstaller";
inline constexpr char LIBRARY_FOLDER[] = "/var/tdy/lib/";
/// Where a package's flash library writes its detailed status.
inline constexpr char COMPONENT_LOG[] = "/var/tdy/Component.log";

/// The files that are named after a job's number.
struct JobFiles {
    explicit JobFiles(uint32_t jobNumber);

    std::string use;
    std::string unpackDir;
    std::string status;
    std::string discovery;
};

/// Where the package of a URI is stored; nothing for a URI without a slash. The name holds no password and is
/// none of the JobFiles. For "", "." and ".." it is a folder's, which can neither be written nor unlinked.
std::optional<std::string> packageFileOf(std::string const& uri);

/// Makes the folders that are missing. 0, or the errno of the first failure: EPERM for a folder in "/tmp" in
/// which somebody else could swap a package.
int makeWorkingFolders();

/// The names in a folder, without "." and ".."; nothing when it can't be opened.
std::optional<std::vector<std::string>> entriesOf(std::string const& folder);

/// An open file without a buffer, so that every write tells at once whether it failed.
class OpenFile {
  public:
    static OpenFile forReading(char const* path);
    /// Created or truncated.
    static OpenFile forWriting(char const* path);
    /// For a name in a folder that others can write: whatever has it is unlinked, never written through. Only
    /// root can open the new file, which can be read back.
    static OpenFile afresh(char const* path);

    OpenFile(OpenFile const&) = delete;
    OpenFile& operator=(OpenFile const&) = delete;
    ~OpenFile() { close(); }

    bool isOpen() const { return _descriptor >= 0; }
    int descriptor() const { return _descriptor; }

    /// Fewer bytes than asked for only at the end; nothing for an error.
    std::optional<size_t> read(void* buffer, size_t size);
    bool write(void const* data, size_t size);
    bool seek(int64_t offset, int whence);
    /// False is a write error.
    bool close();

  private:
    explicit OpenFile(int descriptor) : _descriptor(descriptor) {}

    int _descriptor;
};

/// Unlinks a file at the end of a scope.
class Unlinker {
  public:
    explicit Unlinker(std::string path) : _path(std::move(path)) {}
    Unlinker(Unlinker const&) = delete;
    Unlinker& operator=(Unlinker const&) = delete;
    ~Unlinker();

  private:
    std::string const _path;
};

}  // namespace TRV
