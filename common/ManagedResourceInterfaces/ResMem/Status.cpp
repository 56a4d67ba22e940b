// The pass that asks the ROM how the memory is doing. What a failed call would have told stays as it was,
// until a repetition gets the answer.

#include <bit>

#include "ManagedResourceInterfaces/ResMem/ResMemory.h"

using namespace resmem;

namespace {

/// The error count of a board or unit with a DIMM that has failed.
constexpr uint8_t failedDimm = 255;

// A value beyond these fits no branch of GetMemorySubsystemStatus, so the last status stays.
enum RawSubsystemState : unsigned { RAW_PLAIN = 0, RAW_REDUNDANT = 1, RAW_DEGRADED = 2, RAW_LOST = 3 };

/// 0 when the mask has no place for the board.
uint32_t bitOf(unsigned board, unsigned places) {
    // Board 0 would shift by a huge count, and a board past 32 by too much, which C++ leaves
    // undefined; hence the range is tested first. Board 4 of 8 places gives 8, board 9 of 8 gives
    // 0.
    return board >= 1 && board <= places ? 1U << (board - 1) : 0;
}

/// The highest other board of a group that holds the bit; else 0.
unsigned partnerIn(uint32_t mask, uint32_t boardBit) {
    // bit_width counts from 1, as the boards do: for board 2 in the mask 0b1010 the rest is
    // 0b1000, which gives 4. A board alone in its group gives 0.
    return (mask & boardBit) != 0 ? static_cast<unsigned>(std::bit_width(mask & ~boardBit)) : 0;
}

}  // namespace

// The subsystem comes first, because the DIMM pass over units reads the raw state it keeps and may
// override its result. The capacities come last, since they count just what the status calls found
// present.
void ResMemory::GetMemoryStatus() {
    // The calls below can set this but don't clear it, so one miss marks the whole pass.
    _statusIsIncomplete = false;
    GetMemorySubsystemStatus();
    if (_hasUnits()) {
        AMPGetAllProcessorStatus();
        AMPGetAllCPUDimmStatus();
        AMPGetProcessorCapacities();
    } else {
        GetAllBoardStatus();
        GetAllDimmStatus();
        GetMemoryCapacities();
    }
}

/// An error is reported only once. A call may fail for ever, though, so only a change counts as an event.
void ResMemory::_repeatStatusPass() {
    std::lock_guard const lock(_dataLock);
    // Taken under the same lock as the second snapshot, so the difference is what this pass has
    // done and nothing else.
    std::vector<uint32_t> const before = _findings();
    GetMemoryStatus();
    if (_findings() != before) {
        ++m_EventOccured;
    }
}

/// All that a status pass can change in the records.
std::vector<uint32_t> ResMemory::_findings() const {
    // Holders and sockets come in the same order each time, so two snapshots compare place by
    // place. A field that a pass learns to change has to be added here, or its change raises no
    // event.
    std::vector<uint32_t> values = {_subsystemStatus};
    for (Holder const& holder : _holders()) {
        values.insert(values.end(), {holder.status, holder.state, holder.hotRemovable, holder.locked,
                                     holder.memory.total, holder.memory.redundant, holder.memory.available});
        for (unsigned const index : holder.sockets) {
            values.insert(values.end(), {holder.dimms[index].present, holder.dimms[index].status});
        }
    }
    return values;
}

/// The module flags; nothing when the call fails.
std::optional<uint32_t> ResMemory::_askDimm(Dimm& dimm, unsigned holder) {
    _MODULEDATA data{};
    if (!_askModuleData(&data, holder, dimm.number)) {
        // A socket known to be empty isn't worth a repetition. One that holds a DIMM, or has not
        // answered yet, is.
        if (dimm.present || !dimm.moduleFlags) {
            _statusIsIncomplete = true;
        }
        return std::nullopt;
    }
    if (!dimm.moduleFlags) {
        // The amount was fixed without this DIMM.
        _availableIsFrozen = false;
    }
    // Stored after the check above, which must still see that there was no earlier answer.
    dimm.moduleFlags = data.flags;
    return data.flags;
}

// The current mode gives the raw state its meaning, and spare outranks mirror, lockstep and
// advanced ECC in that order. Where a mode has no meaning for the state, such as raw 1 in
// lockstep, the earlier status stays.
void ResMemory::GetMemorySubsystemStatus() {
    unsigned state = 0;
    if (!_askSubsystemState(&state)) {
        _statusIsIncomplete = true;
        return;
    }
    _rawSubsystemState = state;
    if (state == RAW_PLAIN) {
        _subsystemStatus = _currentMode.lockstep ? RESMEM_LOCKSTEP_OK : RESMEM_ECC_OK;
    } else if (state == RAW_REDUNDANT) {
        if (_currentMode.onlineSpare) {
            _subsystemStatus = RESMEM_SPARE_READY;
        } else if (_currentMode.mirrored) {
            _subsystemStatus = RESMEM_MIRROR_FULL;
        }
    } else if (state == RAW_DEGRADED || state == RAW_LOST) {
        if (_currentMode.onlineSpare) {
            _subsystemStatus = RESMEM_SPARE_IN_USE;
        } else if (_currentMode.mirrored) {
            _logger.info("MirrorMemEngaged is %d", _mirrorEngaged);
            // A degraded mirror still counts as full until AMPMarkBoardError has noted that it
            // engaged.
            _subsystemStatus = _mirrorEngaged ? RESMEM_MIRROR_PARTIAL : RESMEM_MIRROR_FULL;
            _logger.info(_mirrorEngaged ? "MemSubsystemstat is RESMEM_MIRROR_PARTIAL"
                                        : "MemSubsystemstat is RESMEM_MIRROR_FULL");
        } else if (_currentMode.lockstep) {
            _subsystemStatus = RESMEM_LOCKSTEP_DEGRADED;
        } else if (_currentMode.advancedEcc) {
            _subsystemStatus = RESMEM_ECC_DEGRADED;
        }
    }
}

int ResMemory::GetAllBoardStatus() {
    auto const boards = listedBoards();
    // A higher number tells of more slots than one.
    if (boards.size() == 1 && boards.front() <= 1) {
        // A lone board 0 or 1 is taken as present without a call, so a state the ROM might give
        // for it has no effect.
        Holder& board = _boards[boards.front()];
        board.present = true;
        board.state = BOARD_STATE_IN_ORDER;
        board.hotRemovable = 0;
        board.locked = UINT32_MAX;
        return 1;
    }
    int complete = 1;
    for (unsigned const board : boards) {
        // There is no short circuit here: one board that fails turns the result to 0, and the rest
        // are still asked.
        complete &= GetSingleBoardStatus(board);
    }
    return complete;
}

int ResMemory::GetSingleBoardStatus(unsigned board) {
    Holder& entry = _boards[board];
    _BOARDSTATUS status{};
    if (!_askBoardState(&status, board)) {
        // As with a DIMM, a board known to be absent may stay silent without the pass being
        // repeated.
        if (entry.present || !entry.answered) {
            _statusIsIncomplete = true;
        }
        return 0;
    }
    if (!entry.answered) {
        // The amount was fixed without this board.
        _availableIsFrozen = false;
    }
    entry.answered = true;
    // These three raw states let the board's memory into the sums. State 2 is an empty place, and
    // what remains falls under BOARD_STATE_OTHER.
    if (status.state == 0 || status.state == 4 || status.state == 5) {
        entry.state = BOARD_STATE_IN_ORDER;
        entry.present = true;
    } else {
        entry.state = status.state == 2 ? BOARD_STATE_NONE : BOARD_STATE_OTHER;
    }
    // Either of the last two flags rules removal out. An empty place counts as locked whatever its
    // flags are.
    entry.hotRemovable = status.flags[2] == 0 && status.flags[3] == 0;
    entry.locked = status.flags[1] != 0 || status.state == 2;
    entry.mirrorKey = status.mirrorKey;
    return 1;
}

/// The error count of the board or unit.
uint8_t ResMemory::_getDimmStatuses(unsigned holder) {
    // One count runs through the sockets: two degraded DIMMs give 2, but a single failed one pins
    // it at 255.
    uint8_t errorCount = 0;
    for (unsigned const index : _holders()[holder].sockets) {
        GetSingleDimmStatus(holder, index, &errorCount);
    }
    return errorCount;
}

void ResMemory::GetAllDimmStatus() {
    for (unsigned const board : listedBoards()) {
        _getDimmStatuses(board);
    }
}

void ResMemory::AMPGetAllCPUDimmStatus() {
    for (unsigned const unit : listedBoards()) {
        uint8_t const errorCount = _getDimmStatuses(unit);
        // The DIMM records are up to date by now; just the marking of the unit depends on the
        // sensor.
        if (!_sensorPolling || errorCount == 0) {
            continue;
        }
        _logger.info("ucErrorCnt %d detected on ucCpuIndex %d", errorCount, unit);
        // This has to come before AMPGetError, which gives BOARD_MIRROR_ENGAGED only when the
        // status is no longer RESMEM_MIRROR_FULL. Degraded DIMMs alone don't engage a full mirror,
        // and their unit gets BOARD_MEMORY_ERROR.
        if (errorCount == failedDimm && _rawSubsystemState == RAW_DEGRADED && _currentMode.mirrored) {
            _subsystemStatus = RESMEM_MIRROR_PARTIAL;
        }
        AMPMarkBoardError(unit, AMPGetError());
    }
}

int ResMemory::GetSingleDimmStatus(unsigned holder, unsigned index, unsigned char* errorCount) {
    Dimm& dimm = _holders()[holder].dimms[index];
    auto const answer = _askDimm(dimm, holder);
    // Without an answer the record and the count stay as they are.
    if (!answer) {
        return 1;
    }
    auto const has = [told = *answer](uint32_t flags) { return (told & flags) != 0; };
    dimm.present = has(MEMORY_MODULE_DATA_PRESENT);
    // Presence outranks the other flags: a failed flag without it still gives DIMM_ABSENT.
    if (!dimm.present) {
        dimm.status = DIMM_ABSENT;
    } else if (has(MEMORY_MODULE_DATA_DEGRADED | MEMORY_MODULE_DATA_FAILED)) {
        if (has(MEMORY_MODULE_DATA_DEGRADED)) {
            _logger.info("VXR ModuleData indicates MEMORY_MODULE_DATA_DEGRADED");
        }
        if (has(MEMORY_MODULE_DATA_FAILED)) {
            _logger.info("VXR ModuleData indicates MEMORY_MODULE_DATA_FAILED");
            *errorCount = failedDimm;
        }
        dimm.status = DIMM_DEGRADED;
        // Counting on from 255 would wrap the byte to 0 and hide the failure.
        if (*errorCount != failedDimm) {
            ++*errorCount;
        }
    } else {
        // A spare counts as not in use even when the ROM sets both flags. Outside the spare mode
        // the redundant flag doesn't alter the status.
        bool const isSpare = has(MEMORY_MODULE_DATA_REDUNDANT) && _currentMode.onlineSpare;
        dimm.status = has(MEMORY_MODULE_DATA_IN_USE) && !isSpare ? DIMM_IN_USE : DIMM_NOT_IN_USE;
    }
    return 1;
}

void ResMemory::AMPGetAllProcessorStatus() {
    for (unsigned const unit : listedBoards()) {
        // A unit's state isn't asked for; it follows from whether one of its DIMMs is present.
        _units[unit].state = AMPCPUHasDimm(unit) ? BOARD_STATE_IN_ORDER : BOARD_STATE_WITHOUT_DIMMS;
    }
}

bool ResMemory::AMPCPUHasDimm(unsigned unit) {
    return std::ranges::any_of(_units[unit].dimms, &Dimm::present);
}

Amounts ResMemory::_sumDimms(unsigned holder) {
    Amounts sum{};
    for (unsigned const index : _holders()[holder].sockets) {
        Dimm& dimm = _holders()[holder].dimms[index];
        if (!dimm.present) {
            dimm.inUse = false;
        } else {
            // Without an answer it counts by its last.
            _askDimm(dimm, holder);
            uint32_t const flags = dimm.moduleFlags.value_or(0);
            bool const inUse = (flags & MEMORY_MODULE_DATA_IN_USE) != 0;
            bool const redundant = (flags & MEMORY_MODULE_DATA_REDUNDANT) != 0;
            // A DIMM both in use and redundant gives half to each sum: 4096 adds 2048 to
            // available, 2048 to redundant and 4096 to the total. With neither flag it adds to the
            // total alone.
            uint32_t const share = inUse && redundant ? dimm.size / 2 : dimm.size;
            if (inUse || redundant) {
                dimm.inUse = inUse;
            }
            sum.available += inUse ? share : 0;
            sum.redundant += redundant ? share : 0;
            sum.total += dimm.size;
        }
    }
    return sum;
}

void ResMemory::_sumCapacities() {
    // While frozen, the available amount keeps its old value; the total and the redundant amount
    // are renewed all the same.
    auto const store = [this](Amounts const& found, Amounts& kept) {
        kept = {found.total, found.redundant, _availableIsFrozen ? kept.available : found.available};
    };
    Amounts sum{};
    for (unsigned const number : listedBoards()) {
        Holder& holder = _holders()[number];
        // A unit is summed by its DIMMs alone, while a board that isn't present counts as nothing,
        // whatever its DIMMs say.
        Amounts const own = _hasUnits() || holder.present ? _sumDimms(number) : Amounts{};
        store(own, holder.memory);
        sum = {sum.total + own.total, sum.redundant + own.redundant, sum.available + own.available};
    }
    // The whole is stored under the same flag as its holders, which is why the flag is set anew
    // only after this.
    store(sum, _memory);
    // A spare that takes over adds nothing to what the system can use.
    _availableIsFrozen = _currentMode.onlineSpare;
}

// The first mode that fits decides. Mode 6 has a status of its own for boards but not for units.
void ResMemory::_initializeStatuses() {
    MemoryBoardStatus status = BOARD_NORMAL;
    if (_currentMode.onlineSpare) {
        status = BOARD_ONLINE_SPARE;
    } else if (_currentMode.mirrored) {
        status = BOARD_MIRRORED;
    } else if (_currentMode.mode6 && !_hasUnits()) {
        status = BOARD_MODE_6;
    } else if (_currentMode.lockstep) {
        status = BOARD_LOCKSTEP;
    }
    for (unsigned const number : listedBoards()) {
        _holders()[number].status = status;
    }
}

MemoryBoardStatus ResMemory::AMPGetError() const {
    if (_currentMode.lockstep) {
        return BOARD_LOCKSTEP_ERROR;
    }
    return _currentMode.mirrored && _subsystemStatus != RESMEM_MIRROR_FULL ? BOARD_MIRROR_ENGAGED
                                                                           : BOARD_MEMORY_ERROR;
}

void ResMemory::AMPMarkBoardError(unsigned holder, MemoryBoardStatus code) {
    // A number outside the table marks nothing and looks for no partner.
    if (holder >= _holders().size()) {
        return;
    }
    _logger.info("AMPMarkBoardError start: BrdProcNum %d,  ulErr is 0x%x", holder, code);
    _holders()[holder].status = code;
    if (code == BOARD_MIRROR_ENGAGED) {
        // No status pass clears this, so later passes go on reporting a partial mirror while the
        // raw state is degraded or lost.
        _mirrorEngaged = true;
        if (!_hasUnits()) {
            _unmirror(holder, FindBoardMirror(holder));
        }
    }
}

/// The partner of a failed board is mirrored no longer. When nobody knows which it is, none is.
void ResMemory::_unmirror(unsigned board, unsigned partner) {
    if (partner == none) {
        for (unsigned other = 0; other <= lastBoard; ++other) {
            if (other != board && !_boards[other].sockets.empty()) {
                _boards[other].status = BOARD_NORMAL;
            }
        }
    } else if (partner <= lastBoard && _boards[partner].status == BOARD_MIRRORED) {
        // A partner with an error mark of its own keeps it, and a number past the table, such as
        // 32 from a wide mask, is passed over.
        _boards[partner].status = BOARD_NORMAL;
    }
}

/// 0 when the board has no partner, 255 when the ROM can't tell.
unsigned ResMemory::FindBoardMirror(unsigned board) {
    unsigned const partner = integratedVxr ? _mirrorByKey(board) : _mirrorByGroups(board);
    _logger.info("ucBoardNumber %d, ucBoardMirror %d", board, partner);
    return partner;
}

unsigned ResMemory::_mirrorByKey(unsigned board) const {
    if (board > lastBoard) {
        return 0;
    }
    // The lowest listed board with an equal key wins: with the keys 2, 3, 2, 3 for boards 1 to 4,
    // board 4 gets 2.
    for (unsigned other = 0; other <= lastBoard; ++other) {
        if (other != board && !_boards[other].sockets.empty() &&
            _boards[other].mirrorKey == _boards[board].mirrorKey) {
            return other;
        }
    }
    return 0;
}

unsigned ResMemory::_mirrorByGroups(unsigned board) {
    _SRESILIENCYGROUPS groups{};
    if (!MemoryVXRGetBoardResiliencyGroups(&groups)) {
        _logger.info("Quorvath server:");
        return _mirrorByGroupWalk(board);
    }
    _logger.info("VXR Call 214 on Non-Quorvath server Success!");
    if (groups.masks[0] == UINT8_MAX) {
        return none;
    }
    // A board above 8 has no bit in these masks and so ends up without a partner.
    uint32_t const boardBit = bitOf(board, 8);
    for (uint8_t const mask : groups.masks) {
        if ((mask & boardBit) != 0) {
            return partnerIn(mask, boardBit);
        }
    }
    return 0;
}

unsigned ResMemory::_mirrorByGroupWalk(unsigned board) {
    // The walk begins with one group and learns from the answers how many there are. The counter
    // is wider than the byte that gives the limit, so the loop ends even at 255.
    unsigned highest = 1;
    for (unsigned group = 1; group <= highest; ++group) {
        _logger.info("ucGroup %d, ucMaxGroup %d:  issuing VXR call 218...", group, highest);
        _SRESILIENCYGROUPS32 answer{};
        if (!MemoryVXRGetBoardResiliencyGroups(&answer, static_cast<uint8_t>(group))) {
            break;
        }
        // The first answer that bears the number asked for settles it, even when the board isn't
        // in its mask; the partner is then 0.
        if (answer.group == group) {
            return answer.mask == UINT32_MAX ? none : partnerIn(answer.mask, bitOf(board, 32));
        }
        highest = std::max<unsigned>(highest, answer.highestGroup);
    }
    return 0;
}
