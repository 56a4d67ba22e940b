#include "ManagedResourceInterfaces/SmBios/DmiFields.h"

#include <algorithm>
#include <cstdarg>
#include <cstdio>

uint64_t DmiPlace::in(uint8_t const* record) const {
    uint64_t value = 0;
    for (uint8_t i = width; i-- > 0;) {
        value = value << 8 | record[offset + i];
    }
    value >>= firstBit;
    return bitCount < 64 ? value & ((uint64_t{1} << bitCount) - 1) : value;
}

uint8_t const* DmiFields::raw(size_t offset, size_t width) const {
    uint8_t const length = _element._length;
    bool const covered = length >= _least && length <= _most && offset + width <= length;
    return !printing() && covered ? _element._data + offset : nullptr;
}

bool DmiFields::read(std::string& member, uint8_t offset) const {
    uint8_t number = 0;
    if (!read(number, dmi::byte(offset))) {
        return false;
    }
    member = _element._toString(number);
    return true;
}

void DmiFields::print(char const* label, char const* format, ...) const {
    if (printing()) {
        std::printf("   %-27s: ", label);
        va_list arguments;
        va_start(arguments, format);
        std::vprintf(format, arguments);
        va_end(arguments);
        std::printf("\n");
    }
}

void DmiFields::text(char const* label, std::string& member, uint8_t offset) {
    if (read(member, offset)) {
        DmiElement::trim(member);
    }
    print(label, "%s", member.c_str());
}

void DmiFields::code(char const* label, int& member, std::string& text, DmiPlace place,
                     std::span<char const* const> texts, Beyond beyond) {
    size_t value = 0;
    if (read(value, place)) {
        bool const known = value < texts.size();
        if (known || beyond != KeepsBoth) {
            member = static_cast<int>(value);
        }
        if (known || beyond == Undefined) {
            text = known && texts[value] ? texts[value] : "Undefined";
        }
    }
    print(label, "%s (%d)", text.c_str(), member);
}

void DmiFields::bytes(char const* label, std::span<uint8_t> member, uint8_t offset) {
    if (uint8_t const* const bytes = raw(offset, member.size())) {
        std::copy_n(bytes, member.size(), member.begin());
    }
    std::string text;
    for (uint8_t const byte : member) {
        char digits[4];
        std::snprintf(digits, sizeof digits, "%02X ", byte);
        text += digits;
    }
    print(label, "%s", text.c_str());
}

void DmiFields::uuid(char const* label, std::string& member, uint8_t offset) {
    if (uint8_t const* const b = raw(offset, 16)) {
        auto first = static_cast<uint32_t>(dmi::dword(0).in(b));
        auto second = static_cast<uint16_t>(dmi::word(4).in(b));
        auto third = static_cast<uint16_t>(dmi::word(6).in(b));
        // Some firmware stores the three fields in big-endian order; its third one is known by these bits.
        if ((third & 0x11D0) != 0x11D0 && (third & 0xD011) == 0xD011) {
            first = __builtin_bswap32(first);
            second = __builtin_bswap16(second);
            third = __builtin_bswap16(third);
        }
        char text[37];
        std::snprintf(text, sizeof text, "%08X-%04X-%04X-%02X%02X-%02X%02X%02X%02X%02X%02X", first, second,
                      third, b[8], b[9], b[10], b[11], b[12], b[13], b[14], b[15]);
        member = text;
    }
    print(label, "%s", member.c_str());
}
