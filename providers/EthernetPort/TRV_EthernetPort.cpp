/*
 * Publishes a port and its counters, and turns a change of the port's status into an alert. After
 * construction only manageDynamic stores a new status, while properties reads the link without
 * storing it, so a client that looks first doesn't hide a change from the poll. manageDynamic
 * compares the stored status with the fresh one, changeOf picks the event for the pair, and
 * makeAlert adds what the trap needs. Both ways refresh the port's data before they ask for its
 * status.
 */
#include "TRV_EthernetPort.h"

#include "PhysicalLocation.h"
#include "ProviderFramework/util/CimValues.h"

namespace TRV {

namespace {

using Adapter = EthernetAdapterDataObject;

char const* capabilityToString(int capability) {
    switch (capability) {
        case ETH_CAPABILITY_OTHER:
            return "Other";
        case ETH_CAPABILITY_ALERT_ON_LAN:
            return "Alert On LAN";
        case ETH_CAPABILITY_WAKE_ON_LAN:
            return "Wake On LAN";
        default:
            return "Unknown";
    }
}

// An empty list becomes the one code for unknown, so the published arrays have at least one entry.
std::vector<uint16_t> codesOf(std::vector<EthPortCapabilityEnum> const& capabilities) {
    if (capabilities.empty()) {
        return {ETH_CAPABILITY_UNKNOWN};
    }
    return {capabilities.begin(), capabilities.end()};
}

// Dormant and unknown don't count as failed.
bool isFailed(operationalStatus status) {
    return status == OPSTATUS_DEGRADED || status == OPSTATUS_ERROR;
}

struct Change {
    EthernetEvent event;
    char const* line;
};

// Expects two different statuses; the same failed one twice would count as a new failure. The
// order matters: OK to ERROR must be caught as a lost link before the general case below takes it
// for a failed port. Unknown to ERROR does reach that case, and unknown to OK gives no event.
std::optional<Change> changeOf(operationalStatus before, operationalStatus now) {
    if (now == OPSTATUS_OK && before == OPSTATUS_DORMANT) {
        return Change{EVENT_PORT_ACTIVATED, "Send ethernet port activated indication"};
    }
    if (now == OPSTATUS_OK && isFailed(before)) {
        return Change{EVENT_CONNECTIVITY_RESTORED, "Send ethernet port connectivity restored"};
    }
    if (isFailed(now) && before == OPSTATUS_OK) {
        return Change{EVENT_CONNECTIVITY_LOST, "Send ethernet port connectivity lost indication"};
    }
    if (isFailed(now)) {
        return Change{EVENT_PORT_FAILED, "Send ethernet port failed indication"};
    }
    if (now == OPSTATUS_DORMANT) {
        return Change{EVENT_PORT_DEACTIVATED, "Send ethernet port deactivated indication"};
    }
    return std::nullopt;
}

}  // namespace

// The slot and the board name are kept for later traps, since the adapter itself isn't. The status
// is that of the moment of building, so a port that is already down raises no alert until its link
// changes.
TRV_EthernetPort::TRV_EthernetPort(Logger const& logger, int number, int controllerNumber,
                                   EthernetPort const& port, Adapter const& adapter)
    : PortPart(logger, "TRV_EthernetPort", number, port),
      Includable(number),
      _controllerNumber(controllerNumber),
      _slot(ask(adapter, &Adapter::getPhysLoc).value_or(BMC_physloc_NULL).byte[physloc::SLOT]),
      _boardName(ask(adapter, &Adapter::getModel).value_or("")),
      _status(portStatus()) {}

std::optional<Alert> TRV_EthernetPort::manageDynamic(bool indicationsEnabled) {
    _logger.info("manageDynamic()");
    _logger.info("indicationsEnabled: %d", indicationsEnabled);
    // Must precede portStatus(), or the comparison would use the data of the last reading.
    _ethPort.refresh();
    operationalStatus const status = portStatus();
    _logger.info("old status: %d", _status);
    _logger.info("new status: %d", status);

    std::optional<Alert> alert;
    if (status != _status) {
        // Leaves out only the alert. The new status is stored below all the same, so a change on
        // an excluded port, or with indications off, isn't told afterwards.
        if (!isIncluded()) {
            _logger.info(
                "EthEventSettings MonitorPorst is 1; Port Status filter Included prop is 0. No Indications "
                "sent.");
        } else if (indicationsEnabled) {
            alert = makeAlert(status);
        }
        // Only after makeAlert, which takes the old status from here.
        _status = status;
        _lastChangeTime = time(nullptr);
    }
    _firstPass = false;
    return alert;
}

std::optional<Alert> TRV_EthernetPort::makeAlert(operationalStatus status) {
    auto const change = changeOf(_status, status);
    if (!change) {
        _logger.info("Unknown indication type status(%d)  _status(%d)", status, _status);
        return std::nullopt;
    }
    _logger.info("%s", change->line);
    // What can't be asked becomes 0, so a gap in the data doesn't hold back the alert.
    return makePortAlert(_logger, change->event,
                         {.path = getPath().str(),
                          .description = _buildDescription(_controllerNumber),
                          .number = _number,
                          .numberOnAdapter = ask(_ethPort, &EthernetPort::getPortNumber).value_or(0),
                          .pci = ask(_ethPort, &EthernetPort::getPortPciInfo).value_or(pcidev_t{}),
                          .slot = _slot,
                          .boardName = _boardName});
}

// A link found degraded since the last poll is shown as an error until the poll has stored it:
// with OK stored and DEGRADED read the result is ERROR, and after the poll it is DEGRADED. The
// first reading is exempt, and any call or poll uses that exemption up.
operationalStatus TRV_EthernetPort::reportedStatus() {
    operationalStatus const status = portStatus();
    bool const isFirst = std::exchange(_firstPass, false);
    return !isFirst && status != _status && status == OPSTATUS_DEGRADED ? OPSTATUS_ERROR : status;
}

void TRV_EthernetPort::keys(KeyWriter& key) {
    key.creationClass().system().text("DeviceID", id());
}

void TRV_EthernetPort::properties(PropertyWriter& property) {
    _ethPort.refresh();
    // Asked once and passed on, so that the status and the duplex setting of one answer agree.
    operationalStatus const status = reportedStatus();
    uint64_t const frameSize = ask(_ethPort, &EthernetPort::getPortMaxFrameSize).value_or(0);
    std::vector<std::string> addresses;
    for (std::string const& address : _ethPort._networkAddresses) {
        addresses.push_back(withoutColons(address));
    }
    // Without addresses the list holds one empty text instead of none.
    if (addresses.empty()) {
        addresses.emplace_back();
    }

    // Both transmission units show the same frame size, 0 when the host hasn't told it. Values
    // without a fallback, such as VirtualPortNumber and AutoSense, are handed over as they are,
    // known or not.
    systemKeys(property)
        .keys({"DeviceID"})
        .text({"Caption", "ElementName"}, caption())
        .lastStateChange(_lastChangeTime)
        .text("PermanentAddress", macAddress().value_or(""))
        .text("Name", macAddress())
        .uint16("PortType", ask(_ethPort, &EthernetPort::getPortType).value_or(ETH_TYPE_UNKNOWN))
        .uint16("LinkTechnology", ask(_ethPort, &EthernetPort::getPortLinkType).value_or(ETH_LINK_UNKNOWN))
        .uint16("PortNumber", ask(_ethPort, &EthernetPort::getPortNumber).value_or(0))
        .uint16("VirtualPortNumber", ask(_ethPort, &EthernetPort::getVirtualPortNumber))
        .text("Description", _buildDescription(_controllerNumber))
        .uint64("MaxSpeed", ask(_ethPort, &EthernetPort::getPortSupportedSpeed).value_or(0))
        .uint64("Speed", ask(_ethPort, &EthernetPort::getPortSpeed).value_or(0))
        .uint64("SupportedMaximumTransmissionUnit", frameSize)
        .uint64("ActiveMaximumTransmissionUnit", frameSize)
        .boolean("AutoSense", ask(_ethPort, &EthernetPort::getAutoSense))
        .uint16("RequestedState", REQUESTED_NOT_APPLICABLE)
        .uint16("EnabledState", STATE_NOT_APPLICABLE);
    writeCapabilities(property);
    property.texts("NetworkAddresses", addresses);
    writeStatus(property, status);
    writeDuplex(property, status);
}

void TRV_EthernetPort::writeCapabilities(PropertyWriter& property) const {
    // Codes and texts come from the same list, so entry by entry they belong together: {3} goes
    // with {Wake On LAN}.
    std::vector<uint16_t> const codes = codesOf(_ethPort.getCapabilities());
    std::vector<std::string> texts;
    for (uint16_t const code : codes) {
        texts.emplace_back(capabilityToString(code));
    }
    property.uint16s("Capabilities", codes)
        .texts("CapabilityDescriptions", texts)
        .uint16s("EnabledCapabilities", codesOf(_ethPort.getEnabledCapabilities()));
}

void TRV_EthernetPort::writeDuplex(PropertyWriter& property, operationalStatus status) const {
    auto fullDuplex = ask(_ethPort, &EthernetPort::getFullDuplex);
    // An unknown setting leaves the property out; it isn't shown as false.
    if (!fullDuplex) {
        return;
    }
    _logger.info("Status = %d", status);
    // A port that isn't OK is shown without full duplex, whatever the library last read. Captions
    // with this vendor's name are exempt and keep the value read.
    if (status != OPSTATUS_OK && caption().find("Broadcom") == std::string::npos) {
        _logger.info("Full Duplex Set to false");
        fullDuplex = false;
    }
    property.boolean("FullDuplex", fullDuplex);
}

void TRV_EthernetStatistics::keys(KeyWriter& key) {
    key.text("InstanceID", id());
}

void TRV_EthernetStatistics::properties(PropertyWriter& property) {
    property.keys()
        .text({"Caption", "ElementName"}, caption())
        .text("Description", _buildDescription(_controllerNumber));
    _ethPort.refresh();
    auto const counters = ask(_ethPort, &EthernetPort::getEthStats);
    // Tested twice to keep the order of the properties: time, interval, counters. When the
    // counters can't be read, only the interval, which is fixed at 0, is left of the three.
    if (counters) {
        property.dateTime("StatisticTime", counters->sampleTime);
    }
    property.interval("SampleInterval", 0);
    if (counters) {
        property.uint64("BytesTransmitted", counters->bytesTransmitted)
            .uint64("BytesReceived", counters->bytesReceived)
            .uint64("PacketsTransmitted", counters->packetsTransmitted)
            .uint64("PacketsReceived", counters->packetsReceived)
            .uint32("AlignmentErrors", counters->alignmentErrors)
            .uint32("FCSErrors", counters->fcsErrors)
            .uint32("SingleCollisionFrames", counters->singleCollisionFrames)
            .uint32("MultipleCollisionFrames", counters->multipleCollisionFrames)
            .uint32("DeferredTransmissions", counters->deferredTransmissions)
            .uint32("LateCollisions", counters->lateCollisions)
            .uint32("ExcessiveCollisions", counters->excessiveCollisions)
            .uint32("InternalMACTransmitErrors", counters->internalMACTransmitErrors)
            .uint32("InternalMACReceiveErrors", counters->internalMACReceiveErrors);
    }
}

}  // namespace TRV
