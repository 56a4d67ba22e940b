/*
 * Turns a power event and its source into an alert, with a trap attached if the event has a row in
 * the table. The row fixes the trap's number, flags and status and how many variables it carries;
 * the source supplies the supply's number, serial number and part number.
 */
#include "PowerAlerts.h"

#include "ProviderFramework/util/TRVUtil.h"

namespace TRV {

AlertClass const POWER_ALERTS = {.name = "TRV_PowerSupplyIndication",
                                 .opening = "Creating PowerSupply Indication DB",
                                 .subject = "power supply",
                                 .oidCount = 12,
                                 .announced = true};

namespace {

/// How much a trap tells; each form includes those before it.
enum class Form { Chassis, Bay, Supply };

struct TrapRow {
    PowerEvent event;
    int32_t number;
    int32_t flags;
    Form form;
    // Read only for Form::Supply, so the shorter rows leave it out.
    int32_t supplyStatus = 0;
};

// Each event may have one row; events without one, such as EVENT_POWER_REDUNDANCY_REDUCED, give an
// alert without a trap from here. Two events share number 6050.
constexpr TrapRow TRAPS[] = {
    {EVENT_SUPPLY_REMOVED, 6034, 12, Form::Bay},
    {EVENT_SUPPLY_INSERTED, 6033, 8, Form::Bay},
    {EVENT_SUPPLY_FAILED, 6050, 16, Form::Supply, 2},
    {EVENT_SUPPLY_REPAIRED, 6048, 8, Form::Supply, 1},
    {EVENT_POWER_REDUNDANCY_LOST, 6032, 12, Form::Chassis},
    {EVENT_POWER_REDUNDANCY_RESTORED, 6054, 8, Form::Chassis},
    {EVENT_SUPPLY_INPUT_LOST, 6050, 16, Form::Supply, 2},
    {EVENT_SUPPLY_DEGRADED, 6049, 12, Form::Supply, 2},
};

Trap makeTrap(Logger& logger, TrapRow const& row, PowerAlertSource const& source) {
    auto const column = [&](int number) { return oid("6.2.9.3.1", number, 0, source.number); };
    Trap trap = {row.number, row.flags};
    auto& variables = trap.variables;
    variables.emplace_back("tdyHeFltTolPowerSupplyChassis", 0, column(1));
    // The comparisons rely on the order of Form: Chassis yields one variable, Bay two and Supply
    // nine.
    if (row.form >= Form::Bay) {
        variables.emplace_back("tdyHeFltTolPowerSupplyBay", source.number, column(2));
    }
    if (row.form >= Form::Supply) {
        variables.emplace_back("tdyHeFltTolPowerSupplyStatus", row.supplyStatus, column(5));
        variables.emplace_back("tdyHeFltTolPowerSupplyModel", "", column(10));
        variables.emplace_back("tdyHeFltTolPowerSupplySerialNumber", source.serialNumber, column(11));
        variables.emplace_back("tdyHeFltTolPowerSupplyAutoRev", "", column(12));
        variables.emplace_back("tdyHeFltTolPowerSupplyFirmwareRev", "", column(14));
        variables.emplace_back("tdyHeFltTolPowerSupplySparePartNum", source.partNumber, column(16));
        variables.emplace_back("tdySiServerSystemId", TRVUtil::getServerSystemId(logger),
                               oid("2.2.4.17.0", source.number));
    }
    return trap;
}

}  // namespace

Alert makePowerAlert(Logger& logger, int event, PowerAlertSource const& source) {
    Alert alert = {.event = event, .description = std::to_string(source.number), .element = source.path};
    // EVENT_SUPPLY_DEGRADED, for example, finds trap 6049 with flags 12 and status 2.
    for (TrapRow const& row : TRAPS) {
        if (row.event == event) {
            alert.trap = makeTrap(logger, row, source);
        }
    }
    return alert;
}

}  // namespace TRV
