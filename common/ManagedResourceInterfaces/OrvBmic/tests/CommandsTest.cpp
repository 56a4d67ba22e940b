#include <fcntl.h>
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <unistd.h>

#include <algorithm>
#include <functional>
#include <memory>
#include <nlohmann/json.hpp>
#include <span>
#include <vector>

#include "Machine/Machine.h"
#include "ManagedResourceInterfaces/OrvBmic/kvdrv.h"
#include "ManagedResourceInterfaces/OrvBmic/orvbmic.h"

using testing::ElementsAre;

namespace {

constexpr uint8_t CONTROLLER[8] = {};

/// Keeps what it was sent and answers as the test says.
class ScriptedController final : public sim::Device {
  public:
    struct Request {
        kvdrv_passthru_t record;
        std::vector<uint8_t> data;
    };
    /// Fills the record and the buffer; returns the ioctl's result.
    using Script = std::function<int(kvdrv_passthru_t&, std::span<uint8_t>)>;

    std::vector<Request> requests;
    Script script = [](auto&, auto) { return 0; };

    int ioctl(unsigned long request, void* argument) override {
        EXPECT_EQ(request, KVDRV_PASSTHRU);
        auto& record = *static_cast<kvdrv_passthru_t*>(argument);
        std::span const buffer(reinterpret_cast<uint8_t*>(record.buffer), record.size);
        requests.push_back({record, {buffer.begin(), buffer.end()}});
        return script(record, buffer);
    }
};

class Commands : public testing::Test {
  protected:
    std::shared_ptr<sim::Machine> const machine = sim::Machine::make(nlohmann::json::object());
    std::shared_ptr<ScriptedController> const controller = std::make_shared<ScriptedController>();
    int fd = -1;
    kavrel_error_info_t error{};

    void SetUp() override {
        machine->setDevice("/dev/kvdrv/c0d0", controller);
        fd = open("/dev/kvdrv/c0d0", O_RDWR);
        ASSERT_GE(fd, 0);
    }
    void TearDown() override {
        close(fd);
        sim::Machine::unload();
    }
};

using Bytes = std::vector<uint8_t>;

/// A buffer that is long enough for every type of reply.
struct AnyReply {
    uint8_t* buffer;
    template <typename Reply>
    operator Reply*() const {
        return reinterpret_cast<Reply*>(buffer);
    }
};

TEST_F(Commands, SendTheirDescriptorBlocks) {
    enum Direction { Write = 0x60, Read = 0xA0 };
    uint8_t const volume[8] = {0, 0, 0, 0x40};
    uint8_t buffer[8704] = {};
    AnyReply const any{buffer};
    bmic_bus_selector_t scsi;
    bmic_bus_selector_t sas;
    bmic_sense_bus_parameters_init_scsi_box_and_bus(&scsi, 3, 0x104);
    bmic_sense_bus_parameters_init_sas_box_index(&sas, 7);

    auto const expectSent = [&](int result, uint8_t length, uint16_t size, Direction direction, Bytes cdb) {
        EXPECT_EQ(result, 0);
        ASSERT_EQ(controller->requests.size(), 1u);
        kvdrv_passthru_t const record = controller->requests.back().record;
        controller->requests.clear();
        cdb.resize(16);
        EXPECT_EQ(Bytes(std::begin(record.cdb), std::end(record.cdb)), cdb);
        EXPECT_EQ(record.cdb_length, length);
        EXPECT_EQ(record.size, size);
        EXPECT_EQ(record.type, direction);
    };
    expectSent(bmic_identify_controller(fd, CONTROLLER, any, &error), 10, 512, Read,
               {0x26, 0, 0, 0, 0, 0, 0x11, 2, 0, 0});
    expectSent(bmic_sense_subsystem_info(fd, CONTROLLER, any, &error), 10, 1024, Read,
               {0x26, 0, 0, 0, 0, 0, 0x66, 4, 0, 0});
    expectSent(bmic_sense_controller_parameters(fd, CONTROLLER, any, &error), 10, 512, Read,
               {0x26, 0, 0, 0, 0, 0, 0x64, 2, 0, 0});
    expectSent(bmic_posted_write_status(fd, CONTROLLER, any, &error), 10, 512, Read,
               {0x26, 0, 0, 0, 0, 0, 0xC1, 2, 0, 0});
    expectSent(bmic_identify_logical_drive(fd, CONTROLLER, 0x102, any, &error), 10, 512, Read,
               {0x26, 2, 0, 0, 0, 0, 0x10, 2, 0, 1});
    expectSent(bmic_identify_logical_drive_status(fd, CONTROLLER, 2, any, &error), 10, 1536, Read,
               {0x26, 2, 0, 0, 0, 0, 0x12, 6, 0, 0});
    expectSent(bmic_sense_configuration(fd, CONTROLLER, 2, any, &error), 10, 512, Read,
               {0x26, 2, 0, 0, 0, 0, 0x50, 2, 0, 0});
    expectSent(bmic_sense_original_configuration(fd, CONTROLLER, 2, any, &error), 10, 512, Read,
               {0x26, 2, 0, 0, 0, 0, 0x55, 2, 0, 0});
    expectSent(bmic_sense_bus_parameters(fd, CONTROLLER, scsi, buffer, &error), 16, 512, Read,
               {0x26, 0, 0, 0, 3, 4, 0x65});
    expectSent(bmic_sense_bus_parameters(fd, CONTROLLER, sas, buffer, &error), 16, 512, Read,
               {0x26, 0, 0, 0, 0, 7, 0x65});
    expectSent(bmic_identify_physical_device(fd, CONTROLLER, 0x102, buffer, &error), 10, 2048, Read,
               {0x26, 0, 2, 0, 0, 0, 0x15, 8, 0, 1});
    expectSent(bmic_small_identify_physical_device(fd, volume, 0x102, buffer, &error), 10, 512, Read,
               {0x26, 0, 0, 0, 0, 2, 0x15, 2, 0, 1});
    expectSent(bmic_inquiry(fd, CONTROLLER, 0, buffer, 64, &error), 6, 64, Read, {0x12, 0, 0, 0, 64});
    expectSent(bmic_inquiry(fd, CONTROLLER, 0x83, buffer, 64, &error), 6, 64, Read, {0x12, 1, 0x83, 0, 64});
    expectSent(bmic_notify_on_event(fd, CONTROLLER, buffer, &error), 16, 512, Read,
               {0xC0, 0xD0, 0, 0, 0, 0, 0, 1, 0, 0, 2, 0});
    expectSent(bmic_sense_monitor_and_performance_statistics(fd, CONTROLLER, 0x102, 3, buffer, &error), 16,
               256, Read, {0x26, 0, 2, 1, 2, 0, 0xA0, 0, 0, 1});
    expectSent(bmic_sense_erase_progress(fd, CONTROLLER, buffer, &error), 16, 8704, Read,
               {0x26, 0, 0, 0, 0, 0, 0xE4, 0x22});
    expectSent(bmic_get_mirror_drive_pairs_and_parity_drive_groups(fd, CONTROLLER, 2, buffer, 4620, &error),
               16, 4620, Read, {0x26, 2, 0, 0, 0, 0, 0x5D, 0x12, 0x0C});
    expectSent(bmic_pause_background_activity(fd, CONTROLLER, 2, &error), 16, 512, Read,
               {0x26, 0, 0, 0, 0, 1, 0x98});
    expectSent(bmic_resume_background_activity(fd, CONTROLLER, &error), 16, 512, Read,
               {0x26, 0, 0, 0, 0, 0, 0x99});
    expectSent(bmic_fail_physical_drive(fd, CONTROLLER, 0x102, &error), 16, 4, Write,
               {0x27, 0, 0, 0, 0, 0, 0xF1, 0, 4});
    expectSent(bmic_blink_physical_drives(fd, CONTROLLER, buffer, 1024, &error), 16, 1024, Write,
               {0x26, 0, 0, 0, 0, 0, 0x16});
}

TEST_F(Commands, TellTheDriversVerdictFromTheControllers) {
    bmic_identify_controller_t reply;
    controller->script = [](kvdrv_passthru_t& record, auto) {
        record.command_status = 4;
        record.residual_count = 0x10002;
        record.sense_data[31] = 9;
        return 0;
    };
    EXPECT_EQ(bmic_identify_controller(fd, CONTROLLER, &reply, &error), 0);
    EXPECT_EQ(error.command_status, 4u);
    EXPECT_EQ(error.residual_count, 0x10002u);
    EXPECT_EQ(error.sense_data[31], 9);

    controller->script = [](kvdrv_passthru_t& record, auto) {
        record.command_status = 1;
        return -EIO;
    };
    EXPECT_LT(bmic_identify_controller(fd, CONTROLLER, &reply, &error), 0);
    EXPECT_EQ(error.command_status, 4u) << "a failed ioctl leaves the error information alone";
}

TEST_F(Commands, BlinkDrives) {
    uint8_t const set[257] = {1, 0, 1};
    EXPECT_EQ(bmic_blink_physical_drive(fd, CONTROLLER, 256, 50), -1);
    EXPECT_EQ(bmic_blink_physical_drive(fd, CONTROLLER, -1, 50), -1);
    EXPECT_EQ(bmic_blink_physical_drive_set(fd, CONTROLLER, set, 257, 50), -1);
    EXPECT_TRUE(controller->requests.empty());

    EXPECT_EQ(bmic_blink_physical_drive(fd, CONTROLLER, 255, 50), 0);
    EXPECT_EQ(bmic_blink_physical_drive_set(fd, CONTROLLER, set, 3, 50), 0);
    EXPECT_EQ(bmic_stop_blinking_drives(fd, CONTROLLER), 0);
    Bytes one(1024);
    one[0] = 50;
    one[8 + 255] = 1;
    Bytes two(1024);
    two[0] = 50;
    two[8] = two[10] = 1;
    ASSERT_EQ(controller->requests.size(), 3u);
    EXPECT_EQ(controller->requests[0].data, one);
    EXPECT_EQ(controller->requests[1].data, two);
    EXPECT_EQ(controller->requests[2].data, Bytes(1024));

    controller->script = [](kvdrv_passthru_t& record, auto) {
        record.command_status = 4;
        return 0;
    };
    EXPECT_EQ(bmic_stop_blinking_drives(fd, CONTROLLER), -1);
}

class LogicalDriveStatus : public Commands {
  protected:
    bmic_identify_logical_drive_status_t* status = nullptr;
    uint32_t size = 0;

    ~LogicalDriveStatus() override { free(status); }
    int read() { return bmic_identify_logical_drive_status_alloc(fd, CONTROLLER, 2, &status, &size, &error); }
    void answer(std::function<uint32_t(uint16_t size)> const& total, uint16_t commandStatus = 0) {
        controller->script = [=](kvdrv_passthru_t& record, std::span<uint8_t> buffer) {
            uint32_t const length = total(record.size);
            memcpy(&buffer[1020], &length, sizeof(length));
            buffer.back() = 0x5A;
            record.command_status = commandStatus != 0 && record.size != length ? commandStatus : 0;
            return 0;
        };
    }
    std::vector<int> sizes() const {
        std::vector<int> result;
        for (auto const& request : controller->requests) {
            result.push_back(request.record.size);
        }
        return result;
    }
};

TEST_F(LogicalDriveStatus, IsReadInTheSizeThatTheControllerReports) {
    answer([](auto) { return 3000; });
    EXPECT_EQ(read(), 0);
    EXPECT_THAT(sizes(), ElementsAre(1536, 3000));
    EXPECT_EQ(size, 3000u);
    EXPECT_EQ(reinterpret_cast<uint8_t*>(status)[2999], 0x5A);

    // The next read starts with the size of the last one; an underrun makes it smaller, and the one after
    // that can't trust the short buffer.
    answer([](auto) { return 1100; }, KVDRV_UNDERRUN);
    EXPECT_EQ(read(), 0);
    EXPECT_EQ(size, 1100u);
    EXPECT_EQ(read(), 0);
    EXPECT_THAT(sizes(), ElementsAre(1536, 3000, 3000, 1100, 1536, 1100));

    // Another status is the caller's to judge.
    controller->script = [](kvdrv_passthru_t& record, auto) {
        record.command_status = 4;
        return 0;
    };
    EXPECT_EQ(read(), 0);
    EXPECT_NE(status, nullptr);
    EXPECT_EQ(error.command_status, 4u);
}

TEST_F(LogicalDriveStatus, NeverClaimsMoreThanWasRead) {
    answer([](auto) { return 60000; });
    bmic_identify_logical_drive_status_t fixed{};
    EXPECT_EQ(bmic_identify_logical_drive_status(fd, CONTROLLER, 2, &fixed, &error), 0);
    EXPECT_EQ(bmic32_to_cpu(&fixed.dwTotalStructLength), sizeof(fixed));

    answer([](auto) { return 60000; }, 4);
    EXPECT_EQ(read(), 0);
    EXPECT_EQ(bmic32_to_cpu(&status->dwTotalStructLength), size);
}

TEST_F(LogicalDriveStatus, GivesUpOnSizesThatCannotBe) {
    struct Case {
        char const* name;
        std::function<uint32_t(uint16_t)> total;
        uint16_t commandStatus;
        size_t reads;
    };
    Case const cases[] = {
        {"always one more", [](uint16_t size) { return size + 1; }, 0, 4},
        {"overrun without end", [](uint16_t size) { return size == 2000 ? 2001 : 2000; }, KVDRV_OVERRUN, 4},
        {"shorter than the fixed part", [](auto) { return 1023; }, KVDRV_UNDERRUN, 1},
        {"longer than a transfer", [](auto) { return 65536; }, 0, 1},
    };
    for (Case const& test : cases) {
        SCOPED_TRACE(test.name);
        controller->requests.clear();
        answer(test.total, test.commandStatus);
        status = static_cast<bmic_identify_logical_drive_status_t*>(calloc(1, sizeof(*status)));
        size = sizeof(*status);
        EXPECT_EQ(read(), -1);
        EXPECT_EQ(controller->requests.size(), test.reads);
        EXPECT_EQ(status, nullptr);
        EXPECT_EQ(size, 0u);
    }
    controller->script = [](auto&, auto) { return -EIO; };
    EXPECT_LT(read(), 0);
    EXPECT_EQ(status, nullptr);
}

TEST_F(Commands, GrowTheBufferForMirrorPairs) {
    uint32_t total = 30000;
    controller->script = [&](kvdrv_passthru_t& record, std::span<uint8_t> buffer) {
        memcpy(&buffer[516], &total, sizeof(total));
        record.command_status = KVDRV_OVERRUN;
        return 0;
    };
    void* pairs = nullptr;
    uint16_t size = 0;
    EXPECT_EQ(bmic_allocate_and_get_mirror_drive_pairs_and_parity_drive_groups(fd, CONTROLLER, 2, &pairs,
                                                                               &size, &error),
              0);
    free(pairs);
    EXPECT_EQ(size, 23100);
    EXPECT_EQ(controller->requests.size(), 2u);
    EXPECT_EQ(bmic_get_mirror_drive_pairs_and_parity_drive_groups(fd, CONTROLLER, 256, nullptr, 0, &error),
              -1);
    EXPECT_EQ(controller->requests.size(), 2u);
}

}  // namespace
