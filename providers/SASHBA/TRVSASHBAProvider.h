#pragma once

#include <string>
#include <vector>

#include "ManagedResourceAdapters/SasHbaMRA/SasHbaMRA.h"
#include "ProviderFramework/provider/AlertQueue.h"
#include "ProviderFramework/provider/IndicationSwitch.h"
#include "ProviderFramework/provider/ManagedProvider.h"
#include "ProviderFramework/util/LocationService.h"
#include "TRV_SASIndication.h"
#include "Views.h"

namespace TRV {

/// Publishes the SAS adapters with their volumes, pools, drives and enclosures, and tells of their statuses.
/// Drives may come at any time; adapters, logical drives and boxes are those that were there at the start.
class TRVSASHBAProvider : public PolledProvider, public IndicationSwitch {
  public:
    TRVSASHBAProvider(CmpiCpp::CmpiBroker const& broker, Logger const& logger);
    ~TRVSASHBAProvider() override;

  private:
    /// The root of the library's lists, which end with it.
    struct Lists : SasListRoot {
        Lists() : SasListRoot{} {}
        ~Lists() { FreeSasList(this); }
        Lists(Lists const&) = delete;
        Lists& operator=(Lists const&) = delete;
    };

    // Making instances: InstanceFactory.cpp

    void _cmpiManagedInstanceFactory();
    void _createHbaInstances(SASHBA& hba);
    // Each makes the view as well.
    SASLogicalDrives const& _createLogDrvInstances(SASHBA& hba, SasLogDrvRecord* record);
    void _createEnclosureInstances(SASHBA& hba, SasBoxRecord* record);
    void _createPhyDrvInstances(SASHBA& hba, SasPhyDrvRecord* record);
    /// Publishes an instance that goes with the view.
    template <typename Instance, typename View>
    std::shared_ptr<Instance> addFor(SASHBA const& hba, View& view);
    /// Does nothing when the drive doesn't belong to this one.
    void _linkToLogDrv(SASHBA const& hba, TRV_SASPhyscialDisk const& disk, SASLogicalDrives const& logDrv);
    /// To the box that the update has placed it in, if any and unless it is linked to that one already.
    void _linkToBox(SASHBA const& hba, TRV_SASPhyscialDisk& disk);

    // The worker

    uint32_t refresh(CmpiCpp::CmpiContext const& context, Outbox& outbox) override;
    void _checkHotPlug();
    void _retireViews(SASHBA& hba);
    void _restoreViews(SASHBA& hba);
    void _addNewDrives(SASHBA& hba);

    void _checkSasIndications(AlertQueue const& alerts);
    void _checkHbaIndications(AlertQueue const& alerts);
    void _checkLogDrvIndications(AlertQueue const& alerts);
    void _checkPhyDrvIndications(AlertQueue const& alerts);
    void _checkEnclosureIndications(AlertQueue const& alerts);

    LocationService const _locationService;
    AlertSender const _sender;
    TRV_SASIndication const _indication;
    Lists _sasRoot;
    std::vector<SASHBA> _hbas;
};

}  // namespace TRV
