#pragma once

#include "ManagedResourceAdapters/DataList.h"
#include "ManagedResourceAdapters/EthernetMRA/EthernetDataObjects.h"

/// The host's network adapters, as they are when it is constructed. It keeps its resource interface in
/// `pNetMRI`, so there is one at a time: the old one goes before a new one is made. The library has no lock;
/// the caller serialises all calls into it, refreshes of copied ports included.
class EthernetMRA {
  public:
    explicit EthernetMRA(Logger const& logger);
    EthernetMRA(EthernetMRA const&) = delete;
    EthernetMRA& operator=(EthernetMRA const&) = delete;
    virtual ~EthernetMRA();

    /// 0 and a copy, or 2 at the end.
    int getFirstData(bool, EthernetAdapterDataObject& out);
    int getNextData(bool, EthernetAdapterDataObject& out);

    /// Refreshes its own ports, not the copies.
    int updateAll();
    /// Whether the last update found a port's link changed.
    bool ethEventDetected() const { return _eventDetected; }
    /// Whether the host has gained or lost an interface: the caller then makes a new object.
    bool forceReload() const;

  private:
    /// Owns what `pNetMRI` points to.
    struct ResourceInterface {
        explicit ResourceInterface(Logger const& logger);
        ResourceInterface(ResourceInterface const&) = delete;
        ResourceInterface& operator=(ResourceInterface const&) = delete;
        ~ResourceInterface();
    };

    void discover(net_if& record);
    EthernetAdapterDataObject* findAdapter(pcidev_t const& address, uint8_t slot);
    EthernetAdapterDataObject& addAdapter();
    void place(EthernetAdapterDataObject& adapter, physloc_t location);
    void readMaxFrameSize(std::string const& name, EthernetPort& port) const;

    DataList<EthernetAdapterDataObject> _adapters;
    Logger _logger;
    ResourceInterface const _interface;
    uint8_t _embeddedCount = 0;
    bool _eventDetected = false;
};

/// A new adapter, which the caller deletes.
EthernetMRA* ethernetMRAFactory(Logger const& logger);
