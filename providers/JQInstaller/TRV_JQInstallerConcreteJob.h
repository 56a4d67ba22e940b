#pragma once

#include <cstdint>
#include <ctime>
#include <memory>
#include <string>

#include "Files.h"
#include "InstallRequest.h"
#include "ProviderFramework/model/ManagedInstance.h"

namespace TRV {

class JobThread;
struct JobThreadResult;

inline constexpr char METHOD_GET_DETAILED_STATUS[] = "GetDetailedStatus";
inline constexpr char METHOD_GET_DISCOVERY_DATA[] = "GetDiscoveryData";
inline constexpr char METHOD_REQUEST_STATE_CHANGE[] = "RequestStateChange";

enum class JobState : uint16_t {
    Starting = 3,
    Running = 4,
    Completed = 7,
    Terminated = 8,
    Killed = 9,
    Exception = 10
};

/// One installation or discovery. Its thread does the work; the job learns of it when it is polled, and keeps
/// the result and its files for a quarter of an hour. Used under the provider's lock only.
class TRV_JQInstallerConcreteJob : public ManagedInstance {
  public:
    static constexpr char CLASS_NAME[] = "TRV_JQInstallerConcreteJob";

    /// Removes what a job of the same number has left before a restart.
    TRV_JQInstallerConcreteJob(Logger const& logger, InstallRequest request, uint32_t jobNumber);
    /// Stops a download, and waits for a flash step.
    ~TRV_JQInstallerConcreteJob() override;

    void startJob(CmpiCpp::CmpiContext const& threadContext);
    /// Takes over the thread's progress and result. True when the job has expired.
    bool manageDynamic();
    bool isActive() const { return _jobState == JobState::Starting || _jobState == JobState::Running; }
    /// All flash libraries write their status under one name; from now on it is another job's.
    void giveUpComponentLog();

    void invokeMethod(CmpiCpp::CmpiName const& method, CmpiCpp::CmpiArgs const& in,
                      CmpiCpp::CmpiMethodResult& result) override;

  private:
    struct Output;

    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;

    void estimateProgress();
    void collectResult();
    void finish(JobState state, JobThreadResult const& result);
    void moveStatusFile();
    uint32_t requestStateChange(CmpiCpp::CmpiArgs const& in);
    uint32_t _stopJob(bool clean);
    void deliverFile(Output const& output, std::string const& path, CmpiCpp::CmpiArgs const& in,
                     CmpiCpp::CmpiMethodResult& result) const;
    void clearUnpackDir(char const* occasion = "") const;
    void _clearDirectory(std::string const& dir) const;

    InstallRequest const _request;
    uint32_t const _jobNumber;
    JobFiles const _files;
    /// Empty when the job has none.
    std::string _statusFile = COMPONENT_LOG;

    JobState _jobState = JobState::Starting;
    uint16_t _errorCode = 0;
    std::string _errorDescription;
    uint16_t _percentComplete = 0;
    bool _downloadSeen = false;
    bool _killRequested = false;
    time_t const _startTime = time(nullptr);
    time_t _completionTime = 0;
    /// Until it is joined.
    std::unique_ptr<JobThread> _thread;
};

}  // namespace TRV
