#include "ManagedResourceAdapters/PowerSupplyMRA/PowerRegisters.h"

#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <memory>

#include "MPMRI/MPIFMRI.h"
#include "MakerIds.h"
#include "ManagedResourceAdapters/ChannelPacket.h"
#include "OwnedFile.h"

namespace {

constexpr size_t ACCESS_WORD_LENGTH = 7;
static_assert(sizeof MAKER_REGISTER_ACCESS_WORD == ACCESS_WORD_LENGTH + 1);

using RegisterPacket = ChannelPacket<114, 57>;

/// It carries the access word: never log it.
struct RegisterRequest : RegisterPacket {
    RegisterRequest(std::string const& accessWord, uint16_t device, uint8_t bus, uint8_t address,
                    uint8_t checksum) {
        std::copy_n(accessWord.begin(), ACCESS_WORD_LENGTH, bytes + 12);
        bytes[20] = static_cast<uint8_t>(device);
        bytes[21] = static_cast<uint8_t>(device >> 8);
        bytes[22] = bus;
        bytes[23] = 2;  // to write: the register's address and a checksum
        bytes[24] = 3;  // to read: the value and a checksum
        bytes[25] = address;
        bytes[26] = checksum;
    }
};

struct RegisterResponse : RegisterPacket {
    bool succeeded() const { return number<uint32_t, 8>() == 0; }
    uint16_t value() const { return number<uint16_t, 25>(); }
    bool isIntact() const { return (bytes[25] + bytes[26] + bytes[27]) % 256 == 0; }
};

bool isLetter(char c) {
    return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z');
}

std::string accessWord() {
    OwnedFile const file(std::fopen(ACCESS_WORD_FILE, "re"));
    char buffer[2 * ACCESS_WORD_LENGTH];
    std::string word(buffer, file != nullptr ? std::fread(buffer, 1, sizeof buffer, file.get()) : 0);
    for (char const lineEnd : {'\n', '\r'}) {
        if (word.ends_with(lineEnd)) {
            word.pop_back();
        }
    }
    return word.size() == ACCESS_WORD_LENGTH && std::ranges::all_of(word, isLetter)
               ? word
               : MAKER_REGISTER_ACCESS_WORD;
}

/// Whether the channel could be opened and `use` succeeded with it.
template <typename Use>
bool withChannel(Logger& logger, Use const& use) {
    MPIFMRI channel(logger);
    if (!channel.openMP()) {
        return false;
    }
    auto const close = [](MPIFMRI* opened) { opened->closeMP(); };
    std::unique_ptr<MPIFMRI, decltype(close)> const closing(&channel, close);
    return use(channel);
}

/// The controller's bus depends on the server, and a busy one may not answer.
bool findControllerVersion(Logger const& logger, MPIFMRI& channel, uint16_t& value) {
    constexpr uint16_t POWER_CONTROLLER = 0x30;
    constexpr uint8_t VERSION_REGISTER = 0;
    constexpr uint8_t BUSES[] = {0, 2, 3};
    constexpr int PASSES = 3;
    constexpr useconds_t PAUSE = 100'000;
    for (int pass = 0; pass < PASSES; ++pass) {
        for (uint8_t const bus : BUSES) {
            if (mp_reg_request(logger, channel, POWER_CONTROLLER, bus, VERSION_REGISTER, 0, value)) {
                return true;
            }
        }
        usleep(PAUSE);
    }
    return false;
}

}  // namespace

bool mp_reg_request(Logger const& logger, MPIFMRI& channel, uint16_t device, uint8_t bus, uint8_t address,
                    uint8_t checksum, uint16_t& value) {
    RegisterRequest request(accessWord(), device, bus, address, checksum);
    RegisterResponse response;
    if (!channel.getResponse(RegisterPacket::command, request.bytes, sizeof request.bytes, response.bytes,
                             sizeof response.bytes)) {
        return false;
    }
    if (!response.succeeded()) {
        logger.error("Vigro transaction error");
        return false;
    }
    if (!response.isIntact()) {
        logger.error("Checksum Error");
        return false;
    }
    value = response.value();
    return true;
}

void get_pic_version(Logger& logger, std::string& version) {
    logger.info("Getting PowerPIC FW version");
    uint16_t value = 0;
    if (withChannel(logger,
                    [&](MPIFMRI& channel) { return findControllerVersion(logger, channel, value); })) {
        version = std::to_string(value >> 12 & 0xF) + "." + std::to_string(value >> 8 & 0xF);
    }
}

bool rd_brennock_reg(Logger& logger, uint16_t device, uint8_t bus, uint8_t address, uint16_t& value) {
    logger.info("Reading Brennock register");
    auto const checksum = static_cast<uint8_t>(-(device + address));
    return withChannel(logger, [&](MPIFMRI& channel) {
        return mp_reg_request(logger, channel, device, bus, address, checksum, value);
    });
}
