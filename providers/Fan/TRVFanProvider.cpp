/*
 * Builds the model of the fans once, in the constructor, and then keeps it current by polling.
 * Instances are created even for a fan that is out and are only shown or hidden later, so a fan
 * that comes back needs no new ones. Each refresh first lets the fans, their modules and locations
 * and the redundancy sets take in their new state, and then has the collection sum it up and posts
 * the result.
 */
#include "TRVFanProvider.h"

#include "FanAlerts.h"
#include "FanAssociations.h"
#include "ProviderFramework/provider/AlertQueue.h"
#include "ProviderFramework/provider/Plugin.h"
#include "ProviderFramework/util/EachData.h"

namespace TRV {

Plugin const plugin = {
    .provider = "TRVFan",
    .autostart = "TRV_AutoStartFan",
    .interval = 30,
    .stagger = 4,
    .create = create<TRVFanProvider>,
};

TRVFanProvider::TRVFanProvider(CmpiCpp::CmpiBroker const& broker, Logger const& logger)
    : PolledProvider(broker, logger),
      _sender(_logger, FAN_ALERTS),
      _fanMRA(fanMRAFactory(_logger)),
      _fanRedundancyMRA(fanRedundancyMRAFactory(_logger)) {
    _logger.info("cxtor()");
    _logger.info("_cmpiManagedInstanceFactory");
    int number = 0;
    // Fans come first because addRedundancySet() looks for its members among the TRV_Fan instances
    // that exist by then.
    eachData<FanMRADataObject>(_logger, "_fanMRA", _fanMRA,
                               [&](auto const& data) { addFan(++number, data); });
    // Sets are counted from 1 again, apart from the fans.
    number = 0;
    eachData<FanMRARedundancyDataObject>(_logger, "_fanRedundancyMRA", _fanRedundancyMRA,
                                         [&](auto const& data) { addRedundancySet(++number, data); });
    // Either a fan or a redundancy set is enough for a collection; with neither, refresh() finds
    // none and posts no status.
    if (_instances.size() != 0) {
        addCollection();
    }
    // isPresent() is virtual, so a slot stays visible without its fan, while a sensor also needs a
    // readable speed. For sensors this is the only such check, as refresh() doesn't repeat it.
    _instances.showIf<FanPart>([](auto& part) { return part.isPresent(); });
}

TRVFanProvider::~TRVFanProvider() {
    _logger.info("dxtor() unloading provider");
}

// The five parts are made before the associations, which need them as their ends. The order of the
// two ends matters: it says which part plays which role.
void TRVFanProvider::addFan(int number, FanMRADataObject const& data) {
    ComputerSystemEnd const system;
    ChassisEnd const chassis;

    auto const module = add<TRV_FanModule>(number, data);
    auto const location = add<TRV_FanLocation>(number, data);
    auto const slot = add<TRV_FanSlot>(number, data);
    auto const fan = add<TRV_Fan>(number, data);
    auto const sensor = add<TRV_FanSpeedSensor>(number, data);

    add<TRV_AssociatedFanSensor>(sensor, fan);
    add<TRV_SystemFanSensor>(system, sensor);
    add<TRV_RealizesFan>(fan, module);
    add<TRV_FanInSlot>(module, slot);
    add<TRV_FanElementLocation>(location, module);
    add<TRV_SystemFan>(system, fan);
    add<TRV_SystemPhysicalFan>(chassis, module);
    add<TRV_SystemFanSlot>(chassis, slot);
}

void TRVFanProvider::addRedundancySet(int number, FanMRARedundancyDataObject const& data) {
    auto const set = add<TRV_FanRedundancySet>(number, data);
    add<TRV_HostedFanRedundancySet>(ComputerSystemEnd(), set);
    // A set whose group can't be read gets no members. Membership is settled here once; a group
    // number that changes later doesn't move a fan.
    if (auto const group = ask(data, &FanMRARedundancyDataObject::getFanRedundancyGroupId)) {
        _instances.each<TRV_Fan>([&](auto const& fan) {
            if (fan->isInGroup(*group)) {
                add<TRV_MemberOfFanRedundancy>(fan, set);
            }
        });
    }
}

void TRVFanProvider::addCollection() {
    auto const collection = add<TRV_FanCollection>();
    add<TRV_HostedFanCollection>(ComputerSystemEnd(), collection);
    _instances.each<TRV_Fan>([&](auto const& fan) { add<TRV_MemberOfFanCollection>(fan, collection); });
}

uint32_t TRVFanProvider::refresh(CmpiCpp::CmpiContext const&, Outbox& outbox) {
    _logger.info("::_backgroundWorker");
    AlertQueue const alerts(_sender, outbox, indicationsEnabled());

    // What is gone with a fan is hidden; its slot and its sensor stay.
    _instances.showIf<TRV_Fan>([&](auto& fan) { return fan.manageDynamic(alerts); });
    _instances.showIf<TRV_FanModule>([](auto& module) { return module.manageDynamic(); });
    _instances.showIf<TRV_FanLocation>([](auto& location) { return location.manageDynamic(); });
    // Sets have no visibility to update, so they are polled with each() instead of showIf().
    _instances.each<TRV_FanRedundancySet>([&](auto const& set) { set->manageDynamic(alerts); });

    if (heartBeatsEnabled()) {
        alerts.add({.event = EVENT_HEARTBEAT});
    }
    // Must stay after the polls above, because the roll-up reads the states they stored; earlier,
    // it would post the result of the previous round.
    if (auto const collection = _instances.first<TRV_FanCollection>()) {
        collection->manageDynamic(_instances);
        outbox.postStatus(collection->getInstance());
    }
    return 0;
}

}  // namespace TRV
