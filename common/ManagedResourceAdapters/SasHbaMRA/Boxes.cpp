#include "ManagedResourceAdapters/SasHbaMRA/Models.h"
#include "ManagedResourceAdapters/SasHbaMRA/Requests.h"
#include "ManagedResourceAdapters/SasHbaMRA/SasHbaMRA.h"

using namespace sas;

namespace {

/// The counter outgrows the byte when a box comes and goes often. Drives find their box by this number, so it
/// mustn't be another's. 0 when all are taken.
uint8_t nextBoxNumber(SasHbaRecord* hba) {
    for (int tries = 0; tries <= UINT8_MAX; tries++) {
        auto const number = static_cast<uint8_t>(++hba->boxCounter);
        if (number != 0 && !FindBoxByIndex(hba->boxList, number)) {
            return number;
        }
    }
    return 0;
}

void setModel(SasBoxRecord* box, std::string_view vendor, std::string_view product,
              std::string_view revision) {
    if (!vendor.empty()) {
        setText(box->vendorId, vendor);
        setText(box->productId, product);
        setText(box->firmwareRevision, revision);
    }
}

bool isStorageArray(Inquiry const& inquiry) {
    char product[Inquiry::productLength + 1];
    setText(product, inquiry.product());
    return CheckTBMSupported(product) != 0;
}

void makeStorageArray(SasHbaRecord const* hba, SasBoxRecord* box) {
    box->kind = SasBoxKind::StorageArray;
    box->driveBays = UINT8_MAX;
    box->fanStatus = SasFanStatus::Other;
    box->temperatureStatus = SasBoxPartStatus::Other;
    box->powerStatus = SasBoxPartStatus::Other;
    setText(box->serialNumber, "");
    box->changed = hba->firstUpdateDone;
}

void identifyStorageArray(SasHbaRecord* hba, CsmiPhyEntry const* entry, SasBoxRecord* box) {
    constexpr size_t firstIdAt = 8;
    constexpr size_t secondIdAt = 36;
    SasArrayIdentification data;
    if (CsmiGetTBMInquiry(hba, entry, data) == 0) {
        setText(box->arrayFirstId, ByteView(data).text(firstIdAt));
        setText(box->arraySecondId, ByteView(data).text(secondIdAt));
        setText(box->arrayHostAddressText, entry->identify.sasAddress);
        setText(box->arrayAddressText, entry->attached.sasAddress);
    }
}

void refreshEnclosure(SasHbaRecord* hba, CsmiPhyEntry const* entry, SasBoxRecord* box,
                      Inquiry const& inquiry) {
    setModel(box, inquiry.vendor(), inquiry.product(), inquiry.revision());
    RemoveTrailingBlanks(box->vendorId);
    RemoveTrailingBlanks(box->productId);
    RemoveTrailingBlanks(box->firmwareRevision);
    if (isStorageArray(inquiry)) {
        identifyStorageArray(hba, entry, box);
    } else {
        box->carrierSupported = inquiry.supportsCarriers();
        ProcessSes(hba, entry, box);
    }
}

/// A box without enclosure services is no more than its expander.
void refreshBareBox(SasHbaRecord* hba, CsmiPhyEntry const* entry, SasBoxRecord* box, SasPosition position) {
    // Of the phys before the virtual one, so many lead to no bay.
    constexpr uint32_t physWithoutBay = 2;
    SasManufacturerInformation information;
    if (CsmiSmpReportManufacturerInformation(hba, entry, information) == 0) {
        // The three texts stand where INQUIRY data have them.
        Inquiry const texts(information);
        setModel(box, texts.vendor(), texts.product(), texts.revision());
    }
    box->driveBays = static_cast<uint8_t>(position.index - physWithoutBay);
}

}  // namespace

void DefaultBox(SasHbaRecord* hba, SasBoxRecord* box) {
    box->fanStatus = SasFanStatus::NotInstalled;
    box->temperatureStatus = box->powerStatus = SasBoxPartStatus::NotInstalled;
    box->condition = box->fanCondition = box->temperatureCondition = box->powerCondition =
        SasCondition::Other;
    box->placementCode = SasPlacement::Unknown;
    box->driveBays = box->duplexCode = box->backplaneSpeedCode = 1;
    box->fixed60 = 0;
    box->fixed16 = box->fixed54 = box->fixed56 = 1;
    box->fixed85 = box->fixed87 = box->fixed89 = 2;
    box->fixed225 = 3;
    box->presence = SasBoxPresence::Ordinary;
    box->kind = SasBoxKind::Ordinary;
    box->changed = false;
    setText(box->hbaSlotText, hba->slotText);
}

SasBoxRecord* NewBox(SasHbaRecord* hba, CsmiPhyEntry const* entry, SasPosition position) {
    uint8_t const number = nextBoxNumber(hba);
    auto* const box = number == 0 ? nullptr : allocate<SasBoxRecord>();
    if (!box) {
        return nullptr;
    }
    DefaultBox(hba, box);
    box->hbaIndex = hba->hbaIndex;
    box->boxNumber = number;
    box->position = position;
    box->sasAddress = entry->attached.sasAddress;
    setText(box->sasAddressText, box->sasAddress);
    bool const byPort = HasPortNames(hba->modelCode);
    if (byPort) {
        GetPortId(hba->modelCode, entry->identify.phyIdentifier, box->portText);
    }
    box->numberOnPort = FindNextBoxNumber(hba->boxList, box->portText);
    if (byPort) {
        formatText(box->locationText, "Port %s Box %u", box->portText, box->numberOnPort);
    } else {
        formatText(box->locationText, "Index %d Box %u", number, box->numberOnPort);
    }
    CsmiGetSerialNumber(hba, entry, box->serialNumber, sizeof(box->serialNumber));
    hba->boxList = InsertBox(hba->boxList, box);
    return box;
}

int ProcessBox(SasHbaRecord* hba, CsmiPhyEntry const* entry, SasPosition position) {
    SasBoxRecord* const listed = FindBoxBySasAddress(hba->boxList, entry->attached.sasAddress);
    SasBoxRecord* const box = listed ? listed : NewBox(hba, entry, position);
    if (!box) {
        return sasFailed;
    }
    // Once an update: an enclosure that lists itself in one of its slots would be probed without end.
    if (box->explored) {
        return 0;
    }
    box->explored = true;

    SasInquiryData data;
    Inquiry const inquiry(data);
    if (CsmiGetIdentifyInfo(hba, entry, data) == 0 && inquiry.peripheralType() == Inquiry::enclosure) {
        if (box->kind != SasBoxKind::StorageArray && isStorageArray(inquiry)) {
            makeStorageArray(hba, box);
        }
        refreshEnclosure(hba, entry, box, inquiry);
    } else {
        refreshBareBox(hba, entry, box, position);
    }

    if (box->kind == SasBoxKind::StorageArray) {
        box->presence = SasBoxPresence::ArrayPresent;
        box->condition = SasCondition::Ok;
    } else {
        // It may have been booting when it was found.
        if (listed && box->serialNumber[0] == '\0') {
            CsmiGetSerialNumber(hba, entry, box->serialNumber, sizeof(box->serialNumber));
        }
        box->condition = std::max(
            {SasCondition::Other, box->fanCondition, box->temperatureCondition, box->powerCondition});
    }
    return 0;
}

void UpdateBoxModelRev(SasBoxRecord* box, char const* vendor, char const* product, char const* revision) {
    setModel(box, textIn(vendor, Inquiry::vendorLength), textIn(product, Inquiry::productLength),
             textIn(revision, Inquiry::revisionLength));
}

void RemoveUnexploredBoxes(SasHbaRecord* hba, bool physRead) {
    for (SasBoxRecord* const box : SasList(hba->boxList)) {
        if (box->explored) {
            continue;
        }
        if (box->presence == SasBoxPresence::ArrayPresent) {
            box->presence = SasBoxPresence::ArrayGone;
            box->condition = SasCondition::Failed;
            box->changed = true;
        } else if (physRead || box->presence == SasBoxPresence::ArrayGone) {
            DiscardRecord(hba, box);
        }
    }
}
