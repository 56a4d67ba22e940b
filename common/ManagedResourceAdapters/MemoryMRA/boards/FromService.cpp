// The boards as the memory event service has them. No other source knows of degraded memory.

#include "ManagedResourceAdapters/MemoryMRA/Sources.h"
#include "ManagedResourceAdapters/Texts.h"

using TRV::removalConditions;

namespace {

// One line of a translation table from the service's status code to what is shown. The lists refer
// to arrays made for the call that passes the table, so a row must not be kept beyond that call.
struct ConditionRow {
    /// None: all others.
    std::initializer_list<uint32_t> codes;
    // Each row of both tables has as many texts as statuses, and the two lists correspond by
    // position: the second text explains the second status.
    uint16_t healthState;
    std::initializer_list<uint16_t> statuses;
    std::initializer_list<char const*> texts;
};

// Picks the first row whose codes contain the code and puts the prefix before each of its texts. A
// table needs at least one row, and its last row must be the one for all others, because its codes
// are not looked at.
MemoryCondition conditionOf(uint32_t code, std::string const& prefix,
                            std::initializer_list<ConditionRow> rows) {
    // The search ends before the last row, so a code that is not found yields exactly that row and
    // the result can be used without a check. Board code 9 stops at the second row, code 14 ends
    // at the last.
    auto const* const row = std::find_if(rows.begin(), rows.end() - 1, [&](ConditionRow const& each) {
        return std::ranges::count(each.codes, code) != 0;
    });
    MemoryCondition condition = {row->healthState, row->statuses, {}};
    for (char const* text : row->texts) {
        condition.statusDescriptions.push_back(prefix + text);
    }
    return condition;
}

// Shared by both tables, so that a board and its module give the same reason.
constexpr char thresholdExceeded[] = "Correctable error threshold for pre-failure warranty has been exceeded";

// Codes 0 to 13 each have a row; from 14 on the board is unknown. Code 2 gives the degraded status
// twice, so that "Configuration error" has a status of its own to stand beside.
MemoryCondition boardCondition(uint32_t code) {
    // clang-format off
    return conditionOf(code, "Memory board status: ", {
        {{0, 6, 7, 8, 10, 12}, MEMORY_HEALTH_OK, {MEMORY_OK}, {"OK"}},
        {{1, 9, 11, 13}, MEMORY_HEALTH_DEGRADED, {MEMORY_DEGRADED, MEMORY_PREDICTIVE_FAILURE},
         {"Degraded", thresholdExceeded}},
        {{2, 3}, MEMORY_HEALTH_DEGRADED, {MEMORY_DEGRADED, MEMORY_DEGRADED}, {"Degraded", "Configuration error"}},
        {{4, 5}, MEMORY_HEALTH_MAJOR_FAILURE, {MEMORY_ERROR, MEMORY_ERROR}, {"Error", "Bus or power error"}},
        {{}, MEMORY_HEALTH_UNKNOWN, {MEMORY_UNKNOWN}, {"Unknown"}},
    });
    // clang-format on
}

// Codes 0 to 7 and 9 have rows; 8 and those above 9 are unknown. A module that is present but not
// in use (1, 3, 4) stays healthy, while 0 and 5 to 7 combine degraded health with an unknown
// status.
MemoryCondition dimmCondition(uint32_t code) {
    // clang-format off
    return conditionOf(code, "Memory module status: ", {
        {{2}, MEMORY_HEALTH_OK, {MEMORY_OK}, {"OK"}},
        {{1, 3, 4}, MEMORY_HEALTH_OK, {MEMORY_OK, MEMORY_DORMANT}, {"OK", "Memory present but not in use"}},
        {{9}, MEMORY_HEALTH_DEGRADED, {MEMORY_DEGRADED, MEMORY_PREDICTIVE_FAILURE},
         {"Degraded", thresholdExceeded}},
        {{0, 5}, MEMORY_HEALTH_DEGRADED, {MEMORY_UNKNOWN, MEMORY_UNKNOWN}, {"Unknown", "Memory not present"}},
        {{6, 7}, MEMORY_HEALTH_DEGRADED, {MEMORY_UNKNOWN, MEMORY_UNKNOWN},
         {"Unknown", "Bad memory configuration"}},
        {{}, MEMORY_HEALTH_UNKNOWN, {MEMORY_UNKNOWN}, {"Unknown"}},
    });
    // clang-format on
}

// Leaves the number unset for 0 and for none, so that the getter delivers nothing instead of a
// processor that does not exist.
template <typename Object>
void setProcessor(Object& object, uint32_t number) {
    if (number != 0 && number != memloc::none) {
        object.setProcNumber(static_cast<uint8_t>(number));
    }
}

void describeBoard(MemoryMRAMemBoardSlotObject& board, _RESMEM_CART_STATUS const& status,
                   _RESMEM_CARTRIDGE_CONFIG const& configuration) {
    enum : uint16_t { LOCKED = 2, UNLOCKED = 3 };
    setProcessor(board, configuration.processorNumber);
    board.setLocked(status.locked != 0 ? LOCKED : UNLOCKED);
    board.setAvailableMemory(static_cast<int32_t>(configuration.availableMemory));
    board.setTotalMemory(static_cast<int32_t>(configuration.totalMemory));
    // Board 0 is the one added as hosting board and cannot be taken out. Another board can be
    // removed while running only if the service calls it hot removable.
    if (status.boardNumber == 0) {
        board.setRemovalConditions(removalConditions::NotApplicable);
    } else {
        board.setRemovalConditions(status.hotRemovable != 0 ? removalConditions::WhenOnOrOff
                                                            : removalConditions::WhenOff);
    }
}

// The status is passed separately because it comes from the service's status record, while the
// rest comes from the configuration record of the same socket.
void addDimm(MemoryMRAMemBoardSlotObject& board, physloc_t const& location, _RESMEM_DIMM_CONFIG const& dimm,
             uint32_t status) {
    MemoryMRAMemModuleSlotObject& module = *board._addMemoryModule({
        .location = location,
        .bankLabel = boundedText(dimm.deviceLocator),
        .capacity = dimm.size,
        .memoryType = storedMemoryType(dimm.memoryType),
        .formFactor = storedFormFactor(dimm.formFactor),
        .dataWidth = static_cast<uint16_t>(dimm.dataWidth),
        .totalWidth = static_cast<uint16_t>(dimm.totalWidth),
        .manufacturer = boundedText(dimm.manufacturer),
        .partNumber = boundedText(dimm.partNumber),
        .serialNumber = boundedText(dimm.serialNumber),
        .condition = dimmCondition(status),
    });
    module.setRemovalConditions(removalConditions::WhenOff);
    module.setPositionInRow(dimm.partitionRowPosition);
    module.setInterleavePosition(dimm.interleavePosition);
    setProcessor(module, dimm.processorNumber);
    // Without valid SPD data the field stays unset, which readers can tell from bytes that are
    // zero.
    if (dimm.spdValid != 0) {
        module.setSpd({std::begin(dimm.spd), std::end(dimm.spd)});
    }
    // The same reading is stored twice: as the service gives it, and as a cycle time. 1333 comes
    // out as 1333 and 1.
    module.setMaxMemSpeed(dimm.speed);
    module.setSpeed(cycleTime(dimm.speed));
}

}  // namespace

// Reads the configuration and a first status record, then adds each listed board with its sockets.
// If one of the first two reads fails, no board is added and the result is that of _logSize() for
// the list as it is.
bool MemoryBoardSlotMRA::RebuildListVXR() {
    _logger.info("MemoryBoardSlotMRA: Entering RebuildList (AMP)");
    _RESMEM_CONFIG memory{};
    if (!readConfiguration(memory)) {
        _logger.info("Error in IOCTL call DT_GET_RESILIENT_MEMORY_CONFIG");
        return _logSize();
    }
    // Must be set before the sockets are added: _addServiceSockets chooses their numbers by it.
    gUseProcessorNumbers = memory.memoryLayout;

    _RESMEM_CART_STATUS status{};
    // A trial with record 0 before the loop. The loop reads into the same record again for each
    // board.
    if (!readRecord(status, 0)) {
        _logger.info("Error in IOCTL call DT_GET_RESILIENT_MEMORY_CARTRIDGE_STATUS");
        return _logSize();
    }
    auto const boards = gResMemMRI->listedBoards();
    _logger.info("MemoryBoardSlotMRA:  Number of Boards/Procs is %d. cartIndexStart %d, cartIndexStop %d",
                 memory.boardCount, boards.front(), boards.back());

    for (int const number : boards) {
        _RESMEM_CARTRIDGE_CONFIG configuration{};
        // A board that cannot be read is left out, and the loop goes on with the others.
        if (!readRecord(status, number) || !readRecord(configuration, number)) {
            _logger.info("Error in IOCTL call DT_GET_RESILIENT_MEMORY_CARTRIDGE_CONFIG");
            continue;
        }
        auto& board =
            *_addMemoryBoard(memloc::boardSlot(number), number == 0, boardCondition(status.boardStatus));
        describeBoard(board, status, configuration);
        _logger.info("MemoryBoardSlotMRA: Board/Proc %d number of Dimms is %d", number,
                     configuration.dimmSockets);
        _addServiceSockets(board, number);
    }
    return _logSize();
}

// Adds a module for each listed socket whose two records can be read, also for an empty one, so
// that the board shows its free sockets. A socket that cannot be read is left out.
void MemoryBoardSlotMRA::_addServiceSockets(MemoryMRAMemBoardSlotObject& board, int number) {
    for (int const socket : gResMemMRI->listedSockets(number)) {
        _RESMEM_DIMM_STATUS status{};
        _RESMEM_DIMM_CONFIG dimm{};
        if (!readRecord(status, number, socket) || !readRecord(dimm, number, socket)) {
            _logger.info("Error in IOCTL call(s) DT_GET_RESILIENT_MEMORY_DIMM_STATUS/CONFIG");
            continue;
        }
        // A device that is present but whose form factor is no DIMM is listed like an empty
        // socket: with its location and nothing else.
        if (dimm.present == 0 || !isDimm(storedFormFactor(dimm.formFactor))) {
            _logger.info("%s", missingDimmText);
            board._addMemoryModule({.location = memloc::dimmSocket(number, status.dimmNumber)});
            continue;
        }
        _logger.info("MemoryBoardSlotMRA: Dimm %d is present.  Gathering Dimm info...", socket);
        _logger.info("MemoryBoardSlotMRA: calling _addMemoryModule for present Dimm %d...", socket);
        // In this layout the service's own DIMM number differs from the index used to read the
        // record, as when the second board's sockets go on with 3 and 4. In the other layouts the
        // index is the number shown.
        int const shown = gUseProcessorNumbers == LAYOUT_COUNTED_ACROSS ? status.dimmNumber : socket;
        addDimm(board, memloc::dimmSocket(number, shown), dimm, status.dimmStatus);
    }
}
