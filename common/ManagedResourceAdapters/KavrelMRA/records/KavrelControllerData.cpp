#include "ManagedResourceAdapters/KavrelMRA/records/KavrelControllerData.h"

#include "ManagedResourceAdapters/KavrelMRA/records/RecordRules.h"
#include "PhysicalLocation.h"

using kavrel::nthText;

namespace {

template <typename Enum>
char const* answerText(Enum value, char const* illegal) {
    return nthText(value, {"Unknown", "Yes", "No", "Not Available"}, illegal);
}

template <typename Enum>
char const* priorityText(Enum value, char const* illegal) {
    return nthText(value, {"Unknown", "Low", "Medium", "High", "Not Available"}, illegal);
}

}  // namespace

uint32_t KavrelControllerData::compare(KavrelControllerData const& other) const {
    using Self = KavrelControllerData;
    auto const differs = [&](auto field) { return this->*field != other.*field; };
    return kavrel::maskOf({
        {InstanceIDChanged, differs(&Self::_instanceID)},
        {SlotChanged, _physloc.byte[physloc::SLOT] != other._physloc.byte[physloc::SLOT]},
        {SerialNumberChanged, differs(&Self::_controllerSerialNumber)},
        {AddressChanged, differs(&Self::_address)},
        {TypeChanged, differs(&Self::_controllerType)},
        {OperationalStatusChanged, differs(&Self::_controllerOperationalStatus)},
        {FWVersionChanged, differs(&Self::_fwVersion)},
        {ManufacturerChanged, differs(&Self::_manufacturer)},
        {ModelChanged, differs(&Self::_model)},
        {QDVSupportChanged, differs(&Self::_qdvSupportedType)},
        {BatteryStatusChanged, differs(&Self::_batteryStatus)},
        {CacheBoardPresentChanged, differs(&Self::_cacheBoardPresent)},
        {CacheHasBatteryChanged, differs(&Self::_cacheHasBattery)},
        {CacheStateChanged, differs(&Self::_cacheState)},
        {CacheReadErrorsChanged, differs(&Self::_cacheParityReadErrors)},
        {CacheWriteErrorsChanged, differs(&Self::_cacheParityWriteErrors)},
        {CacheReadPercentChanged, differs(&Self::_cacheReadPercent)},
        {CacheWritePercentChanged, differs(&Self::_cacheWritePercent)},
        {CacheSerialNumberChanged, differs(&Self::_cacheSerialNumber)},
        {CacheSizeChanged, differs(&Self::_cacheSizeInBytes)},
        {RebuildPriorityChanged, differs(&Self::_rebuildPriority)},
        {ExpandPriorityChanged, differs(&Self::_expandPriority)},
        {SASPortsChanged, differs(&Self::_numberOfSASExternalPorts)},
        {SASPortsChanged, differs(&Self::_numberOfSASInternalPorts)},
        {SCSIBusesChanged, differs(&Self::_numberOfSCSIBuses)},
        {CacheStatusChanged, differs(&Self::_cacheStatus)},
    });
}

int KavrelControllerData::getPCISlotNumber() const {
    if (physloc::isNull(_physloc)) {
        return -1;
    }
    return physloc::isPCISlot(_physloc) ? _physloc.byte[physloc::SLOT] : 0;
}

std::string KavrelControllerData::getControllerSerialNumber() const {
    std::string text = _controllerSerialNumber;
    std::erase(text, ' ');
    return text;
}

char const* KavrelControllerData::controllerTypeToStr(controllerTypeEnum value) {
    return nthText(value, {"Unknown", "Parallel SCSI", "Serial Attached SCSI", "Serial ATA"},
                   "illegal controllerType value");
}

char const* KavrelControllerData::operationalStatusToStr(controllerOperationalStatusEnum value) {
    return nthText(value, {"Unknown", "OK", "Degraded", "Error", "Removed"},
                   "illegal operational status value");
}

char const* KavrelControllerData::controllerStatusToStr(controllerStatusEnum value) {
    return nthText(value, {"Unknown", "Other", "OK", "Error"}, "illegal controller status value");
}

char const* KavrelControllerData::qdvToStr(QDVSupportedTypeEnum value) {
    return answerText(value, "illegal QDV value");
}

char const* KavrelControllerData::batteryStatusToStr(batteryStatusEnum value) {
    return nthText(value, {"Unknown", "OK", "Failed", "Not Fully Charged", "Not Present"},
                   "illegal battery status value");
}

char const* KavrelControllerData::cacheBackupPowerSourceToStr(cacheBackupPowerSourceEnum value) {
    return nthText(value, {"Unknown", "Accelerator Battery", "Accelerator Capacitor", "N/A"},
                   "illegal cache backup power source value");
}

char const* KavrelControllerData::cacheBoardPresentToStr(cacheBoardPresentEnum value) {
    return answerText(value, "illegal cache board present value");
}

char const* KavrelControllerData::cacheHasBatteryToStr(cacheHasBatteryEnum value) {
    return answerText(value, "illegal cache has battery value");
}

char const* KavrelControllerData::rebuildPriorityToStr(rebuildPriorityEnum value) {
    return priorityText(value, "illegal rebuild priority value");
}

char const* KavrelControllerData::expandPriorityToStr(expandPriorityEnum value) {
    return priorityText(value, "illegal expand priority value");
}

char const* KavrelControllerData::cacheStatusToStr(cacheStatusEnum value) {
    return nthText(value, {"Unknown", "OK", "Temporarily Disabled", "Permanently Disabled", "Not Configured"},
                   "illegal cache status value");
}

char const* KavrelControllerData::cacheStateToStr(cacheStateEnum value) {
    using enum cacheStateEnum;
    return kavrel::textOf(
        value,
        {
            {None, "None"},
            {OK, "OK"},
            {RedundantSizeMismatch, "Redundant Controller Size Mismatch"},
            {ExpandInProgress, "Cache Disabled Expand In Progress"},
            {LowBatteries, "Cache Disabled Low Batteries"},
            {LowResources, "Cache Disabled Low Resources"},
            {ErrorReading, "Error Reading Cache Board"},
            {RequiresReboot, "Requires Reboot To EnableCache"},
            {DisabledRunPZM, "Disabled Run PZM"},
            {SnapshotInProgress, "Disabled Snapshot In Progress"},
            {ErrorWriting, "Error Writing Cache Board"},
            {WrongBoard, "Wrong Cache Board Attached"},
            {PossibleDataLoss, "Possible Data Loss From Low Battery"},
            {ErrorDetectedRunPZM, "Error Detected Run PZM"},
            {ValidDataFound, "Valid Data In Cache Board Found"},
            {CapacitorLow, "Cache Disabled capacitor charge is low"},
            {CapacitorNotAttached, "Cache Disabled capacitor is not attached"},
            {BackupFailed, "Capacitor-based cache module backup operation failed"},
            {RestoreFailed, "Capacitor-based cache module restore operation failed"},
            {HardwareFailure, "Capacitor-based cache module hardware failure"},
            {CapacitorFailedToCharge, "Capacitor-based cache module capacitor failed to charge"},
        },
        "illegal cache state value");
}
