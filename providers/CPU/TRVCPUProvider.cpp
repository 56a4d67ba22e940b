/*
 * Builds the instances of each processor once, in the constructor, and checks the processors on
 * every refresh. The constructor walks the collection; for each processor addProcessor adds the
 * device, chip, socket and caches with the links between them, and addCores adds the cores and
 * threads. An instance is added before the association that joins it, because the association is
 * given its ends. Later, refresh queues alerts and posts the collection's status to the outbox.
 */
#include "TRVCPUProvider.h"

#include "CPUAlerts.h"
#include "CPUAssociations.h"
#include "ProviderFramework/provider/Plugin.h"

namespace TRV {

Plugin const plugin = {
    .provider = "TRVCPU",
    .autostart = "TRV_AutoStartCPU",
    .interval = 30,
    .stagger = 2,
    .create = create<TRVCPUProvider>,
};

TRVCPUProvider::TRVCPUProvider(CmpiCpp::CmpiBroker const& broker, Logger const& logger)
    : PolledProvider(broker, logger, {.unknownMethod = UnknownMethod::Throws}), _sender(_logger, CPU_ALERTS) {
    _logger.info("cxtor()");
    _logger.info("_cmpiManagedInstanceFactory");
    // Must be set before the walk below, which runs on it, and before addProcessor, which links
    // each processor to it.
    _collection = add<TRV_ProcessorCollection>();
    add<TRV_HostedProcessorCollection>(ComputerSystemEnd(), _collection);
    _collection->eachProcessor(_logger, [&](CPUMRADataObject const& data) {
        // eachProcessor reuses one data object for all processors, so a copy is made here. The
        // parts of one processor share that copy.
        addProcessor(std::make_shared<CPUMRADataObject const>(data));
    });
}

TRVCPUProvider::~TRVCPUProvider() {
    _logger.info("dxtor()");
}

void TRVCPUProvider::addProcessor(ProcessorData const& data) {
    auto const processor = add<TRV_Processor>(data);
    add<TRV_SystemProcessor>(processor, ComputerSystemEnd());
    add<TRV_MemberOfProcessorCollection>(_collection, processor);
    add<TRV_ProcessorElementCapabilities>(processor, add<TRV_ProcessorCapabilities>(data));

    auto const chip = add<TRV_ProcessorChip>(data);
    add<TRV_RealizesProcessor>(chip, processor);
    add<TRV_ProcessorElementLocation>(add<TRV_ProcessorLocation>(data), chip);
    add<TRV_SystemPhysicalProcessor>(chip, ChassisEnd());

    for (CPUMRACacheObject const& cache : data->_caches) {
        add<TRV_AssociatedProcessorCacheMemory>(add<TRV_CacheMemory>(data, cache), processor);
    }
    addCores(data, processor);
}

void TRVCPUProvider::addCores(ProcessorData const& data, std::shared_ptr<TRV_Processor> const& processor) {
    // Without a core count there are no cores, and so no threads.
    uint32_t const cores = ask(*data, &CPUMRADataObject::getCoreCount).value_or(0);
    for (uint32_t coreNumber = 1; coreNumber <= cores; ++coreNumber) {
        auto const core = add<TRV_ProcessorCore>(data, coreNumber);
        add<TRV_ProcessorCoreComponent>(processor, core);
        // Inside the loop `cores` is at least 1, which the division in threadsPerCore relies on.
        uint32_t const threads = threadsPerCore(*data, cores);
        for (uint32_t threadNumber = 1; threadNumber <= threads; ++threadNumber) {
            add<TRV_HWThreadComponent>(core, add<TRV_HardwareThread>(data, coreNumber, threadNumber));
        }
    }
}

// Gives a number only when the threads divide evenly among the cores: 8 threads on 4 cores give 2.
// Both 6 on 4, with 2 left over, and 2 on 4 give 0, and the cores are then published without
// threads.
uint32_t TRVCPUProvider::threadsPerCore(CPUMRADataObject const& data, uint32_t cores) const {
    auto const threads = ask(data, &CPUMRADataObject::getThreadCount);
    if (!threads) {
        return 0;
    }
    uint32_t const number = ask(data, &CPUMRADataObject::getProcNumber).value_or(0);
    if (*threads < cores) {
        _logger.warn("threads per processor is less than max cores! threads: %u maxcores: %u proc: %u",
                     *threads, cores, number);
        return 0;
    }
    if (*threads % cores != 0) {
        // The doubled percent sign prints as a single one.
        _logger.warn("threads %% cores != 0, threads: %u cores: %u proc: %u", *threads, cores, number);
        return 0;
    }
    return *threads / cores;
}

uint32_t TRVCPUProvider::refresh(CmpiCpp::CmpiContext const&, Outbox& outbox) {
    _logger.info("::_backgroundWorker");
    // The queue takes the indication switch with it, and checkStatus asks it through isEnabled.
    AlertQueue const alerts(_sender, outbox, indicationsEnabled());
    _instances.each<TRV_Processor>([&](auto const& processor) { processor->checkStatus(alerts, _logger); });
    if (heartBeatsEnabled()) {
        alerts.add({.event = EVENT_HEARTBEAT});
    }
    outbox.postStatus(_collection->getInstance());
    return 0;
}

}  // namespace TRV
