#pragma once

#include <vector>

#include "CmpiCpp/CmpiArgs.h"
#include "CmpiCpp/CmpiBroker.h"
#include "CmpiCpp/CmpiInstance.h"
#include "Logger/Logger.h"

namespace CmpiCpp {

/// The answer of an enumeration, read once from front to back.
class CmpiEnumeration {
  public:
    explicit CmpiEnumeration(std::vector<CmpiInstance> instances) : _instances(std::move(instances)) {}
    bool hasNext() const { return _next < _instances.size(); }
    /// An instance value; throws 100 at the end.
    CmpiData getNext();

  private:
    std::vector<CmpiInstance> _instances;
    std::size_t _next = 0;
};

/// Calls back into the object manager. Each takes the context of the request that it serves and throws the
/// CmpiStatus of a failure.
class CmpiMBService {
  public:
    explicit CmpiMBService(CmpiBroker const& broker, Logger const& logger = Logger())
        : _broker(broker), _logger(logger) {}

    /// Instances of the path's class and of its subclasses.
    CmpiEnumeration enumInstances(CmpiContext const&, CmpiObjectPath const&,
                                  char const** properties = nullptr);
    CmpiInstance getInstance(CmpiContext const&, CmpiObjectPath const&, char const** properties = nullptr);
    /// The method's return value; output arguments go into `out`.
    CmpiData invokeMethod(CmpiContext const&, CmpiObjectPath const&, CmpiName const& method,
                          CmpiArgs const& in, CmpiArgs& out);
    CmpiObjectPath createInstance(CmpiContext const&, CmpiInstance const&);
    void deliverIndication(CmpiContext const&, CmpiName const& nameSpace, CmpiInstance const&);

  private:
    void check(char const* call, CMPIStatus const& status) const;
    CmpiBroker _broker;
    Logger _logger;
};

}  // namespace CmpiCpp
