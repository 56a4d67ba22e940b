#pragma once

#include <cstdint>
#include <string>
#include <type_traits>

#include "CmpiCpp/CmpiArgs.h"
#include "CmpiCpp/CmpiStatus.h"
#include "Logger/Logger.h"

namespace TRV {

/// Logs the text as an error and throws it with the status.
[[noreturn]] void refuse(Logger const& logger, int status, std::string const& text);

/// Any other number is logged and thrown as status 4, without a text.
void requireArgumentCount(Logger const& logger, CmpiCpp::CmpiArgs const& in, uint32_t count,
                          char const* method);

/// The arguments of one of the installer's methods. One that can't be read is refused with status 4.
class Arguments {
  public:
    /// `typeTextEnd` closes the text about an invalid type.
    Arguments(Logger const& logger, CmpiCpp::CmpiArgs const& in, char const* method,
              char const* typeTextEnd = "")
        : _logger(logger), _in(in), _method(method), _typeTextEnd(typeTextEnd) {}

    template <typename Value = CmpiCpp::CmpiData>
    Value get(char const* name) const {
        try {
            if constexpr (std::is_same_v<Value, CmpiCpp::CmpiData>) {
                return _in.getArg(name);
            } else {
                return _in.getArg(name).as<Value>();
            }
        } catch (CmpiCpp::CmpiStatus const& failure) {
            refuseArgument(name, failure);
        }
    }

  private:
    [[noreturn]] void refuseArgument(char const* name, CmpiCpp::CmpiStatus const& failure) const;

    Logger const& _logger;
    CmpiCpp::CmpiArgs const& _in;
    char const* const _method;
    char const* const _typeTextEnd;
};

}  // namespace TRV
