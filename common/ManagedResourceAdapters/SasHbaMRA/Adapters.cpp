#include "ManagedResourceAdapters/SasHbaMRA/Models.h"
#include "ManagedResourceAdapters/SasHbaMRA/Requests.h"
#include "ManagedResourceAdapters/SasHbaMRA/SasHbaMRA.h"

using namespace sas;

namespace {

template <size_t size>
void setVersion(char (&field)[size], CsmiControllerConfig::Version const& version) {
    formatText(field, "%u.%u.%u.%u", version[0], version[1], version[2], version[3]);
}

/// What a drive adds to its adapter's condition. A member's failure counts through its logical drive, once
/// that has told of it, and that of a spare loses no data yet.
SasCondition weightOf(SasPhyDrvRecord const* drive) {
    if (drive->usage == SasDriveUsage::Unassigned || drive->condition == SasCondition::Degraded) {
        return drive->condition;
    }
    bool const untold =
        drive->status == SasDriveStatus::Failed && drive->statusInSet != SasDriveStatus::Failed;
    return drive->usage == SasDriveUsage::Spare || untold ? std::min(drive->condition, SasCondition::Degraded)
                                                          : SasCondition::Other;
}

template <typename Record>
SasCondition worstOf(Record* head) {
    SasCondition worst = SasCondition::Other;
    for (Record const* record : SasList(head)) {
        if constexpr (std::is_same_v<Record, SasPhyDrvRecord>) {
            worst = std::max(worst, weightOf(record));
        } else {
            worst = std::max(worst, record->condition);
        }
    }
    return worst;
}

}  // namespace

int CreateSasLists(SasListRoot* root) {
    constexpr uint8_t defaultRevision[] = {9, 0, 0};
    if (root->revision[0] == 0 && root->revision[1] == 0) {
        std::ranges::copy(defaultRevision, root->revision);
    }
    return CreateSasHbaList(root);
}

int CreateSasHbaList(SasListRoot* root) {
    int const hostCount = GetSasHostCount();
    SasRestartEnumeration();
    SasHbaRecord* found = nullptr;
    SasHandle* handle = nullptr;
    uint32_t index = 0;
    int result = 0;
    while ((result = SasGetNextHba(nullptr, &handle, &index, hostCount)) == 0 && handle) {
        SasHbaRecord* hba = RemoveHbaByIndex(root, index);
        if (hba) {
            CloseSasHandle(handle);
        } else {
            hba = allocate<SasHbaRecord>();
            if (!hba) {
                CloseSasHandle(handle);
                result = sasFailed;
                break;
            }
            hba->handle = handle;
            hba->hbaIndex = index;
        }
        hba->options = root->options;
        found = InsertHba(found, hba);
    }
    FreeSasList(root);
    root->hbaList = found;
    return result;
}

int UpdateSasData(SasListRoot* root) {
    if (root->resolveLocations) {
        TRVPhyslocInit();
    }
    SasCondition worst = SasCondition::Other;
    for (SasHbaRecord* const hba : SasList(root->hbaList)) {
        UpdateSasHbaData(hba);
        hba->firstUpdateDone = root->firstUpdateDone;
        hba->pollInterval = root->pollInterval;
        worst = std::max(worst, hba->overallCondition);
    }
    root->firstUpdateDone = true;
    root->worstCondition = worst;
    if (root->resolveLocations) {
        TRVPhyslocClose();
    }
    return 0;
}

SasHbaRecord* UpdateSasHbaData(SasHbaRecord* hba) {
    UpdateHba(hba);
    bool const physRead = ProcessPhyInfo(hba) == 0;
    CreateSasLogDrvList(hba, physRead);
    hba->overallCondition = std::max({worstOf(hba->logDrvList), worstOf(hba->phyDrvList),
                                      worstOf(hba->tapeDrvList), worstOf(hba->boxList), hba->condition});
    return hba;
}

void UpdateHba(SasHbaRecord* hba) {
    constexpr std::pair<uint32_t, SasCondition> conditions[] = {
        {CsmiControllerStatus::good, SasCondition::Ok},
        {CsmiControllerStatus::failed, SasCondition::Degraded}};
    CsmiControllerConfig config{};
    if (CsmiSasGetControllerConfig(hba->handle, &config) == 0) {
        hba->modelCode = GetModelCode(config.boardId);
        setVersion(hba->firmwareVersion, config.firmware);
        setVersion(hba->biosVersion, config.bios);
        setText(hba->serialNumber, textIn(config.serialNumber));
        GetHBASlot(hba, &config);
    }
    CsmiControllerStatus status{};
    hba->conditionUnread = false;
    if (CsmiSasGetControllerStatus(hba->handle, &status) == 0) {
        hba->controllerCondition = lookUp(conditions, status.status, SasCondition::Other);
    } else if (hba->controllerCondition != SasCondition::Degraded) {
        // Silence makes a sound adapter unknown, but doesn't heal a failed one.
        hba->controllerCondition = SasCondition::Other;
        hba->conditionUnread = true;
    }
    hba->condition = hba->controllerCondition;
    if (hba->slotNumber == SasHbaRecord::unknownSlot) {
        setText(hba->slotText, "");
    } else {
        formatText(hba->slotText, "Slot %d", hba->slotNumber);
    }

    ClearExpanderStatus(hba);
    ClearBoxExplored(hba);
    ClearPhyDrvStatus(hba);
    SetTapeDrivesOffline(hba);
}

int ProcessPhyInfo(SasHbaRecord* hba) {
    CsmiPhyInfo info{};
    if (int const result = CsmiSasGetPhyInfo(hba->handle, &info)) {
        return result;
    }
    uint8_t remaining = info.numberOfPhys;
    for (CsmiPhyEntry& entry : info.phys) {
        if (remaining > 0 && entry.identify.deviceType != CsmiIdentify::noDevice) {
            remaining--;
            entry.portIdentifier = CsmiDestination::anyPort;
            ProcessPhyDevice(hba, &entry, {SasPosition::onAdapter, entry.identify.phyIdentifier}, false);
        }
    }
    ProcessExpanders(hba);
    return 0;
}

void ProcessPhyDevice(SasHbaRecord* hba, CsmiPhyEntry const* entry, SasPosition position,
                      bool behindExpander) {
    uint8_t const type = entry->attached.deviceType;
    if (type == CsmiIdentify::edgeExpander || type == CsmiIdentify::fanOutExpander) {
        AddExpander(hba, entry, position);
        return;
    }
    SasPhyDrvRecord* const drive = FindPhyDrvByPosition(hba->phyDrvList, &position);
    SasInquiryData inquiry;
    if (type != CsmiIdentify::endDevice || CsmiGetIdentifyInfo(hba, entry, inquiry) != 0) {
        if (drive) {
            TestAndRemoveDrive(hba, drive);
        }
        return;
    }
    uint8_t const peripheral = Inquiry(inquiry).peripheralType();
    if (peripheral == Inquiry::disk) {
        ProcessDiskDriveInfo(drive, hba, entry, position, inquiry, behindExpander);
    } else if (peripheral == Inquiry::tape && !(hba->options & sasSkipTapeDrives)) {
        ProcessTapeDriveInfo(hba, entry, position, inquiry);
    } else if (peripheral == Inquiry::enclosure) {
        ProcessBox(hba, entry, position);
    }
}
