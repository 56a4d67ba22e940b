#pragma once

#include <string>

#include "Cmpi/cmpi.h"

namespace CmpiCpp {

/// Every failure, thrown by value: a CMPI return code and an optional text.
class CmpiStatus {
  public:
    explicit CmpiStatus(int rc, std::string message = {}) : _rc(rc), _message(std::move(message)) {}

    int getRC() const { return _rc; }
    std::string const& getMsg() const { return _message; }
    std::string str() const;

  private:
    int _rc;
    std::string _message;
};

}  // namespace CmpiCpp
