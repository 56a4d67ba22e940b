#include "BaseRecordLogProvider.h"

#include <algorithm>

#include "ComputerSystemMRA/ComputerSystemMRA.h"
#include "ProviderFramework/model/ManagedInstance.h"
#include "ProviderFramework/model/WantedPath.h"
#include "ProviderFramework/util/AutoMutex.h"
#include "ProviderFramework/util/HostName.h"
#include "ProviderFramework/util/HostOS.h"

namespace TRV {

namespace {

ServerIdentity readServerIdentity(Logger& logger) {
    ServerIdentity server;
    server.hostName = HostName::get();
    std::unique_ptr<ComputerSystemMRA> const adapter(computerSystemMRAFactory(logger));
    ComputerSystemMRADataObject data(logger);
    if (adapter != nullptr && adapter->getFirstData(false, &data) == 0) {
        data.getSystemProductName(server.productName);
        data.getSystemSerialNumber(server.serialNumber);
        data.getSystemProductID(server.productId);
        server.osType = getCimOSType(data);
    }
    return server;
}

}  // namespace

BaseRecordLogProvider::BaseRecordLogProvider(CmpiCpp::CmpiBroker const& broker, Logger const& logger)
    : ManagedProvider(broker, logger, {.unknownMethod = UnknownMethod::Throws, .unloadOK = 0}) {
    _logger.info("BaseRecordLogProvider cxtor()");
    _server = readServerIdentity(_logger);
}

BaseRecordLogProvider::~BaseRecordLogProvider() {
    _logger.info("BaseRecordLogProvider dxtor()");
}

void BaseRecordLogProvider::answer(CmpiCpp::CmpiContext const&, Query const& query) {
    CmpiManagedInstanceCollection instances(_logger);
    _cmpiManagedInstanceFactory(instances);
    query(instances);
}

void BaseRecordLogProvider::_cmpiManagedInstanceFactory(CmpiManagedInstanceCollection& instances) {
    _logger.info("_cmpiManagedInstanceFactory");
    LogSummary summary;
    {
        AutoMutex const lock(&_mutex);
        summary = _readLogEntries(instances);
    }
    Instance const log = createRecordLog(_logger, summary);
    instances.createInstance(log);
    instances.createInstance(createUseOfLog(_logger, log));
    instances.each<CmpiManagedInstance>([&](Instance const& instance) {
        if (isLogEntry(instance.get())) {
            instances.createInstance(createLogManagesRecord(_logger, log, instance));
        }
    });
}

ZMLMRA* BaseRecordLogProvider::adapter() {
    if (_zmlMRA == nullptr) {
        _zmlMRA.reset(ZMLMRAFactory(_logger));
    }
    return _zmlMRA.get();
}

LogSummary BaseRecordLogProvider::_readLogEntries(CmpiManagedInstanceCollection& instances) {
    LogSummary summary;
    ZMLMRA* const log = adapter();
    if (log == nullptr) {
        return summary;
    }
    ZMLMRADataObject* next = nullptr;
    for (int result = log->getFirstData(next); result == 0; result = log->getNextData(next)) {
        std::unique_ptr<ZMLMRADataObject const> data(next);
        ++summary.records;
        summary.lastChange =
            std::max(summary.lastChange, ask(*data, &ZMLMRADataObject::getCreationTime).value_or(0));
        summary.worstSeverity =
            std::max(summary.worstSeverity, ask(*data, &ZMLMRADataObject::getSeverity).value_or(0));
        instances.createInstance(createLogEntry(_logger, std::move(data), _server));
    }
    return summary;
}

void BaseRecordLogProvider::invokeMethod(CmpiCpp::CmpiContext const& context,
                                         CmpiCpp::CmpiObjectPath const& path, CmpiCpp::CmpiName const& method,
                                         CmpiCpp::CmpiArgs const& in, CmpiCpp::CmpiMethodResult& result) {
    _logger.info(" invokeMethod for TRV_ZMLRecordLog [%s]", method.c_str());
    auto const target = onThisHost(path);
    if (createRecordLog(_logger, {})->getPath() == target) {
        _logger.info(" invokeMethod for TRV_ZMLRecordLog - Perform LOG ops");
        if (method == "ClearLog") {
            result.deliver(clearLog());
            return;
        }
        if (method == "RepairAll") {
            result.deliver(repairAll());
            return;
        }
    }
    _logger.info(" invokeMethod for TRV_ZMLRecordLogEntry  - Perform Entry ops");
    if (method == "Repair") {
        if (auto const value = repair(target)) {
            result.deliver(*value);
            return;
        }
    }
    _logger.info(" Error: Method [%s] not found for TRVZMLRecordLog ", method.c_str());
    ManagedProvider::invokeMethod(context, path, method, in, result);
}

uint32_t BaseRecordLogProvider::clearLog() {
    AutoMutex const lock(&_mutex);
    return returnValue(ZMLMRALog(_logger).performClearLog() == 0, "clear");
}

uint32_t BaseRecordLogProvider::repairAll() {
    AutoMutex const lock(&_mutex);
    ZMLMRA* const log = adapter();
    return returnValue(log != nullptr && ZMLMRALog(_logger).performRepairLog(log) == 0, "repair");
}

std::optional<uint32_t> BaseRecordLogProvider::repair(CmpiCpp::CmpiObjectPath const& record) {
    WantedPath const wanted(record);
    CmpiManagedInstanceCollection entries(_logger);
    // The library knows a record by its position only, which a clear would give to another one.
    AutoMutex const lock(&_mutex);
    _readLogEntries(entries);
    for (unsigned index = 0; index < entries.size(); ++index) {
        if (hasPath(*entries.getManagedInstance(index), wanted)) {
            return returnValue(ZMLMRALog(_logger).performRepairEntry(static_cast<int>(index)) == 0, "repair");
        }
    }
    return std::nullopt;
}

uint32_t BaseRecordLogProvider::returnValue(bool succeeded, char const* operation) const {
    constexpr uint32_t COMPLETED = 0;
    constexpr uint32_t FAILED = 4;
    if (!succeeded) {
        _logger.error(" Unable to %s the ZML log ", operation);
    }
    return succeeded ? COMPLETED : FAILED;
}

}  // namespace TRV
