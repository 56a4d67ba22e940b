#pragma once

#include <mutex>
#include <vector>

#include "CmpiCpp/CmpiProvider.h"

namespace sim {

/// The provider of what the host serves itself.
///
/// The instances of a class come from the simulated machine's description, "/cim/CLASS": a list of objects,
/// each property one that is named as in the class. All of them are keys but date-times, which are written
/// {"datetime": "20150312063000.000000+000"}. A member "METHOD()" holds what a method returns. A number in
/// place of the list is the code with which all requests for the class fail.
///
/// Created instances (filters, handlers and subscriptions) are kept.
class HostProvider : public CmpiCpp::CmpiInstanceProvider, public CmpiCpp::CmpiMethodProvider {
  public:
    void enumInstanceNames(CmpiCpp::CmpiContext const&, CmpiCpp::CmpiObjectPath const&,
                           CmpiCpp::CmpiObjectPathResult&) override;
    void enumInstances(CmpiCpp::CmpiContext const&, CmpiCpp::CmpiObjectPath const&, char const** properties,
                       CmpiCpp::CmpiInstanceResult&) override;
    void getInstance(CmpiCpp::CmpiContext const&, CmpiCpp::CmpiObjectPath const&, char const** properties,
                     CmpiCpp::CmpiInstanceResult&) override;
    void createInstance(CmpiCpp::CmpiContext const&, CmpiCpp::CmpiObjectPath const&,
                        CmpiCpp::CmpiInstance const&, CmpiCpp::CmpiObjectPathResult&) override;
    void invokeMethod(CmpiCpp::CmpiContext const&, CmpiCpp::CmpiObjectPath const&,
                      CmpiCpp::CmpiName const& method, CmpiCpp::CmpiArgs const& in,
                      CmpiCpp::CmpiMethodResult&) override;

  private:
    std::vector<CmpiCpp::CmpiInstance> instances(CmpiCpp::CmpiObjectPath const& classPath) const;

    mutable std::mutex _mutex;
    std::vector<CmpiCpp::CmpiInstance> _created;
};

}  // namespace sim
