#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "ManagedResourceAdapters/SasHbaMRA/SasRecords.h"

namespace TRV {

inline constexpr char SAS_MANUFACTURER[] = "Orvane";

// ---- Adapters

std::string getSasSystemName(SasHbaRecord const& hba);
char const* getSasSystemCreationClassName();
/// One blank for a model that isn't known.
std::string getSasHbaModelName(SasHbaRecord const& hba);
/// "in Slot 2"
std::string makeSasSlotText(SasHbaRecord const& hba);
/// The two together.
std::string makeSasHbaName(SasHbaRecord const& hba);

// ---- Logical drives

/// What isn't known of a level is absent.
struct RaidLevel {
    char const* name;
    std::optional<uint16_t> dataRedundancy = {};
    std::optional<bool> noSinglePointOfFailure = {};
    std::optional<uint16_t> packageRedundancy = {};
    std::optional<uint16_t> faultTolerance = {};
};
RaidLevel getSasRaidLevel(SasLogDrvRecord const& logDrv);
std::string getSasRaidLevelName(SasLogDrvRecord const& logDrv);
std::string makeSasLogicalVolumeName(SasLogDrvRecord const& logDrv);
std::string makeSasStorageVolumeId(SasLogDrvRecord const& logDrv);

// ---- Drives and boxes

std::string getSasDiskSerialNumber(SasPhyDrvRecord const& drive);

/// What a location text doesn't tell is empty.
struct SasLocation {
    std::string port = {};
    std::string box = {};
    std::string bay = {};
    std::string device = {};

    bool isInBay() const { return !box.empty() && !bay.empty(); }
};
SasLocation parseSasBoxLocation(SasBoxRecord const& box);
SasLocation parseSasDiskLocation(SasPhyDrvRecord const& drive);

struct SasDiskModel {
    std::string vendor = {};
    /// With its trailing blanks.
    std::string model = {};
};
SasDiskModel splitSasDiskModel(SasPhyDrvRecord const& drive);

}  // namespace TRV
