#pragma once

#include "AdapterPart.h"

namespace TRV {

/// Software that an adapter runs or is run by. The three of an adapter have the same InstanceID.
class AdapterIdentity : public AdapterPart {
  public:
    enum Kind { DRIVER, FIRMWARE, OPTION_ROM };

  protected:
    AdapterIdentity(Logger const& logger, Kind kind, FcHbaAdapter& adapter, int adapterNumber);

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;

    Kind const _kind;
};

template <AdapterIdentity::Kind kind>
class IdentityOf : public AdapterIdentity {
  public:
    IdentityOf(Logger const& logger, FcHbaAdapter& adapter, int adapterNumber)
        : AdapterIdentity(logger, kind, adapter, adapterNumber) {}
};

using TRV_FCHBASoftwareIdentityDrv = IdentityOf<AdapterIdentity::DRIVER>;
using TRV_FCHBAFirmwareIdentityFW = IdentityOf<AdapterIdentity::FIRMWARE>;
using TRV_FCHBAFirmwareIdentityBIOS = IdentityOf<AdapterIdentity::OPTION_ROM>;

}  // namespace TRV
