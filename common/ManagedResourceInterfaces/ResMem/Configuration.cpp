// The one pass that finds how the memory is laid out and protected, and what is in each socket.

#include <map>

#include "ManagedResourceInterfaces/ResMem/ResMemory.h"

using namespace resmem;

namespace {

template <typename Structure>
std::vector<Structure*> all(SmBios& smBios, void (SmBios::*get)(std::vector<Structure*>&)) {
    std::vector<Structure*> list;
    (smBios.*get)(list);
    return list;
}

std::vector<void*> allOfType(SmBios& smBios, unsigned char type) {
    auto const untyped = [&](auto get) {
        auto const list = all(smBios, get);
        return std::vector<void*>(list.begin(), list.end());
    };
    switch (type) {
        case DmiProcessor::structureType:
            return untyped(&SmBios::getProcessors);
        case DmiPhysMemoryArray::structureType:
            return untyped(&SmBios::getPhysMemoryArrays);
        case DmiMemoryDevice::structureType:
            return untyped(&SmBios::getMemoryDevices);
        case DmiMemoryDeviceMappedAddress::structureType:
            return untyped(&SmBios::getMemoryDeviceMappedAddresses);
        case DmiQZTDIMMLocation::structureType:
            return untyped(&SmBios::getQZTDIMMLocations);
        default:
            return {};
    }
}

template <typename Structure, typename Member>
Structure* lastWith(std::vector<Structure*> const& list, Member member, uint16_t handle) {
    auto const found =
        std::find_if(list.rbegin(), list.rend(), [&](Structure* one) { return one->*member == handle; });
    return found == list.rend() ? nullptr : *found;
}

DmiMemoryDevice* deviceOf(SmBios& smBios, uint16_t handle) {
    return lastWith(all(smBios, &SmBios::getMemoryDevices), &DmiMemoryDevice::_handle, handle);
}

DmiMemoryDeviceMappedAddress* mappingOf(SmBios& smBios, uint16_t handle) {
    return lastWith(all(smBios, &SmBios::getMemoryDeviceMappedAddresses),
                    &DmiMemoryDeviceMappedAddress::memDeviceHandle, handle);
}

uint64_t capacityOf(DmiPhysMemoryArray const& array) {
    constexpr uint32_t seeExtendedCapacity = 0x80000000;
    return array.maxCapacity == seeExtendedCapacity ? array.extMaxCapacity : array.maxCapacity;
}

bool isOnSystemBoard(DmiPhysMemoryArray const* array) {
    constexpr int systemBoard = 3;
    return array->location == systemBoard;
}

/// In the board layout. The system board is board 0.
unsigned boardOf(DmiQZTDIMMLocation const& location) {
    return location.boardNumber == none ? 0 : location.boardNumber;
}

template <size_t size>
void store(std::string const& text, char (&field)[size]) {
    std::fill_n(field, size, '\0');
    text.copy(field, size - 1);
}

constexpr bool bit(unsigned bits, unsigned number) {
    return (bits >> number & 1) != 0;
}

/// The bytes of the integrated VXR's configuration.
enum : size_t { CURRENT_BITS = 2, CAPABILITY_BITS = 4, CONFIGURED_BITS = 6 };

ProtectionModes modesOfBits(uint8_t bits) {
    return {.valid = true,
            .onlineSpare = bit(bits, 2) || bit(bits, 3),
            .mirrored = bit(bits, 4) || bit(bits, 5),
            .advancedEcc = bit(bits, 1),
            .mode6 = bit(bits, 6),
            .lockstep = bit(bits, 7)};
}

ProtectionModes modesOfCode(unsigned code) {
    return {.valid = true,
            .onlineSpare = code == 0 || code == 2 || code == 5 || code == 8 || code == 0x88,
            .mirrored = code == 7 || code == 0x87,
            .advancedEcc = code == 1,
            .mode6 = code == 6,
            .lockstep = code == 9};
}

/// Only one mode can be active.
ProtectionModes foremost(ProtectionModes const& modes) {
    ProtectionModes result{};
    result.valid = true;
    for (auto const mode :
         {&ProtectionModes::mode6, &ProtectionModes::mirrored, &ProtectionModes::onlineSpare,
          &ProtectionModes::advancedEcc, &ProtectionModes::lockstep}) {
        if (modes.*mode) {
            result.*mode = true;
            break;
        }
    }
    return result;
}

}  // namespace

unsigned ResMemory::CountSMBIOSRecordsByType(unsigned char type) {
    return static_cast<unsigned>(allOfType(_smBios, type).size());
}

int ResMemory::GetSMBIOSRecordByType(unsigned char type, unsigned short index, void** object) {
    std::vector<void*> const list = allOfType(_smBios, type);
    if (type == DmiProcessor::structureType || index >= list.size()) {
        return 0;
    }
    *object = list[index];
    return 1;
}

int ResMemory::GetSMBIOSRecordByHandle(unsigned short handle, void** object, unsigned char type) {
    void* found = nullptr;
    if (type == DmiMemoryDevice::structureType) {
        found = deviceOf(_smBios, handle);
    } else if (type == DmiMemoryDeviceMappedAddress::structureType) {
        found = mappingOf(_smBios, handle);
    }
    if (!found) {
        return 0;
    }
    *object = found;
    return 1;
}

int ResMemory::GetMemoryConfig() {
    bool const hasCapabilities = GetMemoryCapabilities();
    bool const hasModes = GetMemoryModeConfig();
    _layout = AMPUseCPUNumbers();
    bool const hasDimms = (_hasUnits() ? AMPGetCPUConfig() : GetBoardConfig()) && GetDimmConfig();
    return hasCapabilities && hasModes && hasDimms;
}

int ResMemory::GetMemoryCapabilities() {
    if (integratedVxr) {
        ProtectionModes const offered = modesOfBits(_integratedConfiguration[CAPABILITY_BITS]);
        _capabilities.onlineSpare = offered.onlineSpare;
        _capabilities.mirroring = offered.mirrored;
        _capabilities.bit5 = offered.mode6;
        _capabilities.lockstep = offered.lockstep;
        return 1;
    }
    unsigned bits = 0;
    if (!MemoryVXRGetCapabilities(&bits)) {
        return 0;
    }
    _capabilities = {.onlineSpare = bit(bits, 0),
                     .mirroring = bit(bits, 6),
                     .lockstep = bit(bits, 7),
                     .bit1 = bit(bits, 1),
                     .bit2 = bit(bits, 2),
                     .bit3 = bit(bits, 3),
                     .bit4 = bit(bits, 4),
                     .bit5 = bit(bits, 5)};
    return 1;
}

int ResMemory::GetMemoryModeConfig() {
    if (integratedVxr) {
        _configuredMode = modesOfBits(_integratedConfiguration[CONFIGURED_BITS]);
        _currentMode = foremost(modesOfBits(_integratedConfiguration[CURRENT_BITS]));
        return 1;
    }
    unsigned code = 0;
    if (MemoryVXRRbsuConfigMode(&code)) {
        _configuredMode = modesOfCode(code);
    }
    if (!MemoryVXRQuery(&code)) {
        return 0;
    }
    _currentMode = modesOfCode(code);
    return 1;
}

MemoryLayout ResMemory::AMPUseCPUNumbers() {
    auto const locations = all(_smBios, &SmBios::getQZTDIMMLocations);
    if (!smbiosRead || locations.empty() || locations.front()->processorNumber == 0) {
        return LAYOUT_BOARDS;
    }
    DmiQZTDIMMLocation const& first = *locations.front();
    if (first.boardNumber == 0 || first.boardNumber == none) {
        _logger.info("Detected Brisk/Cadmus mem layout - Dimms on Processors.");
        return LAYOUT_PROCESSORS;
    }
    _logger.info(first.processorNumber != none
                     ? "Detected Cadmus Quorvath mem layout - Cadmus Dimms on Boards on Processors."
                     : "Detected Cadmus Boxboro mem layout - Cadmus Dimms on Boards.");
    return LAYOUT_PROCESSOR_BOARDS;
}

int ResMemory::getMemBoardAndDimmCount(unsigned& first, unsigned& second, unsigned& sockets) {
    auto const locations = all(_smBios, &SmBios::getQZTDIMMLocations);
    first = 1;
    second = 0;
    for (DmiQZTDIMMLocation const* location : locations) {
        if (_layout == LAYOUT_PROCESSORS || _layout == LAYOUT_COUNTED_ACROSS) {
            first = std::max<unsigned>(first, location->processorNumber);
            continue;
        }
        if (location->boardNumber == none) {
            break;
        }
        first = std::max<unsigned>(first, location->boardNumber);
        if (location->processorNumber != none) {
            second = std::max<unsigned>(second, location->processorNumber);
        }
    }
    sockets = static_cast<unsigned>(locations.size()) / first;
    return 1;
}

/// With memory on the system board and on boards too, all walks begin at board 0, so the highest board number
/// is no count: the last board would never be watched. False, with the counts untouched, on other machines.
bool ResMemory::_countWithSystemBoard() {
    std::map<unsigned, unsigned> socketsByBoard;
    unsigned mostSockets = 0;
    for (DmiQZTDIMMLocation const* location : all(_smBios, &SmBios::getQZTDIMMLocations)) {
        mostSockets = std::max(mostSockets, ++socketsByBoard[boardOf(*location)]);
    }
    auto const arrays = all(_smBios, &SmBios::getPhysMemoryArrays);
    bool const socketsOnBoth = socketsByBoard.contains(0) && socketsByBoard.size() > 1;
    bool const arraysOnBoth =
        !arrays.empty() && isOnSystemBoard(arrays.front()) && !std::ranges::all_of(arrays, isOnSystemBoard);
    if (!socketsOnBoth || !arraysOnBoth) {
        return false;
    }
    _boardCounts.holders = socketsByBoard.rbegin()->first + 1;
    // The system board need not be as large as the others, and an average would hide DIMMs.
    _boardCounts.sockets = mostSockets;
    return true;
}

int ResMemory::GetBoardConfig() {
    if (!smbiosRead) {
        return 0;
    }
    getMemBoardAndDimmCount(_boardCounts.holders, _boardCounts.processors, _boardCounts.sockets);
    bool const onBoth = _countWithSystemBoard();
    _logger.info("GetBoardConfig: NumberOfMemoryBoards is %d, NumberOfDimmsPerBoard is %d",
                 _boardCounts.holders, _boardCounts.sockets);

    auto const arrays = all(_smBios, &SmBios::getPhysMemoryArrays);
    auto const number = [&](unsigned i) { return _memoryOnSystemBoard ? i : i + 1; };
    for (unsigned i = 0; i < _boardCounts.holders && number(i) <= lastBoard; ++i) {
        // Several boards can share the last array.
        size_t const index = arrays.size() == 1 || onBoth ? std::min<size_t>(i, arrays.size() - 1) : i;
        if (index >= arrays.size()) {
            return 0;
        }
        (isOnSystemBoard(arrays[index]) ? _memoryOnSystemBoard : _memoryOnBoards) = true;
        Holder& board = _boards[number(i)];
        board.capacity = capacityOf(*arrays[index]);
        board.dimmSockets = _boardCounts.sockets;
    }
    return 1;
}

int ResMemory::AMPGetCPUConfig() {
    if (!_briskStyle) {
        _layout = LAYOUT_COUNTED_ACROSS;
    }
    getMemBoardAndDimmCount(_unitCounts.holders, _unitCounts.processors, _unitCounts.sockets);
    auto const [units, processors, sockets] = _unitCounts;
    _logger.info("After getMemBoardAndDimmCount(): numProcsOrBrds %d, numProcs %d, dimmsPerProc %d", units,
                 processors, sockets);
    unsigned boardsPerProcessor = 0;
    if (processors != 0) {
        boardsPerProcessor = units / processors;
        _logger.info("NumOfProcs %d, NumOfBrds %d, DimmsPerBrd %d, BrdsPerCPU %d", processors, units, sockets,
                     boardsPerProcessor);
    } else {
        _logger.info("NumOfProcs %d, DimmsPerProc %d", units, sockets);
    }

    auto const arrays = all(_smBios, &SmBios::getPhysMemoryArrays);
    unsigned index = 0;
    unsigned placeInRun = 1;
    for (unsigned number = 1; number <= _allUnits().last; ++number) {
        Holder& unit = _units[number];
        if (_layout == LAYOUT_PROCESSORS) {
            index = number - 1;
        } else if (_layout == LAYOUT_PROCESSOR_BOARDS) {
            if (placeInRun > boardsPerProcessor) {
                ++index;
                placeInRun = 1;
            }
            unit.processorNumber = processors != 0 ? static_cast<uint8_t>(index + 1) : 0;
            ++placeInRun;
        }
        if (index < arrays.size()) {
            unit.capacity = capacityOf(*arrays[index]);
        }
        unit.dimmSockets = sockets;
    }
    return 1;
}

int ResMemory::GetDimmConfig() {
    if (!smbiosRead) {
        return 0;
    }
    bool complete = true;
    for (DmiQZTDIMMLocation const* location : all(_smBios, &SmBios::getQZTDIMMLocations)) {
        unsigned holder = 0;
        Dimm* const dimm = _placeDimm(*location, holder);
        if (!dimm) {
            complete = false;
            continue;
        }
        bool const described = _describeDimm(*dimm, location->type17Handle);
        bool const read = _readModule(*dimm, holder);
        complete = complete && described && read;
    }
    return complete;
}

/// The entry of a socket, numbered, and the board or unit that holds it. Null when the table has no place.
Dimm* ResMemory::_placeDimm(DmiQZTDIMMLocation const& location, unsigned& holder) {
    if (_layout == LAYOUT_BOARDS) {
        holder = boardOf(location);
    } else {
        holder = _layout == LAYOUT_PROCESSOR_BOARDS ? location.boardNumber : location.processorNumber;
    }
    if (holder >= _holders().size() || (_hasUnits() && holder == 0)) {
        return nullptr;
    }
    unsigned const before = _layout == LAYOUT_COUNTED_ACROSS ? (holder - 1) * _units[holder].dimmSockets : 0;
    if (location.dimmNumber < before || location.dimmNumber - before > lastDimm) {
        return nullptr;
    }
    Dimm& dimm = _holders()[holder].dimms[location.dimmNumber - before];
    dimm.number = location.dimmNumber;
    dimm.firstNumber = _hasUnits() ? static_cast<uint8_t>(holder) : none;
    dimm.secondNumber = _layout == LAYOUT_PROCESSOR_BOARDS ? location.processorNumber : 0;
    return &dimm;
}

/// What SMBIOS tells. False when it has no such memory device.
bool ResMemory::_describeDimm(Dimm& dimm, uint16_t handle) {
    if (auto const* const mapping = mappingOf(_smBios, handle)) {
        dimm.interleavePosition = mapping->interleavePosition;
        dimm.partitionRowPosition = mapping->partitionRowPosition;
    }
    DmiMemoryDevice const* const device = deviceOf(_smBios, handle);
    if (!device) {
        return false;
    }
    dimm.size = device->size == DmiMemoryDevice::seeExtSize ? device->extSize : device->size;
    dimm.speed = device->speed;
    dimm.configuredSpeed = device->cfgdMemClockSpeed;
    dimm.dataWidth = device->dataWidth;
    dimm.totalWidth = device->totalWidth;
    dimm.deviceSet = device->deviceSet;
    dimm.formFactor = static_cast<uint8_t>(device->formFactor);
    dimm.memoryType = static_cast<uint8_t>(device->memoryType);
    store(device->deviceLocator, dimm.deviceLocator);
    store(device->serialNumber, dimm.serialNumber);
    store(device->manufacturer, dimm.manufacturer);
    if (_memoryType == 0) {
        _memoryType = dimm.memoryType;
    }
    if (_memorySpeed == 0) {
        _memorySpeed = dimm.speed;
    }
    return true;
}

/// What the ROM tells. An SPD that can't be read is no failure.
bool ResMemory::_readModule(Dimm& dimm, unsigned holder) {
    _MODULEDATA data{};
    if (!_askModuleData(&data, holder, dimm.number)) {
        return false;
    }
    dimm.present = (data.flags & MEMORY_MODULE_DATA_PRESENT) != 0;
    if (dimm.present) {
        dimm.spdValid = _hasUnits() && _briskStyle
                            ? AMPGetDimmSPDData(dimm.spd, _callUnit(holder), dimm.number)
                            : GetDimmSPDData(dimm.spd, _callUnit(holder), dimm.number);
    }
    return true;
}

unsigned ResMemory::GetSpecificSPDInfo(unsigned holder, unsigned index, unsigned char which) {
    enum : uint8_t { DDR = 18, DDR2 = 19, DDR2_FB_DIMM = 20, DDR3 = 24 };
    if (holder >= _holders().size() || index > lastDimm) {
        return 0;
    }
    auto const& spd = _holders()[holder].dimms[index].spd;
    std::array<unsigned, 3> values{};
    if (_memoryType == DDR || _memoryType == DDR2) {
        values = {spd[14] & 0x7FU, spd[17], spd[18]};
    } else if (_memoryType == DDR2_FB_DIMM) {
        values = {spd[7] & 0x07U, spd[4] & 0x03U, spd[13]};
    } else if (_memoryType == DDR3) {
        values = {8, 8, spd[16]};
    }
    return which < values.size() ? values[which] : 0;
}

unsigned ResMemory::AMPFindDimm(unsigned holder, unsigned dimmNumber) {
    Holder& entry = _holders()[holder];
    for (unsigned index = 1; index <= entry.sockets().size(); ++index) {
        if (entry.dimms[index].number == dimmNumber) {
            return index;
        }
    }
    return entry.dimmSockets + 1;
}
