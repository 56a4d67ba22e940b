/*
 * Reads one processor's data object for the classes that describe it, so that they agree on its
 * number, location, title and status. A missing answer becomes a fixed default, which lets keys
 * and texts be built from whatever the adapter gave. The reads go through get, which dereferences
 * the shared data pointer, so that pointer must not be null.
 */
#include "ProcessorPart.h"

#include "LookUp.h"
#include "Physloc/TRVPhysloc.h"
#include "ProviderFramework/util/CimValues.h"

namespace TRV {

ProcessorPart::ProcessorPart(Logger const& logger, char const* className, ProcessorData data)
    : ManagedInstance(logger, className), _data(std::move(data)) {}

// Zero stands in for a missing number, and deviceId then gives "Proc 0".
uint32_t ProcessorPart::number() const {
    return get(&CPUMRADataObject::getProcNumber).value_or(0);
}

std::string ProcessorPart::deviceId() const {
    return "Proc " + std::to_string(number());
}

operationalStatus ProcessorPart::status() const {
    return get(&CPUMRADataObject::getOperationalStatus).value_or(OPSTATUS_UNKNOWN);
}

physloc_t ProcessorPart::location() const {
    return get<physloc_t>(&CPUMRADataObject::getPhysLoc).value_or(BMC_physloc_NULL);
}

std::string ProcessorPart::locationText() const {
    return TRVPhysloc::physlocToHWLocation(location());
}

std::string ProcessorPart::title() const {
    return "Processor in " + locationText();
}

std::string ProcessorPart::description() const {
    return get(&CPUMRADataObject::getCpuDescription).value_or("");
}

std::vector<uint16_t> ProcessorPart::characteristics() const {
    constexpr uint16_t CAPABLE_OF_64_BITS = 2;
    constexpr uint16_t CAPABLE_OF_32_BITS = 3;
    // A missing answer counts as not capable, which leaves the 32-bit code alone in the list.
    if (get(&CPUMRADataObject::get64BitCapable).value_or(false)) {
        return {CAPABLE_OF_32_BITS, CAPABLE_OF_64_BITS};
    }
    return {CAPABLE_OF_32_BITS};
}

void ProcessorPart::writeStatus(PropertyWriter& property) const {
    // A processor that is stopped or in error counts for more than other parts do.
    static constexpr std::pair<operationalStatus, uint16_t> HEALTH_STATES[] = {
        {OPSTATUS_OK, HEALTH_OK},
        {OPSTATUS_STOPPED, HEALTH_MINOR_FAILURE},
        {OPSTATUS_PREDICTED_FAILURE, HEALTH_MAJOR_FAILURE},
        {OPSTATUS_ERROR, HEALTH_CRITICAL_FAILURE},
    };
    // OPSTATUS_DEGRADED and OPSTATUS_UNKNOWN have no row in the table, so their HealthState falls
    // back to HEALTH_UNKNOWN, while OperationalStatus still carries the status itself.
    property.uint16s("OperationalStatus", {static_cast<uint16_t>(status())})
        .uint16("HealthState", lookUp(HEALTH_STATES, status(), HEALTH_UNKNOWN))
        .texts("StatusDescriptions", {opstatusToString(status())});
}

}  // namespace TRV
