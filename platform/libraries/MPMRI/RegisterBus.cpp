#include "MPMRI/RegisterBus.h"

#include <algorithm>
#include <nlohmann/json.hpp>
#include <string>

#include "Machine/Machine.h"
#include "MakerIds.h"

/// The devices stand in the management processor's description:
///
///   "accessWord": "Letters",
///   "busDevices": [{ "bus": 2, "address": 88, "registers": { "5": 4660 }, "spoilsChecksum": true }]
///
/// Nobody checks a request's checksum, but a device that has a "lastChecksum" keeps it there.
namespace mpmri {

namespace {

using nlohmann::json;

constexpr size_t PACKET_SIZE = 57;
enum RequestOffset {
    ACCESS_WORD = 12,
    ADDRESS = 20,
    BUS = 22,
    BYTES_TO_WRITE = 23,
    BYTES_TO_READ = 24,
    REGISTER = 25,
    REQUEST_CHECKSUM = 26
};
enum ResponseOffset { STATUS = 8, VALUE_LOW = 25, VALUE_HIGH = 26, RESPONSE_CHECKSUM = 27 };
enum Status : uint8_t { DONE, REFUSED, NO_ANSWER };

Status transfer(sim::Machine& machine, std::span<uint8_t const> request, std::span<uint8_t> response) {
    json const processor = machine.get("/managementProcessor");
    std::string word = processor.value("accessWord", MAKER_REGISTER_ACCESS_WORD);
    word.resize(ADDRESS - ACCESS_WORD);
    if (!std::equal(word.begin(), word.end(), &request[ACCESS_WORD]) || request[BYTES_TO_WRITE] != 2 ||
        request[BYTES_TO_READ] != 3) {
        return REFUSED;
    }
    json const devices = processor.value("busDevices", json::array());
    auto const device = std::find_if(devices.begin(), devices.end(), [&](json const& entry) {
        return entry.at("bus") == request[BUS] &&
               entry.at("address") == (request[ADDRESS] | request[ADDRESS + 1] << 8);
    });
    std::string const name = std::to_string(request[REGISTER]);
    if (device == devices.end() || !device->at("registers").contains(name)) {
        return NO_ANSWER;
    }
    if (device->contains("lastChecksum")) {
        machine.set(
            "/managementProcessor/busDevices/" + std::to_string(device - devices.begin()) + "/lastChecksum",
            request[REQUEST_CHECKSUM]);
    }
    auto const value = device->at("registers").at(name).get<uint16_t>();
    response[VALUE_LOW] = static_cast<uint8_t>(value);
    response[VALUE_HIGH] = static_cast<uint8_t>(value >> 8);
    int const rest = device->value("spoilsChecksum", false) ? 1 : 0;
    response[RESPONSE_CHECKSUM] = static_cast<uint8_t>(rest - response[VALUE_LOW] - response[VALUE_HIGH]);
    return DONE;
}

}  // namespace

bool readRegister(sim::Machine& machine, std::span<uint8_t const> request, std::span<uint8_t> response) {
    if (request.size() != PACKET_SIZE || response.size() != PACKET_SIZE) {
        return false;
    }
    std::fill(response.begin(), response.end(), 0);
    response[STATUS] = transfer(machine, request, response);
    return true;
}

}  // namespace mpmri
