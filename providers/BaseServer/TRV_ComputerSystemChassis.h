/*
 * Declares the server's chassis and the association that ties it to the computer system. Both take
 * what they need from the data object while they are constructed and don't refer to it afterwards.
 */
#pragma once

#include <optional>

#include "ComputerSystemMRA/ComputerSystemMRA.h"
#include "ProviderFramework/model/Association.h"
#include "TRV_ComputerSystem.h"

namespace TRV {

class TRV_ComputerSystemChassis : public ManagedInstance {
  public:
    TRV_ComputerSystemChassis(Logger const& logger, ComputerSystemMRADataObject const& data)
        : ManagedInstance(logger, CLASS_CHASSIS), _data(data) {}

  private:
    // A constant tag is enough to tell chassis apart only while a server has one.
    // TRV_ComputerSystem lists the same "1" as its CIM:Tag, so change both together.
    void keys(KeyWriter& key) override { key.creationClass().text("Tag", "1"); }
    void properties(PropertyWriter& property) override;

    ComputerSystemMRADataObject const _data;
};

// Besides its two ends it carries the server's UUID, which is left out if the data has none.
class TRV_ComputerSystemPackage
    : public Association<"TRV_ComputerSystemPackage", "Antecedent", TRV_ComputerSystemChassis, "Dependent",
                         TRV_ComputerSystem> {
  public:
    TRV_ComputerSystemPackage(Logger const& logger, End<TRV_ComputerSystemChassis> const& chassis,
                              End<TRV_ComputerSystem> const& computerSystem,
                              ComputerSystemMRADataObject const& data)
        : Association(logger, chassis, computerSystem),
          _uuid(ask(data, &ComputerSystemMRADataObject::getSystemUUID)) {}

  private:
    void extras(PropertyWriter& property) override { property.text("PlatformGUID", _uuid); }

    // Read once at construction, so a change needs a new association object.
    std::optional<std::string> const _uuid;
};

}  // namespace TRV
