#pragma once

#include "ManagedResourceInterfaces/OrvBmic/kvdrv.h"
#include "ManagedResourceInterfaces/OrvBmic/orvbmic.h"

#ifdef __cplusplus
extern "C" {
#endif

/* Set for good once discovery has looked at a directory that holds all controllers' nodes side by side. */
extern int bmic_flat_node_layout;

#ifdef __cplusplus
}
#endif
