#pragma once

#include <cstdint>
#include <ctime>
#include <string>

#include "CmpiCpp/CmpiBroker.h"

namespace CmpiCpp {

/// A point in time or, as an interval, a length of time, in microseconds.
class CmpiDateTime {
  public:
    /// Seconds since the epoch, or of the interval.
    time_t getTimeT() const;
    uint64_t getMicroseconds() const { return _microseconds; }
    /// The 25 characters of CIM's own form.
    std::string str() const;

    friend bool operator==(CmpiDateTime const&, CmpiDateTime const&) = default;

  private:
    friend CmpiDateTime makeCmpiDateTime(CmpiBroker const&, time_t);
    friend CmpiDateTime makeCmpiDateTime(CmpiBroker const&, uint64_t, bool);
    friend CmpiDateTime makeCmpiDateTime(CmpiBroker const&, std::string const&);
    /// Holds what lies past the end of the text form at that end.
    CmpiDateTime(uint64_t microseconds, bool interval);
    uint64_t _microseconds;
    bool _interval;
};

/// The present time, to the second.
CmpiDateTime makeCurrentDateTime(CmpiBroker const& broker);
/// A point in time from seconds since the epoch.
CmpiDateTime makeCmpiDateTime(CmpiBroker const& broker, time_t seconds);
CmpiDateTime makeCmpiDateTime(CmpiBroker const& broker, uint64_t microseconds, bool interval);
/// From CIM's own form; malformed text throws 4.
CmpiDateTime makeCmpiDateTime(CmpiBroker const& broker, std::string const& text);

}  // namespace CmpiCpp
