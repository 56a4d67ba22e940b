#pragma once

#include "elements/Element.h"

namespace TRV {

/// The controller's firmware.
class TRV_KQFirmware : public ControllerElement {
  public:
    TRV_KQFirmware(Logger const& logger, int controllerNumber, KavrelController* controller)
        : ControllerElement(logger, "TRV_KQFirmware", controllerNumber, controller) {}

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
};

/// The firmware of an enclosure's processor.
class TRV_KQEnclosureFirmware : public EnclosureElement {
  public:
    TRV_KQEnclosureFirmware(Logger const& logger, int controllerNumber, KavrelEnclosure const& enclosure,
                            KavrelController* controller)
        : EnclosureElement(logger, "TRV_KQEnclosureFirmware", controllerNumber, enclosure, controller) {}

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
};

/// The firmware of a disk or of its carrier. Only for disks with a serial number.
class DiskFirmware : public DiskElement {
  protected:
    DiskFirmware(Logger const& logger, char const* className, int controllerNumber,
                 KavrelPhysicalDisk const& disk, KavrelController* controller, char const* caption)
        : DiskElement(logger, className, controllerNumber, disk, controller), _caption(caption) {}

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
    virtual void version(PropertyWriter& property, KavrelPhysicalDisk const& disk) const = 0;

    char const* const _caption;
};

class TRV_KQDiskDriveFirmware : public DiskFirmware {
  public:
    TRV_KQDiskDriveFirmware(Logger const& logger, int controllerNumber, KavrelPhysicalDisk const& disk,
                            KavrelController* controller)
        : DiskFirmware(logger, "TRV_KQDiskDriveFirmware", controllerNumber, disk, controller,
                       "Disk Drive Firmware") {}

  private:
    void version(PropertyWriter& property, KavrelPhysicalDisk const& disk) const override;
};

class TRV_KQGlimDriveCarrierAppFirmware : public DiskFirmware {
  public:
    TRV_KQGlimDriveCarrierAppFirmware(Logger const& logger, int controllerNumber,
                                      KavrelPhysicalDisk const& disk, KavrelController* controller)
        : DiskFirmware(logger, "TRV_KQGlimDriveCarrierAppFirmware", controllerNumber, disk, controller,
                       "Glim Drive Carrier Application Firmware") {}

  private:
    void version(PropertyWriter& property, KavrelPhysicalDisk const& disk) const override;
};

class TRV_KQGlimDriveCarrierBootldrFirmware : public DiskFirmware {
  public:
    TRV_KQGlimDriveCarrierBootldrFirmware(Logger const& logger, int controllerNumber,
                                          KavrelPhysicalDisk const& disk, KavrelController* controller)
        : DiskFirmware(logger, "TRV_KQGlimDriveCarrierBootldrFirmware", controllerNumber, disk, controller,
                       "Glim Drive Carrier Bootloader Firmware") {}

  private:
    void version(PropertyWriter& property, KavrelPhysicalDisk const& disk) const override;
};

}  // namespace TRV
