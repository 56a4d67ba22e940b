/*
 * Declares three views of one logical disk, each passing its volume on to VolumeElement. The
 * volume and the setting add no data of their own, whereas the redundancy set remembers a status
 * between calls. Its manageDynamic has to run before the published status says anything about
 * spares, for it starts out as fully redundant.
 */
#pragma once

#include "elements/Element.h"

namespace TRV {

/// A logical disk.
class TRV_KQStorageVolume : public VolumeElement {
  public:
    TRV_KQStorageVolume(Logger const& logger, int controllerNumber, KavrelLogicalDisk const& volume,
                        KavrelController* controller)
        : VolumeElement(logger, "TRV_KQStorageVolume", controllerNumber, volume, controller) {}

    using VolumeElement::invokeMethod;
    /// "Identify" makes its data disks and spares blink.
    uint32_t invokeMethod(CmpiCpp::CmpiName const& method, CmpiCpp::CmpiArgs const& in) override;

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
};

/// A volume's RAID level.
class TRV_KQStorageSetting : public VolumeElement {
  public:
    TRV_KQStorageSetting(Logger const& logger, int controllerNumber, KavrelLogicalDisk const& volume,
                         KavrelController* controller)
        : VolumeElement(logger, "TRV_KQStorageSetting", controllerNumber, volume, controller) {}

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
};

/// A volume's data disks and spares.
class TRV_KQStorageRedundancySet : public VolumeElement {
  public:
    TRV_KQStorageRedundancySet(Logger const& logger, int controllerNumber, KavrelLogicalDisk const& volume,
                               KavrelController* controller)
        : VolumeElement(logger, "TRV_KQStorageRedundancySet", controllerNumber, volume, controller) {}

    /// Looks whether a spare is left.
    void manageDynamic(bool indicationsEnabled);

  private:
    // These numbers go out unchanged in the RedundancyStatus property, so they must keep their
    // values.
    enum RedundancyStatus { FullyRedundant = 2, RedundancyLost = 4 };

    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;

    // Compared with the new finding on each run, so that only a change is logged.
    RedundancyStatus _status = FullyRedundant;
};

}  // namespace TRV
