#pragma once

#include <dirent.h>

#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "Logger/Logger.h"

class DmiSystemSlot;
class PciNames;
class SmBios;

/// Which physical slot holds a device. The function in bits 2..0 of `devfn` is never compared.
struct _DEVFNTOSLOTMAP {
    int32_t bus;
    int32_t devfn;
    int32_t slot;
};

/// The start of a function's configuration space.
struct _PCIDEV_CONFIG_HEADER {
    uint16_t vendorID;
    uint16_t deviceID;
    uint16_t command;
    uint16_t status;
    uint8_t revisionID;
    uint8_t progIf;
    uint8_t subClassCode;
    uint8_t classCode;
    uint8_t cacheLineSize;
    uint8_t unread1[31];
    uint16_t subsystemVendorID;
    uint16_t subsystemID;
    uint8_t unread2[16];
};
static_assert(sizeof(_PCIDEV_CONFIG_HEADER) == 64);
static_assert(offsetof(_PCIDEV_CONFIG_HEADER, revisionID) == 0x08);
static_assert(offsetof(_PCIDEV_CONFIG_HEADER, classCode) == 0x0B);
static_assert(offsetof(_PCIDEV_CONFIG_HEADER, subsystemVendorID) == 0x2C);

enum PCISlotType : int32_t {
    PCI_SLOT_TYPE_OTHER = 1,
    PCI_SLOT_TYPE_PCI = 2,
    PCI_SLOT_TYPE_PCI_66 = 3,
    PCI_SLOT_TYPE_PCI_X = 4,
    PCI_SLOT_TYPE_PCI_EXPRESS = 5,
};

/// One PCI function.
struct PCIDevice {
    static constexpr int32_t embedded = 0;
    static constexpr int32_t noSlot = -1;

    int32_t bus = 0;
    int32_t device = 0;
    int32_t function = 0;
    int32_t classCode = 0;
    int32_t subClassCode = 0;
    int32_t progIf = 0;
    int32_t deviceID = 0;
    int32_t vendorID = 0;
    int32_t revisionID = 0;
    int32_t cacheLineSize = 0;
    int32_t subsystemID = 0;
    int32_t subsystemVendorID = 0;
    std::string vendorName;
    std::string productName;
    std::string revisionString;
    int32_t slot = noSlot;
    int32_t slotType = PCI_SLOT_TYPE_OTHER;
    /// Its position among the embedded functions, from 1.
    int32_t embeddedIndex = 0;
};

struct PCISlot {
    PCISlot();

    int32_t bus;
    int32_t device;
    int32_t slot;
};

/// The host's PCI functions, bridges apart, with their names and slots, as they are when it is constructed.
/// Look-ups return 0, or -1 and leave their arguments untouched. An object has no lock.
class PCIMRI {
  public:
    /// In place of a subsystem id: no subsystem is asked for.
    static constexpr int noSubsystem = -1;

    explicit PCIMRI(Logger const& logger);
    PCIMRI(PCIMRI const&) = delete;
    PCIMRI& operator=(PCIMRI const&) = delete;
    ~PCIMRI();

    int getPCIDevice(int bus, int device, int function, PCIDevice& out) const;
    int getPCIDeviceSlotNum(int bus, int device, int function, int& slot) const;
    int getPCIDeviceRevision(int bus, int device, int function, int& revision) const;
    int getPCIDeviceRevision(int bus, int device, int function, std::string& revision) const;
    int getPCIDeviceName(int bus, int device, int function, std::string& vendorName,
                         std::string& productName) const;
    /// The names of the first function of this subsystem, whatever its other ids; else of the first with
    /// these vendor and device ids.
    int getPCIDeviceName(int vendorID, int deviceID, int subsystemVendorID, int subsystemID,
                         std::string& vendorName, std::string& productName) const;
    int getPCIDeviceName(int vendorID, int deviceID, std::string& vendorName, std::string& productName) const;
    static int getPCISlotType(int smbiosSlotType);

    void printPCIDevices() const;
    void printPCIDevices(int classCode) const;

    /// Always sets the slot: `PCIDevice::noSlot` with -1.
    int _getPCISlotNum(int bus, int device, int function, int& slot) const;
    static int _getPCIConfigHeader(int bus, int device, int function, _PCIDEV_CONFIG_HEADER* header);
    /// Ask the id files, and always set both names: "Unknown" where there is none.
    static int _getPCIDeviceName(int vendor, int device, int subvendor, int subdevice,
                                 std::string& vendorName, std::string& productName);
    static int _getPCIDeviceName(int vendor, int device, std::string& vendorName, std::string& productName);
    static void _printPCIDeviceData(PCIDevice const& device);
    void _printSlotTable() const;

    std::vector<_DEVFNTOSLOTMAP> _slotTable;
    std::vector<PCIDevice> _pciDevices;

  private:
    int _init();
    int _getPCISlotTableFromIRQ();
    int _getPCISlotTableFromSmBios();
    int _getPCISlotTableFromRUD();
    int _PopulatePCISlotTable();
    int _getAllPCIDevices();
    PCIDevice _describe(int bus, int devfn, _PCIDEV_CONFIG_HEADER const& header, PciNames& names) const;
    int _slotTypeOf(int slot) const;

    /// The routing table lists the embedded devices too; the other sources don't.
    bool _unlistedIsEmbedded = false;
    Logger _logger;
    /// They belong to `_smbios`.
    std::vector<DmiSystemSlot*> _systemSlots;
    std::unique_ptr<SmBios> _smbios;
};

// Walks over the buses, and over the devfn values of one bus. They end with -1 and have then closed the
// folder.
int first_bus(DIR** folder);
int next_bus(DIR* folder);
int first_device(DIR** folder, int bus);
int next_device(DIR* folder);

/// Reads a `_PCIDEV_CONFIG_HEADER`; -1 unless it is all there.
int pci_read_config_header(int bus, int device, int function, void* buffer);
void print_pci_header(_PCIDEV_CONFIG_HEADER const* header);

/// Appends the hypervisor's words: bus in bits 31..24, devfn in 23..16, slot in 15..0.
int getSlotTableFromVMKDriver(std::vector<int>& words);
/// Gives the functions behind bridges the slot of the nearest listed bridge above them.
void add_to_slot_table(std::vector<_DEVFNTOSLOTMAP>& table);

/// The size of the buffers below.
inline constexpr size_t pciNameSize = 256;

// Names from the id files: 0 when there is a product name, else -1. A name that wasn't found leaves its
// buffer untouched.
int pci_get_device_name(int vendor, int device, int subvendor, int subdevice, char* vendorName,
                        char* productName);
int pci_find_missing_product_name(int vendor, int device, int subvendor, int subdevice, char* vendorName,
                                  char* productName);
int pci_find_correct_product_name(int vendor, int device, int subvendor, int subdevice, char* vendorName,
                                  char* productName);
int pci_find_Vigro4_product_name(int vendor, int device, int subvendor, int subdevice, char* vendorName,
                                 char* productName);
/// Replaces the first "Vigro3" of a text that doesn't name "Vigro4"; -1 for any other text.
int pci_add_vigro4(char const* text, char const* replacement, char* out);
