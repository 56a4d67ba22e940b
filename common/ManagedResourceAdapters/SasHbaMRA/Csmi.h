// What the drivers of SAS adapters take and answer: the requests of the Common Storage Management Interface.
#pragma once

#include <cstddef>
#include <cstdint>

#include "ManagedResourceAdapters/SasHbaMRA/SasRecords.h"

enum CsmiCode : uint32_t {
    csmiGetDriverInfo = 0xCC770001,
    csmiGetControllerConfig = 0xCC770002,
    csmiGetControllerStatus = 0xCC770003,
    csmiGetRaidInfo = 0xCC77000A,
    csmiGetRaidConfig = 0xCC77000B,
    csmiGetPhyInfo = 0xCC770014,
    csmiSmpPassThru = 0xCC770017,
    csmiSspPassThru = 0xCC770018,
    csmiStpPassThru = 0xCC770019,
    csmiGetSataSignature = 0xCC770020,
    csmiGetScsiAddress = 0xCC770021,
    csmiGetDeviceAddress = 0xCC770022,
    csmiGetConnectorInfo = 0xCC770024,
    csmiGetLocation = 0xCC770025,
    // The maker's own.
    csmiGetCarrierInfo = 0xCC770026,
    csmiReadI2C = 0xCC770028,
};

struct CsmiHeader {
    uint32_t controllerNumber;
    /// Of the buffer after the header.
    uint32_t length;
    uint32_t returnCode;
    uint32_t timeout;
    uint16_t direction;
    uint16_t padding;
};

/// A request whose fields the library doesn't know.
template <size_t size>
struct CsmiOpaque {
    CsmiHeader header;
    uint8_t bytes[size - sizeof(CsmiHeader)];
};
using CsmiDriverInfo = CsmiOpaque<196>;
using CsmiSataSignature = CsmiOpaque<44>;
using CsmiAddress = CsmiOpaque<40>;
using CsmiConnectorInfo = CsmiOpaque<1172>;

// ---- The controller

struct CsmiControllerConfig {
    static constexpr uint8_t pciBus = 3;
    /// Major, minor, build and release.
    using Version = std::array<uint16_t, 4>;

    CsmiHeader header;
    uint8_t reserved20[12];
    uint32_t boardId;
    uint8_t reserved36[3];
    uint8_t busType;
    uint8_t bus;
    uint8_t device;
    uint8_t function;
    uint8_t reserved43[29];
    char serialNumber[81];
    uint8_t reserved153;
    Version firmware;
    Version bios;
    uint8_t reserved170[30];
};

struct CsmiControllerStatus {
    enum : uint32_t { good = 1, failed };

    CsmiHeader header;
    uint32_t status;
    uint8_t reserved24[32];
};

/// Not of CSMI: the driver's own request for an adapter's SCSI host number.
struct SasHostInfo {
    static constexpr uint32_t code = 0x80645A14;

    uint32_t adapterNumber;
    uint8_t reserved4[26];
    uint16_t hostNumber;
    uint8_t reserved32[68];
};

// ---- RAID sets

struct CsmiRaidInfo {
    CsmiHeader header;
    uint32_t raidSets;
    uint32_t maxDrivesPerSet;
    uint8_t reserved28[92];
};

struct CsmiRaidDrive {
    enum Status : uint8_t { ok, rebuilding, failed, degraded };
    enum Usage : uint8_t { member = 1, spare };

    char model[40];
    char firmware[8];
    char serialNumber[40];
    SasAddress sasAddress;
    uint8_t lun[8];
    Status status;
    Usage usage;
    uint8_t reserved106[30];
};

/// A request has room for as many of the drives as its size says.
struct CsmiRaidConfig {
    enum Type : uint8_t { raid0 = 1, raid1, raid10, raid5, raid15, volume = 8 };
    enum Status : uint8_t { ok, degraded, rebuilding, failed, offline };
    static constexpr uint32_t maxDrives = 255;

    CsmiHeader header;
    uint32_t raidSetIndex;
    uint32_t capacityMB;
    uint32_t stripeSize;
    Type raidType;
    Status status;
    /// While rebuilding, the percentage done.
    uint8_t information;
    uint8_t driveCount;
    uint8_t reserved36[20];
    CsmiRaidDrive drives[maxDrives];

    static constexpr uint32_t sizeFor(uint32_t driveCount) {
        return offsetof(CsmiRaidConfig, drives) + driveCount * sizeof(CsmiRaidDrive);
    }
};

// ---- Phys

struct CsmiIdentify {
    enum DeviceType : uint8_t { noDevice = 0, endDevice = 0x10, edgeExpander = 0x20, fanOutExpander = 0x30 };
    /// Where SMP and SES replies have the device type.
    static constexpr uint8_t deviceTypeBits = 0x70;
    enum Protocol : uint8_t { sata = 0x01, smp = 0x02, stp = 0x04, ssp = 0x08 };
    static constexpr uint8_t protocolBits = sata | smp | stp | ssp;

    uint8_t deviceType;
    uint8_t reserved1[2];
    uint8_t targetProtocols;
    uint8_t reserved4[8];
    SasAddress sasAddress;
    uint8_t phyIdentifier;
    uint8_t reserved21[7];
};

struct CsmiPhyEntry {
    CsmiIdentify identify;
    uint8_t portIdentifier;
    uint8_t linkRate;
    uint8_t reserved30[6];
    CsmiIdentify attached;
};

struct CsmiPhyInfo {
    CsmiHeader header;
    uint8_t numberOfPhys;
    uint8_t reserved21[3];
    CsmiPhyEntry phys[32];
};

// ---- Requests that the adapter passes on to a device

struct CsmiDestination {
    static constexpr uint8_t anyPort = 255;

    uint8_t phyIdentifier;
    uint8_t portIdentifier;
    uint8_t connectionRate;
    uint8_t reserved;
    SasAddress sasAddress;
};

/// The data follow it.
struct CsmiSspPassThru {
    static constexpr uint32_t read = 1;

    CsmiHeader header;
    CsmiDestination destination;
    uint8_t lun[8];
    uint8_t cdbLength;
    uint8_t reserved41[3];
    std::array<uint8_t, 16> cdb;
    uint32_t flags;
    uint8_t additionalCdb[24];
    uint32_t dataLength;
    uint8_t connectionStatus;
    uint8_t reserved93[4];
    uint8_t scsiStatus;
    uint8_t responseLength[2];
    uint8_t response[256];
    uint32_t dataBytes;
};

/// The data follow it.
struct CsmiStpPassThru {
    static constexpr uint32_t readByPio = 0x11;

    CsmiHeader header;
    CsmiDestination destination;
    uint8_t reserved32[4];
    std::array<uint8_t, 20> commandFis;
    uint32_t flags;
    uint32_t dataLength;
    uint8_t connectionStatus;
    uint8_t reserved65[3];
    uint8_t statusFis[20];
    uint32_t scr[16];
    uint32_t dataBytes;
};

/// The driver counts four bytes more than an SSP or STP request and its data take.
template <typename PassThru>
constexpr uint32_t csmiSizeWithData(uint32_t dataLength) {
    return sizeof(PassThru) + 4 + dataLength;
}

struct CsmiSmpPassThru {
    /// Where both frames have their function, and the response its result.
    static constexpr size_t functionAt = 1;
    static constexpr size_t resultAt = 2;

    CsmiHeader header;
    CsmiDestination destination;
    uint32_t requestLength;
    uint8_t request[1020];
    uint8_t connectionStatus;
    uint8_t reserved1057[3];
    uint32_t responseBytes;
    uint8_t response[1020];
};

// ---- Locations and drive carriers

struct CsmiLocationIdentifier {
    enum Flag : uint32_t { addressValid = 0x01, bayValid = 0x20 };

    uint32_t flags;
    SasAddress sasAddress;
    uint8_t lun[8];
    uint8_t enclosureIdentifier[8];
    char enclosureName[32];
    char bayPrefix[32];
    uint8_t bay;
    uint8_t state;
    uint8_t reserved94;
    uint8_t carrierSelector;
};

struct CsmiLocation {
    CsmiHeader header;
    uint8_t host;
    uint8_t path;
    uint8_t target;
    uint8_t lun;
    uint8_t identify;
    uint8_t count;
    uint8_t identifierLength;
    uint8_t reserved27;
    CsmiLocationIdentifier identifiers[255];
};

struct CsmiCarrierInfo {
    enum : uint8_t { noCarrier = 0, authenticated = 1, notAuthenticated = 255 };

    CsmiHeader header;
    uint8_t selector;
    uint8_t supported;
    uint8_t authentication;
    uint8_t reserved23[33];
};

struct CsmiReadI2C {
    CsmiHeader header;
    uint8_t selector;
    uint8_t reserved21;
    uint16_t offset;
    uint8_t data[512];
    uint16_t length;
    uint8_t reserved538[2];
};
