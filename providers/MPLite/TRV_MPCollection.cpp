#include "TRV_MPCollection.h"

namespace TRV {

void TRV_MPCollection::logFound(TRV_ManagementProcessor& processor) const {
    _logger.info("updateStatusFilter: ManagementProcessor %s visible...",
                 processor.visible() ? "IS" : "IS NOT");
}

void TRV_MPCollection::manageDynamic(CmpiManagedInstanceCollection const& instances, bool policyChanged) {
    _logger.info("manageDynamic()...");
    _policyChanged = _policyChanged || policyChanged;
    instances.each<TRV_ManagementProcessor>([&](auto const& processor) {
        _logger.info(" >>> initial collection status is %d,  this mp->_included is %d", _status.code,
                     processor->isIncluded());
        if (processor->isIncluded()) {
            MPStatus const status = processor->getOpStatus();
            _logger.info("mp->getOpStatus returns tmpStat %d", status.code);
            _status = worse(_status, status);
        }
        _logger.info(" >>> final collection status is %d", _status.code);
    });
}

void TRV_MPCollection::keys(KeyWriter& key) {
    key.text("InstanceID", "QZT:TRV_MPCollection:1");
}

void TRV_MPCollection::properties(PropertyWriter& property) {
    std::string const title = "Management Processor Collection";

    property.text("Description", "Orvane " + title)
        .text("ElementName", title)
        .keys()
        .text("Caption", title)
        .uint16s("GroupOperationalStatus", {static_cast<uint16_t>(_status.code)})
        .texts("GroupStatusDescriptions", {"Aggregate " + title + " Status: " + _status.text});
}

}  // namespace TRV
