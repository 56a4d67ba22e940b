/*
 * Runs the adapters against a simulated machine described in JSON and checks what callers get from
 * the data objects. Two fixtures differ in the device node they describe, which makes the factory
 * choose the channel or the BMC; the tests then change single fields and gather or update anew.
 * Expected values are derived from the raw fields in the description, so the two must be changed
 * together. The shared base also checks after each test that BMC connections were closed.
 */
#include <gmock/gmock.h>

#include <ctime>
#include <memory>
#include <nlohmann/json.hpp>
#include <optional>

#include "Brivo/Connections.h"
#include "Logger/LogCapture.h"
#include "Machine/Machine.h"
#include "MakerIds.h"
#include "ManagedResourceAdapters/MPMRA/MPMRA.h"

using nlohmann::json;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

using Data = MPMRADataObject;

/// What the getter delivers, or nothing.
template <typename T>
std::optional<T> known(Data const& data, int (Data::*get)(T&) const) {
    // The getter leaves `value` alone on 1, so it is dropped then and not compared.
    T value{};
    return (data.*get)(value) == 0 ? std::optional(value) : std::nullopt;
}

class MPMRATest : public testing::Test {
  protected:
    explicit MPMRATest(json const& description) : machine(sim::Machine::make(description)) {}
    // Runs before the adapter member is destroyed, so connections must have been closed by the
    // operations themselves, not by the adapter's end.
    ~MPMRATest() override { EXPECT_EQ(brivo::opened, brivo::closed); }

    std::vector<Data> gather() {
        std::vector<Data> all;
        Data data(logger);
        // 2 ends the walk and is not a failure; another result than 0 fails the test. The one
        // object is filled again on each round, so it is copied into the list.
        for (int result = adapter->getFirstData(&data); result != 2; result = adapter->getNextData(&data)) {
            EXPECT_EQ(result, 0);
            all.push_back(data);
        }
        return all;
    }

    // Declared first, so it is in place before the logger and the adapter can write and lasts
    // until they are gone.
    LogCapture log;
    Logger logger{"test"};
    std::shared_ptr<sim::Machine> const machine;
    // Must come after `machine`: the factory looks for the channel's device when it runs, and the
    // simulated one has to exist by then.
    std::unique_ptr<MPMRA> const adapter{mpMRAFactory(logger)};
};

class ChannelTest : public MPMRATest {
  protected:
    ChannelTest() : MPMRATest(description()) {}

    // Static because its result is an argument for the base class, at a time when no part of this
    // object has been constructed.
    static json description() {
        json result = R"({
            "devices": {"/dev/vgrctl-d0ccb0": {}},
            "managementProcessor": {
                "enabled": 1, "hardwareVersion": 3, "generation": 4, "statusLevel": 4,
                "uid": "AB\u0007C\u00e9D", "firmwareVersion": [5, 1],
                "statusFlags": 64, "selfTestErrors": 10, "selfTestMask": 3,
                "nicFlags": 1, "linkState": 2, "mac": [0, 26, 43, 60, 77, 255],
                "address": [10, 0, 1, 200], "subnetMask": [255, 255, 0, 0], "gateway": [10, 0, 1, 1],
                "hostName": "mp-7", "loginThreshold": 300,
                "licensePresent": 1, "licenseKinds": 12, "licenseKey": "ABCDEFGHIJK"},
            "pci": [
                {"bus": 1, "vendorId": 1, "subsystemId": 3381},
                {"bus": 2, "subsystemId": 3381},
                {"domain": 1, "bus": 26, "device": 3, "function": 2},
                {"bus": 4, "subsystemId": 1}]})"_json;
        // Packs 2011-07-14 23:45:59 in the layout that getMPFW() takes apart: year from bit 26,
        // month 22, day 17, hour 12, minute 6, second 0.
        result["managementProcessor"]["firmwareDate"] =
            (2011 - 1990) << 26 | 7 << 22 | 14 << 17 | 23 << 12 | 45 << 6 | 59;
        // Just the third device gets both ids right. The others have a foreign vendor, no vendor,
        // or the maker's vendor with another subsystem, and must be left out.
        result["pci"][2]["vendorId"] = makerPciVendorId;
        result["pci"][2]["subsystemId"] = managementProcessorIds[1].subDevice;
        result["pci"][3]["vendorId"] = makerPciVendorId;
        return result;
    }
    // `field` is the last part of a JSON pointer, so a single value changes and the rest of the
    // processor stays.
    void set(char const* field, json value) {
        machine->set(std::string("/managementProcessor/") + field, std::move(value));
    }
    Data first() {
        // The channel adapter reports one record even when the processor can't be reached.
        std::vector<Data> const all = gather();
        EXPECT_EQ(all.size(), 1U);
        return all.at(0);
    }
};

// Returns void because ASSERT_EQ leaves the function by a plain return.
void expectPCIFunction(Data const& data) {
    auto const functions = known(data, &Data::getPCIInfo).value();
    ASSERT_EQ(functions.size(), 1U);
    EXPECT_EQ(functions[0].domain, 1U);
    EXPECT_EQ(functions[0].bus, 26U);
    EXPECT_EQ(functions[0].device, 3U);
    EXPECT_EQ(functions[0].function, 2U);
}

TEST_F(ChannelTest, ReadsTheWholeRecord) {
    Data const data = first();
    EXPECT_EQ(known(data, &Data::getMPEnabled), MP_ENABLED);
    EXPECT_EQ(known(data, &Data::getMPType), MP_TYPE_INTEGRATED_4);
    EXPECT_EQ(known(data, &Data::getMPProductName), "Integrated Dusken 4 (Vigro4)");
    EXPECT_EQ(known(data, &Data::getMPNICCondition), MP_NIC_OK);
    EXPECT_THAT(known(data, &Data::getMPProtocols).value(), ElementsAre(0));
    // The control character and both UTF-8 bytes of the accented letter are removed.
    EXPECT_EQ(known(data, &Data::getMPUID), "ABCD");
    EXPECT_EQ(known(data, &Data::getMPHostName), "mp-7");
    EXPECT_EQ(known(data, &Data::getMPIPv4Addr), "10.0.1.200");
    EXPECT_EQ(known(data, &Data::getMPIPv4SubnetMask), "255.255.0.0");
    EXPECT_EQ(known(data, &Data::getMPIPv4GatewayAddr), "10.0.1.1");
    // The channel adapter doesn't fill IPv6 values, so the getter answers 1.
    EXPECT_EQ(known(data, &Data::getMPIPv6Addr), std::nullopt);
    EXPECT_EQ(known(data, &Data::getMPPermanentAddr), "001A2B3C4DFF");
    EXPECT_EQ(known(data, &Data::getMPURL), "https://10.0.1.200");
    // The simulated version lists the minor number first: {5, 1} is 1.05.
    EXPECT_EQ(known(data, &Data::getMPFWVer), "1.05");
    EXPECT_EQ(known(data, &Data::getMPHWVer), 3U);
    // Kinds 12 has bit 2 as its lowest set bit, and 2 + 2 is 4. Bit 3 is ignored.
    EXPECT_EQ(known(data, &Data::getMPLicense), 4);
    EXPECT_EQ(known(data, &Data::getMPLicenseKey), "ABCDE-FGHIJ-K");
    EXPECT_EQ(known(data, &Data::getMPHackerAttemptThreshold), 300);
    EXPECT_EQ(known(data, &Data::getMPHackerAttemptThresholdExceeded), true);
    // Errors 10 under mask 3 leave 2, as binary 1010 and 0011 share one bit.
    EXPECT_EQ(known(data, &Data::getMPSelfTestError), 2U);
    EXPECT_EQ(known(data, &Data::getMPInterfaceError), false);
    expectPCIFunction(data);
    // The bus is logged in hexadecimal, so 26 appears as 1a.
    EXPECT_TRUE(log.contains("formatted PCI ID 0001:1a:03.2"));

    // The adapter reads the packed date as local time and localtime turns it back, so the text is
    // the same in whatever time zone the test runs.
    time_t const date = known(data, &Data::getMPDate).value();
    char text[32];
    std::strftime(text, sizeof text, "%F %T", std::localtime(&date));
    EXPECT_STREQ(text, "2011-07-14 23:45:59");
}

TEST_F(ChannelTest, ReportsAnEmptyRecordWhenSomethingIsMissing) {
    // Each case starts from this copy, so that changes don't add up.
    json const complete = machine->get("/managementProcessor");
    // The failing numbers are the low bytes of the packet names in decimal: 50 is 0x32, 103 is
    // 0x67. They cover the five requests one by one. The last two cases are answered in full, but
    // by a processor that has no full record.
    for (json const& change :
         {R"({"failing": [2]})"_json, R"({"failing": [50]})"_json, R"({"failing": [103]})"_json,
          R"({"failing": [110]})"_json, R"({"failing": [93]})"_json, R"({"unreachable": true})"_json,
          R"({"hardwareVersion": 1})"_json, R"({"statusLevel": 3})"_json}) {
        SCOPED_TRACE(change);
        json processor = complete;
        processor.update(change);
        machine->set("/managementProcessor", processor);
        Data const data = first();
        EXPECT_EQ(known(data, &Data::getMPEnabled), MP_DISABLED);
        // An empty record's type has no row in the table of names, so the getter returns 1.
        EXPECT_EQ(known(data, &Data::getMPProductName), std::nullopt);
        EXPECT_EQ(known(data, &Data::getMPNICCondition), MP_NIC_DISABLED);
        EXPECT_EQ(known(data, &Data::getMPURL), "https://0.0.0.0");
        EXPECT_EQ(known(data, &Data::getMPFWVer), "0.0");
        EXPECT_EQ(known(data, &Data::getMPDate), std::nullopt);
        EXPECT_EQ(known(data, &Data::getMPLicenseKey), std::nullopt);
        // The PCI functions don't depend on the channel and are there in an empty record too.
        expectPCIFunction(data);
    }
}

TEST_F(ChannelTest, TellsTheNicCondition) {
    json const complete = machine->get("/managementProcessor");
    // `gathered` is the condition in a new record, `refreshed` the one after an update that asks
    // for the NIC packet alone. They part where the processor's state or its self-test matters: a
    // disabled processor gives 3 and then 2, and a failed NIC test 6 and then 5. 2048 is bit 11,
    // which takes effect just when the mask lets it through; the fixture's mask of 3 hides it.
    struct {
        char const* change;
        int gathered;
        int refreshed;
    } const cases[] = {
        {R"({"enabled": 2})", 3, 2},
        {R"({"nicFlags": 32})", 3, 3},
        {R"({"nicFlags": 33, "linkState": 3})", 4, 4},
        {R"({"selfTestErrors": 2048, "selfTestMask": 2048, "linkState": 4})", 6, 5},
        {R"({"selfTestErrors": 2048, "linkState": 4})", 5, 5},
        {R"({"linkState": 3})", 6, 6},
        {R"({"linkState": 1})", 0, 0},
        {R"({"failing": [50]})", 3, 3},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.change);
        json processor = complete;
        processor.update(json::parse(c.change));
        machine->set("/managementProcessor", processor);
        Data data = first();
        EXPECT_EQ(known(data, &Data::getMPNICCondition), c.gathered);
        // No case is gathered as MP_NIC_OK, so the processor's real address must not show.
        EXPECT_EQ(known(data, &Data::getMPIPv4Addr), "0.0.0.0");
        // The update returns the condition itself, not a result code. In the last case the NIC
        // stays silent and the old 3 is kept.
        EXPECT_EQ(adapter->getUpdatedNicStatus(&data), c.refreshed);
        EXPECT_EQ(known(data, &Data::getMPNICCondition), c.refreshed);
    }
}

TEST_F(ChannelTest, ReadsTextsThatFillTheirFields) {
    set("uid", std::string(30, 'u'));
    set("hostName", std::string(228, 'h'));
    set("licenseKey", std::string(100, 'k'));
    // The three texts set above must arrive whole, without losing a last character or running on
    // into the next field.
    Data const data = first();
    EXPECT_EQ(known(data, &Data::getMPUID), std::string(30, 'u'));
    EXPECT_EQ(known(data, &Data::getMPHostName), std::string(228, 'h'));
    std::string const key = known(data, &Data::getMPLicenseKey).value();
    // 100 characters make 20 groups with 19 hyphens between them.
    EXPECT_EQ(key.size(), 119U);
    EXPECT_TRUE(key.ends_with("-kkkkk"));
    // The key must not reach the log in any grouping.
    EXPECT_FALSE(log.contains("kkkkk"));
}

TEST_F(ChannelTest, RenewsPartsAndKeepsThemWhenNothingAnswers) {
    Data data = first();
    set("firmwareVersion", json{10, 2});
    set("selfTestErrors", 1);
    set("statusFlags", 0);
    EXPECT_EQ(adapter->getUpdatedMPFW(&data), 0);
    EXPECT_EQ(adapter->getUpdatedMPStatus(&data), 0);
    // {10, 2} is minor 10 and major 2. Two digits need no padding.
    EXPECT_EQ(known(data, &Data::getMPFWVer), "2.10");
    EXPECT_EQ(known(data, &Data::getMPSelfTestError), 1U);
    EXPECT_EQ(known(data, &Data::getMPHackerAttemptThresholdExceeded), false);

    set("failing", json{2});
    EXPECT_EQ(adapter->getUpdatedMPFW(&data), 3);
    // Unlike the firmware update, the status update succeeds without an answer, because the
    // interface error is what it has to report.
    EXPECT_EQ(adapter->getUpdatedMPStatus(&data), 0);
    EXPECT_EQ(known(data, &Data::getMPFWVer), "2.10");
    EXPECT_NE(known(data, &Data::getMPDate), std::nullopt);
    EXPECT_EQ(known(data, &Data::getMPInterfaceError), true);
    // The value from the last answer survives beside the interface error.
    EXPECT_EQ(known(data, &Data::getMPSelfTestError), 1U);
}

TEST_F(ChannelTest, WritesTheHostNameIntoTheServerInformation) {
    // Filled with 'x' so that a write outside the name's field would show.
    std::vector<uint8_t> information(374, 'x');
    set("serverInformation", information);
    EXPECT_EQ(adapter->setOSHostNameInMP(std::string(60, 'n')), 0);
    // The name has room for 49 characters and a closing zero, so the 60 are cut. Bytes from 50 on
    // must still be 'x'.
    std::fill_n(information.begin(), 49, 'n');
    information[49] = 0;
    EXPECT_EQ(machine->get("/managementProcessor/serverInformation"), json(information));

    EXPECT_EQ(adapter->setOSHostNameInMP("short"), 0);
    // The rest of the field must be zeroed, or the tail of the longer name would remain behind
    // "short".
    std::fill_n(information.begin(), 49, 0);
    std::ranges::copy("short", information.begin());
    EXPECT_EQ(machine->get("/managementProcessor/serverInformation"), json(information));
    EXPECT_THAT(log.texts(Logger::Level::Error), IsEmpty());

    set("setServerInformationStatus", 1);
    // Here the information is read but writing it is refused. The result is 0 all the same, and
    // the failure shows in the log alone.
    EXPECT_EQ(adapter->setOSHostNameInMP("late"), 0);
    set("getServerInformationStatus", 1);
    // Now the read fails, so nothing is sent, and the log gets the other message.
    EXPECT_EQ(adapter->setOSHostNameInMP("later"), 0);
    // Neither refused name has changed the stored block.
    EXPECT_EQ(machine->get("/managementProcessor/serverInformation"), json(information));
    EXPECT_THAT(log.texts(Logger::Level::Error),
                ElementsAre("Failed to set server info", "Failed to get server info"));
}

// This description has a differently named device node, so the factory falls back to the BMC. Two
// firmware entries precede the right one to test the choice by name and by flags. The second
// channel lacks a usable host name and the first a usable URL, which brings out both fallbacks.
class BmcTest : public MPMRATest {
  protected:
    BmcTest()
        : MPMRATest(R"({"devices": {"/dev/vgrctl-d0ccb1": {}}, "bmc": {
        "firmware": [
            {"name": "PIC", "version": "9"},
            {"name": "Vigro spare", "version": "8", "imageFlags": [0, 1]},
            {"name": "BMC firmware 123", "version": "1.23.456-release", "imageFlags": [1, 1]}],
        "lanChannels": [
            {"state": 2, "address": [10, 0, 0, 1], "subnetMask": [255, 0, 0, 0], "gateway": [10, 0, 0, 254],
             "mac": [0, 26, 43, 60, 77, 255], "addressText": "10.0.0.1", "hostName": "mp", "url": "x"},
            {"state": 1, "address": [10, 0, 0, 2], "addressText": "10.0.0.2", "hostName": "-",
             "url": "http://two"}]}})"_json) {}
};

TEST_F(BmcTest, ReportsARecordForEachLanChannel) {
    std::vector<Data> const all = gather();
    ASSERT_EQ(all.size(), 2U);
    EXPECT_EQ(known(all[0], &Data::getMPEnabled), MP_ENABLED);
    EXPECT_EQ(known(all[0], &Data::getMPUID), "001A2B3C4DFF");
    EXPECT_EQ(known(all[0], &Data::getMPIPv4Addr), "10.0.0.1");
    EXPECT_EQ(known(all[0], &Data::getMPIPv4SubnetMask), "255.0.0.0");
    EXPECT_EQ(known(all[0], &Data::getMPIPv4GatewayAddr), "10.0.0.254");
    // The URL "x" is too short to count, so one is built from the address text.
    EXPECT_EQ(known(all[0], &Data::getMPURL), "https://10.0.0.1");
    // State 2 alone means enabled; this channel has 1.
    EXPECT_EQ(known(all[1], &Data::getMPEnabled), MP_DISABLED);
    EXPECT_EQ(known(all[1], &Data::getMPIPv4Addr), "10.0.0.2");
    EXPECT_EQ(known(all[1], &Data::getMPURL), "http://two");
    for (Data const& data : all) {
        // The second channel's name is "-", so it keeps the first one's.
        EXPECT_EQ(known(data, &Data::getMPHostName), "mp");
        // "PIC" fails by its name and "Vigro spare" by its flags {0, 1}, which leaves the third
        // entry.
        EXPECT_EQ(known(data, &Data::getMPFWVer), "1.23.456-release");
    }
}

TEST_F(BmcTest, TellsProcessorsByTheController) {
    // Kind 18 changes the type just for the maker's unlisted product, but withholds the channel's
    // URL for the maker's other products too. The last row shows that a foreign manufacturer gets
    // neither effect. An empty brace in `protocols` is code 0.
    struct {
        int manufacturer;
        int product;
        int kind;
        int type;
        std::vector<mpProtoEnum> protocols;
        char const* url;
    } const cases[] = {
        {makerManufacturerId, productKX420t, 18, 7, {{}, mpProtoEnum{2}, mpProtoEnum{1}}, "https://10.0.0.2"},
        {makerManufacturerId, productStalwart1, 17, 5, {{}, mpProtoEnum{2}}, "http://two"},
        {makerManufacturerId, 1, 18, 8, {{}, mpProtoEnum{2}}, "https://10.0.0.2"},
        {makerManufacturerId, 1, 17, 6, {{}, mpProtoEnum{2}}, "http://two"},
        {1, productKX420t, 18, 6, {{}, mpProtoEnum{2}}, "http://two"},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.type);
        machine->set("/bmc/manufacturerId", c.manufacturer);
        machine->set("/bmc/productId", c.product);
        machine->set("/bmc/kind", c.kind);
        // The second channel is taken because its own URL is usable, so a built one reveals that
        // the URL was withheld.
        Data const data = gather().at(1);
        EXPECT_EQ(known(data, &Data::getMPType), c.type);
        EXPECT_EQ(known(data, &Data::getMPProtocols), c.protocols);
        EXPECT_EQ(known(data, &Data::getMPURL), c.url);
    }
}

TEST_F(BmcTest, KeepsTheFirmwareVersionItCantReadAnew) {
    Data data = gather().at(0);
    // Taken before the version is changed, so the cases below bring the old version back into the
    // simulation, and a record that still says "2" was really left alone.
    json const complete = machine->get("/bmc");
    machine->set("/bmc/firmware/2/version", "2");
    EXPECT_EQ(adapter->getUpdatedMPFW(&data), 0);
    // Three ways to have no version: no firmware entry, no LAN channel, and a BMC that can't be
    // opened.
    for (json const& change :
         {R"({"firmware": []})"_json, R"({"lanChannels": []})"_json, R"({"error": -110})"_json}) {
        json bmc = complete;
        bmc.update(change);
        machine->set("/bmc", bmc);
        EXPECT_EQ(adapter->getUpdatedMPFW(&data), 3);
        EXPECT_EQ(known(data, &Data::getMPFWVer), "2");
    }
}

TEST_F(BmcTest, ReportsAnEmptyRecordOnlyWhenThereIsNoConnection) {
    machine->set("/bmc/error", -110);
    std::vector<Data> const unreachable = gather();
    ASSERT_EQ(unreachable.size(), 1U);
    EXPECT_EQ(known(unreachable[0], &Data::getMPURL), "https://0.0.0.0");
    // A single message although gather() calls the adapter twice: going on to the end of the list
    // doesn't open the BMC again.
    EXPECT_THAT(log.texts(Logger::Level::Error), ElementsAre("BMC_open failed: Connection timed out"));
    machine->remove("/bmc/error");
    machine->set("/bmc/lanChannels", json::array());
    // An open BMC without channels is no error; the walk ends at once, without an empty record.
    EXPECT_THAT(gather(), IsEmpty());
    EXPECT_EQ(adapter->getFirstData(nullptr), 3);
}

}  // namespace
