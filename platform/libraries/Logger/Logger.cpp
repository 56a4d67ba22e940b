#include "Logger/Logger.h"

#include <atomic>
#include <cerrno>
#include <cstdarg>
#include <cstdio>
#include <mutex>

namespace {

using Level = Logger::Level;

// All of this is there before a component's first constructor runs and after its last destructor: loggers
// write outside main too.
constinit std::atomic<Level> lowest{Level::Warn};
constinit std::mutex sinkMutex;

/// Never destroyed: threads that outlive main go on logging.
std::shared_ptr<Logger::Sink>& sink() {
    static auto& kept = *new std::shared_ptr<Logger::Sink>;
    return kept;
}

void appendEscaped(std::string& line, unsigned char c) {
    static constexpr char hex[] = "0123456789abcdef";
    if (c == '\n') {
        line += "\\n";
    } else if (c == '\r') {
        line += "\\r";
    } else if (c == '\t') {
        line += "\\t";
    } else {
        line += "\\x";
        line += hex[c >> 4];
        line += hex[c & 15];
    }
}

/// One line whatever the text holds: texts from devices and requests must not forge lines or drive terminals.
std::string oneLine(std::string_view text) {
    if (text.ends_with('\n')) {
        text.remove_suffix(1);
    }
    std::string line;
    line.reserve(text.size());
    for (unsigned char const c : text) {
        if (c < 0x20 || c == 0x7F) {
            appendEscaped(line, c);
        } else {
            line += static_cast<char>(c);
        }
    }
    return line;
}

std::string format(char const* format, va_list arguments) {
    char buffer[512];
    va_list again;
    va_copy(again, arguments);
    int const size = vsnprintf(buffer, sizeof buffer, format, arguments);
    std::string text;
    if (size < 0) {
        text = format;
    } else if (static_cast<size_t>(size) < sizeof buffer) {
        text.assign(buffer, size);
    } else {
        text.resize(size);
        vsnprintf(text.data(), text.size() + 1, format, again);
    }
    va_end(again);
    return text;
}

void writeToStandardError(Level level, std::string const& source, std::string const& text) {
    static constexpr char const* names[] = {"info", "warning", "error"};
    fprintf(stderr, "%s: %s%s%s\n", names[static_cast<int>(level)], source.c_str(),
            source.empty() ? "" : ": ", text.c_str());
}

void write(Level level, std::string const* sourceText, char const* pattern, va_list arguments) {
    // Callers log a failure first and read errno afterwards.
    int const error = errno;
    std::string const source = sourceText ? *sourceText : "";
    std::string const text = oneLine(format(pattern, arguments));
    std::shared_ptr<Logger::Sink> target;
    {
        std::lock_guard const lock(sinkMutex);
        target = sink();
    }
    if (target) {
        target->write(level, source, text);
    } else {
        writeToStandardError(level, source, text);
    }
    errno = error;
}

}  // namespace

Logger::Logger(std::string const& source) : _source(std::make_shared<std::string const>(source)) {}

void Logger::appendLogSource(std::string const& text) {
    _source = std::make_shared<std::string const>(_source ? *_source + text : text);
}

void Logger::setLevel(Level level) {
    lowest.store(level, std::memory_order_relaxed);
}

Logger::Level Logger::level() {
    return lowest.load(std::memory_order_relaxed);
}

void Logger::setSink(std::shared_ptr<Sink> next) {
    std::lock_guard const lock(sinkMutex);
    sink().swap(next);
}

void Logger::info(char const* format, ...) const {
    if (level() > Level::Info) {
        return;
    }
    va_list arguments;
    va_start(arguments, format);
    write(Level::Info, _source.get(), format, arguments);
    va_end(arguments);
}

void Logger::warn(char const* format, ...) const {
    if (level() > Level::Warn) {
        return;
    }
    va_list arguments;
    va_start(arguments, format);
    write(Level::Warn, _source.get(), format, arguments);
    va_end(arguments);
}

void Logger::error(char const* format, ...) const {
    if (level() > Level::Error) {
        return;
    }
    va_list arguments;
    va_start(arguments, format);
    write(Level::Error, _source.get(), format, arguments);
    va_end(arguments);
}
