#include <algorithm>
#include <array>
#include <cerrno>
#include <cstring>

#include "ManagedResourceInterfaces/PCIMRI/Internal.h"
#include "ManagedResourceInterfaces/SmBios/SmBios.h"

namespace {

constexpr char routingTablePath[] = "/dev/char/mem/pir";
constexpr char slotDriverPath[] = "/dev/char/vmkdriver/pcislot";
constexpr char slotListPath[] = "/opt/orvane/orvane-trv/pcilist.txt";

/// In SMBIOS and in the text file: there is no such number.
constexpr int notGiven = 255;

struct RoutingHeader {
    uint8_t unread1[6];
    uint16_t tableSize;
    uint8_t unread2[24];
};
struct RoutingEntry {
    uint8_t bus;
    uint8_t devfn;
    uint8_t unread1[12];
    uint8_t slot;
    uint8_t unread2;
};
static_assert(sizeof(RoutingHeader) == 32 && sizeof(RoutingEntry) == 16);

/// A line of a block of the text file.
struct ListKey {
    char const* text;
    char const* format;
    char const* unreadable;
    char const* outOfSequence;
    bool tellsState;
};
/// In the order in which a block has them.
enum { busLine, deviceLine, functionLine, slotLine, blockLines };
constexpr ListKey listKeys[blockLines] = {
    {"   Bus: ", " Bus: 0x%x", " ERROR: Seen with getting Bus data [ %d ] at data line [%d] \n",
     "File appears to be corrupt ... out of sequence for bus data\n", true},
    {"   Slot: ", " Slot: 0x%x", " ERROR: Seen with getting Device data [ %d ] at data line [%d] \n",
     "File appears to be corrupt ... out of sequence for device data", true},
    {"   Function: ", " Function: 0x%x",
     " ERROR: Seen with getting function data [ %d ]  at data line [%d]\n",
     "File appears to be corrupt ... out of sequence for function data", true},
    {"   Physical Slot: ", " Physical Slot: %u",
     " ERROR: Seen with getting Slot data [ %d ]  at data line [%d]\n",
     "File appears to be corrupt ... out of sequence for slot data", false},
};

/// Which of a block's lines this is, and its value; `blockLines` for none.
int readListLine(Logger const& logger, char const* line, int number, unsigned& value) {
    for (int kind = 0; kind < blockLines; kind++) {
        ListKey const& key = listKeys[kind];
        if (!strstr(line, key.text)) {
            continue;
        }
        if (sscanf(line, key.format, &value) == 1) {
            return kind;
        }
        logger.info(key.unreadable, 0, number);
    }
    return blockLines;
}

struct Bridge {
    int bus;
    int device;
};
constexpr size_t busCount = 256;
/// The bridge that leads to each bus.
using BridgeMap = std::array<std::optional<Bridge>, busCount>;

BridgeMap build_bridge_map() {
    constexpr int secondaryBusOffset = 0x19;
    constexpr uint8_t pciToPciSubClass = 4;
    BridgeMap bridges;
    for (int const bus : allBuses()) {
        for (int const devfn : allFunctions(bus)) {
            uint8_t byte = 0;
            auto const read = [&](int offset) {
                return pci_read_config_byte(bus, deviceOf(devfn), functionOf(devfn), offset, &byte) == 0;
            };
            if (read(offsetof(_PCIDEV_CONFIG_HEADER, classCode)) && byte == bridgeClass &&
                read(offsetof(_PCIDEV_CONFIG_HEADER, subClassCode)) && byte == pciToPciSubClass &&
                read(secondaryBusOffset)) {
                bridges[byte] = Bridge{bus, deviceOf(devfn)};
            }
        }
    }
    return bridges;
}

std::optional<int> slot_table_find(std::vector<_DEVFNTOSLOTMAP> const& table, int bus, int device) {
    auto const found = std::ranges::find_if(table, [&](_DEVFNTOSLOTMAP const& entry) {
        return entry.bus == bus && deviceOf(entry.devfn) == device;
    });
    return found == table.end() ? std::nullopt : std::optional(found->slot);
}

}  // namespace

int PCIMRI::_init() {
    struct Source {
        char const* name;
        int (PCIMRI::*read)();
        bool unlistedIsEmbedded;
    };
    static constexpr Source sources[] = {
        {"_getPCISlotTableFromIRQ", &PCIMRI::_getPCISlotTableFromIRQ, false},
        {"_getPCISlotTableFromSmBios", &PCIMRI::_getPCISlotTableFromSmBios, true},
        {"_getPCISlotTableFromRUD", &PCIMRI::_getPCISlotTableFromRUD, true},
        {"_PopulatePCISlotTable", &PCIMRI::_PopulatePCISlotTable, true},
    };
    int result = -1;
    for (Source const& source : sources) {
        result = (this->*source.read)();
        _logger.info("%s returns rc %d\n", source.name, result);
        if (result == 0) {
            _unlistedIsEmbedded = source.unlistedIsEmbedded;
            add_to_slot_table(_slotTable);
            break;
        }
    }
    _getAllPCIDevices();
    return result;
}

int PCIMRI::_getPCISlotTableFromIRQ() {
    OwnedFile const file = openForReading(routingTablePath);
    if (!file) {
        _logger.info("Cannot open dev/char/mem/pir.");
        return -1;
    }
    RoutingHeader header{};
    if (fread(&header, sizeof header, 1, file.get()) != 1) {
        _logger.info("/dev/char/mem/pir is empty.");
        return -1;
    }
    RoutingEntry entry{};
    for (size_t end = sizeof header + sizeof entry;
         end <= header.tableSize && fread(&entry, sizeof entry, 1, file.get()) == 1; end += sizeof entry) {
        _slotTable.push_back({entry.bus, entry.devfn, entry.slot});
    }
    return _slotTable.empty() ? -1 : 0;
}

int PCIMRI::_getPCISlotTableFromSmBios() {
    _smbios = std::make_unique<SmBios>(_logger);
    if (_smbios->scan() != 0) {
        return -1;
    }
    _smbios->getSystemSlots(_systemSlots);
    _logger.info(" getPCISlotTableFromSmBios: size of system slot tabe [%zu]\n", _systemSlots.size());
    for (DmiSystemSlot const* const slot : _systemSlots) {
        if (slot->busNum != notGiven && slot->devFuncNum != notGiven) {
            _slotTable.push_back({slot->busNum, slot->devFuncNum, slot->id});
        }
    }
    return _slotTable.empty() ? -1 : 0;
}

int getSlotTableFromVMKDriver(std::vector<int>& words) {
    OwnedFile const file = openForReading(slotDriverPath);
    if (!file) {
        return -1;
    }
    for (int32_t word = 0; fread(&word, sizeof word, 1, file.get()) == 1;) {
        words.push_back(word);
    }
    return 0;
}

int PCIMRI::_getPCISlotTableFromRUD() {
    std::vector<int> words;
    int const result = getSlotTableFromVMKDriver(words);
    _logger.info("getSlotTableFromVMKDriver returns rc %d", result);
    for (int const word : words) {
        _DEVFNTOSLOTMAP const entry{(word >> 24) & 0xFF, (word >> 16) & 0xFF, word & 0xFFFF};
        _slotTable.push_back(entry);
        _logger.info("bus 0x%x devfn 0x%x slot %d", entry.bus, entry.devfn, entry.slot);
    }
    return result;
}

int PCIMRI::_PopulatePCISlotTable() {
    OwnedFile const file = openForReading(slotListPath);
    if (!file) {
        _logger.info("ERROR: File [%s] has error [%d] on attempt to open \n", slotListPath, errno);
        return 1;
    }
    int result = 0;
    int state = busLine;
    unsigned block[blockLines] = {};
    char line[256];
    for (int number = 1; fgets(line, sizeof line, file.get()); number++) {
        unsigned value = 0;
        int const kind = readListLine(_logger, line, number, value);
        if (kind == blockLines) {
            continue;
        }
        if (kind != state) {
            _logger.info("%s", listKeys[kind].outOfSequence);
            if (listKeys[kind].tellsState) {
                _logger.info("... expected value %d, actual value [%d]\n", kind, state);
            }
            result = -1;
            break;
        }
        block[kind] = value;
        if (kind == slotLine && value != notGiven) {
            _slotTable.push_back({static_cast<int32_t>(block[busLine]),
                                  static_cast<int32_t>(block[deviceLine] << 3 | block[functionLine]),
                                  static_cast<int32_t>(value)});
        }
        state = (state + 1) % blockLines;
    }
    if (state != busLine) {
        _logger.info(" File is incomplete.  Saw only partital data.. \n");
    }
    return result;
}

void add_to_slot_table(std::vector<_DEVFNTOSLOTMAP>& table) {
    BridgeMap const bridges = build_bridge_map();
    for (int const bus : allBuses()) {
        std::optional<int> slot;
        std::optional<Bridge> bridge = bridges[bus];
        // Bridges that aren't set up can lead in a circle.
        for (size_t step = 0; bridge && !slot && step < busCount; step++) {
            slot = slot_table_find(table, bridge->bus, bridge->device);
            bridge = bridges[bridge->bus];
        }
        if (slot) {
            for (int const devfn : allFunctions(bus)) {
                table.push_back({bus, devfn, *slot});
            }
        }
    }
}

int PCIMRI::_getPCISlotNum(int bus, int device, int /*function*/, int& slot) const {
    std::optional<int> const listed = slot_table_find(_slotTable, bus, device);
    slot = listed.value_or(_unlistedIsEmbedded ? PCIDevice::embedded : PCIDevice::noSlot);
    int const result = listed || _unlistedIsEmbedded ? 0 : -1;
    _logger.info("_getPCISlotNum returns slot as [%d] - rc [%d] \n", slot, result);
    return result;
}

int PCIMRI::getPCISlotType(int smbiosSlotType) {
    struct Types {
        int first;
        int last;
        PCISlotType type;
    };
    static constexpr Types smbiosTypes[] = {
        {6, 6, PCI_SLOT_TYPE_PCI},
        {14, 14, PCI_SLOT_TYPE_PCI_66},
        {18, 18, PCI_SLOT_TYPE_PCI_X},
        {165, 176, PCI_SLOT_TYPE_PCI_EXPRESS},
    };
    for (Types const& types : smbiosTypes) {
        if (smbiosSlotType >= types.first && smbiosSlotType <= types.last) {
            return types.type;
        }
    }
    return PCI_SLOT_TYPE_OTHER;
}

int PCIMRI::_slotTypeOf(int slot) const {
    _logger.info(" _getAllPCIDevices(): device is NOT embedded \n");
    _logger.info(" _getAllPCIDevices(): systemSlots.size[%zu]\n", _systemSlots.size());
    for (size_t i = 0; i < _systemSlots.size(); i++) {
        _logger.info(" _getAllPCIDevices(): looking for match to device.slot [%d] \n", slot);
        _logger.info(" value of slot ID [0x%x] \n", _systemSlots[i]->id);
        if (_systemSlots[i]->id == slot) {
            _logger.info(" _systemSlots->slotID at index [%zu] = device.slot [%d] \n", i, slot);
            int const type = getPCISlotType(_systemSlots[i]->type);
            _logger.info(" retunred device.slotType [0x%x] \n", type);
            return type;
        }
    }
    return PCI_SLOT_TYPE_OTHER;
}

void PCIMRI::_printSlotTable() const {
    _logger.info("PCI Slot Table:\n");
    for (_DEVFNTOSLOTMAP const& entry : _slotTable) {
        _logger.info("   Bus 0x%x Devfn 0x%x Slot %d\n", entry.bus, entry.devfn, entry.slot);
    }
}

PCISlot::PCISlot() : bus(-1), device(-1), slot(-1) {}
