#include "TRV_JQInstallationService.h"

#include <unistd.h>

#include <new>

#include "Arguments.h"
#include "InstallRequest.h"
#include "InstallerAssociations.h"

namespace TRV {

namespace {

constexpr char SERVICE_NAME[] = "Orvane Updex Installer";
constexpr uint32_t JOB_STARTED = 4096;

}  // namespace

void TRV_JQInstallationService::keys(KeyWriter& key) {
    key.text("SystemCreationClassName", CLASS_COMPUTER_SYSTEM)
        .creationClass()
        .hostName("SystemName")
        .text("Name", SERVICE_NAME);
}

void TRV_JQInstallationService::properties(PropertyWriter& property) {
    property.keys()
        .text({"ElementName", "Description", "Caption"}, SERVICE_NAME)
        .enabledState()
        .text("Status", "OK")
        .healthState(5, {2}, {"Service is operating properly"});
}

CmpiManagedInstanceCollection::Instances TRV_JQInstallationService::InstallFromURI(
    CmpiCpp::CmpiArgs const& in, CmpiCpp::CmpiContext const& threadContext,
    CmpiCpp::CmpiMethodResult& result) {
    _logger.info("In invokeMethod");
    _logger.info("In InstallFromURI");
    InstallRequest request = readInstallRequest(_logger, in, _jobCounter);

    _logger.info("Create Jobs");
    std::shared_ptr<TRV_JQInstallerConcreteJob> job;
    CmpiManagedInstanceCollection::Instances instances;
    try {
        if (auto const latest = _latestJob.lock()) {
            latest->giveUpComponentLog();
        }
        job = std::make_shared<TRV_JQInstallerConcreteJob>(_logger, std::move(request), _jobCounter);
        _latestJob = job;
        ++_jobCounter;
        instances = {job,
                     std::make_shared<TRV_JQInstallerJobHostedDependency>(_logger, shared_from_this(), job),
                     std::make_shared<TRV_JQInstallerOwningJobElement>(_logger, shared_from_this(), job)};
        result.deliver("Job", job->getPath());
        result.deliver(JOB_STARTED);
    } catch (std::bad_alloc const&) {
        refuse(_logger, CMPI_RC_ERROR_SYSTEM, "_invokeMethod InstallFromURI() failed to create objects!");
    }
    _logger.info("InstallFromURI method request PID: %d  PPID: %d", getpid(), getppid());
    job->startJob(threadContext);
    return instances;
}

void TRV_JQInstallationServiceCapabilities::keys(KeyWriter& key) {
    key.text("InstanceID", "QZT:1");
}

void TRV_JQInstallationServiceCapabilities::properties(PropertyWriter& property) {
    property.keys()
        .text({"Caption", "ElementName", "Description"},
              "Capabilities for Updex Software Installation Service")
        .uint16s("SupportedAsynchronousActions", {5})
        .uint16s("SupportedSynchronousActions", {2})
        .uint16s("SupportedExtendedResourceTypes", {12})
        .boolean("CanAddToCollection", false)
        .uint16s("SupportedInstallOptions", {2, 3, 4, 7, 6, 32768, 32769, 32770, 32771, 32772, 32773})
        .uint16s("SupportedURISchemes", {5});
}

}  // namespace TRV
