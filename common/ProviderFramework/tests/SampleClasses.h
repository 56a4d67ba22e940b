#pragma once

#include <string>

#include "CmpiCpp/CmpiObjectPath.h"
#include "ProviderFramework/model/Association.h"
#include "ProviderFramework/model/ManagedInstance.h"
#include "ProviderFramework/util/TRVUtil.h"

namespace TRV {

/// An instance that has little but a class, a name and a speed that changes.
template <Literal Class>
class Sample : public ManagedInstance {
  public:
    Sample(Logger const& logger, std::string const& name, char const* nameSpace = NAMESPACE)
        : ManagedInstance(logger, Class.text, LogStyle::Usual, nameSpace), name(name) {}

    std::string name;
    int speed = 0;

  private:
    void keys(KeyWriter& key) override { key.creationClass().system().text("Name", name); }
    void properties(PropertyWriter& property) override { property.keys().uint32("Speed", speed); }
};

using TRV_Fan = Sample<"TRV_Fan">;
using TRV_Slot = Sample<"TRV_Slot">;
using TRV_Sensor = Sample<"TRV_Sensor">;

using TRV_FanInSlot = Association<"TRV_FanInSlot", "Antecedent", TRV_Slot, "Dependent", TRV_Fan>;
using TRV_SystemFan =
    Association<"TRV_SystemFan", "GroupComponent", ComputerSystemEnd, "PartComponent", TRV_Fan>;

/// The class and the name of a path, or those of both ends for an association.
inline std::string brief(CmpiCpp::CmpiObjectPath const& path) {
    std::string text = path.getClassName().str().substr(4);
    for (uint32_t i = 0; i < path.getKeyCount(); ++i) {
        auto const [name, value] = path.getKeyAt(i);
        if (value.getType() == CMPI_ref) {
            text += " " + name.str() + "=" + brief(value.as<CmpiCpp::CmpiObjectPath>());
        } else if (name == "Name") {
            text += " " + value.as<std::string>();
        }
    }
    return text;
}

}  // namespace TRV
