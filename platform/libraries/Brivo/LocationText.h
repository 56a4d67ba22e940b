#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "Brivo/physloc.h"

namespace brivo {

/// What a part of a location's text says.
enum class LocationPart : uint16_t {
    Other = 1,
    Socket = 2,
    Slot = 3,
    Board = 4,
    Blade = 5,
    Cabinet = 6,
    Bay = 7
};

struct LocationText {
    struct Number {
        LocationPart part;
        unsigned value;
    };

    /// For people: "Slot 3", "DIMM 5, Board 2".
    std::string text;
    /// The numbers in the text, in its order.
    std::vector<Number> numbers;
    /// No other location has this text.
    bool exact = false;
};

LocationText describe(physloc_t const&);

}  // namespace brivo
