/*
 * Supplies the concrete classes of this log to BaseRecordLogProvider and registers the result as a
 * plug-in. The base class gets the log, its entries and their associations from the private
 * overrides and handles them as plain instances. The overrides that link two instances therefore
 * cast them back to their concrete types.
 */
#include "BaseRecordLogProvider.h"
#include "LogAssociations.h"
#include "ProviderFramework/provider/Plugin.h"

namespace TRV {

/// Publishes the server's hardware event log.
class TRVZMLRecordLogProvider : public BaseRecordLogProvider {
  public:
    TRVZMLRecordLogProvider(CmpiCpp::CmpiBroker const& broker, Logger const& logger)
        : BaseRecordLogProvider(broker, logger) {}

  private:
    Instance createRecordLog(Logger const& logger, LogSummary const& summary) const override {
        return std::make_shared<TRV_ZMLRecordLog>(logger, summary);
    }
    Instance createUseOfLog(Logger const& logger, Instance const& log) const override {
        // The cast isn't checked: the log must be one that createRecordLog() made.
        return std::make_shared<TRV_ZMLUseOfLog>(logger, std::static_pointer_cast<TRV_ZMLRecordLog>(log),
                                                 ComputerSystemEnd());
    }
    Instance createLogEntry(Logger const& logger, std::unique_ptr<ZMLMRADataObject const> data,
                            ServerIdentity const& server) const override {
        return std::make_shared<TRV_ZMLLogEntry>(logger, std::move(data), server);
    }
    bool isLogEntry(CmpiManagedInstance const* instance) const override {
        // Tells an entry by its dynamic type; a null pointer gives false, too.
        return dynamic_cast<TRV_ZMLLogEntry const*>(instance) != nullptr;
    }
    Instance createLogManagesRecord(Logger const& logger, Instance const& log,
                                    Instance const& entry) const override {
        return std::make_shared<TRV_ZMLLogManagesRecord>(logger,
                                                         std::static_pointer_cast<TRV_ZMLRecordLog>(log),
                                                         std::static_pointer_cast<TRV_ZMLLogEntry>(entry));
    }
};

Plugin const plugin = {.provider = "TRVZMLRecordLog", .create = create<TRVZMLRecordLogProvider>};

}  // namespace TRV
