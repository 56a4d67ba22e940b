/*
 * Answers questions about memory boards and their DIMM sockets, fills in sockets from what a
 * source knows, and prints both. Board and socket numbers have no fields of their own: the getters
 * work them out from the bytes of one stored slot location, and the setters write into those same
 * bytes. A board owns its sockets, which are added one at a time and can be looked up by location.
 * A blade or cabinet number reaches only the sockets present when it is written, so it has to come
 * after they are added.
 */
#include "ManagedResourceAdapters/MemoryMRA/DataObjects.h"

#include <iostream>
#include <type_traits>

#include "ManagedResourceAdapters/MemoryMRA/Sources.h"

using namespace memloc;
using Board = MemoryMRAMemBoardSlotObject;
using Module = MemoryMRAMemModuleSlotObject;

namespace {

using Location = Property<physloc_t>;

// Works on a copy, so the stored slot location keeps its own kind. Null stays null, so the callers
// still report that there is no value. Only the low four bits of the first byte change: 0x7A with
// MEMORY_MODULE becomes 0x74.
Location ofKind(Location location, Kind kind) {
    if (!location.isNull()) {
        location.setValue(asKind(location.getValue(), kind));
    }
    return location;
}

int getText(Location const& location, std::string& text) {
    if (location.isNull()) {
        return 1;
    }
    text = physloc::positionText(location.getValue());
    return 0;
}

/// Blades count as tens.
template <typename Number>
int getBoardNumber(Location const& location, Number& number) {
    physloc_t const value = location.getValue();
    // Without a board byte there is no number, whatever the blade byte holds, and `number` stays
    // as it was.
    if (location.isNull() || value.byte[BOARD] == none) {
        return 1;
    }
    // Blade 2 with board 3 gives 23; board 3 without a blade gives 3.
    number =
        static_cast<Number>((value.byte[BLADE] == none ? 0 : value.byte[BLADE] * 10) + value.byte[BOARD]);
    return 0;
}

void setByte(Location& location, Byte byte, unsigned number) {
    // A null location starts from BMC_physloc_NULL marked as a board slot, so setting a number
    // also gives the object a location. In a location that exists, the other bytes are kept.
    physloc_t value = location.isNull() ? asOwn(BMC_physloc_NULL, BOARD_SLOT) : location.getValue();
    value.byte[byte] = static_cast<uint8_t>(number);
    location.setValue(value);
}

/// Writes a line for each property that has a value.
template <typename Object>
class Dump {
  public:
    Dump(Object const& object, char const* indent) : _object(object), _indent(indent) {}

    // `Value` is deduced from the getter's parameter. getSlotPhysLoc is overloaded for text and
    // bytes, so its callers must name the type. Returning the helper itself lets the calls be
    // chained.
    template <typename Value>
    Dump const& line(char const* label, int (Object::*getter)(Value&) const) const {
        if (Value value{}; (_object.*getter)(value) == 0) {
            std::cout << _indent << label;
            write(value);
            std::cout << std::endl;
        }
        return *this;
    }

  private:
    static void write(std::string const& text) { std::cout << text; }
    // Without this overload the template below would take 64-bit values such as the capacity and
    // cut them to 32 bits.
    static void write(uint64_t number) { std::cout << number; }
    template <typename Number>
    static void write(Number number) {
        // The cast makes a uint8_t print as a number instead of a character, and lets scoped enums
        // such as TRV::removalConditions print at all.
        std::cout << static_cast<int32_t>(number);
    }
    template <typename Element>
    static void write(std::vector<Element> const& list) {
        for (Element const& element : list) {
            write(element);
            std::cout << ' ';
        }
    }

    // Only a reference, so the object must outlive its Dump.
    Object const& _object;
    char const* const _indent;
};

}  // namespace

// The module's location is derived on each call: a stored first byte of 0x79 comes back as 0x74.
int Module::getPhysLoc(physloc_t& location) const {
    return ofKind(_SlotPhysLoc, MEMORY_MODULE).get(location);
}

int Module::getPhysLoc(std::string& text) const {
    return getText(ofKind(_SlotPhysLoc, MEMORY_MODULE), text);
}

// Keeps the kind as stored, where getPhysLoc puts that of the module in its place.
int Module::getSlotPhysLoc(std::string& text) const {
    return getText(_SlotPhysLoc, text);
}

int Module::getSocketNumber(unsigned short& number) const {
    if (_SlotPhysLoc.isNull()) {
        return 1;
    }
    physloc_t const location = _SlotPhysLoc.getValue();
    uint8_t const digit = location.byte[SOCKET_DIGIT];
    // Socket byte 0x12 with digit 3 gives 0x123, or 291. Without a digit the byte is the whole
    // number, 0x12 or 18.
    number = digit == none ? location.byte[SOCKET] : location.byte[SOCKET] * 16 + digit;
    return 0;
}

void Module::setSocketNumber(unsigned short number) {
    setByte(_SlotPhysLoc, SOCKET, number);
}

int Module::getSlotNumber(unsigned char& number) const {
    return getBoardNumber(_SlotPhysLoc, number);
}

void Module::setSlotNumber(unsigned char number) {
    setByte(_SlotPhysLoc, BOARD, number);
}

// Null and zero capacity both count as empty. The return value is 0 either way, so logData can
// ignore it.
int Module::isPopulated(bool& populated) const {
    populated = !_Capacity.isNull() && _Capacity.getValue() != 0;
    return 0;
}

void Module::logData() const {
    std::cout << "\tMemorySlot =================" << std::endl;
    Dump const dump(*this, "\t");
    dump.line("Bank Label        : ", &Module::getBankLabel)
        .line<std::string>("Slot Physloc      : ", &Module::getSlotPhysLoc)
        .line("CPU Number        : ", &Module::getProcNumber)
        .line("ConnectorLayout   : ", &Module::getConnectorLayout);
    bool populated = false;
    isPopulated(populated);
    // The lines above belong to the socket and are printed even when it is empty; those below
    // describe the DIMM.
    if (!populated) {
        std::cout << "\t No DIMM installed" << std::endl;
        return;
    }
    dump.line("Capacity          : ", &Module::getCapacity)
        .line("DataWidth         : ", &Module::getDataWidth)
        .line("FormFactor        : ", &Module::getFormFactor)
        .line("HealthState       : ", &Module::getHealthState)
        .line("InterleavePosition: ", &Module::getInterleavePosition)
        .line("Manufacturer      : ", &Module::getManufacturer)
        .line("MemoryType        : ", &Module::getMemoryType)
        .line("OperationalStatus : ", &Module::getOperationalStatus)
        .line("StatusDescriptions: ", &Module::getStatusDescriptions)
        .line("PartNumber        : ", &Module::getPartNumber)
        .line("Removal Conditions: ", &Module::getRemovalConditions)
        .line("SerialNumber      : ", &Module::getSerialNumber)
        .line("Speed             : ", &Module::getSpeed)
        .line("MaxMemSpeed       : ", &Module::getMaxMemSpeed)
        .line("ConfiguredSpeed   : ", &Module::getConfiguredSpeed)
        .line("TotalWidth        : ", &Module::getTotalWidth)
        .line("SPD               : ", &Module::getSpd);
}

int Board::getPhysLoc(physloc_t& location) const {
    return ofKind(_SlotPhysLoc, MEMORY_BOARD).get(location);
}

int Board::getPhysLoc(std::string& text) const {
    return getText(ofKind(_SlotPhysLoc, MEMORY_BOARD), text);
}

int Board::getSlotPhysLoc(std::string& text) const {
    return getText(_SlotPhysLoc, text);
}

// The largest result, blade 254 with board 254, is 2540 + 254 = 2794, which needs more than one
// byte.
int Board::getNumber(unsigned short& number) const {
    return getBoardNumber(_SlotPhysLoc, number);
}

void Board::setNumber(unsigned short number) {
    // Storing 255 would erase the board number, and getNumber would then return 1.
    if (number != none) {
        setByte(_SlotPhysLoc, BOARD, number);
    }
}

int Board::getNumberOfSockets(int& count) const {
    // Empty sockets count too.
    count = static_cast<int>(_memoryModules.size());
    return 0;
}

void Board::logData() const {
    std::cout << "BoardSlot =================" << std::endl;
    Dump(*this, "  ")
        .line("Hosting Board     : ", &Board::getHostingBoard)
        .line<std::string>("Slot Physloc      : ", &Board::getSlotPhysLoc)
        .line("CPU Number        : ", &Board::getProcNumber)
        .line("ConnectorLayout   : ", &Board::getConnectorLayout)
        .line("AvailableMemory   : ", &Board::getAvailableMemory)
        .line("HealthState       : ", &Board::getHealthState)
        .line("Locked            : ", &Board::getLocked)
        .line("NumberOfSockets   : ", &Board::getNumberOfSockets)
        .line("PartNumber        : ", &Board::getPartNumber)
        .line("Removal Conditions: ", &Board::getRemovalConditions)
        .line("SerialNumber      : ", &Board::getSerialNumber)
        .line("Total Memory      : ", &Board::getTotalMemory)
        .line("Package Type      : ", &Board::getPackageType)
        .line("OperationalStatus : ", &Board::getOperationalStatus)
        .line("StatusDescriptions: ", &Board::getStatusDescriptions);
    // The sockets come after the board's own lines, in the order they were added.
    for (Module const& module : _memoryModules) {
        module.logData();
    }
}

Module* Board::_addMemoryModule(MemoryModuleFacts const& facts) {
    Module& module = _memoryModules.emplace_back();
    describeSlot(module, facts.location, "Memory module slot status: OK");
    setIfKnown(module, &Module::setBankLabel, facts.bankLabel);
    // For an empty socket the DIMM's properties stay null, so isPopulated gives false and logData
    // stops early. The default condition in the facts, which says OK, is not applied either.
    if (facts.capacity != 0) {
        module.setCapacity(facts.capacity);
        module.setFormFactor(facts.formFactor);
        module.setMemoryType(facts.memoryType);
        setCondition(module, facts.condition);
        module.setRemovalConditions(TRV::removalConditions::WhenOff);
        setIfKnown(module, &Module::setDataWidth, facts.dataWidth);
        setIfKnown(module, &Module::setTotalWidth, facts.totalWidth);
        setIfKnown(module, &Module::setManufacturer, facts.manufacturer);
        setIfKnown(module, &Module::setPartNumber, facts.partNumber);
        setIfKnown(module, &Module::setSerialNumber, facts.serialNumber);
    }
    return &module;
}

bool Board::_getDIMMSocketPtr(physloc_t location, Module** found) {
    // The kind is replaced before the search, so a module's location beginning with 0x74 is looked
    // up as 0x79.
    return findAt(_memoryModules, asKind(location, DIMM_SOCKET), found);
}

void Board::_physlocAddBladeOrCabInfo(bool blade, unsigned char number) {
    // Serves the board and its sockets alike, since both have the same location getter and setter.
    // A null location is left null and reported as false.
    auto const write = [&](auto& object) {
        physloc_t location{};
        if (object.getSlotPhysLoc(location) != 0) {
            return false;
        }
        // A blade changes the numbers read later: board 3 reads as 23 once blade 2 is written. The
        // cabinet byte plays no part in them.
        location.byte[blade ? BLADE : CABINET] = number;
        object.setSlotPhysLoc(location);
        return true;
    };
    if (!write(*this)) {
        _logger->warn("Bogus physical location string for Memory Board. Cannot append Blade Or Cabinet # %d",
                      number);
    }
    // Runs even if the board had no location, and one socket without a location doesn't stop the
    // rest. The index is needed for the warning.
    for (size_t i = 0; i < _memoryModules.size(); ++i) {
        if (!write(_memoryModules[i])) {
            _logger->warn(
                "Bogus physical location string for Memory Socket %d. Cannot append Blade or Cabinet # %d",
                static_cast<int>(i), number);
        }
    }
}
