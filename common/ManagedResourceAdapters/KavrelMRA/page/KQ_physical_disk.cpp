#include "ManagedResourceAdapters/KavrelMRA/page/KQ_physical_disk.h"

#include <algorithm>
#include <limits>
#include <span>

#include "ManagedResourceAdapters/KavrelMRA/page/KavrelControllerPrivateData.h"

using namespace kavrel;

namespace {

enum Flags : uint8_t { Working = 0x01, WideTransfers = 0x04 };
enum MoreFlags : uint8_t { FailurePredicted = 0x07, DataDrive = 0x20, SpareDrive = 0x40 };
enum ExtendedFlags : uint16_t { SeeEraseProgress = 0x18, EnduranceGauge = 0x400 };
enum Authentication : uint8_t { NoCarrier = 0, CarrierPassed = 1, DrivePassed = 0x80 };

/// The model field starts with the vendor.
constexpr size_t vendorLength = 8;

bool isPrintable(char c) {
    return c >= ' ' && c <= '~';
}

template <typename Field>
uint64_t counter(Field const& field) {
    auto const value = valueOf(field);
    return value == std::numeric_limits<decltype(value)>::max() ? KavrelDiskStats::notReported : value;
}

KavrelDiskStats countersOf(bmic_drive_statistics_t const& reply) {
    constexpr uint64_t minutesPerHour = 60;
    uint64_t const minutes = counter(reply.service_minutes);
    return {
        .abortedCommands = counter(reply.aborted_commands),
        .badTargetErrors = counter(reply.bad_target_errors),
        .eccRecoveredReadErrors = counter(reply.ecc_recovered_read_errors),
        .formatErrors = counter(reply.format_errors),
        .hardReadErrors = counter(reply.hard_read_errors),
        .hardWriteErrors = counter(reply.hard_write_errors),
        .hardwareErrors = counter(reply.hardware_errors),
        .hotPlugCount = counter(reply.hot_plug_count),
        .mediaFailures = counter(reply.media_failures),
        .notReadyErrors = counter(reply.not_ready_errors),
        .otherTimeOuts = counter(reply.other_timeouts),
        .scsiBusFaults = counter(reply.scsi_bus_faults),
        .sectorsRead = counter(reply.sectors_read),
        .sectorsWritten = counter(reply.sectors_written),
        .seekCount = counter(reply.seek_count),
        .seekErrors = counter(reply.seek_errors),
        .spinUpErrors = counter(reply.spin_up_errors),
        .drqTimeOuts = counter(reply.drq_timeouts),
        .retryRecoveredReadErrors = counter(reply.retry_recovered_read_errors),
        .retryRecoveredWriteErrors = counter(reply.retry_recovered_write_errors),
        .failedReadRecovers = counter(reply.failed_read_recovers),
        .failedWriteRecovers = counter(reply.failed_write_recovers),
        .serviceHours = minutes == KavrelDiskStats::notReported ? minutes : minutes / minutesPerHour,
    };
}

}  // namespace

Outcome KQ_physical_disk::identify_physical_device(Link const& link) {
    _identity = {};
    return link.send(bmic_identify_physical_device, static_cast<uint16_t>(_offset | _number), &_identity);
}

bool KQ_physical_disk::update_all(Link const& link, bool withStatistics, KQ_physical_disk const* last) {
    if (!identify_physical_device(link).completed()) {
        return false;
    }
    if (!works()) {
        _statisticsValid = false;
    } else if (withStatistics || _statisticsMissed) {
        bmic_drive_statistics_t reply{};
        Outcome const outcome = link.send(bmic_sense_monitor_and_performance_statistics, _number, 0, &reply);
        // A drive that has never done anything but refuse has none, and isn't asked at every refresh.
        bool const hadSome = last && (last->_statisticsValid || last->_statisticsMissed) &&
                             last->getSerialNumber() == getSerialNumber();
        _statisticsValid = outcome.completed();
        _statisticsMissed = !_statisticsValid && (hadSome || !outcome.sent);
        if (_statisticsValid) {
            _statistics = countersOf(reply);
        }
    }
    return true;
}

KavrelPhysicalDisk KQ_physical_disk::record(Page const& page) const {
    KavrelPhysicalDisk disk;
    disk.id = GetBMICDriveNumber();
    disk.setEnclosureBoxNumber(_identity.enclosure);
    disk.setBox(_identity.box);
    disk.setBay(_identity.bay);
    disk.setPort(boundedText(_identity.port));
    disk.setPaths(getPaths());
    disk.setPlacement(getPlacement());

    disk.setSerialNumber(getSerialNumber());
    disk.setModel(getModel());
    disk.setManufacturer(boundedText(_identity.model, vendorLength));
    disk.setFirmWareRevision(boundedText(_identity.firmware));

    disk.setStatus(getStatus(page));
    disk.setLastFailureReason(getLastFailureReason());
    disk.setConfiguration(getConfiguration());
    disk.setIsActiveSpare(_activeSpare);
    disk.setIsHotSwappable(_hotSwappable);
    disk.setHasMNPData(_statisticsValid);
    disk.setDiskStatistics(_statistics);

    disk.setInterface(getInterface());
    disk.setDriveRotationalSpeed(valueOf(_identity.rotational_speed));
    disk.setNegotiatedWidth(getNegotiatedWidth());
    disk.setNegotiatedSpeed(bmic_xfer_speed_bits_per_sec(&_identity));
    disk.setBlockSize(getBlockSize());
    disk.setTotalBlocks(getTotalBlocks());
    disk.setRemainingBlocks(getRemainingBlocks(page));

    bool const gauge = page.supports_gas_gauge() && hasOwnGauge();
    disk.setSupportsGasGauge(gauge);
    disk.setPercentEnduranceUsed(gauge ? valueOf(_identity.endurance_used) : -1);
    disk.setTotalPowerOnHours(gauge ? valueOf(_identity.power_on_hours) : UINT64_MAX);

    disk.setGlimCarrierAuthStatus(getGlimCarrierAuthStatus(page));
    if (passedAllAuthentication(page)) {
        disk.setGlimCarrierAppFWRev(_identity.carrier_firmware);
        disk.setGlimCarrierBootLoaderFWRev(_identity.carrier_boot_loader);
    }
    return disk;
}

bool KQ_physical_disk::works() const {
    return hasAll(_identity.flags, Working);
}

bool KQ_physical_disk::hasOwnGauge() const {
    return hasAll(valueOf(_identity.extended_flags), EnduranceGauge);
}

bool KQ_physical_disk::isUnauthenticated(Page const& page) const {
    return page.getSupportsGlimCarrierAuthentication() && _identity.carrier_authentication > CarrierPassed;
}

KavrelPhysicalDiskStatusEnum KQ_physical_disk::getStatus(Page const& page) const {
    using enum KavrelPhysicalDiskStatusEnum;
    constexpr uint16_t wholeEndurance = 10000;
    if (isUnauthenticated(page)) {
        return NotAuthenticated;
    }
    if (hasAll(valueOf(_identity.extended_flags), SeeEraseProgress)) {
        int const erase = page.get_physical_drive_erase_status(_number) & EraseStateBits;
        if (erase == EraseRunning) {
            return Erasing;
        }
        if (erase == EraseDone) {
            return EraseCompleted;
        }
    }
    // Behind a controller with the gauge, wear shows in the wear status instead.
    if (!page.supports_gas_gauge() && hasOwnGauge() && valueOf(_identity.endurance_used) > wholeEndurance) {
        return SSDWearOut;
    }
    if (!works()) {
        return _identity.present_paths != 0 || _identity.failed_paths != 0 ? FailedWithPaths : Failed;
    }
    if (hasAll(_identity.more_flags, FailurePredicted)) {
        return PredictiveFailure;
    }
    if (_identity.present_paths != 0 && _identity.failed_paths != 0) {
        return PathInError;
    }
    return getRebuilding() ? Rebuilding : OK;
}

KavrelPhysicalDiskLastFailureReasonEnum KQ_physical_disk::getLastFailureReason() const {
    using Reason = KavrelPhysicalDiskLastFailureReasonEnum;
    constexpr uint8_t otherMediumError = 9;
    constexpr std::pair<uint8_t, uint8_t> known[] = {{1, 8}, {10, 43}, {48, 56}, {64, 66}, {128, 131}};
    uint8_t const code = _identity.failure_reason;
    if (code == otherMediumError) {
        return Reason::MediumError;
    }
    bool const isKnown = std::ranges::any_of(
        known, [code](auto range) { return code >= range.first && code <= range.second; });
    return isKnown ? static_cast<Reason>(code) : Reason::Unknown;
}

KavrelPhysicalDiskConfigEnum KQ_physical_disk::getConfiguration() const {
    using enum KavrelPhysicalDiskConfigEnum;
    if (hasAll(_identity.more_flags, SpareDrive)) {
        return Spare;
    }
    return hasAll(_identity.more_flags, DataDrive) ? Data : Unconfigured;
}

KavrelPhysicalDiskInterfaceEnum KQ_physical_disk::getInterface() const {
    using enum KavrelPhysicalDiskInterfaceEnum;
    constexpr KavrelPhysicalDiskInterfaceEnum byType[] = {Parallel, SATA, SAS};
    return _identity.interface_type < std::size(byType) ? byType[_identity.interface_type] : Unknown;
}

KavrelPhysicalDiskPlacementEnum KQ_physical_disk::getPlacement() const {
    using enum KavrelPhysicalDiskPlacementEnum;
    std::string_view const port(_identity.port, sizeof _identity.port);
    if (port.find_first_of("EX") != std::string_view::npos) {
        return External;
    }
    return port.find('I') != std::string_view::npos ? Internal : Unknown;
}

KavrelPhysicalDiskNegotiatedDataWidthEnum KQ_physical_disk::getNegotiatedWidth() const {
    using enum KavrelPhysicalDiskNegotiatedDataWidthEnum;
    switch (getInterface()) {
        case KavrelPhysicalDiskInterfaceEnum::Parallel:
            return hasAll(_identity.flags, WideTransfers) ? Wide : Narrow;
        case KavrelPhysicalDiskInterfaceEnum::SATA:
        case KavrelPhysicalDiskInterfaceEnum::SAS:
            return Serial;
        default:
            return None;
    }
}

KavrelPhysicalDiskAuthStatusEnum KQ_physical_disk::getGlimCarrierAuthStatus(Page const& page) const {
    using enum KavrelPhysicalDiskAuthStatusEnum;
    if (!page.getSupportsGlimCarrierAuthentication()) {
        return NotSupported;
    }
    if (_identity.drive_authentication != DrivePassed || _identity.carrier_authentication == NoCarrier) {
        return Failed;
    }
    return _identity.carrier_authentication == CarrierPassed ? Passed : Other;
}

bool KQ_physical_disk::passedAllAuthentication(Page const& page) const {
    return getGlimCarrierAuthStatus(page) == KavrelPhysicalDiskAuthStatusEnum::Passed;
}

uint64_t KQ_physical_disk::getTotalBlocks() const {
    return valueOf(_identity.blocks, valueOf(_identity.wide_blocks));
}

uint64_t KQ_physical_disk::getRemainingBlocks(Page const& page) const {
    uint64_t const highest = page.find_highest_block_used(_number);
    uint64_t const total = getTotalBlocks();
    uint64_t const usable = total - std::min<uint64_t>(total, valueOf(_identity.reserved_blocks));
    if (highest == 0) {
        return usable;
    }
    return highest < usable ? usable - highest - 1 : 0;
}

std::string KQ_physical_disk::getModel() const {
    std::string text;
    std::ranges::copy_if(std::span(_identity.model).subspan(vendorLength), std::back_inserter(text),
                         [](char c) { return isPrintable(c) && c != ' '; });
    return text;
}

std::string KQ_physical_disk::getSerialNumber() const {
    std::string text(std::begin(_identity.serial_number),
                     std::ranges::find_if_not(_identity.serial_number, isPrintable));
    // Blanks tell no disk from another.
    if (text.find_first_not_of(' ') == std::string::npos) {
        text.clear();
    }
    return text;
}
