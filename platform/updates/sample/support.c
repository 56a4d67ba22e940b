#include "support.h"

char const* sample_firmware_version(void) {
    return "2.40";
}
