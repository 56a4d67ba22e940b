#pragma once

#include "ManagedResourceAdapters/KavrelMRA/page/Bmic.h"
#include "ManagedResourceAdapters/KavrelMRA/records/KavrelPhysicalDisk.h"

class KavrelControllerPrivateData;

/// What a controller tells of one physical drive. The page that holds it knows the rest.
class KQ_physical_disk {
  public:
    using Page = KavrelControllerPrivateData;

    /// Parallel SCSI controllers want an offset in the number when they identify a drive.
    KQ_physical_disk(uint16_t number, uint16_t offset) : _number(number), _offset(offset) {}

    /// False when the drive doesn't answer. Statistics that were missed are read in any case. `last` is the
    /// latest record under this number, or null.
    bool update_all(kavrel::Link const&, bool withStatistics, KQ_physical_disk const* last);

    uint16_t GetBMICDriveNumber() const { return _number; }
    void setIsActiveSpare(bool value) { _activeSpare = value; }
    bool getRebuilding() const { return _rebuilding; }
    void setRebuilding(bool value) { _rebuilding = value; }
    void setIsHotSwappable(bool value) { _hotSwappable = value; }

    uint32_t getBlockSize() const { return kavrel::valueOf(_identity.block_size); }
    KavrelPhysicalPaths getPaths() const { return kavrel::pathsOf(_identity); }
    bool isUnauthenticated(Page const&) const;

    KavrelPhysicalDisk record(Page const&) const;

  private:
    kavrel::Outcome identify_physical_device(kavrel::Link const&);

    bool works() const;
    bool hasOwnGauge() const;
    KavrelPhysicalDiskStatusEnum getStatus(Page const&) const;
    KavrelPhysicalDiskLastFailureReasonEnum getLastFailureReason() const;
    KavrelPhysicalDiskConfigEnum getConfiguration() const;
    KavrelPhysicalDiskInterfaceEnum getInterface() const;
    KavrelPhysicalDiskPlacementEnum getPlacement() const;
    KavrelPhysicalDiskNegotiatedDataWidthEnum getNegotiatedWidth() const;
    KavrelPhysicalDiskAuthStatusEnum getGlimCarrierAuthStatus(Page const&) const;
    bool passedAllAuthentication(Page const&) const;
    uint64_t getTotalBlocks() const;
    uint64_t getRemainingBlocks(Page const&) const;
    std::string getModel() const;
    std::string getSerialNumber() const;

    uint16_t _number;
    uint16_t _offset;
    bmic_identify_physical_device_t _identity{};
    KavrelDiskStats _statistics;
    bool _statisticsValid = false;
    /// The drive has statistics, for all we know, but the last request for them failed.
    bool _statisticsMissed = false;
    bool _activeSpare = false;
    bool _rebuilding = false;
    bool _hotSwappable = true;
};
