#pragma once

#include <ctime>
#include <optional>

#include "EthernetPart.h"
#include "ProviderFramework/provider/IncludeFlags.h"
#include "TRV_EthernetIndication.h"

namespace TRV {

/// A port, and the one class that watches its link.
class TRV_EthernetPort : public PortPart, public Includable {
  public:
    /// `number` counts the ports of all adapters.
    TRV_EthernetPort(Logger const& logger, int number, int controllerNumber, EthernetPort const& port,
                     EthernetAdapterDataObject const& adapter);

    /// Polls the link. The alert that a change calls for, if any.
    std::optional<Alert> manageDynamic(bool indicationsEnabled);
    /// What the last poll saw.
    operationalStatus getStatus() const { return _status; }

  private:
    std::optional<Alert> makeAlert(operationalStatus status);
    operationalStatus reportedStatus();
    void writeCapabilities(PropertyWriter& property) const;
    void writeDuplex(PropertyWriter& property, operationalStatus status) const;
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;

    int const _controllerNumber;
    uint8_t const _slot;
    std::string const _boardName;
    bool _firstPass = true;
    time_t _lastChangeTime = 0;
    operationalStatus _status;
};

/// The counters of a port, read anew for each request.
class TRV_EthernetStatistics : public PortPart {
  public:
    TRV_EthernetStatistics(Logger const& logger, int portNumber, int controllerNumber,
                           EthernetPort const& port)
        : PortPart(logger, "TRV_EthernetStatistics", portNumber, port), _controllerNumber(controllerNumber) {}

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;

    int const _controllerNumber;
};

}  // namespace TRV
