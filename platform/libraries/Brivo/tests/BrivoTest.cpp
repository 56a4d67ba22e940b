/*
 * Tests the BMC calls against a small described machine that each test gets anew. The fixture
 * makes the machine and opens the connection, the tests change the machine through `machine` to
 * see which calls follow it, and the destructor closes the connection before it unloads the
 * machine.
 */
#include <gmock/gmock.h>

#include <nlohmann/json.hpp>
#include <string>

#include "Brivo/Connections.h"
#include "Brivo/brivo.h"
#include "Machine/Machine.h"

using nlohmann::json;

namespace {

class BrivoTest : public testing::Test {
  protected:
    // Members are initialized before this body runs, so the machine is there when BMC_open looks
    // for the current one.
    BrivoTest() { EXPECT_EQ(BMC_open(&bmc, 0, 98), 0); }
    ~BrivoTest() override {
        BMC_close(&bmc);
        sim::Machine::unload();
    }

    std::shared_ptr<sim::Machine> const machine = sim::Machine::make(R"({"bmc": {
        "kind": 17, "records": [
            {"type": 17, "name": "Supply 1", "entity": [10, 1], "fru": {"serialNumber": "S1", "result": 1537}},
            {"type": 2, "name": "Supply 1", "entity": [10, 1], "sensorType": 8, "physloc": [118, 255, 1],
             "extension": {"24": [65, 8]}, "reading": {"value": 12.5, "states": 9, "raw": [1, 2]}},
            {"type": 8, "entity": [19, 1], "contained": [[10, 1], [10, 4]], "ranges": true}],
        "log": [{"severity": 9, "class": 5, "code": 2, "data": [1, 0]}]}})"_json);
    BMC_t bmc;
};

TEST_F(BrivoTest, ShowsItsRecords) {
    ASSERT_EQ(bmc.recordCount, 3U);
    ASSERT_EQ(bmc.sensorCount, 1U);
    BMC_SDR const& sensor = *bmc.sensors[0];
    EXPECT_EQ(&sensor, &bmc.records[1]);
    EXPECT_STREQ(sensor.name, "Supply 1");
    EXPECT_EQ(sensor.location.byte[2], 1);
    // The description gives 65 and 8 at offset 24, which is 0x18; 65 is 0x41, so the little-endian
    // value is 0x0841.
    EXPECT_EQ(sensor.extension[0x18] | sensor.extension[0x19] << 8, 0x0841);
    EXPECT_EQ(sensor.extension[0x2F], 0);
    EXPECT_EQ(bmc.records[0].extension, nullptr);
    EXPECT_TRUE(bmc.records[2].containsRanges);
    EXPECT_EQ(bmc.records[2].contained[1].instance, 4);
}

TEST_F(BrivoTest, ReadsWhatTheMachineSaysNow) {
    BMC_SDR const* const sensor = bmc.sensors[0];
    BMC_reading reading;
    EXPECT_EQ(BMC_sensor_read(&bmc, sensor, &reading), 0);
    EXPECT_EQ(reading.value, 12.5F);
    EXPECT_EQ(reading.states, 9);
    EXPECT_EQ(reading.raw[1], 2);
    // The sensor pointer stays valid, since only the JSON behind it changes, not the records
    // copied at opening.
    machine->set("/bmc/records/1/reading", -5);
    EXPECT_EQ(BMC_sensor_read(&bmc, sensor, &reading), -5);
    machine->remove("/bmc/records/1/reading");
    EXPECT_EQ(BMC_sensor_read(&bmc, sensor, &reading), BMC_NO_READING);

    BMC_ZML_entry entry{};
    EXPECT_EQ(BMC_ZML_get_entry(&bmc, &entry, 0), 0);
    EXPECT_EQ(entry.number, 0);
    EXPECT_EQ(entry.severity, 9);
    EXPECT_EQ(entry.data[0], 1);
    entry.number = 1;
    EXPECT_EQ(BMC_ZML_get_entry(&bmc, &entry, 0), 0);
    EXPECT_EQ(entry.number, -1);

    // The error is looked up at each access, so it also hits a connection that was opened without
    // one.
    machine->set("/bmc/error", -110);
    EXPECT_EQ(BMC_sensor_read(&bmc, sensor, &reading), -110);
}

TEST_F(BrivoTest, ReadsInventories) {
    BMC_FRU fru;
    BMC_SDR const* const device = BMC_FRU_match(&bmc, 10, 1, 16, 0);
    EXPECT_EQ(device, &bmc.records[0]);
    // The described result 1537 is 0x601, and the serial number is filled in all the same.
    EXPECT_EQ(BMC_FRU_read(&bmc, device, 255, &fru), BMC_FRU_INCOMPLETE);
    EXPECT_EQ(std::string(fru.serialNumber.text, fru.serialNumber.typeLength & 0x3F), "S1");
    EXPECT_EQ(fru.partNumber.typeLength, 0);
    BMC_FRU_free(&fru);
    // No record matches instance 2, so the device is null and the read fails; freeing is still
    // allowed.
    EXPECT_NE(BMC_FRU_read(&bmc, BMC_FRU_match(&bmc, 10, 2, 16, 0), 255, &fru), 0);
    BMC_FRU_free(&fru);
}

TEST_F(BrivoTest, KeepsVariablesBeyondTheConnection) {
    uint8_t buffer[256] = {};
    uint16_t size = sizeof buffer;
    EXPECT_EQ(BMC_EV_get(&bmc, "TDTEST", buffer, &size), BMC_NO_VARIABLE);
    EXPECT_EQ(BMC_EV_set(&bmc, "TDTEST", "\x01\xFF", 2), 0);
    uint32_t const closed = brivo::closed;
    BMC_close(&bmc);
    EXPECT_EQ(brivo::closed, closed + 1);
    EXPECT_EQ(brivo::closed, brivo::opened);
    EXPECT_NE(BMC_EV_get(&bmc, "TDTEST", buffer, &size), 0);

    EXPECT_EQ(BMC_open(&bmc, 0, 97), 0);
    // `size` is still 256 here, because the failed calls before left it alone.
    EXPECT_EQ(BMC_EV_get(&bmc, "TDTEST", buffer, &size), 0);
    EXPECT_EQ(size, 2);
    EXPECT_EQ(buffer[1], 0xFF);
}

}  // namespace
