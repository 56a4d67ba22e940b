#pragma once

#include <stdint.h>

#include "ManagedResourceInterfaces/OrvBmic/bmic_data.h"

/* Finds the server's array controllers and sends them BMIC commands.
 *
 * `fd` is an open read-write descriptor of a controller's device node; `lun` points to 8 bytes, all zero for
 * the controller itself. A command returns 0 when the driver took it and the ioctl's negative result
 * otherwise; whether the controller completed it is the command status in the error information. */

#ifdef __cplusplus
extern "C" {
#endif

typedef struct {
    uint32_t command_status; /* 0 completed, 2 data underrun, 3 data overrun */
    uint8_t scsi_status;
    uint8_t sense_length;
    uint32_t residual_count;
    uint8_t offense_size;
    uint8_t offense_number;
    uint32_t offense_value;
    uint8_t sense_data[32];
} kavrel_error_info_t;

uint16_t bmic16_to_cpu(void const* field);
uint32_t bmic32_to_cpu(void const* field);
uint64_t bmic64_to_cpu(void const* field);

/* ---- Controllers ---- */

typedef struct bmic_controller_list {
    char device_node[1024];
    uint8_t lun[8];
    struct bmic_controller_list* next;
} bmic_controller_list_t;

typedef struct {
    uint32_t board_id;
    uint32_t domain;
    uint8_t bus;
    uint8_t device;
    uint8_t function;
} bmic_pci_info_t;

/* Discovery accepts only the boards of the whitelist, once it has one. It and discovery belong to one thread.
 */
int bmic_whitelist_add_board(uint32_t board_id, char const* product_id, unsigned product_id_length);
void bmic_free_whitelist(void);

int bmic_discover_controllers(bmic_controller_list_t** list);
void bmic_free_controller_list(bmic_controller_list_t** list);

int bmic_get_pci_info(int fd, bmic_pci_info_t* info);

/* ---- Commands ---- */

int bmic_identify_controller(int fd, uint8_t const* lun, bmic_identify_controller_t* reply,
                             kavrel_error_info_t* error);
int bmic_sense_controller_parameters(int fd, uint8_t const* lun, bmic_controller_parameters_t* reply,
                                     kavrel_error_info_t* error);
int bmic_sense_subsystem_info(int fd, uint8_t const* lun, bmic_sense_subsystem_info_t* reply,
                              kavrel_error_info_t* error);
int bmic_posted_write_status(int fd, uint8_t const* lun, bmic_posted_write_status_t* reply,
                             kavrel_error_info_t* error);

int bmic_identify_logical_drive(int fd, uint8_t const* lun, int logical_drive,
                                bmic_identify_logical_drive_t* reply, kavrel_error_info_t* error);
/* Reads the fixed part alone; the extended areas need the next function. */
int bmic_identify_logical_drive_status(int fd, uint8_t const* lun, int logical_drive,
                                       bmic_identify_logical_drive_status_t* reply,
                                       kavrel_error_info_t* error);
/* Replaces the caller's buffer (heap memory or null) by one that holds the whole reply. On failure it is
 * null. */
int bmic_identify_logical_drive_status_alloc(int fd, uint8_t const* lun, int logical_drive,
                                             bmic_identify_logical_drive_status_t** reply, uint32_t* size,
                                             kavrel_error_info_t* error);
int bmic_sense_configuration(int fd, uint8_t const* lun, int logical_drive_number,
                             bmic_sense_configuration_t* reply, kavrel_error_info_t* error);
int bmic_sense_original_configuration(int fd, uint8_t const* lun, int logical_drive,
                                      bmic_sense_configuration_t* reply, kavrel_error_info_t* error);

int bmic_identify_physical_device(int fd, uint8_t const* lun, uint16_t drive, void* reply2048,
                                  kavrel_error_info_t* error);
int bmic_small_identify_physical_device(int fd, uint8_t const* lun, uint16_t drive, void* reply512,
                                        kavrel_error_info_t* error);
int bmic_sense_monitor_and_performance_statistics(int fd, uint8_t const* lun, uint16_t drive, int flag,
                                                  void* reply256, kavrel_error_info_t* error);

/* Names a box to bmic_sense_bus_parameters. */
typedef struct {
    uint8_t bytes[4];
} bmic_bus_selector_t;
void bmic_sense_bus_parameters_init_scsi_box_and_bus(bmic_bus_selector_t* selector, int first, int second);
void bmic_sense_bus_parameters_init_sas_box_index(bmic_bus_selector_t* selector, int box_index);
int bmic_sense_bus_parameters(int fd, uint8_t const* lun, bmic_bus_selector_t selector, void* reply512,
                              kavrel_error_info_t* error);

/* Page 0 asks for the standard data. */
int bmic_inquiry(int fd, uint8_t const* lun, uint8_t page, void* reply, uint8_t length,
                 kavrel_error_info_t* error);
int bmic_notify_on_event(int fd, uint8_t const* lun, void* reply512, kavrel_error_info_t* error);

typedef struct {
    void* data; /* zeroed heap memory, or null */
    uint32_t size;
} bmic_buffer_t;
uint32_t bmic_sense_erase_progress_size(void);
bmic_buffer_t bmic_sense_erase_progress_allocate(void);
int bmic_sense_erase_progress(int fd, uint8_t const* lun, void* reply8704, kavrel_error_info_t* error);

int bmic_get_mirror_drive_pairs_and_parity_drive_groups(int fd, uint8_t const* lun, int logical_drive,
                                                        void* reply, unsigned size,
                                                        kavrel_error_info_t* error);
/* The caller frees the buffer, which it may get after a failure too. */
int bmic_allocate_and_get_mirror_drive_pairs_and_parity_drive_groups(int fd, uint8_t const* lun,
                                                                     int logical_drive, void** reply,
                                                                     uint16_t* size,
                                                                     kavrel_error_info_t* error);

int bmic_fail_physical_drive(int fd, uint8_t const* lun, uint16_t drive, kavrel_error_info_t* error);
int bmic_pause_background_activity(int fd, uint8_t const* lun, int flag, kavrel_error_info_t* error);
int bmic_resume_background_activity(int fd, uint8_t const* lun, kavrel_error_info_t* error);

int bmic_blink_physical_drives(int fd, uint8_t const* lun, void const* request, uint16_t size,
                               kavrel_error_info_t* error);
/* These three return 0 only when the controller completed the command. The set has a byte a drive. */
int bmic_blink_physical_drive(int fd, uint8_t const* lun, int drive, uint32_t duration);
int bmic_blink_physical_drive_set(int fd, uint8_t const* lun, uint8_t const* set, int count,
                                  uint32_t duration);
int bmic_stop_blinking_drives(int fd, uint8_t const* lun);

/* Makes the caller's buffer (heap memory or null) a copy of the source; a null source frees it. */
void bmic_copy_var_struct_pointer(void** buffer, uint32_t* size, void const* source, uint32_t source_size);

/* Finds the device node of a logical drive of the controller at `device_node`; `name` has room for 4096
 * bytes. */
int bmic_logical_drive_os_name(int fd, char const* device_node, uint8_t const* lun, int logical_drive,
                               char* name);

/* ---- What the replies say ---- */

int bmic_is_sas_controller(bmic_identify_controller_t const* controller);
int bmic_drive_number_offset(bmic_identify_controller_t const* controller);
int bmic_supports_phy_disk_hotplug(bmic_identify_controller_t const* controller);

uint64_t bmic_compute_stripe_size_in_blocks(bmic_sense_configuration_t const* configuration);
int bmic_logical_drive_has_mirror_info(bmic_sense_configuration_t const* configuration);
/* 1 or 0, or -1 when the reply doesn't say. */
int bmic_logical_drive_cache_enabled(bmic_posted_write_status_t const* status, int logical_drive);

uint64_t bmic_xfer_speed_bits_per_sec(void const* physical_device2048);

/* The status word, 0 when there is none. */
uint16_t bmic_physical_drive_erase_status(void const* erase_progress, int drive);
uint16_t bmic_logical_drive_erase_status(void const* erase_progress, int logical_drive);

int bmic_get_mirror_drive_pair_or_drive_group(void const* pairs, unsigned length, int index, uint16_t* entry);
/* The drive that the spare stands for, or -1. */
int bmic_replaced_phy_drive(bmic_identify_logical_drive_status_t const* status, int spare);

/* ---- Sets of drives ---- */

enum { BMIC_DRIVES = 1024 };

/* Drive n is bit n & 7 of byte n >> 3. */
typedef struct {
    uint8_t bytes[BMIC_DRIVES / 8];
} bmic_drive_bitmap_t;

void bmic_bitmap_set_bit(bmic_drive_bitmap_t* bitmap, int bit);
int bmic_disk_in_bitmap(bmic_drive_bitmap_t const* bitmap, int drive);
/* The next drive above `after`, or -1; starts with -1. */
int bmic_next_disk(bmic_drive_bitmap_t const* bitmap, int after);
void bmic_or_disk_bitmaps(bmic_drive_bitmap_t* target, bmic_drive_bitmap_t const* source);
/* The caller frees the text. */
char* bmic_drive_bitmap_to_str(bmic_drive_bitmap_t const* bitmap);

void bmic_get_data_disk_bitmap(bmic_sense_configuration_t const* configuration, bmic_drive_bitmap_t* bitmap);
void bmic_get_spare_disk_bitmap(bmic_sense_configuration_t const* configuration, bmic_drive_bitmap_t* bitmap);
void bmic_get_phy_disk_bitmap(bmic_identify_controller_t const* controller, bmic_drive_bitmap_t* bitmap);
void bmic_get_active_spare_disk_bitmap(bmic_identify_logical_drive_status_t const* status,
                                       bmic_drive_bitmap_t* bitmap);
/* Leaves the rest of the bitmap as it is. */
void bmic_get_failed_disk_bitmap(bmic_identify_logical_drive_status_t const* status,
                                 bmic_drive_bitmap_t* bitmap);
void bmic_get_rebuilding_disk_bitmap(bmic_identify_logical_drive_status_t const* status,
                                     bmic_drive_bitmap_t* bitmap);

#ifdef __cplusplus
}
#endif
