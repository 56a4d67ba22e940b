#include "Files.h"

#include <dirent.h>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <memory>
#include <string_view>

#include "OwnedFile.h"

namespace TRV {

namespace {

constexpr mode_t FOLDER_MODE = 0770;
constexpr mode_t PRIVATE_MODE = 0600;

// A job's number follows them.
constexpr char USE_FILE_NAME[] = "QZTDiscoveryUse_";
constexpr char UNPACK_DIR_NAME[] = "UnpackDir_";

struct WorkingFolder {
    char const* path;  // without a closing slash, behind which lstat would follow a link
    bool anyoneMayMakeIt;
};

constexpr WorkingFolder WORKING_FOLDERS[] = {
    {"/var/tdy", false}, {"/tmp/tdy", true}, {"/var/tdy/lib", false}, {"/var/tdy/TRVJQInstaller", false},
    {WORK_FOLDER, true},
};

bool isRootsFolder(char const* path) {
    struct stat status {};
    return lstat(path, &status) == 0 && S_ISDIR(status.st_mode) && status.st_uid == 0 &&
           (status.st_mode & S_IWOTH) == 0;
}

std::string inWorkFolder(std::string const& name) {
    return WORK_FOLDER + ('/' + name);
}

/// What follows the URI's last slash. It is logged and given to the flash library.
std::string nameWithoutCredentials(std::string const& uri, size_t slash) {
    size_t const at = uri.rfind('@');
    size_t const slashes = uri.find("//");
    if (at == std::string::npos || at < slash || slashes == std::string::npos) {
        return uri.substr(slash + 1);
    }
    // Without a path the name is the host's, and user name and password stand before it.
    if (slash == slashes + 1) {
        return uri.substr(at + 1);
    }
    // What looks like a path may be the rest of a password with an unescaped slash.
    bool const mayHoldPassword = uri.find(':', slashes) < at;
    return uri.substr(mayHoldPassword ? at : slash + 1);
}

}  // namespace

JobFiles::JobFiles(uint32_t jobNumber)
    : use(inWorkFolder(USE_FILE_NAME + std::to_string(jobNumber))),
      unpackDir(inWorkFolder(UNPACK_DIR_NAME + std::to_string(jobNumber))),
      status("/var/tdy/TRVJQInstaller/QZTStatus_" + std::to_string(jobNumber)),
      discovery("/var/tdy/TRVJQInstaller/QZTDiscovery_" + std::to_string(jobNumber)) {}

std::optional<std::string> packageFileOf(std::string const& uri) {
    size_t const slash = uri.rfind('/');
    if (slash == std::string::npos) {
        return std::nullopt;
    }
    std::string name = nameWithoutCredentials(uri, slash);
    // Under such a name it would take the place of a job's own file, or go when that job does.
    if (name.starts_with(USE_FILE_NAME) || name.starts_with(UNPACK_DIR_NAME)) {
        name.insert(0, "Package_");
    }
    return inWorkFolder(name);
}

int makeWorkingFolders() {
    for (WorkingFolder const& folder : WORKING_FOLDERS) {
        if (mkdir(folder.path, FOLDER_MODE) != 0 && errno != EEXIST) {
            return errno;
        }
        if (folder.anyoneMayMakeIt && !isRootsFolder(folder.path)) {
            return EPERM;
        }
    }
    return 0;
}

std::optional<std::vector<std::string>> entriesOf(std::string const& folder) {
    OwnedFolder const directory(opendir(folder.c_str()));
    if (!directory) {
        return std::nullopt;
    }
    std::vector<std::string> names;
    while (dirent const* const entry = readdir(directory.get())) {
        if (std::string_view const name = entry->d_name; name != "." && name != "..") {
            names.emplace_back(name);
        }
    }
    return names;
}

OpenFile OpenFile::forReading(char const* path) {
    // Opening a FIFO would wait for a writer.
    return OpenFile(open(path, O_RDONLY | O_NONBLOCK | O_CLOEXEC));
}

OpenFile OpenFile::forWriting(char const* path) {
    return OpenFile(open(path, O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, PRIVATE_MODE));
}

OpenFile OpenFile::afresh(char const* path) {
    unlink(path);
    return OpenFile(open(path, O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC, PRIVATE_MODE));
}

std::optional<size_t> OpenFile::read(void* buffer, size_t size) {
    size_t done = 0;
    while (done < size) {
        ssize_t const count =
            TEMP_FAILURE_RETRY(::read(_descriptor, static_cast<char*>(buffer) + done, size - done));
        if (count < 0) {
            return std::nullopt;
        }
        if (count == 0) {
            break;
        }
        done += static_cast<size_t>(count);
    }
    return done;
}

bool OpenFile::write(void const* data, size_t size) {
    for (std::string_view left(static_cast<char const*>(data), size); !left.empty();) {
        ssize_t const count = TEMP_FAILURE_RETRY(::write(_descriptor, left.data(), left.size()));
        if (count <= 0) {
            return false;
        }
        left.remove_prefix(static_cast<size_t>(count));
    }
    return true;
}

bool OpenFile::seek(int64_t offset, int whence) {
    return lseek(_descriptor, offset, whence) >= 0;
}

bool OpenFile::close() {
    return isOpen() && ::close(std::exchange(_descriptor, -1)) == 0;
}

Unlinker::~Unlinker() {
    unlink(_path.c_str());
}

}  // namespace TRV
