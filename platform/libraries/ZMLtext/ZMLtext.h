/* Texts for the entries of the hardware event log. */
#pragma once

#include "Brivo/brivo.h"

#ifdef __cplusplus
extern "C" {
#endif

/* Writes at most `size` bytes, the terminator included. 0, or non-zero when there is no room for that. */
int ZML_parse_entry(BMC_ZML_entry const* entry, char* text, int size);

#ifdef __cplusplus
}
#endif
