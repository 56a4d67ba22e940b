#include "ManagedResourceAdapters/KavrelMRA/records/KavrelEnclosure.h"

#include <functional>

#include "ManagedResourceAdapters/KavrelMRA/records/RecordRules.h"

uint32_t KavrelEnclosure::compare(KavrelEnclosures const& lastSeen, uint32_t& index) const {
    int32_t const found = findEnclosureInVector(_enclosureBoxNumber, lastSeen);
    if (found < 0) {
        return NoMatch;
    }
    index = static_cast<uint32_t>(found);
    KavrelEnclosure const& last = lastSeen[index];
    return kavrel::maskOf({
        {OverallStatusChanged, getOverallStatus() != last.getOverallStatus()},
        {FanStatusChanged, _fanStatus != last._fanStatus},
        {PowerSupplyStatusChanged, _powerSupplyStatus != last._powerSupplyStatus},
        {TempSensorStatusChanged, _tempSensorStatus != last._tempSensorStatus},
        {BoxNumberChanged, _boxNumber != last._boxNumber},
        {PortsChanged | PathsChanged, _paths != last._paths},
    });
}

bool KavrelEnclosure::_KQEnclosureInVector(KavrelEnclosures const& enclosures) const {
    if (!_serialNumber.empty()) {
        return std::ranges::find(enclosures, _serialNumber, &KavrelEnclosure::_serialNumber) !=
               enclosures.end();
    }
    auto const other =
        std::ranges::find(enclosures, _enclosureBoxNumber, &KavrelEnclosure::_enclosureBoxNumber);
    return other != enclosures.end() && other->_serialNumber.empty() && other->_kqPorts == _kqPorts;
}

EnclosureStatusTypeEnum KavrelEnclosure::getOverallStatus() const {
    if (_fanStatus == EnclosureFanStatusTypeEnum::Failed ||
        _tempSensorStatus == EnclosureTempSensorStatusTypeEnum::Critical) {
        return EnclosureStatusTypeEnum::Error;
    }
    if (_fanStatus == EnclosureFanStatusTypeEnum::Degraded ||
        _powerSupplyStatus == EnclosurePowerSupplyStatusTypeEnum::RedundantDegraded ||
        _tempSensorStatus == EnclosureTempSensorStatusTypeEnum::Warning) {
        return EnclosureStatusTypeEnum::Degraded;
    }
    return EnclosureStatusTypeEnum::OK;
}

char const* KavrelEnclosure::OverallStatusToStr(EnclosureStatusTypeEnum value) {
    using enum EnclosureStatusTypeEnum;
    return kavrel::textOf(value, {{OK, "OK"}, {Degraded, "Degraded"}, {Error, "Error"}});
}

char const* KavrelEnclosure::FanStatusToStr(EnclosureFanStatusTypeEnum value) {
    using enum EnclosureFanStatusTypeEnum;
    return kavrel::textOf(
        value, {{NotDetected, "Not Detected"}, {OK, "OK"}, {Degraded, "Degraded"}, {Failed, "Failed"}});
}

char const* KavrelEnclosure::PowerSupplyStatusToStr(EnclosurePowerSupplyStatusTypeEnum value) {
    using enum EnclosurePowerSupplyStatusTypeEnum;
    return kavrel::textOf(value, {{NotDetected, "Not Detected"},
                                  {NonRedundant, "Non Redundant"},
                                  {Redundant, "Redundant"},
                                  {RedundantDegraded, "Redundant Degraded"}});
}

char const* KavrelEnclosure::TempSensorStatusToStr(EnclosureTempSensorStatusTypeEnum value) {
    using enum EnclosureTempSensorStatusTypeEnum;
    return kavrel::textOf(
        value, {{NotDetected, "Not Detected"}, {OK, "OK"}, {Warning, "Warning"}, {Critical, "Critical"}});
}

char const* KavrelEnclosure::DuplexLocationToStr(CageDuplexLocationTypeEnum value) {
    return kavrel::nthText(value, {"None", "Duplex Top", "Duplex Bottom"});
}

char const* KavrelEnclosure::BackplaneSpeedToStr(CageBackPlaneSpeedTypeEnum value) {
    return kavrel::nthText(value, {"Other", "Ultra2", "Ultra3", "Ultra320", "SAS1", "SAS2"});
}

int32_t findEnclosureInVector(uint32_t enclosureBoxNumber, KavrelEnclosures const& enclosures) {
    return kavrel::indexOf(enclosures, [&](KavrelEnclosure const& enclosure) {
        return enclosure.getEnclosureBoxNumber() == enclosureBoxNumber;
    });
}

KavrelEnclosures findNewKQEnclosures(KavrelEnclosures const& lastSeen, KavrelEnclosures const& current) {
    return kavrel::lackingIn(lastSeen, current, std::mem_fn(&KavrelEnclosure::_KQEnclosureInVector));
}

KavrelEnclosures findRemovedKQEnclosures(KavrelEnclosures const& lastSeen, KavrelEnclosures const& current) {
    return kavrel::lackingIn(current, lastSeen, std::mem_fn(&KavrelEnclosure::_KQEnclosureInVector));
}
