#include <gmock/gmock.h>

#include <memory>
#include <nlohmann/json.hpp>
#include <optional>
#include <thread>

#include "Brivo/Connections.h"
#include "Logger/LogCapture.h"
#include "Machine/Machine.h"
#include "MakerIds.h"
#include "ManagedResourceAdapters/PowerSupplyMRA/PowerRegisters.h"
#include "ManagedResourceAdapters/PowerSupplyMRA/PowerSupplyMRA.h"
#include "ManagedResourceInterfaces/SmBios/testing/SmBiosTable.h"

namespace {

using nlohmann::json;
using testing::ElementsAre;
using testing::IsEmpty;
using Supply = PowerSupplyMRADataObject;
using Group = PowerSupplyMRARedundancyDataObject;
using Subsystem = PowerSupplyMRASubsystemDataObject;

/// What the getter delivers, or nothing.
template <typename Object, typename T>
std::optional<T> known(Object& object, int (Object::*get)(T&)) {
    T value{};
    return (object.*get)(value) == 0 ? std::optional(value) : std::nullopt;
}
template <typename Object, typename T>
std::optional<T> known(Object const& object, int (Object::*get)(T&) const) {
    T value{};
    return (object.*get)(value) == 0 ? std::optional(value) : std::nullopt;
}

json supplySensor(int instance, json const& more = json::object()) {
    json sensor = {{"name", "Supply " + std::to_string(instance)},
                   {"entity", {10, instance}},
                   {"sensorType", 8},
                   {"eventType", 0x6F}};
    sensor.update(more);
    return sensor;
}

json redundancySensor(json const& more = json::object()) {
    json sensor = {{"type", 2}, {"entity", {0x13, 1}}, {"sensorType", 9}, {"eventType", 0x0B}};
    sensor.update(more);
    return sensor;
}

class PowerSupplyMRATest : public testing::Test {
  protected:
    PowerSupplyMRATest() {
        setTable({smbios::Structure(39, 22), smbios::powerSupply(), smbios::versionIndicator()});
    }
    ~PowerSupplyMRATest() override {
        adapter.reset();
        EXPECT_EQ(brivo::opened, brivo::closed);
    }

    void setTable(smbios::Table const& table) {
        machine->writeFile(smbios::devicePath, smbios::device(table));
    }

    template <typename Object>
    std::vector<Object> all(PowerMRA<Object>* (*factory)(Logger&)) {
        std::unique_ptr<PowerMRA<Object>> const own(factory(logger));
        std::vector<Object> objects;
        Object object(logger);
        for (int result = own->getFirstData(false, &object); result == 0;
             result = own->getNextData(false, &object)) {
            objects.push_back(object);
        }
        return objects;
    }
    /// Connects anew, to a BMC with these records.
    void discover(std::vector<json> const& records) {
        adapter.reset();
        machine->set("/bmc/records", records);
        adapter.reset(powerSupplyMRAFactory(logger));
        supplies = all(powerSupplyMRAFactory);
        groups = all(powerSupplyRedundancyMRAFactory);
        subsystem = all(powerSupplySubsystemMRAFactory).at(0);
    }
    /// The supplies' groups, then each group's id and its three counts, then the supplies needed to run.
    std::string grouping() {
        std::string text;
        for (Supply& supply : supplies) {
            text +=
                std::to_string(known(supply, &Supply::getPowerSupplyRedundancyGroupId).value_or(-1)) + " ";
        }
        for (Group& group : groups) {
            text += "[";
            for (auto const get :
                 {&Group::getPowerSupplyRedundancyGroupId, &Group::getPowerSupplyMinRequiredForRedundancy,
                  &Group::getPowerSupplyMaxSupportedForRedundancy,
                  &Group::getPowerSupplyMinRequiredForRedundancyToRun}) {
                text += std::to_string(known(group, get).value());
            }
            text += "] ";
        }
        return text +
               std::to_string(known(subsystem, &Subsystem::getPowerSupplyMinRequiredToRun).value_or(0));
    }
    /// A supply whose registers 4 and 5 are at address 0x58 of bus 2.
    Supply& supplyWithRegisters(int flags = 2, int supported = 1) {
        discover(
            {supplySensor(1, {{"extension", {{"15", {0x80, 0x58}}, {"42", {flags, 4, 5, supported}}}}})});
        machine->set("/managementProcessor/busDevices",
                     R"([{"bus": 2, "address": 88, "lastChecksum": 0}])"_json);
        setRegisters(0x10, 0);
        return supplies.at(0);
    }
    void setRegisters(int first, int second) {
        machine->set("/managementProcessor/busDevices/0/registers", {{"4", first}, {"5", second}});
    }
    static int extendedStatus(Supply& supply) {
        return known(supply, &Supply::getPowerSupplyExtendedStatus).value();
    }

    LogCapture log;
    Logger logger{"test"};
    std::shared_ptr<sim::Machine> const machine = sim::Machine::make(
        R"({"bmc": {"kind": 17, "manufacturerId": 32473}, "managementProcessor": {}})"_json,
        std::chrono::milliseconds(10));
    std::unique_ptr<PowerSupplyMRA> adapter;
    std::vector<Supply> supplies;
    std::vector<Group> groups;
    Subsystem subsystem;
};

TEST_F(PowerSupplyMRATest, DiscoversByExtensionRecords) {
    discover({
        supplySensor(9, {{"sensorType", 4}}),
        supplySensor(9, {{"eventType", 1}}),
        supplySensor(9, {{"entity", {11, 1}}}),
        supplySensor(1, {{"physloc", {0x76, 1, 2, 3, 4, 5, 6, 0xAB}},
                         {"extension", {{"24", {0x41, 0}}, {"42", {1}}, {"47", {7 << 2 | 3}}}}}),
        supplySensor(2, {{"name", "a Virtual one"}, {"extension", {{"24", {0x41, 0}}, {"42", {1}}}}}),
        supplySensor(3, {{"extension", {{"24", {0x40, 0}}, {"42", {2}}}}}),
        supplySensor(4, {{"extension", {{"24", {0xC1, 0x07}}}}}),
        redundancySensor({{"extension", {{"24", {0x45, 0x18}}}}}),
    });
    EXPECT_EQ("1 1 -1 31 [1223] 4", grouping());
    EXPECT_EQ(4, known(subsystem, &Subsystem::getPowerSupplyMaxPossible));
    ASSERT_EQ(4U, supplies.size());
    EXPECT_EQ(4, supplies[3]._index);

    EXPECT_EQ(7, known(supplies[0], &Supply::getPowerSupplyID));
    EXPECT_EQ("Supply 1", known(supplies[0], &Supply::getPowerSupplyName));
    EXPECT_EQ(1, known(supplies[0], &Supply::getPowerSupplyType));
    EXPECT_EQ("AB-06-05-04-03-02-01-76", known(supplies[0], &Supply::getPhysLocStr));
    EXPECT_EQ("000003-001", known(supplies[0], &Supply::getPowerSupplyPartNumber));
    EXPECT_EQ(std::nullopt, known(supplies[0], &Supply::getPowerSupplySerialNumber));
    EXPECT_EQ(true, known(supplies[0], &Supply::powerSupplyHotPluggable));
    EXPECT_EQ(2, known(supplies[1], &Supply::getPowerSupplyType));
    EXPECT_EQ(false, known(supplies[1], &Supply::powerSupplyHotPluggable));
    EXPECT_EQ(false, known(supplies[2], &Supply::powerSupplyHotPluggable));
}

TEST_F(PowerSupplyMRATest, ReadsTheInventoriesOfPlainSupplies) {
    discover(
        {supplySensor(1), supplySensor(2), supplySensor(3),
         R"({"type": 17, "entity": [10, 1], "fru": {"partNumber": "X", "serialNumber": "Y", "result": -5}})"_json,
         R"({"type": 17, "entity": [10, 2], "fru": {"partNumber": "P2", "serialNumber": "S2"}})"_json,
         R"({"type": 17, "entity": [10, 3], "fru": {"serialNumber": "S3"}})"_json});
    std::vector<std::string> found;
    for (Supply& supply : supplies) {
        found.push_back(std::to_string(known(supply, &Supply::getPowerSupplyID).value()) + " " +
                        known(supply, &Supply::getPowerSupplyPartNumber).value() + " " +
                        known(supply, &Supply::getPowerSupplySerialNumber).value_or("-"));
        EXPECT_EQ(std::nullopt, known(supply, &Supply::powerSupplyHotPluggable));
    }
    EXPECT_THAT(found, ElementsAre("1 000003-001 -", "2 P2 S2", "3 P2 S3"));
    EXPECT_TRUE(log.contains("BMC_FRU_read returned error code fffffffb: "));
}

TEST_F(PowerSupplyMRATest, GroupsByAssociationRecords) {
    struct {
        char const *sensor, *associations, *grouping;
    } const cases[] = {
        {"{}", R"([{"contained": [[10, 1], [10, 2]]}])", "0 0 -1 -1 [0221] 3"},
        {"{}", R"([{"contained": [[10, 1], [10, 2], [10, 3], [10, 4]]}])", "0 0 0 0 [0443] 3"},
        {"{}", R"([{"contained": [[10, 1], [0, 0], [10, 3]]}])", "0 -1 -1 -1 [0111] 4"},
        {"{}", R"([{"contained": [[10, 2], [29, 1], [10, 3]]}])", "-1 0 -1 -1 [0111] 4"},
        {"{}", R"([{"contained": [[29, 1], [10, 3]]}])", "-1 -1 -1 -1 4"},
        {"{}", R"([{"contained": [[10, 1], [10, 3]], "ranges": true}])", "0 0 0 -1 [0332] 3"},
        {"{}", R"([{"contained": [[10, 1], [10, 1], [10, 3], [10, 255]], "ranges": true}])",
         "0 -1 0 0 [0332] 3"},
        {"{}", R"([{"contained": [[10, 1], [10, 2]]}, {"contained": [[10, 3], [10, 4]]}])",
         "0 0 1 1 [0221] [1221] 2"},
        {"{}", R"([{"entity": [19, 2], "contained": [[10, 1], [10, 2]]}])", "-1 -1 -1 -1 4"},
        {"{}", R"([{"entity": [19, 2], "contained": [[10, 1], [10, 2], [19, 1]]}])", "0 0 -1 -1 [0221] 3"},
        {"{}", R"([{"entity": [7, 1], "contained": [[10, 1], [10, 2], [19, 1]]}])", "-1 -1 -1 -1 4"},
        {R"({"entity": [19, 129]})", R"([{"contained": [[10, 1], [10, 2]]}])", "0 0 -1 -1 [0221] 3"},
        {R"({"entity": [7, 1]})", R"([{"entity": [7, 1], "contained": [[10, 1], [10, 2]]}])",
         "-1 -1 -1 -1 4"},
        {R"({"entity": [7, 1], "extension": {}})", R"([{"entity": [7, 1], "contained": [[10, 1], [10, 2]]}])",
         "0 0 -1 -1 [0221] 3"},
    };
    for (auto const& test : cases) {
        std::vector<json> records = {supplySensor(1), supplySensor(2), supplySensor(3), supplySensor(4),
                                     redundancySensor(json::parse(test.sensor))};
        for (json const& association : json::parse(test.associations)) {
            records.push_back(R"({"type": 8, "entity": [19, 1]})"_json);
            records.back().update(association);
        }
        discover(records);
        EXPECT_EQ(test.grouping, grouping()) << test.sensor << test.associations;
    }
}

TEST_F(PowerSupplyMRATest, TellsTheStatusFromTheStateBits) {
    // A negative number is the code of a failed read. The second status is that with a readable inventory.
    struct {
        int states, status, withInventory;
    } const cases[] = {
        {0x01, 1, 1}, {0x00, 6, 1}, {0x02, 6, 3}, {0x05, 5, 5}, {0x07, 5, 5}, {0x0D, 4, 4},
        {0x0F, 4, 4}, {0x09, 4, 4}, {0x0B, 4, 4}, {0x03, 3, 3}, {0x11, 3, 3}, {0x21, 3, 3},
        {0x41, 3, 3}, {0x81, 0, 1}, {-11, 6, 1},  {-5, 0, 0},
    };
    struct {
        int kind, manufacturer;
        bool readable, counts;
    } const inventories[] = {{0x30, 32473, true, true},   {0x33, 32473, true, true},
                             {0x30, 32473, false, false}, {0x34, 32473, true, false},
                             {0x11, 32473, true, false},  {0x30, 343, true, false}};
    for (auto const& inventory : inventories) {
        machine->set("/bmc/kind", inventory.kind);
        machine->set("/bmc/manufacturerId", inventory.manufacturer);
        discover({{{"type", 17}, {"entity", {10, 1}}, {"fru", {{"result", inventory.readable ? 0 : -5}}}},
                  supplySensor(1)});
        for (auto const& test : cases) {
            machine->set("/bmc/records/1/reading",
                         test.states < 0 ? json(test.states) : json{{"states", test.states}});
            int const expected = inventory.counts ? test.withInventory : test.status;
            powerSupplyStatusEnum status{9};
            EXPECT_EQ(expected == 0 ? 1 : 0, supplies.at(0).getPowerSupplyStatus(status));
            EXPECT_EQ(expected, status) << "states " << test.states << ", kind " << inventory.kind;
        }
    }
    EXPECT_TRUE(log.contains("Unexpected MaskedStates value 0x81 for sensor # 0x00, at "));
    EXPECT_TRUE(log.contains("_read_sensor: BMC_sensor_read() return -11"));
}

TEST_F(PowerSupplyMRATest, ReadsTheOutputOfSensorsThatHaveANumber) {
    struct {
        char const* sensor;
        double value;
        std::optional<unsigned> watts;
    } const cases[] = {
        {R"({"factors": [1, 0]})", 135.9, 135},
        {R"({"factors": [0, 1], "unitsFlags": 128})", 0, 0},
        {R"({"factors": [1, 0]})", -3.5, 0},
        {R"({"factors": [1, 0], "unitsFlags": 192})", 135, std::nullopt},
        {R"({"factors": [1, 0], "type": 2})", 135, std::nullopt},
        {"{}", 135, std::nullopt},
    };
    for (auto const& test : cases) {
        discover({supplySensor(1, json::parse(test.sensor))});
        machine->set("/bmc/records/0/reading", {{"value", test.value}, {"states", 1}});
        EXPECT_EQ(test.watts, known(supplies.at(0), &Supply::getPowerSupplyTotalOutputPower)) << test.sensor;
        machine->set("/bmc/records/0/reading", -5);
        EXPECT_EQ(std::nullopt, known(supplies.at(0), &Supply::getPowerSupplyTotalOutputPower));
    }
}

TEST_F(PowerSupplyMRATest, TellsTheRedundancyFromTheStateBits) {
    discover({supplySensor(1), redundancySensor({{"extension", {{"24", {0x45, 0x08}}}}})});
    std::pair<int, int> const cases[] = {{0x01, 1}, {0x21, 4}, {0x22, 4}, {0x02, 3}, {0x08, 3}, {0x14, 3},
                                         {0x05, 2}, {0x40, 2}, {0x80, 2}, {0x00, 0}, {0x101, 0}};
    for (auto const& [states, expected] : cases) {
        machine->set("/bmc/records/1/reading", {{"states", states}});
        EXPECT_EQ(expected,
                  known(groups.at(0), &Group::getPowerSupplyRedundancyState).value_or(PS_REDUNDANCY_UNKNOWN))
            << states;
    }
    machine->set("/bmc/records/1/reading", -11);
    EXPECT_EQ(std::nullopt, known(groups.at(0), &Group::getPowerSupplyRedundancyState));

    Group stale = groups.at(0);
    discover({supplySensor(1), supplySensor(2, {{"reading", {{"states", 1}}}})});
    EXPECT_EQ(std::nullopt, known(stale, &Group::getPowerSupplyRedundancyState));
    EXPECT_TRUE(log.contains("Unexpected Event Reading Type 0x6F: MaskedStates=0x1, at "));
}

TEST_F(PowerSupplyMRATest, TellsTheCauseFromTheRegisters) {
    struct {
        int first, second, status;
    } const cases[] = {
        {0xFF, 0xFF, 5}, {0xEF, 0, 1},    {0x4E, 0, 6},  {0x8E, 0, 6}, {0x0E, 0, 2},        {0x0C, 0, 3},
        {0x08, 0xFF, 4}, {0x20, 0xFF, 7}, {0, 0xFE, 8},  {0, 0xFC, 9}, {0, 0xF8, 10},       {0, 0xF0, 11},
        {0, 0xE0, 12},   {0, 0xC0, 13},   {0, 0x80, 14}, {0, 0, 0},    {0xFF20, 0xFF00, 0},
    };
    Supply& supply = supplyWithRegisters();
    for (auto const& test : cases) {
        setRegisters(test.first, test.second);
        EXPECT_EQ(test.status, extendedStatus(supply)) << test.first << " " << test.second;
    }
    EXPECT_EQ(0xA3, machine->get("/managementProcessor/busDevices/0/lastChecksum"));
}

TEST_F(PowerSupplyMRATest, KeepsTheCauseWhileTheRegistersCannotBeRead) {
    std::pair<char const*, json> const faults[] = {
        {"/busDevices/0/registers", {{"4", 0}}}, {"/busDevices/0/registers", {{"5", 0}}},
        {"/busDevices/0/spoilsChecksum", true},  {"/busDevices/0/bus", 1},
        {"/failing", json::array({114})},        {"/unreachable", true},
    };
    for (auto const& [part, value] : faults) {
        machine->set("/managementProcessor", json::object());
        Supply& supply = supplyWithRegisters();
        EXPECT_EQ(5, extendedStatus(supply));
        setRegisters(0, 0);
        machine->set(std::string("/managementProcessor") + part, value);
        EXPECT_EQ(5, extendedStatus(supply)) << part;
    }
}

TEST_F(PowerSupplyMRATest, ReadsRegistersOnlyWhereThereAreSome) {
    EXPECT_EQ(0, extendedStatus(supplyWithRegisters(1, 1)));
    EXPECT_EQ(0, extendedStatus(supplyWithRegisters(2, 0xE0)));
    for (auto const& [kind, status] : {std::pair{0x10, 0}, {0x13, 5}, {0x14, 0}}) {
        machine->set("/bmc/kind", kind);
        EXPECT_EQ(status, extendedStatus(supplyWithRegisters())) << kind;
    }
    machine->set("/bmc/kind", 0x11);
    discover({supplySensor(1)});
    EXPECT_EQ(0, extendedStatus(supplies.at(0)));
}

TEST_F(PowerSupplyMRATest, TheAccessWordIsASetting) {
    Supply const fresh = supplyWithRegisters();
    auto const isLetIn = [&] {
        Supply supply = fresh;
        return extendedStatus(supply) == 5;
    };
    for (char const* const other :
         {"", "Sixlet", "Eightlet", "Seven77", "Letters more", "Letters\nLetters\n"}) {
        machine->writeFile(ACCESS_WORD_FILE, other);
        EXPECT_TRUE(isLetIn()) << other;
    }
    machine->set("/managementProcessor/accessWord", "Letters");
    EXPECT_FALSE(isLetIn());
    for (char const* const word : {"Letters", "Letters\n", "Letters\r\n"}) {
        machine->writeFile(ACCESS_WORD_FILE, word);
        EXPECT_TRUE(isLetIn()) << word;
    }
    EXPECT_FALSE(log.contains("Letters"));
    EXPECT_FALSE(log.contains(MAKER_REGISTER_ACCESS_WORD));
}

TEST_F(PowerSupplyMRATest, TakesTheFirmwareVersionFromTheFirstSourceThatHasOne) {
    auto const indicator = [](uint16_t type, uint32_t data) {
        return smbios::Structure(216, 13).word(4, type).dword(9, data);
    };
    auto const rom = [](char const* version) { return smbios::Structure(193, 10).text(9, version); };
    auto const version = [&] {
        log.clear();
        discover({});
        return known(subsystem, &Subsystem::getPowerControllerPICFirmwareVersion).value_or("");
    };
    machine->set("/managementProcessor/busDevices", R"([
        {"bus": 0, "address": 48, "registers": {"0": 39168}, "spoilsChecksum": true},
        {"bus": 3, "address": 48, "registers": {"0": 51764}}])"_json);
    std::pair<smbios::Table, char const*> const cases[] = {
        {{rom("7.7"), indicator(4, 0x0105), indicator(4, 0xFF0210), indicator(3, 0x0909)}, "2.16"},
        {{rom("7.7")}, "7.7"},
        {{rom("7.7"), indicator(3, 0x0909)}, "12.10"},
        {{rom("0.0")}, "12.10"},
        {{smbios::Structure(193, 10)}, "12.10"},
        {{indicator(4, 0)}, "12.10"},
        {{smbios::bios()}, "12.10"},
    };
    for (auto const& [table, expected] : cases) {
        setTable(table);
        EXPECT_EQ(expected, version());
    }
    EXPECT_THAT(log.texts(Logger::Level::Error), ElementsAre("Checksum Error", "Vigro transaction error"));

    machine->remove("/managementProcessor/busDevices");
    EXPECT_EQ("12.10", version()) << "the last one stays";
    EXPECT_EQ(9U, log.texts(Logger::Level::Error).size());
}

TEST_F(PowerSupplyMRATest, ThreeAdaptersShareOneConnection) {
    discover({});
    EXPECT_THAT(supplies, IsEmpty());
    EXPECT_EQ(std::nullopt, known(subsystem, &Subsystem::getPowerSupplyMaxPossible));
    adapter.reset();

    machine->set("/bmc/records", json::array({supplySensor(1, {{"reading", {{"states", 1}}}})}));
    uint32_t const opened = brivo::opened;
    machine->set("/bmc/error", -5);
    adapter.reset(powerSupplyMRAFactory(logger));
    machine->remove("/bmc/error");
    std::unique_ptr<PowerSupplySubsystemMRA> second(powerSupplySubsystemMRAFactory(logger));
    std::unique_ptr<PowerSupplyRedundancyMRA> third(powerSupplyRedundancyMRAFactory(logger));
    EXPECT_EQ(opened + 1, brivo::opened);

    Supply supply;
    EXPECT_EQ(0, adapter->getFirstData(false, &supply)) << "the first one has what the second has found";
    EXPECT_EQ(2, adapter->getNextData(false, &supply));
    EXPECT_EQ(2, second->getNextData(false, &subsystem));
    EXPECT_EQ(0, adapter->commitSet(&supply));
    EXPECT_EQ(3, adapter->getFirstData(false, nullptr));
    EXPECT_EQ(3, second->getNextData(false, nullptr));
    EXPECT_EQ(3, third->commitSet(nullptr));

    second.reset();
    third.reset();
    EXPECT_EQ(1, known(supply, &Supply::getPowerSupplyStatus));
    adapter.reset();
    EXPECT_EQ(brivo::opened, brivo::closed);
    EXPECT_EQ(std::nullopt, known(supply, &Supply::getPowerSupplyStatus));
}

TEST_F(PowerSupplyMRATest, ASensorThatIsGoneIsNotRead) {
    discover({redundancySensor({{"extension", {{"24", {0x45, 0x08}}}}})});
    Group group = groups.at(0);
    Supply supply = supplyWithRegisters();
    discover({});
    EXPECT_EQ(std::nullopt, known(supply, &Supply::getPowerSupplyStatus));
    EXPECT_EQ(0, extendedStatus(supply));
    EXPECT_EQ(std::nullopt, known(group, &Group::getPowerSupplyRedundancyState));
}

TEST_F(PowerSupplyMRATest, ReadsWhileTheConnectionComesAndGoes) {
    Supply supply = supplyWithRegisters();
    EXPECT_EQ(5, extendedStatus(supply));
    std::jthread const other([&] {
        for (int i = 0; i < 50; ++i) {
            adapter.reset();
            adapter.reset(powerSupplyMRAFactory(logger));
        }
    });
    for (int i = 0; i < 200; ++i) {
        EXPECT_EQ(5, extendedStatus(supply));
    }
}

}  // namespace
