#pragma once

#include <cstdint>
#include <cstdio>
#include <cstring>
#include <string>

/// The text in a buffer that needn't be terminated.
inline std::string boundedText(void const* buffer, size_t size) {
    auto const* const text = static_cast<char const*>(buffer);
    return {text, strnlen(text, size)};
}

template <size_t size>
std::string boundedText(char const (&buffer)[size]) {
    return boundedText(buffer, size);
}

inline std::string ipv4Text(uint8_t a, uint8_t b, uint8_t c, uint8_t d) {
    return std::to_string(a) + '.' + std::to_string(b) + '.' + std::to_string(c) + '.' + std::to_string(d);
}

inline std::string macText(uint8_t const* mac) {
    char text[13];
    std::snprintf(text, sizeof text, "%02X%02X%02X%02X%02X%02X", mac[0], mac[1], mac[2], mac[3], mac[4],
                  mac[5]);
    return text;
}
