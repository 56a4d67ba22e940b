#pragma once

#include <functional>
#include <memory>
#include <string>

/// Writes log lines under a source text. A copy shares nothing but the source it starts with, and costs one
/// reference count.
class Logger {
  public:
    enum class Level { Info, Warn, Error, None };

    Logger() = default;
    explicit Logger(std::string const& source);

    void appendLogSource(std::string const& text);

    void info(char const* format, ...) const __attribute__((format(printf, 2, 3)));
    void warn(char const* format, ...) const __attribute__((format(printf, 2, 3)));
    void error(char const* format, ...) const __attribute__((format(printf, 2, 3)));

    /// Lines below this level cost one comparison. Starts at Warn.
    static void setLevel(Level);
    static Level level();

    using Sink = std::function<void(Level, std::string const& source, std::string const& text)>;
    /// Where the lines of all loggers go; an empty sink means standard error again.
    static void setSink(Sink);

  private:
    std::shared_ptr<std::string const> _source;
};
