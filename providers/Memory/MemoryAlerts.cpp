/*
 * Turns a MemoryAlertSource into the Alert that is sent. The event chooses the log line and the
 * trap, while description and element path are taken over for all events. A failed module gets a
 * trap built from its own data, the two redundancy events get a trap with one fixed variable.
 */
#include "MemoryAlerts.h"

#include "ManagedResourceAdapters/MemoryMRA/Locations.h"
#include "ProviderFramework/model/InstanceWriter.h"
#include "ProviderFramework/util/TRVUtil.h"

namespace TRV {

AlertClass const TRV_MemoryIndication = {.name = "TRV_MemoryIndication",
                                         .opening = nullptr,
                                         .subject = "memory",
                                         .oidCount = 8,
                                         .announced = true};

namespace {

using Module = MemoryMRAMemModuleSlotObject;

// Board and socket serve twice, as values and as the index of the OIDs. Both stay 0 when the
// location can't be read, and a board byte of `none` also becomes 0.
Trap moduleTrap(Logger& logger, Module const& module) {
    int board = 0;
    int socket = 0;
    if (physloc_t location{}; module.getPhysLoc(location) == 0) {
        board = location.byte[memloc::BOARD] == memloc::none ? 0 : location.byte[memloc::BOARD];
        socket = location.byte[memloc::SOCKET];
    }
    // The capacity is in megabytes: 4096 gives 4194304 kilobytes. An unknown one gives 0.
    uint64_t const kilobytes = ask(module, &Module::getCapacity).value_or(0) * 1024;
    return {6056,
            12,
            {{"tdyHeResMemBoardIndex", board, oid("6.2.14.11.1.1", board, socket)},
             {"tdyHeResMemModuleIndex", socket, oid("6.2.14.11.1.2", board, socket)},
             {"tdyHeResMemModuleSparePartNo", ask(module, &Module::getPartNumber).value_or(""),
              oid("6.2.14.11.1.3", board, socket)},
             {"tdySiMemModuleSize", kilobytes, oid("2.2.4.5.1.3", board, socket)},
             {"tdySiServerSystemId", TRVUtil::getServerSystemId(logger), oid("2.2.4.17")}}};
}

}  // namespace

Alert makeMemoryAlert(Logger& logger, MemoryAlertSource const& source) {
    TrapVariable const noErrorRecord("tdySiMemErrorIndex", 65535, oid("2.2.4.14"));
    Alert alert = {.event = source.event, .description = '(' + source.text + ')', .element = source.path};
    switch (source.event) {
        case EVENT_MODULE_FAILED:
            alert.log = {"MemoryFailed, MemoryError trap..."};
            alert.trap = moduleTrap(logger, source.module);
            break;
        case EVENT_REDUNDANCY_DEGRADED:
            alert.log = {"MemoryRedundancyDegraded trap..."};
            alert.trap = Trap{2005, 12, {noErrorRecord}};
            break;
        case EVENT_REDUNDANCY_RESTORED:
            alert.log = {"MemoryRedundancyRestored trap..."};
            alert.trap = Trap{2006, 8, {noErrorRecord}};
            break;
        // A board error has neither log line nor trap: the alert carries just its event,
        // description and element.
        case EVENT_BOARD_ERROR:
            break;
    }
    return alert;
}

}  // namespace TRV
