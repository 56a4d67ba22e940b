#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "Brivo/physloc.h"
#include "Logger/Logger.h"
#include "Machine/Record.h"

namespace sim {
class Machine;
}

/// What a PCI function can do; the codes are those of the CIM schema.
enum PCICtrlCapabilityEnum : uint16_t {};

/// A PCI function. A getter returns 0 when it wrote the value and leaves its argument untouched otherwise.
class PCIDeviceMRADataObject {
  public:
    /// Reads the machine's object at the JSON pointer.
    PCIDeviceMRADataObject(sim::Machine const&, std::string const& pointer);

    int getPhysLoc(physloc_t& out) const;
    int getPCITuple(uint32_t& domain, uint32_t& bus, uint32_t& device, uint32_t& function) const;

    int getName(std::string& out) const { return _device.get("name", out); }
    int getDeviceId(uint16_t& out) const { return _device.get("deviceId", out); }
    int getVendorId(uint16_t& out) const { return _device.get("vendorId", out); }
    int getSubsystemId(uint16_t& out) const { return _device.get("subsystemId", out); }
    int getSubsystemVendorId(uint16_t& out) const { return _device.get("subsystemVendorId", out); }
    int getClassCode(uint8_t& out) const { return _device.get("classCode", out); }
    int getSubClassCode(uint8_t& out) const { return _device.get("subClassCode", out); }
    int getRevision(uint8_t& out) const { return _device.get("revision", out); }
    int getCacheLineSize(uint8_t& out) const { return _device.get("cacheLineSize", out); }

    std::vector<PCICtrlCapabilityEnum> getCapabilities() const;
    static std::string CapabilityToString(PCICtrlCapabilityEnum capability);

  private:
    sim::Record const _device;
    physloc_t const _location;
};

/// A PCI slot; getters as above.
class PCISlotMRADataObject {
  public:
    PCISlotMRADataObject(sim::Machine const&, std::string const& pointer);

    int getPhysLoc(physloc_t& out) const;
    int getPoweredOn(bool& out) const { return _slot.get("poweredOn", out); }
    int getConnectorPinout(std::string& out) const { return _slot.get("connectorPinout", out); }
    int getConnectorType(int32_t& out) const { return _slot.get("connectorType", out); }
    int getSupportsHotPlug(bool& out) const { return _slot.get("supportsHotPlug", out); }

  private:
    sim::Record const _slot;
    physloc_t const _location;
};

/// Hands out its data objects one after the other: 0 with an object, 2 at the end. The objects never change
/// and live as long as the adapter.
template <typename DataObject>
class PCIAdapter {
  public:
    virtual ~PCIAdapter() = default;
    virtual int getFirstData(bool refresh, DataObject*& data) = 0;
    virtual int getNextData(bool refresh, DataObject*& data) = 0;
};

using PCIDeviceMRA = PCIAdapter<PCIDeviceMRADataObject>;
using PCISlotMRA = PCIAdapter<PCISlotMRADataObject>;

/// New adapters, which the caller deletes; null when there is no server to read.
PCIDeviceMRA* pciDeviceMRAFactory(Logger& logger);
PCISlotMRA* pciSlotMRAFactory(Logger& logger);
