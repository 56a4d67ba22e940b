/*
 * Builds the alerts for a controller, its cache and its battery, as well as the heartbeat, and
 * returns them without sending anything. The makers for the three parts choose event, trap and
 * codes by status and leave the shared fields to makeAlert; cache and battery also share the start
 * of their trap. A status without an event of its own gives an empty optional, which callers have
 * to expect. No state is kept between calls.
 */
#include <array>
#include <utility>

#include "Naming.h"
#include "alerts/KavrelAlerts.h"

namespace TRV {

namespace {

enum ControllerEvent { EVENT_CONTROLLER_OK = 1, EVENT_CONTROLLER_ERROR = 2 };
enum CacheEvent {
    EVENT_BATTERY_OK = 6,
    EVENT_BATTERY_NOT_CHARGED = 7,
    EVENT_BATTERY_FAILED = 8,
    EVENT_CACHE_OK = 9,
    EVENT_CACHE_TEMPORARILY_DISABLED = 10,
    EVENT_CACHE_PERMANENTLY_DISABLED = 11
};

constexpr int32_t TRAP_CONTROLLER = 3015;
constexpr int32_t TRAP_CACHE = 3038;
constexpr int32_t TRAP_BATTERY = 3040;

std::string variablesLine(std::string const& failure, uint32_t cacheSize,
                          std::string const& cacheSerialNumber) {
    return "set variable properties: Description: " + failure +
           " CacheSizeTotal: " + std::to_string(cacheSize) + " CacheSerialNumber: " + cacheSerialNumber;
}

// The element's path and the controller's serial number come from the last-seen records in
// `source`, the other details from `data`, so the two have to belong to the same controller.
Alert makeAlert(int event, char const* failure, AlertSource const& source, KavrelControllerData const& data,
                std::optional<Trap> trap) {
    return {.event = event,
            .element = getArrayControllerPath(source.lastSeen, source.number).str(),
            .logicalLocation = describeController(data),
            .firmwareVersion = labelled("Kavrel Controller:", data.getFWVersion()),
            .manufacturer = data.getManufacturer(),
            .serialNumber = labelled("Kavrel Controller:", source.lastSeen.getControllerSerialNumber()),
            .model = data.getModel(),
            .variables = {{"FailureDescription", VARIABLE_TEXT, failure},
                          {"CacheSizeTotal", VARIABLE_UINT32, std::to_string(data.getCacheSizeInBytes())},
                          {"CacheSerialNumber", VARIABLE_TEXT, data.getCacheSerialNumber()}},
            .trap = std::move(trap),
            .log = {variablesLine(failure, data.getCacheSizeInBytes(), data.getCacheSerialNumber())}};
}

/// What the traps of cache and battery both carry.
Trap makeCacheBoardTrap(int32_t number, int32_t flags, int controller, KavrelControllerData const& data) {
    // The oids are built with the controller number, so that the variables refer to this
    // controller. makeCacheAlert appends two more to these five, while a battery trap keeps them
    // as they are.
    return {number,
            flags,
            {{"tdyDaCtrlrHwLocation", describeController(data), oid("3.2.2.1.1.20", controller)},
             {"tdyDaCtrlrModel", "27", oid("3.2.2.1.1.2", controller)},
             {"tydDaAccelCtrlrIndex", controller, oid("3.2.2.2.1.1", controller)},
             {"tdyDaAccelSerialNumber", data.getCacheSerialNumber(), oid("3.2.2.2.1.11", controller)},
             {"tdyDaAccelTotalMemory", data.getCacheSizeInBytes(), oid("3.2.2.2.1.12", controller)}}};
}

// Looks the code up by the numeric value of the state, so the table has to follow the order of the
// enum. It covers 0 to 20: state 2 gives 15, state 20 gives 29, and 21 or more falls back to 1.
int cacheErrorCode(cacheStateEnum state) {
    constexpr std::array BY_STATE = {2, 2, 15, 12, 4,  6,  9,  5,  5,  13, 10,
                                     3, 8, 17, 2,  21, 25, 26, 27, 28, 29};
    constexpr int OTHER = 1;
    auto const index = static_cast<uint16_t>(state);
    return index < BY_STATE.size() ? BY_STATE[index] : OTHER;
}

}  // namespace

Alert makeHeartbeat() {
    // There is no controller to tell of, so the line is filled with empty texts and a size of 0.
    return {.event = EVENT_HEARTBEAT, .log = {variablesLine("", 0, "")}};
}

std::optional<Alert> makeCacheAlert(AlertSource const& source, KavrelControllerData const& data) {
    auto const alert = [&](CacheEvent event, int32_t flags, int status, cacheStateEnum state) {
        Trap trap = makeCacheBoardTrap(TRAP_CACHE, flags, source.number, data);
        trap.variables.emplace_back("tyyDaAccelStatus", status, oid("3.2.2.2.1.2", source.number));
        trap.variables.emplace_back("tdyDaAccelErrCode", cacheErrorCode(state),
                                    oid("3.2.2.2.1.5", source.number));
        return makeAlert(event, "ControllerCacheStateChange", source, data, std::move(trap));
    };
    switch (data.getCacheStatus()) {
        case cacheStatusEnum::OK:
            // Passes the OK state instead of the reported one, so the error code is that of a
            // cache in order whatever getCacheState() returns.
            return alert(EVENT_CACHE_OK, TRAP_NORMAL, 3, cacheStateEnum::OK);
        case cacheStatusEnum::TemporarilyDisabled:
            return alert(EVENT_CACHE_TEMPORARILY_DISABLED, TRAP_DEGRADED, 4, data.getCacheState());
        case cacheStatusEnum::PermanentlyDisabled:
            return alert(EVENT_CACHE_PERMANENTLY_DISABLED, TRAP_FAILED, 5, data.getCacheState());
        default:
            return std::nullopt;
    }
}

std::optional<Alert> makeBatteryAlert(AlertSource const& source, KavrelControllerData const& data) {
    // The trap is optional because a battery that is in order or not fully charged alerts without
    // one; only a failure brings it along.
    auto const alert = [&](CacheEvent event, std::optional<Trap> trap) {
        return makeAlert(event, "ControllerBatteryStateChange", source, data, std::move(trap));
    };
    switch (data.getBatteryStatus()) {
        case batteryStatusEnum::OK:
            return alert(EVENT_BATTERY_OK, std::nullopt);
        case batteryStatusEnum::NotFullyCharged:
            return alert(EVENT_BATTERY_NOT_CHARGED, std::nullopt);
        case batteryStatusEnum::Failed:
            return alert(EVENT_BATTERY_FAILED,
                         makeCacheBoardTrap(TRAP_BATTERY, TRAP_FAILED, source.number, data));
        default:
            return std::nullopt;
    }
}

// Goes by the `status` passed in and not by one read from `data`, so the caller decides which
// status is told.
std::optional<Alert> makeControllerAlert(AlertSource const& source, KavrelControllerData const& data,
                                         controllerOperationalStatusEnum status) {
    auto const alert = [&](ControllerEvent event, int32_t flags, int boardStatus) {
        return makeAlert(event, "ControllerStateChange", source, data,
                         Trap{TRAP_CONTROLLER,
                              flags,
                              {{"tdyDaCtrlrSlot", data.getPCISlotNumber(), oid("3.2.2.1.1.5", source.number)},
                               {"tdyDaCtrlrBoardStatus", boardStatus, oid("3.2.2.1.1.10", source.number)}}});
    };
    switch (status) {
        case controllerOperationalStatusEnum::OK:
            return alert(EVENT_CONTROLLER_OK, TRAP_NORMAL, 2);
        case controllerOperationalStatusEnum::Error:
            return alert(EVENT_CONTROLLER_ERROR, TRAP_FAILED, 3);
        // Degraded and Removed end here too and raise no alert.
        default:
            return std::nullopt;
    }
}

}  // namespace TRV
