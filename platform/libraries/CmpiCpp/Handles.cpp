#include "CmpiCpp/Handles.h"

#include <exception>

#include "CmpiCpp/CmpiArray.h"
#include "CmpiCpp/CmpiDateTime.h"
#include "CmpiCpp/CmpiInstance.h"
#include "CmpiCpp/CmpiObjectPath.h"

namespace CmpiCpp {

namespace {

/// Calls `action` with the handle in a value, unless it is null. False for a type that needs no handle.
template <typename Action>
bool withHandle(CMPIValue& value, CMPIType type, Action const& action) {
    auto const visit = [&](auto*& handle) {
        if (handle != nullptr)
            action(handle);
        return true;
    };
    if (type & CMPI_ARRAY)
        return visit(value.array);
    switch (type) {
        case CMPI_string:
            return visit(value.string);
        case CMPI_ref:
            return visit(value.ref);
        case CMPI_instance:
            return visit(value.inst);
        case CMPI_dateTime:
            return visit(value.dateTime);
        default:
            return false;
    }
}

CmpiData scalarOf(CMPIValue const& value, CMPIType type) {
    switch (type) {
        case CMPI_boolean:
            return value.boolean != 0;
        case CMPI_real32:
            return value.real32;
        case CMPI_real64:
            return value.real64;
        case CMPI_uint8:
            return value.uint8;
        case CMPI_uint16:
            return value.uint16;
        case CMPI_uint32:
            return value.uint32;
        case CMPI_uint64:
            return value.uint64;
        case CMPI_sint8:
            return value.sint8;
        case CMPI_sint16:
            return value.sint16;
        case CMPI_sint32:
            return value.sint32;
        case CMPI_sint64:
            return value.sint64;
        default:
            throw CmpiStatus(CMPI_RC_ERR_INVALID_DATA_TYPE, CmpiData::typeToString(type));
    }
}

CMPIStatus rawStatus(int rc, char const* message) noexcept {
    thread_local std::string text;
    try {
        text = message;
        return {static_cast<CMPIrc>(rc), text.c_str()};
    } catch (...) {  // no memory for the text
        return {static_cast<CMPIrc>(rc), nullptr};
    }
}

}  // namespace

CMPIType rawType(CmpiData const& data) {
    return data.getType() | (data.isArray() ? CMPI_ARRAY : 0);
}

CmpiData dataOf(CMPIValue const* value, CMPIType type) {
    auto data = CmpiData::null(type);
    if (value == nullptr)
        return data;
    CMPIValue raw = *value;
    bool const isHandle = withHandle(raw, type, [&](auto* handle) { data = objectOf(handle); });
    return isHandle ? data : scalarOf(raw, type);
}

CMPIData giveData(CmpiData const& data) {
    CMPIData raw = {rawType(data), data.isNull(), data.toCMPI()};
    if (!data.isNull())
        withHandle(raw.value, raw.type,
                   []<typename Handle>(Handle*& handle) { handle = give<Handle>(objectOf(handle)); });
    return raw;
}

CmpiData takeData(CMPIData const& data) {
    CMPIValue value = data.value;
    auto copy = dataOf(data.null ? nullptr : &value, data.type);
    if (!data.null)
        withHandle(value, data.type, [](auto* handle) { delete &objectOf(handle); });
    return copy;
}

CMPIBroker const* brokerOf(CmpiBroker const& broker) {
    if (broker.toCMPI() == nullptr)
        throw CmpiStatus(CMPI_RC_ERROR_SYSTEM, "no object manager");
    return broker.toCMPI();
}

CMPIStatus caughtStatus() noexcept {
    try {
        throw;
    } catch (CmpiStatus const& status) {
        return rawStatus(status.getRC(), status.getMsg().c_str());
    } catch (std::exception const& error) {
        return rawStatus(CMPI_RC_ERROR_SYSTEM, error.what());
    } catch (...) {
        return rawStatus(CMPI_RC_ERROR_SYSTEM, "unknown exception");
    }
}

void throwIfFailed(CMPIStatus const& status) {
    if (status.rc != CMPI_RC_OK)
        throw CmpiStatus(status.rc, status.msg != nullptr ? status.msg : "");
}

}  // namespace CmpiCpp
