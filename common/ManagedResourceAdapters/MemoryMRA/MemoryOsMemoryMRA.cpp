#include <span>

#include "ManagedResourceAdapters/MemoryMRA/Sources.h"
#include "ManagedResourceAdapters/Texts.h"

namespace {

constexpr uint64_t kilobyte = 1024;
constexpr uint64_t megabyte = 1024 * kilobyte;

uint64_t bytesOf(DmiMemoryDevice const& device) {
    constexpr uint16_t inKilobytes = 0x8000;
    return (device.size & inKilobytes) != 0 ? (device.size - inKilobytes) * kilobyte
                                            : sizeOf(device) * megabyte;
}

void setSize(MemoryMRAOsMemoryObject& memory, uint64_t bytes, uint64_t endingAddress) {
    memory.setBlockSize(1);
    memory.setNumberOfBlocks(bytes);
    memory.setConsumableBlocks(bytes);
    memory.setEndingAddress(endingAddress);
}

MemoryCondition conditionOf(uint16_t status) {
    switch (status) {
        case MEMORY_OK:
            return {MEMORY_HEALTH_OK, {MEMORY_OK}, {"System memory status: OK"}};
        case MEMORY_DEGRADED:
            return {MEMORY_HEALTH_DEGRADED, {MEMORY_DEGRADED}, {"System memory status: Degraded"}};
        default:
            return {MEMORY_HEALTH_UNKNOWN, {MEMORY_UNKNOWN}, {"System memory status: Unknown"}};
    }
}

uint16_t statusOfDimms(MemoryBoardSlotMRA& boards) {
    uint16_t status = MEMORY_OK;
    for (unsigned i = 0; i < boards.GetCount(); ++i) {
        for (MemoryMRAMemModuleSlotObject const& module : boards[i]->_memoryModules) {
            if (std::vector<uint16_t> own; module.getOperationalStatus(own) == 0) {
                status = foldModuleStatus(status, own.front());
            }
        }
    }
    return status;
}

}  // namespace

MemoryOsMemoryMRA::MemoryOsMemoryMRA(Logger& logger) : _logger(announced(logger, "MemoryOsMemoryMRA")) {
    RebuildList();
}

MemoryOsMemoryMRA::~MemoryOsMemoryMRA() {
    _releaseBMCConnection();
}

int MemoryOsMemoryMRA::getFirstData(bool, MemoryMRAOsMemoryObject& memory) {
    _logger.info("getFirstData()");
    return _memory.first(memory);
}

int MemoryOsMemoryMRA::getNextData(bool, MemoryMRAOsMemoryObject& memory) {
    _logger.info("getNextData()");
    return _memory.next(memory);
}

bool MemoryOsMemoryMRA::RebuildList() {
    _memory.clear();
    return gVXRDriverIsLoaded ? RebuildListVXR() : RebuildListNonVXR();
}

void MemoryOsMemoryMRA::_add(uint64_t bytes, uint64_t endingAddress, uint16_t status) {
    constexpr uint16_t readAndWrite = 3;
    MemoryMRAOsMemoryObject& memory = _memory.records.emplace_back(_logger);
    memory.setPurpose("System Memory");
    memory.setAccess(readAndWrite);
    memory.setStartingAddress(0);
    memory.setPrimordial(true);
    memory.setSequentialAccess(false);
    memory.setVolatile(true);
    setSize(memory, bytes, endingAddress);
    setCondition(memory, conditionOf(status));
}

bool MemoryOsMemoryMRA::RebuildListVXR() {
    _logger.info("Entering RebuildList (AMP)");
    _RESMEM_STATUS status{};
    if (!readRecord(status)) {
        _logger.info("Error in IOCTL call DT_GET_RESILIENT_MEMORY_STATUS");
        return false;
    }
    uint64_t const bytes = status.totalMemory * megabyte;
    MemoryBoardSlotMRA boards(_logger);
    _add(bytes, bytes == 0 ? 0 : (bytes - 1) / kilobyte, statusOfDimms(boards));
    return true;
}

bool MemoryOsMemoryMRA::RebuildListNonVXR() {
    _logger.info("Entering RebuildList (Non-VXR)");
    MemoryStructures const smBios(_logger);
    uint64_t sizeWords = 0;
    uint64_t bytes = 0;
    for (DmiPhysMemoryArray const* array : smBios.arrays) {
        for (DmiMemoryDevice const* device : smBios.systemDevicesOf(*array)) {
            sizeWords += sizeOf(*device);
            bytes += bytesOf(*device);
        }
    }
    if (smBios.wereRead) {
        _add(bytes, sizeWords == 0 ? 0 : (sizeWords - 1) * kilobyte);
    }
    if (!isX86(_logger)) {
        RebuildListBMC();
    }
    if (_memory.records.empty()) {
        return false;
    }
    // A BMC that knows of no DIMMs doesn't make the memory go away.
    MemoryMRAOsMemoryObject& memory = _memory.records.front();
    if (uint64_t blocks = 0; memory.getNumberOfBlocks(blocks) == 0 && blocks == 0 && bytes != 0) {
        setSize(memory, bytes, bytes / kilobyte);
    }
    return true;
}

bool MemoryOsMemoryMRA::RebuildListBMC() {
    _logger.info("Entering RebuildList (BMC)");
    return withBmc(_logger, [this](BMC_t& bmc) {
        _logger.info("built from FRUs");
        uint64_t megabytes = 0;
        if (isCellular(bmc)) {
            for (Cell const& cell : ownCells(bmc, _logger)) {
                megabytes += cell.megabytes();
            }
        }
        megabytes += _megabytesOfFrus(bmc);
        _memory.clear();
        _add(megabytes * megabyte, megabytes * kilobyte);
    });
}

uint64_t MemoryOsMemoryMRA::_megabytesOfFrus(BMC_t& bmc) const {
    uint64_t megabytes = 0;
    for (BMC_SDR const& record : std::span(bmc.records, bmc.recordCount)) {
        if (!locatesFru(record, ENTITY_DIMM)) {
            continue;
        }
        std::string const name = boundedText(record.name);
        if (isCellular(bmc)) {
            _logger.warn("DIMM FRU[%s] found on cellular platform OSMemoryMRA may be incorrect",
                         name.c_str());
        }
        Fru const fru(bmc, record);
        if (fru.result != 0) {
            continue;
        }
        if (fru.spdFormat == SPD_DDR_OR_DDR2 || fru.spdFormat == SPD_DDR3) {
            megabytes += fru.megabytes();
        } else {
            _logger.error("FRU [%s]: unexpected memory FRU type %d. Total Memory size may be incorrect.",
                          name.c_str(), fru.spdFormat);
        }
    }
    return megabytes;
}
