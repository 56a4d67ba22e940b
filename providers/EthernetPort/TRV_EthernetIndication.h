#pragma once

#include <cstdint>
#include <string>

#include "Physloc/TRVPhysloc.h"
#include "ProviderFramework/alerts/AlertSender.h"

namespace TRV {

enum EthernetEvent {
    EVENT_PORT_FAILED = 1,
    EVENT_CONNECTIVITY_LOST = 2,
    EVENT_CONNECTIVITY_RESTORED = 3,
    // The catalogue has no words for these two, so they aren't delivered.
    EVENT_PORT_ACTIVATED = 20,
    EVENT_PORT_DEACTIVATED = 21,
    EVENT_ETHERNET_POLICY_CHANGED = 201
};

/// The port that an alert tells of.
struct PortAlertSource {
    std::string path;
    std::string description;
    /// Among the ports of all adapters.
    int number;
    uint16_t numberOnAdapter;
    pcidev_t pci;
    uint8_t slot;
    std::string boardName;
};

Alert makePortAlert(Logger& logger, EthernetEvent event, PortAlertSource const& port);

/// Sends the plug-in's alerts. A trap gets the server's address only here: asking for that leads back into
/// this plug-in, so its lock must be free.
class TRV_EthernetIndication {
  public:
    explicit TRV_EthernetIndication(Logger const& logger);

    void send(Alert alert, CmpiCpp::CmpiContext const& context) const;

  private:
    /// That of the first IP endpoint; empty when there is none to be had.
    std::string serverAddress(CmpiCpp::CmpiContext const& context) const;

    AlertSender const _sender;
    Logger _logger;
};

}  // namespace TRV
