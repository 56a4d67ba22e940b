#pragma once

#include "Logger/Logger.h"
#include "ManagedResourceAdapters/PowerSupplyMRA/PowerSupplyMRADataObject.h"

/// Hands out copies of what was found when the library connected to the BMC. The results are those of
/// `MRAResult`; the flag has no effect.
template <typename DataObject>
class PowerMRA {
  public:
    virtual ~PowerMRA() = default;
    virtual int getFirstData(bool, DataObject* object) = 0;
    virtual int getNextData(bool, DataObject* object) = 0;
    /// Nothing is written to the hardware.
    virtual int commitSet(DataObject* object) = 0;
};

using PowerSupplyMRA = PowerMRA<PowerSupplyMRADataObject>;
using PowerSupplySubsystemMRA = PowerMRA<PowerSupplyMRASubsystemDataObject>;
using PowerSupplyRedundancyMRA = PowerMRA<PowerSupplyMRARedundancyDataObject>;

// The caller owns and deletes the adapters. Data objects reach the hardware while any of them lives.
PowerSupplyMRA* powerSupplyMRAFactory(Logger& logger);
PowerSupplySubsystemMRA* powerSupplySubsystemMRAFactory(Logger& logger);
PowerSupplyRedundancyMRA* powerSupplyRedundancyMRAFactory(Logger& logger);
