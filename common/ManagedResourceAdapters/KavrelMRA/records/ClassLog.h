#pragma once

#include "Logger/Logger.h"

namespace kavrel {

/// The logger of one object. A line that can't be written is dropped: an exception would end the object
/// manager in a destructor or on a thread of ours, and would leave a refresh half done.
class ClassLog {
  public:
    ClassLog() = default;
    /// Appends the class name to the source and logs the construction.
    ClassLog(Logger const&, char const* className);

    void info(char const* format, ...) const noexcept __attribute__((format(printf, 2, 3)));
    void error(char const* format, ...) const noexcept __attribute__((format(printf, 2, 3)));
    void destruction() const noexcept;

    Logger const& logger() const { return _logger; }

  private:
    Logger _logger;
};

/// Logs the destruction too, so that a record needs no destructor and keeps its implicit copies and moves.
class RecordLog : public ClassLog {
  public:
    using ClassLog::ClassLog;
    RecordLog() = default;
    ~RecordLog() { destruction(); }
    RecordLog(RecordLog const&) = default;
    RecordLog(RecordLog&&) = default;
    RecordLog& operator=(RecordLog const&) = default;
    RecordLog& operator=(RecordLog&&) = default;
};

}  // namespace kavrel
