/*
 * Makes the alert for a port's change of state and sends the plug-in's alerts. makePortAlert runs
 * while the port is polled and fills in what the port knows; send runs later and adds the server's
 * address, for which it lists the IP endpoints through the broker. Only a lost or restored link
 * has a trap, so other alerts go out without one and without that lookup.
 */
#include "TRV_EthernetIndication.h"

#include "CmpiCpp/CmpiMBService.h"
#include "CmpiCpp/CmpiStatus.h"
#include "ProviderFramework/util/Names.h"
#include "ProviderFramework/util/TRVUtil.h"

namespace TRV {

namespace {

// A connectivity trap lists ten OIDs: its own, two empty ones, and those of its seven variables,
// with the address from send as the last.
constexpr AlertClass ETHERNET_ALERTS = {.name = "TRV_EthernetIndication",
                                        .opening = "Creating Ethernet Indication DB",
                                        .subject = "ethernet",
                                        .oidCount = 10,
                                        .noTrapError = "sending indication without trap",
                                        .announced = true};

constexpr int SUBCATEGORY_PORT = 11;

struct ConnectivityTrap {
    EthernetEvent event;
    int32_t number;
    int32_t flags;
    uint32_t adapterStatus;
    char const* line;
};

constexpr ConnectivityTrap TRAPS[] = {
    {EVENT_CONNECTIVITY_LOST, 18006, 12, 4, "NIC Connectivity Lost trap..."},
    {EVENT_CONNECTIVITY_RESTORED, 18005, 8, 2, "NIC Connectivity Restored trap..."},
};

Trap makeTrap(Logger& logger, ConnectivityTrap const& trap, PortAlertSource const& port) {
    // The last part is the port's number among all adapters: for port 3, column 5 gives
    // 18.2.3.1.1.5.3. The board name goes by bus and device instead, so bus 8, device 0 ends in
    // 8.0.
    auto const column = [&](int number) { return oid("18.2.3.1.1", number, port.number); };
    return {trap.number,
            trap.flags,
            {{"tdyNicIfPhysAdapterSlot", port.slot, column(5)},
             {"tdyNiccIfPhysAdapterPort", port.numberOnAdapter, column(10)},
             {"tdySiServerSystemId", TRVUtil::getServerSystemId(logger), oid("2.2.4.17")},
             {"tdyNicIfPhysAdapterStatus", trap.adapterStatus, column(14)},
             {"tdySePciSlotBoardName", port.boardName, oid("1.2.13.1.1.5", port.pci.bus, port.pci.device)},
             {"tdyNicIfPhysAdapterPartNumber", "None", column(32)}}};
}

}  // namespace

Alert makePortAlert(Logger& logger, EthernetEvent event, PortAlertSource const& port) {
    Alert alert = {.event = event,
                   .description = "(" + port.description + ")",
                   .element = port.path,
                   .subCategory = SUBCATEGORY_PORT};
    for (ConnectivityTrap const& trap : TRAPS) {
        // For an event that isn't in the table, trap and log line stay unset.
        if (trap.event == event) {
            alert.trap = makeTrap(logger, trap, port);
            alert.log = {trap.line};
        }
    }
    return alert;
}

TRV_EthernetIndication::TRV_EthernetIndication(Logger const& logger)
    : _sender(logger, ETHERNET_ALERTS), _logger(logger) {
    _logger.appendLogSource(std::string(":") + ETHERNET_ALERTS.name);
}

void TRV_EthernetIndication::send(Alert alert, CmpiCpp::CmpiContext const& context) const {
    if (alert.trap) {
        // Goes behind the six variables from makeTrap.
        alert.trap->variables.emplace_back("ipAdEntAddr", serverAddress(context), "1.3.6.1.2.1.4.20.1.1");
    }
    _sender.send(alert, context);
}

// A failure is logged and gives an empty address, so the alert still goes out.
std::string TRV_EthernetIndication::serverAddress(CmpiCpp::CmpiContext const& context) const {
    try {
        CmpiCpp::CmpiBroker const broker(TRVUtil::getBroker());
        auto endpoints = CmpiCpp::CmpiMBService(broker, _logger)
                             .enumInstances(context, CmpiCpp::makeCmpiObjectPath(
                                                         broker, NAMESPACE, "Orvane_IPProtocolEndpoint"));
        // Only the first endpoint is read; if it has no address, the result is empty too.
        if (endpoints.hasNext()) {
            return getEndpointAddress(endpoints.getNext().as<CmpiCpp::CmpiInstance>()).value_or("");
        }
    } catch (CmpiCpp::CmpiStatus const& failure) {
        _logger.error("%s: caught CmpiStatus exception: %s", "sendIndication", failure.str().c_str());
    } catch (...) {
        _logger.error("%s: caught unknown exception", "sendIndication");
    }
    return {};
}

}  // namespace TRV
