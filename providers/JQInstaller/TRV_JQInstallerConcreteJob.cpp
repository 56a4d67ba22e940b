#include "TRV_JQInstallerConcreteJob.h"

#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <system_error>

#include "Arguments.h"
#include "OwnedFile.h"
#include "ProviderFramework/util/Arrays.h"
#include "ProviderFramework/util/OperationalStatus.h"
#include "ProviderFramework/util/UriMask.h"
#include "job/JobThread.h"

namespace TRV {

using CmpiCpp::CmpiArgs;
using CmpiCpp::CmpiMethodResult;
using Job = TRV_JQInstallerConcreteJob;

namespace {

constexpr int64_t SECONDS_BEFORE_REMOVAL = 900;
constexpr int64_t MICROSECONDS_A_SECOND = 1'000'000;
constexpr uint16_t DONE_PERCENT = 100;
constexpr uint16_t MOST_PERCENT_WHILE_RUNNING = 99;

enum RequestedState : uint16_t { TERMINATE = 4, KILL = 5 };
enum MethodResult : uint32_t {
    DELIVERED = 0,
    TOO_LATE_TO_STOP = 2,
    FILE_UNREADABLE = 4,
    TRANSITION_STARTED = 4096,
    INVALID_TRANSITION = 4097
};

struct StateRow {
    JobState state;
    uint16_t operationalStatus;
    char const* description;
    char const* status;
};

constexpr char CANCELED[] = "The job did not complete normally and job was canceled";
constexpr StateRow STATES[] = {
    {JobState::Starting, OPSTATUS_OK, "Job is starting", "OK"},
    {JobState::Running, OPSTATUS_OK, "Job is running", "OK"},
    {JobState::Completed, OPSTATUS_OK, "Job has completed normally", "OK"},
    {JobState::Terminated, OPSTATUS_ERROR, CANCELED, "Error"},
    {JobState::Killed, OPSTATUS_ERROR, CANCELED, "Error"},
    {JobState::Exception, OPSTATUS_ERROR, "The job did not complete normally and an error has occured",
     "Error"},
};

/// The lines with their ends; one that doesn't fit the buffer comes in several pieces. Nothing when the file
/// can't be opened.
std::optional<std::vector<std::string>> readPieces(std::string const& path, int bufferSize) {
    OwnedFile const file(fopen(path.c_str(), "re"));
    if (!file) {
        return std::nullopt;
    }
    std::vector<std::string> pieces;
    std::vector<char> buffer(bufferSize);
    while (fgets(buffer.data(), bufferSize, file.get()) != nullptr) {
        pieces.emplace_back(buffer.data());
    }
    return pieces;
}

}  // namespace

/// A method that answers with a file of the job.
struct Job::Output {
    char const* method;
    char const* argument;
    int bufferSize;
    char const* whenMissing;  // what the log calls the file
    char const* whenUnreadable;
};

Job::TRV_JQInstallerConcreteJob(Logger const& logger, InstallRequest request, uint32_t jobNumber)
    : ManagedInstance(logger, CLASS_NAME),
      _request(std::move(request)),
      _jobNumber(jobNumber),
      _files(jobNumber) {
    for (std::string const& leftover : {_statusFile, _files.discovery, _request.packageFile, _files.status}) {
        unlink(leftover.c_str());
    }
    clearUnpackDir();
}

Job::~TRV_JQInstallerConcreteJob() {
    // Once the thread is joined, the package's name may be a later job's.
    if (_thread) {
        _thread.reset();
        unlink(_request.packageFile.c_str());
    }
    for (std::string const* const file :
         {&std::as_const(_statusFile), &_files.discovery, &_request.useFile}) {
        if (!file->empty()) {
            unlink(file->c_str());
        }
    }
    try {
        clearUnpackDir();
    } catch (std::exception const&) {
        // Without memory the folder stays, for the next job of this number to clear.
    }
}

void Job::keys(KeyWriter& key) {
    key.text("InstanceID", "QZT:" + std::to_string(_jobNumber));
}

void Job::properties(PropertyWriter& property) {
    StateRow const& row = *std::ranges::find(STATES, _jobState, &StateRow::state);
    property.keys()
        .text({"Name", "ElementName", "Description", "Caption"},
              "Job for execution of Updex " + maskUriCredentials(_request.uri))
        .boolean("DeleteOnCompletion", true)
        .interval("TimeBeforeRemoval", SECONDS_BEFORE_REMOVAL * MICROSECONDS_A_SECOND)
        .dateTime("StartTime", _startTime)
        .uint16("PercentComplete", _percentComplete)
        .uint16("JobState", _jobState)
        .text("Status", row.status);
    if (isActive()) {
        property.operationalStatus({row.operationalStatus}, {row.description});
    } else {
        property.uint16("ErrorCode", _errorCode)
            .text("ErrorDescription", _errorDescription)
            .operationalStatus({row.operationalStatus, OPSTATUS_COMPLETE},
                               {row.description, "Job has completed"});
    }
}

void Job::startJob(CmpiCpp::CmpiContext const& threadContext) {
    _logger.info("::startJob");
    _jobState = JobState::Running;
    try {
        _thread = std::make_unique<JobThread>(
            JobThreadArgs{_logger, _request.uri, _request.options, _files.unpackDir, threadContext});
    } catch (std::exception const&) {
        _logger.error("Starting Thread Failed");
        return finish(JobState::Exception, {JOB_COULD_NOT_RUN, "Failed to create thread"});
    }
    _logger.info("thread attached, can return now");
    _logger.info("returning from startJob");
}

bool Job::manageDynamic() {
    _logger.info("::manageDynamic");
    if (_jobState == JobState::Running) {
        JobThread::Progress const progress = _thread->progress();
        if (progress.downloadDone && !_downloadSeen) {
            _logger.info("download completed");
            _downloadSeen = true;
            _thread->acknowledgeDownload();
        }
        if (progress.executionDone) {
            collectResult();
        } else if (_request.execTime > 0) {
            estimateProgress();
        }
    }
    if (isActive() || int64_t{_completionTime} + SECONDS_BEFORE_REMOVAL >= time(nullptr)) {
        return false;
    }
    _logger.info("Found expired job instance %s", getPath().str().c_str());
    return true;
}

void Job::estimateProgress() {
    time_t const now = time(nullptr);
    _logger.info("Calculate percentComplete: currentTime = %lld, startTime = %lld, execTime = %d",
                 static_cast<long long>(now), static_cast<long long>(_startTime), _request.execTime);
    // The clock may have been set back.
    int64_t const elapsed = std::max<int64_t>(int64_t{now} - _startTime, 0);
    if (elapsed < _request.execTime) {
        _percentComplete = static_cast<uint16_t>(elapsed * DONE_PERCENT / _request.execTime);
        _logger.info("Calculated %d", _percentComplete);
    } else {
        _percentComplete = MOST_PERCENT_WHILE_RUNNING;
        _logger.info("Ran over, setting to 99");
    }
}

void Job::collectResult() {
    _logger.info("execution completed wait for thread to exit");
    std::optional<JobThreadResult> result;
    try {
        result = _thread->join();
    } catch (std::system_error const& failure) {
        _logger.error("ERROR: join failed on job execution thread: %s(%d)", failure.code().message().c_str(),
                      failure.code().value());
        return;
    }
    _thread.reset();
    unlink(_request.packageFile.c_str());

    if (!result) {
        finish(_killRequested ? JobState::Killed : JobState::Terminated, {JOB_CANCELED, "Canceled by user"});
    } else {
        finish(result->code == JOB_SUCCEEDED ? JobState::Completed : JobState::Exception, *result);
        _logger.info("thread join returned %d %s", result->code, result->text);
        if (result->code != JOB_COULD_NOT_RUN) {
            moveStatusFile();
        }
    }
    clearUnpackDir("Execution done, ");
}

void Job::finish(JobState state, JobThreadResult const& result) {
    _jobState = state;
    _completionTime = time(nullptr);
    _percentComplete = DONE_PERCENT;
    _errorCode = static_cast<uint16_t>(result.code);
    _errorDescription = result.text;
}

void Job::moveStatusFile() {
    _logger.info("Moving status file %s to %s", _statusFile.c_str(), _files.status.c_str());
    if (rename(_statusFile.c_str(), _files.status.c_str()) == 0) {
        _statusFile = _files.status;
        _logger.info("Move worked");
    } else {
        _logger.info("Move failed %d", errno);
    }
}

void Job::giveUpComponentLog() {
    if (_statusFile == COMPONENT_LOG) {
        _statusFile.clear();
    }
}

void Job::invokeMethod(CmpiCpp::CmpiName const& method, CmpiArgs const& in, CmpiMethodResult& result) {
    static constexpr Output STATUS = {METHOD_GET_DETAILED_STATUS, "DetailedStatus", 256,
                                      "detailed status file", "detailed status file"};
    static constexpr Output DISCOVERY = {METHOD_GET_DISCOVERY_DATA, "DiscoveryData", 128, "discovery file",
                                         "discovery data file"};
    _logger.info("::invokeMethod");
    if (method == STATUS.method) {
        deliverFile(STATUS, _statusFile, in, result);
    } else if (method == DISCOVERY.method) {
        deliverFile(DISCOVERY, _files.discovery, in, result);
    } else if (method == METHOD_REQUEST_STATE_CHANGE) {
        result.deliver(requestStateChange(in));
    } else {
        ManagedInstance::invokeMethod(method, in, result);
    }
}

void Job::deliverFile(Output const& output, std::string const& path, CmpiArgs const& in,
                      CmpiMethodResult& result) const {
    _logger.info("%s from file %s", output.method, path.c_str());
    requireArgumentCount(_logger, in, 0, output.method);
    std::vector<std::string> pieces = {""};
    uint32_t answer = DELIVERED;
    if (_jobState != JobState::Completed && _jobState != JobState::Exception) {
        _logger.info("job not done");
    } else if (access(path.c_str(), F_OK) != 0) {
        _logger.info("%s %s doesn't exist", output.whenMissing, path.c_str());
    } else if (auto read = readPieces(path, output.bufferSize)) {
        pieces = std::move(*read);
    } else {
        _logger.info("%s %s read failed", output.whenUnreadable, path.c_str());
        answer = FILE_UNREADABLE;
    }
    result.deliver(output.argument, CmpiCpp::CmpiData(toArray(pieces)));
    result.deliver(answer);
}

uint32_t Job::requestStateChange(CmpiArgs const& in) {
    _logger.info("RequestStateChange");
    requireArgumentCount(_logger, in, 1, METHOD_REQUEST_STATE_CHANGE);
    auto const state = Arguments(_logger, in, METHOD_REQUEST_STATE_CHANGE).get<uint16_t>("RequestedState");
    if (state != TERMINATE && state != KILL) {
        refuse(_logger, CMPI_RC_ERR_INVALID_PARAMETER,
               "Invalid value for RequestedState parameter in RequestStaetChange()");
    }
    return _stopJob(state == TERMINATE);
}

uint32_t Job::_stopJob(bool clean) {
    _logger.info("::_stopJob");
    if (_jobState != JobState::Running) {
        return INVALID_TRANSITION;
    }
    if (!_thread->requestStop()) {
        return TOO_LATE_TO_STOP;
    }
    _killRequested = _killRequested || !clean;
    _logger.info(clean ? "::stopJob clean" : "::stopJob kill");
    return TRANSITION_STARTED;
}

void Job::clearUnpackDir(char const* occasion) const {
    _logger.info("%sClearing all files in unpack dir %s", occasion, _files.unpackDir.c_str());
    _clearDirectory(_files.unpackDir);
}

void Job::_clearDirectory(std::string const& dir) const {
    auto const names = entriesOf(dir);
    if (!names) {
        _logger.info("Couldn't open dir to delete it %s", dir.c_str());
        return;
    }
    for (std::string const& name : *names) {
        _logger.info("found file %s", name.c_str());
        std::string const path = dir + '/' += name;
        struct stat status {};
        if (lstat(path.c_str(), &status) == 0 && S_ISDIR(status.st_mode)) {
            _logger.info("clearing directory %s", path.c_str());
            _clearDirectory(path);
        } else {
            _logger.info("removing %s", path.c_str());
            unlink(path.c_str());
        }
    }
    _logger.info("Deleting directory %s", dir.c_str());
    rmdir(dir.c_str());
}

}  // namespace TRV
