#pragma once

#include <stdint.h>

/* The replies of the BMIC commands. A reply is a block of bytes with little-endian fields at fixed, often
 * unaligned offsets; the bytes between them belong to the controller. Read the fields with bmic16_to_cpu and
 * its sisters. */

typedef struct {
    uint8_t bytes[2];
} bmic_le16_t;
typedef struct {
    uint8_t bytes[4];
} bmic_le32_t;
typedef struct {
    uint8_t bytes[8];
} bmic_le64_t;

#define BMIC_JOIN_(a, b) a##b
#define BMIC_JOIN(a, b) BMIC_JOIN_(a, b)
/* A field of a reply's union, `offset` bytes from the start. */
#define BMIC_AT(offset, ...)                          \
    struct {                                          \
        uint8_t BMIC_JOIN(before_, __LINE__)[offset]; \
        __VA_ARGS__;                                  \
    }

/* Stands in a 32-bit size or block field whose value is in the 64-bit field beside it. */
#define BMIC_SEE_64_BIT_FIELD 0xFFFFFFFFu

enum bmic_command_code {
    BMIC_IDENTIFY_LOGICAL_DRIVE = 0x10,
    BMIC_IDENTIFY_CONTROLLER = 0x11,
    BMIC_IDENTIFY_LOGICAL_DRIVE_STATUS = 0x12,
    BMIC_IDENTIFY_PHYSICAL_DEVICE = 0x15,
    BMIC_BLINK_PHYSICAL_DRIVES = 0x16,
    BMIC_SENSE_CONFIGURATION = 0x50,
    BMIC_SENSE_ORIGINAL_CONFIGURATION = 0x55,
    BMIC_MIRROR_DRIVE_PAIRS = 0x5D,
    BMIC_SENSE_CONTROLLER_PARAMETERS = 0x64,
    BMIC_SENSE_BUS_PARAMETERS = 0x65,
    BMIC_SENSE_SUBSYSTEM_INFO = 0x66,
    BMIC_PAUSE_BACKGROUND_ACTIVITY = 0x98,
    BMIC_RESUME_BACKGROUND_ACTIVITY = 0x99,
    BMIC_SENSE_STATISTICS = 0xA0,
    BMIC_POSTED_WRITE_STATUS = 0xC1,
    BMIC_SENSE_ERASE_PROGRESS = 0xE4,
    BMIC_FAIL_PHYSICAL_DRIVE = 0xF1,
};

typedef union {
    uint8_t bytes[512];
    uint8_t logical_drives; /* 255: see more_logical_drives */
    BMIC_AT(5, char firmware[4]);
    BMIC_AT(26, bmic_le32_t board_id); /* PCI subsystem id, subsystem vendor id in the low half */
    BMIC_AT(44, uint8_t scsi_buses);
    BMIC_AT(54, uint8_t drives[16]);
    BMIC_AT(117, uint8_t double_parity); /* 0x40, 0x80 */
    BMIC_AT(118, uint8_t erase_support); /* 0x02: sense erase progress */
    BMIC_AT(120, uint8_t hotplug_support);
    BMIC_AT(145, uint8_t flags); /* 0x20 or 0x40: a SAS controller */
    BMIC_AT(154, bmic_le16_t more_logical_drives);
    BMIC_AT(160, uint8_t enclosures);
    BMIC_AT(184, bmic_le32_t capabilities); /* bit 17 multipath, 31 capacitor instead of a battery */
    BMIC_AT(268,
            bmic_le32_t more_capabilities); /* bit 12 SSD endurance gauge, 14 drive-carrier authentication */
} bmic_identify_controller_t;

typedef union {
    uint8_t bytes[512];
    bmic_le32_t disabled; /* bit n: the cache is off for logical drive n */
    BMIC_AT(8, uint8_t not_configured);
    BMIC_AT(9, bmic_le16_t extended_disabled); /* offset of the same bits for all logical drives */
    BMIC_AT(32, bmic_le32_t flags);
    BMIC_AT(36, bmic_le16_t disable_reason);
    BMIC_AT(40, bmic_le16_t batteries);
    BMIC_AT(42, bmic_le16_t charged_batteries); /* a bit each */
    BMIC_AT(44, bmic_le16_t read_errors);
    BMIC_AT(46, bmic_le16_t write_errors);
    BMIC_AT(208, bmic_le16_t failed_batteries); /* a bit each */
    BMIC_AT(210, uint8_t board_present);
    BMIC_AT(222, bmic_le16_t mebibytes);
    BMIC_AT(224, uint8_t read_percent); /* 255: not reported */
    BMIC_AT(225, uint8_t write_percent);
} bmic_posted_write_status_t;

typedef union {
    uint8_t bytes[1024];
    BMIC_AT(44, char serial_number[32]); /* not always terminated */
    BMIC_AT(76, char cache_serial_number[32]);
    BMIC_AT(492, uint8_t internal_ports);
    BMIC_AT(493, uint8_t external_ports);
} bmic_sense_subsystem_info_t;

typedef union {
    uint8_t bytes[512];
    BMIC_AT(14, uint8_t rebuild_priority);
} bmic_controller_parameters_t;

typedef union {
    uint8_t bytes[512];
    bmic_le16_t block_size;
    BMIC_AT(2, bmic_le32_t blocks);
    BMIC_AT(30, char label[64]);
    BMIC_AT(94, bmic_le32_t blocks_low);
    BMIC_AT(98, bmic_le32_t blocks_high);
    BMIC_AT(102, uint8_t unique_id[16]);
} bmic_identify_logical_drive_t;

/* The fixed part. The extended areas lie behind it, within the total length. */
typedef union {
    uint8_t bytes[1536];
    uint8_t state;
    BMIC_AT(421, bmic_le32_t blocks_remaining);
    BMIC_AT(498, uint8_t spare_flags); /* 0x20: at least one spare is available */
    BMIC_AT(538, uint8_t erase_flags); /* 0x80: see the erase progress */
    BMIC_AT(539, uint8_t failed_drives[16]);
    BMIC_AT(827, uint8_t active_spares[16]);
    BMIC_AT(843, uint8_t replaced_drives[128]);
    BMIC_AT(987, uint8_t rebuilding_drive); /* 0xFF: see wide_rebuilding_drive */
    BMIC_AT(988, bmic_le32_t blocks_remaining_low);
    BMIC_AT(992, bmic_le32_t blocks_remaining_high);
    BMIC_AT(1002, bmic_le16_t wide_rebuilding_drive); /* 0xFFFF: see extended_rebuild */
    BMIC_AT(1004, bmic_le16_t extended_failed);       /* offsets of the extended areas; 0: absent */
    BMIC_AT(1006, bmic_le16_t extended_replaced);
    BMIC_AT(1008, bmic_le16_t extended_active_spares);
    BMIC_AT(1016, bmic_le16_t extended_rebuild);
    BMIC_AT(1018, bmic_le16_t extended_drives); /* how many drives they cover */
    BMIC_AT(1020, bmic_le32_t dwTotalStructLength);
} bmic_identify_logical_drive_status_t;

typedef union {
    uint8_t bytes[512];
    BMIC_AT(6, uint8_t raid_variant);
    BMIC_AT(12, bmic_le16_t fault_tolerance);
    BMIC_AT(50, bmic_le16_t stripe_blocks);
    BMIC_AT(66, bmic_le32_t first_block);
    BMIC_AT(78, bmic_le32_t blocks_per_drive);
    BMIC_AT(98, uint8_t data_drives[16]);
    BMIC_AT(114, uint8_t spare_drives[16]);
    BMIC_AT(234, bmic_le64_t wide_first_block);
    BMIC_AT(242, bmic_le64_t wide_blocks_per_drive);
} bmic_sense_configuration_t;

typedef union {
    uint8_t bytes[2048];
    BMIC_AT(2, bmic_le16_t block_size);
    BMIC_AT(4, bmic_le32_t blocks);
    BMIC_AT(8, bmic_le32_t reserved_blocks);
    BMIC_AT(12, char model[40]); /* the first 8: the vendor */
    BMIC_AT(52, char serial_number[40]);
    BMIC_AT(92, char firmware[8]);
    BMIC_AT(102, uint8_t failure_reason);
    BMIC_AT(103, uint8_t flags);      /* 0x01: the drive works; others: parallel transfers */
    BMIC_AT(104, uint8_t more_flags); /* 0x07: predictive failure; 0x20 data drive; 0x40 spare */
    BMIC_AT(106, uint8_t ultra_modes);
    BMIC_AT(112, char port[2]);
    BMIC_AT(114, uint8_t box);
    BMIC_AT(115, uint8_t bay);
    BMIC_AT(116, bmic_le32_t rotational_speed);
    BMIC_AT(120, uint8_t interface_type); /* 0 parallel SCSI, 1 SATA, 2 SAS */
    BMIC_AT(122, bmic_le64_t wide_blocks);
    BMIC_AT(1220, uint8_t enclosure);
    BMIC_AT(1222, bmic_le16_t extended_flags); /* 0x18: see the erase progress; 0x400 SSD endurance gauge */
    BMIC_AT(1224, uint8_t link_rate);
    BMIC_AT(1736, uint8_t present_paths);
    BMIC_AT(1737, uint8_t failed_paths);
    BMIC_AT(1738, uint8_t active_path);
    BMIC_AT(1739, char path_ports[8][2]);
    BMIC_AT(1755, uint8_t path_boxes[8]);
    BMIC_AT(1858, bmic_le16_t power_on_hours);
    BMIC_AT(1860, bmic_le16_t endurance_used); /* hundredths of a percent */
    BMIC_AT(1862, uint8_t drive_authentication);
    BMIC_AT(1863, uint8_t carrier_authentication);
    BMIC_AT(1864, uint8_t carrier_firmware);
    BMIC_AT(1865, uint8_t carrier_boot_loader);
} bmic_identify_physical_device_t;

/* A counter with all bits set is not reported. */
typedef union {
    uint8_t bytes[256];
    BMIC_AT(68, bmic_le32_t service_minutes);
    BMIC_AT(72, bmic_le64_t sectors_read);
    BMIC_AT(80, bmic_le32_t hard_read_errors);
    BMIC_AT(84, bmic_le32_t retry_recovered_read_errors);
    BMIC_AT(88, bmic_le64_t ecc_recovered_read_errors);
    BMIC_AT(96, bmic_le64_t sectors_written);
    BMIC_AT(104, bmic_le32_t hard_write_errors);
    BMIC_AT(108, bmic_le32_t retry_recovered_write_errors);
    BMIC_AT(112, bmic_le64_t seek_count);
    BMIC_AT(120, bmic_le64_t seek_errors);
    BMIC_AT(150, bmic_le16_t drq_timeouts);
    BMIC_AT(152, bmic_le16_t other_timeouts);
    BMIC_AT(156, bmic_le16_t spin_up_errors);
    BMIC_AT(158, bmic_le16_t failed_read_recovers);
    BMIC_AT(160, bmic_le16_t failed_write_recovers);
    BMIC_AT(162, bmic_le16_t format_errors);
    BMIC_AT(166, bmic_le32_t not_ready_errors);
    BMIC_AT(178, bmic_le32_t scsi_bus_faults);
    BMIC_AT(182, bmic_le32_t hot_plug_count);
    BMIC_AT(198, bmic_le16_t media_failures);
    BMIC_AT(200, bmic_le16_t hardware_errors);
    BMIC_AT(202, bmic_le16_t aborted_commands);
    BMIC_AT(206, bmic_le16_t bad_target_errors);
} bmic_drive_statistics_t;

/* One enclosure, as its SAS box shows it. */
typedef union {
    uint8_t bytes[512];
    BMIC_AT(8, char vendor[8]);
    BMIC_AT(16, char model[16]);
    BMIC_AT(32, char firmware[4]);
    BMIC_AT(105, uint8_t box);
    BMIC_AT(107, uint8_t failures);    /* 0x01 fan, 0x08 redundant power supply */
    BMIC_AT(108, uint8_t temperature); /* 0x01 warning, 0x02 critical */
    BMIC_AT(109, uint8_t installed);   /* 0x01 fan, 0x02 temperature sensor, 0x08 redundant power supply */
    BMIC_AT(131, uint8_t degraded);    /* 0x01 fan */
    BMIC_AT(214, char port[2]);
    BMIC_AT(266, uint8_t bays); /* 0: there is no enclosure */
    BMIC_AT(268, char serial_number[40]);
    BMIC_AT(423, uint8_t present_paths);
    BMIC_AT(424, uint8_t failed_paths);
    BMIC_AT(425, uint8_t active_path);
    BMIC_AT(426, char path_ports[8][2]);
    BMIC_AT(442, uint8_t path_boxes[8]);
} bmic_bus_parameters_t;

/* Two arrays of 16-bit status words, one a drive, at the offsets that stand here. */
typedef union {
    uint8_t bytes[8704];
    bmic_le32_t physical_drives;
    BMIC_AT(4, bmic_le32_t logical_drives);
} bmic_erase_progress_t;

/* Two areas of 16-bit entries, the first one at offset 0. */
typedef union {
    uint8_t bytes[4620];
    BMIC_AT(512, bmic_le16_t second_area); /* its offset; 0: absent */
    BMIC_AT(516, bmic_le32_t total_length);
    BMIC_AT(520, bmic_le32_t first_area_length);
} bmic_mirror_drive_pairs_t;

enum { BMIC_BLINKING_DRIVES = 256 };

/* Sent to the controller, unlike the others. */
typedef struct {
    uint32_t duration;
    uint32_t reserved;
    uint8_t drives[BMIC_BLINKING_DRIVES]; /* 1: blinks */
    uint8_t unused[760];
} bmic_blink_request_t;
