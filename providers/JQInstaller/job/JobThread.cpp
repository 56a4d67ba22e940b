#include "JobThread.h"

#include <unistd.h>

#include "../Files.h"
#include "Download.h"
#include "Flasher.h"
#include "ProviderFramework/util/ThreadContext.h"

namespace TRV {

namespace {

constexpr char THREAD_ATTACHED[] = "/tmp/threadAttached";
constexpr char DOWNLOAD_DONE[] = "/tmp/downloadDone";
constexpr char EXECUTION_DONE[] = "/tmp/executionDone";
constexpr char CANCEL_REQUESTED[] = "/tmp/cancelRequested";

void setMarker(char const* marker) noexcept {
    OpenFile::afresh(marker);
}

/// An exception that left the thread would end the object manager.
template <typename Step>
void survive(Step const& step) noexcept {
    try {
        step();
    } catch (...) {
        // The job's result tells of it; there may be no memory for a log line.
    }
}

}  // namespace

JobThread::JobThread(JobThreadArgs args) : _args(std::move(args)) {
    for (char const* const marker : {THREAD_ATTACHED, DOWNLOAD_DONE, EXECUTION_DONE, CANCEL_REQUESTED}) {
        unlink(marker);
    }
    _args.logger.info("Thread setup");
    _args.logger.info("Start Thread");
    std::unique_lock lock(_mutex);
    _thread = std::thread(&JobThread::_jobThreadExecutor, this);
    _started.wait(lock, [this] { return _attached || _progress.executionDone; });
    unlink(THREAD_ATTACHED);
}

JobThread::~JobThread() {
    if (_thread.joinable()) {
        requestStop();
        _thread.join();
        unlink(DOWNLOAD_DONE);
        unlink(EXECUTION_DONE);
    }
}

JobThread::Progress JobThread::progress() const {
    std::lock_guard const lock(_mutex);
    return _progress;
}

void JobThread::acknowledgeDownload() {
    unlink(DOWNLOAD_DONE);
}

bool JobThread::requestStop() {
    std::lock_guard const lock(_mutex);
    if (_progress.downloadDone) {
        return false;
    }
    _stopRequested = true;
    if (!_progress.executionDone) {
        setMarker(CANCEL_REQUESTED);
    }
    return true;
}

std::optional<JobThreadResult> JobThread::join() {
    _thread.join();
    unlink(EXECUTION_DONE);
    return _result;
}

bool JobThread::isStopRequested() const {
    std::lock_guard const lock(_mutex);
    return _stopRequested;
}

bool JobThread::endDownload() {
    std::lock_guard const lock(_mutex);
    if (_stopRequested) {
        return false;
    }
    setMarker(DOWNLOAD_DONE);
    _progress.downloadDone = true;
    return true;
}

void JobThread::attach() {
    Logger const& logger = _args.logger;
    logger.info("::_jobThreadExecutor");
    logger.info("Command options %zu", _args.options.size());
    for (size_t i = 0; i < _args.options.size(); ++i) {
        logger.info("Option[%zu]: %s", i, _args.options[i].c_str());
    }
    logger.info("::_jobThreadExecutor");
    logger.info("attaching thread");
    attachThread(_args.threadContext);
    logger.info("done attaching thread");

    std::lock_guard const lock(_mutex);
    setMarker(THREAD_ATTACHED);
    _attached = true;
    _started.notify_all();
}

void JobThread::_jobThreadExecutor() noexcept {
    Logger const& logger = _args.logger;
    // Each step's result begins as what an exception makes of it.
    JobThreadResult result(JOB_COULD_NOT_RUN, "Failed to download file. Unexpected exception");
    survive([&] {
        attach();
        result = _doDownload(logger, _args.uri, [this] { return isStopRequested(); });
        logger.info("done with download, result: %d, resultStr: %s", result.code, result.text);
    });

    bool const stopped = !endDownload();
    if (!stopped) {
        survive([&] { logger.info("send download done condition"); });
        if (result.code == JOB_SUCCEEDED) {
            result = {FLASH_FAILED, "Failed to execute Updex: unexpected exception"};
            survive([&] {
                logger.info("download worked, trying execute");
                unlink(COMPONENT_LOG);
                result = _executeFlasher(logger, _args.uri, _args.unpackDir, _args.options);
                logger.info("done with execute, result: %d, resultStr: %s", result.code, result.text);
            });
        }
        _result = result;
    }
    survive([&] { logger.info(stopped ? "exiting thread due to cancel request" : "exiting thread"); });

    std::lock_guard const lock(_mutex);
    if (stopped) {
        unlink(CANCEL_REQUESTED);
    }
    setMarker(EXECUTION_DONE);
    _progress.executionDone = true;
    _started.notify_all();
}

}  // namespace TRV
