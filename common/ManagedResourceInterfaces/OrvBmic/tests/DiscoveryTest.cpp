#include <fcntl.h>
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <unistd.h>

#include <nlohmann/json.hpp>
#include <string>
#include <vector>

#include "Machine/Machine.h"
#include "MakerIds.h"
#include "ManagedResourceInterfaces/OrvBmic/internal.h"

using nlohmann::json;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

using Names = std::vector<std::string>;

constexpr uint8_t CONTROLLER[8] = {};
constexpr uint32_t BOARD = MAKER_BOARD_ID(0x4A11);
char const PRODUCT[] = "Kavrel A80      ";

json arrayNode(int volume = 0) {
    return {{"driver", "arrayController"}, {"volume", volume}};
}

class Arrays : public testing::Test {
  protected:
    std::shared_ptr<sim::Machine> machine;

    ~Arrays() override {
        bmic_free_whitelist();
        bmic_flat_node_layout = 0;
        sim::Machine::unload();
    }

    /// One controller of four drives and a spare, behind all nodes.
    void make(json devices) {
        json drives;
        for (int i = 0; i < 5; i++) {
            drives[std::to_string(i)] = {{"bay", i + 1}, {"blocks", 1000000}};
        }
        json const volumes = {
            {"0", {{"raid", "1"}, {"drives", {0, 1}}, {"blocksPerDrive", 900000}}},
            {"1", {{"raid", "0"}, {"drives", {2}}, {"blocksPerDrive", 500}}},
            {"2", {{"raid", "5"}, {"drives", {1, 2, 3}}, {"spares", {4}}, {"blocksPerDrive", 1000}}}};
        json const array = {
            {"subsystemId", "4a11"},    {"product", "Kavrel A80"},
            {"serialNumber", "QZ0042"}, {"pci", {{"domain", 1}, {"bus", 5}, {"device", 3}, {"function", 2}}},
            {"drives", drives},         {"volumes", volumes}};
        machine = sim::Machine::make({{"devices", std::move(devices)}, {"arrays", {array}}});
    }
    void makeNodes(Names const& paths) {
        json devices = json::object();
        for (std::string const& path : paths) {
            devices[path] = arrayNode();
        }
        make(devices);
    }

    static Names discover(int result = 0) {
        bmic_controller_list_t* list = nullptr;
        EXPECT_EQ(bmic_discover_controllers(&list), result);
        Names names;
        for (auto const* node = list; node != nullptr; node = node->next) {
            names.emplace_back(node->device_node);
        }
        bmic_free_controller_list(&list);
        EXPECT_EQ(list, nullptr);
        return names;
    }
};

TEST_F(Arrays, AreFoundInEveryNodeLayout) {
    struct Case {
        Names nodes;
        Names controllers;
        bool flat;
    };
    Case const cases[] = {
        {{"/dev/kvdrv/c0d0", "/dev/kvdrv/c0d0p1", "/dev/kvdrv/c0d1", "/dev/kvdrv/c1d0", "/dev/kvdrv-c9d0"},
         {"/dev/kvdrv/c0d0", "/dev/kvdrv/c1d0"},
         false},
        {{"/dev/kvdrv/host1/c0d0", "/dev/kvdrv/host0/c0d0", "/dev/kvdrv/host0/c0d1"},
         {"/dev/kvdrv/host0/c0d0", "/dev/kvdrv/host1/c0d0"},
         false},
        {{"/dev/kvdrv-c0d0", "/dev/kvdrv-c0d0p1", "/dev/kvdrv-c0d1", "/dev/kvdrv-c2d0", "/dev/kvrd0",
          "/dev/kvrd12", "/vmfs/devices/char/vmkdriver/kvdrv-c3d0"},
         {"/dev/kvdrv-c0d0", "/dev/kvdrv-c2d0", "/dev/kvrd0", "/dev/kvrd12",
          "/vmfs/devices/char/vmkdriver/kvdrv-c3d0"},
         true},
        {{}, {}, true},
    };
    for (Case const& test : cases) {
        makeNodes(test.nodes);
        bmic_flat_node_layout = 0;
        EXPECT_EQ(discover(), test.controllers);
        EXPECT_EQ(bmic_flat_node_layout != 0, test.flat);
    }
}

TEST_F(Arrays, MustBeOnTheWhitelist) {
    makeNodes({"/dev/kvdrv/c0d0", "/dev/sg3"});
    EXPECT_THAT(discover(), ElementsAre("/dev/kvdrv/c0d0")) << "a generic node needs an entry";

    EXPECT_EQ(bmic_whitelist_add_board(1, PRODUCT, 16), 0);
    EXPECT_THAT(discover(), IsEmpty());

    EXPECT_EQ(bmic_whitelist_add_board(BOARD, "", 0), 0);
    EXPECT_THAT(discover(), ElementsAre("/dev/kvdrv/c0d0", "/dev/sg3"));

    bmic_free_whitelist();
    EXPECT_EQ(bmic_whitelist_add_board(BOARD, PRODUCT, 10), 0);
    EXPECT_EQ(bmic_whitelist_add_board(BOARD, PRODUCT, 16), 0) << "the first entry stays";
    EXPECT_THAT(discover(), ElementsAre("/dev/kvdrv/c0d0"));

    bmic_free_whitelist();
    machine->set("/arrays/0/answers/identifyController/status", 4);
    EXPECT_THAT(discover(), IsEmpty());
}

TEST_F(Arrays, TellWhereTheyAre) {
    makeNodes({"/dev/kvdrv/c0d0"});
    int const fd = open("/dev/kvdrv/c0d0", O_RDWR);
    bmic_pci_info_t info;
    EXPECT_EQ(bmic_get_pci_info(fd, &info), 0);
    EXPECT_EQ(info.board_id, BOARD);
    EXPECT_EQ(info.domain, 1u);
    EXPECT_EQ(info.bus, 5);
    EXPECT_EQ(info.device, 3);
    EXPECT_EQ(info.function, 2);
    machine->remove("/arrays/0");
    EXPECT_EQ(bmic_get_pci_info(fd, &info), -1);
    EXPECT_EQ(info.board_id, 0u);
    close(fd);
}

TEST_F(Arrays, NameTheNodesOfTheirVolumes) {
    struct Case {
        json devices;
        char const* controller;
        bool flat;
        Names names;
    };
    Case const cases[] = {
        // The nodes of volumes 1 and 2 have changed places.
        {{{"/dev/kvdrv/c0d0", arrayNode()},
          {"/dev/kvdrv/c0d1", arrayNode(2)},
          {"/dev/kvdrv/c0d2", arrayNode(1)}},
         "/dev/kvdrv/c0d0",
         false,
         {"/dev/kvdrv/c0d0", "/dev/kvdrv/c0d2", "/dev/kvdrv/c0d1", "Unknown"}},
        {{{"/vmfs/devices/char/vmkdriver/kvdrv-c0d0", arrayNode()},
          {"/dev/kvdrv-c0d0", arrayNode()},
          {"/dev/kvdrv-c0d5", arrayNode(1)},
          {"/dev/other", arrayNode(2)}},
         "/vmfs/devices/char/vmkdriver/kvdrv-c0d0",
         true,
         {"/dev/kvdrv-c0d0", "/dev/kvdrv-c0d5", "Unknown", "Unknown"}},
        {{{"/dev/kvdrv/host0/c0d0", arrayNode()},
          {"/dev/kvdrv/host0/c0d7", arrayNode(1)},
          {"/dev/kvdrv/host1/c1d2", arrayNode(2)}},
         "/dev/kvdrv/c0d0",
         false,
         {"/dev/kvdrv/host0/c0d0", "/dev/kvdrv/host0/c0d7", "Unknown", "Unknown"}},
    };
    for (Case const& test : cases) {
        make(test.devices);
        bmic_flat_node_layout = test.flat;
        int const fd = open(test.devices.begin().key().c_str(), O_RDWR);
        Names names;
        for (int volume = 0; volume < 4; volume++) {
            char name[4096] = "Unknown";
            int const result = bmic_logical_drive_os_name(fd, test.controller, CONTROLLER, volume, name);
            EXPECT_EQ(result, std::string(name) == "Unknown" ? -1 : 0);
            names.emplace_back(name);
        }
        EXPECT_EQ(names, test.names);
        close(fd);
    }
}

/// What the other tests of the array side rely on.
TEST_F(Arrays, FollowTheirDrives) {
    makeNodes({"/dev/kvdrv/c0d0"});
    int const fd = open("/dev/kvdrv/c0d0", O_RDWR);
    kavrel_error_info_t error{};
    auto const statusOf = [&](int volume) {
        bmic_identify_logical_drive_status_t status{};
        EXPECT_EQ(bmic_identify_logical_drive_status(fd, CONTROLLER, volume, &status, &error), 0);
        EXPECT_EQ(error.command_status, 0u);
        return status;
    };
    auto const volumeStates = [&] {
        return std::vector<int>{statusOf(0).state, statusOf(1).state, statusOf(2).state};
    };
    auto const identifyDrive = [&](uint16_t drive) {
        auto const reply = std::make_unique<bmic_identify_physical_device_t>();
        EXPECT_EQ(bmic_identify_physical_device(fd, CONTROLLER, drive, reply.get(), &error), 0);
        return error.command_status == 0 ? reply->bay : -1;
    };
    EXPECT_THAT(volumeStates(), ElementsAre(0, 0, 0));
    EXPECT_EQ(identifyDrive(2), 3);
    EXPECT_EQ(statusOf(2).spare_flags, 0x20);
    machine->set("/arrays/0/drives/4/working", false);
    EXPECT_EQ(statusOf(2).spare_flags, 0) << "a failed spare can't step in";
    machine->set("/arrays/0/drives/4/working", true);

    machine->remove("/arrays/0/drives/2");
    EXPECT_THAT(volumeStates(), ElementsAre(0, 1, 5)) << "the spare steps in for drive 2 of volume 2";
    EXPECT_EQ(identifyDrive(2), -1);
    machine->set("/arrays/0/drives/1/working", false);
    EXPECT_THAT(volumeStates(), ElementsAre(3, 1, 1));
    EXPECT_EQ(identifyDrive(1), 2);
    machine->set("/arrays/0/volumes/2/progress", 100);
    EXPECT_THAT(volumeStates(), ElementsAre(3, 1, 3)) << "the spare had been rebuilt before drive 1 failed";

    EXPECT_EQ(bmic_blink_physical_drive(fd, CONTROLLER, 3, 100), 0);
    EXPECT_EQ(machine->get("/arrays/0/blinking"), json({3}));

    machine->set("/arrays/0/drives/3/answers", {{"identifyPhysicalDevice", {{"bytes", {{"115", {77}}}}}}});
    EXPECT_EQ(identifyDrive(3), 77);
    machine->set("/arrays/0/answers", {{"blinkPhysicalDrives", {{"errno", EIO}}}});
    EXPECT_EQ(bmic_stop_blinking_drives(fd, CONTROLLER), -1);
    close(fd);
}

TEST_F(Arrays, StandInTheSampleServer) {
    machine = sim::Machine::load(SUITE_MACHINES "/sample");
    EXPECT_THAT(discover(), ElementsAre("/dev/kvdrv/c0d0"));
    int const fd = open("/dev/kvdrv/c0d0", O_RDWR);
    for (int volume = 0; volume < 3; volume++) {
        char name[4096] = "";
        EXPECT_EQ(bmic_logical_drive_os_name(fd, "/dev/kvdrv/c0d0", CONTROLLER, volume, name), 0);
        EXPECT_EQ(name, "/dev/kvdrv/c0d" + std::to_string(volume));
    }
    bmic_bus_selector_t selector;
    bmic_sense_bus_parameters_init_sas_box_index(&selector, 0);
    bmic_bus_parameters_t enclosure{};
    kavrel_error_info_t error{};
    EXPECT_EQ(bmic_sense_bus_parameters(fd, CONTROLLER, selector, &enclosure, &error), 0);
    EXPECT_EQ(enclosure.bays, 8);
    close(fd);
}

}  // namespace
