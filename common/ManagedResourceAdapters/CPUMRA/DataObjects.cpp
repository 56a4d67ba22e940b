/*
 * Turns the SMBIOS structures of a processor and its caches into plain values, and serves them
 * through getters. The constructors do the translating: codes go through small tables, counts and
 * sizes are normalized, and a physical location is put together from designations and the OEM
 * record. Nearly all getters then pass a stored field to `give`, which writes the value and tells
 * by 0 or 1 whether it is known. `getVTStatus` is the exception, as it opens a BMC connection at
 * each call.
 */
#include <cstdlib>
#include <locale>
#include <sstream>

#include "Announced.h"
#include "LookUp.h"
#include "ManagedResourceAdapters/CPUMRA/CPUMRA.h"
#include "ManagedResourceAdapters/CPUMRA/WithBmc.h"
#include "ManagedResourceInterfaces/SmBios/DmiOem.h"
#include "ManagedResourceInterfaces/SmBios/DmiStandard.h"
#include "PhysicalLocation.h"

namespace {

// The getters' second result, next to 0.
constexpr int NO_VALUE = 1;
// Stands in a location's byte for a socket or slot that isn't known, and is also what such a byte
// holds from the start.
constexpr uint8_t UNKNOWN = 0xFF;

// CIM's codes, indexed by those of SMBIOS.
constexpr uint32_t CACHE_TYPES[] = {0, 1, 0, 2, 3, 4};
// SMBIOS's 2 goes to CIM's 0, and the codes above it move down by one: 8 becomes 7.
constexpr uint32_t ASSOCIATIVITIES[] = {0, 1, 0, 2, 3, 4, 5, 6, 7};
// Here the order differs altogether: 0 becomes 3, 1 becomes 2, 2 becomes 4 and 3 becomes 0.
constexpr uint32_t WRITE_POLICIES[] = {3, 2, 4, 0};

// These three are CIM's codes, so compare them with a type that has been translated, not with the
// one from the table.
constexpr uint32_t INSTRUCTION_CACHE = 2;
constexpr uint32_t DATA_CACHE = 3;
constexpr uint32_t UNIFIED_CACHE = 4;

/// The low bits of a location's kind, by level and type.
constexpr std::pair<std::pair<uint32_t, uint32_t>, uint8_t> CACHE_KINDS[] = {
    {{1, DATA_CACHE}, 5},
    {{1, INSTRUCTION_CACHE}, 2},
    {{2, DATA_CACHE}, 6},
    {{2, INSTRUCTION_CACHE}, 3},
};

// SMBIOS codes without a row here, such as 0 and 7, end as unknown.
constexpr std::pair<uint32_t, TRV::operationalStatus> STATUSES[] = {
    {1, TRV::OPSTATUS_OK},       // enabled
    {2, TRV::OPSTATUS_STOPPED},  // disabled by the user
    {3, TRV::OPSTATUS_ERROR},    // disabled by the firmware
    {4, TRV::OPSTATUS_OK},       // idle
};

// The table's size is deduced, so a longer table needs no other change. The cast makes a negative
// code huge, and thus out of range like one past the end; both give 0.
template <size_t size>
uint32_t translate(uint32_t const (&table)[size], int code) {
    return static_cast<size_t>(code) < size ? table[code] : 0;
}

/// The low byte of the number between the two texts with which a designation begins: "Proc 2".
uint8_t numberIn(std::string const& designation, char const* before, char const* behind = "") {
    // "Processor 2 Internal L3 Cache" with the texts "Processor" and " Inter" gives 2. "CPU C"
    // fails at the prefix and gives 255.
    std::string_view const prefix = before;
    if (!designation.starts_with(prefix)) {
        return UNKNOWN;
    }
    char const* const digits = designation.c_str() + prefix.size();
    // `strtoll` skips the blank before the number and leaves `rest` at the first character it
    // didn't use. When there are no digits `rest` stays at `digits`, which tells "no number" from
    // a real 0. An empty `behind` accepts whatever follows.
    char* rest = nullptr;
    long long const number = std::strtoll(digits, &rest, 10);
    return rest != digits && std::string_view(rest).starts_with(behind) ? static_cast<uint8_t>(number)
                                                                        : UNKNOWN;
}

/// A getter writes what it holds, even when that stands for "none".
template <typename Out, typename Value>
int give(Out& out, Value const& value, bool isKnown = true) {
    // Callers inside the adapter rely on this write even without a known value. A count of -1
    // comes out as 4294967295, along with the result 1.
    out = static_cast<Out>(value);
    return isKnown ? 0 : NO_VALUE;
}

}  // namespace

// The level is stored from 1, while SMBIOS counts from 0. Texts are copied into strings, so the
// object doesn't depend on the structure afterwards.
CPUMRACacheObject::CPUMRACacheObject(DmiCache const& cache, uint32_t status)
    : _socketDesignation(cache.socketDesignation),
      _status(status),
      _sizeKB(cache.installedSize),
      _level(cache.cacheLevel + 1U),
      _cacheTypeText(cache.systemCacheTypeStr),
      _cacheType(translate(CACHE_TYPES, cache.systemCacheType)),
      _associativity(translate(ASSOCIATIVITIES, cache.associativity)),
      _writePolicy(translate(WRITE_POLICIES, cache.cachOpMode)) {
    // An installed size of 4 in these units is 256 KB. In the other granularity the number is in
    // KB already.
    constexpr int UNITS_OF_64_KB = 2;
    if (cache.installedSizeGranularity == UNITS_OF_64_KB) {
        _sizeKB *= 64;
    }
    // The bits are added to the 0x20 that marks a cache: a level 1 data cache gets 0x20 | 5 =
    // 0x25. Level 3 and unified caches have no row and keep 0x20. The level and the translated
    // type must be set by now.
    _physLoc.byte[physloc::KIND] |= lookUp(CACHE_KINDS, {_level, _cacheType}, 0);
    _physLoc.byte[physloc::CPU_SOCKET] = numberIn(_socketDesignation, "Processor", " Inter");
}

int CPUMRACacheObject::getStatus(uint32_t& out) const {
    return give(out, _status);
}

int CPUMRACacheObject::getCacheLevel(uint32_t& out) const {
    return give(out, _level);
}

int CPUMRACacheObject::getCurrentCacheType(uint32_t& out) const {
    return give(out, _cacheType);
}

int CPUMRACacheObject::getCurrentCacheType(std::string& out) const {
    return give(out, _cacheTypeText);
}

int CPUMRACacheObject::getAssociativity(uint32_t& out) const {
    return give(out, _associativity);
}

int CPUMRACacheObject::getWritePolicy(uint32_t& out) const {
    return give(out, _writePolicy);
}

int CPUMRACacheObject::getReadPolicy(uint32_t& out) const {
    // Given as known for whatever cache, with CIM's code for an unknown policy, because the
    // constructor keeps nothing about reading.
    return give(out, 0);
}

int CPUMRACacheObject::getBlockSize(uint32_t& out) const {
    return give(out, 1);
}

int CPUMRACacheObject::getBlockNum(uint32_t& out) const {
    // As a block is one byte, this is the size in bytes: 512 KB gives 524288.
    return give(out, _sizeKB * 1024);
}

int CPUMRACacheObject::getLineSize(uint32_t&) const {
    // The argument is left untouched here, unlike in getters that go through `give`.
    return NO_VALUE;
}

int CPUMRACacheObject::getPhysLoc(physloc_t& out) const {
    return give(out, _physLoc);
}

int CPUMRACacheObject::getPhysLoc(std::string& out) const {
    return give(out, physloc::positionText(_physLoc));
}

int CPUMRACacheObject::getSocketDesignation(std::string& out) const {
    return give(out, _socketDesignation);
}

int CPUMRACacheObject::getCacheDescription(std::string& out) const {
    // The text for other types would say nothing useful, so it is left out together with its
    // blank: "Level 1 Cache".
    bool const hasType =
        _cacheType == INSTRUCTION_CACHE || _cacheType == DATA_CACHE || _cacheType == UNIFIED_CACHE;
    return give(out,
                "Level " + std::to_string(_level) + " " + (hasType ? _cacheTypeText + " " : "") + "Cache");
}

CPUMRADataObject::CPUMRADataObject(Logger& logger) : _logger(announced(logger, "CPUMRADataObject")) {}

// Delegates first, so the logger is set up and the members have their defaults before the body
// overwrites them. Whatever the OEM record would have given keeps its default when `oem` is null.
CPUMRADataObject::CPUMRADataObject(Logger& logger, uint32_t number, DmiProcessor const& processor,
                                   DmiQZTCPUInfo const* oem)
    : CPUMRADataObject(logger) {
    constexpr uint16_t CAPABLE_OF_64_BITS = 0x0004;
    constexpr uint8_t IS_BOOTSTRAP = 0x01;

    _procNumber = number;
    _role = processor.processorTypeStr;
    _family = processor.processorFamily;
    _familyDescription = processor.processorFamilyStr;
    _upgradeMethod = processor.processorUpgrade;
    _maxClockSpeed = processor.maxSpeed;
    _currentClockSpeed = processor.currentSpeed;
    _externalClock = processor.externalClock;
    _manufacturer = processor.processorManufacturer;
    _serialNumber = processor.serialNumber;
    _assetTag = processor.assetTag;
    _partNumber = processor.partNumber;
    // A count that the table doesn't give has all bits set, and becomes -1.
    _coreCount = static_cast<int32_t>(processor.coreCount);
    _coreEnabled = static_cast<int32_t>(processor.coreEnabled);
    _threadCount = static_cast<int32_t>(processor.threadCount);
    _uniqueId = processor._handle;
    // A structure without this bit counts as a 32-bit processor, and both widths follow from that.
    _64BitCapable = (processor.characteristics & CAPABLE_OF_64_BITS) != 0;
    _dataWidth = _64BitCapable ? 64 : 32;
    _addressWidth = _dataWidth;
    // The first byte of the processor id holds both numbers: 0xC2 is model 12, stepping 2.
    _stepping = processor.processorId[0] & 0x0FU;
    _model = processor.processorId[0] >> 4U;
    _cpuStatus = processor.cpuStatus;
    // This is the status at the time of the scan. The log may replace it later, while `_cpuStatus`
    // keeps the table's code.
    _operationalStatus = lookUp(STATUSES, _cpuStatus, TRV::OPSTATUS_UNKNOWN);
    // The designation is the fallback, so it has to come before the OEM record, whose socket
    // number wins. The slot has no fallback and stays 255 without a record.
    _physLoc.byte[physloc::CPU_SOCKET] = numberIn(processor.socketDesignation, "Proc");
    if (oem != nullptr) {
        _bootstrap = (oem->oemStatus & IS_BOOTSTRAP) != 0;
        _physLoc.byte[physloc::CPU_SOCKET] = oem->physSocketDesignator;
        _physLoc.byte[physloc::CPU_SLOT] = oem->physSlotDesignator;
    }
    // Must follow the block above, which decides `_bootstrap`. The boot core is taken to be core 0
    // of the bootstrap processor; other processors have none.
    _bootCoreId = _bootstrap ? 0 : UNKNOWN;
}

int CPUMRADataObject::getProcNumber(uint32_t& out) const {
    return give(out, _procNumber);
}

int CPUMRADataObject::getUniqueID(uint32_t& out) const {
    return give(out, _uniqueId);
}

int CPUMRADataObject::getFamily(uint32_t& out) const {
    return give(out, _family);
}

int CPUMRADataObject::getUpgradeMethod(uint32_t& out) const {
    return give(out, _upgradeMethod);
}

int CPUMRADataObject::getCpuStatus(uint32_t& out) const {
    return give(out, _cpuStatus);
}

int CPUMRADataObject::getFamilyDescription(std::string& out) const {
    return give(out, _familyDescription);
}

int CPUMRADataObject::getRole(std::string& out) const {
    return give(out, _role);
}

int CPUMRADataObject::getManufacturer(std::string& out) const {
    return give(out, _manufacturer);
}

int CPUMRADataObject::getSerialNumber(std::string& out) const {
    return give(out, _serialNumber);
}

int CPUMRADataObject::getAssetTag(std::string& out) const {
    return give(out, _assetTag);
}

int CPUMRADataObject::getPartNumber(std::string& out) const {
    return give(out, _partNumber);
}

int CPUMRADataObject::getModel(uint32_t& out) const {
    return give(out, _model);
}

int CPUMRADataObject::getModel(std::string& out) const {
    return give(out, std::to_string(_model));
}

int CPUMRADataObject::getStepping(uint32_t& out) const {
    return give(out, _stepping);
}

int CPUMRADataObject::getStepping(std::string& out) const {
    return give(out, std::to_string(_stepping));
}

int CPUMRADataObject::getCpuDescription(std::string& out) const {
    std::ostringstream text;
    // Keeps the text the same under whatever global locale: a point as the decimal sign and no
    // grouping of digits.
    text.imbue(std::locale::classic());
    // The speed in MHz is divided as a float, so 2933 prints as 2.933 and 3000 as 3.
    text << "Manufacturer: " << _manufacturer << (_manufacturer == "Intel" ? "(R) " : " ")
         << "Family: " << _familyDescription << " " << static_cast<float>(_currentClockSpeed) / 1000
         << "GHz (x86 Family " << _family << " Model " << _model << " Stepping " << _stepping << ")";
    return give(out, text.str());
}

int CPUMRADataObject::getDataWidth(uint32_t& out) const {
    return give(out, _dataWidth);
}

int CPUMRADataObject::getAddressWidth(uint32_t& out) const {
    return give(out, _addressWidth);
}

int CPUMRADataObject::get64BitCapable(bool& out) const {
    return give(out, _64BitCapable);
}

int CPUMRADataObject::getMaxClockSpeed(uint32_t& out) const {
    return give(out, _maxClockSpeed, _maxClockSpeed != 0);
}

int CPUMRADataObject::getCurrentClockSpeed(uint32_t& out) const {
    return give(out, _currentClockSpeed, _currentClockSpeed != 0);
}

int CPUMRADataObject::getExternalClock(uint32_t& out) const {
    return give(out, _externalClock, _externalClock != 0);
}

int CPUMRADataObject::getCoreCount(uint32_t& out) const {
    // The field is signed so that this one test catches both 0 and the -1 of a count the table
    // doesn't give.
    return give(out, _coreCount, _coreCount > 0);
}

int CPUMRADataObject::getCoreEnabled(uint32_t& out) const {
    return give(out, _coreEnabled, _coreEnabled > 0);
}

int CPUMRADataObject::getThreadCount(uint32_t& out) const {
    return give(out, _threadCount, _threadCount > 0);
}

int CPUMRADataObject::getBootstrap(bool& out) const {
    return give(out, _bootstrap);
}

int CPUMRADataObject::getBootCoreId(uint32_t& out) const {
    return give(out, _bootCoreId, _bootCoreId != UNKNOWN);
}

int CPUMRADataObject::getSocketId(uint32_t& out) const {
    return give(out, _physLoc.byte[physloc::CPU_SOCKET], _physLoc.byte[physloc::CPU_SOCKET] != physloc::NONE);
}

int CPUMRADataObject::getSlotId(uint32_t& out) const {
    return give(out, _physLoc.byte[physloc::CPU_SLOT], _physLoc.byte[physloc::CPU_SLOT] != physloc::NONE);
}

int CPUMRADataObject::getPhysLoc(physloc_t& out) const {
    return give(out, _physLoc);
}

int CPUMRADataObject::getPhysLoc(std::string& out) const {
    return give(out, physloc::positionText(_physLoc));
}

int CPUMRADataObject::getOperationalStatus(TRV::operationalStatus& out) const {
    return give(out, _operationalStatus);
}

int CPUMRADataObject::setOperationalStatus(TRV::operationalStatus status) {
    // Changes this object alone. Copies handed out earlier keep their status, so a caller sees a
    // new one at its next walk.
    _operationalStatus = status;
    return 0;
}

int CPUMRADataObject::getVTStatus(bool& enabled) const {
    constexpr size_t FEATURES = 12;
    constexpr uint8_t VIRTUALIZATION = 0x04;

    // Set before anything can fail: the method returns 0 on all its paths, so a failure shows as
    // false and in the log.
    enabled = false;
    bool const opened = withBmc([&](BMC_t& bmc) {
        // Zeroed because a variable shorter than 13 bytes leaves the byte tested below unwritten,
        // which then reads as switched off.
        uint8_t variable[256] = {};
        uint16_t size = sizeof variable;
        if (BMC_EV_get(&bmc, "TDSBKT", variable, &size) != 0) {
            _logger.info("Couldn't get EV for VTStatus info, using 0");
            // Leaves the lambda only. `withBmc` still returns true, so the message about opening
            // isn't logged as well.
            return;
        }
        enabled = (variable[FEATURES] & VIRTUALIZATION) != 0;
        _logger.info("is Virtualization Status: %d", enabled);
    });
    if (!opened) {
        _logger.info("Couldn't open BMC for VTStatus info, using 0");
    }
    return 0;
}

// This getter and the ones after it return 1 without writing their argument.
int CPUMRADataObject::getLoadPercentage(uint32_t&) const {
    return NO_VALUE;
}

int CPUMRADataObject::getFirmwareVersion(std::string&) const {
    return NO_VALUE;
}

int CPUMRADataObject::getScratchRAMProductName(std::string&) const {
    return NO_VALUE;
}

int CPUMRADataObject::getScratchRAMSerialNumber(std::string&) const {
    return NO_VALUE;
}

int CPUMRADataObject::getScratchRAMPartNumber(std::string&) const {
    return NO_VALUE;
}
