#include "TRVMPLiteProvider.h"

#include "MPAlerts.h"
#include "MPAssociations.h"
#include "ManagedResourceAdapters/DataList.h"
#include "Physloc/TRVPhysloc.h"
#include "ProviderFramework/provider/Plugin.h"
#include "ProviderFramework/util/HostName.h"

namespace TRV {

Plugin const plugin = {
    .provider = "TRVMPLite",
    .autostart = "TRV_AutoStartMP",
    .interval = 30,
    .stagger = 30,
    .create = create<TRVMPLiteProvider>,
};

TRVMPLiteProvider::TRVMPLiteProvider(CmpiCpp::CmpiBroker const& broker, Logger const& logger)
    : PolledProvider(broker, logger, {.unknownMethod = UnknownMethod::ThrowsName, .unloadOK = 0}),
      _sender(_logger, MP_ALERTS),
      _evFilters(_logger),
      _includeFlags(_logger, {.store = plugin.provider,
                              .opening = "calling makeDataStore for MPLiteProvider...",
                              .memberships = {"TRV_MPMemberOfCollection"},
                              .filter = "MP",
                              .getFilter = TRVEVFilters::getMPEVFilter,
                              .setFilter = TRVEVFilters::setMPEVFilter}) {
    _logger.info("cxtor()");
    try {
        _cmpiManagedInstanceFactory();
    } catch (...) {
        _logger.error("_cmpiManagedInstanceFactory failure!");
        throw;
    }
}

TRVMPLiteProvider::~TRVMPLiteProvider() {
    _logger.info("dxtor()");
}

void TRVMPLiteProvider::_cmpiManagedInstanceFactory() {
    _logger.info("_cmpiManagedInstanceFactory");
    MPMRADataObject data(_logger);
    _mpMRA.reset(mpMRAFactory(_logger));
    if (_mpMRA == nullptr) {
        _logger.error("failed to create MPMRA from factory!");
        return;
    }
    MPStatus worst = MP_STATUS_UNKNOWN;
    int result = _mpMRA->getFirstData(&data);
    for (int number = 1; result == MRA_FILLED; ++number) {
        worst = worse(worst, addProcessor(number, data));
        result = _mpMRA->getNextData(&data);
    }
    if (result != MRA_END_OF_DATA) {
        _logger.error("MP MRA get data object failed!");
    }
    addCollection(worst);
}

MPStatus TRVMPLiteProvider::addProcessor(int number, MPMRADataObject const& data) {
    auto const processor = add<TRV_ManagementProcessor>(number, data, *_mpMRA);
    auto const controller = add<TRV_ManagementController>(number, data, *_mpMRA);
    add<TRV_MPControllerMP>(processor, controller);
    for (MP_PCIData const& pci :
         ask(data, &MPMRADataObject::getPCIInfo).value_or(std::vector<MP_PCIData>())) {
        add<TRV_MPControllerPCIDevice>(PCIDeviceEnd({pci.domain, pci.bus, pci.device, pci.function}),
                                       controller);
    }
    auto const firmware = add<TRV_MPFirmware>(number, data, *_mpMRA);
    add<TRV_MPElementFirmwareIdentity>(firmware, processor);
    add<TRV_MPInstalledFirmwareIdentity>(processor, firmware);
    return processor->getOpStatus();
}

void TRVMPLiteProvider::addCollection(MPStatus const& status) {
    ComputerSystemEnd const system;
    _collection = add<TRV_MPCollection>(status);
    add<TRV_MPHostedCollection>(system, _collection);

    _includeFlags.open();
    _instances.each<TRV_ManagementProcessor>([&](auto const& processor) {
        add<TRV_MPComponentCS>(system, processor);
        add<TRV_MPMemberOfCollection>(_collection, processor);
        _includeFlags.reconcile(*processor);
    });
    add<TRV_MPScopedConsolidatedStatusView>(add<TRV_MPConsolidatedStatusView>(_instances), system);

    _collection->updateStatusFilter(_instances, _includeFlags);
    _collection->manageDynamic(_instances);
}

void TRVMPLiteProvider::catchUp() {
    MPMRADataObject data(_logger);
    if (_mpMRA != nullptr && _mpMRA->getMissedData(&data) == MRA_FILLED) {
        _instances.each<MPPart>([&](auto const& part) { part->setData(data); });
    }
}

void TRVMPLiteProvider::rollUp(bool policyChanged) {
    _collection->resetStatus();
    _collection->manageDynamic(_instances, policyChanged);
}

void TRVMPLiteProvider::prepareGet(CmpiCpp::CmpiContext const&, CmpiCpp::CmpiObjectPath const& path) {
    if (path.getClassName() == "TRV_MPCollection" &&
        _instances.getManagedInstance(onThisHost(path)) != nullptr) {
        rollUp();
    }
}

void TRVMPLiteProvider::modify(CmpiCpp::CmpiContext const&, CmpiCpp::CmpiObjectPath const& path,
                               CmpiCpp::CmpiInstance const& instance, char const** properties) {
    if (_includeFlags.modify(_instances, path, instance, properties)) {
        rollUp(true);
    }
}

uint32_t TRVMPLiteProvider::refresh(CmpiCpp::CmpiContext const&, Outbox& outbox) {
    _logger.info("::_backgroundWorker");
    AlertQueue const alerts(_sender, outbox, indicationsEnabled());

    catchUp();
    _instances.each<TRV_ManagementProcessor>(
        [&](auto const& processor) { processor->manageDynamic(alerts); });
    if (_collection != nullptr) {
        rollUp();
        outbox.postStatus(_collection->getInstance());
        reportPolicyChange(alerts);
    }
    _instances.each<TRV_MPConsolidatedStatusView>([&](auto const& view) { view->manageDynamic(alerts); });

    // It goes out even while indications are disabled.
    if (heartBeatsEnabled()) {
        _logger.info("Creating MPIndication object for MPHeartBeat");
        outbox.alert(_sender, makeMPHeartbeat());
        _logger.info("Done creating MPIndication object for MPHeartBeat");
    }
    return 0;
}

void TRVMPLiteProvider::reportPolicyChange(AlertQueue const& alerts) {
    if (alerts.isEnabled() && _collection->isPolicyChanged()) {
        _collection->clearPolicyChanged();
        _logger.info("Create state propagation filtering policy changed indication");
        alerts.add(makeCollectionAlert(EVENT_MP_POLICY_CHANGED, _collection->getPath().str()));
        _logger.info(" Done state propagation filtering policy changed indication");
    }
}

}  // namespace TRV
