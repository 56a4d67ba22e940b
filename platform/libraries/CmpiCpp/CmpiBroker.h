#pragma once

#include "Cmpi/cmpi.h"

namespace CmpiCpp {

/// The object manager's broker handle. The make functions take one, as the interface wants it; they work
/// without a running object manager, so the handle may be null.
class CmpiBroker {
  public:
    CmpiBroker(CMPIBroker const* broker) : _broker(broker) {}
    CMPIBroker* toCMPI() const { return const_cast<CMPIBroker*>(_broker); }

  private:
    CMPIBroker const* _broker;
};

/// The context of a request, which every call back into the object manager hands on.
class CmpiContext {
  public:
    explicit CmpiContext(CMPIContext const* context) : _context(context) {}
    CMPIContext* toCMPI() const { return const_cast<CMPIContext*>(_context); }

  private:
    CMPIContext const* _context;
};

}  // namespace CmpiCpp
