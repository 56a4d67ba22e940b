#pragma once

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

    /// Called by any thread that logs, by several at once.
    class Sink {
      public:
        virtual ~Sink() = default;
        virtual void write(Level, std::string const& source, std::string const& text) = 0;
    };
    /// Where the lines of all loggers go; none means standard error again.
    static void setSink(std::shared_ptr<Sink>);

  private:
    std::shared_ptr<std::string const> _source;
};
