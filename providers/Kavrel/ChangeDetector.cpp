#include "ChangeDetector.h"

#include <memory>
#include <type_traits>
#include <utility>

#include "ManagedResourceAdapters/KavrelMRA/records/RecordRules.h"
#include "Naming.h"

namespace TRV {

namespace {

using Data = KavrelControllerData;
using Disk = KavrelPhysicalDisk;
using Enclosure = KavrelEnclosure;
using Volume = KavrelLogicalDisk;

/// The records as they are stored: each with the paths or the disks that it has now as its last-seen ones.
KavrelRecords asSeen(KavrelRecords records) {
    records.enclosures = std::make_shared<KavrelEnclosures>(kavrel::withPathsSeen(*records.enclosures));
    records.physicalDisks =
        std::make_shared<KavrelPhysicalDisks>(kavrel::withPathsSeen(*records.physicalDisks));
    records.logicalDisks =
        std::make_shared<KavrelLogicalDisks>(withMembersSeen(*records.logicalDisks, *records.physicalDisks));
    return records;
}

void storeElements(KavrelController& controller, KavrelRecords const& records, uint32_t count) {
    controller.setLastAllEnclosures(records.enclosures);
    controller.setLastAllPhysicalDisks(records.physicalDisks);
    controller.setLastLogicalDisks(records.logicalDisks);
    controller.setConsumedDiskVectorCount(count);
}

/// The record's earlier self and the mask of what differs; null when it is new or unchanged.
template <typename Record>
std::pair<Record const*, uint32_t> compare(Record const& now, std::vector<Record> const& before) {
    uint32_t index = 0;
    uint32_t const mask = now.compare(before, index);
    bool const changed = mask != 0 && (mask & Record::NoMatch) == 0;
    return {changed ? &before.at(index) : nullptr, mask};
}

/// Adds the enclosures whose serial number the others have, but not at this box index. Objects find their
/// enclosure by that index, so those of one that has moved are made anew.
void addMoved(KavrelEnclosures const& enclosures, KavrelEnclosures const& others, KavrelEnclosures& result) {
    for (Enclosure const& enclosure : enclosures) {
        int32_t const index = findEnclosureInVector(enclosure.getEnclosureBoxNumber(), others);
        if (enclosure._KQEnclosureInVector(others) &&
            (index < 0 ||
             others[static_cast<size_t>(index)].getSerialNumber() != enclosure.getSerialNumber())) {
            result.push_back(enclosure);
        }
    }
}

// How the log shows a record's property.

template <auto get, typename Record>
std::string plain(Record const& record) {
    auto const& value = (record.*get)();
    if constexpr (std::is_same_v<decltype(value), std::string const&>) {
        return value;
    } else {
        return std::to_string(static_cast<int64_t>(value));
    }
}

template <auto get, auto toStr, typename Record>
std::string named(Record const& record) {
    return toStr((record.*get)()) + (" (" + plain<get>(record) + ")");
}

template <typename Record>
std::string paths(Record const& record) {
    return pathsToUserStr(record.getLastAllPhysicalPaths(), -1);
}

}  // namespace

bool hasBeenRead(KavrelController const& controller) {
    return controller.getControllerDataCount() != 0;
}

void seedLastSeen(Logger const& logger, KavrelController& controller) {
    // The counters first: a refresh that lands in between is then looked at by the first pass.
    uint32_t const elementCount = controller.getDiskVectorCount();
    uint32_t const dataCount = controller.getControllerDataCount();
    KavrelRecords const now = controller.current();

    logger.info("all logicals right after getFirst: %zu", now.logicalDisks->size());
    logger.info("all physicals right after getFirst: %zu", now.physicalDisks->size());
    for (size_t i = 0; Disk const& disk : *now.physicalDisks) {
        logger.info("previous paths for physical right after getFirst %zu: %zu", i++, disk.getPaths().size());
    }
    for (size_t i = 0; Volume const& volume : *now.logicalDisks) {
        logger.info("previous physicals for logical right after getFirst %zu: %zu", i++,
                    volume.getLastAllPhysicalDisks().size());
    }
    for (size_t i = 0; Enclosure const& enclosure : *now.enclosures) {
        logger.info("previous paths for enclosure right after getFirst %zu: %zu", i++,
                    enclosure.getPaths().size());
    }

    storeElements(controller, asSeen(now), elementCount);
    controller.setLastKQData(now.data);
    controller.setConsumedControllerDataCount(dataCount);
}

ChangeDetector::ChangeDetector(Logger const& logger, int controllerNumber, KavrelController& controller,
                               ArrayAlerts const& alerts)
    : _logger(logger),
      _number(controllerNumber),
      _controller(controller),
      _senders(alerts.senders),
      _outbox(alerts.outbox),
      _enabled(alerts.enabled),
      _before(controller.lastSeen()),
      _name(_before.data->getControllerSerialNumber()) {}

template <typename Record>
void ChangeDetector::tell(std::string const& subject, uint32_t mask, Record const& before, Record const& now,
                          std::initializer_list<Property<Record>> properties) const {
    for (Property<Record> const& property : properties) {
        if ((mask & property.bit) == 0) {
            continue;
        }
        _logger.info("KQ %s %s Change Old: %s, New: %s", subject.c_str(), property.name,
                     property.text(before).c_str(), property.text(now).c_str());
        if (property.follow) {
            property.follow();
        }
    }
}

template <typename Record>
void ChangeDetector::logComingAndGoing(ArrayChanges::Elements<Record> const& elements, char const* removed,
                                       char const* added) const {
    for (Record const& record : elements.removed) {
        _logger.info("KQ %s Removed %s: %s", _name.c_str(), removed, record.getSerialNumber().c_str());
    }
    for (Record const& record : elements.added) {
        _logger.info("KQ %s Added %s: %s", _name.c_str(), added, record.getSerialNumber().c_str());
    }
}

void ChangeDetector::send(AlertSender const& sender, std::optional<Alert> alert) const {
    if (_enabled && alert) {
        _logger.info("Send Indication %d", alert->event);
        _outbox.alert(sender, std::move(*alert));
    }
}

void ChangeDetector::checkFirstStatus() const {
    AlertSource const source = {_number, *_before.data};
    checkFirstController(source);
    checkFirstEnclosures(source);
    checkFirstVolumes(source);
    checkFirstDisks(source);
}

void ChangeDetector::checkFirstController(AlertSource const& source) const {
    Data const& data = source.lastSeen;
    _logger.info("ControllerPath: %s", getArrayControllerPath(data, _number).str().c_str());
    auto const status = data.getControllerOperationalStatus();
    if (!_enabled || status == controllerOperationalStatusEnum::OK ||
        status == controllerOperationalStatusEnum::Removed) {
        return;
    }
    _logger.info("send controller %s operational status not OK", _name.c_str());
    if (data.getControllerStatus() == controllerStatusEnum::Error) {
        send(_senders.controller, makeControllerAlert(source, data, controllerOperationalStatusEnum::Error));
    }
    if (data.getCacheStatus() != cacheStatusEnum::OK) {
        send(_senders.cache, makeCacheAlert(source, data));
    }
    if (data.getBatteryStatus() != batteryStatusEnum::OK) {
        send(_senders.cache, makeBatteryAlert(source, data));
    }
}

void ChangeDetector::checkFirstEnclosures(AlertSource const& source) const {
    _logger.info("before enclosure check");
    for (size_t i = 0; i < _before.enclosures->size(); ++i) {
        Enclosure const& enclosure = (*_before.enclosures)[i];
        _logger.info("Enclosure %zu path: %s", i, getStorageEnclosurePath(_number, enclosure).str().c_str());
        if (!_enabled || enclosure.getOverallStatus() == EnclosureStatusTypeEnum::OK) {
            continue;
        }
        _logger.info("send KQ Enclosure %zu Status bad indication %s", i,
                     named<&Enclosure::getOverallStatus, Enclosure::OverallStatusToStr>(enclosure).c_str());
        if (enclosure.getFanStatus() != EnclosureFanStatusTypeEnum::OK) {
            send(_senders.enclosure, makeEnclosureFanAlert(source, enclosure));
        }
        // An enclosure that is built with a single power supply has no fault.
        if (enclosure.getPowerSupplyStatus() == EnclosurePowerSupplyStatusTypeEnum::RedundantDegraded) {
            send(_senders.enclosure, makeEnclosurePowerAlert(source, enclosure));
        }
        if (enclosure.getTempSensorStatus() != EnclosureTempSensorStatusTypeEnum::OK) {
            send(_senders.temperature, makeEnclosureTemperatureAlert(source, enclosure));
        }
    }
}

void ChangeDetector::checkFirstVolumes(AlertSource const& source) const {
    _logger.info("before logical disk check");
    for (size_t i = 0; Volume const& volume : *_before.logicalDisks) {
        _logger.info("Logical disk %zu path: %s", i++,
                     getStorageVolumePath(source.lastSeen, _number, volume).str().c_str());
        if (_enabled && volume.getStatus() != KavrelLogicalDiskStatusEnum::OK) {
            _logger.info("send KQ Logical %s Disk Status bad indication %s", volume.getSerialNumber().c_str(),
                         named<&Volume::getStatus, Volume::statusToStr>(volume).c_str());
            send(_senders.volume, makeVolumeAlert(source, volume, nullptr));
        }
    }
}

void ChangeDetector::checkFirstDisks(AlertSource const& source) const {
    _logger.info("before physical disk check");
    for (size_t i = 0; Disk const& disk : *_before.physicalDisks) {
        _logger.info("Physical disk %zu path: %s", i++,
                     getDiskDrivePath(source.lastSeen, _number, disk).str().c_str());
        if (_enabled && disk.getStatus() != KavrelPhysicalDiskStatusEnum::OK) {
            _logger.info("KQ Physical Disk %s Status not OK: %s", disk.getSerialNumber().c_str(),
                         named<&Disk::getStatus, Disk::diskStatusToStr>(disk).c_str());
            send(_senders.drive, makeDriveAlert(source, disk, nullptr));
        }
        if (_enabled && disk.getSSDWearStatus() != KavrelPhysicalDiskSSDWearStatusEnum::OK) {
            _logger.info("KQ Physical Disk %s SSD Wearout Status not OK: %s", disk.getSerialNumber().c_str(),
                         named<&Disk::getSSDWearStatus, Disk::SSDWearStatusToStr>(disk).c_str());
            send(_senders.drive, makeWearAlert(source, disk, nullptr));
        }
    }
}

void ChangeDetector::checkController() const {
    uint32_t const count = _controller.getControllerDataCount();
    uint32_t const consumed = _controller.getConsumedControllerDataCount();
    if (count == consumed) {
        return;
    }
    _logger.info("Controller Data count changed: Old: %u New: %u", consumed, count);
    auto const current = _controller.current().data;
    Data const& now = *current;
    AlertSource const source = {_number, *_before.data};

    uint32_t const mask = now.compare(source.lastSeen);
    if (mask != 0) {
        _logger.info("Controller data changed");
    }
    if ((mask & Data::InstanceIDChanged) != 0) {
        _logger.info("Unexpected KQ %s Data Changed ChangeMask: 0x%x", _name.c_str(), mask);
    }
    auto const alertStatus = [&] {
        if (_enabled) {
            _logger.info("send controller operational status changed indication");
        }
        send(_senders.controller, makeControllerAlert(source, now, now.getControllerOperationalStatus()));
    };
    auto const alertBattery = [&] { send(_senders.cache, makeBatteryAlert(source, now)); };
    auto const alertCache = [&] { send(_senders.cache, makeCacheAlert(source, now)); };
    // clang-format off
    tell<Data>(_name + " Data", mask, source.lastSeen, now, {
        {Data::OperationalStatusChanged, "Op Status",
         named<&Data::getControllerOperationalStatus, Data::operationalStatusToStr>, alertStatus},
        {Data::FWVersionChanged, "FW", plain<&Data::getFWVersion>},
        {Data::ManufacturerChanged, "Mfg", plain<&Data::getManufacturer>},
        {Data::ModelChanged, "Model", plain<&Data::getModel>},
        {Data::QDVSupportChanged, "QDV Support", named<&Data::getQDVSupportedType, Data::qdvToStr>},
        {Data::BatteryStatusChanged, "Battery Status",
         named<&Data::getBatteryStatus, Data::batteryStatusToStr>, alertBattery},
        {Data::CacheBoardPresentChanged, "Cache Board Present",
         named<&Data::getCacheBoardPresent, Data::cacheBoardPresentToStr>},
        {Data::CacheHasBatteryChanged, "Cache Has Battery",
         named<&Data::getCacheHasBattery, Data::cacheHasBatteryToStr>},
        {Data::CacheStatusChanged, "Cache Status",
         named<&Data::getCacheStatus, Data::cacheStatusToStr>, alertCache},
        {Data::CacheReadErrorsChanged, "Parity Cache Read Errors", plain<&Data::getCacheParityReadErrors>},
        {Data::CacheWriteErrorsChanged, "Parity Cache Write Errors", plain<&Data::getCacheParityWriteErrors>},
        {Data::RebuildPriorityChanged, "Rebuild Priority",
         named<&Data::getRebuildPriority, Data::rebuildPriorityToStr>},
        {Data::ExpandPriorityChanged, "Expand Priority",
         named<&Data::getExpandPriority, Data::expandPriorityToStr>},
        {Data::SASPortsChanged, "Number of SAS Ports", plain<&Data::getNumberOfSASPorts>},
        {Data::SCSIBusesChanged, "Number of SCSI Buses", plain<&Data::getNumberOfSCSIBuses>},
        {Data::CacheStateChanged, "Cache State", named<&Data::getCacheState, Data::cacheStateToStr>}});
    // clang-format on

    _controller.setConsumedControllerDataCount(count);
    _controller.setLastKQData(current);
}

ArrayChanges ChangeDetector::checkElements() const {
    uint32_t const count = _controller.getDiskVectorCount();
    uint32_t const consumed = _controller.getConsumedDiskVectorCount();
    ArrayChanges changes;
    if (count == consumed) {
        return changes;
    }
    _logger.info("Disk vector count changed: Old: %u New: %u", consumed, count);
    changes.refreshed = true;
    KavrelRecords const now = asSeen(_controller.current());
    // As the controller's check has left it: the instances are named after this one from now on.
    auto const data = _controller.lastSeen().data;
    AlertSource const source = {_number, *data};

    checkEnclosures(source, *now.enclosures, changes);
    _logger.info("after enclosure check");
    checkDisks(source, *now.physicalDisks, changes);
    _logger.info("after physical disk check");
    checkVolumes(source, *now.logicalDisks, changes);
    // All or nothing: what is stored while its changes are lost to an exception would never get its objects.
    storeElements(_controller, now, count);

    for (size_t i = 0; Volume const& volume : *now.logicalDisks) {
        _logger.info("KQ %s Logical Disk %zu last physicals end: %zu", _name.c_str(), i++,
                     volume.getLastAllPhysicalDisks().size());
    }
    return changes;
}

void ChangeDetector::checkEnclosures(AlertSource const& source, KavrelEnclosures const& now,
                                     ArrayChanges& changes) const {
    KavrelEnclosures const& before = *_before.enclosures;
    changes.enclosures = {findNewKQEnclosures(before, now), findRemovedKQEnclosures(before, now)};
    addMoved(now, before, changes.enclosures.added);
    addMoved(before, now, changes.enclosures.removed);
    logComingAndGoing(changes.enclosures, "Enclosure ", "Enclosure");

    for (Enclosure const& enclosure : now) {
        auto const [old, mask] = compare(enclosure, before);
        if (old == nullptr) {
            continue;
        }
        _logger.info("KQ %s Changed Enclosure : %s", _name.c_str(), enclosure.getSerialNumber().c_str());
        // clang-format off
        tell<Enclosure>("Enclosure", mask, *old, enclosure, {
            {Enclosure::BoxNumberChanged, "Box", plain<&Enclosure::getBoxNumber>},
            {Enclosure::PathsChanged, "Path", paths, [&] { ++changes.enclosuresWithOtherPaths; }},
            {Enclosure::FanStatusChanged, "Fan Status",
             named<&Enclosure::getFanStatus, Enclosure::FanStatusToStr>,
             [&] { send(_senders.enclosure, makeEnclosureFanAlert(source, enclosure)); }},
            {Enclosure::PowerSupplyStatusChanged, "Power Supply Status",
             named<&Enclosure::getPowerSupplyStatus, Enclosure::PowerSupplyStatusToStr>,
             [&] { send(_senders.enclosure, makeEnclosurePowerAlert(source, enclosure)); }},
            {Enclosure::TempSensorStatusChanged, "Temp Sensor Status",
             named<&Enclosure::getTempSensorStatus, Enclosure::TempSensorStatusToStr>,
             [&] { send(_senders.temperature, makeEnclosureTemperatureAlert(source, enclosure)); }}});
        // clang-format on
    }
}

void ChangeDetector::checkDisks(AlertSource const& source, KavrelPhysicalDisks const& now,
                                ArrayChanges& changes) const {
    KavrelPhysicalDisks const& before = *_before.physicalDisks;
    findNewKQPhysicalDisks(before, now, changes.disks.added);
    findRemovedKQPhysicalDisks(before, now, changes.disks.removed);
    logComingAndGoing(changes.disks, "Physical Disk", "Physical Disk");

    for (Disk const& disk : now) {
        auto const difference = compare(disk, before);
        Disk const* const old = difference.first;
        if (old == nullptr) {
            continue;
        }
        _logger.info("KQ %s Changed Physical Disk: %s", _name.c_str(), disk.getSerialNumber().c_str());
        auto const keepPaths = [&] {
            changes.disksWithOtherPaths.emplace_back(disk).setLastAllPhysicalPaths(
                old->getLastAllPhysicalPaths());
        };
        // clang-format off
        tell<Disk>("Physical Disk", difference.second, *old, disk, {
            {Disk::BoxChanged, "Box", plain<&Disk::getBox>},
            {Disk::BayChanged, "Bay", plain<&Disk::getBay>},
            {Disk::PathsChanged, "Path", paths, keepPaths},
            {Disk::StatusChanged, "Status", named<&Disk::getStatus, Disk::diskStatusToStr>,
             [&] { send(_senders.drive, makeDriveAlert(source, disk, old)); }},
            {Disk::SSDWearStatusChanged, "SSD Status", named<&Disk::getSSDWearStatus, Disk::SSDWearStatusToStr>,
             [&] { send(_senders.drive, makeWearAlert(source, disk, old)); }},
            {Disk::ConfigurationChanged, "Config", plain<&Disk::getConfiguration>,
             [&] { ++changes.disksWithOtherConfiguration; }},
            {Disk::HasMNPDataChanged, "Has MNP", plain<&Disk::hasMNPData>,
             [&] { changes.disksWithOtherMNPData.push_back(disk); }},
            {Disk::ActiveSpareChanged, "Active Spare", plain<&Disk::getIsActiveSpare>,
             [&] { ++changes.disksWithOtherSpareState; }}});
        // clang-format on
    }
}

void ChangeDetector::checkVolumes(AlertSource const& source, KavrelLogicalDisks const& now,
                                  ArrayChanges& changes) const {
    KavrelLogicalDisks const& before = *_before.logicalDisks;
    changes.volumes = {findNewKQLogicalDisks(before, now), findRemovedKQLogicalDisks(before, now)};
    logComingAndGoing(changes.volumes, "Logical Disk", "Logical Disk");

    for (size_t i = 0; Volume const& volume : now) {
        _logger.info("KQ %s Logical Disk %zu last physicals start: %zu", _name.c_str(), i++,
                     volume.getLastAllPhysicalDisks().size());
        auto const difference = compare(volume, before);
        Volume const* const old = difference.first;
        if (old == nullptr) {
            continue;
        }
        _logger.info("KQ %s Changed Logical Disk: %s", _name.c_str(), volume.getSerialNumber().c_str());
        // clang-format off
        tell<Volume>("Logical Disk", difference.second, *old, volume, {
            {Volume::TotalBlocksChanged, "Total Blocks", plain<&Volume::getTotalBlocks>},
            {Volume::DriveLabelChanged, "Drive Label", plain<&Volume::getDriveLabel>},
            {Volume::ToleranceChanged, "Tolerance", named<&Volume::getTolerance, Volume::toleranceToStr>},
            {Volume::StatusChanged, "Status", named<&Volume::getStatus, Volume::statusToStr>,
             [&] { send(_senders.volume, makeVolumeAlert(source, volume, old)); }}});
        // clang-format on
    }
}

}  // namespace TRV
