// What the BMC adds to the boards of SMBIOS: from its table of cells, or from the inventories of boards and
// DIMMs. Nothing that SMBIOS reported is taken away.

#include <cstdio>
#include <cstring>
#include <span>

#include "ManagedResourceAdapters/MemoryMRA/Sources.h"
#include "ManagedResourceAdapters/Texts.h"

using namespace memloc;
using Board = MemoryMRAMemBoardSlotObject;
using Module = MemoryMRAMemModuleSlotObject;

namespace {

std::string placeText(physloc_t const& location) {
    return TRV::TRVPhysloc::physlocToHWLocation(location);
}

int socketCount(Board const& board) {
    return static_cast<int>(board._memoryModules.size());
}

/// What an SPD doesn't tell is 0 or empty.
struct Spd {
    uint16_t memoryType = 0;
    std::string partNumber = {};
    std::string serialNumber = {};
    uint64_t megabytes = 0;
    uint16_t width = 0;
};

template <size_t offset>
std::string partNumberAt(Fru const& fru, char const* end) {
    constexpr size_t length = 18;
    static_assert(offset + length <= sizeof fru.spd);
    return fru.spd[offset] == 0 ? "" : boundedText(fru.spd + offset, length) + end;
}

template <size_t offset>
std::string serialNumberAt(Fru const& fru, char const* end) {
    uint32_t number = 0;
    static_assert(offset + sizeof number <= sizeof fru.spd);
    std::memcpy(&number, fru.spd + offset, sizeof number);
    char text[11];
    std::snprintf(text, sizeof text, "%010x", number);
    return number == 0 ? "" : std::string(text) + end;
}

Spd decodeSpd(Fru const& fru) {
    constexpr uint16_t memoryTypes[] = {0, 2, 5, 0, 17, 10, 18, 20, 21, 21, 21, 24};
    switch (fru.spdFormat) {
        case SPD_DDR_OR_DDR2:
            return {.memoryType = fru.spd[2] < std::size(memoryTypes) ? memoryTypes[fru.spd[2]] : uint16_t{0},
                    .partNumber = partNumberAt<73>(fru, ""),
                    .serialNumber = serialNumberAt<95>(fru, ""),
                    .megabytes = fru.megabytes(),
                    .width = static_cast<uint16_t>(fru.spd[6] | fru.spd[7] << 8)};
        case SPD_DDR3:
            return {.memoryType = memoryTypeDdr3,
                    .partNumber = partNumberAt<128>(fru, "\n"),
                    .serialNumber = serialNumberAt<122>(fru, "\n"),
                    .megabytes = fru.megabytes()};
        default:
            return {};
    }
}

/// From the cycle time of a DDR or DDR2 module: whole nanoseconds, then the code of a fraction.
void setSpeeds(Module& module, Fru const& fru) {
    constexpr uint32_t fractions[16] = {0, 100, 200, 300, 400, 500, 600, 700, 800, 900, 250, 330, 660, 750};
    uint32_t const whole = fru.spd[9] >> 4;
    uint32_t const fraction = fru.spd[9] & 0xF;
    uint32_t const picoseconds = whole * 1000 + fractions[fraction];
    module.setSpeed(picoseconds == 0 ? 0 : whole + (fraction > 4));
    module.setMaxMemSpeed(picoseconds == 0 ? 0 : 1'000'000 / picoseconds);
}

}  // namespace

class MemoryBoardSlotMRA::BmcMerge {
  public:
    BmcMerge(MemoryBoardSlotMRA& adapter, BMC_t& bmc)
        : _adapter(adapter),
          _boards(adapter._memBoardSlots.records),
          _logger(adapter._logger),
          _bmc(bmc),
          _fromSmBios(!_boards.empty()) {}

    void mergeCells() {
        for (Cell const& cell : ownCells(_bmc, _logger)) {
            physloc_t const location = asOwn(cell.location, BOARD_SLOT);
            tellAllBoards(CABINET, location);
            Board& board = reportedBoard(location, location);
            for (CellDimm const& dimm : cell.dimms) {
                mergeCellDimm(board, cell, dimm);
            }
            setMemory(board, cell.megabytes());
        }
    }

    void mergeFrus() {
        for (BMC_SDR const& record : std::span(_bmc.records, _bmc.recordCount)) {
            if (locatesFru(record, ENTITY_MEMORY_BOARD)) {
                mergeBoardFru(record);
            } else if (locatesFru(record, ENTITY_DIMM)) {
                mergeDimmFru(record);
            }
        }
        if (_dimmCount > 0) {
            finishLastBoard();
        }
    }

  private:
    /// SMBIOS may know nothing of blades and cabinets. Its boards then are all in that of the location.
    void tellAllBoards(Byte byte, physloc_t const& location) {
        physloc_t first{};
        if (!_boards.empty() && _boards.front().getSlotPhysLoc(first) == 0 && first.byte[byte] == none) {
            for (Board& board : _boards) {
                board._physlocAddBladeOrCabInfo(byte == BLADE, location.byte[byte]);
            }
        }
    }

    /// Found or added.
    Board& reportedBoard(physloc_t const& location, physloc_t const& reportedAt) {
        Board* board = nullptr;
        if (!_adapter._getBoardPtr(location, &board)) {
            _logger.warn(
                "FRUs reported additional memory board (%s). SMBIOS only reported %d memory board(s)",
                placeText(reportedAt).c_str(), _adapter.GetCount());
            board = _adapter._addMemoryBoard(location, true);
        }
        return *board;
    }

    /// Found, or added as an empty one.
    Module& reportedSocket(Board& board, physloc_t const& location, std::string const& label,
                           std::string const& reportedAt) const {
        Module* module = nullptr;
        if (!board._getDIMMSocketPtr(location, &module)) {
            _logger.warn("Found DIMM FRU at %s which did not match any of the %d DIMMs SMBIOS reported.",
                         reportedAt.c_str(), socketCount(board));
            module = board._addMemoryModule({.location = location, .bankLabel = label});
        }
        return *module;
    }

    void mergeCellDimm(Board& board, Cell const& cell, CellDimm const& dimm) const {
        physloc_t location = asOwn(cell.location, DIMM_SOCKET);
        location.byte[SOCKET] = dimm.number;
        char label[24];
        std::snprintf(label, sizeof label, "Cell %d: DIMM %02X", location.byte[BLADE], dimm.number);
        Module& module = reportedSocket(board, location, label, physloc::positionText(location));
        if (dimm.megabytes) {
            module.setMemoryType(memoryTypeDdr2);
            module.setCapacity(*dimm.megabytes);
            module.setManufacturer("Orvane");
        }
    }

    void mergeBoardFru(BMC_SDR const& record) {
        constexpr uint8_t lengthBits = 0x3F;
        Fru const fru(_bmc, record);
        if (fru.result != 0) {
            return;
        }
        if ((fru.productName.typeLength & lengthBits) == 0) {
            _logger.warn(
                "Unable to read (%s) Memory Riser FRU product name to determine number of DIMM sockets.",
                boundedText(record.name).c_str());
        }
        _board = &reportedBoard(asKind(record.location, BOARD_SLOT), record.location);
        if (record.location.byte[BOARD] != none && !lacksBoardNumbers(_bmc)) {
            _board->setHostingBoard(false);
        }
    }

    /// Makes the DIMM's board the current one.
    void turnToBoardOf(physloc_t const& dimm) {
        bool const hasNumbers = !lacksBoardNumbers(_bmc);
        if (_board && dimm.byte[BLADE] == _location.byte[BLADE] &&
            (!hasNumbers || dimm.byte[BOARD] == _location.byte[BOARD])) {
            return;
        }
        _location = asKind(dimm, BOARD_SLOT);
        _location.byte[SOCKET_DIGIT] = none;
        _location.byte[SOCKET] = none;
        if (!hasNumbers) {
            _location.byte[BOARD] = none;
        } else if (_bmc.isBlade) {
            tellAllBoards(BLADE, _location);
        }
        if (!_adapter._getBoardPtr(_location, &_board)) {
            _logger.warn(
                "Found new Memory Board FRU at %s which did not match any of the %d SMBIOS reported memory "
                "board(s)",
                placeText(_location).c_str(), _adapter.GetCount());
            _board = _adapter._addMemoryBoard(_location, true);
        }
        _dimmCount = 0;
        _megabytes = 0;
    }

    void mergeDimmFru(BMC_SDR const& record) {
        turnToBoardOf(record.location);
        ++_dimmCount;
        std::string const name = boundedText(record.name);
        Fru const fru(_bmc, record);
        if (fru.result == BMC_FRU_INCOMPLETE) {
            _logger.error(
                "Attempting to parse FRU %s despite error (%s). Memory module info may be incorrect",
                name.c_str(), BMC_strerror(fru.result));
        } else if (fru.result != 0) {
            return;
        }
        Module& module =
            reportedSocket(*_board, asKind(record.location, DIMM_SOCKET), name, placeText(record.location));
        if (fru.spdFormat == SPD_DDR_OR_DDR2) {
            setSpeeds(module, fru);
        }
        Spd const spd = decodeSpd(fru);
        _megabytes += spd.megabytes;

        auto const overwrite = [&](char const* property, auto setter, auto const& value) {
            if (!setIfKnown(module, setter, value)) {
                _logger.info("Not overwriting SMBIOS %s with dodgy FRU data", property);
            }
        };
        overwrite("PartNumber", &Module::setPartNumber, spd.partNumber);
        overwrite("MemoryType", &Module::setMemoryType, spd.memoryType);
        overwrite("SerialNumber", &Module::setSerialNumber, spd.serialNumber);
        if (!_fromSmBios) {
            overwrite("Capacity", &Module::setCapacity, spd.megabytes);
            overwrite("TotalWidth", &Module::setTotalWidth, spd.width);
            module.setBankLabel(name);
        }
    }

    void finishLastBoard() {
        for (Board& board : _boards) {
            physloc_t location{};
            if (board.getSlotPhysLoc(location) != 0) {
                continue;
            }
            for (Byte const byte : {BLADE, BOARD}) {
                if (location.byte[byte] == none) {
                    location.byte[byte] = _location.byte[byte];
                }
            }
            if (!physloc::same(location, _location)) {
                continue;
            }
            board.setSlotPhysLoc(location);
            if (_dimmCount < socketCount(board)) {
                _logger.info("SMBIOS reported %d sockets per board, but FRUs verified %d.",
                             socketCount(board), _dimmCount);
            }
            setMemory(board, _megabytes);
            board.setHostingBoard(_location.byte[BOARD] == none);
            return;
        }
        _logger.warn(
            "found FRU or Memory Board at %s\nwhich did not match any of the %d SMBIOS reported memory "
            "board(s)",
            placeText(_location).c_str(), _adapter.GetCount());
    }

    MemoryBoardSlotMRA& _adapter;
    std::vector<Board>& _boards;
    Logger const& _logger;
    BMC_t& _bmc;
    bool const _fromSmBios;

    /// The board of the last inventory. Whenever a board is added, it is this one.
    Board* _board = nullptr;
    // Of the board of the last DIMM.
    physloc_t _location = BMC_physloc_NULL;
    int _dimmCount = 0;
    uint64_t _megabytes = 0;
};

bool MemoryBoardSlotMRA::RebuildListBMC() {
    _logger.info("Entering RebuildList (BMC)");
    _logger.info(GetCount() != 0 ? "built from SMBIOS and FRUs" : "built from FRUs");
    return withBmc(_logger, [this](BMC_t& bmc) {
        BmcMerge merge(*this, bmc);
        if (isCellular(bmc)) {
            merge.mergeCells();
        } else {
            merge.mergeFrus();
        }
    });
}
