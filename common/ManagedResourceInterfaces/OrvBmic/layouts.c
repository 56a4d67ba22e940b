/* Where the controller puts the fields of its replies. The simulated one shares the header, so no test would
 * notice a field that has moved. */

#include <assert.h>
#include <stddef.h>

#include "ManagedResourceInterfaces/OrvBmic/bmic_data.h"

#define FIELD(name, offset, size) \
    static_assert(offsetof(REPLY, name) == (offset) && sizeof(((REPLY*)0)->name) == (size), #name)

#define REPLY bmic_identify_controller_t
static_assert(sizeof(REPLY) == 512, "size");
FIELD(logical_drives, 0, 1);
FIELD(firmware, 5, 4);
FIELD(board_id, 26, 4);
FIELD(scsi_buses, 44, 1);
FIELD(drives, 54, 16);
FIELD(double_parity, 117, 1);
FIELD(erase_support, 118, 1);
FIELD(hotplug_support, 120, 1);
FIELD(flags, 145, 1);
FIELD(more_logical_drives, 154, 2);
FIELD(enclosures, 160, 1);
FIELD(capabilities, 184, 4);
FIELD(more_capabilities, 268, 4);
#undef REPLY

#define REPLY bmic_posted_write_status_t
static_assert(sizeof(REPLY) == 512, "size");
FIELD(disabled, 0, 4);
FIELD(not_configured, 8, 1);
FIELD(extended_disabled, 9, 2);
FIELD(flags, 32, 4);
FIELD(disable_reason, 36, 2);
FIELD(batteries, 40, 2);
FIELD(charged_batteries, 42, 2);
FIELD(read_errors, 44, 2);
FIELD(write_errors, 46, 2);
FIELD(failed_batteries, 208, 2);
FIELD(board_present, 210, 1);
FIELD(mebibytes, 222, 2);
FIELD(read_percent, 224, 1);
FIELD(write_percent, 225, 1);
#undef REPLY

#define REPLY bmic_sense_subsystem_info_t
static_assert(sizeof(REPLY) == 1024, "size");
FIELD(serial_number, 44, 32);
FIELD(cache_serial_number, 76, 32);
FIELD(internal_ports, 492, 1);
FIELD(external_ports, 493, 1);
#undef REPLY

#define REPLY bmic_controller_parameters_t
static_assert(sizeof(REPLY) == 512, "size");
FIELD(rebuild_priority, 14, 1);
#undef REPLY

#define REPLY bmic_identify_logical_drive_t
static_assert(sizeof(REPLY) == 512, "size");
FIELD(block_size, 0, 2);
FIELD(blocks, 2, 4);
FIELD(label, 30, 64);
FIELD(blocks_low, 94, 4);
FIELD(blocks_high, 98, 4);
FIELD(unique_id, 102, 16);
#undef REPLY

#define REPLY bmic_identify_logical_drive_status_t
static_assert(sizeof(REPLY) == 1536, "size");
FIELD(state, 0, 1);
FIELD(blocks_remaining, 421, 4);
FIELD(spare_flags, 498, 1);
FIELD(erase_flags, 538, 1);
FIELD(failed_drives, 539, 16);
FIELD(active_spares, 827, 16);
FIELD(replaced_drives, 843, 128);
FIELD(rebuilding_drive, 987, 1);
FIELD(blocks_remaining_low, 988, 4);
FIELD(blocks_remaining_high, 992, 4);
FIELD(wide_rebuilding_drive, 1002, 2);
FIELD(extended_failed, 1004, 2);
FIELD(extended_replaced, 1006, 2);
FIELD(extended_active_spares, 1008, 2);
FIELD(extended_rebuild, 1016, 2);
FIELD(extended_drives, 1018, 2);
FIELD(dwTotalStructLength, 1020, 4);
#undef REPLY

#define REPLY bmic_sense_configuration_t
static_assert(sizeof(REPLY) == 512, "size");
FIELD(raid_variant, 6, 1);
FIELD(fault_tolerance, 12, 2);
FIELD(stripe_blocks, 50, 2);
FIELD(first_block, 66, 4);
FIELD(blocks_per_drive, 78, 4);
FIELD(data_drives, 98, 16);
FIELD(spare_drives, 114, 16);
FIELD(wide_first_block, 234, 8);
FIELD(wide_blocks_per_drive, 242, 8);
#undef REPLY

#define REPLY bmic_identify_physical_device_t
static_assert(sizeof(REPLY) == 2048, "size");
FIELD(block_size, 2, 2);
FIELD(blocks, 4, 4);
FIELD(reserved_blocks, 8, 4);
FIELD(model, 12, 40);
FIELD(serial_number, 52, 40);
FIELD(firmware, 92, 8);
FIELD(failure_reason, 102, 1);
FIELD(flags, 103, 1);
FIELD(more_flags, 104, 1);
FIELD(ultra_modes, 106, 1);
FIELD(port, 112, 2);
FIELD(box, 114, 1);
FIELD(bay, 115, 1);
FIELD(rotational_speed, 116, 4);
FIELD(interface_type, 120, 1);
FIELD(wide_blocks, 122, 8);
FIELD(enclosure, 1220, 1);
FIELD(extended_flags, 1222, 2);
FIELD(link_rate, 1224, 1);
FIELD(present_paths, 1736, 1);
FIELD(failed_paths, 1737, 1);
FIELD(active_path, 1738, 1);
FIELD(path_ports, 1739, 16);
FIELD(path_boxes, 1755, 8);
FIELD(power_on_hours, 1858, 2);
FIELD(endurance_used, 1860, 2);
FIELD(drive_authentication, 1862, 1);
FIELD(carrier_authentication, 1863, 1);
FIELD(carrier_firmware, 1864, 1);
FIELD(carrier_boot_loader, 1865, 1);
#undef REPLY

#define REPLY bmic_drive_statistics_t
static_assert(sizeof(REPLY) == 256, "size");
FIELD(service_minutes, 68, 4);
FIELD(sectors_read, 72, 8);
FIELD(hard_read_errors, 80, 4);
FIELD(retry_recovered_read_errors, 84, 4);
FIELD(ecc_recovered_read_errors, 88, 8);
FIELD(sectors_written, 96, 8);
FIELD(hard_write_errors, 104, 4);
FIELD(retry_recovered_write_errors, 108, 4);
FIELD(seek_count, 112, 8);
FIELD(seek_errors, 120, 8);
FIELD(drq_timeouts, 150, 2);
FIELD(other_timeouts, 152, 2);
FIELD(spin_up_errors, 156, 2);
FIELD(failed_read_recovers, 158, 2);
FIELD(failed_write_recovers, 160, 2);
FIELD(format_errors, 162, 2);
FIELD(not_ready_errors, 166, 4);
FIELD(scsi_bus_faults, 178, 4);
FIELD(hot_plug_count, 182, 4);
FIELD(media_failures, 198, 2);
FIELD(hardware_errors, 200, 2);
FIELD(aborted_commands, 202, 2);
FIELD(bad_target_errors, 206, 2);
#undef REPLY

#define REPLY bmic_bus_parameters_t
static_assert(sizeof(REPLY) == 512, "size");
FIELD(vendor, 8, 8);
FIELD(model, 16, 16);
FIELD(firmware, 32, 4);
FIELD(box, 105, 1);
FIELD(failures, 107, 1);
FIELD(temperature, 108, 1);
FIELD(installed, 109, 1);
FIELD(degraded, 131, 1);
FIELD(port, 214, 2);
FIELD(bays, 266, 1);
FIELD(serial_number, 268, 40);
FIELD(present_paths, 423, 1);
FIELD(failed_paths, 424, 1);
FIELD(active_path, 425, 1);
FIELD(path_ports, 426, 16);
FIELD(path_boxes, 442, 8);
#undef REPLY

#define REPLY bmic_erase_progress_t
static_assert(sizeof(REPLY) == 8704, "size");
FIELD(physical_drives, 0, 4);
FIELD(logical_drives, 4, 4);
#undef REPLY

#define REPLY bmic_mirror_drive_pairs_t
static_assert(sizeof(REPLY) == 4620, "size");
FIELD(second_area, 512, 2);
FIELD(total_length, 516, 4);
FIELD(first_area_length, 520, 4);
#undef REPLY
