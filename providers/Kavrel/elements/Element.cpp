#include "elements/Element.h"

#include "CmpiCpp/CmpiStatus.h"
#include "Naming.h"

namespace TRV {

namespace {

constexpr uint32_t TENTHS_PER_SECOND = 10;

/// One record of a shared vector, which it keeps alive; null for a negative index.
template <typename Record>
std::shared_ptr<Record const> recordAt(std::shared_ptr<std::vector<Record> const> const& records,
                                       int32_t index) {
    if (index < 0) {
        return nullptr;
    }
    return {records, &(*records)[index]};
}

template <typename Record>
std::shared_ptr<Record const> required(std::shared_ptr<Record const> record, Logger const& logger,
                                       char const* missText) {
    if (!record) {
        logger.error("%s", missText);
        throw CmpiCpp::CmpiStatus(CMPI_RC_ERROR_SYSTEM, missText);
    }
    return record;
}

}  // namespace

PropertyWriter& describePackage(PropertyWriter& property, char const* description) {
    return property.text({"PartNumber", "Version"}, NOT_AVAILABLE).text("Description", description);
}

void ArrayElement::manageDynamic(bool indicationsEnabled) const {
    _logger.info("manageDynamic()");
    if (indicationsEnabled) {
        _logger.info("indications enabled");
    }
}

std::string ArrayElement::classId(std::string const& identity) const {
    return std::string(className()) + "-" + identity;
}

uint32_t ControllerElement::invokeMethod(CmpiCpp::CmpiName const&, CmpiCpp::CmpiArgs const&) {
    return NoSuchMethod;
}

std::string ControllerElement::arraySystemName() const {
    return getArraySystemName(*lastData(), _controllerNumber);
}

void ControllerElement::deviceKeys(KeyWriter& key, std::string_view deviceId) const {
    key.creationClass()
        .text("SystemCreationClassName", CLASS_ARRAY_SYSTEM)
        .text("SystemName", arraySystemName())
        .text("DeviceID", deviceId);
}

void ControllerElement::storageKeys(KeyWriter& key, std::string_view deviceId) const {
    key.text("SystemCreationClassName", CLASS_ARRAY_SYSTEM)
        .creationClass()
        .text("SystemName", arraySystemName())
        .text("DeviceID", deviceId);
}

void ControllerElement::endpointKeys(KeyWriter& key, std::string_view name) const {
    key.creationClass()
        .text("SystemCreationClassName", CLASS_ARRAY_SYSTEM)
        .text("SystemName", arraySystemName())
        .text("Name", name);
}

uint32_t ControllerElement::identify(CmpiCpp::CmpiName const& method, CmpiCpp::CmpiArgs const& in,
                                     std::function<int(uint32_t)> const& blink) const {
    if (method != "Identify") {
        return NoSuchMethod;
    }
    try {
        auto const duration = in.getArg("Duration");
        if (duration.getType() == CMPI_uint32) {
            return blink(duration.as<uint32_t>() * TENTHS_PER_SECOND) >= 0 ? Done : Failed;
        }
    } catch (...) {
        _logger.warn(":invokeMethod Identify, failed to extract Duration arg");
    }
    return NoSuchMethod;
}

VolumeElement::VolumeElement(Logger const& logger, char const* className, int controllerNumber,
                             KavrelLogicalDisk const& volume, KavrelController* controller)
    : ControllerElement(logger, className, controllerNumber, controller),
      _serialNumber(volume.getSerialNumber()) {}

bool VolumeElement::standsFor(int controllerNumber, KavrelLogicalDisk const& volume) const {
    return controllerNumber == getControllerNumber() && volume.getSerialNumber() == _serialNumber;
}

ControllerElement::Shared<KavrelLogicalDisk> VolumeElement::findVolume() const {
    auto const volumes = getController()->lastSeen().logicalDisks;
    return recordAt(volumes, findLogicalDiskInVector(_serialNumber, *volumes));
}

ControllerElement::Shared<KavrelLogicalDisk> VolumeElement::lastVolume() const {
    return required(findVolume(), _logger,
                    "getInstance, findLogicalDiskInVector could not find logical based on serial #");
}

DiskElement::DiskElement(Logger const& logger, char const* className, int controllerNumber,
                         KavrelPhysicalDisk const& disk, KavrelController* controller)
    : ControllerElement(logger, className, controllerNumber, controller),
      _serialNumber(disk.getSerialNumber()),
      _model(disk.getModel()),
      _enclosureBoxNumber(disk.getEnclosureBoxNumber()),
      _box(disk.getBox()),
      _bay(disk.getBay()),
      _paths(disk.getPaths()),
      _diskKey(getDiskKey(controllerNumber, disk)) {}

bool DiskElement::standsFor(int controllerNumber, KavrelPhysicalDisk const& disk) const {
    return controllerNumber == getControllerNumber() &&
           isSameDisk(disk, _serialNumber, _enclosureBoxNumber, _bay);
}

ControllerElement::Shared<KavrelPhysicalDisk> DiskElement::findDisk() const {
    auto const disks = getController()->lastSeen().physicalDisks;
    return recordAt(disks, findPhysicalDiskInVector(_serialNumber, _enclosureBoxNumber, _bay, *disks));
}

ControllerElement::Shared<KavrelPhysicalDisk> DiskElement::lastDisk(char const* missText) const {
    return required(findDisk(), _logger, missText);
}

std::string DiskElement::keyOnController() const {
    return _serialNumber.empty() ? std::to_string(_enclosureBoxNumber) + ":" + std::to_string(_bay)
                                 : _diskKey;
}

std::string DiskElement::placeOf(KavrelPhysicalDisk const& disk) {
    return pathsToUserStr(disk.getPaths(), disk.getBay());
}

DiskPathElement::DiskPathElement(Logger const& logger, char const* className, int controllerNumber,
                                 KavrelPhysicalDisk const& disk, KavrelPhysicalPath const& path,
                                 int pathIndex, KavrelController* controller)
    : DiskElement(logger, className, controllerNumber, disk, controller),
      _port(path.getPort()),
      _pathIndex(pathIndex),
      _pathKey((getSerialNumber().empty() ? _port + ":" : "") + keyOnController() + ":" +
               std::to_string(pathIndex)) {}

EnclosureElement::EnclosureElement(Logger const& logger, char const* className, int controllerNumber,
                                   KavrelEnclosure const& enclosure, KavrelController* controller)
    : ControllerElement(logger, className, controllerNumber, controller),
      _serialNumber(enclosure.getSerialNumber()),
      _boxNumber(enclosure.getBoxNumber()),
      _enclosureBoxNumber(enclosure.getEnclosureBoxNumber()),
      _paths(enclosure.getPaths()) {}

bool EnclosureElement::standsFor(int controllerNumber, KavrelEnclosure const& enclosure) const {
    return controllerNumber == getControllerNumber() &&
           enclosure.getEnclosureBoxNumber() == _enclosureBoxNumber;
}

ControllerElement::Shared<KavrelEnclosure> EnclosureElement::lastEnclosure() const {
    auto const enclosures = getController()->lastSeen().enclosures;
    return required(recordAt(enclosures, findEnclosureInVector(_enclosureBoxNumber, *enclosures)), _logger,
                    "getInstance, findEnclosureInVector could not find enclosure");
}

std::string EnclosureElement::enclosureKey() const {
    return getEnclosureKey(getControllerNumber(), _enclosureBoxNumber);
}

}  // namespace TRV
