#include "Arguments.h"

namespace TRV {

using CmpiCpp::CmpiStatus;

void refuse(Logger const& logger, int status, std::string const& text) {
    logger.error("%s", text.c_str());
    throw CmpiStatus(status, text);
}

void requireArgumentCount(Logger const& logger, CmpiCpp::CmpiArgs const& in, uint32_t count,
                          char const* method) {
    if (in.getArgCount() != count) {
        logger.error("Incorrect number of arguments in %s()", method);
        throw CmpiStatus(CMPI_RC_ERR_INVALID_PARAMETER);
    }
}

void Arguments::refuseArgument(char const* name, CmpiStatus const& failure) const {
    std::string const parameter = std::string(name) + " parameter ";
    std::string const place = std::string("in ") + _method + "()";
    std::string text;
    switch (failure.getRC()) {
        case CMPI_RC_ERR_NOT_FOUND:
        case CMPI_RC_ERR_NO_SUCH_PROPERTY:
            text = parameter + "not found " + place;
            break;
        case CMPI_RC_ERR_TYPE_MISMATCH:
        case CMPI_RC_ERR_INVALID_DATA_TYPE:
            text = "Invalid type for " + parameter + place + _typeTextEnd;
            break;
        default:
            text = "Error getting " + parameter + place + ": " + failure.getMsg();
    }
    refuse(_logger, CMPI_RC_ERR_INVALID_PARAMETER, text);
}

}  // namespace TRV
