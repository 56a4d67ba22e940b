#pragma once

#include <memory>

#include "ManagedResourceAdapters/PowerSupplyMRA/PowerSupplyMRA.h"
#include "ManagedResourceInterfaces/EVFilters/TRVEVFilters.h"
#include "ProviderFramework/alerts/AlertSender.h"
#include "ProviderFramework/provider/IncludeFlags.h"
#include "ProviderFramework/provider/IndicationSwitch.h"
#include "ProviderFramework/provider/ManagedProvider.h"

namespace TRV {

class TRV_PowerCollection;

/// Publishes the power supplies and their redundancy groups, and tells of what happens to them.
class TRVPowerSupplyProvider : public PolledProvider, public IndicationSwitch {
  public:
    TRVPowerSupplyProvider(CmpiCpp::CmpiBroker const& broker, Logger const& logger);
    ~TRVPowerSupplyProvider() override;

  private:
    using Instances = CmpiManagedInstanceCollection::Instances;

    void _cmpiManagedInstanceFactory();
    /// Appends the parts that aren't there at the start to `absent`.
    void addSupply(int number, PowerSupplyMRADataObject& data, Instances& absent);
    void addRedundancySet(int number, PowerSupplyMRARedundancyDataObject const& data);
    void addFirmware(PowerSupplyMRASubsystemDataObject const& data);
    void addCollection();

    void modify(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                CmpiCpp::CmpiInstance const& instance, char const** properties) override;
    uint32_t refresh(CmpiCpp::CmpiContext const& context, Outbox& outbox) override;

    AlertSender const _sender;
    TRVEVFilters::Reference const _evFilters;
    IncludeFlags _includeFlags;
    std::unique_ptr<PowerSupplyMRA> _powerSupplyMRA;
    std::unique_ptr<PowerSupplySubsystemMRA> _powerSupplySubsystemMRA;
    std::unique_ptr<PowerSupplyRedundancyMRA> _powerSupplyRedundancyMRA;
    /// Null on a server without a supply or a group.
    std::shared_ptr<TRV_PowerCollection> _collection;
};

}  // namespace TRV
