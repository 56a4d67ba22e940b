// The boards of a machine that is no x86: from SMBIOS, array by array. The BMC completes them.

#include <cstdio>

#include "ManagedResourceAdapters/MemoryMRA/Sources.h"

using namespace memloc;

namespace {

/// The numbers in a device's locator.
struct Locator {
    // Hexadecimal in each of the forms, unlike the other numbers.
    unsigned socket = 0;
    std::optional<unsigned> board;
    std::optional<unsigned> processor;
    /// Or the cell.
    std::optional<unsigned> blade;
};

// Tries the forms in turn and takes the first whose numbers can all be read. The result is empty
// if none fits.
std::optional<Locator> readLocator(std::string const& text) {
    using Field = std::optional<unsigned> Locator::*;
    /// The socket's number comes last, after the fields.
    struct Form {
        char const* format;
        // Where the numbers before the socket's go, in the order of the text. They must be filled
        // from the front, since their count is also the index of the socket's number.
        Field fields[2];
    };
    // Matching is sensitive to case, hence both "Board" and "BOARD". A blank in a format also
    // matches no blank or several.
    static constexpr Form forms[] = {
        {"DIMM %02X", {}},
        {"Board %d, DIMM %02X", {&Locator::board}},
        {"BOARD %d, DIMM %02X", {&Locator::board}},
        {"CPU %d, Riser %d, Slot %03X", {&Locator::processor, &Locator::board}},
        {"Riser %d, CPU %d,Slot %03X", {&Locator::board, &Locator::processor}},
        {"Blade %d, CPU %d, Slot %03X", {&Locator::blade, &Locator::processor}},
        {"Cell %d Dimm %02X", {&Locator::blade}},
    };
    constexpr size_t longest = 127;
    for (Form const& form : forms) {
        int const count = (form.fields[0] != nullptr) + (form.fields[1] != nullptr);
        unsigned numbers[3] = {};
        // "Board 3, DIMM 05" has one field, so two numbers must be read: 3 goes to the board, and
        // numbers[1], which is 5, to the socket. Pointers that a format does not use are ignored.
        if (std::sscanf(text.substr(0, longest).c_str(), form.format, &numbers[0], &numbers[1],
                        &numbers[2]) != count + 1) {
            continue;
        }
        Locator locator;
        locator.socket = numbers[count];
        for (int i = 0; i < count; ++i) {
            locator.*form.fields[i] = numbers[i];
        }
        return locator;
    }
    return {};
}

// Fills both locations from the locator. They are null if no form fits; if only the bank cannot be
// read, the board and the blade are already in place and the socket's number is missing.
bool _parseModuleLocator(unsigned boardIndex, DmiMemoryDevice const& device, physloc_t& socket,
                         physloc_t& board) {
    socket = BMC_physloc_NULL;
    board = BMC_physloc_NULL;
    std::optional<Locator> const locator = readLocator(device.deviceLocator);
    if (!locator) {
        return false;
    }
    auto const put = [&](Byte byte, unsigned number) { socket.byte[byte] = static_cast<uint8_t>(number); };
    socket = asOwn(socket, DIMM_SOCKET);
    // With a blade the board's byte stays free at first, because a processor's number may go
    // there. Without one it takes the locator's board or, failing that, the caller's index.
    if (locator->blade) {
        put(BLADE, *locator->blade);
    } else {
        put(BOARD, locator->board.value_or(boardIndex));
    }
    // Taken before the socket's numbers are put in, so that the sockets of one board get equal
    // board locations. For a blade the processor's number is missing here too, and addSocket
    // relies on that difference.
    board = asKind(socket, BOARD_SLOT);

    if (locator->processor) {
        if (locator->blade) {
            put(BOARD, *locator->processor);
        }
        // A slot is split into its last hexadecimal digit and the rest: 12B becomes 12 and B.
        put(SOCKET, locator->socket >> 4);
        put(SOCKET_DIGIT, locator->socket & 0xF);
    } else if (locator->blade) {
        // A cell's socket is made of the DIMM's number and the hexadecimal bank: DIMM 0C in bank B
        // is 12 * 16 + 11 = 203.
        unsigned bank = 0;
        if (std::sscanf(device.bankLocator.c_str(), "%X", &bank) != 1) {
            return false;
        }
        put(SOCKET, locator->socket * 16 + bank);
    } else {
        put(SOCKET, locator->socket);
    }
    return true;
}

void takeLocation(DmiQZTDIMMLocation const& location, physloc_t& socket, physloc_t& board) {
    int const number = location.boardNumber == none ? 0 : location.boardNumber;
    socket = dimmSocket(number, location.dimmNumber);
    board = boardSlot(number);
}

void addSocket(MemoryMRAMemBoardSlotObject& board, physloc_t const& boardLocation, physloc_t const& location,
               DmiMemoryDevice const& device, MemoryStructures const& smBios) {
    constexpr int otherType = 1;
    constexpr uint16_t synchronous = 0x80;
    std::string const label = device.deviceLocator + device.bankLocator;
    if (!holdsDimm(device)) {
        board._addMemoryModule({.location = location, .bankLabel = label});
        return;
    }
    MemoryModuleFacts facts = factsOf(device, location, label);
    // Firmware that is older than the code for DDR3 says so.
    if (device.memoryType == otherType && (device.memoryTypeDetails & synchronous) != 0) {
        facts.memoryType = memoryTypeDdr3;
    }
    MemoryMRAMemModuleSlotObject& module = *board._addMemoryModule(facts);
    // The two bytes differ when _parseModuleLocator has put a processor there, as for "Blade 4,
    // CPU 2, Slot 012". The label confirms that the byte holds a processor.
    if (location.byte[BOARD] != boardLocation.byte[BOARD] && label.find("CPU") != std::string::npos) {
        module.setProcNumber(location.byte[BOARD]);
    }
    module.setMaxMemSpeed(device.speed);
    // Whole division, so 400 gives 2; a speed of 0 means unknown and must not divide.
    module.setSpeed(device.speed == 0 ? 0 : 1000 / device.speed);
    setPositions(module, device, smBios.mappings);
}

}  // namespace

// The SMBIOS boards must be there before the BMC's data, which is matched against them. Succeeds
// if either source gave a board.
bool MemoryBoardSlotMRA::RebuildListNonVXR() {
    _logger.info("Entering RebuildList (Non-VXR)");
    _addSmBiosBoards();
    RebuildListBMC();
    return GetCount() != 0;
}

// Starts a new board whenever the location differs from that of the device before. Only neighbours
// are compared, so boards 1, 2, 1 in the table give three entries.
void MemoryBoardSlotMRA::_addSmBiosBoards() {
    MemoryStructures const smBios(_logger);
    auto& boards = _memBoardSlots.records;
    // A device that says nothing of its place is where the one before it is.
    physloc_t socket = BMC_physloc_NULL;
    physloc_t board = BMC_physloc_NULL;
    physloc_t previousBoard = BMC_physloc_NULL;
    unsigned boardIndex = 0;

    for (unsigned i = 0; i < smBios.arrays.size(); ++i) {
        auto const devices = smBios.systemDevicesOf(*smBios.arrays[i]);
        if (devices.empty()) {
            continue;
        }
        // Skipped arrays count too: a plain "DIMM 0A" in the third array gets board 2.
        boardIndex = std::max(boardIndex, i);
        uint64_t total = 0;
        for (DmiMemoryDevice const* device : devices) {
            total += sizeOf(*device);
            if (DmiQZTDIMMLocation const* const location = locationOf(*device, smBios.locations)) {
                // Locators are read only if the table has no location records at all. A warning
                // does not drop the device; it is added with whatever location there is.
                takeLocation(*location, socket, board);
            } else if (smBios.locations.empty() && !device->deviceLocator.empty() &&
                       !_parseModuleLocator(boardIndex, *device, socket, board)) {
                _logger.warn("Error in parsing SMBIOS Memory Module Locator: %s",
                             device->deviceLocator.c_str());
            }
            if (boards.empty() || !physloc::same(board, previousBoard)) {
                // Moves the index on for later locators without a board's number, but not for the
                // first board. After boards 5 and 6 in the first array it is 1, so "DIMM 02" lands
                // on board 1.
                if (!physloc::isNull(previousBoard) && boardIndex < boards.size()) {
                    ++boardIndex;
                }
                _addMemoryBoard(board, board.byte[BOARD] == 0 || board.byte[BOARD] == none);
                previousBoard = board;
            }
            addSocket(boards.back(), board, socket, *device, smBios);
        }
        // The whole array's total goes to the board of its last device; other boards begun by the
        // same array get none here.
        setMemory(boards.back(), total);
    }
}
