/*
 * Runs the provider's periodic work on the SAS adapters. Each refresh has the library update its
 * record lists, brings the views and their instances in line with them, and then compares the
 * statuses in the records with those remembered from the last check, queueing an alert for a
 * change. The order matters, because views hold plain pointers into lists whose records an update
 * may free. The remembered statuses are kept in the records, while the views remember which
 * logical drives and boxes have gone and may return.
 */
#include "TRVSASHBAProvider.h"

#include <algorithm>

#include "ProviderFramework/provider/Plugin.h"

namespace TRV {

Plugin const plugin = {
    .provider = "TRVSASHBA",
    .autostart = "TRV_AutoStartSASHBA",
    .interval = 30,
    .stagger = 28,
    .logProcessId = true,
    .create = create<TRVSASHBAProvider>,
};

// Bases are built before members, so the inherited _logger is ready for _sender and _indication.
// The factory is handed over in the body, when the lists and views exist as well.
TRVSASHBAProvider::TRVSASHBAProvider(CmpiCpp::CmpiBroker const& broker, Logger const& logger)
    : PolledProvider(broker, logger), _sender(_logger, SAS_ALERTS), _indication(_logger) {
    _logger.info("cxtor() loading provider");
    runInstanceFactory([this] { _cmpiManagedInstanceFactory(); });
}

TRVSASHBAProvider::~TRVSASHBAProvider() {
    _logger.info("dxtor() unloading provider");
}

uint32_t TRVSASHBAProvider::refresh(CmpiCpp::CmpiContext const&, Outbox& outbox) {
    _logger.info("::_backgroundWorker");
    // Without adapters there is nothing to update or check, but the status of the collection below
    // is still posted.
    if (_sasRoot.hbaList != nullptr) {
        UpdateSasData(&_sasRoot);
        // Must stand between the update and the checks: the checks follow each view's record
        // pointer without a test, so views whose record has gone have to be dropped first.
        _checkHotPlug();
        // Unchecked, the last statuses stay: a fault from before the subscription is still reported.
        if (AlertQueue const alerts(_sender, outbox, indicationsEnabled()); alerts.isEnabled()) {
            _checkSasIndications(alerts);
        }
    }
    if (auto const collection = _instances.first<TRV_SASStorageSpecificCollection>()) {
        outbox.postStatus(collection->getInstance());
    }
    return 0;
}

// ---- What comes and goes

void TRVSASHBAProvider::_checkHotPlug() {
    // For all adapters before anything else: until then, views and instances may point to freed records.
    for (SASHBA& hba : _hbas) {
        _retireViews(hba);
    }
    for (SASHBA& hba : _hbas) {
        _restoreViews(hba);
        _addNewDrives(hba);
    }
}

// Looks up each view by its number in the updated lists and never through its record pointer. A
// view that isn't found has its instances removed before it is erased itself. Logical drives and
// boxes leave a key behind for _restoreViews; physical drives need none, since _addNewDrives takes
// any drive that has no view.
void TRVSASHBAProvider::_retireViews(SASHBA& hba) {
    // The predicate also does the removal, which works because erase_if on a vector applies it
    // exactly once to each element.
    std::erase_if(hba.logicalDrives, [&](SASLogicalDrives const& logDrv) {
        if (FindLogDrv(hba.record->logDrvList, static_cast<uint8_t>(logDrv.logDrvNumber))) {
            return false;
        }
        _instances.remove(logDrv.instances);
        hba.retiredLogicalDrives.insert(logDrv.logDrvNumber);
        return true;
    });
    std::erase_if(hba.storageBoxes, [&](SASStorageBox const& box) {
        if (FindBoxByIndex(hba.record->boxList, static_cast<uint8_t>(box.boxNumber))) {
            return false;
        }
        _instances.remove(box.instances);
        hba.retiredBoxes.insert(box.sasAddress);
        return true;
    });
    std::erase_if(hba.physicalDisks, [&](TRV_SASPhyscialDisk const& disk) {
        if (FindPhyDrv(hba.record->phyDrvList, disk.driveIndex)) {
            return false;
        }
        _logger.info("Disk hotplug -- remove a disk: host %d disk %d", hba.hbaIndex, disk.driveIndex);
        _instances.remove(disk.instances);
        return true;
    });
}

void TRVSASHBAProvider::_restoreViews(SASHBA& hba) {
    for (SasLogDrvRecord* const record : SasList(hba.record->logDrvList)) {
        // Tests and clears in one step. If drive 3 was retired, erase gives 1 when its record is
        // back and the instances are made again; in the next round it gives 0, so they aren't made
        // twice. A number that was never retired is passed over.
        if (hba.retiredLogicalDrives.erase(uint32_t{record->logDrvNumber}) != 0) {
            SASLogicalDrives const& logDrv = _createLogDrvInstances(hba, record);
            // The drives' views have outlived the logical drive, but their links to it went with
            // its instances, so they are made again here.
            for (TRV_SASPhyscialDisk const& disk : hba.physicalDisks) {
                _linkToLogDrv(hba, disk, logDrv);
            }
        }
    }
    for (SasBoxRecord* const record : SasList(hba.record->boxList)) {
        if (hba.retiredBoxes.erase(record->sasAddress) != 0) {
            _createEnclosureInstances(hba, record);
        }
    }
    // In every update: a box may tell what is in its slots long after it was found.
    for (TRV_SASPhyscialDisk& disk : hba.physicalDisks) {
        _linkToBox(hba, disk);
    }
}

void TRVSASHBAProvider::_addNewDrives(SASHBA& hba) {
    for (SasPhyDrvRecord* const record : SasList(hba.record->phyDrvList)) {
        uint32_t const index = record->driveIndex;
        // A drive that was pulled and put back counts as new here, since _retireViews has already
        // erased its view.
        if (std::ranges::count(hba.physicalDisks, index, &TRV_SASPhyscialDisk::driveIndex) == 0) {
            _logger.info("Disk hotplug -- add a new disk: host %d disk %d location %s", hba.hbaIndex, index,
                         record->hbaSlotText);
            _createPhyDrvInstances(hba, record);
        }
    }
}

// ---- Statuses that have changed

namespace {

/// At the first check, when there is no previous status, only one beyond the threshold is news.
bool _statusChanged(unsigned previous, unsigned current, unsigned threshold) {
    // With the threshold 2, going from 0 to 2 is silent and from 0 to 3 is news. Later each
    // difference counts, so 2 to 3 and 3 back to 2 are both news, while 3 to 3 is not.
    return previous == 0 ? current > threshold : previous != current;
}

/// Compares statuses of one adapter, drive or box with those of the last check.
struct StatusCheck {
    Logger const& logger;
    uint32_t hbaIndex;
    /// How the log names the thing, after its adapter.
    std::string subject = {};
    char const* newStatus = "status";

    /// Gives the status to remember.
    template <typename Status, typename Send>
    Status operator()(char const* name, Status previous, Status current, Send const& send) const {
        // In all kinds of status.
        constexpr unsigned OK = 2;
        auto const before = static_cast<unsigned>(previous);
        auto const now = static_cast<unsigned>(current);
        if (_statusChanged(before, now, OK)) {
            logger.info("Send indication: HBA %d%s: old %s %d, new %s %d", hbaIndex, subject.c_str(), name,
                        before, newStatus, now);
            send();
        }
        // Given back even when nothing was sent, so that the first check replaces the 0 and later
        // checks compare with a real status.
        return current;
    }
};

}  // namespace

void TRVSASHBAProvider::_checkSasIndications(AlertQueue const& alerts) {
    _logger.info("_checkSasIndications");
    _checkHbaIndications(alerts);
    _checkLogDrvIndications(alerts);
    _checkPhyDrvIndications(alerts);
    _checkEnclosureIndications(alerts);
}

void TRVSASHBAProvider::_checkHbaIndications(AlertQueue const& alerts) {
    for (SASHBA const& hba : _hbas) {
        // Else its next answer would pass for a recovery.
        if (hba.record->conditionUnread) {
            continue;
        }
        StatusCheck const check{_logger, hba.hbaIndex};
        // The view is const but the record it points to is not, so the status for the next
        // comparison can be stored in the record itself.
        SasHbaRecord& record = *hba.record;
        record.lastControllerCondition =
            check("status", record.lastControllerCondition, record.controllerCondition,
                  [&] { _indication.sendHbaIndication(hba, alerts); });
    }
}

void TRVSASHBAProvider::_checkLogDrvIndications(AlertQueue const& alerts) {
    _logger.info("_checkLogDrvIndications");
    for (SASHBA const& hba : _hbas) {
        for (SASLogicalDrives const& logDrv : hba.logicalDrives) {
            // The subject starts with a blank because the log format puts it straight after the
            // adapter's number: "HBA 0 Log Drv 3: old status 2, new Status 3".
            StatusCheck const check{_logger, hba.hbaIndex, " Log Drv " + std::to_string(logDrv.logDrvNumber),
                                    "Status"};
            SasLogDrvRecord& record = *logDrv.record;
            record.lastStatus = check("status", record.lastStatus, record.status,
                                      [&] { _indication.sendLogDrvIndication(logDrv, alerts); });
        }
    }
}

void TRVSASHBAProvider::_checkPhyDrvIndications(AlertQueue const& alerts) {
    _logger.info("_checkPhyDrvIndications");
    for (SASHBA const& hba : _hbas) {
        for (TRV_SASPhyscialDisk const& disk : hba.physicalDisks) {
            StatusCheck const check{_logger, hba.hbaIndex, " Phy Drv " + std::to_string(disk.driveIndex)};
            SasPhyDrvRecord& record = *disk.record;
            record.lastStatus = check("status", record.lastStatus, record.status,
                                      [&] { _indication.sendPhyDrvIndication(disk, alerts); });
        }
    }
}

void TRVSASHBAProvider::_checkEnclosureIndications(AlertQueue const& alerts) {
    using Part = TRV_SASIndication::BoxPart;
    for (SASHBA const& hba : _hbas) {
        for (SASStorageBox const& box : hba.storageBoxes) {
            // Statuses that weren't read must not be compared. The remembered ones stay as they
            // are until the box answers again.
            if (!box.record->statusesRead) {
                continue;
            }
            StatusCheck const check{_logger, hba.hbaIndex, " box " + std::to_string(box.boxNumber)};
            auto const sendFor = [&](Part part) {
                // The part is captured by value because it is a parameter of sendFor, which has
                // returned by the time the inner function runs. The box and the alerts outlast the
                // call, so references will do.
                return [&, part] { _indication.sendEnclosureIndication(box, part, alerts); };
            };
            SasBoxRecord& record = *box.record;
            // Each part has its own remembered status, so one box can raise up to three alerts in
            // a round.
            record.lastPowerStatus =
                check("power status", record.lastPowerStatus, record.powerStatus, sendFor(Part::PowerSupply));
            record.lastFanStatus =
                check("fan status", record.lastFanStatus, record.fanStatus, sendFor(Part::Fan));
            record.lastTemperatureStatus = check("temp sensor status", record.lastTemperatureStatus,
                                                 record.temperatureStatus, sendFor(Part::Temperature));
        }
    }
}

}  // namespace TRV
