#pragma once

#include <concepts>
#include <cstdint>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "CmpiCpp/CmpiBroker.h"
#include "CmpiCpp/CmpiData.h"
#include "Logger/Logger.h"
#include "ProviderFramework/alerts/AlertIndication.h"
#include "ProviderFramework/alerts/IndicationDB.h"

namespace TRV {

/// Event id of the heartbeat in every indication class.
inline constexpr int EVENT_HEARTBEAT = 100;

/// The dotted text of an object identifier below the maker's own: the column, then the indices of the row.
template <std::integral... Indices>
std::string oid(std::string const& column, Indices... indices) {
    return (("1.3.6.1.4.1.32473." + column) + ... + ("." + std::to_string(indices)));
}

/// A value that a trap carries, under the name of its MIB object. Numbers are uint32.
struct TrapVariable {
    TrapVariable(char const* name, std::string text, std::string oid)
        : name(name), value(std::move(text)), oid(std::move(oid)) {}
    template <std::integral Number>
    TrapVariable(char const* name, Number number, std::string oid)
        : name(name), value(static_cast<uint32_t>(number)), oid(std::move(oid)) {}

    char const* name;
    CmpiCpp::CmpiData value;
    std::string oid;
};

/// The data with which an alert can be passed on as an SNMP trap.
struct Trap {
    int32_t number;
    int32_t flags;
    std::vector<TrapVariable> variables = {};
};

/// One event as a plug-in reports it; it names only what it has. It holds values only, so it can wait until
/// all locks are released.
struct Alert {
    int event;
    std::string description = {};             // completes the catalogue's text
    std::optional<std::string> element = {};  // path of the instance concerned
    int subCategory = 0;
    bool numbered = false;  // the summary ends with the indication's number, as a heartbeat's always does

    // The hardware concerned; an empty text is not sent.
    std::string logicalLocation = {};
    std::string physicalLocation = {};
    std::string firmwareVersion = {};
    std::string manufacturer = {};
    std::string serialNumber = {};
    std::string model = {};
    std::string controllerLocation = {};

    std::optional<std::pair<float, float>> thresholds = {};  // upper critical and upper fatal temperature
    std::vector<AlertVariable> variables = {};
    std::vector<std::pair<char const*, CmpiCpp::CmpiData>> properties = {};
    std::optional<Trap> trap = {};

    std::string announcement = {};      // log line in front of all others, if any
    std::vector<std::string> log = {};  // log lines once the indication is built
    bool withheld = false;              // built and logged, but not delivered
};

/// What the alerts of one indication class have in common.
struct AlertClass {
    char const* name;
    char const* opening;                // log line of a new sender, if any
    char const* subject;                // "Send SUBJECT indication" in the log, if any
    uint32_t oidCount = 0;              // length of IndicationOIDs
    bool marksNoTrap = true;            // IndicationOIDs is sent without a trap as well
    bool hostFirst = false;             // the host name stands before the trap's flags
    char const* noTrapError = nullptr;  // logged as an error for an alert without a trap, if set
    bool announced = false;             // a new sender is logged by its maker as well
};

/// Turns the events of one indication class into indications and delivers them. A provider keeps one for its
/// lifetime. Sending calls other providers, so no lock may be held.
class AlertSender {
  public:
    AlertSender(Logger const& logger, AlertClass const& alertClass);
    ~AlertSender();
    AlertSender(AlertSender const&) = delete;
    AlertSender& operator=(AlertSender const&) = delete;

    /// An event that this machine's catalogue doesn't hold, or whose delivery fails, is logged and dropped.
    void send(Alert const& alert, CmpiCpp::CmpiContext const& context) const;

  private:
    void addTrap(CmpiCpp::CmpiInstance& instance, std::optional<Trap> const& trap) const;

    AlertClass const _class;
    Logger _logger;
    IndicationDB const _catalogue;
};

}  // namespace TRV
