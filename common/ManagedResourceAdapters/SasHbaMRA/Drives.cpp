// The records of disks and tape drives.

#include <strings.h>

#include "ManagedResourceAdapters/SasHbaMRA/Models.h"
#include "ManagedResourceAdapters/SasHbaMRA/Requests.h"
#include "ManagedResourceAdapters/SasHbaMRA/SasHbaMRA.h"

using namespace sas;

// ---- Disks

namespace {

using Status = SasDriveStatus;
using SerialNumber = decltype(SasPhyDrvRecord::serialNumber);

/// Another drive has taken over the record, and mustn't inherit what is asked only once or seldom, nor the
/// faults that outlast an unanswered request.
void forgetHistory(SasPhyDrvRecord* drive) {
    // One that only its set told of has merely turned up.
    if (!drive->locationUnknown) {
        drive->statusInSet = {};
    }
    // In a box, the slot tells of the carrier.
    if (!drive->behindExpander && drive->carrierAuthStatus == SasCarrierStatus::NotAuthenticated) {
        drive->carrierAuthStatus = SasCarrierStatus::Unknown;
    }
    drive->smartStatus = {};
    drive->smartSupport = SasSmartSupport::NotChecked;
    drive->usedReallocations = 0;
    drive->pollCountdown = 0;
    drive->ssdInfoCode = {};
    drive->ssdWearStatus = {};
    drive->ssdPowerOnHours = 0;
    drive->ssdEnduranceUsedPercent = 0;
    drive->ssdLifeRemaining = 0;
    drive->workloadLogSupported = false;
    drive->endOfLife = false;
    drive->ssdDataInvalid = false;
}

void readSerialNumber(SasHbaRecord* hba, SasPhyDrvRecord* drive, CsmiPhyEntry const* entry) {
    SerialNumber serial;
    if (CsmiGetSerialNumber(hba, entry, serial, sizeof(serial)) != 0) {
        return;
    }
    // A SATA drive has its address from the phy: only this tells that it was swapped.
    if (drive->interfaceCode == SasInterface::Sata && textIn(serial) != textIn(drive->serialNumber)) {
        forgetHistory(drive);
    }
    setText(drive->serialNumber, serial);
}

/// The record of a drive that is known at another position, or null.
SasPhyDrvRecord* findElsewhere(SasHbaRecord* hba, CsmiPhyEntry const* entry) {
    SasAddress const& address = entry->attached.sasAddress;
    SerialNumber serial;
    if (CsmiGetSerialNumber(hba, entry, serial, sizeof(serial)) == 0) {
        return FindPhyDrvByName(hba->phyDrvList, address, serial, sizeof(serial));
    }
    // Else one failed request would give the drive a second record for good.
    return address == SasAddress{} ? nullptr : FindPhyDrvBySasAddress(hba->phyDrvList, address);
}

}  // namespace

SasPhyDrvRecord* NewPhyDrv(SasHbaRecord* hba) {
    auto* const drive = allocate<SasPhyDrvRecord>();
    if (drive) {
        drive->hbaIndex = hba->hbaIndex;
        drive->driveIndex = ++hba->deviceCounter;
        hba->phyDrvList = InsertPhyDrv(hba->phyDrvList, drive);
    }
    return drive;
}

int ProcessDiskDriveInfo(SasPhyDrvRecord* drive, SasHbaRecord* hba, CsmiPhyEntry const* entry,
                         SasPosition position, SasInquiryData const& inquiry, bool behindExpander) {
    if (!drive) {
        drive = findElsewhere(hba, entry);
    }
    if (!drive) {
        drive = NewPhyDrv(hba);
    }
    if (!drive) {
        return sasFailed;
    }
    // A drive that is reached on two ways keeps the position of the first.
    if (!drive->refreshed) {
        if (drive->position() != position || drive->locationUnknown) {
            setText(drive->locationText, "");
        }
        drive->setPosition(position);
        drive->behindExpander = behindExpander;
    }
    ProcessPhyDrvIdentifyInfo(drive, inquiry);
    UpdatePhyDrvData(hba, drive, entry);
    drive->locationUnknown = false;
    drive->seen = true;
    drive->refreshed = true;
    return 0;
}

void UpdatePhyDrvData(SasHbaRecord* hba, SasPhyDrvRecord* drive, CsmiPhyEntry const* entry) {
    constexpr std::pair<uint8_t, SasInterface> interfaces[] = {{CsmiIdentify::sata, SasInterface::Sata},
                                                               {CsmiIdentify::ssp, SasInterface::Sas}};
    drive->status = Status::Ok;
    if (drive->sasAddress != entry->attached.sasAddress || drive->locationUnknown) {
        setText(drive->serialNumber, "");
        drive->capacityMB = 0;
        drive->speedCode = SasDriveSpeed::NotKnown;
        forgetHistory(drive);
    }
    drive->sasAddress = entry->attached.sasAddress;
    setText(drive->sasAddressText, drive->sasAddress);
    drive->phyIdentifier = entry->identify.phyIdentifier;
    drive->usage = SasDriveUsage::Unassigned;
    drive->interfaceCode = lookUp(interfaces, entry->attached.targetProtocols, SasInterface::Other);
    setText(drive->hbaSlotText, hba->slotText);
    GetDriveName(hba, drive);
    if (HasPortNames(hba->modelCode)) {
        drive->packageCode = SasNaming::ByPort;
        drive->placementCode = IsInternalPort(hba->modelCode, drive->phyIdentifier) ? SasPlacement::Internal
                                                                                    : SasPlacement::External;
    } else {
        drive->packageCode = SasNaming::Discovered;
        drive->placementCode = SasPlacement::Unknown;
    }

    bool const sata = drive->interfaceCode == SasInterface::Sata;
    if (sata || drive->serialNumber[0] == '\0') {
        readSerialNumber(hba, drive, entry);
    }
    if (sata || drive->capacityMB == 0) {
        CsmiGetCapacity(hba, drive);
    }
    if (drive->speedCode == SasDriveSpeed::NotKnown) {
        if (sata) {
            drive->speedCode = SasDriveSpeed::Other;
        } else {
            CsmiGetDriveSpeed(hba, drive);
        }
    }
    if (!(hba->options & sasSkipSmart)) {
        GetCsmiSmartStatus(hba, drive);
    }
    UpdateHBAPollCycles(hba, drive);
    if (!sata && !(hba->options & sasSkipReallocations) && drive->pollCountdown == 0) {
        CsmiGetUsedReallocs(hba, drive);
    }
    CsmiUpdateSSDData(hba, drive);
    CsmiGetGlimCarrierAuthenticationStatus(hba, drive);

    if (drive->modelText[0] == '\0') {
        drive->status = Status::Offline;
    } else if (drive->capacityMB == 0) {
        drive->status = Status::Failed;
    }
    FinishPhyDrvStatus(hba, drive);
    SetPhyDrvCondition(hba, drive);
}

void UpdateHBAPollCycles(SasHbaRecord* hba, SasPhyDrvRecord* drive) {
    constexpr uint32_t hour = 3600;
    if (hba->pollInterval == 0) {
        drive->pollCountdown = 1;
    } else if (drive->pollCountdown == 0) {
        if (hba->pollInterval > hour) {
            hba->pollInterval = hour;
        }
        drive->pollCountdown = hour / hba->pollInterval;
    }
    drive->pollCountdown--;
}

void FinishPhyDrvStatus(SasHbaRecord* /*hba*/, SasPhyDrvRecord* drive) {
    if (drive->status >= Status::Other && drive->status <= Status::PredictiveFailure) {
        if (drive->ssdWearStatus == SasWearStatus::WornOut) {
            drive->status = Status::WearOut;
        } else if (drive->smartStatus >= SasSmartStatus::FailurePredicted) {
            drive->status = Status::PredictiveFailure;
        }
    }
    if (drive->status != Status::Failed && drive->carrierAuthStatus == SasCarrierStatus::NotAuthenticated) {
        drive->status = Status::NotAuthenticated;
    }
}

namespace {

/// The statuses of a drive that is there, and what becomes of them when it goes.
constexpr std::pair<Status, Status> missingForms[] = {
    {Status::Ok, Status::MissingWasOk},
    {Status::PredictiveFailure, Status::MissingWasPredictiveFailure},
    {Status::Offline, Status::MissingWasOffline},
    {Status::Failed, Status::MissingWasFailed},
    {Status::WearOut, Status::MissingWasWearOut},
    {Status::NotAuthenticated, Status::MissingWasNotAuthenticated},
};

bool isMissing(Status status) {
    return std::ranges::any_of(missingForms, [&](auto const& row) { return row.second == status; });
}

}  // namespace

void SetPhyDrvCondition(SasHbaRecord* /*hba*/, SasPhyDrvRecord* drive) {
    constexpr std::pair<Status, SasCondition> conditions[] = {
        {Status::Ok, SasCondition::Ok},
        {Status::PredictiveFailure, SasCondition::Degraded},
        {Status::WearOut, SasCondition::Degraded},
        {Status::NotAuthenticated, SasCondition::Degraded},
        {Status::Offline, SasCondition::Failed},
        {Status::Failed, SasCondition::Failed},
    };
    drive->condition = isMissing(drive->status) ? SasCondition::Failed
                                                : lookUp(conditions, drive->status, SasCondition::Other);
}

void TestAndRemoveDrive(SasHbaRecord* hba, SasPhyDrvRecord* drive) {
    if (!isMissing(drive->status)) {
        drive->status = lookUp(missingForms, drive->status, drive->status);
        SetPhyDrvCondition(hba, drive);
        drive->seen = true;
    } else if (drive->usage == SasDriveUsage::Unassigned && !drive->seen) {
        DiscardRecord(hba, drive);
    }
}

void UpdatePhyDrvLocationInfo(SasHbaRecord* hba) {
    for (SasPhyDrvRecord* const drive : SasList(hba->phyDrvList)) {
        if (drive->locationUnknown) {
            formatText(drive->locationText, "Unknown (%u)", drive->driveIndex);
        } else if (drive->isInBox()) {
            if (SasBoxRecord const* box = FindBoxByIndex(hba->boxList, static_cast<uint8_t>(drive->boxId))) {
                drive->bay = static_cast<uint8_t>(drive->positionIndex);
                if (drive->bay != 0) {
                    formatText(drive->locationText, "%s Bay %d", box->locationText, drive->bay);
                }
            }
        } else {
            char port[sizeof(SasBoxRecord::portText)];
            GetPortId(hba->modelCode, drive->positionIndex, port);
            if (drive->bay != 0) {
                formatText(drive->locationText, "Port %s Bay %d", port, drive->bay);
            } else if (drive->locationText[0] == '\0') {
                formatText(drive->locationText, "Port %s Device %u", port, drive->positionIndex);
            }
        }
    }
}

// ---- Tape drives

namespace {

constexpr char gszVendorTandry[] = "TANDRY";
constexpr char gszVendorOrvane[] = "Orvane";

/// Some drives pose as another maker's, and tell on a page of their own what they are.
SasInquiryData trueIdentity(SasHbaRecord* hba, CsmiPhyEntry const* entry, SasInquiryData const& inquiry) {
    SasInquiryData page;
    if (!Inquiry(inquiry).hasTapeVendorPage() || CsmiGetTandryInquiry(hba, entry, page) != 0) {
        return inquiry;
    }
    char vendor[Inquiry::vendorLength + 1];
    setText(vendor, withoutTrailingBlanks(Inquiry(page).vendor()));
    return strcasecmp(vendor, gszVendorTandry) == 0 || strcasecmp(vendor, gszVendorOrvane) == 0 ? page
                                                                                                : inquiry;
}

void describeTape(SasTapeDrvRecord* tape, Inquiry const& identity) {
    char vendor[Inquiry::vendorLength + 1];
    char product[Inquiry::productLength + 1];
    setText(vendor, withoutTrailingBlanks(identity.vendor()));
    setText(product, identity.product());
    formatText(tape->modelText, "%s %s", vendor, product);
    RemoveTrailingBlanks(tape->modelText);
    setText(tape->firmwareRevision, identity.revision());
}

}  // namespace

int ProcessTapeDriveInfo(SasHbaRecord* hba, CsmiPhyEntry const* entry, SasPosition position,
                         SasInquiryData const& inquiry) {
    uint32_t const index = position.index + 1;
    SasTapeDrvRecord* tape = FindTapeDrvByIndex(hba->tapeDrvList, index);
    if (!tape) {
        tape = allocate<SasTapeDrvRecord>();
        if (!tape) {
            return sasFailed;
        }
        tape->hbaIndex = hba->hbaIndex;
        tape->tapeIndex = index;
        setText(tape->hbaSlotText, hba->slotText);
        formatText(tape->locationText, "Device %u", index);
        setText(tape->sasAddressText, entry->attached.sasAddress);
        SasInquiryData const identity = trueIdentity(hba, entry, inquiry);
        describeTape(tape, Inquiry(identity));
        CsmiGetSerialNumber(hba, entry, tape->serialNumber, sizeof(tape->serialNumber));
        hba->tapeDrvList = InsertTapeDrv(hba->tapeDrvList, tape);
    }
    tape->present = true;
    tape->status = SasTapeStatus::Present;
    tape->condition = SasCondition::Ok;
    return 0;
}
