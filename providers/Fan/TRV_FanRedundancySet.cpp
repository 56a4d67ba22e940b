/*
 * Adapts the redundancy data of one fan group to the shared RedundancySet, which is given the
 * names and events in FAN_SETS and calls back for the state and for alerts.
 */
#include "TRV_FanRedundancySet.h"

#include "FanAlerts.h"

namespace TRV {

namespace {

using Data = FanMRARedundancyDataObject;

constexpr RedundancySetClass FAN_SETS = {
    .name = "TRV_FanRedundancySet",
    .subject = "fan",
    .startLine = "_bootedNonRedundant start",
    .endLine = "_bootedNonRedundant end",
    .failedLine = "send redundancy set failed indication",
    .events = {.restored = EVENT_REDUNDANCY_RESTORED,
               .reduced = EVENT_REDUNDANCY_REDUCED,
               .lost = EVENT_REDUNDANCY_LOST,
               .failed = EVENT_REDUNDANCY_SET_FAILED},
};

}  // namespace

// The base class is constructed before _data, so the initial state must be read from the
// parameter.
TRV_FanRedundancySet::TRV_FanRedundancySet(Logger const& logger, int index, Data const& data)
    : RedundancySet(logger, FAN_SETS, ask(data, &Data::getFanRedundancyState)), _index(index), _data(data) {}

std::optional<int32_t> TRV_FanRedundancySet::readState() {
    return ask(_data, &Data::getFanRedundancyState);
}

Alert TRV_FanRedundancySet::makeAlert(int event) {
    // The event comes from FAN_SETS, which holds FanEvent values, so the cast only restores the
    // type. Fields of the source not named here keep their defaults.
    return makeFanAlert(static_cast<FanEvent>(event), {.index = _index, .path = getPath().str()});
}

// A set whose group can't be read goes by its own number, counted from 1, in both its key and its
// caption.
int TRV_FanRedundancySet::groupId() const {
    return ask(_data, &Data::getFanRedundancyGroupId).value_or(_index);
}

void TRV_FanRedundancySet::keys(KeyWriter& key) {
    key.text("InstanceID", uniqueId(BMC_physloc_NULL, groupId()));
}

void TRV_FanRedundancySet::properties(PropertyWriter& property) {
    describe(property, "Cooling Redundancy Set " + std::to_string(groupId()),
             " is a collection of fault tolerant fans that provide redundant cooling.",
             ask(_data, &Data::getFanMinRequiredForRedundancyToRun),
             ask(_data, &Data::getFanMaxSupportedForRedundancy));
}

}  // namespace TRV
