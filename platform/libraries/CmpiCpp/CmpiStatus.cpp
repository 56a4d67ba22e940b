#include "CmpiCpp/CmpiStatus.h"

namespace CmpiCpp {

namespace {

char const* meaning(int rc) {
    switch (rc) {
        case CMPI_RC_OK:
            return "ok";
        case CMPI_RC_ERR_FAILED:
            return "failed";
        case CMPI_RC_ERR_ACCESS_DENIED:
            return "access denied";
        case CMPI_RC_ERR_INVALID_PARAMETER:
            return "invalid parameter";
        case CMPI_RC_ERR_NOT_FOUND:
            return "not found";
        case CMPI_RC_ERR_NOT_SUPPORTED:
            return "not supported";
        case CMPI_RC_ERR_ALREADY_EXISTS:
            return "already exists";
        case CMPI_RC_ERR_NO_SUCH_PROPERTY:
            return "no such property";
        case CMPI_RC_ERR_TYPE_MISMATCH:
            return "type mismatch";
        case CMPI_RC_ERR_METHOD_NOT_FOUND:
            return "method not found";
        case CMPI_RC_ERR_INVALID_DATA_TYPE:
            return "invalid data type";
        case CMPI_RC_ERROR_SYSTEM:
            return "system error";
        default:
            return "status";
    }
}

}  // namespace

std::string CmpiStatus::str() const {
    std::string const text = std::to_string(_rc) + " (" + meaning(_rc) + ")";
    return _message.empty() ? text : text + ": " + _message;
}

}  // namespace CmpiCpp
