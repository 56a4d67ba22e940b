/*
 * Maps a board to a model code, and the code with a phy number to the name and kind of a port.
 * GetModelCode comes first, since the port functions take its code; they share portOf, which
 * yields a common placeholder for models not listed. Storage arrays are recognised separately, by
 * the start of their product name.
 */
#include "ManagedResourceAdapters/SasHbaMRA/Models.h"

#include <algorithm>
#include <string_view>

#include "LookUp.h"
#include "MakerIds.h"
#include "ManagedResourceAdapters/SasHbaMRA/SasRecords.h"

namespace {

constexpr std::pair<uint32_t, uint8_t> modelCodes[] = {
    {MAKER_BOARD_ID(0x5A01), 3}, {MAKER_BOARD_ID(0x5A02), 3},  {MAKER_BOARD_ID(0x5A03), 3},
    {MAKER_BOARD_ID(0x5A04), 3}, {MAKER_BOARD_ID(0x5A14), 4},  {MAKER_BOARD_ID(0x5A15), 5},
    {MAKER_BOARD_ID(0x5A16), 6}, {MAKER_BOARD_ID(0x5A17), 7},  {MAKER_BOARD_ID(0x5A18), 8},
    {MAKER_BOARD_ID(0x5A19), 9}, {MAKER_BOARD_ID(0x5A1A), 10},
};

struct Port {
    char const* name;
    bool internal;
};
// Phys 0 to 3 belong to the first port and all higher ones to the second: for model 5, phy 2 gives
// "2I" and phy 4 gives "1E".
constexpr uint32_t physOfFirstPort = 4;
constexpr Port unnamed = {"??", false};

constexpr struct Model {
    uint8_t code;
    Port first;
    Port second;
} models[] = {
    {3, {"2I", true}, {"1I", true}},  {4, {"1I", true}, {"??", true}},    {5, {"2I", true}, {"1E", false}},
    {6, {"1I", true}, {"??", true}},  {7, {"1E", false}, {"2E", false}},  {8, {"2E", false}, {"1E", false}},
    {9, {"1I", true}, {"2I", true}},  {10, {"2E", false}, {"1E", false}}, {11, {"1I", true}, {"2I", true}},
    {12, {"1I", true}, {"2I", true}}, {13, {"1E", true}, {"2I", false}},
};

Port const& portOf(uint8_t modelCode, uint32_t phy) {
    auto const* const model = std::ranges::find(models, modelCode, &Model::code);
    if (model == std::end(models)) {
        return unnamed;
    }
    return phy < physOfFirstPort ? model->first : model->second;
}

constexpr std::string_view storageArrays[] = {"TBM-SA120", "TBM-SA240", "TBM-SA480"};

}  // namespace

uint8_t GetModelCode(uint32_t boardId) {
    return lookUp(modelCodes, boardId, SasHbaRecord::genericModel);
}

bool HasPortNames(uint8_t modelCode) {
    // Any phy would do, as an unlisted model yields the placeholder for each of them.
    return &portOf(modelCode, 0) != &unnamed;
}

void GetPortId(uint8_t modelCode, uint32_t phy, char* text) {
    // Copies 3 bytes, terminator included, so each name in the table must have exactly two
    // characters.
    std::copy_n(portOf(modelCode, phy).name, sizeof("??"), text);
}

int IsInternalPort(uint8_t modelCode, uint32_t phy) {
    return portOf(modelCode, phy).internal;
}

int CheckTBMSupported(char const* product) {
    return std::ranges::any_of(
        storageArrays, [&](std::string_view model) { return std::string_view(product).starts_with(model); });
}
