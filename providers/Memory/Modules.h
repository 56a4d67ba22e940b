/*
 * Declares the three views of one memory socket: the DIMM, the socket and the socket's place. Each
 * keeps the same module data and instance number, and the class name tells their keys apart where
 * the Tag is equal. The DIMM alone is also a MonitoredPart, through which the provider finds and
 * announces failures.
 */
#pragma once

#include "MemoryPart.h"

namespace TRV {

/// A DIMM. Its instance number, like that of its socket, counts the sockets of one board from 0.
class TRV_MemoryModule : public SocketPart, public MonitoredPart {
  public:
    TRV_MemoryModule(Logger const& logger, int instanceId, ModuleData const& data)
        : SocketPart(logger, "TRV_MemoryModule", instanceId, data) {}

    std::string tag() const override { return makeTag(); }
    std::optional<uint16_t> firstStatus() const override { return firstStatusOf(_data); }
    // Takes the module data along, because the trap needs its part number, capacity and location.
    MemoryAlertSource degradation() override {
        return {EVENT_MODULE_FAILED, getPath().str(), buildName(), _data};
    }

  private:
    std::string buildName() const { return title("Physical Memory Module ", "Physical Memory Module"); }
    void properties(PropertyWriter& property) override;
};

/// A socket, filled or empty.
class TRV_MemoryModuleSlot : public SocketPart {
  public:
    TRV_MemoryModuleSlot(Logger const& logger, int instanceId, ModuleData const& data)
        : SocketPart(logger, "TRV_MemoryModuleSlot", instanceId, data) {}

  private:
    std::string buildName() const { return title("Memory Module ", "Memory Module Socket"); }
    void properties(PropertyWriter& property) override;
};

// Identified by PhysicalPosition and Name instead of a Tag, hence its own keys().
class TRV_MemoryModuleSlotLocation : public SocketPart {
  public:
    TRV_MemoryModuleSlotLocation(Logger const& logger, int instanceId, ModuleData const& data)
        : SocketPart(logger, "TRV_MemoryModuleSlotLocation", instanceId, data) {}

  private:
    void keys(KeyWriter& key) override { locationKeys(key); }
    void properties(PropertyWriter& property) override;
};

}  // namespace TRV
