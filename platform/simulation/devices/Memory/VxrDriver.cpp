// The driver "vxr": the system ROM's memory services behind one ioctl.

#include <cerrno>
#include <cstddef>
#include <cstdio>
#include <nlohmann/json.hpp>
#include <optional>

#include "Machine/Machine.h"
#include "ManagedResourceInterfaces/ResMem/Vxr.h"
#include "devices/Memory/MemoryRom.h"

static_assert(sizeof(_CMN_REGISTERS) == 32 && offsetof(_CMN_REGISTERS, reg) == 0 &&
              offsetof(_CMN_REGISTERS, word) == 24 && offsetof(_CMN_REGISTERS, flags) == 28);

namespace sim::memory {
namespace {

using nlohmann::json;
/// The first three registers.
using Answer = std::array<uint32_t, 3>;

uint32_t moduleFlags(json const& module) {
    uint32_t flags = 0;
    unsigned bit = 0;
    for (char const* key : {"present", "degraded", "failed", "inUse", "redundant"}) {
        flags |= static_cast<uint32_t>(module.value(key, false)) << bit++;
    }
    return flags;
}

uint32_t boardsOfGroup(uint32_t group) {
    uint32_t mask = 0;
    for (unsigned number = 1; number <= 32; ++number) {
        mask |= static_cast<uint32_t>(board(number).value("mirrorGroup", 0U) == group) << (number - 1);
    }
    return mask;
}

Answer fourGroups() {
    uint32_t masks = 0;
    for (unsigned i = 0; i < 4; ++i) {
        masks |= (boardsOfGroup(i + 1) & 0xFF) << 8 * i;
    }
    return {masks};
}

/// A group without boards answers with the number 0.
Answer oneGroup(uint32_t group) {
    uint32_t highest = 0;
    for (json const& entry : described("/boards")) {
        highest = std::max(highest, entry.value("mirrorGroup", 0U));
    }
    uint32_t const mask = boardsOfGroup(group);
    return {mask, (mask != 0 ? group : 0) | highest << 8};
}

Answer nextEvent(Machine& machine) {
    json const event = described("/events/0");
    if (event.empty()) {
        return {};
    }
    machine.remove("/memory/events/0");
    Answer answer = {event.value("code", 0U) | event.value("subcode", 0U) << 16,
                     event.value("dimm", 255U) | event.value("board", 255U) << 8 |
                         static_cast<uint32_t>(event.value("qualified", false)) << 16};
    json const data = event.value("data", json::array());
    for (size_t i = 0; i < std::min<size_t>(data.size(), 4); ++i) {
        answer[2] |= data[i].get<uint32_t>() << 8 * i;
    }
    return answer;
}

/// Nothing for a call that the ROM doesn't have.
std::optional<Answer> answer(Machine& machine, uint16_t call, uint32_t parameters) {
    uint32_t const first = parameters & 0xFF;
    uint32_t const second = parameters >> 8 & 0xFF;
    auto const number = [](char const* key) { return Answer{described("").value(key, 0U)}; };
    switch (call) {
        case 0x0201:
            return number("currentMode");
        case 0x0203:
            return number("state");
        case 0x0204:
            return Answer{board(first).value("state", 0U), board(first).value("flags", 0U)};
        case 0x0206: {
            uint8_t byte = 0;
            bool const read = readSpd(first, second, parameters >> 16, {&byte, 1});
            return Answer{read ? 0U : 1U, byte};
        }
        case 0x0209:
            return number("capabilities");
        case 0x0214:
            return fourGroups();
        case 0x0215:
            return number("configuredMode");
        case 0x0216:
            return Answer{moduleFlags(dimm(first, second))};
        case 0x0218:
            return oneGroup(first);
        case 0x0A01:
            return nextEvent(machine);
        default:
            return {};
    }
}

class VxrNode : public Device {
  public:
    int ioctl(unsigned long request, void* argument) override {
        auto const machine = Machine::current();
        if (!machine) {
            return -ENODEV;
        }
        if (request != 0) {
            return -ENOTTY;
        }
        try {
            return call(*machine, *static_cast<_CMN_REGISTERS*>(argument));
        } catch (std::exception const& e) {
            std::fprintf(stderr, "/memory of the machine's description: %s\n", e.what());
            return -EIO;
        }
    }

  private:
    static int call(Machine& machine, _CMN_REGISTERS& block) {
        auto const number = static_cast<uint16_t>(block.reg[0]);
        char name[7];
        std::snprintf(name, sizeof name, "0x%04X", number);
        json const forced = described(std::string("/calls/") + name);
        if (forced == "ioctl") {
            return -EIO;
        }
        std::optional<Answer> registers;
        if (forced.is_array()) {
            registers = {forced.at(0).get<uint32_t>(), forced.at(1).get<uint32_t>()};
        } else if (forced != "flag") {
            registers = answer(machine, number, block.reg[1]);
        }
        // A call that fails leaves rubbish behind.
        std::ranges::copy(registers.value_or(Answer{1, 1, 1}), block.reg);
        block.flags = registers ? 0 : 1;
        return 0;
    }
};

[[maybe_unused]] bool const registered = [] {
    Machine::registerDriver("vxr", [](Machine& machine, std::string const&) -> std::shared_ptr<Device> {
        if (int const failing = described("").value("failingOpens", 0); failing > 0) {
            machine.set("/memory/failingOpens", failing - 1);
            return nullptr;
        }
        return std::make_shared<VxrNode>();
    });
    return true;
}();

}  // namespace
}  // namespace sim::memory
