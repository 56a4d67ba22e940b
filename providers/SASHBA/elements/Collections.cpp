/*
 * Writes two summaries: the redundancy of one logical drive, and the state of all adapters taken
 * together. The first translates the status in the drive's record. The second walks the adapter
 * list at each call, folds the conditions into the worst one and picks the sentence that goes with
 * it, so no result is kept between calls.
 */
#include "elements/Collections.h"

#include "ProviderFramework/util/CimValues.h"

namespace TRV {

void TRV_SASStorageRedundancySet::keys(KeyWriter& key) {
    // Adapter 0 and logical drive 2 give "TRV_SASStorageRedundancySet-0-2".
    key.text("InstanceID", numberedId({_logDrv.hbaIndex, _logDrv.logDrvNumber}));
}

void TRV_SASStorageRedundancySet::properties(PropertyWriter& property) {
    constexpr uint16_t FULLY_REDUNDANT = 2;
    constexpr uint16_t REDUNDANCY_LOST = 4;
    // The value type is optional so that lookUp can return nullopt: a status other than these two
    // gets no number instead of a misleading one.
    constexpr std::pair<SasLogDrvStatus, std::optional<uint16_t>> STATUSES[] = {
        {SasLogDrvStatus::Ok, FULLY_REDUNDANT}, {SasLogDrvStatus::Degraded, REDUNDANCY_LOST}};
    property.text("ElementName", "Storage Redundancy Set")
        .keys()
        .uint16("LoadBalanceAlgorithm", NO_LOAD_BALANCING)
        .uint32("MaxNumberSupported", 0)
        .uint32("MinNumberSupported", 0)
        .uint16("RedundancyStatus", lookUp(STATUSES, _logDrv.status, std::nullopt))
        .uint16s("TypeOfSet", {TYPE_OF_SET_LIMITED_SPARING});
}

void TRV_SASStorageSpecificCollection::keys(KeyWriter& key) {
    // The number is fixed because the instance stands for all adapters and belongs to none of
    // them.
    key.text("InstanceID", numberedId({1}));
}

void TRV_SASStorageSpecificCollection::properties(PropertyWriter& property) {
    constexpr char CAPTION[] = "SAS HBA Consolidated Status";
    constexpr std::pair<operationalStatus, char const*> DESCRIPTIONS[] = {
        {OPSTATUS_OK, "SAS HBA controllers and the attached storage are operating properly."},
        {OPSTATUS_DEGRADED,
         "One or more SAS HBAs, physical drives, logical drives, or storage enclosures are in degraded "
         "condition."},
        {OPSTATUS_ERROR,
         "One or more SAS HBA failures or logical drive failures have occurred, or one or more storage "
         "enclosures are in critical condition."},
    };
    constexpr char UNKNOWN[] =
        "One or more SAS HBAs, physical drives, logical drives, or storage enclosures are in unknown "
        "condition.";

    // This is the starting value for the fold, so a list without adapters is reported as
    // OPSTATUS_OK.
    operationalStatus worst = OPSTATUS_OK;
    for (SasHbaRecord const* hba : SasList(_hbaList)) {
        worst = updateWorst(worst, statusOf(hba->overallCondition));
    }
    property.text("Caption", CAPTION)
        .text("Description", "A consolidated OperationalStatus for all OrvaneSAS_ArraySystem instances")
        .text("ElementName", CAPTION)
        .keys()
        .uint16s("GroupOperationalStatus", {static_cast<uint16_t>(worst)})
        .texts("GroupStatusDescriptions", {lookUp(DESCRIPTIONS, worst, UNKNOWN)});
}

}  // namespace TRV
