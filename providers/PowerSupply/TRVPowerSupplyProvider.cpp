#include "TRVPowerSupplyProvider.h"

#include "PowerAlerts.h"
#include "PowerAssociations.h"
#include "ProviderFramework/provider/Plugin.h"
#include "ProviderFramework/util/EachData.h"

namespace TRV {

namespace {

constexpr char MEMBER_OF_COLLECTION[] = "TRV_MemberOfPowerCollection";
constexpr char MEMBER_OF_SET[] = "TRV_MemberOfPowerRedundancy";

}  // namespace

Plugin const plugin = {
    .provider = "TRVPowerSupply",
    .autostart = "TRV_AutoStartPowerSupply",
    .interval = 30,
    .stagger = 8,
    .create = create<TRVPowerSupplyProvider>,
};

TRVPowerSupplyProvider::TRVPowerSupplyProvider(CmpiCpp::CmpiBroker const& broker, Logger const& logger)
    : PolledProvider(broker, logger),
      _sender(_logger, POWER_ALERTS),
      _evFilters(_logger),
      _includeFlags(_logger, {.store = plugin.provider,
                              .opening = "calling makeDataStore for powerCollection...",
                              .memberships = {MEMBER_OF_COLLECTION, MEMBER_OF_SET},
                              .filter = "PS",
                              .getFilter = TRVEVFilters::getPSEVFilter,
                              .setFilter = TRVEVFilters::setPSEVFilter}) {
    _logger.info("cxtor()");
    _powerSupplyMRA.reset(powerSupplyMRAFactory(_logger));
    _powerSupplySubsystemMRA.reset(powerSupplySubsystemMRAFactory(_logger));
    _powerSupplyRedundancyMRA.reset(powerSupplyRedundancyMRAFactory(_logger));
    _cmpiManagedInstanceFactory();
}

TRVPowerSupplyProvider::~TRVPowerSupplyProvider() {
    _logger.info("dxtor() unloading provider");
}

void TRVPowerSupplyProvider::_cmpiManagedInstanceFactory() {
    _logger.info("_cmpiManagedInstanceFactory");
    Instances absent;
    int supplies = 0;
    eachData<PowerSupplyMRADataObject>(_logger, "_powerSupplyMRA", _powerSupplyMRA,
                                       [&](auto& data) { addSupply(++supplies, data, absent); });
    int groups = 0;
    eachData<PowerSupplyMRARedundancyDataObject>(
        _logger, "_powerSupplyRedundancyMRA", _powerSupplyRedundancyMRA,
        [&](auto const& data) { addRedundancySet(++groups, data); }, "_powerSupplyMRARedundancy");
    eachData<PowerSupplyMRASubsystemDataObject>(_logger, "_powerSupplySubsystemMRA", _powerSupplySubsystemMRA,
                                                [&](auto const& data) { addFirmware(data); });
    if (supplies != 0 || groups != 0) {
        addCollection();
    }
    // Last, so that the memberships follow too.
    for (auto const& part : absent) {
        _instances.setVisible(*part, false);
    }
}

void TRVPowerSupplyProvider::addSupply(int number, PowerSupplyMRADataObject& data, Instances& absent) {
    ComputerSystemEnd const system;
    ChassisEnd const chassis;

    auto const module = add<TRV_PowerSupplyModule>(number, data);
    auto const location = add<TRV_PowerSupplyLocation>(number, data);
    auto const slot = add<TRV_PowerSupplySlot>(number, data);
    auto const supply = add<TRV_PowerSupply>(number, data);
    auto const meter = add<TRV_PowerMeter>(number, data);

    add<TRV_AssociatedPowerMeter>(meter, supply);
    add<TRV_SystemPowerMeter>(system, meter);
    add<TRV_RealizesPowerSupply>(supply, module);
    add<TRV_PowerSupplyInSlot>(module, slot);
    add<TRV_PowerSupplyElementLocation>(location, module);
    add<TRV_SystemPowerSupply>(system, supply);
    add<TRV_SystemPhysicalPowerSupply>(chassis, module);
    add<TRV_SystemPowerSupplySlot>(chassis, slot);

    if (ask(data, &PowerSupplyMRADataObject::getPowerSupplyStatus) == PS_NOT_PRESENT) {
        _logger.info("Factory Power Supply %d invisible", number);
        absent.insert(absent.end(), {module, location, supply, meter});
    } else if (!meter->readOutput()) {
        absent.push_back(meter);
    }
}

void TRVPowerSupplyProvider::addRedundancySet(int number, PowerSupplyMRARedundancyDataObject const& data) {
    auto const set = add<TRV_PowerRedundancySet>(number, data);
    add<TRV_HostedPowerRedundancySet>(ComputerSystemEnd(), set);
    auto const group = ask(data, &PowerSupplyMRARedundancyDataObject::getPowerSupplyRedundancyGroupId);
    _instances.each<TRV_PowerSupply>([&](auto const& supply) {
        if (supply->getRedundancyGroupId() == group) {
            add<TRV_MemberOfPowerRedundancy>(supply, set);
            set->addMember(supply);
        }
    });
}

void TRVPowerSupplyProvider::addFirmware(PowerSupplyMRASubsystemDataObject const& data) {
    if (auto const version =
            ask(data, &PowerSupplyMRASubsystemDataObject::getPowerControllerPICFirmwareVersion)) {
        ComputerSystemEnd const system;
        auto const firmware = add<TRV_PowerControllerFirmware>(*version);
        add<TRV_PowerControllerElementFirmwareIdentity>(firmware, system);
        add<TRV_PowerControllerInstalledFirmwareIdentity>(system, firmware);
    }
}

void TRVPowerSupplyProvider::addCollection() {
    _collection = add<TRV_PowerCollection>();
    add<TRV_HostedPowerCollection>(ComputerSystemEnd(), _collection);
    _includeFlags.open();
    _instances.each<TRV_PowerSupply>([&](auto const& supply) {
        add<TRV_MemberOfPowerCollection>(supply, _collection);
        _includeFlags.reconcile(*supply);
    });
    _collection->updateStatusFilter(_instances, _includeFlags);
}

void TRVPowerSupplyProvider::modify(CmpiCpp::CmpiContext const&, CmpiCpp::CmpiObjectPath const& path,
                                    CmpiCpp::CmpiInstance const& instance, char const** properties) {
    if (!_includeFlags.modify(_instances, path, instance, properties)) {
        return;
    }
    if (instance.getClassName() == MEMBER_OF_SET) {
        _logger.info("ModifyInstance returns modified is true...");
        _logger.info("Found powerCollection...");
    }
    _collection->manageDynamic(_instances, true);
}

uint32_t TRVPowerSupplyProvider::refresh(CmpiCpp::CmpiContext const&, Outbox& outbox) {
    _logger.info("::_backgroundWorker");
    AlertQueue const alerts(_sender, outbox, indicationsEnabled());

    _instances.showIf<TRV_PowerSupplyModule>([](auto& module) { return module.manageDynamic(); });
    _instances.showIf<TRV_PowerSupplyLocation>([](auto& location) { return location.manageDynamic(); });
    _instances.showIf<TRV_PowerSupply>([&](auto& supply) { return supply.manageDynamic(alerts); });
    // After the supplies: the association between the two follows the later change.
    _instances.showIf<TRV_PowerMeter>([](auto& meter) { return meter.manageDynamic(); });
    _instances.each<TRV_PowerRedundancySet>([&](auto const& set) { set->manageDynamic(alerts); });

    if (heartBeatsEnabled()) {
        alerts.add({.event = EVENT_HEARTBEAT});
    }
    if (_collection != nullptr) {
        _collection->manageDynamic(_instances);
        if (_collection->getPolicyChanged()) {
            // Also while nobody listens: this alert doesn't wait.
            _collection->clearPolicyChanged();
            alerts.add({.event = EVENT_POWER_POLICY_CHANGED,
                        .element = _collection->getPath().str(),
                        .numbered = true});
        }
        outbox.postStatus(_collection->getInstance());
    }
    return 0;
}

}  // namespace TRV
