/*
 * Declares the provider, which adds its instances while it is built and is then polled through
 * refresh.
 */
#pragma once

#include <memory>

#include "ProcessorPart.h"
#include "ProviderFramework/alerts/AlertSender.h"
#include "ProviderFramework/provider/IndicationSwitch.h"
#include "ProviderFramework/provider/ManagedProvider.h"
#include "ProviderFramework/util/LocationService.h"

namespace TRV {

// Declarations are enough, since this header uses the two types only through shared pointers.
class TRV_Processor;
class TRV_ProcessorCollection;

/// Publishes the processors as they are at its start, and tells of those that are not well.
class TRVCPUProvider : public PolledProvider, public IndicationSwitch {
  public:
    TRVCPUProvider(CmpiCpp::CmpiBroker const& broker, Logger const& logger);
    ~TRVCPUProvider() override;

  private:
    void addProcessor(ProcessorData const& data);
    void addCores(ProcessorData const& data, std::shared_ptr<TRV_Processor> const& processor);
    // `cores` must not be 0, as the thread count is divided by it.
    uint32_t threadsPerCore(CPUMRADataObject const& data, uint32_t cores) const;
    uint32_t refresh(CmpiCpp::CmpiContext const& context, Outbox& outbox) override;

    LocationService const _locations{LocationService::PROCESSORS_AND_MEMORY};
    AlertSender const _sender;
    // Kept at hand because addProcessor links to it and refresh posts its status.
    std::shared_ptr<TRV_ProcessorCollection> _collection;
};

}  // namespace TRV
