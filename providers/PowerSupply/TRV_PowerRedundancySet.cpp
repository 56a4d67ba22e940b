#include "TRV_PowerRedundancySet.h"

#include "PowerAlerts.h"

namespace TRV {

namespace {

using Data = PowerSupplyMRARedundancyDataObject;

constexpr RedundancySetClass POWER_SETS = {
    .name = "TRV_PowerRedundancySet",
    .subject = "power",
    .startLine = "start",
    .endLine = "bootedNonRedundant end",
    .failedLine = "send redundancy failed indication",
    .events = {.restored = EVENT_POWER_REDUNDANCY_RESTORED,
               .reduced = EVENT_POWER_REDUNDANCY_REDUCED,
               .lost = EVENT_POWER_REDUNDANCY_LOST,
               .failed = EVENT_POWER_REDUNDANCY_SET_FAILED},
};

}  // namespace

TRV_PowerRedundancySet::TRV_PowerRedundancySet(Logger const& logger, int number, Data data)
    : RedundancySet(logger, POWER_SETS, ask(data, &Data::getPowerSupplyRedundancyState)),
      _number(number),
      _data(std::move(data)) {}

bool TRV_PowerRedundancySet::isIncluded() const {
    bool included = true;
    for (auto const& supply : _members) {
        if (supply->getStatus() == PS_OK) {
            continue;
        }
        _logger.info("powerSupply is Failed...");
        included = supply->isIncluded();
        if (included) {
            _logger.info("One failed powerSupply _included is true!");
            break;
        }
    }
    _logger.info("Returning included = %d", included);
    return included;
}

std::optional<int32_t> TRV_PowerRedundancySet::readState() {
    return ask(_data, &Data::getPowerSupplyRedundancyState);
}

Alert TRV_PowerRedundancySet::makeAlert(int event) {
    return makePowerAlert(_logger, event, {.number = _number, .path = getPath().str()});
}

std::string TRV_PowerRedundancySet::groupId() const {
    return std::to_string(ask(_data, &Data::getPowerSupplyRedundancyGroupId).value_or(_number));
}

void TRV_PowerRedundancySet::keys(KeyWriter& key) {
    key.text("InstanceID", "QZT:TRV_PowerRedundancySet:" + groupId());
}

void TRV_PowerRedundancySet::properties(PropertyWriter& property) {
    describe(property, "Power Redundancy Set " + groupId(),
             " is a collection of fault tolerant power supplies that provide redundant power.",
             ask(_data, &Data::getPowerSupplyMinRequiredForRedundancyToRun),
             ask(_data, &Data::getPowerSupplyMaxSupportedForRedundancy));
}

}  // namespace TRV
