#include <stdbool.h>
#include <stddef.h>
#include <string.h>

#include "MakerIds.h"
#include "ManagedResourceInterfaces/OrvBmic/internal.h"

static uint64_t little_endian(void const* field, size_t size) {
    uint8_t const* const bytes = field;
    uint64_t value = 0;
    for (size_t i = size; i-- > 0;) {
        value = value << 8 | bytes[i];
    }
    return value;
}

uint16_t bmic16_to_cpu(void const* field) {
    return (uint16_t)little_endian(field, 2);
}

uint32_t bmic32_to_cpu(void const* field) {
    return (uint32_t)little_endian(field, 4);
}

uint64_t bmic64_to_cpu(void const* field) {
    return little_endian(field, 8);
}

static size_t smaller(size_t a, size_t b) {
    return a < b ? a : b;
}

/* Reads a 16-bit word at an offset that the controller gave. */
static bool read_word(void const* reply, size_t length, uint64_t offset, uint16_t* word) {
    if (length < sizeof(*word) || offset > length - sizeof(*word)) {
        return false;
    }
    *word = bmic16_to_cpu((uint8_t const*)reply + offset);
    return true;
}

/* ---- Controller ---- */

int bmic_is_sas_controller(bmic_identify_controller_t const* controller) {
    return (controller->flags & 0x60) != 0;
}

int bmic_drive_number_offset(bmic_identify_controller_t const* controller) {
    return bmic_is_sas_controller(controller) ? 0 : 128;
}

int bmic_supports_phy_disk_hotplug(bmic_identify_controller_t const* controller) {
    return bmic32_to_cpu(&controller->board_id) != MAKER_BOARD_ID(subsystemAskedForHotplug) ||
           (controller->hotplug_support & 0x03) == 0x03;
}

int bmic_logical_drive_cache_enabled(bmic_posted_write_status_t const* status, int logical_drive) {
    if (logical_drive < 0) {
        return -1;
    }
    size_t offset = 0;
    if (logical_drive >= 32) {
        offset = bmic16_to_cpu(&status->extended_disabled);
        if (offset == 0) {
            return -1;
        }
    }
    offset += (size_t)logical_drive >> 3;
    if (offset >= sizeof(*status)) {
        return -1;
    }
    return (status->bytes[offset] >> (logical_drive & 7) & 1) == 0;
}

/* ---- Logical drives ---- */

uint64_t bmic_compute_stripe_size_in_blocks(bmic_sense_configuration_t const* configuration) {
    return bmic16_to_cpu(&configuration->stripe_blocks);
}

int bmic_logical_drive_has_mirror_info(bmic_sense_configuration_t const* configuration) {
    uint16_t const fault_tolerance = bmic16_to_cpu(&configuration->fault_tolerance);
    uint8_t const variant = configuration->raid_variant;
    return fault_tolerance == 2 || fault_tolerance == 4 || variant == 7 || variant == 5 || variant == 4;
}

int bmic_get_mirror_drive_pair_or_drive_group(void const* reply, unsigned length, int index,
                                              uint16_t* entry) {
    bmic_mirror_drive_pairs_t const* const pairs = reply;
    if (index < 0 || length < offsetof(bmic_mirror_drive_pairs_t, first_area_length) + sizeof(bmic_le32_t)) {
        return -1;
    }
    size_t end = length;
    uint64_t area = 0;
    if ((uint32_t)index >= bmic32_to_cpu(&pairs->first_area_length) / 2) {
        end = smaller(end, bmic32_to_cpu(&pairs->total_length));
        area = bmic16_to_cpu(&pairs->second_area);
        if (area == 0) {
            return -1;
        }
    }
    return read_word(reply, end, area + 2 * (uint64_t)index, entry) ? 0 : -1;
}

/* ---- Status of a logical drive ---- */

typedef struct {
    uint8_t const* bytes;
    size_t length;
} area_t;

/* Up to `length` bytes of an extended area, or the fixed area where the reply holds no extended one. */
static area_t status_area(bmic_identify_logical_drive_status_t const* status, bmic_le16_t const* extended,
                          size_t length, area_t fixed) {
    size_t const offset = bmic16_to_cpu(extended);
    size_t const total = bmic32_to_cpu(&status->dwTotalStructLength);
    if (offset == 0 || offset >= total) {
        return fixed;
    }
    return (area_t){(uint8_t const*)status + offset, smaller(length, total - offset)};
}

#define FIXED(array) ((area_t){array, sizeof(array)})

int bmic_replaced_phy_drive(bmic_identify_logical_drive_status_t const* status, int spare) {
    if (status == NULL || spare < 0) {
        return -1;
    }
    area_t const replaced =
        status_area(status, &status->extended_replaced, bmic16_to_cpu(&status->extended_drives),
                    FIXED(status->replaced_drives));
    area_t const active =
        status_area(status, &status->extended_active_spares, SIZE_MAX, FIXED(status->active_spares));
    size_t const index = (size_t)spare;
    if (index >= replaced.length || index >> 3 >= active.length ||
        !(active.bytes[index >> 3] >> (index & 7) & 1)) {
        return -1;
    }
    return replaced.bytes[index];
}

static void copy_bitmap(bmic_drive_bitmap_t* bitmap, area_t area) {
    memcpy(bitmap->bytes, area.bytes, smaller(area.length, sizeof(bitmap->bytes)));
}

static void get_bitmap(bmic_drive_bitmap_t* bitmap, area_t area) {
    memset(bitmap, 0, sizeof(*bitmap));
    copy_bitmap(bitmap, area);
}

void bmic_get_active_spare_disk_bitmap(bmic_identify_logical_drive_status_t const* status,
                                       bmic_drive_bitmap_t* bitmap) {
    get_bitmap(bitmap,
               status_area(status, &status->extended_active_spares,
                           bmic16_to_cpu(&status->extended_drives) / 8, FIXED(status->active_spares)));
}

void bmic_get_failed_disk_bitmap(bmic_identify_logical_drive_status_t const* status,
                                 bmic_drive_bitmap_t* bitmap) {
    copy_bitmap(bitmap,
                status_area(status, &status->extended_failed, bmic16_to_cpu(&status->extended_drives) / 8,
                            FIXED(status->failed_drives)));
}

void bmic_get_rebuilding_disk_bitmap(bmic_identify_logical_drive_status_t const* status,
                                     bmic_drive_bitmap_t* bitmap) {
    enum { REBUILDING = 5, DONE = 100 };
    memset(bitmap, 0, sizeof(*bitmap));
    if (status->state != REBUILDING) {
        return;
    }
    uint16_t const wide = bmic16_to_cpu(&status->wide_rebuilding_drive);
    if (status->rebuilding_drive != 0xFF) {
        bmic_bitmap_set_bit(bitmap, status->rebuilding_drive);
    } else if (wide != 0xFFFF) {
        if (wide < BMIC_DRIVES) {
            bmic_bitmap_set_bit(bitmap, wide);
        }
    } else {
        area_t const progress =
            status_area(status, &status->extended_rebuild,
                        smaller(bmic16_to_cpu(&status->extended_drives), BMIC_DRIVES), (area_t){NULL, 0});
        for (size_t drive = 0; drive < progress.length; drive++) {
            if (progress.bytes[drive] != DONE) {
                bmic_bitmap_set_bit(bitmap, (int)drive);
            }
        }
    }
}

/* ---- Sets of drives in the other replies ---- */

void bmic_get_data_disk_bitmap(bmic_sense_configuration_t const* configuration, bmic_drive_bitmap_t* bitmap) {
    get_bitmap(bitmap, FIXED(configuration->data_drives));
}

void bmic_get_spare_disk_bitmap(bmic_sense_configuration_t const* configuration,
                                bmic_drive_bitmap_t* bitmap) {
    get_bitmap(bitmap, FIXED(configuration->spare_drives));
}

void bmic_get_phy_disk_bitmap(bmic_identify_controller_t const* controller, bmic_drive_bitmap_t* bitmap) {
    get_bitmap(bitmap, FIXED(controller->drives));
}

/* ---- Physical drives ---- */

uint64_t bmic_xfer_speed_bits_per_sec(void const* physical_device) {
    bmic_identify_physical_device_t const* const drive = physical_device;
    if (drive->interface_type > 4) {
        return 0;
    }
    if (drive->interface_type > 0) {
        switch (drive->link_rate) {
            case 8:
                return 1500000000;
            case 9:
                return 3000000000;
            case 10:
                return 6000000000;
            default:
                return 0;
        }
    }
    if (drive->ultra_modes & 0x08) {
        return 0xA0000000;
    }
    if (drive->ultra_modes & 0x03) {
        return 0x50000000;
    }
    uint8_t const flags = drive->flags;
    uint64_t const width = flags & 0x04 ? 2 : 1;
    uint64_t const clock = flags & 0x80 ? 8 : flags & 0x40 ? 4 : flags & 0x08 ? 2 : 1;
    return width * clock * 41943040;
}

/* ---- Erase progress ---- */

static uint16_t erase_status(bmic_erase_progress_t const* progress, bmic_le32_t const* array, int drive) {
    uint64_t const offset = bmic32_to_cpu(array) + 2 * (uint64_t)drive;
    /* The last word of the buffer belongs to no drive. */
    uint16_t status = 0;
    return drive >= 0 && read_word(progress, sizeof(*progress) - 1, offset, &status) ? status : 0;
}

uint16_t bmic_physical_drive_erase_status(void const* erase_progress, int drive) {
    bmic_erase_progress_t const* const progress = erase_progress;
    return erase_status(progress, &progress->physical_drives, drive);
}

uint16_t bmic_logical_drive_erase_status(void const* erase_progress, int logical_drive) {
    bmic_erase_progress_t const* const progress = erase_progress;
    return erase_status(progress, &progress->logical_drives, logical_drive);
}
