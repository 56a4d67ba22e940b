#include <cxxabi.h>
#include <gmock/gmock.h>
#include <unistd.h>

#include <filesystem>
#include <nlohmann/json.hpp>
#include <optional>

#include "Logger/LogCapture.h"
#include "Machine/Machine.h"
#include "ManagedResourceAdapters/EthernetMRA/EthernetMRA.h"

using nlohmann::json;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

namespace {

using Adapter = EthernetAdapterDataObject;
using Port = EthernetPort;

template <typename Object, typename Value>
std::optional<Value> known(Object const& object, int (Object::*getter)(Value&) const) {
    Value value{};
    return (object.*getter)(value) == 0 ? std::optional(value) : std::nullopt;
}

json interface(char const* name, int bus, int device = 0, int function = 0) {
    return {{"name", name}, {"bus", bus}, {"device", device}, {"function", function}, {"link", "up"}};
}

class EthernetMRATest : public testing::Test {
  protected:
    ~EthernetMRATest() override {
        _ethdata.clear();
        _ipv4Addr.clear();
        _ipv6Addr.clear();
    }

    std::vector<Adapter> discover() {
        mra.reset();
        mra.reset(ethernetMRAFactory(logger));
        std::vector<Adapter> adapters;
        Adapter adapter(logger);
        for (int result = mra->getFirstData(false, adapter); result == 0;
             result = mra->getNextData(false, adapter)) {
            adapters.push_back(adapter);
        }
        EXPECT_EQ(mra->getNextData(false, adapter), 2);
        return adapters;
    }
    std::vector<Adapter> discover(std::vector<json> const& interfaces) {
        machine->set("/ethernet/interfaces", interfaces);
        return discover();
    }
    /// "controller slot.subslot: port=name …" for each adapter.
    static std::vector<std::string> layout(std::vector<Adapter> const& adapters) {
        std::vector<std::string> lines;
        for (Adapter const& adapter : adapters) {
            physloc_t const location = *known(adapter, &Adapter::getPhysLoc);
            std::string line = std::to_string(*known(adapter, &Adapter::getControllerNumber)) + ' ' +
                               std::to_string(location.byte[2]) + '.' + std::to_string(location.byte[1]) +
                               ':';
            for (Port const& port : adapter._ports) {
                line += ' ' + std::to_string(*known(port, &Port::getPortNumber)) + '=' +
                        *known(port, &Port::getOsDeviceName);
            }
            lines.push_back(line);
        }
        return lines;
    }
    void set(int interface, std::string const& key, json const& value) {
        machine->set("/ethernet/interfaces/" + std::to_string(interface) + '/' + key, value);
    }
    Port firstPort() { return discover().at(0)._ports.at(0); }

    LogCapture log;
    Logger logger{"test"};
    std::shared_ptr<sim::Machine> const machine = sim::Machine::load(SUITE_MACHINES "/sample");
    std::unique_ptr<EthernetMRA> mra;
};

TEST_F(EthernetMRATest, FindsTheSamplesAdapters) {
    _ethdata = {{"eth2", 9000}, {"eth0", 1500}, {"eth2", 1}};
    auto const adapters = discover();
    ASSERT_THAT(layout(adapters), ElementsAre("1 0.1: 1=eth0 2=eth1", "2 3.255: 1=eth2"));

    Adapter const& card = adapters[1];
    EXPECT_EQ(known(card, &Adapter::getModel), "Orvane Ethernet Adapter");
    EXPECT_EQ(known(card, &Adapter::getManufacturer), "Orvane");
    EXPECT_EQ(known(card, &Adapter::getHardwareVersion), "02");
    EXPECT_EQ(known(card, &Adapter::getFirmwareVersion), "4.1.9");
    EXPECT_EQ(known(card, &Adapter::getDriverName), "orvnet10");
    EXPECT_EQ(known(card, &Adapter::getDriverVersion), "2.0.7");
    EXPECT_EQ(known(card, &Adapter::getVendorId), 32473U);
    EXPECT_EQ(known(card, &Adapter::getDeviceId), 5649U);
    EXPECT_EQ(known(card, &Adapter::getAdapterStatus), 2);
    EXPECT_EQ(known(card._ports[0], &Port::getPortMaxFrameSize), 9000U);
    EXPECT_EQ(known(card._ports[0], &Port::getAutoSense), false);
    EXPECT_THAT(card._ports[0].getCapabilities(), IsEmpty());

    Port const& second = adapters[0]._ports[1];
    EXPECT_EQ(known(second, &Port::getPortMaxFrameSize), std::nullopt);
    EXPECT_EQ(known(second, &Port::getPermanentAddress), "02:00:5E:10:00:02");
    EXPECT_THAT(second._networkAddresses, ElementsAre("02:00:5E:10:00:02"));
    EXPECT_EQ(known(second, &Port::getPortPciInfo)->function, 1U);
    EXPECT_EQ(known(second, &Port::getAutoSense), true);
    EXPECT_EQ(known(second, &Port::getFullDuplex), true);
    EXPECT_THAT(second.getCapabilities(), ElementsAre(3));
    EXPECT_THAT(second.getEnabledCapabilities(), IsEmpty());
    EXPECT_THAT(adapters[0]._ports[0].getEnabledCapabilities(), ElementsAre(3));
}

TEST_F(EthernetMRATest, GroupsCardsBySlotAndEmbeddedControllersByDevice) {
    machine->set("/pci", R"([{"bus": 8, "device": 1, "slot": 3}, {"bus": 9, "device": 2, "slot": 3},
                             {"bus": 10, "slot": 4}, {"bus": 3, "slot": 0}, {"bus": 3, "function": 1, "slot": 0},
                             {"bus": 3, "device": 1, "slot": 0}])"_json);
    EXPECT_THAT(layout(discover({interface("c1", 8, 1), interface("d1", 10), interface("c2", 9, 2)})),
                ElementsAre("1 3.255: 1=c1 2=c2", "2 4.255: 1=d1"));
    EXPECT_THAT(layout(discover({interface("a1", 3), interface("b1", 3, 1), interface("a2", 3, 0, 1)})),
                ElementsAre("1 0.1: 1=a1 2=a2", "2 0.2: 1=b1"));

    json otherSegment = interface("e1", 3);
    otherSegment["domain"] = 1;
    EXPECT_THAT(layout(discover({interface("a1", 3), otherSegment})),
                ElementsAre("1 0.1: 1=a1", "2 0.2: 1=e1"));

    auto const unknown = discover({interface("x", 20), interface("y", 21)});
    ASSERT_THAT(layout(unknown), ElementsAre("1 0.1: 1=x", "2 0.2: 1=y"));
    EXPECT_EQ(known(unknown[0], &Adapter::getModel), std::nullopt);
    EXPECT_EQ(known(unknown[0]._ports[0], &Port::getPortPciProductStr), std::nullopt);
}

TEST_F(EthernetMRATest, HasNoAdaptersWithoutNetworkData) {
    machine->set("/ethernet/failing", {"networkData"});
    EXPECT_THAT(discover(), IsEmpty());
    EXPECT_TRUE(log.contains("No network data retrieved"));
}

TEST_F(EthernetMRATest, TellsALinkAlikeAtTheDiscoveryAndAfterAChange) {
    struct Case {
        json link, speed, failing;
        int state, status;
        std::optional<uint64_t> bitsPerSecond;
    } const cases[] = {
        {"down", 10000, {}, 3, 6, {}},
        {"up", 10000, {}, 2, 2, 10'000'000'000},
        {{}, 10000, {}, 0, 0, {}},
        {"up", {}, {}, 2, 2, {}},
        {"up", 100, {"linkStatus"}, 0, 0, {}},
        {"up", 100, {"settings"}, 2, 2, {}},
    };
    Port copy = firstPort();
    for (Case const& c : cases) {
        SCOPED_TRACE(&c - cases);
        set(0, "link", c.link);
        set(0, "speed", c.speed);
        set(0, "failing", c.failing);
        EXPECT_TRUE(copy.refresh());
        EXPECT_FALSE(copy.refresh());
        for (Port const& port : {copy, firstPort()}) {
            EXPECT_EQ(known(port, &Port::getPortState), c.state);
            EXPECT_EQ(known(port, &Port::getPortStatus), c.status);
            EXPECT_EQ(known(port, &Port::getPortSpeed), c.bitsPerSecond);
            EXPECT_EQ(known(port, &Port::getPortSupportedSpeed), c.bitsPerSecond);
        }
    }
}

TEST_F(EthernetMRATest, KnowsThePortTypes) {
    struct Case {
        int speed;
        char const* medium;
        int type;
    } const cases[] = {{10, "copper", 50},   {100, "fibre", 52},    {1000, "copper", 53},
                       {1000, "fibre", 102}, {1000, "other", 0},    {2500, "copper", 0},
                       {2500, "fibre", 102}, {10000, "copper", 55}, {10000, "fibre", 55}};
    for (Case const& c : cases) {
        set(0, "speed", c.speed);
        set(0, "medium", c.medium);
        EXPECT_EQ(known(firstPort(), &Port::getPortType), c.type) << c.speed << c.medium;
    }
    set(0, "failing", {"linkStatus"});
    EXPECT_EQ(known(firstPort(), &Port::getPortType), 55) << "the settings are the gathered record's";
    set(0, "failing", {});
    set(0, "link", {});
    EXPECT_EQ(known(firstPort(), &Port::getPortType), 0);
}

TEST_F(EthernetMRATest, NumbersThePortsOfAPartitionedAdapter) {
    std::vector<json> interfaces;
    for (int const function : {1, 4, 5, 6}) {
        interfaces.push_back(interface("eth", 3, 0, function));
        interfaces.back()["partitioned"] = function != 6;
    }
    std::vector<int> numbers;
    for (auto const adapters = discover(interfaces); Port const& port : adapters.at(0)._ports) {
        numbers.push_back(*known(port, &Port::getVirtualPortNumber));
    }
    EXPECT_THAT(numbers, ElementsAre(1, 3, 3, 0));
}

TEST_F(EthernetMRATest, CountersAreValidWhileTheyCanBeRead) {
    Port port = firstPort();
    set(0, "failing", {"statistics"});
    EXPECT_FALSE(port.refresh());
    EXPECT_FALSE(known(port, &Port::getEthStats));

    set(0, "failing", {});
    set(0, "counters", {{"bytesReceived", UINT64_MAX}, {"lateCollisions", 0x1'0000'0007}});
    time_t const before = time(nullptr);
    port.refresh();
    auto const counters = known(port, &Port::getEthStats);
    ASSERT_TRUE(counters);
    EXPECT_EQ(counters->bytesReceived, UINT64_MAX);
    EXPECT_EQ(counters->lateCollisions, 7U);
    EXPECT_EQ(counters->osDeviceName, "eth0");
    EXPECT_GE(counters->sampleTime, before);
}

TEST_F(EthernetMRATest, OneUpdateSeesEveryChangeAndLeavesTheCopiesAlone) {
    auto const adapters = discover();
    auto const event = [&] { return mra->updateAll() == 0 && mra->ethEventDetected(); };
    EXPECT_FALSE(event());
    for (int const interface : {0, 1, 2}) {
        set(interface, "link", "down");
    }
    EXPECT_TRUE(event());
    EXPECT_FALSE(event());
    set(0, "link", "up");
    EXPECT_TRUE(event());
    EXPECT_EQ(known(adapters[1]._ports[0], &Port::getPortStatus), 2);
}

TEST_F(EthernetMRATest, AsksForAReloadWhenTheSetOfInterfacesChanges) {
    json const a = interface("a", 3), b = interface("b%n", 8), c = interface("c", 9);
    auto const reloads = [&](std::vector<json> const& interfaces) {
        machine->set("/ethernet/interfaces", interfaces);
        return mra->forceReload();
    };
    discover({a, b});
    EXPECT_FALSE(reloads({b, a}));
    EXPECT_TRUE(reloads({a, b, c}));
    EXPECT_TRUE(log.contains("New os device name: 'c' was detected"));
    EXPECT_TRUE(reloads({a, nullptr}));
    EXPECT_TRUE(log.contains("Os device name: 'b%n' seemd to be removed"));
}

TEST_F(EthernetMRATest, ThePortThatRefreshesFirstTakesAllAddresses) {
    _ipv4Addr = {{"k0", {"10.0.0.1", "255.0.0.0"}}, {"k1", {"192.0.2.7", "255.255.255.0"}}};
    _ipv6Addr = {{"k0", {"2001:db8::7", 64}}};
    auto ports = discover().at(0)._ports;
    EXPECT_THAT(ports[0].getIPv4Addresses(), SizeIs(2));
    EXPECT_EQ(known(ports[0], &Port::getAddressOrigin), 4);
    EXPECT_THAT(ports[1].getIPv4Addresses(), IsEmpty());
    EXPECT_THAT(ports[1].getIPv6Addresses(), IsEmpty());
    EXPECT_EQ(known(ports[1], &Port::getAddressOrigin), 0);

    _ipv4Addr = {{"k0", {"10.0.0.2", "255.0.0.0"}}};
    EXPECT_FALSE(ports[0].refresh());
    ASSERT_THAT(ports[0].getIPv4Addresses(), SizeIs(1));
    EXPECT_EQ(ports[0].getIPv4Addresses()[0].ipv4.address, "10.0.0.2");
    EXPECT_THAT(ports[0].getIPv6Addresses(), SizeIs(1));
    EXPECT_EQ(known(ports[0], &Port::getAddressOrigin), 3);
}

TEST_F(EthernetMRATest, FindsTheOriginOfAnAddressInTheLeases) {
    machine->writeFile("/var/lib/dhcp/a.leases~",
                       "\n  fixed-address   10.1.2.3;  \n  # fixed-address 10.1.2.4;\n"
                       "fixed-address\nfixed-address ;\n");
    machine->writeFile("/var/lib/dhcp/b.info", "fixed-address 10.1.2.5;");
    machine->writeFile("/var/lib/dhcp/c.conf", "fixed-address 10.1.2.6;");
    machine->writeFile("/var/lib/dhcp/folder.leases/d", "");
    auto const origin = [](char const* address) { return findAddrOrigin({{"k0", {address, ""}}}); };
    for (auto const& [address, expected] :
         {std::pair{"10.1.2.3", 4}, {"10.1.2.4", 3}, {"10.1.2.5", 4}, {"10.1.2.6", 3}, {"", 3}}) {
        EXPECT_EQ(origin(address), expected) << address;
    }
    std::filesystem::remove_all(machine->locate("/var/lib/dhcp"));
    EXPECT_EQ(origin("10.1.2.3"), 0);
}

TEST_F(EthernetMRATest, APortKeepsEachAddressOnceAndOutlivesItsAdapter) {
    Port port = firstPort();
    port.addNetworkAddress("a");
    port.addNetworkAddress("a");
    port.dropNetworkAddress(port._networkAddresses[0]);
    EXPECT_THAT(port._networkAddresses, ElementsAre("a"));

    mra.reset();
    EXPECT_TRUE(port.refresh());
    EXPECT_EQ(known(port, &Port::getPortStatus), 0);
}

TEST(EthernetMRADeathTest, TheGlobalsOutliveTheProgramForThreadsThatStillPoll) {
    auto const endAndLook = [] {
        std::string const name(100, 'n');
        _ethdata = {{name, 1500}};
        _ipv4Addr = {{name, {}}};
        _ipv6Addr = {{name, {}}};
        glog = Logger(name);
        abi::__cxa_finalize(nullptr);  // runs the destructors that exit would run

        Logger::setLevel(Logger::Level::Info);
        glog.info("%s %s %s", _ethdata.at(0).osDeviceName.c_str(), _ipv4Addr.at(0).name.c_str(),
                  _ipv6Addr.at(0).name.c_str());
        _exit(0);
    };
    EXPECT_EXIT(endAndLook(), testing::ExitedWithCode(0), "n{100}: n{100} n{100} n{100}");
}

}  // namespace
