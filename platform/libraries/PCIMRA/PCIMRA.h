#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "Brivo/physloc.h"
#include "Logger/Logger.h"

namespace sim {
class Machine;
class Record;
}  // namespace sim

/// What a PCI function can do; the codes are those of the CIM schema.
enum PCICtrlCapabilityEnum : uint16_t {};

/// A PCI function. A getter returns 0 when it wrote the value and leaves its argument untouched otherwise.
class PCIDeviceMRADataObject {
  public:
    /// Reads the machine's object at the JSON pointer.
    PCIDeviceMRADataObject(sim::Machine const&, std::string const& pointer);

    int getPhysLoc(physloc_t& out) const;
    int getPCITuple(uint32_t& domain, uint32_t& bus, uint32_t& device, uint32_t& function) const;

    int getName(std::string& out) const;
    int getDeviceId(uint16_t& out) const;
    int getVendorId(uint16_t& out) const;
    int getSubsystemId(uint16_t& out) const;
    int getSubsystemVendorId(uint16_t& out) const;
    int getClassCode(uint8_t& out) const;
    int getSubClassCode(uint8_t& out) const;
    int getRevision(uint8_t& out) const;
    int getCacheLineSize(uint8_t& out) const;

    std::vector<PCICtrlCapabilityEnum> getCapabilities() const;
    static std::string CapabilityToString(PCICtrlCapabilityEnum capability);

  private:
    std::shared_ptr<sim::Record const> _device;
    physloc_t const _location;
};

/// A PCI slot; getters as above.
class PCISlotMRADataObject {
  public:
    PCISlotMRADataObject(sim::Machine const&, std::string const& pointer);

    int getPhysLoc(physloc_t& out) const;
    int getPoweredOn(bool& out) const;
    int getConnectorPinout(std::string& out) const;
    int getConnectorType(int32_t& out) const;
    int getSupportsHotPlug(bool& out) const;

  private:
    std::shared_ptr<sim::Record const> _slot;
    physloc_t const _location;
};

/// Hands out its data objects one after the other: 0 with an object, 2 at the end, anything else on failure.
/// The objects never change and live as long as the adapter.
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
