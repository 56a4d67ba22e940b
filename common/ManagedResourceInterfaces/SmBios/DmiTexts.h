/*
 * Compile-time lookup tables that turn the numeric codes of SMBIOS fields into text. Where the
 * codes run without gaps, a plain array holds the texts and the position is the code; where they
 * have gaps, byCode spreads a list of code and text pairs over an array and leaves null in
 * between. Nothing here checks an index at run time, so whoever looks up a text has to compare the
 * code with the table's size first, and for the byCode tables also test for null. The texts are
 * string literals, so the pointers stay valid for the whole run.
 */
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

// The texts of the enumerated fields, by code. They go out as they stand, slips included.

namespace dmi {

// One row of a table with gaps; byCode uses the code as the index. The rows are needed only while
// the compiler evaluates the table: just the pointers end up in the result.
struct Text {
    // Eight bits wide, so a row can name 0 to 255. A table needs a size of at least its highest
    // code plus one, as with 0xA3 and the size 0xA4 below.
    uint8_t code;
    // Points to a literal and owns nothing; byCode copies the pointer, not the characters.
    char const* text;
};

/// For tables with gaps.
template <size_t size, size_t count>
consteval std::array<char const*, size> byCode(Text const (&texts)[count]) {
    // The braces set every slot to null, which is how a code without a row is told from one with a
    // text. The size comes from the caller, while count is deduced from the rows.
    std::array<char const*, size> table{};
    for (Text const& entry : texts) {
        // A code at or above size would index past the array, which a constant evaluation must not
        // do, so such a row stops the build instead of corrupting memory. Two rows with the same
        // code do compile, and the later one wins.
        table[entry.code] = entry.text;
    }
    return table;
}

// Index 0 to 3. Four texts cover a two-bit code completely, so a value masked with 3 can't run
// past the end; a wider one can.
constexpr char const* cacheOperationalModes[] = {"Write Through", "Write Back", "Varies", "Unknown"};

// Also complete for two bits. Index 0 is a real answer here, unlike in the tables that begin with
// "Undefined", so a zero must not be treated as a missing value.
constexpr char const* cacheLocations[] = {"Internal", "External", "Reserved", "Unknown"};

// Index 0 to 6. "Undefined" fills index 0, so that the codes from 1 on need no subtraction: code 5
// gives "Single Bit ECC". Without it every text would move down by one.
constexpr char const* cacheErrorCorrections[] = {"Undefined", "Other",          "Unknown",      "None",
                                                 "Parity",    "Single Bit ECC", "Multi Bit ECC"};

// Index 0 to 5, with "Unified" last. The kinds of cache begin at 3; 1 and 2 only say that the kind
// is another one or not known.
constexpr char const* systemCacheTypes[] = {"Undefined",   "Other", "Unknown",
                                            "Instruction", "Data",  "Unified"};

// The order is that of the codes, not of the number of ways: "Fully Associative" is 6, between 4
// ways at 5 and 8 ways at 7. Sorting the list would mislabel caches. The last index is 8.
constexpr char const* cacheAssociativities[] = {"Undefined",
                                                "Other",
                                                "Unknown",
                                                "Direct Mapped",
                                                "2 Way Set-Associative",
                                                "4 Way Set-Associative",
                                                "Fully Associative",
                                                "8-Way Associative",
                                                "16-Way Associative"};

// Parts of one text.
constexpr char const* sramTypes[] = {"Other ",          "Unknown ",     "Non Burst ",   "Burst ",
                                     "Pipeline Burst ", "Synchronous ", "Asynchronous "};

// Index 0 to 29; 23 (0x17) is "Rack Mount Chassis". In SMBIOS the top bit of the type byte is a
// separate lock flag, so a byte of 0x97 has to be masked with 0x7F to 0x17 before the lookup.
// Further types can only be added at the end, in the order of their codes.
constexpr char const* chassisTypes[] = {"Undefined",
                                        "Other",
                                        "Unknown",
                                        "Desktop",
                                        "Low Profile Desktop",
                                        "Pizza Box",
                                        "Mini Tower",
                                        "Tower",
                                        "Portable",
                                        "LapTop",
                                        "Notebook",
                                        "Hand Held",
                                        "Docking Station",
                                        "All in One",
                                        "Sub Notebook",
                                        "Space-saving",
                                        "Lunch Box",
                                        "Main Server Chassis",
                                        "Expansion Chassis",
                                        "Sub Chassis",
                                        "Bus Expansion Chassis",
                                        "Peripheral Chassis",
                                        "RAID Chassis",
                                        "Rack Mount Chassis",
                                        "Sealed-case PC",
                                        "Multi-system Chassis",
                                        "CompactPCI",
                                        "AdvancedTCA",
                                        "Blade",
                                        "Blade Enclosure"};

// Index 0 to 6, rising in severity from 3, "Safe", to 6, "Non-recoverable". The codes 0 to 2 tell
// nothing about the state.
constexpr char const* chassisStates[] = {"Undefined", "Other",    "Unknown",        "Safe",
                                         "Warning",   "Critical", "Non-recoverable"};

// Index 0 to 5. The first three texts are those of chassisStates but the rest differ: 4 is a
// lock-out here and a warning there, so the two tables can't stand in for each other.
constexpr char const* chassisSecurities[] = {
    "Undefined", "Other", "Unknown", "Non", "External Interface Locked Out", "Internal Interface Enabled"};

// Index 0 to 15, eight texts to a row, so the second row starts at 8: code 9 is "DIMM" and code 13
// is "SODIMM".
constexpr char const* memoryFormFactors[] = {
    "Undefined",        "Other", "Unknown", "SIMM",         "SIP",  "Chip",   "DIP",   "ZIP",
    "Proprietary card", "DIMM",  "TSOP",    "Row of chips", "RIMM", "SODIMM", "SRIMM", "FB-DIMM"};

// The rows start at 0, 9 and 18. The three "Reserved" texts hold the places 21 to 23 and keep
// "DDR3" at 24 (0x18); without them it would slide to 21. The last index is 25, so a code of 26 or
// more has no text here.
constexpr char const* memoryTypes[] = {
    "Undefined", "Other",  "Unknown",     "DRAM",     "EDRAM",    "VRAM",     "SRAM",  "RAM",   "ROM",
    "FLASH",     "EEPROM", "FEPROM",      "EPROM",    "CDRAM",    "3DRAM",    "SDRAM", "SGRAM", "RDRAM",
    "DDR",       "DDR2",   "DDR FB-DIMM", "Reserved", "Reserved", "Reserved", "DDR3",  "FBD2"};

// Index 0 to 7. "System Memory" is 3; the codes from 4 on are arrays for a special purpose, such
// as 5 for flash and 7 for cache.
constexpr char const* memoryArrayUses[] = {"Undefined",        "Other",        "Unknown",
                                           "System Memory",    "Video Memory", "Flash Memory",
                                           "Non Volatile RAM", "Cache Memory"};

// Numbered like cacheErrorCorrections up to 6, yet not interchangeable with it: this table adds
// "CRC" at 7 and spells "bit" in lower case, so sharing one table would change the output.
constexpr char const* memoryArrayErrorCorrections[] = {"Undefined", "Other",          "Unknown",       "None",
                                                       "Parity",    "Single bit ECC", "Multi bit ECC", "CRC"};

// Index 0 to 6. An ordinary CPU is 3; the codes 4 to 6 are processors with a special task.
constexpr char const* processorTypes[] = {"Undefined",         "Other",          "Unknown",
                                          "Central Processor", "Math Processor", "DSP Processor",
                                          "Video Processor"};

// Index 0 is "Unknown" here, and "Enabled" is 1. SMBIOS keeps the status in the low three bits of
// its byte and a socket flag higher up: 0x41 masked with 7 gives 1. Three bits also allow 5 to 7,
// which have no text, so masking alone doesn't keep the index in range.
constexpr char const* processorStatuses[] = {"Unknown", "Enabled", "Disabled by user via BIOS",
                                             "Disabled by BIOS, POST error", "Idle, waiting to be enabled"};

// Three texts to a row, so counting rows from 0, row 3 starts at 9 with "Slot 2". "None" is 6
// here, not 3 as in the error correction tables. The last index is 21.
constexpr char const* processorUpgrades[] = {"Undefined",     "Other",          "Unknown",
                                             "DaughterBoard", "ZIF Socket",     "Replaceable Piggy Back",
                                             "None",          "LIF Socket",     "Slot 1",
                                             "Slot 2",        "370 Pin Socket", "Slot A",
                                             "Slot M",        "Socket 423",     "SocketA (Socket 462)",
                                             "Socket 478",    "Socket 754",     "Socket 940",
                                             "Socket 939",    "Socketm PGA604", "Socket LGA771",
                                             "Socket LGA775"};

// 164 slots for 15 texts: 0x00 to 0x0A and 0xA0 to 0xA3 are filled, and the 149 slots from 0x0B to
// 0x9F are null. Code 0x50 is thus inside the array but has no text, while 0xA4 is outside.
constexpr auto memoryArrayLocations = byCode<0xA4>({{0x00, "Undefined"},
                                                    {0x01, "Other"},
                                                    {0x02, "Unknown"},
                                                    {0x03, "System board or Motherboard"},
                                                    {0x04, "ISA add on card"},
                                                    {0x05, "EISA add on card"},
                                                    {0x06, "PCI add on card"},
                                                    {0x07, "MCA add on card"},
                                                    {0x08, "PCMCIA add on card"},
                                                    {0x09, "Proprietary add on card"},
                                                    {0x0A, "NuBus"},
                                                    {0xA0, "PC-98/C20 add on card"},
                                                    {0xA1, "PC-98/C24 add on card"},
                                                    {0xA2, "PC-98/E add on card"},
                                                    {0xA3, "PC-98/Local bus add on card"}});

// Covers 0x00 to 0xFE, so the byte 0xFF is out of range. 0x00, 0x16, 0xBE and 0xFC to 0xFE are
// among the null slots. The texts aren't unique: 0x2A and 0xBD both give "Intel(R) Core(TM) Solo
// Processor", so a text can't be mapped back to its code.
constexpr auto processorFamilies = byCode<0xFF>({
    {0x01, "Other"},
    {0x02, "Unknown"},
    {0x03, "8086"},
    {0x04, "80286"},
    {0x05, "Intel386(TM) Processor"},
    {0x06, "Intel486(TM) Processor"},
    {0x07, "8087"},
    {0x08, "80287"},
    {0x09, "80387"},
    {0x0A, "80487"},
    {0x0B, "Pentium(R) Processor"},
    {0x0C, "Pentium(R) Pro Processor"},
    {0x0D, "Pentium(R) II Processor"},
    {0x0E, "Pentium(R) Processor with MMX(TM) technology"},
    {0x0F, "Celeron(TM) Processor"},
    {0x10, "Pentium(R) II Xeon(TM) Processor"},
    {0x11, "Pentium(R) III Processor"},
    {0x12, "M1 Family"},
    {0x13, "M2 Family"},
    {0x14, "Intel(R) Celeron(R) M Processor"},
    {0x15, "Intel(R) Pentium(R) 4 HT Processor"},
    {0x18, "AMD Duron(TM) Processor"},
    {0x19, "K5 Family"},
    {0x1A, "K6 Family"},
    {0x1B, "K6-2"},
    {0x1C, "K6-3"},
    {0x1D, "AMD Athlon(TM) Processor Family"},
    {0x1E, "AMD2900 Family"},
    {0x1F, "K6-2+"},
    {0x20, "Power PC Family"},
    {0x21, "Power PC 601"},
    {0x22, "Power PC 603"},
    {0x23, "Power PC 603+"},
    {0x24, "Power PC 604"},
    {0x25, "Power PC 620"},
    {0x26, "Power PC x704"},
    {0x27, "Power PC 750"},
    {0x28, "Intel(R) Core(TM) Duo Processor"},
    {0x29, "Intel(R) Core(TM) Duo mobile Processor"},
    {0x2A, "Intel(R) Core(TM) Solo Processor"},
    {0x2B, "Intel(R) Atom(TM) Processor"},
    {0x30, "Alpha Family 3"},
    {0x31, "Alpha 21064"},
    {0x32, "Alpha 21066"},
    {0x33, "Alpha 21164"},
    {0x34, "Alpha 21164PC"},
    {0x35, "Alpha 21164a"},
    {0x36, "Alpha 21264"},
    {0x37, "Alpha 21364"},
    {0x40, "MIPS Family"},
    {0x41, "MIPS R4000"},
    {0x42, "MIPS R4200"},
    {0x43, "MIPS R4400"},
    {0x44, "MIPS R4600"},
    {0x45, "MIPS R10000"},
    {0x50, "SPARC Family"},
    {0x51, "SuperSPARC"},
    {0x52, "MicroSPARC II"},
    {0x53, "MicroSPARC IIep"},
    {0x54, "UltraSPARC"},
    {0x55, "UltraSPARC II"},
    {0x56, "UltraSPARC IIi"},
    {0x57, "UltraSPARC III"},
    {0x58, "UltraSPARC IIIi"},
    {0x60, "68040 Family"},
    {0x61, "68xxx"},
    {0x62, "68000"},
    {0x63, "68010"},
    {0x64, "68020"},
    {0x65, "68030"},
    {0x70, "Hobbit Family"},
    {0x78, "Crusoe(TM) TM5000"},
    {0x79, "Crusoe(TM) TM3000"},
    {0x7A, "Efficeon(TM) TM8000"},
    {0x80, "Weitek"},
    {0x82, "Itanium(TM) Processor"},
    {0x83, "AMD Athlon(TM) 64 Processor Family"},
    {0x84, "AMD Opteron(TM) Processor Family"},
    {0x85, "AMD Sempron(TM) Processor Family"},
    {0x86, "AMD Turion(TM) 64 Mobile Technology"},
    {0x87, "Dual-Core AMD Opteron(TM) Processor Family"},
    {0x88, "AMD Athlon(TM) 64 X2 Dual-Core Processor Family"},
    {0x89, "AMD Turion(TM) 64x2 Mobile Technology"},
    {0x8A, "Quad-Core AMD Opteron(TM) Processor Family"},
    {0x8B, "Third-Generation AMD Opteron(TM) Processor Family"},
    {0x8C, "AMD Phenom(TM) FX Quad-Core Processor Family"},
    {0x8D, "AMD Phenom(TM) X4 Quad-Core Processor Family"},
    {0x8E, "AMD Phenom(TM) X2 Dual-Core Processor Family"},
    {0x8F, "AMD Athlon(TM) X2 Dual-Core Processor Family"},
    {0x90, "PA-RISC Family"},
    {0x91, "PA-RISC 8500"},
    {0x92, "PA-RISC 8000"},
    {0x93, "PA-RISC 7300LC"},
    {0x94, "PA-RISC 7200"},
    {0x95, "PA-RISC 7100LC"},
    {0x96, "PA-RISC 7100"},
    {0xA0, "V30"},
    {0xA1, "Quad-Core Intel(R) Xeon(R) Processor 3200 Series"},
    {0xA2, "Dual-Core Intel(R) Xeon(R) Processor 3000 Series"},
    {0xA3, "Quad-Core Intel(R) Xeon(R) Processor 5300 Series"},
    {0xA4, "Dual-Core Intel(R) Xeon(R) Processor 5100 Series"},
    {0xA5, "Dual-Core Intel(R) Xeon(R) Processor 5000 Series"},
    {0xA6, "Dual-Core Intel(R) Xeon(R) Processor LV"},
    {0xA7, "Dual-Core Intel(R) Xeon(R) Processor ULV"},
    {0xA8, "Dual-Core Intel(R) Xeon(R) Processor 7100 Series"},
    {0xA9, "Quad-Core Intel(R) Xeon(R) Processor 5400 Series"},
    {0xAA, "Quad-Core Intel(R) Xeon(R) Processor"},
    {0xAB, "Dual-Core Intel(R) Xeon(R) Processor 5200 Series"},
    {0xAC, "Dual-Core Intel(R) Xeon(R) Processor 7200 Series"},
    {0xAD, "Quad-Core Intel(R) Xeon(R) Processor 7300 Series"},
    {0xAE, "Quad-Core Intel(R) Xeon(R) Processor 7400 Series"},
    {0xAF, "Multi-Core Intel(R) Xeon(R) Processor 7400 Series"},
    {0xB0, "Pentium(R) III Xeon(TM) Processor"},
    {0xB1, "Pentium(R) III Processor with Intel(R) SpeedStep(TM) Technology"},
    {0xB2, "Pentium(R) 4 Processor"},
    {0xB3, "Intel(R) Xeon(TM)"},
    {0xB4, "AS400 Family"},
    {0xB5, "Intel(R) Xeon(TM) Processor MP"},
    {0xB6, "AMD Athlon(TM) XP Processor Family"},
    {0xB7, "AMD Athlon(TM) MP Processor Family"},
    {0xB8, "Intel(R) Itanium(R) 2 Processor"},
    {0xB9, "Intel(R) Pentium(R) M Processor"},
    {0xBA, "Intel(R) Celeron(R) D Processor"},
    {0xBB, "Intel(R) Pentium(R) D Processor"},
    {0xBC, "Intel(R) Pentium(R) Processor Extreme Edition"},
    {0xBD, "Intel(R) Core(TM) Solo Processor"},
    {0xBF, "Intel(R) Core(TM)2 Duo Processor"},
    {0xC0, "Intel(R) Core(TM)2 Solo Processor"},
    {0xC1, "Intel(R) Core(TM)2 Extreme Processor"},
    {0xC2, "Intel(R) Core(TM)2 Quad Processor"},
    {0xC3, "Intel(R) Core(TM)2 Extreme mobile Processor"},
    {0xC4, "Intel(R) Core(TM)2 Duo mobile Processor"},
    {0xC5, "Intel(R) Core(TM)2 Solo mobile Processor"},
    {0xC6, "Intel(R) Core(TM) i7 Processor"},
    {0xC7, "Intel(R) Core(TM) Celeron(R) Processor"},
    {0xC8, "IBM390 Family"},
    {0xC9, "G4"},
    {0xCA, "G5"},
    {0xCB, "G6"},
    {0xCC, "z/Architectur base"},
    {0xD2, "VIA C7(TM)-M Processor Family"},
    {0xD3, "VIA C7(TM)-D Processor Family"},
    {0xD4, "VIA C7(TM) Processor Family"},
    {0xD5, "VIA Eden(TM) Processor Family"},
    {0xD6, "Multi-Core Intel(R) Xeon(R) Processor"},
    {0xD7, "Dual-Core Intel(R) Xeon(R) Processor 3xxx Series"},
    {0xD8, "Quad-Core Intel(R) Xeon(R) Processor 3xxx Series"},
    {0xDA, "Dual-Core Intel(R) Xeon(R) Processor 5xxx Series"},
    {0xDB, "Quad-Core Intel(R) Xeon(R) Processor 5xxx Series"},
    {0xDD, "Dual-Core Intel(R) Xeon(R) Processor 7xxx Series"},
    {0xDE, "Quad-Core Intel(R) Xeon(R) Processor 7xxx Series"},
    {0xDF, "Multi-Core Intel(R) Xeon(R) Processor 7xxx Series"},
    {0xE6, "Embedded AMD Opteron(TM) Quad-Core Processor Family"},
    {0xE7, "AMD Phenom(TM) Triple-Core Processor Family"},
    {0xE8, "AMD Turion(TM) Ultra Dual-Core Mobile Processor Family"},
    {0xE9, "AMD Turion(TM) Dual-Core Mobile Processor Family"},
    {0xEA, "AMD Turion(TM) Dual-Core Processor Family"},
    {0xEB, "AMD Athlon(TM) Dual-Core Processor Family"},
    {0xEC, "AMD Se,pron(TM) SI Processor Family"},
    {0xFA, "i860"},
    {0xFB, "i960"},
});

}  // namespace dmi
