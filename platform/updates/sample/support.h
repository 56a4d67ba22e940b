#pragma once

/* The version that the sample package pretends to bring. */
char const* sample_firmware_version(void);
