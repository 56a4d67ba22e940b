/*
 * Builds the identifying texts of an adapter and its ports, and turns a port's state number into a
 * status with a text. Nothing is stored here: each call asks the adapter anew, and the port
 * methods all reach their port through port().
 */
#include "AdapterPart.h"

#include "LookUp.h"

namespace TRV {

std::string AdapterPart::shortId() const {
    return _adapter.nodeWWNtoString() + ":" + std::to_string(_adapterNumber);
}

std::string AdapterPart::longId() const {
    return _adapter.nodeWWNtoString() + ":" + _adapter.getSerialNumber() + ":" +
           std::to_string(_adapterNumber);
}

std::string AdapterPart::slotText() const {
    return "PCI " + TRVPhysloc::physlocToHWLocation(_adapter.getPhysloc());
}

PortStatus PortPart::getPortStatus() const {
    static constexpr std::pair<int, PortStatus> STATES[] = {
        {2, {OPSTATUS_OK, "OK Online"}},
        {3, {OPSTATUS_STOPPED, "Stopped Offline"}},
        {4, {OPSTATUS_STOPPED, "Stopped Bypassed"}},
        {5, {OPSTATUS_STOPPED, "Stopped Diagnostics"}},
        {6, {OPSTATUS_STOPPED, "Stopped Link Down"}},
        {7, {OPSTATUS_ERROR, "Error"}},
        {8, {OPSTATUS_STOPPED, "Stopped Diagnostics"}},  // loopback
    };
    // A state that isn't listed, such as 1, gives the Unknown entry, and so does the 0 of an
    // absent port.
    return lookUp(STATES, port().getPortState(), {OPSTATUS_UNKNOWN, "Unknown"});
}

FcHbaPort const& PortPart::port() const {
    // Never destroyed: a request may be at work while the process ends.
    static auto const& NONE = *new FcHbaPort();
    // The index is compared at each call, as the list belongs to the adapter and not to this
    // object. With two ports, index 2 gives NONE.
    return _portIndex < _adapter.ports.size() ? _adapter.ports[_portIndex] : NONE;
}

std::string PortPart::portId() const {
    return "QZT:" + _adapter.nodeWWNtoString() + "-" + port().portWWNtoString();
}

}  // namespace TRV
