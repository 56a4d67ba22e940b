#pragma once

#include <memory>

#include "MPPart.h"
#include "ManagedResourceInterfaces/EVFilters/TRVEVFilters.h"
#include "ProviderFramework/provider/AlertQueue.h"
#include "ProviderFramework/provider/IncludeFlags.h"
#include "ProviderFramework/provider/IndicationSwitch.h"
#include "ProviderFramework/provider/ManagedProvider.h"

namespace TRV {

class TRV_MPCollection;

/// Publishes the management processors, and tells of their alarms and their health.
class TRVMPLiteProvider : public PolledProvider, public IndicationSwitch {
  public:
    TRVMPLiteProvider(CmpiCpp::CmpiBroker const& broker, Logger const& logger);
    ~TRVMPLiteProvider() override;

  private:
    void _cmpiManagedInstanceFactory();
    /// Returns the processor's status.
    MPStatus addProcessor(int number, MPMRADataObject const& data);
    void addCollection(MPStatus const& status);

    void prepareGet(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path) override;
    void modify(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                CmpiCpp::CmpiInstance const& instance, char const** properties) override;
    uint32_t refresh(CmpiCpp::CmpiContext const& context, Outbox& outbox) override;
    /// Replaces the empty record of a processor that didn't answer at the start, as during its reset.
    void catchUp();
    void rollUp(bool policyChanged = false);
    void reportPolicyChange(AlertQueue const& alerts);

    AlertSender const _sender;
    TRVEVFilters::Reference const _evFilters;
    IncludeFlags _includeFlags;
    std::unique_ptr<MPMRA> _mpMRA;
    /// Null without an adapter.
    std::shared_ptr<TRV_MPCollection> _collection;
};

}  // namespace TRV
