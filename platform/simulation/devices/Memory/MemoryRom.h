#pragma once

#include <cstdint>
#include <nlohmann/json_fwd.hpp>
#include <span>
#include <string>

/// What the system ROM knows of the memory: the description's part "memory". The driver "vxr", the management
/// processor and the BMC all answer from it.
///
///   "memory": {
///     "capabilities": 65, "configuredMode": 1, "currentMode": 1, "state": 0, "errorCount": 0,
///     "boards": { "1": { "state": 0, "flags": 2, "mirrorGroup": 1 } },
///     "dimms": { "2": { "3": { "present": true, "inUse": true, "redundant": false, "degraded": false,
///                              "failed": false, "spd": { "0": [146, 16] }, "spdFailsFrom": 100 } } },
///     "events": [ { "code": 2, "subcode": 2, "board": 1, "dimm": 3, "qualified": true, "data": [0, 1] } ],
///     "calls": { "0x0214": "flag", "0x0203": "ioctl", "0x0218": [3, 513] },
///     "failingOpens": 1, "spdResult": -5, "integratedFailsAt": 24, "onBoards": true }
///
/// Codes and states are the driver's. DIMMs stand under the two numbers by which the ROM is asked for them;
/// one without "spd" has none to read. "calls" makes a call of the driver fail, or answer with these
/// registers. A BMC request for SPD bytes that can't be read ends with "spdResult", or without that with a
/// completion code. "integratedFailsAt" is the offset of a word that the management processor leaves 0.
/// With "onBoards" it must be asked for a DIMM by its board, without by its processor's unit.
namespace sim::memory {

/// An object of the part, by JSON pointer within it; an empty one when it isn't there.
nlohmann::json described(std::string const& pointer);
nlohmann::json board(uint32_t number);
nlohmann::json dimm(uint32_t unit, uint32_t number);

/// False when not all of the bytes can be read.
bool readSpd(uint32_t unit, uint32_t number, size_t offset, std::span<uint8_t> bytes);

/// The management processor's integrated VXR. False when it refuses the request.
bool answerIntegrated(std::span<uint8_t const> request, std::span<uint8_t> response);

}  // namespace sim::memory
