/*
 * Holds what the elements share: translations from the library's codes to CIM values, writers for
 * groups of properties that recur, and builders for keys. The writers return the PropertyWriter
 * they were given, so a caller can go on chaining. Codes without a translation end as
 * OPSTATUS_UNKNOWN or 0.
 */
#include "elements/Element.h"

#include "ProviderFramework/util/CimValues.h"

namespace TRV {

operationalStatus statusOf(SasCondition condition) {
    constexpr std::pair<SasCondition, operationalStatus> STATUSES[] = {
        {SasCondition::Ok, OPSTATUS_OK},
        {SasCondition::Degraded, OPSTATUS_DEGRADED},
        {SasCondition::Failed, OPSTATUS_ERROR},
    };
    return lookUp(STATUSES, condition, OPSTATUS_UNKNOWN);
}

operationalStatus controllerStatusOf(SasHbaRecord const& hba) {
    SasCondition const condition = hba.controllerCondition;
    // A degraded controller is raised to failed before the lookup and so gives OPSTATUS_ERROR.
    return statusOf(condition == SasCondition::Degraded ? SasCondition::Failed : condition);
}

operationalStatus statusOf(SasDriveStatus status) {
    // The range relies on the order of the enumerators: any value placed between these two counts
    // as an error.
    if (status >= SasDriveStatus::Offline && status <= SasDriveStatus::MissingWasFailed) {
        return OPSTATUS_ERROR;
    }
    // The template arguments are spelled out because they can't be deduced from a braced list.
    return lookUp<SasDriveStatus, operationalStatus>(
        {{SasDriveStatus::Ok, OPSTATUS_OK}, {SasDriveStatus::PredictiveFailure, OPSTATUS_PREDICTED_FAILURE}},
        status, OPSTATUS_UNKNOWN);
}

uint16_t placementOf(SasPlacement placement) {
    constexpr std::pair<SasPlacement, uint16_t> PLACEMENTS[] = {{SasPlacement::Internal, 1},
                                                                {SasPlacement::External, 2}};
    return lookUp(PLACEMENTS, placement, 0);
}

uint64_t bytesOf(uint32_t megabytes) {
    // Widening must come before the shift: 4096 megabytes are 4294967296 bytes, which no longer
    // fit in 32 bits.
    return uint64_t{megabytes} << 20;
}

PropertyWriter& showStatus(PropertyWriter& property, operationalStatus status) {
    return property.uint16s("OperationalStatus", {static_cast<uint16_t>(status)});
}

PropertyWriter& describeMake(PropertyWriter& property, std::string_view manufacturer,
                             std::string_view model) {
    return property.text("Manufacturer", manufacturer).text("Model", model).text("PartNumber", NOT_AVAILABLE);
}

PropertyWriter& describeFirmware(PropertyWriter& property, char const* name) {
    return property.text({"Name", "Caption", "Description"}, name)
        .texts("ClassificationDescriptions", {name})
        .uint16s("Classifications", {CLASSIFICATION_FIRMWARE});
}

PropertyWriter& identifyDeviceFirmware(PropertyWriter& property, std::string const& model) {
    // An empty model would leave a bare "QZT:" as the identity, so nothing is written.
    if (model.empty()) {
        return property;
    }
    // The two identity arrays go by position: each type describes the value at the same index.
    return property.text("ElementName", model)
        .texts("IdentityInfoValue", {"QZT:" + model, "Storage Device"})
        .texts("IdentityInfoType", {"CIM:SoftwareFamily", "QZT:SoftwareCategory"});
}

std::string SasElement::numberedId(std::initializer_list<uint32_t> numbers) const {
    // An empty list gives the class name alone.
    std::string id(className());
    for (uint32_t const number : numbers) {
        id += "-" + std::to_string(number);
    }
    return id;
}

// The value must be unique within one array system, as the system's class and name complete the
// key.
void SasHbaElement::scopedKeys(KeyWriter& key, char const* name, std::string_view value) const {
    key.creationClass()
        .text(name, value)
        .text("SystemCreationClassName", getSasSystemCreationClassName())
        .text("SystemName", getSasSystemName(_hba));
}

}  // namespace TRV
