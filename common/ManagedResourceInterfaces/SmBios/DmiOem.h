#pragma once

#include <array>
#include <vector>

#include "ManagedResourceInterfaces/SmBios/DmiElement.h"

class DmiQZTRedundantROM : public DmiStructure<193, "QZT Redundant ROM"> {
  public:
    using DmiStructure::DmiStructure;
    void fields(DmiFields&) override;

    bool available = false;
    std::string releaseDate;
    std::string bootBlockDate;
    std::string firmwareVersion;
};

class DmiQZTServerSystemId : public DmiStructure<195, "QZT Server System ID"> {
  public:
    using DmiStructure::DmiStructure;
    void fields(DmiFields&) override;

    uint8_t serverIdStringHandle = 0;
    std::string serverSystemIdStr;
};

/// Extends a processor structure.
class DmiQZTCPUInfo : public DmiStructure<197, "QZT CPU Info"> {
  public:
    using DmiStructure::DmiStructure;
    void fields(DmiFields&) override;

    uint16_t type4Handle = 0;
    uint8_t apicId = 0;
    uint8_t oemStatus = 0;  ///< bit 0: bootstrap processor
    uint8_t physSlotDesignator = 0;
    uint8_t physSocketDesignator = 0;
    uint16_t processorMaxWattage = 0;
};

/// Tells where the DIMM of a memory device structure sits.
class DmiQZTDIMMLocation : public DmiStructure<202, "QZT DIMM Location"> {
  public:
    using DmiStructure::DmiStructure;
    void fields(DmiFields&) override;

    uint16_t type17Handle = 0;
    uint8_t boardNumber = 0;  ///< 255: on no board
    uint8_t dimmNumber = 0;
    uint8_t processorNumber = 0;  ///< 0: none
};

class DmiQZTRackLocation : public DmiStructure<204, "QZT System/Rack Location"> {
  public:
    using DmiStructure::DmiStructure;
    void fields(DmiFields&) override;

    uint8_t enclosureSystemBayQuantity = 0;
    uint8_t enclosureSystemBaysConsumed = 0;
    std::string rackName;
    std::string enclosureName;
    std::string enclosureModel;
    std::string enclosureSystemBay;
    std::string enclosureSerialNumber;
    std::string VigroBMCIPaddress;
};

using MacAddress = std::array<uint8_t, 6>;

class DmiQZTMacInfo : public DmiStructure<209, "QZT NIC MAC Info"> {
  public:
    using DmiStructure::DmiStructure;
    void fields(DmiFields&) override;

    uint8_t numberOfMacAddresses = 0;
    std::vector<MacAddress> macAddresses;
};

class DmiQZTVXR64Info : public DmiStructure<212, "QZT VXR 64 Information"> {
  public:
    using DmiStructure::DmiStructure;
    void fields(DmiFields&) override;

    uint32_t signature = 0;
    uint64_t physAddr = 0;
    uint32_t physLength = 0;
    uint32_t physOffset = 0;

    bool isQZTVXR() const;
};

class DmiQZTVersionIndicator : public DmiStructure<216, "QZT Version Indicator"> {
  public:
    using DmiStructure::DmiStructure;
    void fields(DmiFields&) override;

    uint16_t fwTypeIndicator = 0;
    uint32_t versionData = 0;
};

class DmiQZTFeatureSupport : public DmiStructure<219, "QZT Feature Support Info"> {
  public:
    using DmiStructure::DmiStructure;
    void fields(DmiFields&) override;

    uint8_t iVXR = 0;  ///< bit 0: integrated VXR service
};

/// A connector of a blade, with its eight ports as they stand in the table.
struct GbXConn_st {
    struct Port {
        /// Bits 0-1: mezzanine port. Bits 4-7: 0 not connected, 1-4 mezzanine number, 15 embedded device.
        uint8_t connection;
        /// Bits 0-4: port offset from the switch bay. Bit 7: double wide.
        uint8_t bay;
    };
    std::array<Port, 8> ports;
};
static_assert(sizeof(GbXConn_st) == 16);

class DmiQZTBladePortMap : public DmiStructure<222, "QZT Vantix Blade Port Mapping Info"> {
  public:
    using DmiStructure::DmiStructure;
    void fields(DmiFields&) override;

    uint16_t GbXTableVersion = 0;
    std::vector<GbXConn_st> GbXConnectorEntries;
};

class DmiQZTTPMStatus : public DmiStructure<224, "QZT TPM Module Status"> {
  public:
    using DmiStructure::DmiStructure;
    void fields(DmiFields&) override;

    uint16_t handle = 0;
    uint8_t status = 0;
};

class DmiQZTVirtualID : public DmiStructure<226, "QZT Virtual ID"> {
  public:
    using DmiStructure::DmiStructure;
    void fields(DmiFields&) override;

    std::string serialNumber;
    std::string uuid;
};

class DmiQZTPowerSupplyInfo : public DmiStructure<230, "Oem Power Supply Info"> {
  public:
    enum FruAccessMethodEnum : int { FruNotPresent, FruIpmiI2C, FruVigro };

    using DmiStructure::DmiStructure;
    void fields(DmiFields&) override;

    std::string manufacturer;
    std::string revisionLevel;
    int fruAccessMethod = FruNotPresent;
    std::string fruAccessMethodStr;
    uint8_t fruI2CBusNumber = 0;
    uint8_t fruI2CAddress = 0;

    static char const* getFruAccessMethodStr(FruAccessMethodEnum method);
};
