#include "ManagedResourceAdapters/KavrelMRA/records/KavrelPhysicalDisk.h"

#include <cstdio>

#include "ManagedResourceAdapters/KavrelMRA/records/RecordRules.h"

namespace {

/// Endurance is counted in hundredths of a percent.
constexpr int32_t onePercent = 100;
constexpr int32_t wholeEndurance = 100 * onePercent;

bool isInBay(KavrelPhysicalDisk const& disk, int32_t enclosureBoxNumber, int32_t bay) {
    return disk.getEnclosureBoxNumber() == enclosureBoxNumber && disk.getBay() == bay;
}

bool haveSamePorts(KavrelPhysicalPaths const& paths, KavrelPhysicalPaths const& others) {
    return paths.size() == others.size() && std::ranges::all_of(paths, [&](KavrelPhysicalPath const& path) {
               return isPortInPaths(path.getPort(), others);
           });
}

struct FailureReason {
    int32_t code;
    char const* name;
};
constexpr FailureReason failureReasons[] = {
    {0x00, "None"},
    {0x01, "TooSmallInLoadConfig"},
    {0x02, "ErrorErasingRIS"},
    {0x03, "ErrorSavingRIS"},
    {0x04, "FailDriveCommand"},
    {0x05, "MarkBadFailed"},
    {0x06, "MarkBadFailedInFinishRemap"},
    {0x07, "Timeout"},
    {0x08, "AutosenseFailed"},
    {0x0A, "MediumError"},
    {0x0B, "NotReadyBadSense"},
    {0x0C, "NotReady"},
    {0x0D, "HardwareError"},
    {0x0E, "AbortedCommand"},
    {0x0F, "WriteProtected"},
    {0x10, "SpinUpFailureInRecover"},
    {0x11, "RebuildWriteError"},
    {0x12, "ToSmallInHotPlug"},
    {0x13, "BusResetRecoveryAborted"},
    {0x14, "RemovedInHotPlug"},
    {0x15, "InitRequestSenseFailed"},
    {0x16, "InitStartUnitFailed"},
    {0x17, "InquiryFailed"},
    {0x18, "NonDiskDevice"},
    {0x19, "ReadCapacityFailed"},
    {0x1A, "InvalidBlockSize"},
    {0x1B, "HotPlugRequestSenseFailed"},
    {0x1C, "HotPlugStartUnitFailed"},
    {0x1D, "WriteErroAfterRemapFailed"},
    {0x1E, "InitResetRecoveryAborted"},
    {0x1F, "DeferredWriteError"},
    {0x20, "MissingInSaveRIS"},
    {0x21, "WrongReplace"},
    {0x22, "GDBVPDInquiryFailed"},
    {0x23, "GPDModeSenseFailed"},
    {0x24, "DriveNotIn48BitMode"},
    {0x25, "DriveTypeMixInHotPlug"},
    {0x26, "DriveTypeMixInLoadCfg"},
    {0x27, "ProtoclAdapterFailed"},
    {0x28, "FaultyIdBayEmpty"},
    {0x29, "FaultyIdBayOccupied"},
    {0x2A, "FaultyIdInvalidBay"},
    {0x2B, "WriteRetriesFailed"},
    {0x30, "InvalidTargetTsh"},
    {0x31, "ChimHungBus"},
    {0x32, "HotpDomainValidationFailed"},
    {0x33, "InitDomainValidationFailed"},
    {0x34, "InitHotpProbeFailed"},
    {0x35, "ChimScanFailed"},
    {0x36, "QueueFullOnZero"},
    {0x37, "SmartErrorReported"},
    {0x38, "PhyResetFailed"},
    {0x40, "OnlyOneCtrlCanSeeDrive"},
    {0x41, "KcVolumeFailed"},
    {0x42, "UnexpectedReplacement"},
    {0x80, "OfflineErase"},
    {0x81, "OfflineTooSmall"},
    {0x82, "OfflineDriveTypeMix"},
    {0x83, "OfflineEraseComplete"},
    {0xFF, "Unknown"},
};

}  // namespace

uint32_t KavrelPhysicalDisk::compare(KavrelPhysicalDisks const& lastSeen, uint32_t& index) const {
    auto const goesBySerialNumber = [this](KavrelPhysicalDisk const& other) {
        return !_serialNumber.empty() && !other._serialNumber.empty();
    };
    int32_t const found = kavrel::indexOf(lastSeen, [&](KavrelPhysicalDisk const& other) {
        return goesBySerialNumber(other) ? _serialNumber == other._serialNumber
                                         : isInBay(other, _enclosureBoxNumber, _bay);
    });
    if (found < 0) {
        return NoMatch;
    }
    index = static_cast<uint32_t>(found);
    KavrelPhysicalDisk const& last = lastSeen[index];
    return kavrel::maskOf({
        {BoxChanged, goesBySerialNumber(last) && _box != last._box},
        {BayChanged, _bay != last._bay},
        {PortsChanged | PathsChanged, !haveSamePorts(_paths, last._paths)},
        {StatusChanged, _status != last._status},
        {ConfigurationChanged, _configuration != last._configuration},
        {HasMNPDataChanged, _hasMNPData != last._hasMNPData},
        {ActiveSpareChanged, _isActiveSpare != last._isActiveSpare},
        {SSDWearStatusChanged, getSSDWearStatus() != last.getSSDWearStatus()},
    });
}

int32_t KavrelPhysicalDisk::getPercentEnduranceUsed() const {
    return _enduranceUsed < 0 ? -1 : _enduranceUsed / onePercent;
}

int32_t KavrelPhysicalDisk::getLifeRemaining() const {
    constexpr uint64_t hoursPerDay = 24;
    if (_enduranceUsed <= 0 || _totalPowerOnHours == 0) {
        return -1;
    }
    if (_enduranceUsed >= wholeEndurance) {
        return 0;
    }
    uint64_t const wholeLife = _totalPowerOnHours * wholeEndurance / static_cast<uint64_t>(_enduranceUsed);
    return static_cast<int32_t>((wholeLife - _totalPowerOnHours) / hoursPerDay);
}

KavrelPhysicalDiskSSDWearStatusEnum KavrelPhysicalDisk::getSSDWearStatus() const {
    using enum KavrelPhysicalDiskSSDWearStatusEnum;
    constexpr int32_t daysOfWarning = 56;
    if (_enduranceUsed <= 0) {
        return OK;
    }
    if (_enduranceUsed >= wholeEndurance) {
        return WornOut;
    }
    if (_enduranceUsed >= wholeEndurance - 2 * onePercent) {
        return TwoPercent;
    }
    if (_enduranceUsed >= wholeEndurance - 5 * onePercent) {
        return FivePercent;
    }
    int32_t const days = getLifeRemaining();
    return days >= 0 && days <= daysOfWarning ? FiftySixDays : OK;
}

char const* KavrelPhysicalDisk::diskStatusToStr(KavrelPhysicalDiskStatusEnum value) {
    using enum KavrelPhysicalDiskStatusEnum;
    return kavrel::textOf(value, {
                                     {OK, "OK"},
                                     {PredictiveFailure, "Predictive Failure"},
                                     {Failed, "Error"},
                                     {FailedWithPaths, "Error"},
                                     {PathInError, "Path In Error"},
                                     {Rebuilding, "Rebuilding"},
                                     {SSDWearOut, "SSD Wear Out"},
                                     {NotAuthenticated, "Not Authenticated"},
                                 });
}

char const* KavrelPhysicalDisk::SSDWearStatusToStr(KavrelPhysicalDiskSSDWearStatusEnum value) {
    using enum KavrelPhysicalDiskSSDWearStatusEnum;
    return kavrel::textOf(value, {
                                     {OK, "OK"},
                                     {FiftySixDays, "56 day threshold reached"},
                                     {FivePercent, "5 percent threshold reached"},
                                     {TwoPercent, "2 percent threshold reached"},
                                     {WornOut, "SSD wear out"},
                                 });
}

char const* KavrelPhysicalDisk::diskConfigToStr(KavrelPhysicalDiskConfigEnum value) {
    return kavrel::nthText(value, {"Unknown", "Unconfigured", "Data", "Spare", "Non RAID"},
                           "illegal config  value");
}

char const* KavrelPhysicalDisk::diskInterfaceToStr(KavrelPhysicalDiskInterfaceEnum value) {
    return kavrel::nthText(value, {"Unknown", "Parallel", "SATA", "SAS", "SATALogical", "SASLogical"},
                           "illegal interface value");
}

char const* KavrelPhysicalDisk::diskPlacementToStr(KavrelPhysicalDiskPlacementEnum value) {
    return kavrel::nthText(value, {"Unknown", "Internal", "External"}, "illegal placement value");
}

std::string KavrelPhysicalDisk::diskLastFailureReasonToStr(KavrelPhysicalDiskLastFailureReasonEnum value) {
    auto const code = static_cast<int32_t>(value);
    auto const* const reason = std::ranges::find(failureReasons, code, &FailureReason::code);
    char number[sizeof "(0xffffffff)"];
    std::snprintf(number, sizeof number, "(0x%02x)", static_cast<unsigned>(code));
    return std::string(reason == std::end(failureReasons) ? "Unrecognized" : reason->name) + number;
}

int32_t findPhysicalDiskInVector(std::string const& serialNumber, int32_t enclosureBoxNumber, int32_t bay,
                                 KavrelPhysicalDisks const& disks) {
    return kavrel::indexOf(disks, [&](KavrelPhysicalDisk const& disk) {
        return serialNumber.empty() ? isInBay(disk, enclosureBoxNumber, bay)
                                    : disk.getSerialNumber() == serialNumber;
    });
}

bool physicalKQdiskInVector(KavrelPhysicalDisk const& disk, KavrelPhysicalDisks const& disks) {
    return std::ranges::any_of(disks, [&](KavrelPhysicalDisk const& other) {
        return other.getSerialNumber() == disk.getSerialNumber() &&
               (!disk.getSerialNumber().empty() ||
                isInBay(other, disk.getEnclosureBoxNumber(), disk.getBay()));
    });
}

void findNewKQPhysicalDisks(KavrelPhysicalDisks const& lastSeen, KavrelPhysicalDisks const& current,
                            KavrelPhysicalDisks& out) {
    out = kavrel::lackingIn(lastSeen, current, physicalKQdiskInVector);
}

void findRemovedKQPhysicalDisks(KavrelPhysicalDisks const& lastSeen, KavrelPhysicalDisks const& current,
                                KavrelPhysicalDisks& out) {
    out = kavrel::lackingIn(current, lastSeen, physicalKQdiskInVector);
}
