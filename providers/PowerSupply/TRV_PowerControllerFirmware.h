#pragma once

#include <string>
#include <utility>

#include "ProviderFramework/model/ManagedInstance.h"
#include "ProviderFramework/util/CimValues.h"

namespace TRV {

/// The firmware of the controller that watches over the supplies.
class TRV_PowerControllerFirmware : public ManagedInstance {
  public:
    TRV_PowerControllerFirmware(Logger const& logger, std::string version)
        : ManagedInstance(logger, "TRV_PowerControllerFirmware"), _version(std::move(version)) {}

  private:
    void keys(KeyWriter& key) override { key.text("InstanceID", "QZT:TRV_PowerControllerFirmware:0"); }

    void properties(PropertyWriter& property) override {
        constexpr Health HEALTH = {2, "Power controller firmware is installed properly", 5, "OK"};
        std::string const title = "Power controller firmware";

        property.keys()
            .text({"Name", "Caption", "ElementName"}, title)
            .health(HEALTH)
            .text("Description", title + ". " + HEALTH.description)
            .version(_version, 3)
            .boolean("IsEntity", true)
            .text("Manufacturer", "Orvanetics Company")
            .uint16s("Classifications", {CLASSIFICATION_FIRMWARE})
            .texts("ClassificationDescriptions", {"Power Controller Firmware"});
    }

    std::string const _version;
};

}  // namespace TRV
