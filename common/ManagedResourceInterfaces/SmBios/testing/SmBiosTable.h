#pragma once

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

/// Makes what the SMBIOS device delivers, for tests and for the sample machine.
namespace smbios {

constexpr char devicePath[] = "/vmfs/devices/char/mem/smbios";

inline std::string littleEndian(uint64_t value, size_t width) {
    std::string bytes;
    for (; width > 0; --width) {
        bytes += static_cast<char>(value);
        value >>= 8;
    }
    return bytes;
}

/// One structure. The setters take the offset of a field.
class Structure {
  public:
    Structure(uint8_t type, uint8_t length, uint16_t handle = 0) : _area(length, '\0') {
        byte(0, type).byte(1, length).word(2, handle);
    }

    Structure& bytes(size_t offset, std::string const& bytes) {
        _area.replace(offset, bytes.size(), bytes);
        return *this;
    }
    Structure& byte(size_t offset, uint8_t value) { return bytes(offset, littleEndian(value, 1)); }
    Structure& word(size_t offset, uint16_t value) { return bytes(offset, littleEndian(value, 2)); }
    Structure& dword(size_t offset, uint32_t value) { return bytes(offset, littleEndian(value, 4)); }
    Structure& qword(size_t offset, uint64_t value) { return bytes(offset, littleEndian(value, 8)); }
    /// Adds a text and puts its number into the field.
    Structure& text(size_t offset, std::string const& text) {
        _texts += text + '\0';
        return byte(offset, ++_textCount);
    }
    /// The form of an older version, which lacks the last fields.
    Structure& cut(uint8_t length) {
        _area.resize(length);
        return byte(1, length);
    }

    std::string str() const { return _area + (_texts.empty() ? std::string(1, '\0') : _texts) + '\0'; }

  private:
    std::string _area;
    std::string _texts;
    uint8_t _textCount = 0;
};

using Table = std::vector<Structure>;

inline std::string str(Table const& table) {
    std::string bytes;
    for (Structure const& structure : table) {
        bytes += structure.str();
    }
    return bytes;
}

/// Sets the byte that brings the sum of a range to 0.
inline void setChecksum(std::string& bytes, size_t begin, size_t length, size_t checksum) {
    bytes[checksum] = 0;
    uint8_t sum = 0;
    for (size_t i = begin; i < begin + length; ++i) {
        sum = static_cast<uint8_t>(sum + static_cast<uint8_t>(bytes[i]));
    }
    bytes[checksum] = static_cast<char>(-sum);
}

inline std::string entryPoint(size_t tableLength, size_t structureCount) {
    std::string bytes = "_SM_" + std::string(1, '\0') + "\x1F\x02\x07" + littleEndian(0, 8) + "_DMI_" + '\0' +
                        littleEndian(tableLength, 2) + littleEndian(0xE0000, 4) +
                        littleEndian(structureCount, 2) + "\x27";
    setChecksum(bytes, 16, 15, 21);
    setChecksum(bytes, 0, 31, 4);
    return bytes;
}

/// What the device delivers for a table, its end marker added.
inline std::string device(Table table) {
    table.emplace_back(127, 4, 0xFEFF);
    std::string const bytes = str(table);
    return entryPoint(bytes.size(), table.size()) + bytes;
}

// What a server is made of. Numbers start at 1.

inline Structure bios() {
    return Structure(0, 24, 0x0000)
        .text(4, "Orvane")
        .text(5, "S01")
        .word(6, 0xF000)
        .text(8, "03/14/2011")
        .byte(9, 0x7F)
        .qword(10, 0x11FD99880)
        .byte(18, 0x03)
        .byte(19, 0x0D);
}

inline Structure system() {
    return Structure(1, 27, 0x0100)
        .text(4, "Orvane")
        .text(5, "Sample Server")
        .text(6, "1")
        .text(7, "SAMPLE0001")
        .bytes(8, "\x33\x22\x11" + std::string(1, '\0') + "\x55\x44\x77\x66\x88\x99\xAA\xBB\xCC\xDD\xEE\xFF")
        .byte(24, 6)
        .text(25, "000001-001");
}

inline Structure chassis() {
    return Structure(3, 21, 0x0300)
        .text(4, "Orvane")
        .byte(5, 23)
        .text(7, "SAMPLE0001")
        .byte(9, 3)
        .byte(10, 3)
        .byte(11, 3)
        .byte(12, 2);
}

inline uint16_t processorHandle(int processor) {
    return static_cast<uint16_t>(0x0400 + processor);
}

inline uint16_t cacheHandle(int processor, int level) {
    return static_cast<uint16_t>(0x0700 + processor * 0x10 + level);
}

inline Structure processor(int number) {
    return Structure(4, 42, processorHandle(number))
        .text(4, "Proc " + std::to_string(number))
        .byte(5, 3)
        .byte(6, 1)
        .text(7, "Sample Silicon")
        .qword(8, 0xBFEBFBFF000206C2)
        .text(16, "Sample Processor 2400")
        .byte(17, 0x8C)
        .word(18, 133)
        .word(20, 4800)
        .word(22, 2400)
        .byte(24, 0x41)
        .byte(25, 1)
        .word(26, cacheHandle(number, 1))
        .word(28, cacheHandle(number, 2))
        .word(30, cacheHandle(number, 3))
        .text(32, "P" + std::to_string(1000 + number))
        .text(34, "000004-001")
        .byte(35, 4)
        .byte(36, 4)
        .byte(37, 8)
        .word(38, 0x0004)
        .word(40, 1);
}

inline Structure cache(int processor, int level) {
    uint16_t const size[] = {256, 1024, 0x8000 | 12 * 1024 / 64};
    return Structure(7, 19, cacheHandle(processor, level))
        .text(4, "Processor " + std::to_string(processor) + " Internal L" + std::to_string(level) + " Cache")
        .word(5, static_cast<uint16_t>(0x0180 | (level - 1)))
        .word(7, size[level - 1])
        .word(9, size[level - 1])
        .word(11, 0x0008)
        .word(13, 0x0008)
        .byte(16, 5)
        .byte(17, level == 1 ? 4 : 5)
        .byte(18, level == 3 ? 8 : 7);
}

inline uint16_t memoryArrayHandle(int processor) {
    return static_cast<uint16_t>(0x1000 + processor);
}

inline uint16_t dimmHandle(int processor, int dimm) {
    return static_cast<uint16_t>(0x1100 + processor * 0x10 + dimm);
}

/// The DIMM sockets of one processor.
inline Structure memoryArray(int processor) {
    return Structure(16, 15, memoryArrayHandle(processor))
        .byte(4, 3)
        .byte(5, 3)
        .byte(6, 6)
        .dword(7, 128 << 20)
        .word(11, 0xFFFE)
        .word(13, 8);
}

inline Structure memoryDevice(int processor, int dimm) {
    return Structure(17, 28, dimmHandle(processor, dimm))
        .word(4, memoryArrayHandle(processor))
        .word(6, 0xFFFE)
        .word(8, 72)
        .word(10, 64)
        .word(12, 4096)
        .byte(14, 9)
        .text(16, "PROC " + std::to_string(processor) + " DIMM " + std::to_string(dimm))
        .byte(18, 24)
        .word(19, 0x0080)
        .word(21, 1333)
        .text(23, "Sample Memory")
        .text(24, "M" + std::to_string(1000 + processor * 100 + dimm))
        .text(26, "000002-001")
        .byte(27, 2);
}

inline Structure memoryDeviceMappedAddress(int processor, int dimm) {
    uint32_t const kilobytes = 4096 * 1024;
    auto const index = static_cast<uint32_t>((processor - 1) * 8 + dimm - 1);
    return Structure(20, 19, static_cast<uint16_t>(dimmHandle(processor, dimm) + 0x0300))
        .dword(4, index * kilobytes)
        .dword(8, (index + 1) * kilobytes - 1)
        .word(12, dimmHandle(processor, dimm))
        .byte(16, 1);
}

inline Structure powerSupply() {
    return Structure(39, 22, 0x2700)
        .text(10, "000003-001")
        .word(14, 0x10A2)
        .word(16, 0xFFFF)
        .word(18, 0xFFFF)
        .word(20, 0xFFFF);
}

inline Structure redundantRom() {
    return Structure(193, 10, 0xC100).byte(4, 1).text(5, "11/02/2010").text(6, "08/20/2010").text(9, "1.5");
}

inline Structure serverSystemId() {
    return Structure(195, 5, 0xC300).text(4, "$SAMPLE1");
}

inline Structure processorInfo(int processor) {
    return Structure(197, 12, static_cast<uint16_t>(0xC500 + processor))
        .word(4, processorHandle(processor))
        .byte(6, static_cast<uint8_t>((processor - 1) * 0x20))
        .byte(7, processor == 1)
        .byte(9, static_cast<uint8_t>(processor))
        .word(10, 95);
}

inline Structure dimmLocation(int processor, int dimm) {
    return Structure(202, 9, static_cast<uint16_t>(0xCA00 + processor * 0x10 + dimm))
        .word(4, dimmHandle(processor, dimm))
        .byte(6, 0xFF)
        .byte(7, static_cast<uint8_t>(dimm))
        .byte(8, static_cast<uint8_t>(processor));
}

/// A DIMM socket in any of the memory layouts. Board 255 is none, and so is processor 0.
struct DimmSocket {
    int processor;
    int board;
    int dimm;
    /// 0: empty.
    uint32_t megabytes = 4096;
    /// Counted from 1.
    int array = 1;
};

/// Sockets 1 to `count` of each of the places, which are pairs of processor and board.
inline std::vector<DimmSocket> dimmSockets(std::vector<std::pair<int, int>> const& places, int count) {
    std::vector<DimmSocket> sockets;
    for (auto const& place : places) {
        for (int dimm = 1; dimm <= count; ++dimm) {
            sockets.push_back({place.first, place.second, dimm});
        }
    }
    return sockets;
}

/// Where a memory array is.
constexpr uint8_t onSystemBoard = 3;
constexpr uint8_t onMemoryBoard = 9;

inline uint16_t socketHandle(size_t index) {
    return static_cast<uint16_t>(0x1800 + index);
}

inline Structure memoryDevice(DimmSocket const& socket, size_t index, std::string const& locator) {
    bool const isLarge = socket.megabytes >= 0x7FFF;
    return Structure(17, 34, socketHandle(index))
        .word(4, memoryArrayHandle(socket.array))
        .word(8, 72)
        .word(10, 64)
        .word(12, static_cast<uint16_t>(isLarge ? 0x7FFF : socket.megabytes))
        .byte(14, 9)
        .byte(15, 5)
        .text(16, locator)
        .text(17, " ")
        .byte(18, 24)
        .word(21, 1333)
        .text(23, "Sample Memory")
        .text(24, "M" + std::to_string(index))
        .text(26, "000002-001")
        .dword(28, isLarge ? socket.megabytes : 0)
        .word(32, 1066);
}

/// The arrays at these locations, then for each socket its device "SOCKET n" (from 0), its mapped address and
/// its location.
inline Table memoryLayout(std::vector<DimmSocket> const& sockets, std::vector<uint8_t> const& arrays) {
    Table table;
    for (uint8_t const location : arrays) {
        table.push_back(memoryArray(static_cast<int>(table.size()) + 1).byte(4, location));
    }
    for (size_t i = 0; i < sockets.size(); ++i) {
        uint16_t const handle = socketHandle(i);
        table.push_back(memoryDevice(sockets[i], i, "SOCKET " + std::to_string(i)));
        table.push_back(Structure(20, 19, handle + 0x1000).word(12, handle).byte(16, 1).byte(17, 2));
        table.push_back(Structure(202, 9, handle + 0x2000)
                            .word(4, handle)
                            .byte(6, static_cast<uint8_t>(sockets[i].board))
                            .byte(7, static_cast<uint8_t>(sockets[i].dimm))
                            .byte(8, static_cast<uint8_t>(sockets[i].processor)));
    }
    return table;
}

inline Structure vxrService() {
    return Structure(212, 24, 0xD400)
        .bytes(4, "$VXR")
        .qword(8, 0xDF7FE000)
        .dword(16, 0x2000)
        .dword(20, 0x0100);
}

inline Structure versionIndicator() {
    return Structure(216, 13, 0xD800).word(4, 4).dword(9, 0x0105);
}

inline Structure featureSupport() {
    return Structure(219, 20, 0xDB00);
}

/// The sample machine: two processors with eight DIMMs each.
inline Table sampleServer() {
    Table table{bios(), system(), chassis()};
    Table memory;
    Table oem{redundantRom(), serverSystemId()};
    for (int processor : {1, 2}) {
        table.push_back(smbios::processor(processor));
        for (int level : {1, 2, 3}) {
            table.push_back(cache(processor, level));
        }
        memory.push_back(memoryArray(processor));
        oem.push_back(processorInfo(processor));
        for (int dimm = 1; dimm <= 8; ++dimm) {
            memory.push_back(memoryDevice(processor, dimm));
            memory.push_back(memoryDeviceMappedAddress(processor, dimm));
            oem.push_back(dimmLocation(processor, dimm));
        }
    }
    table.insert(table.end(), memory.begin(), memory.end());
    table.push_back(powerSupply());
    table.insert(table.end(), oem.begin(), oem.end());
    table.insert(table.end(), {vxrService(), versionIndicator(), featureSupport()});
    return table;
}

}  // namespace smbios
