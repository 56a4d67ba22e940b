#include "elements/Pools.h"

#include <algorithm>

#include "Naming.h"
#include "ProviderFramework/util/CimValues.h"

namespace TRV {

namespace {

uint64_t bytesOf(KavrelPhysicalDisks const& disks, uint64_t (KavrelPhysicalDisk::*blocks)() const) {
    uint64_t bytes = 0;
    for (KavrelPhysicalDisk const& disk : disks) {
        bytes += (disk.*blocks)() * disk.getBlockSize();
    }
    return bytes;
}

std::string slotText(int slot, int controllerNumber) {
    if (slot > 0) {
        return "in Slot " + std::to_string(slot);
    }
    return (slot == 0 ? "Embedded " : "External ") + std::to_string(controllerNumber);
}

}  // namespace

uint64_t totalSpace(KavrelPhysicalDisks const& disks) {
    return bytesOf(disks, &KavrelPhysicalDisk::getTotalBlocks);
}

uint64_t remainingSpace(KavrelPhysicalDisks const& disks) {
    return bytesOf(disks, &KavrelPhysicalDisk::getRemainingBlocks);
}

void PoolElement::keys(KeyWriter& key) {
    key.text("InstanceID",
             classId(std::to_string(getControllerNumber()) + (_arrayID.empty() ? "" : "-" + _arrayID)));
}

void PoolElement::space(PropertyWriter& property) const {
    // What is left doesn't wait for the provider's next pass.
    property.uint64("TotalManagedSpace", totalSpace(*getController()->lastSeen().physicalDisks))
        .uint64("RemainingManagedSpace", remainingSpace(*getController()->current().physicalDisks));
}

void TRV_KQPrimordialPool::properties(PropertyWriter& property) {
    auto const data = lastData();
    property.keys()
        .text("ElementName", getControllerCaption(*data) + ": Primordial Pool")
        .text("PoolID", data->getControllerSerialNumber());
    space(property);
}

void TRV_KQStoragePool::properties(PropertyWriter& property) {
    auto const data = lastData();
    property.keys()
        .text("ElementName", getControllerCaption(*data) + ": Array " + getArrayID())
        .text("PoolID", data->getControllerSerialNumber() + ":" + getArrayID());
    space(property);
}

void TRV_KQStorageCapabilities::properties(PropertyWriter& property) {
    KavrelRecords const records = getController()->lastSeen();
    auto const dataDisks = std::ranges::count(*records.physicalDisks, KavrelPhysicalDiskConfigEnum::Data,
                                              &KavrelPhysicalDisk::getConfiguration);
    // An even number of disks can be mirrored. Two or three can lose one, more can lose two.
    int const copies = dataDisks % 2 == 0 ? 2 : 1;
    auto const mayFail = std::min<std::ptrdiff_t>(dataDisks / 2, 2);
    property.keys()
        .text("ElementName", "Kavrel " + slotText(records.data->getPCISlotNumber(), getControllerNumber()) +
                                 (getArrayID().empty() ? "" : ": Array " + getArrayID()))
        .uint16("ElementType", ELEMENT_TYPE_STORAGE_POOL)
        .uint16("DeltaReservationDefault", 0)
        .uint16("DeltaReservationMax", 0)
        .uint16("DeltaReservationMin", 0)
        .uint16("DataRedundancyDefault", copies)
        .uint16("DataRedundancyMax", copies)
        .uint16("DataRedundancyMin", 1)
        .boolean("NoSinglePointOfFailure", mayFail > 0)
        .boolean("NoSinglePointOfFailureDefault", mayFail > 0)
        .uint16("PackageRedundancyDefault", mayFail)
        .uint16("PackageRedundancyMax", mayFail)
        .uint16("PackageRedundancyMin", 0);
}

}  // namespace TRV
