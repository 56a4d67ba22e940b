#include "Machine/Machine.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <fstream>
#include <stdexcept>

#include "Machine/Description.h"
#include "Machine/Host.h"
#include "Machine/Impl.h"
#include "Machine/Places.h"

namespace sim {

using nlohmann::json;
namespace fs = std::filesystem;

Device::~Device() = default;
int Device::ioctl(unsigned long, void*) {
    return -ENOTTY;
}
ssize_t Device::read(void*, size_t, int64_t) {
    return -EINVAL;
}

namespace {

constinit std::mutex currentMutex;

// Never destroyed: the process may still ask for files while it ends.
std::shared_ptr<Machine>& slot() {
    static auto& machine = *new std::shared_ptr<Machine>;
    return machine;
}

std::vector<Machine::FileMaker>& fileMakers() {
    static auto& makers = *new std::vector<Machine::FileMaker>;
    return makers;
}

/// The machine itself stays: without it, threads that still run would reach the true computer's files.
struct TidyAtExit {
    ~TidyAtExit() {
        if (auto const machine = Machine::current()) {
            machine->impl().copy.removeFiles();
        }
    }
} const tidyAtExit;

std::shared_ptr<Machine> put(std::shared_ptr<Machine> machine) {
    host::setPace(machine ? machine->tick() : std::chrono::seconds(1));
    std::shared_ptr<Machine> result = machine;
    {
        std::lock_guard const lock(currentMutex);
        slot().swap(machine);
    }
    host::loaded = result != nullptr;
    return result;
}

constexpr auto rootName = "simulated-machine-";

fs::path makeRoot() {
    std::string root = fs::temp_directory_path() / (std::string(rootName) + "XXXXXX");
    if (!mkdtemp(root.data())) {
        throw std::system_error(errno, std::generic_category(), root);
    }
    return root;
}

int openFolder(fs::path const& folder) {
    return open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC);
}

/// Removes the working copies of processes that crashed or were killed: their locks are gone. An empty one is
/// just being made.
void removeOrphans() {
    std::error_code ignored;
    for (auto const& entry : fs::directory_iterator(fs::temp_directory_path(), ignored)) {
        if (!entry.path().filename().string().starts_with(rootName)) {
            continue;
        }
        int const folder = openFolder(entry);
        if (folder >= 0 && flock(folder, LOCK_EX | LOCK_NB) == 0 && !fs::is_empty(entry, ignored)) {
            fs::remove_all(entry, ignored);
        }
        close(folder);
    }
}

void requireClaimed(std::string const& path) {
    if (!isClaimed(path)) {
        throw std::invalid_argument(path + " is in none of the simulated host's places");
    }
}

void copyFiles(fs::path const& from, fs::path const& to) {
    for (auto const& entry : fs::recursive_directory_iterator(from)) {
        if (!entry.is_directory()) {
            requireClaimed('/' + entry.path().lexically_relative(from).string());
        }
    }
    fs::copy(
        from, to,
        fs::copy_options::recursive | fs::copy_options::copy_symlinks | fs::copy_options::overwrite_existing);
}

}  // namespace

Machine::Impl::WorkingCopy::WorkingCopy() : root(makeRoot()), lock(openFolder(root)), process(getpid()) {
    flock(lock, LOCK_EX);
    removeOrphans();
    for (Place const& place : places) {
        fs::path const path = root.string() + std::string(place.path);
        fs::create_directories(place.atStart == Place::Folder ? path : path.parent_path());
    }
}

Machine::Impl::WorkingCopy::~WorkingCopy() {
    removeFiles();
    close(lock);
}

void Machine::Impl::WorkingCopy::removeFiles() const {
    // A forked child shares the folder with its parent.
    if (process == getpid()) {
        std::error_code ignored;
        fs::remove_all(root, ignored);
    }
}

static void setAll(json const& values, json& description) {
    for (auto const& [pointer, value] : values.items()) {
        description[json::json_pointer(pointer)] = value;
    }
}

Machine::Impl::Impl(json newDescription, std::chrono::microseconds tick)
    : tick(tick), start(std::chrono::steady_clock::now()) {
    if (newDescription.is_null()) {
        newDescription = json::object();
    }
    for (auto const& change : newDescription.value("changes", json::array())) {
        changes.push_back({change.at("after").get<uint64_t>(), change.at("set")});
    }
    std::ranges::stable_sort(changes, {}, &Change::after);
    // A change that can't be made shows now, not when its time has come.
    json trial = newDescription;
    for (Change const& change : changes) {
        setAll(change.set, trial);
    }
    nextChangeAt = changes.empty() ? UINT64_MAX : changes.front().after;
    change([&] { description = std::move(newDescription); });
}

uint64_t Machine::Impl::ticks() const {
    return std::chrono::duration_cast<std::chrono::seconds>(std::chrono::steady_clock::now() - start).count();
}

template <typename Edit>
void Machine::Impl::change(Edit const& edit) {
    {
        std::lock_guard const lock(mutex);
        edit();
        diskFull = description.value("diskFull", false);
        generation++;
    }
    updateNodes();
    updateFiles();
}

void Machine::Impl::catchUp() {
    if (nextChangeAt == UINT64_MAX || ticks() < nextChangeAt) {
        return;
    }
    change([&] {
        uint64_t const now = ticks();
        for (; nextChange < changes.size() && changes[nextChange].after <= now; nextChange++) {
            setAll(changes[nextChange].set, description);
        }
        nextChangeAt = nextChange < changes.size() ? changes[nextChange].after : UINT64_MAX;
    });
}

void Machine::registerFiles(FileMaker maker) {
    fileMakers().push_back(maker);
}

void Machine::Impl::updateFiles() {
    std::lock_guard const filesLock(madeFilesMutex);
    Files files;
    {
        std::lock_guard const lock(mutex);
        for (FileMaker const maker : fileMakers()) {
            maker(description, files);
        }
    }
    for (auto const& [path, content] : madeFiles) {
        if (!files.contains(path)) {
            fs::remove(locate(path));
            std::error_code notEmpty;
            fs::remove(locate(path).parent_path(), notEmpty);
        }
    }
    for (auto const& [path, content] : files) {
        if (auto const made = madeFiles.find(path); made == madeFiles.end() || made->second != content) {
            // Nobody must read half a file.
            fs::path const draft = locate("/draft");
            std::ofstream(draft, std::ios::binary) << content;
            fs::create_directories(locate(path).parent_path());
            fs::rename(draft, locate(path));
        }
    }
    madeFiles = std::move(files);
}

void Machine::Impl::updateNodes() {
    std::vector<std::string> described;
    {
        std::lock_guard const lock(mutex);
        if (auto const devices = description.find("devices"); devices != description.end()) {
            for (auto const& [path, entry] : devices->items()) {
                described.push_back(path);
            }
        }
    }
    std::vector<std::string> gone;
    {
        std::lock_guard const lock(nodesMutex);
        for (auto const& [path, node] : nodes) {
            if (node.described && std::ranges::find(described, path) == described.end()) {
                gone.push_back(path);
            }
        }
        std::erase_if(described, [&](std::string const& path) { return nodes.contains(path); });
    }
    for (std::string const& path : gone) {
        removeNode(path);
    }
    for (std::string const& path : described) {
        addNode(path, {nullptr, true});
    }
}

void Machine::Impl::addNode(std::string const& path, Node node) {
    requireClaimed(path);
    fs::path const file = locate(path);
    fs::create_directories(file.parent_path());
    std::ofstream const created(file, std::ios::app);
    std::lock_guard const lock(nodesMutex);
    nodes[path] = std::move(node);
}

void Machine::Impl::removeNode(std::string const& path) {
    fs::remove(locate(path));
    std::lock_guard const lock(nodesMutex);
    nodes.erase(path);
}

fs::path Machine::Impl::locate(std::string const& path) const {
    return copy.root.string() + path;
}

Machine::Machine(std::unique_ptr<Impl> impl) : _impl(std::move(impl)) {}

Machine::~Machine() = default;

std::shared_ptr<Machine> Machine::load(fs::path const& folder, std::chrono::microseconds tick,
                                       Changes changes) {
    json description = readDescription(folder);
    if (changes == Changes::Ignored) {
        description.erase("changes");
    }
    try {
        auto impl = std::make_unique<Impl>(std::move(description), tick);
        if (fs::exists(folder / "files")) {
            copyFiles(folder / "files", impl->copy.root);
        }
        return put(std::shared_ptr<Machine>(new Machine(std::move(impl))));
    } catch (std::exception const& e) {
        throw std::runtime_error(folder.string() + ": " + e.what());
    }
}

std::shared_ptr<Machine> Machine::make(json description, std::chrono::microseconds tick) {
    return put(std::shared_ptr<Machine>(new Machine(std::make_unique<Impl>(std::move(description), tick))));
}

void Machine::unload() {
    put(nullptr);
}

std::shared_ptr<Machine> Machine::current() {
    std::lock_guard const lock(currentMutex);
    return slot();
}

json Machine::get(std::string const& pointer) const {
    _impl->catchUp();
    std::lock_guard const lock(_impl->mutex);
    json::json_pointer const place(pointer);
    return _impl->description.contains(place) ? _impl->description[place] : json();
}

void Machine::set(std::string const& pointer, json value) {
    _impl->catchUp();
    _impl->change([&] { _impl->description[json::json_pointer(pointer)] = std::move(value); });
}

void Machine::remove(std::string const& pointer) {
    _impl->catchUp();
    _impl->change([&] {
        json::json_pointer const place(pointer);
        if (!_impl->description.contains(place)) {
            return;
        }
        json& parent = _impl->description[place.parent_pointer()];
        if (parent.is_array()) {
            parent.erase(std::stoul(place.back()));
        } else {
            parent.erase(place.back());
        }
    });
}

uint64_t Machine::generation() const {
    _impl->catchUp();
    return _impl->generation;
}

void Machine::writeFile(std::string const& path, std::string const& content) {
    requireClaimed(path);
    fs::path const file = locate(path);
    fs::create_directories(file.parent_path());
    std::ofstream stream(file, std::ios::binary);
    stream << content;
    if (!stream.flush()) {
        throw std::runtime_error("Can't write " + file.string());
    }
}

std::string Machine::readFile(std::string const& path) const {
    std::ifstream stream(locate(path), std::ios::binary);
    if (!stream) {
        throw std::runtime_error("The machine has no file " + path);
    }
    return {std::istreambuf_iterator<char>(stream), {}};
}

fs::path Machine::locate(std::string const& path) const {
    return _impl->locate(path);
}

void Machine::setDevice(std::string const& path, std::shared_ptr<Device> device) {
    if (device) {
        _impl->addNode(path, {std::move(device), false});
    } else {
        remove(devicePointer(path).to_string());
        _impl->removeNode(path);
    }
}

uint64_t Machine::ticks() const {
    return _impl->ticks();
}

std::chrono::microseconds Machine::tick() const {
    return _impl->tick;
}

}  // namespace sim
