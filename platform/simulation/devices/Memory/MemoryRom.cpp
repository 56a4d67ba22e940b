#include "devices/Memory/MemoryRom.h"

#include <cstring>
#include <map>

#include "Machine/Bytes.h"
#include "Machine/Machine.h"

namespace sim::memory {

using nlohmann::json;

json described(std::string const& pointer) {
    auto const machine = Machine::current();
    json const part = machine ? machine->get("/memory" + pointer) : json();
    return part.is_null() ? json::object() : part;
}

json board(uint32_t number) {
    return described("/boards/" + std::to_string(number));
}

json dimm(uint32_t unit, uint32_t number) {
    return described("/dimms/" + std::to_string(unit) + '/' + std::to_string(number));
}

bool readSpd(uint32_t unit, uint32_t number, size_t offset, std::span<uint8_t> bytes) {
    constexpr size_t size = 256;
    json const module = dimm(unit, number);
    if (!module.value("present", false) || !module.contains("spd") ||
        offset + bytes.size() > std::min(size, module.value("spdFailsFrom", size))) {
        return false;
    }
    std::vector<uint8_t> spd(size);
    overwrite(spd, module["spd"]);
    std::copy_n(spd.data() + offset, bytes.size(), bytes.begin());
    return true;
}

namespace {

/// Words by their offset.
using Words = std::map<size_t, uint32_t>;

constexpr uint32_t unspecified = 0xFFFFFFFF;

uint32_t word(std::span<uint8_t const> request, size_t offset) {
    uint32_t value = 0;
    if (offset + sizeof value <= request.size()) {
        std::memcpy(&value, request.data() + offset, sizeof value);
    }
    return value;
}

Words boardState(uint32_t number) {
    std::map<uint32_t, uint32_t> const ownStates = {{0, 0}, {2, 2}, {4, 3}, {5, 4}};
    json const entry = board(number);
    auto const state = ownStates.find(entry.value("state", 0U));
    uint32_t const flags = entry.value("flags", 0U);
    return {{92, state == ownStates.end() ? 7 : state->second},
            {96, flags & 1},
            {100, flags >> 1 & 1},
            {104, flags >> 2 & 1},
            {108, flags >> 3 & 1},
            {112, entry.value("mirrorGroup", 0U)}};
}

Words moduleData(uint32_t unit, uint32_t number) {
    json const module = dimm(unit, number);
    auto const is = [&](char const* key) -> uint32_t { return module.value(key, false); };
    return {{100, is("present")},
            {104, is("failed") ? 2 : is("degraded")},
            {108, is("inUse")},
            {112, is("redundant")}};
}

}  // namespace

bool answerIntegrated(std::span<uint8_t const> request, std::span<uint8_t> response) {
    constexpr uint32_t signature = 0x24695658;
    auto const has = [&](std::initializer_list<size_t> offsets, uint32_t value) {
        return std::ranges::all_of(offsets, [&](size_t offset) { return word(request, offset) == value; });
    };
    auto const is = [&](uint32_t function, size_t size) {
        return has({28}, function) && request.size() == size && response.size() == size + 4;
    };
    if (!has({8}, signature) || !has({16, 24, 36}, 1)) {
        return false;
    }
    json const memory = described("");
    bool const addressed = has({48, 56, 64}, unspecified);
    bool const byBoard = has({72}, unspecified);
    Words words;
    if (is(1, 52)) {
        words = {{52, memory.value("state", 0U)}};
    } else if (is(2, 112) && addressed && has({72}, 0)) {
        words = boardState(word(request, 80));
    } else if (is(4, 124) && addressed && byBoard == memory.value("onBoards", false) &&
               (byBoard || has({80}, 0))) {
        words = moduleData(word(request, byBoard ? 80 : 72), word(request, 88));
    } else {
        return false;
    }
    words.insert({{16, 1}, {24, 1}, {48, 1}});
    words.erase(memory.value("integratedFailsAt", size_t{0}));
    std::ranges::fill(response, 0);
    for (auto const& [offset, value] : words) {
        std::memcpy(response.data() + offset, &value, sizeof value);
    }
    return true;
}

}  // namespace sim::memory
