#include "views/Views.h"

#include <algorithm>
#include <utility>

#include "Naming.h"
#include "elements/Element.h"

namespace TRV {

namespace {

constexpr char VIEW_NAMESPACE[] = "root/cimv2";

enum ChargeStatus : uint16_t { CHARGE_UNKNOWN = 2, CHARGE_FULL = 3, CHARGE_PARTIAL = 11 };

template <typename Status>
uint16_t healthOf(Status status, Status ok, Status degraded, Status failed) {
    return status == ok         ? HEALTH_OK
           : status == degraded ? HEALTH_DEGRADED
           : status == failed   ? HEALTH_MAJOR_FAILURE
                                : HEALTH_UNKNOWN;
}

/// " : 279GB". The blocks are divided first, so what is short of a full million of them doesn't count.
template <typename Record>
std::string sizeText(Record const& record) {
    constexpr uint64_t KIBI = 1024;
    return " : " + std::to_string(record.getTotalBlocks() / (KIBI * KIBI) * record.getBlockSize() / KIBI) +
           "GB";
}

template <typename Record>
void showDevice(PropertyWriter& property, uint16_t healthState, Record const& record) {
    property.uint16("HealthState", healthState)
        .uint64("BlockSize", record.getBlockSize())
        .uint64("NumberOfBlocks", record.getTotalBlocks());
}

}  // namespace

ControllerView::ControllerView(Logger const& logger, char const* className, int controllerNumber,
                               KavrelController* controller)
    : ManagedInstance(logger, className, LogStyle::Usual, VIEW_NAMESPACE),
      _controllerNumber(controllerNumber),
      _controller(controller) {}

void ControllerView::logMember(std::string_view call) const {
    _logger.info("%.*s::%.*s", static_cast<int>(className().size()), className().data(),
                 static_cast<int>(call.size()), call.data());
}

void ControllerView::properties(PropertyWriter& property) {
    logMember("getInstance");
    show(property.keys(), _controller->current());
}

VELK_KQController::VELK_KQController(Logger const& logger, int controllerNumber, KavrelController* controller)
    : ControllerView(logger, "VELK_KQController", controllerNumber, controller),
      _missedDisks(controller->missesDisks()) {
    controller->setConsumedPossibleSignificantDiskVectorChangeCount(
        controller->getPossibleSignificantDiskVectorChangeCount());
}

bool VELK_KQController::needsRescan() {
    uint32_t const count = getController()->getPossibleSignificantDiskVectorChangeCount();
    if (count == getController()->getConsumedPossibleSignificantDiskVectorChangeCount()) {
        return false;
    }
    _logger.info("Internal controller %d needs rescan.\n", getControllerNumber());
    getController()->setConsumedPossibleSignificantDiskVectorChangeCount(count);
    return true;
}

bool VELK_KQController::needsVolumeRescan() {
    bool const misses = getController()->missesDisks();
    return std::exchange(_missedDisks, misses) || misses;
}

void VELK_KQController::keys(KeyWriter& key) {
    key.creationClass().text("Name", numbered("rudControllerKVRD"));
}

void VELK_KQController::show(PropertyWriter& property, KavrelRecords const& records) {
    int const slot = records.data->getPCISlotNumber();
    std::string const place = slot > 0 ? " : Slot " + std::to_string(slot) : slot == 0 ? " : Embedded" : "";
    property
        .text("ElementName",
              numbered("Orvane " + records.data->getModel() + " Controller" + place + " : KVDR"))
        .uint16("HealthState", _getHealthState(*records.data));
}

uint16_t VELK_KQController::_getHealthState(KavrelControllerData const& data) const {
    using Status = controllerOperationalStatusEnum;
    logMember("_getHealthState");
    Status const status = data.getControllerOperationalStatus();
    _logger.info("controller operational status %d", static_cast<int>(status));
    uint16_t const health = healthOf(status, Status::OK, Status::Degraded, Status::Error);
    _logger.info("controller health state %d", health);
    return health;
}

void VELK_KQControllerFirmware::keys(KeyWriter& key) {
    key.text("InstanceID", "QZT:" + name());
}

void VELK_KQControllerFirmware::show(PropertyWriter& property, KavrelRecords const& records) {
    property.text("ElementName", name())
        .text({"Caption", "Name"}, name() + " Firmware")
        .text("VersionString", records.data->getFWVersion())
        .text("Manufacturer", records.data->getManufacturer());
}

void VELK_KQBattery::keys(KeyWriter& key) {
    key.creationClass().text("DeviceID", name()).system();
}

void VELK_KQBattery::show(PropertyWriter& property, KavrelRecords const& records) {
    using Status = batteryStatusEnum;
    logMember("_getHealthState");
    Status const status = records.data->getBatteryStatus();
    uint16_t const health = healthOf(status, Status::OK, Status::NotFullyCharged, Status::Failed);
    ChargeStatus const charge = status == Status::OK                ? CHARGE_FULL
                                : status == Status::NotFullyCharged ? CHARGE_PARTIAL
                                                                    : CHARGE_UNKNOWN;
    _logger.info("Battery status %d", static_cast<int>(status));
    _logger.info("Battery health state %d", health);
    _logger.info("Battery charge status %d", charge);
    property.text("ElementName", name()).uint16("HealthState", health).uint16("BatteryStatus", charge);
}

PositionView::PositionView(Logger const& logger, char const* className, int controllerNumber, size_t index,
                           KavrelController* controller)
    : ControllerView(logger, className, controllerNumber, controller), _index(index) {
    logMember(className);
}

void PositionView::keys(KeyWriter& key) {
    logMember("getPath");
    key.creationClass().text("DeviceID", _deviceID).system();
}

VELK_KQStorageVolume::VELK_KQStorageVolume(Logger const& logger, int controllerNumber, size_t index,
                                           KavrelController* controller)
    : PositionView(logger, "VELK_KQStorageVolume", controllerNumber, index, controller) {
    KavrelRecords const records = controller->current();
    KavrelLogicalDisk const* const volume = find(*records.logicalDisks);
    if (volume == nullptr) {
        _deviceID = numbered("Logical Volume" + position() + " on KVRD");
        return;
    }
    _deviceID = "VELK_KQStorageVolume-" + removeWhitespace(volume->getSerialNumber());
    KavrelPhysicalDisks const& disks = *records.physicalDisks;
    for (auto const* ids : {&volume->dataDiskIDs, &volume->spareDiskIDs}) {
        for (uint32_t const id : *ids) {
            auto const disk = std::ranges::find(disks, static_cast<int32_t>(id), &KavrelPhysicalDisk::getId);
            if (disk != disks.end()) {
                _disks += (_disks.empty() ? " : Disk " : ",") + std::to_string(disk - disks.begin() + 1);
            }
        }
    }
}

void VELK_KQStorageVolume::show(PropertyWriter& property, KavrelRecords const& records) {
    using Status = KavrelLogicalDiskStatusEnum;
    std::string text = numbered("Logical Volume " + position() + " on KVRD");
    if (KavrelLogicalDisk const* const volume = find(*records.logicalDisks)) {
        Status const status = volume->getStatus();
        showDevice(property, _getHealthState(status), *volume);
        text += std::string(" : ") + KavrelLogicalDisk::toleranceToStr(volume->getTolerance()) +
                sizeText(*volume) + _disks;
        if ((status >= Status::Failed && status <= Status::WrongDeviceReplaced) ||
            status == Status::PathInError) {
            text += std::string(" : ") + KavrelLogicalDisk::statusToStr(status);
        }
    }
    property.text("ElementName", text);
}

uint16_t VELK_KQStorageVolume::_getHealthState(KavrelLogicalDiskStatusEnum status) const {
    using Status = KavrelLogicalDiskStatusEnum;
    logMember("_getHealthState");
    // Every status beyond the plain failure counts as degraded.
    return healthOf(std::min(status, Status::AllPathsFailed), Status::OK, Status::AllPathsFailed,
                    Status::Failed);
}

VELK_KQStorageExtent::VELK_KQStorageExtent(Logger const& logger, int controllerNumber, size_t index,
                                           KavrelController* controller)
    : PositionView(logger, "VELK_KQStorageExtent", controllerNumber, index, controller) {
    auto const disks = controller->current().physicalDisks;
    KavrelPhysicalDisk const* const disk = find(*disks);
    _deviceID = disk != nullptr ? "VELK_KQStorageExtent-" + getDiskKey(controllerNumber, *disk)
                                : numbered("Disk " + position() + "on KVRD");
}

void VELK_KQStorageExtent::show(PropertyWriter& property, KavrelRecords const& records) {
    using Configuration = KavrelPhysicalDiskConfigEnum;
    std::string text = numbered("Disk " + position() + " on KVRD");
    property.text("Caption", text);
    KavrelPhysicalDisk const* const disk = find(*records.physicalDisks);
    if (disk != nullptr) {
        showDevice(property, _getHealthState(disk->getStatus()), *disk);
        text += " : Port " + disk->getPort() + " Box " + std::to_string(disk->getBox()) + " Bay " +
                std::to_string(disk->getBay()) + sizeText(*disk);
        Configuration const configuration = disk->getConfiguration();
        if (configuration >= Configuration::Unconfigured && configuration <= Configuration::Spare) {
            text += std::string(" : ") + KavrelPhysicalDisk::diskConfigToStr(configuration) + " Disk";
        }
        if (disk->getStatus() == KavrelPhysicalDiskStatusEnum::PredictiveFailure) {
            text += " : Predictive Failure";
        } else if (disk->getStatus() == KavrelPhysicalDiskStatusEnum::Failed) {
            text += " : Disk Error";
        }
    }
    property.text("ElementName", text)
        .boolean("Primordial", true)
        .text("Name", disk != nullptr ? disk->getSerialNumber() : KavrelPhysicalDisk().getSerialNumber());
}

uint16_t VELK_KQStorageExtent::_getHealthState(KavrelPhysicalDiskStatusEnum status) const {
    using Status = KavrelPhysicalDiskStatusEnum;
    logMember("_getHealthState");
    return healthOf(status, Status::OK, Status::PredictiveFailure, Status::Failed);
}

}  // namespace TRV
