/*
 * Gives a location's text: the one from describe() if it is exact and fits, else the eight bytes
 * in hexadecimal, which need 8 * 2 digits + 7 dots + 1 terminator = 24 bytes.
 */
#include "Brivo/physloc.h"

#include <cstdio>
#include <cstring>

#include "Brivo/LocationText.h"

extern "C" {

physloc_t const BMC_physloc_NULL = {{0x88, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF}};

void BMC_physloc_to_str(physloc_t const* location, char* text) {
    constexpr size_t capacity = 24;
    brivo::LocationText const readable = brivo::describe(*location);
    if (readable.exact && readable.text.size() < capacity) {
        memcpy(text, readable.text.c_str(), readable.text.size() + 1);
        return;
    }
    auto const& b = location->byte;
    snprintf(text, capacity, "%02X.%02X.%02X.%02X.%02X.%02X.%02X.%02X", b[0], b[1], b[2], b[3], b[4], b[5],
             b[6], b[7]);
}

}  // extern "C"
