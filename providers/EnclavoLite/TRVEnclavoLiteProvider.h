#pragma once

#include "BladeMRA/BladeMRA.h"
#include "ProviderFramework/provider/ManagedProvider.h"

namespace TRV {

/// Publishes the enclosure that holds a blade server, and nothing on any other server.
class TRVEnclavoLiteProvider : public PolledProvider {
  public:
    TRVEnclavoLiteProvider(CmpiCpp::CmpiBroker const& broker, Logger const& logger);
    ~TRVEnclavoLiteProvider() override;

  private:
    void _cmpiManagedInstanceFactory();
    void addEnclosure(BladeMRADataObject const& data);
    uint32_t refresh(CmpiCpp::CmpiContext const& context, Outbox& outbox) override;
};

}  // namespace TRV
