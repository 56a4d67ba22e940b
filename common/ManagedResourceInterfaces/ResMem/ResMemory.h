#pragma once

#include <pthread.h>

#include <atomic>
#include <mutex>
#include <vector>

#include "Brivo/brivo.h"
#include "Logger/Logger.h"
#include "ManagedResourceInterfaces/ResMem/Records.h"
#include "ManagedResourceInterfaces/ResMem/Tables.h"
#include "ManagedResourceInterfaces/ResMem/Vxr.h"
#include "ManagedResourceInterfaces/SmBios/SmBios.h"

/// The event thread waits on these. It still does when the process exits, so they have no destructors.
extern pthread_mutex_t _Lock;
extern pthread_cond_t _Cond;

void* ResmemEventThread(void* service);
int findVXR();
int oem_messaging_supported();

/// The memory event service: asks the system ROM how the memory is laid out and protected, and looks for
/// memory errors every two minutes. Only one may exist at a time. Any thread may use it.
class ResMemory {
  public:
    /// Whether the ROM can be asked, through the driver or the integrated VXR. The two are alike.
    bool serviceAvailable = false;
    bool vxrAvailable = false;
    bool smbiosRead = false;
    /// The management processor answers in place of the driver, wherever both can.
    bool integratedVxr = false;

    /// Without access to the ROM there is no thread, and every record is refused.
    explicit ResMemory(Logger& logger);
    ~ResMemory();
    ResMemory(ResMemory const&) = delete;
    ResMemory& operator=(ResMemory const&) = delete;

    /// Whether a poll has found a memory error since the last call.
    bool MemoryEventOccured();

    // 1: filled. 0: cleared but for the keys.
    int MemoryGeneric(_RESMEM_STATUS& record);
    int MemoryGeneric(_RESMEM_CONFIG& record);
    int MemoryGeneric(_RESMEM_CART_STATUS& record, int board);
    int MemoryGeneric(_RESMEM_CARTRIDGE_CONFIG& record, int board);
    int MemoryGeneric(_RESMEM_DIMM_STATUS& record, int board, int dimm);
    int MemoryGeneric(_RESMEM_DIMM_CONFIG& record, int board, int dimm);

    // The keys of what the server has, in rising order; there can be gaps. They never change, so need no
    // lock.
    std::vector<unsigned> listedBoards() const;
    std::vector<unsigned> listedSockets(unsigned board) const;

    // The service's SMBIOS structures, which live as long as it does. 1 when one was found.
    int GetSMBIOSRecordByType(unsigned char type, unsigned short index, void** object);
    /// Type 17 by its own handle, type 20 by that of its device; the last of several.
    int GetSMBIOSRecordByHandle(unsigned short handle, void** object, unsigned char type);
    unsigned CountSMBIOSRecordsByType(unsigned char type);

    /// Takes an event that the BMC sent, with its 320 bytes of payload.
    void processSingleBriskMemoryEvent(unsigned short code, unsigned char* payload);

    /// Goes up when the thread begins a wait and when it ends one: it is odd while the thread waits. Read it
    /// under `_Lock`.
    uint32_t waitEdges() const { return _waitEdges; }

  private:
    friend void* ResmemEventThread(void* service);

    // ResMemory.cpp
    void InitializeMemory();
    void StartEventThread();
    void StopEventThread();
    bool IsEventThreadRunning() const { return _threadRunning; }
    void ResmemPollEvents();
    bool _waitForNextPoll();

    // Access.cpp. The calls return 1 on success; on failure 0, with their output untouched.
    bool initVXR();
    void closeVXR();
    int VXRRequest(_CMN_REGISTERS* block);
    bool _call(uint16_t number, uint32_t parameters, _CMN_REGISTERS& block);
    int _callForWord(uint16_t number, unsigned* word);
    int MemoryVXRQuery(unsigned* mode);
    int MemoryVXRGetSubsystemStatus(unsigned* state);
    int MemoryVXRGetBoardStatus(_BOARDSTATUS* status, uint8_t board);
    int MemoryVXRReadSPDByte(_SPDREADDATA* read, uint8_t board, uint8_t dimm, uint16_t offset);
    int MemoryVXRGetCapabilities(unsigned* caps);
    int MemoryVXRGetBoardResiliencyGroups(_SRESILIENCYGROUPS* groups);
    int MemoryVXRGetBoardResiliencyGroups(_SRESILIENCYGROUPS32* answer, uint8_t group);
    int MemoryVXRRbsuConfigMode(unsigned* mode);
    int MemoryVXRGetModuleData(_MODULEDATA* data, uint8_t board, uint8_t dimm);
    int GenVXRGetEvent(_CMN_REGISTERS* event);
    bool GetDimmSPDData(unsigned char* spd, uint8_t board, uint8_t dimm);
    int MemoryiVXRGetSubsystemStatus(unsigned* state);
    int MemoryiVXRGetBoardStatus(_BOARDSTATUS* status, uint8_t board);
    int MemoryiVXRGetModuleData(_MODULEDATA* data, uint8_t holder, uint8_t dimm, MemoryLayout layout);
    void _readIntegratedConfiguration();
    bool AMPGetDimmSPDData(unsigned char* spd, uint8_t unit, uint8_t dimm);
    int _askSubsystemState(unsigned* state);
    int _askBoardState(_BOARDSTATUS* status, unsigned board);
    int _askModuleData(_MODULEDATA* data, unsigned holder, uint8_t dimm);

    // Configuration.cpp
    struct Place {
        unsigned holder;
        unsigned index;
    };
    int GetMemoryConfig();
    int GetMemoryCapabilities();
    int GetMemoryModeConfig();
    MemoryLayout AMPUseCPUNumbers();
    int getMemBoardAndDimmCount(unsigned& first, unsigned& second, unsigned& sockets);
    std::optional<Place> _placeOf(DmiQZTDIMMLocation const& location);
    void _listSockets();
    int GetBoardConfig();
    int AMPGetCPUConfig();
    int GetDimmConfig();
    bool _describeDimm(resmem::Dimm& dimm, uint16_t handle);
    bool _readModule(resmem::Dimm& dimm, unsigned holder);
    unsigned GetSpecificSPDInfo(unsigned holder, unsigned index, unsigned char which);
    unsigned AMPFindDimm(unsigned holder, unsigned dimmNumber);

    // Status.cpp. Once the thread runs, all of it is called under the data lock.
    void GetMemoryStatus();
    void _repeatStatusPass();
    std::vector<uint32_t> _findings() const;
    std::optional<uint32_t> _askDimm(resmem::Dimm& dimm, unsigned holder);
    void GetMemorySubsystemStatus();
    int GetAllBoardStatus();
    int GetSingleBoardStatus(unsigned board);
    void GetAllDimmStatus();
    uint8_t _getDimmStatuses(unsigned holder);
    int GetSingleDimmStatus(unsigned holder, unsigned index, unsigned char* errorCount);
    void AMPGetAllCPUDimmStatus();
    void AMPGetAllProcessorStatus();
    bool AMPCPUHasDimm(unsigned unit);
    void GetMemoryCapacities() { _sumCapacities(); }
    void AMPGetProcessorCapacities() { _sumCapacities(); }
    void _sumCapacities();
    resmem::Amounts _sumDimms(unsigned holder);
    void InitializeBoardStatus() { _initializeStatuses(); }
    void AMPInitializeCPUStatus() { _initializeStatuses(); }
    void _initializeStatuses();
    MemoryBoardStatus AMPGetError() const;
    void AMPMarkBoardError(unsigned holder, MemoryBoardStatus code);
    void _unmirror(unsigned board, unsigned partner);
    unsigned FindBoardMirror(unsigned board);
    unsigned _mirrorByKey(unsigned board) const;
    unsigned _mirrorByGroups(unsigned board);
    unsigned _mirrorByGroupWalk(unsigned board);

    // Events.cpp
    void MemoryProcessEvents();
    void ProcessSingleMemoryEvent(_CMN_REGISTERS* event);
    void _engageMirror(unsigned board, bool markBoard);
    void UpdateSPDByte(_EVENT_SPDBYTEUPDATE_DATA update);
    void getMemErrorReportingStyle();
    void get_MemSDR_RecID();
    bool get_memSensor_errorCount(int initial);
    void processBriskMemEvents_bySDR();

    // Records.cpp. The fillers read the keys from their record; 0: filled, 1: not.
    bool WaitForMemoryInit() const;
    int MemoryGetStatus(_RESMEM_STATUS& record);
    int MemoryGetConfig(_RESMEM_CONFIG& record);
    int MemoryGetBoardStatus(_RESMEM_CART_STATUS& record);
    int MemoryGetBoardConfig(_RESMEM_CARTRIDGE_CONFIG& record);
    int MemoryGetDimmStatus(_RESMEM_DIMM_STATUS& record);
    int MemoryGetDimmConfig(_RESMEM_DIMM_CONFIG& record);
    template <typename Fill>
    int _fill(int holder, Fill const& fill);
    template <typename Record, typename Fill>
    int _fillDimm(Record& record, Fill const& fill);

    bool _hasUnits() const { return _layout != LAYOUT_BOARDS; }
    /// The table of the layout.
    std::span<resmem::Holder> _holders() {
        return _hasUnits() ? std::span<resmem::Holder>(_units) : std::span<resmem::Holder>(_boards);
    }
    std::span<resmem::Holder const> _holders() const {
        return _hasUnits() ? std::span<resmem::Holder const>(_units)
                           : std::span<resmem::Holder const>(_boards);
    }
    /// The number under which the ROM knows the DIMMs of a board or unit.
    uint8_t _callUnit(unsigned holder) const {
        return _layout == LAYOUT_COUNTED_ACROSS ? 0 : static_cast<uint8_t>(holder);
    }

    SmBios _smBios;
    Logger _logger;
    int _vxrHandle = -1;
    uint8_t _integratedConfiguration[8] = {};

    BMC_t _sensorConnection = {};
    /// Null until the connection is open.
    BMC_t* _bmc = nullptr;
    int _sensorIndex = -1;
    uint32_t m_MemErrorCount = 0;
    bool _sensorPolling = false;
    /// Errors are counted by the BMC's memory sensor, not queued by the ROM.
    bool _briskStyle = false;

    // Set once, before the thread starts.
    std::atomic<bool> _memoryInitialized = false;
    std::atomic<bool> _dataReady = false;
    MemoryLayout _layout = LAYOUT_BOARDS;
    unsigned _mostSockets = 0;
    resmem::Capabilities _capabilities = {};
    resmem::ProtectionModes _configuredMode = {};
    resmem::ProtectionModes _currentMode = {};
    uint8_t _memoryType = 0;
    uint16_t _memorySpeed = 0;

    /// Guards the group below. Never held together with `_Lock`.
    std::mutex _dataLock;
    /// The ROM's events name boards in every layout, so the two can't be one.
    std::array<resmem::Holder, resmem::lastBoard + 1> _boards = {};
    std::array<resmem::Holder, resmem::lastUnit + 1> _units = {};
    uint32_t _rawSubsystemState = 0;
    uint32_t _subsystemStatus = 0;
    bool _mirrorEngaged = false;
    resmem::Amounts _memory = {};
    bool _availableIsFrozen = false;
    uint32_t m_EventOccured = 0;
    uint32_t _lastReportedEvent = 0;

    /// The last status pass missed an answer that matters.
    std::atomic<bool> _statusIsIncomplete = false;

    pthread_t _thread = {};
    bool _threadRunning = false;
    // Under `_Lock`.
    bool _stop = false;
    uint32_t _waitEdges = 0;
};
