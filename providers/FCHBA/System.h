#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Ports.h"

namespace TRV {

/// What shows the worst status of all ports, by the states that were last read.
class PortRollUp : public ManagedInstance {
  public:
    using Ports = std::vector<std::shared_ptr<TRV_FCHBAFCPort>>;

    void setPorts(Ports const& ports) { _ports = ports; }

  protected:
    PortRollUp(Logger const& logger, char const* className) : ManagedInstance(logger, className) {}

    operationalStatus worstStatus(operationalStatus withoutPorts) const;

  private:
    Ports _ports;
};

/// The system that all Fibre Channel devices of the server belong to. It is there without adapters too.
class TRV_FCHBAComputerSystem : public PortRollUp {
  public:
    explicit TRV_FCHBAComputerSystem(Logger const& logger);

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;

    std::string const _name;
};

/// All ports, for the server's health.
class TRV_FCHBAGroupSystemSpecificCollection : public PortRollUp {
  public:
    explicit TRV_FCHBAGroupSystemSpecificCollection(Logger const& logger)
        : PortRollUp(logger, "TRV_FCHBAGroupSystemSpecificCollection") {}

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
};

/// The ports of adapters that follow each other with one node WWN.
class TRV_FCHBALogicalPortGroup : public ManagedInstance {
  public:
    TRV_FCHBALogicalPortGroup(Logger const& logger, FcHbaAdapter const& first)
        : ManagedInstance(logger, "TRV_FCHBALogicalPortGroup"), _adapter(first) {}

    std::string nodeWWN() const { return _adapter.nodeWWNtoString(); }

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;

    FcHbaAdapter const& _adapter;
};

}  // namespace TRV
