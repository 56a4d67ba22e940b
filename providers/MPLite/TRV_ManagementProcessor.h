#pragma once

#include "MPPart.h"
#include "ProviderFramework/provider/AlertQueue.h"
#include "ProviderFramework/provider/IncludeFlags.h"

namespace TRV {

/// A management processor as the small computer that it is.
class TRV_ManagementProcessor : public MPPart, public Includable {
  public:
    TRV_ManagementProcessor(Logger const& logger, int number, MPMRADataObject const& data, MPMRA& adapter);

    /// Asks the processor.
    MPStatus getOpStatus() { return readCondition().status; }
    /// Reports the processor's alarms. While nobody listens it isn't asked, so that none is lost.
    void manageDynamic(AlertQueue const& alerts);

  private:
    struct Alarms {
        bool failedLogins = false;
        uint32_t selfTestErrors = 0;
        bool interfaceError = false;
    };
    Alarms alarms() const;

    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
    void networkProperties(PropertyWriter& property) const;

    /// As the last pass saw them. The data can't tell: it may have been replaced since.
    Alarms _alarms;
    bool _firstPass = true;
};

}  // namespace TRV
