// Copies out of the tables. Each is made under the data lock, so none mixes two status passes.

#include <unistd.h>

#include "ManagedResourceInterfaces/ResMem/ResMemory.h"

using namespace resmem;

namespace {

enum FillResult : int { FILLED = 0, NOT_FILLED = 1 };
enum SpdInfo : unsigned char { SPD_WIDTH = 0, SPD_BANKS = 1, SPD_TIMING = 2 };

}  // namespace

bool ResMemory::WaitForMemoryInit() const {
    constexpr useconds_t pauseMicroseconds = 50'000;
    if (!_memoryInitialized) {
        return false;
    }
    while (!_dataReady) {
        usleep(pauseMicroseconds);
    }
    return true;
}

/// Hands `fill` the board or unit, if the table has it.
template <typename Fill>
int ResMemory::_fill(int holder, Fill const& fill) {
    if (!WaitForMemoryInit() || holder < 0 || static_cast<size_t>(holder) >= _holders().size()) {
        return NOT_FILLED;
    }
    std::lock_guard const lock(_dataLock);
    return fill(_holders()[holder]);
}

/// Hands `fill` the DIMM that the record's keys name, and its index.
template <typename Record, typename Fill>
int ResMemory::_fillDimm(Record& record, Fill const& fill) {
    if (record.dimmNumber < 0) {
        return NOT_FILLED;
    }
    return _fill(record.boardNumber, [&](Holder const& holder) {
        unsigned const index = _layout == LAYOUT_COUNTED_ACROSS
                                   ? record.dimmNumber
                                   : AMPFindDimm(record.boardNumber, record.dimmNumber);
        if (index > lastDimm) {
            return NOT_FILLED;
        }
        // Where the numbers have gaps, the index that stands for "not found" can be a socket's.
        bool const found =
            _layout == LAYOUT_COUNTED_ACROSS || holder.dimms[index].number == record.dimmNumber;
        Dimm const dimm = found ? holder.dimms[index] : Dimm{};
        fill(dimm, index);
        if (_hasUnits()) {
            record.boardNumber = dimm.firstNumber;
            record.dimmNumber = dimm.number;
        }
        return FILLED;
    });
}

int ResMemory::MemoryGetStatus(_RESMEM_STATUS& record) {
    if (!WaitForMemoryInit()) {
        return NOT_FILLED;
    }
    std::lock_guard const lock(_dataLock);
    record = {.subsystemStatus = _subsystemStatus,
              .memorySpeed = _memorySpeed,
              .availableMemory = _memory.available,
              .redundantMemory = _memory.redundant,
              .totalMemory = _memory.total};
    return FILLED;
}

int ResMemory::MemoryGetConfig(_RESMEM_CONFIG& record) {
    if (!WaitForMemoryInit()) {
        return NOT_FILLED;
    }
    std::lock_guard const lock(_dataLock);
    record.dimmsPerBoard = _mostSockets;
    record.boardCount = static_cast<uint32_t>(listedBoards().size());

    record.capabilityBit2or3 = _capabilities.bit2 || _capabilities.bit3;
    record.capabilityBit3 = _capabilities.bit3;
    record.onlineSpareSupported = _capabilities.onlineSpare;
    record.advancedEccSupported = 1;
    record.mirrorSupported = _capabilities.mirroring || _capabilities.bit4 || _capabilities.bit1;
    record.lockstepSupported = _capabilities.lockstep;

    ProtectionModes const& modes = _configuredMode.valid ? _configuredMode : _currentMode;
    record.onlineSpareConfigured = modes.onlineSpare;
    record.advancedEccConfigured = modes.advancedEcc;
    record.mirrorConfigured = modes.mirrored;
    record.lockstepConfigured = modes.lockstep;
    return FILLED;
}

int ResMemory::MemoryGetBoardStatus(_RESMEM_CART_STATUS& record) {
    return _fill(record.boardNumber, [&](Holder const& holder) {
        record.boardState = holder.state;
        record.hotRemovable = holder.hotRemovable;
        record.boardStatus = holder.status;
        record.locked = holder.locked;
        return FILLED;
    });
}

int ResMemory::MemoryGetBoardConfig(_RESMEM_CARTRIDGE_CONFIG& record) {
    return _fill(record.boardNumber, [&](Holder const& holder) {
        record.processorNumber = holder.processorNumber;
        record.dimmSockets = static_cast<uint32_t>(holder.sockets.size());
        record.availableMemory = holder.memory.available;
        record.redundantMemory = holder.memory.redundant;
        record.totalMemory = holder.memory.total;
        return FILLED;
    });
}

int ResMemory::MemoryGetDimmStatus(_RESMEM_DIMM_STATUS& record) {
    return _fillDimm(record, [&](Dimm const& dimm, unsigned) {
        record.deviceSet = dimm.deviceSet;
        record.dimmStatus = dimm.status;
    });
}

int ResMemory::MemoryGetDimmConfig(_RESMEM_DIMM_CONFIG& record) {
    return _fillDimm(record, [&](Dimm const& dimm, unsigned index) {
        record.processorNumber = dimm.secondNumber;
        record.present = dimm.present;
        record.formFactor = dimm.formFactor;
        record.memoryType = dimm.memoryType;
        record.size = dimm.size;
        record.speed = dimm.speed;
        record.configuredSpeed = dimm.configuredSpeed;
        record.dataWidth = dimm.dataWidth;
        record.totalWidth = dimm.totalWidth;
        std::ranges::copy(dimm.deviceLocator, record.deviceLocator);
        std::ranges::copy(dimm.serialNumber, record.serialNumber);
        std::ranges::copy(dimm.manufacturer, record.manufacturer);
        record.interleavePosition = dimm.interleavePosition;
        record.partitionRowPosition = dimm.partitionRowPosition;
        record.spdValid = dimm.spdValid;
        if (dimm.spdValid) {
            std::ranges::copy(dimm.spd, record.spd);
            record.spdInfoWidth = GetSpecificSPDInfo(record.boardNumber, index, SPD_WIDTH);
            record.spdInfoBanks = GetSpecificSPDInfo(record.boardNumber, index, SPD_BANKS);
            record.spdInfoTiming = GetSpecificSPDInfo(record.boardNumber, index, SPD_TIMING);
        }
    });
}

int ResMemory::MemoryGeneric(_RESMEM_STATUS& record) {
    record = {};
    return MemoryGetStatus(record) == FILLED;
}

int ResMemory::MemoryGeneric(_RESMEM_CONFIG& record) {
    record = {};
    record.memoryLayout = _layout;
    return MemoryGetConfig(record) == FILLED;
}

int ResMemory::MemoryGeneric(_RESMEM_CART_STATUS& record, int board) {
    record = {};
    record.boardNumber = board;
    return MemoryGetBoardStatus(record) == FILLED;
}

int ResMemory::MemoryGeneric(_RESMEM_CARTRIDGE_CONFIG& record, int board) {
    record = {};
    record.boardNumber = board;
    return MemoryGetBoardConfig(record) == FILLED;
}

int ResMemory::MemoryGeneric(_RESMEM_DIMM_STATUS& record, int board, int dimm) {
    record = {};
    record.boardNumber = board;
    record.dimmNumber = dimm;
    return MemoryGetDimmStatus(record) == FILLED;
}

int ResMemory::MemoryGeneric(_RESMEM_DIMM_CONFIG& record, int board, int dimm) {
    record = {};
    record.boardNumber = board;
    record.dimmNumber = dimm;
    return MemoryGetDimmConfig(record) == FILLED;
}
