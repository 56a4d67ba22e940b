/*
 * Turns the library's records of SAS adapters, logical drives, boxes and drives into the names,
 * ids and location parts that instances and alerts show. The functions keep no state: codes go
 * through constant tables with a fallback for a code without a row, and free texts are cut into
 * words.
 */
#include "Naming.h"

#include <string_view>

#include "LookUp.h"
#include "ProviderFramework/util/Split.h"

namespace TRV {

namespace {

constexpr std::pair<uint8_t, char const*> MODEL_NAMES[] = {
    {SasHbaRecord::genericModel, "SAS HBA"},
    {3, "Orvane SH80 SAS HBA"},
    {4, "Orvane SH40 SAS HBA"},
    {5, "Orvane SH44 SAS HBA"},
    {6, "Orvane SH41 SAS HBA"},
    {7, "Orvane SH08 SAS HBA"},
    {8, "Orvane SH09 SAS HBA"},
    {9, "Orvane SH82 SAS HBA"},
    {10, "Orvane SH10 SAS HBA"},
};

constexpr char NO_RAID[] = "No RAID";
constexpr std::pair<SasRaidLevel, RaidLevel> RAID_LEVELS[] = {
    {SasRaidLevel::Raid0, {"RAID 0", 1, false, 0, 1}},   {SasRaidLevel::Raid1, {"RAID 1", 2, true, 1, 2}},
    {SasRaidLevel::Raid10, {"RAID 0+1", 2, true, 1, 3}}, {SasRaidLevel::Raid5, {"RAID 5", 1, true, 1, 5}},
    {SasRaidLevel::Raid15, {"RAID 1+5", 2, true, 1, 6}}, {SasRaidLevel::Volume, {NO_RAID, 1, false, 0}},
};

/// A location text is pairs of a label and a value: "Port 1I Box 1 Bay 3". Gives the value of a pair, from 0.
std::string valueIn(std::string_view location, size_t pair) {
    auto const words = split(location, " \t\n\v\f\r");
    // In the example above the words are Port, 1I, Box, 1, Bay and 3: pair 1 reads word 3, which
    // is "1", and pair 3 would need word 7 of 6, so it gives an empty text.
    return 2 * pair + 1 < words.size() ? words[2 * pair + 1] : "";
}

}  // namespace

std::string getSasSystemName(SasHbaRecord const& hba) {
    return hba.serialNumber;
}

char const* getSasSystemCreationClassName() {
    return "TRV_SASArraySystem";
}

std::string getSasHbaModelName(SasHbaRecord const& hba) {
    return lookUp(MODEL_NAMES, hba.modelCode, " ");
}

std::string makeSasSlotText(SasHbaRecord const& hba) {
    switch (hba.slotNumber) {
        case SasHbaRecord::embeddedSlot:
            return "in Embedded Slot";
        case SasHbaRecord::unknownSlot:
            return "in Slot Unknown";
        default:
            return "in Slot " + std::to_string(hba.slotNumber);
    }
}

std::string makeSasHbaName(SasHbaRecord const& hba) {
    return getSasHbaModelName(hba) + " " + makeSasSlotText(hba);
}

RaidLevel getSasRaidLevel(SasLogDrvRecord const& logDrv) {
    // A code without a row is named "No RAID" too, but its other fields stay absent, whereas the
    // Volume row states 1, false and 0.
    return lookUp(RAID_LEVELS, logDrv.raidLevelCode, {NO_RAID});
}

std::string getSasRaidLevelName(SasLogDrvRecord const& logDrv) {
    return getSasRaidLevel(logDrv).name;
}

std::string makeSasLogicalVolumeName(SasLogDrvRecord const& logDrv) {
    return "Logical Volume " + std::to_string(logDrv.logDrvNumber);
}

std::string makeSasStorageVolumeId(SasLogDrvRecord const& logDrv) {
    return "StorageVolume:" + std::to_string(logDrv.logDrvNumber);
}

std::string getSasDiskSerialNumber(SasPhyDrvRecord const& drive) {
    return drive.serialNumber;
}

SasLocation parseSasBoxLocation(SasBoxRecord const& box) {
    return {.port = valueIn(box.locationText, 0), .box = valueIn(box.locationText, 1)};
}

SasLocation parseSasDiskLocation(SasPhyDrvRecord const& drive) {
    std::string_view const text = drive.locationText;
    auto const has = [&](char const* label) { return text.find(label) != std::string_view::npos; };
    // The labels only decide which form the text has. The values are then taken by position, so
    // they must come in the order port, box, bay.
    if (has("Box") && has("Bay")) {
        return {.port = valueIn(text, 0), .box = valueIn(text, 1), .bay = valueIn(text, 2)};
    }
    if (has("Device")) {
        return {.port = valueIn(text, 0), .device = valueIn(text, 1)};
    }
    return {};
}

SasDiskModel splitSasDiskModel(SasPhyDrvRecord const& drive) {
    std::string const text = drive.modelText;
    size_t const vendor = text.find_first_not_of(' ');
    // For an empty or blank text vendor is npos, and a search from there finds nothing, so it ends
    // in the empty result below, as does a single word with no blank after it.
    size_t const gap = text.find(' ', vendor);
    if (gap == std::string::npos) {
        return {};
    }
    // "AB  X1 " has vendor 0 and gap 2, which gives "AB" and, from position 4, "X1 ". In "AB " no
    // model follows: the minimum turns npos into the length 3, where substr gives an empty text
    // instead of throwing.
    return {text.substr(vendor, gap - vendor),
            text.substr(std::min(text.find_first_not_of(' ', gap), text.size()))};
}

}  // namespace TRV
