#pragma once

#include <fcntl.h>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <functional>
#include <map>
#include <mutex>
#include <nlohmann/json.hpp>

#include "KavrelEventBroker/Controls.h"
#include "Machine/Host.h"
#include "Machine/Machine.h"
#include "ManagedResourceAdapters/KavrelMRA/InternalKavrelControllerMRA.h"
#include "ManagedResourceInterfaces/OrvBmic/internal.h"

using nlohmann::json;

/// An enumerator's number, for comparing it with what clients are told.
template <typename Enum>
int code(Enum value) {
    return static_cast<int>(value);
}

inline std::vector<int> idsOf(KavrelPhysicalDisks const& disks) {
    std::vector<int> ids;
    for (KavrelPhysicalDisk const& disk : disks) {
        ids.push_back(disk.getId());
    }
    return ids;
}

/// Stands before a controller's node: counts its commands, and lets a test step in.
class Tap : public sim::Device {
  public:
    using Counts = std::map<int, int>;
    static constexpr int pciInfo = -1;
    static constexpr int inquiry = -2;

    explicit Tap(std::shared_ptr<sim::Device> controller) : _controller(std::move(controller)) {}

    /// Gets each command's code first; a result other than 0 is the driver's answer. Set it while nothing is
    /// sent.
    std::function<int(int command)> before = [](int) { return 0; };

    int ioctl(unsigned long request, void* argument) override {
        if (request != KVDRV_GETLUNINFO) {
            int command = pciInfo;
            if (request == KVDRV_PASSTHRU) {
                uint8_t const* const cdb = static_cast<kvdrv_passthru_t*>(argument)->cdb;
                command = cdb[0] == 0x12 ? inquiry : cdb[6];
            }
            {
                std::lock_guard const lock(_mutex);
                _counts[command]++;
            }
            if (int const result = before(command)) {
                return result;
            }
        }
        return _controller->ioctl(request, argument);
    }

    Counts take() {
        std::lock_guard const lock(_mutex);
        return std::exchange(_counts, {});
    }

  private:
    std::shared_ptr<sim::Device> const _controller;
    std::mutex _mutex;
    Counts _counts;
};

/// The adapter on the sample machine's controller. Its clock runs so slowly that no wait times out.
class AdapterTest : public testing::Test {
  protected:
    static constexpr char const* node = "/dev/kvdrv/c0d0";

    AdapterTest() { load(std::chrono::seconds(20)); }
    ~AdapterTest() override {
        adapter.reset();
        sim::eventbroker::refuseRegistration(false);
        sim::Machine::unload();
        // A discovery on a machine without the driver's folder sets it for the rest of the process.
        bmic_flat_node_layout = 0;
    }

    void load(std::chrono::microseconds tick) {
        machine = sim::Machine::load(SUITE_MACHINES "/sample", tick);
        _sample = machine->get("/arrays/0");
    }
    void start() {
        adapter.reset();
        adapter = internalKavrelControllerMRAFactory(Logger("Test"));
        controller = adapter->getFirstData();
        if (!controller) {
            throw std::runtime_error("No controller was found");
        }
    }

    /// Merges the text into the controller's description; null removes.
    void describe(std::string const& changes) {
        json description = machine->get("/arrays/0");
        description.merge_patch(json::parse(changes));
        machine->set("/arrays/0", description);
    }
    /// The same with the controller's event and the refresh that follows it.
    void change(std::string const& changes) {
        describe(changes);
        if (!adapter) {
            start();
        }
        ASSERT_TRUE(sim::eventbroker::lookNow());
    }
    /// A change from the sample's description, whatever came before.
    void vary(std::string const& changes) {
        json description = _sample;
        description.merge_patch(json::parse(changes));
        machine->set("/arrays/0", description);
        change("{}");
    }
    /// A change without an event, and an unforced refresh.
    int changeUnforced(std::string const& changes) {
        describe(R"({"reportsEvents": false})");
        describe(changes);
        return adapter->rescanController(controller);
    }

    std::shared_ptr<Tap> tap() {
        int const fd = open(node, O_RDWR);
        auto result = std::make_shared<Tap>(sim::host::openFile(fd)->device);
        close(fd);
        machine->setDevice(node, result);
        return result;
    }

    KavrelPhysicalDisk disk(int id) const {
        KavrelPhysicalDisks const disks = controller->getAllPhysicalDisks();
        return disks.at(
            static_cast<size_t>(std::ranges::find(disks, id, &KavrelPhysicalDisk::id) - disks.begin()));
    }
    KavrelLogicalDisk volume(size_t index) const { return controller->getAllLogicalDisks().at(index); }
    KavrelEnclosure enclosure() const { return controller->getAllEnclosures().at(0); }
    /// Of the controller's data, of its disks, and of significant changes.
    std::vector<uint32_t> counters() const {
        return {controller->getControllerDataCount(), controller->getDiskVectorCount(),
                controller->getPossibleSignificantDiskVectorChangeCount()};
    }

    std::shared_ptr<sim::Machine> machine;
    std::unique_ptr<InternalKavrelControllerMRA> adapter;
    KavrelController* controller = nullptr;

  private:
    json _sample;
};
