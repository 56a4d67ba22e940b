/*
 * Publishes the server as a CIM instance. The identity comes from the copy of the data object
 * taken at construction, while the solution data is read again through the adapter whenever the
 * properties are written. The location light isn't part of that data: locationIndicator() opens an
 * adapter of its own for it and walks the lights. What the data object can't tell is left out,
 * except in the identifying list, where it leaves an empty entry.
 */
#include "TRV_ComputerSystem.h"

#include "ProviderFramework/util/CimValues.h"
#include "ProviderFramework/util/HostName.h"

namespace TRV {

using Data = ComputerSystemMRADataObject;

// Takes over the adapter and keeps it for as long as the instance lives. It must not be null,
// since properties() calls it without a check.
TRV_ComputerSystem::TRV_ComputerSystem(Logger const& logger, Data const& data,
                                       std::unique_ptr<ComputerSystemMRA> adapter)
    : ManagedInstance(logger, CLASS_COMPUTER_SYSTEM), _data(data), _adapter(std::move(adapter)) {}

// The path built from these keys has to equal TRVUtil::getComputerSystemPath(), as the tests
// demand.
void TRV_ComputerSystem::keys(KeyWriter& key) {
    key.creationClass().hostName("Name");
}

void TRV_ComputerSystem::properties(PropertyWriter& property) {
    std::string const hostName = HostName::get();
    auto const product = ask(_data, &Data::getSystemProductName);
    auto const serialNumber = ask(_data, &Data::getSystemSerialNumber);
    auto const uuid = ask(_data, &Data::getSystemUUID);
    // Keeps a place in OtherIdentifyingInfo for a value that is unknown.
    auto const orEmpty = [](std::optional<std::string> const& text) { return text.value_or(""); };

    property.keys()
        .text("ElementName", hostName)
        .text("NameFormat", "DNSName")
        .text("PrimaryOwnerName", ask(_data, &Data::getPrimaryOwnerName))
        .text("PrimaryOwnerContact", ask(_data, &Data::getPrimaryOwnerContact))
        .text("PrimaryOwnerPager", ask(_data, &Data::getPrimaryOwnerPager))
        .text("SecondaryOwnerName", ask(_data, &Data::getSecondaryOwnerName))
        .text("SecondaryOwnerContact", ask(_data, &Data::getSecondaryOwnerContact))
        .text("SecondaryOwnerPager", ask(_data, &Data::getSecondaryOwnerPager))
        .texts("Roles", {"not set"})
        .uint16("EnabledState", STATE_NOT_APPLICABLE)
        .uint16("RequestedState", REQUESTED_NOT_APPLICABLE)
        .text("Status", "OK")
        .text({"Description", "Caption"}, hostName)
        .lastStateChange(0);
    // The property is left out when the data doesn't tell, so that unknown isn't mistaken for a
    // no.
    if (auto const canBeReset = ask(_data, &Data::canSystemBeReset)) {
        property.uint16("ResetCapability", *canBeReset ? 4 : 3);
    }
    // IdentifyingDescriptions and OtherIdentifyingInfo belong together by position, seven entries
    // each, so add or remove in both at once. Without any data the second list reads "", "", ":",
    // "1", "", "", "x86-vmwarehost".
    property.uint16s("Dedicated", {NOT_DEDICATED})
        .texts("IdentifyingDescriptions", {"CIM:GUID", "CIM:MAC", "CIM:Model:SerialNumber", "CIM:Tag",
                                           "CIM:CorrelatableID", "QZT:ProductID", "QZT:TRVTarget"})
        .texts("OtherIdentifyingInfo", {orEmpty(uuid), orEmpty(ask(_data, &Data::getSystemMACAddress)),
                                        orEmpty(product) + ":" + orEmpty(serialNumber), "1",
                                        orEmpty(ask(_data, &Data::getSystemCorrelatableId)),
                                        orEmpty(ask(_data, &Data::getSystemProductID)), "x86-vmwarehost"})
        .text("Model", product)
        .text("SerialNumber", serialNumber)
        .text("IdentifyingNumber", uuid);

    // Must come before the two solution values are asked for, or they would be as old as this
    // instance. It writes into _data, which is why that member isn't const.
    _adapter->refreshSolutionData(&_data);
    property.boolean("IncludedInSolution", ask(_data, &Data::getIncludedInSolution))
        .text("SolutionName", unlessEmpty(orEmpty(ask(_data, &Data::getSolutionName))))
        .uint16("LocationIndicator", locationIndicator());
}

// Opens the light adapter anew at each call, so the answer follows the light's present state. If
// the factory yields none, that is logged and the property is left out, while the rest of the
// instance is still served.
std::optional<uint16_t> TRV_ComputerSystem::locationIndicator() {
    using Led = ComputerSystemMRALedDataObject;
    std::unique_ptr<ComputerSystemLedMRA> const leds(computerSystemLedMRAFactory(_logger));
    if (!leds) {
        _logger.error("failed to get computerSystemLedMRA from factory");
        return std::nullopt;
    }
    std::optional<uint16_t> indicator;
    Led led(_logger);
    // A result of 0 means that `led` was filled; any other ends the walk, be it the end of the
    // list or a failure.
    for (int result = leds->getFirstData(false, &led); result == 0; result = leds->getNextData(false, &led)) {
        auto const type = ask(led, &Led::getComputerSystemLedType);
        auto const state = ask(led, &Led::getComputerSystemLedState);
        if (state && (type == LED_TYPE_LOCATION || type == LED_TYPE_ENCLOSURE_LOCATION)) {
            // A later enclosure light replaces an earlier one. A blinking enclosure light gives 5;
            // if a location light that is off follows, the result is 3. A state other than these
            // three gives 0.
            indicator = state == LED_STATE_ON         ? 2
                        : state == LED_STATE_OFF      ? 3
                        : state == LED_STATE_BLINKING ? 5
                                                      : 0;
        }
        // The server's own location light outranks the enclosure's, so nothing after it may change
        // the result. This holds even if its state is unknown: then the value of an enclosure
        // light seen before stays.
        if (type == LED_TYPE_LOCATION) {
            break;
        }
    }
    return indicator;
}

}  // namespace TRV
