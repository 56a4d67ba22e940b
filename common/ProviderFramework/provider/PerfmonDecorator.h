#pragma once

#include "ProviderFramework/provider/ForwardingProvider.h"

namespace TRV {

/// Logs how long each call takes, and the building and the end of the next link.
class PerfmonDecorator : public ForwardingProvider {
  public:
    PerfmonDecorator(CmpiCpp::CmpiBroker const& broker, Logger& logger, ProviderFactory factory);
    ~PerfmonDecorator() override;

    CMPIBroker* getBroker() override { return _broker.toCMPI(); }

  private:
    class Timing;

    CmpiCpp::CmpiProvider* next() override { return _provider.get(); }
    void around(Call& call, std::function<void()> const& forward) override;

    CmpiCpp::CmpiBroker _broker;
    Logger _logger;
    std::unique_ptr<CmpiCpp::CmpiProvider> _provider;
};

}  // namespace TRV
