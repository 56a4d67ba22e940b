/*
 * Fills in the two systems that stand for an adapter, one with its storage and one alone. Both
 * have the same Name key and the same layout, and differ in their status, their dedication and in
 * where the name and serial number come from.
 */
#include "elements/Systems.h"

#include "ProviderFramework/util/CimValues.h"

namespace TRV {

void SasSystem::keys(KeyWriter& key) {
    key.creationClass().text("Name", getSasSystemName(_hba));
}

void SasSystem::describe(PropertyWriter& property, std::string const& name, operationalStatus status,
                         std::vector<uint16_t> const& dedicated, std::string const& serialNumber) const {
    showStatus(property.text("ElementName", name), status)
        .enabledDefaultAndState()
        .keys()
        .text("NameFormat", "Other")
        .uint16s("Dedicated", dedicated)
        .texts("IdentifyingDescriptions", {VENDOR_SPECIFIC_NAME})
        .texts("OtherIdentifyingInfo", {serialNumber});
}

// Name and serial number are the copies made at construction, so a later change to the record does
// not show here.
void TRV_SASArraySystem::properties(PropertyWriter& property) {
    describe(property, _name, statusOf(_hba.overallCondition), {DEDICATED_STORAGE, DEDICATED_BLOCK_SERVER},
             _serialNumber);
}

// Reads the record anew at each call. With the sample's adapter status set to 2, the tests expect
// 6 here and 3 for the array system, which goes by the overall condition.
void TRV_SASArrayController::properties(PropertyWriter& property) {
    describe(property, makeSasHbaName(_hba), controllerStatusOf(_hba), {NOT_DEDICATED}, _hba.serialNumber);
}

}  // namespace TRV
