#pragma once

#include <algorithm>
#include <cstdint>
#include <nlohmann/json.hpp>
#include <string>
#include <vector>

namespace sim {

/// An object within another one, empty when it isn't there.
inline nlohmann::json const& part(nlohmann::json const& object, std::string const& key) {
    static nlohmann::json const& nothing = *new nlohmann::json(nlohmann::json::object());
    auto const found = object.find(key);
    return found == object.end() || found->is_null() ? nothing : *found;
}

/// Puts bytes of a description over others, by their offset: { "24": [1, 0] } changes bytes 24 and 25.
inline void overwrite(std::vector<uint8_t>& bytes, nlohmann::json const& parts) {
    for (auto const& [offset, part] : parts.items()) {
        size_t const start = std::stoul(offset);
        bytes.resize(std::max(bytes.size(), start + part.size()));
        std::ranges::copy(part, bytes.begin() + start);
    }
}

}  // namespace sim
