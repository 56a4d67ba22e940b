#include "ManagedResourceAdapters/KavrelMRA/InternalKavrelControllerMRA.h"

#include <cstring>
#include <new>

#include "ManagedResourceAdapters/KavrelMRA/KavrelBoardIDs.h"
#include "ManagedResourceAdapters/KavrelMRA/KavrelEventMonitor.h"
#include "ManagedResourceAdapters/KavrelMRA/records/RecordRules.h"
#include "ManagedResourceInterfaces/OrvBmic/orvbmic.h"
#include "Physloc/TRVPhysloc.h"

namespace {

/// Stores what the first refresh found as last seen. The vector of all disks is left to the provider, and so
/// are the enclosures and paths of all controllers but the first.
void seedLastSeen(KavrelController& controller, bool isFirst) {
    KavrelRecords const now = controller.current();
    controller.setLastKQData(now.data);
    if (isFirst) {
        controller.setLastAllEnclosures(kavrel::withPathsSeen(*now.enclosures));
    }
    KavrelPhysicalDisks const disks =
        isFirst ? kavrel::withPathsSeen(*now.physicalDisks) : *now.physicalDisks;
    controller.setLastLogicalDisks(withMembersSeen(*now.logicalDisks, disks));
}

}  // namespace

KavrelDiscoverer::~KavrelDiscoverer() {
    bmic_free_whitelist();
}

int KavrelDiscoverer::discover() {
    for (KavrelBoard const& board : KavrelBoardIDs) {
        if (board.boardID != 0) {
            bmic_whitelist_add_board(board.boardID, board.productID,
                                     static_cast<unsigned>(std::strlen(board.productID)));
        }
    }
    bmic_controller_list_t* list = nullptr;
    int const result = bmic_discover_controllers(&list);
    std::unique_ptr<bmic_controller_list_t*, decltype(&bmic_free_controller_list)> const owner(
        &list, bmic_free_controller_list);
    if (result != 0) {
        return result;
    }
    for (bmic_controller_list_t const* node = list; node; node = node->next) {
        KavrelControllerAddress& address = _addresses.emplace_back();
        address.set_lunaddress(node->lun);
        address.set_device_node(node->device_node);
    }
    return 0;
}

KavrelControllerAddress const* KavrelDiscoverer::address(int index) const {
    return index >= 0 && index < std::ssize(_addresses) ? &_addresses[static_cast<size_t>(index)] : nullptr;
}

char const* KavrelDiscoverer::get_controller_devicenode(int index) const {
    return address(index) ? address(index)->get_device_node() : nullptr;
}

uint8_t const* KavrelDiscoverer::get_controller_lunaddress(int index) const {
    return address(index) ? address(index)->get_lunaddress() : nullptr;
}

InternalKavrelControllerMRA::InternalKavrelControllerMRA(Logger const& logger)
    : _log(logger, "InternalKavrelControllerMRA") {
    TRV::TRVPhysloc::init(KavrelEventMonitor::locationClient);
    _monitor = std::make_unique<KavrelEventMonitor>(_log.logger(), &_controllers);
}

InternalKavrelControllerMRA::~InternalKavrelControllerMRA() {
    _log.destruction();
    _monitor.reset();
    _controllers.clear();
    TRV::TRVPhysloc::close(KavrelEventMonitor::locationClient);
}

KavrelController* InternalKavrelControllerMRA::getFirstData() try {
    _log.info("getFirstData()");
    if (_discoverer.discover() != 0 || !_discoverer.address(0)) {
        _log.info("nothing to discover");
        return nullptr;
    }
    return _add(0);
} catch (std::bad_alloc const&) {
    return nullptr;
}

KavrelController* InternalKavrelControllerMRA::getNextData(KavrelController const* previous) try {
    _log.info("getNextData()");
    int const index = static_cast<int>(previous->current().data->getInstanceID()) + 1;
    if (!_discoverer.address(index)) {
        _log.info("no next");
        return nullptr;
    }
    return _add(index);
} catch (std::bad_alloc const&) {
    return nullptr;
}

KavrelController* InternalKavrelControllerMRA::_add(int index) {
    KavrelControllerData seed;
    seed.setInstanceID(static_cast<uint32_t>(index), *_discoverer.address(index));
    _monitor->addController(seed.get_controller_address());
    auto controller = std::make_unique<KavrelController>(_log.logger());
    // One that doesn't answer is listed all the same: the monitor tries again.
    controller->updateAll(_monitor.get(), seed);
    seedLastSeen(*controller, index == 0);
    return _monitor->listController(std::move(controller));
}

int InternalKavrelControllerMRA::rescanController(KavrelController* controller) {
    return controller->updateAll(_monitor.get(), controller->getKQData());
}

bool InternalKavrelControllerMRA::controllerNeedsRescan(KavrelController const* controller) const {
    return _monitor->controller_needs_rescan(controller->current().data->get_controller_address()) != 0;
}

std::unique_ptr<InternalKavrelControllerMRA> internalKavrelControllerMRAFactory(Logger const& logger) try {
    return std::make_unique<InternalKavrelControllerMRA>(logger);
} catch (std::bad_alloc const&) {
    return nullptr;
}
