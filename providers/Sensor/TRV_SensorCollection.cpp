#include "TRV_SensorCollection.h"

#include <numeric>

#include "SensorStatus.h"

namespace TRV {

void TRV_SensorCollection::manageDynamic(std::vector<operationalStatus> const& statuses) {
    _logger.info("manageDynamic()");
    _status = std::accumulate(statuses.begin(), statuses.end(), OPSTATUS_OK, updateWorst);
}

void TRV_SensorCollection::keys(KeyWriter& key) {
    key.text("InstanceID", "QZT:TRV_SensorCollection-1");
}

void TRV_SensorCollection::properties(PropertyWriter& property) {
    std::string const statusText = collectionStatusDescription(_status);

    property.keys()
        .text({"Caption", "ElementName"}, "Temperature Sensor Collection")
        .uint16s("GroupOperationalStatus", {static_cast<uint16_t>(_status)})
        .text("Description", "This is a collection of temperature sensors. " + statusText)
        .texts("GroupStatusDescriptions", {statusText});
}

}  // namespace TRV
