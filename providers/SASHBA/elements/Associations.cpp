/*
 * Writes the association properties whose values come from the instance at one end. If that end
 * can't be had, the properties are left out.
 */
#include "elements/Associations.h"

#include "ProviderFramework/util/CimValues.h"

namespace TRV {

void TRV_SASPrimordialPoolStoragePool::extras(PropertyWriter& property) {
    _logger.info("getInstance()");
    if (auto const pool = end<TRV_SASStoragePool>()) {
        property.uint64("SpaceConsumed", pool->getTotalManagedSpace());
    }
}

void TRV_SASSCSIProtocolControllerStorageVolume::extras(PropertyWriter& property) {
    if (auto const volume = end<TRV_SASStorageVolume>()) {
        // The volume's device number is its logical drive number, written as text: drive 3 gives
        // "3".
        property.text("DeviceNumber", std::to_string(volume->getLogicalDriveNumber()))
            .uint16("DeviceAccess", ACCESS_READ_WRITE);
    }
}

void TRV_SASStoragePoolStorageVolume::extras(PropertyWriter& property) {
    _logger.info("getInstance()");
    if (auto const volume = end<TRV_SASStorageVolume>()) {
        property.uint64("SpaceConsumed", volume->getSizeInBytes());
    }
}

}  // namespace TRV
