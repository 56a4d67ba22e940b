#include "elements/ControllerPorts.h"

#include "Naming.h"
#include "ProviderFramework/util/CimValues.h"

namespace TRV {

namespace {

constexpr uint16_t OTHER = 1;
constexpr uint16_t PORT_TYPE_EMBEDDED = 81;
constexpr uint16_t PORT_TYPE_IN_SLOT = 82;
constexpr uint16_t ROLE_TARGET = 3;
constexpr uint32_t MAX_VOLUMES = 32;

PropertyWriter& health(PropertyWriter& property, controllerOperationalStatusEnum status) {
    switch (status) {
        case controllerOperationalStatusEnum::OK:
            return property.healthState(HEALTH_OK, {OPSTATUS_OK}, {"Port controller is operating properly"});
        case controllerOperationalStatusEnum::Degraded:
            return property.healthState(HEALTH_DEGRADED, {OPSTATUS_DEGRADED}, {"Port controller Degraded"});
        case controllerOperationalStatusEnum::Error:
            return property.healthState(HEALTH_MAJOR_FAILURE, {OPSTATUS_ERROR}, {"Port controller Failed"});
        default:
            return property.healthState(HEALTH_UNKNOWN, {OPSTATUS_UNKNOWN}, {"Port controller Unknown"});
    }
}

PropertyWriter& health(PropertyWriter& property, controllerStatusEnum status) {
    switch (status) {
        case controllerStatusEnum::OK:
            return property.healthState(HEALTH_OK, {OPSTATUS_OK}, {"Array port is operating properly"});
        case controllerStatusEnum::Error:
            return property.healthState(HEALTH_MAJOR_FAILURE, {OPSTATUS_ERROR}, {"Array port Failed"});
        default:
            return property.healthState(HEALTH_UNKNOWN, {OPSTATUS_UNKNOWN}, {"Array port Unknown"});
    }
}

char const* busOf(controllerTypeEnum type) {
    switch (type) {
        case controllerTypeEnum::ParallelSCSI:
            return "SCSI";
        case controllerTypeEnum::SerialAttachedSCSI:
        case controllerTypeEnum::SerialATA:
            return "SAS/SATA";
        default:
            return "Unknown";
    }
}

uint16_t portTypeOf(int slot) {
    if (slot < 0) {
        return OTHER;
    }
    return slot == 0 ? PORT_TYPE_EMBEDDED : PORT_TYPE_IN_SLOT;
}

}  // namespace

void TRV_KQPortController::keys(KeyWriter& key) {
    deviceKeys(key, lastData()->getControllerSerialNumber());
}

void TRV_KQPortController::properties(PropertyWriter& property) {
    auto const data = lastData();
    property.keys({"CreationClassName", "SystemCreationClassName", "SystemName"})
        .text("ElementName", getPlainControllerCaption(*data))
        .keys({"DeviceID"});
    health(property, data->getControllerOperationalStatus())
        .enabledDefaultAndState()
        .uint16("ControllerType", OTHER)
        .text("OtherControllerType", busOf(data->getControllerType()));
}

void TRV_KQDAPort::keys(KeyWriter& key) {
    deviceKeys(key, lastData()->getControllerSerialNumber());
}

void TRV_KQDAPort::properties(PropertyWriter& property) {
    auto const data = lastData();
    property.keys()
        .text("ElementName", getControllerCaption(*data))
        .uint16("PortType", portTypeOf(data->getPCISlotNumber()));
    health(property, data->getControllerStatus())
        .enabledDefaultAndState()
        .uint16("UsageRestriction", USAGE_FRONT_END_ONLY);
}

void TRV_KQSCSIProtocolEndpoint::keys(KeyWriter& key) {
    endpointKeys(key, lastData()->getControllerSerialNumber());
}

void TRV_KQSCSIProtocolEndpoint::properties(PropertyWriter& property) {
    property.keys()
        .text("ElementName", getPlainControllerCaption(*lastData()))
        .uint16("ProtocolIFType", OTHER)
        .text("OtherTypeDescription", "SCSI")
        .uint16("ConnectionType", OTHER)
        .text("OtherConnectionType", "PCI")
        .uint16("Role", ROLE_TARGET)
        .healthState(HEALTH_OK, {OPSTATUS_OK}, {"Endpoint is operating properly"})
        .enabledDefaultAndState();
}

void TRV_KQSCSIProtocolController::keys(KeyWriter& key) {
    deviceKeys(key, lastData()->getControllerSerialNumber());
}

void TRV_KQSCSIProtocolController::properties(PropertyWriter& property) {
    property.keys()
        .text("ElementName", getControllerCaption(*lastData()))
        .uint32("MaxUnitsControlled", MAX_VOLUMES)
        .healthState(HEALTH_OK, {OPSTATUS_OK}, {"Array protocol controller is operating properly"})
        .enabledDefaultAndState();
}

}  // namespace TRV
