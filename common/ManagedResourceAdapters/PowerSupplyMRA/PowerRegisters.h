#pragma once

#include <cstdint>
#include <string>

#include "Logger/Logger.h"

class MPIFMRI;

// The power controller and the supplies' status registers sit on buses that only the management processor
// reaches. A failure leaves the caller's value as it was.

/// A file with the seven letters that the management processor asks for, where they aren't the maker's.
inline constexpr char ACCESS_WORD_FILE[] = "/etc/cim/TRVPowerSupplyAccessWord.txt";

/// One request over an open channel.
bool mp_reg_request(Logger const& logger, MPIFMRI& channel, uint16_t device, uint8_t bus, uint8_t address,
                    uint8_t checksum, uint16_t& value);
/// Asks the power controller for its firmware's version.
void get_pic_version(Logger& logger, std::string& version);
/// Reads a status register of a supply.
bool rd_brennock_reg(Logger& logger, uint16_t device, uint8_t bus, uint8_t address, uint16_t& value);
