#pragma once

#include <condition_variable>
#include <mutex>
#include <optional>
#include <string>
#include <thread>
#include <vector>

#include "CmpiCpp/CmpiBroker.h"
#include "JobThreadResult.h"
#include "Logger/Logger.h"

namespace TRV {

struct JobThreadArgs {
    Logger logger;
    std::string uri;
    std::vector<std::string> options;
    std::string unpackDir;
    CmpiCpp::CmpiContext threadContext;
};

/// The thread that downloads and flashes a job's package, and the small state that it shares with the job.
///
/// Marker files in "/tmp" show that state to the outside. Anybody can make or remove them, so nothing is
/// decided by them. The thread may still run when the process exits: it uses no static that has a destructor.
class JobThread {
  public:
    /// Returns when the thread is attached to the object manager. Throws std::system_error when there is
    /// none.
    explicit JobThread(JobThreadArgs args);
    /// Asks for the stop, and waits for the thread.
    ~JobThread();

    struct Progress {
        bool downloadDone = false;  // whatever its result; never after a stop
        bool executionDone = false;
    };
    Progress progress() const;
    void acknowledgeDownload();

    /// True when nothing of the package will be unpacked; false when the download has ended before.
    bool requestStop();

    /// Waits for the thread's end. Nothing when it was stopped; throws std::system_error when the wait fails.
    std::optional<JobThreadResult> join();

  private:
    void _jobThreadExecutor() noexcept;
    void attach();
    bool isStopRequested() const;
    /// The point of no return; false when a stop request came first.
    bool endDownload();

    JobThreadArgs const _args;
    /// The thread's until it is joined.
    std::optional<JobThreadResult> _result;

    mutable std::mutex _mutex;
    std::condition_variable _started;
    bool _attached = false;
    bool _stopRequested = false;
    Progress _progress;

    std::thread _thread;
};

}  // namespace TRV
