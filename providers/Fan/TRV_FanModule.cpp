/*
 * Shows the fan as a physical package, with its own copy of the status that it polls apart from
 * TRV_Fan. It raises no alerts, since TRV_Fan reports the changes.
 */
#include "TRV_FanModule.h"

#include "ProviderFramework/util/CimValues.h"

namespace TRV {

bool TRV_FanModule::manageDynamic() {
    auto const status = pollStatus();
    // An unreadable status keeps the last one, and the empty optional below then still counts as
    // present.
    _status = status.value_or(_status);
    return status != FAN_REMOVED;
}

void TRV_FanModule::keys(KeyWriter& key) {
    key.creationClass().text("Tag", id());
}

void TRV_FanModule::properties(PropertyWriter& property) {
    property.keys()
        .text({"Name", "Caption", "ElementName"}, title())
        .health(health())
        .text("Description", description())
        .uint16("PackageType", PACKAGE_FAN)
        .removalConditions(ask(_data, &FanMRADataObject::fanHotPluggable));
}

}  // namespace TRV
