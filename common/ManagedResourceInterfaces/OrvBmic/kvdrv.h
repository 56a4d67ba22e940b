#pragma once

#include <stdint.h>
#include <sys/ioctl.h>

/* What the array driver takes and returns at its device nodes. */

/* The record holds the address of the data buffer, so there is one form a pointer size. */
#define KVDRV_PASSTHRU_RECORD(address_t)                                     \
    struct {                                                                 \
        uint8_t lun[8];                                                      \
        uint8_t cdb_length;                                                  \
        uint8_t type; /* bits 0-2 type, 3-5 attribute, 6-7 direction */      \
        uint16_t timeout;                                                    \
        uint8_t cdb[16];                                                     \
        uint8_t scsi_status; /* from here on to the sense data: the reply */ \
        uint8_t sense_length;                                                \
        uint16_t command_status;                                             \
        uint32_t residual_count;                                             \
        uint16_t reserved;                                                   \
        uint8_t offense_size;                                                \
        uint8_t offense_number;                                              \
        uint32_t offense_value;                                              \
        uint8_t sense_data[32];                                              \
        uint16_t size;                                                       \
        uint16_t padding;                                                    \
        address_t buffer;                                                    \
    }

typedef KVDRV_PASSTHRU_RECORD(uint32_t) kvdrv_passthru32_t;
typedef KVDRV_PASSTHRU_RECORD(uint64_t) kvdrv_passthru64_t;
#if UINTPTR_MAX == UINT32_MAX
typedef kvdrv_passthru32_t kvdrv_passthru_t;
#else
typedef kvdrv_passthru64_t kvdrv_passthru_t;
#endif

typedef struct {
    uint8_t bus;
    uint8_t device_and_function;
    uint16_t domain;
    uint32_t board_id;
} kvdrv_pci_info_t;

typedef struct {
    uint32_t lun_id;
    int32_t opens;
    int32_t partitions;
} kvdrv_lun_info_t;

#define KVDRV_GETPCIINFO _IOR('B', 1, kvdrv_pci_info_t)
#define KVDRV_PASSTHRU _IOWR('B', 11, kvdrv_passthru_t)
#define KVDRV_GETLUNINFO _IOR('B', 0x11, kvdrv_lun_info_t)

enum kvdrv_direction { KVDRV_NO_DATA = 0, KVDRV_TO_CONTROLLER = 1, KVDRV_FROM_CONTROLLER = 2 };

enum kvdrv_command_status { KVDRV_COMPLETED = 0, KVDRV_UNDERRUN = 2, KVDRV_OVERRUN = 3 };

/* The first word of a logical volume's LUN address; the second one is zero. */
#define KVDRV_VOLUME_ADDRESS(lun_id) (0x40000000u | ((lun_id)&0x3FFFFFFFu))
