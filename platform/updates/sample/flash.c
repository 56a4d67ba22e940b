/* The flash library of the sample package. It flashes nothing and tells how it was called. */

#include <stdio.h>
#include <string.h>

#include "support.h"

enum { SUCCEEDED = 0, FAILED = 1 };

static int write_status(int argc, char** argv) {
    FILE* const file = fopen("/var/tdy/Component.log", "w");
    if (file == NULL) {
        return FAILED;
    }
    fprintf(file, "Sample firmware %s\n", sample_firmware_version());
    for (int i = 0; i < argc; ++i) {
        fprintf(file, "Argument %d: %s\n", i, argv[i]);
    }
    return fclose(file) == 0 ? SUCCEEDED : FAILED;
}

static int write_discovery(char const* path) {
    FILE* const file = fopen(path, "w");
    if (file == NULL) {
        return FAILED;
    }
    fprintf(file, "<discovery>\n  <available version=\"%s\"/>\n</discovery>\n", sample_firmware_version());
    return fclose(file) == 0 ? SUCCEEDED : FAILED;
}

int esxi_flash(int argc, char** argv) {
    for (int i = 1; i + 1 < argc; ++i) {
        if (strcmp(argv[i], "-d") == 0 && write_discovery(argv[i + 1]) != SUCCEEDED) {
            return FAILED;
        }
    }
    return write_status(argc, argv);
}
