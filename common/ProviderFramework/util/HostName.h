#pragma once

#include <string>

#include "CmpiCpp/CmpiObjectPath.h"

namespace TRV {

/// The host name that paths are built with. While an object of this class lives, its thread asks the system
/// only once: a query builds hundreds of paths.
class HostName {
  public:
    HostName();
    ~HostName();
    HostName(HostName const&) = delete;
    HostName& operator=(HostName const&) = delete;

    static std::string get();

  private:
    std::string const _name;
    HostName const* const _outer;
};

/// The path of a request as the provider's instances have it: clients may call the host by another name.
CmpiCpp::CmpiObjectPath onThisHost(CmpiCpp::CmpiObjectPath path);

}  // namespace TRV
