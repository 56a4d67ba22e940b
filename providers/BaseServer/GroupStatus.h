#pragma once

#include <pthread.h>

#include <cstdint>
#include <map>
#include <string>

#include "CmpiCpp/CmpiResult.h"
#include "Logger/Logger.h"

namespace TRV {

/// The last status that each class has reported of its instances; the server's health follows from them.
class GroupStatus {
  public:
    explicit GroupStatus(Logger const& logger) : _logger(logger) {}

    void post(std::string const& className, uint16_t status);
    /// Adds the health properties to an instance of the computer system.
    void addTo(CmpiCpp::CmpiInstance& computerSystem) const;

  private:
    Logger const _logger;
    mutable pthread_mutex_t _mutex = PTHREAD_MUTEX_INITIALIZER;
    std::map<std::string, uint16_t> _statuses;
};

/// Adds the health to the computer system on its way to the client.
class AddOpStatusInstanceResult : public CmpiCpp::CmpiInstanceResult {
  public:
    AddOpStatusInstanceResult(CmpiCpp::CmpiInstanceResult& inner, GroupStatus const& groupStatus)
        : _inner(inner), _groupStatus(groupStatus) {}
    void deliver(CmpiCpp::CmpiInstance const& instance) override;

  private:
    CmpiCpp::CmpiInstanceResult& _inner;
    GroupStatus const& _groupStatus;
};

}  // namespace TRV
