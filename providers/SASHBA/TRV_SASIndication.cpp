/*
 * Turns the present status of an adapter, logical drive, drive or enclosure part into an alert.
 * Each public method looks up the event number for the status in a constant table, fills in what
 * the record tells of the part, and leaves it to _sendIndication to add the element's path and
 * queue the alert. Whether a status is news is decided by the caller; here it is read from the
 * record afresh, without regard to the previous one.
 */
#include "TRV_SASIndication.h"

namespace TRV {

namespace {

// Marks a status without a row, so no table may use 0 as an event number.
constexpr int NO_EVENT = 0;

constexpr std::pair<SasCondition, int> HBA_EVENTS[] = {{SasCondition::Ok, 1}, {SasCondition::Degraded, 2}};

// Several statuses may share an event. A drive that goes from Failed to Offline has changed its
// status, so 102 is raised a second time.
constexpr std::pair<SasLogDrvStatus, int> LOG_DRV_EVENTS[] = {
    {SasLogDrvStatus::Ok, 101},       {SasLogDrvStatus::Failed, 102},     {SasLogDrvStatus::Offline, 102},
    {SasLogDrvStatus::Degraded, 103}, {SasLogDrvStatus::Rebuilding, 103},
};

constexpr std::pair<SasDriveStatus, int> PHY_DRV_EVENTS[] = {
    {SasDriveStatus::Ok, 201},
    {SasDriveStatus::Offline, 202},
    {SasDriveStatus::Failed, 202},
    {SasDriveStatus::MissingWasOk, 202},
    {SasDriveStatus::MissingWasPredictiveFailure, 202},
    {SasDriveStatus::MissingWasOffline, 202},
    {SasDriveStatus::MissingWasFailed, 202},
    {SasDriveStatus::PredictiveFailure, 204},
    {SasDriveStatus::WearOut, 401},
    {SasDriveStatus::NotAuthenticated, 402},
};

// The tables for parts differ in what they cover: a power supply has an event for NotInstalled but
// none for Failed, and a temperature sensor the other way round. A status left out is logged and
// raises nothing.
constexpr std::pair<SasBoxPartStatus, int> POWER_EVENTS[] = {
    {SasBoxPartStatus::NotInstalled, 301}, {SasBoxPartStatus::Ok, 302}, {SasBoxPartStatus::Degraded, 303}};
constexpr std::pair<SasFanStatus, int> FAN_EVENTS[] = {
    {SasFanStatus::Ok, 304}, {SasFanStatus::Degraded, 305}, {SasFanStatus::Failed, 306}};
constexpr std::pair<SasBoxPartStatus, int> TEMPERATURE_EVENTS[] = {
    {SasBoxPartStatus::Ok, 307}, {SasBoxPartStatus::Degraded, 308}, {SasBoxPartStatus::Failed, 309}};

/// Logs a status without an event after the words given.
template <typename Status, size_t rows>
int eventOf(std::pair<Status, int> const (&events)[rows], Status status, Logger const& logger,
            char const* unsupported) {
    int const event = lookUp(events, status, NO_EVENT);
    if (event == NO_EVENT) {
        logger.info("%s indication: status %d", unsupported, static_cast<int>(status));
    }
    return event;
}

/// Completes an alert with its element, and with its log line if there are words for one.
void _sendIndication(AlertQueue const& alerts, CmpiManagedInstance* element, char const* announcement,
                     Alert alert) {
    // The one place where alerts are dropped, so callers can pass NO_EVENT or an empty instance
    // pointer without a test. It has to come before the element is used for its path.
    if (alert.event == NO_EVENT || element == nullptr) {
        return;
    }
    alert.element = element->getPath().str();
    if (announcement != nullptr) {
        // For event 2 of an adapter this reads "Sent controller indication: 2".
        alert.announcement = std::string(announcement) + " indication: " + std::to_string(alert.event);
    }
    alerts.add(std::move(alert));
}

}  // namespace

TRV_SASIndication::TRV_SASIndication(Logger const& logger) : _logger(logger) {
    _logger.appendLogSource(std::string(":") + SAS_ALERTS.name);
}

void TRV_SASIndication::sendHbaIndication(SASHBA const& hba, AlertQueue const& alerts) const {
    SasHbaRecord const& record = *hba.record;
    _sendIndication(alerts, hba.arrayController.get(), "Sent controller",
                    {.event = lookUp(HBA_EVENTS, record.controllerCondition, NO_EVENT),
                     .logicalLocation = record.slotText,
                     .firmwareVersion = record.firmwareVersion,
                     .manufacturer = SAS_MANUFACTURER,
                     .serialNumber = record.serialNumber,
                     .model = getSasHbaModelName(record)});
}

void TRV_SASIndication::sendLogDrvIndication(SASLogicalDrives const& logDrv, AlertQueue const& alerts) const {
    // Only the event and the volume's path are given; the alert's other fields keep their
    // defaults.
    _sendIndication(
        alerts, logDrv.volume.get(), "Send logical drive",
        {.event = eventOf(LOG_DRV_EVENTS, logDrv.record->status, _logger, "unsupport logical drive")});
}

void TRV_SASIndication::sendPhyDrvIndication(TRV_SASPhyscialDisk const& disk,
                                             AlertQueue const& alerts) const {
    SasPhyDrvRecord const& record = *disk.record;
    // The vendor and model come from one text. If it can't be split, both are empty and the alert
    // is still sent.
    SasDiskModel const make = splitSasDiskModel(record);
    // The null stands for no announcement, so unlike the other kinds this alert carries no log
    // line of its own.
    _sendIndication(alerts, disk.diskDrive.get(), nullptr,
                    {.event = eventOf(PHY_DRV_EVENTS, record.status, _logger, "unsupported physical drive"),
                     .logicalLocation = record.locationText,
                     .firmwareVersion = record.firmwareRevision,
                     .manufacturer = make.vendor,
                     .serialNumber = record.serialNumber,
                     .model = make.model});
}

void TRV_SASIndication::sendEnclosureIndication(SASStorageBox const& box, BoxPart part,
                                                AlertQueue const& alerts) const {
    SasBoxRecord const& record = *box.record;
    int event = NO_EVENT;
    switch (part) {
        case BoxPart::PowerSupply:
            event = eventOf(POWER_EVENTS, record.powerStatus, _logger, "unsupported enclosure power supply");
            break;
        case BoxPart::Fan:
            event = eventOf(FAN_EVENTS, record.fanStatus, _logger, "unsupported enclosure fan");
            break;
        case BoxPart::Temperature:
            event = eventOf(TEMPERATURE_EVENTS, record.temperatureStatus, _logger,
                            "unsupported enclosure temp sensor");
            break;
    }
    // All three parts report the enclosure's processor as their element, so it is the event number
    // that tells them apart: 301 to 303 for power, 304 to 306 for fans and 307 to 309 for
    // temperature.
    _sendIndication(alerts, box.enclosureProcessor.get(), "Send storage enclosure",
                    {.event = event,
                     .logicalLocation = record.locationText,
                     .serialNumber = record.serialNumber,
                     .model = record.productId});
}

}  // namespace TRV
