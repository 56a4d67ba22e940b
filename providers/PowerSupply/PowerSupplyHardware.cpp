#include "PowerSupplyHardware.h"

#include "PhysicalLocation.h"
#include "ProviderFramework/util/CimValues.h"
#include "ProviderFramework/util/LocationLists.h"

namespace TRV {

bool TRV_PowerSupplyModule::manageDynamic() {
    _logger.info("manageDynamic()");
    auto const status = pollStatus();
    _status = status.value_or(_status);
    return status != PS_NOT_PRESENT;
}

void TRV_PowerSupplyModule::keys(KeyWriter& key) {
    key.creationClass().text("Tag", id());
}

void TRV_PowerSupplyModule::properties(PropertyWriter& property) {
    // Only the supply tells of its input and of what is predicted.
    bool const isShown = _status != PS_INPUT_LOST && _status != PS_PREDICTIVE_FAILURE;
    Health const& health = healthOf(isShown ? _status : PS_STATUS_UNKNOWN);

    property.keys()
        .text({"Name", "Caption", "ElementName"}, label())
        .text("PartNumber", ask(_data, &Data::getPowerSupplyPartNumber))
        .text("SerialNumber", ask(_data, &Data::getPowerSupplySerialNumber))
        .uint16("HealthState", health.healthState)
        .text("Status", health.status)
        .text("Description", description(health))
        .operationalStatus({health.operationalStatus}, {health.description})
        .uint16("PackageType", PACKAGE_POWER_SUPPLY)
        .removalConditions(ask(_data, &Data::powerSupplyHotPluggable));
}

bool TRV_PowerSupplyLocation::manageDynamic() {
    _logger.info("manageDynamic()");
    return readStatus() != PS_NOT_PRESENT;
}

void TRV_PowerSupplyLocation::keys(KeyWriter& key) {
    key.text("PhysicalPosition", physloc::positionText(location())).text("Name", id());
}

void TRV_PowerSupplyLocation::properties(PropertyWriter& property) {
    property.keys({"Name", "PhysicalPosition"})
        .text("ElementLocationTag", locationText())
        .uint16("ElementLocationTagDesc", 0)
        .text({"Caption", "ElementName"}, label())
        .text("Description", "The location of the power supply " + supplyName() +
                                 ". Please refer to power supply position " + locationText() +
                                 " printed on the system.")
        .location(getLocationLists(_logger, location()));
}

void TRV_PowerSupplySlot::keys(KeyWriter& key) {
    key.creationClass().text("Tag", id());
}

void TRV_PowerSupplySlot::properties(PropertyWriter& property) {
    auto const place = ask(_data, &Data::getPhysLoc);

    property.keys({"CreationClassName"})
        .uint16("Number", place ? place->byte[2] : _number)
        .keys({"Tag"})
        .text({"Name", "Description", "Caption", "ElementName"}, locationText())
        .health({2, "Power supply slot is operating properly", 5, "OK"})
        .uint16("ConnectorLayout", 6);
}

bool TRV_PowerMeter::manageDynamic() {
    _logger.info("manageDynamic()");
    auto const status = readStatus();
    return !status || (*status != PS_NOT_PRESENT && readOutput());
}

void TRV_PowerMeter::keys(KeyWriter& key) {
    key.creationClass().system().text("DeviceID", id());
}

void TRV_PowerMeter::properties(PropertyWriter& property) {
    constexpr uint16_t POWER_CONSUMPTION = 13;
    constexpr uint16_t WATTS = 7;
    constexpr Health HEALTH = {2, "Power utilization sensor is operating properly", 5, "OK"};
    std::string const title = "Power utilization sensor for " + label();

    property.keys({"DeviceID", "CreationClassName", "SystemCreationClassName", "SystemName"})
        .text({"Name", "Caption", "ElementName"}, title)
        .enabledState()
        .health(HEALTH)
        .text("Description", title + ". " + HEALTH.description)
        .texts("PossibleStates", {"Normal"})
        .text("CurrentState", "Normal")
        .uint16("SensorType", POWER_CONSUMPTION)
        .uint16("RateUnits", 0)
        .sint32("UnitModifier", 0);
    if (auto const output = readOutput()) {
        property.sint32("CurrentReading", output).uint16("BaseUnits", WATTS);
    }
}

}  // namespace TRV
