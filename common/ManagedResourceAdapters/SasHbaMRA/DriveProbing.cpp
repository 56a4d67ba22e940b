/*
 * Asks single drives for their identity, capacity, health, wear and carrier, and stores the
 * answers in their records. Nearly all functions send a request through ask to the drive's
 * destination, pick fields out of the reply at fixed offsets and return the reply's result;
 * carriers attached directly are asked through the adapter's own requests instead.
 * CsmiUpdateSSDData ties the solid-state part together: support check, workload log, remaining
 * hours, then wear status, each step relying on what the one before stored. What a failed request
 * does to older values differs by field, and a worn-out drive in particular keeps its state.
 */
#include "ManagedResourceAdapters/SasHbaMRA/Probing.h"
#include "ManagedResourceAdapters/SasHbaMRA/Requests.h"

using namespace sas;

// ---- Identity

namespace {

// The copy is made whatever the result, so callers must judge the data by the returned value.
int askInto(SasHbaRecord* hba, CsmiPhyEntry const* entry, SspRequest const& request,
            std::span<uint8_t> data) {
    Reply const reply = ask(hba, destinationOf(entry), request);
    reply.copyTo(data);
    return reply.result;
}

}  // namespace

int CsmiGetIdentifyInfo(SasHbaRecord* hba, CsmiPhyEntry const* entry, SasInquiryData& data) {
    return askInto(hba, entry, request::inquiry, data);
}

int CsmiGetTandryInquiry(SasHbaRecord* hba, CsmiPhyEntry const* entry, SasInquiryData& data) {
    return askInto(hba, entry, request::tapeVendorPage, data);
}

int CsmiGetTBMInquiry(SasHbaRecord* hba, CsmiPhyEntry const* entry, SasArrayIdentification& data) {
    return askInto(hba, entry, request::arrayIdentification, data);
}

int SspReceiveDiagnosticResults(SasHbaRecord* hba, CsmiPhyEntry const* entry, uint8_t page, uint8_t* buffer,
                                uint16_t length) {
    return askInto(hba, entry, request::diagnosticPage(page, length), {buffer, length});
}

// The serial number follows the four-byte header of the page. The text is cleared first, so that
// no rest of an earlier, longer number stays behind the new one.
int CsmiGetSerialNumber(SasHbaRecord* hba, CsmiPhyEntry const* entry, char* text, size_t size) {
    constexpr size_t serialAt = 4;
    Reply const reply = ask(hba, destinationOf(entry), request::serialNumber);
    std::string_view const serial = reply.text(serialAt);
    std::fill_n(text, size, '\0');
    RemoveLeadingBlanks(text, size, serial.data(), serial.size());
    return reply.result;
}

// Swaps the byte order: 0x12345678 becomes 0x78563412.
uint32_t ReorderDword(uint32_t value) {
    return __builtin_bswap32(value);
}

// A reply without a vendor leaves the model and firmware already known untouched.
void ProcessPhyDrvIdentifyInfo(SasPhyDrvRecord* drive, SasInquiryData const& data) {
    Inquiry const inquiry(data);
    if (inquiry.vendor().empty()) {
        return;
    }
    char model[Inquiry::vendorLength + Inquiry::productLength];
    // Vendor and product lie side by side and are taken as one text. Zero bytes become blanks, or
    // a vendor padded with them would cut off the product.
    std::replace_copy(&data[Inquiry::vendorAt], &data[Inquiry::vendorAt + sizeof(model)], model, '\0', ' ');
    setText(drive->modelText, textIn(model));
    setText(drive->firmwareRevision, inquiry.revision());
}

// ---- Capacity and health

namespace {

// Blocks are divided by the blocks in a megabyte, which avoids a product that could overflow:
// 1953525168 blocks of 512 bytes give 1953525168 / 2048 = 953869 MB.
void setCapacity(SasPhyDrvRecord* drive, uint64_t blocks, uint32_t blockSize) {
    constexpr uint32_t megabyte = 1 << 20;
    // A block size of 0, or one above a megabyte, would lead to a division by zero; the capacity
    // is then 0.
    uint64_t const megabytes = blockSize == 0 || blockSize > megabyte ? 0 : blocks / (megabyte / blockSize);
    drive->capacityMB = static_cast<uint32_t>(std::min<uint64_t>(megabytes, UINT32_MAX));
    drive->blockSize = blockSize;
    // A count that doesn't fit into 32 bits is stored as 0 and not cut off, so a reader must not
    // take 0 for an empty drive.
    drive->numberOfBlocks = blocks > UINT32_MAX ? 0 : static_cast<uint32_t>(blocks);
}

}  // namespace

int CsmiGetCapacity(SasHbaRecord* hba, SasPhyDrvRecord* drive) {
    // Cleared first, so a failed request leaves zeros and not the capacity of an earlier probe.
    setCapacity(drive, 0, 0);
    Reply const reply = ask(hba, destinationOf(drive), request::capacity);
    if (!reply.answered()) {
        return reply.result;
    }
    // All ones means that the last block's address doesn't fit into 32 bits and the long request
    // has to be used. The replies hold the last address, not the count, hence the + 1, which can't
    // overflow here once all ones is excluded.
    if (auto const lastBlock = reply.bigEndian<uint32_t>(0); lastBlock != UINT32_MAX) {
        setCapacity(drive, lastBlock + 1, reply.bigEndian<uint32_t>(4));
        return 0;
    }
    Reply const longReply = ask(hba, destinationOf(drive), request::longCapacity);
    if (longReply.answered()) {
        setCapacity(drive, longReply.bigEndian<uint64_t>(0) + 1, longReply.bigEndian<uint32_t>(8));
    }
    return longReply.result;
}

// The flag says that exception reporting is disabled, so a clear bit means enabled. No answer
// makes the support Unknown, which lets GetCsmiSmartStatus ask again next time.
int CsmiIsSmartSupported(SasHbaRecord* hba, SasPhyDrvRecord* drive) {
    constexpr size_t flagsAt = 6;
    constexpr uint8_t exceptionsDisabled = 0x08;
    Reply const reply = ask(hba, destinationOf(drive), request::exceptionsControlPage);
    drive->smartSupport = !reply.answered()                     ? SasSmartSupport::Unknown
                          : reply[flagsAt] & exceptionsDisabled ? SasSmartSupport::Disabled
                                                                : SasSmartSupport::Enabled;
    return reply.result;
}

int GetCsmiSmartStatus(SasHbaRecord* hba, SasPhyDrvRecord* drive) {
    constexpr size_t senseCodeAt = 8;
    constexpr size_t qualifierAt = 9;
    constexpr uint8_t thresholdExceeded = 0x5D;
    // Only an answer takes a prediction back.
    if (drive->smartStatus < SasSmartStatus::FailurePredicted) {
        drive->smartStatus = SasSmartStatus::Unknown;
    }
    // Support is asked for only while it isn't known; a value above Unknown is kept from call to
    // call.
    int const checked =
        drive->smartSupport <= SasSmartSupport::Unknown ? CsmiIsSmartSupported(hba, drive) : 0;
    if (drive->smartSupport != SasSmartSupport::Enabled) {
        return checked;
    }
    Reply const reply = ask(hba, destinationOf(drive), request::exceptionsLog);
    // The upper half of the qualifier selects one of the statuses that follow FailurePredicted: a
    // qualifier of 0x32 gives FailurePredicted + 3. Those values must therefore stay consecutive
    // in the enumeration.
    if (reply[senseCodeAt] == thresholdExceeded) {
        drive->smartStatus = static_cast<SasSmartStatus>(static_cast<int>(SasSmartStatus::FailurePredicted) +
                                                         (reply[qualifierAt] >> 4));
    } else if (reply.answered()) {
        drive->smartStatus = SasSmartStatus::Ok;
    }
    return reply.result;
}

int CsmiGetDriveSpeed(SasHbaRecord* hba, SasPhyDrvRecord* drive) {
    constexpr size_t pageLengthAt = 5;
    constexpr uint8_t lengthWithRate = 22;
    constexpr size_t rateAt = 24;
    constexpr int tolerance = 99;
    constexpr std::pair<int, SasDriveSpeed> speeds[] = {
        {7200, SasDriveSpeed::Rpm7200}, {10000, SasDriveSpeed::Rpm10000}, {15000, SasDriveSpeed::Rpm15000}};

    Reply const reply = ask(hba, destinationOf(drive), request::geometryPage);
    if (!reply.answered()) {
        return reply.result;
    }
    // A page too short to hold the rate counts as rate 0, which matches no speed and ends as
    // Other.
    int const rate = reply[pageLengthAt] >= lengthWithRate ? reply.bigEndian<uint16_t>(rateAt) : 0;
    drive->speedCode = SasDriveSpeed::Other;
    for (auto const& [nominal, speed] : speeds) {
        // Drives report rates slightly off the nominal one: 10025 counts as 10000, while 5400
        // stays Other. The ranges don't overlap, so at most one entry matches.
        if (std::abs(rate - nominal) <= tolerance) {
            drive->speedCode = speed;
        }
    }
    return reply.result;
}

// The reply gives the length of the defect list in bytes, and the size of an entry depends on the
// list's format: 64 bytes in format 5 are 64 / 8 = 8 defects. An unlisted format gives 0; a failed
// request leaves the old count.
int CsmiGetUsedReallocs(SasHbaRecord* hba, SasPhyDrvRecord* drive) {
    constexpr uint8_t formatBits = 0x07;
    constexpr std::pair<int, uint32_t> bytesPerDefect[] = {{0, 4}, {4, 8}, {5, 8}, {6, 4}};
    Reply const reply = ask(hba, destinationOf(drive), request::grownDefects);
    if (reply.answered()) {
        uint32_t const entryLength = lookUp(bytesPerDefect, reply[1] & formatBits, 0);
        drive->usedReallocations = entryLength == 0 ? 0 : reply.bigEndian<uint16_t>(2) / entryLength;
    }
    return reply.result;
}

// ---- Solid-state drives

namespace {

// Sets no speed for a rotating drive; the SATA check does that itself, while a SAS drive keeps the
// speed it has.
void setSolidState(SasPhyDrvRecord* drive, bool solidState) {
    drive->ssdInfoCode = solidState ? SasSolidState::Yes : SasSolidState::No;
    if (solidState) {
        drive->speedCode = SasDriveSpeed::SolidState;
    } else {
        ForgetSSDWear(drive);
    }
}

void setWorkloadLog(SasPhyDrvRecord* drive, bool supported) {
    drive->workloadLogSupported = supported;
    if (!supported) {
        ForgetSSDWear(drive);
    }
}

/// A request that fails doesn't make such a drive any better: what is known of it stays.
bool isWornOut(SasPhyDrvRecord const* drive) {
    return drive->ssdWearStatus == SasWearStatus::WornOut;
}

// Without the log flag CsmiUpdateSSDData won't read the workload log until a later check succeeds.
// Only a drive that isn't worn out loses what is known of it.
int checkFailed(SasPhyDrvRecord* drive, Reply const& reply) {
    drive->workloadLogSupported = false;
    if (!isWornOut(drive)) {
        drive->ssdInfoCode = SasSolidState::Unknown;
        ForgetSSDWear(drive);
    }
    return reply.result;
}

// Returns 1 for an answer with another signature, so that CsmiUpdateSSDData stops before it
// computes anything from foreign fields. Such an answer clears the wear even of a worn-out drive,
// whereas a failed request doesn't.
int storeWorkloadLog(SasPhyDrvRecord* drive, Reply const& log) {
    constexpr std::string_view signature = "QV03";
    constexpr size_t flagsAt = 14;
    constexpr size_t hoursAt = 18;
    constexpr size_t enduranceAt = 26;
    constexpr size_t signatureAt = 64;
    constexpr uint8_t endOfLife = 0x08;
    if (!log.answered()) {
        if (!isWornOut(drive)) {
            ForgetSSDWear(drive);
        }
        return log.result;
    }
    if (log.text(signatureAt, signature.size()) != signature) {
        ForgetSSDWear(drive);
        return 1;
    }
    drive->ssdPowerOnHours = log.bigEndian<uint16_t>(hoursAt);
    drive->ssdEnduranceUsedPercent = log.bigEndian<uint16_t>(enduranceAt);
    drive->endOfLife = (log[flagsAt] & endOfLife) != 0;
    return 0;
}

// Extends the use so far to the whole endurance, counted in hundredths of a percent: 1000 hours at
// 2500 used make a lifetime of 1000 / 0.25 = 4000 hours, of which 3000 remain. Without hours or
// use there is nothing to extend, and the result is unknown.
int32_t remainingHours(int32_t hours, int32_t enduranceUsed) {
    if (hours <= 0 || enduranceUsed <= 0) {
        return SasPhyDrvRecord::unknown;
    }
    constexpr float wholeEndurance = 10000;
    // Volatile, or the 32-bit build computes with more precision than the others and publishes other hours.
    float const volatile fraction = static_cast<float>(enduranceUsed) / wholeEndurance;
    float const volatile lifetime = static_cast<float>(hours) / fraction;
    float const volatile remaining = lifetime - static_cast<float>(hours);
    // Use beyond 10000 makes the remainder negative, which is published as 0.
    return std::max(static_cast<int32_t>(remaining), 0);
}

}  // namespace

// Leaves the solid-state and log flags, the end-of-life flag and the drive's own status alone.
void ForgetSSDWear(SasPhyDrvRecord* drive) {
    drive->ssdWearStatus = SasWearStatus::Unknown;
    drive->ssdPowerOnHours = SasPhyDrvRecord::unknown;
    drive->ssdEnduranceUsedPercent = SasPhyDrvRecord::unknown;
    drive->ssdLifeRemaining = SasPhyDrvRecord::unknown;
}

int CsmiCheckSasPhyDrvSSDSupport(SasHbaRecord* hba, SasPhyDrvRecord* drive) {
    constexpr uint8_t solidStateMediaPage = 0x11;
    constexpr uint8_t workloadPage = 0x36;
    Reply const reply = ask(hba, destinationOf(drive), request::supportedLogs);
    if (!reply.answered()) {
        return checkFailed(drive, reply);
    }
    // The page list starts after a four-byte header whose last two bytes hold its length; the
    // search is confined to that part so that header bytes don't pass for page codes.
    ByteView const pages = reply.part(4, reply.bigEndian<uint16_t>(2));
    setSolidState(drive, pages.contains(solidStateMediaPage));
    setWorkloadLog(drive, pages.contains(workloadPage));
    return 0;
}

int CsmiCheckSataPhyDrvSSDSupport(SasHbaRecord* hba, SasPhyDrvRecord* drive) {
    constexpr size_t rotationRateWord = 217;
    constexpr uint16_t nonRotating = 1;
    constexpr size_t versionWord = 0;
    Reply const identity = ask(hba, destinationOf(drive), request::identifyDevice);
    if (!identity.answered()) {
        return checkFailed(drive, identity);
    }
    // ATA reports the rotation rate in word 217, where 1 stands for a medium that doesn't rotate.
    bool const solidState = identity.word(rotationRateWord) == nonRotating;
    setSolidState(drive, solidState);
    if (!solidState) {
        drive->speedCode = SasDriveSpeed::Other;
        return 0;
    }
    // The directory has a word for each log, at the log's address.
    Reply const directory = ask(hba, destinationOf(drive), request::logDirectory);
    if (!directory.answered()) {
        return checkFailed(drive, directory);
    }
    // A zero version means that there is no usable directory, and a zero word that the drive
    // doesn't keep that log.
    setWorkloadLog(drive,
                   directory.word(versionWord) != 0 && directory.word(request::sataWorkloadLog.lbaLow) != 0);
    return 0;
}

int CsmiGetSasPhyDrvWorkloadLoggingInfo(SasHbaRecord* hba, SasPhyDrvRecord* drive) {
    return storeWorkloadLog(drive, ask(hba, destinationOf(drive), request::workloadLog));
}

int CsmiGetSataPhyDrvWorkloadLoggingInfo(SasHbaRecord* hba, SasPhyDrvRecord* drive) {
    return storeWorkloadLog(drive, ask(hba, destinationOf(drive), request::sataWorkloadLog));
}

// Drives that are neither SAS nor SATA are left alone with result 0. Otherwise the first request
// that fails ends the update, and its result is returned.
int CsmiUpdateSSDData(SasHbaRecord* hba, SasPhyDrvRecord* drive) {
    constexpr int32_t invalidHours = 0xFFFF;
    constexpr int32_t largestEndurance = 0x7FFF;
    bool const sata = drive->interfaceCode == SasInterface::Sata;
    if (!sata && drive->interfaceCode != SasInterface::Sas) {
        return 0;
    }
    if (int const result =
            sata ? CsmiCheckSataPhyDrvSSDSupport(hba, drive) : CsmiCheckSasPhyDrvSSDSupport(hba, drive)) {
        return result;
    }
    // Support is checked on each call, but the log is read only when the countdown is at 0; until
    // then the stored wear values stand.
    if (drive->ssdInfoCode != SasSolidState::Yes || !drive->workloadLogSupported ||
        drive->pollCountdown != 0) {
        return 0;
    }
    if (int const result = sata ? CsmiGetSataPhyDrvWorkloadLoggingInfo(hba, drive)
                                : CsmiGetSasPhyDrvWorkloadLoggingInfo(hba, drive)) {
        return result;
    }
    // Hours of 0xFFFF or endurance above 0x7FFF mark the whole log as invalid, so both values are
    // dropped even if only one is off.
    drive->ssdDataInvalid =
        drive->ssdPowerOnHours == invalidHours || drive->ssdEnduranceUsedPercent > largestEndurance;
    if (drive->ssdDataInvalid) {
        ForgetSSDWear(drive);
    }
    drive->ssdLifeRemaining = remainingHours(drive->ssdPowerOnHours, drive->ssdEnduranceUsedPercent);
    // Has to come last, as it reads the remaining hours and the invalid flag set just above.
    UpdateSSDWearStatus(drive);
    return 0;
}

// With 9850 used, the entries for five and two percent both apply and TwoPercentLeft holds, even
// if only few hours remain. At 10000 it stays so until the drive also reports its end of life.
void UpdateSSDWearStatus(SasPhyDrvRecord* drive) {
    constexpr int32_t fewHours = 1367;
    int32_t const used = drive->ssdEnduranceUsedPercent;
    int32_t const remaining = drive->ssdLifeRemaining;
    bool const unused = drive->ssdPowerOnHours == 0 || used == 0;
    // The last that applies holds.
    std::pair<bool, SasWearStatus> const levels[] = {
        {true, SasWearStatus::Ok},
        {remaining >= 0 && remaining <= fewHours && !unused, SasWearStatus::FewDaysLeft},
        {used > 9499, SasWearStatus::FivePercentLeft},
        {used > 9799, SasWearStatus::TwoPercentLeft},
        {used > 9999 && drive->endOfLife, SasWearStatus::WornOut},
        {drive->ssdDataInvalid, SasWearStatus::Unknown},
    };
    for (auto const& [applies, status] : levels) {
        if (applies) {
            drive->ssdWearStatus = status;
        }
    }
    // Wear-out also becomes the status of the drive itself, and no other level here takes that
    // back.
    if (isWornOut(drive)) {
        drive->status = SasDriveStatus::WearOut;
    }
}

// ---- Drive carriers

namespace {

constexpr size_t carrierDataAAt = 2;
constexpr size_t carrierDataBAt = 12;

// An empty view stands for no data, so that values from an earlier carrier don't remain.
void storeCarrierData(SasPhyDrvRecord* drive, ByteView const& data) {
    drive->carrierDataA = data[carrierDataAAt];
    drive->carrierDataB = data[carrierDataBAt];
}

}  // namespace

// A direct drive's carrier is asked about through the adapter and its selector; behind an expander
// only the data of an authenticated carrier are left to fetch.
int CsmiGetGlimCarrierAuthenticationStatus(SasHbaRecord* hba, SasPhyDrvRecord* drive) {
    constexpr std::pair<uint8_t, SasCarrierStatus> statuses[] = {
        {CsmiCarrierInfo::noCarrier, SasCarrierStatus::NoCarrier},
        {CsmiCarrierInfo::authenticated, SasCarrierStatus::Authenticated},
        {CsmiCarrierInfo::notAuthenticated, SasCarrierStatus::NotAuthenticated},
    };
    if (drive->behindExpander) {
        // Its box has told the status.
        return drive->carrierAuthStatus == SasCarrierStatus::Authenticated
                   ? CsmiGetExpndrAttchdGlimCarrierData(hba, drive)
                   : 0;
    }
    CsmiCarrierInfo info{};
    info.selector = drive->carrierSelector;
    int const result = CsmiSasGetGlimCarrierInfo(hba->handle, &info);
    if (result != 0 || info.supported == 0) {
        // Only an answer clears a carrier that was refused.
        if (result == 0 || drive->carrierAuthStatus != SasCarrierStatus::NotAuthenticated) {
            drive->carrierAuthStatus = SasCarrierStatus::Unknown;
        }
        storeCarrierData(drive, {});
        return result;
    }
    // An authentication value outside the table leaves the status as it was.
    drive->carrierAuthStatus = lookUp(statuses, info.authentication, drive->carrierAuthStatus);
    return info.authentication == CsmiCarrierInfo::authenticated
               ? CsmiGetDirectAttachedGlimCarrierData(hba, drive)
               : 0;
}

int CsmiGetDirectAttachedGlimCarrierData(SasHbaRecord* hba, SasPhyDrvRecord* drive) {
    CsmiReadI2C read{};
    read.selector = drive->carrierSelector;
    // Reads from offset 0 up to and including the second data byte, 12 + 1 = 13 bytes.
    read.length = carrierDataBAt + 1;
    int const result = CsmiSasReadI2C(hba->handle, &read);
    storeCarrierData(drive, result == 0 ? ByteView(read.data) : ByteView());
    return result;
}

int CsmiGetExpndrAttchdGlimCarrierData(SasHbaRecord* hba, SasPhyDrvRecord* drive) {
    Reply const reply = ask(hba, destinationOf(drive), request::carrierData(drive->bay));
    // The reply counts only for an authenticated carrier; for others the stored data are cleared
    // even if the request succeeded.
    storeCarrierData(
        drive, drive->carrierAuthStatus == SasCarrierStatus::Authenticated ? reply.part(0) : ByteView());
    return reply.result;
}
