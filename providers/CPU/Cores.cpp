/*
 * Publishes cores and hardware threads, which differ only by the numbers in their ids and names.
 * The derived constructors pass the tail of that text, CountedPart puts the processor's number in
 * front, and keys and properties both use the result.
 */
#include "Cores.h"

#include "ProviderFramework/util/CimValues.h"

namespace TRV {

// number() may be called here because the ProcessorPart base is built before _numbers. For
// processor 1, " Core:2 Thread:1" becomes "1 Core:2 Thread:1", and the InstanceID ends in "Proc:1
// Core:2 Thread:1".
CountedPart::CountedPart(Logger const& logger, char const* className, ProcessorData const& data,
                         std::string const& numbers)
    : ProcessorPart(logger, className, data), _numbers(std::to_string(number()) + numbers) {}

void CountedPart::keys(KeyWriter& key) {
    key.text("InstanceID", "QZT:" + std::string(className()) + " Proc:" + _numbers);
}

void CountedPart::properties(PropertyWriter& property) {
    std::string const name = "Processor:" + _numbers;
    property.text({"Caption", "ElementName", "Name"}, name)
        .text("Description", description() + " (" + name + ")");
    writeStatus(property);
    property.enabledState(STATE_ENABLED).keys();
}

TRV_ProcessorCore::TRV_ProcessorCore(Logger const& logger, ProcessorData const& data, uint32_t core)
    : CountedPart(logger, "TRV_ProcessorCore", data, " Core:" + std::to_string(core)) {}

void TRV_ProcessorCore::properties(PropertyWriter& property) {
    // This override replaces the shared version, so without the call the name, status and keys
    // would not be written.
    CountedPart::properties(property);
    property.uint16("CoreEnabledState", STATE_ENABLED)
        .uint16s("Characteristics", characteristics())
        .boolean("Bootstrap", get(&CPUMRADataObject::getBootstrap));
}

TRV_HardwareThread::TRV_HardwareThread(Logger const& logger, ProcessorData const& data, uint32_t core,
                                       uint32_t thread)
    : CountedPart(logger, "TRV_HardwareThread", data,
                  " Core:" + std::to_string(core) + " Thread:" + std::to_string(thread)) {}

}  // namespace TRV
