#include "Executive.h"

#include <algorithm>
#include <chrono>
#include <system_error>

#include "CmpiCpp/CmpiMBService.h"
#include "CmpiCpp/CmpiStatus.h"
#include "IndicationSubscription.h"
#include "ProviderFramework/util/AutoMutex.h"
#include "ProviderFramework/util/Names.h"
#include "ProviderFramework/util/TRVUtil.h"
#include "ProviderFramework/util/ThreadContext.h"

namespace TRV {

using CmpiCpp::CmpiContext;
using CmpiCpp::CmpiMBService;
using CmpiCpp::CmpiStatus;

namespace {

constexpr auto TICK = std::chrono::seconds(1);
constexpr uint64_t TICKS_BEFORE_SUBSCRIPTION = 29;

class Stopwatch {
  public:
    uint64_t microseconds() const {
        return std::chrono::duration_cast<std::chrono::microseconds>(Clock::now() - _start).count();
    }

  private:
    using Clock = std::chrono::steady_clock;
    Clock::time_point const _start = Clock::now();
};

ExecutiveWorker toWorker(CmpiCpp::CmpiInstance const& autostart) {
    return {
        .providerName = autostart.getProperty("ProviderName").as<std::string>(),
        .className = autostart.getClassName().str(),
        .nameSpace = autostart.getProperty("WorkerMethodNameSpace").as<std::string>(),
        .pollInterval = autostart.getProperty("WorkerPollInterval").as<uint16_t>(),
        .lastCall = autostart.getProperty("WorkerPollIntervalStagger").as<uint16_t>(),
    };
}

}  // namespace

void Executive::start(CmpiContext const& context) {
    _logger.info("starting TRVExecutive ...");
    // Asked first without the lock, which a stop holds while it waits for the thread's own requests.
    if (_running || !startThread(context)) {
        _logger.error("attempting to restart an already running executive!");
    }
}

bool Executive::startThread(CmpiContext const& context) {
    AutoMutex const lock(&_threadMutex);
    if (_running.exchange(true)) {
        return false;
    }
    try {
        _thread = std::thread(&Executive::run, this, prepareThreadContext(context));
    } catch (std::system_error const& failure) {
        _running = false;
        _logger.error("pthread create error return code: %d", failure.code().value());
        return true;
    } catch (...) {
        _running = false;
        throw;
    }
    _logger.info("executive started");
    return true;
}

void Executive::stop() {
    _logger.info("stopping executive ...");
    AutoMutex const lock(&_threadMutex);
    if (!_thread.joinable()) {
        _logger.info("executive not running, does not need to be stopped");
        return;
    }
    _logger.info("waiting for executive thread to stop...");
    _shutdown = true;
    _thread.join();
    _shutdown = false;
    _running = false;
    _logger.info("excutive thread has stopped");
}

ExecutiveState Executive::state() const {
    AutoMutex const lock(&_stateMutex);
    return _state;
}

template <typename T>
void Executive::set(T& field, std::type_identity_t<T> value) {
    AutoMutex const lock(&_stateMutex);
    field = std::move(value);
}

template <typename Step>
void Executive::survive(Step const& step) const noexcept {
    try {
        step();
    } catch (...) {
        try {
            _logger.error("exception in the executive thread, going on");
        } catch (...) {
            // Not even the memory for a line is left.
        }
    }
}

void Executive::run(CmpiContext const& context) noexcept {
    survive([&] {
        set(_state.startupStatus, "OK");
        _logger.info("executive thread started");
    });
    if (!attachThread(context)) {
        return survive([&] {
            _logger.error("CMPI attach thread failure, exiting thread");
            set(_state.startupStatus, "CMPI attach thread failure at initialization, exiting pthread");
        });
    }
    for (bool subscribed = false;;) {
        std::this_thread::sleep_for(TICK);
        set(_state.tickCount, _state.tickCount + 1);
        if (_shutdown) {
            return survive([&] { _logger.info("executive shutdown detected, exiting thread"); });
        }
        bool givenUp = false;
        survive([&] { givenUp = _state.workers.empty() && !_findWorkers(context); });
        if (givenUp) {
            return survive([&] { _logger.error("_findWorkers::failed with an error"); });
        }
        if (!subscribed && _state.tickCount > TICKS_BEFORE_SUBSCRIPTION) {
            survive([&] {
                autoIndicationSubscribe(_logger, context);
                subscribed = true;
            });
        }
        for (ExecutiveWorker& worker : _state.workers) {
            survive([&] {
                ExecutiveWorker changed = worker;
                countTick(changed, context);
                set(worker, std::move(changed));
            });
        }
    }
}

bool Executive::_findWorkers(CmpiContext const& context) {
    std::vector<ExecutiveWorker> workers;
    std::string failure;
    try {
        auto const path = CmpiCpp::makeCmpiObjectPath(TRVUtil::getBroker(), NAMESPACE, "TRV_AutoStart",
                                                      TRVUtil::getHostName());
        Stopwatch const stopwatch;
        auto found = CmpiMBService(TRVUtil::getBroker(), _logger).enumInstances(context, path);
        set(_state.startupTime, stopwatch.microseconds());
        _logger.info("executive up call for provider autostart success");
        while (found.hasNext()) {
            workers.push_back(toWorker(found.getNext().as<CmpiCpp::CmpiInstance>()));
        }
    } catch (CmpiStatus const& status) {
        _logger.error("exception: %s", status.str().c_str());
        failure = "_findWorkers::CmpiStatus exception has occured :" + status.str();
    } catch (...) {
        _logger.error("executive up call for provider autostart failed");
        failure = "_findWorkers::general exception has occured";
    }
    // Those found before a failure stay.
    set(_state.workers, std::move(workers));
    if (!failure.empty()) {
        set(_state.startupStatus, failure);
        return false;
    }
    _logger.info("done finding auto started providers");
    for (int i = 0; ExecutiveWorker const& worker : _state.workers) {
        _logger.info("[%d] %s,%s,%s,%u,%u", i++, worker.providerName.c_str(), worker.nameSpace.c_str(),
                     worker.className.c_str(), worker.pollInterval, worker.lastCall);
    }
    return true;
}

void Executive::countTick(ExecutiveWorker& worker, CmpiContext const& context) const {
    if (worker.lastCall + 1 < worker.pollInterval) {
        ++worker.lastCall;
    } else {
        worker.lastCall = 0;
        performWork(worker, context);
    }
}

void Executive::performWork(ExecutiveWorker& worker, CmpiContext const& context) const {
    try {
        CMPIBroker const* const broker = TRVUtil::getBroker();
        auto path =
            CmpiCpp::makeCmpiObjectPath(broker, worker.nameSpace, worker.className, TRVUtil::getHostName());
        path.addKey("ProviderName", worker.providerName);
        std::string const call =
            worker.providerName + ":" + worker.nameSpace + ":" + worker.className + ":" + METHOD_PERFORM_WORK;
        _logger.info("starting %s", call.c_str());

        auto out = CmpiCpp::makeCmpiArgs(broker);
        Stopwatch const stopwatch;
        auto const answer =
            CmpiMBService(broker, _logger)
                .invokeMethod(context, path, METHOD_PERFORM_WORK, CmpiCpp::makeCmpiArgs(broker), out);
        worker.lastTime = stopwatch.microseconds();
        worker.maxTime = std::max(worker.maxTime, worker.lastTime);

        auto const status = answer.as<uint32_t>();
        ++(status == 0 ? worker.passStatusCount : worker.failStatusCount);
        _logger.info("%s %s status:%d", status == 0 ? "success" : "fail", call.c_str(),
                     static_cast<int>(status));
    } catch (CmpiStatus const& status) {
        _logger.error("exception: %s", status.str().c_str());
        ++worker.exceptionCount;
    } catch (...) {
        _logger.error("unknown exception getting instances from enumerated list");
        ++worker.exceptionCount;
    }
}

}  // namespace TRV
