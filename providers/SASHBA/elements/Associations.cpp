#include "elements/Associations.h"

namespace TRV {

void TRV_SASPrimordialPoolStoragePool::extras(PropertyWriter& property) {
    _logger.info("getInstance()");
    if (auto const pool = end<TRV_SASStoragePool>()) {
        property.uint64("SpaceConsumed", pool->getTotalManagedSpace());
    }
}

void TRV_SASSCSIProtocolControllerStorageVolume::extras(PropertyWriter& property) {
    constexpr uint16_t READ_WRITE = 2;
    if (auto const volume = end<TRV_SASStorageVolume>()) {
        property.text("DeviceNumber", std::to_string(volume->getLogicalDriveNumber()))
            .uint16("DeviceAccess", READ_WRITE);
    }
}

void TRV_SASStoragePoolStorageVolume::extras(PropertyWriter& property) {
    _logger.info("getInstance()");
    if (auto const volume = end<TRV_SASStorageVolume>()) {
        property.uint64("SpaceConsumed", volume->getSizeInBytes());
    }
}

}  // namespace TRV
