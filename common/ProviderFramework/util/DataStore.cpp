/*
 * Keeps small settings in text files, one file for each store name. Every operation takes the lock
 * of its file and reads the whole file anew; a change edits the records in memory, writes them all
 * to a temporary file and renames that over the old one. Readers thus see either the old content
 * or the new, and a failed write leaves the old. Numbers, times and flags go through storeString()
 * and fetchString() as text. Opening a store creates its file when needed and clears temporary
 * files whose writers are gone.
 */
#include "ProviderFramework/util/DataStore.h"

#include <dirent.h>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <charconv>
#include <csignal>
#include <cstdio>
#include <cstring>
#include <map>
#include <mutex>
#include <optional>
#include <string_view>
#include <utility>
#include <vector>

#include "Logger/Logger.h"
#include "OwnedFile.h"
#include "ProviderFramework/util/Names.h"
#include "ProviderFramework/util/Split.h"

namespace {

// Separates words when reading and is banned inside them when storing, so a stored value can't
// fall apart into several.
constexpr char WHITE_SPACE[] = " \t\n\v\f\r";
// Read and write for the owner only, plus the sticky bit.
constexpr mode_t NEW_FILE_MODE = 01600;
/// A file that is being written has the store's file name, this, and "PROCESS.NUMBER".
constexpr char TEMPORARY[] = ".new.";

/// Never destroyed: stores may still be in use at process exit.
Logger const& logger() {
    static Logger const& logger = *new Logger("DataStore");
    return logger;
}

/// The lock that all stores of one file share. Never destroyed either.
std::mutex& mutexOf(std::string const& filename) {
    static auto& mutexes = *new std::map<std::string, std::mutex>;
    static constinit std::mutex mutex;
    std::lock_guard const lock(mutex);
    // The inner lock guards only this lookup. The reference stays valid after it, since a map
    // doesn't move its entries and none is removed.
    return mutexes[filename];
}

bool isWord(std::string const& text) {
    return !text.empty() && text.size() <= 1023 && text.find_first_of(WHITE_SPACE) == std::string::npos;
}

/// The number at the start of the text; the default when there is none or it doesn't fit.
template <typename Number>
Number toNumber(std::string const& text, Number otherwise) {
    // from_chars() leaves the variable alone on failure, so the default survives. "12ab" gives 12;
    // "ab", an empty text or a number too large gives the default.
    std::from_chars(text.data(), text.data() + text.size(), otherwise);
    return otherwise;
}

// Owns a file descriptor and closes it at the end of its scope. Failures are told by return
// values, with the reason left in errno.
class File {
  public:
    File(std::string const& path, int flags) : _fd(open(path.c_str(), flags | O_CLOEXEC, 0600)) {}
    ~File() { close(); }
    File(File const&) = delete;
    File& operator=(File const&) = delete;

    bool isOpen() const { return _fd >= 0; }

    std::optional<std::string> read() {
        std::string content;
        char buffer[4096];
        for (;;) {
            ssize_t const size = ::read(_fd, buffer, sizeof buffer);
            if (size > 0) {
                content.append(buffer, static_cast<size_t>(size));
            } else if (size == 0) {
                return content;
            } else if (errno != EINTR) {
                return std::nullopt;
            }
        }
    }

    bool write(std::string_view content) {
        while (!content.empty()) {
            ssize_t const size = ::write(_fd, content.data(), content.size());
            if (size > 0) {
                // write() may take only part of the data; the loop goes on with the rest.
                content.remove_prefix(static_cast<size_t>(size));
            } else if (size == 0 || errno != EINTR) {
                return false;
            }
        }
        return true;
    }

    bool flush() { return fsync(_fd) == 0; }

    bool close() {
        // Forgets the descriptor first, so the destructor can't close it a second time after an
        // explicit close().
        int const fd = std::exchange(_fd, -1);
        return fd < 0 || ::close(fd) == 0;
    }

  private:
    int _fd;
};

/// Keeps a store as a text file with a line "KEY VALUE" for each record. Every operation reads the file.
class DataStoreTxt : public TRV::DataStore {
  public:
    explicit DataStoreTxt(std::string const& name);
    ~DataStoreTxt() override;

    int storeString(std::string const& key, std::string const& value) override;
    std::string fetchString(std::string const& key) override;
    bool remove(std::string const& key) override;
    bool exists(std::string const& key) override;

    int storeUint64(std::string const& key, uint64_t value) override {
        return storeString(key, std::to_string(value));
    }
    uint64_t fetchUint64(std::string const& key) override { return toNumber<uint64_t>(fetchString(key), 0); }
    int storeTimeT(std::string const& key, time_t value) override {
        return storeString(key, std::to_string(value));
    }
    // Zero is a valid time, hence -1 for a missing one. A stored -1 can't be told from that.
    time_t fetchTimeT(std::string const& key) override { return toNumber<time_t>(fetchString(key), -1); }
    int storeBool(std::string const& key, bool value) override { return storeString(key, value ? "1" : "0"); }
    // Only 1 is true: a stored "2" or "10" reads as false.
    bool fetchBool(std::string const& key) override { return toNumber<int64_t>(fetchString(key), 0) == 1; }

  private:
    struct Record {
        std::string key;
        std::string value;
    };
    using Records = std::vector<Record>;

    // Empty optional when the file can't be read, which is different from a file without records.
    std::optional<Records> _read() const;
    bool _write(Records const& records) const;
    void _removeLeftovers() const;
    /// Logs the last system call's failure.
    void _logFailure(char const* operation) const;
    static Records::iterator _find(Records& records, std::string const& key);

    std::string const _filename;
    // Has to stay below _filename: members are initialised in this order, and the lock is looked
    // up by that name.
    std::mutex& _mutex = mutexOf(_filename);
};

DataStoreTxt::DataStoreTxt(std::string const& name) : _filename(TRV::DATA_STORE_FOLDER + name + ".txt") {
    logger().info("cxtor()");
    logger().info("_filename is %s", _filename.c_str());
    std::lock_guard const lock(_mutex);
    bool opened = File(_filename, O_RDWR).isOpen();
    // Only a missing file is created; any other reason, such as a lack of permission, goes on to
    // the throw. A File that didn't open has nothing to close, so errno is still that of open().
    if (!opened && errno == ENOENT) {
        opened = File(_filename, O_RDWR | O_CREAT).isOpen();
        // open() asked for 0600 less the umask, so the full mode is set separately. The store
        // works without it, so a failure is only logged.
        if (opened && chmod(_filename.c_str(), NEW_FILE_MODE) != 0) {
            int const reason = errno;
            logger().error("file chmod failed!");
            logger().error("%s", std::strerror(reason));
        }
    }
    if (!opened) {
        // Copied before the logging, which may change errno.
        std::string const reason = std::strerror(errno);
        logger().error("first fopen() failed!");
        throw TRV::DataStoreError{reason};
    }
    logger().info("fopen() success!");
    _removeLeftovers();
}

/// What a crash left half written. A process that is alive may still be writing its file; this one isn't,
/// since it holds the lock.
void DataStoreTxt::_removeLeftovers() const {
    OwnedFolder const folder(opendir(TRV::DATA_STORE_FOLDER));
    std::string const prefix = _filename + TEMPORARY;
    while (dirent const* const entry = folder ? readdir(folder.get()) : nullptr) {
        std::string const path = std::string(TRV::DATA_STORE_FOLDER) + entry->d_name;
        if (!path.starts_with(prefix)) {
            continue;
        }
        // For "a.txt.new.123.7" the prefix ends at the second to last part, so this reads 123. A
        // name without a number there gives 0 and is left alone.
        auto const writer = toNumber<pid_t>(path.substr(prefix.size()), 0);
        // Signal 0 sends nothing and only asks whether the process exists. ESRCH means it is gone;
        // EPERM means it lives under another user, so its file stays. The test for a positive
        // number matters because kill() takes 0 and negative ones for process groups.
        if (writer > 0 && (writer == getpid() || (kill(writer, 0) != 0 && errno == ESRCH))) {
            unlink(path.c_str());
        }
    }
}

DataStoreTxt::~DataStoreTxt() {
    logger().info("dxtor()");
}

int DataStoreTxt::storeString(std::string const& key, std::string const& value) {
    logger().info("storeString():");
    if (!isWord(key) || !isWord(value)) {
        logger().error("storeString() refused: key and value have to be words of 1 to 1023 characters");
        return 1;
    }
    // Held from reading to writing, or a change made in between through another store of the same
    // file would be lost.
    std::lock_guard const lock(_mutex);
    auto records = _read();
    // Going on with no records would replace the whole file by this one.
    if (!records) {
        return 1;
    }
    if (auto const found = _find(*records, key); found != records->end()) {
        logger().info("storeString() replacing updated key in db!");
        found->value = value;
    } else {
        logger().info("storeString() appending new key in db!");
        records->push_back({key, value});
    }
    return _write(*records) ? 0 : 1;
}

std::string DataStoreTxt::fetchString(std::string const& key) {
    logger().info("fetchString():");
    std::lock_guard const lock(_mutex);
    // For a lookup, a file that can't be read counts as empty; _read() has logged the reason.
    auto records = _read().value_or(Records());
    auto const found = _find(records, key);
    if (found == records.end()) {
        logger().info("fetchString() did not find key in db!");
        return {};
    }
    logger().info("fetchString() found key in db!");
    return found->value;
}

bool DataStoreTxt::remove(std::string const& key) {
    logger().info("remove():");
    std::lock_guard const lock(_mutex);
    auto records = _read();
    if (!records) {
        // True means failure here, the reverse of what the name suggests.
        return true;
    }
    // Removes every record with the key, while _find() stops at the first. The file is rewritten
    // even when nothing matched.
    std::erase_if(*records, [&key](Record const& record) { return record.key == key; });
    return !_write(*records);
}

bool DataStoreTxt::exists(std::string const& key) {
    logger().info("public exists():");
    std::lock_guard const lock(_mutex);
    auto records = _read().value_or(Records());
    return _find(records, key) != records.end();
}

DataStoreTxt::Records::iterator DataStoreTxt::_find(Records& records, std::string const& key) {
    logger().info("private exists():");
    return std::find_if(records.begin(), records.end(),
                        [&key](Record const& record) { return record.key == key; });
}

void DataStoreTxt::_logFailure(char const* operation) const {
    // Saved first, because the logger may make system calls of its own.
    int const reason = errno;
    logger().error("%s %s failed: %s", operation, _filename.c_str(), std::strerror(reason));
}

std::optional<DataStoreTxt::Records> DataStoreTxt::_read() const {
    File file(_filename, O_RDONLY);
    if (!file.isOpen() && errno == ENOENT) {
        return Records();  // somebody took the file away: the next change makes a new one
    }
    auto const content = file.isOpen() ? file.read() : std::nullopt;
    if (!content) {
        _logFailure("reading");
        return std::nullopt;
    }
    auto const words = TRV::split(*content, WHITE_SPACE);
    Records records;
    // Pairs up words and ignores line ends. A last word without a partner is dropped: of five
    // words, the first four make two records.
    for (size_t i = 0; i + 1 < words.size(); i += 2) {
        records.push_back({words[i], words[i + 1]});
    }
    return records;
}

/// Fills a new file and puts it in place of the old one, which stays whole until then.
bool DataStoreTxt::_write(Records const& records) const {
    std::string content;
    for (Record const& record : records) {
        content += record.key + " " + record.value + "\r\n";
    }
    // Shared by all stores, so that together with the process number no two writes in progress use
    // the same temporary file.
    static std::atomic<uint32_t> writes;
    std::string const fresh =
        _filename + TEMPORARY + std::to_string(getpid()) + "." + std::to_string(++writes);
    struct stat old {};
    // The new file takes over the old one's permission bits, so a mode that was changed by hand
    // survives; the mask drops the file type.
    mode_t const mode = stat(_filename.c_str(), &old) == 0 ? old.st_mode & 07777 : NEW_FILE_MODE;

    File file(fresh, O_WRONLY | O_CREAT | O_TRUNC);
    // The order matters: content and mode have to be on disk before the rename, or a crash could
    // leave the store's name on an incomplete file. The first step that fails skips the rest, so
    // the old file is replaced only after all others succeeded.
    if (!file.isOpen() || !file.write(content) || chmod(fresh.c_str(), mode) != 0 || !file.flush() ||
        !file.close() || rename(fresh.c_str(), _filename.c_str()) != 0) {
        // Comes before unlink(), which could overwrite the errno to be logged.
        _logFailure("writing");
        unlink(fresh.c_str());
        return false;
    }
    // The change holds already; not every file system can flush a folder.
    File(TRV::DATA_STORE_FOLDER, O_RDONLY | O_DIRECTORY).flush();
    return true;
}

}  // namespace

namespace TRV {

DataStore::~DataStore() = default;

// Two stores of the same name are separate objects that share the file and its lock.
std::unique_ptr<DataStore> makeDataStore(std::string const& name) {
    return std::make_unique<DataStoreTxt>(name);
}

}  // namespace TRV
