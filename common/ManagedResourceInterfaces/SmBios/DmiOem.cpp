#include "ManagedResourceInterfaces/SmBios/DmiOem.h"

#include <cstdio>

#include "ManagedResourceInterfaces/SmBios/DmiFields.h"

using namespace dmi;

void DmiQZTRedundantROM::fields(DmiFields& f) {
    f.from(7);
    f.number("Available", available, byte(4));
    f.text("Release Date", releaseDate, 5);
    f.text("Boot Block Date", bootBlockDate, 6);
    f.text("Firmware Version", firmwareVersion, 9);
}

void DmiQZTServerSystemId::fields(DmiFields& f) {
    f.from(5, 5);
    f.number("Server ID String Handle", serverIdStringHandle, byte(4));
    f.text("Server System ID", serverSystemIdStr, 4);
}

void DmiQZTCPUInfo::fields(DmiFields& f) {
    f.from(10);
    f.number("Type 4 Handle", type4Handle, word(4));
    f.number("APIC ID", apicId, byte(6));
    f.number("OEM Status", oemStatus, byte(7));
    f.number("Phys Slot Designator", physSlotDesignator, byte(8));
    f.number("Phys Socket Designator", physSocketDesignator, byte(9));
    f.number("Processor Max Wattage", processorMaxWattage, word(10));
}

void DmiQZTDIMMLocation::fields(DmiFields& f) {
    f.from(7);
    f.number("Type 17 Handle", type17Handle, word(4));
    f.number("Board Number", boardNumber, byte(6));
    f.number("DIMM Number", dimmNumber, byte(7));
    f.number("Processor Number", processorNumber, byte(8));
}

void DmiQZTRackLocation::fields(DmiFields& f) {
    f.from(11);
    f.number("Enclosure System Bay Quantity", enclosureSystemBayQuantity, byte(8));
    f.number("Enclosure System Bays Consumed", enclosureSystemBaysConsumed, byte(9));
    f.text("Rack Name", rackName, 4);
    f.text("Enclosure Name", enclosureName, 5);
    f.text("Enclosure Model", enclosureModel, 6);
    f.text("Enclosure System Bay", enclosureSystemBay, 7);
    f.text("Enclosure Serial Number", enclosureSerialNumber, 10);
    f.text("Vigro BMC IP Address", VigroBMCIPaddress, 11);
}

void DmiQZTMacInfo::fields(DmiFields& f) {
    f.read(macAddresses, 6, 8);
    numberOfMacAddresses = static_cast<uint8_t>(macAddresses.size());
    f.print("Number Of MAC Addresses", "%u", numberOfMacAddresses);
    for (int i = 0; f.printing() && i < numberOfMacAddresses; ++i) {
        MacAddress const& mac = macAddresses[i];
        std::printf("   MAC[%d] = %02X:%02X:%02X:%02X:%02X:%02X\n", i, mac[0], mac[1], mac[2], mac[3], mac[4],
                    mac[5]);
    }
}

void DmiQZTVXR64Info::fields(DmiFields& f) {
    f.from(24);
    f.number("Signature", signature, dword(4));
    f.number("Phys Addr", physAddr, qword(8));
    f.number("Phys Length", physLength, dword(16));
    f.number("Phys Offset", physOffset, dword(20));
}

bool DmiQZTVXR64Info::isQZTVXR() const {
    return signature == 0x52585624;  // "$VXR" in the table
}

void DmiQZTVersionIndicator::fields(DmiFields& f) {
    f.from(12);
    f.number("FW Type Indicator", fwTypeIndicator, word(4));
    f.read(versionData, dword(9));
    f.print("Version Data", "0x%08X", versionData);
}

void DmiQZTFeatureSupport::fields(DmiFields& f) {
    f.from(20);
    f.number("iVXR", iVXR, byte(16));
}

namespace {

void printPorts(GbXConn_st const& connector) {
    for (int i = 0; i < 8; ++i) {
        auto const [connection, bay] = connector.ports[i];
        int const mezzanine = connection >> 4;
        std::printf("      Port %d: mezzanine port %d, ", i, connection & 3);
        if (mezzanine == 0) {
            std::printf("not connected");
        } else if (mezzanine <= 4) {
            std::printf("connected to mezzanine %d", mezzanine);
        } else {
            std::printf("%s", mezzanine == 15 ? "connected to an embedded device" : "reserved");
        }
        std::printf(", offset %d, %s wide bay\n", bay & 0x1F, bay & 0x80 ? "double" : "single");
    }
}

}  // namespace

void DmiQZTBladePortMap::fields(DmiFields& f) {
    f.from(6);
    f.number("GbX Table Version", GbXTableVersion, word(4));
    f.read(GbXConnectorEntries, 6, sizeof(GbXConn_st));
    if (f.printing()) {
        for (GbXConn_st const& entry : GbXConnectorEntries) {
            std::printf("   Connector Entry\n");
            printPorts(entry);
        }
    }
}

void DmiQZTTPMStatus::fields(DmiFields& f) {
    f.from(5);
    f.number("Handle", handle, word(2));
    f.number("Status", status, byte(4));
}

void DmiQZTVirtualID::fields(DmiFields& f) {
    if (f.read(serialNumber, 20)) {
        serialNumber = serialNumber.substr(0, serialNumber.find(' '));
    }
    f.print("Serial Number", "%s", serialNumber.c_str());
    f.uuid("UUID", uuid, 4);
}

void DmiQZTPowerSupplyInfo::fields(DmiFields& f) {
    f.from(10);
    f.text("Manufacturer", manufacturer, 6);
    f.text("Revision Level", revisionLevel, 7);
    if (f.read(fruAccessMethod, byte(8))) {
        fruAccessMethodStr = getFruAccessMethodStr(static_cast<FruAccessMethodEnum>(fruAccessMethod));
    }
    f.print("Fru Access Method", "%s (%d)", fruAccessMethodStr.c_str(), fruAccessMethod);
    f.number("Fru I2C Bus Number", fruI2CBusNumber, byte(9));
    f.number("Fru I2C Address", fruI2CAddress, byte(10));
}

char const* DmiQZTPowerSupplyInfo::getFruAccessMethodStr(FruAccessMethodEnum method) {
    switch (method) {
        case FruNotPresent:
            return "FRU Not Present";
        case FruIpmiI2C:
            return "IPMII2C";
        case FruVigro:
            return "VIGRO";
    }
    return "Unknown";
}
