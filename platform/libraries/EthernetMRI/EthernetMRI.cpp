// Answers from the description's part "ethernet":
//
//   "ethernet": {
//     "interfaces": [
//       { "name": "eth0", "driver": "orvnet", "driverVersion": "1.2", "firmwareVersion": "3.4",
//         "domain": 0, "bus": 3, "device": 0, "function": 1, "partitioned": false, "mac":
//         "02:00:5e:10:00:01", "link": "up", "speed": 1000, "fullDuplex": true, "medium": "copper",
//         "autoNegotiation": true, "wakeOnLanSupported": true, "wakeOnLanEnabled": false, "counters": {
//         "bytesReceived": 9, … } } ] }
//
// An interface that is null isn't there. "link" is "up" or "down"; without it, or without "speed", none is
// reported. "medium" is "copper", "fibre" or anything else. "failing": ["linkStatus", "settings",
// "statistics"] makes these reads of an interface fail, and "failing": ["networkData"] beside "interfaces"
// the gathering.

#include "EthernetMRI/EthernetMRI.h"

#include <algorithm>
#include <nlohmann/json.hpp>

#include "Machine/Machine.h"
#include "ManagedResourceInterfaces/PCIMRI/PCIMRI.h"

namespace {

using nlohmann::json;

// Ties each key under "counters" to its field in `net_if`. `recordOf` loops over this table, so a
// further counter needs a field and a row here but no code of its own.
constexpr std::pair<char const*, uint64_t net_if::*> counters[] = {
    {"bytesReceived", &net_if::bytesReceived},
    {"bytesTransmitted", &net_if::bytesTransmitted},
    {"packetsReceived", &net_if::packetsReceived},
    {"packetsTransmitted", &net_if::packetsTransmitted},
    {"alignmentErrors", &net_if::alignmentErrors},
    {"deferredTransmissions", &net_if::deferredTransmissions},
    {"excessiveCollisions", &net_if::excessiveCollisions},
    {"fcsErrors", &net_if::fcsErrors},
    {"internalMACReceiveErrors", &net_if::internalMACReceiveErrors},
    {"internalMACTransmitErrors", &net_if::internalMACTransmitErrors},
    {"lateCollisions", &net_if::lateCollisions},
    {"multipleCollisionFrames", &net_if::multipleCollisionFrames},
    {"singleCollisionFrames", &net_if::singleCollisionFrames},
};

// Without a machine the result is a null JSON value. The callers need no check for that: looping
// over null runs zero times, and `find` on it gives `end()`.
json described(char const* pointer) {
    auto const machine = sim::Machine::current();
    return machine ? machine->get(pointer) : json();
}

// The entries are moved out of a copy that `described` returned, so the machine keeps its own.
// Skipping what isn't an object lets an interface vanish by becoming null: [eth0, null, eth2]
// gives two entries.
std::vector<json> interfaces() {
    std::vector<json> present;
    for (json& entry : described("/ethernet/interfaces")) {
        if (entry.is_object()) {
            present.push_back(std::move(entry));
        }
    }
    return present;
}

/// A null counts as not given.
template <typename Value>
Value valueOf(json const& entry, char const* key, Value const& otherwise) {
    // The order of the tests matters, as `end()` must not be dereferenced. A value of a type that
    // can't be converted, such as text for a number, makes `get` throw.
    auto const found = entry.find(key);
    return found == entry.end() || found->is_null() ? otherwise : found->get<Value>();
}

// The default is a text meant to be shown. Callers that must tell a missing value from a given one
// pass an empty string instead, as for "mac" and "link".
std::string textOf(json const& entry, char const* key, std::string const& otherwise = "Unavailable") {
    return valueOf(entry, key, otherwise);
}

// Serves the whole "ethernet" part as well as a single interface, as both may hold a "failing"
// list. Without one the list is empty and nothing fails.
bool fails(json const& thing, char const* read) {
    auto const failing = valueOf(thing, "failing", std::vector<std::string>());
    return std::ranges::find(failing, read) != failing.end();
}

// A part left out is 0, so { "bus": 3, "function": 1 } means domain 0, bus 3, device 0, function
// 1.
pcidev_t addressOf(json const& entry) {
    return {valueOf(entry, "domain", 0U), valueOf(entry, "bus", 0U), valueOf(entry, "device", 0U),
            valueOf(entry, "function", 0U)};
}

net_if recordOf(json const& entry) {
    net_if record;
    record.osDeviceName = textOf(entry, "name");
    record.driverName = textOf(entry, "driver");
    record.driverVersion = textOf(entry, "driverVersion");
    record.firmwareVersion = textOf(entry, "firmwareVersion");
    record.macAddress = textOf(entry, "mac", "");
    record.pci = addressOf(entry);

    // Without text the record keeps `LINK_NOT_REPORTED`. Any text other than "up" counts as down,
    // not just "down".
    if (std::string const link = textOf(entry, "link", ""); !link.empty()) {
        record.link = link == "up" ? net_if::LINK_UP : net_if::LINK_DOWN;
    }
    record.speed = valueOf(entry, "speed", net_if::NO_SPEED);
    record.duplex = valueOf(entry, "fullDuplex", false) ? net_if::DUPLEX_FULL : net_if::DUPLEX_HALF;
    // Copper is the field's own default, so it needs no assignment. "fibre" gives 3, and a word
    // such as "backplane" gives 0xFF.
    if (std::string const medium = textOf(entry, "medium", "copper"); medium != "copper") {
        record.port = medium == "fibre" ? net_if::PORT_FIBRE : net_if::PORT_OTHER;
    }
    record.autoNegotiation = valueOf(entry, "autoNegotiation", false);
    record.wolSupported = valueOf(entry, "wakeOnLanSupported", false);
    record.wolEnabled = valueOf(entry, "wakeOnLanEnabled", false);

    // An empty object stands in for missing counters, so the loop below sets them all to 0.
    json const values = valueOf(entry, "counters", json::object());
    for (auto const& [key, counter] : counters) {
        record.*counter = valueOf(values, key, uint64_t{0});
    }
    return record;
}

}  // namespace

// Constructor and destructor are defined here because the header only declares `PCIMRI`, and a
// `unique_ptr` needs the complete type to delete it.
EthernetMRI::EthernetMRI(Logger const& logger) : _pciMRI(std::make_unique<PCIMRI>(logger)) {}

EthernetMRI::~EthernetMRI() = default;

int EthernetMRI::get_network_data() {
    // Cleared before the failure check, so a failed gathering leaves an empty list and not the
    // previous one.
    _interfaces.clear();
    if (fails(described("/ethernet"), "networkData")) {
        return 1;
    }
    for (json const& entry : interfaces()) {
        _interfaces.push_back(recordOf(entry));
    }
    return 0;
}

physloc_t EthernetMRI::get_dev_loc(pcidev_t const& address) const {
    constexpr size_t slotByte = 2;
    constexpr uint8_t embedded = 0x78;
    physloc_t location = TRV::TRVPhysloc::getPhyslocFromPCITuple(address);
    // Callers group by slot: an unknown one would make one adapter of all such cards.
    if (location.byte[slotByte] == BMC_physloc_NULL.byte[slotByte]) {
        location.byte[0] = embedded;
        location.byte[slotByte] = 0;
    }
    return location;
}

// Asks the present description, not `_interfaces`, so it works before `get_network_data`. An
// address that nobody has gives false, and if several entries share one, a single partitioned
// entry is enough.
bool EthernetMRI::isAdapterPartitioned(pcidev_t address) const {
    return std::ranges::any_of(interfaces(), [&](json const& entry) {
        pcidev_t const own = addressOf(entry);
        return own.segment == address.segment && own.bus == address.bus && own.device == address.device &&
               own.function == address.function && valueOf(entry, "partitioned", false);
    });
}

// The three live reads share one record per name, so a later call for the same name overwrites
// what an earlier pointer shows. Pointers for other names stay valid, since a `std::map` doesn't
// move its elements. A failed read returns null and leaves the stored record as it was.
net_if* EthernetMRI::readLive(std::string const& name, char const* read) {
    for (json const& entry : interfaces()) {
        if (textOf(entry, "name") == name && !fails(entry, read)) {
            return &(_live[name] = recordOf(entry));
        }
    }
    return nullptr;
}

// Fills the whole record, as the two reads below do. They differ only in the word that makes them
// fail.
net_if* EthernetMRI::_get_link_status(std::string const& name) {
    return readLive(name, "linkStatus");
}

net_if* EthernetMRI::_get_eth_settings(std::string const& name) {
    return readLive(name, "settings");
}

net_if* EthernetMRI::_get_eth_stats(std::string const& name) {
    return readLive(name, "statistics");
}

// An interface without a name is listed as "Unavailable", and `readLive` finds it under that same
// text.
void EthernetMRI::_get_interface_list(std::vector<std::string>& names) const {
    names.clear();
    for (json const& entry : interfaces()) {
        names.push_back(textOf(entry, "name"));
    }
}
