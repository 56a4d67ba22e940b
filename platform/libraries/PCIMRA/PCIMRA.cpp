#include "PCIMRA/PCIMRA.h"

#include <nlohmann/json.hpp>

#include "Brivo/DescribedLocation.h"
#include "Machine/Machine.h"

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

template <typename DataObject>
class Simulated final : public PCIAdapter<DataObject> {
  public:
    Simulated(sim::Machine const& machine, std::string const& list) {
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
        if (_next == _objects.size()) {
            return 2;
        }
        data = &_objects[_next++];
        return 0;
    }

  private:
    std::vector<DataObject> _objects;
    size_t _next = 0;
};

template <typename DataObject>
PCIAdapter<DataObject>* make(std::string const& list) {
    auto const machine = sim::Machine::current();
    return machine ? new Simulated<DataObject>(*machine, list) : nullptr;
}

}  // namespace

PCIDeviceMRADataObject::PCIDeviceMRADataObject(sim::Machine const& machine, std::string const& pointer)
    : _device(pointer), _location(brivo::describedLocation(machine.get(pointer))) {}

int PCIDeviceMRADataObject::getPhysLoc(physloc_t& out) const {
    return brivo::getLocation(_location, out);
}

int PCIDeviceMRADataObject::getPCITuple(uint32_t& domain, uint32_t& bus, uint32_t& device,
                                        uint32_t& function) const {
    if (_device.get("bus", bus) != 0) {
        return 1;
    }
    domain = device = function = 0;
    _device.get("domain", domain);
    _device.get("device", device);
    _device.get("function", function);
    return 0;
}

std::vector<PCICtrlCapabilityEnum> PCIDeviceMRADataObject::getCapabilities() const {
    std::vector<uint8_t> codes;
    _device.get("capabilities", codes);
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
    : _slot(pointer), _location(brivo::describedLocation(machine.get(pointer))) {}

int PCISlotMRADataObject::getPhysLoc(physloc_t& out) const {
    return brivo::getLocation(_location, out);
}

PCIDeviceMRA* pciDeviceMRAFactory(Logger&) {
    return make<PCIDeviceMRADataObject>("/pci");
}

PCISlotMRA* pciSlotMRAFactory(Logger&) {
    return make<PCISlotMRADataObject>("/pciSlots");
}
