#pragma once

#include "ProviderFramework/provider/ForwardingProvider.h"

namespace TRV {

/// The outermost link of every provider chain: logs each call, what it delivers and how it ends.
class LoggedProvider : public ForwardingProvider {
  public:
    LoggedProvider(CmpiCpp::CmpiBroker const& broker, Logger& logger, ProviderFactory factory);
    ~LoggedProvider() override;

    CMPIBroker* getBroker() override;

  private:
    CmpiCpp::CmpiProvider* next() override { return _provider.get(); }
    void around(Call& call, std::function<void()> const& forward) override;

    Logger _logger;
    std::unique_ptr<CmpiCpp::CmpiProvider> _provider;
};

}  // namespace TRV
