// Where the host has an adapter and its drives: PCI slots and SCSI generic nodes.

#include <fcntl.h>
#include <scsi/sg.h>
#include <sys/ioctl.h>
#include <unistd.h>

#include <cstring>
#include <optional>

#include "Logger/Logger.h"
#include "ManagedResourceAdapters/SasHbaMRA/Requests.h"
#include "ManagedResourceInterfaces/PCIMRI/PCIMRI.h"
#include "PhysicalLocation.h"
#include "Physloc/TRVPhysloc.h"

using namespace sas;

// ---- Device nodes

namespace {

constexpr unsigned genericNodes = 256;

std::span<CsmiLocationIdentifier const> identifiersAt(SasHbaRecord* hba, uint8_t host, uint8_t path,
                                                      uint8_t target, uint8_t lun, CsmiLocation* buffer,
                                                      uint32_t size) {
    if (buffer) {
        std::memset(buffer, 0, size);
    }
    if (CsmiGetLocation(hba, host, path, target, lun, buffer, size) != 0) {
        return {};
    }
    size_t const room = (size - offsetof(CsmiLocation, identifiers)) / sizeof(CsmiLocationIdentifier);
    return {buffer->identifiers, std::min<size_t>(buffer->count, room)};
}

bool hasAddress(CsmiLocationIdentifier const& identifier) {
    return (identifier.flags & CsmiLocationIdentifier::addressValid) != 0;
}

bool hasBay(CsmiLocationIdentifier const& identifier) {
    return (identifier.flags & CsmiLocationIdentifier::bayValid) != 0;
}

/// Whether one of the drives is the identifier's. It learns its bay, unless a box tells it better.
bool locate(SasHbaRecord* hba, SasDriveList const& drives, CsmiLocationIdentifier const& identifier) {
    bool found = false;
    for (uint32_t const number : drives) {
        SasPhyDrvRecord* const drive = FindPhyDrv(hba->phyDrvList, number);
        if (drive && drive->sasAddress == identifier.sasAddress) {
            found = true;
            if (!drive->isInBox() && hasBay(identifier)) {
                drive->bay = identifier.bay;
            }
        }
    }
    return found;
}

std::optional<sg_scsi_id> scsiAddressOf(char const* node) {
    int const descriptor = open(node, O_RDONLY | O_CLOEXEC);
    if (descriptor < 0) {
        return std::nullopt;
    }
    sg_scsi_id address{};
    int const result = ioctl(descriptor, SG_GET_SCSI_ID, &address);
    close(descriptor);
    return result < 0 ? std::nullopt : std::optional(address);
}

void mapNode(SasHbaRecord* hba, char const* node, sg_scsi_id const& address, CsmiLocation* buffer,
             uint32_t size) {
    auto const host = static_cast<uint8_t>(address.host_no);
    auto const path = static_cast<uint8_t>(address.channel);
    auto const target = static_cast<uint8_t>(address.scsi_id);
    auto const lun = static_cast<uint8_t>(address.lun);
    if (SasLogDrvRecord* const logDrv = FindMatchingLocation(hba, host, path, target, lun, buffer, size)) {
        setText(logDrv->osDeviceName, node);
        return;
    }
    auto const identifiers = identifiersAt(hba, host, path, target, lun, buffer, size);
    if (identifiers.size() != 1 || !hasAddress(identifiers[0])) {
        return;
    }
    if (SasPhyDrvRecord* const drive = FindPhyDrvBySasAddress(hba->phyDrvList, identifiers[0].sasAddress)) {
        if (hasBay(identifiers[0])) {
            drive->bay = identifiers[0].bay;
        }
        setText(drive->osDeviceName, node);
    }
}

}  // namespace

CsmiLocation* CsmiGetLocationBuffer(uint32_t* size) {
    *size = sizeof(CsmiLocation);
    return allocate<CsmiLocation>();
}

int CsmiGetLocation(SasHbaRecord* hba, uint8_t host, uint8_t path, uint8_t target, uint8_t lun,
                    CsmiLocation* buffer, uint32_t size) {
    if (!buffer) {
        return 1;
    }
    buffer->host = host;
    buffer->path = path;
    buffer->target = target;
    buffer->lun = lun;
    buffer->identifierLength = sizeof(CsmiLocationIdentifier);
    return CsmiSasGetLocation(hba->handle, buffer, size);
}

SasLogDrvRecord* FindMatchingLocation(SasHbaRecord* hba, uint8_t host, uint8_t path, uint8_t target,
                                      uint8_t lun, CsmiLocation* buffer, uint32_t size) {
    auto const identifiers = identifiersAt(hba, host, path, target, lun, buffer, size);
    return SasList(hba->logDrvList).find([&](SasLogDrvRecord const& logDrv) {
        bool found = false;
        for (CsmiLocationIdentifier const& identifier : identifiers) {
            if (hasAddress(identifier)) {
                found |= locate(hba, logDrv.members(), identifier);
                locate(hba, logDrv.spares(), identifier);
            }
        }
        return found;
    });
}

void FindMatchingPhyDrvLocation(SasHbaRecord* hba, SasPhyDrvRecord* drive, uint8_t host, uint8_t path,
                                uint8_t target, uint8_t lun) {
    uint32_t size = 0;
    Owned<CsmiLocation> const buffer(CsmiGetLocationBuffer(&size));
    auto const identifiers = identifiersAt(hba, host, path, target, lun, buffer.get(), size);
    if (identifiers.size() == 1 && hasAddress(identifiers[0]) && hasBay(identifiers[0]) &&
        identifiers[0].sasAddress == drive->sasAddress) {
        drive->bay = identifiers[0].bay;
        drive->carrierSelector = identifiers[0].carrierSelector;
    }
}

int SasGetLogicalDriveMapping(SasHbaRecord* hba) {
    SasHostInfo info{};
    info.adapterNumber = hba->handle->adapterNumber;
    if (int const result = ioctl(hba->handle->descriptor, SasHostInfo::code, &info)) {
        return result;
    }
    ClearLogicalDriveMapping(hba);
    uint32_t size = 0;
    Owned<CsmiLocation> const buffer(CsmiGetLocationBuffer(&size));
    for (unsigned number = 0; number < genericNodes; number++) {
        char node[sizeof(SasPhyDrvRecord::osDeviceName)];
        formatText(node, "/dev/sg%u", number);
        auto const address = scsiAddressOf(node);
        if (address && address->host_no == info.hostNumber &&
            (address->scsi_type == Inquiry::disk || address->scsi_type == Inquiry::tape)) {
            mapNode(hba, node, *address, buffer.get(), size);
        }
    }
    return 0;
}

char* GetDriveName(SasHbaRecord* /*hba*/, SasPhyDrvRecord* drive) {
    setText(drive->osDeviceName, "");
    return drive->osDeviceName;
}

// ---- The PCI bus

namespace {

// Never destroyed: a request may be at work while the process ends.
Logger& gSasMRALog = *new Logger("TRVSASHBA");

constexpr int locationUser = 255;

}  // namespace

int GetSasHostCount() {
    enum { massStorageClass = 1, scsiSubclass = 0, sasSubclass = 7 };
    PCIMRI const bus(gSasMRALog);
    return static_cast<int>(std::ranges::count_if(bus._pciDevices, [](PCIDevice const& function) {
        return function.classCode == massStorageClass &&
               (function.subClassCode == sasSubclass || function.subClassCode == scsiSubclass);
    }));
}

void GetHBASlot(SasHbaRecord* hba, CsmiControllerConfig const* config) {
    if (config->busType == CsmiControllerConfig::pciBus) {
        hba->slotNumber = GetPciSlotNumber(0, config->bus, config->device, config->function);
    }
}

uint8_t GetPciSlotNumber(uint32_t segment, uint32_t bus, uint32_t device, uint32_t function) {
    return TRV::TRVPhysloc::getPhyslocFromPCITuple({segment, bus, device, function}).byte[physloc::SLOT];
}

void TRVPhyslocInit() {
    TRV::TRVPhysloc::init(locationUser);
}

void TRVPhyslocClose() {
    TRV::TRVPhysloc::close(locationUser);
}
