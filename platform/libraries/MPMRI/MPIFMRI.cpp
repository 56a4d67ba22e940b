#include "MPMRI/MPIFMRI.h"

#include <algorithm>
#include <cstring>
#include <iterator>
#include <nlohmann/json.hpp>
#include <span>
#include <vector>

#include "MPMRI/RegisterBus.h"
#include "Machine/Machine.h"
#include "devices/Memory/MemoryRom.h"

/// The management processor is the description's part "managementProcessor", an object with the fields below.
/// A number stands little-endian in the response, a text and a list of bytes as they are. "unreachable" makes
/// opening fail, "failing" lists the commands that get no response.
namespace {

using nlohmann::json;

/// Answered from the description's part "memory".
constexpr uint16_t integratedVxrCommand = 272;

enum Command : uint16_t {
    STATUS = 2,
    GET_SERVER_INFORMATION = 4,
    SET_SERVER_INFORMATION = 5,
    NETWORK = 50,
    SECURITY = 93,
    STATE = 103,
    LICENSE = 110,
};

struct Field {
    Command command;
    char const* name;
    unsigned offset;
    unsigned size;
    /// Addresses stand last byte first.
    int step = 1;
};

constexpr Field fields[] = {
    {STATUS, "statusFlags", 12, 2},
    {STATUS, "firmwareVersion", 16, 2},
    {STATUS, "firmwareDate", 18, 4},
    {STATUS, "selfTestErrors", 22, 4},
    {STATUS, "hardwareVersion", 30, 4},
    {STATUS, "uid", 34, 30},
    {STATUS, "selfTestMask", 64, 4},
    {STATUS, "statusLevel", 68, 1},
    {STATUS, "generation", 71, 1},
    {GET_SERVER_INFORMATION, "getServerInformationStatus", 8, 4},
    {GET_SERVER_INFORMATION, "serverInformation", 12, 374},
    {SET_SERVER_INFORMATION, "setServerInformationStatus", 8, 4},
    {NETWORK, "nicFlags", 16, 4},
    {NETWORK, "linkState", 23, 1},
    {NETWORK, "mac", 26, 6},
    {NETWORK, "address", 35, 4, -1},
    {NETWORK, "subnetMask", 39, 4, -1},
    {NETWORK, "gateway", 43, 4, -1},
    {NETWORK, "hostName", 48, 228},
    {SECURITY, "loginThreshold", 22, 2},
    {STATE, "enabled", 20, 4},
    {LICENSE, "licensePresent", 8, 4},
    {LICENSE, "licenseKinds", 24, 4},
    {LICENSE, "licenseKey", 36, 100},
};
constexpr unsigned serverInformationOffset = 12;
constexpr unsigned serverInformationEnd = 386;

json describedProcessor(std::shared_ptr<sim::Machine> const& machine) {
    return machine ? machine->get("/managementProcessor") : json();
}

bool isFailing(json const& processor, uint16_t command) {
    json const failing = processor.value("failing", json::array());
    return std::ranges::find(failing, json(command)) != failing.end();
}

void put(Field const& field, json const& value, std::span<uint8_t> response) {
    std::vector<uint8_t> bytes;
    if (value.is_array()) {
        bytes = value.get<std::vector<uint8_t>>();
    } else if (value.is_string()) {
        std::ranges::copy(value.get_ref<std::string const&>(), std::back_inserter(bytes));
    } else {
        for (auto number = value.get<uint32_t>(); number != 0; number >>= 8) {
            bytes.push_back(static_cast<uint8_t>(number));
        }
    }
    bytes.resize(field.size);
    for (unsigned i = 0; i < field.size; i++) {
        if (unsigned const place = field.offset + i * field.step; place < response.size()) {
            response[place] = bytes[i];
        }
    }
}

}  // namespace

bool MPIFMRI::openMP() {
    json const processor = describedProcessor(sim::Machine::current());
    _open = processor.is_object() && !processor.value("unreachable", false);
    return _open;
}

void MPIFMRI::closeMP() {
    _open = false;
}

bool MPIFMRI::getResponse(unsigned short command, void* request, unsigned int requestSize, void* response,
                          unsigned int responseSize) {
    auto const machine = sim::Machine::current();
    json const processor = _open ? describedProcessor(machine) : json();
    if (!processor.is_object() || isFailing(processor, command)) {
        return false;
    }
    if (command == mpmri::READ_REGISTER) {
        return mpmri::readRegister(*machine, {static_cast<uint8_t const*>(request), requestSize},
                                   {static_cast<uint8_t*>(response), responseSize});
    }
    if (command == SET_SERVER_INFORMATION) {
        if (requestSize != serverInformationEnd) {
            return false;
        }
        if (processor.value("setServerInformationStatus", 0) == 0) {
            auto const* const record = static_cast<uint8_t const*>(request);
            machine->set(
                "/managementProcessor/serverInformation",
                std::vector<uint8_t>(record + serverInformationOffset, record + serverInformationEnd));
        }
    }
    if (command == integratedVxrCommand) {
        return sim::memory::answerIntegrated({static_cast<uint8_t const*>(request), requestSize},
                                             {static_cast<uint8_t*>(response), responseSize});
    }
    std::memset(response, 0, responseSize);
    bool known = false;
    for (Field const& field : fields) {
        if (field.command == command) {
            known = true;
            put(field, processor.value(field.name, json(0)), {static_cast<uint8_t*>(response), responseSize});
        }
    }
    return known;
}
