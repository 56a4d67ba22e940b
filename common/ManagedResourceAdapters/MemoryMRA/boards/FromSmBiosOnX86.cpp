// The boards of an x86 machine without the ROM's services, from the service's copy of the SMBIOS table.

#include <cstdio>

#include "ManagedResourceAdapters/MemoryMRA/Sources.h"

namespace {

// Collects pointers to the service's records, not copies. A record that cannot be fetched is left
// out, so the list can be shorter than the count.
template <typename Structure>
std::vector<Structure*> structures() {
    std::vector<Structure*> list;
    unsigned const count = gResMemMRI->CountSMBIOSRecordsByType(Structure::structureType);
    for (unsigned i = 0; i < count; ++i) {
        void* found = nullptr;
        if (gResMemMRI->GetSMBIOSRecordByType(Structure::structureType, static_cast<uint16_t>(i), &found)) {
            list.push_back(static_cast<Structure*>(found));
        }
    }
    return list;
}

using Devices = std::vector<DmiMemoryDevice*>;
using Locations = std::vector<DmiQZTDIMMLocation*>;

/// A locator like "PROC 1 DIMM 3".
struct Locator {
    // Must agree with the widths in the format below; the buffers have one more character for the
    // terminating null.
    static constexpr size_t length = 19;

    // Only the first 19 characters are read, and all four parts must be there. "Processor 1 Socket
    // 15" is cut before its 15 and is therefore not valid.
    explicit Locator(DmiMemoryDevice const& device)
        : isValid(std::sscanf(device.deviceLocator.substr(0, length).c_str(), "%19s %d %19s %d", boardWord,
                              &board, dimmWord, &dimm) == 4) {}

    char boardWord[length + 1] = {};
    int board = 0;
    char dimmWord[length + 1] = {};
    int dimm = 0;
    // Has to stay the last member: its initializer reads into the members above, and their own
    // initializers would wipe the results if they ran after it.
    bool const isValid;
};

// Takes the highest board or processor number as the number of boards, and spreads the records
// evenly over them. The caller only logs both results, but gUseProcessorNumbers is set here as
// well.
void _getMemBoardAndDimmCount(Devices const& devices, Locations const& locations, unsigned& boards,
                              unsigned& dimmsPerBoard) {
    // Starts at 1 so that the division below has a divisor even without a usable number.
    int highest = 1;
    if (locations.empty()) {
        gUseProcessorNumbers = 1;
        for (DmiMemoryDevice const* device : devices) {
            if (Locator const locator(*device); locator.isValid) {
                highest = std::max(highest, locator.board);
            }
        }
    }
    for (DmiQZTDIMMLocation const* location : locations) {
        gUseProcessorNumbers = location->processorNumber != 0;
        bool const onBoard = location->boardNumber != memloc::none;
        // A location with neither a board nor a processor ends the count; what was found before it
        // stands.
        if (!onBoard && location->processorNumber == 0) {
            break;
        }
        highest = std::max<int>(highest, onBoard ? location->boardNumber : location->processorNumber);
    }
    boards = highest;
    dimmsPerBoard = static_cast<unsigned>(locations.empty() ? devices.size() : locations.size()) / boards;
}

// Gives 0 and 0 if the locator cannot be read or no location belongs to the device, which puts the
// DIMM on board 0.
void _getBoardAndDimmNumber(DmiMemoryDevice const& device, Locations const& locations, int& board, int& dimm,
                            Logger const& logger) {
    board = 0;
    dimm = 0;
    if (locations.empty()) {
        logger.info("No Type 202 recs; using Type 17 recs in SmBios.");
        Locator const locator(device);
        if (!locator.isValid) {
            logger.info("ERROR: Unexpected string format in Type17 deviceLocator! (%s)",
                        device.deviceLocator.c_str());
            return;
        }
        board = locator.board;
        dimm = locator.dimm;
        logger.info("SUCCESS: Got Board and DimmNumber from Type17 rec: %s %d %s %d ", locator.boardWord,
                    board, locator.dimmWord, dimm);
    } else if (DmiQZTDIMMLocation const* const location = locationOf(device, locations)) {
        bool const onBoard = location->boardNumber != memloc::none;
        board = onBoard ? location->boardNumber : location->processorNumber;
        dimm = location->dimmNumber;
        // Set anew for each device with a location, so the last of them decides what remains after
        // the rebuild.
        gUseProcessorNumbers = !onBoard && location->processorNumber != 0;
    }
}

// The getter leaves soFar alone if the board has no total yet, so the sum then starts at 0.
void addToMemory(MemoryMRAMemBoardSlotObject& board, uint32_t megabytes) {
    int32_t soFar = 0;
    board.getTotalMemory(soFar);
    setMemory(board, static_cast<uint32_t>(soFar) + megabytes);
}

}  // namespace

// Builds the list device by device. Needs the loaded service for its copy of the table and fails
// without it.
bool MemoryBoardSlotMRA::RebuildListNonVXRx86() {
    _logger.info("MemoryBoardSlotMRA: Entering RebuildListNonVXRx86 ");
    if (!gResMemMRI) {
        return false;
    }
    auto devices = structures<DmiMemoryDevice>();
    auto const locations = structures<DmiQZTDIMMLocation>();
    auto const mappings = structures<DmiMemoryDeviceMappedAddress>();
    unsigned boards = 0;
    unsigned dimmsPerBoard = 0;
    _getMemBoardAndDimmCount(devices, locations, boards, dimmsPerBoard);
    _logger.info("Return from getMemBoardAndDimmCount:  numProcOrBoards %d, numDimmsPerBoard %d", boards,
                 dimmsPerBoard);

    // The DIMMs come first among the devices, and each has a location.
    if (!locations.empty() && locations.size() < devices.size()) {
        devices.resize(locations.size());
    }
    for (DmiMemoryDevice const* device : devices) {
        int number = 0;
        int dimm = 0;
        _getBoardAndDimmNumber(*device, locations, number, dimm, _logger);
        _logger.info("MemoryBoardSlotMRA: boardNumber %d DimmNumber is %d", number, dimm);
        MemoryMRAMemBoardSlotObject* board = nullptr;
        // The board is looked up by its location, so devices of two boards may alternate in the
        // table without a board being listed twice. Boards appear in the order of their first
        // device.
        if (!_getBoardPtr(memloc::boardSlot(number), &board)) {
            board = _addMemoryBoard(memloc::boardSlot(number), number == 0);
            // Gives the board a total of 0 to begin with; each populated socket below adds its
            // size.
            setMemory(*board, 0);
        }

        physloc_t const location = memloc::dimmSocket(number, dimm);
        if (!holdsDimm(*device)) {
            _logger.info("%s", missingDimmText);
            board->_addMemoryModule({.location = location});
            continue;
        }
        _logger.info("MemoryBoardSlotMRA: Dimm %d is PRESENT.  Gathering Dimm info...", dimm);
        _logger.info("MemoryBoardSlotMRA:  calling _addMemoryModule for PRESENT Dimm %d...", dimm);
        // The blank belongs to the bank, so a label without a bank does not end in one: "PROC 2
        // DIMM 3" and "A" give "PROC 2 DIMM 3 A".
        std::string const bank = device->bankLocator.empty() ? "" : ' ' + device->bankLocator;
        auto& module = *board->_addMemoryModule(factsOf(*device, location, device->deviceLocator + bank));
        setPositions(module, *device, mappings);
        module.setMaxMemSpeed(device->speed);
        module.setSpeed(cycleTime(device->speed));
        addToMemory(*board, sizeOf(*device));
    }
    return _logSize();
}
