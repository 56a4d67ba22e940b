#pragma once

#include <sys/types.h>

#include <chrono>
#include <cstdint>
#include <filesystem>
#include <functional>
#include <map>
#include <memory>
#include <nlohmann/json_fwd.hpp>
#include <string>

namespace sim {

/// What stands behind an open device node. Calls on one node may come from several threads.
class Device {
  public:
    virtual ~Device();
    /// The ioctl's result, or a negative errno.
    virtual int ioctl(unsigned long request, void* argument);
    /// The number of bytes, or a negative errno. Without an override a node reads as the machine's file at
    /// its path, if there is one.
    virtual ssize_t read(void* buffer, size_t size, int64_t offset);
    /// Whether read is overridden. Such a node takes no writes.
    virtual bool isStream() const { return false; }
};

/// The simulated server: a folder with a tree of files ("files"), which programs see at their absolute paths,
/// and one description (its JSON files, see Description.h) of what its devices and libraries answer. One
/// machine is loaded at a time; the POSIX functions of the process (see posix/) and all stand-in libraries
/// answer from it.
///
/// The description is read and changed by JSON pointer ("/fans/2/status"). The machine itself reads:
///
///   "hostName", "machine": what gethostname and uname tell; with null they fail.
///   "devices": { "/dev/x": { "driver": NAME, … } }, the device nodes. Without a driver a node is read as the
///     file at its path.
///   "owners": { "/tmp/x": 1000 }, the user ids of files that don't belong to root.
///   "diskFull": with true, nothing more can be written to files.
///   "changes": [{ "after": 20, "set": { "/fans/2/status": 3 } }], changes over time, `after` in ticks since
///     the machine was loaded.
class Machine {
  public:
    /// What becomes of the description's changes over time. Tests do without them: a slow computer would
    /// reach them where a fast one doesn't.
    enum class Changes { Ignored, Made };

    /// Makes a working copy of the folder's files and puts the machine in place of an earlier one.
    static std::shared_ptr<Machine> load(std::filesystem::path const& folder,
                                         std::chrono::microseconds tick = std::chrono::seconds(1),
                                         Changes changes = Changes::Ignored);
    /// A machine without files, for tests.
    static std::shared_ptr<Machine> make(nlohmann::json description,
                                         std::chrono::microseconds tick = std::chrono::seconds(1));
    static void unload();
    /// The loaded machine, or null.
    static std::shared_ptr<Machine> current();

    ~Machine();

    /// A copy of a part of the description; null when it isn't there.
    nlohmann::json get(std::string const& pointer) const;
    void set(std::string const& pointer, nlohmann::json value);
    void remove(std::string const& pointer);
    /// Raised by every change of the description, for those who keep something made from it.
    uint64_t generation() const;

    /// Writes a file of the working copy, its folders included.
    void writeFile(std::string const& path, std::string const& content);
    /// Its content; throws std::runtime_error when it isn't there.
    std::string readFile(std::string const& path) const;
    /// Where a path of the machine lies in the working copy.
    std::filesystem::path locate(std::string const& path) const;

    /// Puts a device node at the path, or takes it away when the device is null. Nodes from the description's
    /// part "devices" ({ "/dev/x": { "driver": NAME, … } }) are there from the beginning.
    void setDevice(std::string const& path, std::shared_ptr<Device> device);

    /// Makes the devices of a driver named in the description; gets the machine and the node's own entry.
    using Driver = std::function<std::shared_ptr<Device>(Machine&, std::string const& path)>;
    static void registerDriver(std::string const& name, Driver driver);

    /// Adds the files, by path, that the kernel makes of a part of the description. They follow its changes;
    /// what a test writes over one stays until then. To be registered before a machine is loaded.
    using Files = std::map<std::string, std::string>;
    using FileMaker = void (*)(nlohmann::json const& description, Files&);
    static void registerFiles(FileMaker maker);

    /// Simulated seconds since loading: one tick of the suite's clock lasts a second for the suite, and
    /// `tick` in truth. All clocks and sleeps of the process run alike.
    uint64_t ticks() const;
    std::chrono::microseconds tick() const;

    struct Impl;
    Impl& impl() { return *_impl; }

  private:
    explicit Machine(std::unique_ptr<Impl> impl);
    std::unique_ptr<Impl> _impl;
};

/// Whether the condition comes true within half a minute of true time, however short the machine's tick is.
/// For tests.
bool waitFor(std::function<bool()> const& condition);

}  // namespace sim
