#include "ManagedResourceAdapters/PowerSupplyMRA/Discovery.h"

#include <algorithm>
#include <span>
#include <utility>

#include "ManagedResourceAdapters/Fru.h"
#include "ManagedResourceAdapters/PowerSupplyMRA/PowerRegisters.h"
#include "ManagedResourceAdapters/PowerSupplyMRA/SensorRecords.h"
#include "ManagedResourceInterfaces/SmBios/SmBios.h"

constinit SharedBmc powerConnection(SharedBmc::SENSORS_AND_FRUS);

namespace {

/// Under the connection's lock. Never destroyed: threads may still ask at process exit.
PowerRecords& sharedRecords() {
    static PowerRecords& records = *new PowerRecords;
    return records;
}

bool isVirtual(std::string name) {
    for (char& letter : name) {
        if (letter >= 'a' && letter <= 'z') {
            letter = static_cast<char>(letter - 'a' + 'A');
        }
    }
    return name.find("VIRTUAL") != std::string::npos;
}

/// The highest bit of an instance only tells logical entities from physical ones.
bool isSameEntity(BMC_entity const& one, BMC_entity const& other) {
    constexpr uint8_t NUMBER = 0x7F;
    return one.id == other.id && (one.instance & NUMBER) == (other.instance & NUMBER);
}

std::vector<BMC_entity> containedEntities(BMC_SDR const& association) {
    std::vector<BMC_entity> entities;
    auto const& contained = association.contained;
    if (association.containsRanges != 0) {
        for (size_t i = 0; i < std::size(contained) && contained[i].id != 0; i += 2) {
            for (int instance = contained[i].instance; instance <= contained[i + 1].instance; ++instance) {
                entities.push_back({contained[i].id, static_cast<uint8_t>(instance)});
            }
        }
    } else {
        for (size_t i = 0; i < std::size(contained) && contained[i].id != 0; ++i) {
            entities.push_back(contained[i]);
        }
    }
    return entities;
}

/// One walk through the BMC's sensors.
class SensorWalk {
  public:
    SensorWalk(Logger const& log, BMC_t& bmc, std::string partNumber)
        : _log(log), _bmc(bmc), _partNumber(std::move(partNumber)) {}

    PowerRecords run();

  private:
    void addSupply(BMC_SDR const& sensor, int32_t index);
    void readInventory(BMC_SDR const& sensor, powerSupplyData& supply);
    void addGroups(BMC_SDR const& sensor, int32_t index);
    void addAssociatedGroup(std::vector<BMC_entity> const& members, int32_t index);
    void addGroup(powerSupplyRedundancyData const& group);
    powerSupplyData* findSupply(BMC_entity const& entity);

    Logger const& _log;
    BMC_t& _bmc;
    /// For the next supply that doesn't tell its own.
    std::string _partNumber;
    PowerRecords _found;
};

PowerRecords SensorWalk::run() {
    for (uint32_t i = 0; i < _bmc.sensorCount; ++i) {
        BMC_SDR const& sensor = *_bmc.sensors[i];
        if (sensor.sensorType != SENSOR_POWER_SUPPLY && sensor.sensorType != SENSOR_POWER_UNIT) {
            continue;
        }
        if (sensor.entity.id == ENTITY_POWER_SUPPLY && sensor.eventType == READING_SENSOR_SPECIFIC) {
            addSupply(sensor, static_cast<int32_t>(i));
        } else if (sensor.eventType == READING_REDUNDANCY) {
            addGroups(sensor, static_cast<int32_t>(i));
        }
    }
    for (powerSupplyRedundancyData& group : _found.groups) {
        group.maxSupportedForRedundancy = static_cast<int32_t>(
            std::ranges::count(_found.supplies, group.groupId, &powerSupplyData::redundancyGroupId));
    }
    return std::move(_found);
}

void SensorWalk::addSupply(BMC_SDR const& sensor, int32_t index) {
    powerSupplyData supply;
    supply.name = boundedText(sensor.name);
    supply.type = isVirtual(supply.name) ? PS_TYPE_VIRTUAL : PS_TYPE_PHYSICAL;
    supply.physLoc = sensor.location;
    supply.sdrIndex = index;
    supply.powerUnknown = true;
    supply.oemRecordPresent = sensor.extension != nullptr;
    if (supply.oemRecordPresent) {
        OemExtension const extension(sensor);
        supply.id = extension.supplyNumber();
        supply.redundancyGroupId = extension.hasGroup() ? extension.groupId() : PS_NO_ID;
        supply.hotPluggable = extension.isHotPluggable() && supply.type != PS_TYPE_VIRTUAL;
    } else {
        supply.id = sensor.entity.instance;
        supply.redundancyGroupId = PS_NO_ID;
        readInventory(sensor, supply);
    }
    supply.partNumber = _partNumber;

    ++_found.subsystem.maxPossible;
    if (supply.redundancyGroupId == PS_NO_ID) {
        ++_found.subsystem.minRequiredToRun;
    }
    _found.supplies.push_back(std::move(supply));
}

void SensorWalk::readInventory(BMC_SDR const& sensor, powerSupplyData& supply) {
    Fru const inventory(_bmc, sensor.entity);
    if (int const result = inventory.result; result != 0) {
        _log.info("BMC_FRU_read returned error code %x: %s\n", result, BMC_strerror(result));
        return;
    }
    if (std::string partNumber = Fru::text(inventory.partNumber); !partNumber.empty()) {
        _partNumber = std::move(partNumber);
    }
    supply.serialNumber = Fru::text(inventory.serialNumber);
}

void SensorWalk::addGroups(BMC_SDR const& sensor, int32_t index) {
    if (sensor.extension == nullptr) {
        if (sensor.entity.id != ENTITY_POWER_UNIT) {
            return;
        }
    } else if (OemExtension const extension(sensor); extension.hasGroup()) {
        addGroup({.groupId = extension.groupId(),
                  .minRequiredForRedundancy = extension.neededForRedundancy(),
                  .minRequiredForRedundancyToRun = extension.neededToRun(),
                  .sdrIndex = index});
        return;
    }
    auto const isSensors = [&](BMC_entity const& entity) { return isSameEntity(entity, sensor.entity); };
    for (BMC_SDR const& record : std::span(_bmc.records, _bmc.recordCount)) {
        if (record.recordType == BMC_SDR_ASSOCIATION && record.entity.id == sensor.entity.id) {
            auto const members = containedEntities(record);
            if (isSensors(record.entity) || std::ranges::any_of(members, isSensors)) {
                addAssociatedGroup(members, index);
            }
        }
    }
}

void SensorWalk::addAssociatedGroup(std::vector<BMC_entity> const& members, int32_t index) {
    auto const groupId = static_cast<int32_t>(_found.groups.size());
    int32_t count = 0;
    for (BMC_entity const& member : members) {
        powerSupplyData* const supply = findSupply(member);
        if (supply == nullptr) {
            break;
        }
        supply->redundancyGroupId = groupId;
        --_found.subsystem.minRequiredToRun;
        ++count;
    }
    if (count != 0) {
        addGroup({.groupId = groupId,
                  .minRequiredForRedundancy = count,
                  .minRequiredForRedundancyToRun = std::max(count - 1, 1),
                  .sdrIndex = index});
    }
}

void SensorWalk::addGroup(powerSupplyRedundancyData const& group) {
    _found.groups.push_back(group);
    _found.subsystem.minRequiredToRun += group.minRequiredForRedundancyToRun;
}

powerSupplyData* SensorWalk::findSupply(BMC_entity const& entity) {
    for (powerSupplyData& supply : _found.supplies) {
        BMC_entity const& own = _bmc.sensors[supply.sdrIndex]->entity;
        if (own.id == entity.id && own.instance == entity.instance) {
            return &supply;
        }
    }
    return nullptr;
}

/// The reader has a text of its own for a string that a structure lacks.
bool isGiven(std::string const& smBiosText) {
    return !smBiosText.empty() && smBiosText != "Undefined";
}

std::string defaultPartNumber(SmBios& smBios) {
    std::vector<DmiSystemPowerSupply*> supplies;
    if (smBios.scan() == 0) {
        smBios.getSystemPowerSupplies(supplies);
    }
    for (DmiSystemPowerSupply const* supply : supplies) {
        if (isGiven(supply->partNumber)) {
            return supply->partNumber;
        }
    }
    return {};
}

/// Empty when the table doesn't tell it.
std::string firmwareVersionIn(SmBios& smBios, Logger const& log) {
    constexpr uint16_t POWER_CONTROLLER = 4;
    std::string version;
    if (smBios.scan() != 0) {
        return version;
    }
    std::vector<DmiQZTVersionIndicator*> indicators;
    smBios.getQZTVersionIndicator(indicators);
    for (DmiQZTVersionIndicator const* indicator : indicators) {
        if (indicator->fwTypeIndicator == POWER_CONTROLLER) {
            log.info("SmBios version record found");
            version = std::to_string(indicator->versionData >> 8 & 0xFF) + "." +
                      std::to_string(indicator->versionData & 0xFF);
        }
    }
    DmiQZTRedundantROM const* const rom = smBios.getQZTRedundantROM();
    if (indicators.empty() && rom != nullptr && isGiven(rom->firmwareVersion)) {
        version = rom->firmwareVersion;
    }
    log.info("FirmWare Version read from SmBios");
    return version;
}

void discover(Logger& log, BMC_t& bmc, PowerRecords& records) {
    SmBios smBios(log);
    PowerRecords found = SensorWalk(log, bmc, defaultPartNumber(smBios)).run();

    std::string& version = found.subsystem.picFirmwareVersion;
    version = firmwareVersionIn(smBios, log);
    if (version.empty() || version == "0.0") {
        // A controller that doesn't answer now still has the firmware that it had.
        version = records.subsystem.picFirmwareVersion;
        get_pic_version(log, version);
        log.info("MPIF read firmware Version Used");
    } else {
        log.info("SmBios read firmware Version Used");
    }
    records = std::move(found);
}

}  // namespace

void ps_discover(Logger& logger) {
    powerConnection.acquire([&](BMC_t& bmc) { discover(logger, bmc, sharedRecords()); });
}

void ps_release() {
    powerConnection.release();
}

PowerRecords ps_records() {
    SharedBmc::Use const lock(powerConnection);
    return sharedRecords();
}
