/*
 * Declares the four views of one physical drive. Each holds just the references of its base class,
 * so the adapter and drive records must outlive it.
 */
#pragma once

#include "elements/Element.h"

namespace TRV {

class TRV_SASDiskDrive : public SasPhyDrvElement {
  public:
    TRV_SASDiskDrive(Logger const& logger, SasHbaRecord const& hba, SasPhyDrvRecord const& drive)
        : SasPhyDrvElement(logger, "TRV_SASDiskDrive", hba, drive) {}

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
};

// Its constructor also logs the vendor and model found at that moment.
class TRV_SASDiskDriveFirmware : public SasPhyDrvElement {
  public:
    TRV_SASDiskDriveFirmware(Logger const& logger, SasHbaRecord const& hba, SasPhyDrvRecord const& drive);

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
};

// The package is keyed by class and serial number, without the array system that scopes the
// drive's own key.
class TRV_SASDiskPhysicalPackage : public SasPhyDrvElement {
  public:
    TRV_SASDiskPhysicalPackage(Logger const& logger, SasHbaRecord const& hba, SasPhyDrvRecord const& drive)
        : SasPhyDrvElement(logger, "TRV_SASDiskPhysicalPackage", hba, drive) {}

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
};

// Keyed by adapter and drive index together with the position text, not by the serial number.
class TRV_SASDiskDriveLocation : public SasPhyDrvElement {
  public:
    TRV_SASDiskDriveLocation(Logger const& logger, SasHbaRecord const& hba, SasPhyDrvRecord const& drive)
        : SasPhyDrvElement(logger, "TRV_SASDiskDriveLocation", hba, drive) {}

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
};

}  // namespace TRV
