/*
 * Keeps the list of memory boards, builds it on construction and hands it out one board at a time.
 * The flags set by memoryMRA_LoadMRI choose the source, so loading has to come before an adapter
 * is made.
 */
#include "ManagedResourceAdapters/MemoryMRA/Sources.h"

MemoryBoardSlotMRA::MemoryBoardSlotMRA(Logger& logger) : _logger(announced(logger, "MemoryBoardSlotMRA")) {
    RebuildList();
}

MemoryBoardSlotMRA::~MemoryBoardSlotMRA() {
    _releaseBMCConnection();
}

int MemoryBoardSlotMRA::getFirstData(bool, MemoryMRAMemBoardSlotObject& board) {
    _logger.info("getFirstData()");
    return _memBoardSlots.first(board);
}

int MemoryBoardSlotMRA::getNextData(bool, MemoryMRAMemBoardSlotObject& board) {
    _logger.info("getNextData()");
    return _memBoardSlots.next(board);
}

bool MemoryBoardSlotMRA::RebuildList() {
    // The builders add to the list, so without this a second rebuild would keep the old boards.
    _memBoardSlots.clear();
    if (gVXRDriverIsLoaded) {
        return RebuildListVXR();
    }
    // The processor type matters only when the VXR source is not available.
    return isX86(_logger) ? RebuildListNonVXRx86() : RebuildListNonVXR();
}

/// Whether there is a board.
bool MemoryBoardSlotMRA::_logSize() const {
    _logger.info("MemoryBoardSlotMRA:  _memBoardSlots.size is %d", GetCount());
    return GetCount() != 0;
}

MemoryMRAMemBoardSlotObject* MemoryBoardSlotMRA::_addMemoryBoard(physloc_t location, bool hostingBoard,
                                                                 MemoryCondition const& condition) {
    constexpr uint16_t lockIsUnknown = 1;
    MemoryMRAMemBoardSlotObject& board = _memBoardSlots.records.emplace_back();
    board.setPackageType(TRV::packageType::ModuleOrCard);
    board.setHostingBoard(hostingBoard);
    board.setLocked(lockIsUnknown);
    board.setRemovalConditions(TRV::removalConditions::Unknown);
    describeSlot(board, location, "Memory board slot status: OK");
    setCondition(board, condition);
    // Points into the list, so finish with it before adding another board.
    return &board;
}

bool MemoryBoardSlotMRA::_getBoardPtr(physloc_t location, MemoryMRAMemBoardSlotObject** found) {
    // A board's location beginning with 0x72 is looked up as 0x7A.
    return findAt(_memBoardSlots.records, memloc::asKind(location, memloc::BOARD_SLOT), found);
}
