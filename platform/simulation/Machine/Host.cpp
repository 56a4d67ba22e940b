#include "Machine/Host.h"

#include "Machine/Description.h"
#include "Machine/Impl.h"
#include "Machine/Places.h"
#include "Machine/Registry.h"

namespace sim {
namespace {

constinit Registry<std::string, Machine::Driver> drivers;
constinit Registry<int, std::shared_ptr<host::OpenFile>> openFiles;

std::shared_ptr<Device> makeDevice(Machine& machine, std::string const& path) {
    nlohmann::json const driver = machine.get((devicePointer(path) / "driver").to_string());
    if (driver.is_null()) {
        return std::make_shared<Device>();
    }
    Machine::Driver const make = drivers.find(driver.get<std::string>());
    return make ? make(machine, path) : nullptr;
}

}  // namespace

void Machine::registerDriver(std::string const& name, Driver driver) {
    drivers.put(name, std::move(driver));
}

bool isDriver(std::string const& name) {
    return drivers.find(name) != nullptr;
}

namespace host {

constinit std::atomic<bool> loaded = false;

std::optional<Claim> claim(char const* path) {
    if (!loaded || !path || *path != '/') {
        return {};
    }
    std::string normal = path;
    if (normal.find("//") != std::string::npos || normal.find("/.") != std::string::npos) {
        normal = std::filesystem::path(normal).lexically_normal();
    }
    if (!isClaimed(normal)) {
        return {};
    }
    auto const machine = Machine::current();
    if (!machine) {
        return {};
    }
    machine->impl().catchUp();
    std::string real = machine->locate(normal);
    if (normal.ends_with('/')) {
        normal.pop_back();
    }
    return Claim{std::move(normal), std::move(real)};
}

std::string reveal(std::string path) {
    if (auto const machine = loaded ? Machine::current() : nullptr) {
        std::string const& root = machine->impl().copy.root.native();
        if (path.starts_with(root) && isClaimed(std::string_view(path).substr(root.size()))) {
            path.erase(0, root.size());
        }
    }
    return path;
}

Attributes attributes(std::string const& path) {
    Attributes result;
    if (auto const machine = Machine::current()) {
        Machine::Impl& impl = machine->impl();
        {
            std::lock_guard const lock(impl.mutex);
            if (auto const owners = impl.description.find("owners"); owners != impl.description.end()) {
                result.owner = owners->value(path, 0U);
            }
        }
        std::lock_guard const lock(impl.nodesMutex);
        result.isDevice = impl.nodes.contains(path);
    }
    return result;
}

std::optional<std::string> answer(char const* name, char const* otherwise) {
    auto const machine = Machine::current();
    if (!machine) {
        return otherwise;
    }
    machine->impl().catchUp();
    std::lock_guard const lock(machine->impl().mutex);
    auto const& description = machine->impl().description;
    auto const found = description.find(name);
    if (found == description.end()) {
        return otherwise;
    }
    return found->is_null() ? std::optional<std::string>() : found->get<std::string>();
}

bool isDiskFull() {
    auto const machine = Machine::current();
    return machine && machine->impl().diskFull;
}

bool opened(int descriptor, std::string const& path) {
    auto file = std::make_shared<OpenFile>();
    file->path = path;
    if (auto const machine = Machine::current()) {
        Machine::Impl& impl = machine->impl();
        std::unique_lock lock(impl.nodesMutex);
        if (auto node = impl.nodes.find(path); node != impl.nodes.end()) {
            file->device = node->second.device;
            if (!file->device) {
                lock.unlock();
                auto made = makeDevice(*machine, path);
                if (!made) {
                    return false;
                }
                lock.lock();
                auto& kept = impl.nodes[path].device;
                if (!kept) {
                    kept = std::move(made);
                }
                file->device = kept;
            }
        }
    }
    openFiles.put(descriptor, std::move(file));
    return true;
}

void closed(int descriptor) {
    openFiles.take(descriptor);
}

std::shared_ptr<OpenFile> openFile(int descriptor) {
    return openFiles.find(descriptor);
}

}  // namespace host
}  // namespace sim
