// The one pass that finds how the memory is laid out and protected, and what is in each socket.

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

/// The highest number of a board or unit, that of a processor with boards, and the most sockets that one has.
int ResMemory::getMemBoardAndDimmCount(unsigned& first, unsigned& second, unsigned& sockets) {
    first = 1;
    second = 0;
    sockets = 0;
    for (unsigned const number : listedBoards()) {
        first = std::max(first, number);
        sockets = std::max<unsigned>(sockets, _holders()[number].sockets.size());
    }
    for (DmiQZTDIMMLocation const* location : all(_smBios, &SmBios::getQZTDIMMLocations)) {
        if (_layout == LAYOUT_PROCESSOR_BOARDS && location->processorNumber != none) {
            second = std::max<unsigned>(second, location->processorNumber);
        }
    }
    return 1;
}

/// Nothing when the tables have no place for the socket.
std::optional<ResMemory::Place> ResMemory::_placeOf(DmiQZTDIMMLocation const& location) {
    unsigned holder = boardOf(location);
    if (_hasUnits()) {
        holder = _layout == LAYOUT_PROCESSOR_BOARDS ? location.boardNumber : location.processorNumber;
    }
    if (holder >= _holders().size() || (_hasUnits() && holder == 0)) {
        return std::nullopt;
    }
    unsigned before = 0;
    if (_layout == LAYOUT_COUNTED_ACROSS) {
        for (DmiQZTDIMMLocation const* other : all(_smBios, &SmBios::getQZTDIMMLocations)) {
            if (other->processorNumber == 0 || other->processorNumber >= holder) {
                continue;
            }
            // Asked for a number that an earlier processor has, the ROM would tell of that one's DIMM.
            if (other->dimmNumber == location.dimmNumber) {
                return std::nullopt;
            }
            ++before;
        }
    }
    if (location.dimmNumber < before || location.dimmNumber - before > lastDimm) {
        return std::nullopt;
    }
    return Place{holder, location.dimmNumber - before};
}

void ResMemory::_listSockets() {
    for (DmiQZTDIMMLocation const* location : all(_smBios, &SmBios::getQZTDIMMLocations)) {
        if (auto const place = _placeOf(*location)) {
            _holders()[place->holder].sockets.insert(place->index);
        }
    }
}

std::vector<unsigned> ResMemory::listedBoards() const {
    std::vector<unsigned> numbers;
    for (unsigned number = 0; number < _holders().size(); ++number) {
        if (!_holders()[number].sockets.empty()) {
            numbers.push_back(number);
        }
    }
    return numbers;
}

std::vector<unsigned> ResMemory::listedSockets(unsigned board) const {
    if (board >= _holders().size()) {
        return {};
    }
    return {_holders()[board].sockets.begin(), _holders()[board].sockets.end()};
}

int ResMemory::GetBoardConfig() {
    if (!smbiosRead) {
        return 0;
    }
    _listSockets();
    unsigned highest = 0;
    unsigned processors = 0;
    getMemBoardAndDimmCount(highest, processors, _mostSockets);
    auto const boards = listedBoards();
    _logger.info("GetBoardConfig: NumberOfMemoryBoards is %d, NumberOfDimmsPerBoard is %d",
                 static_cast<int>(boards.size()), _mostSockets);

    auto const arrays = all(_smBios, &SmBios::getPhysMemoryArrays);
    for (size_t i = 0; i < boards.size() && !arrays.empty(); ++i) {
        // Several boards can share the last array.
        _boards[boards[i]].capacity = capacityOf(*arrays[std::min(i, arrays.size() - 1)]);
    }
    return 1;
}

int ResMemory::AMPGetCPUConfig() {
    if (!_briskStyle) {
        _layout = LAYOUT_COUNTED_ACROSS;
    }
    _listSockets();
    unsigned units = 0;
    unsigned processors = 0;
    getMemBoardAndDimmCount(units, processors, _mostSockets);
    _logger.info("After getMemBoardAndDimmCount(): numProcsOrBrds %d, numProcs %d, dimmsPerProc %d", units,
                 processors, _mostSockets);
    unsigned boardsPerProcessor = 0;
    if (processors != 0) {
        boardsPerProcessor = units / processors;
        _logger.info("NumOfProcs %d, NumOfBrds %d, DimmsPerBrd %d, BrdsPerCPU %d", processors, units,
                     _mostSockets, boardsPerProcessor);
    } else {
        _logger.info("NumOfProcs %d, DimmsPerProc %d", units, _mostSockets);
    }

    auto const arrays = all(_smBios, &SmBios::getPhysMemoryArrays);
    unsigned index = 0;
    unsigned placeInRun = 1;
    for (unsigned number = 1; number <= units; ++number) {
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
    }
    return 1;
}

int ResMemory::GetDimmConfig() {
    if (!smbiosRead) {
        return 0;
    }
    bool complete = true;
    for (DmiQZTDIMMLocation const* location : all(_smBios, &SmBios::getQZTDIMMLocations)) {
        auto const place = _placeOf(*location);
        if (!place) {
            complete = false;
            continue;
        }
        Dimm& dimm = _holders()[place->holder].dimms[place->index];
        dimm.number = location->dimmNumber;
        dimm.firstNumber = _hasUnits() ? static_cast<uint8_t>(place->holder) : none;
        dimm.secondNumber = _layout == LAYOUT_PROCESSOR_BOARDS ? location->processorNumber : 0;
        bool const described = _describeDimm(dimm, location->type17Handle);
        bool const read = _readModule(dimm, place->holder);
        complete = complete && described && read;
    }
    return complete;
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
    auto const flags = _askDimm(dimm, holder);
    if (!flags) {
        return false;
    }
    dimm.present = (*flags & MEMORY_MODULE_DATA_PRESENT) != 0;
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
    Holder const& entry = _holders()[holder];
    for (unsigned const index : entry.sockets) {
        if (entry.dimms[index].number == dimmNumber) {
            return index;
        }
    }
    return static_cast<unsigned>(entry.sockets.size()) + 1;
}
