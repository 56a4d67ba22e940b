/*
 * Reads an SMBIOS image from a char device, checks it and turns the structures of its table into
 * objects. scan finds and verifies the entry point, reads the table behind it and hands over to
 * _walk, which finds where each structure ends and has _dmiElementFactory build and decode it. The
 * factory picks the class by the type number from a table made at compile time. The getters and
 * print work on what the last scan left in _elements, so scan has to run first.
 */
#include "ManagedResourceInterfaces/SmBios/SmBios.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <cstring>

#include "Announced.h"
#include "ManagedResourceInterfaces/SmBios/DmiFields.h"
#include "ManagedResourceInterfaces/SmBios/SmBiosDevice.h"

namespace {

constexpr char device[] = "/vmfs/devices/char/mem/smbios";
// Bytes 0 to 30 of the entry point: the part that must be there before its fields are read, and
// the distance from the anchor to the table on the device.
constexpr size_t entryPointLength = 31;
constexpr uint8_t endOfTable = 127;

using Maker = std::unique_ptr<DmiElement> (*)(DmiElement const& header);

template <class Element>
std::unique_ptr<DmiElement> make(DmiElement const& header) {
    return std::make_unique<Element>(header);
}

// Fills all 256 slots, one for each value of a byte, with the maker of the plain DmiElement, then
// overwrites the slots of the listed classes. A type without a class of its own still becomes an
// element.
template <class... Elements>
constexpr std::array<Maker, 256> makersOf() {
    std::array<Maker, 256> makers;
    makers.fill(make<DmiElement>);
    ((makers[Elements::structureType] = make<Elements>), ...);
    return makers;
}

// A class has to be listed here before a getter may ask for it: _all and _find cast by the type
// number alone, and an unlisted type is built as a plain DmiElement. For the same reason two
// listed classes must not share a structureType.
constexpr std::array<Maker, 256> makers = makersOf<
    DmiBios, DmiSystem, DmiBaseBoard, DmiChassis, DmiProcessor, DmiMemoryController, DmiMemoryModule,
    DmiCache, DmiPortConnector, DmiSystemSlot, DmiOnBoardDevice, DmiOemStrings, DmiSystemConfigOptions,
    DmiBiosLanguageOptions, DmiGroupAssociations, DmiSystemEventLog, DmiPhysMemoryArray, DmiMemoryDevice,
    DmiMemoryErrors32, DmiMemoryArrayMappedAddress, DmiMemoryDeviceMappedAddress, DmiBuiltInPointingDevice,
    DmiPortableBattery, DmiSystemReset, DmiHardwareSecurity, DmiSystemPowerControl, DmiVoltageProbe,
    DmiCoolingDevice, DmiTemperatureProbe, DmiElectricalCurrentProbe, DmiOOBRemoteAccess,
    DmiBootIntegrityServiceEntryPoint, DmiSystemBoot, DmiMemoryErrors64, DmiMgmtDevice,
    DmiMgmtDeviceComponent, DmiMgmtDeviceThresholdData, DmiMemoryChannel, DmiIPMIDevice, DmiSystemPowerSupply,
    DmiInactive, DmiQZTRedundantROM, DmiQZTServerSystemId, DmiQZTCPUInfo, DmiQZTDIMMLocation,
    DmiQZTRackLocation, DmiQZTMacInfo, DmiQZTVXR64Info, DmiQZTVersionIndicator, DmiQZTFeatureSupport,
    DmiQZTBladePortMap, DmiQZTTPMStatus, DmiQZTVirtualID, DmiQZTPowerSupplyInfo>();

}  // namespace

SmBios::SmBios(Logger const& logger) : _logger(announced(logger, "SmBiosMRI")) {}

SmBios::~SmBios() {
    _deleteElements();
    _logger.info("dxtor()");
}

// Intact bytes add up to 0 modulo 256: 0xF0 + 0x10 is 0x100, which the cast cuts to 0.
bool SmBios::_checksum(uint8_t const* bytes, size_t count) {
    uint8_t sum = 0;
    for (size_t i = 0; i < count; ++i) {
        sum = static_cast<uint8_t>(sum + bytes[i]);
    }
    return sum == 0;
}

int SmBios::scan() {
    // Cleared before anything can fail, so that an unsuccessful scan doesn't leave the structures
    // of the one before.
    _deleteElements();
    _found = false;
    std::vector<uint8_t> const header = readSmbiosDevice(device, 0);
    if (header.empty()) {
        _logger.error("_getSMBiosMemory() failed!");
        return 1;
    }
    _logger.info("return memory from _getSMBiosMemory() is valid Smbios len:%d ",
                 static_cast<int>(header.size()));

    size_t anchor = 0;
    // Goes in steps of 4: an anchor at 32 is found, one at 6 is not. The size test comes first and
    // keeps memcmp within the bytes read.
    while (anchor + 4 <= header.size() && std::memcmp(&header[anchor], "_SM_", 4) != 0) {
        anchor += 4;
    }
    if (anchor + 4 > header.size()) {
        _logger.error("SmBios anchor string not found!");
        return 4;
    }
    uint8_t const* const entry = &header[anchor];
    _logger.info("SmBios Anchor string found at offset: %d %c%c%c%c", static_cast<int>(anchor), entry[0],
                 entry[1], entry[2], entry[3]);

    size_t const left = header.size() - anchor;
    // The order matters: the first test makes sure that the fixed fields can be read, and the
    // second holds the length stated in entry[5] against the bytes left before the sum runs over
    // it. The second sum covers the 15 bytes from "_DMI_" on, 16 to 30.
    if (left < entryPointLength || left < entry[5] || !_checksum(entry, entry[5]) ||
        std::memcmp(entry + 16, "_DMI_", 5) != 0 || !_checksum(entry + 16, 15)) {
        _logger.error("Smbios checksum compute fail!");
        return 5;
    }
    _logger.info("Smbios checksum pass");
    _majorVersion = entry[6];
    _minorVersion = entry[7];
    _structureCount = static_cast<uint16_t>(dmi::word(28).in(entry));
    auto const tableLength = static_cast<size_t>(dmi::word(22).in(entry));
    _logger.info("major:%d minor:%d table Len:%d #ofStructs:%d", _majorVersion, _minorVersion,
                 static_cast<int>(tableLength), _structureCount);
    // Only logged: the table is taken from right behind the entry point on the device, not from
    // this address.
    _logger.info("starting address of tables: %d ", static_cast<int>(dmi::dword(24).in(entry)));

    // With the anchor at 16, the table starts at 16 + 31 = 47.
    std::vector<uint8_t> const bytes = readSmbiosDevice(device, anchor + entryPointLength);
    if (bytes.empty()) {
        _logger.error("_getSMBiosMemory() failed!");
        return 1;
    }
    // Set before the walk, so that print still shows the structures ahead of a damaged one when
    // _walk returns 3.
    _found = true;
    // The stated length may exceed what was read: 5000 stated and 3000 read give 3000.
    size_t const end = std::min(tableLength, bytes.size());
    // Two zeros more: texts without an end of their own end with the table.
    _table = std::vector<uint8_t>(end + 2);
    std::copy_n(bytes.begin(), end, _table.begin());
    return _walk(end);
}

int SmBios::_walk(size_t end) {
    size_t position = 0;
    // A header takes 4 bytes. The count from the entry point stops the walk only when it is 0;
    // otherwise the end of the bytes or of the table does.
    while (_structureCount != 0 && position + 4 <= end) {
        DmiElement const header(&_table[position]);
        if (header._length < 4) {
            _logger.error("error bad len in dmiElement");
            return 3;
        }
        if (header._type == endOfTable) {
            _logger.info("dmi end of table found");
            break;
        }
        position += header._length;
        // A structure whose fields reach past the end is dropped without an error; one that ends
        // exactly there is kept.
        if (position > end) {
            break;
        }
        // Two zeros end the texts behind the fields. With "A" and "B" stored from 24 on, the zeros
        // at 27 and 28 stop the loop at 27, and the next structure starts at 29. The zeros that
        // scan appended stop it at end at the latest.
        while (_table[position] != 0 || _table[position + 1] != 0) {
            ++position;
        }
        position += 2;

        DmiElement const& element = _dmiElementFactory(header);
        _logger.info("DMI handle 0x%04x is %s", element._handle, element._name.c_str());
    }
    return 0;
}

DmiElement const& SmBios::_dmiElementFactory(DmiElement const& header) {
    // The element lives on the heap, so the reference stays valid when _elements grows.
    DmiElement& element = *_elements.emplace_back(makers[header._type](header));
    element.decode();
    return element;
}

void SmBios::_deleteElements() {
    _logger.info("_deleteElements()");
    _elements.clear();
    _table.clear();
}

void SmBios::print() {
    if (!_found) {
        std::printf("SMBIOS not found!\n");
        return;
    }
    std::printf("SMBIOS %u.%u present\n%u structures found\n====================\n\n", _majorVersion,
                _minorVersion, _structureCount);
    for (auto const& element : _elements) {
        element->print();
        std::printf("\n");
    }
}

// The list is emptied first, so it comes back empty when there is no such structure.
template <class Element>
void SmBios::_all(std::vector<Element*>& list) {
    list.clear();
    for (auto const& element : _elements) {
        if (element->_type == Element::structureType) {
            list.push_back(static_cast<Element*>(element.get()));
        }
    }
}

template <class Element>
Element* SmBios::_find() {
    auto const found = std::find_if(_elements.rbegin(), _elements.rend(), [](auto const& element) {
        return element->_type == Element::structureType;
    });
    return found == _elements.rend() ? nullptr : static_cast<Element*>(found->get());
}

void SmBios::getProcessors(std::vector<DmiProcessor*>& list) {
    _all(list);
}
void SmBios::getCaches(std::vector<DmiCache*>& list) {
    _all(list);
}
void SmBios::getSystemSlots(std::vector<DmiSystemSlot*>& list) {
    _all(list);
}
void SmBios::getPhysMemoryArrays(std::vector<DmiPhysMemoryArray*>& list) {
    _all(list);
}
void SmBios::getMemoryDevices(std::vector<DmiMemoryDevice*>& list) {
    _all(list);
}
void SmBios::getMemoryArrayMappedAddresses(std::vector<DmiMemoryArrayMappedAddress*>& list) {
    _all(list);
}
void SmBios::getMemoryDeviceMappedAddresses(std::vector<DmiMemoryDeviceMappedAddress*>& list) {
    _all(list);
}
void SmBios::getSystemPowerSupplies(std::vector<DmiSystemPowerSupply*>& list) {
    _all(list);
}
void SmBios::getOrvaneCPUInfo(std::vector<DmiQZTCPUInfo*>& list) {
    _all(list);
}
void SmBios::getQZTDIMMLocations(std::vector<DmiQZTDIMMLocation*>& list) {
    _all(list);
}
void SmBios::getQZTVXR64Info(std::vector<DmiQZTVXR64Info*>& list) {
    _all(list);
}
void SmBios::getQZTVersionIndicator(std::vector<DmiQZTVersionIndicator*>& list) {
    _all(list);
}
void SmBios::getQZTFeatureSupport(std::vector<DmiQZTFeatureSupport*>& list) {
    _all(list);
}
void SmBios::getQZTPowerSupplyInfo(std::vector<DmiQZTPowerSupplyInfo*>& list) {
    _all(list);
}

// Null also before the first scan and after one that failed ahead of the walk, so the results of
// this and the getters below need a check.
DmiBios* SmBios::getDmiBios() {
    return _find<DmiBios>();
}
DmiSystem* SmBios::getDmiSystem() {
    return _find<DmiSystem>();
}
DmiBaseBoard* SmBios::getDmiBaseBoard() {
    return _find<DmiBaseBoard>();
}
DmiChassis* SmBios::getDmiChassis() {
    return _find<DmiChassis>();
}
DmiOemStrings* SmBios::getDmiOemStrings() {
    return _find<DmiOemStrings>();
}
DmiQZTRedundantROM* SmBios::getQZTRedundantROM() {
    return _find<DmiQZTRedundantROM>();
}
DmiQZTServerSystemId* SmBios::getQZTServerSystemId() {
    return _find<DmiQZTServerSystemId>();
}
DmiQZTRackLocation* SmBios::getQZTRackLocation() {
    return _find<DmiQZTRackLocation>();
}
DmiQZTMacInfo* SmBios::getOrvaneMacInfo() {
    return _find<DmiQZTMacInfo>();
}
DmiQZTBladePortMap* SmBios::getQZTBladePortMap() {
    return _find<DmiQZTBladePortMap>();
}
DmiQZTTPMStatus* SmBios::getQZTTPMStatus() {
    return _find<DmiQZTTPMStatus>();
}
DmiQZTVirtualID* SmBios::getOrvaneVirtualID() {
    return _find<DmiQZTVirtualID>();
}
