/*
 * Computes the properties that some associations have beyond their ends: space consumed, device
 * access and number, and the state of a path. The values come from the controller or disk record
 * that an end holds when the properties are written, so they follow the latest record. Where an
 * end that is needed cannot be had, the property is left out.
 */
#include "elements/Associations.h"

#include "ProviderFramework/util/CimValues.h"

namespace TRV {

namespace {

using PathState = KavrelPhysicalPathStatusEnum;

// The port's own entry in the disk's paths decides first, and the disk's status only when that
// entry says NotConfigured. A disk in PathInError with such an entry gives Error; one whose status
// is not listed below gives Active.
PathState stateOfPath(KavrelPhysicalDisk const& disk, std::string const& port) {
    int32_t const index = findPortInPathsList(port, disk.getPaths());
    if (index < 0) {
        // The objects of a path outlive it.
        return PathState::Unknown;
    }
    PathState const state = disk.getPaths()[index].getStatus();
    if (state != PathState::NotConfigured) {
        return state;
    }
    // Of a disk's only path the controller says nothing: it is as good as the disk.
    switch (disk.getStatus()) {
        case KavrelPhysicalDiskStatusEnum::Failed:
        case KavrelPhysicalDiskStatusEnum::FailedWithPaths:
        case KavrelPhysicalDiskStatusEnum::PathInError:
            return PathState::Error;
        default:
            return PathState::Active;
    }
}

}  // namespace

TRV_KQPortControllerPCIDevice::TRV_KQPortControllerPCIDevice(Logger const& logger,
                                                             End<PCIDeviceEnd> const& device,
                                                             End<TRV_KQPortController> const& portController)
    : Association(logger, device, portController) {
    _logger.info("creating association to PCI Device path %s", device.path().str().c_str());
}

void TRV_KQPrimordialPoolStoragePool::extras(PropertyWriter& property) {
    if (auto const pool = end<TRV_KQStoragePool>()) {
        // Kept in a local so that both sums are taken over the same list of disks.
        auto const disks = pool->getController()->lastSeen().physicalDisks;
        property.uint64("SpaceConsumed", totalSpace(*disks) - remainingSpace(*disks));
    }
}

// The volume at the other end plays no part: with volumes that take 100 and 50 bytes, each of the
// pool's associations shows 150. Without volumes it shows 0.
void TRV_KQStoragePoolStorageVolume::extras(PropertyWriter& property) {
    if (auto const pool = end<TRV_KQStoragePool>()) {
        auto const volumes = pool->getController()->lastSeen().logicalDisks;
        uint64_t bytes = 0;
        for (KavrelLogicalDisk const& volume : *volumes) {
            bytes += volume.getConsumedPhysicalBytes();
        }
        property.uint64("SpaceConsumed", bytes);
    }
}

void TRV_KQSCSIProtocolControllerStorageVolume::extras(PropertyWriter& property) {
    // The number is sent as decimal text, so 12 becomes "12".
    property.uint16("DeviceAccess", ACCESS_READ_WRITE).text("DeviceNumber", std::to_string(_deviceNumber));
}

TRV_KQSCSIInitiatorTargetLogicalUnitPath::TRV_KQSCSIInitiatorTargetLogicalUnitPath(
    Logger const& logger, End<TRV_KQISASSCSIProtocolEndpoint> const& initiator,
    End<TRV_KQTSASSCSIProtocolEndpoint> const& target, End<TRV_KQStorageExtent> const& logicalUnit)
    : ManagedMultiAssociation(logger, "TRV_KQSCSIInitiatorTargetLogicalUnitPath",
                              {{"Initiator", initiator}, {"Target", target}, {"LogicalUnit", logicalUnit}}) {}

void TRV_KQSCSIInitiatorTargetLogicalUnitPath::extras(PropertyWriter& property) {
    auto const target = end<TRV_KQTSASSCSIProtocolEndpoint>();
    auto const logicalUnit = end<TRV_KQStorageExtent>();
    // The initiator is not needed for the state; the target gives the port and the logical unit
    // gives the disk.
    if (target && logicalUnit) {
        property.uint32("State", stateOfPath(*logicalUnit->lastDisk(), target->getPort()));
    }
}

}  // namespace TRV
