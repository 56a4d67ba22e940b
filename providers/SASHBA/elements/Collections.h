#pragma once

#include "elements/Element.h"

namespace TRV {

/// The members and spares of a logical drive that has spares.
class TRV_SASStorageRedundancySet : public SasLogDrvElement {
  public:
    TRV_SASStorageRedundancySet(Logger const& logger, SasHbaRecord const& hba, SasLogDrvRecord const& logDrv)
        : SasLogDrvElement(logger, "TRV_SASStorageRedundancySet", hba, logDrv) {}

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
};

/// The status of all adapters together.
class TRV_SASStorageSpecificCollection : public SasElement {
  public:
    TRV_SASStorageSpecificCollection(Logger const& logger, SasHbaRecord const* hbaList)
        : SasElement(logger, "TRV_SASStorageSpecificCollection"), _hbaList(hbaList) {}

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;

    SasHbaRecord const* const _hbaList;
};

}  // namespace TRV
