/*
 * Simulates an array controller at the level of its driver's ioctls and answers from the machine's
 * description, which is read anew for each request. ArrayNode::ioctl picks the request;
 * passThrough finds the command's table entry, looks up the element it is about, applies scripted
 * answers and copies the reply out. The reply functions fill zeroed structures through the `put`
 * overloads, and bytesOf turns these into plain bytes. What depends on a volume's drives is
 * derived by Volume. Blinking is the one command that writes back to the description.
 */
#include <scsi/sg.h>

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <cstring>
#include <map>
#include <nlohmann/json.hpp>
#include <span>
#include <vector>

#include "Machine/Bytes.h"
#include "Machine/Impl.h"
#include "Machine/Machine.h"
#include "MakerIds.h"
#include "ManagedResourceInterfaces/OrvBmic/bmic_data.h"
#include "ManagedResourceInterfaces/OrvBmic/kvdrv.h"

/// The driver "arrayController": array controllers and their volumes, made from the description's part
/// "arrays". Drives, volumes and enclosures stand there by number; a pulled drive is one that isn't there, or
/// null:
///
///   "devices": { "/dev/kvdrv/c0d1": { "driver": "arrayController", "controller": 0, "volume": 1 } },
///   "arrays": [ { "subsystemId": "4a11", "drives": { "0": { "bay": 1, "blocks": 286749488 }, … },
///                 "volumes": { "0": { "raid": "1", "drives": [0, 1], "spares": [7], "blocksPerDrive": 9000
///                 }, … }, "enclosures": { "0": { "bays": 8, "fanFailed": true }, … } } ]
///
/// Volumes follow the state of their drives, unless they have a "state". "progress" is the percentage that a
/// rebuild, expansion or erase has done. The controller's "blinking" lists the drives whose lights blink.
///
/// "answers" of a controller, drive, volume or enclosure change what single commands answer (names: see
/// `commands`):
///   "answers": { "senseConfiguration": { "errno": 5 }, "inquiry": { "status": 3 },
///                "postedWriteStatus": { "bytes": { "224": [255, 255] } } }
namespace sim {
namespace {

using nlohmann::json;

constexpr uint16_t REFUSED = 4;
constexpr uint8_t SCSI_INQUIRY = 0x12;

// `faultTolerance` and `variant` go into the configuration reply as they are; the other numbers
// feed Volume. `toleratedFailures` is compared with the failures of the whole volume, not of one
// parity group, so a second missing drive fails a "50" wherever it sits.
struct RaidLevel {
    char const* name;
    uint16_t faultTolerance;
    uint8_t variant;
    size_t toleratedFailures;
    size_t copies;
    size_t parityDrives;
};
constexpr RaidLevel raidLevels[] = {
    {"0", 0, 0, 0, 1, 0}, {"1", 2, 0, 1, 2, 0},  {"4", 1, 2, 1, 1, 1},  {"5", 3, 2, 1, 1, 1},
    {"6", 5, 2, 2, 1, 2}, {"50", 3, 4, 1, 1, 2}, {"60", 5, 7, 2, 1, 4},
};

/// The controller's drives, volumes or enclosures by number.
std::map<size_t, json const&> elements(json const& controller, char const* kind) {
    // The references point into `controller`, which must outlive the map. A key that isn't a
    // number makes std::stoul throw, which ends the ioctl with -EIO.
    std::map<size_t, json const&> result;
    for (auto const& [number, element] : part(controller, kind).items()) {
        if (!element.is_null()) {
            result.emplace(std::stoul(number), element);
        }
    }
    return result;
}

// ---- Fields of the replies

template <size_t size>
void putBytes(uint8_t (&bytes)[size], uint64_t value) {
    // Low byte first, whatever the host's byte order: 0x1234 becomes 34 12 in a two-byte field.
    // Bits beyond the field are dropped without notice, so a value that may not fit has to be
    // capped by the caller.
    for (uint8_t& byte : bytes) {
        byte = static_cast<uint8_t>(value);
        value >>= 8;
    }
}

void put(uint8_t& field, uint64_t value) {
    field = static_cast<uint8_t>(value);
}
void put(bmic_le16_t& field, uint64_t value) {
    putBytes(field.bytes, value);
}
void put(bmic_le32_t& field, uint64_t value) {
    putBytes(field.bytes, value);
}
void put(bmic_le64_t& field, uint64_t value) {
    putBytes(field.bytes, value);
}
template <size_t size>
void put(char (&field)[size], std::string const& text) {
    // No terminator is added: a text as long as the field fills it to the last byte. A shorter one
    // leaves the rest as it was, which is zero because the replies start out zeroed.
    std::memcpy(field, text.data(), std::min(size, text.size()));
}

template <typename Field>
void put(Field& field, json const& object, char const* key, int otherwise = 0) {
    // A key that is there with another type, such as a text for a number, throws instead of giving
    // the default.
    put(field, object.value(key, uint64_t(otherwise)));
}
template <size_t size>
void put(char (&field)[size], json const& object, char const* key, char const* otherwise = "") {
    put(field, object.value(key, std::string(otherwise)));
}

uint32_t flag(json const& object, char const* key, uint32_t bits, bool otherwise = false) {
    return object.value(key, otherwise) ? bits : 0;
}

void addDrive(uint8_t (&bitmap)[16], size_t drive) {
    // Drive 10 is bit 2 of byte 1. The map ends at drive 127; a higher number is left out rather
    // than written past it.
    if (drive / 8 < sizeof(bitmap)) {
        bitmap[drive / 8] |= static_cast<uint8_t>(1 << drive % 8);
    }
}

template <typename Reply>
void putPaths(Reply& reply, json const& element) {
    size_t i = 0;
    for (json const& path : part(element, "paths")) {
        // Paths beyond those the reply has room for are ignored. With two paths of which the
        // second has failed, `present_paths` becomes 3 and `failed_paths` 2: a failed path still
        // counts as present.
        if (i == std::size(reply.path_boxes)) {
            break;
        }
        reply.present_paths |= static_cast<uint8_t>(1 << i);
        reply.failed_paths |= static_cast<uint8_t>(flag(path, "failed", 1 << i));
        put(reply.path_ports[i], path, "port");
        put(reply.path_boxes[i], path, "box");
        i++;
    }
    put(reply.active_path, element, "activePath");
}

// ---- Volumes

struct Volume {
    enum State : uint8_t { Ok, Failed, InterimRecovery = 3, Recovering = 5 };

    RaidLevel const& level;
    std::vector<size_t> drives;
    std::vector<size_t> spares;
    std::vector<size_t> failed;
    /// Spares in use, each for the failed drive at the same place.
    std::vector<size_t> activeSpares;
    bool hasSpareLeft = false;
    uint64_t blocksPerDrive;
    uint64_t progress;
    uint8_t state = Ok;

    // Take a "5" of drives 0 to 2 with drive 1 pulled and spare 7: `failed` is [1] and
    // `activeSpares` [7]. One drive is missing and one tolerated, so the volume is Recovering; at
    // a progress of 100 nothing is missing any more and it is Ok. Without the spare it would be
    // InterimRecovery.
    Volume(json const& controller, json const& description)
        : level(findLevel(description.value("raid", "0"))),
          drives(description.value("drives", std::vector<size_t>())),
          spares(description.value("spares", std::vector<size_t>())),
          blocksPerDrive(description.value("blocksPerDrive", uint64_t(0))),
          progress(std::min(description.value("progress", uint64_t(0)), uint64_t(100))) {
        auto const present = elements(controller, "drives");
        // A spare has to pass the same test as a data drive before it can stand in for one.
        auto const works = [&](size_t drive) {
            auto const found = present.find(drive);
            return found != present.end() && found->second.value("working", true);
        };
        std::ranges::remove_copy_if(drives, std::back_inserter(failed), works);
        std::ranges::copy_if(spares, std::back_inserter(activeSpares), works);
        // Has to be settled before the resize, which drops the spares that aren't needed.
        hasSpareLeft = activeSpares.size() > failed.size();
        activeSpares.resize(std::min(activeSpares.size(), failed.size()));
        // A spare that has been rebuilt replaces its drive in full.
        size_t const missing = failed.size() - (progress == 100 ? activeSpares.size() : 0);
        // The order matters: too many losses outweigh any spare, and too few spares outweigh a
        // rebuild. At 100 a "6" with two lost drives and one spare still misses one, so it is in
        // InterimRecovery.
        if (missing > level.toleratedFailures) {
            state = Failed;
        } else if (activeSpares.size() < failed.size()) {
            state = InterimRecovery;
        } else if (missing > 0) {
            state = Recovering;
        }
        // A "state" in the description overrides only this number; the lists of failed drives and
        // spares still follow the drives.
        state = description.value("state", state);
    }

    uint64_t blocks() const {
        // A "5" of three drives with 9000 blocks each stores 2 * 9000 = 18000, a "1" of two drives
        // 9000. The minimum gives 0 for a volume with fewer drives than parity drives, where the
        // unsigned difference would wrap.
        size_t const stored = drives.size() / level.copies;
        return blocksPerDrive * (stored - std::min(stored, level.parityDrives));
    }

    static RaidLevel const& findLevel(std::string const& name) {
        auto const found = std::ranges::find(raidLevels, name, &RaidLevel::name);
        if (found == std::end(raidLevels)) {
            throw std::invalid_argument("There is no RAID level " + name);
        }
        return *found;
    }
};

uint32_t boardId(json const& controller) {
    return MAKER_BOARD_ID(std::stoul(controller.value("subsystemId", "0"), nullptr, 16));
}

void putUniqueId(uint8_t* id, json const& controller, json const& volume, size_t number) {
    // Volumes without an "id" share the controller's serial number, so the last byte, the number
    // plus one, keeps them apart. `id` must have room for 16 bytes; text beyond 15 characters is
    // cut.
    std::string const text = volume.value("id", controller.value("serialNumber", ""));
    std::copy_n(text.begin(), std::min<size_t>(text.size(), 15), id);
    id[15] = static_cast<uint8_t>(number + 1);
}

// ---- Replies, each about one element of the controller or the controller itself

bmic_identify_controller_t identifyController(json const& controller, json const&, size_t) {
    bmic_identify_controller_t reply{};
    size_t const volumes = elements(controller, "volumes").size();
    put(reply.logical_drives, std::min<size_t>(volumes, 255));
    put(reply.more_logical_drives, volumes);
    put(reply.firmware, controller, "firmware", "1.00");
    put(reply.board_id, boardId(controller));
    put(reply.scsi_buses, controller, "scsiBuses");
    for (auto const& [number, drive] : elements(controller, "drives")) {
        addDrive(reply.drives, number);
    }
    put(reply.double_parity, controller, "doubleParity", 0xC0);
    put(reply.erase_support, flag(controller, "eraseProgress", 0x02, true));
    put(reply.hotplug_support, controller, "hotplug", 3);
    put(reply.flags, flag(controller, "sas", 0x20, true));
    put(reply.enclosures, elements(controller, "enclosures").size());
    put(reply.capabilities,
        flag(controller, "multipath", 1U << 17, true) | flag(controller, "capacitor", 1U << 31));
    put(reply.more_capabilities, flag(controller, "enduranceGauge", 1U << 12, true) |
                                     flag(controller, "carrierAuthentication", 1U << 14));
    return reply;
}

bmic_posted_write_status_t postedWriteStatus(json const& controller, json const&, size_t) {
    bmic_posted_write_status_t reply{};
    json const& cache = part(controller, "cache");
    if (cache.empty()) {
        reply.not_configured = 1;
        put(reply.disabled, UINT32_MAX);
        return reply;
    }
    uint32_t const batteries = cache.value("batteries", 1U);
    // One bit for each battery: two batteries give 3, and if `failed` is 2, the charged ones
    // default to 1. "failedBatteries" is therefore a mask, not a count.
    uint32_t const all = (1U << batteries) - 1;
    uint32_t const failed = cache.value("failedBatteries", 0U);
    reply.board_present = 1;
    put(reply.disabled, cache, "disabledVolumes");
    put(reply.flags, cache, "flags", 1);
    put(reply.disable_reason, cache, "disableReason");
    put(reply.batteries, batteries);
    put(reply.failed_batteries, failed);
    put(reply.charged_batteries, cache.value("chargedBatteries", all & ~failed));
    put(reply.read_errors, cache, "readErrors");
    put(reply.write_errors, cache, "writeErrors");
    put(reply.mebibytes, cache, "mebibytes", 512);
    put(reply.read_percent, cache, "readPercent", 25);
    put(reply.write_percent, cache, "writePercent", 75);
    return reply;
}

bmic_sense_subsystem_info_t subsystemInfo(json const& controller, json const&, size_t) {
    bmic_sense_subsystem_info_t reply{};
    put(reply.serial_number, controller, "serialNumber");
    put(reply.cache_serial_number, part(controller, "cache"), "serialNumber");
    put(reply.internal_ports, controller, "internalPorts", 2);
    put(reply.external_ports, controller, "externalPorts");
    return reply;
}

bmic_controller_parameters_t controllerParameters(json const& controller, json const&, size_t) {
    bmic_controller_parameters_t reply{};
    put(reply.rebuild_priority, controller, "rebuildPriority", 64);
    return reply;
}

bmic_identify_logical_drive_t identifyVolume(json const& controller, json const& description, size_t number) {
    Volume const volume(controller, description);
    bmic_identify_logical_drive_t reply{};
    uint64_t const blocks = volume.blocks();
    put(reply.block_size, 512);
    // A size too large for this field is replaced by the marker; the low and high fields carry the
    // full size in either case.
    put(reply.blocks, std::min<uint64_t>(blocks, BMIC_SEE_64_BIT_FIELD));
    put(reply.blocks_low, blocks);
    put(reply.blocks_high, blocks >> 32);
    put(reply.label, description, "label");
    putUniqueId(reply.unique_id, controller, description, number);
    return reply;
}

bmic_identify_logical_drive_status_t volumeStatus(json const& controller, json const& description, size_t) {
    // With 150 blocks per drive at 33 percent, 150 * 67 / 100 = 100.5 makes 101 blocks remaining:
    // in whole numbers, 101 of 150 is still 67 percent, but 100 only 66.
    Volume const volume(controller, description);
    bmic_identify_logical_drive_status_t reply{};
    // Rounded up, so that the percentage made from it is the one that was asked for.
    uint64_t const remaining = (volume.blocksPerDrive * (100 - volume.progress) + 99) / 100;
    reply.state = volume.state;
    put(reply.blocks_remaining, std::min<uint64_t>(remaining, BMIC_SEE_64_BIT_FIELD));
    put(reply.blocks_remaining_low, remaining);
    put(reply.blocks_remaining_high, remaining >> 32);
    reply.spare_flags = volume.hasSpareLeft ? 0x20 : 0;
    reply.erase_flags = description.contains("erase") ? 0x80 : 0;
    for (size_t const drive : volume.failed) {
        addDrive(reply.failed_drives, drive);
    }
    // `activeSpares` and `failed` pair up by index: with spare 7 for drive 1, entry 7 of
    // `replaced_drives` is 1. The constructor cut `activeSpares` to at most the length of
    // `failed`, so the index holds for both.
    for (size_t i = 0; i < volume.activeSpares.size(); i++) {
        size_t const spare = volume.activeSpares[i];
        addDrive(reply.active_spares, spare);
        if (spare < std::size(reply.replaced_drives)) {
            put(reply.replaced_drives[spare], volume.failed[i]);
        }
    }
    put(reply.rebuilding_drive, volume.activeSpares.empty() ? 0xFF : volume.activeSpares.front());
    put(reply.wide_rebuilding_drive, 0xFFFF);
    put(reply.dwTotalStructLength, sizeof(reply));
    return reply;
}

bmic_sense_configuration_t volumeConfiguration(json const& controller, json const& description, size_t) {
    Volume const volume(controller, description);
    bmic_sense_configuration_t reply{};
    // These are the blocks of one drive, unlike in identifyVolume, which reports the whole volume.
    uint64_t const blocks = volume.blocksPerDrive;
    uint64_t const first = description.value("firstBlock", uint64_t(0));
    reply.raid_variant = volume.level.variant;
    put(reply.fault_tolerance, volume.level.faultTolerance);
    put(reply.stripe_blocks, description, "stripeBlocks", 512);
    put(reply.first_block, first);
    put(reply.blocks_per_drive, std::min<uint64_t>(blocks, BMIC_SEE_64_BIT_FIELD));
    put(reply.wide_first_block, first);
    put(reply.wide_blocks_per_drive, blocks);
    // Both maps show the volume as it was set up, failed drives and idle spares included;
    // volumeStatus tells what has become of them.
    for (size_t const drive : volume.drives) {
        addDrive(reply.data_drives, drive);
    }
    for (size_t const drive : volume.spares) {
        addDrive(reply.spare_drives, drive);
    }
    return reply;
}

/// Of a striped level of two parity groups.
bmic_mirror_drive_pairs_t parityGroups(json const& controller, json const& description, size_t) {
    Volume const volume(controller, description);
    bmic_mirror_drive_pairs_t reply{};
    size_t const entries = 256;
    // The first half of the list is group 0, the second group 1: of six drives, i = 2 gives 4 / 6
    // = 0 and i = 3 gives 6 / 6 = 1. An entry is found by the drive's number, not its place in the
    // list, and takes two bytes, of which the low one is written.
    for (size_t i = 0; i < volume.drives.size(); i++) {
        if (volume.drives[i] < entries) {
            put(reply.bytes[2 * volume.drives[i]], 2 * i / volume.drives.size());
        }
    }
    put(reply.first_area_length, 2 * entries);
    put(reply.total_length, sizeof(reply));
    return reply;
}

bmic_identify_physical_device_t identifyDrive(json const& controller, json const& drive, size_t number) {
    bmic_identify_physical_device_t reply{};
    uint64_t const blocks = drive.value("blocks", uint64_t(0));
    put(reply.block_size, 512);
    put(reply.blocks, std::min<uint64_t>(blocks, BMIC_SEE_64_BIT_FIELD));
    put(reply.wide_blocks, blocks);
    put(reply.reserved_blocks, drive, "reservedBlocks", 65536);
    std::string vendor = drive.value("vendor", "Orvane");
    // Brings the name to exactly eight characters, padded or cut, so that the model starts at byte
    // 8 of the field.
    vendor.resize(8, ' ');
    put(reply.model, vendor + drive.value("model", ""));
    put(reply.serial_number, drive, "serialNumber");
    put(reply.firmware, drive, "firmware");
    put(reply.failure_reason, drive, "failureReason");
    put(reply.flags, flag(drive, "working", 0x01, true));
    reply.more_flags = static_cast<uint8_t>(flag(drive, "predictiveFailure", 0x07));
    // Drives don't name their volumes, so each volume is searched for this drive's number.
    for (auto const& volume : elements(controller, "volumes")) {
        auto const includes = [&](char const* key) {
            json const& drives = part(volume.second, key);
            return std::ranges::find(drives, json(number)) != drives.end();
        };
        reply.more_flags |= (includes("drives") ? 0x20 : 0) | (includes("spares") ? 0x40 : 0);
    }
    put(reply.port, drive, "port", "1I");
    put(reply.box, drive, "box", 1);
    put(reply.bay, drive, "bay");
    put(reply.rotational_speed, drive, "rotationalSpeed", 10000);
    put(reply.interface_type, drive, "interface", 2);
    put(reply.enclosure, drive, "enclosure");
    put(reply.extended_flags, flag(drive, "solidState", 0x400) | (drive.contains("erase") ? 0x18 : 0));
    put(reply.link_rate, drive, "linkRate", 10);
    putPaths(reply, drive);
    put(reply.power_on_hours, drive, "powerOnHours");
    put(reply.endurance_used, drive, "enduranceUsed");
    put(reply.drive_authentication, drive, "authentication", 0x80);
    put(reply.carrier_authentication, drive, "carrierAuthentication", 1);
    put(reply.carrier_firmware, drive, "carrierFirmware", 11);
    put(reply.carrier_boot_loader, drive, "carrierBootLoader", 6);
    return reply;
}

bmic_drive_statistics_t driveStatistics(json const&, json const& drive, size_t) {
    bmic_drive_statistics_t reply{};
    put(reply.service_minutes, drive.value("powerOnHours", uint64_t(0)) * 60);
    put(reply.sectors_read, drive, "sectorsRead");
    put(reply.sectors_written, drive, "sectorsWritten");
    put(reply.hard_read_errors, drive, "hardReadErrors");
    put(reply.hard_write_errors, drive, "hardWriteErrors");
    return reply;
}

bmic_bus_parameters_t enclosureParameters(json const&, json const& enclosure, size_t) {
    bmic_bus_parameters_t reply{};
    put(reply.vendor, enclosure, "vendor", "Orvane");
    put(reply.model, enclosure, "model");
    put(reply.firmware, enclosure, "firmware");
    put(reply.serial_number, enclosure, "serialNumber");
    put(reply.box, enclosure, "box", 1);
    put(reply.bays, enclosure, "bays");
    put(reply.port, enclosure, "port", "1I");
    // The bits mean the same in `installed`, `failures` and `degraded`: 0x01 is the fan, 0x08 the
    // power supply. A failed fan stays installed unless "fan" is false as well.
    put(reply.installed, flag(enclosure, "fan", 0x01, true) |
                             flag(enclosure, "temperatureSensor", 0x02, true) |
                             flag(enclosure, "redundantPower", 0x08, true));
    put(reply.failures, flag(enclosure, "fanFailed", 0x01) | flag(enclosure, "powerSupplyFailed", 0x08));
    put(reply.degraded, flag(enclosure, "fanDegraded", 0x01));
    put(reply.temperature,
        flag(enclosure, "temperatureWarning", 0x01) | flag(enclosure, "temperatureCritical", 0x02));
    putPaths(reply, enclosure);
    return reply;
}

bmic_erase_progress_t eraseProgress(json const& controller, json const&, size_t) {
    bmic_erase_progress_t reply{};
    constexpr size_t words = 1024;
    size_t offset = 512;
    // Each call writes its array's offset into the header and moves on, so the order of the calls
    // sets the layout: drives at 512, volumes at 512 + 2 * 1024 = 2560. An element has a two-byte
    // word at its number, whose low byte gets the progress.
    auto const putWords = [&](bmic_le32_t& array, char const* kind) {
        put(array, offset);
        for (auto const& [number, element] : elements(controller, kind)) {
            put(reply.bytes[offset + 2 * (number % words)], element, "erase");
        }
        offset += 2 * words;
    };
    putWords(reply.physical_drives, "drives");
    putWords(reply.logical_drives, "volumes");
    return reply;
}

using Bytes = std::vector<uint8_t>;

// Gives the reply functions, which return different types, one signature, so that plain function
// pointers can stand in `commands`.
template <auto reply>
Bytes bytesOf(json const& controller, json const& element, size_t number) {
    auto const answer = reply(controller, element, number);
    return {std::begin(answer.bytes), std::end(answer.bytes)};
}

struct Command {
    uint8_t code;
    char const* name;
    Bytes (*reply)(json const& controller, json const& element, size_t number);
    /// Which of the controller's elements the command is about, and where its number's low byte stands.
    char const* kind = nullptr;
    // An index into the command block; without a `kind`, or in an inquiry, it isn't read.
    size_t numberAt = 0;
};
// passThrough takes the first row with the code, so a second row for the same code would never be
// reached. Blinking has no reply, only the effect that passThrough gives it.
constexpr Command commands[] = {
    {BMIC_IDENTIFY_CONTROLLER, "identifyController", bytesOf<identifyController>},
    {BMIC_POSTED_WRITE_STATUS, "postedWriteStatus", bytesOf<postedWriteStatus>},
    {BMIC_SENSE_SUBSYSTEM_INFO, "senseSubsystemInfo", bytesOf<subsystemInfo>},
    {BMIC_SENSE_CONTROLLER_PARAMETERS, "senseControllerParameters", bytesOf<controllerParameters>},
    {BMIC_SENSE_ERASE_PROGRESS, "senseEraseProgress", bytesOf<eraseProgress>},
    {BMIC_BLINK_PHYSICAL_DRIVES, "blinkPhysicalDrives",
     [](json const&, json const&, size_t) { return Bytes(); }},
    {BMIC_IDENTIFY_LOGICAL_DRIVE, "identifyLogicalDrive", bytesOf<identifyVolume>, "volumes", 1},
    {BMIC_IDENTIFY_LOGICAL_DRIVE_STATUS, "identifyLogicalDriveStatus", bytesOf<volumeStatus>, "volumes", 1},
    {BMIC_SENSE_CONFIGURATION, "senseConfiguration", bytesOf<volumeConfiguration>, "volumes", 1},
    {BMIC_MIRROR_DRIVE_PAIRS, "mirrorDrivePairs", bytesOf<parityGroups>, "volumes", 1},
    {BMIC_IDENTIFY_PHYSICAL_DEVICE, "identifyPhysicalDevice", bytesOf<identifyDrive>, "drives", 2},
    {BMIC_SENSE_STATISTICS, "senseStatistics", bytesOf<driveStatistics>, "drives", 2},
    {BMIC_SENSE_BUS_PARAMETERS, "senseBusParameters", bytesOf<enclosureParameters>, "enclosures", 5},
};

/// Standard data of the controller, or a volume's identification.
Bytes inquiry(json const& controller, json const& element, size_t number) {
    Bytes reply(64);
    // Told apart by address: passThrough hands over the controller itself as the element when the
    // command has no `kind`. A copy of the controller would be taken for a volume.
    if (&element == &controller) {
        constexpr uint8_t STORAGE_ARRAY_CONTROLLER = 0x0C;
        std::string text = "Orvane  " + controller.value("product", "");
        text.resize(24, ' ');
        reply[0] = STORAGE_ARRAY_CONTROLLER;
        std::ranges::copy(text, reply.begin() + 8);
    } else {
        putUniqueId(&reply[8], controller, element, number);
    }
    return reply;
}
constexpr Command inquireController = {SCSI_INQUIRY, "inquiry", inquiry};
// The `kind` makes passThrough look the volume up and, unless a status is scripted, refuse the
// inquiry if there is none.
constexpr Command inquireVolume = {SCSI_INQUIRY, "inquiry", inquiry, "volumes"};

// ---- The device

class ArrayNode final : public Device {
  public:
    explicit ArrayNode(json const& node)
        : _controller("/arrays/" + std::to_string(node.value("controller", 0))),
          _volume(node.value("volume", 0)) {}

    int ioctl(unsigned long request, void* argument) override {
        try {
            auto const machine = Machine::current();
            // A copy that lasts for the whole request: the elements found below are references
            // into it, and a change to the description meanwhile can't reach them.
            json const controller = machine ? machine->get(_controller) : json();
            if (!controller.is_object()) {
                return -ENODEV;
            }
            switch (request) {
                case KVDRV_GETPCIINFO:
                    return getPciInfo(controller, *static_cast<kvdrv_pci_info_t*>(argument));
                case KVDRV_GETLUNINFO:
                    return getLunInfo(controller, *static_cast<kvdrv_lun_info_t*>(argument));
                case KVDRV_PASSTHRU:
                    return passThrough(*machine, controller, *static_cast<kvdrv_passthru_t*>(argument));
                case SG_IO:
                    return genericInquiry(controller, *static_cast<sg_io_hdr_t*>(argument));
                default:
                    return -ENOTTY;
            }
        } catch (std::exception const& e) {
            // Mistakes in the description end here, such as a wrong type, a key that isn't a
            // number or an unknown RAID level.
            std::fprintf(stderr, "%s of the machine's description: %s\n", _controller.c_str(), e.what());
            return -EIO;
        }
    }

  private:
    static int getPciInfo(json const& controller, kvdrv_pci_info_t& info) {
        json const& pci = part(controller, "pci");
        info.bus = pci.value("bus", uint8_t(0));
        // The function takes the lower three bits: device 2, function 1 gives 17.
        info.device_and_function = uint8_t(pci.value("device", 0) << 3 | pci.value("function", 0));
        info.domain = pci.value("domain", uint16_t(0));
        info.board_id = boardId(controller);
        return 0;
    }

    int getLunInfo(json const& controller, kvdrv_lun_info_t& info) const {
        if (!elements(controller, "volumes").contains(_volume)) {
            return -ENXIO;
        }
        info = {_volume, 1, 0};
        return 0;
    }

    static int genericInquiry(json const& controller, sg_io_hdr_t& request) {
        if (request.cmd_len < 6 || request.cmdp[0] != SCSI_INQUIRY) {
            return -EINVAL;
        }
        // Describes the controller, whatever volume the node stands for, and goes past the
        // scripted "answers", which passThrough alone applies.
        Bytes const reply = inquiry(controller, controller, 0);
        std::memcpy(request.dxferp, reply.data(), std::min<size_t>(request.dxfer_len, reply.size()));
        request.status = 0;
        request.info = SG_INFO_OK;
        return 0;
    }

    int passThrough(Machine& machine, json const& controller, kvdrv_passthru_t& record) const {
        uint8_t const(&cdb)[16] = record.cdb;
        uint32_t volume;
        std::memcpy(&volume, record.lun, sizeof(volume));
        Command const* command = std::ranges::find(commands, cdb[6], &Command::code);
        size_t number = 0;
        // An inquiry is known by its first byte, so it overrides what the table search made of
        // byte 6. Its number comes from the address, where 0 is the controller; the mask removes
        // the bits that mark a volume address.
        if (cdb[0] == SCSI_INQUIRY) {
            command = volume == 0 ? &inquireController : &inquireVolume;
            number = volume & ~KVDRV_VOLUME_ADDRESS(0);
        } else if (command == std::end(commands)) {
            // The ioctl succeeds and the refusal stands in the record, so a caller must look at
            // both.
            record.command_status = REFUSED;
            return 0;
        } else if (command->kind) {
            // The high byte is in byte 9 for each kind: drive 300 has 44 in byte 2 and 1 in byte
            // 9, and 44 | 256 = 300.
            number = cdb[command->numberAt] | cdb[9] << 8;
            if (command->kind == std::string_view("drives") && !controller.value("sas", true)) {
                // Parallel SCSI controllers count their drives from 128.
                number &= 0x7F;
            }
        }

        json const* element = &controller;
        if (command->kind) {
            auto const all = elements(controller, command->kind);
            auto const found = all.find(number);
            // Points at the element within `controller`, not into `all`, so it stays valid after
            // this block.
            element = found == all.end() ? nullptr : &found->second;
        }
        // An element's own answer replaces the controller's as a whole; they aren't merged. For an
        // element that isn't there, the controller's applies.
        json const& own = part(part(element ? *element : controller, "answers"), command->name);
        json const& change = own.empty() ? part(part(controller, "answers"), command->name) : own;
        // A scripted "errno" fails the ioctl before anything is written to the record or the
        // buffer.
        if (int const error = change.value("errno", 0)) {
            return -error;
        }
        // A scripted "status" wins even over the refusal, but a missing element still gets no
        // data.
        record.command_status = change.value("status", element ? uint16_t(KVDRV_COMPLETED) : REFUSED);
        if (!element) {
            return 0;
        }
        std::span const buffer(reinterpret_cast<uint8_t*>(static_cast<uintptr_t>(record.buffer)),
                               record.size);
        // A scripted status other than completed leaves the lights as they were.
        if (command->code == BMIC_BLINK_PHYSICAL_DRIVES && record.command_status == KVDRV_COMPLETED) {
            blink(machine, buffer);
        }
        Bytes reply = command->reply(controller, *element, number);
        // The scripted bytes go in after the reply has been made, so that they override what the
        // description gave. The reply is copied out even if the scripted status is a failure.
        overwrite(reply, part(change, "bytes"));
        std::copy_n(reply.begin(), std::min(reply.size(), buffer.size()), buffer.begin());
        return 0;
    }

    void blink(Machine& machine, std::span<uint8_t const> buffer) const {
        bmic_blink_request_t request{};
        // A buffer shorter than the request leaves the remaining drives at zero, which means not
        // blinking.
        std::memcpy(&request, buffer.data(), std::min(buffer.size(), sizeof(request)));
        json drives = json::array();
        for (size_t i = 0; i < std::size(request.drives); i++) {
            if (request.drives[i] != 0) {
                drives.push_back(i);
            }
        }
        // Replaces the whole list, so drives that aren't in this request stop blinking; if only
        // entries 0 and 3 are nonzero, it is [0, 3].
        machine.set(_controller + "/blinking", drives);
    }

    std::string const _controller;
    uint32_t const _volume;
};

// Initialising this constant registers the driver; its value isn't used. The node's own entry is
// read once, when the device is made, so a later change of its "controller" or "volume" doesn't
// reach it.
[[maybe_unused]] bool const registered = [] {
    Machine::registerDriver("arrayController", [](Machine& machine, std::string const& path) {
        return std::make_shared<ArrayNode>(machine.get(devicePointer(path).to_string()));
    });
    return true;
}();

}  // namespace
}  // namespace sim
