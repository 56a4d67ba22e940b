#pragma once

#include <map>
#include <mutex>
#include <string>

#include "CmpiCpp/CmpiData.h"

namespace sim {

/// The context of a request or of a thread that a provider started: named values that go along with every
/// call.
class Context {
  public:
    Context() = default;
    /// With the entries of another.
    explicit Context(CMPIContext const* origin);
    Context(Context const&) = delete;
    Context& operator=(Context const&) = delete;

    CMPIContext const* raw() const { return &_raw; }
    void add(std::string const& name, CmpiCpp::CmpiData const& value);

  private:
    static CMPIContextFT const functions;

    CMPIContext _raw{this, &functions};
    mutable std::mutex _mutex;
    std::map<std::string, CmpiCpp::CmpiData> _entries;
};

}  // namespace sim
