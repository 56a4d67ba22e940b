#pragma once

#include "AdapterPart.h"

namespace TRV {

/// A port. Asking for it reads its adapter again.
class TRV_FCHBAFCPort : public PortPart {
  public:
    TRV_FCHBAFCPort(Logger const& logger, FcHbaAdapter& adapter, int adapterNumber, size_t portIndex)
        : PortPart(logger, "TRV_FCHBAFCPort", adapter, adapterNumber, portIndex) {}

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
};

/// The counters of a port. Asking for them reads its adapter again.
class TRV_FCHBAFCPortStatistics : public PortPart {
  public:
    TRV_FCHBAFCPortStatistics(Logger const& logger, FcHbaAdapter& adapter, int adapterNumber,
                              size_t portIndex)
        : PortPart(logger, "TRV_FCHBAFCPortStatistics", adapter, adapterNumber, portIndex) {}

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
};

}  // namespace TRV
