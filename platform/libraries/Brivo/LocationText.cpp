/*
 * Puts a physical location into words, such as "Slot 3, Board 1", and lists its numbers with the
 * part that each belongs to. describe() takes the first row of a table that fits byte 0 and
 * crosses out the bytes it has told of in a copy. What is left there decides whether the text
 * counts as exact.
 */
#include "Brivo/LocationText.h"

#include <cstring>

namespace brivo {
namespace {

constexpr uint8_t unknown = 0xFF;
constexpr uint8_t embedded = 0x8;

struct Kind {
    // The bits of byte 0 that are compared: with 0x0F both 0x75 and 0x05 are a slot, with 0xFF the
    // whole byte has to match.
    uint8_t mask;
    uint8_t kind;
    /// Byte 0 as the suite writes it; the BMC's own records may differ in the high bits.
    uint8_t first;
    char const* name;
    /// The byte that holds its number.
    unsigned number;
    LocationPart part;
};

// The first match wins, so the rows with a full mask must stand first: 0x20 would otherwise pass
// for an enclosure and 0x22 for a board.
constexpr Kind kinds[] = {
    {0xFF, 0x11, 0x11, "CPU Socket", 2, LocationPart::Socket},
    {0xFF, 0x20, 0x20, "Cache of CPU", 2, LocationPart::Socket},
    {0xFF, 0x22, 0x22, "L1 Code Cache of CPU", 2, LocationPart::Socket},
    {0xFF, 0x25, 0x25, "L1 Data Cache of CPU", 2, LocationPart::Socket},
    {0xFF, 0x23, 0x23, "L2 Code Cache of CPU", 2, LocationPart::Socket},
    {0xFF, 0x26, 0x26, "L2 Data Cache of CPU", 2, LocationPart::Socket},
    {0x0F, 0x0, 0x70, "Enclosure", 2, LocationPart::Other},
    {0x0F, 0x2, 0x72, "Board", 3, LocationPart::Board},
    {0x0F, 0x4, 0x74, "DIMM", 2, LocationPart::Socket},
    {0x0F, 0x5, 0x75, "Slot", 2, LocationPart::Slot},
    {0x0F, 0x6, 0x76, "Power Supply Bay", 2, LocationPart::Bay},
    {0x0F, 0x7, 0x77, "Fan Bay", 2, LocationPart::Bay},
    {0x0F, embedded, 0x78, "Embedded Device", 1, LocationPart::Other},
    {0x0F, 0x9, 0x79, "DIMM Socket", 2, LocationPart::Socket},
    {0x0F, 0xA, 0x7A, "Board Slot", 3, LocationPart::Board},
};

/// Bytes that say where the numbered thing stands, whatever it is.
struct Place {
    unsigned byte;
    char const* name;
    LocationPart part;
};

constexpr Place places[] = {
    {3, "Board", LocationPart::Board},
    {4, "Blade", LocationPart::Blade},
    {7, "Cabinet", LocationPart::Cabinet},
};

}  // namespace

LocationText describe(physloc_t const& location) {
    if (memcmp(&location, &BMC_physloc_NULL, sizeof location) == 0) {
        return {"Unknown", {}, true};
    }
    for (Kind const& kind : kinds) {
        if ((location.byte[0] & kind.mask) != kind.kind) {
            continue;
        }
        physloc_t rest = location;
        LocationText result;
        bool ambiguous = false;
        auto const add = [&](unsigned byte, LocationPart part) {
            unsigned number = rest.byte[byte];
            rest.byte[byte] = unknown;
            // Sockets on risers and blades have three-digit numbers, whose last digit stands apart.
            if (part == LocationPart::Socket && rest.byte[1] < 16) {
                // With 0x12 in the numbered byte and 3 in byte 1 this gives 0x123, shown as 291.
                // The joined number doesn't show which bytes it came from, so the text isn't
                // exact.
                number = number * 16 + rest.byte[1];
                rest.byte[1] = unknown;
                ambiguous = true;
            }
            result.text += ' ' + std::to_string(number);
            result.numbers.push_back({part, number});
        };
        result.text = kind.name;
        if (rest.byte[kind.number] != unknown) {
            add(kind.number, kind.part);
        }
        for (Place const& place : places) {
            // A kind that is numbered by byte 3 has crossed it out by now, so its board isn't
            // named twice.
            if (rest.byte[place.byte] != unknown) {
                result.text += std::string(", ") + place.name;
                add(place.byte, place.part);
            }
        }
        // The text leaves out byte 2 of these. A 0 is crossed out as understood; another value,
        // 0xFF included, becomes 0 and so stays behind as a leftover.
        if (kind.kind == embedded) {
            // These carry slot 0.
            rest.byte[2] = rest.byte[2] == 0 ? unknown : 0;
        }
        // A 0x05 in byte 0 still reads "Slot", but it isn't exact, since the row has 0x75.
        result.exact = location.byte[0] == kind.first && !ambiguous &&
                       memcmp(&rest.byte[1], &BMC_physloc_NULL.byte[1], sizeof rest - 1) == 0;
        return result;
    }
    // No row fits, as with 0x7F. Unlike the null location above, this one loses its bytes in the
    // text, hence the false.
    return {"Unknown", {}, false};
}

}  // namespace brivo
