#include "TRV_FanModule.h"

namespace TRV {

bool TRV_FanModule::manageDynamic() {
    auto const status = pollStatus();
    _status = status.value_or(_status);
    return status != FAN_REMOVED;
}

void TRV_FanModule::keys(KeyWriter& key) {
    key.creationClass().text("Tag", id());
}

void TRV_FanModule::properties(PropertyWriter& property) {
    constexpr uint16_t REMOVABLE_WHEN_OFF = 3;
    constexpr uint16_t REMOVABLE_WHEN_ON_OR_OFF = 4;
    auto const hotPluggable = ask(_data, &FanMRADataObject::fanHotPluggable);

    property.keys()
        .text({"Name", "Caption", "ElementName"}, title())
        .health(health())
        .text("Description", description())
        .uint16("PackageType", 7)
        .uint16("RemovalConditions", !hotPluggable   ? 0
                                     : *hotPluggable ? REMOVABLE_WHEN_ON_OR_OFF
                                                     : REMOVABLE_WHEN_OFF);
}

}  // namespace TRV
