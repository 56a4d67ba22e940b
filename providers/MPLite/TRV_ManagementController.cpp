#include "TRV_ManagementController.h"

namespace TRV {

void TRV_ManagementController::keys(KeyWriter& key) {
    key.creationClass().system().text("DeviceID", id());
}

void TRV_ManagementController::properties(PropertyWriter& property) {
    Condition const condition = readCondition();

    property.text("Caption", caption(condition.enabled))
        .text("Description", "Orvane Management Processor Controller - " + productName())
        .text("ElementName", caption(condition.enabled))
        .uint16("HealthState", condition.status.healthState)
        .enabledState(condition.enabled)
        .keys()
        .uint16("ProtocolSupported", 20)
        .operationalStatus({static_cast<uint16_t>(condition.status.code)},
                           {std::string("Management Processor Controller Status: ") + condition.status.text});
}

}  // namespace TRV
