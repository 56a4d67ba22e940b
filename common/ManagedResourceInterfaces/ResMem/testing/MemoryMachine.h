#pragma once

#include <gtest/gtest.h>

#include <nlohmann/json.hpp>

#include "Machine/Machine.h"
#include "ManagedResourceInterfaces/ResMem/ResMemory.h"
#include "ManagedResourceInterfaces/SmBios/testing/SmBiosTable.h"
#include "ProviderFramework/util/AutoMutex.h"

/// For the tests of all that stands on the memory event service.
namespace resmem {

/// Makes the service's thread poll, and returns when it waits again.
inline void pollNow(ResMemory const& service) {
    uint32_t woken = 0;
    EXPECT_TRUE(sim::waitFor([&] {
        TRV::AutoMutex const lock(&_Lock);
        uint32_t const edges = service.waitEdges();
        bool const waits = edges % 2 == 1;
        if (waits && woken == 0) {
            woken = edges;
            pthread_cond_broadcast(&_Cond);
        }
        return waits && edges != woken;
    }));
}

/// A server that has nothing but memory, with advanced ECC. Its DIMMs have no SPD bytes: through the driver
/// they take seconds to read.
struct Server {
    std::vector<smbios::DimmSocket> sockets;
    std::vector<uint8_t> arrays = {smbios::onMemoryBoard};
    bool sensor = true;
    bool driver = true;
    bool integrated = false;

    smbios::Table table() const {
        smbios::Table result = smbios::memoryLayout(sockets, arrays);
        if (driver) {
            result.push_back(smbios::vxrService());
        }
        result.push_back(smbios::featureSupport().byte(16, integrated));
        return result;
    }

    /// Where the ROM has the socket's DIMM.
    std::string pointerTo(smbios::DimmSocket const& socket) const {
        smbios::DimmSocket const& first = sockets.front();
        int unit = socket.board == none ? 0 : socket.board;
        if (first.processor != 0 && !sensor) {
            unit = 0;
        } else if (first.processor != 0 && (first.board == 0 || first.board == none)) {
            unit = socket.processor;
        }
        return "/memory/dimms/" + std::to_string(unit) + '/' + std::to_string(socket.dimm);
    }

    nlohmann::json description() const {
        nlohmann::json result = R"({
            "machine": "x86_64",
            "devices": {"/vmfs/devices/char/mem/smbios": {}, "/dev/orvvxr": {"driver": "vxr"}},
            "managementProcessor": {},
            "bmc": {"records": [], "variables": {"TDHIVXR": [0, 0, 2, 0, 0, 0, 2, 0]}},
            "memory": {"configuredMode": 1, "currentMode": 1, "state": 0, "errorCount": 0}})"_json;
        result["memory"]["onBoards"] = sockets.empty() || sockets.front().processor == 0;
        if (sensor) {
            result["bmc"]["records"].push_back(R"({"entity": [8, 1], "sensorType": 12, "extension": {},
                                                   "reading": {"counts": "/memory/errorCount"}})"_json);
        }
        for (smbios::DimmSocket const& socket : sockets) {
            if (socket.megabytes != 0) {
                result[nlohmann::json::json_pointer(pointerTo(socket))] = {{"present", true},
                                                                           {"inUse", true}};
            }
        }
        return result;
    }

    /// With these values in place of the usual ones, by JSON pointer.
    std::shared_ptr<sim::Machine> make(nlohmann::json const& values = nlohmann::json::object()) const {
        auto machine = sim::Machine::make(description());
        machine->writeFile(smbios::devicePath, smbios::device(table()));
        for (auto const& value : values.items()) {
            machine->set(value.key(), value.value());
        }
        return machine;
    }
};

/// Counts a memory error, so that the next poll asks the ROM about everything, and makes that poll.
inline void reportError(sim::Machine& machine, ResMemory const& service) {
    machine.set("/memory/errorCount", machine.get("/memory/errorCount").get<int>() % 255 + 1);
    pollNow(service);
}

}  // namespace resmem
