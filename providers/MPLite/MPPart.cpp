#include "MPPart.h"

namespace TRV {

namespace {

struct NicCondition {
    mpNICCondEnum condition;
    MPStatus status;
    operationalStatus nicStatus;
    char const* nicText;
};

constexpr NicCondition UNKNOWN_NIC = {MP_NIC_UNKNOWN, MP_STATUS_UNKNOWN, OPSTATUS_UNKNOWN, "Unknown"};
constexpr NicCondition NIC_CONDITIONS[] = {
    {MP_NIC_OK, MP_STATUS_OK, OPSTATUS_OK, "OK"},
    {MP_NIC_DISCONNECTED, MP_STATUS_DEGRADED, OPSTATUS_DEGRADED, "NIC disconnected"},
    {MP_NIC_FAILED, MP_STATUS_ERROR, OPSTATUS_ERROR, "NIC failed"},
    {MP_NIC_DISABLED, MP_STATUS_OK, OPSTATUS_STOPPED, "NIC is disabled"},
    {MP_NIC_NOT_IN_USE, MP_STATUS_OK, OPSTATUS_DORMANT, "Not in use, MP is utilizing host NIC"},
};

NicCondition const& lookUp(int condition) {
    for (NicCondition const& row : NIC_CONDITIONS) {
        if (row.condition == condition) {
            return row;
        }
    }
    return UNKNOWN_NIC;
}

}  // namespace

MPPart::MPPart(Logger const& logger, char const* className, int number, MPMRADataObject const& data,
               MPMRA& adapter)
    : ManagedInstance(logger, className, LogStyle::Calls), _number(number), _data(data), _adapter(adapter) {}

MPPart::Condition MPPart::readCondition() {
    mpEnabledEnum const enabled = ask(_data, &MPMRADataObject::getMPEnabled).value_or(MP_DISABLED);
    int const condition = _adapter.getUpdatedNicStatus(&_data);
    _logger.info("nicCond from mpMRA is %d", condition);
    NicCondition const& nic = lookUp(condition);
    // Nobody misses the network of a processor that is switched off.
    return {enabled, condition, enabled == MP_DISABLED ? MP_STATUS_OK : nic.status, nic.nicStatus,
            nic.nicText};
}

std::string MPPart::id() const {
    return "QZT:" + std::string(className()) + ":" + std::to_string(_number);
}

std::string MPPart::productName() const {
    // The getter has a text also for a type that it doesn't know.
    std::string name;
    _data.getMPProductName(name);
    return name;
}

std::string MPPart::caption(mpEnabledEnum enabled) const {
    return productName() + (enabled == MP_ENABLED ? " (Active)" : " (Inactive)");
}

}  // namespace TRV
