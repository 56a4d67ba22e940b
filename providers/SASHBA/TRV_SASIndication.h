#pragma once

#include "ProviderFramework/provider/AlertQueue.h"
#include "Views.h"

namespace TRV {

inline constexpr AlertClass SAS_ALERTS = {
    .name = "TRV_SASIndication", .opening = nullptr, .subject = nullptr};

/// Queues the alert that tells of a part's present status; nothing for a status that has no event.
class TRV_SASIndication {
  public:
    explicit TRV_SASIndication(Logger const& logger);

    void sendHbaIndication(SASHBA const& hba, AlertQueue const& alerts) const;
    void sendLogDrvIndication(SASLogicalDrives const& logDrv, AlertQueue const& alerts) const;
    void sendPhyDrvIndication(TRV_SASPhyscialDisk const& disk, AlertQueue const& alerts) const;
    enum class BoxPart { PowerSupply, Fan, Temperature };
    void sendEnclosureIndication(SASStorageBox const& box, BoxPart part, AlertQueue const& alerts) const;

  private:
    Logger _logger;
};

}  // namespace TRV
