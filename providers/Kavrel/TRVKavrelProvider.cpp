/*
 * Publishes the Kavrel controllers that the adapter finds as managed instances and keeps them up
 * to date. The constructor builds a tree and a set of views for each controller, then one
 * collection that links their array systems. Each refresh first brings the trees up to date,
 * replacing placeholders on the way, then the array systems, the collection and the redundancy
 * sets, and last the views. Method calls find their element in the same shared instances, holding
 * the lock for the lookup only.
 */
#include "TRVKavrelProvider.h"

#include "ProviderFramework/provider/Plugin.h"
#include "ProviderFramework/util/AutoMutex.h"
#include "ProviderFramework/util/HostName.h"
#include "tree/ControllerTree.h"
#include "views/Views.h"

namespace TRV {

namespace {

/// Takes out one controller's instances of the type, with their associations.
template <typename Instance>
void removeOfController(CmpiManagedInstanceCollection& instances, int controllerNumber) {
    auto own = instances.all<Instance>();
    // Drops the other controllers' instances from the local list, so that what stays in it is what
    // gets removed.
    std::erase_if(own, [&](auto const& instance) { return !instance->isOnController(controllerNumber); });
    instances.remove({own.begin(), own.end()});
}

}  // namespace

Plugin const plugin = {
    .provider = "TRVKavrel",
    .autostart = "TRV_AutoStartKavrel",
    .interval = 30,
    .stagger = 18,
    .create = create<TRVKavrelProvider>,
};

TRVKavrelProvider::TRVKavrelProvider(CmpiCpp::CmpiBroker const& broker, Logger const& logger)
    : PolledProvider(broker, logger),
      _senders(_logger),
      _internalKQControllerMRA(internalKavrelControllerMRAFactory(_logger)) {
    _logger.info("cxtor()");
    _cmpiManagedInstanceFactory();
}

TRVKavrelProvider::~TRVKavrelProvider() {
    _logger.info("dxtor() unloading provider");
}

void TRVKavrelProvider::_cmpiManagedInstanceFactory() {
    _logger.info("_cmpiManagedInstanceFactory");
    KavrelController* controller =
        _internalKQControllerMRA ? _internalKQControllerMRA->getFirstData() : nullptr;
    // A missing adapter and an adapter without controllers end the same way: no trees, and no
    // collection either, which is why refresh tests _collection before using it. Later passes
    // don't repeat the search.
    if (controller == nullptr) {
        _logger.error("failed to _internalKQControllerMRA::getFirstData()");
        return;
    }
    // Numbers start at 1 and follow the adapter's order. They become part of enclosure keys and of
    // the keys of disks without a serial number, so another order would rename those instances.
    for (int number = 1; controller != nullptr; ++number) {
        _trees.push_back(std::make_unique<ControllerTree>(_logger, _instances, number, controller));
        _createViewClassInstances(number, controller);
        controller = _internalKQControllerMRA->getNextData(controller);
    }

    // One collection serves all controllers. It is made after the loop, and the links come last
    // because each needs both a finished tree and the collection.
    _collection = add<TRV_KQStorageSpecificCollection>();
    add<TRV_KQStorageGroupHostedCollection>(ComputerSystemEnd(), _collection);
    for (auto const& tree : _trees) {
        add<TRV_KQStorageSpecificCollectionArraySystem>(tree->arraySystem(), _collection);
    }
}

void TRVKavrelProvider::_createViewClassInstances(int controllerNumber, KavrelController* controller) {
    _logger.info("_createViewClassInstances");
    add<VELK_KQController>(controllerNumber, controller);
    add<VELK_KQControllerFirmware>(controllerNumber, controller);
    // Decided only when the views are built. The regular view update doesn't look at the battery
    // again; only the replacement of a placeholder does.
    if (controller->current().data->getCacheHasBattery() == cacheHasBatteryEnum::Yes) {
        add<VELK_KQBattery>(controllerNumber, controller);
    }
    addVolumeViews(controllerNumber, controller);
    addExtentViews(controllerNumber, controller);
}

// Each view gets a position in the controller's list: three volumes make views 0, 1 and 2. When
// the list changes, the views are therefore removed and made anew instead of being matched up one
// by one.
void TRVKavrelProvider::addVolumeViews(int controllerNumber, KavrelController* controller) {
    size_t const volumes = controller->current().logicalDisks->size();
    for (size_t i = 0; i < volumes; ++i) {
        add<VELK_KQStorageVolume>(controllerNumber, i, controller);
    }
}

void TRVKavrelProvider::addExtentViews(int controllerNumber, KavrelController* controller) {
    size_t const disks = controller->current().physicalDisks->size();
    for (size_t i = 0; i < disks; ++i) {
        add<VELK_KQStorageExtent>(controllerNumber, i, controller);
    }
}

uint32_t TRVKavrelProvider::refresh(CmpiCpp::CmpiContext const&, Outbox& outbox) {
    _logger.info("::_backgroundWorker");
    // Read once, so that all the steps of a pass agree on whether indications are enabled.
    bool const enabled = indicationsEnabled();
    if (enabled && heartBeatsEnabled()) {
        _logger.info("Send heartbeat indication");
        outbox.alert(_senders.cache, makeHeartbeat());
    }
    for (auto& tree : _trees) {
        // Comes before the update, so that a newly built tree is updated in the same pass. The
        // loop variable is a reference because the tree may be exchanged here.
        replaceIfPlaceholder(tree);
        tree->update({_senders, outbox, enabled});
    }

    _logger.info("starting array system manage dynamic");
    // Gathered only after the loop above, since a replaced placeholder has a new array system. The
    // collection gets the list once every array system in it has been through manageDynamic.
    std::vector<std::shared_ptr<TRV_KQArraySystem>> arraySystems;
    for (auto const& tree : _trees) {
        arraySystems.push_back(tree->arraySystem());
        tree->arraySystem()->manageDynamic(enabled);
    }
    if (_collection != nullptr) {
        _collection->manageDynamic(enabled, arraySystems);
        outbox.postStatus(_collection->getInstance());
    }
    for (auto const& tree : _trees) {
        tree->manageRedundancySets(enabled);
    }
    _updateViewClassInstances();
    return 0;
}

// Exchanges a placeholder for a full tree once the controller has been read for the first time; in
// all other cases it does nothing. Number and controller are taken from the old tree, so the new
// one keeps its number and with it the keys built from that.
void TRVKavrelProvider::replaceIfPlaceholder(std::unique_ptr<ControllerTree>& tree) {
    int const number = tree->arraySystem()->getControllerNumber();
    KavrelController* const controller = tree->arraySystem()->getController();
    if (!tree->isPlaceholder() || !hasBeenRead(*controller)) {
        return;
    }
    // Both removals must come before the building: they select by controller number, which the new
    // instances share, so afterwards they would take those out as well.
    removeOfController<ControllerElement>(_instances, number);
    removeOfController<ControllerView>(_instances, number);

    auto built = std::make_unique<ControllerTree>(_logger, _instances, number, controller);
    _createViewClassInstances(number, controller);
    // The old link went with the old array system. _collection is set whenever there is a tree,
    // because the constructor makes it right after the trees.
    add<TRV_KQStorageSpecificCollectionArraySystem>(built->arraySystem(), _collection);
    // Last: after an exception the next pass clears away what was made, and begins again.
    tree = std::move(built);
}

void TRVKavrelProvider::_updateViewClassInstances() {
    _logger.info("::_updateViewClassInstances");
    _instances.each<VELK_KQController>([&](auto const& view) {
        // The two checks are independent: volumes may be rebuilt without disks and disks without
        // volumes. The early return below skips only the disks.
        if (view->needsVolumeRescan()) {
            removeOfController<VELK_KQStorageVolume>(_instances, view->getControllerNumber());
            addVolumeViews(view->getControllerNumber(), view->getController());
        }
        if (!view->needsRescan()) {
            return;
        }
        removeOfController<VELK_KQStorageExtent>(_instances, view->getControllerNumber());
        addExtentViews(view->getControllerNumber(), view->getController());
    });
}

void TRVKavrelProvider::invokeMethod(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                                     CmpiCpp::CmpiName const& method, CmpiCpp::CmpiArgs const& in,
                                     CmpiCpp::CmpiMethodResult& result) {
    if (method == METHOD_PERFORM_WORK) {
        // The base class gets the result object and answers for itself; for other methods the code
        // returned by the element is delivered here.
        PolledProvider::invokeMethod(context, path, method, in, result);
    } else {
        result.deliver(_dispatchInstanceMethod(path, method, in));
    }
}

uint32_t TRVKavrelProvider::_dispatchInstanceMethod(CmpiCpp::CmpiObjectPath const& path,
                                                    CmpiCpp::CmpiName const& method,
                                                    CmpiCpp::CmpiArgs const& in) {
    // Declared outside the locked block so that this shared pointer keeps the element alive during
    // the call, even if a pass takes it out of the instances. It stays null for an unknown path
    // and for an instance that isn't a ControllerElement, and both end in NoSuchMethod.
    std::shared_ptr<ControllerElement> element;
    {
        AutoMutex const lock(&_mutex);
        element =
            std::dynamic_pointer_cast<ControllerElement>(_instances.getManagedInstance(onThisHost(path)));
    }
    // Without the lock: requests shouldn't wait for the controller. A pass may delete the element meanwhile.
    return element != nullptr ? element->invokeMethod(method, in) : ControllerElement::NoSuchMethod;
}

}  // namespace TRV
