#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <charconv>
#include <cstring>
#include <string_view>

#include "Announced.h"
#include "MakerIds.h"
#include "ManagedResourceInterfaces/PCIMRI/Internal.h"
#include "ManagedResourceInterfaces/SmBios/SmBios.h"

namespace {

constexpr char busesPath[] = "/proc/bus/pci";
constexpr size_t pathSize = 64;

/// -1 unless all are hexadecimal digits.
int hexNumber(std::string_view digits) {
    unsigned number = 0;
    char const* const end = digits.data() + digits.size();
    return std::from_chars(digits.data(), end, number, 16).ptr == end ? static_cast<int>(number) : -1;
}

/// The number of the folder's next entry that has one.
int nextNumber(DIR* folder, int (*numberOf)(std::string_view name)) {
    if (!folder) {
        return -1;
    }
    while (dirent const* const entry = readdir(folder)) {
        if (int const number = numberOf(entry->d_name); number >= 0) {
            return number;
        }
    }
    closedir(folder);
    return -1;
}

int pci_open_config(int bus, int device, int function, int flags) {
    char path[pathSize];
    snprintf(path, sizeof path, "%s/%2.2x/%2.2x.%1.1x", busesPath, bus, device, function);
    return open(path, flags | O_CLOEXEC);
}

int pci_read_config(int bus, int device, int function, int offset, void* buffer, size_t length) {
    memset(buffer, 0xFF, length);
    int const file = pci_open_config(bus, device, function, O_RDONLY);
    if (file < 0) {
        return -1;
    }
    bool const whole =
        lseek(file, offset, SEEK_SET) == offset && read(file, buffer, length) == static_cast<ssize_t>(length);
    close(file);
    return whole ? 0 : -1;
}

template <typename Wanted>
PCIDevice const* findFirst(std::vector<PCIDevice> const& devices, Wanted const& wanted) {
    auto const found = std::ranges::find_if(devices, wanted);
    return found == devices.end() ? nullptr : &*found;
}

PCIDevice const* findAt(std::vector<PCIDevice> const& devices, int bus, int device, int function) {
    return findFirst(devices, [&](PCIDevice const& candidate) {
        return candidate.bus == bus && candidate.device == device && candidate.function == function;
    });
}

template <typename Value>
int deliver(PCIDevice const* device, Value PCIDevice::*field, Value& out) {
    if (!device) {
        return -1;
    }
    out = device->*field;
    return 0;
}

int deliverNames(PCIDevice const* device, std::string& vendorName, std::string& productName) {
    deliver(device, &PCIDevice::vendorName, vendorName);
    return deliver(device, &PCIDevice::productName, productName);
}

}  // namespace

int first_bus(DIR** folder) {
    *folder = opendir(busesPath);
    return next_bus(*folder);
}

int next_bus(DIR* folder) {
    return nextNumber(folder, [](std::string_view name) { return name.size() == 2 ? hexNumber(name) : -1; });
}

int first_device(DIR** folder, int bus) {
    char path[pathSize];
    snprintf(path, sizeof path, "%s/%2.2x", busesPath, bus);
    *folder = opendir(path);
    return next_device(*folder);
}

int next_device(DIR* folder) {
    return nextNumber(folder, [](std::string_view name) {
        if (name.size() < 4) {
            return -1;
        }
        int const device = hexNumber(name.substr(0, 2));
        int const function = hexNumber(name.substr(3, 1));
        return device < 0 || function < 0 ? -1 : device << 3 | function;
    });
}

std::vector<int> allBuses() {
    std::vector<int> buses;
    DIR* folder = nullptr;
    for (int bus = first_bus(&folder); bus >= 0; bus = next_bus(folder)) {
        buses.push_back(bus);
    }
    return buses;
}

std::vector<int> allFunctions(int bus) {
    std::vector<int> functions;
    DIR* folder = nullptr;
    for (int devfn = first_device(&folder, bus); devfn >= 0; devfn = next_device(folder)) {
        functions.push_back(devfn);
    }
    return functions;
}

int pci_read_config_byte(int bus, int device, int function, int offset, uint8_t* byte) {
    return pci_read_config(bus, device, function, offset, byte, 1);
}

int pci_read_config_header(int bus, int device, int function, void* buffer) {
    return pci_read_config(bus, device, function, 0, buffer, sizeof(_PCIDEV_CONFIG_HEADER));
}

PCIMRI::PCIMRI(Logger const& logger) : _logger(announced(logger, "PCIMRI")) {
    _init();
}

PCIMRI::~PCIMRI() {
    _smbios.reset();
    _logger.info("dxtor()");
}

int PCIMRI::_getPCIConfigHeader(int bus, int device, int function, _PCIDEV_CONFIG_HEADER* header) {
    return pci_read_config_header(bus, device, function, header);
}

int PCIMRI::_getAllPCIDevices() {
    _logger.info(" Enter _getAllPCIDevices() ");
    PciNames names;
    int embeddedCount = 0;
    for (int const bus : allBuses()) {
        for (int const devfn : allFunctions(bus)) {
            _PCIDEV_CONFIG_HEADER header{};
            if (_getPCIConfigHeader(bus, deviceOf(devfn), functionOf(devfn), &header) != 0 ||
                header.classCode == bridgeClass) {
                continue;
            }
            PCIDevice device = _describe(bus, devfn, header, names);
            _getPCISlotNum(bus, device.device, device.function, device.slot);
            if (device.slot == PCIDevice::embedded) {
                device.embeddedIndex = ++embeddedCount;
            } else {
                device.slotType = _slotTypeOf(device.slot);
            }
            _pciDevices.push_back(std::move(device));
        }
    }
    _logger.info("Exit _getAllPCIDevices \n");
    return 0;
}

PCIDevice PCIMRI::_describe(int bus, int devfn, _PCIDEV_CONFIG_HEADER const& header, PciNames& names) const {
    PCIDevice device;
    device.bus = bus;
    device.device = deviceOf(devfn);
    device.function = functionOf(devfn);
    device.classCode = header.classCode;
    device.subClassCode = header.subClassCode;
    device.progIf = header.progIf;
    device.deviceID = header.deviceID;
    device.vendorID = header.vendorID;
    device.revisionID = header.revisionID;
    device.cacheLineSize = header.cacheLineSize;
    device.subsystemID = header.subsystemID;
    device.subsystemVendorID = header.subsystemVendorID;
    char revision[sizeof "ff"];
    snprintf(revision, sizeof revision, "%02x", header.revisionID);
    device.revisionString = revision;

    _logger.info("subsystemID = %i", device.subsystemID);
    _logger.info("subsystemVendorID = %i", device.subsystemVendorID);
    // These are sold under the name of the card, not of the chip on it.
    bool const bySubsystem = device.vendorID == makerPciVendorId || device.subsystemID == subsystemVigro4 ||
                             device.classCode == massStorageClass || device.classCode == networkClass;
    names.name({device.vendorID, device.deviceID, bySubsystem ? device.subsystemVendorID : noSubsystem,
                bySubsystem ? device.subsystemID : noSubsystem},
               device.vendorName, device.productName);
    return device;
}

int PCIMRI::getPCIDevice(int bus, int device, int function, PCIDevice& out) const {
    PCIDevice const* const found = findAt(_pciDevices, bus, device, function);
    if (!found) {
        return -1;
    }
    out = *found;
    return 0;
}

int PCIMRI::getPCIDeviceSlotNum(int bus, int device, int function, int& slot) const {
    return deliver(findAt(_pciDevices, bus, device, function), &PCIDevice::slot, slot);
}

int PCIMRI::getPCIDeviceRevision(int bus, int device, int function, int& revision) const {
    return deliver(findAt(_pciDevices, bus, device, function), &PCIDevice::revisionID, revision);
}

int PCIMRI::getPCIDeviceRevision(int bus, int device, int function, std::string& revision) const {
    return deliver(findAt(_pciDevices, bus, device, function), &PCIDevice::revisionString, revision);
}

int PCIMRI::getPCIDeviceName(int bus, int device, int function, std::string& vendorName,
                             std::string& productName) const {
    return deliverNames(findAt(_pciDevices, bus, device, function), vendorName, productName);
}

int PCIMRI::getPCIDeviceName(int vendorID, int deviceID, int subsystemVendorID, int subsystemID,
                             std::string& vendorName, std::string& productName) const {
    // No function has `noSubsystem` for an id.
    PCIDevice const* found = findFirst(_pciDevices, [&](PCIDevice const& device) {
        return device.subsystemVendorID == subsystemVendorID && device.subsystemID == subsystemID;
    });
    if (!found) {
        found = findFirst(_pciDevices, [&](PCIDevice const& device) {
            return device.vendorID == vendorID && device.deviceID == deviceID;
        });
    }
    return deliverNames(found, vendorName, productName);
}

int PCIMRI::getPCIDeviceName(int vendorID, int deviceID, std::string& vendorName,
                             std::string& productName) const {
    return getPCIDeviceName(vendorID, deviceID, noSubsystem, noSubsystem, vendorName, productName);
}

void PCIMRI::printPCIDevices() const {
    int number = 0;
    for (PCIDevice const& device : _pciDevices) {
        printf("\nPCI Device %d\n", ++number);
        _printPCIDeviceData(device);
    }
}

void PCIMRI::printPCIDevices(int classCode) const {
    int number = 0;
    for (PCIDevice const& device : _pciDevices) {
        if (device.classCode == classCode) {
            printf("\nPCI Device %d in class %d\n", ++number, classCode);
            _printPCIDeviceData(device);
        }
    }
}

void PCIMRI::_printPCIDeviceData(PCIDevice const& device) {
    auto const print = [](char const* label, char const* format, auto value) {
        printf("   %-20s: ", label);
        printf(format, value);
    };
    print("Bus", "%02x\n", device.bus);
    print("Device", "%02x\n", device.device);
    print("Function", "%02x\n", device.function);
    print("Class Code", "%02x\n", device.classCode);
    print("Sub Class Code", "%02x\n", device.subClassCode);
    print("Programming I/F", "%02x\n", device.progIf);
    print("Revision ID", "%02x\n", device.revisionID);
    print("Device ID", "%04x\n", device.deviceID);
    print("Vendor ID", "%04x\n", device.vendorID);
    print("Subsystem ID", "%04x\n", device.subsystemID);
    print("Subsystem Vendor ID", "%04x\n", device.subsystemVendorID);
    print("Vendor Name", "%s\n", device.vendorName.c_str());
    print("Product Name", "%s\n", device.productName.c_str());
    print("Revision String", "%s\n", device.revisionString.c_str());
    print("Slot", "%d\n", device.slot);
    print("Slot Type", "%d\n", device.slotType);
}

void print_pci_header(_PCIDEV_CONFIG_HEADER const* header) {
    printf("VendorID %4x\n", header->vendorID);
    printf("DeviceID %4x\n", header->deviceID);
    printf("SubVendorID %4x\n", header->subsystemVendorID);
    printf("SubSystemID %4x\n", header->subsystemID);
    printf("Class Subclass ProgIf %x %x %x\n", header->classCode, header->subClassCode, header->progIf);
}
