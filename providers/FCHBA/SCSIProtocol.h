#pragma once

#include "AdapterPart.h"

namespace TRV {

/// A port as SCSI initiator. Asking for it reads its adapter again.
class TRV_FCHBASCSIProtocolEndpoint : public PortPart {
  public:
    TRV_FCHBASCSIProtocolEndpoint(Logger const& logger, FcHbaAdapter& adapter, int adapterNumber,
                                  size_t portIndex)
        : PortPart(logger, "TRV_FCHBASCSIProtocolEndpoint", adapter, adapterNumber, portIndex) {}

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
};

/// The SCSI controller of a port, with the port's state as it was last read.
class TRV_FCHBASCSIProtocolController : public PortPart {
  public:
    TRV_FCHBASCSIProtocolController(Logger const& logger, FcHbaAdapter& adapter, int adapterNumber,
                                    size_t portIndex)
        : PortPart(logger, "TRV_FCHBASCSIProtocolController", adapter, adapterNumber, portIndex) {}

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
};

}  // namespace TRV
