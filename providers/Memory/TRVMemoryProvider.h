#pragma once

#include <memory>
#include <optional>
#include <set>
#include <string>

#include "ManagedResourceAdapters/MemoryMRA/MemoryMRA.h"
#include "ProviderFramework/alerts/AlertSender.h"
#include "ProviderFramework/provider/IndicationSwitch.h"
#include "ProviderFramework/provider/ManagedProvider.h"
#include "ProviderFramework/util/LocationService.h"

namespace TRV {

class AlertQueue;
class TRV_MemoryBoard;

/// Publishes the memory boards, sockets and DIMMs, and tells which of them is failing. After every memory
/// error it builds its model anew.
class TRVMemoryProvider : public PolledProvider, public IndicationSwitch {
  public:
    TRVMemoryProvider(CmpiCpp::CmpiBroker const& broker, Logger const& logger);
    ~TRVMemoryProvider() override;

    void invokeMethod(CmpiCpp::CmpiContext const&, CmpiCpp::CmpiObjectPath const&, CmpiCpp::CmpiName const&,
                      CmpiCpp::CmpiArgs const& in, CmpiCpp::CmpiMethodResult&) override;

  private:
    /// Keeps the memory event service running while it lives.
    struct EventService {
        EventService() { memoryMRA_LoadMRI(); }
        ~EventService() { memoryMRA_UnloadMRI(); }
        EventService(EventService const&) = delete;
        EventService& operator=(EventService const&) = delete;
    };
    struct Wholes;

    void _cmpiManagedInstanceFactory();
    Wholes addWholes(MemoryRedundancySetMRA& sets, MemoryOsMemoryMRA& memories);
    void addBoard(Wholes const& wholes, MemoryMRAMemBoardSlotObject const& data);
    void addSocket(Wholes const& wholes, std::shared_ptr<TRV_MemoryBoard> const& board, int number,
                   MemoryMRAMemModuleSlotObject const& data);

    uint32_t refresh(CmpiCpp::CmpiContext const& context, Outbox& outbox) override;
    void restoreAlertFlags();
    void sendMemoryAlerts(AlertQueue const& alerts);

    AlertSender const _sender;
    std::optional<LocationService> _locations;
    std::optional<EventService> _events;

    /// The service tells of a change only once, and a rebuild can fail.
    bool _rebuildIsDue = false;
    /// The Tags of the boards and modules that were announced and are still degraded.
    std::set<std::string> _alertSentList;
    uint16_t lastRedundancyStatus = MEMORY_FULLY_REDUNDANT;
};

}  // namespace TRV
