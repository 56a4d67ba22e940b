#include "ManagedResourceInterfaces/EVFilters/TRVEVFilters.h"

#include <array>
#include <cstdint>

#include "MakerIds.h"
#include "ManagedResourceAdapters/SharedBmc.h"

namespace TRV {

namespace {

/// Flag i is bit i % 8 of byte i / 8.
struct Variable {
    char const* name;
    uint16_t bytes;

    constexpr size_t flags() const { return size_t{bytes} * 8; }
};

constexpr Variable POWER_SUPPLIES = {"TDHVM2", 2};
constexpr Variable MANAGEMENT_PROCESSORS = {"TDHVM3", 1};
constexpr Variable ETHERNET_PORTS = {"TDHVM4", 32};

using Buffer = std::array<uint8_t, 256>;
constexpr uint8_t ALL_INCLUDED = 0xFF;

constinit SharedBmc connection(SharedBmc::VARIABLES_AND_LOG);

bool keepsVariables(BMC_t const* bmc) {
    constexpr uint8_t FIRST_KIND = 17;
    constexpr uint8_t LAST_KIND = 19;
    return bmc != nullptr && bmc->manufacturerId == makerManufacturerId &&
           bmc->controllerKind >= FIRST_KIND && bmc->controllerKind <= LAST_KIND;
}

int read(Variable const& variable, std::vector<bool>& flags) {
    flags.clear();
    TRVEVFilters::Reference const reference;
    if (!reference.isHeld()) {
        return TRVEVFilters::NO_CONTROLLER;
    }
    Buffer buffer;
    buffer.fill(ALL_INCLUDED);
    uint16_t size = buffer.size();
    SharedBmc::Use const bmc(connection);
    int const result = BMC_EV_get(bmc.get(), variable.name, buffer.data(), &size);
    if (result == BMC_NO_VARIABLE) {
        buffer.fill(ALL_INCLUDED);
    } else if (result != 0) {
        return TRVEVFilters::READ_FAILED;
    }
    for (size_t i = 0; i < variable.flags(); ++i) {
        flags.push_back((buffer[i / 8] >> i % 8 & 1) != 0);
    }
    return TRVEVFilters::DONE;
}

int write(Variable const& variable, std::vector<bool> const& flags) {
    if (flags.size() != variable.flags()) {
        return TRVEVFilters::WRITE_FAILED;
    }
    TRVEVFilters::Reference const reference;
    if (!reference.isHeld()) {
        return TRVEVFilters::NO_CONTROLLER;
    }
    Buffer buffer = {};
    for (size_t i = 0; i < flags.size(); ++i) {
        if (flags[i]) {
            buffer[i / 8] |= 1U << i % 8;
        }
    }
    SharedBmc::Use const bmc(connection);
    return BMC_EV_set(bmc.get(), variable.name, buffer.data(), variable.bytes) == 0
               ? TRVEVFilters::DONE
               : TRVEVFilters::WRITE_FAILED;
}

}  // namespace

int TRVEVFilters::_bmc_common_initialize() {
    if (connection.acquire() == 0 && isBMCInit()) {
        return DONE;
    }
    connection.release();
    return INIT_FAILED;
}

int TRVEVFilters::_bmc_common_destructor() {
    connection.release();
    return DONE;
}

int TRVEVFilters::init() {
    return _bmc_common_initialize();
}

int TRVEVFilters::close() {
    return _bmc_common_destructor();
}

bool TRVEVFilters::isBMCInit() {
    return keepsVariables(SharedBmc::Use(connection).get());
}

int TRVEVFilters::getPSEVFilter(std::vector<bool>* flags) {
    return read(POWER_SUPPLIES, *flags);
}

int TRVEVFilters::getMPEVFilter(std::vector<bool>* flags) {
    return read(MANAGEMENT_PROCESSORS, *flags);
}

int TRVEVFilters::getEthEVFilter(std::vector<bool>* flags) {
    return read(ETHERNET_PORTS, *flags);
}

int TRVEVFilters::setPSEVFilter(std::vector<bool> const& flags) {
    return write(POWER_SUPPLIES, flags);
}

int TRVEVFilters::setMPEVFilter(std::vector<bool> const& flags) {
    return write(MANAGEMENT_PROCESSORS, flags);
}

int TRVEVFilters::setEthEVFilter(std::vector<bool> const& flags) {
    return write(ETHERNET_PORTS, flags);
}

TRVEVFilters::Reference::Reference(Logger const& logger) : Reference() {
    if (!isHeld()) {
        logger.info("Init EV for filter failed with %d", _result);
    }
}

TRVEVFilters::Reference::~Reference() {
    if (isHeld()) {
        close();
    }
}

}  // namespace TRV
