#include "TRV_ExecutiveStatus.h"

#include "Executive.h"

namespace TRV {

TRV_ExecutiveStatus::TRV_ExecutiveStatus(Logger const& logger, Executive const& executive)
    : ManagedInstance(logger, "TRV_ExecutiveStatus"), _executive(executive) {}

void TRV_ExecutiveStatus::keys(KeyWriter& key) {
    key.text("InstanceID", className());
}

void TRV_ExecutiveStatus::properties(PropertyWriter& property) {
    ExecutiveState const state = _executive.state();
    auto const all = [&state]<typename T>(T ExecutiveWorker::*field) {
        std::vector<T> values;
        for (ExecutiveWorker const& worker : state.workers) {
            values.push_back(worker.*field);
        }
        return values;
    };
    property.keys()
        .boolean("IsRunning", _executive.isRunning())
        .text("StartupStatus", state.startupStatus)
        .uint64("StartupTime", state.startupTime / 1000)
        .uint64("ElapsedTimeRunning", state.tickCount)
        .texts("WorkerProviderName", all(&ExecutiveWorker::providerName))
        .texts("WorkerClassName", all(&ExecutiveWorker::className))
        .texts("WorkerNameSpace", all(&ExecutiveWorker::nameSpace))
        .uint32s("WorkerPollInterval", all(&ExecutiveWorker::pollInterval))
        .uint32s("WorkerLastCall", all(&ExecutiveWorker::lastCall))
        .uint32s("WorkerPassStatusCount", all(&ExecutiveWorker::passStatusCount))
        .uint32s("WorkerFailStatusCount", all(&ExecutiveWorker::failStatusCount))
        .uint32s("WorkerExceptionCount", all(&ExecutiveWorker::exceptionCount))
        .uint64s("WorkerLastTime", all(&ExecutiveWorker::lastTime))
        .uint64s("WorkerMaxTime", all(&ExecutiveWorker::maxTime));
}

}  // namespace TRV
