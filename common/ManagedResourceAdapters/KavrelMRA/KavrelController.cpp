/*
 * Refreshes one array controller and hands out what was found as shared snapshots. A refresh reads
 * the device into the background page, derives the record and the vectors from it, and swaps them
 * in under the page mutex; only then do the counters rise. Readers copy shared pointers under that
 * mutex, so they can go on reading while later refreshes replace the current ones. Blinking holds
 * the same mutex, so a swap and a blink wait for each other. What the provider saw last sits
 * apart, under its own mutex.
 */
#include "ManagedResourceAdapters/KavrelMRA/KavrelController.h"

#include <fcntl.h>
#include <unistd.h>

#include "ManagedResourceAdapters/KavrelMRA/KavrelEventMonitor.h"
#include "ManagedResourceAdapters/KavrelMRA/page/ControllerRecord.h"
#include "ManagedResourceAdapters/KavrelMRA/page/KavrelControllerPrivateData.h"

namespace {

using Page = KavrelControllerPrivateData;

template <typename Value>
KavrelRecords::Shared<Value> share(Value value) {
    return std::make_shared<Value const>(std::move(value));
}

KavrelRecords recordsOf(Page const& page, KavrelControllerData record) {
    return {share(std::move(record)), share(page.get_physical_disks()), share(page.get_logical_disks()),
            share(page.get_enclosures()), share(page.get_ctu_arrays())};
}

class OpenNode {
  public:
    explicit OpenNode(KavrelControllerAddress const& address)
        : fd(open(address.get_device_node(), O_RDWR | O_CLOEXEC)) {}
    ~OpenNode() {
        // A failed open leaves a negative number here, and there is nothing to close then.
        if (fd >= 0) {
            close(fd);
        }
    }
    OpenNode(OpenNode const&) = delete;
    OpenNode& operator=(OpenNode const&) = delete;

    int const fd;
};

}  // namespace

// Starts from the records of an empty page, so no pointer is null before the first refresh. The
// initialisers build on each other and rely on the order in which the members are declared.
KavrelController::KavrelController()
    : _background(std::make_unique<Page>()),
      _foreground(share(Page())),
      _current(recordsOf(*_foreground, {})),
      _lastSeen(_current) {}

KavrelController::KavrelController(Logger const& logger) : KavrelController() {
    _log = kavrel::ClassLog(logger, "KavrelController");
}

KavrelController::~KavrelController() {
    _log.destruction();
}

int KavrelController::updateAll(KavrelEventMonitor* monitor, KavrelControllerData const& seed) {
    KavrelControllerData record = seed;
    // The seed becomes current before the device is touched, which is why it stays in place when a
    // step below fails.
    _setKQData(record);
    // A copy, because the record is moved away below while the log and the monitor still need the
    // address.
    KavrelControllerAddress const address = record.get_controller_address();
    char const* const deviceNode = address.get_device_node();

    uint32_t generation = 0;
    {
        OpenNode const node(address);
        if (node.fd < 0) {
            return RefreshFailed;
        }
        _background_page().set_controller_lunaddrbytes(address.get_lunaddress());
        // Asked before the device is read. If this gives 3 and an event raises the generation to 4
        // during the read, marking 3 as handled leaves the controller due.
        generation = monitor->controller_needs_rescan(address);
        if (!_background_page().update_controller(deviceNode, node.fd, generation != 0,
                                                  &_foreground_page())) {
            _log.info("update_controller %s failed.\n", deviceNode);
            return RefreshFailed;
        }
    }
    if (!kavrel::fillControllerRecord(record, _background_page())) {
        _log.info("Getting basic info from ctlr %s failed.\n", deviceNode);
        return RefreshFailed;
    }
    // Compare before the flip: afterwards the foreground page is a copy of the background page.
    bool const otherDisks = !_background_page().hasSamePhysicalDisks(_foreground_page());
    _flip_private_data(std::move(record));

    uint32_t const count = ++_controllerData.raised;
    _log.info("Adjusted %s ready_controller_data_count to %d\n", deviceNode, static_cast<int>(count));
    // Marking 0 would make the controller due again, since an event generation is never 0.
    if (generation != 0) {
        monitor->mark_controller_rescanned(address, generation);
    }
    if (generation != 0 || otherDisks) {
        _significantChange.raised++;
    }
    _diskVector.raised++;
    return Refreshed;
}

void KavrelController::_setKQData(KavrelControllerData const& record) {
    auto shared = share(record);
    std::lock_guard const lock(_pageMutex);
    _current.data.swap(shared);
}

void KavrelController::_flip_private_data(KavrelControllerData record) {
    // The copy and the vectors are built before the lock is taken, so readers wait only for the
    // swaps. Both locals are declared ahead of the lock and so release the old values after it.
    auto page = std::make_shared<Page const>(_background_page());
    KavrelRecords records = recordsOf(*page, std::move(record));
    std::lock_guard const lock(_pageMutex);
    _foreground.swap(page);
    std::swap(_current, records);
}

KavrelRecords KavrelController::current() const {
    std::lock_guard const lock(_pageMutex);
    return _current;
}

KavrelRecords KavrelController::lastSeen() const {
    std::lock_guard const lock(_lastValueMutex);
    return _lastSeen;
}

KavrelPhysicalDisks KavrelController::CTUArrayToPhysicals(KavrelCTUArray const& array) {
    KavrelPhysicalDisks disks = array.dataDisks;
    disks.insert(disks.end(), array.spareDisks.begin(), array.spareDisks.end());
    return disks;
}

bool KavrelController::getSupportsGlimCarrierAuthentication() const {
    std::lock_guard const lock(_pageMutex);
    return _foreground_page().getSupportsGlimCarrierAuthentication();
}

bool KavrelController::missesDisks() const {
    std::lock_guard const lock(_pageMutex);
    return _foreground_page().missesDisks();
}

template <typename Blink>
int KavrelController::_identify(Blink const& blink) const {
    // Held throughout: blinking takes two commands, and those of two callers must not mix.
    std::lock_guard const lock(_pageMutex);
    // Reads the record directly: `current` would lock the mutex that this thread already holds.
    OpenNode const node(_current.data->get_controller_address());
    return node.fd < 0 ? -1 : blink(_foreground_page(), node.fd);
}

int KavrelController::identifyAllPhysicalDisks(uint32_t duration) const {
    return _identify([&](Page const& page, int fd) { return page.blink_all_physical_disks(fd, duration); });
}

int KavrelController::identifyPhysicalDisks(KavrelPhysicalDisks const& disks, uint32_t duration) const {
    return _identify(
        [&](Page const& page, int fd) { return page.blink_physical_disks(fd, disks, duration); });
}

int KavrelController::identifyLogicalDisks(KavrelLogicalDisks const& volumes, uint32_t duration) const {
    return _identify(
        [&](Page const& page, int fd) { return page.blink_physical_disks(fd, volumes, duration); });
}
