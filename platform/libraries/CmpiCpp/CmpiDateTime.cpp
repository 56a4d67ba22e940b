#include "CmpiCpp/CmpiDateTime.h"

#include <algorithm>
#include <charconv>
#include <chrono>
#include <cstdio>
#include <string_view>

#include "CmpiCpp/CmpiStatus.h"

namespace CmpiCpp {

namespace {

using std::chrono::days;
using std::chrono::sys_days;

constexpr uint64_t second = 1'000'000;
constexpr uint64_t day = 86'400 * second;
constexpr uint64_t lastInterval = 100'000'000 * day - 1;
constexpr uint64_t lastPoint =
    sys_days(std::chrono::year(10'000) / 1 / 1).time_since_epoch().count() * day - 1;

[[noreturn]] void malformed(std::string const& text) {
    throw CmpiStatus(CMPI_RC_ERR_INVALID_PARAMETER, "not a date-time: \"" + text + "\"");
}

/// Reads the fixed fields of a date-time text one after another.
class Fields {
  public:
    explicit Fields(std::string const& text) : _text(text) {
        if (text.size() != 25)
            malformed(text);
    }

    uint32_t number(std::size_t digits, uint32_t first, uint32_t last) {
        uint32_t value = 0;
        auto const* const begin = _text.data() + _at;
        if (std::any_of(begin, begin + digits, [](char c) { return c < '0' || c > '9'; }))
            malformed(_text);
        std::from_chars(begin, begin + digits, value);
        if (value < first || value > last)
            malformed(_text);
        _at += digits;
        return value;
    }

    bool accept(std::string_view expected) {
        bool const found = _text.compare(_at, expected.size(), expected) == 0;
        _at += found ? expected.size() : 0;
        return found;
    }

    void expect(std::string_view expected) {
        if (!accept(expected))
            malformed(_text);
    }

  private:
    std::string const& _text;
    std::size_t _at = 0;
};

}  // namespace

CmpiDateTime::CmpiDateTime(uint64_t microseconds, bool interval)
    : _microseconds(std::min(microseconds, interval ? lastInterval : lastPoint)), _interval(interval) {}

time_t CmpiDateTime::getTimeT() const {
    return static_cast<time_t>(_microseconds / second);
}

std::string CmpiDateTime::str() const {
    auto const inDay = _microseconds % day;
    auto const part = [&](uint64_t unit, unsigned size) {
        return static_cast<unsigned>(inDay / unit % size);
    };
    char time[16];
    std::snprintf(time, sizeof time, "%02u%02u%02u.%06u", part(3600 * second, 24), part(60 * second, 60),
                  part(second, 60), part(1, second));
    char date[16];
    auto const dayCount = static_cast<unsigned>(_microseconds / day);
    if (_interval) {
        std::snprintf(date, sizeof date, "%08u", dayCount);
    } else {
        std::chrono::year_month_day const d{sys_days(days(dayCount))};
        std::snprintf(date, sizeof date, "%04d%02u%02u", int{d.year()}, unsigned{d.month()},
                      unsigned{d.day()});
    }
    return std::string(date) + time + (_interval ? ":000" : "+000");
}

CmpiDateTime makeCurrentDateTime(CmpiBroker const& broker) {
    return makeCmpiDateTime(broker, time(nullptr));
}

CmpiDateTime makeCmpiDateTime(CmpiBroker const&, time_t seconds) {
    auto const last = static_cast<int64_t>(lastPoint / second);
    return {static_cast<uint64_t>(std::clamp<int64_t>(seconds, 0, last)) * second, false};
}

CmpiDateTime makeCmpiDateTime(CmpiBroker const&, uint64_t microseconds, bool interval) {
    return {microseconds, interval};
}

CmpiDateTime makeCmpiDateTime(CmpiBroker const&, std::string const& text) {
    Fields fields(text);
    bool const interval = text[21] == ':';
    uint64_t dayCount = 0;
    if (interval) {
        dayCount = fields.number(8, 0, 99'999'999);
    } else {
        auto const year = std::chrono::year(static_cast<int>(fields.number(4, 1970, 9999)));
        auto const month = std::chrono::month(fields.number(2, 1, 12));
        auto const date = year / month / std::chrono::day(fields.number(2, 1, 31));
        if (!date.ok())
            malformed(text);
        dayCount = static_cast<uint64_t>(sys_days(date).time_since_epoch().count());
    }
    uint64_t time = fields.number(2, 0, 23) * uint64_t{3600};
    time += fields.number(2, 0, 59) * uint64_t{60};
    time += fields.number(2, 0, 59);
    fields.expect(".");
    // Asterisks stand for digits that the sender doesn't know.
    uint64_t const fraction = fields.accept("******") ? 0 : fields.number(6, 0, 999'999);
    uint64_t const value = dayCount * day + time * second + fraction;
    if (interval) {
        fields.expect(":000");
        return {value, true};
    }
    bool const east = fields.accept("+");
    if (!east)
        fields.expect("-");
    uint64_t const offset = fields.number(3, 0, 999) * (60 * second);
    if (east && offset > value)
        malformed(text);
    return {east ? value - offset : value + offset, false};
}

}  // namespace CmpiCpp
