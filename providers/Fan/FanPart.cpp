/*
 * Holds what the parts of a fan share: live readings of its data, and the texts and health values
 * derived from them. Readings go through ask(), whose result is empty when a value can't be had,
 * and the methods here settle what that means for their callers. Status is special: pollStatus()
 * only reads it, a subclass stores it in _status, and health() and description() work from that
 * stored value.
 */
#include "FanPart.h"

#include <algorithm>
#include <iterator>

#include "Physloc/TRVPhysloc.h"

namespace TRV {

namespace {

struct Purpose {
    fanTypeEnum type;
    char const* text;
    uint16_t fanType;
};

constexpr Purpose UNKNOWN_PURPOSE = {fanTypeEnum{0}, "Unknown. ", 0};
constexpr Purpose PURPOSES[] = {
    {FAN_PROCESSOR, "Processor. ", 22},
    {FAN_CHASSIS, "Chassis. ", 11},
    {FAN_POWER_SUPPLY_BAYS, "Power Supply Bays. ", 9},
    {FAN_MEMORY_BOARD, "Memory Board. ", 6},
    {FAN_SOFTWARE_DEFINED, "Software Defined. ", 31},
};

// An unreadable type is an empty optional, which equals no entry's type, so it ends at
// UNKNOWN_PURPOSE just as an unlisted type does. The reference stays valid because both results
// are constants with static storage.
Purpose const& purposeOf(FanMRADataObject const& fan) {
    auto const type = ask(fan, &FanMRADataObject::getFanType);
    auto const* const found = std::find_if(std::begin(PURPOSES), std::end(PURPOSES),
                                           [&](Purpose const& purpose) { return purpose.type == type; });
    return found != std::end(PURPOSES) ? *found : UNKNOWN_PURPOSE;
}

}  // namespace

FanPart::FanPart(Logger const& logger, char const* className, int number, FanMRADataObject const& data)
    : ManagedInstance(logger, className), _number(number), _data(data) {}

// An empty optional differs from FAN_REMOVED, so a fan whose status can't be read counts as
// present.
bool FanPart::isPresent() const {
    return ask(_data, &FanMRADataObject::getFanStatus) != FAN_REMOVED;
}

std::string FanPart::id() const {
    return uniqueId(BMC_physloc_NULL, _number);
}

std::string FanPart::fanName() const {
    return ask(_data, &FanMRADataObject::getFanName).value_or("");
}

physloc_t FanPart::location() const {
    return ask(_data, &FanMRADataObject::getPhysLoc).value_or(BMC_physloc_NULL);
}

std::string FanPart::locationText() const {
    return TRVPhysloc::physlocToHWLocation(location());
}

std::string FanPart::title() const {
    return fanName() + " at " + locationText();
}

// Leaves _status alone, so that the caller can still compare old and new before it stores the
// result.
std::optional<fanStatusEnum> FanStatusPart::pollStatus() const {
    _logger.info("manageDynamic()");
    auto const status = ask(_data, &FanMRADataObject::getFanStatus);
    if (status) {
        _logger.info("old status: %d", _status);
        _logger.info("new status: %d", *status);
    }
    return status;
}

Health const& FanStatusPart::health() const {
    static constexpr Health UNKNOWN = {0, "Fan status is unknown", 0, "Unknown"};
    static constexpr Health OK = {2, "Fan is operating properly", 5, "OK"};
    static constexpr Health DEGRADED = {3, "Fan is degraded", 10, "Degraded"};
    static constexpr Health FAILED = {6, "Fan has failed", 20, "Error"};
    switch (_status) {
        case FAN_OK:
            return OK;
        case FAN_DEGRADED:
            return DEGRADED;
        case FAN_FAILED:
            return FAILED;
        // FAN_REMOVED lands here too, as does a number that the enumeration doesn't name.
        default:
            return UNKNOWN;
    }
}

std::string FanStatusPart::description() const {
    // The purpose text brings its own full stop and space, which gives "Fan 2 at Fan Bay 2
    // provides cooling for Chassis. Fan is degraded".
    return title() + " provides cooling for " + purposeOf(_data).text + health().description;
}

uint16_t FanStatusPart::fanType() const {
    return purposeOf(_data).fanType;
}

}  // namespace TRV
