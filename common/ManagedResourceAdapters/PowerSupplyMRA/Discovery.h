#pragma once

#include <vector>

#include "ManagedResourceAdapters/PowerSupplyMRA/PowerSupplyMRADataObject.h"
#include "ManagedResourceAdapters/SharedBmc.h"

/// The connection that all adapters and data objects of the library share.
extern SharedBmc powerConnection;

/// What the last discovery has found.
struct PowerRecords {
    std::vector<powerSupplyData> supplies;
    std::vector<powerSupplyRedundancyData> groups;
    powerSupplySubsystemData subsystem;
};

/// Takes a reference on the connection. Who opens it discovers the hardware anew; when it can't be opened the
/// records stay as they are.
void ps_discover(Logger& logger);
void ps_release();
/// A copy of the records.
PowerRecords ps_records();
