/*
 * Presents the speed of a fan as a sensor reading, taken from the fan's data whenever properties
 * are requested. Its state and health are constants; only the reading, its unit and the texts with
 * name and location vary.
 */
#include "TRV_FanSpeedSensor.h"

#include "ProviderFramework/util/WholeNumber.h"

namespace TRV {

// One readable speed of either kind is enough. The raw percentage is tested, so one that is no
// number still makes a sensor, though one without a reading.
bool TRV_FanSpeedSensor::isPresent() const {
    return FanPart::isPresent() &&
           (ask(_data, &FanMRADataObject::getFanPercentSpeed) || ask(_data, &FanMRADataObject::getFanSpeed));
}

void TRV_FanSpeedSensor::keys(KeyWriter& key) {
    key.creationClass().system().text("DeviceID", id());
}

void TRV_FanSpeedSensor::properties(PropertyWriter& property) {
    constexpr uint16_t ROTATIONS_PER_MINUTE = 19;
    constexpr uint16_t PERCENT = 65;
    constexpr Health HEALTH = {2, "Fan speed sensor is operating properly", 5, "OK"};
    auto const speed = ask(_data, &FanMRADataObject::getFanSpeed);
    auto const percent = wholeNumber(ask(_data, &FanMRADataObject::getFanPercentSpeed));

    property.keys({"DeviceID", "CreationClassName", "SystemCreationClassName", "SystemName"})
        .text({"Name", "Caption", "ElementName"}, "Fan speed sensor for " + title())
        .enabledState()
        .health(HEALTH)
        .text("Description",
              fanName() + " detects fan speed. Located at " + locationText() + ". " + HEALTH.description)
        .texts("PossibleStates", {"Normal"})
        .text("CurrentState", "Normal")
        .uint16("SensorType", 5)
        .uint16("RateUnits", 0)
        .sint32("UnitModifier", 0);
    // Rotations win over the percentage, the reverse of TRV_Fan. At 5400 rotations and 99.9
    // percent the sensor reads 5400 and the fan shows 99.
    if (speed) {
        property.sint32("CurrentReading", speed).uint16("BaseUnits", ROTATIONS_PER_MINUTE);
    } else if (percent) {
        property.sint32("CurrentReading", percent).uint16("BaseUnits", PERCENT);
    }
}

}  // namespace TRV
