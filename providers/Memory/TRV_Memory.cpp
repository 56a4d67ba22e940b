/*
 * Writes the keys and properties of the server's memory as a whole. The names are fixed texts,
 * while sizes, addresses and health are read from the data object each time the properties are
 * written.
 */
#include "TRV_Memory.h"

#include "MemoryPart.h"

namespace TRV {

// The DeviceID is a constant, which is enough because the provider accepts no more than one such
// memory.
void TRV_Memory::keys(KeyWriter& key) {
    key.creationClass().system().text("DeviceID", "QZT:TRV_Memory:000");
}

void TRV_Memory::properties(PropertyWriter& property) {
    using Data = MemoryMRAOsMemoryObject;
    // Values that are asked for go to the writer without a default.
    property.keys({"CreationClassName", "SystemName", "SystemCreationClassName"})
        .text({"ElementName", "Name", "Caption", "Purpose"}, "System Memory")
        .keys({"DeviceID"})
        .text("Description", "Logical system memory")
        .enabledDefaultAndState()
        .uint16("Access", ask(_memoryData, &Data::getAccess))
        .uint64("BlockSize", ask(_memoryData, &Data::getBlockSize))
        .uint64("ConsumableBlocks", ask(_memoryData, &Data::getConsumableBlocks))
        .uint64("NumberOfBlocks", ask(_memoryData, &Data::getNumberOfBlocks))
        .uint64("StartingAddress", ask(_memoryData, &Data::getStartingAddress))
        .uint64("EndingAddress", ask(_memoryData, &Data::getEndingAddress))
        .boolean("Primordial", ask(_memoryData, &Data::getPrimordial))
        .boolean("SequentialAccess", ask(_memoryData, &Data::getSequentialAccess))
        .boolean("Volatile", ask(_memoryData, &Data::getVolatile));
    Condition::of(_memoryData).write(property, _logger);
}

}  // namespace TRV
