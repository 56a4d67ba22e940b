#pragma once

#include <memory>
#include <vector>

#include "ManagedResourceAdapters/KavrelMRA/KavrelController.h"
#include "ManagedResourceAdapters/KavrelMRA/records/ClassLog.h"

/// Finds the addresses of the controllers that the board table knows.
class KavrelDiscoverer {
  public:
    KavrelDiscoverer() = default;
    virtual ~KavrelDiscoverer();
    KavrelDiscoverer(KavrelDiscoverer const&) = delete;
    KavrelDiscoverer& operator=(KavrelDiscoverer const&) = delete;

    /// Appends what it finds; 0 on success, also when that is nothing.
    int discover();
    /// Null when there is no such controller.
    KavrelControllerAddress const* address(int index) const;
    char const* get_controller_devicenode(int index) const;
    uint8_t const* get_controller_lunaddress(int index) const;

  private:
    std::vector<KavrelControllerAddress> _addresses;
};

/// The server's array controllers. The adapter owns them; once handed out, each is kept up to date by a
/// thread of the adapter's until the adapter goes.
class InternalKavrelControllerMRA {
  public:
    explicit InternalKavrelControllerMRA(Logger const&);
    virtual ~InternalKavrelControllerMRA();
    InternalKavrelControllerMRA(InternalKavrelControllerMRA const&) = delete;
    InternalKavrelControllerMRA& operator=(InternalKavrelControllerMRA const&) = delete;

    /// Discovers the controllers: call it once. Null when there is none.
    KavrelController* getFirstData();
    /// Null after the last.
    KavrelController* getNextData(KavrelController const* previous);

    /// Refreshes on the caller's thread. Not while the adapter's own thread may do the same.
    int rescanController(KavrelController*);
    /// Whether significant events of the controller wait for a refresh.
    bool controllerNeedsRescan(KavrelController const*) const;

  private:
    /// The discovered controller with this instance ID, refreshed and listed.
    KavrelController* _add(int index);

    kavrel::ClassLog _log;
    KavrelDiscoverer _discoverer;
    /// Guarded by the monitor, whose thread walks it.
    std::vector<std::unique_ptr<KavrelController>> _controllers;
    std::unique_ptr<KavrelEventMonitor> _monitor;
};

/// Null when memory runs out.
std::unique_ptr<InternalKavrelControllerMRA> internalKavrelControllerMRAFactory(Logger const&);
