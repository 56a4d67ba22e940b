#pragma once

#include "elements/Element.h"

namespace TRV {

/// A physical disk with its health and wear.
class TRV_KQDiskDrive : public DiskElement {
  public:
    TRV_KQDiskDrive(Logger const& logger, int controllerNumber, KavrelPhysicalDisk const& disk,
                    KavrelController* controller)
        : DiskElement(logger, "TRV_KQDiskDrive", controllerNumber, disk, controller) {}

    using DiskElement::invokeMethod;
    /// "Identify" makes its light blink.
    uint32_t invokeMethod(CmpiCpp::CmpiName const& method, CmpiCpp::CmpiArgs const& in) override;

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
};

/// A physical disk's blocks.
class TRV_KQStorageExtent : public DiskElement {
  public:
    TRV_KQStorageExtent(Logger const& logger, int controllerNumber, KavrelPhysicalDisk const& disk,
                        KavrelController* controller)
        : DiskElement(logger, "TRV_KQStorageExtent", controllerNumber, disk, controller) {}

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
};

class TRV_KQDiskPhysicalPackage : public DiskElement {
  public:
    TRV_KQDiskPhysicalPackage(Logger const& logger, int controllerNumber, KavrelPhysicalDisk const& disk,
                              KavrelController* controller)
        : DiskElement(logger, "TRV_KQDiskPhysicalPackage", controllerNumber, disk, controller) {}

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
};

class TRV_KQDiskDriveLocation : public DiskElement {
  public:
    TRV_KQDiskDriveLocation(Logger const& logger, int controllerNumber, KavrelPhysicalDisk const& disk,
                            KavrelController* controller)
        : DiskElement(logger, "TRV_KQDiskDriveLocation", controllerNumber, disk, controller) {}

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
};

/// The counters that the controller keeps for a disk.
class TRV_KQMediaAccessStatData : public DiskElement {
  public:
    TRV_KQMediaAccessStatData(Logger const& logger, int controllerNumber, KavrelPhysicalDisk const& disk,
                              KavrelController* controller)
        : DiskElement(logger, "TRV_KQMediaAccessStatData", controllerNumber, disk, controller) {}

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
};

}  // namespace TRV
