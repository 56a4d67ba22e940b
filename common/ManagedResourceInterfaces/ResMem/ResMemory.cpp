#include "ManagedResourceInterfaces/ResMem/ResMemory.h"

#include <sys/time.h>

#include <exception>

#include "ProviderFramework/util/AutoMutex.h"

pthread_mutex_t _Lock = PTHREAD_MUTEX_INITIALIZER;
pthread_cond_t _Cond = PTHREAD_COND_INITIALIZER;

namespace {

constexpr time_t pollSeconds = 120;

bool IVXRSupported(DmiQZTFeatureSupport const& features) {
    return (features.iVXR & 1) != 0;
}

}  // namespace

int findVXR() {
    return 0;
}

int oem_messaging_supported() {
    return 0;
}

void* ResmemEventThread(void* service) {
    static_cast<ResMemory*>(service)->ResmemPollEvents();
    return nullptr;
}

ResMemory::ResMemory(Logger& logger) : _smBios(logger), _logger(logger) {
    _logger.info("ResMemory MRI: cxtor()");
    std::vector<DmiQZTVXR64Info*> services;
    std::vector<DmiQZTFeatureSupport*> features;
    if (_smBios.scan() == 0) {
        smbiosRead = true;
        _smBios.getQZTVXR64Info(services);
        _logger.info("smBios vVXR64Info size is %d", static_cast<int>(services.size()));
        _smBios.getQZTFeatureSupport(features);
    }

    bool const driverOpened = !services.empty() && initVXR();
    integratedVxr = !features.empty() && IVXRSupported(*features.front());
    if (!driverOpened && !integratedVxr) {
        _logger.info("ResMemory MRI: initVXR() failed!");
        return;
    }
    if (driverOpened) {
        _logger.info("ResMemory MRI: initVXR() succeeded!");
    }
    if (integratedVxr) {
        _logger.info("ResMemory MRI: IVXRSupported() succeeded!");
    }
    serviceAvailable = true;
    vxrAvailable = true;

    getMemErrorReportingStyle();
    InitializeMemory();
    StartEventThread();
}

ResMemory::~ResMemory() {
    _logger.info("dxtor() unloading Memory MRI");
    StopEventThread();
    if (_bmc) {
        BMC_close(_bmc);
    }
    closeVXR();
    _logger.info("dxtor() unloading Memory MRI complete");
}

bool ResMemory::MemoryEventOccured() {
    _logger.info("MemoryEventOccured Function start:");
    std::lock_guard const lock(_dataLock);
    if (m_EventOccured == _lastReportedEvent) {
        return false;
    }
    _logger.info("m_EventOccured is %d", m_EventOccured);
    _lastReportedEvent = m_EventOccured;
    return true;
}

void ResMemory::InitializeMemory() {
    _availableIsFrozen = false;
    _dataReady = false;
    if (integratedVxr) {
        _readIntegratedConfiguration();
    }
    // The layout comes from SMBIOS alone: whatever else failed, the sockets are known and can be watched.
    GetMemoryConfig();
    GetMemoryStatus();
    if (_hasUnits()) {
        AMPInitializeCPUStatus();
    } else {
        InitializeBoardStatus();
    }
    _dataReady = true;
    _memoryInitialized = true;
}

void ResMemory::StartEventThread() {
    // An earlier service has destroyed it.
    pthread_cond_init(&_Cond, nullptr);
    if (int const error = pthread_create(&_thread, nullptr, ResmemEventThread, this); error != 0) {
        _logger.error("pthread create error return code: %d", error);
        return;
    }
    _threadRunning = true;
    _logger.info("Memory Event Thread Started");
}

void ResMemory::StopEventThread() {
    _logger.info("Stopping Memory Event Thread ...");
    if (!IsEventThreadRunning()) {
        _logger.info("Memory Event Thread is not running, does not need to be stopped");
        return;
    }
    _logger.info("Waiting for Memory Event Thread thread to stop...");
    {
        TRV::AutoMutex const lock(&_Lock);
        _stop = true;
        pthread_cond_broadcast(&_Cond);
    }
    pthread_join(_thread, nullptr);
    pthread_cond_destroy(&_Cond);
    _logger.info("Memory Event thread has stopped");
    _threadRunning = false;
}

/// False when the thread shall end.
bool ResMemory::_waitForNextPoll() {
    TRV::AutoMutex const lock(&_Lock);
    timeval now{};
    gettimeofday(&now, nullptr);
    timespec const deadline{now.tv_sec + pollSeconds, now.tv_usec * 1000};
    if (!_stop) {
        ++_waitEdges;
        pthread_cond_timedwait(&_Cond, &_Lock, &deadline);
        ++_waitEdges;
    }
    return !_stop;
}

void ResMemory::ResmemPollEvents() {
    while (_waitForNextPoll()) {
        try {
            bool const wasIncomplete = _statusIsIncomplete;
            if (!_briskStyle) {
                MemoryProcessEvents();
            } else if (_sensorPolling) {
                processBriskMemEvents_bySDR();
            }
            if (wasIncomplete && _statusIsIncomplete) {
                _repeatStatusPass();
            }
        } catch (std::exception const& e) {
            // Out of the thread it would end the object manager.
            _logger.error("Memory event poll failed: %s", e.what());
        }
    }
}
