/*
 * Rolls the stored statuses of the included ports up into one group status and publishes it. The
 * provider must poll the ports first, since manageDynamic reads what they stored and not the link
 * itself.
 */
#include "TRV_EthernetCollection.h"

namespace TRV {

void TRV_EthernetCollection::manageDynamic(CmpiManagedInstanceCollection const& instances,
                                           bool policyChanged) {
    _logger.info("manageDynamic()");
    _policyChanged = _policyChanged || policyChanged;
    // Starts from OK each time; otherwise the group could never recover together with its ports.
    _status = OPSTATUS_OK;
    instances.each<TRV_EthernetPort>([&](auto const& port) {
        _logger.info("ethPort found: current collection status: %d: ethport->_included is: %d", _status,
                     port->isIncluded());
        auto const status =
            port->isIncluded() ? updateWorstEthernetPort(_status, port->getStatus()) : _status;
        _logger.info("new Ethernet collection status: %d", status);
        if (status != _status) {
            // The base server tells of it, when the status is posted.
            _logger.info("send Ethernet collection state change indication");
        }
        _status = status;
    });
}

operationalStatus TRV_EthernetCollection::updateWorstEthernetPort(operationalStatus current,
                                                                  operationalStatus update) const {
    _logger.info("updateWorstEthernetPort Begin: current %d, update %d", current, update);
    if (update == OPSTATUS_OK) {
        _logger.info("updated is statusOK");
    }
    _logger.info("updateWorstEthernetPort End: current %d, update %d", current, update);
    // An error replaces whatever is there, a degraded port only OK, and other states are ignored.
    // OK, DEGRADED, ERROR ends at ERROR in either order, while a port of unknown status leaves OK.
    bool const isWorse = update == OPSTATUS_ERROR || (update == OPSTATUS_DEGRADED && current == OPSTATUS_OK);
    return isWorse ? update : current;
}

void TRV_EthernetCollection::keys(KeyWriter& key) {
    // The key is fixed, as a build adds one collection at most.
    key.text("InstanceID", "QZT:TRV_EthernetCollection-1");
}

void TRV_EthernetCollection::properties(PropertyWriter& property) {
    property.keys()
        .text({"Caption", "ElementName"}, "Ethernet Adapter Collection")
        .uint16s("GroupOperationalStatus", {static_cast<uint16_t>(_status)})
        .texts("GroupStatusDescriptions", {opstatusToString(_status)})
        .text("Description", "This is a collection of all Ethernet Ports.");
}

}  // namespace TRV
