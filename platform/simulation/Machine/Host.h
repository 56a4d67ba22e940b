#pragma once

#include <atomic>
#include <chrono>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>

#include "Machine/Machine.h"

/// What the POSIX functions of the process ask the loaded machine.
namespace sim::host {

/// Whether there is a machine at all.
extern std::atomic<bool> loaded;

/// A path that the loaded machine answers for.
struct Claim {
    /// As the machine names it, and where it lies in the working copy.
    std::string path;
    std::string real;
};
std::optional<Claim> claim(char const* path);
/// The machine's path of a file in the working copy; other paths come back as they are.
std::string reveal(std::string path);

/// What stat says of a path of the machine beyond what the working copy's file says.
struct Attributes {
    uint32_t owner = 0;
    bool isDevice = false;
};
Attributes attributes(std::string const& path);

/// A text of the description that the system itself tells, such as the host's name; nothing when the
/// description makes the question fail by a null.
std::optional<std::string> answer(char const* name, char const* otherwise);

bool isDiskFull();

/// A file or device of the machine that the process has open.
struct OpenFile {
    std::string path;
    /// Null for a file.
    std::shared_ptr<Device> device;
    std::atomic<int64_t> offset = 0;
};
/// Notes an open descriptor; false when the node has no driver.
bool opened(int descriptor, std::string const& path);
void closed(int descriptor);
/// Null when the descriptor isn't the machine's.
std::shared_ptr<OpenFile> openFile(int descriptor);

/// The suite's clock runs faster than the true one while a machine has a short tick. It never steps back, so
/// what it has gained stays when the machine is unloaded.
struct Pace {
    /// Nanoseconds of CLOCK_MONOTONIC_RAW, the one clock that stays true.
    int64_t since = 0;
    /// How far the suite's clocks were ahead then.
    int64_t lead = 0;
    double speed = 1;

    int64_t leadAt(int64_t now) const {
        return lead + static_cast<int64_t>(static_cast<double>(now - since) * speed) - (now - since);
    }
};
Pace const& pace();
void setPace(std::chrono::microseconds tick);
/// Puts all the suite's clocks forward, or back, at once; for tests. A sleep that has begun isn't changed.
void stepClock(std::chrono::seconds step);

}  // namespace sim::host
