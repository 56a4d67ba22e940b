#include "TRVJQInstallerProvider.h"

#include <new>

#include "Arguments.h"
#include "CallerCheck.h"
#include "InstallerAssociations.h"
#include "ProviderFramework/provider/AlertQueue.h"
#include "ProviderFramework/provider/Plugin.h"
#include "ProviderFramework/util/AutoMutex.h"
#include "ProviderFramework/util/HostName.h"
#include "ProviderFramework/util/ThreadContext.h"

namespace TRV {

using CmpiCpp::CmpiArgs;
using CmpiCpp::CmpiContext;
using CmpiCpp::CmpiMethodResult;
using CmpiCpp::CmpiObjectPath;
using Job = TRV_JQInstallerConcreteJob;
using Service = TRV_JQInstallationService;

Plugin const plugin = {
    .provider = "TRVJQInstaller",
    .autostart = "TRV_AutoStartJQInstaller",
    .interval = 30,
    .stagger = 34,
    .create = create<TRVJQInstallerProvider>,
};

namespace {

constexpr AlertClass INSTALLER_ALERTS = {.name = "TRV_JQInstallerIndication",
                                         .opening = "Creating JQInstaller Indication DB",
                                         .subject = "JQ Installer",
                                         .announced = true};

/// The answer of InstallFromURI while a job runs.
constexpr uint32_t IN_USE = 6;

}  // namespace

TRVJQInstallerProvider::TRVJQInstallerProvider(CmpiCpp::CmpiBroker const& broker, Logger const& logger)
    : PolledProvider(broker, logger, {.unknownMethod = UnknownMethod::Throws}),
      _sender(_logger, INSTALLER_ALERTS) {
    _logger.info("cxtor()");
    try {
        _cmpiManagedInstanceFactory();
    } catch (std::bad_alloc const&) {
        refuse(_logger, CMPI_RC_ERROR_SYSTEM, "_cmpiManagedInstanceFactory failed to create objects!");
    }
}

TRVJQInstallerProvider::~TRVJQInstallerProvider() {
    _logger.info("dxtor()");
}

void TRVJQInstallerProvider::_cmpiManagedInstanceFactory() {
    _logger.info("_cmpiManagedInstanceFactory");
    auto const service = add<Service>();
    add<TRV_JQInstallerHostedService>(ComputerSystemEnd(), service);
    add<TRV_JQInstallerElementCapabilities>(service, add<TRV_JQInstallationServiceCapabilities>());
}

uint32_t TRVJQInstallerProvider::refresh(CmpiContext const&, Outbox& outbox) {
    _logger.info("::_backgroundWorker");
    if (heartBeatsEnabled()) {
        AlertQueue(_sender, outbox, indicationsEnabled())
            .add({.event = EVENT_HEARTBEAT, .element = "", .log = {"Sending indication 100"}});
    }

    _logger.info("Looking for expired jobs to be removed");
    CmpiManagedInstanceCollection::Instances expired;
    bool running = false;
    _instances.each<Job>([&](auto const& job) {
        if (job->manageDynamic()) {
            expired.push_back(job);
        }
        running = running || job->isActive();
    });
    _jobActive = running;

    _logger.info("Looking for associations to jobs to be removed");
    size_t const removed = _instances.remove(expired).size();
    _logger.info("Removing %zu association instances", removed - expired.size());
    _logger.info("Removing %zu job instances", expired.size());
    return 0;
}

template <typename Target>
void TRVJQInstallerProvider::requireClass(CmpiObjectPath const& path, std::string const& kind,
                                          std::string const& call) const {
    if (path.getClassName() != Target::CLASS_NAME) {
        refuse(_logger, CMPI_RC_ERR_NOT_FOUND, kind + " classname not used for " + call);
    }
}

template <typename Target>
std::shared_ptr<Target> TRVJQInstallerProvider::find(CmpiObjectPath const& path, std::string const& kind,
                                                     std::string const& call) const {
    auto const instance = _instances.getManagedInstance(onThisHost(path));
    if (!instance) {
        refuse(_logger, CMPI_RC_ERR_NOT_FOUND, "Not " + kind + " instance for " + call);
    }
    auto target = std::dynamic_pointer_cast<Target>(instance);
    if (!target) {
        refuse(_logger, CMPI_RC_ERR_NOT_FOUND, kind + " instance not found for " + call);
    }
    return target;
}

void TRVJQInstallerProvider::invokeMethod(CmpiContext const& context, CmpiObjectPath const& path,
                                          CmpiCpp::CmpiName const& method, CmpiArgs const& in,
                                          CmpiMethodResult& result) {
    _logger.info("Calling invokeMethod");
    _logger.info("Calling invokeMethod with name %s:", method.c_str());
    bool const installs = method == "InstallFromURI";
    if (!installs && method != METHOD_GET_DETAILED_STATUS && method != METHOD_GET_DISCOVERY_DATA &&
        method != METHOD_REQUEST_STATE_CHANGE) {
        return PolledProvider::invokeMethod(context, path, method, in, result);
    }

    _logger.info(installs ? "In InstallFromURI code" : "In GetXXX code");
    checkCaller(_logger, context);
    if (installs) {
        return install(context, path, in, result);
    }
    constexpr char KIND[] = "Installation Job";
    AutoMutex const lock(&_mutex);
    requireClass<Job>(path, KIND, method.str());
    find<Job>(path, KIND, method.str())->invokeMethod(method, in, result);
}

void TRVJQInstallerProvider::install(CmpiContext const& context, CmpiObjectPath const& path,
                                     CmpiArgs const& in, CmpiMethodResult& result) {
    std::call_once(_threadContextPrepared, [&] {
        _logger.info("Calling prepareAttachThread");
        _threadContext = prepareThreadContext(context);
        _logger.info("Creating thread context");
        _logger.info("Adding thread context");
    });

    constexpr char KIND[] = "Installation Service";
    constexpr char CALL[] = "installFromURI()";
    AutoMutex const lock(&_mutex);
    requireClass<Service>(path, KIND, CALL);
    if (_jobActive) {
        _logger.error("Error only one active Job allowed.");
        return result.deliver(IN_USE);
    }
    auto const service = find<Service>(path, KIND, CALL);
    _logger.info("Instance is installation service for InstallFromURI");

    _logger.info("Calling installation service InstallFromURI");
    auto const instances = service->InstallFromURI(in, *_threadContext, result);
    _logger.info("Adding Job instances %zu:", instances.size());
    _jobActive = true;
    for (auto const& instance : instances) {
        _instances.createInstance(instance);
    }
}

}  // namespace TRV
