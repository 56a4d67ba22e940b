#include "Collections.h"

#include <numeric>

#include "MemoryPart.h"

namespace TRV {

namespace {

uint16_t foldBoardStatus(uint16_t soFar, uint16_t next) {
    switch (soFar) {
        case MEMORY_OK:
            return next;
        case MEMORY_UNKNOWN:
            return next == MEMORY_DEGRADED || next == MEMORY_ERROR ? next : soFar;
        case MEMORY_DEGRADED:
            return next == MEMORY_ERROR ? next : soFar;
        case MEMORY_ERROR:
            return soFar;
        default:
            return MEMORY_UNKNOWN;
    }
}

char const* describe(MemoryStatusCode status) {
    switch (status) {
        case MEMORY_OK:
            return "Memory collection status: OK";
        case MEMORY_DEGRADED:
            return "Memory collection status: Degraded";
        case MEMORY_ERROR:
            return "Memory collection status: Error";
        default:
            return "Memory collection status: Unknown";
    }
}

bool isKnownRedundancy(std::optional<uint16_t> status) {
    return status == MEMORY_FULLY_REDUNDANT || status == MEMORY_DEGRADED_REDUNDANCY;
}

}  // namespace

MemoryStatusCode rollUpMemory(std::vector<uint16_t> const& boards, std::vector<uint16_t> const& modules,
                              bool isRedundant) {
    uint16_t const board =
        std::accumulate(boards.begin(), boards.end(), uint16_t{MEMORY_OK}, foldBoardStatus);
    uint16_t const module =
        std::accumulate(modules.begin(), modules.end(), uint16_t{MEMORY_OK}, foldModuleStatus);
    if (board == MEMORY_OK && module == MEMORY_OK) {
        return MEMORY_OK;
    }
    switch (board) {
        case MEMORY_OK:
        case MEMORY_UNKNOWN:
            return module == MEMORY_DEGRADED ? MEMORY_DEGRADED : MEMORY_UNKNOWN;
        case MEMORY_DEGRADED:
            return MEMORY_DEGRADED;
        case MEMORY_ERROR:
            return isRedundant ? MEMORY_DEGRADED : MEMORY_ERROR;
        default:
            return MEMORY_UNKNOWN;
    }
}

bool TRV_MemoryCollection::isRedundant() {
    return gSystemIsAMP && _sets.GetCount() == 1 &&
           isKnownRedundancy(ask(*_sets[0], &MemoryMRARedundancySetObject::getRedundancyStatus));
}

MemoryStatusCode TRV_MemoryCollection::status() {
    auto const note = [](auto const& data, std::vector<uint16_t>& statuses) {
        if (auto const status = firstStatusOf(data)) {
            statuses.push_back(*status);
        }
    };
    std::vector<uint16_t> boards;
    std::vector<uint16_t> modules;
    for (unsigned i = 0; i < _boards.GetCount(); ++i) {
        note(*_boards[i], boards);
        for (ModuleData const& module : _boards[i]->_memoryModules) {
            note(module, modules);
        }
    }
    return rollUpMemory(boards, modules, isRedundant());
}

void TRV_MemoryCollection::keys(KeyWriter& key) {
    key.text("InstanceID", "QZT:TRV_MemoryCollection:001");
}

void TRV_MemoryCollection::properties(PropertyWriter& property) {
    MemoryStatusCode const rolledUp = status();
    property.text("Caption", "Memory Collection")
        .text("Description", "Physical memory collection")
        .text("ElementName", "Memory Collection")
        .keys()
        .uint16s("GroupOperationalStatus", {rolledUp})
        .texts("GroupStatusDescriptions", {describe(rolledUp)});
}

std::optional<MemoryAlertSource> TRV_MemoryRedundancySet::changeFrom(uint16_t& lastStatus) {
    auto const status = ask(_data, &Data::getRedundancyStatus);
    if (!isKnownRedundancy(status) || status == lastStatus) {
        return std::nullopt;
    }
    lastStatus = *status;
    auto const target = ask(_data, &Data::getTargetConfiguration);
    if (status == MEMORY_FULLY_REDUNDANT) {
        return MemoryAlertSource{EVENT_REDUNDANCY_RESTORED, getPath().str(), target.value_or("")};
    }
    auto const current = ask(_data, &Data::getCurrentConfiguration);
    return MemoryAlertSource{EVENT_REDUNDANCY_DEGRADED, getPath().str(),
                             target && current ? *target + '/' + *current : ""};
}

void TRV_MemoryRedundancySet::keys(KeyWriter& key) {
    key.text("InstanceID", "QZT:TRV_MemoryRedundancySet:001");
}

void TRV_MemoryRedundancySet::properties(PropertyWriter& property) {
    property.text("Caption", "Memory Redundancy Set")
        .text("Description", "Memory Redundancy Set for Advanced Memory Protection")
        .text("ElementName", "Memory Redundancy Set")
        .keys()
        .uint32("OperatingSpeed", ask(_data, &Data::getOperatingSpeed))
        .uint32("AvailableMemory", ask(_data, &Data::getAvailableMemory))
        .uint32("TotalMemory", ask(_data, &Data::getTotalMemory))
        .texts("ConfigurationsAvailable", ask(_data, &Data::getConfigurationsAvailable))
        .text("TargetConfiguration", ask(_data, &Data::getTargetConfiguration))
        .uint16("RedundancyStatus", ask(_data, &Data::getRedundancyStatus))
        .text("CurrentConfiguration", ask(_data, &Data::getCurrentConfiguration))
        .uint16s("TypeOfSet", ask(_data, &Data::getTypeOfSet))
        .texts("OtherTypeOfSet", ask(_data, &Data::getOtherTypeOfSet));
}

}  // namespace TRV
