#pragma once

#include <memory>
#include <vector>

#include "ManagedResourceAdapters/KavrelMRA/InternalKavrelControllerMRA.h"
#include "ProviderFramework/provider/IndicationSwitch.h"
#include "ProviderFramework/provider/ManagedProvider.h"
#include "ProviderFramework/util/LocationService.h"
#include "alerts/KavrelAlerts.h"

namespace TRV {

class ControllerTree;
class TRV_KQStorageSpecificCollection;

/// Publishes the array controllers with their volumes, disks and enclosures, and tells of what happens to
/// them.
class TRVKavrelProvider : public PolledProvider, public IndicationSwitch {
  public:
    TRVKavrelProvider(CmpiCpp::CmpiBroker const& broker, Logger const& logger);
    ~TRVKavrelProvider() override;

    void invokeMethod(CmpiCpp::CmpiContext const&, CmpiCpp::CmpiObjectPath const&, CmpiCpp::CmpiName const&,
                      CmpiCpp::CmpiArgs const& in, CmpiCpp::CmpiMethodResult&) override;

  private:
    void _cmpiManagedInstanceFactory();
    void _createViewClassInstances(int controllerNumber, KavrelController* controller);
    void addVolumeViews(int controllerNumber, KavrelController* controller);
    void addExtentViews(int controllerNumber, KavrelController* controller);

    uint32_t refresh(CmpiCpp::CmpiContext const& context, Outbox& outbox) override;
    /// Builds a controller's tree and views anew, as at the start, once the adapter has been able to read it.
    void replaceIfPlaceholder(std::unique_ptr<ControllerTree>& tree);
    void _updateViewClassInstances();
    uint32_t _dispatchInstanceMethod(CmpiCpp::CmpiObjectPath const& path, CmpiCpp::CmpiName const& method,
                                     CmpiCpp::CmpiArgs const& in);

    KavrelSenders const _senders;
    LocationService const _locationService;
    std::unique_ptr<InternalKavrelControllerMRA> const _internalKQControllerMRA;
    std::vector<std::unique_ptr<ControllerTree>> _trees;
    /// Null without a controller.
    std::shared_ptr<TRV_KQStorageSpecificCollection> _collection;
};

}  // namespace TRV
