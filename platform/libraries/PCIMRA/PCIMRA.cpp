#include "PCIMRA/PCIMRA.h"

#include <nlohmann/json.hpp>

#include "Brivo/DescribedLocation.h"
#include "Machine/Machine.h"
#include "Machine/Record.h"

namespace {

constexpr char const* capabilities[] = {
    "Unknown",
    "Other",
    "Supports 66MHz",
    "Supports User Definable Features",
    "Supports Fast Back-to-Back Transactions",
    "PCI-X Capable",
    "PCI Power Management Supported",
    "Message Signaled Interrupts Supported",
    "Parity Error Recovery Capable",
    "AGP Supported",
    "Vital Product Data Supported",
    "Provides Slot Identification",
    "Hot Swap Supported",
};

/// The adapters read the description's lists "pci" and "pciSlots". Their faults stand under the list's name:
///
///   "pciAdapters": { "pci": { "failsAfter": 2 }, "pciSlots": { "absent": true } }
template <typename DataObject>
class Simulated final : public PCIAdapter<DataObject> {
  public:
    Simulated(sim::Machine const& machine, std::string const& list, sim::Record const& faults) {
        faults.get("failsAfter", _failsAfter);
        size_t const count = machine.get(list).size();
        for (size_t i = 0; i < count; i++) {
            _objects.emplace_back(machine, list + '/' + std::to_string(i));
        }
    }
    int getFirstData(bool refresh, DataObject*& data) override {
        _next = 0;
        return getNextData(refresh, data);
    }
    int getNextData(bool, DataObject*& data) override {
        if (_next == _failsAfter) {
            return 1;
        }
        if (_next == _objects.size()) {
            return 2;
        }
        data = &_objects[_next++];
        return 0;
    }

  private:
    std::vector<DataObject> _objects;
    size_t _next = 0;
    size_t _failsAfter = SIZE_MAX;
};

template <typename DataObject>
PCIAdapter<DataObject>* make(std::string const& list) {
    auto const machine = sim::Machine::current();
    sim::Record const faults("/pciAdapters" + list);
    bool absent = false;
    faults.get("absent", absent);
    return machine && !absent ? new Simulated<DataObject>(*machine, list, faults) : nullptr;
}

}  // namespace

PCIDeviceMRADataObject::PCIDeviceMRADataObject(sim::Machine const& machine, std::string const& pointer)
    : _device(sim::snapshot(pointer)), _location(brivo::describedLocation(machine.get(pointer))) {}

int PCIDeviceMRADataObject::getPhysLoc(physloc_t& out) const {
    return brivo::getLocation(_location, out);
}

int PCIDeviceMRADataObject::getPCITuple(uint32_t& domain, uint32_t& bus, uint32_t& device,
                                        uint32_t& function) const {
    if (sim::get(_device, "bus", bus) != 0) {
        return 1;
    }
    domain = device = function = 0;
    sim::get(_device, "domain", domain);
    sim::get(_device, "device", device);
    sim::get(_device, "function", function);
    return 0;
}

std::vector<PCICtrlCapabilityEnum> PCIDeviceMRADataObject::getCapabilities() const {
    std::vector<uint8_t> codes;
    sim::get(_device, "capabilities", codes);
    std::vector<PCICtrlCapabilityEnum> result;
    for (uint8_t const code : codes) {
        result.push_back(PCICtrlCapabilityEnum{code});
    }
    return result;
}

std::string PCIDeviceMRADataObject::CapabilityToString(PCICtrlCapabilityEnum capability) {
    return capabilities[capability < std::size(capabilities) ? capability : 0];
}

PCISlotMRADataObject::PCISlotMRADataObject(sim::Machine const& machine, std::string const& pointer)
    : _slot(sim::snapshot(pointer)), _location(brivo::describedLocation(machine.get(pointer))) {}

int PCISlotMRADataObject::getPhysLoc(physloc_t& out) const {
    return brivo::getLocation(_location, out);
}

int PCIDeviceMRADataObject::getName(std::string& out) const {
    return sim::get(_device, "name", out);
}

int PCIDeviceMRADataObject::getDeviceId(uint16_t& out) const {
    return sim::get(_device, "deviceId", out);
}

int PCIDeviceMRADataObject::getVendorId(uint16_t& out) const {
    return sim::get(_device, "vendorId", out);
}

int PCIDeviceMRADataObject::getSubsystemId(uint16_t& out) const {
    return sim::get(_device, "subsystemId", out);
}

int PCIDeviceMRADataObject::getSubsystemVendorId(uint16_t& out) const {
    return sim::get(_device, "subsystemVendorId", out);
}

int PCIDeviceMRADataObject::getClassCode(uint8_t& out) const {
    return sim::get(_device, "classCode", out);
}

int PCIDeviceMRADataObject::getSubClassCode(uint8_t& out) const {
    return sim::get(_device, "subClassCode", out);
}

int PCIDeviceMRADataObject::getRevision(uint8_t& out) const {
    return sim::get(_device, "revision", out);
}

int PCIDeviceMRADataObject::getCacheLineSize(uint8_t& out) const {
    return sim::get(_device, "cacheLineSize", out);
}

int PCISlotMRADataObject::getPoweredOn(bool& out) const {
    return sim::get(_slot, "poweredOn", out);
}

int PCISlotMRADataObject::getConnectorPinout(std::string& out) const {
    return sim::get(_slot, "connectorPinout", out);
}

int PCISlotMRADataObject::getConnectorType(int32_t& out) const {
    return sim::get(_slot, "connectorType", out);
}

int PCISlotMRADataObject::getSupportsHotPlug(bool& out) const {
    return sim::get(_slot, "supportsHotPlug", out);
}

PCIDeviceMRA* pciDeviceMRAFactory(Logger&) {
    return make<PCIDeviceMRADataObject>("/pci");
}

PCISlotMRA* pciSlotMRAFactory(Logger&) {
    return make<PCISlotMRADataObject>("/pciSlots");
}
