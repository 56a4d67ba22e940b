/*
 * Builds the instances for a host's Fibre Channel adapters and, through refresh(), posts their
 * rolled-up status. An adapter's controller and port group must exist before its ports, because
 * _createPortInstances() takes both as arguments. One system and at most one collection stand for
 * all adapters together.
 */
#pragma once

#include <memory>
#include <vector>

#include "Cards.h"
#include "ProviderFramework/provider/ManagedProvider.h"
#include "ProviderFramework/util/LocationService.h"
#include "System.h"

namespace TRV {

/// Publishes the Fibre Channel adapters that are there at its start, and posts the worst state of their
/// ports.
class TRVFCHBAProvider : public PolledProvider {
  public:
    TRVFCHBAProvider(CmpiCpp::CmpiBroker const& broker, Logger const& logger);
    ~TRVFCHBAProvider() override;

  private:
    using Controller = std::shared_ptr<TRV_FCHBAPortController>;
    using Group = std::shared_ptr<TRV_FCHBALogicalPortGroup>;

    void _cmpiManagedInstanceFactory();
    void _readAdapters();
    Controller _createAdapterInstances(FcHbaAdapter& adapter, int adapterNumber);
    void _createIdentityInstances(FcHbaAdapter& adapter, int adapterNumber, Controller const& controller);
    // Adapters with the same node WWN end up in one group, so ports of several adapters can belong
    // to it.
    Group _createPortGroupInstances(FcHbaAdapter const& adapter);
    std::shared_ptr<TRV_FCHBAFCPort> _createPortInstances(FcHbaAdapter& adapter, int adapterNumber,
                                                          size_t portIndex, Controller const& controller,
                                                          Group const& group);
    uint32_t refresh(CmpiCpp::CmpiContext const& context, Outbox& outbox) override;

    LocationService const _locations;
    // Owning pointers keep each adapter at one address while the vector grows, so references to it
    // stay valid.
    std::vector<std::unique_ptr<FcHbaAdapter>> _adapters;
    std::shared_ptr<TRV_FCHBAComputerSystem> _system;
    /// Null without adapters.
    std::shared_ptr<TRV_FCHBAGroupSystemSpecificCollection> _collection;
};

}  // namespace TRV
