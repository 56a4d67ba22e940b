#pragma once

#include <memory>
#include <vector>

#include "elements/Element.h"

namespace TRV {

class TRV_KQArraySystem;

/// All array systems with the worst of their statuses, which goes into the server's health.
class TRV_KQStorageSpecificCollection : public ArrayElement {
  public:
    explicit TRV_KQStorageSpecificCollection(Logger const& logger)
        : ArrayElement(logger, "TRV_KQStorageSpecificCollection") {}

    void manageDynamic(bool indicationsEnabled,
                       std::vector<std::shared_ptr<TRV_KQArraySystem>> const& arraySystems);

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;

    bool _firstChange = true;
    /// OK, degraded or error.
    operationalStatus _status = OPSTATUS_OK;
};

}  // namespace TRV
