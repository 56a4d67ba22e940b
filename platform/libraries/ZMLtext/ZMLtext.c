#include "ZMLtext/ZMLtext.h"

#include <stdio.h>

int ZML_parse_entry(BMC_ZML_entry const* entry, char* text, int size) {
    if (size <= 0) {
        return -1;
    }
    snprintf(text, (size_t)size, "Class %d, code %d, severity %d", entry->eventClass, entry->code,
             entry->severity);
    return 0;
}
