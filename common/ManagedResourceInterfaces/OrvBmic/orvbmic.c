#include "ManagedResourceInterfaces/OrvBmic/orvbmic.h"

#include <assert.h>
#include <stdbool.h>
#include <stddef.h>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>

#include "ManagedResourceInterfaces/OrvBmic/internal.h"

static_assert(sizeof(kvdrv_passthru32_t) == 84 && offsetof(kvdrv_passthru32_t, buffer) == 80,
              "32-bit record");
static_assert(sizeof(kvdrv_passthru64_t) == 88 && offsetof(kvdrv_passthru64_t, buffer) == 80,
              "64-bit record");
static_assert(_IOWR('B', 11, kvdrv_passthru32_t) == 0xC054420B, "32-bit pass-through");
static_assert(_IOWR('B', 11, kvdrv_passthru64_t) == 0xC058420B, "64-bit pass-through");
static_assert(KVDRV_GETPCIINFO == 0x80084201 && KVDRV_GETLUNINFO == 0x800C4211, "information requests");

enum { SCSI_INQUIRY = 0x12, BMIC_READ = 0x26, BMIC_WRITE = 0x27 };

/* A 16-bit value in two neighbouring bytes of a descriptor block. */
#define BE16(value) (uint8_t)((value) >> 8), (uint8_t)(value)

/* ---- Sending ---- */

static int bmic_passthru(int fd, uint8_t const* lun, uint8_t const* cdb, uint8_t cdb_length, void* buffer,
                         uint16_t size, kavrel_error_info_t* error, int direction) {
    enum { TASK_ATTRIBUTE = 4 << 3 };
    kvdrv_passthru_t record = {
        .cdb_length = cdb_length,
        .type = (uint8_t)(TASK_ATTRIBUTE | (direction & 3) << 6),
        .size = size,
        .buffer = (uintptr_t)buffer,
    };
    memcpy(record.lun, lun, sizeof(record.lun));
    memcpy(record.cdb, cdb, cdb_length);
    int const result = ioctl(fd, KVDRV_PASSTHRU, &record);
    if (result != 0) {
        return result;
    }
    error->command_status = record.command_status;
    error->scsi_status = record.scsi_status;
    error->sense_length = record.sense_length;
    error->residual_count = record.residual_count;
    error->offense_size = record.offense_size;
    error->offense_number = record.offense_number;
    error->offense_value = record.offense_value;
    memcpy(error->sense_data, record.sense_data, sizeof(error->sense_data));
    return 0;
}

static int bmic_command(int fd, uint8_t const* lun, uint8_t command, uint8_t cdb_length, uint16_t drive,
                        void* buffer, uint16_t size, kavrel_error_info_t* error, int direction) {
    uint8_t const cdb[16] = {
        [0] = direction == KVDRV_TO_CONTROLLER ? BMIC_WRITE : BMIC_READ,
        [1] = (uint8_t)drive,
        [6] = command,
        [7] = BE16(size),
        [9] = (uint8_t)(drive >> 8),
    };
    return bmic_passthru(fd, lun, cdb, cdb_length, buffer, size, error, direction);
}

static int bmic_read_command(int fd, uint8_t const* lun, uint8_t command, uint8_t cdb_length, uint16_t drive,
                             void* buffer, uint16_t size, kavrel_error_info_t* error) {
    return bmic_command(fd, lun, command, cdb_length, drive, buffer, size, error,
                        size != 0 ? KVDRV_FROM_CONTROLLER : KVDRV_NO_DATA);
}

/* ---- Commands on the standard descriptor block ---- */

/* A type can't stand in parentheses. NOLINTBEGIN(bugprone-macro-parentheses) */
#define CONTROLLER_COMMAND(function, command, reply_t)                                     \
    int function(int fd, uint8_t const* lun, reply_t* reply, kavrel_error_info_t* error) { \
        return bmic_read_command(fd, lun, command, 10, 0, reply, sizeof(*reply), error);   \
    }

CONTROLLER_COMMAND(bmic_identify_controller, BMIC_IDENTIFY_CONTROLLER, bmic_identify_controller_t)
CONTROLLER_COMMAND(bmic_sense_controller_parameters, BMIC_SENSE_CONTROLLER_PARAMETERS,
                   bmic_controller_parameters_t)
CONTROLLER_COMMAND(bmic_sense_subsystem_info, BMIC_SENSE_SUBSYSTEM_INFO, bmic_sense_subsystem_info_t)
CONTROLLER_COMMAND(bmic_posted_write_status, BMIC_POSTED_WRITE_STATUS, bmic_posted_write_status_t)

#define LOGICAL_DRIVE_COMMAND(function, command, reply_t)                                              \
    int function(int fd, uint8_t const* lun, int logical_drive, reply_t* reply,                        \
                 kavrel_error_info_t* error) {                                                         \
        return bmic_read_command(fd, lun, command, 10, (uint16_t)logical_drive, reply, sizeof(*reply), \
                                 error);                                                               \
    }
/* NOLINTEND(bugprone-macro-parentheses) */

LOGICAL_DRIVE_COMMAND(bmic_identify_logical_drive, BMIC_IDENTIFY_LOGICAL_DRIVE, bmic_identify_logical_drive_t)
LOGICAL_DRIVE_COMMAND(bmic_sense_original_configuration, BMIC_SENSE_ORIGINAL_CONFIGURATION,
                      bmic_sense_configuration_t)

int bmic_sense_configuration(int fd, uint8_t const* lun, int logical_drive_number,
                             bmic_sense_configuration_t* reply, kavrel_error_info_t* error) {
    assert((logical_drive_number & 0xffff0000) == 0);
    return bmic_read_command(fd, lun, BMIC_SENSE_CONFIGURATION, 10, (uint16_t)logical_drive_number, reply,
                             sizeof(*reply), error);
}

/* ---- Commands with a descriptor block of their own ---- */

int bmic_sense_bus_parameters(int fd, uint8_t const* lun, bmic_bus_selector_t selector, void* reply,
                              kavrel_error_info_t* error) {
    uint8_t cdb[16] = {[0] = BMIC_READ, [6] = BMIC_SENSE_BUS_PARAMETERS};
    memcpy(cdb + 2, selector.bytes, sizeof(selector.bytes));
    return bmic_passthru(fd, lun, cdb, 16, reply, 512, error, KVDRV_FROM_CONTROLLER);
}

void bmic_sense_bus_parameters_init_scsi_box_and_bus(bmic_bus_selector_t* selector, int first, int second) {
    *selector = (bmic_bus_selector_t){{0, 0, (uint8_t)first, (uint8_t)second}};
}

void bmic_sense_bus_parameters_init_sas_box_index(bmic_bus_selector_t* selector, int box_index) {
    *selector = (bmic_bus_selector_t){{0, 0, 0, (uint8_t)box_index}};
}

static int identify_physical_device(int fd, uint8_t const* lun, uint16_t drive, void* reply, uint16_t size,
                                    kavrel_error_info_t* error) {
    static uint8_t const CONTROLLER[8];
    uint8_t cdb[16] = {
        [0] = BMIC_READ, [6] = BMIC_IDENTIFY_PHYSICAL_DEVICE, [7] = BE16(size), [9] = (uint8_t)(drive >> 8)};
    cdb[memcmp(lun, CONTROLLER, sizeof(CONTROLLER)) == 0 ? 2 : 5] = (uint8_t)drive;
    error->command_status = KVDRV_COMPLETED;
    return bmic_passthru(fd, lun, cdb, 10, reply, size, error, KVDRV_FROM_CONTROLLER);
}

int bmic_identify_physical_device(int fd, uint8_t const* lun, uint16_t drive, void* reply,
                                  kavrel_error_info_t* error) {
    return identify_physical_device(fd, lun, drive, reply, 2048, error);
}

int bmic_small_identify_physical_device(int fd, uint8_t const* lun, uint16_t drive, void* reply,
                                        kavrel_error_info_t* error) {
    return identify_physical_device(fd, lun, drive, reply, 512, error);
}

int bmic_inquiry(int fd, uint8_t const* lun, uint8_t page, void* reply, uint8_t length,
                 kavrel_error_info_t* error) {
    uint8_t const cdb[16] = {[0] = SCSI_INQUIRY, [1] = page != 0, [2] = page, [4] = length};
    return bmic_passthru(fd, lun, cdb, 6, reply, length, error, KVDRV_FROM_CONTROLLER);
}

int bmic_notify_on_event(int fd, uint8_t const* lun, void* reply, kavrel_error_info_t* error) {
    uint8_t const cdb[16] = {[0] = 0xC0, [1] = 0xD0, [7] = 1, [10] = BE16(512)};
    return bmic_passthru(fd, lun, cdb, 16, reply, 512, error, KVDRV_FROM_CONTROLLER);
}

int bmic_sense_monitor_and_performance_statistics(int fd, uint8_t const* lun, uint16_t drive, int flag,
                                                  void* reply, kavrel_error_info_t* error) {
    uint8_t const cdb[16] = {[0] = BMIC_READ, [2] = (uint8_t)drive,        [3] = flag & 1,
                             [4] = 2,         [6] = BMIC_SENSE_STATISTICS, [9] = (uint8_t)(drive >> 8)};
    return bmic_passthru(fd, lun, cdb, 16, reply, 256, error, KVDRV_FROM_CONTROLLER);
}

int bmic_sense_erase_progress(int fd, uint8_t const* lun, void* reply, kavrel_error_info_t* error) {
    uint16_t const size = sizeof(bmic_erase_progress_t);
    uint8_t const cdb[16] = {[0] = BMIC_READ, [6] = BMIC_SENSE_ERASE_PROGRESS, [7] = BE16(size)};
    return bmic_passthru(fd, lun, cdb, 16, reply, size, error, KVDRV_FROM_CONTROLLER);
}

int bmic_get_mirror_drive_pairs_and_parity_drive_groups(int fd, uint8_t const* lun, int logical_drive,
                                                        void* reply, unsigned size,
                                                        kavrel_error_info_t* error) {
    if (size > UINT16_MAX || logical_drive < 0 || logical_drive > UINT8_MAX) {
        return -1;
    }
    uint8_t const cdb[16] = {
        [0] = BMIC_READ, [1] = (uint8_t)logical_drive, [6] = BMIC_MIRROR_DRIVE_PAIRS, [7] = BE16(size)};
    return bmic_passthru(fd, lun, cdb, 16, reply, (uint16_t)size, error, KVDRV_FROM_CONTROLLER);
}

int bmic_fail_physical_drive(int fd, uint8_t const* lun, uint16_t drive, kavrel_error_info_t* error) {
    uint32_t request = drive;
    uint8_t const cdb[16] = {[0] = BMIC_WRITE, [6] = BMIC_FAIL_PHYSICAL_DRIVE, [7] = BE16(sizeof(request))};
    return bmic_passthru(fd, lun, cdb, 16, &request, sizeof(request), error, KVDRV_TO_CONTROLLER);
}

int bmic_pause_background_activity(int fd, uint8_t const* lun, int flag, kavrel_error_info_t* error) {
    uint8_t unused[512] = {0};
    uint8_t const cdb[16] = {[0] = BMIC_READ, [5] = flag != 0, [6] = BMIC_PAUSE_BACKGROUND_ACTIVITY};
    return bmic_passthru(fd, lun, cdb, 16, unused, sizeof(unused), error, KVDRV_FROM_CONTROLLER);
}

int bmic_resume_background_activity(int fd, uint8_t const* lun, kavrel_error_info_t* error) {
    uint8_t unused[512] = {0};
    uint8_t const cdb[16] = {[0] = BMIC_READ, [6] = BMIC_RESUME_BACKGROUND_ACTIVITY};
    return bmic_passthru(fd, lun, cdb, 16, unused, sizeof(unused), error, KVDRV_FROM_CONTROLLER);
}

/* ---- Blinking ---- */

int bmic_blink_physical_drives(int fd, uint8_t const* lun, void const* request, uint16_t size,
                               kavrel_error_info_t* error) {
    uint8_t const cdb[16] = {[0] = BMIC_READ, [6] = BMIC_BLINK_PHYSICAL_DRIVES};
    return bmic_passthru(fd, lun, cdb, 16, (void*)request, size, error, KVDRV_TO_CONTROLLER);
}

int bmic_blink_physical_drive_set(int fd, uint8_t const* lun, uint8_t const* set, int count,
                                  uint32_t duration) {
    if (count < 0 || count > BMIC_BLINKING_DRIVES) {
        return -1;
    }
    bmic_blink_request_t* const request = calloc(1, sizeof(*request));
    if (request == NULL) {
        return -1;
    }
    request->duration = duration;
    memcpy(request->drives, set, (size_t)count);
    kavrel_error_info_t error = {0};
    int const result = bmic_blink_physical_drives(fd, lun, request, sizeof(*request), &error);
    free(request);
    return result == 0 && error.command_status == KVDRV_COMPLETED ? 0 : -1;
}

int bmic_blink_physical_drive(int fd, uint8_t const* lun, int drive, uint32_t duration) {
    if (drive < 0 || drive >= BMIC_BLINKING_DRIVES) {
        return -1;
    }
    uint8_t set[BMIC_BLINKING_DRIVES] = {0};
    set[drive] = 1;
    return bmic_blink_physical_drive_set(fd, lun, set, BMIC_BLINKING_DRIVES, duration);
}

int bmic_stop_blinking_drives(int fd, uint8_t const* lun) {
    uint8_t const none = 0;
    return bmic_blink_physical_drive_set(fd, lun, &none, 0, 0);
}

/* ---- Replies whose size the controller decides ---- */

/* Extended areas are looked up within the total length: it must not reach past what was read. */
static void limit_total_length(bmic_identify_logical_drive_status_t* reply, uint32_t length) {
    if (bmic32_to_cpu(&reply->dwTotalStructLength) > length) {
        for (size_t i = 0; i < sizeof(reply->dwTotalStructLength.bytes); i++) {
            reply->dwTotalStructLength.bytes[i] = (uint8_t)(length >> 8 * i);
        }
    }
}

int bmic_identify_logical_drive_status(int fd, uint8_t const* lun, int logical_drive,
                                       bmic_identify_logical_drive_status_t* reply,
                                       kavrel_error_info_t* error) {
    int const result = bmic_read_command(fd, lun, BMIC_IDENTIFY_LOGICAL_DRIVE_STATUS, 10,
                                         (uint16_t)logical_drive, reply, sizeof(*reply), error);
    if (result == 0) {
        limit_total_length(reply, sizeof(*reply));
    }
    return result;
}

int bmic_identify_logical_drive_status_alloc(int fd, uint8_t const* lun, int logical_drive,
                                             bmic_identify_logical_drive_status_t** reply, uint32_t* size,
                                             kavrel_error_info_t* error) {
    enum { FIXED_PART = sizeof(**reply), SHORTEST = 1024, LONGEST = UINT16_MAX, READS = 4 };
    uint32_t length = *size < FIXED_PART ? FIXED_PART : *size > LONGEST ? LONGEST : *size;
    int result = -1;
    for (int read = 0; read < READS; read++) {
        free(*reply);
        /* Never shorter than its type, also when the controller's reply is. */
        *reply = calloc(1, length < FIXED_PART ? FIXED_PART : length);
        if (*reply == NULL) {
            result = -1;
            break;
        }
        result = bmic_read_command(fd, lun, BMIC_IDENTIFY_LOGICAL_DRIVE_STATUS, 10, (uint16_t)logical_drive,
                                   *reply, (uint16_t)length, error);
        if (result != 0) {
            break;
        }
        uint32_t const total = bmic32_to_cpu(&(*reply)->dwTotalStructLength);
        uint32_t const status = error->command_status;
        bool const sized = status == KVDRV_COMPLETED || status == KVDRV_UNDERRUN || status == KVDRV_OVERRUN;
        if (!sized || (status == KVDRV_COMPLETED && total <= length)) {
            limit_total_length(*reply, length);
            *size = length;
            return 0;
        }
        result = -1;
        if (total < SHORTEST || total > LONGEST) {
            break;
        }
        length = total;
    }
    free(*reply);
    *reply = NULL;
    *size = 0;
    return result;
}

int bmic_allocate_and_get_mirror_drive_pairs_and_parity_drive_groups(int fd, uint8_t const* lun,
                                                                     int logical_drive, void** reply,
                                                                     uint16_t* size,
                                                                     kavrel_error_info_t* error) {
    enum { LONGEST = 23100 };
    *reply = NULL;
    *size = 0;
    for (uint32_t length = sizeof(bmic_mirror_drive_pairs_t);;) {
        bmic_mirror_drive_pairs_t* const pairs = calloc(1, length);
        if (pairs == NULL) {
            return -1;
        }
        int const result =
            bmic_get_mirror_drive_pairs_and_parity_drive_groups(fd, lun, logical_drive, pairs, length, error);
        uint32_t needed = bmic32_to_cpu(&pairs->total_length);
        needed = needed > LONGEST ? LONGEST : needed;
        if (result != 0 || error->command_status != KVDRV_OVERRUN || length >= needed) {
            *reply = pairs;
            *size = (uint16_t)length;
            return result;
        }
        free(pairs);
        length = needed;
    }
}

uint32_t bmic_sense_erase_progress_size(void) {
    return sizeof(bmic_erase_progress_t);
}

bmic_buffer_t bmic_sense_erase_progress_allocate(void) {
    void* const data = calloc(1, sizeof(bmic_erase_progress_t));
    return (bmic_buffer_t){data, data != NULL ? sizeof(bmic_erase_progress_t) : 0};
}

void bmic_copy_var_struct_pointer(void** buffer, uint32_t* size, void const* source, uint32_t source_size) {
    if (source == NULL || *buffer == NULL || *size != source_size) {
        free(*buffer);
        *buffer = source != NULL ? malloc(source_size) : NULL;
        *size = *buffer != NULL ? source_size : 0;
    }
    if (*buffer != NULL) {
        memcpy(*buffer, source, source_size);
    }
}

/* ---- Sets of drives ---- */

void bmic_bitmap_set_bit(bmic_drive_bitmap_t* bitmap, int bit) {
    assert(bit >= 0 && bit < 1024);
    bitmap->bytes[bit >> 3] |= (uint8_t)(1 << (bit & 7));
}

int bmic_disk_in_bitmap(bmic_drive_bitmap_t const* bitmap, int drive) {
    return drive >= 0 && drive < BMIC_DRIVES && (bitmap->bytes[drive >> 3] >> (drive & 7) & 1);
}

int bmic_next_disk(bmic_drive_bitmap_t const* bitmap, int after) {
    if (after >= BMIC_DRIVES) {
        return -1;
    }
    for (int drive = after < 0 ? 0 : after + 1; drive < BMIC_DRIVES; drive++) {
        if (bmic_disk_in_bitmap(bitmap, drive)) {
            return drive;
        }
    }
    return -1;
}

void bmic_or_disk_bitmaps(bmic_drive_bitmap_t* target, bmic_drive_bitmap_t const* source) {
    for (size_t i = 0; i < sizeof(target->bytes); i++) {
        target->bytes[i] |= source->bytes[i];
    }
}

char* bmic_drive_bitmap_to_str(bmic_drive_bitmap_t const* bitmap) {
    enum { WIDTH = 5 };
    char* const text = malloc(BMIC_DRIVES * WIDTH + 1);
    if (text == NULL) {
        return NULL;
    }
    char* end = text;
    *end = '\0';
    for (int drive = -1; (drive = bmic_next_disk(bitmap, drive)) != -1;) {
        end += snprintf(end, WIDTH + 1, " %4d", drive);
    }
    return text;
}
