#include "ManagedResourceAdapters/KavrelMRA/records/ClassLog.h"

#include <cstdarg>
#include <cstdio>

namespace kavrel {
namespace {

using Level = void (Logger::*)(char const*, ...) const;

void writeLine(Logger const& logger, Level level, char const* text) noexcept {
    try {
        (logger.*level)("%s", text);
    } catch (...) {  // there is nowhere left to report it
    }
}

void writeFormatted(Logger const& logger, Level level, char const* format, va_list arguments) noexcept {
    // Room for the longest device node and the words around it.
    char text[2048];
    std::vsnprintf(text, sizeof text, format, arguments);
    writeLine(logger, level, text);
}

}  // namespace

ClassLog::ClassLog(Logger const& logger, char const* className) : _logger(logger) {
    _logger.appendLogSource(std::string(":") + className);
    writeLine(_logger, &Logger::info, "cxtor()");
}

void ClassLog::info(char const* format, ...) const noexcept {
    va_list arguments;
    va_start(arguments, format);
    writeFormatted(_logger, &Logger::info, format, arguments);
    va_end(arguments);
}

void ClassLog::error(char const* format, ...) const noexcept {
    va_list arguments;
    va_start(arguments, format);
    writeFormatted(_logger, &Logger::error, format, arguments);
    va_end(arguments);
}

void ClassLog::destruction() const noexcept {
    writeLine(_logger, &Logger::info, "dxtor()");
}

}  // namespace kavrel
