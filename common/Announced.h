#pragma once

#include <string>

#include "Logger/Logger.h"

/// The logger of a new object: the caller's under the name of the object's class. Logs the construction.
inline Logger announced(Logger logger, char const* className) {
    logger.appendLogSource(std::string(":") + className);
    logger.info("cxtor()");
    return logger;
}
