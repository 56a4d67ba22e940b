#pragma once

#include "AdapterPart.h"

namespace TRV {

/// An adapter as the device that drives its ports.
class TRV_FCHBAPortController : public AdapterPart {
  public:
    TRV_FCHBAPortController(Logger const& logger, FcHbaAdapter& adapter, int adapterNumber)
        : AdapterPart(logger, "TRV_FCHBAPortController", adapter, adapterNumber) {}

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
};

/// The card that an adapter is on. It doesn't follow the state of the ports.
class TRV_FCHBAPhysicalPackage : public AdapterPart {
  public:
    TRV_FCHBAPhysicalPackage(Logger const& logger, FcHbaAdapter& adapter, int adapterNumber)
        : AdapterPart(logger, "TRV_FCHBAPhysicalPackage", adapter, adapterNumber) {}

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
};

/// The card as a product. Its path changes with its firmware.
class TRV_FCHBAProduct : public AdapterPart {
  public:
    TRV_FCHBAProduct(Logger const& logger, FcHbaAdapter& adapter, int adapterNumber)
        : AdapterPart(logger, "TRV_FCHBAProduct", adapter, adapterNumber) {}

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
};

/// The slot that the card sits in.
class TRV_FCHBALocation : public AdapterPart {
  public:
    TRV_FCHBALocation(Logger const& logger, FcHbaAdapter& adapter, int adapterNumber)
        : AdapterPart(logger, "TRV_FCHBALocation", adapter, adapterNumber) {}

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
};

}  // namespace TRV
