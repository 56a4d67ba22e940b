/* The maker's numbers. The suite tells the maker's hardware by them, and the simulated machine reports them.
 */
#pragma once

#include <stdint.h>

enum {
    /* IANA enterprise number, as BMCs report it and as trap identifiers carry it. */
    makerManufacturerId = 32473,

    makerPciVendorId = 0x7ED9,
    /* Management processors older than the maker's present name still carry this one. */
    formerMakerPciVendorId = 0x7D2E,
};

/* Product ids that BMCs with the maker's manufacturer id report. */
enum {
    productKX410t = 0x4101,
    productKX420t = 0x4201,
    /* Servers of the first Stalwart line. */
    productStalwart1 = 0x2001,
    productStalwart2 = 0x2002,
    /* Partitionable machines made of cells. */
    productCellular1 = 0x8001,
    productCellular2 = 0x8002,
    /* Its DIMM locations carry no usable board number. */
    productWithoutBoardNumbers = 0x3001,
};

enum {
    /* The subsystem id of the management processor that only the maker's own PCI id file names rightly. */
    subsystemVigro4 = 3381,
};

/* PCI vendor id and subsystem id, as a function of a management processor carries them. */
typedef struct {
    uint16_t vendor;
    uint16_t subDevice;
} managementProcessorId_t;

static const managementProcessorId_t managementProcessorIds[] = {
    {formerMakerPciVendorId, 3101},
    {makerPciVendorId, 3351},
    {makerPciVendorId, 3361},
    {makerPciVendorId, 3371},
    {makerPciVendorId, subsystemVigro4},
};

/* What a management processor asks for before it reads a register of the power subsystem, unless it was set
 * up with another word. */
#define MAKER_REGISTER_ACCESS_WORD "PwrRegs"

/* The board id of an array controller or SAS adapter: its PCI subsystem id over the maker's vendor id. */
#define MAKER_BOARD_ID(subsystemId) (((uint32_t)(subsystemId) << 16) | makerPciVendorId)

enum {
    /* The one array controller whose firmware must tell whether its disks can be plugged while it runs. */
    subsystemAskedForHotplug = 0x4A05,
};
