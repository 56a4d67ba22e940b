#include <algorithm>
#include <cstdio>
#include <nlohmann/json.hpp>

#include "Machine/Machine.h"

/// What the kernel tells of the description's list "pci": a configuration file under /proc/bus/pci for every
/// entry with a "bus", and, through the driver "pciSlots", the entries whose "slot" isn't 0. Neither knows of
/// domains: of two entries that differ only in theirs, the first counts.
///
///   "devices": { "/dev/char/vmkdriver/pcislot": { "driver": "pciSlots" } },
///   "pci": [ { "bus": 0, "device": 2, "function": 0, "slot": 3, "secondaryBus": 8 },
///            { "bus": 8, "vendorId": 32473, "deviceId": 5649, "classCode": 2, … } ]
///
/// An entry with a "secondaryBus" is a bridge to that bus.
namespace sim {
namespace {

using nlohmann::json;

struct Register {
    char const* key;
    size_t offset;
    size_t width;
};
constexpr Register registers[] = {
    {"vendorId", 0x00, 2},      {"deviceId", 0x02, 2},     {"revision", 0x08, 1},
    {"progIf", 0x09, 1},        {"subClassCode", 0x0A, 1}, {"classCode", 0x0B, 1},
    {"cacheLineSize", 0x0C, 1}, {"secondaryBus", 0x19, 1}, {"subsystemVendorId", 0x2C, 2},
    {"subsystemId", 0x2E, 2},
};
constexpr size_t headerSize = 64;

bool has(json const& entry, char const* key) {
    return entry.contains(key) && entry[key].is_number_integer();
}

uint32_t number(json const& entry, char const* key) {
    return has(entry, key) ? entry[key].get<uint32_t>() : 0;
}

std::string configuration(json entry) {
    if (has(entry, "secondaryBus")) {
        entry.emplace("classCode", 6);
        entry.emplace("subClassCode", 4);
    }
    std::string bytes(headerSize, '\0');
    for (Register const& field : registers) {
        for (size_t i = 0; i < field.width; i++) {
            bytes[field.offset + i] = static_cast<char>(number(entry, field.key) >> (8 * i));
        }
    }
    return bytes;
}

void addConfigurationFiles(json const& description, Machine::Files& files) {
    for (json const& entry : description.value("pci", json())) {
        if (has(entry, "bus")) {
            char path[64];
            snprintf(path, sizeof path, "/proc/bus/pci/%02x/%02x.%x", number(entry, "bus"),
                     number(entry, "device"), number(entry, "function"));
            files.emplace(path, configuration(entry));
        }
    }
}

class SlotDriver : public Device {
  public:
    bool isStream() const override { return true; }

    ssize_t read(void* buffer, size_t size, int64_t offset) override {
        auto const machine = Machine::current();
        std::string bytes;
        for (json const& entry : machine ? machine->get("/pci") : json()) {
            if (has(entry, "bus") && number(entry, "slot") != 0) {
                uint32_t const word = number(entry, "bus") << 24 | number(entry, "device") << 19 |
                                      number(entry, "function") << 16 | number(entry, "slot");
                bytes.append(reinterpret_cast<char const*>(&word), sizeof word);
            }
        }
        auto const start = static_cast<size_t>(std::min(offset, static_cast<int64_t>(bytes.size())));
        return static_cast<ssize_t>(bytes.copy(static_cast<char*>(buffer), size, start));
    }
};

[[maybe_unused]] bool const registered = [] {
    Machine::registerFiles(addConfigurationFiles);
    Machine::registerDriver("pciSlots",
                            [](Machine&, std::string const&) { return std::make_shared<SlotDriver>(); });
    return true;
}();

}  // namespace
}  // namespace sim
