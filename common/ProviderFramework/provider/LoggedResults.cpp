#include "ProviderFramework/provider/LoggedResults.h"

using CmpiCpp::CmpiData;
using CmpiCpp::CmpiName;
using CmpiCpp::CmpiObjectPath;

void LoggedInstanceResult::deliver(CmpiCpp::CmpiInstance const& instance) {
    _logger.info("deliver(%s)", instance.getPath().str().c_str());
    _result.deliver(instance);
    ++_size;
}

void LoggedObjectPathResult::deliver(CmpiObjectPath const& path) {
    _logger.info("deliver(%s)", path.str().c_str());
    _result.deliver(path);
    ++_size;
}

// The two deliveries of one type: as the return value and under a name. What stands behind the formats are
// their arguments, made from `value`.
#define DELIVER(TYPE, RETURN_FORMAT, NAMED_FORMAT, ...)                  \
    void LoggedMethodResult::deliver(TYPE value) {                       \
        _logger.info(RETURN_FORMAT, __VA_ARGS__);                        \
        _result.deliver(value);                                          \
        ++_size;                                                         \
    }                                                                    \
    void LoggedMethodResult::deliver(CmpiName const& name, TYPE value) { \
        _logger.info(NAMED_FORMAT, name.c_str(), __VA_ARGS__);           \
        _result.deliver(name, value);                                    \
        ++_size;                                                         \
    }

// Two lines have never had their closing parenthesis.
DELIVER(CmpiData const&, "deliver([%s%s]%s)", "deliver(%s=[%s%s]%s)",
        CmpiData::typeToString(value.getType()).c_str(), value.isArray() ? " array" : "", value.str().c_str())
DELIVER(unsigned char, "deliver([uint8]%u)", "deliver(%s=[uint8]%u)", value)
DELIVER(signed char, "deliver([sint8]%i)", "deliver(%s=[sint8]%i)", value)
DELIVER(unsigned short, "deliver([uint16]%u)", "deliver(%s=[uint16]%u)", value)
DELIVER(short, "deliver([sint16]%i)", "deliver(%s=[sint16]%i)", value)
DELIVER(unsigned int, "deliver([uint32]%u)", "deliver(%s=[uint32]%u)", value)
DELIVER(int, "deliver([sint32]%i)", "deliver(%s=[sint32]%i)", value)
DELIVER(unsigned long long, "deliver([uint64]%llu)", "deliver(%s=[uint64]%llu)", value)
DELIVER(long long, "deliver([sint64]%lli)", "deliver(%s=[sint64]%lli)", value)
DELIVER(float, "deliver([real32]%f)", "deliver(%s=[real32]%f)", static_cast<double>(value))
DELIVER(double, "deliver([real64]%f)", "deliver(%s=[real64]%f", value)
DELIVER(bool, "deliver([bool]%d)", "deliver(%s=[bool]%d", value)
DELIVER(char const*, "deliver([char*]%s)", "deliver(%s=[char*]%s)", value != nullptr ? value : "(null)")
DELIVER(std::string const&, "deliver([string]%s)", "deliver(%s=[string]%s)", value.c_str())
DELIVER(CmpiObjectPath const&, "deliver([obj]%s)", "deliver(%s=[obj]%s)", value.str().c_str())
