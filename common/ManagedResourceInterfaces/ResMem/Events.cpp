// The two ways in which a server reports memory errors: a queue of the ROM (Orla style), or the count of a
// BMC sensor (Brisk style).

#include <bit>

#include "ManagedResourceAdapters/SharedBmc.h"
#include "ManagedResourceInterfaces/ResMem/ResMemory.h"

using namespace resmem;

namespace {

enum EventCode : uint16_t { NO_EVENT = 0, CORRECTABLE_ERROR = 1, UNCORRECTABLE_ERROR = 2, SPD_UPDATE = 8 };
enum EventSubcode : uint16_t { MIRROR_ENGAGED = 2, BOARD_RECOVERED = 4 };

uint16_t codeOf(_CMN_REGISTERS const& event) {
    return static_cast<uint16_t>(event.reg[0]);
}

bool isAccepted(uint16_t code) {
    constexpr unsigned acceptedCodes = 0x1BE;
    return code <= SPD_UPDATE && (acceptedCodes >> code & 1) != 0;
}

struct EventLocation {
    uint8_t board;
    /// Whether it names a board of the table well enough to mark it.
    bool counts;
};

EventLocation locationOf(_CMN_REGISTERS const& event, bool systemBoardOnly) {
    auto const [dimm, named, qualifiers, unused] = std::bit_cast<std::array<uint8_t, 4>>(event.reg[1]);
    bool const namesDimm = (qualifiers & 1) != 0;
    if (namesDimm && dimm == 0) {
        // The error concerns no single board.
        return {none, false};
    }
    uint8_t const board = systemBoardOnly && named != none ? 0 : named;
    return {board, board <= lastBoard && !(namesDimm && dimm == none)};
}

uint8_t updated(uint8_t old, _EVENT_SPDBYTEUPDATE_DATA const& update) {
    enum : uint8_t { SET = 1, OR, AND, ADD, SUBTRACT, AND_THEN_OR };
    switch (update.operation) {
        case SET:
            return update.value;
        case OR:
            return old | update.value;
        case AND:
            return old & update.value;
        case ADD:
            return old + update.value;
        case SUBTRACT:
            return old - update.value;
        case AND_THEN_OR:
            return (update.value & old) | update.orValue;
        default:
            return old;
    }
}

bool isMemorySensor(BMC_SDR const& record) {
    constexpr uint8_t memorySensorType = 0x0C;
    return (record.recordType == BMC_SDR_FULL || record.recordType == BMC_SDR_COMPACT) &&
           record.sensorType == memorySensorType;
}

}  // namespace

void ResMemory::MemoryProcessEvents() {
    _logger.info("ResMemory Process Orla Events");
    bool handled = false;
    for (_CMN_REGISTERS event{}; GenVXRGetEvent(&event) && codeOf(event) != NO_EVENT;) {
        _logger.info("VXR Memory Event Detected!!!");
        if (!isAccepted(codeOf(event))) {
            break;
        }
        std::lock_guard const lock(_dataLock);
        ProcessSingleMemoryEvent(&event);
        handled = true;
    }
    if (handled) {
        std::lock_guard const lock(_dataLock);
        ++m_EventOccured;
    }
}

void ResMemory::ProcessSingleMemoryEvent(_CMN_REGISTERS* event) {
    _logger.info("Process Single Memory Event Function Start:");
    EventLocation const location = locationOf(*event, listedBoards() == std::vector{0U});
    auto const subcode = static_cast<uint16_t>(event->reg[0] >> 16);
    switch (codeOf(*event)) {
        case CORRECTABLE_ERROR:
            _logger.info("Correctable Threshold Exceeded");
            if (location.counts) {
                _boards[location.board].status = BOARD_MEMORY_ERROR;
            }
            break;
        case UNCORRECTABLE_ERROR:
            _logger.info("Uncorrectable Error Detected");
            if (subcode == MIRROR_ENGAGED) {
                _engageMirror(location.board, location.counts);
            } else if (subcode == BOARD_RECOVERED && location.board <= lastBoard) {
                _boards[location.board].status = BOARD_NORMAL;
            }
            break;
        case SPD_UPDATE:
            UpdateSPDByte(std::bit_cast<_EVENT_SPDBYTEUPDATE_DATA>(std::array{event->reg[1], event->reg[2]}));
            break;
        default:
            break;
    }
    GetMemoryStatus();
}

void ResMemory::_engageMirror(unsigned board, bool markBoard) {
    _mirrorEngaged = true;
    unsigned const partner = FindBoardMirror(board);
    if (markBoard) {
        _boards[board].status = BOARD_MIRROR_ENGAGED;
    }
    if (markBoard || (board == none && partner == none)) {
        _unmirror(board, partner);
    }
}

void ResMemory::UpdateSPDByte(_EVENT_SPDBYTEUPDATE_DATA update) {
    if (update.board <= lastBoard && update.dimm <= lastDimm) {
        uint8_t& byte = _boards[update.board].dimms[update.dimm].spd[update.offset];
        byte = updated(byte, update);
    }
}

void ResMemory::getMemErrorReportingStyle() {
    _logger.info("ResMemory: getMemErrorReportingStyle() function start");
    _sensorPolling = true;
    m_MemErrorCount = 0;
    get_MemSDR_RecID();
    _briskStyle = _sensorIndex != -1;
    _logger.info(_briskStyle ? "Detected Brisk Style Memory Error Reporting!"
                             : "Detected Orla Style Memory Error Reporting!");
}

void ResMemory::get_MemSDR_RecID() {
    _logger.info("get_MemSDR_RecID(): start");
    _sensorIndex = -1;
    if (int const error = BMC_open(&_sensorConnection, 0, SharedBmc::SENSORS_AND_FRUS); error != 0) {
        _logger.error("get_MemSDR_RecID(): BMC_open() failed %s", BMC_strerror(error));
        return;
    }
    _bmc = &_sensorConnection;
    _logger.info("BMC_open _bmc is 0x%x, nSDRs is %d",
                 static_cast<unsigned>(reinterpret_cast<uintptr_t>(_bmc)), _bmc->recordCount);

    for (uint32_t i = 0; i < _bmc->recordCount; ++i) {
        BMC_SDR const& record = _bmc->records[i];
        if (!isMemorySensor(record)) {
            continue;
        }
        _logger.info("Success: Found Memory Sensor!");
        _logger.info("i%02d: RecType is 0x%x: SensorType is 0x%x; EvRdType is 0x%x", i, record.recordType,
                     record.sensorType, record.eventType);
        _logger.info("    UnitsFlags is 0x%x, UnitsBase is 0x%x, UnitsMod %d, EntityID is 0x%x  ",
                     record.unitsFlags, record.unitsBase, record.unitsModifier, record.entity.id);
        if (record.extension) {
            _sensorIndex = static_cast<int>(i);
            _logger.info("Success! SDR Extension for Memory is found!");
            get_memSensor_errorCount(1);
        } else {
            _sensorIndex = -1;
            _logger.info("Error! No SDR Extension for Memory found!");
        }
    }
}

bool ResMemory::get_memSensor_errorCount(int initial) {
    _logger.info("get_memSensor_errorCount(): start, RecID is %d", _sensorIndex);
    if (_sensorIndex == -1) {
        _logger.info("Error! invalid SDR rec id!");
        return false;
    }
    BMC_reading reading{};
    if (int const error = BMC_sensor_read(_bmc, &_bmc->records[_sensorIndex], &reading); error != 0) {
        if (error == BMC_NO_READING) {
            _logger.info("Error EGAIN in GetSensorReading cmd");
        } else {
            _logger.info("Error %x in GetSensorReading cmd", error);
        }
        return false;
    }
    uint8_t const count = reading.raw[0];
    _logger.info("raw bytes from BMC_sensor_read: 0x%02x 0x%02x 0x%02x 0x%02x", reading.raw[0],
                 reading.raw[1], reading.raw[2], reading.raw[3]);
    _logger.info("m_MemErrorCount is %d,  SensorRdgByte2 is %d", m_MemErrorCount, count);
    if (!initial && (count == m_MemErrorCount || count == 0)) {
        return false;
    }
    m_MemErrorCount = count;
    _logger.info("Updated m_MemErrorCount from IPMI is %d", m_MemErrorCount);
    return !initial;
}

void ResMemory::processBriskMemEvents_bySDR() {
    _logger.info("processBriskMemEvents_bySDR(): start");
    if (get_memSensor_errorCount(0)) {
        _logger.info("Got an error counter update from get_memSensor_errorCount");
        std::lock_guard const lock(_dataLock);
        GetMemoryStatus();
        ++m_EventOccured;
    }
}

void ResMemory::processSingleBriskMemoryEvent(unsigned short code, unsigned char* payload) {
    constexpr unsigned short multiBitError = 3;
    constexpr std::array<unsigned short, 4> mirrorEngagedCodes = {9, 12, 22, 23};
    _logger.info("processSingleBriskMemoryEvent(): start");
    std::lock_guard const lock(_dataLock);
    if (code == multiBitError) {
        _logger.info("EVT_MAIN_MEM_NON_CORR_MULTI");
    } else if (std::ranges::count(mirrorEngagedCodes, code) != 0) {
        _logger.info("EVT_MAIN_MEM_MIRROR_ENGAGED, NON_CORR_MULTI_PROC, Brd %d, Dimm %d", payload[0],
                     payload[1]);
        _mirrorEngaged = true;
    }
    GetMemoryStatus();
}
