#include "ManagedResourceAdapters/MemoryMRA/Sources.h"

namespace {

constexpr char lockstep[] = "Lockstep";

std::vector<std::string> offeredModes(_RESMEM_CONFIG const& c) {
    std::pair<bool, std::string> const modes[] = {
        {c.advancedEccSupported, GetAMPModeStringFromTOS(PROTECTION_ADVANCED_ECC)},
        {c.onlineSpareSupported, GetAMPModeStringFromTOS(PROTECTION_ONLINE_SPARE)},
        {c.mirrorSupported || c.mirrorSupportedAlt1 || c.mirrorSupportedAlt2,
         GetAMPModeStringFromTOS(PROTECTION_MIRRORED)},
        {c.raidSupported, GetAMPModeStringFromTOS(PROTECTION_RAID)},
        {c.lockstepSupported, lockstep}};
    std::vector<std::string> names;
    for (auto const& [isOffered, name] : modes) {
        if (isOffered) {
            names.push_back(name);
        }
    }
    return names;
}

/// Lockstep aside.
MemoryProtectionMode configuredMode(_RESMEM_CONFIG const& c) {
    if (c.advancedEccConfigured) {
        return PROTECTION_ADVANCED_ECC;
    }
    if (c.onlineSpareConfigured) {
        return PROTECTION_ONLINE_SPARE;
    }
    if (c.raidConfigured) {
        return PROTECTION_RAID;
    }
    return c.mirrorConfigured || c.mirrorConfiguredAlt1 || c.mirrorConfiguredAlt2 ? PROTECTION_MIRRORED
                                                                                  : PROTECTION_UNKNOWN;
}

void describeState(MemoryMRARedundancySetObject& set, uint32_t subsystemStatus, MemoryProtectionMode target) {
    struct State {
        MemoryRedundancyCode redundancy;
        MemoryProtectionMode mode;
        char const* ownName = nullptr;
    };
    State const states[] = {
        /* 0 */ {MEMORY_DEGRADED_REDUNDANCY, PROTECTION_ADVANCED_ECC},
        /* 1 */ {MEMORY_FULLY_REDUNDANT, target},
        /* 2 */ {MEMORY_DEGRADED_REDUNDANCY, target},
        /* 3 */ {MEMORY_DEGRADED_REDUNDANCY, target},
        /* 4 */ {MEMORY_FULLY_REDUNDANT, PROTECTION_ADVANCED_ECC},
        /* 5 */ {MEMORY_FULLY_REDUNDANT, PROTECTION_MIRRORED},
        /* 6 */ {MEMORY_DEGRADED_REDUNDANCY, PROTECTION_MIRRORED},
        /* 7 */ {MEMORY_FULLY_REDUNDANT, PROTECTION_ONLINE_SPARE},
        /* 8 */ {MEMORY_DEGRADED_REDUNDANCY, PROTECTION_ONLINE_SPARE},
        /* 9 */ {MEMORY_FULLY_REDUNDANT, PROTECTION_RAID},
        /* 10 */ {MEMORY_DEGRADED_REDUNDANCY, PROTECTION_RAID},
        /* 11 */ {MEMORY_FULLY_REDUNDANT, PROTECTION_ADVANCED_ECC},
        /* 12 */ {MEMORY_DEGRADED_REDUNDANCY, PROTECTION_ADVANCED_ECC},
        /* 13 */ {MEMORY_FULLY_REDUNDANT, PROTECTION_ADVANCED_ECC, lockstep},
        /* 14 */ {MEMORY_DEGRADED_REDUNDANCY, PROTECTION_ADVANCED_ECC, lockstep},
    };
    State state = {{}, PROTECTION_UNKNOWN};
    if (subsystemStatus < std::size(states)) {
        state = states[subsystemStatus];
        set.setRedundancyStatus(state.redundancy);
    }
    std::string const name = state.ownName ? state.ownName : GetAMPModeStringFromTOS(state.mode);
    set.setCurrentConfiguration(name);
    set.setTypeOfSet({state.mode});
    if (state.mode == PROTECTION_ADVANCED_ECC) {
        set.setOtherTypeOfSet({name});
    }
}

}  // namespace

MemoryRedundancySetMRA::MemoryRedundancySetMRA(Logger& logger)
    : _logger(announced(logger, "MemoryRedundancySetMRA")) {
    RebuildList();
}

int MemoryRedundancySetMRA::getFirstData(bool, MemoryMRARedundancySetObject& set) {
    _logger.info("getFirstData()");
    return _sets.first(set);
}

int MemoryRedundancySetMRA::getNextData(bool, MemoryMRARedundancySetObject& set) {
    _logger.info("getNextData()");
    return _sets.next(set);
}

bool MemoryRedundancySetMRA::RebuildList() {
    _sets.clear();
    return gVXRDriverIsLoaded ? RebuildListVXR() : RebuildListNonVXR();
}

bool MemoryRedundancySetMRA::RebuildListNonVXR() {
    _logger.info("Entering RebuildList (Non-VXR)");
    return false;
}

bool MemoryRedundancySetMRA::RebuildListVXR() {
    _logger.info("Entering RebuildList (AMP)");
    _RESMEM_CONFIG configuration{};
    _RESMEM_STATUS status{};
    if (!readConfiguration(configuration) || !readRecord(status)) {
        _logger.info("Error in IOCTL call(s) DT_GET_RESILIENT_MEMORY_STATUS/CONFIG");
        return false;
    }
    MemoryMRARedundancySetObject& set = _sets.records.emplace_back(_logger);
    set.setOperatingSpeed(status.memorySpeed);
    set.setAvailableMemory(status.availableMemory);
    set.setTotalMemory(status.totalMemory);
    set.setConfigurationsAvailable(offeredModes(configuration));

    MemoryProtectionMode target = configuredMode(configuration);
    if (!configuration.lockstepConfigured) {
        set.setTargetConfiguration(GetAMPModeStringFromTOS(target));
    } else if (target == PROTECTION_UNKNOWN) {
        target = PROTECTION_ADVANCED_ECC;
        set.setTargetConfiguration(lockstep);
    }
    describeState(set, status.subsystemStatus, target);
    return true;
}
