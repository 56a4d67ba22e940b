#pragma once

#include <atomic>
#include <map>
#include <mutex>
#include <nlohmann/json.hpp>
#include <vector>

#include "Machine/Machine.h"

namespace sim {

/// Where the description tells of a device node.
inline nlohmann::json::json_pointer devicePointer(std::string const& path) {
    return nlohmann::json::json_pointer("/devices") / path;
}

/// No lock is held while files are touched: the calls come back through the POSIX functions of the process.
struct Machine::Impl {
    /// The folder that holds the machine's files at their paths.
    struct WorkingCopy {
        std::filesystem::path const root;
        int const lock;
        pid_t const process;

        WorkingCopy();
        ~WorkingCopy();
        void removeFiles() const;
        WorkingCopy(WorkingCopy const&) = delete;
        WorkingCopy& operator=(WorkingCopy const&) = delete;
    };
    struct Change {
        uint64_t after;
        nlohmann::json set;
    };
    struct Node {
        std::shared_ptr<Device> device;
        /// It came with the description and goes with it.
        bool described = false;
    };

    WorkingCopy const copy;
    std::chrono::microseconds tick;
    std::chrono::steady_clock::time_point start;

    std::mutex mutable mutex;
    nlohmann::json description;
    std::vector<Change> changes;
    size_t nextChange = 0;
    std::atomic<uint64_t> generation = 0;
    std::atomic<uint64_t> nextChangeAt = UINT64_MAX;
    std::atomic<bool> diskFull = false;

    std::mutex mutable nodesMutex;
    std::map<std::string, Node> nodes;

    /// Taken before `mutex`. The one lock that is held over files: theirs are paths of the working copy, for
    /// which the POSIX functions ask the machine nothing.
    std::mutex madeFilesMutex;
    Files madeFiles;

    Impl(nlohmann::json description, std::chrono::microseconds tick);

    uint64_t ticks() const;
    /// Makes the changes that are due.
    void catchUp();
    /// Changes the description and what was made from it.
    template <typename Edit>
    void change(Edit const& edit);
    void updateFiles();
    void updateNodes();
    void addNode(std::string const& path, Node node);
    void removeNode(std::string const& path);
    std::filesystem::path locate(std::string const& path) const;
};

}  // namespace sim
