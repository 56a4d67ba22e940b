/*
 * Publishes a processor as a device, its capabilities and its caches, and queues an alert when the
 * processor is not well. The three classes read the same processor data, and a cache also holds a
 * CPUMRACacheObject that gives its size and organisation. The keys and properties methods describe
 * the instances, while checkStatus is called by the provider on each refresh.
 */
#include "Processors.h"

#include "CPUAlerts.h"
#include "ProviderFramework/util/CimValues.h"

namespace TRV {

using Data = CPUMRADataObject;

void TRV_Processor::checkStatus(AlertQueue const& alerts, Logger const& worker) {
    // Leaving before the flag is touched matters: a fault found while alerts are off can still be
    // told once they are enabled.
    if (!alerts.isEnabled()) {
        return;
    }
    // The flag is set with the first alert and not cleared again, so later refreshes do not repeat
    // it.
    if (auto const event = eventOf(status()); event && !_suppressAlert) {
        alerts.add(makeCPUAlert(*event, number(), getPath().str(), location()));
        _suppressAlert = true;
    }
    // Reached on each check with alerts enabled, whether or not one was queued.
    worker.info("checking CPU status id: %u status : %d", number(), status());
}

void TRV_Processor::keys(KeyWriter& key) {
    key.system().creationClass().text("DeviceID", deviceId());
}

void TRV_Processor::properties(PropertyWriter& property) {
    property.text({"Caption", "ElementName", "Name"}, title()).text("Description", description());
    writeStatus(property);
    // The family and the three clock values become 0 when the adapter has no answer. Values such
    // as CPUStatus or Role go to the writer as optionals that may be empty.
    property.enabledState(STATE_ENABLED)
        .keys()
        .uint16("CPUStatus", get(&Data::getCpuStatus))
        .uint16("Family", get(&Data::getFamily).value_or(0))
        .uint32("MaxClockSpeed", get(&Data::getMaxClockSpeed).value_or(0))
        .uint32("CurrentClockSpeed", get(&Data::getCurrentClockSpeed).value_or(0))
        .uint16("DataWidth", get(&Data::getDataWidth))
        .uint16("AddressWidth", get(&Data::getAddressWidth))
        .uint32("ExternalBusClockSpeed", get(&Data::getExternalClock).value_or(0))
        .uint16s("Characteristics", characteristics())
        .uint16("NumberOfEnabledCores", get(&Data::getCoreEnabled))
        .text("Role", get(&Data::getRole))
        .text("Stepping", get<std::string>(&Data::getStepping))
        .text("UniqueID", deviceId());
}

void TRV_ProcessorCapabilities::keys(KeyWriter& key) {
    key.text("InstanceID", "QZT:TRV_ProcessorCapabilities:" + std::to_string(number()));
}

void TRV_ProcessorCapabilities::properties(PropertyWriter& property) {
    property.text({"Caption", "Description", "ElementName"}, "Processor Capabilities")
        .keys()
        .uint16("NumberOfProcessorCores", get(&Data::getCoreCount))
        .uint16("NumberOfHardwareThreads", get(&Data::getThreadCount))
        .boolean("ElementNameEditSupported", false)
        .boolean("VirtualizationTechnologyStatus", get(&Data::getVTStatus));
}

std::string TRV_CacheMemory::cacheDescription() const {
    return ask(_cache, &CPUMRACacheObject::getCacheDescription).value_or("");
}

void TRV_CacheMemory::keys(KeyWriter& key) {
    // Caches of one processor share its device id, so the description must tell them apart: "L2"
    // on processor 1 gives "Proc 1 L2".
    key.system().creationClass().text("DeviceID", deviceId() + " " + cacheDescription());
}

void TRV_CacheMemory::properties(PropertyWriter& property) {
    property.text({"Caption", "Description", "ElementName"}, cacheDescription());
    writeStatus(property);
    property.enabledState()
        .keys()
        .uint64("BlockSize", ask(_cache, &CPUMRACacheObject::getBlockSize))
        .uint64("NumberOfBlocks", ask(_cache, &CPUMRACacheObject::getBlockNum))
        .boolean("Primordial", false);
}

void TRV_CacheMemory::writeOrganisation(PropertyWriter& property) const {
    using Cache = CPUMRACacheObject;
    // The parameter type picks the uint32_t form of each getter. All six values are read that way,
    // though only LineSize is written as uint32.
    auto const code = [&](int (Cache::*getter)(uint32_t&) const) { return ask(_cache, getter); };
    property.uint16("Level", code(&Cache::getCacheLevel))
        .uint16("WritePolicy", code(&Cache::getWritePolicy))
        .uint16("CacheType", code(&Cache::getCurrentCacheType))
        .uint32("LineSize", code(&Cache::getLineSize))
        .uint16("ReadPolicy", code(&Cache::getReadPolicy))
        .uint16("Associativity", code(&Cache::getAssociativity));
}

}  // namespace TRV
