#pragma once

#include <string>

#include "ManagedResourceAdapters/EthernetMRA/EthernetDataObjects.h"
#include "ProviderFramework/model/ManagedInstance.h"

namespace TRV {

/// An instance that is known by its running number.
class EthernetPart : public ManagedInstance {
  protected:
    EthernetPart(Logger const& logger, char const* className, int number)
        : ManagedInstance(logger, className), _number(number) {}

    std::string number() const { return std::to_string(_number); }
    std::string id() const { return "QZT:" + std::string(className()) + ":" + number(); }
    /// The keys of a device or an access point, in the order that they have as properties.
    static PropertyWriter& systemKeys(PropertyWriter& property);

    int const _number;
};

/// Shows an adapter as it was at the build.
class AdapterPart : public EthernetPart {
  protected:
    AdapterPart(Logger const& logger, char const* className, int controllerNumber,
                EthernetAdapterDataObject const& adapter)
        : EthernetPart(logger, className, controllerNumber), _adapter(adapter) {}

    using Adapter = EthernetAdapterDataObject;
    std::optional<physloc_t> location() const { return ask(_adapter, &Adapter::getPhysLoc); }
    std::string portCount() const { return std::to_string(_adapter._ports.size()); }

    Adapter const _adapter;
};

/// Shows a port, of which it has its own copy.
class PortPart : public EthernetPart {
  protected:
    PortPart(Logger const& logger, char const* className, int number, EthernetPort const& port)
        : EthernetPart(logger, className, number), _ethPort(port) {}

    operationalStatus portStatus() const;
    std::string caption() const;
    std::string _buildDescription(int controllerNumber) const;
    /// Without its colons.
    std::optional<std::string> macAddress() const;

    static std::string withoutColons(std::string address);
    /// HealthState, OperationalStatus and StatusDescriptions.
    static void writeStatus(PropertyWriter& property, operationalStatus status);

    EthernetPort _ethPort;
};

}  // namespace TRV
