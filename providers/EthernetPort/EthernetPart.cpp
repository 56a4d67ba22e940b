/*
 * Holds the helpers that the port and adapter instances share: the common system keys, and the
 * status, captions and MAC address of a port. Values are read through ask(), and an absent one
 * becomes a default or an empty optional.
 */
#include "EthernetPart.h"

#include "ProviderFramework/util/TRVUtil.h"

namespace TRV {

PropertyWriter& EthernetPart::systemKeys(PropertyWriter& property) {
    return property.keys({"CreationClassName", "SystemName", "SystemCreationClassName"});
}

operationalStatus PortPart::portStatus() const {
    return ask(_ethPort, &EthernetPort::getPortStatus).value_or(OPSTATUS_UNKNOWN);
}

std::string PortPart::caption() const {
    return ask(_ethPort, &EthernetPort::getPortPciProductStr).value_or("Ethernet Port");
}

// Port number 0 counts as unknown and is left out: port 2 on controller 1 gives "Ethernet port 2
// on ethernet controller 1", port 0 gives "Ethernet port on ethernet controller 1".
std::string PortPart::_buildDescription(int controllerNumber) const {
    int const port = ask(_ethPort, &EthernetPort::getPortNumber).value_or(0);
    return "Ethernet port " + (port != 0 ? std::to_string(port) + " " : "") + "on ethernet controller " +
           std::to_string(controllerNumber);
}

std::optional<std::string> PortPart::macAddress() const {
    auto const address = ask(_ethPort, &EthernetPort::getPermanentAddress);
    return address ? std::optional(withoutColons(*address)) : std::nullopt;
}

// Takes its argument by value, so the caller's string keeps its colons.
std::string PortPart::withoutColons(std::string address) {
    std::erase(address, ':');
    return address;
}

void PortPart::writeStatus(PropertyWriter& property, operationalStatus status) {
    property.healthState(static_cast<uint16_t>(TRVUtil::opstatusToHealthState(status)),
                         {static_cast<uint16_t>(status)}, {opstatusToString(status)});
}

}  // namespace TRV
