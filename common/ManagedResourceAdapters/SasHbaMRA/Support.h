// Small tools of the library's own sources.
#pragma once

#include <cstdarg>
#include <cstdio>
#include <memory>
#include <span>
#include <string_view>
#include <utility>

#include "LookUp.h"
#include "ManagedResourceAdapters/SasHbaMRA/CsmiAccess.h"
#include "ManagedResourceAdapters/SasHbaMRA/SasLists.h"

namespace sas {

/// Zeroed; null when memory runs out.
template <typename Block>
Block* allocate(size_t size = sizeof(Block)) {
    void* memory = nullptr;
    SasGetMemory(size, &memory);
    return static_cast<Block*>(memory);
}

struct Free {
    void operator()(void* memory) const { SasFreeMemory(memory); }
};
template <typename Block>
using Owned = std::unique_ptr<Block, Free>;

/// A text that needn't be terminated if it fills its room.
inline std::string_view textIn(char const* text, size_t room) {
    return {text, static_cast<size_t>(std::find(text, text + room, '\0') - text)};
}
template <size_t room>
std::string_view textIn(char const (&text)[room]) {
    return textIn(text, room);
}

inline std::string_view withoutTrailingBlanks(std::string_view text) {
    return text.substr(0, text.find_last_not_of(' ') + 1);
}

/// Cut to the field and terminated, like all that follow.
template <size_t size>
void setText(char (&field)[size], std::string_view text) {
    std::fill(field + text.copy(field, size - 1), field + size, '\0');
}
template <size_t size>
[[gnu::format(printf, 2, 3)]] void formatText(char (&field)[size], char const* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    std::vsnprintf(field, size, format, arguments);
    va_end(arguments);
}
inline void setText(char (&field)[2 * sizeof(SasAddress) + 1], SasAddress const& address) {
    HexArrayToString(field, address.data(), address.size());
}

/// What a device sent. Nothing that it says leads beyond it: bytes past the end read as 0.
class ByteView {
  public:
    ByteView() = default;
    explicit ByteView(std::span<uint8_t const> bytes) : _bytes(bytes) {}

    size_t size() const { return _bytes.size(); }
    bool holds(size_t offset, size_t length) const { return offset <= size() && length <= size() - offset; }
    ByteView part(size_t offset, size_t length = SIZE_MAX) const {
        auto const rest = _bytes.subspan(std::min(offset, size()));
        return ByteView(rest.first(std::min(length, rest.size())));
    }

    uint8_t operator[](size_t offset) const { return offset < size() ? _bytes[offset] : 0; }
    bool contains(uint8_t byte) const { return std::ranges::find(_bytes, byte) != _bytes.end(); }
    template <typename Number>
    Number bigEndian(size_t offset) const {
        uint64_t value = 0;
        for (size_t i = 0; i < sizeof(Number); i++) {
            value = value << 8 | (*this)[offset + i];
        }
        return static_cast<Number>(value);
    }
    /// The 16-bit word of that number, as ATA devices count.
    uint16_t word(size_t number) const {
        return static_cast<uint16_t>((*this)[2 * number] | (*this)[2 * number + 1] << 8);
    }
    SasAddress address(size_t offset) const {
        SasAddress address;
        part(offset).copyTo(address);
        return address;
    }
    /// Up to the first NUL.
    std::string_view text(size_t offset, size_t length = SIZE_MAX) const {
        ByteView const room = part(offset, length);
        return textIn(reinterpret_cast<char const*>(room._bytes.data()), room.size());
    }
    /// Fills all of the target.
    void copyTo(std::span<uint8_t> target) const {
        for (size_t i = 0; i < target.size(); i++) {
            target[i] = (*this)[i];
        }
    }

  private:
    std::span<uint8_t const> _bytes;
};

}  // namespace sas
