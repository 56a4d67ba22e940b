#pragma once

#include "ProviderFramework/model/ManagedInstance.h"

namespace TRV {

class Executive;

/// What the executive does and how its workers fare; element i of every array describes the same worker.
class TRV_ExecutiveStatus : public ManagedInstance {
  public:
    TRV_ExecutiveStatus(Logger const& logger, Executive const& executive);

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;

    Executive const& _executive;
};

}  // namespace TRV
