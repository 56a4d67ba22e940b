#include "ManagedResourceAdapters/KavrelMRA/page/ControllerRecord.h"

#include <algorithm>
#include <bit>
#include <cstdio>

#include "ManagedResourceAdapters/KavrelMRA/KavrelBoardIDs.h"
#include "Physloc/TRVPhysloc.h"

namespace kavrel {
namespace {

using Cache = bmic_posted_write_status_t;

enum CacheFlags : uint32_t {
    CacheEnabled = 0x1,
    DisabledForNow = 0x2,
    DisabledForGood = 0x4,
    DataFound = 0x8,
    DataMayBeLost = 0x10,
    ErrorDetected = 0x800,
    CapacitorFitted = 0x10000,
};

struct StateRow {
    uint32_t code;
    cacheStateEnum state;
};
constexpr StateRow disableReasons[] = {
    {0, cacheStateEnum::WrongBoard},       {1, cacheStateEnum::LowBatteries},
    {2, cacheStateEnum::RequiresReboot},   {3, cacheStateEnum::LowResources},
    {5, cacheStateEnum::ExpandInProgress}, {6, cacheStateEnum::SnapshotInProgress},
    {7, cacheStateEnum::LowBatteries},     {8, cacheStateEnum::RedundantSizeMismatch},
    {10, cacheStateEnum::DisabledRunPZM},  {12, cacheStateEnum::CapacitorLow},
    {17, cacheStateEnum::ErrorReading},    {18, cacheStateEnum::ErrorWriting},
    {22, cacheStateEnum::LowBatteries},    {26, cacheStateEnum::CapacitorNotAttached},
    {27, cacheStateEnum::BackupFailed},    {28, cacheStateEnum::RestoreFailed},
    {29, cacheStateEnum::HardwareFailure}, {30, cacheStateEnum::CapacitorFailedToCharge},
};
/// They hold over any reason, the first over the later ones.
constexpr StateRow alarmFlags[] = {
    {ErrorDetected, cacheStateEnum::ErrorDetectedRunPZM},
    {DataMayBeLost, cacheStateEnum::PossibleDataLoss},
    {DataFound, cacheStateEnum::ValidDataFound},
};

cacheStateEnum cacheState(Cache const& cache) {
    uint32_t const flags = valueOf(cache.flags);
    for (StateRow const& alarm : alarmFlags) {
        if (hasAll(flags, alarm.code)) {
            return alarm.state;
        }
    }
    if (hasAll(flags, CacheEnabled) || (flags & (DisabledForNow | DisabledForGood)) == 0) {
        return cacheStateEnum::OK;
    }
    auto const* const reason =
        std::ranges::find(disableReasons, valueOf(cache.disable_reason), &StateRow::code);
    return reason == std::end(disableReasons) ? cacheStateEnum::DisabledRunPZM : reason->state;
}

cacheStatusEnum cacheStatus(Cache const& cache) {
    using enum cacheStatusEnum;
    uint32_t const flags = cache.not_configured != 0 ? 0 : valueOf(cache.flags);
    if (hasAll(flags, CacheEnabled)) {
        return OK;
    }
    if (hasAll(flags, DisabledForNow)) {
        return TemporarilyDisabled;
    }
    return hasAll(flags, DisabledForGood) ? PermanentlyDisabled : NotConfigured;
}

cacheHasBatteryEnum cacheHasBattery(Cache const& cache) {
    using enum cacheHasBatteryEnum;
    if (cache.not_configured != 0) {
        return Unknown;
    }
    return valueOf(cache.batteries) != 0 ? Yes : No;
}

batteryStatusEnum batteryStatus(Cache const& cache) {
    using enum batteryStatusEnum;
    constexpr uint32_t batteryBits = 0x7FFF;
    constexpr int mostPercentFailed = 25;
    constexpr int leastPercentCharged = 75;
    if (cacheHasBattery(cache) != cacheHasBatteryEnum::Yes) {
        return NotPresent;
    }
    int const all = valueOf(cache.batteries);
    int const charged = std::popcount(valueOf(cache.charged_batteries) & batteryBits);
    int const failed = std::popcount(valueOf(cache.failed_batteries) & batteryBits);
    if (failed * 100 / all > mostPercentFailed) {
        return Failed;
    }
    if (charged * 100 / all < leastPercentCharged) {
        return NotFullyCharged;
    }
    return failed == 0 ? OK : Unknown;
}

cacheBackupPowerSourceEnum backupPowerSource(Cache const& cache, bmic_identify_controller_t const& identity) {
    using enum cacheBackupPowerSourceEnum;
    constexpr uint32_t takesCapacitor = 1U << 31;
    if (valueOf(cache.batteries) == 0) {
        return NotApplicable;
    }
    return hasAll(valueOf(identity.capabilities), takesCapacitor) &&
                   hasAll(valueOf(cache.flags), CapacitorFitted)
               ? Capacitor
               : Battery;
}

void fillCache(KavrelControllerData& record, Cache const& cache) {
    constexpr uint64_t mebibyte = 0x100000;
    auto const percent = [](uint8_t value) -> uint16_t { return value == UINT8_MAX ? 0 : value; };
    record.setCacheParityReadErrors(valueOf(cache.read_errors));
    record.setCacheParityWriteErrors(valueOf(cache.write_errors));
    record.setCacheReadPercent(percent(cache.read_percent));
    record.setCacheWritePercent(percent(cache.write_percent));
    record.setCacheSizeInBytes(
        static_cast<uint32_t>(std::min<uint64_t>(valueOf(cache.mebibytes) * mebibyte, UINT32_MAX)));
    record.setCacheBoardPresent(cache.board_present != 0 ? cacheBoardPresentEnum::Yes
                                                         : cacheBoardPresentEnum::No);
    record.setCacheStatus(cacheStatus(cache));
    record.setCacheHasBattery(cacheHasBattery(cache));
    record.setBatteryStatus(batteryStatus(cache));
    record.setCacheState(cacheState(cache));
}

void fillBoard(KavrelControllerData& record, bmic_identify_controller_t const& identity,
               bmic_sense_subsystem_info_t const& subsystem) {
    int const row = kavrelBoardIDsLookupBoardID(valueOf(identity.board_id));
    record.setModel(kavrelBoardIDsGetControllerName(row));
    record.setControllerType(kavrelBoardIDsGetControllerType(row));

    std::vector<std::string> ports;
    auto const addPorts = [&](uint32_t count, char letter) {
        for (uint32_t number = 1; number <= count; number++) {
            ports.push_back(std::to_string(number) + letter);
        }
    };
    KavrelBoard const& board = KavrelBoardIDs[row];
    addPorts(board.internalPorts, board.internalLetter);
    addPorts(board.externalPorts, board.externalLetter);
    record.setKQPorts(std::move(ports));

    bool const parallel = board.type == controllerTypeEnum::ParallelSCSI;
    record.setNumberOfSCSIBuses(parallel ? identity.scsi_buses : 0);
    record.setNumberOfSASInternalPorts(parallel ? 0 : subsystem.internal_ports);
    record.setNumberOfSASExternalPorts(parallel ? 0 : subsystem.external_ports);
}

QDVSupportedTypeEnum doubleParity(bmic_identify_controller_t const& identity) {
    using enum QDVSupportedTypeEnum;
    constexpr uint8_t capable = 0x40;
    constexpr uint8_t enabled = 0x80;
    if (!hasAll(identity.double_parity, capable)) {
        return No;
    }
    return hasAll(identity.double_parity, enabled) ? Yes : NotAvailable;
}

/// The serial number is a key: a controller without one gets its PCI address instead.
std::string serialNumber(bmic_sense_subsystem_info_t const& subsystem, KavrelControllerPCIInfo const& pci) {
    if (subsystem.serial_number[0] != '\0') {
        return boundedText(subsystem.serial_number);
    }
    char text[sizeof subsystem.serial_number];
    std::snprintf(text, sizeof text, "NoSerialNum%04hx%02hhx%02hhx%02hhx", static_cast<uint16_t>(pci.domain),
                  pci.bus, pci.device, pci.function);
    return text;
}

template <typename Priority>
Priority priority(uint8_t value) {
    constexpr uint8_t high = 128;
    if (value == 0) {
        return Priority::Low;
    }
    return value < high ? Priority::Medium : Priority::High;
}

controllerOperationalStatusEnum operationalStatus(cacheStatusEnum cache, batteryStatusEnum battery) {
    using enum controllerOperationalStatusEnum;
    if (cache == cacheStatusEnum::PermanentlyDisabled || battery == batteryStatusEnum::Failed) {
        return Error;
    }
    return cache == cacheStatusEnum::TemporarilyDisabled || battery == batteryStatusEnum::NotFullyCharged
               ? Degraded
               : OK;
}

}  // namespace

bool fillControllerRecord(KavrelControllerData& record, KavrelControllerPrivateData const& page) {
    if (!page.get_identify_controller_data() || !page.get_posted_write_status_data() ||
        !page.get_sense_subsystem_info_data() || !page.get_sense_controller_parameters_data() ||
        !page.getPCIInfo()) {
        return false;
    }
    auto const& identity = *page.get_identify_controller_data();
    auto const& cache = *page.get_posted_write_status_data();
    auto const& subsystem = *page.get_sense_subsystem_info_data();
    auto const& parameters = *page.get_sense_controller_parameters_data();
    auto const& pci = *page.getPCIInfo();

    record.setPCIInfo(pci);
    record.setPhysloc(
        TRV::TRVPhysloc::getPhyslocFromPCITuple({pci.domain, pci.bus, pci.device, pci.function}));
    fillBoard(record, identity, subsystem);
    record.setFWVersion(boundedText(identity.firmware));
    record.setManufacturer(boundedText(page.get_inquiry_bytes().vendor));
    record.setQDVSupportedType(doubleParity(identity));
    record.setControllerSerialNumber(serialNumber(subsystem, pci));

    fillCache(record, cache);
    record.setCacheBackupPowerSource(backupPowerSource(cache, identity));
    record.setCacheSerialNumber(boundedText(subsystem.cache_serial_number));

    // Expansion has no byte of its own.
    record.setRebuildPriority(priority<rebuildPriorityEnum>(parameters.rebuild_priority));
    record.setExpandPriority(priority<expandPriorityEnum>(parameters.rebuild_priority));
    record.setControllerOperationalStatus(
        operationalStatus(record.getCacheStatus(), record.getBatteryStatus()));
    return true;
}

}  // namespace kavrel
