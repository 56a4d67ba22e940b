/*
 * Declares the elements for a logical volume, for its setting and for the extent of a physical
 * drive. The first two are built on a logical drive's record and the third on a physical drive's,
 * each next to the record of the adapter. The volume also gives out its number and its size to
 * other code.
 */
#pragma once

#include "elements/Element.h"

namespace TRV {

class TRV_SASStorageVolume : public SasLogDrvElement {
  public:
    TRV_SASStorageVolume(Logger const& logger, SasHbaRecord const& hba, SasLogDrvRecord const& logDrv)
        : SasLogDrvElement(logger, "TRV_SASStorageVolume", hba, logDrv) {}

    uint32_t getLogicalDriveNumber() const { return _logDrv.logDrvNumber; }
    // The result needs 64 bits: 3,145,728 megabytes are 3,298,534,883,328 bytes. The volume's own
    // block counts are derived from it.
    uint64_t getSizeInBytes() const { return bytesOf(_logDrv.capacityMB); }

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
};

class TRV_SASStorageSetting : public SasLogDrvElement {
  public:
    TRV_SASStorageSetting(Logger const& logger, SasHbaRecord const& hba, SasLogDrvRecord const& logDrv)
        : SasLogDrvElement(logger, "TRV_SASStorageSetting", hba, logDrv) {}

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
};

/// The blocks of one drive.
class TRV_SASStorageExtent : public SasPhyDrvElement {
  public:
    TRV_SASStorageExtent(Logger const& logger, SasHbaRecord const& hba, SasPhyDrvRecord const& drive)
        : SasPhyDrvElement(logger, "TRV_SASStorageExtent", hba, drive) {}

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
};

}  // namespace TRV
