#include "PowerSupplyPart.h"

#include "Physloc/TRVPhysloc.h"

namespace TRV {

namespace {

struct Purpose {
    char const* text;
    uint16_t supplyType;
};

Purpose purposeOf(PowerSupplyMRADataObject const& supply) {
    switch (ask(supply, &PowerSupplyMRADataObject::getPowerSupplyType).value_or(PS_TYPE_UNKNOWN)) {
        case PS_TYPE_PHYSICAL:
            return {"Chassis. ", 11};
        case PS_TYPE_VIRTUAL:
            return {"Software Defined.", 29};
        default:
            return {"Unknown. ", 0};
    }
}

}  // namespace

std::string PowerSupplyPart::id() const {
    return uniqueId(location(), _number);
}

std::string PowerSupplyPart::supplyName() const {
    return ask(_data, &Data::getPowerSupplyName).value_or("");
}

physloc_t PowerSupplyPart::location() const {
    return ask(_data, &Data::getPhysLoc).value_or(BMC_physloc_NULL);
}

std::string PowerSupplyPart::locationText() const {
    return TRVPhysloc::physlocToHWLocation(location());
}

std::string PowerSupplyPart::label() const {
    return supplyName() + " at " + locationText();
}

std::optional<powerSupplyStatusEnum> PowerSupplyStatusPart::pollStatus() {
    auto const status = readStatus();
    if (status) {
        _logger.info("old status: %d", _status);
        _logger.info("new status: %d", *status);
    }
    return status;
}

Health const& PowerSupplyStatusPart::healthOf(powerSupplyStatusEnum status) {
    static constexpr Health UNKNOWN = {0, "Power Supply status is unknown", 0, "Unknown"};
    static constexpr Health OK = {2, "Power Supply is operating properly", 5, "OK"};
    static constexpr Health DEGRADED = {3, "Power Supply is degraded", 10, "Degraded"};
    static constexpr Health FAILING = {3, "Power Supply is degraded, it is predicted to fail", 10,
                                       "Degraded"};
    static constexpr Health FAILED = {6, "Power Supply has failed", 20, "Error"};
    switch (status) {
        case PS_OK:
            return OK;
        case PS_DEGRADED:
            return DEGRADED;
        case PS_FAILED:
        case PS_INPUT_LOST:
            return FAILED;
        case PS_PREDICTIVE_FAILURE:
            return FAILING;
        default:
            return UNKNOWN;
    }
}

std::string PowerSupplyStatusPart::description(Health const& health) const {
    return label() + " provides power for " + purposeOf(_data).text + health.description;
}

uint16_t PowerSupplyStatusPart::supplyType() const {
    return purposeOf(_data).supplyType;
}

}  // namespace TRV
