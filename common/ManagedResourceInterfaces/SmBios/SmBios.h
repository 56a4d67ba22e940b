#pragma once

#include <memory>
#include <vector>

#include "Logger/Logger.h"
#include "ManagedResourceInterfaces/SmBios/DmiOem.h"
#include "ManagedResourceInterfaces/SmBios/DmiStandard.h"

/// Reads the host's SMBIOS table. It owns the structures that the getters hand out: they are gone with the
/// next scan or with the reader. One reader must not be used by two threads at once.
class SmBios {
  public:
    explicit SmBios(Logger const& logger);
    SmBios(SmBios const&) = delete;
    SmBios& operator=(SmBios const&) = delete;
    ~SmBios();

    /// 0: done; 1: the device can't be read; 3: a structure's length is below 4 (those before it are there);
    /// 4: no entry point; 5: a damaged entry point.
    int scan();
    void print();

    // All structures of a type, in the table's order.
    void getProcessors(std::vector<DmiProcessor*>& list);
    void getCaches(std::vector<DmiCache*>& list);
    void getSystemSlots(std::vector<DmiSystemSlot*>& list);
    void getPhysMemoryArrays(std::vector<DmiPhysMemoryArray*>& list);
    void getMemoryDevices(std::vector<DmiMemoryDevice*>& list);
    void getMemoryArrayMappedAddresses(std::vector<DmiMemoryArrayMappedAddress*>& list);
    void getMemoryDeviceMappedAddresses(std::vector<DmiMemoryDeviceMappedAddress*>& list);
    void getSystemPowerSupplies(std::vector<DmiSystemPowerSupply*>& list);
    void getOrvaneCPUInfo(std::vector<DmiQZTCPUInfo*>& list);
    void getQZTDIMMLocations(std::vector<DmiQZTDIMMLocation*>& list);
    void getQZTVXR64Info(std::vector<DmiQZTVXR64Info*>& list);
    void getQZTVersionIndicator(std::vector<DmiQZTVersionIndicator*>& list);
    void getQZTFeatureSupport(std::vector<DmiQZTFeatureSupport*>& list);
    void getQZTPowerSupplyInfo(std::vector<DmiQZTPowerSupplyInfo*>& list);

    // The last structure of a type, or null.
    DmiBios* getDmiBios();
    DmiSystem* getDmiSystem();
    DmiBaseBoard* getDmiBaseBoard();
    DmiChassis* getDmiChassis();
    DmiOemStrings* getDmiOemStrings();
    DmiQZTRedundantROM* getQZTRedundantROM();
    DmiQZTServerSystemId* getQZTServerSystemId();
    DmiQZTRackLocation* getQZTRackLocation();
    DmiQZTMacInfo* getOrvaneMacInfo();
    DmiQZTBladePortMap* getQZTBladePortMap();
    DmiQZTTPMStatus* getQZTTPMStatus();
    DmiQZTVirtualID* getOrvaneVirtualID();

  private:
    static bool _checksum(uint8_t const* bytes, size_t count);
    int _walk(size_t end);
    DmiElement const& _dmiElementFactory(DmiElement const& header);
    void _deleteElements();

    template <class Element>
    void _all(std::vector<Element*>& list);
    template <class Element>
    Element* _find();

    std::vector<std::unique_ptr<DmiElement>> _elements;
    bool _found = false;
    Logger _logger;
    uint16_t _majorVersion = 0;
    uint16_t _minorVersion = 0;
    uint16_t _structureCount = 0;
    std::vector<uint8_t> _table;
};
