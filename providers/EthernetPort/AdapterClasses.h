/*
 * Declares the instances that stand for one network adapter: the device, its package, its
 * location, its driver and its firmware. Each is built from a running number and an adapter, of
 * which AdapterPart keeps a constant copy, so later changes to the caller's object don't show. The
 * framework's virtual keys() and properties() are overridden privately, and the class name given
 * to the base becomes part of the ids built by id().
 */
#pragma once

#include "EthernetPart.h"

namespace TRV {

/// The adapter as a device.
class TRV_EthernetPortController : public AdapterPart {
  public:
    TRV_EthernetPortController(Logger const& logger, int number, Adapter const& adapter)
        : AdapterPart(logger, "TRV_EthernetPortController", number, adapter) {}

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
};

/// The card or the chip.
class TRV_EthernetPortControllerPhysicalPackage : public AdapterPart {
  public:
    TRV_EthernetPortControllerPhysicalPackage(Logger const& logger, int number, Adapter const& adapter)
        : AdapterPart(logger, "TRV_EthernetPortControllerPhysicalPackage", number, adapter) {}

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
};

/// Where it sits.
class TRV_EthernetControllerLocation : public AdapterPart {
  public:
    TRV_EthernetControllerLocation(Logger const& logger, int number, Adapter const& adapter)
        : AdapterPart(logger, "TRV_EthernetControllerLocation", number, adapter) {}

  private:
    // What the location's kind decides. The defaults let kind() return a name alone for an unknown
    // place.
    struct Kind {
        std::string name;
        char const* prefix = "";
        // Empty when the place is unknown or of no listed kind; there is then no description code
        // to report.
        std::optional<uint16_t> tagDescription = {};
    };

    // Worked out anew on each call from the constant adapter, so keys() and properties() agree.
    Kind kind() const;
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
};

/// Software that belongs to an adapter.
class AdapterSoftware : public AdapterPart {
  protected:
    using AdapterPart::AdapterPart;

    /// IdentityInfoType and IdentityInfoValue.
    void writeIdentityInfo(PropertyWriter& property, char const* category) const;

  private:
    // Final, so that driver and firmware can't drift apart in how they form their InstanceID.
    void keys(KeyWriter& key) final;
};

/// Its driver.
class TRV_EthernetPortControllerSoftwareIdentity : public AdapterSoftware {
  public:
    TRV_EthernetPortControllerSoftwareIdentity(Logger const& logger, int number, Adapter const& adapter)
        : AdapterSoftware(logger, "TRV_EthernetPortControllerSoftwareIdentity", number, adapter) {}

  private:
    void properties(PropertyWriter& property) override;
};

// Its firmware, with the PCI vendor and device ids as the element name.
class TRV_EthernetPortControllerFirmwareIdentity : public AdapterSoftware {
  public:
    TRV_EthernetPortControllerFirmwareIdentity(Logger const& logger, int number, Adapter const& adapter)
        : AdapterSoftware(logger, "TRV_EthernetPortControllerFirmwareIdentity", number, adapter) {}

  private:
    void properties(PropertyWriter& property) override;
};

}  // namespace TRV
