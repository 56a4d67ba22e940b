#pragma once

#include <memory>
#include <utility>

#include "LogFacts.h"
#include "ProviderFramework/model/ManagedInstance.h"
#include "ZMLMRA/ZMLMRA.h"

namespace TRV {

/// The hardware event log as a whole; its status is that of its worst record.
class TRV_ZMLRecordLog : public ManagedInstance {
  public:
    TRV_ZMLRecordLog(Logger const& logger, LogSummary const& summary)
        : ManagedInstance(logger, "TRV_ZMLRecordLog"), _summary(summary) {}

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;

    LogSummary const _summary;
};

/// One record of the log.
class TRV_ZMLLogEntry : public ManagedInstance {
  public:
    /// The server must outlive the entry.
    TRV_ZMLLogEntry(Logger const& logger, std::unique_ptr<ZMLMRADataObject const> data,
                    ServerIdentity const& server)
        : ManagedInstance(logger, "TRV_ZMLLogEntry"), _data(std::move(data)), _server(server) {}

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;

    std::unique_ptr<ZMLMRADataObject const> const _data;
    ServerIdentity const& _server;
};

}  // namespace TRV
