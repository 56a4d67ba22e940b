/*
 * Builds the model of the server's memory and keeps it up to date. The constructor builds it once;
 * after that refresh() builds it anew when the memory has changed, and then compares the new
 * statuses with what was announced before. A build goes from the whole to the parts: addWholes(),
 * then addBoard() for each board, then addSocket() for each of its sockets. The associations are
 * added along with the instances they join, so those must exist first.
 */
#include "TRVMemoryProvider.h"

#include "CmpiCpp/CmpiStatus.h"
#include "ManagedResourceAdapters/MemoryMRA/Locations.h"
#include "MemoryAssociations.h"
#include "ProviderFramework/provider/AlertQueue.h"
#include "ProviderFramework/provider/Plugin.h"
#include "ProviderFramework/util/EachData.h"

namespace TRV {

Plugin const plugin = {
    .provider = "TRVMemory",
    .autostart = "TRV_AutoStartMemory",
    .interval = 30,
    .stagger = 6,
    .create = create<TRVMemoryProvider>,
};

namespace {

/// The board counts as ones, the blade as tens and the cabinet as hundreds.
int instanceNumberOf(physloc_t const& slot) {
    // A byte of `none` counts as 0. Cabinet 1, blade 2 and board 3 give 123; where
    // gIs_KX410t_KX420t is set the blade is left out, which gives 103.
    auto const number = [&](memloc::Byte byte) {
        return slot.byte[byte] == memloc::none ? 0 : slot.byte[byte];
    };
    return number(memloc::BOARD) + (gIs_KX410t_KX420t ? 0 : number(memloc::BLADE) * 10) +
           number(memloc::CABINET) * 100;
}

}  // namespace

/// What boards and modules belong to. Only the collection is always there.
struct TRVMemoryProvider::Wholes {
    // The first one found, or null. Null is tested before the set is joined to a board, and
    // likewise the memory before it is joined to a module.
    std::shared_ptr<TRV_MemoryRedundancySet> set;
    std::shared_ptr<TRV_MemoryCollection> collection;
    std::shared_ptr<TRV_Memory> memory;
};

// Both services are up before the first model is built. On destruction the event service goes
// first, as it is declared last. No alerts are sent from here: a part that is already degraded is
// announced at the first rebuild with alerts enabled.
TRVMemoryProvider::TRVMemoryProvider(CmpiCpp::CmpiBroker const& broker, Logger const& logger)
    : PolledProvider(broker, logger, {.logsQueries = true}), _sender(_logger, TRV_MemoryIndication) {
    _logger.info("cxtor()");
    _locations.emplace(LocationService::PROCESSORS_AND_MEMORY);
    _events.emplace();
    _cmpiManagedInstanceFactory();
}

TRVMemoryProvider::~TRVMemoryProvider() {
    _logger.info("dxtor() unloading provider");
}

void TRVMemoryProvider::invokeMethod(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                                     CmpiCpp::CmpiName const& method, CmpiCpp::CmpiArgs const& in,
                                     CmpiCpp::CmpiMethodResult& result) {
    _logger.info("invokeMethod()");
    PolledProvider::invokeMethod(context, path, method, in, result);
}

void TRVMemoryProvider::_cmpiManagedInstanceFactory() {
    _logger.info("_cmpiManagedInstanceFactory");
    MemoryOsMemoryMRA memories(_logger);
    MemoryBoardSlotMRA boards(_logger);
    MemoryRedundancySetMRA sets(_logger);
    // What was built before a failure is published.
    try {
        // Exceptions from the build end here, so they reach neither the constructor nor refresh().
        // They do end the build: boards and sockets not yet added are missing from the model.
        Wholes const wholes = addWholes(sets, memories);
        eachData<BoardData>(_logger, nullptr, &boards,
                            [&](BoardData const& data) { addBoard(wholes, data); });
    } catch (CmpiCpp::CmpiStatus const& status) {
        _logger.error("catch memory exception: %s", status.str().c_str());
    } catch (...) {
        _logger.info("catch on ::memoryprovider\n");
    }
    _logger.info("_cmpiManagedInstanceFactory exit");
}

TRVMemoryProvider::Wholes TRVMemoryProvider::addWholes(MemoryRedundancySetMRA& sets,
                                                       MemoryOsMemoryMRA& memories) {
    ComputerSystemEnd const system;
    eachData<MemoryMRARedundancySetObject>(_logger, nullptr, &sets,
                                           [&](auto const& data) { add<TRV_MemoryRedundancySet>(data); });
    _instances.each<TRV_MemoryRedundancySet>(
        [&](auto const& set) { add<TRV_HostedMemoryRedundancySet>(system, set); });

    auto const collection = add<TRV_MemoryCollection>();
    add<TRV_HostedMemoryCollection>(system, collection);

    eachData<MemoryMRAOsMemoryObject>(_logger, nullptr, &memories, [&](auto const& data) {
        add<TRV_SystemMemory>(system, add<TRV_Memory>(data));
    });
    // The model has room for one system memory, whose DeviceID is fixed. With two, the exception
    // ends the build before a board is added, but the sets and the collection stay.
    if (_instances.all<TRV_Memory>().size() > 1) {
        throw CmpiCpp::CmpiStatus(
            CMPI_RC_ERROR_SYSTEM,
            "TRVMemoryProvider: MemoryOsMemoryMRA returned more than 1 OsMem instance!");
    }
    return {_instances.first<TRV_MemoryRedundancySet>(), collection, _instances.first<TRV_Memory>()};
}

// The slot, its location and the board share one number, taken from the slot's position.
void TRVMemoryProvider::addBoard(Wholes const& wholes, BoardData const& data) {
    ChassisEnd const chassis;
    physloc_t place = BMC_physloc_NULL;
    data.getSlotPhysLoc(place);
    int const number = instanceNumberOf(place);

    auto const slot = add<TRV_MemoryBoardSlot>(number, data);
    auto const location = add<TRV_MemoryBoardSlotLocation>(number, data);
    add<TRV_MemoryBoardSlotElementLocation>(location, slot);
    auto const board = add<TRV_MemoryBoard>(number, data);
    add<TRV_MemberOfMemoryCollection>(wholes.collection, board);
    if (wholes.set) {
        add<TRV_MemberOfMemoryRedundancySet>(wholes.set, board);
    }
    add<TRV_SystemMemoryBoard>(chassis, board);
    // A slot whose board position is unknown is not tied to the chassis, though its board is.
    if (place.byte[memloc::BOARD] != memloc::none) {
        add<TRV_SystemMemoryBoardSlot>(chassis, slot);
    }
    add<TRV_MemoryBoardInSlot>(slot, board);

    // Counts from 0 on each board and includes empty sockets, so a module keeps its number when a
    // neighbour is removed.
    int socket = 0;
    for (ModuleData const& module : data._memoryModules) {
        addSocket(wholes, board, socket++, module);
    }
}

void TRVMemoryProvider::addSocket(Wholes const& wholes, std::shared_ptr<TRV_MemoryBoard> const& board,
                                  int number, ModuleData const& data) {
    // Needed for an empty socket too. A failure ends the whole build, not just this socket.
    if (physloc_t place{}; data.getPhysLoc(place) != 0) {
        throw CmpiCpp::CmpiStatus(
            CMPI_RC_ERROR_SYSTEM,
            "TRVMemoryProvider: MemoryModuleSlot MRA failed to return physical location!");
    }
    auto const socket = add<TRV_MemoryModuleSlot>(number, data);
    auto const location = add<TRV_MemoryModuleSlotLocation>(number, data);
    add<TRV_MemoryModuleSlotElementLocation>(location, socket);
    add<TRV_MemoryModuleSlotOnBoard>(board, socket);
    // An empty socket gets no module. One that can't tell whether it is filled counts as empty.
    if (!ask(data, &ModuleData::isPopulated).value_or(false)) {
        return;
    }
    auto const module = add<TRV_MemoryModule>(number, data);
    if (wholes.memory) {
        add<TRV_RealizesMemoryModule>(wholes.memory, module);
    }
    add<TRV_MemberOfMemoryCollection>(wholes.collection, module);
    add<TRV_SystemMemoryModule>(ChassisEnd(), module);
    add<TRV_MemoryModuleInSlot>(socket, module);
}

uint32_t TRVMemoryProvider::refresh(CmpiCpp::CmpiContext const&, Outbox& outbox) {
    _logger.info("::_backgroundWorker");
    AlertQueue const alerts(_sender, outbox, indicationsEnabled());

    // gIsMemoryUpdated() stands first so that it is asked on each pass, even if a rebuild is
    // already due.
    _rebuildIsDue = gIsMemoryUpdated() || _rebuildIsDue;
    if (_rebuildIsDue) {
        // addWholes() counts the memories and takes the first set and memory it finds, so
        // leftovers of the old model would be mistaken for new ones.
        _instances.clear();
        _cmpiManagedInstanceFactory();
        // Done with alerts disabled too, so that a part which recovers meanwhile is announced when
        // it degrades again.
        restoreAlertFlags();
        if (alerts.isEnabled()) {
            sendMemoryAlerts(alerts);
        }
        // Cleared last: an exception that leaves the steps above keeps the rebuild due for the
        // next pass.
        _rebuildIsDue = false;
    }
    if (heartBeatsEnabled()) {
        alerts.add({.event = EVENT_HEARTBEAT});
    }
    // Posted on each pass, rebuilt or not. There is no collection if the build ended before adding
    // it.
    if (auto const collection = _instances.first<TRV_MemoryCollection>()) {
        outbox.postStatus(collection->getInstance());
    }
    return 0;
}

void TRVMemoryProvider::restoreAlertFlags() {
    std::set<std::string> stillDegraded;
    for (auto const& part : _instances.all<MonitoredPart>()) {
        // A status that can't be read has not changed.
        if (part->firstStatus().value_or(MEMORY_DEGRADED) == MEMORY_DEGRADED) {
            stillDegraded.insert(part->tag());
        }
    }
    // Only takes flags away. With A and B announced, A now healthy and B unreadable, just B stays.
    // A part no longer in the model loses its flag as well.
    std::erase_if(_alertSentList, [&](std::string const& tag) { return !stillDegraded.contains(tag); });
}

// Each degradation is told once, as the Tag is remembered until restoreAlertFlags() drops it. An
// unreadable status doesn't equal MEMORY_DEGRADED and so raises no alert.
void TRVMemoryProvider::sendMemoryAlerts(AlertQueue const& alerts) {
    _instances.each<TRV_MemoryRedundancySet>([&](auto const& set) {
        if (auto const change = set->changeFrom(lastRedundancyStatus)) {
            alerts.add(makeMemoryAlert(_logger, *change));
        }
    });
    for (auto const& part : _instances.all<MonitoredPart>()) {
        if (part->firstStatus() == MEMORY_DEGRADED && !_alertSentList.contains(part->tag())) {
            alerts.add(makeMemoryAlert(_logger, part->degradation()));
            _alertSentList.insert(part->tag());
        }
    }
}

}  // namespace TRV
