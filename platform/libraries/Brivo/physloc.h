/* Physical locations as the BMC library and the location service pass them. */
#pragma once

#include <stdint.h>

#ifdef __cplusplus
extern "C" {
#endif

/* The low four bits of byte 0 give the kind of location; kind 5 is a PCI slot, whose number stands in byte 2.
 * 0xFF marks a byte as unknown. */
typedef struct physloc_t {
    uint8_t byte[8];
} physloc_t;

/* No location is known. */
extern const physloc_t BMC_physloc_NULL;

/* Writes the location's text, at most 24 bytes with the terminator. */
void BMC_physloc_to_str(physloc_t const* location, char* text);

#ifdef __cplusplus
}
#endif
