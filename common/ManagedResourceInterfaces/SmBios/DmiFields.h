#pragma once

#include <cstring>
#include <span>
#include <string>
#include <vector>

#include "ManagedResourceInterfaces/SmBios/DmiElement.h"

/// Where a number lies in a record. Numbers are little-endian and may be unaligned.
struct DmiPlace {
    uint8_t offset;
    uint8_t width;
    uint8_t firstBit = 0;
    uint8_t bitCount = 64;

    constexpr DmiPlace bits(uint8_t first, uint8_t count) const { return {offset, width, first, count}; }
    /// The number in the record that begins here.
    uint64_t in(uint8_t const* record) const;
};

namespace dmi {
constexpr DmiPlace byte(uint8_t offset) {
    return {offset, 1};
}
constexpr DmiPlace word(uint8_t offset) {
    return {offset, 2};
}
constexpr DmiPlace dword(uint8_t offset) {
    return {offset, 4};
}
constexpr DmiPlace qword(uint8_t offset) {
    return {offset, 8};
}
}  // namespace dmi

/// Goes through a structure's fields: reads those that its length covers, while the others keep their
/// defaults, or prints them all.
class DmiFields {
  public:
    enum class Pass { Read, Print };
    /// What a code beyond its table of texts does: it is "Undefined", or the text keeps its default, or text
    /// and code do.
    enum Beyond { Undefined, KeepsText, KeepsBoth };

    DmiFields(DmiElement const& element, Pass pass) : _element(element), _pass(pass) {}

    /// The fields that follow are read only in structures of these lengths.
    void from(uint8_t least, uint8_t most = UINT8_MAX) {
        _least = least;
        _most = most;
    }

    // One field each, with its label.
    void text(char const* label, std::string& member, uint8_t offset);
    template <class Number>
    void number(char const* label, Number& member, DmiPlace place) {
        read(member, place);
        print(label, "%llu", static_cast<unsigned long long>(member));
    }
    void code(char const* label, int& member, std::string& text, DmiPlace place,
              std::span<char const* const> texts, Beyond beyond = Undefined);
    void bytes(char const* label, std::span<uint8_t> member, uint8_t offset);
    void uuid(char const* label, std::string& member, uint8_t offset);

    bool printing() const { return _pass == Pass::Print; }

    // For fields with a rule of their own. Reading tells whether there was something to read.
    /// The bytes there, or null.
    uint8_t const* raw(size_t offset, size_t width) const;
    template <class Number>
    bool read(Number& member, DmiPlace place) const {
        bool const covered = raw(place.offset, place.width);
        if (covered) {
            member = static_cast<Number>(place.in(_element._data));
        }
        return covered;
    }
    bool read(std::string& member, uint8_t offset) const;
    /// As many entries as the structure holds, `stride` bytes apart.
    template <class Entry>
    void read(std::vector<Entry>& entries, size_t offset, size_t stride) const {
        while (uint8_t const* const bytes = raw(offset, sizeof(Entry))) {
            std::memcpy(&entries.emplace_back(), bytes, sizeof(Entry));
            offset += stride;
        }
    }
    void print(char const* label, char const* format, ...) const __attribute__((format(printf, 3, 4)));

  private:
    DmiElement const& _element;
    Pass const _pass;
    uint8_t _least = 0;
    uint8_t _most = UINT8_MAX;
};
