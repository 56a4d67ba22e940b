#pragma once

#include <cstdint>
#include <memory>
#include <optional>

#include "LogFacts.h"
#include "ProviderFramework/provider/ManagedProvider.h"
#include "ZMLMRA/ZMLMRA.h"

namespace TRV {

/// Publishes a log, and clears and repairs it. It keeps no model: every request reads the whole log into a
/// collection of its own, so the provider's lock guards only the adapter and the log behind it.
class BaseRecordLogProvider : public ManagedProvider {
  public:
    ~BaseRecordLogProvider() override;

    void invokeMethod(CmpiCpp::CmpiContext const&, CmpiCpp::CmpiObjectPath const& path,
                      CmpiCpp::CmpiName const& method, CmpiCpp::CmpiArgs const&,
                      CmpiCpp::CmpiMethodResult& result) override;

  protected:
    BaseRecordLogProvider(CmpiCpp::CmpiBroker const& broker, Logger const& logger);

    // A subclass supplies the classes. The ends that it gets are instances that it has made.

    using Instance = std::shared_ptr<CmpiManagedInstance>;
    virtual Instance createRecordLog(Logger const& logger, LogSummary const& summary) const = 0;
    virtual Instance createUseOfLog(Logger const& logger, Instance const& log) const = 0;
    /// The server outlives the entry.
    virtual Instance createLogEntry(Logger const& logger, std::unique_ptr<ZMLMRADataObject const> data,
                                    ServerIdentity const& server) const = 0;
    virtual bool isLogEntry(CmpiManagedInstance const* instance) const = 0;
    virtual Instance createLogManagesRecord(Logger const& logger, Instance const& log,
                                            Instance const& entry) const = 0;

  private:
    void answer(CmpiCpp::CmpiContext const& context, Query const& query) override;
    void _cmpiManagedInstanceFactory(CmpiManagedInstanceCollection& instances);

    // The methods; each gives its return value.

    uint32_t clearLog();
    uint32_t repairAll();
    /// Nothing when no record has the path.
    std::optional<uint32_t> repair(CmpiCpp::CmpiObjectPath const& record);
    uint32_t returnValue(bool succeeded, char const* operation) const;

    // Called under the lock.

    /// Makes the adapter when there is none yet; null when that fails.
    ZMLMRA* adapter();
    LogSummary _readLogEntries(CmpiManagedInstanceCollection& instances);

    std::unique_ptr<ZMLMRA> _zmlMRA;
    ServerIdentity _server;
};

}  // namespace TRV
