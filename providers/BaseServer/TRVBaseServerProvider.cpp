#include "TRVBaseServerProvider.h"

#include <memory>
#include <new>
#include <utility>

#include "CmpiCpp/CmpiStatus.h"
#include "HypervisorIdentity.h"
#include "ManagedResourceAdapters/MPMRA/MPMRA.h"
#include "ProviderFramework/provider/AlertQueue.h"
#include "ProviderFramework/provider/Plugin.h"
#include "ProviderFramework/util/HostOS.h"
#include "ProviderFramework/util/Names.h"
#include "ProviderFramework/util/TRVUtil.h"
#include "TRV_ComputerSystem.h"
#include "TRV_ComputerSystemChassis.h"
#include "TRV_OperatingSystem.h"
#include "TRV_SystemFirmware.h"
#include "TRV_TRVSoftwareIdentity.h"

namespace TRV {

using CmpiCpp::CmpiArgs;
using CmpiCpp::CmpiContext;
using CmpiCpp::CmpiInstanceResult;
using CmpiCpp::CmpiObjectPath;
using CmpiCpp::CmpiStatus;

Plugin const plugin = {
    .provider = "TRVBaseServer",
    .autostart = "TRV_AutoStartBaseServer",
    .interval = 30,
    .stagger = 0,
    .create = create<TRVBaseServerProvider>,
};

namespace {

void tellManagementProcessor(std::string const& hostName, Logger& logger) {
    std::unique_ptr<MPMRA> const adapter(mpMRAFactory(logger));
    if (!adapter) {
        logger.error("failed to create MPMRA from factory!");
    } else if (adapter->setOSHostNameInMP(hostName) != 0) {
        logger.error("failed to set Host Name in MP!");
    }
}

/// The argument; a missing or unreadable one fails with its name.
template <typename T>
T getArg(CmpiArgs const& in, char const* name, Logger const& logger) {
    try {
        return in.getArg(name).as<T>();
    } catch (CmpiStatus const& failure) {
        logger.error("Error fetching %s arg: %s", name, failure.str().c_str());
        throw CmpiStatus(CMPI_RC_ERR_INVALID_PARAMETER, name);
    }
}

[[noreturn]] void refuseTestEvent(std::string const& error, Logger const& logger) {
    logger.error("%s", error.c_str());
    throw CmpiStatus(CMPI_RC_ERR_INVALID_PARAMETER, error);
}

/// The event's id, which clients give under one of two names.
uint32_t readTestEvent(CmpiArgs const& in, Logger const& logger) {
    std::string error;
    for (std::string const name : {"EventID", "TestIndicationID"}) {
        try {
            return in.getArg(name).as<uint32_t>();
        } catch (CmpiStatus const& failure) {
            switch (failure.getRC()) {
                case CMPI_RC_ERR_NO_SUCH_PROPERTY:
                case CMPI_RC_ERR_NOT_FOUND:
                    error = name + " parameter not found in SendTestEvent()";
                    break;
                case CMPI_RC_ERR_TYPE_MISMATCH:
                case CMPI_RC_ERR_INVALID_DATA_TYPE:
                    refuseTestEvent("Invalid type for " + name + " parameter in SendTestEvent()", logger);
                default:
                    refuseTestEvent(
                        "Error getting " + name + " parameter in SendTestEvent(): " + failure.getMsg(),
                        logger);
            }
        }
    }
    refuseTestEvent(error, logger);
}

}  // namespace

TRVBaseServerProvider::TRVBaseServerProvider(CmpiCpp::CmpiBroker const& broker, Logger const& logger)
    : PolledProvider(broker, logger, {.unknownMethod = UnknownMethod::Throws}),
      _groupStatus(logger),
      _sender(logger, BASE_SERVER_ALERTS) {
    _instances.ownClass(CLASS_COMPUTER_SYSTEM);
    _instances.ownClass(CLASS_CHASSIS);
    _logger.info("cxtor()");
    tellManagementProcessor(TRVUtil::getHostName(), _logger);
    _logger.info("TRV Providers Version:%s\n", SUITE_VERSION);
}

TRVBaseServerProvider::~TRVBaseServerProvider() {
    _logger.info("dxtor()");
}

void TRVBaseServerProvider::prepare(CmpiContext const& context) {
    if (_instances.size() != 0) {
        return;
    }
    _logger.info("_cmpiManagedInstanceFactory");
    // What is there is never added to, so nothing may stay of a build that fails.
    char const* failure = "_cmpiManagedInstanceFactory failed to create objects!";
    try {
        addServer(context);
        failure = "_cmpiManagedInstanceFactory failed to create firmware objects!";
        addFirmware();
    } catch (std::bad_alloc const&) {
        _instances.clear();
        _logger.error("%s", failure);
        throw CmpiStatus(CMPI_RC_ERROR_SYSTEM, failure);
    } catch (...) {
        _instances.clear();
        throw;
    }
}

void TRVBaseServerProvider::addServer(CmpiContext const& context) {
    ComputerSystemMRADataObject data(_logger);
    _hypervisorKnown = readHypervisorIdentity(context, _logger, data);
    std::unique_ptr<ComputerSystemMRA> adapter(computerSystemMRAFactory(_logger));
    if (!adapter) {
        _logger.error("failed to create _computerSystemMRA from factory!");
        return;
    }
    if (adapter->getFirstData(false, &data) != 0) {
        _logger.error("failed to _computerSystemMRA::getFirstData()");
        return;
    }
    _lastStart = makeLastStartAlerts(data, _logger);

    auto const computerSystem = add<TRV_ComputerSystem>(data, std::move(adapter));
    auto const operatingSystem = add<TRV_OperatingSystem>(data);
    add<TRV_RunningOS>(operatingSystem, computerSystem);
    add<TRV_InstalledOS>(operatingSystem, computerSystem);
    auto const chassis = add<TRV_ComputerSystemChassis>(data);
    add<TRV_ComputerSystemPackage>(chassis, computerSystem, data);
    auto const suite = add<TRV_TRVSoftwareIdentity>(getCimOSType(data));
    add<TRV_TRVInstalledSoftwareIdentity>(suite, computerSystem);
}

void TRVBaseServerProvider::addFirmware() {
    std::unique_ptr<SFWMRA> const adapter(sfwMRAFactory(_logger));
    if (!adapter) {
        _logger.error("failed to create System Firmware MRA from factory!");
        return;
    }
    SFWMRADataObject data(_logger);
    int number = 1;
    for (int result = adapter->getFirstData(&data); result == 0; result = adapter->getNextData(&data)) {
        ComputerSystemEnd const computerSystem;
        auto const firmware = add<TRV_SystemFirmware>(data, number++);
        add<TRV_SystemElementFirmwareIdentity>(firmware, computerSystem, data);
        add<TRV_SystemInstalledFirmwareIdentity>(computerSystem, firmware);
    }
}

void TRVBaseServerProvider::enumInstances(CmpiContext const& context, CmpiObjectPath const& path,
                                          char const** properties, CmpiInstanceResult& result) {
    AddOpStatusInstanceResult withStatus(result, _groupStatus);
    PolledProvider::enumInstances(context, path, properties, withStatus);
}

void TRVBaseServerProvider::getInstance(CmpiContext const& context, CmpiObjectPath const& path,
                                        char const** properties, CmpiInstanceResult& result) {
    AddOpStatusInstanceResult withStatus(result, _groupStatus);
    PolledProvider::getInstance(context, path, properties, withStatus);
}

void TRVBaseServerProvider::invokeMethod(CmpiContext const& context, CmpiObjectPath const& path,
                                         CmpiCpp::CmpiName const& method, CmpiArgs const& in,
                                         CmpiCpp::CmpiMethodResult& result) {
    if (method == "PostStatus") {
        postStatus(in);
        result.deliver(uint32_t{0});
    } else if (method == "SendTestIndication") {
        result.deliver(queueTestEvent(in));
    } else {
        PolledProvider::invokeMethod(context, path, method, in, result);
    }
}

void TRVBaseServerProvider::postStatus(CmpiArgs const& in) {
    auto const className = getArg<std::string>(in, "ClassName", _logger);
    _groupStatus.post(className, getArg<uint16_t>(in, "Status", _logger));
}

uint32_t TRVBaseServerProvider::queueTestEvent(CmpiArgs const& in) {
    if (in.getArgCount() != 1) {
        _logger.error("Incorrect number of arguments in SendTestEvent()");
        throw CmpiStatus(CMPI_RC_ERR_INVALID_PARAMETER);
    }
    uint32_t const event = readTestEvent(in, _logger);
    if (event < EVENT_TEST_INFORMATION || event > EVENT_TEST_CRITICAL) {
        refuseTestEvent("Invalid value for EventID parameter in SendTestEvent()", _logger);
    }
    int none = 0;
    return _testEvent.compare_exchange_strong(none, static_cast<int>(event)) ? 0 : 3;
}

void TRVBaseServerProvider::activateFilter(CmpiContext const& context, CMPISelectExp const* filter,
                                           std::string const& className, CmpiObjectPath const& classPath,
                                           bool firstActivation) {
    answer(context, [](CmpiManagedInstanceCollection const&) {});  // builds what isn't there yet
    IndicationSwitch::activateFilter(context, filter, className, classPath, firstActivation);
}

uint32_t TRVBaseServerProvider::refresh(CmpiContext const& context, Outbox& outbox) {
    if (auto const operatingSystem = _instances.first<TRV_OperatingSystem>();
        operatingSystem && !_hypervisorKnown) {
        _hypervisorKnown = operatingSystem->complete(context);
    }

    _logger.info("::_backgroundWorker");
    AlertQueue const alerts(_sender, outbox, indicationsEnabled());
    if (!alerts.isEnabled()) {
        return 0;  // all events wait
    }
    if (!std::exchange(_startReported, true)) {
        alerts.add(makeAlert(EVENT_STARTED));
    }
    if (heartBeatsEnabled()) {
        alerts.add(makeAlert(EVENT_HEARTBEAT));
    }
    for (Alert const& alert : std::exchange(_lastStart, {})) {
        alerts.add(alert);
    }
    if (TRVUtil::TestIndicationsEnabled()) {
        alerts.add(makeAlert(EVENT_TEST_INFORMATION));
    }
    if (int const event = _testEvent.exchange(0)) {
        alerts.add(makeAlert(event));
    }
    return 0;
}

void TRVBaseServerProvider::cleanup(CmpiContext const& context, bool terminating) {
    if (terminating && indicationsEnabled()) {
        _sender.send(makeAlert(EVENT_STOPPED), context);
    }
}

}  // namespace TRV
